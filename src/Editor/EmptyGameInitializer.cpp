#include "Editor/EmptyGameInitializer.h"

#include <algorithm>
#include <utility>

#include "Builders/Voxel/BlockPalette.h"
#include "Database/CurrentGame.h"
#include "Editor/Companions.h"
#include "Editor/OpenGame.h"
#include "Editor/WorldGrid.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Runtime/EntitySpriteGenerator.h"
#include "Runtime/Instance.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/TagProperties.h"
#include "Runtime/WorldTemplate.h"
#include "Storage/GameData.h"

namespace Kelbo {

void EmptyGameInitializer::InitializeIfEmpty() {
  RoomManager& rooms = *editor->roomManager;
  EntityLibrary& entities = editor->library->entities;
  if (rooms.GetWorlds().empty() && !rooms.CurrentWorld()) {
    // Its blocks come first; the world is made of them.
    VoxelLevelEditor::BlockPalette().Update();
    rooms.AddWorld(worldTemplate->CreateWorld({}, *editor->library));
    if (!entities.GetFirstWithProperty<PropertyTagUI>()) InjectDefaultUIEntities();
  }
  rooms.RenderWorld(rooms.CurrentWorld());
  editor->stage->LoadWorld(*rooms.CurrentWorld(), rooms.GetView(), entities);
  rooms.ToggleShadows(false);
  GenerateUIEntitySprites();
  EnsureInstance<PropertyTagPlayer>({});
  if (!std::exchange(StateOf<CurrentGame>()->GetGameData()->isMended, true)) {
    WorldGrid::FreeHero(rooms, entities);
    Companions::BringControlsOfWeapons(*editor);
  }
  _game->Open(rooms);
}

void EmptyGameInitializer::InjectDefaultUIEntities() const {
  EntityLibrary& entities = editor->library->entities;
  for (const auto& prototype : editor->library->defaultUIPrototypes) {
    const auto entity = prototype->Clone(Entity::GenerateName(prototype->entityName, *prototype, entities));
    entities.AddEntity(entity);
    entity->ValidateParameterValues();
    // Only to store it; the stage is filled later.
    Instance& instance = editor->stage->CreateInstance(entity, Engine::Vector3());
    editor->roomManager->GetView().AddOrUpdateInfo(instance);
    editor->stage->DestroyImmediate(instance);
  }
}

void EmptyGameInitializer::GenerateUIEntitySprites() const {
  for (const auto& instance : editor->stage->Instances())
    if (instance->GetEntity().HasProperty<PropertyTagUI>()) try {
        uiEntitySpriteGenerator->GenerateForInstance(*instance);
      } catch (const Engine::Error&) {
        // One without a picture does not keep the game closed.
        Engine::Log::CurrentException(this);
      }
}

template <class T>
void EmptyGameInitializer::EnsureInstance(Engine::Vector3 position) const {
  const auto entities = editor->library->entities.GetByProperty<T>();
  if (entities.empty())
    return Engine::Log::Error("Could not find any entities of type " + Engine::Class::Of<T>().Name() +
                              " to spawn");
  for (const auto& world : editor->roomManager->GetWorlds())
    for (const auto& entity : entities)
      if (world->HasInstance(entity->guid)) return;
  Instance& instance = editor->stage->CreateInstance(entities.front(), position);
  editor->roomManager->CurrentWorld()->AddOrUpdateInfo(instance);
  if (editor->tooltipManager) editor->tooltipManager->AddTooltip(instance, true);
}

}  // namespace Kelbo
