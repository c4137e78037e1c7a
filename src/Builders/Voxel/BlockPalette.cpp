/*
 * Turns the guids in a game's block list into piece sets, in the same order, so that a cell's type
 * can serve as an index. Built-in and custom sets go into one lookup first.
 */
#include "Builders/Voxel/BlockPalette.h"

#include "Builders/CustomPieceLibrary.h"
#include "Builders/Voxel/DefaultPieceSets.h"
#include "Database/CurrentGame.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Storage/GameData.h"

namespace Kelbo::VoxelLevelEditor {

void BlockPalette::Update() {
  Engine::AssetStore& assets = Engine::App::Current().assets;
  const auto game = assets.Get<CurrentGame>()->GetGameData();
  if (!game) return;
  const auto collection = assets.Get<PieceSetCollection>();
  // The defaults are written into the game's own list, so the next update finds them there.
  if (game->blocks.empty())
    for (const auto& set : collection->defaultPieceSets) game->blocks.push_back(set->guid);

  CustomPieceLibrary::PieceSets known;
  for (const auto& set : collection->pieceSets) known.Set(set->guid, set);
  for (const auto& [guid, set] : assets.Get<CustomPieceLibrary>()->GetPieceSets()) known.Set(guid, set);

  // Cleared only after the check for a game, so without one the former list stays.
  _pieceSets.clear();
  for (const std::string& guid : game->blocks) {
    if (const auto* set = known.Find(guid)) {
      _pieceSets.push_back(*set);
      continue;
    }
    Engine::Log::Warning("Missing piece set for guid: " + guid);
    // It keeps its place, or all later blocks would turn into others.
    auto missing = std::make_shared<PieceSet>();
    missing->guid = guid;
    missing->isSolid = false;
    _pieceSets.push_back(std::move(missing));
  }
}

}  // namespace Kelbo::VoxelLevelEditor
