/*
 * Draws the pieces of a building in code. OnEdge or OnCorner sets the place, Moulding sweeps a cut
 * of depths and heights along the contour there, and Finish adds the toy shapes and hands out the
 * template. Quads go into the visible mesh, SolidBox and TrimMoulding into the lists for
 * colliders. The place must be set before a moulding, which reads it at once.
 */
#include "Builders/Edifice/PieceTemplate.h"

#include <algorithm>

namespace Kelbo::EdificeLevelEditor {

using Engine::Vector2;
using Engine::Vector3;

namespace {

void AddFace(Engine::TriangleList& list, const std::array<Vector3, 4>& corners) {
  const int first = int(list.vertices.size());
  list.vertices.insert(list.vertices.end(), corners.begin(), corners.end());
  for (int corner : {0, 1, 2, 0, 2, 3}) list.indices.push_back(first + corner);
}

}  // namespace

PieceDrawer& PieceDrawer::OnEdge() {
  _place = Place::Edge;
  return *this;
}

PieceDrawer& PieceDrawer::OnCorner(Joints joints) {
  _place = Place::Corner;
  _joints = joints;
  return *this;
}

// The line of the wall seen from above; a negative depth stands out of the block. The number of
// points depends on the place and the joints, not on the depth, and ForEachFace relies on that.
std::vector<Vector2> PieceDrawer::ContourAt(float depth) const {
  if (_place == Place::Edge) return {{slot, depth}, {2 * slot, depth}};
  if (!_joints.left && !_joints.back) return {{depth, slot}, {depth, depth}, {slot, depth}};
  if (!_joints.back) return {{0, depth}, {slot, depth}};
  if (!_joints.left) return {{depth, slot}, {depth, 0}};
  if (_joints.diagonal) return {};
  // Only the corner itself is outside. What stands out belongs to the neighbours.
  const float inside = std::max(depth, 0.0f);
  return {{0, inside}, {inside, inside}, {inside, 0}};
}

// Each pair of neighbouring cut points makes a strip: three of them on a free corner give 2 strips
// of 2 faces. A strip takes the colour of its first point, so that of the last point is not used.
template <class Action>
void PieceDrawer::ForEachFace(const Cut& cut, Action action) const {
  const auto at = [](Vector2 point, float height) { return Vector3(point.x, height, point.y); };
  for (size_t i = 0; i + 1 < cut.size(); ++i) {
    const CutPoint &low = cut[i], &high = cut[i + 1];
    const auto below = ContourAt(low.depth), above = ContourAt(high.depth);
    for (size_t k = 0; k + 1 < below.size(); ++k)
      action(std::array{at(below[k], low.height), at(above[k], high.height), at(above[k + 1], high.height),
                        at(below[k + 1], low.height)},
             low.color);
  }
}

PieceDrawer& PieceDrawer::Moulding(const Cut& cut) {
  ForEachFace(cut, [this](const auto& corners, std::string_view color) { Quad(corners, color); });
  return *this;
}

PieceDrawer& PieceDrawer::TrimMoulding(const Cut& cut) {
  ForEachFace(cut, [this](const auto& corners, std::string_view) { AddFace(_piece->trim, corners); });
  return *this;
}

PieceDrawer& PieceDrawer::Toys(const std::vector<ToyShape>& shapes) {
  _shapes.insert(_shapes.end(), shapes.begin(), shapes.end());
  return *this;
}

// Holds for the whole piece, shapes from Toys included, since Finish builds them together.
PieceDrawer& PieceDrawer::WallToys(const std::vector<ToyShape>& shapes) {
  _onWall = true;
  return Toys(shapes);
}

PieceDrawer& PieceDrawer::Quad(const std::array<Vector3, 4>& corners, std::string_view color) {
  // The sum over both triangles, so a quad of which one triangle has no area still gets a
  // direction.
  const Vector3 normal = Vector3::Cross(corners[1] - corners[0], corners[2] - corners[0]) +
                         Vector3::Cross(corners[2] - corners[0], corners[3] - corners[0]);
  // An inner corner at depth 0 shrinks to a line and is dropped here.
  if (normal.SquaredLength() < 1e-8f) return *this;
  Engine::Mesh& mesh = _piece->mesh;
  mesh.subMeshes.resize(1);
  const uint32_t first = uint32_t(mesh.positions.size());
  mesh.positions.insert(mesh.positions.end(), corners.begin(), corners.end());
  mesh.normals.insert(mesh.normals.end(), 4, normal.Normalized());
  mesh.colors.insert(mesh.colors.end(), 4, ToyColor(color).ToColor32());
  for (uint32_t corner : {0, 1, 2, 0, 2, 3}) mesh.subMeshes[0].indices.push_back(first + corner);
  return *this;
}

// The first corner must be the lowest and the second the highest, or the faces turn inwards.
PieceDrawer& PieceDrawer::SolidBox(Vector3 a, Vector3 b) {
  AddFace(_piece->solid, {{{a.x, b.y, a.z}, {a.x, b.y, b.z}, {b.x, b.y, b.z}, {b.x, b.y, a.z}}});
  AddFace(_piece->solid, {{{a.x, a.y, b.z}, {a.x, a.y, a.z}, {b.x, a.y, a.z}, {b.x, a.y, b.z}}});
  AddFace(_piece->solid, {{{a.x, a.y, a.z}, {a.x, b.y, a.z}, {b.x, b.y, a.z}, {b.x, a.y, a.z}}});
  AddFace(_piece->solid, {{{b.x, a.y, b.z}, {b.x, b.y, b.z}, {a.x, b.y, b.z}, {a.x, a.y, b.z}}});
  AddFace(_piece->solid, {{{a.x, a.y, b.z}, {a.x, b.y, b.z}, {a.x, b.y, a.z}, {a.x, a.y, a.z}}});
  AddFace(_piece->solid, {{{b.x, a.y, a.z}, {b.x, b.y, a.z}, {b.x, b.y, b.z}, {b.x, a.y, b.z}}});
  return *this;
}

// The shapes stay in the list, so a second call would add them again.
std::shared_ptr<const PieceTemplate> PieceDrawer::Finish() {
  if (!_shapes.empty()) {
    const auto toys = BuildPaintedMesh(_shapes, {}, _onWall);
    Engine::Mesh all;
    std::vector<Engine::Mesh::Part> parts{{toys.get(), 0, Engine::Matrix4::Identity}};
    if (!_piece->mesh.positions.empty()) parts.push_back({&_piece->mesh, 0, Engine::Matrix4::Identity});
    all.Combine(parts, true, false);
    // Only after Combine, as parts points to this very mesh.
    _piece->mesh.positions = std::move(all.positions);
    _piece->mesh.normals = std::move(all.normals);
    _piece->mesh.colors = std::move(all.colors);
    _piece->mesh.subMeshes = std::move(all.subMeshes);
    _piece->mesh.plain = std::move(all.plain);
  }
  return _piece;
}

}  // namespace Kelbo::EdificeLevelEditor
