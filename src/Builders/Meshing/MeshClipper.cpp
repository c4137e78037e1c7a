/*
 * Cuts polygons at a plane by walking around each one, keeping the vertices in front and adding
 * one where an edge crosses; the cut itself is left open.
 */
#include "Builders/Meshing/MeshClipper.h"

namespace Kelbo::Meshing {

void MeshClipper::Clip(MeshData& mesh, const Engine::Plane& plane) {
  _mesh = &mesh;
  _clippedEdges.clear();
  for (SubMeshData& subMesh : mesh.subMeshes)
    for (PolygonData& polygon : subMesh.polygons) ClipPolygon(polygon, plane);
}

void MeshClipper::ClipPolygon(PolygonData& polygon, const Engine::Plane& plane) {
  // Vertices exactly on the plane count as outside, so a face that lies in it vanishes.
  const auto isInside = [&](uint32_t index) { return plane.SignedDistance(_mesh->vertices[index]) > 0; };
  _outIndices.clear();
  if (!polygon.indices.empty()) {
    uint32_t previous = polygon.indices.back();
    bool wasInside = isInside(previous);
    for (uint32_t index : polygon.indices) {
      const bool inside = isInside(index);
      // The inside vertex comes first in both calls, so faces that walk a shared edge in opposite
      // directions find the same entry.
      if (inside && !wasInside) _outIndices.push_back(ClipEdge({index, previous}, plane));
      if (!inside && wasInside) _outIndices.push_back(ClipEdge({previous, index}, plane));
      if (inside) _outIndices.push_back(index);
      previous = index;
      wasInside = inside;
    }
  }
  polygon.indices = _outIndices;
}

uint32_t MeshClipper::ClipEdge(EdgeData edge, const Engine::Plane& plane) {
  const auto [found, isNew] = _clippedEdges.try_emplace(edge, 0);
  if (isNew) {
    const float inside = plane.SignedDistance(_mesh->vertices[edge.insideVertexIndex]);
    const float outside = plane.SignedDistance(_mesh->vertices[edge.outsideVertexIndex]);
    // With distances 3 inside and -1 outside, t is 3 / 4, counted from the inside vertex.
    found->second = uint32_t(_mesh->AddInterpolatedVertex(
        int(edge.insideVertexIndex), int(edge.outsideVertexIndex), inside / (inside - outside)));
  }
  return found->second;
}

}  // namespace Kelbo::Meshing
