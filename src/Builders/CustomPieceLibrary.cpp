#include "Builders/CustomPieceLibrary.h"

#include "Builders/Voxel/DefaultPieceSets.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/Material.h"
#include "Engine/Rendering/Texture.h"

namespace Kelbo {

void CustomPieceLibrary::LoadLocalBlocks(std::span<const std::shared_ptr<Engine::Texture>> textures) {
  _customBlocks.Clear();
  for (const auto& texture : textures) {
    auto block = std::make_shared<CustomBlock>(texture->name);
    block->blockTexture = texture;
    AddOrUpdatePieceSet(*block);
    _customBlocks.Set(texture->name, std::move(block));
  }
}

void CustomPieceLibrary::AddOrUpdatePieceSet(const CustomBlock& block) {
  const auto& source =
      *Engine::App::Current().assets.Get<VoxelLevelEditor::PieceSetCollection>()->customPieceSet;
  auto material = std::make_shared<Engine::Material>();
  material->name = block.guid;
  material->mainTexture = block.blockTexture;
  if (block.blockTexture) block.blockTexture->filter = Engine::TextureFilter::Point;

  auto set = std::make_shared<VoxelLevelEditor::PieceSet>();
  set->name = block.title;
  set->guid = block.guid;
  set->author = block.author;
  set->icon = block.sprite;
  set->isCustom = true;
  set->pieces = source.pieces;
  set->materials = {std::move(material)};
  set->audioClip = source.audioClip;
  set->isSolid = source.isSolid;
  _pieceSets.Set(block.guid, std::move(set));
}

}  // namespace Kelbo
