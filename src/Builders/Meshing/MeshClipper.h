#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "Builders/Meshing/MeshData.h"
#include "Engine/Math/Plane.h"

namespace Kelbo::Meshing {

// Cuts away what does not lie in front of a plane. Faces that share an edge
// also share the vertex where it is cut.
class MeshClipper {
 public:
  void Clip(MeshData& mesh, const Engine::Plane& plane);

 private:
  struct EdgeData {
    uint32_t insideVertexIndex, outsideVertexIndex;
    bool operator==(const EdgeData&) const = default;
  };
  struct EdgeDataComparer {
    size_t operator()(const EdgeData& edge) const {
      return (17u * 23 + edge.insideVertexIndex) * 23 + edge.outsideVertexIndex;
    }
  };

  void ClipPolygon(PolygonData& polygon, const Engine::Plane& plane);
  uint32_t ClipEdge(EdgeData edge, const Engine::Plane& plane);

  MeshData* _mesh = nullptr;
  std::unordered_map<EdgeData, uint32_t, EdgeDataComparer> _clippedEdges;
  std::vector<uint32_t> _outIndices;
};

}  // namespace Kelbo::Meshing
