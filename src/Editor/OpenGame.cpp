#include "Editor/OpenGame.h"

#include <algorithm>
#include <map>

#include "Database/CurrentGame.h"
#include "Database/CurrentUser.h"
#include "Database/GameDataDbCommon.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/SaveManager.h"
#include "Services/ServiceError.h"
#include "Storage/CloudCollections.h"

namespace Kelbo {

using Engine::Task;

namespace {

const std::string Drafts(CloudCollections::DraftCollection);

Engine::Vector3Int PositionOf(const VoxelData& cell) { return cell.position; }
Engine::Vector3Int PositionOf(const TileData& cell) { return {cell.position.x, cell.position.y, 0}; }

// The documents of 50,000 cells would take longer than a frame, the cells do not.
Engine::Value WithoutCells(LevelData& level) {
  const auto withoutCells = [&](auto* cells) {
    auto kept = std::exchange(*cells, {});
    Engine::Value document = level.ToDocument();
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

// Whether the store's draft was saved at one of these times. Where it is gone, only a whole
// game can take its place: a part needs the rest.
SaveManager::Condition IsStillOwn(const std::string& guid, std::vector<Engine::DateTime> times,
                                  bool isWhole) {
  return [path = Services::StorePath{Drafts, guid}, times = std::move(times),
          isWhole](Services::DocumentTransaction& store) {
    const Services::DocumentSnapshot draft = store.Get(path);
    if (!draft.Exists()) return isWhole;
    const Engine::Value* time = draft.Find(GameData::publishedAtFieldName);
    return time && time->GetKind() == Engine::Value::Kind::Time &&
           std::ranges::find(times, time->AsTime()) != times.end();
  };
}

// Whose the draft is, who may change it and whether it is out: another window or device may have
// decided that anew since it was opened.
void TakeStanding(GameData& game, Services::DocumentTransaction& store) {
  const Services::DocumentSnapshot draft = store.Get({Drafts, game.guid});
  if (!draft.Exists()) return;
  const GameData stored = GameData::ReadSound(draft.Data(), game.guid);
  game.userId = stored.userId;
  game.isShared = stored.isShared;
  game.isPublished = stored.isPublished;
}

// ---- When it cannot be saved

std::string Explain(const std::exception_ptr& failure) {
  using Kind = Services::ServiceError::Kind;
  if (!failure) return "";
  try {
    std::rethrow_exception(failure);
  } catch (const Services::ServiceError& error) {
    if (error.kind == Kind::Unavailable) return "Is there a connection?";
    if (error.kind == Kind::TooLarge) return "A world is too large. Take some of it away.";
    if (error.kind == Kind::Denied) return "You may not change this game.";
  } catch (...) {
  }
  return "Is there room on this device?";
}

}  // namespace

// ---- What has changed

OpenGame::Copy::Copy(GameData ofGame, GameDataStore ofContent)
    : game(std::move(ofGame)), content(std::move(ofContent)) {
  game.publishedAt = {};  // changes with each save
  const auto add = [this](std::string_view part, const auto& records) {
    for (const auto& record : records) documents[{std::string(part), record.guid}] = Engine::ToValue(record);
  };
  add(CloudCollections::RoomCollection, content.worlds);
  add(CloudCollections::EntityCollection, content.entities);
  add(CloudCollections::RulesCollection, content.rules);
  add(CloudCollections::ParameterTypeCollection, content.paramTypes);
  add(CloudCollections::ModelsCollection, content.models);
  add(CloudCollections::DraftCollection, std::vector{game});
  documents[{std::string(CloudCollections::ViewCollection), ""}] =
      Engine::ToValue(content.view.value_or(ViewData()));
  for (const auto& level : content.levels)
    documents[{std::string(CloudCollections::LevelCollection), level->guid}] = WithoutCells(*level);
  for (const UnreadRecord& record : content.unread) documents[{record.part, record.guid}] = record.document;
}

bool OpenGame::AreSame(const Copy& a, const Copy& b) {
  return a.documents == b.documents &&
         std::ranges::equal(a.content.levels, b.content.levels,
                            [](const auto& one, const auto& other) { return AreSameCells(*one, *other); });
}

// What could not be read stays in any case: it says what must not be overwritten.
GameDataStore OpenGame::FindChanges(const Copy& now, const Copy& before) {
  GameDataStore changes = now.content;
  const auto isSame = [&](std::string_view part, const std::string& guid) {
    const Key key(part, guid);
    const auto old = before.documents.find(key);
    return old != before.documents.end() && old->second == now.documents.at(key);
  };
  const auto keepChanged = [&](std::string_view part, auto& records) {
    std::erase_if(records, [&](const auto& record) { return isSame(part, record.guid); });
  };
  keepChanged(CloudCollections::RoomCollection, changes.worlds);
  keepChanged(CloudCollections::EntityCollection, changes.entities);
  keepChanged(CloudCollections::RulesCollection, changes.rules);
  keepChanged(CloudCollections::ParameterTypeCollection, changes.paramTypes);
  keepChanged(CloudCollections::ModelsCollection, changes.models);
  if (isSame(CloudCollections::ViewCollection, "")) changes.view.reset();
  std::erase_if(changes.levels, [&](const auto& level) {
    return std::ranges::any_of(before.content.levels, [&](const auto& old) {
      return isSame(CloudCollections::LevelCollection, level->guid) && old->guid == level->guid &&
             AreSameCells(*old, *level);
    });
  });
  return changes;
}

std::vector<RemovedRecord> OpenGame::FindRemoved(const Copy& now) {
  for (const auto& [key, document] : now.documents) _known.insert(key);
  std::vector<RemovedRecord> removed;
  for (const auto& [part, guid] : _known)
    if (!now.documents.contains({part, guid})) removed.push_back({part, guid});
  return removed;
}

// ---- Opening

void OpenGame::SetStored(GameData game, const GameDataStore& content) {
  _ownTimes = {game.publishedAt};
  _stored = std::make_shared<const Copy>(std::move(game), content);
}

void OpenGame::Open(RoomManager& rooms) {
  _rooms = &rooms;
  _game = _currentGame->GetGameData();
  // Of a load that failed, or of the game from which this one was copied.
  if (_stored && _stored->game.guid != _game->guid) {
    _stored = nullptr;
    _ownTimes.clear();
  }
  _maker = _player->user.guid;
  _last = TakeCopy();
  FindRemoved(*_last);
}

void OpenGame::Close() {
  _rooms = nullptr;
  _last = _stored = _lent = nullptr;
  _known.clear();
  _ownTimes.clear();
  _problem.clear();
  _hasNewer = _wasSaved = false;
}

OpenGame::CopyPointer OpenGame::TakeCopy() const {
  // A guest who signs in meanwhile, with another window, takes the game along.
  if (_game->userId == _maker) _game->userId = _player->user.guid;
  _game->sprites = SaveManager::CollectSprites(_library->entities, *_rooms);
  return std::make_shared<const Copy>(*_game, SaveManager::CopyContent(*_library, *_rooms));
}

// ---- Saving

Task<> OpenGame::Save() {
  if (!IsOpen()) return Engine::FinishedTask();
  const CopyPointer now = _lent ? _lent : TakeCopy();
  const bool isKnown = _last && AreSame(*now, *_last);
  if (isKnown && IsSaving()) return _saving;
  if (isKnown && _stored) return Engine::FinishedTask();
  _last = now;
  _saving = Write(now, std::exchange(_stored, nullptr));
  return _saving;
}

Task<> OpenGame::Write(CopyPointer now, CopyPointer stored) {
  const auto game = std::make_shared<GameData>(now->game);
  game->publishedAt = _game->publishedAt = Engine::DateTime::UtcNow();
  _ownTimes.push_back(game->publishedAt);
  GameDataStore changes = stored ? FindChanges(*now, *stored) : now->content;
  changes.removed = FindRemoved(*now);
  WriteOnlyTransaction batch;
  batch.SetLater({Drafts, game->guid}, [game] { return ToDocument(*game); });
  GameDataDbCommon::SaveContent(batch, game->guid, changes, Drafts);

  const auto isStillOwn = IsStillOwn(game->guid, _ownTimes, !stored);
  const Task<bool> writing = batch.CommitIfAsync([game, isStillOwn](Services::DocumentTransaction& store) {
    TakeStanding(*game, store);
    return isStillOwn(store);
  });
  const Engine::TaskEnd end{writing.State()};
  co_await end;
  // Another save may have begun since, or another game be open; that one will tell.
  const bool isLast = now == _last;
  if (isLast) _problem = Explain(writing.State()->Failure());
  const bool isWritten = co_await writing;
  if (isWritten && isLast) {
    _stored = now;
    _wasSaved = true;
  }
  if (isWritten) co_return;
  if (isLast) {
    _hasNewer = true;
    onNewerFound();
  }
  throw NewerDraftError();
}

void OpenGame::Lend() {
  Save().Detach();
  _lent = _last;
}

Task<> OpenGame::OverwriteNewer() {
  const CopyPointer last = _last;
  const auto gameRead = GameDataLoader::RetrieveGameData(_game->guid, Drafts);
  const auto contentRead =
      GameDataLoader::RetrieveData(_game->guid, Drafts, StateOf<GameDataCache>()->levelTypeCollection);
  const Task<> both = Engine::WhenAll(gameRead, contentRead);
  co_await both;
  if (last != _last || !IsOpen()) co_return;  // the player has left
  if (const std::optional<GameData> game = gameRead.Result()) {
    SetStored(*game, *contentRead.Result());
    FindRemoved(*_stored);
  }
  _last = nullptr;
  _hasNewer = false;
  const Task<> saving = Save();
  co_await saving;
}

// It counts as a save: another one meanwhile would take the shared draft for somebody else's.
Task<> OpenGame::Publish() {
  _saving = SaveAndPublish();
  return _saving;
}

Task<> OpenGame::SaveAndPublish() {
  const Task<> saving = Save();
  co_await saving;
  // Where nothing had changed, the save has not looked at the store.
  const Task<bool> publishing =
      SaveManager::PublishGame(_game, *_library, *_rooms, IsStillOwn(_game->guid, _ownTimes, true));
  const bool isWritten = co_await publishing;
  if (!isWritten) {
    _hasNewer = true;
    onNewerFound();
    throw NewerDraftError();
  }
  _ownTimes.push_back(_game->publishedAt);
}

}  // namespace Kelbo
