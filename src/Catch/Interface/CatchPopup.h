#pragma once

#include <string>

#include "Catch/Interface/Popups.h"
#include "Engine/Interface/Build.h"

// How templates of popups are built:
//
//   assets.Declare<Template>("Catch question", [](Template& made) {
//     made.builder = [](SceneObject& object) {
//       const auto popup = CatchKit::AddPopup<CancellablePopup>(object);
//       CatchKit::AddConfirm(popup.card, popup.view);
//     };
//   });
namespace Kelbo::CatchKit {

using Engine::Ui;

// A card over the shaded screen, with room for the view's picture, title and text.
Ui AddPopupCard(const Ui& popup, SimplePopup& view);

template <class View>
struct Popup {
  View& view;
  Ui card;
};
template <class View>
Popup<View> AddPopup(Engine::SceneObject& object) {
  View& view = object.AddComponent<View>();
  return {view, AddPopupCard(Ui(object), view)};
}

Engine::Button& AddConfirm(const Ui& parent, SimplePopup& view,
                           Engine::ButtonLook look = Engine::ButtonLook::Primary);
void AddCancel(const Ui& row, CancellablePopup& view);

}  // namespace Kelbo::CatchKit
