/*
 * Fits shapes to a given size, mostly by generating a mesh for it. SetSize is the way in: for a
 * shape with a resizable mesh it takes a cached one or calls GenerateMesh, hands it to the mesh
 * filter and fits the collider, and then lets Resize set the transform. SimpleScale puts the size
 * into the transform's scale instead. The generators lay out vertices and triangles around the
 * origin and pass them to a MeshMaker, which has the normals computed at the end.
 */
#include "Builders/Meshing/Model/Resizable.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "Builders/Meshing/MeshCache.h"
#include "Engine/Physics/Collider.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Scene/SceneObject.h"

namespace Kelbo::Meshing {

using Engine::Mesh;
using Engine::Vector2;
using Engine::Vector3;

namespace {

constexpr float pi = std::numbers::pi_v<float>;

// Stored models come from strangers, too: nothing flat, endless or inside out.
Vector3 Buildable(Vector3 size) {
  constexpr float least = 0.001f, most = 10000;
  // Negative and tiny sizes become 0.001, as do NaN and infinite ones: (-2, NaN, 5) gives (0.001,
  // 0.001, 5).
  for (int axis = 0; axis < 3; ++axis)
    size[axis] = std::isfinite(size[axis]) ? std::clamp(size[axis], least, most) : least;
  return size;
}

Vector3 Finite(Vector3 scale) {
  for (int axis = 0; axis < 3; ++axis)
    if (!std::isfinite(scale[axis])) scale[axis] = 1;
  return scale;
}

// Models of other games may hold the same shape as it was once.
std::string KeyOf(const std::string& shapeGuid, Vector3 size) {
  std::string key = shapeGuid;
  // std::to_string writes six decimals, so sizes that differ only beyond them share one mesh.
  for (int axis = 0; axis < 3; ++axis) key += ' ' + std::to_string(size[axis]);
  return key;
}

class MeshMaker {
 public:
  MeshMaker() { _mesh->subMeshes.emplace_back(); }

  uint32_t Count() const { return uint32_t(_mesh->positions.size()); }
  void AddVertex(Vector3 position, Vector2 uv) {
    _mesh->positions.push_back(position);
    _mesh->texCoords[0].push_back(uv);
  }
  // Clockwise, seen from outside.
  void AddTriangle(uint32_t a, uint32_t b, uint32_t c) {
    auto& indices = _mesh->subMeshes[0].indices;
    indices.insert(indices.end(), {a, b, c});
  }
  std::shared_ptr<Mesh> Finish() {
    _mesh->RecalculateNormals();
    _mesh->Apply();
    return std::move(_mesh);
  }

 private:
  std::shared_ptr<Mesh> _mesh = std::make_shared<Mesh>();
};

}  // namespace

// ---- What they share

void Resizable::SetSize(Vector3 size, Vector3 scale, const std::string& shapeGuid) {
  if (Engine::Approximately(size, _size) && Engine::Approximately(scale, _scale)) return;
  _size = size;
  _scale = scale;
  if (HasResizableMesh()) {
    const std::string key = KeyOf(shapeGuid, size);
    // Without a GUID a mesh is neither looked up nor kept. Objects with the same key share one
    // mesh, so it must not be changed afterwards.
    auto mesh = shapeGuid.empty() ? nullptr : meshCache->GetData(key);
    if (!mesh) {
      mesh = GenerateMesh(Buildable(size));
      if (!shapeGuid.empty()) meshCache->CacheData(key, mesh);
    }
    // Comes before UpdateColliderSize, which reads the triangles for a mesh collider from here.
    meshFilter->mesh = mesh;
    UpdateColliderSize();
  }
  Resize(Buildable(size), Finite(scale));
}

void Resizable::Resize(Vector3, Vector3 scale) { GetTransform().SetLocalScale(scale); }

void Resizable::UpdateColliderSize() {
  auto* collider = Object().GetComponent<Engine::Collider>();
  const Vector3 size = Buildable(_size);
  if (auto* box = dynamic_cast<Engine::BoxCollider*>(collider)) {
    box->SetSize(size);
  } else if (auto* capsule = dynamic_cast<Engine::CapsuleCollider*>(collider)) {
    capsule->SetRadius(size.x);
    capsule->SetHeight(size.y);
  } else if (auto* surface = dynamic_cast<Engine::MeshCollider*>(collider)) {
    const Mesh& mesh = *meshFilter->mesh;
    const auto& indices = mesh.subMeshes[0].indices;
    surface->SetMesh(mesh.positions, {indices.begin(), indices.end()});
  }
}

void SimpleScale::Resize(Vector3 size, Vector3 scale) {
  // The size is counted in multiples of customScale: 4 with a customScale of 2 and a scale of 1
  // gives 2.
  GetTransform().SetLocalScale(
      {scale.x * size.x / customScale.x, scale.y * size.y / customScale.y, scale.z * size.z / customScale.z});
}

// ---- A box with round edges

namespace {

class BoxMaker {
 public:
  BoxMaker(Vector3 size, float radius, int divisions)
      : _half(size / 2),
        _radius(std::min({radius, _half.x, _half.y, _half.z})),
        _divisions(std::max(divisions, 1)),
        _side(uint32_t(2 * _divisions + 2)) {}

  // A grid over one side, whose outer strips are bent around the edges.
  void MakePlane(Vector3 columns, Vector3 rows, Vector3 outward) {
    const uint32_t first = _maker.Count();
    const Vector3 middle = Vector3::Scale(outward, _half);
    const float width = LengthAlong(columns), height = LengthAlong(rows);
    for (uint32_t i = 0; i < _side; ++i) {
      const float v = GetEdgePoint(int(i), height);
      for (uint32_t j = 0; j < _side; ++j) {
        const float u = GetEdgePoint(int(j), width);
        const Vector3 flat = middle + rows * (height * (v - 0.5f)) + columns * (width * (u - 0.5f));
        _maker.AddVertex(RoundPoint(flat), {u, v});
      }
    }
    for (uint32_t i = 0; i + 1 < _side; ++i)
      for (uint32_t j = 0; j + 1 < _side; ++j) {
        const uint32_t corner = first + i * _side + j;
        _maker.AddTriangle(corner, corner + _side, corner + 1);
        _maker.AddTriangle(corner + 1, corner + _side, corner + _side + 1);
      }
  }
  std::shared_ptr<Mesh> Finish() { return _maker.Finish(); }

 private:
  float LengthAlong(Vector3 axis) const { return 2 * std::abs(Vector3::Dot(axis, _half)); }

  // From 0 to 1 along a side; the flat middle is a single step.
  float GetEdgePoint(int index, float length) const {
    // Radius 0.5, length 4 and 2 divisions give a step of 0.0625 and the points 0, 0.0625, 0.125,
    // 0.875, 0.9375, 1.
    const float edge = _radius / length / float(_divisions);
    return index <= _divisions ? edge * float(index) : 1 + edge * float(index - 2 * _divisions - 1);
  }

  Vector3 RoundPoint(Vector3 point) const {
    Vector3 inner;
    // Finds the nearest corner of the box inset by the radius; the point is then put at the radius
    // from it. No grid point falls inside the flat middle, so a corner is enough: with half 2 and
    // radius 0.5, (1.5, 1.5, -2) stays, while (2, 2, -2) moves to about (1.79, 1.79, -1.79).
    for (int axis = 0; axis < 3; ++axis)
      if (point[axis] != 0) inner[axis] = std::copysign(_half[axis] - _radius, point[axis]);
    return inner + (point - inner).Normalized() * _radius;
  }

  // The order counts: the constructor computes _radius from _half and _side from _divisions, and
  // members are initialised as declared.
  Vector3 _half;
  float _radius;
  int _divisions;
  uint32_t _side;
  MeshMaker _maker;
};

}  // namespace

std::shared_ptr<Mesh> RoundedBox::GenerateMesh(Vector3 size) const {
  const Vector3 x(1, 0, 0), y(0, 1, 0), z(0, 0, 1);
  BoxMaker box(size, radius, divisions);
  // Columns run to the right and rows upwards as each side is seen from outside; turning one sign
  // around would make its triangles face inwards.
  box.MakePlane(x, y, -z);
  box.MakePlane(-x, y, z);
  box.MakePlane(z, -y, -x);
  box.MakePlane(-z, -y, x);
  box.MakePlane(x, -z, -y);
  box.MakePlane(-x, -z, y);
  return box.Finish();
}

// ---- Round ends

std::shared_ptr<Mesh> Capsule::GenerateMesh(Vector3 size) const {
  constexpr uint32_t columns = 16, rows = 16;
  const Vector3 half = size / 2;
  // A size of (2, 6, 2) gives cap 1 and middle 2. If the height is no more than the width, middle
  // is 0 and the straight part has no height.
  const float cap = std::min(half.x, half.y), middle = half.y - cap;
  // The equator of each end stands there twice, so that the straight part between
  // them has edges of its own.
  constexpr int latitudes[rows] = {0, 1, 2, 3, 4, 5, 6, 6, 6, 6, 7, 8, 9, 10, 11, 12};
  MeshMaker maker;
  for (uint32_t i = 0; i <= columns; ++i) {
    const float u = float(i) / columns, around = u * 2 * pi;
    for (uint32_t k = 0; k < rows; ++k) {
      const float up = float(latitudes[k]) * pi / 12 - pi / 2;
      const float y = cap * std::sin(up) + (k < 8 ? -middle : middle);
      maker.AddVertex({half.x * std::cos(around) * std::cos(up), y, half.z * std::sin(around) * std::cos(up)},
                      {u, y / size.y + 0.5f});
      // The first column and row have nothing before them, and rows 6 and 7, like 8 and 9, lie at
      // the same height. The straight part is drawn at k = 8.
      if (i == 0 || k == 0 || k == 7 || k == 9) continue;
      // Vertices are stored column by column, so corner - rows is the same row in the previous
      // column.
      const uint32_t corner = maker.Count() - 1;
      maker.AddTriangle(corner, corner - rows - 1, corner - rows);
      maker.AddTriangle(corner, corner - 1, corner - rows - 1);
    }
  }
  return maker.Finish();
}

std::shared_ptr<Mesh> CapsuleExtruded::GenerateMesh(Vector3 size) const {
  constexpr uint32_t steps = 36;
  const Vector3 half = size / 2;
  const float cap = std::min(half.x, half.y), middle = half.y - cap;
  MeshMaker maker;
  const auto add = [&](float x, float y, float z) {
    maker.AddVertex({x, y, z}, {std::clamp(x / size.x + 0.5f, 0.0f, 1.0f),  //
                                std::clamp(y / size.y + 0.5f, 0.0f, 1.0f)});
  };
  const auto addBoth = [&](float x, float y) {
    add(x, y, -half.z);
    add(x, y, half.z);
  };
  addBoth(0, middle);
  addBoth(0, -middle);
  for (uint32_t k = 0; k <= steps; ++k) {
    const float angle = float(k) * pi / steps;
    const float x = half.x * std::cos(angle), y = cap * std::sin(angle) + middle;
    // The lower end is the upper one after half a turn around the z axis, so one loop makes both.
    addBoth(-x, y);
    addBoth(x, -y);
    if (k == 0) continue;
    // The previous step's four points start at p: upper end at -half.z and half.z, then the lower
    // end likewise. The new ones start at p + 4, and 0 to 3 are the centres of the ends.
    const uint32_t p = 4 * k;
    const uint32_t faces[][3] = {{p, p + 4, 0},         {p + 5, p + 1, 1},    {p + 2, p + 6, 2},
                                 {p + 7, p + 3, 3},     {p, p + 5, p + 4},    {p, p + 1, p + 5},
                                 {p + 6, p + 2, p + 3}, {p + 6, p + 3, p + 7}};
    for (const auto& [a, b, c] : faces) maker.AddTriangle(a, b, c);
  }
  // The straight part between the ends: 4 to 7 are the points of the first step, 148 to 151 those
  // of the last, as 4 + 4 * 36 = 148. These numbers must change along with steps.
  constexpr uint32_t sides[][3] = {{4, 148, 6}, {4, 6, 150},   {5, 7, 149},   {5, 151, 7},
                                   {4, 151, 5}, {4, 150, 151}, {148, 149, 7}, {148, 7, 6}};
  for (const auto& [a, b, c] : sides) maker.AddTriangle(a, b, c);
  return maker.Finish();
}

// ---- A point

std::shared_ptr<Mesh> Cone::GenerateMesh(Vector3 size) const {
  const uint32_t count = uint32_t(std::max(subdivisions, 1));
  const Vector3 half = size / 2;
  MeshMaker maker;
  maker.AddVertex({0, -half.y, 0}, {0.5f, 0});
  for (uint32_t i = 0; i < count; ++i) {
    // The last rim point repeats the first with another u: 5 subdivisions give 0, 90, 180, 270 and
    // 360 degrees, so four sides. A count of 1 would divide by zero and is set to 0.
    const float t = count > 1 ? float(i) / float(count - 1) : 0, angle = t * 2 * pi;
    maker.AddVertex({half.x * std::cos(angle), -half.y, half.x * std::sin(angle)}, {t, 0});
  }
  maker.AddVertex({0, half.y, 0}, {0.5f, 1});
  // Vertex 0 is the centre of the base, 1 to count are the rim, and count + 1 is the tip.
  for (uint32_t k = 1; k < count; ++k) maker.AddTriangle(0, k, k + 1);
  for (uint32_t k = 1; k < count; ++k) maker.AddTriangle(k, count + 1, k + 1);
  return maker.Finish();
}

}  // namespace Kelbo::Meshing
