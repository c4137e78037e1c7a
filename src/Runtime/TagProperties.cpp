/*
 * Defines properties that mark what an entity is, and declares them to the asset store. Many are
 * only a GUID, a title and a description here, and other code asks whether an entity has them, as
 * Stage does for the player, the game, the interface and portals. Tags and age also act on
 * instances: tags keep the registry in step from start to destruction, and age stores the time of
 * the first start.
 */
#include "Runtime/TagProperties.h"

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Runtime/Game.h"
#include "Runtime/TagRegistry.h"

namespace Kelbo {

// ---- Markers

PropertyTagPlayer::PropertyTagPlayer()
    : PropertyFor("d86394dd-5dbe-4254-bd54-0474ea762e6a", "Player", "The one that the player moves.") {
  // Of the constructors here only this one and that of the game set this; the interface tag does
  // not, though Stage treats it as global too.
  isMarker = true;
}
PropertyTagGame::PropertyTagGame()
    : PropertyFor("c0420647-963f-42b5-8929-0a9d7c91839c", "Game", "Holds what belongs to the whole game.") {
  isMarker = true;
}
PropertyTagUI::PropertyTagUI()
    : PropertyFor("2b35dc8d-580c-4bf8-856e-c983364cee00", "On screen",
                  "Belongs to the screen, not to a world.") {}
PropertyTagPortal::PropertyTagPortal()
    : PropertyFor("cb0f24c2-692b-451f-a4fa-bce41d634fcb", "Way in", "The player comes into the world here.") {
}
PropertyTagCamera::PropertyTagCamera()
    : PropertyFor("5823abc9-4b47-4093-bbe5-2ef18f6eb475", "Camera", "Says how the world is seen.") {}
PropertyTagDecor::PropertyTagDecor()
    : PropertyFor("2ee5b6e2-b953-47ea-8cd2-bedf36b35e2a", "Decoration", "Just looks nice.") {}
PropertyTagNPC::PropertyTagNPC()
    : PropertyFor("8b7addde-7bcf-427e-a5a7-bcd026a5f7bd", "Lives here", "Somebody who lives in the game.") {}
PropertyTagObstacle::PropertyTagObstacle()
    : PropertyFor("66ba71b3-82c9-4afc-a24d-7456482ce358", "Obstacle", "Stands in the way.") {}
PropertyTagPowerup::PropertyTagPowerup()
    : PropertyFor("f414fcfc-de09-4bb0-bb58-b0e784fe65f3", "Power-up", "Helps whoever takes it.") {}
PropertyTagProjectile::PropertyTagProjectile()
    : PropertyFor("17ee8ec7-764f-482b-87ea-46eb7dcc85dc", "Projectile", "Flies at somebody.") {}

// ---- Tags

PropertyTags::PropertyTags()
    : PropertyFor("d3e2a0b1-f367-48ca-ac10-743553deb077", "Tags", "Words by which rules find it.") {}

// An instance without tags is tested against an empty list instead of being refused, so the query
// itself decides whether it matches.
bool InstancePropertyTags::Matches(const Tags& query, const Instance& instance) {
  const auto* property = instance.GetProperty<InstancePropertyTags>();
  const auto own = property ? property->GetTags() : nullptr;
  return query.Evaluate(own ? std::span(own->GetTags()) : std::span<const std::string>());
}

void InstancePropertyTags::StartProperty(Game&) { StateOf<TagRegistry>()->UpdateInstance(*this); }
void InstancePropertyTags::OnParameterUpdated() {
  // Changes before the start need no update, because StartProperty hands the property to the
  // registry then.
  if (GetInstance().isStarted) StateOf<TagRegistry>()->UpdateInstance(*this);
}
void InstancePropertyTags::OnInstanceDestroyed() { StateOf<TagRegistry>()->RemoveInstance(GetInstance()); }

// ---- Age

PropertyInstanceMetadata::PropertyInstanceMetadata()
    : PropertyFor("b6542691-70d9-46eb-b706-6546efd58bab", "Age", "Remembers when it came into the game.") {}

void InstancePropertyInstanceMetadata::StartProperty(Game& game) {
  // A negative value means not set yet. An instance that began at 12 and is started again at 40
  // keeps 12, and a start at 0 counts as set.
  if (timeStarted.Value() < 0) timeStarted.SetValue(game.elapsedTime);
}

// ---- Order

PropertyExecutionOrder::PropertyExecutionOrder()
    : PropertyFor("b1994cd3-e740-43b1-b66a-db5cc574b683", "Turn", "Lower numbers act first.") {}

// A new property class needs its line here too. The names differ from the titles above:
// "TagPortal" is titled "Way in".
void RegisterTagProperties(Engine::AssetStore& assets) {
  assets.Declare<PropertyTagPlayer>("Player");
  assets.Declare<PropertyTagGame>("Game");
  assets.Declare<PropertyTagUI>("UI");
  assets.Declare<PropertyTagPortal>("TagPortal");
  assets.Declare<PropertyTagCamera>("Camera");
  assets.Declare<PropertyTagDecor>("Decor");
  assets.Declare<PropertyTagNPC>("NPC");
  assets.Declare<PropertyTagObstacle>("Obstacle");
  assets.Declare<PropertyTagPowerup>("Powerup");
  assets.Declare<PropertyTagProjectile>("Projectile");
  assets.Declare<PropertyTags>("Tags");
  assets.Declare<PropertyInstanceMetadata>("InstanceMetadata");
  assets.Declare<PropertyExecutionOrder>("ExecutionOrder");
}

}  // namespace Kelbo
