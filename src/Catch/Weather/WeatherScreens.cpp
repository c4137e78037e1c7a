#include "Catch/CatchScreens.h"
#include "Catch/Interface/CatchKit.h"
#include "Catch/Interface/CostUI.h"
#include "Catch/Weather/WeatherPanels.h"
#include "Engine/Scene/Template.h"
#include "Widgets/Kit.h"
#include "Widgets/ParticleAttractor.h"

namespace Kelbo::Scenes {

using Engine::InterfaceTheme;
using Engine::SceneObject;
using Engine::Ui;

// ---- On the hub

static void AddBar(const Ui& row) {
  const Ui face = row.AddRowButton();
  CatchKit::LeadTo(face.Get<Engine::Button>(), CatchState::WeatherXP);
  face.Padding(0).Spacing(4).Grow().Named("Weather pass");
  auto& bar = face.Get<WeatherBar>();
  bar.group = &face.Get<Engine::OpacityGroup>();
  const Ui lines =
      face.AddColumn().Spacing(2).Padding({4, 4}).Background(InterfaceTheme::Get().glass, 12).Grow();
  lines.Get<Engine::Image>().catchesPointers = false;
  // It takes a line of its own, however much it is: "25.75K/50K".
  bar.xpText = &lines.AddSmallText("");
  Engine::LabelStyle style = bar.xpText->Style();
  style.wraps = false;
  style.smallestSize = 11;
  bar.xpText->SetStyle(style);
  const Ui progress = lines.AddRow().Spacing(3).Height(16);
  bar.icon = &progress.AddImage(nullptr, {14, 14});
  bar.icon->catchesPointers = false;
  bar.countText = &progress.AddSmallText("1");
  bar.countText->SetBold(true);
  bar.xpFill = &progress.AddProgress(0);
  bar.xpFill->color = {0.36f, 0.66f, 0.95f};
  Ui(*bar.xpFill->Object().Parent()).Grow();
  for (const auto& label : {bar.countText, bar.xpText}) label->color = InterfaceTheme::Get().onGlass;
  bar.particleMover = &face.Get<ParticleMover>();
  bar.particlePoint = &face.Object();
}

// Above the player's level, beside the stick.
void AddWeatherHud(const Ui& hud) {
  const Ui row = hud.AddRow().Spacing(2).Size(124, 44).At({0, 0}, {196, 52}).Named("Weather");
  const Ui place = row.AddPanel("Forecast").Size(44, 44);
  Engine::Button& button = Kit::AddGlassButton(place, "cloud", {});
  CatchKit::LeadTo(button, CatchState::WeatherSummary);
  const Ui face = Ui(button).Size(44, 44).Background(InterfaceTheme::Get().glass, 22).Named("Weather now");
  face.Object().GetInChildren<Engine::Icon>(true)->Object().SetActive(false);
  auto& container = place.Get<WeatherButtonContainer>();
  container.requiredFeature = Feature::Weather;
  container.button = &button.Object();
  container.notification = &CatchKit::AddDot(face).Object();
  container.icon = &face.AddImage(nullptr, {24, 24});
  container.icon->color = InterfaceTheme::Get().gold;
  container.icon->catchesPointers = false;
  Ui(*container.icon).At({0.5f, 0.5f});
  AddBar(row);
}

// ---- The screens

static Engine::SceneObject& AddCreatures(const Ui& content) {
  const Ui row = content.AddRow().Spacing(8).Aligned(Engine::Align::Center).Height(48).Named("Creatures");
  for (int i = 0; i < 5; ++i) row.AddImage(nullptr, {44, 44}).catchesPointers = false;
  return row;
}

static void AddForecast(const Ui& canvas) {
  const auto [panel, content] =
      CatchKit::AddStatePanel<WeatherPanel>(canvas, {CatchState::WeatherSummary, "cloud", "Weather", {}});
  const Ui list = content.AddScrollColumn().Spacing(8).Padding({0, 0, 10, 0});
  const Ui now =
      list.AddRow().Padding(12).Background(InterfaceTheme::Get().surface, InterfaceTheme::Get().radius);
  panel.weatherIcon = &CatchKit::AddPicture(now, 56);
  const Ui words = now.AddColumn().Spacing(0).Grow();
  panel.worldName = &words.AddSmallText("");
  panel.weatherName = &words.AddTitle("");
  panel.timeRemaining = &words.AddText("");
  panel.creatureRoot = &AddCreatures(list);
  for (int i = 0; i < 3; ++i) {
    const Ui row = list.AddRow().Padding({12, 6}).Background(InterfaceTheme::Get().surface,
                                                             InterfaceTheme::Get().radius);
    auto& day = row.Get<DailyForecastPanel>();
    day.weatherIcon = &CatchKit::AddPicture(row, 36);
    const Ui texts = row.AddColumn().Spacing(0).Grow();
    day.dayName = &texts.AddText("");
    day.dayName->SetBold(true);
    day.description = &texts.AddSmallText("");
  }
}

// One level: its number, how near it is, and what it brings.
static void BuildLevel(SceneObject& object) {
  const Ui row = Ui(object).Height(52);
  row.Get<Engine::RowLayout>();
  row.Spacing(8).Padding({10, 0}).Background(InterfaceTheme::Get().surface, InterfaceTheme::Get().radius);
  auto& level = object.AddComponent<WeatherXPLevel>();
  level.icon = &row.AddImage(nullptr, {18, 18});
  level.levelNumber = &row.AddText("");
  level.levelNumber->SetBold(true);
  Ui(*level.levelNumber).Width(20);
  level.fill = &row.AddProgress(0);
  level.fill->color = {0.36f, 0.66f, 0.95f};
  Ui(*level.fill->Object().Parent()).Grow();
  auto& reward = row.AddRow().Spacing(6).Width(170).Get<WeatherXPReward>();
  level.freeReward = &reward;
  const Ui end(reward);
  reward.rewardUI = &CatchKit::AddCost(end);
  Ui(*reward.rewardUI).Grow();
  Engine::Button& claim = CatchKit::AddClaimButton(end, "Take it", [&reward] { reward.Claim(); });
  reward.claim = &Ui(claim).Padding({6, 0}).Size(104, 44).Named("Take it").Object();
  Engine::Icon& done = end.AddIcon("check");
  done.color = InterfaceTheme::Get().success;
  reward.claimed = &done.Object();
}

static void AddPass(const Ui& canvas) {
  const auto [panel, content] =
      CatchKit::AddStatePanel<WeatherXPPanel>(canvas, {CatchState::WeatherXP, "star", "Pass", {}});
  panel.title = content.Object().FindChild("Head")->GetInChildren<Engine::Label>(true);
  const Ui list = content.AddScrollColumn().Spacing(8).Padding({0, 0, 10, 0});
  panel.scroll = &list.GetScrollView();
  panel.contentRoot = &list.Object();
  panel.xpLevelPrefab = std::make_shared<Engine::Template>("Weather level", BuildLevel);
  const Ui head = list.AddColumn().Spacing(6).Named("Header");
  panel.header = &head.Object();
  panel.description = &head.AddText("");
  panel.creatureRoot = &AddCreatures(head);
  const Ui end = list.AddRow()
                     .Padding(10)
                     .Background(InterfaceTheme::Get().field, InterfaceTheme::Get().radius)
                     .Named("Footer");
  panel.footer = &end.Object();
  panel.chestImage = &end.AddImage(nullptr, {44, 44});
  Ui(end.AddText("At the end")).Grow();
  const WeatherXPPanel& pass = panel;
  Engine::Button& open = CatchKit::AddClaimButton(end, "Open", [&pass] { pass.ClaimFinalReward(); });
  panel.claimFinalRewardButton = &Ui(open).Padding({6, 0}).Size(104, 44).Named("Open the chest").Object();
}

void AddWeatherPanels(const Ui& canvas) {
  AddForecast(canvas);
  AddPass(canvas);
}

}  // namespace Kelbo::Scenes
