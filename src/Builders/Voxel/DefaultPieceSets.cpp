/*
 * Fills the asset store with the built-in blocks and the template for players' own. A table pairs
 * each block with a pattern, a shared shape and a sound; each row becomes a declared set with one
 * painted material. The empty set is declared before them and the custom one after the default
 * palette is copied, so the order of these steps decides what the palette holds and at which
 * index.
 */
#include "Builders/Voxel/DefaultPieceSets.h"

#include "Builders/Voxel/BlockPatterns.h"
#include "Builders/Voxel/Pieces.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Rendering/Material.h"
#include "Engine/Rendering/Texture.h"
#include "Tables/AudioLibrary.h"

namespace Kelbo::VoxelLevelEditor {
namespace {

struct Block {
  const char* name;
  const char* guid;  // games store it
  BlockPattern pattern;
  std::shared_ptr<const Pieces> pieces;
  bool isSolid = true;
  const char* sound = "Pop";
};

// Paints a new texture at each call. Shader and blending depend on which pattern function the
// block holds, not on its name, so another block with the Lava pattern would be unlit too.
std::shared_ptr<Engine::Material> MakeMaterial(const Block& block) {
  auto material = std::make_shared<Engine::Material>();
  material->name = block.name;
  material->mainTexture = PaintBlocks(block.pattern);
  if (block.pattern == BlockPatterns::Lava) material->shader = Engine::Shader::Unlit;
  if (block.pattern == BlockPatterns::Water) material->blend = Engine::BlendMode::Alpha;
  return material;
}

}  // namespace

void RegisterPieceSets(Engine::AssetStore& assets) {
  // One object for each shape, shared by all blocks that have it.
  const auto plain = std::make_shared<Pieces>(PieceShape{}),
             round = std::make_shared<Pieces>(PieceShape{.bevel = 0.16f}),
             liquid = std::make_shared<Pieces>(PieceShape{.bevel = 0, .drop = 0.18f});
  namespace Look = BlockPatterns;
  // The order is that of the palette: the empty set takes index 0, so Grass gets 1 and Soil 2. A
  // row put in between moves all that follow.
  const Block blocks[] = {
      {"Grass", "996e2c4f-e2f8-4390-ab54-e300fa9a8487", Look::Grass, plain},
      {"Soil", "bba720e8-f902-4cdc-a996-ac055f3dbedf", Look::Soil, plain},
      {"Stone", "10adad9f-50b7-48c0-bb14-32e3f14df272", Look::Rock, plain},
      {"Sand", "bd89d4f3-9754-4a6a-b0a9-725473aa6509", Look::Sand, plain},
      {"Path", "17488234-c6ea-445e-a1cc-3e4a5b7fa5e1", Look::Path, plain},
      {"Wood", "c5049c32-c964-4c57-a78a-99e636207a27", Look::Planks, plain},
      {"Log", "1a879eae-1591-4cc4-88fc-545adcae3981", Look::Log, plain},
      {"Leaves", "4dc78ba4-a185-4f42-b6c4-facdb7a84945", Look::Leaves, round},
      {"Water", "2b9b5d67-8dd3-4868-afd3-8f25e162ba71", Look::Water, liquid, false, "Splash"},
      {"Brick", "e7c5a583-2c62-4ba5-8081-f9af7b8d4509", Look::Brick, plain},
      {"Tiles", "7aadb4e1-c15b-469f-b065-cc54079643d5", Look::Tiles, plain},
      {"Snow", "7ed26652-a7dc-4b99-a70b-6d89479cc351", Look::Snow, round},
      {"Ice", "418c8ced-340d-407a-bc6f-f2d6daa3118f", Look::Ice, plain},
      {"Dark Rock", "d570c2f6-3195-47c8-ae8d-8bd12044b17d", Look::DarkRock, plain},
      {"Lava", "c9eb3c13-66f8-4b05-947c-0824785f1399", Look::Lava, liquid, false, "Fire"},
      {"Candy", "bb7588e9-9125-4645-ac71-611bfc56af0c", Look::Candy, round},
      {"Cloud", "0baeb365-911d-451a-b987-8e482cfa0ae7", Look::Cloud, round},
      {"Metal", "8ff41f18-0e9d-4d1b-804d-48adbcaf2329", Look::Metal, plain},
      {"Gold", "3eb8da84-3422-45a3-8cf3-0a0af6619599", Look::Gold, plain},
  };

  const auto sounds = assets.Get<AudioLibrary>();
  auto collection = assets.Get<PieceSetCollection>();
  // Adds to the end of the collection, so the order of calls is the order of the sets.
  const auto declare = [&](const char* name, const char* guid) {
    auto set = assets.Declare<PieceSet>(name);
    set->name = name;
    set->guid = guid;
    set->isDefault = true;
    collection->pieceSets.push_back(set);
    return set;
  };
  // Has to be declared first, because cell type 0 means an empty cell. It gets no pieces, so
  // nothing is drawn for it.
  const auto empty = declare("Empty", "7751b5d1-a73e-4409-abef-24cb1bb01109");
  empty->isSolid = false;
  assets.Get<ErasingPieces>()->pieces.push_back(empty);
  for (const Block& block : blocks) {
    auto set = declare(block.name, block.guid);
    set->pieces = block.pieces;
    set->materials = {MakeMaterial(block)};
    set->isSolid = block.isSolid;
    set->hasPattern = true;
    set->audioClip = sounds->GetAudio(AudioLibrary::AssetType::Sound, block.sound);
  }
  // Copies the list but shares the sets: a change to a set shows in both lists, while one added
  // later to `pieceSets` stays out of the default palette.
  collection->defaultPieceSets = collection->pieceSets;
  // Does not go through `declare`, so it is in neither list and is not marked as a default.
  collection->customPieceSet = assets.Declare<PieceSet>("Custom", [&](PieceSet& set) {
    set.pieces = std::make_shared<Pieces>(PieceShape{.isPainted = true});
    set.audioClip = sounds->GetAudio(AudioLibrary::AssetType::Sound, "Pop");
  });
}

}  // namespace Kelbo::VoxelLevelEditor
