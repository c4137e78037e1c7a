/*
 * Steers the particles of an effect towards a target and removes the effect when none are left.
 * `ParticleMover` sets count, speed, place and target on each new instance; from then on the
 * attractor rewrites every particle's velocity late in each frame. A velocity of zero is the sign
 * of arrival, on which the particle's life is ended.
 */
#include "Widgets/ParticleAttractor.h"

#include "Engine/Core/App.h"
#include "Engine/Interface/Canvas.h"
#include "Engine/Math/Functions.h"
#include "Engine/Rendering/ParticleSystem.h"
#include "Engine/Scene/SceneObject.h"
#include "Engine/Scene/Template.h"

namespace Kelbo {

using Engine::ParticleSpace;
using Engine::Vector3;

namespace {

// Flies over the screen where its canvas lies there.
class CanvasParticles final : public Engine::ParticleSystem {
 public:
  bool IsOverlay() const override {
    const auto* canvas = Object().GetInParents<Engine::Canvas>();
    return canvas && canvas->IsOverlay();
  }
};

}  // namespace

Engine::ParticleSystem& ParticleAttractor::AddTo(Engine::SceneObject& effect,
                                                 const std::shared_ptr<Engine::Sprite>& picture,
                                                 const Engine::Color& color) {
  auto& particles = effect.AddComponent<CanvasParticles>();
  particles.loops = false;
  particles.rateOverTime = 0;
  particles.bursts = {{0, 50}};
  particles.startLifetime = 5;
  // These are in units of the canvas.
  particles.startSpeed = {150, 450};
  particles.radius = 16;
  particles.startSize = {16, 32};
  particles.shape = Engine::ParticleShape::Sphere;
  particles.startColor = color;
  particles.sprite = picture;
  particles.sortingOrder = 10;
  // The fields are set inside the callback, so the component has its particle system when it is
  // set up.
  effect.AddComponentWith<ParticleAttractor>([&](ParticleAttractor& made) {
    made.particleSystem = &particles;
    made.lerp = 0.08f;
  });
  return particles;
}

void ParticleAttractor::SetParticleCount(int amount) {
  // The attractor's own limit wins: asking for 80 with the default limit gives 50.
  particleSystem->maxParticles = std::min(amount, maxParticles);
}

void ParticleAttractor::OnStart() {
  particleSystem->Particles().reserve(size_t(std::max(particleSystem->maxParticles, 0)));
  // An upper bound for effects whose particles do not all arrive; `OnLateUpdate` usually gets
  // there sooner.
  Object().Destroy(life);
}

void ParticleAttractor::OnChangeState() { Object().Destroy(); }

void ParticleAttractor::OnLateUpdate() {
  auto& particles = particleSystem->Particles();
  // One that was made late in this frame has not begun yet.
  if (particles.empty() && particleSystem->Time() > 0) return Object().Destroy();
  for (Engine::Particle& particle : particles) {
    particle.velocity = UpdateParticle(particle);
    if (Engine::Approximately(particle.velocity.Length(), 0)) particle.remainingLife = 0;
  }
}

Vector3 ParticleAttractor::WorldPosition(const Engine::Particle& particle) const {
  // Positions are kept in the system's own space, while the target's is in world space. They must
  // be brought together before they are subtracted.
  if (particleSystem->space == ParticleSpace::Local) return GetTransform().TransformPoint(particle.position);
  if (particleSystem->space == ParticleSpace::Custom && particleSystem->customSpace)
    return particleSystem->customSpace->transform.TransformPoint(particle.position);
  return particle.position;
}

Vector3 ParticleAttractor::UpdateParticle(const Engine::Particle& particle) const {
  // A target that has gone ends the particles where they are, and with them the effect.
  if (!_target) return Vector3::Zero;
  const Vector3 way = _target->transform.Position() - WorldPosition(particle);
  const float distance = way.Length(), seconds = Engine::App::Current().clock.UnscaledDeltaTime();
  // A fast one would fly past it in this frame.
  if (distance < std::max(minDistance, particle.velocity.Length() * seconds)) return Vector3::Zero;
  // Dividing by a distance near zero would give a useless direction; this can matter when
  // `minDistance` is set to zero.
  const Vector3 direction = distance > 0.00001f ? way / distance : Vector3::Zero;
  const Vector3 desired = direction * (_speed * seconds);
  // Moves a share of the way to the wanted velocity: from 100 towards 500 with lerp 0.1 gives 140.
  // The share is per frame, so more frames per second turn a particle faster.
  return particle.velocity + (desired - particle.velocity) * Engine::Clamp01(lerp);
}

void ParticleMover::SetParticleCount(int count) {
  // A negative count loses its sign, so -8 makes 8. The smallest int has no positive counterpart
  // and becomes the largest instead.
  _particleCount =
      count == std::numeric_limits<int>::min() ? std::numeric_limits<int>::max() : std::abs(count);
}

void ParticleMover::CreateParticles(const Engine::SceneObject& origin, Engine::SceneObject& target,
                                    Engine::SceneObject& parent, const Engine::Template& effect) const {
  // Before it begins: its first particles come at once.
  effect.Instantiate(&parent, [&](Engine::SceneObject& object) {
    auto& attractor = object.Require<ParticleAttractor>();
    // Has to precede `OnStart`, which reserves room by this count.
    attractor.SetParticleCount(_particleCount);
    attractor.SetSpeed(_speed);
    object.transform.SetPosition(origin.transform.Position());
    attractor.SetTarget(target);
  });
}

}  // namespace Kelbo
