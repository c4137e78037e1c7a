#include "Runtime/Bootstrapper.h"

#include "Behaviours/InstanceSkin.h"
#include "Database/CurrentGame.h"
#include "Database/CurrentUser.h"
#include "Database/GameDataLoader.h"
#include "Database/PlayedGame.h"
#include "Database/QuestDB.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/Guid.h"
#include "Engine/Rendering/Texture.h"
#include "Foundation/Collections.h"
#include "RuleSystem/Rule.h"
#include "Runtime/EntitySpriteGenerator.h"
#include "Runtime/GameLibrary.h"
#include "Runtime/LevelBase.h"
#include "Runtime/Model.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/ScriptableCheckpoint.h"
#include "Storage/CloudCollections.h"
#include "Storage/GameData.h"

namespace Kelbo {

using Engine::Task;

// ---- Where games come from

// They may be a stranger's. Their names are shown, and their GUIDs stay in the player's record.
static std::vector<std::shared_ptr<Quest>> MakeQuests(std::vector<QuestData> data) {
  constexpr size_t longestGuid = 100, longestTexts = 4000;
  std::erase_if(data, [](const QuestData& quest) {
    const size_t texts = quest.name.size() + quest.flavour.size() + quest.prefix.size() + quest.suffix.size();
    return quest.guid.size() > longestGuid || texts > longestTexts;
  });
  data.resize(std::min<size_t>(data.size(), QuestDB::mostQuests));
  std::vector<std::shared_ptr<Quest>> quests;
  StorageHelper::Initialize(quests, data);
  return quests;
}

// The editor lists it with a picture of its skin.
static bool EntityNeedsSprite(const Entity& entity) {
  const bool isSuppressed = entity.Prototype() && entity.Prototype()->suppressIconGeneration;
  return !entity.IsHidden() && !isSuppressed && entity.HasProperty<SkinProperty>();
}

LocalLoadStrategy::LocalLoadStrategy() : _gameLibrary(Assets().Get<GameLibrary>()) {}

Task<bool> LocalLoadStrategy::LoadData(Helpers helpers) {
  const Task<> ready = _runtimeLibrary->Ready();
  co_await ready;
  const std::string guid = _currentGame->Guid();
  const auto game = _gameLibrary->GetGameData(guid);
  if (!game) {
    Engine::Log::Info("Could not find " + guid + " in local library");
    co_return false;
  }
  const auto content = _gameLibrary->GetGameDataStore(guid);
  if (!content) throw Engine::MissingObjectError("The library holds nothing of the game " + guid);
  _currentGame->SetGameData(game, MakeQuests(_gameLibrary->GetQuests(guid)));
  // Before the things that wear them.
  if (helpers.blockLoader) helpers.blockLoader->LoadLocalBlocks(_gameLibrary->GetBlocks(guid));
  if (helpers.spriteLoader)
    helpers.spriteLoader->LoadLocalSprites(_gameLibrary->GetSprites(guid),
                                           _gameLibrary->GetSpriteTextures(guid));
  GameDataProcessor::ProcessGameData(*content, *_runtimeLibrary, *_roomManager->Reference(), *_currentGame);
  co_return true;
}

// Nothing of the game is touched before all of it is here: the editor would save
// what a failed load left.
Task<bool> RemoteLoadStrategy::LoadData(Helpers helpers) {
  // If the scene goes meanwhile, this load ends; another game may be loading then.
  const Engine::Ref<RoomManager> rooms = _roomManager->Reference();
  const Task<> ready = _runtimeLibrary->Ready();
  co_await ready;
  const Task<> signedIn = _currentUser->SignedIn();
  co_await signedIn;

  const std::string guid = _currentGame->Guid(), collection = _currentGame->Collection();
  const auto gameRead = GameDataLoader::RetrieveGameData(guid, collection);
  const auto questsRead = QuestDB::LoadQuests(guid, collection);
  const auto contentRead = _gameDataCache->GetDataStore(guid, collection);
  const Task<> all = Engine::WhenAll(gameRead, questsRead, contentRead);
  co_await all;

  const std::optional<GameData> stored = gameRead.Result();
  if (stored) OnRead(*stored, *contentRead.Result());
  const auto game = std::make_shared<GameData>(stored.value_or(GameData()));
  if (!stored) {
    game->guid = guid;
    game->userId = _currentUser->user.guid;
    game->createdAt = Engine::DateTime::UtcNow();
  }
  _currentGame->SetGameData(game, MakeQuests(questsRead.Result()));
  // Before the things that wear them.
  const Task<> blocks = helpers.blockLoader ? helpers.blockLoader->LoadBlocks() : Engine::FinishedTask();
  const Task<> sprites = helpers.spriteLoader ? helpers.spriteLoader->LoadSprites() : Engine::FinishedTask();
  const Task<> painted = Engine::WhenAll(blocks, sprites);
  co_await painted;
  GameDataProcessor::ProcessGameData(*contentRead.Result(), *_runtimeLibrary, *rooms, *_currentGame);
  if (helpers.spriteGenerator) {
    // A game whose pictures fail can be played and edited all the same.
    const Task<> icons =
        helpers.spriteGenerator->GenerateEntitySprites(_runtimeLibrary->entities.Where(EntityNeedsSprite));
    icons.Detach();
    const Engine::TaskEnd end{icons.State()};
    co_await end;
  }
  co_return true;
}

SharedSinceLoadStrategy::SharedSinceLoadStrategy()
    : _gameLibrary(Assets().Get<GameLibrary>()), _remoteStrategy(Assets().Get<RemoteLoadStrategy>()) {}

Task<bool> SharedSinceLoadStrategy::LoadData(Helpers helpers) {
  const Engine::Ref<RoomManager> rooms = _roomManager->Reference();
  const auto search = _gameLibrary->FindSharedSince(_currentGame->Guid(), _currentGame->Collection());
  const auto shared = co_await search;
  // If the scene has gone meanwhile, another game may be loading.
  if (!shared || !rooms) co_return false;
  const Task<bool> loading = _remoteStrategy->LoadData(helpers);
  const Engine::TaskEnd end{loading.State()};
  co_await end;
  if (!loading.HasFailed()) co_return true;
  loading.Detach();  // the log says why; the packed one can be played
  co_return false;
}

// ---- Bootstrapper

void Bootstrapper::OnCreated() {
  if (_currentGame->IsEmpty()) _currentGame->Open({Engine::NewGuid(), "drafts"});
}

void Bootstrapper::OnStart() { Open().Detach(); }

Task<> Bootstrapper::Open() {
  const Task<> loading = Load();
  const Engine::TaskEnd end{loading.State()};
  co_await end;
  if (const auto& failure = loading.State()->Failure()) onLoadFailed(failure);
  loading.State()->ThrowIfFailed();
}

Task<> Bootstrapper::Load() {
  // With everything at hand, a game would start before the rest of its scene.
  co_await Engine::Wait::Frame();
  for (size_t i = 0; i < loadStrategies.size(); ++i) {
    const Task<bool> loading = loadStrategies[i]->LoadData(helpers);
    const bool isLoaded = co_await loading;
    if (isLoaded) break;
  }
  InjectDefaultWorldEntities();
  onDataLoaded();
  onDataProcessed();
}

// A game has one entity for each marker: whatever it is made from, it takes the
// place of the default one.
static bool IsMissing(const Entity& prototype, const EntityLibrary& entities) {
  if (!entities.GetByPrototype(prototype).empty()) return false;
  return std::ranges::none_of(prototype.Properties(), [&](const auto& state) {
    const auto kind = state->GetProperty();
    return kind && kind->isMarker && !entities.GetByProperty(*kind).empty();
  });
}

void Bootstrapper::InjectDefaultWorldEntities() {
  EntityLibrary& entities = _runtimeLibrary->entities;
  std::vector<std::shared_ptr<Entity>> missing;
  for (const auto& prototype : _runtimeLibrary->defaultWorldPrototypes)
    if (IsMissing(*prototype, entities)) missing.push_back(prototype);
  for (const auto& prototype : missing)
    entities.AddEntity(prototype->Clone(Entity::GenerateName(prototype->entityName, *prototype, entities)));
  for (const auto& [guid, entity] : entities) entity->ValidateParameterValues();
}

// ---- GameDataProcessor

namespace {

// First all objects are made and registered, then each reads its record: so a
// record may name any other, wherever it stands.
class Processing {
 public:
  Processing(const GameDataStore& data, RuntimeLibrary& library, RoomManager& rooms)
      : _data(data), _library(library), _rooms(rooms) {}

  void CreateRuntimeObjects() {
    _library.ClearCustomRuntimes();
    _library.unread = _data.unread;
    for (const ParameterTypeData& type : _data.paramTypes)
      _types.push_back(StorableParameterType::Create(type, _library));
    _library.AddCustomRuntimes(_types);
    StorageHelper::Initialize(_rules, _data.rules, [&] { return _library.rulePrototype->Clone(); });
    _library.AddCustomRuntimes(_rules);
    StorageHelper::Initialize(_models, _data.models);
    _library.AddCustomRuntimes(_models);
    StorageHelper::Initialize(_entities, _data.entities, Entity::Create);
    _library.entities.Initialize(_entities);
    std::vector<std::shared_ptr<LevelBase>> levels;
    for (const auto& level : _data.levels) try {
        levels.push_back(_rooms.CreateLevel(*level, _library));
      } catch (const Engine::Error& error) {
        Engine::Log::Exception(error);
        _library.unread.push_back(
            {std::string(CloudCollections::LevelCollection), level->guid, level->ToDocument()});
      }
    _library.AddCustomRuntimes(levels);
    _rooms.CreateWorlds(_data.worlds);
    _rooms.CreateView(View());
  }

  void ReadData(std::string_view startWorldGuid) {
    StorageHelper::ReadFromData(_rules, _data.rules, _library);
    StorageHelper::ReadFromData(_types, _data.paramTypes, _library);
    StorageHelper::ReadFromData(_entities, _data.entities, _library);
    StorageHelper::ReadFromData(_models, _data.models, _library);
    _rooms.ReadFrom(_data.worlds, _library, startWorldGuid);
    _rooms.ReadFrom(View(), _library);
    _library.entities.RebuildCache();
  }

 private:
  // A game without a view has an empty one, not that of the game before.
  ViewData View() const { return _data.view.value_or(ViewData()); }

  const GameDataStore& _data;
  RuntimeLibrary& _library;
  RoomManager& _rooms;
  std::vector<std::shared_ptr<StorableParameterType>> _types;
  std::vector<std::shared_ptr<Rule>> _rules;
  std::vector<std::shared_ptr<Model>> _models;
  std::vector<std::shared_ptr<Entity>> _entities;
};

std::string StartWorld(const std::vector<WorldData>& worlds, const GameToOpen& opened) {
  if (!opened.startsAtFirstWorld) return opened.world;
  for (const WorldData& world : worlds)
    if (world.position.x == 0 && world.position.y == 0) return world.guid;
  Engine::Log::Warning("Could not find (0,0) world!");
  return opened.world;
}

}  // namespace

void GameDataProcessor::ProcessGameData(const GameDataStore& data, RuntimeLibrary& library,
                                        RoomManager& rooms, const CurrentGame& currentGame) {
  for (const char* name : {"Rule", "Replay"}) Assets().Get<ScriptableCheckpoint>(name)->Clear();
  Processing processing(data, library, rooms);
  processing.CreateRuntimeObjects();
  processing.ReadData(StartWorld(data.worlds, currentGame.Opened()));
}

}  // namespace Kelbo
