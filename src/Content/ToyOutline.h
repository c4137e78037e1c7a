#pragma once

#include <vector>

#include "Engine/Math/Vector2.h"

namespace Kelbo {

// A flat shape of size 1 around the origin, counter-clockwise. Every point of it
// sees the origin, so that it can shrink towards it. Models, particles and icons
// are made of the same ones.
using ToyOutline = std::vector<Engine::Vector2>;

ToyOutline CircleOutline(int sides = 12);
// The corners are cut off so far, as a share of each side.
ToyOutline SquareOutline(float cutX = 0.1f, float cutY = 0.1f);
// `inner` is how near to the middle the notches reach, from 0 to 1.
ToyOutline StarOutline(int points = 5, float inner = 0.55f);
ToyOutline FlowerOutline(int petals = 5);
ToyOutline HeartOutline();
ToyOutline DropOutline();
ToyOutline LeafOutline();
ToyOutline ShieldOutline();
ToyOutline ArrowOutline();  // upwards
ToyOutline BoltOutline();
ToyOutline CrossOutline(float width = 0.34f);
ToyOutline TriangleOutline();  // its tip on top
ToyOutline BladeOutline();

}  // namespace Kelbo
