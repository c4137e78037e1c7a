#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Core/Task.h"

namespace Kelbo {

class Entity;
class Model;
class Quest;
class RoomManager;
class RuntimeLibrary;
class World;
struct GameData;

// Writes games to the cloud and copies their parts. The documents are made before
// a call returns, so that the game may change while they travel.
namespace SaveManager {

// `onCopied` comes when the game is copied and nothing has been sent yet.
Engine::Task<> SaveEverything(std::shared_ptr<GameData> game, RuntimeLibrary& library, RoomManager& rooms,
                              std::string collection, std::function<void()> onCopied = nullptr);
Engine::Task<> PublishGame(std::shared_ptr<GameData> draft, RuntimeLibrary& library, RoomManager& rooms);
Engine::Task<> PublishQuests(std::string gameGuid, std::vector<std::shared_ptr<Quest>> quests);
Engine::Task<> SaveModel(std::string gameGuid, const Model& model, std::string collection);

// From the drafts. Failures are logged.
void RemoveWorld(std::string_view gameGuid, std::string_view worldGuid, std::string_view levelGuid);
void RemoveEntity(std::string_view gameGuid, std::string_view entityGuid);
void RemoveParameterType(std::string_view gameGuid, std::string_view typeGuid);
Engine::Task<> RemoveParameterTypes(std::string gameGuid, std::vector<std::string> typeGuids);

// Copies share no GUID with their source. Entities and levels join the library; a
// world does not join the rooms.
std::shared_ptr<Entity> CloneEntity(const Entity& entity, RuntimeLibrary& library);
std::shared_ptr<World> CloneWorld(const World& world, RoomManager& rooms, RuntimeLibrary& library);
std::shared_ptr<World> CloneWorldToVoxelWorld(const World& world, RoomManager& rooms,
                                              RuntimeLibrary& library);

}  // namespace SaveManager

}  // namespace Kelbo
