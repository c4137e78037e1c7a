#include "Editor/BlockoutManager.h"

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Runtime/Instance.h"
#include "Runtime/LayerData.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/TagProperties.h"

namespace Kelbo {

using LayerData::InstanceLayer;
using LayerData::MaskOf;

void BlockoutManager::OnCreated() {
  auto& world = Engine::RenderWorld::Get();
  world.blockoutLayers = MaskOf(LayerData::Blockout);
  world.outlineLayers = MaskOf(LayerData::Outline);
  world.worldGreyscale.layers = MaskOf(LayerData::Default) | MaskOf(LayerData::Terrain);
  world.instanceGreyscale.layers =
      MaskOf(LayerData::Instances) | MaskOf(LayerData::Player) | MaskOf(LayerData::Blockout);
  // What is painted, or placed by a friend, looks like the rest at once.
  stage->onInstanceCreated.Add(*this, [this](Instance& instance) {
    const std::string& kind = instance.GetEntity().guid;
    if (_editorState->FocusMode() == EntityFocusMode::Objects || kind == _outlined)
      OutlineInstances({&instance});
    if (!_focused.empty() && kind != _focused) LayerData::SetLayer({&instance}, InstanceLayer::Blockout);
  });
}

void BlockoutManager::OnDestroyed() {
  auto& world = Engine::RenderWorld::Get();
  world.blockoutLayers = world.outlineLayers = 0;
  world.worldGreyscale = world.instanceGreyscale = {};
}

void BlockoutManager::FocusInstance(const EditorFocusState& focusState) {
  FocusAllEntities();
  // Through a game's camera one sees what players will see.
  const bool isCamera =
      focusState.instance && focusState.instance->GetEntity().HasProperty<PropertyTagCamera>();
  const EntityFocusMode mode = isCamera ? EntityFocusMode::None : focusState.entityFocusMode;
  const bool isObject = mode == EntityFocusMode::Entity || mode == EntityFocusMode::EntityStatic ||
                        mode == EntityFocusMode::Instance || mode == EntityFocusMode::Popup;
  const bool isWorldEntity = mode == EntityFocusMode::WorldEntity;
  auto& world = Engine::RenderWorld::Get();
  world.worldGreyscale.enabled = isObject;
  world.instanceGreyscale.enabled = isWorldEntity;
  if (mode == EntityFocusMode::Objects) OutlineAllEntities();
  if (!(isObject || isWorldEntity) || !focusState.instance) return;
  const Entity& entity = focusState.instance->GetEntity();
  FocusInstances(entity);
  if (focusState.entityHighlightMode == EntityHighlightMode::Instance)
    OutlineInstances({focusState.instance});
  if (focusState.entityHighlightMode != EntityHighlightMode::Entity) return;
  _outlined = entity.guid;
  OutlineInstances(stage->GetInstances(entity));
}

void BlockoutManager::FocusAllEntities() {
  _focused.clear();
  _outlined.clear();
  for (const auto& [guid, entity] : _library->entities) Blockout(*entity, false);
}

void BlockoutManager::FocusInstances(const Entity& focusedEntity) {
  _focused = focusedEntity.guid;
  for (const auto& [guid, entity] : _library->entities)
    if (entity.get() != &focusedEntity) Blockout(*entity, true);
}

void BlockoutManager::Blockout(const Entity& entity, bool blockout) {
  LayerData::SetLayer(stage->GetInstances(entity),
                      blockout ? InstanceLayer::Blockout : InstanceLayer::Normal);
}

void BlockoutManager::OutlineInstances(const Stage::InstanceList& instances) {
  LayerData::SetLayer(instances, InstanceLayer::Outline);
}

void BlockoutManager::OutlineAllEntities() {
  for (const auto& [guid, entity] : _library->entities) OutlineInstances(stage->GetInstances(*entity));
}

}  // namespace Kelbo
