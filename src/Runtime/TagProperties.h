#pragma once

#include <memory>

#include "RuleSystem/Tags.h"
#include "Runtime/PropertyFor.h"

namespace Engine {
class AssetStore;
}

namespace Kelbo {

// Declares the kinds of this file.
void RegisterTagProperties(Engine::AssetStore& assets);

// What an entity is, for all who ask `entity.HasProperty<PropertyTagPlayer>()`.
class InstancePropertyTag final : public InstanceProperty {};
using TagProperty = PropertyFor<InstancePropertyTag>;

// At most one entity of a game is the player, and one is the game.
class PropertyTagPlayer final : public TagProperty {
 public:
  PropertyTagPlayer();
};
class PropertyTagGame final : public TagProperty {
 public:
  PropertyTagGame();
};
// Belongs to the interface, not to a world.
class PropertyTagUI final : public TagProperty {
 public:
  PropertyTagUI();
};
// Where the player comes in.
class PropertyTagPortal final : public TagProperty {
 public:
  PropertyTagPortal();
};
class PropertyTagCamera final : public TagProperty {
 public:
  PropertyTagCamera();
};
// These only sort entities.
class PropertyTagDecor final : public TagProperty {
 public:
  PropertyTagDecor();
};
class PropertyTagNPC final : public TagProperty {
 public:
  PropertyTagNPC();
};
class PropertyTagObstacle final : public TagProperty {
 public:
  PropertyTagObstacle();
};
class PropertyTagPowerup final : public TagProperty {
 public:
  PropertyTagPowerup();
};
class PropertyTagProjectile final : public TagProperty {
 public:
  PropertyTagProjectile();
};

// Words by which rules find instances.
struct TagsSettings {
  Setting<Tags> tags{"tags", "Tags"};
};
class InstancePropertyTags final : public InstanceProperty, public TagsSettings {
 public:
  std::shared_ptr<Tags> GetTags() const { return tags.Value(); }
  // Whether the query means the instance; one without this property has no tags.
  static bool Matches(const Tags& query, const Instance& instance);

  void StartProperty(Game& game) override;
  void OnParameterUpdated() override;
  void OnInstanceDestroyed() override;
};
class PropertyTags final : public PropertyFor<InstancePropertyTags, TagsSettings> {
 public:
  PropertyTags();
};

struct InstanceMetadataSettings {
  Setting<Number> timeStarted{"timeStarted", "Started at", [](auto& type) {
                                type.defaultValue = -1;
                                type.isReadOnly = true;
                              }};
};
class InstancePropertyInstanceMetadata final : public InstanceProperty, public InstanceMetadataSettings {
 public:
  // In the game's time; below 0 before the first start.
  float TimeStarted() const { return timeStarted.Value(); }
  void StartProperty(Game& game) override;
};
class PropertyInstanceMetadata final
    : public PropertyFor<InstancePropertyInstanceMetadata, InstanceMetadataSettings> {
 public:
  PropertyInstanceMetadata();
};

// When an entity's instances run; 0 without it, lower numbers first.
struct ExecutionOrderSettings {
  SharedSetting<Number> order{"order", "Turn", [](auto& type) {
                                type.minValue = -10;
                                type.maxValue = 10;
                              }};
};
class InstancePropertyExecutionOrder final : public InstanceProperty, public ExecutionOrderSettings {};
class PropertyExecutionOrder final
    : public PropertyFor<InstancePropertyExecutionOrder, ExecutionOrderSettings> {
 public:
  PropertyExecutionOrder();
};

}  // namespace Kelbo
