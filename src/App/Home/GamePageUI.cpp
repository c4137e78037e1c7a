#include "App/Home/GamePageUI.h"

#include "Database/GameDataDbCommon.h"
#include "Engine/Interface/Label.h"
#include "Widgets/Thumbnail.h"

namespace Kelbo {

using Engine::Task;

Task<> GamePageUI::Load() {
  const auto search = Find();
  const std::optional<GameData> game = co_await search;
  if (game) SetData(*game);
}

void GamePageUI::SetData(const GameData& game) {
  _gameData = game;
  thumbnail->SetData(ThumbnailType::Game, game);
  description->SetText(game.description.empty() ? game.title : game.description);
}

void GamePageUI::OnTapped() const {
  if (_gameData) onGameSelected(*_gameData, collection);
}

Task<std::optional<GameData>> LatestGamePageUI::Find() const {
  const auto search = GameDataDbCommon::GetMostRecentGames(1, collection);
  const std::vector<GameData> games = co_await search;
  if (games.empty()) co_return std::nullopt;
  co_return games.front();
}

Task<std::optional<GameData>> SingleGamePageUI::Find() const {
  return GameDataDbCommon::GetGameDataByGuid(gameGuid, collection);
}

}  // namespace Kelbo
