#include "Database/CloneUtils.h"

#include "Database/CloudCollections.h"
#include "Database/GameDataDbCommon.h"
#include "Database/QuestDB.h"
#include "Database/ThumbnailUtils.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/CurrentGame.h"
#include "Foundation/Scenes.h"

namespace Kelbo {

using Engine::Task;

// Entities and parameter types are the many small documents; each of the two has a batch of its own.
static std::vector<Task<>> SaveCopy(const GameData& game, const GameDataStore& content,
                                    const std::vector<QuestData>& quests) {
  using namespace GameDataDbCommon;
  const std::string drafts(CloudCollections::DraftCollection);
  const std::string& guid = game.guid;
  WriteOnlyTransaction main, parameters, entities;
  SaveGameDataToDb(main, game, drafts);
  for (const auto& level : content.levels) SaveLevel(main, guid, *level, drafts);
  for (const auto& model : content.models) SaveModelInGameData(main, guid, model, drafts);
  for (const auto& world : content.worlds) SaveWorld(main, guid, world, drafts);
  if (content.view) SaveView(main, guid, *content.view, drafts);
  for (const auto& quest : quests) QuestDB::SaveQuest(main, guid, drafts, quest);
  for (const auto& rule : content.rules) SaveCustomRuleInGameData(main, guid, rule, drafts);
  for (const auto& type : content.paramTypes)
    SaveCustomParameterTypeInGameData(parameters, guid, type, drafts);
  for (const auto& entity : content.entities) SaveEntityInGameData(entities, guid, entity, drafts);
  return {main.CommitAsync(), parameters.CommitAsync(), entities.CommitAsync()};
}

Task<> CloneUtils::CloneAsync(std::string userId, std::string originGuid, std::string collection,
                              LevelTypes levelTypes, std::shared_ptr<CurrentGame> currentGame,
                              GameData sourceGameData) {
  GameData game = GameDataDbCommon::CreateGameDraft(userId, originGuid);
  game.ReadFrom(sourceGameData);
  const auto loading = GameDataLoader::RetrieveData(originGuid, collection, levelTypes);
  const auto questLoading = QuestDB::LoadQuests(originGuid, collection);
  const auto content = co_await loading;
  const auto quests = co_await questLoading;

  std::vector<Task<>> pending = SaveCopy(game, *content, quests);
  for (const auto& world : content->worlds)
    pending.push_back(CloneThumbnail(ThumbnailType::Room, originGuid, game.guid, world.guid));
  for (const auto& entity : content->entities)
    pending.push_back(CloneThumbnail(ThumbnailType::Entity, originGuid, game.guid, entity.guid));
  const Task<> all = Engine::WhenAll(pending);
  co_await all;

  currentGame->SetGuid(game.guid, std::string(CloudCollections::DraftCollection));
  const Task<> opening = Engine::App::Current().scenes.Load(Scenes::Edit);
  co_await opening;
}

Task<> CloneUtils::CloneThumbnail(ThumbnailType type, std::string originGuid, std::string cloneGuid,
                                  std::string assetGuid) {
  const auto download = ThumbnailUtils::GetThumbnail(type, originGuid, assetGuid);
  const TexturePointer texture = co_await download;
  if (texture) ThumbnailUtils::Upload(texture, type, cloneGuid, assetGuid).Detach();
}

}  // namespace Kelbo
