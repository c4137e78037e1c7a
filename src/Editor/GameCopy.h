#pragma once

#include <map>
#include <memory>
#include <set>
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
  using Keys = std::set<Key>;
  using Documents = std::map<Key, Engine::Value>;

  GameCopy(GameData ofGame, GameDataStore ofContent);
  // Without anything.
  static std::shared_ptr<const GameCopy> Nothing();
  // As a draft is stored now.
  static GameCopy Read(GameData draft, const ILevelDocumentConverterProvider& levelTypes,
                       Services::DocumentTransaction& store);

  GameData game;
  GameDataStore content;
  // By these two copies are compared: what the game says of itself, and what it holds. Levels lack
  // their cells, which are many.
  Engine::Value words;
  Documents documents;

  // Null where it has none.
  const Engine::Value* Find(const Key& key) const;
  std::shared_ptr<LevelData> FindLevel(const Key& key) const;
  // Whether this record is the same in both, or in neither.
  bool HasSame(const Key& key, const GameCopy& other) const;
  bool HasSameContent(const GameCopy& other) const;
  bool IsSame(const GameCopy& other) const { return words == other.words && HasSameContent(other); }
  // Those that are others in the two, or missing in one.
  Keys FindDifferences(const GameCopy& other) const;
  // What it says of itself, as far as that differs.
  Engine::Value FindNewWords(const GameCopy& before) const;

  // Makes this of a draft that the store knows as the other copy.
  void Write(const std::string& draft, const GameCopy& known, Services::DocumentTransaction& store) const;
  // Writes all of it as this draft.
  void WriteAs(const GameData& draft, Services::DocumentTransaction& store) const;
};

// The records of these documents. Those of which none can be made are kept as they are; so are
// levels, which come as records.
GameDataStore ReadContent(const GameCopy::Documents& documents, const GameCopy::Keys& unread,
                          std::vector<std::shared_ptr<LevelData>> levels);

}  // namespace Kelbo
