#pragma once

#include <memory>
#include <vector>

#include "Engine/Core/Ref.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class SceneObject;
}

namespace Kelbo {

class Currency;

// Base of the screens that are open in one state. It leaves by asking for another
// state, as a rule for `Hub`. Kinds that override `OnCreated` call this one first.
class StatePanel : public Engine::Component {
 public:
  Engine::Ref<Engine::SceneObject> currencyRoot;
  std::vector<std::shared_ptr<Currency>> currencies;

  void OnCreated() override { SetupCurrencies(); }
  // One balance for each currency, as far as there are bars.
  void SetupCurrencies() const;
  // What stands there may have changed since somebody scrolled.
  static void ShowFromTop(const Engine::SceneObject& list);
};

}  // namespace Kelbo
