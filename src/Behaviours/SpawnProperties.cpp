#include "Behaviours/SpawnProperties.h"

#include "Behaviours/InstanceCollisions.h"
#include "Behaviours/InstanceSkin.h"
#include "Behaviours/ParameterSetup.h"
#include "Engine/Core/Log.h"
#include "Runtime/Game.h"
#include "Runtime/Stage.h"

namespace Kelbo {
namespace {

// There are three ways to hide a thing: by its object, by the editor's eye, and by the
// setting of its looks. Who shows it means all of them.
bool IsShown(const Instance& instance) {
  const auto* skin = instance.GetProperty<InstanceSkin>();
  return instance.Object().IsActive() && instance.IsInstanceEnabled() && (!skin || skin->IsMeantToBeSeen());
}
void Show(Instance& instance) {
  instance.Object().SetActive(true);
  instance.SetInstanceEnabled(true);
  if (auto* skin = instance.GetProperty<InstanceSkin>()) skin->MeanToBeSeen();
}

// Safe to walk while instances come and go.
Stage::InstanceList LiveInstances(const Game& game, const Engine::Ref<Entity>& entity) {
  Stage::InstanceList live;
  if (!entity) return live;
  for (const auto& each : game.GetStage()->GetInstances(*entity))
    if (!game.GetStage()->IsDestroyed(each.Get())) live.push_back(each);
  return live;
}

}  // namespace

// ---- Spawning

void PropertySpawn::Describe(Engine::Fields<PropertySpawn>& f) {
  f.Base<Property>()
      .Bind("entity", &PropertySpawn::_entity)
      .Bind("interval", &PropertySpawn::_interval)
      .Bind("spawnPositionStrategy", &PropertySpawn::_spawnPositionStrategy)
      .Bind("isSpawned", &PropertySpawn::_isSpawned)
      .Bind("timer", &PropertySpawn::_timer)
      .Bind("spawnRadius", &PropertySpawn::spawnRadius);
}
void InstancePropertySpawn::Describe(Engine::Fields<InstancePropertySpawn>& f) {
  f.Bind("entity", &InstancePropertySpawn::_entity)
      .Bind("interval", &InstancePropertySpawn::_interval)
      .Bind("spawnPositionStrategy", &InstancePropertySpawn::_spawnPositionStrategy)
      .Bind("isSpawned", &InstancePropertySpawn::_isSpawned)
      .Bind("timer", &InstancePropertySpawn::_timer)
      .Bind("spawnRadius", &InstancePropertySpawn::_spawnRadius);
}

PropertySpawn::PropertySpawn() {
  guid = "593535f2-0df8-4fb7-b3b3-b4d2a598c0db";
  handlerName = "Makes More";
  description = "Makes new things, again and again.";
  _entity = AddParameter<EntityParameterType>("entity", "What", PerInstance);
  _interval =
      AddParameter<NumberParameterType>("interval", "Every so many seconds", NumberBetween(0.5f, 60, 3));
  _spawnPositionStrategy = AddParameter<TypedEnumParameterType<SpawnPositionStrategy>>(
      "spawnPositionStrategy", "Where", Choice(SpawnPositionStrategy::SpawnerPosition));
  _isSpawned = AddParameter<BoolParameterType>("isSpawned", "Was made by another", Memory(false));
  _timer = AddParameter<NumberParameterType>("timer", "Seconds so far", InstanceTimer::SetUp);
}

void InstancePropertySpawn::UpdateProperty(Game& game) {
  if (!_entity.Value() || _isSpawned.Value()) return;
  if (!_timer.IsOver(_interval.Value()) || game.IsCrowded()) return;
  Instance& made = game.Spawn(*_entity.Value(), ChoosePosition());
  if (auto* spawner = made.GetProperty<InstancePropertySpawn>()) spawner->_isSpawned.SetValue(true);
  made.Object().SetActive(true);
}

Engine::Vector3 InstancePropertySpawn::ChoosePosition() const {
  const Engine::Vector3 position = GetTransform().Position();
  if (_spawnPositionStrategy.Value() == SpawnPositionStrategy::SpawnerPosition) return position;
  const Engine::Vector2 offset = Engine::App::Current().random.InsideUnitCircle() * float(_spawnRadius);
  return position + Engine::Vector3(offset.x, 0, offset.y);
}

// ---- Swapping

void PropertySwapEntitiesOnCollision::Describe(Engine::Fields<PropertySwapEntitiesOnCollision>& f) {
  f.Base<Property>()
      .Bind("collideWithEntity", &PropertySwapEntitiesOnCollision::_collideWithEntity)
      .Bind("targetEntity", &PropertySwapEntitiesOnCollision::_targetEntity)
      .Bind("replaceWithEntity", &PropertySwapEntitiesOnCollision::_replaceWithEntity);
}
void InstancePropertySwapEntitiesOnCollision::Describe(
    Engine::Fields<InstancePropertySwapEntitiesOnCollision>& f) {
  f.Bind("collideWithEntity", &InstancePropertySwapEntitiesOnCollision::_collideWithEntity)
      .Bind("targetEntity", &InstancePropertySwapEntitiesOnCollision::_targetEntity)
      .Bind("replaceWithEntity", &InstancePropertySwapEntitiesOnCollision::_replaceWithEntity)
      .Require<CollisionsProperty>(&InstancePropertySwapEntitiesOnCollision::_collisions);
}

PropertySwapEntitiesOnCollision::PropertySwapEntitiesOnCollision() {
  guid = "8bc41213-2bc9-4978-8b8c-5b38208a866d";
  handlerName = "Swap Switch";
  description = "When touched, it turns things into other things.";
  _collideWithEntity =
      AddParameter<EntityParameterType>("collideWithEntity", "Who must touch it", PerInstance);
  _targetEntity = AddParameter<EntityParameterType>("targetEntity", "Turns every", PerInstance);
  _replaceWithEntity = AddParameter<EntityParameterType>("replaceWithEntity", "Into", PerInstance);
}

void InstancePropertySwapEntitiesOnCollision::StartProperty(Game&) {
  if (!_collideWithEntity.Value())
    Engine::Log::Warning("Entity to collide with has NOT been set. Property will not run", this);
  if (!_replaceWithEntity.Value())
    Engine::Log::Warning("Entity to replace with has NOT been set. Property will not run", this);
  if (!_collideWithEntity.Value() || !_replaceWithEntity.Value()) GetInstance().DestroyProperty(*this);
}

void InstancePropertySwapEntitiesOnCollision::UpdateProperty(Game& game) {
  if (!_collideWithEntity.Value() || !_replaceWithEntity.Value()) return;
  if (!_collisions->GetCollided(*_collideWithEntity.Value())) return;
  for (const auto& old : LiveInstances(game, _targetEntity.Value())) {
    const Engine::Transform& place = old->GetTransform();
    Instance& made = game.Spawn(*_replaceWithEntity.Value(), place.Position(), place.Euler());
    made.SetSize(place.LocalScale());
    made.isSpawned = old->isSpawned;  // it takes the place of one that the maker set there
    game.GetStage()->Destroy(*old);
  }
}

// ---- Showing and hiding others

void PropertySetVisibilityOnCollision::Describe(Engine::Fields<PropertySetVisibilityOnCollision>& f) {
  f.Base<Property>()
      .Bind("collideWithEntity", &PropertySetVisibilityOnCollision::_collideWithEntity)
      .Bind("targetEntity", &PropertySetVisibilityOnCollision::_targetEntity)
      .Bind("visibilityControl", &PropertySetVisibilityOnCollision::_visibilityControl)
      .Bind("isInvisible", &PropertySetVisibilityOnCollision::_isInvisible);
}
void InstancePropertySetVisibilityOnCollision::Describe(
    Engine::Fields<InstancePropertySetVisibilityOnCollision>& f) {
  f.Bind("collideWithEntity", &InstancePropertySetVisibilityOnCollision::_collideWithEntity)
      .Bind("targetEntity", &InstancePropertySetVisibilityOnCollision::_targetEntity)
      .Bind("visibilityControl", &InstancePropertySetVisibilityOnCollision::_visibilityControl)
      .Bind("isInvisible", &InstancePropertySetVisibilityOnCollision::_isInvisible)
      .Require<CollisionsProperty>(&InstancePropertySetVisibilityOnCollision::_collisions)
      .Require<SkinProperty>(&InstancePropertySetVisibilityOnCollision::_skin);
}

PropertySetVisibilityOnCollision::PropertySetVisibilityOnCollision() {
  guid = "bb7213b7-f730-4a42-9ec9-8f2f8d008f3c";
  handlerName = "Show Switch";
  description = "When touched, it shows or hides things.";
  _collideWithEntity =
      AddParameter<EntityParameterType>("collideWithEntity", "Who must touch it", PerInstance);
  _visibilityControl = AddParameter<TypedEnumParameterType<VisibilityControl>>(
      "visibilityControl", "What it does", Choice(VisibilityControl::Toggle));
  _targetEntity = AddParameter<EntityParameterType>("targetEntity", "With every", PerInstance);
  _isInvisible = AddParameter<BoolParameterType>("isInvisible", "The switch",
                                                 Switch(false, "Is invisible", "Can be seen"));
}

void InstancePropertySetVisibilityOnCollision::HideIfInvisible() {
  if (_isInvisible.Value() && _skin) _skin->SetVisibility(false);
}
void InstancePropertySetVisibilityOnCollision::StartProperty(Game&) {
  HideIfInvisible();
  if (!_collideWithEntity.Value())
    Engine::Log::Warning("Entity to collide with has NOT been set. Property will not run", this);
}
void InstancePropertySetVisibilityOnCollision::TogglePropertyEnabled(bool) { HideIfInvisible(); }
void InstancePropertySetVisibilityOnCollision::OnInstanceReloaded() {
  InstanceProperty::OnInstanceReloaded();
  if (GetInstance().isStarted) HideIfInvisible();
}
void InstancePropertySetVisibilityOnCollision::OnParameterUpdated() {
  if (GetInstance().isStarted && _skin) _skin->SetVisibility(!_isInvisible.Value());
}

void InstancePropertySetVisibilityOnCollision::UpdateProperty(Game& game) {
  if (!_collideWithEntity.Value() || !_collisions->GetCollided(*_collideWithEntity.Value())) return;
  const VisibilityControl control = _visibilityControl.Value();
  for (const auto& target : LiveInstances(game, _targetEntity.Value())) {
    if (target == &GetInstance()) continue;
    if (control == VisibilityControl::TurnOn || (control == VisibilityControl::Toggle && !IsShown(*target)))
      Show(*target);
    else
      target->Object().SetActive(false);
  }
}

// ---- Showing and hiding itself

void PropertySetActiveAfter::Describe(Engine::Fields<PropertySetActiveAfter>& f) {
  f.Base<ObjectivesProperty>().Bind("shouldSetActive", &PropertySetActiveAfter::_shouldSetActive);
}
void InstancePropertySetActiveAfter::Describe(Engine::Fields<InstancePropertySetActiveAfter>& f) {
  f.Base<InstanceObjectives>().Bind("shouldSetActive", &InstancePropertySetActiveAfter::_shouldSetActive);
}

PropertySetActiveAfter::PropertySetActiveAfter() {
  guid = "665f9a64-4529-42a8-9519-d6e08021b070";
  handlerName = "Waits";
  description = "Appears, or vanishes, when the player has done something.";
  RequireProperties<CollisionsProperty>();
  _shouldSetActive =
      AddParameter<BoolParameterType>("shouldSetActive", "Then it", Switch(true, "Appears", "Vanishes"));
  AddObjectives();
}

void InstancePropertySetActiveAfter::StartProperty(Game& game) {
  InstanceObjectives::StartProperty(game);
  Object().SetActive(!_shouldSetActive);
}

void InstancePropertySetActiveAfter::UpdateProperty(Game& game) {
  if (game.IsOver()) return;
  // Who stands before a closed door wants to know what it waits for.
  const auto* touched = GetInstance().GetProperty<InstanceCollisions>();
  if (!_shouldSetActive && touched && touched->CollidesWithPlayer())
    if (const std::string missing = DescribeMissing(game); !missing.empty()) game.ShowMessage(missing);
  if (!IsTargetReached(game) || CountEnemies(game) + CountCollectables(game) > 0) return;
  Object().SetActive(_shouldSetActive);
  GetInstance().DestroyProperty(*this);
}

// ---- Speaking

void PropertyDialogue::Describe(Engine::Fields<PropertyDialogue>& f) {
  f.Base<Property>()
      .Bind("text", &PropertyDialogue::_text)
      .Bind("showDuration", &PropertyDialogue::showDuration);
}
void InstancePropertyDialogue::Describe(Engine::Fields<InstancePropertyDialogue>& f) {
  f.Bind("text", &InstancePropertyDialogue::_text)
      .Bind("showDuration", &InstancePropertyDialogue::_showDuration)
      .Require<CollisionsProperty>(&InstancePropertyDialogue::_collisions);
}

PropertyDialogue::PropertyDialogue() {
  guid = "0f889e36-6444-4671-af91-665304487fc4";
  handlerName = "Speaks";
  description = "Says something to the player who touches it.";
  _text = AddParameter<StringParameterType>("text", "Says", [](auto& type) {
    type.defaultValue = "Hello!";
    type.isPerInstance = true;
  });
}

void InstancePropertyDialogue::UpdateProperty(Game& game) {
  if (_text.Value().empty() || game.elapsedTime < _cooldown || !_collisions->CollidesWithPlayer()) return;
  game.ShowDialogue(_text.Value(), _showDuration);
  _cooldown = game.elapsedTime + _showDuration;
}

void RegisterSpawnProperties(Engine::AssetStore& assets) {
  assets.Declare<PropertySpawn>("Spawn");
  assets.Declare<PropertySwapEntitiesOnCollision>("SwapEntitiesOnCollision");
  assets.Declare<PropertySetVisibilityOnCollision>("SetVisibilityOnCollision");
  assets.Declare<PropertySetActiveAfter>("SetActiveAfter");
  assets.Declare<PropertyDialogue>("Dialogue");
}

}  // namespace Kelbo
