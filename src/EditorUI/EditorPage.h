#pragma once

#include <memory>

#include "Engine/Core/Routine.h"
#include "Engine/Scene/Component.h"
#include "Widgets/ToggleStrip.h"

namespace Engine {
class Sprite;
}

namespace Kelbo {

class ObjectID;

// One region of the editor's screen with one job. What it does lies in a component
// beside it, which works while the page is shown: it loads when it is enabled and lets
// go when it is disabled.
class EditorPage : public Engine::Component {
 public:
  // ---- Set by the scene
  std::shared_ptr<ObjectID> id;
  Engine::Ref<ToggleStrip> strip;  // optional
  std::shared_ptr<Engine::Sprite> icon;

  // -1 selects nothing.
  void ShowPage(const ToggleStrip::Items* uiData = nullptr, int initialSelection = -1);
  // The strip moves only where `ToggleStrip::Refill` says.
  void LoadData(const ToggleStrip::Items& uiData, int initialSelection, std::string subject = "") {
    strip->Refill(uiData, initialSelection, std::move(subject));
  }
  template <class List>
  void LoadList(const List& list, int initialSelection, std::string subject = "") {
    ToggleStrip::Items items;
    for (const auto& item : list) items.push_back(&*item);
    LoadData(items, initialSelection, std::move(subject));
  }
  // Scrolls just so far that it is seen, once all around it is laid out.
  void ShowSelection() { StartRoutine(ScrollToSelection()); }
  virtual void Hide();

 private:
  Engine::Routine ScrollToSelection();
};

}  // namespace Kelbo
