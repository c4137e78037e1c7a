#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Core/Task.h"

namespace Services {
class DocumentTransaction;
}

namespace Kelbo {

class Entity;
class Model;
class Quest;
class RoomManager;
class RuntimeLibrary;
class World;
struct GameData;
struct GameDataStore;

// Writes games to the cloud and copies their parts. What is saved is copied before
// a call returns, so that the game may change while it travels.
namespace SaveManager {

// The open game's documents, all but its own.
GameDataStore CopyContent(const RuntimeLibrary& library, RoomManager& rooms);

Engine::Task<> SaveEverything(std::shared_ptr<GameData> game, const GameDataStore& content,
                              std::string collection);
// The published game keeps what players and moderators gave it. The draft is written, too;
// false, and neither is, where a condition is given and does not hold.
using Condition = std::function<bool(Services::DocumentTransaction&)>;
Engine::Task<bool> PublishGame(std::shared_ptr<GameData> draft, std::shared_ptr<GameDataStore> content,
                               Condition condition = {});
// The published game has these quests and no others.
Engine::Task<> PublishQuests(std::string gameGuid, std::vector<std::shared_ptr<Quest>> quests);
Engine::Task<> SaveModel(std::string gameGuid, const Model& model, std::string collection);

// Copies share no GUID with their source. Entities and levels join the library; a
// world does not join the rooms.
std::shared_ptr<Entity> CloneEntity(const Entity& entity, RuntimeLibrary& library);
std::shared_ptr<World> CloneWorld(const World& world, RoomManager& rooms, RuntimeLibrary& library);
// A level that has no blocks and cannot become some throws CastError.
std::shared_ptr<World> CloneWorldToVoxelWorld(const World& world, RoomManager& rooms,
                                              RuntimeLibrary& library);

// Prototypes of what a world of blocks needs.
inline constexpr std::string_view VoxelWorldEntityGuid = "2a59c5f3-810f-4523-8e8e-1c9b5a657474";
inline constexpr std::string_view VoxelCameraEntityGuid = "5ba1c2fc-3df0-4236-b1cd-373afa8c2820";

}  // namespace SaveManager

}  // namespace Kelbo
