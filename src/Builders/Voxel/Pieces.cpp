/*
 * Makes the mesh that lies between the middles of eight neighbouring cells, once for each pair of
 * own and joined masks that is asked for. `PieceMaker` visits the own cells by `_corner`, and its
 * helpers read that field to mirror their measures into the cell's eighth. Flat faces are
 * collected first, merged unless painted, and then written by `AddQuad`, while bevels go there
 * directly. `Pieces::Find` keeps the results.
 */
#include "Builders/Voxel/Pieces.h"

#include <array>

#include "Builders/Voxel/BlockPattern.h"
#include "Engine/Rendering/Mesh.h"

namespace Kelbo::VoxelLevelEditor {
namespace {

using Engine::Vector2;
using Engine::Vector3;

constexpr int Y = 1;

// A flat part of a cell's surface.
struct Face {
  int axis;
  float sign;  // of the normal along the axis
  float depth;
  // The axes go round, so for a top x runs along the z axis and y along the x axis.
  Vector2 min, max;  // along the next two axes
  BlockFace look;
};

class PieceMaker {
 public:
  PieceMaker(const PieceShape& shape, int own, int joined) : _shape(shape), _own(own), _joined(joined) {}

  std::shared_ptr<Engine::Mesh> Make() {
    _mesh->subMeshes.resize(1);
    _mesh->subMeshes[0].topology = Engine::Topology::Quads;
    for (_corner = 0; _corner < 8; ++_corner)
      if (IsOwn(_corner)) AddCell();
    if (!_shape.isPainted) MergeFaces();
    for (const Face& face : _faces) AddFace(face);
    if (_mesh->positions.empty()) return nullptr;
    _mesh->Apply();
    return _mesh;
  }

 private:
  // Bit 0 of a corner is its place along x, bit 1 along y and bit 2 along z: corner 5 is far in x
  // and z, near in y.
  bool IsOwn(int corner) const { return _own >> corner & 1; }
  // Flipping the axis' bit gives the neighbour across it; the side is open unless that one joins.
  bool IsOpen(int corner, int axis) const { return !(_joined >> (corner ^ 1 << axis) & 1); }
  bool IsOpen(int axis) const { return IsOpen(_corner, axis); }
  // Cells at the near end of an axis look along it, the others back.
  float SignOf(int axis) const { return _corner >> axis & 1 ? -1.0f : 1.0f; }
  Vector3 NormalOf(int axis) const {
    Vector3 normal;
    normal[axis] = SignOf(axis);
    return normal;
  }
  // How far the eighth of the cell that lies in here reaches from its middle, and
  // where its flat faces end.
  float ReachOf(int axis) const {
    // Only an open top sinks: with a drop of 0.1 it lies at 0.4, while a covered one still meets
    // the cell above at 0.5.
    return axis == Y && IsOpen(Y) && SignOf(Y) > 0 ? 0.5f - _shape.drop : 0.5f;
  }
  // Only open sides give room to a bevel. With 0.06, the flat part ends at 0.44, which `Place`
  // turns into 0.56 for a far cell.
  float EndOf(int axis) const { return ReachOf(axis) - (IsOpen(axis) ? _shape.bevel : 0); }
  float Place(int axis, float distance) const { return _corner >> axis & 1 ? 1 - distance : distance; }

  BlockFace LookOf(int axis) const {
    if (axis == Y) return SignOf(Y) > 0 ? BlockFace::Top : BlockFace::Bottom;
    return SignOf(Y) > 0 && IsOpen(Y) && !_shape.isPainted ? BlockFace::Rim : BlockFace::Side;
  }

  void AddCell() {
    for (int axis = 0; axis < 3; ++axis)
      if (IsOpen(axis)) CollectFace(axis);
    if (_shape.bevel <= 0) return;
    for (int axis = 0; axis < 3; ++axis) AddEdge(axis, (axis + 1) % 3, (axis + 2) % 3);
    if (IsOpen(0) && IsOpen(1) && IsOpen(2)) {
      // A triangle, written as a quad whose last point is doubled.
      const Vector3 x = CornerPoint(0), y = CornerPoint(1), z = CornerPoint(2);
      const bool isTop = SignOf(Y) > 0;
      AddQuad({x, y, z, z}, {NormalOf(0), NormalOf(1), NormalOf(2), NormalOf(2)}, isTop ? Y : 0,
              LookOf(isTop ? Y : 0));
    }
  }

  void CollectFace(int axis) {
    const int b = (axis + 1) % 3, c = (axis + 2) % 3;
    const Vector2 middle(Place(b, 0), Place(c, 0)), end(Place(b, EndOf(b)), Place(c, EndOf(c)));
    // Far cells run from 1 downwards, so the two corners have to be sorted.
    _faces.push_back({axis, SignOf(axis), Place(axis, ReachOf(axis)), Vector2::Min(middle, end),
                      Vector2::Max(middle, end), LookOf(axis)});
  }

  // Where the bevels of three open sides meet, the point on this one.
  Vector3 CornerPoint(int axis) const {
    Vector3 point;
    for (int i = 0; i < 3; ++i) point[i] = Place(i, i == axis ? ReachOf(i) : EndOf(i));
    return point;
  }

  // The bevel between two open sides runs along the third axis.
  void AddEdge(int a, int b, int along) {
    if (!IsOpen(a) || !IsOpen(b)) return;
    const auto point = [&](int side, float distance) {
      Vector3 result;
      result[a] = Place(a, side == a ? ReachOf(a) : EndOf(a));
      result[b] = Place(b, side == b ? ReachOf(b) : EndOf(b));
      result[along] = Place(along, distance);
      return result;
    };
    const int next = _corner ^ 1 << along;
    const bool goesOn = !IsOpen(along) && IsOpen(next, a) && IsOpen(next, b);
    // One strip from 0 to 1 then serves both cells. Corners are visited in rising order, so the
    // lower one has drawn it already. Painted cells keep a strip each, as their picture starts
    // anew at the border.
    const bool isShared = goesOn && IsOwn(next) && !_shape.isPainted;
    if (isShared && next < _corner) return;  // the next cell has made both
    const int shown = SignOf(Y) > 0 && along != Y ? Y : a == Y ? b : a;
    const float end = isShared ? 1 : EndOf(along);
    AddQuad({point(a, 0), point(a, end), point(b, end), point(b, 0)},
            {NormalOf(a), NormalOf(a), NormalOf(b), NormalOf(b)}, shown, LookOf(shown));

    // Otherwise it ends at the next cell's side.
    if (IsOpen(along) || goesOn) return;
    // The next cell has no bevel to go on with, so the cut leaves a notch at its side, which a
    // triangle closes. For a near cell with 0.06, its points across a and b are (0.5, 0.44), (0.5,
    // 0.5) and (0.44, 0.5).
    Vector3 tip = point(a, end);
    tip[b] = Place(b, ReachOf(b));
    const Vector3 normal = -NormalOf(along);
    AddQuad({point(a, end), tip, point(b, end), point(b, end)}, {normal, normal, normal, normal}, along,
            along == Y ? BlockFace::Top : BlockFace::Side);
  }

  void MergeFaces() {
    // Two faces must share a whole edge, so that the result is a rectangle again. Four tops side
    // by side become two strips and then one quad.
    const auto merge = [](Face& a, const Face& b) {
      if (a.axis != b.axis || a.sign != b.sign || a.depth != b.depth || a.look != b.look) return false;
      const bool isBeside =
          a.min.y == b.min.y && a.max.y == b.max.y && (a.max.x == b.min.x || a.min.x == b.max.x);
      const bool isAbove =
          a.min.x == b.min.x && a.max.x == b.max.x && (a.max.y == b.min.y || a.min.y == b.max.y);
      if (!isBeside && !isAbove) return false;
      a.min = Vector2::Min(a.min, b.min);
      a.max = Vector2::Max(a.max, b.max);
      return true;
    };
    for (size_t i = 0; i < _faces.size(); ++i)
      for (size_t j = i + 1; j < _faces.size(); ++j)
        if (merge(_faces[i], _faces[j])) {
          _faces.erase(_faces.begin() + j);
          i = size_t(-1);  // what it has become may fit to an earlier one
          break;
        }
  }

  void AddFace(const Face& face) {
    const auto point = [&](float b, float c) {
      Vector3 result;
      result[face.axis] = face.depth;
      result[(face.axis + 1) % 3] = b;
      result[(face.axis + 2) % 3] = c;
      return result;
    };
    Vector3 normal;
    normal[face.axis] = face.sign;
    AddQuad({point(face.min.x, face.min.y), point(face.max.x, face.min.y), point(face.max.x, face.max.y),
             point(face.min.x, face.max.y)},
            {normal, normal, normal, normal}, face.axis, face.look);
  }

  using Points = std::array<Vector3, 4>;

  void AddQuad(const Points& points, const Points& normals, int axis, BlockFace look) {
    // The first three points decide the winding, so a doubled point has to come last, or the
    // product would vanish.
    const Vector3 way = Vector3::Cross(points[1] - points[0], points[2] - points[0]);
    const bool isReversed = Vector3::Dot(way, normals[0] + normals[1] + normals[2]) < 0;
    Vector3 middle;
    for (const Vector3& point : points) middle += point / 4;
    // For whoever looks at it, from the left or from behind. The whole picture turns,
    // also where a bevel's normals point both ways.
    const bool isMirrored = std::ranges::any_of(normals, [axis](const Vector3& normal) {
      return (axis == 0 && normal.x < 0) || (axis == 2 && normal.z > 0);
    });
    for (int i = 0; i < 4; ++i) {
      const int n = isReversed ? 3 - i : i;
      _mesh->subMeshes[0].indices.push_back(uint32_t(_mesh->positions.size()));
      // They overlap by a hair, so that nothing shines through between them.
      _mesh->positions.push_back(points[n] + (points[n] - middle) * 0.002f);
      _mesh->normals.push_back(normals[n]);
      _mesh->texCoords[0].push_back(TexCoordOf(points[n], middle, isMirrored, axis, look));
      // The mask is at most 255, which a float holds exactly.
      _mesh->texCoords[ShadingChannel].push_back({float(CellsBefore(points[n], normals[n])), float(axis)});
    }
  }

  Vector2 TexCoordOf(const Vector3& point, const Vector3& middle, bool isMirrored, int axis,
                     BlockFace look) const {
    const int right = axis == 0 ? 2 : 0, up = axis == Y ? 2 : Y;
    Vector2 place(point[right], point[up]);
    if (!_shape.isPainted) return PatternPlace(look, place);
    const Vector2 picture(look == BlockFace::Bottom ? 0.5f : 0, look == BlockFace::Side ? 0.5f : 0);
    // The quad's middle tells the cell, since a point at 0.5 borders on two. There, 0.5 becomes 1
    // for a near cell and 0 for a far one.
    place += {middle[right] < 0.5f ? 0.5f : -0.5f, middle[up] < 0.5f ? 0.5f : -0.5f};
    if (isMirrored) place.x = 1 - place.x;
    // Pulled in a little at both ends, so as to stay off the next picture: 1 becomes 0.998 and,
    // halved, 0.499.
    return picture + (place * 0.996f + Vector2::One * 0.002f) / 2;
  }

  // The cells that touch the point on the side to which the normal points.
  static int CellsBefore(const Vector3& point, const Vector3& normal) {
    // For (0, 0.5, 0.5) with the normal up, y must be far, x near, and z may be either: cells 2
    // and 6, which gives 68. Points up to 0.25 from the border count for both ends, so bevelled
    // ones at 0.44 do, too.
    int cells = 0;
    for (int cell = 0; cell < 8; ++cell) {
      bool touches = true;
      for (int axis = 0; axis < 3; ++axis) {
        const bool isFar = cell >> axis & 1;
        if (normal[axis] != 0)
          touches &= isFar == (normal[axis] > 0);
        else if (std::abs(point[axis] - 0.5f) > 0.25f)
          touches &= isFar == (point[axis] > 0.5f);
      }
      if (touches) cells |= 1 << cell;
    }
    return cells;
  }

  // Only a reference: the shape must outlive the maker.
  const PieceShape& _shape;
  const int _own, _joined;
  int _corner = 0;
  std::vector<Face> _faces;
  std::shared_ptr<Engine::Mesh> _mesh = std::make_shared<Engine::Mesh>();
};

}  // namespace

const Engine::Mesh* Pieces::Find(uint8_t own, uint8_t joined) const {
  // Null is stored as well, so an empty piece is not tried again. Nothing is ever erased, so the
  // pointer stays good as long as this object.
  const auto [made, isNew] = _made.try_emplace(joined << 8 | own);
  if (isNew) made->second = PieceMaker(_shape, own, joined).Make();
  return made->second.get();
}

}  // namespace Kelbo::VoxelLevelEditor
