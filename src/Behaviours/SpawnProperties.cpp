/*
 * Makes, swaps, shows and hides things during a run, and lets them speak. Each UpdateProperty
 * first leaves early when a setting, the timer, a touch or the objectives say that it is not yet
 * time, and then acts through the Game and its Stage. Touches come from the InstanceCollisions
 * that Describe asks for, and the objectives from InstanceObjectives. Where many instances are
 * changed at once, the code walks a list of its own from LiveInstances, because the Stage's list
 * may change meanwhile.
 */
#include "Behaviours/SpawnProperties.h"

#include "Behaviours/InstanceCollisions.h"
#include "Behaviours/InstanceSkin.h"
#include "Engine/Core/Log.h"
#include "Runtime/Game.h"
#include "Runtime/PlayLimits.h"
#include "Runtime/PropertyUpdateConfig.h"
#include "Runtime/Stage.h"

namespace Kelbo {
namespace {

// There are three ways to hide a thing: by its object, by the editor's eye, and by the
// setting of its looks. Who shows it means all of them.
bool IsShown(const Instance& instance) {
  const auto* skin = instance.GetProperty<InstanceSkin>();
  // One of the three is enough to hide it. A thing without a skin is judged by the other two.
  return instance.Object().IsActive() && instance.IsInstanceEnabled() && (!skin || skin->IsMeantToBeSeen());
}
void Show(Instance& instance) {
  instance.Object().SetActive(true);
  instance.SetInstanceEnabled(true);
  if (auto* skin = instance.GetProperty<InstanceSkin>()) skin->MeanToBeSeen();
}

// Safe to walk while instances come and go.
Stage::InstanceList LiveInstances(const Game& game, const Engine::Ref<Entity>& entity) {
  // A list of its own, not the Stage's. It is empty when no entity is set, and leaves out
  // instances that are destroyed but still listed.
  Stage::InstanceList live;
  if (!entity) return live;
  for (const auto& each : game.GetStage()->GetInstances(*entity))
    if (!game.GetStage()->IsDestroyed(each.Get())) live.push_back(each);
  return live;
}

}  // namespace

// ---- Spawning

PropertySpawn::PropertySpawn()
    : PropertyFor("593535f2-0df8-4fb7-b3b3-b4d2a598c0db", "Makes More",
                  "Makes new things, again and again.") {}

void InstancePropertySpawn::UpdateProperty(Game& game) {
  // What was made by a spawner makes nothing itself. Otherwise an entity that spawns its own kind
  // would double at each interval: 1, 2, 4, 8.
  if (!entity.Value() || isSpawned.Value()) return;
  // The timer is asked first, so it is asked at each update even while the game is too crowded to
  // take more.
  if (!timer.IsOver(interval.Value()) || game.IsCrowded()) return;
  Instance& made = game.Spawn(*entity.Value(), ChoosePosition());
  // Marked right after it is made, before it has a chance to spawn. Things without this property
  // need no mark.
  if (auto* spawner = made.GetProperty<InstancePropertySpawn>()) spawner->isSpawned.SetValue(true);
  made.Object().SetActive(true);
}

Engine::Vector3 InstancePropertySpawn::ChoosePosition() const {
  const Engine::Vector3 position = GetTransform().Position();
  if (spawnPositionStrategy.Value() == SpawnPositionStrategy::SpawnerPosition) return position;
  // A random point in a flat circle: its y becomes z, and the height stays that of the spawner.
  // With a radius of 3, the point (0.5, -0.2) moves the place by (1.5, 0, -0.6).
  const Engine::Vector2 offset = Engine::App::Current().random.InsideUnitCircle() * float(spawnRadius);
  return position + Engine::Vector3(offset.x, 0, offset.y);
}

// ---- Swapping

void InstancePropertySwapEntitiesOnCollision::Describe(
    Engine::Fields<InstancePropertySwapEntitiesOnCollision>& f) {
  // UpdateProperty uses _collisions without a check, so it relies on this requirement.
  f.Require<CollisionsProperty>(&InstancePropertySwapEntitiesOnCollision::_collisions);
}

PropertySwapEntitiesOnCollision::PropertySwapEntitiesOnCollision()
    : PropertyFor("8bc41213-2bc9-4978-8b8c-5b38208a866d", "Swap Switch",
                  "When touched, it turns things into other things.") {}

void InstancePropertySwapEntitiesOnCollision::StartProperty(Game&) {
  if (!collideWithEntity.Value())
    Engine::Log::Warning("Entity to collide with has NOT been set. Property will not run", this);
  if (!replaceWithEntity.Value())
    Engine::Log::Warning("Entity to replace with has NOT been set. Property will not run", this);
  // Both warnings are given before the property goes, so the maker learns of both gaps at once. A
  // missing target gives no warning: there is then simply nothing to swap.
  if (!collideWithEntity.Value() || !replaceWithEntity.Value()) GetInstance().DestroyProperty(*this);
}

void InstancePropertySwapEntitiesOnCollision::UpdateProperty(Game& game) {
  if (!collideWithEntity.Value() || !replaceWithEntity.Value()) return;
  if (!_collisions->GetCollided(*collideWithEntity.Value())) return;
  Stage& stage = *game.GetStage();
  // Taken before anything is made, so the loop ends even if the things turn into their own kind.
  const Stage::InstanceList olds = LiveInstances(game, targetEntity.Value());
  // All or nothing: if the whole swap does not fit, not one is swapped. With 10 already made in
  // this frame and 20 things to become ones of load 5, the sum is 10 + 100 = 110; a limit of
  // exactly 110 would still allow it. The load of those that go is not taken off.
  if (stage.LoadMadeInFrame() + olds.size() * stage.LoadOf(*replaceWithEntity.Value()) >
      PlayLimits::placedLoad)
    return game.TellOfLimit("A switch would swap more things than a world takes.");
  for (const auto& old : olds) {
    Instance& made = game.Spawn(*replaceWithEntity.Value(), old->GetTransform().Position());
    made.isSpawned = old->isSpawned;  // it takes the place of one that the maker set there
    // Last, since the place and the mark are read from the old one before.
    stage.Destroy(*old);
  }
}

// ---- Showing and hiding others

void InstancePropertySetVisibilityOnCollision::Describe(
    Engine::Fields<InstancePropertySetVisibilityOnCollision>& f) {
  // The skin is needed to hide the switch itself, the collisions to feel the touch.
  f.Require<CollisionsProperty>(&InstancePropertySetVisibilityOnCollision::_collisions)
      .Require<SkinProperty>(&InstancePropertySetVisibilityOnCollision::_skin);
}

PropertySetVisibilityOnCollision::PropertySetVisibilityOnCollision()
    : PropertyFor("bb7213b7-f730-4a42-9ec9-8f2f8d008f3c", "Show Switch",
                  "When touched, it shows or hides things.") {}

// It only hides. Making the switch visible again is left to OnParameterUpdated, which works both
// ways.
void InstancePropertySetVisibilityOnCollision::HideIfInvisible() {
  if (isInvisible.Value() && _skin) _skin->SetVisibility(false);
}
void InstancePropertySetVisibilityOnCollision::StartProperty(Game&) {
  HideIfInvisible();
  if (!collideWithEntity.Value())
    Engine::Log::Warning("Entity to collide with has NOT been set. Property will not run", this);
}
// The flag does not matter: whether turned on or off, an invisible switch is hidden again.
void InstancePropertySetVisibilityOnCollision::TogglePropertyEnabled(bool) { HideIfInvisible(); }
void InstancePropertySetVisibilityOnCollision::OnInstanceReloaded() {
  InstanceProperty::OnInstanceReloaded();
  // Before the start the switch stays in view, so that the maker can still find it.
  if (GetInstance().isStarted) HideIfInvisible();
}
void InstancePropertySetVisibilityOnCollision::OnParameterUpdated() {
  if (GetInstance().isStarted && _skin) _skin->SetVisibility(!isInvisible.Value());
}

void InstancePropertySetVisibilityOnCollision::UpdateProperty(Game& game) {
  if (!collideWithEntity.Value() || !_collisions->GetCollided(*collideWithEntity.Value())) return;
  const VisibilityControl control = visibilityControl.Value();
  for (const auto& target : LiveInstances(game, targetEntity.Value())) {
    // A switch may have its own entity as the target. It then changes the others and leaves itself
    // as it is.
    if (target == &GetInstance()) continue;
    // Toggle decides for each target by itself: of two shown and one hidden, the two vanish and
    // the one appears. Hiding uses the object alone, while Show undoes all three ways.
    if (control == VisibilityControl::TurnOn || (control == VisibilityControl::Toggle && !IsShown(*target)))
      Show(*target);
    else
      target->Object().SetActive(false);
  }
}

// ---- Showing and hiding itself

PropertySetActiveAfter::PropertySetActiveAfter()
    : PropertyFor("665f9a64-4529-42a8-9519-d6e08021b070", "Waits",
                  "Appears, or vanishes, when the player has done something.") {
  RequireProperties<CollisionsProperty>();
}

void InstancePropertySetActiveAfter::StartProperty(Game& game) {
  InstanceObjectives::StartProperty(game);
  // Starts as the opposite of what is to come: what shall appear is inactive until then. It must
  // still get its updates in that state, or it could not appear.
  Object().SetActive(!shouldSetActive.Value());
}

void InstancePropertySetActiveAfter::UpdateProperty(Game& game) {
  if (game.IsOver()) return;
  // The target has to be reached and nothing may be left over: one enemy and no collectables make
  // 1, so it goes on waiting.
  if (!IsTargetReached(game) || CountEnemies(game) + CountCollectables(game) > 0) return;
  Object().SetActive(shouldSetActive.Value());
  // It happens once. This comes last, as the property is not to be used after it.
  GetInstance().DestroyProperty(*this);
}

// ---- Speaking

void InstancePropertyDialogue::Describe(Engine::Fields<InstancePropertyDialogue>& f) {
  f.Require<CollisionsProperty>(&InstancePropertyDialogue::_collisions);
}

PropertyDialogue::PropertyDialogue()
    : PropertyFor("0f889e36-6444-4671-af91-665304487fc4", "Speaks",
                  "Says something to the player who touches it.") {}

void InstancePropertyDialogue::UpdateProperty(Game& game) {
  // The cooldown starts at 0, so the first touch speaks at once. Said at 10 with a duration of 3,
  // the text can come again from 13 on, not before, even if the player stays in touch.
  if (text.Value().empty() || game.elapsedTime < _cooldown || !_collisions->CollidesWithPlayer()) return;
  game.ShowDialogue(GetInstance(), text.Value(), showDuration);
  _cooldown = game.elapsedTime + showDuration;
}

// The PropertyUpdateConfig must be among the assets already, for its groups are extended here
// without a check.
void RegisterSpawnProperties(Engine::AssetStore& assets) {
  assets.Declare<PropertySpawn>("Spawn");
  assets.Declare<PropertySwapEntitiesOnCollision>("SwapEntitiesOnCollision");
  // After the look that it may hide, whichever of the two was learned first.
  assets.Get<PropertyUpdateConfig>()->explicitUpdateGroups.push_back(
      {"Hides looks", {assets.Declare<PropertySetVisibilityOnCollision>("SetVisibilityOnCollision")}});
  assets.Declare<PropertySetActiveAfter>("SetActiveAfter");
  assets.Declare<PropertyDialogue>("Dialogue");
}

}  // namespace Kelbo
