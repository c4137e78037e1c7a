#include "Scenes/KitCoreGallery.h"

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/Sprite.h"
#include "Widgets/Effects.h"
#include "Widgets/Kit.h"
#include "Widgets/LoadingUI.h"
#include "Widgets/SidePanel.h"
#include "Widgets/StripItems.h"
#include "Widgets/ToggleStrip.h"
#include "Widgets/UIAnimator.h"

namespace Kelbo::Scenes {
namespace {

using Engine::ButtonLook;
using Engine::Color;
using Engine::InterfaceTheme;
using Engine::Ui;

// A thing of a game, as lists see it.
class Sample final : public IDataProvider,
                     public IDeletableDataProvider,
                     public IDescriptionDataProvider,
                     public IOverrideDataProvider {
 public:
  Sample(std::string title, const char* icon, Color color, std::string text = "")
      : _title(std::move(title)), _text(std::move(text)), _icon(icon), _color(color) {}

  std::string Title() const override { return _title; }
  ThumbnailData Icon() const override {
    const auto picture = Engine::App::Current().assets.Find<Engine::Sprite>("icon/" + _icon);
    return picture ? ThumbnailData(picture, _color) : ThumbnailData();
  }
  bool CanDelete() const override { return _title != "Hero"; }
  std::string Description() const override { return _text; }
  bool IsOverriden() const override { return _title == "Heart"; }

 private:
  std::string _title, _text, _icon;
  Color _color;
};

std::vector<std::shared_ptr<Sample>> Things() {
  const InterfaceTheme& look = InterfaceTheme::Get();
  return {std::make_shared<Sample>("Hero", "star", look.gold, "Runs and jumps where you want"),
          std::make_shared<Sample>("Heart", "heart", look.danger, "Makes who takes it healthy"),
          std::make_shared<Sample>("Coin", "coin", look.flowWord, "Counts for the score"),
          std::make_shared<Sample>("Golden key", "key", look.gold, "Opens one door"),
          std::make_shared<Sample>("Flag", "flag", look.play, "Whoever comes here has won"),
          std::make_shared<Sample>("Bomb", "bomb", look.text, "Goes off after a while"),
          std::make_shared<Sample>("Present", "gift", look.accent, "Nobody knows what is in it")};
}

void ShowStrips(const Ui& card) {
  card.AddTitle("Strips");
  ToggleStrip& tiles = ToggleStrip::AddTo(card, StripItems::Tile());
  tiles.Init(Things());
  tiles.Select(1);
  card.AddSmallText("One stays beside the others");
  AnchoredToggleStrip::AddTo(card, StripItems::Tile()).Init(Things());
  card.AddSmallText("What can go has a bin");
  ToggleStrip::AddTo(card, StripItems::Deletable(), StripChoice::Any).Init(Things());
}

void ShowChoices(const Ui& card) {
  card.AddTitle("Chosen from a few");
  const std::vector<ToggleData> words{ToggleData("Ground"), ToggleData("Things"), ToggleData("Screen")};
  ToggleStrip& tabs = ToggleStrip::AddTo(card, StripItems::Tab());
  tabs.Init(std::vector{&words[0], &words[1], &words[2]});
  tabs.Select(0);
  const std::vector<ToggleData> tags{ToggleData("enemy"), ToggleData("flying"), ToggleData("small")};
  ToggleStrip& wanted = ToggleStrip::AddTo(card, StripItems::Tag(), StripChoice::Any);
  wanted.Init(std::vector{&tags[0], &tags[1], &tags[2]});
  wanted.Select(0);
  wanted.Select(1);
  wanted.Select(1);
  // The heart's value is not the usual one.
  ToggleStrip::AddTo(card, StripItems::Overridable()).Init(Things());
  const InterfaceTheme& look = InterfaceTheme::Get();
  std::vector<std::shared_ptr<ColorDataProvider>> colors;
  for (const Color& color : {look.valueWord, look.flowWord, look.danger, look.actionWord, look.thingWord,
                             look.settingWord, look.conditionWord, look.noteWord})
    colors.push_back(std::make_shared<ColorDataProvider>("", color));
  ToggleStrip& swatches = ToggleStrip::AddTo(card, StripItems::Swatch());
  swatches.Init(colors);
  swatches.Select(4);
}

void ShowList(const Ui& card) {
  card.AddTitle("A list");
  auto things = Things();
  things.resize(3);
  ToggleStrip::In(card.AddColumn().Spacing(8), StripItems::Row(), StripChoice::Any).Init(things);
  Kit::AddPlaceholder(card);
}

Engine::Task<> LoadForAWhile(Engine::Ref<LoadingUI> overlay) {
  const LoadingBlock first = overlay->CreateLoadingBlock("Loading...");
  co_await Engine::Wait::RealSeconds(1.2);
  if (!overlay) co_return;  // the page was laid out anew
  const LoadingBlock second = overlay->CreateLoadingBlock("Painting the sky...");
  co_await Engine::Wait::RealSeconds(1.2);
}

void ShowPanels(const Ui& screen, const Ui& card) {
  card.AddTitle("What comes and goes");
  SidePanel& panel = SidePanel::AddTo(screen, "Hero");
  panel.Content().AddSwitch("Can jump", true);
  panel.Content().AddText("How fast");
  panel.Content().AddSlider(0, 10, 6);
  panel.Content().AddInput("Name").SetText("Hero");
  LoadingUI& overlay = LoadingUI::AddTo(screen);
  FlashText& message = FlashText::AddTo(screen);
  Kit::AddNextStep(card, "settings", "Open settings", [&panel] { panel.Show(); });
  const Ui row = card.AddRow();
  Ui(row.AddButton("Load", [&overlay] { LoadForAWhile(&overlay).Detach(); })).Grow();
  Ui(row.AddButton("Say it", [&message] { message.Show("A star is missing!", 2); })).Grow();
}

void ShowEmpty(const Ui& card) {
  const Ui picture = card.AddPanel("Picture").Background(InterfaceTheme::Get().settingWord, 12).Height(110);
  Ui(Kit::AddGlassButton(picture, "pause", [] {})).At({1, 1}, {-8, -8});
  const Ui score = Kit::AddGlass(picture).At({0, 1}, {8, -8});
  score.AddIcon("star").color = InterfaceTheme::Get().gold;
  score.AddText("1180").color = InterfaceTheme::Get().onGlass;
  Engine::Image& start =
      picture.AddPanel("Start").Background(InterfaceTheme::Get().play, 30).Get<Engine::Image>();
  Ui(start).Size(60, 60).At({0.5f, 0.5f}).Floating(10);
  Engine::Icon& sign = Ui(start).AddIcon("play");
  sign.color = Color::White;
  Ui(sign).At({0.5f, 0.5f}, {2, 0});
  start.Object().AddComponentWith<UIAnimator>([&](UIAnimator& animator) {
    const auto pulse = std::make_shared<UIAnimations::Pulse>();
    pulse->loopCount = -1;
    pulse->loopType = Engine::LoopMode::PingPong;
    animator.element = &Ui(start).Element();
    animator.animation = pulse;
    animator.playWhenEnabled = true;
  });
  Kit::AddEmpty(card, "controller", "Your games will stand here.", "Make a game", [] {});
}

}  // namespace

void ShowKitCore(const Ui& screen, const std::function<Ui()>& card) {
  ShowStrips(card());
  ShowChoices(card());
  ShowPanels(screen, card());
  ShowList(card());
  ShowEmpty(card());
}

}  // namespace Kelbo::Scenes
