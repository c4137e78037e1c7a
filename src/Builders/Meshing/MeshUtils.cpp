/*
 * Converts meshes into polygons and back, and cuts them by a box on the way. ClipAlong makes an
 * editable copy, runs one clipper over it for each plane, drops unused vertices and builds a new
 * mesh. The source mesh is left as it is.
 */
#include "Builders/Meshing/MeshUtils.h"

#include <initializer_list>

#include "Builders/Meshing/MeshClipper.h"
#include "Engine/Core/Errors.h"
#include "Engine/Rendering/Mesh.h"

namespace Kelbo::Meshing::MeshUtils {
namespace {

using Engine::Vector3;

int GetPolygonVertexCount(Engine::Topology topology) {
  if (topology == Engine::Topology::Triangles) return 3;
  if (topology == Engine::Topology::Quads) return 4;
  throw Engine::ArgumentError(std::string("Unsupported mesh topology ") + Engine::NameOf(topology));
}

SubMeshData CreateSubMeshData(const std::vector<uint32_t>& indices, int verticesPerPolygon) {
  SubMeshData subMesh;
  // Indices at the end that do not fill a polygon are dropped: 7 with 3 per polygon give two
  // polygons.
  for (size_t start = 0; start + verticesPerPolygon <= indices.size(); start += verticesPerPolygon)
    subMesh.polygons.push_back({{indices.begin() + start, indices.begin() + start + verticesPerPolygon}});
  return subMesh;
}

std::shared_ptr<Engine::Mesh> ClipAlong(const Engine::Mesh& mesh, std::initializer_list<Vector3> axes,
                                        Vector3 min, Vector3 max) {
  MeshData data = CreateMeshDataFromMesh(mesh);
  MeshClipper clipper;
  // Each axis gives two planes, one through min facing along it and one through max facing back.
  // With x from 1 to 3, the first cuts away x <= 1, the second x >= 3.
  for (const Vector3& axis : axes) clipper.Clip(data, {axis, min});
  for (const Vector3& axis : axes) clipper.Clip(data, {-axis, max});
  // Clipping only adds vertices, so the ones cut off are removed once, after the last plane.
  data.RemoveUnusedVertices();
  return CreateMeshFromMeshData(data);
}

}  // namespace

std::shared_ptr<Engine::Mesh> Clip(const Engine::Mesh& mesh, Vector3 min, Vector3 max) {
  return ClipAlong(mesh, {Vector3::Right, Vector3::Up, Vector3::Forward}, min, max);
}

std::shared_ptr<Engine::Mesh> ClipTopDown(const Engine::Mesh& mesh, Vector3 min, Vector3 max) {
  return ClipAlong(mesh, {Vector3::Right, Vector3::Forward}, min, max);
}

MeshData CreateMeshDataFromMesh(const Engine::Mesh& mesh) {
  MeshData data;
  data.vertices = mesh.positions;
  data.normals = mesh.normals;
  data.colors = mesh.colors;
  for (const auto& uvs : mesh.texCoords) data.texCoords.push_back({uvs});
  for (const Engine::SubMesh& subMesh : mesh.subMeshes)
    data.subMeshes.push_back(CreateSubMeshData(subMesh.indices, GetPolygonVertexCount(subMesh.topology)));
  return data;
}

std::shared_ptr<Engine::Mesh> CreateMeshFromMeshData(const MeshData& data) {
  auto mesh = std::make_shared<Engine::Mesh>();
  mesh->positions = data.vertices;
  mesh->normals = data.normals;
  mesh->colors = data.colors;
  // Throws std::out_of_range if the data has fewer channels than the mesh; data from
  // CreateMeshDataFromMesh has them all.
  for (size_t i = 0; i < mesh->texCoords.size(); ++i) mesh->texCoords[i] = data.texCoords.at(i).uvs;
  for (const SubMeshData& subMesh : data.subMeshes) {
    // A sub-mesh that lost all its polygons is still added, so the numbers of the others stay the
    // same.
    auto& triangles = mesh->subMeshes.emplace_back().indices;
    for (const PolygonData& polygon : subMesh.polygons) polygon.Triangulate(triangles);
  }
  mesh->Apply();
  return mesh;
}

}  // namespace Kelbo::Meshing::MeshUtils
