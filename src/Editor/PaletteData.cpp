#include "Editor/PaletteData.h"

#include <algorithm>

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Foundation/TextUtils.h"
#include "Runtime/LevelBase.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"

namespace Kelbo {

// ---- EntityPaletteData

EntityPaletteData::Entities EntityPaletteData::PossibleEntities() const {
  Entities offered = _library->entities.Where([this](const Entity& entity) {
    return !entity.IsHidden() && entity.HasAnyProperties(requiredProperties);
  });
  const auto prototypeOf = [](const std::shared_ptr<Entity>& entity) {
    return entity->Prototype() ? entity->Prototype()->guid : std::string();
  };
  std::ranges::stable_sort(offered, [&](const auto& a, const auto& b) {
    const std::string left = prototypeOf(a), right = prototypeOf(b);
    if (left != right) return left < right;
    return FastAlphanumericComparer()(a->entityName, b->entityName);
  });
  offered.insert(offered.begin(), deleteEntityPlaceholder);
  return offered;
}

std::shared_ptr<Entity> EntityPaletteData::SelectedEntity() const {
  return PossibleEntities().at(size_t(_selectedEntityIndex));
}

void EntityPaletteData::SelectEntity(const Entity& entity) {
  const Entities offered = PossibleEntities();
  const auto found = std::ranges::find(offered, &entity, &std::shared_ptr<Entity>::get);
  if (found != offered.end()) SelectEntity(int(found - offered.begin()));
  onPaletteUpdated();
}

void EntityPaletteData::SelectEntity(int index) {
  _selectedEntityIndex = index;
  _selectedEntity.reset();
  if (index >= 0) _selectedEntity = SelectedEntity();
}

void EntityPaletteData::Refresh() {
  const Entities offered = PossibleEntities();
  const auto found = std::ranges::find(offered, _selectedEntity.lock());
  _selectedEntityIndex = found == offered.end() ? -1 : int(found - offered.begin());
}

void EntityPaletteData::EditEntity(int index) {
  SelectEntity(index);
  onEditEntity();
}

// ---- WorldPaletteData

LevelBuilderBase& WorldPaletteData::Builder() const {
  LevelBuilderBase* builder = _roomManager->Reference()->CurrentBuilder();
  if (!builder) throw Engine::MissingObjectError("There is no level to build.");
  return *builder;
}

bool WorldPaletteData::HasOwnBlocks() const {
  const auto& world = _roomManager->Reference()->CurrentWorld();
  return world && world->Level() && world->Level()->type->traits.hasOwnBlocks;
}

}  // namespace Kelbo
