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
  // Scrolls to the selection once the items are laid out.
  void LoadData(const ToggleStrip::Items& uiData, int initialSelection);
  template <class List>
  void LoadList(const List& list, int initialSelection) {
    ToggleStrip::Items items;
    for (const auto& item : list) items.push_back(&*item);
    LoadData(items, initialSelection);
  }
  // Scrolls just so far that it is seen, once all around it is laid out.
  void ShowSelection() { StartRoutine(ScrollToSelection()); }
  // Instead of the selection: the place where the player was.
  void StayAt(float position) { StartRoutine(ScrollBack(position)); }
  virtual void Hide();

 private:
  Engine::Routine ScrollTo(int index);
  Engine::Routine ScrollToSelection();
  Engine::Routine ScrollBack(float position);
};

}  // namespace Kelbo
