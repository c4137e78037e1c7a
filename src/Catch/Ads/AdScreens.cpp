/*
 * Builds the ad interface in code: the card and strip that stand in for real ads, the elements
 * that make room for the strip, and the offers in the hub. Two builders are registered as
 * templates by name, and the service setup fetches them by the same names to make the ad service.
 * The other public functions add their pieces to the scene or canvas they are given. Components
 * get pointers to the labels, bars and images made beside them, and layouts that depend on the
 * screen's shape are set in callbacks.
 */
#include "Catch/Ads/AdScreens.h"

#include "Catch/Ads/AdCard.h"
#include "Catch/Ads/AdOffers.h"
#include "Catch/Ads/AdsBanner.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Interface/CatchKit.h"
#include "Catch/Interface/CostUI.h"
#include "Catch/Settings/SettingsManager.h"
#include "Catch/Util/WorldComponents.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/Template.h"
#include "Foundation/OpenPanels.h"
#include "Foundation/Scenes.h"
#include "Services/LocalReminders.h"
#include "Widgets/Kit.h"

namespace Kelbo::Scenes {
namespace {

using Engine::InterfaceTheme;
using Engine::Ui;

// The component is added before its widgets, because the button callbacks capture it by reference
// and its fields are filled in as the widgets are made.
void BuildAdCard(Engine::SceneObject& object) {
  const Ui screen = Ui::Screen(object, "Ad", 300);
  const Ui page = screen.AddPanel("Ground").Background(InterfaceTheme::Get().background);
  auto& card = object.AddComponent<AdCard>();
  const Ui middle = page.AddColumn().Spacing(14).Width(280).FitContents().At({0.5f, 0.5f});
  const Ui top = middle.AddPanel("Picture").Height(130);
  Engine::Image& captain =
      top.AddImage(Engine::App::Current().assets.Get<Engine::Sprite>("catch/hero-yellow"), {130, 130});
  Ui(captain).At({0.5f, 0.5f});
  Engine::Label& title = middle.AddTitle("A short break");
  title.SetAlign(Engine::TextAlign::Center);
  Engine::Label& text =
      middle.AddText("Others show an ad here. We have none: just wait with Pip until the end.");
  text.SetAlign(Engine::TextAlign::Center);
  card.fill = &middle.AddProgress(0);
  card.fill->color = InterfaceTheme::Get().gold;
  card.countText = &middle.AddHeading("5");
  card.countText->SetAlign(Engine::TextAlign::Center);
  card.end = &Kit::AddNextStep(middle, "forward", "Thank you! Go on", [&card] { card.Close(); }).Object();
  // The cover, the corner button and the button at the end share one Close, so whether leaving
  // early counts is decided in AdCard and not here.
  Cover::AddTo(page, [&card] { card.Close(); });
  Ui(page.AddIconButton("close", [&card] { card.Close(); })).At({1, 1}, {-12, -12}).Named("Close ad");
}

// Only upright do panels reach into the lower left corner.
constexpr Engine::Vector2 BannerCorner{8, 0};

void BuildBannerCard(Engine::SceneObject& object) {
  const Ui strip = Ui::Screen(object, "Banner", -2).AddRow().Background(InterfaceTheme::Get().glass, 12);
  // The strip lets touches through to whatever lies beneath it.
  strip.Aligned(Engine::Align::Center).At({0, 0}, BannerCorner).Get<Engine::Image>().catchesPointers = false;
  strip.AddSmallText("Others show an ad here. We have none.").color = InterfaceTheme::Get().onGlass;
  // Once it is read it only hides what stands in the world.
  object.AddComponentWith<Lifetime>([](Lifetime& life) { life.lifetime = 60; });
}

// Fills its parent but for the room of the banner, which may stand on another canvas.
class AboveBanner final : public Engine::Component {
 public:
  // When false, the room is 0 and the element fills its whole parent. A change takes effect at the
  // next update.
  bool isNeeded = true;

  void OnUpdate() override {
    const Engine::SceneManager& scenes = Engine::App::Current().scenes;
    // The search repeats each frame until a banner turns up, and starts again if the banner found
    // has gone. It runs only while the Catch scene is the active one.
    if (!_banner && scenes.Active().Path() == Catch) _banner = scenes.FindFirst<AdsBanner>();
    // Measured on the banner's parent, the column that AddAdsBanner fits to its contents. While
    // the layout ignores the banner it adds no height; once it counts, its 32 units become the
    // room.
    const float room = _banner && isNeeded ? Ui(*_banner->Object().Parent()).Element().Height() : 0;
    // Stores the new room and compares it with the old one, so the layout is touched only on a
    // change: going from 0 to 32 fills once, staying at 32 does nothing.
    if (std::exchange(_room, room) != room) Ui(*this).Fill({0, room, 0, 0});
  }

 private:
  Engine::Ref<AdsBanner> _banner;
  float _room = 0;
};

Engine::Label& AddStrong(const Ui& row, const char* text) {
  Engine::Label& label = row.AddText(text);
  label.color = InterfaceTheme::Get().onGlass;
  label.SetBold(true);
  return label;
}

// Your coins once more, for a moment.
void AddCargoOffer(const Ui& hud) {
  // The component sits on the holder, which stays visible. The offer below it starts hidden and is
  // handed over separately at the end.
  const Ui holder = hud.AddPanel("Cargo offer");
  auto& button = holder.Get<AdsButton>();
  // Has to be set before the coin image below reads its icon.
  button.coinType = StateOf<Bank>()->softCurrency;
  const Ui offer = holder.AddRowButton([&button] { button.Click(); }).Padding({12, 6}).Spacing(8);
  offer.Background(InterfaceTheme::Get().gold, 16).Floating(8).Size(216, 52).Named("Get more").Hidden();
  // The callback keeps a reference to the hud's element, so that element must outlive it.
  Kit::OnShape(offer, [offer, &hud = hud.Element()](ScreenShape shape) {
    // Clear of the arrow that leads on: below the player, or aside between the weather and the buttons.
    const float width = hud.Width();
    // Sideways, x is the smaller of width / 2 + 92 and width - 286, but at least 326. A width of
    // 800 gives 492 (against 514), 700 gives 414 (against 442), and 600 gives 326, as 314 would be
    // too little.
    if (shape == ScreenShape::Upright)
      offer.At({0.5f, 0}, {-18, 190});
    else
      offer.At({0, 0}, {std::max(std::min(width / 2 + 92, width - 286), 326.0f), 56});
  });
  const Engine::Color dark(0.23f, 0.13f, 0.06f);
  offer.AddIcon("video").color = dark;
  const Ui texts = offer.AddColumn().Spacing(4).Grow();
  const Ui worth = texts.AddRow().Spacing(4);
  button.coinAmount = &worth.AddText("");
  Engine::Image& coin = worth.AddImage(button.coinType->icon, {18, 18});
  coin.color = dark;
  coin.catchesPointers = false;
  // Dereferencing and taking the address again yields a plain pointer, so that both entries of the
  // list have the same type. The second label is created while the list is built.
  for (Engine::Label* text : {&*button.coinAmount, &worth.AddText("again")}) {
    text->color = dark;
    text->SetBold(true);
  }
  button.timerBar = &texts.AddProgress(1);
  button.timerBar->color = dark;
  button.timerText = &offer.AddSmallText("10s");
  button.timerText->color = dark;
  // A fixed width keeps the row from shifting when the text gets shorter, as from "10s" to "9s".
  Ui(*button.timerText).Width(30);
  button.offer = &offer.Object();
}

void AddAnnouncement(const Ui& hud) {
  const Ui holder = hud.AddPanel("Ad announcement");
  const Ui shown =
      holder.AddRow().Padding({10, 4}).Spacing(6).Background(InterfaceTheme::Get().glass, 14).Height(30);
  // Only the width follows the contents; the height stays at the 30 set above.
  shown.FitContents(true, false).At({0, 0}).Hidden();
  Kit::OnShape(holder, [shown](ScreenShape shape) {
    // Beside the buttons of the hub, or the wheel.
    if (shape == ScreenShape::Upright)
      shown.At({1, 0}, {-68, 112});
    else
      shown.At({0, 0}, {shape == ScreenShape::Sideways ? 252.0f : 196.0f, 112});
  });
  shown.Get<Engine::Image>().catchesPointers = false;
  // The lambda captures local variables by reference, so it must run before this function returns.
  holder.Object().AddComponentWith<InterstitialAdBar>([&](InterstitialAdBar& bar) {
    // Looked up once, so the component from AddRecurringAds should already be in a scene by now.
    bar.recurringAd = Engine::App::Current().scenes.FindFirst<RecurringInterstitialAd>(true);
    bar.shown = &shown.Object();
    bar.timeRemainingText = &AddStrong(shown, "");
    bar.fill = &shown.AddProgress(0);
    bar.fill->color = InterfaceTheme::Get().gold;
    // AddProgress returns the moving part, so the width of the whole bar is set on its parent.
    Ui(*bar.fill->Object().Parent()).Width(24);
    bar.rewardUI = &CatchKit::AddCost(shown);
  });
}

}  // namespace

// This only stores the builders. The names must stay the same as those in PrepareCatchServices.
void DeclareAdCard(Engine::AssetStore& assets) {
  assets.Declare<Engine::Template>("Catch ad", [](Engine::Template& made) { made.builder = BuildAdCard; });
  assets.Declare<Engine::Template>("Catch banner",
                                   [](Engine::Template& made) { made.builder = BuildBannerCard; });
}

void PrepareCatchServices() {
  Engine::App& app = Engine::App::Current();
  // The cast registers the object under the interface, the type by which AdsBanner and AdsManager
  // ask for it. AdsManager looks only once, in Initialize, so this has to happen earlier.
  app.AddSystem(std::shared_ptr<Services::AdService>(std::make_shared<CardAds>(
      app.assets.Get<Engine::Template>("Catch ad"), app.assets.Get<Engine::Template>("Catch banner"))));
  const std::string folder = app.options.dataFolder.string();
  // Without a data folder the path stays empty and does not become "/reminders.json" at the root
  // of the disk.
  app.AddSystem(std::shared_ptr<Services::Reminders>(
      std::make_shared<Services::LocalReminders>(folder.empty() ? "" : folder + "/reminders.json")));
  if (app.options.profile == "catching") SettingsManager::ApplyStored();
}

void AddRecurringAds(Engine::Scene& scene) { scene.Create("Ads").AddComponent<RecurringInterstitialAd>(); }

// The banner must be a direct child of this column, whose height AboveBanner reads. The size of
// 312 by 32 is also what AdsBanner requests from the service.
void AddAdsBanner(const Ui& canvas) {
  const Ui room =
      canvas.AddColumn().FitContents(true, true).At({0, 0}, BannerCorner).Named("Room of the banner");
  room.AddPanel("Place").Size(312, 32).Get<AdsBanner>();
}

Ui AddAboveBanner(const Ui& parent) {
  const Ui above = parent.AddPanel("Above the banner");
  above.Get<AboveBanner>();
  return above;
}

Ui AddBesideBanner(const Ui& parent) {
  const Ui beside = AddAboveBanner(parent);
  // AddAboveBanner has already put the component on this element, so Get returns that one. The
  // strip is low and wide, so only upright panels have to end above it.
  Kit::OnShape(beside, [&room = beside.Get<AboveBanner>()](ScreenShape shape) {
    room.isNeeded = shape == ScreenShape::Upright;
  });
  return beside;
}

void AddAdOffers(const Ui& hud) {
  AddCargoOffer(hud);
  AddAnnouncement(hud);
}

}  // namespace Kelbo::Scenes
