/*
 * Simulates particles and draws them as quads that face the viewer. Animate scales the time, moves
 * the particles that exist and then emits new ones, by rate, by distance and in bursts. Particles
 * are stored in the simulation space, so Make converts into it, Move brings gravity into it, and
 * WorldBounds and Draw lead back to the world through SpaceToWorld. Playing governs only emission:
 * particles of a stopped system fly on until their life ends.
 */
#include "Engine/Rendering/ParticleSystem.h"

#include <algorithm>

#include "Engine/Core/App.h"
#include "Engine/Rendering/Mesh.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {
namespace {

constexpr float Gravity = 9.81f;

}  // namespace

void ParticleSystem::OnEnabled() {
  // Forgotten so that a move made while switched off does not count as distance and emit a trail.
  _lastPosition.reset();
  if (!std::exchange(_isHidden, false) && playsOnEnable) Play();
}

void ParticleSystem::OnDisabled() {
  // Only switched off, it goes on where it was.
  _isHidden = Object().IsLive();
  if (_isHidden) return;
  Rewind();
  _isPlaying = false;
}

void ParticleSystem::Play() {
  if (_isPlaying) return;
  _isPlaying = true;
  _time = 0;
  _owed = 0;
  // Bursts leave out the start of their span, so -1 lets those at time 0 out now, and the first
  // step, which starts from 0, does not repeat them.
  EmitBursts(-1, 0);
}

void ParticleSystem::Rewind() {
  _time = 0;
  _owed = 0;
  Clear();
}

Matrix4 ParticleSystem::SpaceToWorld() const {
  if (space == ParticleSpace::Local) return GetTransform().LocalToWorld();
  const SceneObject* other = space == ParticleSpace::Custom ? customSpace.Get() : nullptr;
  // A custom space whose object is missing falls back to the world.
  return other ? other->transform.LocalToWorld() : Matrix4::Identity;
}

Particle ParticleSystem::Make() {
  Vector3 place, way = Vector3::Forward;
  switch (shape) {
    case ParticleShape::Point:
      break;
    case ParticleShape::Sphere:
    case ParticleShape::Hemisphere:
      place = _random.InsideUnitSphere();
      // Folds the rear half of the ball onto the forward one.
      if (shape == ParticleShape::Hemisphere) place.z = std::abs(place.z);
      way = place.Normalized();
      place *= radius;
      break;
    case ParticleShape::Cone: {
      const Vector2 spot = _random.InsideUnitCircle();
      place = Vector3(spot * radius);
      // The further from the axis a particle starts, the more it leans outwards. With an angle of
      // 45 degrees, one at the rim leans by 45, one halfway by about 27 and one in the centre by
      // 0. The clamp stays below 90, where the tangent has no end.
      way = Vector3(spot * std::tan(Clamp(angle, 0, 89) * RadiansPerDegree), 1).Normalized();
      break;
    }
    case ParticleShape::Circle: {
      const Vector2 spot = _random.InsideUnitCircle();
      place = Vector3(spot * radius);
      way = Vector3(spot.Normalized());
      break;
    }
    case ParticleShape::Box:
      for (int axis = 0; axis < 3; ++axis) place[axis] = _random.Range(-0.5f, 0.5f) * boxSize[axis];
      break;
  }
  Particle particle;
  particle.position = place;
  particle.velocity = way * Pick(startSpeed);
  particle.lifetime = particle.remainingLife = Pick(startLifetime);
  particle.size = Pick(startSize);
  particle.rotation = Pick(startRotation);
  particle.spin = Pick(startSpin);
  particle.color = startColor;
  if (space == ParticleSpace::Local) return particle;
  // Shape and speed were chosen in the object's coordinates; this goes through the world into the
  // simulation space. Local particles are there already.
  const Matrix4 toSpace = SpaceToWorld().Inverse() * GetTransform().LocalToWorld();
  particle.position = toSpace.MultiplyPoint(place);
  particle.velocity = toSpace.MultiplyVector(particle.velocity);
  return particle;
}

void ParticleSystem::Emit(int count) {
  // What does not fit under maxParticles is dropped, not kept for later.
  for (int i = 0; i < count && int(_particles.size()) < maxParticles; ++i) _particles.push_back(Make());
}

void ParticleSystem::EmitBursts(float from, float to) {
  if (!emits) return;
  for (const Burst& burst : bursts)
    if (burst.time > from && burst.time <= to) Emit(burst.count);
}

void ParticleSystem::EmitForTime(float seconds) {
  const Vector3 position = GetTransform().Position();
  const float way = _lastPosition ? Vector3::Distance(*_lastPosition, position) : 0;
  // Noted even while nothing plays, so that distance covered after a stop is not charged when it
  // plays again.
  _lastPosition = position;
  if (!_isPlaying) return;
  if (emits) _owed += rateOverTime * seconds + rateOverDistance * way;
  // Only whole particles leave, and the rest is carried over. At 10 per second and steps of 0.03
  // seconds, 0.3 is owed, then 0.6, 0.9 and 1.2; the fourth step emits one and keeps 0.2.
  const int count = FloorToInt(_owed);
  _owed -= float(count);
  Emit(count);
  const float before = _time;
  _time += seconds;
  EmitBursts(before, std::min(_time, duration));
  if (_time < duration) return;
  if (!loops) return Stop();
  // Starts the next round with the time left over. With a duration of 5, a step from 4.9 to 5.1
  // first lets out the bursts up to 5, then goes on at 0.1 with those from 0 to 0.1.
  _time = duration > 0 ? Repeat(_time, duration) : 0;
  EmitBursts(-1, _time);
}

void ParticleSystem::Move(float seconds) {
  const Vector3 fall = SpaceToWorld().Inverse().MultiplyVector(Vector3::Down) * (Gravity * gravity * seconds);
  // An exponential keeps the slowing independent of the step length: two half steps multiply to
  // the same factor as one whole step.
  const float kept = std::exp(-drag * seconds);
  for (Particle& particle : _particles) {
    particle.remainingLife -= seconds;
    particle.velocity = (particle.velocity + fall) * kept;
    particle.position += particle.velocity * seconds;
    particle.rotation += particle.spin * seconds;
  }
  std::erase_if(_particles, [](const Particle& particle) { return particle.remainingLife <= 0; });
}

void ParticleSystem::Animate(float seconds) {
  seconds *= speed;
  if (seconds <= 0) return;
  // Before emission, so that new particles are first seen where they start and with their whole
  // life left.
  Move(seconds);
  EmitForTime(seconds);
}

Bounds ParticleSystem::WorldBounds() const {
  Bounds bounds(GetTransform().Position(), Vector3::Zero);
  if (_particles.empty()) return bounds;
  Vector3 low = _particles[0].position, high = low;
  float size = 0;
  for (const Particle& particle : _particles) {
    low = Vector3::Min(low, particle.position);
    high = Vector3::Max(high, particle.position);
    size = std::max(size, particle.size);
  }
  // Positions are only the centres of the pictures, so the box is widened by the largest size
  // before it is turned into the world.
  const Vector3 rim = Vector3::One * size;
  return TransformBounds(Bounds::FromMinMax(low - rim, high + rim), SpaceToWorld());
}

void ParticleSystem::Draw(QuadBatch& batch) {
  const Matrix4 toWorld = SpaceToWorld();
  // Pictures face the viewer, but grow with the system.
  const float scale = GetTransform().LocalToWorld().Column(0).XYZ().Length();
  const auto& texture = sprite ? sprite->texture : RenderWorld::Get().SoftDot();
  const Rect uv = sprite ? sprite->TexCoords() : Rect(0, 0, 1, 1);
  // Its longer side is the particle's size.
  const Vector2 picture = sprite ? sprite->Size() : Vector2::One;
  // A picture of 64 by 32 gives 1 and 0.5. The small lower limit avoids dividing by zero.
  const Vector2 shape = picture / std::max({picture.x, picture.y, 0.001f});
  const Color tint = overrides.GetColor("_BaseColor");
  const QuadView& view = batch.View();
  batch.SetBlend(blend);
  for (const Particle& particle : _particles) {
    // Runs from 0 at the start to 1 at the end of life, the range in which the curve and the
    // gradient are read.
    const float age = particle.lifetime > 0 ? 1 - particle.remainingLife / particle.lifetime : 1;
    const float grown = sizeOverLife.Keys().empty() ? 1 : sizeOverLife.Evaluate(age);
    const float half = particle.size * grown * scale / 2, turn = particle.rotation * RadiansPerDegree;
    // A positive rotation turns the picture clockwise for the viewer: at 90 degrees, its right
    // side points down.
    const Vector3 right = (view.right * std::cos(turn) - view.up * std::sin(turn)) * (half * shape.x);
    const Vector3 up = (view.right * std::sin(turn) + view.up * std::cos(turn)) * (half * shape.y);
    const Vector3 center = toWorld.MultiplyPoint(particle.position);
    const Color32 color = (particle.color * colorOverLife.Evaluate(age) * tint).ToColor32();
    batch.AddPolygon(std::array<QuadVertex, 4>{{{center - right - up, uv.Min(), color},
                                                {center - right + up, {uv.x, uv.Max().y}, color},
                                                {center + right + up, uv.Max(), color},
                                                {center + right - up, {uv.Max().x, uv.y}, color}}},
                     texture);
  }
}

}  // namespace Engine
