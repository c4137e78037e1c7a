/*
 * Builds the panels for a quest offered in the world and for its closing words, each shown in its
 * own state, and hands the offer's labels to SideQuestBeginPanel, which fills them when enabled.
 */
#include "Catch/CatchScreens.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Interface/CatchKit.h"
#include "Catch/Quests/SideQuestPanels.h"
#include "Foundation/OpenPanels.h"
#include "Widgets/Kit.h"

namespace Kelbo::Scenes {

using Engine::Ui;

void AddSideQuestPanels(const Ui& canvas) {
  const Ui begin = canvas.AddPanel("Quest offer");
  CatchKit::ShowIn(begin, CatchState::InWorldQuestBegin);
  auto& offer = begin.Object().AddComponent<SideQuestBeginPanel>();
  // Shared by the cover and the button below: refusing leaves the chain unbegun.
  const auto refuse = [] { CatchFSM::ChangeState(CatchState::Hub); };
  Cover::AddTo(begin, refuse);
  const Ui card = begin.AddCard().Width(300).FitContents().At({0.5f, 0});
  // Above the words.
  Kit::OnShape(card, [card](ScreenShape shape) {
    card.At({0.5f, 0}, {0, shape == ScreenShape::Upright ? 182.0f : 152.0f});
  });
  offer.title = &card.AddTitle("");
  offer.title->SetAlign(Engine::TextAlign::Center);
  Engine::Button& accept = Kit::AddNextStep(card, "check", "OK", [&offer] { offer.Accept(); });
  // The button's own label: its OK gives way to the chain's accept text.
  offer.acceptText = Ui(accept).Named("Accept").Object().GetInChildren<Engine::Label>(true);
  Ui(card.AddButton("Not now", refuse)).Named("Not now");

  const Ui end = canvas.AddPanel("Quest thanks");
  CatchKit::ShowIn(end, CatchState::InWorldQuestEnd);
  end.Object().AddComponent<SideQuestEndPanel>();
}

}  // namespace Kelbo::Scenes
