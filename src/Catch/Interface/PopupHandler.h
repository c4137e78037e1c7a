#pragma once

#include <memory>
#include <vector>

#include "Engine/Scene/SceneObject.h"
#include "Foundation/Singleton.h"

namespace Kelbo {

class Currency;
class SimplePopupData;

// The layer of popups above all screens. There is no queue: several may be open, and
// the newest lies on top. Each closes itself.
//
//   auto& popup = PopupHandler::Instance()->RequestPopup<CancellablePopup>(data);
//   popup.onConfirm.Add(*this, [this] { Leave(); });
class PopupHandler : public Singleton<PopupHandler> {
 public:
  Engine::Ref<Engine::SceneObject> content;       // parent of the open ones
  Engine::Ref<Engine::SceneObject> currencyRoot;  // balances beside them

  // Throws a MissingObjectError if the data's template has no such view.
  template <class View>
  View& RequestPopup(const std::shared_ptr<const SimplePopupData>& data) {
    Engine::SceneObject& popup = Open(data);
    if (auto* view = popup.GetInChildren<View>(true)) return *view;
    popup.Destroy();
    throw Engine::MissingObjectError("\"" + popup.name + "\" is another kind of popup.");
  }

  // For the newest popup: each request clears them. Hidden currencies are left out.
  void SetCurrencies(std::vector<std::shared_ptr<Currency>> currencies);
  void ClearCurrencies() { SetCurrencies({}); }

  void OnUpdate() override;

 protected:
  void Initialize() override;

 private:
  Engine::SceneObject& Open(const std::shared_ptr<const SimplePopupData>& data);
};

}  // namespace Kelbo
