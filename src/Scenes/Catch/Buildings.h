#pragma once

#include <string>

#include "Catch/Core/Ids.h"
#include "Engine/Math/Vector2.h"

namespace Engine {
class AssetStore;
class SceneObject;
}  // namespace Engine

namespace Kelbo {
class CatchBuildingSlot;
}

namespace Kelbo::Scenes {

// `building` is an entry of data/Catch.product/buildings.json, as "Generator/sawmill".
struct BuildingPlace {
  std::string guid;  // of the place, for the save
  std::string building;
  Engine::Vector2 pad{0, -1.7f};  // from the building
  Feature requiredFeature = Feature::None;
};
// Only the place and its pad.
CatchBuildingSlot& AddBuildingSlot(Engine::SceneObject& object, const BuildingPlace& place);
// With a picture, "catch/…", in place of its site once it is built.
CatchBuildingSlot& AddBuilding(Engine::SceneObject& world, const Engine::Vector2& position,
                               const BuildingPlace& place, const std::string& picture);
// Somebody who offers the quests of an "InWorldQuestNode/…", and takes what they want.
void AddQuestGiver(Engine::SceneObject& world, const Engine::Vector2& position, const BuildingPlace& place,
                   const std::string& picture);
CatchBuildingSlot& AddBridge(Engine::SceneObject& world, const Engine::Vector2& from,
                             const Engine::Vector2& to, float width, const BuildingPlace& place);

// How builders move. Before worlds are built.
void DeclareCatchBuildings(Engine::AssetStore& assets);

}  // namespace Kelbo::Scenes
