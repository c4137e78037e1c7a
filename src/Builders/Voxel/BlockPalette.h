#pragma once

#include <memory>
#include <vector>

namespace Kelbo::VoxelLevelEditor {

class PieceSet;

// The blocks of the current game; a cell's type is a place in this list.
class BlockPalette {
 public:
  // Looks all up again. A game without blocks gets the default ones. Without a
  // loaded game nothing happens.
  void Update();

  const std::vector<std::shared_ptr<PieceSet>>& PieceSets() const { return _pieceSets; }

 private:
  std::vector<std::shared_ptr<PieceSet>> _pieceSets;
};

}  // namespace Kelbo::VoxelLevelEditor
