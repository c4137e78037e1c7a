#pragma once

#include <memory>
#include <span>
#include <string>

#include "Builders/CustomBlock.h"
#include "Engine/Core/OrderedMap.h"
#include "Foundation/StatefulObject.h"

namespace Kelbo {

namespace VoxelLevelEditor {
class PieceSet;
}

// The players' blocks that the current game can use.
class CustomPieceLibrary : public StatefulObject {
 public:
  using PieceSets = Engine::OrderedMap<std::string, std::shared_ptr<VoxelLevelEditor::PieceSet>>;
  using CustomBlocks = Engine::OrderedMap<std::string, std::shared_ptr<CustomBlock>>;

  // By GUID. Piece sets stay when other blocks are loaded.
  const PieceSets& GetPieceSets() const { return _pieceSets; }
  const CustomBlocks& GetCustomBlocks() const { return _customBlocks; }
  std::shared_ptr<CustomBlock> GetCustomBlock(std::string_view guid) const { return _customBlocks.At(guid); }

  // Replaces all blocks. A texture's name is its block's GUID.
  void LoadLocalBlocks(std::span<const std::shared_ptr<Engine::Texture>> textures);
  // Makes the block usable in levels.
  void AddOrUpdatePieceSet(const CustomBlock& block);

 private:
  CustomBlocks _customBlocks;
  PieceSets _pieceSets;
};

}  // namespace Kelbo
