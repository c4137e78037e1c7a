#pragma once

#include <memory>

#include "Engine/Scene/Component.h"

namespace Engine {
class ParticleSystem;
class Sprite;
class Template;
class Transform;
struct Color;
struct Particle;
struct Vector3;
}  // namespace Engine

namespace Kelbo {

// Sends the particles of its effect to a target, where they end; the effect goes
// with the last one, or when the game changes its state.
class ParticleAttractor final : public Engine::Component {
 public:
  Engine::Ref<Engine::ParticleSystem> particleSystem;
  float minDistance = 0.2f;  // closer ones have arrived
  int maxParticles = 50;
  float lerp = 0.1f;  // how strongly they turn to the target in each frame
  float life = 5;     // seconds, at most

  // A burst for a canvas on which particles show. Without a picture they are dots.
  static Engine::ParticleSystem& AddTo(Engine::SceneObject& effect,
                                       const std::shared_ptr<Engine::Sprite>& picture,
                                       const Engine::Color& color);

  void SetTarget(Engine::SceneObject& target) { _target = &target; }
  void SetSpeed(float speed) { _speed = speed; }
  void SetParticleCount(int amount);
  void OnChangeState();

  void OnStart() override;
  void OnLateUpdate() override;

 private:
  Engine::Vector3 WorldPosition(const Engine::Particle& particle) const;
  Engine::Vector3 UpdateParticle(const Engine::Particle& particle) const;

  Engine::Ref<Engine::SceneObject> _target;
  float _speed = 0;
};

// Sits on a counter and makes such effects.
class ParticleMover final : public Engine::Component {
 public:
  void SetParticleCount(int count);
  void SetSpeed(float speed) { _speed = speed; }
  void CreateParticles(const Engine::SceneObject& origin, Engine::SceneObject& target,
                       Engine::SceneObject& parent, const Engine::Template& effect) const;

 private:
  int _particleCount = 0;
  float _speed = 0;
};

}  // namespace Kelbo
