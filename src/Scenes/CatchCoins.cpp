/*
 * Declares two templates that throw out a burst of currency icons and leave their way to a
 * particle attractor. DeclareFlyingCurrencies finds each picture while declaring, not when
 * something flies, and stores a builder with picture and color. That builder later fills whichever
 * object it is given, through BuildFlight.
 */
#include "Scenes/CatchCoins.h"

#include "Engine/Assets/AssetStore.h"
#include "Engine/Rendering/ParticleSystem.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Scene/Template.h"
#include "Widgets/ParticleAttractor.h"

namespace Kelbo::Scenes {

static void BuildFlight(Engine::SceneObject& object, const std::shared_ptr<Engine::Sprite>& picture,
                        const Engine::Color& color) {
  auto& particles = object.AddComponent<Engine::ParticleSystem>();
  particles.loops = false;
  particles.rateOverTime = 0;
  // With no rate over time and no loop, these 50 at time 0 are the whole supply of a flight.
  particles.bursts = {{0, 50}};
  particles.startLifetime = 5;
  // These are in units of the canvas.
  particles.startSpeed = {150, 450};
  particles.radius = 16;
  particles.startSize = {18, 26};
  particles.shape = Engine::ParticleShape::Sphere;
  particles.startColor = color;
  particles.sprite = picture;
  particles.sortingOrder = 110;
  object.AddComponentWith<ParticleAttractor>([&](ParticleAttractor& made) {
    made.particleSystem = &particles;
    made.lerp = 0.08f;
  });
}

void DeclareFlyingCurrencies(Engine::AssetStore& assets) {
  const auto declare = [&](const char* name, const char* icon, const Engine::Color& color) {
    const auto picture = assets.Find<Engine::Sprite>(icon);
    assets.Declare<Engine::Template>(name, [&](Engine::Template& made) {
      // Captured by value, because the stored builder outlives this call's picture and color.
      made.builder = [picture, color](Engine::SceneObject& object) { BuildFlight(object, picture, color); };
    });
  };
  declare("Catch coins", "icon/coin", {0.95f, 0.69f, 0.18f});
  declare("Catch gems", "icon/gem", {0.34f, 0.65f, 0.95f});
}

}  // namespace Kelbo::Scenes
