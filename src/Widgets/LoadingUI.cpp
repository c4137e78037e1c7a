/*
 * Shows one overlay for any number of running tasks. Each task gets a block with an id of its own,
 * and the block's disposal takes that id off a shared list. The overlay is active as long as the
 * list holds something, and its text is that of the last entry. Becoming enabled restarts the
 * delayed fade-in.
 */
#include "Widgets/LoadingUI.h"

#include "Engine/Interface/Build.h"
#include "Engine/Interface/RectTweens.h"
#include "Foundation/OpenPanels.h"
#include "Widgets/FitText.h"
#include "Widgets/SmallWidgets.h"

namespace Kelbo {

LoadingBlock& LoadingBlock::operator=(LoadingBlock&& other) noexcept {
  // A block held here before the move passes to the other side and ends when that one is disposed.
  std::swap(_loadingUI, other._loadingUI);
  std::swap(_id, other._id);
  return *this;
}

void LoadingBlock::Dispose() {
  const Engine::Ref<LoadingUI> overlay = std::exchange(_loadingUI, nullptr);
  if (overlay) overlay->Hide(_id);
}

LoadingUI& LoadingUI::AddTo(const Engine::Ui& screen) {
  const Engine::InterfaceTheme& look = Engine::InterfaceTheme::Get();
  const Engine::Ui root = screen.AddPanel("Loading").Hidden().Fill().Background(look.shade);
  // In front of all that is added later, too.
  root.Object().AddComponentWith<Engine::Canvas>([](Engine::Canvas& canvas) {
    canvas.ownOrder = true;
    canvas.sortingOrder = 100;
  });
  const Engine::Ui card = root.AddCard().Padding({28, 22}).Spacing(14);
  card.Aligned(Engine::Align::Center).FitContents(true, true).At({0.5f, 0.5f}).Floating(24);
  Engine::Icon& wheel = card.AddIcon("refresh");
  wheel.color = look.accent;
  wheel.size = 36;
  Engine::Ui(wheel).Size(36, 36).Get<Spinner>();
  Engine::Label& hint = card.AddText("");
  hint.SetBold(true);
  hint.SetAlign(Engine::TextAlign::Center);
  auto& made = root.Get<LoadingUI>();
  made.hintText = &hint;
  made.group = &root.Get<Engine::OpacityGroup>();
  Cover::AddTo(root);
  return made;
}

LoadingBlock LoadingUI::CreateLoadingBlock(std::string text) {
  _blocks.push_back({++_lastId, std::move(text)});
  Object().SetActive(true);
  // An overlay that is already up is not enabled again, so the newer text has to be set here.
  ShowHint();
  return {*this, _lastId};
}

void LoadingUI::Hide(int id) {
  // Work may end in any order: with 1, 2 and 3 open, ending 2 leaves the text of 3.
  std::erase_if(_blocks, [&](const Block& block) { return block.id == id; });
  if (_blocks.empty())
    Object().SetActive(false);
  else
    ShowHint();
}

void LoadingUI::ShowHint() {
  hintText->SetText(_blocks.empty() ? "" : _blocks.back().text);
  FitText(*hintText, 48);
}

void LoadingUI::OnEnabled() {
  // Its screen may have been away while the work went on.
  ShowHint();
  if (!group) return;
  Engine::Tween::KillAll(*group);
  group->alpha = 0;
  // With the default delay it is fully visible after 0.3 + 0.15 = 0.45 seconds.
  Engine::RectTweens::Fade(*group, 1, 0.15f).SetDelay(showDelay).SetUnscaled();
}

}  // namespace Kelbo
