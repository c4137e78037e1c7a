#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "Content/ToyOutline.h"
#include "Engine/Math/Color.h"
#include "Engine/Math/Quaternion.h"

namespace Engine {
class Mesh;
}

// Toys are put together from a few round shapes, each with a place, a size and a
// paint: the name of one of the model's paints, or a fixed colour, "#FFC93C".
namespace Kelbo {

struct ToyShape {
  // A layer of the shape: its outline, so wide and deep, at this height.
  struct Ring {
    float width, height, depth;
  };

  std::string paint;
  Engine::Vector3 at, size;
  ToyOutline outline;
  std::vector<Ring> rings;
  // The last ring joins the first one.
  bool isClosed = false;
  Engine::Quaternion base;  // before all else
  Engine::Vector3 angles;
  float top = 1;
  bool isMirrored = false;
  bool isFaceted = false;

  // Degrees, about its own middle.
  ToyShape Turn(float x, float y, float z) const;
  // How wide the upper end is, compared to the lower one.
  ToyShape Top(float width) const;
  // A second one on the other side of the model: eyes, arms.
  ToyShape Mirror() const;
  // Flat faces with hard edges, like a gem.
  ToyShape Facets() const;
};

// With more `sides` for large ones.
ToyShape Ball(std::string paint, Engine::Vector3 at, Engine::Vector3 size, int sides = 12);
// Half a ball with a flat bottom: caps, helmets, buttons.
ToyShape Dome(std::string paint, Engine::Vector3 at, Engine::Vector3 size, int sides = 12);
// Upright ones; `edge` is how far the edges are rounded.
ToyShape Box(std::string paint, Engine::Vector3 at, Engine::Vector3 size, float edge = 0.05f);
ToyShape Tube(std::string paint, Engine::Vector3 at, Engine::Vector3 size, float edge = 0.04f,
              int sides = 12);
// Lies flat; `thickness` of its body, as a share of its width.
ToyShape Hoop(std::string paint, Engine::Vector3 at, Engine::Vector3 size, float thickness = 0.2f,
              int sides = 16);
// A flat shape that faces forward and back, a little thicker in the middle.
ToyShape Plate(std::string paint, ToyOutline outline, Engine::Vector3 at, Engine::Vector3 size,
               float edge = 0.05f);

struct ToyPaint {
  std::string name;
  std::string color;
};

// One sub-mesh for each paint, whose colour its material gives, then one for all
// fixed colours if there are any.
std::shared_ptr<Engine::Mesh> BuildToyMesh(std::span<const ToyShape> shapes,
                                           std::span<const ToyPaint> paints);
// A single sub-mesh that holds all colours itself. What lies behind a wall at z = 0
// is left out.
std::shared_ptr<Engine::Mesh> BuildPaintedMesh(std::span<const ToyShape> shapes,
                                               std::span<const ToyPaint> paints, bool onWall = false);

// "#FFC93C"; throws an ArgumentError for anything else.
Engine::Color ToyColor(std::string_view html);

}  // namespace Kelbo
