#pragma once

#include <memory>

#include "Engine/Scene/Component.h"

namespace Kelbo::VoxelLevelEditor {

class PieceSet;

// Lays out all pieces of a set, to look at them.
class PieceSetGallery final : public Engine::Component {
 public:
  std::shared_ptr<PieceSet> pieceSet;

  // Below a new object that is named after the set.
  Engine::SceneObject& CreatePieces() const;
};

}  // namespace Kelbo::VoxelLevelEditor
