#include "Runtime/EntityLibrary.h"

#include "Engine/Core/Log.h"

namespace Kelbo {

namespace {

std::vector<Engine::Class> MarkersOf(const Entity& entity) {
  std::vector<Engine::Class> markers;
  for (const auto& state : entity.Properties())
    if (const auto& property = state->GetProperty(); property && property->isMarker)
      markers.push_back(Engine::Class::Of(*property));
  return markers;
}

}  // namespace

// In a stored game, of two entities with one GUID only the first can be kept.
void EntityLibrary::Initialize(const std::vector<std::shared_ptr<Entity>>& entities) {
  _entities.Clear();
  _perPropertyCache.clear();
  for (const auto& entity : entities) try {
      AddEntity(entity);
    } catch (const Engine::ArgumentError& error) {
      Engine::Log::Exception(error);
    }
}

void EntityLibrary::AddEntity(std::shared_ptr<Entity> entity) {
  // References store the GUID, and an empty one stands for nothing.
  if (entity->guid.empty()) throw Engine::ArgumentError("An entity without a GUID: " + entity->entityName);
  auto markers = MarkersOf(*entity);
  for (Engine::Class marker : markers)
    if (GetCached(marker)) throw Engine::ArgumentError("Another entity has " + marker.Name() + " already.");
  std::string guid = entity->guid;
  if (!_entities.Insert(guid, entity))
    throw Engine::ArgumentError("There is already an entity with guid " + guid + ".");
  for (Engine::Class marker : markers) _perPropertyCache.emplace_back(marker, entity);
}

void EntityLibrary::Remove(const Entity& entity) {
  std::erase_if(_perPropertyCache, [&](const auto& cached) { return cached.second.lock().get() == &entity; });
  _entities.Erase(entity.guid);
}

// A stored game with several players still loads; the first one counts.
void EntityLibrary::RebuildCache() {
  _perPropertyCache.clear();
  for (const auto& [guid, entity] : _entities)
    for (Engine::Class marker : MarkersOf(*entity)) {
      if (!GetCached(marker))
        _perPropertyCache.emplace_back(marker, entity);
      else
        Engine::Log::Error("A second entity has " + marker.Name() + ": " + entity->entityName);
    }
}

std::shared_ptr<Entity> EntityLibrary::GetCached(Engine::Class propertyClass) const {
  for (const auto& [marker, cached] : _perPropertyCache)
    if (marker == propertyClass)
      if (auto entity = cached.lock(); entity && entity->HasProperty(marker)) return entity;
  return nullptr;
}

}  // namespace Kelbo
