/*
 * Makes the instances of a world from their descriptors, keeps them listed and takes them away
 * again. Loading gathers the descriptors, drops what is beyond the limit if the stage is bounded,
 * and creates the rest through CreateInstance, which lists each one and notes the player and the
 * timer. `_instances` and `_instanceLookup` hold the same instances, once in order and once by
 * entity, so they have to change together; `_missing` counts what a limit took. Destroy only marks
 * and queues, and OnLateUpdate does the removal at the end of the frame.
 */
#include "Runtime/Stage.h"

#include <algorithm>

#include "Behaviours/InstanceSkinUI.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Interface/RectTransform.h"
#include "Runtime/InstanceFactory.h"
#include "Runtime/InstanceInterfaces.h"
#include "Runtime/Model.h"
#include "Runtime/PlayLimits.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/TagProperties.h"
#include "Runtime/UIContainer.h"
#include "Runtime/World.h"

namespace Kelbo {

// Nothing that fails for one instance may keep the others from their game.
template <class Call>
static void Attempt(const std::string& name, Call call) {
  // Cancellation is caught first and ends the call without a log line. Something thrown that is
  // not a std::exception still passes through.
  try {
    call();
  } catch (const Engine::CancelledError&) {
    // It is gone meanwhile.
  } catch (const std::exception& error) {
    Engine::Log::Error(name + ": " + error.what());
  }
}

// An instance about to be made: the entity found for it and a descriptor of its own, so that the
// limit can be applied before any object exists.
struct Stage::Coming {
  std::shared_ptr<Entity> entity;
  InstanceDescriptor descriptor;
};

bool Stage::IsGlobal(const Entity& entity) {
  return entity.HasProperty<PropertyTagPlayer>() || entity.HasProperty<PropertyTagGame>() ||
         entity.HasProperty<PropertyTagUI>();
}

// ---- Worlds

void Stage::LoadWorld(World& world, View& view, const EntityLibrary& entities) {
  // Does not start anything; that takes a call of StartInstances. ChangeWorld goes straight to
  // LoadInstances and so does not raise this event.
  LoadInstances(world, view, entities, true);
  onRoomInstancesLoaded();
}

void Stage::LoadInstances(World& world, View& view, const EntityLibrary& entities, bool loadGlobal) {
  // CreateInstance sets it again if this load makes a timer. If it stays null, ChangeWorld falls
  // back on a timer among the global instances.
  gameTimer = nullptr;
  std::vector<Coming> coming;
  Expect(world, entities, loadGlobal, "world", coming);
  Expect(view, entities, loadGlobal, "view", coming);
  if (isBounded) LeaveOutExcess(coming);
  for (const Coming& each : coming)
    Attempt(each.descriptor.info.name, [&] { CreateInstance(each.entity, each.descriptor); });
  // Those that have no stored place stand in a row. With a Right of (1, 0, 0) the first gets x =
  // 2, the next x = 3; an entry that turns out not to be needed still uses up its place.
  Engine::Vector3 place(1, 0, 0);
  for (const auto& prototype : preloadPrototypes)
    EnsureFromPrototype(*prototype, world, entities, place += Engine::Vector3::Right);
  for (const auto& entity : world.GetPerWorldEntities())
    EnsurePerWorldInstance(entity, world, place += Engine::Vector3::Right);
  if (uiContainer) uiContainer->UpdateInstancesEnabled();
}

// As copies: what behaviours do when they are made may change the list.
void Stage::Expect(const RuntimeInstanceList& list, const EntityLibrary& entities, bool loadGlobal,
                   const char* place, std::vector<Coming>& coming) {
  // A descriptor with a missing count above 0 is no instance but stands for that many left out
  // earlier, as SaveInstances writes them. It only adds to `_missing`, whether or not global ones
  // are loaded.
  for (InstanceDescriptor& descriptor : list.GetAllInstances()) {
    const auto entity = entities.GetByGuid(descriptor.EntityGuid());
    if (!entity)
      Engine::Log::Error("Missing entity " + descriptor.EntityGuid() + " while loading " + place +
                         ". Skipping");
    else if (const auto& run = descriptor.info.run; run && run->missing > 0)
      _missing[entity.get()] += run->missing;
    else if (loadGlobal || !IsGlobal(*entity))
      coming.push_back({entity, std::move(descriptor)});
  }
}

// One listed instance is enough, whichever entity of this prototype it belongs to. ChangeWorld has
// unlisted the global instances by the time this runs, so a global prototype would be made a
// second time.
void Stage::EnsureFromPrototype(const Entity& prototype, World& world, const EntityLibrary& entities,
                                Engine::Vector3 position) {
  for (const auto& instance : _instances)
    if (instance && instance->GetEntity().Prototype().get() == &prototype) return;
  const auto entity =
      entities.First([&](const Entity& each) { return each.Prototype().get() == &prototype; });
  if (entity)
    world.AddOrUpdateInfo(CreateInstance(entity, position));
  else
    Engine::Log::Error("Could not find entity of type " + prototype.entityName);
}

void Stage::EnsurePerWorldInstance(const std::shared_ptr<Entity>& entity, World& world,
                                   Engine::Vector3 position) {
  if (!FindFirst(*entity)) world.AddOrUpdateInfo(CreateInstance(entity, position));
}

// The spawn point matters only when an instance has to be made; one that exists stays where it is.
Instance* Stage::EnsureInstance(const std::shared_ptr<Entity>& entity, Engine::Vector3 spawnPoint) {
  if (!entity) {
    Engine::Log::Warning("Could not find entity by tag");
    return nullptr;
  }
  if (Instance* instance = FindFirst(*entity)) return instance;
  return &CreateInstance(entity, spawnPoint);
}

// A start may make instances; whoever makes them starts them.
void Stage::StartInstances(Game& game, ExecutionState initialState) {
  // A copy, because adding to `_instances` during the loop would invalidate its iterators. One
  // start may also destroy an instance whose turn is still to come, so each is checked just before
  // its own.
  const InstanceList loaded = _instances;
  for (const auto& instance : loaded)
    if (!IsDestroyed(instance.Get()))
      Attempt(instance->Name(), [&] { instance->StartInstance(game, initialState); });
}

void Stage::ChangeWorld(Game& game, World& world, View& view, const EntityLibrary& entities,
                        Engine::Vector3 targetPosition) {
  // The split is made while everything is still listed. From here on the global ones are held only
  // in this local list, until they are listed again at the end.
  InstanceList global, local;
  for (const auto& instance : _instances)
    if (instance) (IsGlobal(instance->GetEntity()) ? global : local).push_back(instance);
  // Nothing global goes down with the thing on which it stands.
  for (const auto& instance : global)
    if (Instance* parent = instance->GetParent(); parent && !IsGlobal(parent->GetEntity()))
      instance->SetParent(nullptr);
  for (const auto& instance : local) {
    if (instance->GetParent()) instance->SetParent(nullptr);
    DestroyInstance(*instance);
  }
  // This also forgets the missing counts of the old world, so it must come before the load, which
  // fills in those of the new one.
  UnlistAll();
  LoadInstances(world, view, entities, false);
  // A timer that came with the new world wins over a global one.
  for (const auto& instance : global)
    if (!gameTimer) gameTimer = instance->GetProperty<IGameTimer>();
  // The global instances are still unlisted, so only what was just loaded gets started. Listing
  // them before this would start them a second time.
  StartInstances(game, ExecutionState::Started);
  if (player) player->SetPosition(targetPosition);
  for (const auto& instance : global) List(*instance);
}

// What was destroyed in this frame is gone for good.
void Stage::SaveInstances(World& world, View& view, bool withGlobal) {
  std::vector<InstanceDescriptor> inWorld, inView;
  inWorld.reserve(_instances.size());
  // Interface instances are saved whatever `withGlobal` says, although IsGlobal is true for them
  // as well.
  for (const auto& instance : _instances) {
    if (IsDestroyed(instance.Get())) continue;
    const Entity& entity = instance->GetEntity();
    if (entity.HasProperty<PropertyTagUI>())
      inView.push_back(instance->ToRuntimeDescriptor());
    else if (withGlobal || !IsGlobal(entity))
      inWorld.push_back(instance->ToRuntimeDescriptor());
  }
  // One descriptor carries the whole count of an entity: if 7 were left out, it is written once
  // with missing = 7, and Expect adds the 7 to `_missing` at the next load.
  for (const auto& [entity, count] : _missing) {
    InstanceDescriptor all = instanceFactory->CreateInstanceDescriptor(*entity, {}, *instanceRoot);
    all.info.run.emplace().missing = count;
    inWorld.push_back(std::move(all));
  }
  world.ReplaceInstances(std::move(inWorld));
  view.ReplaceInstances(std::move(inView));
}

void Stage::Clear() {
  // Listeners of onInstanceDestroyed may change `_instances`, so the loop walks a copy. The lists
  // are emptied only after the last instance has gone.
  const InstanceList all = _instances;
  for (const auto& instance : all)
    if (instance) DestroyInstance(*instance);
  player = nullptr;
  gameTimer = nullptr;
  UnlistAll();
  if (dialogueRoot) dialogueRoot->DestroyChildren();
}

Engine::Task<> Stage::WaitForAssetsToLoad() const {
  // Names and load states are collected before the first co_await, since instances can come and go
  // during the wait. Nothing after that touches `_instances`.
  std::vector<std::pair<std::string, Engine::TaskEnd>> loads;
  for (const auto& instance : _instances) {
    const auto* skin = instance ? instance->GetProperty<IPropertyRequiresReload>() : nullptr;
    if (const Engine::Task<> load = skin ? skin->ReloadTask() : Engine::Task<>(); load.IsSet())
      loads.emplace_back(instance->Name(), Engine::TaskEnd{load.State()});
  }
  for (const auto& [name, end] : loads) {
    co_await end;
    // Rethrowing inside Attempt logs a failed load under the name of its instance and lets the
    // loop go on to the next.
    Attempt(name, [&state = *end.state] { state.ThrowIfFailed(); });
  }
}

// ---- Making instances

Instance& Stage::CreateInstance(std::shared_ptr<Entity> entity, Engine::Vector3 position) {
  const InstanceDescriptor descriptor =
      instanceFactory->CreateInstanceDescriptor(*entity, position, *instanceRoot);
  return CreateInstance(std::move(entity), descriptor);
}

Instance& Stage::CreateInstance(std::shared_ptr<Entity> entity, const InstanceDescriptor& descriptor) {
  Instance& instance = instanceFactory->CreateInstanceFromDescriptor(entity, descriptor, *instanceRoot);
  // Listed before the event, so listeners already find it by entity. The player and the timer are
  // set after it, so listeners still see the previous ones.
  List(instance);
  onInstanceCreated(instance);
  if (entity->HasProperty<PropertyTagPlayer>()) player = &instance;
  if (auto* timer = instance.GetProperty<IGameTimer>()) gameTimer = timer;
  return instance;
}

Instance& Stage::SpawnInstance(std::shared_ptr<Entity> entity, Engine::Vector3 position) {
  Instance& instance = CreateInstance(std::move(entity), position);
  // Only instances with this mark can be taken by RemoveOldestMade. It is set after
  // onInstanceCreated was raised, so listeners do not see it yet.
  instance.isSpawned = true;
  // OnLateUpdate looks for excess only if this is above 0. Each spawn ensures that, as LoadOf
  // gives at least 4.
  _loadMadeInFrame += LoadOf(instance.GetEntity());
  return instance;
}

// The first listed portal wins. Without one it is the place of the first instance that still
// exists, and a default vector if there is none.
Engine::Vector3 Stage::FindPlayerSpawnPoint() const {
  for (const auto& instance : _instances)
    if (instance && instance->GetEntity().HasProperty<PropertyTagPortal>())
      return instance->GetTransform().Position();
  for (const auto& instance : _instances)
    if (instance) return instance->GetTransform().Position();
  Engine::Log::Warning("Could not find any acceptable spawn point.");
  return {};
}

// ---- Limits

static size_t CountShapes(const EntityData& entity) {
  const auto library = StateOf<RuntimeLibrary>();
  size_t shapes = 0;
  for (const PropertyData& property : entity.properties)
    for (const ParameterData& parameter : property.parameters) {
      // A text may be a reference or just words, so it is looked up without an exception and
      // counts only if it names a model. A model of 30 shapes named by two parameters adds 60.
      if (parameter.value.GetKind() != Engine::Value::Kind::Text) continue;
      const auto named = library->GetRuntimeWithoutException<RuntimeBase>(parameter.value.AsText());
      if (const auto* model = dynamic_cast<const Model*>(named.get())) shapes += model->Shapes().size();
    }
  return shapes;
}

// Abilities run in every frame, and each instance has its own copies of their values, which a
// checkpoint stores. It has its own shapes, too.
size_t Stage::LoadOf(const Entity& entity) {
  constexpr size_t least = 4, valuesOfAnAbility = 2, bytesOfAnAbility = 1000;
  // Zero means not measured yet, as a real result is at least 4. The value is kept until
  // UnlistAll, so later changes to the entity do not show before then.
  size_t& load = _loads[&entity];
  if (load > 0) return load;
  EntityData stored;
  entity.WriteTo(stored);
  size_t values = 0;
  for (const auto& state : entity.Properties()) {
    values += state->ParametersValues().size();
    if (const auto& property = state->GetProperty()) values += property->HiddenValueCount();
  }
  // The largest of the four measures counts, not their sum, and the shapes come on top. With 6
  // properties, 30 values, 9000 bytes and 10 shapes it is max(4, 6, 15, 9) + 10 = 25.
  return load = CountShapes(stored) + std::max({least, entity.Properties().size(), values / valuesOfAnAbility,
                                                Engine::ToValue(stored).CountBytes() / bytesOfAnAbility});
}

// Kinds that ask for little get all of it; the others share the rest.
Stage::Counts Stage::Fit(const Counts& wanted, size_t load) {
  // Sorted by the total load each kind asks for, smallest first, so that what modest kinds do not
  // use passes to the larger ones. The wanted counts must be at least 1 for the clamp below.
  std::vector<std::pair<const Entity*, int>> kinds(wanted.begin(), wanted.end());
  std::ranges::stable_sort(kinds, {},
                           [&](const auto& kind) { return size_t(kind.second) * LoadOf(*kind.first); });
  Counts fitting;
  for (const auto& [entity, count] : kinds) {
    // Say a load of 100 is left for A with 2 of load 5, B with 10 of load 10 and C with 30 of load
    // 5. A's share is 33, so both fit and 90 remain; B's is 45, which gives 4 and leaves 50; C
    // gets 10.
    const size_t share = load / (kinds.size() - fitting.Size()), each = LoadOf(*entity);
    const int taken = fitting[entity] = std::clamp(int(share / each), 1, count);
    // As each kind gets at least one, the total can exceed the load. The min keeps the unsigned
    // value from wrapping around.
    load -= std::min(load, size_t(taken) * each);
  }
  return fitting;
}

// Who has been in this run before always comes back.
void Stage::LeaveOutExcess(std::vector<Coming>& coming) {
  // Instances with run data are neither counted here nor removed below, and they take nothing from
  // the limit for the others.
  Counts wanted;
  for (const Coming& each : coming)
    if (!each.descriptor.info.run) ++wanted[each.entity.get()];
  Counts places = Fit(wanted, PlayLimits::placedLoad);
  // Each place counts down past zero, so the first in the list stay and the final value is minus
  // the number left out. With 12 wanted and 5 fitting it ends at -7, and `_missing` grows by 7.
  std::erase_if(coming, [&](const Coming& each) {
    return !each.descriptor.info.run && --places[each.entity.get()] < 0;
  });
  // The lowest value belongs to the kind that lost most, the only one the message names. Zero
  // there means that everything fitted.
  const auto most = std::ranges::min_element(places, {}, [](const auto& kind) { return kind.second; });
  if (most == places.end() || most->second == 0) return;
  for (const auto& [entity, left] : places)
    if (left < 0) _missing[entity] -= left;
  onLimitReached("This world is too full. Left out: " + std::to_string(-most->second) + " × " +
                 most->first->Title() + ".");
}

// As with a world that is left, neither they nor their rules hear of it.
void Stage::RemoveOldestMade() {
  const auto canGo = [&](const auto& each) { return each && each->isSpawned && each != player; };
  Counts excess;
  for (const auto& instance : _instances)
    if (canGo(instance)) ++excess[&instance->GetEntity()];
  // Turns the count of each kind into how many are too many: of 50 made, with 20 fitting, 30
  // remain in `excess`. They are added to `_missing`, so GetInstanceCount still includes them.
  for (const auto& [entity, fitting] : Fit(excess, PlayLimits::madeLoad)) {
    if ((excess[entity] -= fitting) == 0) continue;
    _missing[entity] += excess[entity];
    onLimitReached("The game made too many of " + entity->Title() + ". The oldest go.");
  }
  // New instances are listed at the end, so this walk meets the oldest first and stops taking a
  // kind once its excess is used up. Children are detached and stay, unless their own turn comes.
  for (const auto& instance : InstanceList(_instances)) {
    if (!canGo(instance) || excess[&instance->GetEntity()]-- <= 0) continue;
    for (const auto& child : InstanceList(instance->Children()))
      if (child) child->SetParent(nullptr);
    if (instance->GetParent()) instance->SetParent(nullptr);
    DestroyInstance(*instance);
  }
  const auto isGone = [](const auto& each) { return !each || each->Object().IsDying(); };
  std::erase_if(_instances, isGone);
  // Each kind that lost an instance got its entry in `_missing` above, so these are the only
  // lookup lists to sweep.
  for (const auto& [entity, left] : _missing) std::erase_if(_instanceLookup[entity], isGone);
}

// ---- Questions

const Stage::InstanceList& Stage::GetInstances(const Entity& entity) const {
  static const InstanceList none;
  const auto found = _instanceLookup.find(&entity);
  return found == _instanceLookup.end() ? none : found->second;
}

int Stage::GetInstanceCount(const Entity& entity) const {
  const int* missing = _missing.Find(&entity);
  return int(GetInstances(entity).size()) + (missing ? *missing : 0);
}

Instance* Stage::FindFirst(const Entity& entity) const {
  const InstanceList& instances = GetInstances(entity);
  return instances.empty() ? nullptr : instances.front().Get();
}

Instance* Stage::GetInstanceByGuid(std::string_view guid) const {
  for (const auto& instance : _instances)
    if (instance && instance->Guid() == guid) return instance.Get();
  return nullptr;
}

bool Stage::HasInstanceAtPosition(const Entity& entity, Engine::Vector3 position) const {
  return std::ranges::any_of(GetInstances(entity), [&](const auto& instance) {
    // Only the exact position counts; an instance a hair's breadth away is not at it.
    return instance && Engine::Vector3::Distance(instance->GetTransform().Position(), position) == 0;
  });
}

Instance* Stage::PickUIInstance(Engine::Vector2 screenPoint) const {
  std::vector<InstanceSkinUI*> skins;
  for (const auto& instance : _instances) {
    if (!instance || !instance->Object().IsLive() || !instance->GetEntity().HasProperty<PropertyTagUI>())
      continue;
    if (auto* skin = instance->GetProperty<InstanceSkinUI>()) skins.push_back(skin);
  }
  // The one picked longest ago comes first, and among equal times the higher layer. Picking sets
  // the time to now, so three overlapping ones with equal times and layers 3, 2 and 1 are given in
  // that order by later calls, then 3 again.
  std::ranges::stable_sort(skins, [](const InstanceSkinUI* a, const InstanceSkinUI* b) {
    if (a->lastSelectedTime != b->lastSelectedTime) return a->lastSelectedTime < b->lastSelectedTime;
    return a->layer.Value() > b->layer.Value();
  });
  for (InstanceSkinUI* skin : skins) {
    const Engine::SceneObject* element = skin->CurrentSkinInstance();
    const auto* rect = element ? Engine::RectTransform::Of(*element) : nullptr;
    if (!rect || !rect->ContainsScreenPoint(screenPoint)) continue;
    skin->lastSelectedTime = Engine::App::Current().clock.UnscaledTime();
    return &skin->GetInstance();
  }
  return nullptr;
}

Engine::Vector3 Stage::CanvasScale() const {
  return canvas ? canvas->transform.LocalScale() : Engine::Vector3::One;
}

// ---- Destroying

bool Stage::IsDestroyed(const Instance* instance) const {
  // Destroy marks the state while the object still stands until the end of the frame, so asking
  // the object alone would not be enough.
  return !instance || instance->Object().IsDying() || instance->state == ExecutionState::Destroyed;
}

void Stage::Destroy(Instance& instance) {
  // A repeated call does nothing, so an instance is queued only once.
  if (IsDestroyed(&instance)) return;
  instance.SetDestroyedState();
  _toDestroy.emplace_back(&instance);
  if (Instance* parent = instance.GetParent()) parent->RemoveChild(instance);
  // A copy, because destroying a child removes it from this instance's own list of children.
  const InstanceList children = instance.Children();
  for (size_t i = children.size(); i-- > 0;)
    if (children[i]) Destroy(*children[i]);
}

// Works without the destroyed state and the queue, and does not go through the children as Destroy
// does.
void Stage::DestroyImmediate(Instance& instance) {
  Unlist(instance);
  DestroyInstance(instance);
}

// Leaves the lists alone; each caller unlists the instance itself or empties all lists.
void Stage::DestroyInstance(Instance& instance) {
  onInstanceDestroyed(instance);
  instanceFactory->DestroyInstance(&instance);
}

void Stage::OnLateUpdate() {
  // Taking the queue first means that whatever is destroyed from here on waits for the next call.
  // Destroy queues a parent before its children, so the backward loop below removes children
  // first.
  const InstanceList destroyed = std::exchange(_toDestroy, {});
  const auto isDestroyed = [](const auto& each) { return !each || each->state == ExecutionState::Destroyed; };
  if (!destroyed.empty()) std::erase_if(_instances, isDestroyed);
  // Must come before the objects are destroyed, as the entity is read from the instance.
  for (const auto& instance : destroyed)
    if (instance) std::erase_if(_instanceLookup[&instance->GetEntity()], isDestroyed);
  // Some went with their world already.
  for (size_t i = destroyed.size(); i-- > 0;)
    if (destroyed[i] && !destroyed[i]->Object().IsDying()) DestroyInstance(*destroyed[i]);
  // Comes after the removal above, so that instances already destroyed do not count as excess. The
  // counter is reset before trimming.
  if (std::exchange(_loadMadeInFrame, 0) > 0) RemoveOldestMade();
}

void Stage::List(Instance& instance) {
  _instances.emplace_back(&instance);
  _instanceLookup[&instance.GetEntity()].emplace_back(&instance);
}

void Stage::Unlist(Instance& instance) {
  std::erase(_instances, Engine::Ref<Instance>(&instance));
  std::erase(_instanceLookup[&instance.GetEntity()], Engine::Ref<Instance>(&instance));
}

// Does not touch `_toDestroy`; OnLateUpdate skips the entries whose objects have gone by then.
void Stage::UnlistAll() {
  _instances.clear();
  _missing.Clear();
  _loads.clear();
  for (auto& [entity, instances] : _instanceLookup) instances.clear();
}

}  // namespace Kelbo
