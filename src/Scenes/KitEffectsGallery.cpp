#include "Scenes/KitEffectsGallery.h"

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Task.h"
#include "Engine/Rendering/Sprite.h"
#include "Widgets/Effects.h"
#include "Widgets/LoadingVisuals.h"
#include "Widgets/MultiImageToggle.h"
#include "Widgets/PictureAnimation.h"

namespace Kelbo::Scenes {
namespace {

using Engine::InterfaceTheme;
using Engine::Ui;

std::shared_ptr<Engine::Sprite> Picture(const char* key) {
  return Engine::App::Current().assets.Find<Engine::Sprite>(std::string("icon/") + key);
}

// ---- Waiting

Engine::Task<> DrawCurtain(Engine::Ref<SceneLoading> curtain) {
  curtain->ShowWithFade();
  co_await Engine::Wait::RealSeconds(0.8);
  if (curtain) curtain->Hide();
}

SceneLoading& AddCurtain(const Ui& screen) {
  const Ui whole = screen.AddPanel("Curtain");
  const Ui cloth = whole.AddPanel("Cloth").Background(InterfaceTheme::Get().accent);
  return whole.Object().AddComponentWith<SceneLoading>([&](SceneLoading& made) {
    made.canvas = &cloth.Get<Engine::OpacityGroup>();
    made.canvas->alpha = 0;
  });
}

void ShowWaiting(const Ui& screen, const Ui& card) {
  card.AddTitle("Waiting");
  const Ui row = card.AddRow();
  auto& bar = row.Get<LoadingBar>();
  bar.loadingBar = &row.AddProgress();
  Ui(*bar.loadingBar->Object().Parent()).Grow();
  bar.percentageText = &row.AddSmallText("0%");
  bar.hint = &card.AddSmallText("");
  bar.targetProgress = 0.9f;
  bar.loadingInfos = {{"Waking the heroes", 0}, {"Watering the trees", 0.3f}, {"Hiding the coins", 0.6f}};

  const Ui dots = card.AddRow().Spacing(8).Height(12);
  auto& spinner = dots.Get<LoadingSpinner>();
  for (int i = 0; i < 3; ++i)
    spinner.dots.push_back(
        &dots.AddPanel("Dot").Background(InterfaceTheme::Get().accent, 6).Size(12, 12).Object());
  card.AddButton("Draw the curtain", [curtain = Engine::Ref<SceneLoading>(&AddCurtain(screen))] {
    DrawCurtain(curtain).Detach();
  });
}

// ---- Change

// One switch, and all that can follow it.
void ShowTwoLooks(const Ui& screen, const Ui& card) {
  const InterfaceTheme& look = InterfaceTheme::Get();
  card.AddTitle("Two looks");
  Engine::Toggle& toggle = card.AddSwitch("Sound");
  const Ui row = card.AddRow().Spacing(12);

  Engine::Image& image = row.AddImage(Picture("heart"), {44, 44});
  auto& picture = image.Object().AddComponent<ToggleImageEffect>();
  picture.icon = &image;
  picture.activeIcon = Picture("star");
  picture.inactiveIcon = Picture("heart");
  auto& color = image.Object().AddComponentWith<ColorEffect>([&](ColorEffect& made) {
    made.graphic = &image;
    made.activeColor = look.gold;
    made.inactiveColor = look.mutedText;
  });
  auto& size = image.Object().AddComponentWith<ResizeEffect>([&](ResizeEffect& made) {
    made.rectTransform = &Ui(image).Element();
    made.factor = 0.8f;
  });
  Engine::Label& word = row.AddText("");
  auto& text = word.Object().AddComponentWith<ToggleTextEffect>([&](ToggleTextEffect& made) {
    made.text = &word;
    made.onText = "You hear it.";
    made.offText = "All is quiet.";
  });
  auto& message = card.Get<ToggleMessage>();
  message.flashText = &FlashText::AddTo(screen);
  message.toggleOnMessage = "Sound on";
  message.toggleOffMessage = "Sound off";

  toggle.onChanged.Add([&picture, &color, &size, &text, &message](bool isOn) {
    picture.ToggleIcon(isOn);
    color.ToggleColor(isOn);
    size.ToggleResize(isOn);
    text.ToggleText(isOn);
    message.ToggleFlashMessage(isOn);
  });
}

void ShowTurns(const Ui& card) {
  card.AddTitle("One after the other");
  const Ui row = card.AddRow().Spacing(12);
  Engine::Button& button = row.AddIconButton("star");
  button.Object().DestroyChildren();
  Engine::Image& icon = Ui(button).AddImage(nullptr, {28, 28});
  icon.color = InterfaceTheme::Get().accent;
  icon.catchesPointers = false;
  Ui(icon).At({0.5f, 0.5f});
  Engine::Label& said = row.AddText("flag");
  auto& turns = button.Object().AddComponentWith<MultiImageToggle<std::string>>([&](auto& made) {
    made.button = &button;
    made.icon = &icon;
    for (const char* key : {"flag", "gem", "crown"}) made.options.Set(key, Picture(key));
  });
  turns.onToggled.Add([&said](const std::string& key) { said.SetText(key); });

  Engine::Image& figure = row.AddImage(nullptr, {44, 44});
  figure.color = InterfaceTheme::Get().gold;
  figure.Object().AddComponentWith<AnimateSprite>([&](AnimateSprite& made) {
    made.image = &figure;
    made.idleSequence = {Picture("coin"), Picture("key")};
    made.animSpeed = 0.5f;
  });
}

}  // namespace

void ShowKitEffects(const Ui& screen, const std::function<Ui()>& card) {
  ShowWaiting(screen, card());
  ShowTwoLooks(screen, card());
  ShowTurns(card());
}

}  // namespace Kelbo::Scenes
