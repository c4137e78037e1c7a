#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "Engine/Math/Curve.h"
#include "Engine/Math/Gradient.h"
#include "Engine/Math/Random.h"
#include "Engine/Rendering/QuadBatch.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Rendering/Visual.h"

namespace Engine {

// Positions and velocities are in the system's simulation space.
struct Particle {
  Vector3 position, velocity;
  float remainingLife = 1, lifetime = 1;  // seconds
  float size = 1;
  float rotation = 0, spin = 0;  // degrees, and degrees per second
  Color color = Color::White;
};

// A value drawn anew for each particle.
struct FloatRange {
  float min = 0, max = 0;
  FloatRange(float value = 0) : min(value), max(value) {}
  FloatRange(float min, float max) : min(min), max(max) {}
};

enum class ParticleShape : uint8_t { Point, Sphere, Hemisphere, Cone, Circle, Box };
// Whether particles stay behind, move with the system's object, or with another one.
enum class ParticleSpace : uint8_t { World, Local, Custom };

// Many small pictures that fly, grow and fade. It runs on scaled time.
class ParticleSystem : public QuadVisual {
 public:
  struct Burst {
    float time = 0;  // within each round
    int count = 10;
  };

  float duration = 5;  // of one round of emission
  bool loops = true;
  bool playsOnEnable = true;
  float speed = 1;  // 0: all of it hangs still

  bool emits = true;
  float rateOverTime = 10;     // particles per second
  float rateOverDistance = 0;  // and per unit that the system moves
  std::vector<Burst> bursts;
  int maxParticles = 1000;

  FloatRange startLifetime = 1, startSpeed = 1, startSize = 0.2f, startRotation = 0, startSpin = 0;
  Color startColor = Color::White;
  // Of later particles, too: gravity's share and how fast they slow down.
  float gravity = 0, drag = 0;
  Gradient colorOverLife;
  Curve sizeOverLife;  // without keys: always 1

  // Particles start within the shape and fly out of it; a point and a cone send
  // them along the object's forward axis.
  ParticleShape shape = ParticleShape::Cone;
  float radius = 0.2f;
  float angle = 25;  // of the cone, degrees
  Vector3 boxSize = Vector3::One;

  ParticleSpace space = ParticleSpace::World;
  Ref<SceneObject> customSpace;

  std::shared_ptr<Sprite> sprite;  // none: a soft dot
  BlendMode blend = BlendMode::Alpha;

  void Play();
  // Particles that fly live on.
  void Stop() { _isPlaying = false; }
  void Clear() { _particles.clear(); }
  // To the start of the round, without particles.
  void Rewind();
  void Emit(int count);
  bool IsPlaying() const { return _isPlaying; }
  // Plays, or still has particles.
  bool IsAlive() const { return _isPlaying || !_particles.empty(); }
  float Time() const { return _time; }

  // May be changed one by one, also added and removed.
  std::vector<Particle>& Particles() { return _particles; }

  void OnEnabled() override;
  void OnDisabled() override;
  void Animate(float seconds) override;
  Bounds WorldBounds() const override;
  void Draw(QuadBatch& batch) override;

 private:
  Particle Make();
  void EmitForTime(float seconds);
  void EmitBursts(float from, float to);
  void Move(float seconds);
  Matrix4 SpaceToWorld() const;
  float Pick(const FloatRange& range) { return _random.Range(range.min, range.max); }

  std::vector<Particle> _particles;
  // Looks must not change the game's own random stream.
  Random _random{Serial()};
  bool _isPlaying = false;
  bool _isHidden = false;
  float _time = 0;
  float _owed = 0;  // parts of particles
  std::optional<Vector3> _lastPosition;
};

}  // namespace Engine
