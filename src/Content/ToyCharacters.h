#pragma once

#include <string>
#include <vector>

#include "Content/ToyShape.h"

namespace Kelbo {

// A movable part of a character. Every character has "Rig" on the ground, which
// squashes and hops, and in it "Body", "Head" and "Eyes"; some have arms and legs.
struct ToyJoint {
  std::string path;    // "Rig/Body/Head"
  Engine::Vector3 at;  // in its parent
  std::vector<ToyShape> shapes;
};

// Characters look forward.
struct ToyCharacter {
  // How it moves, and with it which joints it has.
  enum class Gait { Walker, Hopper, Floater, Flapper };

  std::string key;  // stored games hold it: it may not change
  std::string title;
  Gait gait = Gait::Walker;
  std::vector<ToyPaint> paints;
  std::vector<ToyJoint> joints;
  float height = 1.5f, radius = 0.32f;
  float scale = 1;
  std::string heldModel;  // from the start, in its right hand
};

std::vector<ToyCharacter> DescribeToyCharacters();

// Dark and shiny, around the joint's own place.
std::vector<ToyShape> ToyEyes(float apart, Engine::Vector3 size);

// Where a hand holds things, in its arm.
inline constexpr Engine::Vector3 HandPlace{0, -0.32f, 0.03f};

}  // namespace Kelbo
