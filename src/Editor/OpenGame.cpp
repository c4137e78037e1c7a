#include "Editor/OpenGame.h"

#include <algorithm>
#include <map>

#include "Behaviours/EntitySettings.h"
#include "Behaviours/InstanceSkin.h"
#include "Behaviours/SpriteNames.h"
#include "Database/CloneUtils.h"
#include "Database/CurrentGame.h"
#include "Database/CurrentUser.h"
#include "Database/GameDataDbCommon.h"
#include "Database/PlayedGame.h"
#include "Editor/SaveStep.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Guid.h"
#include "RuleSystem/TokenDefinition.h"
#include "Runtime/LevelBase.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/SaveManager.h"
#include "Runtime/TagProperties.h"
#include "Services/ServiceError.h"
#include "Storage/CloudCollections.h"

namespace Kelbo {

using Engine::Task;
using Services::DocumentSnapshot;
using Services::DocumentTransaction;

namespace {

const std::string Drafts(CloudCollections::DraftCollection);

// The services ask on their own thread.
struct KnownLevelTypes final : ILevelDocumentConverterProvider {
  LevelDocumentConverter GetConverter(std::string_view typeGuid) const override {
    const auto found = converters.find(std::string(typeGuid));
    return found == converters.end() ? nullptr : found->second;
  }
  std::map<std::string, LevelDocumentConverter> converters;
};

std::shared_ptr<const JoinContext> MakeContext(const RuntimeLibrary& library) {
  const auto types = std::make_shared<KnownLevelTypes>();
  for (const auto& type : Assets().All<LevelType>()) types->converters[type->guid] = type->documentConverter;
  JoinedRules rules;
  for (const auto& look : library.GetRuntimes<SkinProperty>()) rules.looks.insert(look->guid);
  rules.player = Assets().Get<PropertyTagPlayer>()->guid;
  rules.single = {rules.player, Assets().Get<PropertyTagGame>()->guid,
                  Assets().Get<PropertyTagPortal>()->guid};
  for (const char* control : {"UIJoystickControl", "UIJumpButton", "UIAttackButton"})
    rules.single.insert(EntitySettings::FindKind(control)->guid);
  rules.block = Assets().Get<TokenDefinition>("BlockTypeTokenDefinition")->guid;
  rules.page = PageWords::Get();
  return std::make_shared<const JoinContext>(JoinContext{types, std::move(rules)});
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

// ---- Opening

void OpenGame::SetStored(GameData game, const GameDataStore& content) {
  const Engine::DateTime savedAt = game.publishedAt;
  const auto stored = std::make_shared<const GameCopy>(std::move(game), content);
  _known = std::make_shared<const KnownDraft>(KnownDraft{nullptr, stored, savedAt});
}

void OpenGame::Open(RoomManager& rooms) {
  _rooms = &rooms;
  _game = _currentGame->GetGameData();
  _last = TakeCopy();
  // Of a load that failed, or of the game from which this one was copied.
  if (_known && _known->stored->game.guid != _game->guid) _known = nullptr;
  if (_known) _known = std::make_shared<const KnownDraft>(KnownDraft{_last, _known->stored, _known->savedAt});
  _isStored = _known != nullptr;
  _seen = {_known ? _known->savedAt : Engine::DateTime()};
  _maker = _player->user.guid;
  _ownGuid = Engine::NewGuid();
  _context = MakeContext(*_library);
  Watch();
}

void OpenGame::Close() {
  _rooms = nullptr;
  _last = _lent = nullptr;
  _known = nullptr;
  _step = nullptr;
  _watch = nullptr;
  _problem.clear();
  _wasSaved = false;
}

bool OpenGame::HasSeen(Engine::DateTime time) const { return std::ranges::find(_seen, time) != _seen.end(); }

bool OpenGame::IsOutdated() const { return IsOpen() && !HasSeen(_heard); }

void OpenGame::Watch() {
  _heard = _seen.back();
  if (_currentGame->Collection() != Drafts) return;
  _watch = GameDataDbCommon::Store().Listen({Drafts, _game->guid}, [this](const DocumentSnapshot& draft) {
    if (draft.Exists()) _heard = SaveStep::TimeOf(draft);
  });
}

OpenGame::CopyPointer OpenGame::TakeCopy() const {
  // A guest who signs in meanwhile, with another window, takes the game along.
  if (_game->userId == _maker) _game->userId = _player->user.guid;
  GameDataStore content = SaveManager::CopyContent(*_library, *_rooms);
  _game->sprites = ListSprites(content, _game->sprites);
  return std::make_shared<const GameCopy>(*_game, std::move(content));
}

// ---- Saving

Task<> OpenGame::Save() {
  if (!IsOpen()) return Engine::FinishedTask();
  const CopyPointer now = _lent ? _lent : TakeCopy();
  // Somebody else may read the draft now.
  if (std::exchange(_maker, _player->user.guid) != _player->user.guid) Watch();
  const bool isKnown = _last && now->IsSame(*_last);
  if (isKnown && IsSaving()) return _saving;
  if (isKnown && _isStored && !IsOutdated()) return Engine::FinishedTask();
  _saving = Write(now);
  return _saving;
}

std::shared_ptr<SaveStep> OpenGame::PrepareStep(CopyPointer now) {
  const auto step = std::make_shared<SaveStep>();
  step->now = now;
  step->known = _known;
  if (IsSaving() && !_isStored) step->previous = _step;
  step->context = _context;
  step->game = now->game;
  step->game.publishedAt = _game->publishedAt = Engine::DateTime::UtcNow();
  _seen.push_back(_game->publishedAt);
  step->own = MakeOwnDraft(now->game);
  for (const auto& quest : _currentGame->Quests()) step->quests.push_back(*quest);
  step->isMaker = now->game.userId == _player->user.guid;
  return step;
}

Task<> OpenGame::Write(CopyPointer now) {
  const auto step = PrepareStep(now);
  _last = now;
  _step = step;
  _isStored = false;
  for (const auto& cache : Assets().All<GameDataCache>()) cache->Forget(Drafts, _game->guid);
  const Task<bool> writing = GameDataDbCommon::Store().Transact([step](DocumentTransaction& store) {
    step->Run(store);
    return true;
  });
  const Engine::TaskEnd end{writing.State()};
  co_await end;
  // Another save may have begun since, or another game be open; that one will tell.
  const bool isLast = step == _step;
  if (isLast) _problem = Explain(writing.State()->Failure());
  co_await writing;
  // Also where another one is on its way, which may fail.
  if (IsOpen() && step->context == _context) _known = step->result;
  if (!isLast) co_return;
  _isStored = true;
  _seen.push_back(_known->savedAt);
  _wasSaved = _wasSaved || _known->savedAt == step->game.publishedAt;
  if (step->isShutOut) {
    const auto own = std::make_shared<GameData>(step->own);
    const Task<> naming = GiveFreeName(own);
    co_await naming;
    if (step == _step) GoOnAs(*own, *now);
    throw ShutOutError();
  }
  _game->isShared = step->game.isShared;
  _game->isPublished = step->game.isPublished;
  ShowNews();
}

bool OpenGame::HasNews() const { return _known && _known->HasNews(); }

// A save on its way began with what is here now; it shows them at its end.
void OpenGame::ShowNews() {
  if (!IsOpen() || _lent || !_isStored || !HasNews()) return;
  const CopyPointer here = TakeCopy();
  if (!here->IsSame(*_known->here)) return;  // it is saved soon
  const GameCopy joined = TakeNews(*_known);
  onJoined(*here, joined);
  _last = TakeCopy();
  _known = std::make_shared<const KnownDraft>(AfterNews(*_known, _last, joined));
  onNewsShown();
}

void OpenGame::Lend() {
  Save().Detach();
  _lent = _last;
}

// ---- Who is shut out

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

// The player may have parted from the same game before.
Task<> OpenGame::GiveFreeName(std::shared_ptr<GameData> own) {
  const Task<std::string> naming = CloneUtils::FindFreeTitle(own->userId, own->title, own->guid);
  const Engine::TaskEnd end{naming.State()};
  co_await end;
  if (naming.HasFailed() || naming.Result() == own->title) co_return;
  own->title = naming.Result();
  GameDataDbCommon::Store().Merge({Drafts, own->guid}, Engine::Value::Map({{"title", own->title}})).Detach();
}

// What is open here stays as it is, but for its name. Some of it may be newer than the copy.
void OpenGame::GoOnAs(const GameData& own, const GameCopy& copy) {
  const Engine::Value changes = GameCopy(*_game, {}).FindNewWords(copy);
  CloneUtils::ClonePictures(_game->guid, own.guid, copy.content).Detach();
  const auto stored = std::make_shared<const GameCopy>(own, copy.content);
  _known = std::make_shared<const KnownDraft>(KnownDraft{stored, stored, own.publishedAt});
  _last = stored;
  *_game = own;
  Engine::FromValue(*_game, changes);
  if (_lent) _lent = stored;
  const auto quests = _currentGame->Quests();
  _currentGame->Open({own.guid, Drafts});
  _currentGame->SetGameData(_game, quests);
  _seen = {own.publishedAt};
  _ownGuid = Engine::NewGuid();
  Watch();
  onShutOut();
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
  const auto isOwn = [guid = _game->guid, known = _known](DocumentTransaction& store) {
    const DocumentSnapshot draft = store.Get({Drafts, guid});
    return !draft.Exists() || (!known->isShared && SaveStep::TimeOf(draft) == known->savedAt);
  };
  const Task<bool> publishing =
      SaveManager::PublishGame(_game, std::make_shared<GameDataStore>(TakeCopy()->content), isOwn);
  bool isShared = co_await publishing;
  if (isShared) {
    _seen.push_back(_game->publishedAt);
    auto known = std::make_shared<KnownDraft>(*_known);
    known->savedAt = _game->publishedAt;
    _known = known;
  }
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
  const auto isNewest = [guid = newest->guid, time = newest->publishedAt](DocumentTransaction& store) {
    return SaveStep::TimeOf(store.Get({Drafts, guid})) == time;
  };
  const auto content = std::make_shared<GameDataStore>(*contentRead.Result());
  newest->sprites = ListSprites(*content, newest->sprites);
  const Task<bool> publishing = SaveManager::PublishGame(newest, content, isNewest);
  const bool isShared = co_await publishing;
  // All else that the game says of itself goes with the content that is open here.
  if (isShared) _game->isPublished = true;
  co_return isShared;
}

}  // namespace Kelbo
