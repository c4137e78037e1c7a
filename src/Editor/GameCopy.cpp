#include "Editor/GameCopy.h"

#include <algorithm>

#include "Database/TrafficStats.h"
#include "Engine/Core/Log.h"
#include "Storage/CloudCollections.h"

namespace Kelbo {

using namespace CloudCollections;
using Engine::Value;

namespace {

Engine::Vector3Int PositionOf(const VoxelData& cell) { return cell.position; }
Engine::Vector3Int PositionOf(const TileData& cell) { return {cell.position.x, cell.position.y, 0}; }

// The documents of 50,000 cells would take longer than a frame, the cells do not.
Value WithoutCells(LevelData& level) {
  const auto withoutCells = [&](auto* cells) {
    auto kept = std::exchange(*cells, {});
    Value document = level.ToDocument();
    *cells = std::move(kept);
    return document;
  };
  return std::visit(withoutCells, level.GetCells());
}

bool AreSameCells(LevelData& a, LevelData& b) {
  const auto areSame = [](auto* cells, auto* others) {
    if constexpr (std::is_same_v<decltype(cells), decltype(others)>)
      return std::ranges::equal(*cells, *others, [](const auto& cell, const auto& same) {
        return PositionOf(cell) == PositionOf(same) && cell.type == same.type && cell.unread == same.unread;
      });
    else
      return false;
  };
  return std::visit(areSame, a.GetCells(), b.GetCells());
}

}  // namespace

GameCopy::GameCopy(GameData ofGame, GameDataStore ofContent)
    : game(std::move(ofGame)), content(std::move(ofContent)) {
  game.publishedAt = {};  // changes with each save
  words = Engine::ToValue(game);
  // That is decided outside the editor.
  for (const char* standing : {"isPublished", "isShared"}) words.AsMap().Erase(standing);
  const auto add = [this](Name part, const auto& records) {
    for (const auto& record : records) documents[{std::string(part), record.guid}] = Engine::ToValue(record);
  };
  add(RoomCollection, content.worlds);
  add(EntityCollection, content.entities);
  add(RulesCollection, content.rules);
  add(ParameterTypeCollection, content.paramTypes);
  add(ModelsCollection, content.models);
  for (const auto& level : content.levels)
    documents[{std::string(LevelCollection), level->guid}] = WithoutCells(*level);
  for (const UnreadRecord& record : content.unread) documents[{record.part, record.guid}] = record.document;
  // One that could not be read stays until there is another.
  const ViewData view = content.view.value_or(ViewData());
  const Key place{ViewCollection, ViewGuid};
  if (!view.instances.empty() || !documents.contains(place)) documents[place] = Engine::ToValue(view);
}

bool GameCopy::HasSameContent(const GameCopy& other) const {
  return documents == other.documents &&
         std::ranges::equal(content.levels, other.content.levels,
                            [](const auto& one, const auto& same) { return AreSameCells(*one, *same); });
}

// What could not be read stays in any case: it says what must not be overwritten.
GameDataStore GameCopy::FindChanges(const GameCopy& before) const {
  GameDataStore changes = content;
  const auto isSame = [&](Name part, const std::string& guid) {
    const Key key(part, guid);
    const auto old = before.documents.find(key);
    return old != before.documents.end() && old->second == documents.at(key);
  };
  const auto keepChanged = [&](Name part, auto& records) {
    std::erase_if(records, [&](const auto& record) { return isSame(part, record.guid); });
  };
  keepChanged(RoomCollection, changes.worlds);
  keepChanged(EntityCollection, changes.entities);
  keepChanged(RulesCollection, changes.rules);
  keepChanged(ParameterTypeCollection, changes.paramTypes);
  keepChanged(ModelsCollection, changes.models);
  if (isSame(ViewCollection, std::string(ViewGuid))) changes.view.reset();
  std::erase_if(changes.levels, [&](const auto& level) {
    return std::ranges::any_of(before.content.levels, [&](const auto& old) {
      return isSame(LevelCollection, level->guid) && old->guid == level->guid && AreSameCells(*old, *level);
    });
  });
  return changes;
}

Value GameCopy::FindNewWords(const GameCopy& before) const {
  Value::Map changes;
  for (const auto& [field, value] : words.AsMap()) {
    const Value* old = before.words.Find(field);
    if (!old || *old != value) changes.Set(field, value);
  }
  return changes;
}

void GameCopy::WriteAs(const GameData& draft, Services::DocumentTransaction& store) const {
  const Services::StorePath path{DraftCollection, draft.guid};
  store.Set(path, ToDocument(draft));
  std::map<Key, Value> all = documents;
  for (const auto& level : content.levels)
    all[{std::string(LevelCollection), level->guid}] = level->ToDocument();
  // A stored game may hold any GUID. One odd record must not keep the others from being saved.
  for (auto& [key, document] : all) try {
      store.Set(path / key.first / key.second, std::move(document));
    } catch (const Engine::ArgumentError& error) {
      Engine::Log::Error("A record of '" + path.Text() + "' is not saved: " + error.what());
    }
}

}  // namespace Kelbo
