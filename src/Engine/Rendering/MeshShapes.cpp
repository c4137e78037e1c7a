/*
 * Builds the ready shapes out of grids. Each shape starts with an empty mesh of one sub-mesh,
 * hands AddGrid a function that turns u and v into a position and a normal, and ends with Apply
 * once all its grids are in. Grids never share vertices, so a shape of several grids can have hard
 * edges between them, while the normals within one grid may change smoothly.
 */
#include <algorithm>

#include "Engine/Rendering/Mesh.h"

namespace Engine {
namespace {

// A grid of quads over u and v from 0 to 1, v upwards where the surface faces
// the viewer.
template <class Point>
void AddGrid(Mesh& mesh, int columns, int rows, Point point) {
  // Grids are added to what the mesh already holds, so their indices start after the vertices of
  // earlier ones. Columns and rows must be at least 1, since u and v are divided by them.
  const uint32_t first = uint32_t(mesh.positions.size());
  for (int row = 0; row <= rows; ++row)
    for (int column = 0; column <= columns; ++column) {
      const Vector2 uv(column / float(columns), row / float(rows));
      const auto [position, normal] = point(uv);
      mesh.positions.push_back(position);
      mesh.normals.push_back(normal);
      mesh.texCoords[0].push_back(uv);
    }
  auto& indices = mesh.subMeshes.back().indices;
  for (int row = 0; row < rows; ++row)
    for (int column = 0; column < columns; ++column) {
      const uint32_t low = first + row * (columns + 1) + column, high = low + columns + 1;
      // Clockwise for a viewer who sees u go right and v go up. A single cell has the vertices 0
      // and 1 below, 2 and 3 above, and gives the triangles 0, 2, 3 and 0, 3, 1.
      for (uint32_t index : {low, high, high + 1, low, high + 1, low + 1}) indices.push_back(index);
    }
}

std::shared_ptr<Mesh> NewMesh() {
  auto mesh = std::make_shared<Mesh>();
  mesh->subMeshes.resize(1);
  return mesh;
}

struct Point {
  Vector3 position, normal;
};

// Turns a face that looks back to one of the six sides.
const Quaternion Sides[] = {Quaternion::Identity,         Quaternion::Euler(0, 90, 0),
                            Quaternion::Euler(0, 180, 0), Quaternion::Euler(0, 270, 0),
                            Quaternion::Euler(90, 0, 0),  Quaternion::Euler(-90, 0, 0)};

}  // namespace

std::shared_ptr<Mesh> Mesh::Quad(int partsPerSide) {
  auto mesh = NewMesh();
  AddGrid(*mesh, partsPerSide, partsPerSide, [](Vector2 uv) {
    return Point{{uv.x - 0.5f, uv.y - 0.5f, 0}, Vector3::Back};
  });
  mesh->Apply();
  return mesh;
}

std::shared_ptr<Mesh> Mesh::Box() {
  auto mesh = NewMesh();
  for (const Quaternion& side : Sides)
    AddGrid(*mesh, 1, 1, [&](Vector2 uv) {
      return Point{side * Vector3(uv.x - 0.5f, uv.y - 0.5f, -0.5f), side * Vector3::Back};
    });
  mesh->Apply();
  return mesh;
}

std::shared_ptr<Mesh> Mesh::RoundedBox(const Vector3& size, float radius) {
  constexpr int Steps = 4;  // along each round edge
  const Vector3 half = size / 2;
  // A larger radius would make the core negative and turn the box inside out.
  radius = Clamp(radius, 0, std::min({half.x, half.y, half.z}));
  const Vector3 core = half - Vector3::One * radius;
  auto mesh = NewMesh();
  for (const Quaternion& side : Sides)
    AddGrid(*mesh, 2 * Steps + 1, 2 * Steps + 1, [&](Vector2 uv) {
      // The steps lie in the round edges; one wide middle cell joins them.
      const auto bend = [](float share) {
        const int step = RoundToInt(share * (2 * Steps + 1));
        const int fromEdge = step <= Steps ? step - Steps : step - Steps - 1;
        // The tangent spaces the steps by equal angles, from -45 degrees at one border over 0 in
        // the middle to 45 at the other. Steps 4 and 5 both give 0, so the middle cell is flat. At
        // a border the neighbouring side reaches the same normal, which hides the seam.
        return std::tan(fromEdge / float(Steps) * Pi / 4);
      };
      const auto sign = [](float share) { return share < 0.5f ? -1.0f : 1.0f; };
      const Vector3 normal = side * Vector3(bend(uv.x), bend(uv.y), -1).Normalized();
      const Vector3 corner = side * Vector3(sign(uv.x), sign(uv.y), -1);
      // Each vertex belongs to a corner of the core and lies one radius away from it along its
      // normal.
      return Point{Vector3::Scale(corner, core) + normal * radius, normal};
    });
  mesh->Apply();
  return mesh;
}

std::shared_ptr<Mesh> Mesh::Sphere() {
  auto mesh = NewMesh();
  AddGrid(*mesh, 32, 16, [](Vector2 uv) {
    // The first and last columns lie on the same line but have u 0 and 1, so the texture can close
    // there without running backwards.
    const float around = uv.x * 2 * Pi, height = (uv.y - 0.5f) * Pi;
    const Vector3 normal(-std::cos(around) * std::cos(height), std::sin(height),
                         -std::sin(around) * std::cos(height));
    return Point{normal / 2, normal};
  });
  mesh->Apply();
  return mesh;
}

std::shared_ptr<Mesh> Mesh::Cylinder() {
  auto mesh = NewMesh();
  const auto rim = [](float u) { return Vector3(-std::cos(u * 2 * Pi), 0, -std::sin(u * 2 * Pi)); };
  AddGrid(*mesh, 32, 1, [&](Vector2 uv) {
    return Point{rim(uv.x) / 2 + Vector3(0, uv.y - 0.5f, 0), rim(uv.x)};
  });
  for (float end : {-0.5f, 0.5f})
    AddGrid(*mesh, 32, 1, [&](Vector2 uv) {
      // The lower end runs from its centre out to the rim, the upper one from the rim to its
      // centre. The opposite directions keep both clockwise when seen from outside.
      const float radius = (end > 0) == (uv.y > 0) ? 0 : 0.5f;
      return Point{rim(uv.x) * radius + Vector3(0, end, 0), Vector3(0, end * 2, 0)};
    });
  mesh->Apply();
  return mesh;
}

}  // namespace Engine
