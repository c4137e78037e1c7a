/*
 * Turns lists of simple shapes into one mesh with normals and vertex colours, and a coarser twin
 * with less detail. A shape is an outline and a stack of rings in unit size, and the functions
 * that make shapes only fill in those numbers. Building lofts the rings into triangles, places
 * them in the model, splits them where hard edges are wanted and appends them with shading to a
 * sub-mesh. This happens twice for each shape, the second time without its fine details, and both
 * meshes keep the same order of sub-meshes.
 */
#include "Content/ToyShape.h"

#include <algorithm>

#include "Engine/Core/Errors.h"
#include "Engine/Rendering/Mesh.h"

namespace Kelbo {

using Engine::Color;
using Engine::Quaternion;
using Engine::Vector3;

namespace {

// How much darker the lowest points are, as if the ground kept light away.
constexpr float Shade = 0.1f;

// Like a pillow: rings that run from the lower end to the upper one. The normals
// make cut edges look round.
std::vector<ToyShape::Ring> SlabRings(Vector3 size, float edge, float puff) {
  // At most 45% of each side, so that the two rounded ends never meet and the end rings keep a
  // width of at least 0.1. At a width of 0 Loft would make a single point of them.
  edge = std::min({edge, size.x * 0.45f, size.y * 0.45f, size.z * 0.45f});
  const float width = 1 - 2 * edge / size.x, depth = 1 - 2 * edge / size.z, height = edge / size.y;
  const float end = 0.5f + puff;
  // Heights and widths are shares of the size. A cube of 1 with an edge of 0.1 has widths 0, 0.8,
  // 1, 1, 0.8, 0 at heights -0.5, -0.5, -0.4, 0.4, 0.5, 0.5. Without puff the middle point lies
  // level with its ring, which makes a flat end. WithoutDetails knows a slab by these six rings,
  // so change both together.
  return {{0, -end, 0},          {width, -0.5f, depth}, {1, -0.5f + height, 1},
          {1, 0.5f - height, 1}, {width, 0.5f, depth},  {0, end, 0}};
}

struct Triangles {
  std::vector<Vector3> points;
  std::vector<uint32_t> indices;
};

// Stacks the rings, still in unit size, and joins each to the next. A ring without width becomes
// one point on the axis, which closes an end.
Triangles Loft(const ToyShape& shape) {
  Triangles result;
  const uint32_t sides = uint32_t(shape.outline.size());
  std::vector<std::pair<uint32_t, uint32_t>> rings;  // first point, count
  for (const auto& ring : shape.rings) {
    const uint32_t count = ring.width > 0 ? sides : 1;
    rings.emplace_back(uint32_t(result.points.size()), count);
    // The lower end at -0.5 keeps its width and the upper end at 0.5 gets `top` times as much.
    // With a top of 0.5, a ring at height 0 is scaled by 0.75.
    const float taper = Engine::Lerp(1, shape.top, ring.height + 0.5f);
    for (uint32_t i = 0; i < count; ++i)
      result.points.push_back(count == 1 ? Vector3(0, ring.height, 0)
                                         : Vector3(shape.outline[i].x * ring.width * taper, ring.height,
                                                   shape.outline[i].y * ring.depth * taper));
  }
  // A closed shape has one band more, from the last ring back to the first; the remainder below
  // finds that first ring.
  const size_t bands = rings.size() - (shape.isClosed ? 0 : 1);
  for (size_t band = 0; band < bands; ++band) {
    const auto [low, lowCount] = rings[band];
    const auto [high, highCount] = rings[(band + 1) % rings.size()];
    for (uint32_t i = 0; i < sides; ++i) {
      const uint32_t next = (i + 1) % sides;
      // Each side of a band is two triangles, one with its edge on the upper ring and one on the
      // lower. Where a ring is a single point, the triangle that would need an edge there is left
      // out: twelve sides give 24 triangles between full rings, but 12 from a ring to a point.
      if (highCount > 1)
        for (uint32_t index : {low + i % lowCount, high + i, high + next}) result.indices.push_back(index);
      if (lowCount > 1)
        for (uint32_t index : {low + i, high + next % highCount, low + next}) result.indices.push_back(index);
    }
  }
  return result;
}

// The base turn comes before the size, so the size is measured along the axes of the shape as it
// stands. The angles come after it, so that turning does not skew the shape.
void Place(const ToyShape& shape, bool mirrored, Triangles& triangles) {
  const Quaternion turn = Quaternion::Euler(shape.angles);
  for (Vector3& point : triangles.points) {
    point = shape.at + turn * Vector3::Scale(shape.base * point, shape.size);
    // Mirrors across the model's middle, not the shape's own, since the point has already been
    // moved to its place.
    if (mirrored) point.x = -point.x;
  }
  if (!mirrored) return;
  // Mirroring turns the triangles inside out; swapping two corners makes them, and the normals
  // computed from them, face outwards again.
  for (size_t i = 0; i < triangles.indices.size(); i += 3)
    std::swap(triangles.indices[i], triangles.indices[i + 1]);
}

// Gives each corner of each triangle a point of its own. With no shared points, Normals has
// nothing to average and every face stays flat.
void MakeFacets(Triangles& triangles) {
  std::vector<Vector3> points;
  for (uint32_t& index : triangles.indices) {
    points.push_back(triangles.points[index]);
    index = uint32_t(points.size() - 1);
  }
  triangles.points = std::move(points);
}

// Large faces count more, so they stay flat and only the edges bend.
std::vector<Vector3> Normals(const Triangles& triangles) {
  std::vector<Vector3> normals(triangles.points.size());
  for (size_t i = 0; i < triangles.indices.size(); i += 3) {
    const uint32_t* corner = &triangles.indices[i];
    const Vector3& a = triangles.points[corner[0]];
    // Left at its full length, which is twice the triangle's area; that is what gives large faces
    // their weight.
    const Vector3 normal = Vector3::Cross(triangles.points[corner[1]] - a, triangles.points[corner[2]] - a);
    for (int k = 0; k < 3; ++k) normals[corner[k]] += normal;
  }
  // Faces without area add nothing, so a point may end up with no direction at all. It gets an
  // upward normal instead of a division by zero.
  for (Vector3& normal : normals)
    normal = normal.SquaredLength() > 1e-20f ? normal / normal.Length() : Vector3::Up;
  return normals;
}

void Append(Engine::Mesh& mesh, int subMesh, const Triangles& triangles, const Color& color) {
  // Taken before any point is added, because the triangles count their points from 0 and must be
  // shifted behind those already in the mesh.
  const uint32_t first = uint32_t(mesh.positions.size());
  float low = triangles.points[0].y, high = low;
  for (const Vector3& point : triangles.points) low = std::min(low, point.y), high = std::max(high, point.y);
  for (const Vector3& point : triangles.points) {
    // Goes by the height within this one shape, not the whole model: 0.9 at its lowest point, 0.95
    // halfway and 1 at the top. The paint's own alpha is put back afterwards.
    const float light = 1 - Shade * (1 - Engine::InverseLerp(low, high, point.y));
    mesh.positions.push_back(point);
    mesh.colors.push_back((color * light).WithAlpha(color.a).ToColor32());
  }
  for (const Vector3& normal : Normals(triangles)) mesh.normals.push_back(normal);
  for (uint32_t index : triangles.indices) mesh.subMeshes[subMesh].indices.push_back(first + index);
}

// Normals are computed in Append, after placing, so they fit the stretched and turned shape. The
// mirrored copy is lofted anew and shares no points with the first.
void AddShape(Engine::Mesh& mesh, int subMesh, const ToyShape& shape, const Color& color) {
  for (bool mirrored : {false, true}) {
    if (mirrored && !shape.isMirrored) return;
    Triangles triangles = Loft(shape);
    Place(shape, mirrored, triangles);
    if (shape.isFaceted) MakeFacets(triangles);
    Append(mesh, subMesh, triangles, color);
  }
}

bool IsCircle(const ToyOutline& outline) {
  return std::all_of(outline.begin(), outline.end(),
                     [](const Engine::Vector2& point) { return std::abs(point.Length() - 0.5f) < 1e-4f; });
}

// A square, but for its corners.
bool IsSquare(const ToyOutline& outline) {
  // Compares exactly, so it only accepts outlines whose eight points lie right on the border of
  // the unit square.
  return outline.size() == 8 && std::all_of(outline.begin(), outline.end(), [](const Engine::Vector2& point) {
           return std::max(std::abs(point.x), std::abs(point.y)) == 0.5f;
         });
}

template <class T>
void KeepEverySecond(std::vector<T>& list) {
  // Works in place, because it reads at or ahead of where it writes. An odd count keeps both ends:
  // 7 entries leave 0, 2, 4 and 6.
  for (size_t i = 0; 2 * i < list.size(); ++i) list[i] = list[2 * i];
  list.resize((list.size() + 1) / 2);
}

// Without what is finer than a pixel from afar: round edges become sharp, and small
// round things get fewer sides.
ToyShape WithoutDetails(ToyShape shape) {
  constexpr float Fine = Engine::Mesh::FineDetail;
  auto& rings = shape.rings;
  const float width = std::max(shape.size.x, shape.size.z), most = std::max(width, shape.size.y);
  // How far a circle stands out from the straight lines of so many sides.
  const auto bulge = [](float size, size_t sides) {
    // A circle of width 1 drawn with 6 sides is off by 0.5 * (1 - cos 30°), about 0.067.
    return size / 2 * (1 - std::cos(Engine::Pi / float(sides)));
  };
  // The count alone is not enough: a dome with three rows has six rings too, but its fourth one is
  // narrower.
  const bool isSlab = rings.size() == 6 && !shape.isClosed && rings[2].width == 1 && rings[3].width == 1;
  // Works the edge back out of the ring's width: 0.8 on a width of 1 gives 0.1. The small margin
  // lets through an edge that equals the limit but for rounding.
  if (isSlab && (1 - rings[1].width) / 2 * width < 1.01f * Fine) {
    // Both rings move to the very end at full width. The band between them loses its area and is
    // dropped later, but the doubled points keep the normals of the end and of the sides apart, so
    // the edge looks sharp.
    rings[1] = rings[2] = {1, rings[1].height, 1};
    rings[3] = rings[4] = {1, rings[4].height, 1};
    // Corners stay double, so that each side has normals of its own.
    if (IsSquare(shape.outline))
      for (auto& point : shape.outline) point = {std::copysign(0.5f, point.x), std::copysign(0.5f, point.y)};
  }
  // Tests the error with half the sides, before halving. At least 8 are needed, so no fewer than 4
  // remain.
  if (const size_t sides = shape.outline.size();
      sides >= 8 && sides % 2 == 0 && IsCircle(shape.outline) && bulge(width, sides / 2) < Fine) {
    KeepEverySecond(shape.outline);
    const bool isBall =
        !shape.isClosed && rings.size() % 2 && rings[1].height == -rings[rings.size() - 2].height;
    // Seven rings are six steps over half a circle. Halving leaves three, as in a full circle of 6
    // sides, which is why the ring count less one goes into the test. An odd count keeps both
    // poles.
    if (isBall && rings.size() >= 5 && bulge(most, rings.size() - 1) < Fine) KeepEverySecond(rings);
  }
  return shape;
}

// Only indices are removed and the rest close up; the points stay, so other triangles need no
// renumbering.
template <class Test>
void DropFaces(Engine::Mesh& mesh, Test isUseless) {
  for (auto& [indices, topology] : mesh.subMeshes) {
    size_t kept = 0;
    for (size_t i = 0; i + 3 <= indices.size(); i += 3) {
      const auto at = [&](size_t corner) { return mesh.positions[indices[i + corner]]; };
      if (isUseless(at(0), at(1), at(2))) continue;
      std::copy_n(&indices[i], 3, &indices[kept]);
      kept += 3;
    }
    indices.resize(kept);
  }
}

bool IsFlat(const Vector3& a, const Vector3& b, const Vector3& c) {
  return Vector3::Cross(b - a, c - a).SquaredLength() < 1e-14f;
}

// The front is towards negative z. A face goes only if it lies wholly at or behind the wall; one
// that reaches through it stays whole.
bool IsBehindWall(const Vector3& a, const Vector3& b, const Vector3& c) {
  return std::min({a.z, b.z, c.z}) >= 0;
}

// Gives the paint's place in the list, or one past the end for a fixed colour. BuildToyMesh uses
// that number directly as the sub-mesh. Names are tried first, and a name that is neither throws.
int FindPaint(const ToyShape& shape, std::span<const ToyPaint> paints) {
  for (size_t i = 0; i < paints.size(); ++i)
    if (paints[i].name == shape.paint) return int(i);
  if (shape.paint.starts_with('#')) return int(paints.size());
  throw Engine::ArgumentError("There is no paint \"" + shape.paint + "\".");
}

// `look` finds a shape's sub-mesh and colour.
template <class Look>
std::shared_ptr<Engine::Mesh> Build(std::span<const ToyShape> shapes, int subMeshes, bool onWall, Look look) {
  auto mesh = std::make_shared<Engine::Mesh>(), plain = std::make_shared<Engine::Mesh>();
  mesh->subMeshes.resize(size_t(subMeshes));
  plain->subMeshes.resize(size_t(subMeshes));
  for (const ToyShape& shape : shapes) {
    const auto [subMesh, color] = look(shape);
    AddShape(*mesh, subMesh, shape, color);
    AddShape(*plain, subMesh, WithoutDetails(shape), color);
  }
  // Comes after the normals are done, so dropping faces here or at the wall does not change the
  // shading of those that remain.
  DropFaces(*plain, IsFlat);
  if (onWall)
    for (auto& each : {mesh, plain}) DropFaces(*each, IsBehindWall);
  // The last slot is for fixed colours and may be unused. Other empty slots stay, since a
  // sub-mesh's number is its paint's number, and both meshes lose the slot together so that they
  // still match.
  if (subMeshes > 1 && mesh->subMeshes.back().indices.empty()) {
    mesh->subMeshes.pop_back();
    plain->subMeshes.pop_back();
  }
  mesh->Apply();
  plain->Apply();
  mesh->plain = std::move(plain);
  return mesh;
}

}  // namespace

// Changes a copy, so calls can be chained. A second call replaces the angles rather than adding to
// them.
ToyShape ToyShape::Turn(float x, float y, float z) const {
  ToyShape shape = *this;
  shape.angles = {x, y, z};
  return shape;
}

ToyShape ToyShape::Top(float width) const {
  ToyShape shape = *this;
  shape.top = width;
  return shape;
}

ToyShape ToyShape::Mirror() const {
  ToyShape shape = *this;
  shape.isMirrored = true;
  return shape;
}

ToyShape ToyShape::Facets() const {
  ToyShape shape = *this;
  shape.isFaceted = true;
  return shape;
}

ToyShape Ball(std::string paint, Vector3 at, Vector3 size, int sides) {
  ToyShape shape{std::move(paint), at, size, CircleOutline(sides)};
  const int rows = std::max(sides / 2, 3);
  for (int row = 0; row <= rows; ++row) {
    const float angle = Engine::Pi * row / rows;
    // Exactly 0 at the poles: the sine of a rounded pi is not quite 0, and Loft would make a tiny
    // ring instead of a point. With 12 sides there are 6 rows, and row 1 has a width of 0.5 at
    // height -0.433.
    const float width = row == 0 || row == rows ? 0 : std::sin(angle);
    shape.rings.push_back({width, -std::cos(angle) / 2, width});
  }
  return shape;
}

ToyShape Dome(std::string paint, Vector3 at, Vector3 size, int sides) {
  // The first two rings are the flat bottom and its slightly narrower rim. The curve then runs
  // from full width at -0.4 up to a point at 0.5.
  ToyShape shape{std::move(paint), at, size, CircleOutline(sides), {{0, -0.5f, 0}, {0.9f, -0.5f, 0.9f}}};
  const int rows = std::max(sides / 3, 3);
  for (int row = 0; row <= rows; ++row) {
    const float angle = Engine::Pi / 2 * row / rows, width = row == rows ? 0 : std::cos(angle);
    shape.rings.push_back({width, std::sin(angle) * 0.9f - 0.4f, width});
  }
  return shape;
}

ToyShape Box(std::string paint, Vector3 at, Vector3 size, float edge) {
  // Limited without the height, since this edge also rounds the upright corners. A flat box of 1
  // by 0.1 by 1 with an edge of 0.1 keeps it there, while SlabRings cuts it to 0.045 for the upper
  // and lower edges.
  edge = std::min({edge, size.x * 0.45f, size.z * 0.45f});
  return {std::move(paint), at, size, SquareOutline(edge / size.x, edge / size.z), SlabRings(size, edge, 0)};
}

ToyShape Tube(std::string paint, Vector3 at, Vector3 size, float edge, int sides) {
  return {std::move(paint), at, size, CircleOutline(sides), SlabRings(size, edge, 0)};
}

ToyShape Hoop(std::string paint, Vector3 at, Vector3 size, float thickness, int sides) {
  ToyShape shape{std::move(paint), at, size, CircleOutline(sides)};
  constexpr int Steps = 6;
  for (int i = 0; i < Steps; ++i) {
    const float angle = 2 * Engine::Pi * i / Steps;
    // The rings go round the body, up the outside and down the inside. A thickness of 0.2 gives
    // widths of 1, 0.9, 0.7, 0.6, 0.7 and 0.9, so the hole is 0.6 wide. Below a thickness of 0.5
    // no ring shrinks to a point.
    const float width = 1 - thickness + thickness * std::cos(angle);
    shape.rings.push_back({width, std::sin(angle) / 2, width});
  }
  shape.isClosed = true;
  return shape;
}

ToyShape Plate(std::string paint, ToyOutline outline, Vector3 at, Vector3 size, float edge) {
  // Loft stacks rings along y, but a plate's thickness is its z, so the two trade places here and
  // the base turn stands the outline upright. The puff lifts the middle of each face by 0.12 of
  // the thickness.
  ToyShape shape{std::move(paint), at, size, std::move(outline),
                 SlabRings({size.x, size.z, size.y}, edge, 0.12f)};
  shape.base = Quaternion::Euler(-90, 0, 0);
  return shape;
}

Color ToyColor(std::string_view html) {
  if (const auto color = Color::FromHtml(html)) return *color;
  throw Engine::ArgumentError("\"" + std::string(html) + "\" is no colour.");
}

std::shared_ptr<Engine::Mesh> BuildToyMesh(std::span<const ToyShape> shapes,
                                           std::span<const ToyPaint> paints) {
  return Build(shapes, int(paints.size()) + 1, false, [&](const ToyShape& shape) {
    const int paint = FindPaint(shape, paints);
    // Named paints stay white here, so the vertex colours hold only the shading and the material
    // gives the colour. A fixed colour has no such material and goes into the vertices.
    return std::pair(paint, paint < int(paints.size()) ? Color::White : ToyColor(shape.paint));
  });
}

std::shared_ptr<Engine::Mesh> BuildPaintedMesh(std::span<const ToyShape> shapes,
                                               std::span<const ToyPaint> paints, bool onWall) {
  // Here the paint's number only serves to look up its colour; everything goes into sub-mesh 0.
  return Build(shapes, 1, onWall, [&](const ToyShape& shape) {
    const int paint = FindPaint(shape, paints);
    return std::pair(0, ToyColor(paint < int(paints.size()) ? paints[paint].color : shape.paint));
  });
}

}  // namespace Kelbo
