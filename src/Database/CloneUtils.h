#pragma once

#include "Database/GameDataLoader.h"
#include "Foundation/IDataProvider.h"
#include "Storage/GameData.h"

namespace Kelbo {

class CurrentGame;

namespace CloneUtils {
// Copies a game of any collection into a new draft of the user and opens the
// editor on it. If something cannot be read, nothing is written.
Engine::Task<> CloneAsync(std::string userId, std::string originGuid, std::string collection,
                          LevelTypes levelTypes, std::shared_ptr<CurrentGame> currentGame,
                          GameData sourceGameData);
// Games that come with the app have no draft, and the editor would begin an empty one. This
// copies the published game into its place; one that is there stays.
Engine::Task<> MakeMissingDraft(std::string gameGuid, LevelTypes levelTypes);
// Whoever begins several games from one template, or parts from one game several times, tells them
// apart by their names. The draft of this GUID is the one that gets it.
Engine::Task<std::string> FindFreeTitle(std::string userId, std::string title, std::string guid);
// Those of its worlds and things.
Engine::Task<> ClonePictures(std::string originGuid, std::string cloneGuid, const GameDataStore& content);
// Ends when the picture, if there is one, is on its way to the copy.
Engine::Task<> CloneThumbnail(ThumbnailType type, std::string originGuid, std::string cloneGuid,
                              std::string assetGuid);
}  // namespace CloneUtils

}  // namespace Kelbo
