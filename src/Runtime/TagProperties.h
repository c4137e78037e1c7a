#pragma once

#include <memory>

#include "RuleSystem/Tags.h"
#include "Runtime/InstanceParameter.h"
#include "Runtime/PropertyOf.h"

namespace Engine {
class AssetStore;
}

namespace Kelbo {

class NumberParameterType;
class TagsParameterType;

// Declares the kinds of this file.
void RegisterTagProperties(Engine::AssetStore& assets);

// What an entity is, for all who ask `entity.HasProperty<PropertyTagPlayer>()`.
class InstancePropertyTag final : public InstanceProperty {};
template <class Marker>
using TagProperty = PropertyOf<Marker, InstancePropertyTag>;

// At most one entity of a game is the player, and one is the game.
class PropertyTagPlayer final : public TagProperty<PropertyTagPlayer> {
 public:
  PropertyTagPlayer();
};
class PropertyTagGame final : public TagProperty<PropertyTagGame> {
 public:
  PropertyTagGame();
};
// Belongs to the interface, not to a world.
class PropertyTagUI final : public TagProperty<PropertyTagUI> {
 public:
  PropertyTagUI();
};
// Where the player comes in.
class PropertyTagPortal final : public TagProperty<PropertyTagPortal> {
 public:
  PropertyTagPortal();
};
class PropertyTagCamera final : public TagProperty<PropertyTagCamera> {
 public:
  PropertyTagCamera();
};
// These only sort entities.
class PropertyTagDecor final : public TagProperty<PropertyTagDecor> {
 public:
  PropertyTagDecor();
};
class PropertyTagNPC final : public TagProperty<PropertyTagNPC> {
 public:
  PropertyTagNPC();
};
class PropertyTagObstacle final : public TagProperty<PropertyTagObstacle> {
 public:
  PropertyTagObstacle();
};
class PropertyTagPowerup final : public TagProperty<PropertyTagPowerup> {
 public:
  PropertyTagPowerup();
};
class PropertyTagProjectile final : public TagProperty<PropertyTagProjectile> {
 public:
  PropertyTagProjectile();
};

// Words by which rules find instances.
class InstancePropertyTags final : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<InstancePropertyTags>& f);

  std::shared_ptr<Tags> GetTags() const { return _tags.Value(); }
  // Whether the query means the instance; one without this property has no tags.
  static bool Matches(const Tags& query, const Instance& instance);

  void StartProperty(Game& game) override;
  void OnParameterUpdated() override;
  void OnInstanceDestroyed() override;

 private:
  InstanceParameter<std::shared_ptr<Tags>> _tags;
};
class PropertyTags final : public PropertyOf<PropertyTags, InstancePropertyTags> {
 public:
  static void Describe(Engine::Fields<PropertyTags>& f);
  PropertyTags();

 private:
  std::shared_ptr<TagsParameterType> _tags;
};

class InstancePropertyInstanceMetadata final : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<InstancePropertyInstanceMetadata>& f);

  // In the game's time; below 0 before the first start.
  float TimeStarted() const { return _timeStarted.Value(); }
  void StartProperty(Game& game) override;

 private:
  InstanceParameter<Number> _timeStarted;
};
class PropertyInstanceMetadata final
    : public PropertyOf<PropertyInstanceMetadata, InstancePropertyInstanceMetadata> {
 public:
  static void Describe(Engine::Fields<PropertyInstanceMetadata>& f);
  PropertyInstanceMetadata();

 private:
  std::shared_ptr<NumberParameterType> _timeStarted;
};

// When an entity's instances run; 0 without it, lower numbers first.
class InstancePropertyExecutionOrder final : public InstanceProperty {};
class PropertyExecutionOrder final
    : public PropertyOf<PropertyExecutionOrder, InstancePropertyExecutionOrder> {
 public:
  PropertyExecutionOrder();
  std::shared_ptr<NumberParameterType> order;
};

}  // namespace Kelbo
