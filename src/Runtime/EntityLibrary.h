#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Core/OrderedMap.h"
#include "Runtime/Entity.h"

namespace Kelbo {

// The open game's entities, by GUID, in the order in which they were added. The
// ones with a marker property, game and player, are found without a search.
class EntityLibrary {
 public:
  using Entities = Engine::OrderedMap<std::string, std::shared_ptr<Entity>>;

  void Initialize(const std::vector<std::shared_ptr<Entity>>& entities);
  // A GUID or marker that is taken throws ArgumentError.
  void AddEntity(std::shared_ptr<Entity> entity);
  void Remove(const Entity& entity);
  void RebuildCache();

  bool IsEmpty() const { return _entities.IsEmpty(); }
  size_t Size() const { return _entities.Size(); }
  // Entries of GUID and entity.
  auto begin() const { return _entities.begin(); }
  auto end() const { return _entities.end(); }

  std::shared_ptr<Entity> GetByGuid(std::string_view guid) const {
    const std::shared_ptr<Entity>* found = _entities.Find(guid);
    return found ? *found : nullptr;
  }
  template <class T>
  std::shared_ptr<Entity> GetFirstWithProperty() const {
    if (auto cached = GetCached(Engine::Class::Of<T>())) return cached;
    return First([](const Entity& entity) { return entity.HasProperty<T>(); });
  }
  template <class T>
  std::vector<std::shared_ptr<Entity>> GetByProperty() const {
    return Where([](const Entity& entity) { return entity.HasProperty<T>(); });
  }
  std::vector<std::shared_ptr<Entity>> GetByProperty(const Property& property) const {
    return Where([&](const Entity& entity) { return entity.HasProperty(property); });
  }
  std::vector<std::shared_ptr<Entity>> GetWithAnyProperty(
      const std::vector<std::shared_ptr<Property>>& properties) const {
    return Where([&](const Entity& entity) { return entity.HasAnyProperties(properties); });
  }
  std::vector<std::shared_ptr<Entity>> GetByPrototype(const Entity& prototype) const {
    return Where([&](const Entity& entity) { return entity.Prototype().get() == &prototype; });
  }
  std::shared_ptr<Entity> GetByPrototypeGuid(std::string_view guid) const {
    return First([&](const Entity& e) { return e.Prototype() && e.Prototype()->guid == guid; });
  }

  template <class Test>
  std::shared_ptr<Entity> First(Test test) const {
    for (const auto& [guid, entity] : _entities)
      if (test(*entity)) return entity;
    return nullptr;
  }
  template <class Test>
  std::vector<std::shared_ptr<Entity>> Where(Test test) const {
    std::vector<std::shared_ptr<Entity>> found;
    for (const auto& [guid, entity] : _entities)
      if (test(*entity)) found.push_back(entity);
    return found;
  }

 private:
  std::shared_ptr<Entity> GetCached(Engine::Class propertyClass) const;

  Entities _entities;
  std::vector<std::pair<Engine::Class, std::weak_ptr<Entity>>> _perPropertyCache;
};

}  // namespace Kelbo
