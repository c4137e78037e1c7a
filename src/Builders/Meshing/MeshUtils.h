#pragma once

#include <memory>

#include "Builders/Meshing/MeshData.h"

namespace Engine {
class Mesh;
}

namespace Kelbo::Meshing::MeshUtils {

// What lies inside the box, not on its faces, as a new mesh.
std::shared_ptr<Engine::Mesh> Clip(const Engine::Mesh& mesh, Engine::Vector3 min, Engine::Vector3 max);
// The same, but of any height.
std::shared_ptr<Engine::Mesh> ClipTopDown(const Engine::Mesh& mesh, Engine::Vector3 min, Engine::Vector3 max);

// Throws an ArgumentError if the mesh has lines or points.
MeshData CreateMeshDataFromMesh(const Engine::Mesh& mesh);
std::shared_ptr<Engine::Mesh> CreateMeshFromMeshData(const MeshData& data);

}  // namespace Kelbo::Meshing::MeshUtils
