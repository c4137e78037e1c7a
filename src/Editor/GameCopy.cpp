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
  for (const UnreadRecord& record : content.unread)
    documents.try_emplace({record.part, record.guid}, record.document);
  // One that could not be read stays until there is another.
  const ViewData view = content.view.value_or(ViewData());
  const Key place{ViewCollection, ViewGuid};
  if (!view.instances.empty() || !documents.contains(place)) documents[place] = Engine::ToValue(view);
}

std::shared_ptr<const GameCopy> GameCopy::Nothing() {
  const auto nothing = std::make_shared<GameCopy>(GameData(), GameDataStore());
  nothing->documents.clear();
  return nothing;
}

GameCopy GameCopy::Read(GameData draft, const ILevelDocumentConverterProvider& levelTypes,
                        Services::DocumentTransaction& store) {
  Documents documents;
  Keys unread;
  std::vector<std::shared_ptr<LevelData>> levels;
  for (const Name part : {RoomCollection, LevelCollection, EntityCollection, RulesCollection,
                          ParameterTypeCollection, ModelsCollection, ViewCollection})
    for (const auto& stored : store.Get(Services::Query({DraftCollection, draft.guid, part}))) {
      const Key key(part, stored.Id());
      std::shared_ptr<LevelData> level;
      if (part == LevelCollection) level = ConvertLevel(stored.Data(), levelTypes);
      if (level) {
        levels.push_back(std::move(level));
        continue;
      }
      Value& document = documents[key] = stored.Data();
      if (part == LevelCollection) unread.insert(key);
      if (part != ViewCollection && document.GetKind() == Value::Kind::Map) document["guid"] = stored.Id();
    }
  return {std::move(draft), ReadContent(documents, unread, std::move(levels))};
}

const Value* GameCopy::Find(const Key& key) const {
  const auto found = documents.find(key);
  return found == documents.end() ? nullptr : &found->second;
}

std::shared_ptr<LevelData> GameCopy::FindLevel(const Key& key) const {
  if (key.first != LevelCollection) return nullptr;
  const auto found =
      std::ranges::find(content.levels, key.second, [](const auto& level) { return level->guid; });
  return found == content.levels.end() ? nullptr : *found;
}

bool GameCopy::HasSame(const Key& key, const GameCopy& other) const {
  const Value *own = Find(key), *others = other.Find(key);
  if (!own || !others) return own == others;
  if (own != others && *own != *others) return false;
  const auto level = FindLevel(key), same = other.FindLevel(key);
  return level == same || (level && same && AreSameCells(*level, *same));
}

GameCopy::Keys GameCopy::FindDifferences(const GameCopy& other) const {
  Keys differences;
  for (const GameCopy* each : {this, &other})
    for (const auto& [key, document] : each->documents)
      if (!HasSame(key, other)) differences.insert(key);
  return differences;
}

Value GameCopy::FindNewWords(const GameCopy& before) const {
  Value::Map changes;
  for (const auto& [field, value] : words.AsMap()) {
    const Value* old = before.words.Find(field);
    if (!old || *old != value) changes.Set(field, value);
  }
  return changes;
}

bool GameCopy::HasSameContent(const GameCopy& other) const {
  const auto isSame = [&](const auto& document) { return HasSame(document.first, other); };
  return documents.size() == other.documents.size() && std::ranges::all_of(documents, isSame);
}

// A stored game may hold any GUID. One odd record must not keep the others from being saved.
void GameCopy::Write(const std::string& draft, const GameCopy& known,
                     Services::DocumentTransaction& store) const {
  const Services::StorePath path{DraftCollection, draft};
  for (const Key& key : FindDifferences(known)) try {
      const Value* document = Find(key);
      const auto level = FindLevel(key);
      if (!document)
        store.Delete(path / key.first / key.second);
      else
        store.Set(path / key.first / key.second, level ? level->ToDocument() : *document);
    } catch (const Engine::ArgumentError& error) {
      Engine::Log::Error("A record of '" + path.Text() + "' is not saved: " + error.what());
    }
}

void GameCopy::WriteAs(const GameData& draft, Services::DocumentTransaction& store) const {
  store.Set({DraftCollection, draft.guid}, ToDocument(draft));
  Write(draft.guid, *Nothing(), store);
}

// ---- Back to records

GameDataStore ReadContent(const GameCopy::Documents& documents, const GameCopy::Keys& unread,
                          std::vector<std::shared_ptr<LevelData>> levels) {
  GameDataStore content;
  content.levels = std::move(levels);
  const auto read = [&](Name part, auto& records) {
    for (auto at = documents.lower_bound({std::string(part), ""});
         at != documents.end() && at->first.first == part; ++at)
      try {
        Engine::FromValue(records.emplace_back(), at->second);
      } catch (const Engine::Error&) {
        records.pop_back();
        content.unread.push_back({at->first.first, at->first.second, at->second});
      }
  };
  read(RoomCollection, content.worlds);
  read(EntityCollection, content.entities);
  read(RulesCollection, content.rules);
  read(ParameterTypeCollection, content.paramTypes);
  read(ModelsCollection, content.models);
  std::vector<ViewData> views;
  read(ViewCollection, views);
  if (!views.empty()) content.view = std::move(views.front());
  for (const GameCopy::Key& key : unread)
    if (key.first == LevelCollection && documents.contains(key))
      content.unread.push_back({key.first, key.second, documents.at(key)});
  return content;
}

}  // namespace Kelbo
