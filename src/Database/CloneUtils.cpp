#include "Database/CloneUtils.h"

#include "Database/CurrentGame.h"
#include "Database/GameDataDbCommon.h"
#include "Database/QuestDB.h"
#include "Database/ThumbnailUtils.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Scenes.h"
#include "Storage/CloudCollections.h"

namespace Kelbo {

using Engine::Task;

// In one piece: a program that is closed meanwhile leaves no half game.
static Task<> SaveCopy(const GameData& game, const GameDataStore& content,
                       const std::vector<QuestData>& quests) {
  const std::string drafts(CloudCollections::DraftCollection);
  WriteOnlyTransaction batch;
  GameDataDbCommon::SaveGameDataToDb(batch, game, drafts);
  GameDataDbCommon::SaveContent(batch, game.guid, content, drafts);
  for (const auto& quest : quests) QuestDB::SaveQuest(batch, game.guid, drafts, quest);
  return batch.CommitAsync();
}

Task<> CloneUtils::CloneAsync(std::string userId, std::string originGuid, std::string collection,
                              LevelTypes levelTypes, std::shared_ptr<CurrentGame> currentGame,
                              GameData sourceGameData) {
  // A list may still show what its maker has deleted.
  const auto search = GameDataDbCommon::GetGameDataByGuid(originGuid, collection);
  const auto origin = co_await search;
  if (!origin) throw Engine::MissingObjectError("The game " + originGuid + " is gone.");
  GameData game = GameDataDbCommon::CreateGameDraft(userId, originGuid);
  game.ReadFrom(sourceGameData);
  const auto loading = GameDataLoader::RetrieveData(originGuid, collection, levelTypes);
  const auto questLoading = QuestDB::LoadQuests(originGuid, collection);
  const auto content = co_await loading;
  const auto quests = co_await questLoading;

  std::vector<Task<>> pending{SaveCopy(game, *content, quests)};
  for (const auto& world : content->worlds)
    pending.push_back(CloneThumbnail(ThumbnailType::Room, originGuid, game.guid, world.guid));
  for (const auto& entity : content->entities)
    pending.push_back(CloneThumbnail(ThumbnailType::Entity, originGuid, game.guid, entity.guid));
  const Task<> all = Engine::WhenAll(pending);
  co_await all;

  currentGame->Open({game.guid, std::string(CloudCollections::DraftCollection)});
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
