#include "Runtime/TagProperties.h"

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Runtime/Game.h"
#include "Runtime/TagRegistry.h"
#include "Storage/ParameterKinds.h"

namespace Kelbo {

// ---- Markers

PropertyTagPlayer::PropertyTagPlayer() {
  guid = "d86394dd-5dbe-4254-bd54-0474ea762e6a";
  handlerName = "Player";
  description = "The one that the player moves.";
  isMarker = true;
}
PropertyTagGame::PropertyTagGame() {
  guid = "c0420647-963f-42b5-8929-0a9d7c91839c";
  handlerName = "Game";
  description = "Holds what belongs to the whole game.";
  isMarker = true;
}
PropertyTagUI::PropertyTagUI() {
  guid = "2b35dc8d-580c-4bf8-856e-c983364cee00";
  handlerName = "On screen";
  description = "Belongs to the screen, not to a world.";
}
PropertyTagPortal::PropertyTagPortal() {
  guid = "cb0f24c2-692b-451f-a4fa-bce41d634fcb";
  handlerName = "Way in";
  description = "The player comes into the world here.";
}
PropertyTagCamera::PropertyTagCamera() {
  guid = "5823abc9-4b47-4093-bbe5-2ef18f6eb475";
  handlerName = "Camera";
  description = "Says how the world is seen.";
}
PropertyTagDecor::PropertyTagDecor() {
  guid = "2ee5b6e2-b953-47ea-8cd2-bedf36b35e2a";
  handlerName = "Decoration";
  description = "Just looks nice.";
}
PropertyTagNPC::PropertyTagNPC() {
  guid = "8b7addde-7bcf-427e-a5a7-bcd026a5f7bd";
  handlerName = "Lives here";
  description = "Somebody who lives in the game.";
}
PropertyTagObstacle::PropertyTagObstacle() {
  guid = "66ba71b3-82c9-4afc-a24d-7456482ce358";
  handlerName = "Obstacle";
  description = "Stands in the way.";
}
PropertyTagPowerup::PropertyTagPowerup() {
  guid = "f414fcfc-de09-4bb0-bb58-b0e784fe65f3";
  handlerName = "Power-up";
  description = "Helps whoever takes it.";
}
PropertyTagProjectile::PropertyTagProjectile() {
  guid = "17ee8ec7-764f-482b-87ea-46eb7dcc85dc";
  handlerName = "Projectile";
  description = "Flies at somebody.";
}

// ---- Tags

void PropertyTags::Describe(Engine::Fields<PropertyTags>& f) {
  f.Base<Property>().Bind("tags", &PropertyTags::_tags);
}
void InstancePropertyTags::Describe(Engine::Fields<InstancePropertyTags>& f) {
  f.Bind("tags", &InstancePropertyTags::_tags);
}

PropertyTags::PropertyTags() {
  guid = "d3e2a0b1-f367-48ca-ac10-743553deb077";
  handlerName = "Tags";
  description = "Words by which rules find it.";
  _tags = AddParameter<TagsParameterType>("tags", "Tags", [](auto& type) { type.isPerInstance = true; });
}

bool InstancePropertyTags::Matches(const Tags& query, const Instance& instance) {
  const auto* property = instance.GetProperty<InstancePropertyTags>();
  const auto own = property ? property->GetTags() : nullptr;
  return query.Evaluate(own ? std::span(own->GetTags()) : std::span<const std::string>());
}

void InstancePropertyTags::StartProperty(Game&) {
  Engine::App::Current().assets.Get<TagRegistry>()->UpdateInstance(*this);
}
void InstancePropertyTags::OnParameterUpdated() {
  if (GetInstance().isStarted) Engine::App::Current().assets.Get<TagRegistry>()->UpdateInstance(*this);
}
void InstancePropertyTags::OnInstanceDestroyed() {
  Engine::App::Current().assets.Get<TagRegistry>()->RemoveInstance(GetInstance());
}

// ---- Age

void PropertyInstanceMetadata::Describe(Engine::Fields<PropertyInstanceMetadata>& f) {
  f.Base<Property>().Bind("timeStarted", &PropertyInstanceMetadata::_timeStarted);
}
void InstancePropertyInstanceMetadata::Describe(Engine::Fields<InstancePropertyInstanceMetadata>& f) {
  f.Bind("timeStarted", &InstancePropertyInstanceMetadata::_timeStarted);
}

PropertyInstanceMetadata::PropertyInstanceMetadata() {
  guid = "b6542691-70d9-46eb-b706-6546efd58bab";
  handlerName = "Age";
  description = "Remembers when it came into the game.";
  _timeStarted = AddParameter<NumberParameterType>("timeStarted", "Started at", [](auto& type) {
    type.defaultValue = -1;
    type.isPerInstance = true;
    type.isReadOnly = true;
  });
}

void InstancePropertyInstanceMetadata::StartProperty(Game& game) {
  if (_timeStarted.Value() < 0) _timeStarted.SetValue(game.elapsedTime);
}

// ---- Order

PropertyExecutionOrder::PropertyExecutionOrder() {
  guid = "b1994cd3-e740-43b1-b66a-db5cc574b683";
  handlerName = "Turn";
  description = "Lower numbers act first.";
  order = AddParameter<NumberParameterType>("order", "Turn", [](auto& type) {
    type.minValue = -10;
    type.maxValue = 10;
  });
}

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
