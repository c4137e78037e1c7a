#include "Scenes/Catch/Weather.h"

#include "Catch/Core/Audio/CatchMixers.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Events/CatchEvents.h"
#include "Catch/Interface/CatchKit.h"
#include "Catch/Interface/CostUI.h"
#include "Catch/Weather/WeatherController.h"
#include "Catch/Weather/WeatherData.h"
#include "Catch/Weather/WeatherPanels.h"
#include "Engine/Animation/StateMachine.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Audio/AudioClip.h"
#include "Engine/Audio/AudioSource.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Rendering/ParticleSystem.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Rendering/SpriteRenderer.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/Template.h"
#include "Scenes/Catch/Things.h"
#include "Widgets/Kit.h"
#include "Widgets/ParticleAttractor.h"

namespace Kelbo::Scenes {
namespace {

using Engine::Color;
using Engine::SceneObject;
using Engine::Theme;
using Engine::Ui;
using Engine::Vector3;

// ---- In the world

struct Sky {
  const char* picture;  // of what falls
  float slant;          // degrees, to the right
  float rate;           // each second
  Engine::FloatRange seconds, speed, size, spin;
  Color color, dim;
  const char* sound;  // beside the music
};

// Falls through all of the view, and dims it a little.
void BuildSky(SceneObject& object, const Sky& look) {
  SceneObject& cloud = object.AddChild("Cloud");
  const auto wind = Engine::Quaternion::Euler({0, 0, look.slant});
  cloud.transform.SetLocalPosition(wind * Vector3(0, 10, 10));
  cloud.transform.SetLocalRotation(wind * Engine::Quaternion::Euler({90, 0, 0}));  // forward is down
  auto& drops = cloud.AddComponent<Engine::ParticleSystem>();
  drops.shape = Engine::ParticleShape::Box;
  drops.boxSize = {26, 1, 0};
  drops.rateOverTime = look.rate;
  drops.startSpeed = look.speed;
  drops.startLifetime = look.seconds;
  drops.startSize = look.size;
  drops.startSpin = look.spin;
  drops.startColor = look.color;
  drops.sprite = Assets().Get<Engine::Sprite>(look.picture);
  drops.sortingOrder = 20;

  Engine::SpriteRenderer& shade = AddPicture(object, "catch/bar", {-20, 0, 10}, 1, 19);
  shade.Object().name = "Shade";
  const auto size = shade.sprite->Size();
  shade.GetTransform().SetLocalScale({40 / size.x, 40 / size.y, 1});
  shade.color = Color::Clear;
  const auto fade = [&](const Color& from, const Color& to, float rate) {
    const auto clip = std::make_shared<Engine::Clip>(1.5f);
    clip->Field("Shade", &Engine::SpriteRenderer::color, {{0, from}, {1.5f, to}});
    clip->Field("Cloud", &Engine::ParticleSystem::rateOverTime, {{0, rate}});
    return clip;
  };
  const auto sky = std::make_shared<Engine::AnimationController>();
  const Color& dim = look.dim;
  sky->Add({"Fall", fade(dim.WithAlpha(0), dim, look.rate)}).Add({"End", fade(dim, dim.WithAlpha(0), 0)});
  sky->Add({"Fall", "End", {Engine::AnimationCondition::Triggered("Conclude")}});
  object.AddComponent<Engine::StateMachine>(sky);
  object.AddComponentWith<Engine::AudioSource>([&look](Engine::AudioSource& source) {
    source.clip = Assets().Get<Engine::AudioClip>(look.sound);
    source.group = CatchMixers::Sounds();
    source.loop = source.playsOnStart = source.isBackground = true;
  });
}

}  // namespace

void DeclareWeatherLooks(Engine::AssetStore& assets) {
  const auto declare = [&](const char* name, const Sky& look) {
    assets.Declare<Engine::Template>(name, [&](Engine::Template& made) {
      made.builder = [look](SceneObject& object) { BuildSky(object, look); };
    });
  };
  declare("Catch rain", {.picture = "icon/drop",
                         .slant = 0,
                         .rate = 90,
                         .seconds = {0.8f, 1.6f},
                         .speed = {11, 14},
                         .size = {0.12f, 0.2f},
                         .spin = 0,
                         .color = {0.75f, 0.88f, 1, 0.75f},
                         .dim = {0.16f, 0.24f, 0.42f, 0.24f},
                         .sound = "Rain"});
  declare("Catch snowstorm", {.picture = "catch/snowflake",
                              .slant = 34,
                              .rate = 110,
                              .seconds = {2, 3.4f},
                              .speed = {5, 8},
                              .size = {0.12f, 0.34f},
                              .spin = {-160, 160},
                              .color = {1, 1, 1, 0.9f},
                              .dim = {0.62f, 0.74f, 0.92f, 0.2f},
                              .sound = "Snowstorm"});
}

void AddWeather(Engine::Scene& scene) {
  scene.Create("Weather").AddComponent<WeatherController>().defaultWeather =
      Assets().Get<WeatherData>("sunny");
  SceneObject& object = scene.Create("Weather effects");
  auto& effects = object.AddComponent<WeatherEffectsManager>();
  effects.effectsRoot = &scene.Find<Engine::Camera>(true)->Object();
  object.AddComponentWith<WeatherEventResponder>([&effects](WeatherEventResponder& responder) {
    responder.event = Assets().Get<WeatherEvent>();
    responder.response.Add([&effects](const auto& weather) { effects.OnWeatherUpdated(weather); });
  });
}

// ---- On the hub

static void AddBar(const Ui& row) {
  const Ui face = row.AddRowButton([] { CatchFSM::ChangeState(CatchState::WeatherXP); });
  face.Padding(0).Spacing(4).Grow().Named("Weather pass");
  auto& bar = face.Get<WeatherBar>();
  bar.group = &face.Get<Engine::OpacityGroup>();
  const Ui lines = face.AddColumn().Spacing(2).Padding({6, 4}).Background(Theme::Get().glass, 12).Grow();
  lines.Get<Engine::Image>().catchesPointers = false;
  const Ui words = lines.AddRow().Spacing(3).Height(16);
  bar.icon = &words.AddImage(nullptr, {14, 14});
  bar.icon->catchesPointers = false;
  bar.countText = &words.AddSmallText("1");
  bar.countText->SetBold(true);
  bar.xpText = &words.AddSmallText("");
  bar.xpFill = &lines.AddProgress(0);
  bar.xpFill->color = {0.36f, 0.66f, 0.95f};
  for (const auto& label : {bar.countText, bar.xpText}) label->color = Theme::Get().onGlass;
  bar.particleMover = &face.Get<ParticleMover>();
  bar.particlePoint = &face.Object();
}

// Above the player's level, beside the stick.
void AddWeatherHud(const Ui& hud) {
  const Ui row = hud.AddRow().Spacing(2).Size(124, 44).At({0, 0}, {196, 52}).Named("Weather");
  const Ui place = row.AddPanel("Forecast").Size(44, 44);
  Engine::Button& button =
      Kit::AddGlassButton(place, "cloud", [] { CatchFSM::ChangeState(CatchState::WeatherSummary); });
  const Ui face = Ui(button).Size(44, 44).Background(Theme::Get().glass, 22).Named("Weather now");
  face.Object().GetInChildren<Engine::Icon>(true)->Object().SetActive(false);
  auto& container = place.Get<WeatherButtonContainer>();
  container.requiredFeature = Feature::Weather;
  container.button = &button.Object();
  container.notification = &CatchKit::AddDot(face).Object();
  container.icon = &face.AddImage(nullptr, {24, 24});
  container.icon->color = Theme::Get().gold;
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
  const Ui now = list.AddRow().Padding(12).Background(Theme::Get().surface, Theme::Get().radius);
  panel.weatherIcon = &CatchKit::AddPicture(now, 56);
  const Ui words = now.AddColumn().Spacing(0).Grow();
  panel.worldName = &words.AddSmallText("");
  panel.weatherName = &words.AddTitle("");
  panel.timeRemaining = &words.AddText("");
  panel.creatureRoot = &AddCreatures(list);
  for (int i = 0; i < 3; ++i) {
    const Ui row = list.AddRow().Padding({12, 6}).Background(Theme::Get().surface, Theme::Get().radius);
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
  row.Spacing(8).Padding({10, 0}).Background(Theme::Get().surface, Theme::Get().radius);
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
  done.color = Theme::Get().success;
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
  const Ui end =
      list.AddRow().Padding(10).Background(Theme::Get().field, Theme::Get().radius).Named("Footer");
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
