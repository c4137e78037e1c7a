#include "Scenes/Catch/Weather.h"

#include "Catch/Core/Audio/CatchMixers.h"
#include "Catch/Events/CatchEvents.h"
#include "Catch/Weather/WeatherController.h"
#include "Catch/Weather/WeatherData.h"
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

namespace Kelbo::Scenes {
namespace {

using Engine::Color;
using Engine::SceneObject;
using Engine::Vector3;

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

}  // namespace Kelbo::Scenes
