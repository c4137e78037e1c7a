#pragma once

#include <cstdint>
#include <vector>

#include "Engine/Math/Color.h"
#include "Engine/Math/Vector2.h"
#include "Engine/Math/Vector3.h"

namespace Kelbo::Meshing {

// Vertex indices around one face; fewer than 3 make no triangle.
struct PolygonData {
  std::vector<uint32_t> indices;
  // Adds a fan around the first index.
  void Triangulate(std::vector<uint32_t>& triangles) const;
};

struct SubMeshData {
  std::vector<PolygonData> polygons;
};

struct TexCoordsData {
  std::vector<Engine::Vector2> uvs;
};

// A mesh that can be cut. A list of attributes is empty or has one entry for
// each vertex.
struct MeshData {
  std::vector<Engine::Vector3> vertices;
  std::vector<Engine::Vector3> normals;
  std::vector<Engine::Color32> colors;
  std::vector<TexCoordsData> texCoords;  // by channel
  std::vector<SubMeshData> subMeshes;

  // Adds a vertex between two others; t goes from 0 to 1.
  int AddInterpolatedVertex(int start, int end, float t);
  void RemoveUnusedVertices();
};

}  // namespace Kelbo::Meshing
