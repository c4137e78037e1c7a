#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "Builders/CustomBlock.h"
#include "Content/CustomTextures.h"
#include "Engine/Core/Event.h"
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
  // The name of what is shown in place of a texture that did not come.
  static constexpr const char* standIn = "stand-in";
  using CustomBlocks = Engine::OrderedMap<std::string, std::shared_ptr<CustomBlock>>;

  // Known ones have other pictures, and other piece sets, than before.
  Engine::Event<> onPaintedAnew;

  // By GUID. Piece sets stay when other blocks are loaded.
  const PieceSets& GetPieceSets() const { return _pieceSets; }
  const CustomBlocks& GetCustomBlocks() const { return _customBlocks; }
  std::shared_ptr<CustomBlock> GetCustomBlock(std::string_view guid) const { return _customBlocks.At(guid); }

  // Replaces all blocks. The task ends when their textures have come; a block whose
  // texture cannot be had looks plain.
  Engine::Task<> LoadBlocks(std::vector<CustomBlockData> blocks);
  // The same at once. A texture's name is its block's GUID.
  void LoadLocalBlocks(std::span<const std::shared_ptr<Engine::Texture>> textures);
  // Those of other games, to choose from. Known ones stay as they are, but for those that were painted anew
  // or whose texture did not come before.
  Engine::Task<> LoadMoreBlocks(std::vector<CustomBlockData> blocks);
  // After it was painted.
  void AddOrUpdateLocalBlock(const CustomBlockData& data, std::shared_ptr<Engine::Texture> texture);

  // What shows the block in a level, as it looks now.
  static std::shared_ptr<VoxelLevelEditor::PieceSet> MakePieceSet(const CustomBlock& block);

 private:
  void Add(const CustomBlockData& data, std::shared_ptr<Engine::Texture> texture);
  void Add(const std::shared_ptr<CustomBlock>& block);

  CustomBlocks _customBlocks;
  PieceSets _pieceSets;
  CustomTextureDownloads _textureDownloads{CustomTextureType::Block};
};

}  // namespace Kelbo
