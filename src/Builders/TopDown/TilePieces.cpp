#include "Builders/TopDown/TilePieces.h"

#include <cmath>

#include "Content/ToyShape.h"
#include "Engine/Rendering/Mesh.h"

namespace Kelbo::TopDownLevelEditor {
namespace {

using Engine::Color32;
using Engine::Vector2;
using Engine::Vector3;

constexpr float Rounding = 0.32f, Bevel = 0.09f;
// All ground goes down to here. Where three kinds meet one sees it between them.
constexpr float Bottom = -1.25f;
// Of liquids, for those who walk in them. The bottom that shows lies deeper, but nobody
// could climb out from there without a jump.
constexpr float WadingDepth = 0.55f;

Vector2 CornerPlace(int corner) { return Vector2(float(corner & 1), float(corner >> 1)); }

// A border of the tiles within a piece. Normals point away from them.
struct Curve {
  std::vector<Vector2> points, normals;

  Vector2 At(size_t i, float inset) const { return points[i] - normals[i] * inset; }
  size_t Middle() const { return points.size() / 2; }
};

// From the middle of one edge to that of another, around one corner.
Curve AroundCorner(int corner, bool isOwn, int steps) {
  const Vector2 start = CornerPlace(corner), way = Vector2::One - start * 2;
  Curve curve;
  const auto add = [&](Vector2 place, Vector2 normal) {
    curve.points.push_back(start + Vector2::Scale(place, way));
    curve.normals.push_back(Vector2::Scale(normal, way) * (isOwn ? 1.0f : -1.0f));
  };
  constexpr float middle = 0.5f - Rounding;
  add({0.5f, 0}, {1, 0});
  for (int i = 0; i <= steps; ++i) {
    const float angle = Engine::Pi / 2 * float(i) / float(steps);
    const Vector2 normal(std::cos(angle), std::sin(angle));
    add(Vector2(middle, middle) + normal * Rounding, normal);
  }
  add({0, 0.5f}, {0, 1});
  return curve;
}

// Where the tiles of a piece are, seen from above.
class Outline {
 public:
  Outline(int code, int steps) : _code(code) {
    for (int corner = 0; corner < 4; ++corner) {
      const bool isOwn = code >> corner & 1;
      // Around a single tile, or else around each that is missing. So tiles that meet
      // at a corner only are joined.
      if (!IsHalf() && isOwn == IsSingle()) curves.push_back(AroundCorner(corner, isOwn, steps));
    }
    if (!IsHalf()) return;
    const Vector2 normal = code == 3    ? Vector2(0, 1)
                           : code == 12 ? Vector2(0, -1)
                           : code == 5  ? Vector2(1, 0)
                                        : Vector2(-1, 0);
    const Vector2 middle(0.5f, 0.5f), along = Vector2(normal.y, normal.x) * 0.5f;
    curves.push_back({{middle - along, middle + along}, {normal, normal}});
  }

  std::vector<Curve> curves;

  bool IsWhole() const { return _code == 15; }
  // Each can be filled from its first point.
  std::vector<std::vector<Vector2>> Polygons(float inset) const {
    if (IsWhole()) return {{{0.5f, 0.5f}, {0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}}};
    const auto part = [&](const Curve& curve, size_t from, size_t to) {
      std::vector<Vector2> points;
      for (size_t i = from; i <= to; ++i) points.push_back(curve.At(i, inset));
      return points;
    };
    const Curve& curve = curves[0];
    const size_t last = curve.points.size() - 1;
    if (IsHalf()) return {{curve.At(0, 0.5f), curve.At(1, 0.5f), curve.At(1, inset), curve.At(0, inset)}};
    std::vector<Vector2> border = part(curve, 0, last);
    const int corner = CornerOf(curve);
    if (IsSingle()) {
      border.insert(border.begin(), CornerPlace(corner));
      return {border};
    }
    const Vector2 nearStart = CornerPlace(corner ^ 1), nearEnd = CornerPlace(corner ^ 2);
    if (curves.size() == 1) {
      border.insert(border.begin(), {CornerPlace(corner ^ 3), nearStart});
      border.push_back(nearEnd);
      return {border};
    }
    // Two halves that meet in the middle.
    const Curve& other = curves[1];
    std::vector<std::vector<Vector2>> halves{part(curve, 0, curve.Middle()), part(other, 0, other.Middle())};
    const auto add = [](std::vector<Vector2>& to, const std::vector<Vector2>& points) {
      to.insert(to.end(), points.begin(), points.end());
    };
    add(halves[0], part(other, other.Middle(), last));
    add(halves[1], part(curve, curve.Middle(), last));
    halves[0].insert(halves[0].begin(), nearStart);
    halves[1].insert(halves[1].begin(), nearEnd);
    return halves;
  }

 private:
  bool IsHalf() const { return _code == 3 || _code == 12 || _code == 5 || _code == 10; }
  bool IsSingle() const { return (_code & (_code - 1)) == 0; }
  static int CornerOf(const Curve& curve) {
    const Vector2 start = curve.points.front(), end = curve.points.back();
    return int(end.x > 0.5f) | int(start.y > 0.5f) << 1;
  }

  int _code;
};

// A line of a profile: how far within the border, how high, and where it looks.
struct Ring {
  float inset, height, outwards, upwards;
  float texture = 0;
  uint8_t light = 255;
};

class PieceMesher {
 public:
  explicit PieceMesher(size_t parts) { mesh->subMeshes.resize(parts); }

  const std::shared_ptr<Engine::Mesh> mesh = std::make_shared<Engine::Mesh>();

  void AddFlat(TilePart part, const Outline& outline, float inset, float height, uint8_t middleLight = 255) {
    for (const auto& polygon : outline.Polygons(inset)) {
      const uint32_t first = uint32_t(mesh->positions.size());
      for (const Vector2& point : polygon) AddVertex({point.x, height, point.y}, Vector3::Up, point, 255);
      // Only whole tiles have their first point within.
      if (polygon[0] == Vector2(0.5f, 0.5f))
        mesh->colors[first] = {middleLight, middleLight, middleLight, 255};
      for (uint32_t i = 2; i < polygon.size(); ++i) AddTriangle(part, first, first + i - 1, first + i);
    }
  }

  // Banks run down from the ground around to the middle of the outer cells.
  void AddBasin(const Outline& outline) {
    const size_t first = mesh->positions.size();
    AddFlat(TilePart::Top, outline, 0, 0);
    for (size_t i = first; i < mesh->positions.size(); ++i) {
      Vector3& point = mesh->positions[i];
      const bool isMiddleOfCell = std::round(point.x) == point.x && std::round(point.z) == point.z;
      if (isMiddleOfCell || outline.IsWhole()) point.y = -WadingDepth;
    }
  }

  // Between two rings, along all borders.
  void AddStrip(TilePart part, const Outline& outline, const Ring& upper, const Ring& lower) {
    for (const Curve& curve : outline.curves) {
      float length = 0;
      for (size_t i = 0; i < curve.points.size(); ++i) {
        if (i > 0) length += Vector2::Distance(curve.points[i - 1], curve.points[i]);
        for (const Ring* ring : {&upper, &lower}) {
          const Vector2 point = curve.At(i, ring->inset), normal = curve.normals[i] * ring->outwards;
          // The top's picture runs on over its edge.
          const Vector2 place = part == TilePart::Side ? Vector2(length, ring->texture) : point;
          AddVertex({point.x, ring->height, point.y}, {normal.x, ring->upwards, normal.y}, place,
                    ring->light);
        }
        if (i == 0) continue;
        const uint32_t end = uint32_t(mesh->positions.size());
        AddTriangle(part, end - 4, end - 3, end - 2);
        AddTriangle(part, end - 3, end - 1, end - 2);
      }
    }
  }

 private:
  void AddVertex(Vector3 position, Vector3 normal, Vector2 place, uint8_t light) {
    mesh->positions.push_back(position);
    mesh->normals.push_back(normal.Normalized());
    mesh->texCoords[0].push_back(place);
    mesh->colors.push_back({light, light, light, 255});
  }

  void AddTriangle(TilePart part, uint32_t a, uint32_t b, uint32_t c) {
    const auto& points = mesh->positions;
    const Vector3 way = Vector3::Cross(points[b] - points[a], points[c] - points[a]);
    if (Vector3::Dot(way, mesh->normals[a] + mesh->normals[b] + mesh->normals[c]) < 0) std::swap(b, c);
    auto& indices = mesh->subMeshes[size_t(part)].indices;
    indices.insert(indices.end(), {a, b, c});
  }
};

void AddGround(PieceMesher& mesher, const TileShape& shape, int code, uint8_t middleLight) {
  const Outline outline(code, 4);
  const float bevel = shape.HasSurface() ? 0 : Bevel;
  mesher.AddFlat(TilePart::Top, outline, bevel, shape.top, middleLight);
  if (bevel > 0)
    mesher.AddStrip(TilePart::Top, outline, {bevel, shape.top, 0, 1}, {0, shape.top - bevel, 1, 0.3f});
  // The upper half of the sides' picture is as high as a cell, the lower one takes the rest.
  const float middle = std::max(shape.top - 1, Bottom);
  mesher.AddStrip(TilePart::Side, outline, {0, shape.top - bevel, 1, 0, 1 - bevel / 2},
                  {0, middle, 1, 0, 0.5f + (middle - shape.top + 1) / 2, 190});
  if (middle > Bottom)
    mesher.AddStrip(TilePart::Side, outline, {0, middle, 1, 0, 0.5f, 190}, {0, Bottom, 1, 0, 0.05f, 150});
  if (!shape.HasSurface()) return;
  // It goes a little into the banks.
  constexpr float under = -0.03f;
  mesher.AddFlat(TilePart::Surface, outline, under, shape.surface);
  mesher.AddStrip(TilePart::Surface, outline, {under, shape.surface, 1, 0}, {under, shape.top, 1, 0});
}

std::shared_ptr<Engine::Mesh> MakeCollisionMesh(const TileShape& shape, int code) {
  PieceMesher mesher(2);
  const Outline outline(code, 2);
  if (shape.HasSurface()) {
    mesher.AddBasin(outline);
    mesher.mesh->subMeshes.resize(1);
    mesher.mesh->Apply();
    return mesher.mesh;
  }
  mesher.AddFlat(TilePart::Top, outline, 0, shape.top);
  mesher.AddStrip(TilePart::Top, outline, {0, shape.top, 1, 0}, {0, Bottom, 1, 0});
  mesher.mesh->subMeshes.resize(1);
  mesher.mesh->Apply();
  return mesher.mesh;
}

std::shared_ptr<Engine::Mesh> MakeMesh(const TileShape& shape, int code, uint8_t middleLight) {
  PieceMesher mesher(shape.HasSurface() ? 3 : 2);
  if (shape.isShore)
    mesher.AddStrip(TilePart::Top, Outline(code, 4), {-0.06f, -0.4f, -1, 0.7f}, {0.3f, Bottom, -1, 0.7f});
  else
    AddGround(mesher, shape, code, middleLight);
  mesher.mesh->Apply();
  return mesher.mesh;
}

std::shared_ptr<Engine::Mesh> WithOrnament(const Engine::Mesh& ground, const std::vector<ToyShape>& ornament,
                                           float height) {
  const auto toy = BuildPaintedMesh(ornament, {});
  std::vector<Engine::Mesh::Part> parts;
  for (size_t i = 0; i < ground.subMeshes.size(); ++i) parts.push_back({&ground, int(i), {}});
  const Engine::Mesh none;
  parts.push_back({toy.get(), 0, Engine::Matrix4::TRS({0.5f, height, 0.5f}, {}, Vector3::One)});
  auto mesh = std::make_shared<Engine::Mesh>();
  mesh->Combine(parts, false, true);
  mesh->Apply();
  return mesh;
}

}  // namespace

std::vector<Piece> MakeTilePieces(const TileShape& shape) {
  std::vector<Piece> pieces(1);
  for (int code = 1; code < 16; ++code) {
    if (shape.isShore) {
      pieces.push_back(code == 15 ? Piece() : Piece::Create({{MakeMesh(shape, code, 255), nullptr}}));
      continue;
    }
    const auto touched = MakeCollisionMesh(shape, code);
    std::vector<MeshPair> looks{{MakeMesh(shape, code, 255), touched}};
    if (code == 15) {
      // Soft spots, so that wide ground is not all the same.
      for (uint8_t light : {236, 244, 248}) looks.push_back({MakeMesh(shape, code, light), touched});
      for (const auto& ornament : shape.ornaments)
        looks.push_back({WithOrnament(*looks[0].mesh, ornament, shape.top), touched});
    }
    pieces.push_back(Piece::Create(looks));
  }
  return pieces;
}

}  // namespace Kelbo::TopDownLevelEditor
