/*
 * Builds the shared parts of a popup and hands the view the pieces it fills in later. AddPopupCard
 * makes the frame; AddConfirm and AddCancel add buttons that call back into the view. Title and
 * text start empty, since their words arrive after building.
 */
#include "Catch/Interface/CatchPopup.h"

#include "Catch/Interface/CatchKit.h"
#include "Foundation/OpenPanels.h"

namespace Kelbo {

using Engine::Ui;

Ui CatchKit::AddPopupCard(const Ui& popup, SimplePopup& view) {
  popup.Element().Fill();
  Cover::AddTo(popup, [&view] { view.Leave(); });
  const Ui card = popup.AddDialog(340).Padding(20).Spacing(14).Named("Card");
  const Ui top = card.AddRow().Aligned(Engine::Align::Center).Named("Picture");
  view.icon = &AddPicture(top, 64);
  // The row stays hidden until ShowIcon gets a sprite.
  view.picture = &top.Hidden().Object();
  Engine::Label& header = card.AddTitle("");
  header.SetAlign(Engine::TextAlign::Center);
  view.header = &header;
  Engine::Label& body = card.AddText("");
  body.SetAlign(Engine::TextAlign::Center);
  body.color = Engine::InterfaceTheme::Get().mutedText;
  view.body = &body;
  return card;
}

Engine::Button& CatchKit::AddConfirm(const Ui& parent, SimplePopup& view, Engine::ButtonLook look) {
  Engine::Button& button = parent.AddButton(
      "OK", [&view] { view.Confirm(); }, look);
  // The view keeps this label so that its data can replace the "OK".
  view.confirmButtonText = button.Object().GetInChildren<Engine::Label>(true);
  Ui(button).Grow().Named("Confirm");
  return button;
}

void CatchKit::AddCancel(const Ui& row, CancellablePopup& view) {
  Ui(row.AddButton("Cancel", [&view] { view.Cancel(); })).Grow().Named("Cancel");
}

}  // namespace Kelbo
