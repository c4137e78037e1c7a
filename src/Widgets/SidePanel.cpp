/*
 * Builds a panel that waits hidden at an edge of the screen, slides in on demand and slides out
 * again. AddTo assembles the objects and keeps references to the parts that move. The screen's
 * shape callback runs Place, which sets the resting place and the animation's offset together, so
 * the two have to change together. Show and Hide both ask IsShown first, so a repeated call does
 * nothing.
 */
#include "Widgets/SidePanel.h"

#include "Foundation/OpenPanels.h"
#include "Widgets/Kit.h"
#include "Widgets/UiAnimation.h"

namespace Kelbo {

using Engine::Ui;

SidePanel& SidePanel::AddTo(const Ui& screen, std::string title) {
  const Engine::InterfaceTheme& look = Engine::InterfaceTheme::Get();
  const Ui panel = screen.AddPanel("Side panel").Hidden();
  SidePanel& made = panel.Get<SidePanel>();
  const Ui ground = panel.AddPanel("Ground").Background(look.surface, look.surfaceRadius).Floating(24);
  made._ground = &ground.Element();

  const Ui column = panel.AddColumn().Spacing(0);
  const Ui bar = Kit::AddTopBar(column, std::move(title));
  bar.AddIconButton("close", [&made] { made.Hide(); });
  Cover::AddTo(panel, [&made] { made.Hide(); });
  made._content = &column.AddScrollColumn().Padding({look.padding, look.padding, look.padding, 4}).Object();

  UiAnimation& animation = panel.Object().AddComponentWith<UiAnimation>([&](UiAnimation& moving) {
    moving.rect = &panel.Element();
    moving.canvasGroup = &panel.Get<Engine::OpacityGroup>();
    moving.showDuration = moving.hideDuration = look.moveTime;
    moving.enterAnimation = UiAnimation::UIEnterAnimation::SlideInUp;
    moving.exitAnimation = UiAnimation::UIExitAnimation::SlideOutDown;
    moving.doFade = false;
  });
  made._animation = &animation;
  // The screen may have turned while the panel was hidden.
  Kit::OnShape(screen, [place = Engine::Ref<SidePanel>(&made)](ScreenShape shape) {
    // The callback is held by the screen's side, so it checks that the panel still exists.
    if (place) place->Place(shape);
  });
  return made;
}

Ui SidePanel::Content() const { return Ui(*_content); }

// It reaches beyond the screen's edge, so that only its inner corners are round.
void SidePanel::Place(ScreenShape shape) {
  // With a parent 800 high and a share of 0.5, the panel is 400 high and its offset is 424, so the
  // strip beyond the edge leaves with it.
  constexpr float Beyond = 24;
  Engine::RectTransform& rect = Ui(*this).Element();
  if (shape == ScreenShape::Upright) {
    const float height = Ui(*Object().Parent()).Element().Height() * heightShare;
    rect.SetAnchors({0, 0}, {1, 0});
    rect.SetPivot({0.5f, 0});
    rect.SetSizeDelta({0, height});
    _ground->Fill(0, -Beyond, 0, 0);
    _animation->offset = {0, height + Beyond};
  } else {
    rect.SetAnchors({1, 0}, {1, 1});
    rect.SetPivot({1, 0.5f});
    rect.SetSizeDelta({width, 0});
    _ground->Fill(0, 0, -Beyond, 0);
    _animation->offset = {-width - Beyond, 0};
  }
  rect.SetAnchoredPosition({});
}

// While it slides out the object is still active but no longer counts as shown.
bool SidePanel::IsShown() const { return Object().IsActive() && !_animation->IsHiding(); }

void SidePanel::Show() {
  if (IsShown()) return;
  Object().SetActive(true);
  _animation->Show();
}

void SidePanel::Hide() {
  if (!IsShown()) return;
  // The object must stay active until the movement ends. Listeners of onHidden come last and find
  // the panel already closed.
  _animation->Hide([this] {
    Object().SetActive(false);
    onHidden();
  });
}

}  // namespace Kelbo
