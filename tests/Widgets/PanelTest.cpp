/*
 * Drives panels, the loading overlay, effects and paged layouts through simulated frames and
 * touches, then checks where they come to rest. The fixture supplies the app, the screen and the
 * player that taps; Run lets time pass between the steps. Expected rectangles rest on a screen of
 * 390 by 844 unless a test changes it. Waits are tuned to the length of the widgets' animations,
 * so a slower animation there needs longer waits here.
 */
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/Log.h"
#include "Foundation/ObjectID.h"
#include "Storage/ParameterEnums.h"
#include "Widgets/Effects.h"
#include "Widgets/HomeState.h"
#include "Widgets/Kit.h"
#include "Widgets/LoadingUI.h"
#include "Widgets/LoadingVisuals.h"
#include "Widgets/ScreenLayout.h"
#include "Widgets/SidePanel.h"
#include "Widgets/UIAnimator.h"
#include "tests/Engine/Interface/InterfaceTest.h"

namespace Kelbo {
namespace {

using Engine::RectTransform;
using Engine::Task;
using Engine::Ui;
using Engine::Vector2;

class PanelTest : public Engine::InterfaceTest {
 protected:
  // Counts 60 frames to the second and drops a fraction: 0.3 seconds are 18 frames.
  void Run(float seconds) { app.RunFrames(int(seconds * 60)); }
};

TEST_F(PanelTest, APanelShownWhileItHidesStays) {
  SidePanel& panel = SidePanel::AddTo(screen, "Settings");
  Engine::Button& button = Kit::AddNextStep(screen, "", "Open", [&] { panel.Show(); });
  // Anchored at y 804, well clear of the panel that ends at 422, so it can be tapped while the
  // panel shows.
  Ui(button).At({0.5f, 1}, {0, -40});
  int hidden = 0;
  panel.onHidden.Add([&] { ++hidden; });
  Tap(button);
  Run(0.3f);
  const Engine::Rect shown = ScreenRect(panel);
  EXPECT_EQ(shown, Engine::Rect(0, 0, 390, 422));

  panel.Hide();
  // Six frames are too few to finish hiding: the panel already says it is not shown, but is still
  // on its way out when the tap calls it back.
  Run(0.1f);
  EXPECT_FALSE(panel.IsShown());
  Tap(button);
  Run(0.5f);
  EXPECT_TRUE(panel.IsShown());
  EXPECT_EQ(ScreenRect(panel), shown);
  EXPECT_EQ(hidden, 0) << "the hide was given up";

  // Turned on its side, the panel stands at the right edge, 360 wide: 844 - 360 = 484.
  Engine::RenderWorld::Get().screenSize = {844, 390};
  app.RunFrames(2);
  EXPECT_EQ(ScreenRect(panel), Engine::Rect(484, 0, 360, 390));
  // The point {814, 362} lies in a corner of the panel. This time the hide runs to its end, so
  // onHidden is raised once.
  player.Tap({844 - 30, 390 - 28}).Finish();
  Run(0.3f);
  EXPECT_FALSE(panel.Object().IsActive());
  EXPECT_EQ(hidden, 1);
}

TEST_F(PanelTest, PanelsMoveWhileTheGameStandsStill) {
  SidePanel& panel = SidePanel::AddTo(screen, "Settings");
  // Game time no longer advances, so the slide can finish only if it runs on unscaled time.
  app.clock.timeScale = 0;
  panel.Show();
  Run(0.3f);
  EXPECT_EQ(ScreenRect(panel), Engine::Rect(0, 0, 390, 422));
  panel.Hide();
  Run(0.3f);
  EXPECT_FALSE(panel.Object().IsActive());
}

// ---- Loading

Task<> Work(Engine::Ref<LoadingUI> overlay, std::string text, Task<> job) {
  // Released when the coroutine ends, whether the job completes or its error is thrown out of the
  // await below.
  const LoadingBlock block = overlay->CreateLoadingBlock(std::move(text));
  co_await job;
}

TEST_F(PanelTest, TheOverlayStaysUntilAllWorkHasEnded) {
  LoadingUI& overlay = LoadingUI::AddTo(screen);
  int taps = 0;
  Engine::Button& button = screen.AddButton("Tap", [&] { ++taps; });
  // Stand in for two jobs, so that the test decides when each ends and how.
  const Engine::CompletionSource<> first, second;
  const Task<> loading = Work(&overlay, "Loading", first.GetTask());
  const Task<> saving = Work(&overlay, "Saving...", second.GetTask());
  Tap(button);
  EXPECT_EQ(taps, 0) << "covered at once";
  EXPECT_EQ(overlay.group->alpha, 0) << "but not seen yet";
  Run(0.6f);
  EXPECT_EQ(overlay.group->alpha, 1);
  EXPECT_EQ(overlay.hintText->Text(), "Saving...");

  // A failed job gives up its block like a finished one. The newest hint goes with it, and the
  // older one, still at work, shows again.
  second.Fail(Engine::Error("The disk is full."));
  EXPECT_TRUE(saving.HasFailed());
  EXPECT_EQ(overlay.hintText->Text(), "Loading");
  EXPECT_TRUE(overlay.Object().IsActive());
  first.Set();
  EXPECT_FALSE(overlay.Object().IsActive());
  Tap(button);
  EXPECT_EQ(taps, 1);

  LoadingBlock late = overlay.CreateLoadingBlock("");
  late.Dispose();
  // Disposing of a block twice must do no harm.
  late.Dispose();
  EXPECT_FALSE(overlay.Object().IsActive());
  LoadingBlock orphan = overlay.CreateLoadingBlock("Gone");
  overlay.Object().DestroyNow();
  // The overlay is gone by now, so the block must cope with having outlived it.
  orphan.Dispose();
}

TEST_F(PanelTest, TheOverlayOfAHiddenScreenComesBackWithItsHint) {
  const Ui page = screen.AddPanel("Page");
  LoadingUI& overlay = LoadingUI::AddTo(page);
  page.Hidden();
  // Asked for while the page is hidden, so the hint has to be there once the page returns.
  const LoadingBlock block = overlay.CreateLoadingBlock("Loading");
  page.Hidden(false);
  EXPECT_EQ(overlay.hintText->Text(), "Loading");
}

TEST_F(PanelTest, ALoadingBarStopsWhereItShould) {
  LoadingBar& bar = screen.Get<LoadingBar>();
  bar.loadingBar = &screen.AddProgress();
  bar.percentageText = &screen.AddText("");
  bar.hint = &screen.AddText("");
  bar.targetProgress = 0.9f;
  bar.loadingInfos = {{"one", 0}, {"two", 0.3f}, {"three", 0.6f}};
  // 91 frames of 0.05 seconds make 4.55 seconds. At 45% the bar is past the step at 0.3 and short
  // of the one at 0.6, which leaves the hint at "two".
  app.RunFrames(91, 0.05f);
  EXPECT_EQ(bar.percentageText->Text(), "45%");
  EXPECT_EQ(bar.hint->Text(), "two");
  // Ten more seconds at that pace would run past the end, so 90% shows that the bar halts at its
  // target.
  app.RunFrames(100, 0.1f);
  EXPECT_EQ(bar.percentageText->Text(), "90%");
}

// ---- Effects

TEST_F(PanelTest, EachFlashHasItsWholeTime) {
  FlashText& flash = FlashText::AddTo(screen);
  app.RunFrame();
  EXPECT_FALSE(flash.panel->IsActive());
  flash.Show("first", 2);
  Run(1);
  flash.Show("second", 2);
  // Now 2.8 seconds after the first message, whose own end at 2 seconds must not take down the
  // second. That one lasts until 3, and 0.4 seconds later it is gone.
  Run(1.8f);
  EXPECT_TRUE(flash.panel->IsActive());
  EXPECT_EQ(flash.text->Text(), "second");
  Run(0.4f);
  EXPECT_FALSE(flash.panel->IsActive());
}

TEST_F(PanelTest, NothingFlashesOnAHiddenScreen) {
  const Ui page = screen.AddPanel("Page");
  FlashText& flash = FlashText::AddTo(page);
  auto& effect = page.AddPanel("Star").Get<FlashEffect>();
  app.RunFrame();
  effect.Flash();
  // The star is in the middle of its flash here, while the message below is asked for with the
  // page already away. Neither may show up when the page returns.
  page.Hidden();
  flash.Show("late news", 2);
  page.Hidden(false);
  EXPECT_FALSE(flash.panel->IsActive());
  EXPECT_FALSE(effect.Object().IsActive()) << "it went with its screen";
  page.Hidden();
  effect.Flash();
  page.Hidden(false);
  EXPECT_FALSE(effect.Object().IsActive());
}

TEST_F(PanelTest, PressedButtonsGiveWay) {
  Engine::Button& button = screen.AddButton("Press");
  const auto scale = [&] { return button.GetTransform().LocalScale().x; };
  player.Down(1, Center(button)).Wait(0.1f).Finish();
  EXPECT_LT(scale(), 1);
  player.Up(1).Finish();
  EXPECT_EQ(scale(), 1);
  // A button that can't be used must not answer the same press that shrank it above.
  button.SetInteractable(false);
  player.Down(1, Center(button)).Wait(0.1f).Finish();
  EXPECT_EQ(scale(), 1);
}

TEST_F(PanelTest, ASwitchedOffAnimationLeavesNoTrace) {
  const Ui element = screen.AddPanel("Star").Size(40, 40).At({0.5f, 0.5f}, {10, 20});
  const auto hover = std::make_shared<UIAnimations::Hover>();
  hover->distance = {0, 50};
  hover->loopCount = -1;
  auto& animator = element.Object().AddComponentWith<UIAnimator>([&](UIAnimator& made) {
    made.element = &element.Element();
    made.animation = hover;
    // Both flags start the animation. The second start finds it running, which accounts for the
    // one line expected in the log.
    made.playWhenEnabled = made.playOnStart = true;
  });
  std::vector<std::string> log;
  const auto listening = Engine::Log::Listen([&](const auto& line) { log.push_back(line.text); });
  Run(0.3f);
  EXPECT_THAT(log, testing::ElementsAre("Animation on Star is already playing"));
  EXPECT_GT(element.Element().AnchoredPosition().y, 25);
  // Switching off in mid-flight must put the element back at {10, 20}, not leave it where the
  // hover had carried it.
  animator.SetEnabled(false);
  EXPECT_EQ(element.Element().AnchoredPosition(), Vector2(10, 20));

  UIAnimations::SlideInOut slide;
  // A place, not an offset: after one second the element stands at {100, 0} itself, and after two
  // it is back where it began.
  slide.entryPosition = {100, 0};
  bool isDone = false;
  slide.Animate(element.Element(), [&] { isDone = true; });
  Run(1);
  EXPECT_EQ(element.Element().AnchoredPosition(), Vector2(100, 0));
  Run(1);
  EXPECT_TRUE(isDone);
  EXPECT_EQ(element.Element().AnchoredPosition(), Vector2(10, 20));
}

// ---- Layout

TEST_F(PanelTest, PanelsKeepClearOfNotches) {
  system.screen.safeArea = Engine::Rect(0, 0, 390, 800);
  const Ui panel = screen.AddPanel("Panel");
  const Ui inside = panel.AddPanel("Inside").Size(40, 40).At({0.5f, 1}),
           picture = panel.AddPanel("Picture").Size(40, 40).At({0.5f, 1});
  // Opts out of the inset that its sibling follows, so the picture reaches 844 where the other
  // stops at 800.
  picture.Get<IgnoreSafeArea>();
  const SafeArea& area = panel.Get<SafeArea>();
  app.RunFrame();
  EXPECT_EQ(ScreenRect(area).Max().y, 800);
  EXPECT_EQ(ScreenRect(inside.Element()).Max().y, 800);
  EXPECT_EQ(ScreenRect(picture.Element()).Max().y, 844);
}

TEST_F(PanelTest, PagesComeToRestWhole) {
  const Ui content = screen.AddScrollRow().Spacing(0);
  for (int i = 0; i < 5; ++i) content.AddPanel("Page").Size(390, 200);
  app.RunFrame();
  auto& snap = content.Get<HorizontalScrollSnap>();
  snap.scrollRect = &content.GetScrollView();
  std::vector<int> reached;
  snap.onMovedTo.Add([&](int page) { reached.push_back(page); });
  snap.Initialize();
  Run(0.1f);
  // Five pages leave four steps to scroll, so these are pages 1.5 and 2.5. Both ties must go to
  // page 2: one rounds up, the other down.
  for (float position : {0.375f, 0.625f}) {
    snap.scrollRect->SetHorizontalPosition(position);
    EXPECT_EQ(snap.CalculateNearestChildIndex(), 2);
  }
  snap.ProcessGesture(InputGesture::Release);
  Run(2);
  EXPECT_FLOAT_EQ(snap.scrollRect->NormalizedPosition().x, 0.5f);
  // Beyond the last page, so it ends at index 4. The flick after it has nowhere to go and reports
  // 4 again.
  snap.MoveTowards(9);
  Run(3);
  snap.ProcessGesture(InputGesture::FlickLeft);
  Run(0.1f);
  EXPECT_THAT(reached, testing::ElementsAre(0, 2, 4, 4));
}

TEST_F(PanelTest, PagesThatWereJustMadeComeToRestToo) {
  const Ui content = screen.AddScrollRow().Spacing(0);
  auto& snap = content.Get<HorizontalScrollSnap>();
  snap.scrollRect = &content.GetScrollView();
  for (int i = 0; i < 3; ++i) content.AddPanel("Page").Size(390, 200);
  // No frame has run since the pages were added, so the snap can't count on a finished layout.
  snap.Initialize();
  snap.MoveTowards(2);
  Run(2);
  EXPECT_FLOAT_EQ(snap.scrollRect->NormalizedPosition().x, 1);

  snap.MoveTowards(0);
  Run(0.1f);
  // Catches the row while it is still moving to page 0. With the finger resting, that move must
  // not go on.
  player.Down(1, {100, 744}).Move(1, {150, 744}).Wait(0.1f).Finish();
  const float held = snap.scrollRect->NormalizedPosition().x;
  Run(0.5f);
  EXPECT_FLOAT_EQ(snap.scrollRect->NormalizedPosition().x, held) << "it follows the finger alone";
}

TEST_F(PanelTest, PagesAreRemembered) {
  MainUIPanelData& pages = *app.assets.Get<MainUIPanelData>();
  const auto panel = std::make_shared<ObjectID>();
  // Nothing is stored yet, so the fallback of 3 comes back. Later the last page set wins over it.
  EXPECT_EQ(pages.GetPageForPanel(panel, 3), 3);
  pages.SetPageForPanel(panel, 1);
  pages.SetPageForPanel(panel, 2);
  EXPECT_EQ(pages.GetPageForPanel(panel, 3), 2);
}

}  // namespace
}  // namespace Kelbo
