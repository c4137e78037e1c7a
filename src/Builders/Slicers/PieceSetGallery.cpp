/*
 * Builds a row of objects from a piece set, one for each code that has a piece, and returns their
 * parent. The set must be there before the call; if it has no pieces, the parent stays without
 * children.
 */
#include "Builders/Slicers/PieceSetGallery.h"

#include "Builders/Voxel/PieceSet.h"
#include "Builders/Voxel/Pieces.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/Mesh.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/SceneManager.h"

namespace Kelbo::VoxelLevelEditor {

Engine::SceneObject& PieceSetGallery::CreatePieces() const {
  Engine::SceneObject& root = Engine::App::Current().scenes.Active().Create(pieceSet->name);
  for (int code = 0; code < 256 && pieceSet->pieces; ++code) {
    const Engine::Mesh* piece = pieceSet->pieces->Find(uint8_t(code), uint8_t(code));
    if (!piece) continue;
    Engine::SceneObject& object = root.AddChild("Piece " + std::to_string(code));
    // The place follows from the code, so code 5 stands at 10 and missing codes leave gaps.
    object.transform.SetLocalPosition({float(code) * 2, 0, 0});
    auto& renderer = object.AddComponent<Engine::MeshRenderer>();
    renderer.mesh = std::make_shared<Engine::Mesh>();
    const Engine::Mesh::Part part{piece, 0, {}};
    renderer.mesh->Combine({&part, 1}, true, false);
    renderer.materials = pieceSet->materials;
  }
  return root;
}

}  // namespace Kelbo::VoxelLevelEditor
