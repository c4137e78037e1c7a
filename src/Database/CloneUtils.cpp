/*
 * Copies a game with its content, quests and pictures into a draft. `CloneAsync` makes a draft
 * with a new guid and a free title and then opens it in the editor; `MakeMissingDraft` restores
 * the draft of a public game under the same guid. Both check with `Find` that the origin still
 * exists and then let `SaveCopy` write everything in one batch. Pictures are not part of the batch
 * and follow only once it is stored.
 */
#include "Database/CloneUtils.h"

#include <algorithm>

#include "Database/CurrentGame.h"
#include "Database/GameDataDbCommon.h"
#include "Database/QuestDB.h"
#include "Database/ThumbnailUtils.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Scenes.h"
#include "Foundation/TextUtils.h"
#include "Storage/CloudCollections.h"

namespace Kelbo {

using Engine::Task;

// Stores the game as a draft that holds what its origin does. In one piece: a program that is
// closed meanwhile leaves no half game.
static GameDataStoreTask SaveCopy(GameData game, std::string originGuid, std::string collection,
                                  LevelTypes levelTypes) {
  // Both loads are requested before either is awaited, so neither request has to wait for the
  // other's result.
  const auto loading = GameDataLoader::RetrieveData(originGuid, collection, levelTypes);
  const auto questLoading = QuestDB::LoadQuests(originGuid, collection);
  const auto content = co_await loading;
  const auto quests = co_await questLoading;
  const std::string drafts(CloudCollections::DraftCollection);
  WriteOnlyTransaction batch;
  GameDataDbCommon::SaveGameDataToDb(batch, game, drafts);
  // Worlds and entities keep their guids in the copy; only the game's guid differs.
  // `CloneThumbnail` relies on this.
  GameDataDbCommon::SaveContent(batch, game.guid, *content, drafts);
  for (const auto& quest : quests) QuestDB::SaveQuest(batch, game.guid, drafts, quest);
  const Task<> saving = batch.CommitAsync();
  co_await saving;
  // The content goes back to the caller, which needs its guids to copy the pictures and so saves a
  // second read.
  co_return content;
}

static Task<GameData> Find(std::string guid, std::string collection) {
  const auto search = GameDataDbCommon::GetGameDataByGuid(guid, collection);
  const auto game = co_await search;
  if (!game) throw GameDataDbCommon::GoneGameError();
  co_return *game;
}

// Only the first 1000 drafts are compared, and titles must match exactly. The draft with `guid`
// itself doesn't count, so a game that is already stored may keep its own title.
Task<std::string> CloneUtils::FindFreeTitle(std::string userId, std::string title, std::string guid) {
  constexpr int limit = 1000;
  const auto reading =
      GameDataDbCommon::GetUserGames(userId, std::string(CloudCollections::DraftCollection), limit);
  const auto drafts = co_await reading;
  const std::string free = FreeName(title, [&](const std::string& name) {
    return std::ranges::any_of(
        drafts, [&](const GameData& draft) { return draft.title == name && draft.guid != guid; });
  });
  co_return free;
}

Task<> CloneUtils::CloneAsync(std::string userId, std::string originGuid, std::string collection,
                              LevelTypes levelTypes, std::shared_ptr<CurrentGame> currentGame,
                              GameData sourceGameData) {
  // A list may still show what its maker has deleted.
  const Task<GameData> search = Find(originGuid, collection);
  // The result is dropped: this only throws if the origin is gone. What is copied comes from
  // `sourceGameData`.
  co_await search;
  GameData game = GameDataDbCommon::CreateGameDraft(userId, originGuid);
  game.ReadFrom(sourceGameData);
  // Must follow `ReadFrom`, as the title to start from is the origin's.
  const Task<std::string> naming = FindFreeTitle(userId, game.title, game.guid);
  const std::string title = co_await naming;
  game.title = title;
  const auto copying = SaveCopy(game, originGuid, collection, levelTypes);
  const auto content = co_await copying;

  const Task<> pictures = ClonePictures(originGuid, game.guid, *content);
  co_await pictures;

  // The game is opened before the scene loads, so that the editor finds the new draft as the
  // current game.
  currentGame->Open({game.guid, std::string(CloudCollections::DraftCollection)});
  const Task<> opening = Engine::App::Current().scenes.Load(Scenes::Edit);
  co_await opening;
}

Task<> CloneUtils::MakeMissingDraft(std::string gameGuid, LevelTypes levelTypes) {
  const auto draftSearch =
      GameDataDbCommon::GetGameDataByGuid(gameGuid, std::string(CloudCollections::DraftCollection));
  const auto draft = co_await draftSearch;
  // An existing draft is left alone, as it may hold changes that are not public yet.
  if (draft) co_return;
  const std::string games(CloudCollections::PublicCollection);
  const Task<GameData> search = Find(gameGuid, games);
  const GameData game = co_await search;
  // No pictures are copied here: they are found by game and asset guid, and both stay the same.
  const auto copying = SaveCopy(game, gameGuid, games, levelTypes);
  co_await copying;
}

// One task for each world and entity: 2 worlds and 5 entities give 7.
Task<> CloneUtils::ClonePictures(std::string originGuid, std::string cloneGuid,
                                 const GameDataStore& content) {
  std::vector<Task<>> pending;
  for (const auto& world : content.worlds)
    pending.push_back(CloneThumbnail(ThumbnailType::Room, originGuid, cloneGuid, world.guid));
  for (const auto& entity : content.entities)
    pending.push_back(CloneThumbnail(ThumbnailType::Entity, originGuid, cloneGuid, entity.guid));
  return Engine::WhenAll(pending);
}

Task<> CloneUtils::CloneThumbnail(ThumbnailType type, std::string originGuid, std::string cloneGuid,
                                  std::string assetGuid) {
  const auto download = ThumbnailUtils::GetThumbnail(type, originGuid, assetGuid);
  const TexturePointer texture = co_await download;
  // An asset without a picture is skipped. The upload is detached, so `ClonePictures` waits for
  // the downloads only and the editor may open while uploads still run.
  if (texture) ThumbnailUtils::Upload(texture, type, cloneGuid, assetGuid).Detach();
}

}  // namespace Kelbo
