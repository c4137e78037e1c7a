#pragma once

#include <string>
#include <vector>

#include "Content/ToyPicture.h"
#include "Engine/Rendering/ParticleSystem.h"

namespace Kelbo {

// One kind of particles of an effect. They fly out upwards.
struct ToySparks {
  enum class Growth { Shrink, Grow, Steady };

  // An icon, or one of the particles' own pictures; empty for a soft dot.
  std::string picture;
  std::vector<std::string> colors;  // over each one's life
  int count = 12;                   // at once
  float rate = 0;                   // and in each second of `flow`
  float flow = 0;
  Engine::FloatRange life = 0.5f, speed = 2, size = 0.2f;
  Growth growth = Growth::Shrink;
  float gravity = 0, drag = 2;
  Engine::ParticleShape shape = Engine::ParticleShape::Sphere;
  float radius = 0.2f;
  float angle = 25;
  float spin = 0;
  float opacity = 1;
};

struct ToyEffect {
  std::string key;  // stored games hold it: it may not change
  std::string title;
  std::vector<ToySparks> sparks;
  bool loops = false;  // for skins that burn or glow all the time

  // Until the last particle is gone.
  float Seconds() const;
};

std::vector<ToyEffect> DescribeToyEffects();
std::vector<ToyIcon> DescribeParticlePictures();

}  // namespace Kelbo
