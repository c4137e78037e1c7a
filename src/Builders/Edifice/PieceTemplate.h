#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "Content/ToyShape.h"
#include "Engine/Navigation/NavigationSource.h"
#include "Engine/Rendering/Mesh.h"

namespace Kelbo::EdificeLevelEditor {

// What a module looks like, drawn in a block of 4 units from its lowest corner on: at
// the corner of the left and the back side, or at the edge of the back side.
struct PieceTemplate {
  Engine::Mesh mesh;
  // What is touched and walked on, beside the block itself.
  Engine::TriangleList solid;
  // Only stops characters; touches reach what is behind it.
  Engine::TriangleList trim;
};

// Which of a corner's neighbours go on with the same: those across its left and its
// back side, and the one across both.
struct Joints {
  bool left = false, back = false, diagonal = false;
};

// Draws a piece out of toy shapes and mouldings. A moulding is a cut through what runs
// along the outer sides of a building: walls, roofs, ledges. It goes around corners.
class PieceDrawer {
 public:
  static constexpr float block = 4, slot = block / 3;

  struct CutPoint {
    float depth, height;       // from the side inwards; from the ground of the block
    std::string_view color{};  // up to the next point
  };
  using Cut = std::vector<CutPoint>;

  // Where mouldings run from here on.
  PieceDrawer& OnEdge();
  PieceDrawer& OnCorner(Joints joints);

  // Seen from outside, from the lowest point up.
  PieceDrawer& Moulding(const Cut& cut);
  PieceDrawer& Toys(const std::vector<ToyShape>& shapes);
  // Toys on a wall, which hides what is inside it.
  PieceDrawer& WallToys(const std::vector<ToyShape>& shapes);
  // Faces to where its corners run clockwise.
  PieceDrawer& Quad(const std::array<Engine::Vector3, 4>& corners, std::string_view color);

  PieceDrawer& SolidBox(Engine::Vector3 min, Engine::Vector3 max);
  PieceDrawer& TrimMoulding(const Cut& cut);

  std::shared_ptr<const PieceTemplate> Finish();

 private:
  enum class Place { Edge, Corner };
  // On the ground, from left to right as seen from outside.
  std::vector<Engine::Vector2> ContourAt(float depth) const;
  template <class Action>
  void ForEachFace(const Cut& cut, Action action) const;

  Place _place = Place::Edge;
  Joints _joints;
  std::vector<ToyShape> _shapes;
  bool _onWall = false;
  std::shared_ptr<PieceTemplate> _piece = std::make_shared<PieceTemplate>();
};

}  // namespace Kelbo::EdificeLevelEditor
