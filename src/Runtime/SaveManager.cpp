#include "Runtime/SaveManager.h"

#include <algorithm>

#include "Database/GameDataDbCommon.h"
#include "Database/GameDataLoader.h"
#include "Database/PlayedGame.h"
#include "Database/QuestDB.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Guid.h"
#include "RuleSystem/Rule.h"
#include "Runtime/LevelBase.h"
#include "Runtime/Model.h"
#include "Runtime/ParameterKinds.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/WorldSettings.h"
#include "Storage/CloudCollections.h"
#include "Storage/GameData.h"
#include "Tables/MaterialData.h"

namespace Kelbo {

using Engine::Task;
using std::string;
using Batch = WriteOnlyTransaction;

namespace {

const string Drafts(CloudCollections::DraftCollection);
const string Public(CloudCollections::PublicCollection);

template <class T, class Record>
void CopyCustom(const RuntimeLibrary& library, std::vector<Record>& records) {
  for (const auto& [guid, object] : library.Custom())
    if (const auto* item = dynamic_cast<const T*>(object.get())) item->WriteTo(records.emplace_back());
}

// All of a game goes in one batch: a program that is closed meanwhile leaves the old
// game or the new one, and never instances without their entities.
void Fill(Batch& batch, GameData& game, const GameDataStore& content, const string& collection) {
  game.publishedAt = Engine::DateTime::UtcNow();
  GameDataDbCommon::SaveGameDataToDb(batch, game, collection);
  GameDataDbCommon::SaveContent(batch, game.guid, content, collection);
}

}  // namespace

// ---- Saving

GameDataStore SaveManager::CopyContent(const RuntimeLibrary& library, RoomManager& rooms) {
  GameDataStore content;
  content.unread = library.unread;
  for (const auto& world : rooms.GetWorlds()) {
    content.levels.push_back(world->Level()->Serialize());
    world->WriteTo(content.worlds.emplace_back());
  }
  rooms.GetView().WriteTo(content.view.emplace());
  CopyCustom<Rule>(library, content.rules);
  CopyCustom<StorableParameterType>(library, content.paramTypes);
  // Running rules have types for what they remember, which are made anew each time.
  std::erase_if(content.paramTypes, [](const auto& type) { return type.prototypeGuid.empty(); });
  CopyCustom<Model>(library, content.models);
  for (const auto& [guid, entity] : library.entities) entity->WriteTo(content.entities.emplace_back());
  return content;
}

Task<> SaveManager::SaveEverything(std::shared_ptr<GameData> game, const GameDataStore& content,
                                   string collection) {
  Batch batch;
  Fill(batch, *game, content, collection);
  return batch.CommitAsync();
}

Task<bool> SaveManager::PublishGame(std::shared_ptr<GameData> draft, std::shared_ptr<GameDataStore> content,
                                    Condition condition) {
  // Without an answer it cannot be told what to keep.
  const auto reading = GameDataLoader::RetrieveGameData(draft->guid, Public);
  const std::optional<GameData> known = co_await reading;
  // Only when all went well: a draft that calls itself published is in no list of drafts.
  GameData saved = *draft;
  saved.isPublished = true;
  GameData published = known.value_or(saved);
  published.ReadFrom(saved);
  published.isShared = false;
  Batch batch;
  Fill(batch, saved, *content, Drafts);
  // Players must not come to what the maker has deleted since.
  const auto searching = GameDataDbCommon::FindOthers(draft->guid, Public, content);
  content->removed = co_await searching;
  Fill(batch, published, *content, Public);
  if (!condition) condition = [](Services::DocumentTransaction&) { return true; };
  const Task<bool> saving = batch.CommitIfAsync(condition);
  const bool isWritten = co_await saving;
  if (!isWritten) co_return false;
  draft->isPublished = true;
  draft->publishedAt = saved.publishedAt;
  co_return true;
}

Task<> SaveManager::PublishQuests(string gameGuid, std::vector<std::shared_ptr<Quest>> quests) {
  Batch published, drafts;
  for (const auto& quest : quests) {
    QuestDB::SaveQuest(published, gameGuid, Public, *quest);
    QuestDB::SaveQuest(drafts, gameGuid, Drafts, *quest);
  }
  const auto reading = QuestDB::LoadQuests(gameGuid, Public);
  const std::vector<QuestData> known = co_await reading;
  const auto isKept = [&](const QuestData& old) {
    return std::ranges::any_of(quests, [&](const auto& quest) { return quest->guid == old.guid; });
  };
  for (const QuestData& old : known)
    if (!isKept(old)) QuestDB::DeleteQuest(published, gameGuid, Public, old.guid);
  const Task<> savingPublic = published.CommitAsync();
  const Task<> savingDrafts = drafts.CommitAsync();
  const Task<> both = Engine::WhenAll(savingPublic, savingDrafts);
  co_await both;
}

Task<> SaveManager::SaveModel(string gameGuid, const Model& model, string collection) {
  ModelData data;
  model.WriteTo(data);
  Batch batch;
  GameDataDbCommon::SaveModelInGameData(batch, gameGuid, data, collection);
  return batch.CommitAsync();
}

// ---- Copying

// A door that waits for a touch means its own, and so does each copy.
static void MeanItself(Entity& copy, const Entity& original) {
  for (const auto& state : copy.Properties())
    for (const auto& value : state->ParametersValues())
      if (std::dynamic_pointer_cast<EntityParameterType>(value->Type()) &&
          value->Get<Engine::Ref<Entity>>() == &original)
        value->SetValue(RuleValue(Engine::Ref<Entity>(&copy)));
}

std::shared_ptr<Entity> SaveManager::CloneEntity(const Entity& entity, RuntimeLibrary& library) {
  const Entity& prototype = entity.Prototype() ? *entity.Prototype() : entity;
  auto copy = entity.Clone(Entity::GenerateName(entity.entityName, prototype, library.entities));
  library.entities.AddEntity(copy);
  MeanItself(*copy, entity);
  copy->ValidateParameterValues();
  return copy;
}

namespace {

using EntityPointer = std::shared_ptr<Entity>;

void AddLevel(LevelData& data, RoomManager& rooms, RuntimeLibrary& library) {
  data.guid = Engine::NewGuid();
  library.AddCustomRuntime(rooms.CreateLevel(data, library));
}

// Another world with the same instances around a level and entities that are there.
std::shared_ptr<World> CopyWorld(const World& world, const LevelData& level, const EntityPointer& worldEntity,
                                 const EntityPointer& cameraEntity, Engine::Vector3 offset,
                                 RuntimeLibrary& library) {
  WorldData data;
  world.WriteTo(data);
  std::erase_if(data.instances, [&](const InstanceData& instance) {
    return instance.unread ||
           std::ranges::any_of(world.GetPerWorldEntities(), [&](const EntityPointer& entity) {
             return entity->guid == instance.entityGuid;
           });
  });
  for (InstanceData& instance : data.instances) {
    instance.guid = Engine::NewGuid();
    instance.position = Engine::Vector3(instance.position) + offset;
  }
  data.guid = Engine::NewGuid();
  data.levelGuid = level.guid;
  data.entityGuid = worldEntity ? worldEntity->guid : "";
  data.cameraGuid = cameraEntity ? cameraEntity->guid : "";
  auto copy = std::make_shared<World>();
  copy->Initialize(data);
  copy->ReadFrom(data, library);
  return copy;
}

// A copy of the prototype that takes over what the source has of the same kinds.
EntityPointer CopyToVoxelEntity(const EntityPointer& source, std::string_view prototypeGuid,
                                RuntimeLibrary& library) {
  if (!source) return nullptr;
  const EntityPointer values = source->Clone();
  values->ValidateParameterValues();
  const EntityPointer target = SaveManager::CloneEntity(*library.GetRuntime<Entity>(prototypeGuid), library);
  for (const auto& state : values->Properties()) {
    if (!state->GetProperty()) continue;
    const PropertyState* own = target->GetPropertyState(Engine::Class::Of(*state->GetProperty()));
    if (!own) continue;
    target->RemoveProperty(*own);
    target->AddPropertyState(state);
  }
  target->ValidateParameterValues();
  return target;
}

}  // namespace

std::shared_ptr<World> SaveManager::CloneWorld(const World& world, RoomManager& rooms,
                                               RuntimeLibrary& library) {
  const std::unique_ptr<LevelData> level = world.Level()->Serialize();
  AddLevel(*level, rooms, library);
  const auto clone = [&](const EntityPointer& entity) {
    return entity ? CloneEntity(*entity, library) : nullptr;
  };
  const EntityPointer worldEntity = clone(world.WorldEntity()), cameraEntity = clone(world.CameraEntity());
  return CopyWorld(world, *level, worldEntity, cameraEntity, {}, library);
}

std::shared_ptr<World> SaveManager::CloneWorldToVoxelWorld(const World& world, RoomManager& rooms,
                                                           RuntimeLibrary& library) {
  if (world.Level()->type->guid == VoxelConversionStatics::VoxelLevelTypeGuid)
    return CloneWorld(world, rooms, library);
  const auto* source = dynamic_cast<const IConvertableToVoxelLevel*>(world.Level().get());
  if (!source) throw Engine::CastError("This level cannot become one of blocks.");
  VoxelLevelData level;
  source->WriteTo(level);
  AddLevel(level, rooms, library);
  const auto worldEntity = CopyToVoxelEntity(world.WorldEntity(), VoxelWorldEntityGuid, library);
  // What is seen from the side has no horizon. At the height of its ground one would hide the gaps.
  if (auto* horizon = worldEntity ? worldEntity->GetPropertyState<IWorldHorizon>() : nullptr;
      horizon && !dynamic_cast<const ILevelWithHorizon*>(world.Level().get()))
    horizon->GetProperty<IWorldHorizon>()->SetHorizon(*horizon,
                                                      {Assets().Find<MaterialData>("horizon/none")});
  const auto cameraEntity = CopyToVoxelEntity(world.CameraEntity(), VoxelCameraEntityGuid, library);
  return CopyWorld(world, level, worldEntity, cameraEntity, source->VoxelInstanceOffset(), library);
}

}  // namespace Kelbo
