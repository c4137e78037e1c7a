#pragma once

#include <map>
#include <memory>
#include <string>
#include <utility>

#include "Database/GameDataLoader.h"
#include "Storage/GameData.h"

namespace Services {
class DocumentTransaction;
}

namespace Kelbo {

// The edited game as it was at one moment. It never changes, so the services may read it on their
// own thread.
struct GameCopy {
  // The part of the game and its GUID.
  using Key = std::pair<std::string, std::string>;

  GameCopy(GameData ofGame, GameDataStore ofContent);

  GameData game;
  GameDataStore content;
  // By these two copies are compared: what the game says of itself, and what it holds. Levels lack
  // their cells, which are many.
  Engine::Value words;
  std::map<Key, Engine::Value> documents;

  bool HasSameContent(const GameCopy& other) const;
  bool IsSame(const GameCopy& other) const { return words == other.words && HasSameContent(other); }
  GameDataStore FindChanges(const GameCopy& before) const;
  Engine::Value FindNewWords(const GameCopy& before) const;
  // Writes all of it as this draft.
  void WriteAs(const GameData& draft, Services::DocumentTransaction& store) const;
};

}  // namespace Kelbo
