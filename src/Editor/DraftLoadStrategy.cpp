#include "Editor/DraftLoadStrategy.h"

#include "Database/CurrentGame.h"
#include "Editor/OpenGame.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Storage/CloudCollections.h"

namespace Kelbo {

void DraftLoadStrategy::OnRead(const GameData& game, const GameDataStore& content) {
  if (_currentGame->Collection() == CloudCollections::DraftCollection) _openGame->SetStored(game, content);
}

}  // namespace Kelbo
