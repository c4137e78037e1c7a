#include "Editor/OpenGame.h"

#include <algorithm>

#include "Database/CloneUtils.h"
#include "Database/CurrentGame.h"
#include "Database/CurrentUser.h"
#include "Database/GameDataDbCommon.h"
#include "Database/PlayedGame.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Guid.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/SaveManager.h"
#include "Services/ServiceError.h"
#include "Storage/CloudCollections.h"

namespace Kelbo {

using Engine::Task;
using Services::DocumentSnapshot;
using Services::DocumentTransaction;

namespace {

const std::string Drafts(CloudCollections::DraftCollection);
const std::string PublicGames(CloudCollections::PublicCollection);
using Times = std::vector<Engine::DateTime>;

double Now() { return Engine::App::Current().clock.UnscaledTime(); }

// Whether this is a draft as it was saved at one of these times.
bool WasSavedAt(const DocumentSnapshot& draft, const Times& times) {
  const Engine::Value* time = draft.Find(GameData::publishedAtFieldName);
  const bool isTime = time && time->GetKind() == Engine::Value::Kind::Time;
  return std::ranges::find(times, isTime ? time->AsTime() : Engine::DateTime()) != times.end();
}

// None where the player may not read it: who was invited is so no longer.
std::optional<DocumentSnapshot> Find(const std::string& guid, DocumentTransaction& store) {
  try {
    return store.Get({Drafts, guid});
  } catch (const Services::ServiceError& error) {
    if (error.kind != Services::ServiceError::Kind::Denied) throw;
    return std::nullopt;
  }
}

// Others may have lengthened a list, too, and what stands in a level goes by places in it: theirs stay
// as they are.
Engine::Value JoinLists(const Engine::Value& before, const Engine::Value& now, const Engine::Value& theirs) {
  const auto has = [](const Engine::Value& list, const Engine::Value& item) {
    return std::ranges::find(list.AsList(), item) != list.AsList().end();
  };
  Engine::Value::List joined;
  for (const Engine::Value& item : theirs.AsList())
    if (has(now, item) || !has(before, item)) joined.push_back(item);
  for (const Engine::Value& item : now.AsList())
    if (!has(before, item) && !has(theirs, item)) joined.push_back(item);
  return joined;
}

// Decides on the service's own thread, when nobody else can write, what a save may write. So
// nothing is lost when the window closes at that moment.
struct SaveStep {
  std::shared_ptr<const GameCopy> now;
  std::shared_ptr<const GameCopy> before;  // null: the store has never had it
  GameData game;
  GameData own;  // the draft that it becomes where two have changed it
  Times ownTimes;
  std::vector<QuestData> quests;
  bool isMaker = false;

  enum { Saved, SavedWords, Parted, ShutOut } end = Saved;

  // Whether the changes alone are to be written.
  bool Take(DocumentTransaction& store) {
    const auto draft = Find(game.guid, store);
    const bool isThere = draft && draft->Exists();
    if (isThere && WasSavedAt(*draft, ownTimes)) {
      TakeStanding(*draft);
      return true;
    }
    if (draft && !isThere && isMaker) {
      // A new one; or its maker has deleted it elsewhere, and goes on with it here.
      game.isShared = false;
      game.isPublished = store.Get({PublicGames, game.guid}).Exists();
      WriteAll(game, store);
    } else if (isThere && before && now->HasSameContent(*before) && GoesWith(*draft)) {
      end = SavedWords;
      WriteWords(*draft, store);
    } else {
      end = isThere ? Parted : ShutOut;
      WriteAll(own, store);
    }
    return false;
  }

 private:
  // Whose the draft is, who may change it and whether it is out: another window or device may have
  // decided that anew since it was opened.
  void TakeStanding(const DocumentSnapshot& draft) {
    const GameData known = GameData::ReadSound(draft.Data(), game.guid);
    game.userId = known.userId;
    game.isShared = known.isShared;
    game.isPublished = known.isPublished;
    // Its maker would no longer find it, should his program be older.
    if (!isMaker) game.version = known.version;
  }

  void WriteAll(const GameData& draft, DocumentTransaction& store) const {
    now->WriteAs(draft, store);
    for (const QuestData& quest : quests)
      store.Set({Drafts, draft.guid, CloudCollections::QuestsCollection, quest.guid}, ToDocument(quest));
  }

  // A new title, say, goes well with what others have built, but not with a new title of theirs.
  bool GoesWith(const DocumentSnapshot& draft) const {
    const Engine::Value theirs = Engine::ToValue(GameData::ReadSound(draft.Data(), game.guid));
    return std::ranges::all_of(now->FindNewWords(*before).AsMap(), [&](const auto& word) {
      const Engine::Value *old = before->words.Find(word.first), *their = theirs.Find(word.first);
      const bool isJoined = word.second.GetKind() == Engine::Value::Kind::List;
      return isJoined || (their && ((old && *their == *old) || *their == word.second));
    });
  }

  void WriteWords(const DocumentSnapshot& draft, DocumentTransaction& store) const {
    const Engine::Value theirs = Engine::ToValue(GameData::ReadSound(draft.Data(), game.guid));
    Engine::Value words = now->FindNewWords(*before);
    for (auto& [name, word] : words.AsMap())
      if (word.GetKind() == Engine::Value::Kind::List)
        word = JoinLists(*before->words.Find(name), word, *theirs.Find(name));
    // Else their next save would not see it, and take it back.
    words[GameData::publishedAtFieldName] = Engine::DateTime::UtcNow();
    store.Merge({Drafts, game.guid}, std::move(words));
  }
};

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

// ---- Opening

void OpenGame::SetStored(GameData game, const GameDataStore& content) {
  _ownTimes = {game.publishedAt};
  _stored = std::make_shared<const GameCopy>(std::move(game), content);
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
  _ownGuid = Engine::NewGuid();
  _last = TakeCopy();
  _base = _stored ? _last : nullptr;
  FindRemoved(*_last);
  Watch();
}

void OpenGame::Close() {
  _rooms = nullptr;
  _last = _stored = _base = _lent = nullptr;
  _watch = nullptr;
  _known.clear();
  _ownTimes.clear();
  _problem.clear();
  _newerSince = -1;
  _wasSaved = false;
}

double OpenGame::SecondsSinceNewer() const { return Now() - _newerSince; }

void OpenGame::Watch() {
  _newerSince = -1;
  if (_currentGame->Collection() != Drafts) return;
  _watch = GameDataDbCommon::Store().Listen({Drafts, _game->guid}, [this](const DocumentSnapshot& draft) {
    if (draft.Exists() && !WasSavedAt(draft, _ownTimes)) _newerSince = Now();
  });
}

OpenGame::CopyPointer OpenGame::TakeCopy() const {
  // A guest who signs in meanwhile, with another window, takes the game along.
  if (_game->userId == _maker) _game->userId = _player->user.guid;
  _game->sprites = SaveManager::CollectSprites(_library->entities, *_rooms);
  return std::make_shared<const GameCopy>(*_game, SaveManager::CopyContent(*_library, *_rooms));
}

std::vector<RemovedRecord> OpenGame::FindRemoved(const GameCopy& now) {
  for (const auto& [key, document] : now.documents) _known.insert(key);
  std::vector<RemovedRecord> removed;
  for (const auto& [part, guid] : _known)
    if (!now.documents.contains({part, guid})) removed.push_back({part, guid});
  return removed;
}

// ---- Saving

Task<> OpenGame::Save() {
  if (!IsOpen()) return Engine::FinishedTask();
  const CopyPointer now = _lent ? _lent : TakeCopy();
  // Somebody else may read the draft now.
  if (std::exchange(_maker, _player->user.guid) != _player->user.guid) Watch();
  const bool isKnown = _last && now->IsSame(*_last);
  if (isKnown && IsSaving()) return _saving;
  if (isKnown && _stored) return Engine::FinishedTask();
  _saving = Write(now, std::exchange(_stored, nullptr));
  return _saving;
}

Task<> OpenGame::Write(CopyPointer now, CopyPointer stored) {
  _last = now;
  const auto step = std::make_shared<SaveStep>(now, _base, now->game);
  step->own = MakeOwnDraft(now->game);
  step->game.publishedAt = _game->publishedAt = Engine::DateTime::UtcNow();
  _ownTimes.push_back(_game->publishedAt);
  step->ownTimes = _ownTimes;
  for (const auto& quest : _currentGame->Quests()) step->quests.push_back(*quest);
  step->isMaker = now->game.userId == _player->user.guid;

  GameDataStore changes = stored ? now->FindChanges(*stored) : now->content;
  changes.removed = FindRemoved(*now);
  WriteOnlyTransaction batch;
  batch.SetLater({Drafts, _game->guid}, [step] { return ToDocument(step->game); });
  GameDataDbCommon::SaveContent(batch, _game->guid, changes, Drafts);
  const Task<bool> writing =
      batch.CommitIfAsync([step](DocumentTransaction& store) { return step->Take(store); });
  const Engine::TaskEnd end{writing.State()};
  co_await end;
  // Another save may have begun since, or another game be open; that one will tell.
  const bool isLast = now == _last;
  if (isLast) _problem = Explain(writing.State()->Failure());
  co_await writing;
  if (!isLast) co_return;
  _stored = _base = now;
  _wasSaved = true;
  if (step->end == SaveStep::Saved) {
    _game->isShared = step->game.isShared;
    _game->isPublished = step->game.isPublished;
  }
  if (step->end == SaveStep::SavedWords) _newerSince = Now();
  if (step->end != SaveStep::Parted && step->end != SaveStep::ShutOut) co_return;
  const std::string other = step->end == SaveStep::Parted ? _game->guid : "";
  GoOnAs(step->own);
  const Task<> naming = FindFreeName();
  co_await naming;
  if (IsOpen() && _game->guid == step->own.guid) onParted(other);
  throw PartedDraftError();
}

void OpenGame::Lend() {
  Save().Detach();
  _lent = _last;
}

// ---- Two drafts instead of one

GameData OpenGame::MakeOwnDraft(const GameData& game) const {
  GameData own = GameDataDbCommon::CreateGameDraft(_player->user.guid, game.guid);
  own.guid = _ownGuid;
  own.ReadFrom(game);
  const std::string maker = " by " + (_player->isAnonymous ? "me" : _player->user.username);
  if (own.title.empty()) own.title = "Game";
  const size_t end = own.title.find_last_not_of(" 0123456789") + 1;  // see FindFreeName
  if (own.title.substr(0, end).ends_with(maker)) own.title.resize(end);
  if (!own.title.ends_with(maker)) own.title += maker;
  return own;
}

// What is open here stays as it is, but for its name.
void OpenGame::GoOnAs(const GameData& own) {
  CloneUtils::ClonePictures(_game->guid, own.guid, _stored->content).Detach();
  *_game = own;
  if (_lent) _lent = std::make_shared<const GameCopy>(own, _lent->content);
  const auto quests = _currentGame->Quests();
  _currentGame->Open({own.guid, Drafts});
  _currentGame->SetGameData(_game, quests);
  _ownTimes.push_back(own.publishedAt);
  _ownGuid = Engine::NewGuid();
  Watch();
}

// The player may have parted from the same game before.
Task<> OpenGame::FindFreeName() {
  const std::shared_ptr<GameData> game = _game;
  const Task<std::string> naming = CloneUtils::FindFreeTitle(game->userId, game->title, game->guid);
  const Engine::TaskEnd end{naming.State()};
  co_await end;
  if (!naming.HasFailed()) game->title = naming.Result();
}

// ---- Sharing

// It counts as a save: another one meanwhile would take the shared draft for somebody else's.
Task<> OpenGame::Publish() {
  _saving = SaveAndPublish();
  return _saving;
}

Task<> OpenGame::SaveAndPublish() {
  const Task<> saving = Save();
  co_await saving;
  // Where nothing had changed, the save has not looked at the store.
  const auto isOwn = [guid = _game->guid, times = _ownTimes](DocumentTransaction& store) {
    const DocumentSnapshot draft = store.Get({Drafts, guid});
    return !draft.Exists() || WasSavedAt(draft, times);
  };
  const Task<bool> publishing = SaveManager::PublishGame(_game, *_library, *_rooms, isOwn);
  bool isShared = co_await publishing;
  if (isShared) _ownTimes.push_back(_game->publishedAt);
  // Friends go on building while their maker finds a title. What they saved last is shared, and is
  // not what is open here.
  while (!isShared) {
    const Task<bool> trying = PublishNewest();
    isShared = co_await trying;
  }
}

Task<bool> OpenGame::PublishNewest() {
  const auto gameRead = GameDataLoader::RetrieveGameData(_game->guid, Drafts);
  const auto contentRead =
      GameDataLoader::RetrieveData(_game->guid, Drafts, StateOf<GameDataCache>()->levelTypeCollection);
  const Task<> both = Engine::WhenAll(gameRead, contentRead);
  co_await both;
  if (!gameRead.Result()) throw GameDataDbCommon::GoneGameError();
  const auto newest = std::make_shared<GameData>(*gameRead.Result());
  newest->thumbnailUrl = _game->thumbnailUrl;
  const auto isNewest = [guid = newest->guid,
                         times = Times{newest->publishedAt}](DocumentTransaction& store) {
    return WasSavedAt(store.Get({Drafts, guid}), times);
  };
  const Task<bool> publishing =
      SaveManager::PublishGame(newest, std::make_shared<GameDataStore>(*contentRead.Result()), isNewest);
  const bool isShared = co_await publishing;
  // All else that the game says of itself goes with the content that is open here.
  if (isShared) _game->isPublished = true;
  co_return isShared;
}

}  // namespace Kelbo
