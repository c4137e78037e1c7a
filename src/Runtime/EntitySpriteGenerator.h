#pragma once

#include <memory>
#include <vector>

#include "Engine/Core/Task.h"
#include "Engine/Scene/Component.h"

namespace Kelbo {

class Entity;
class Instance;
class InstanceFactory;

// Takes pictures of entities for the editor's lists.
class EntitySpriteGenerator final : public Engine::Component {
 public:
  Engine::Ref<InstanceFactory> instanceFactory;
  int spriteDimension = 128;  // pixels

  Engine::Task<> GenerateEntitySprites(std::vector<std::shared_ptr<Entity>> entities);
  Engine::Task<> GenerateEntitySprite(std::shared_ptr<Entity> entity);
  void GenerateEntitySprite(Instance& instance);
};

// The same for entities of the interface.
class UIEntitySpriteGenerator final : public Engine::Component {
 public:
  int spriteDimension = 128;  // pixels
  float padding = 0;          // around the element, in pixels of the screen

  void GenerateForInstance(Instance& instance);
};

}  // namespace Kelbo
