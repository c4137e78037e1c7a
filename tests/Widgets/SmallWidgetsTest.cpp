#include "Engine/Rendering/ParticleSystem.h"
#include "Engine/Scene/Template.h"
#include "Widgets/ButtonMenu.h"
#include "Widgets/ColorInput.h"
#include "Widgets/LongPressListener.h"
#include "Widgets/ParticleAttractor.h"
#include "Widgets/PictureAnimation.h"
#include "Widgets/SmallWidgets.h"
#include "Widgets/TrafficStatsUI.h"
#include "tests/Engine/Interface/InterfaceTest.h"

namespace Kelbo {
namespace {

using Engine::Ui;
using Engine::Vector2;

class SmallWidgetsTest : public Engine::InterfaceTest {};

TEST_F(SmallWidgetsTest, ALongPressIsNoTap) {
  Engine::Toggle& toggle = screen.AddSwitch("Item");
  auto& listener = toggle.Object().AddComponent<LongPressListener>();
  listener.toggle = &toggle;
  int fired = 0;
  listener.onLongPress.Add([&] { ++fired; });
  const Vector2 place = Center(toggle);

  player.Down(1, place).Wait(0.9f).Up(1).Finish();
  EXPECT_EQ(fired, 0);
  EXPECT_TRUE(toggle.IsOn());
  player.Down(1, place).Wait(3).Up(1).Finish();
  EXPECT_EQ(fired, 1);
  EXPECT_TRUE(toggle.IsOn());
  Tap(toggle);
  EXPECT_FALSE(toggle.IsOn()) << "the next tap counts";

  player.Down(1, place).Wait(1.2f).Move(1, place + Vector2(0, 300)).Up(1).Finish();
  EXPECT_EQ(fired, 2);
  Tap(toggle);
  EXPECT_TRUE(toggle.IsOn()) << "also after a finger that left the element";
}

TEST_F(SmallWidgetsTest, AMenuWaitsForItsFirstButton) {
  auto& menu = screen.AddColumn().Hidden().Get<ButtonMenu>();
  const Engine::Task<int> choice = menu.SelectOption();
  EXPECT_TRUE(menu.Object().IsActive());
  EXPECT_FALSE(choice.IsDone());
  menu.OnButtonClicked(2);
  menu.OnButtonClicked(1);
  EXPECT_EQ(choice.Result(), 2);
  EXPECT_FALSE(menu.Object().IsActive());
  EXPECT_FALSE(menu.SelectOption().IsDone());
}

TEST_F(SmallWidgetsTest, ColoursAreReadAsTheyAreTyped) {
  struct Case {
    void (ColorInput::*set)(const std::string&);
    const char *typed, *shown;
  };
  const Case plain[] = {
      {&ColorInput::SetValueR, "300", "FFFFFF"},      {&ColorInput::SetValueG, "-5", "FF00FF"},
      {&ColorInput::SetValueB, "x", "FF00FF"},        {&ColorInput::SetValueB, "1.5", "FF00FF"},
      {&ColorInput::SetValueHex, "80ff00", "80FF00"}, {&ColorInput::SetValueHex, "#11223344", "80FF00"},
      {&ColorInput::SetValueHex, "#00000g", "80FF00"}};
  auto& input = ColorInput::AddTo(screen.AddColumn());
  for (const Case& each : plain) {
    (input.*each.set)(each.typed);
    EXPECT_EQ(input.textHex->Text(), each.shown) << each.typed;
  }
  EXPECT_FALSE(input.textA->Object().IsActive());

  auto& clear = ColorInput::AddTo(screen.AddColumn(), true);
  clear.SetValueHex("00000080");
  EXPECT_FLOAT_EQ(clear.customColor.a, 128 / 255.0f);
  clear.SetColor({0.5f, 0, 0, 1});
  EXPECT_EQ(clear.textR->Text(), "127");
  EXPECT_EQ(clear.textHex->Text(), "800000FF");
}

TEST_F(SmallWidgetsTest, OnlyAFullSlideConfirms) {
  auto& slide = SlideToConfirm::AddTo(screen.AddColumn(), "Slide");
  int confirmed = 0;
  slide.onConfirmed.Add([&] { ++confirmed; });
  app.RunFrame();
  const Engine::Rect area = ScreenRect(slide);
  const Vector2 start{area.x + 28, area.Center().y};
  player.Drag(start, start + Vector2(area.width * 0.7f, 0)).Finish();
  EXPECT_EQ(slide.slider->Value(), 0);
  player.Down(1, start).Move(1, start + Vector2(100, 0)).Finish();
  screen.Hidden();
  player.Up(1).Finish();
  screen.Hidden(false);
  EXPECT_EQ(slide.slider->Value(), 0);
  player.Drag(start, start + Vector2(area.width, 0)).Finish();
  player.Drag(start, start + Vector2(area.width, 0)).Finish();
  EXPECT_EQ(slide.slider->Value(), 1);
  EXPECT_EQ(confirmed, 1);
}

TEST_F(SmallWidgetsTest, OperatorsTurnOver) {
  auto& shown = ToggleOperator::AddTo(screen.AddColumn());
  app.RunFrame();
  Tap(*shown.button);
  EXPECT_FALSE(shown.isAnd);
  EXPECT_EQ(shown.orBg->color, shown.selectedBg);
  Tap(*shown.ifNotBtn);
  EXPECT_EQ(shown.ifNotText->Text(), "NOT");
  Tap(*shown.ifNotBtn);
  EXPECT_EQ(shown.ifNotText->Text(), "IF");
  EXPECT_EQ(shown.ifNotBg->color, shown.selectedBg);
}

TEST_F(SmallWidgetsTest, APasswordCanBeRead) {
  auto& toggle = TogglePassword::AddTo(screen.AddColumn(), "Password");
  toggle.password->SetText("secret");
  app.RunFrame();
  EXPECT_NE(toggle.password->label->Text(), "secret");
  Tap(*toggle.icon);
  EXPECT_EQ(toggle.password->label->Text(), "secret");
  Tap(*toggle.icon);
  EXPECT_NE(toggle.password->label->Text(), "secret");
}

TEST_F(SmallWidgetsTest, AFigureWalksBackFromTheEdge) {
  Engine::Image& image = screen.AddImage(nullptr, {40, 40});
  auto& figure = image.Object().AddComponentWith<AnimateSprite>([&](AnimateSprite& made) {
    made.image = &image;
    made.moveSpeed = 100;
    made.animType = AnimSequence::Walk;
  });
  app.RunFrames(150);
  EXPECT_LT(figure.moveSpeed, 0);
  EXPECT_LT(Center(image).x, 390);
  app.RunFrames(300);
  EXPECT_GT(figure.moveSpeed, 0);
}

TEST_F(SmallWidgetsTest, NumbersAreShort) {
  EXPECT_EQ(TrafficStatsUI::FormatBytes(1536), "1.54 KB");
  auto& bar = FillProgressBar::AddTo(screen.AddColumn());
  bar.SetProgress(3, 4);
  EXPECT_EQ(bar.imageFill->fillAmount, 0.75f);
  EXPECT_EQ(bar.label->Text(), "3/4");
}

TEST_F(SmallWidgetsTest, RewardsFlyToTheirTargetAndAreGone) {
  Engine::SceneObject& counter = app.scenes.Active().Create("Counter");
  Engine::SceneObject& chest = app.scenes.Active().Create("Chest");
  chest.transform.SetPosition({5, 0, 0});
  const Engine::Template effect("Reward", [](Engine::SceneObject& object) {
    auto& particles = object.AddComponent<Engine::ParticleSystem>();
    particles.loops = false;
    particles.rateOverTime = 0;
    particles.bursts = {{0, 100}};
    particles.startLifetime = 10;
    object.AddComponentWith<ParticleAttractor>([&](auto& made) { made.particleSystem = &particles; });
  });
  auto& mover = counter.AddComponent<ParticleMover>();
  mover.SetSpeed(600);
  const auto create = [&](int count) {
    mover.SetParticleCount(count);
    mover.CreateParticles(chest, counter, counter, effect);
    app.RunFrames(2);
    return Engine::Ref<Engine::ParticleSystem>(counter.GetInChildren<Engine::ParticleSystem>());
  };
  auto particles = create(-7);
  EXPECT_EQ(particles->Particles().size(), 7u);
  app.RunFrames(120);
  EXPECT_FALSE(particles);
  particles = create(80);
  EXPECT_EQ(particles->Particles().size(), 50u);
  particles->Object().Require<ParticleAttractor>().OnChangeState();
  app.RunFrame();
  EXPECT_FALSE(particles);
}

}  // namespace
}  // namespace Kelbo
