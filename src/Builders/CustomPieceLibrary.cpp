#include "Builders/CustomPieceLibrary.h"

#include "Builders/Voxel/DefaultPieceSets.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/Material.h"
#include "Engine/Rendering/Texture.h"

namespace Kelbo {

using TexturePointer = std::shared_ptr<Engine::Texture>;

// Of its own for each block, as it may be painted on.
static TexturePointer MakeFallbackTexture() {
  constexpr int size = CustomBlock::generatedDimension;
  auto texture = std::make_shared<Engine::Texture>(size, size, Engine::Color32{184, 188, 200, 255});
  texture->name = CustomPieceLibrary::standIn;
  for (int y = 0; y < size; ++y)
    for (int x = 0; x < size; ++x)
      if ((x / 4 + y / 4) % 2) texture->SetPixel(x, y, {206, 210, 220, 255});
  return texture;
}

Engine::Task<> CustomPieceLibrary::LoadBlocks(std::vector<CustomBlockData> blocks) {
  std::vector<Engine::Task<TexturePointer>> downloads;
  for (const CustomBlockData& block : blocks)
    downloads.push_back(_textureDownloads.Get(block.guid, block.paintedAt));
  const Engine::Task<> all = Engine::WhenAll(downloads);
  co_await all;
  _customBlocks.Clear();
  for (size_t i = 0; i < blocks.size(); ++i) Add(blocks[i], downloads[i].Result());
}

Engine::Task<> CustomPieceLibrary::LoadMoreBlocks(std::vector<CustomBlockData> blocks) {
  std::vector<Engine::Task<TexturePointer>> downloads;
  for (const CustomBlockData& block : blocks)
    downloads.push_back(_textureDownloads.Get(block.guid, block.paintedAt));
  const Engine::Task<> all = Engine::WhenAll(downloads);
  co_await all;
  bool isAnyKnown = false;
  for (size_t i = 0; i < blocks.size(); ++i) {
    const TexturePointer texture = downloads[i].Result();
    const auto* known = _customBlocks.Find(blocks[i].guid);
    // A guest's paintings are his account's once he has signed in.
    const bool isSame = known && (*known)->blockTexture == texture && (*known)->author == blocks[i].author;
    // Nobody chooses one without a picture.
    if (!texture || isSame) continue;
    isAnyKnown = isAnyKnown || known;
    Add(blocks[i], texture);
  }
  if (isAnyKnown) onPaintedAnew();
}

void CustomPieceLibrary::LoadLocalBlocks(std::span<const TexturePointer> textures) {
  _customBlocks.Clear();
  for (const auto& texture : textures) {
    _textureDownloads.Put(texture->name, {}, texture);
    auto block = std::make_shared<CustomBlock>(texture->name);
    block->blockTexture = texture;
    Add(block);
  }
}

void CustomPieceLibrary::AddOrUpdateLocalBlock(const CustomBlockData& data, TexturePointer texture) {
  _textureDownloads.Put(data.guid, data.paintedAt, texture);
  Add(data, std::move(texture));
}

void CustomPieceLibrary::Add(const CustomBlockData& data, TexturePointer texture) {
  auto block = std::make_shared<CustomBlock>(data.guid);
  block->Initialize(data);
  block->blockTexture = std::move(texture);
  Add(block);
}

void CustomPieceLibrary::Add(const std::shared_ptr<CustomBlock>& block) {
  block->isStandIn = !block->blockTexture;
  if (block->isStandIn) block->blockTexture = MakeFallbackTexture();
  const auto set = MakePieceSet(*block);
  block->pieceSet = set;
  _pieceSets.Set(block->guid, set);
  _customBlocks.Set(block->guid, block);
}

// Made by the eraser. The last quarter of the texture belongs to no side.
static bool HasHoles(const Engine::Texture& texture) {
  for (int y = 0; y < texture.Height(); ++y)
    for (int x = 0; x < texture.Width(); ++x)
      if ((2 * x < texture.Width() || 2 * y < texture.Height()) && texture.GetPixel(x, y).a < 128)
        return true;
  return false;
}

std::shared_ptr<VoxelLevelEditor::PieceSet> CustomPieceLibrary::MakePieceSet(const CustomBlock& block) {
  const auto& source =
      *Engine::App::Current().assets.Get<VoxelLevelEditor::PieceSetCollection>()->customPieceSet;
  auto material = std::make_shared<Engine::Material>();
  material->name = block.guid;
  material->mainTexture = block.blockTexture;
  block.blockTexture->filter = Engine::TextureFilter::Point;

  auto set = std::make_shared<VoxelLevelEditor::PieceSet>();
  set->name = block.title;
  set->guid = block.guid;
  set->author = block.author;
  set->isCustom = true;
  set->hasHoles = HasHoles(*block.blockTexture);
  if (set->hasHoles) material->values.Set("_Holes", 1.0f);
  set->pieces = source.pieces;
  set->materials = {std::move(material)};
  set->audioClip = source.audioClip;
  set->isSolid = source.isSolid;
  return set;
}

}  // namespace Kelbo
