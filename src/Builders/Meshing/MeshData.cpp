/*
 * Holds the steps that cutting a mesh needs: vertices interpolated between two others, a sweep of
 * those no polygon uses, and polygons split into triangles.
 */
#include "Builders/Meshing/MeshData.h"

#include <algorithm>

namespace Kelbo::Meshing {
namespace {

// The used indices must be ascending without duplicates. Then used[i] is at least i, and copying
// forwards overwrites no entry still to be read.
template <class T>
void RemoveUnused(std::vector<T>& list, const std::vector<uint32_t>& used) {
  if (list.empty()) return;
  for (size_t i = 0; i < used.size(); ++i) list[i] = list[used[i]];  // never before its place
  list.resize(used.size());
}

// The difference b - a is computed as int and may be negative: 200 to 100 at 0.25 gives 175.
// Fractions are cut off.
uint8_t Mix(uint8_t a, uint8_t b, float t) { return uint8_t(float(a) + float(b - a) * t); }

}  // namespace

void PolygonData::Triangulate(std::vector<uint32_t>& triangles) const {
  // Four indices 0 to 3 give (0, 2, 3), then (0, 1, 2). A fan is sure to cover the face properly
  // only if that is convex.
  for (size_t k = indices.size(); k > 2; --k)
    triangles.insert(triangles.end(), {indices[0], indices[k - 2], indices[k - 1]});
}

int MeshData::AddInterpolatedVertex(int start, int end, float t) {
  t = Engine::Clamp01(t);
  if (!vertices.empty()) vertices.push_back(Engine::Vector3::Lerp(vertices[start], vertices[end], t));
  if (!normals.empty())
    normals.push_back(Engine::Vector3::Lerp(normals[start], normals[end], t).Normalized());
  if (!colors.empty()) {
    const Engine::Color32 a = colors[start], b = colors[end];
    colors.push_back({Mix(a.r, b.r, t), Mix(a.g, b.g, t), Mix(a.b, b.b, t), Mix(a.a, b.a, t)});
  }
  for (auto& [uvs] : texCoords)
    if (!uvs.empty()) uvs.push_back(Engine::Vector2::Lerp(uvs[start], uvs[end], t));
  return int(vertices.size()) - 1;
}

void MeshData::RemoveUnusedVertices() {
  std::vector<uint32_t> used;
  for (const SubMeshData& subMesh : subMeshes)
    for (const PolygonData& polygon : subMesh.polygons)
      used.insert(used.end(), polygon.indices.begin(), polygon.indices.end());
  std::ranges::sort(used);
  used.erase(std::unique(used.begin(), used.end()), used.end());

  std::vector<uint32_t> newPlaces(vertices.size());
  // With 2 and 5 in use, newPlaces[2] is 0 and newPlaces[5] is 1; unused places keep 0, but no
  // polygon asks for them.
  for (size_t i = 0; i < used.size(); ++i) newPlaces[used[i]] = uint32_t(i);
  RemoveUnused(vertices, used);
  RemoveUnused(normals, used);
  RemoveUnused(colors, used);
  for (auto& [uvs] : texCoords) RemoveUnused(uvs, used);
  for (SubMeshData& subMesh : subMeshes)
    for (PolygonData& polygon : subMesh.polygons)
      for (uint32_t& index : polygon.indices) index = newPlaces[index];
}

}  // namespace Kelbo::Meshing
