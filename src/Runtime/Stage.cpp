#include "Runtime/Stage.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <tuple>

#include "Behaviours/InstanceSkinUI.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Math/Functions.h"
#include "Runtime/InstanceFactory.h"
#include "Runtime/InstanceInterfaces.h"
#include "Runtime/PlayLimits.h"
#include "Runtime/TagProperties.h"
#include "Runtime/UIContainer.h"
#include "Runtime/World.h"

namespace Kelbo {

// Nothing that fails for one instance may keep the others from their game.
template <class Call>
static void Attempt(const std::string& name, Call call) {
  try {
    call();
  } catch (const Engine::CancelledError&) {
    // It is gone meanwhile.
  } catch (const std::exception& error) {
    Engine::Log::Error(name + ": " + error.what());
  }
}

namespace {

// How many usual abilities a kind's own ones take the time and the room of. They run in every
// frame, and each instance has its own copies of their values, which a checkpoint stores.
size_t LoadOf(const Entity& entity) {
  EntityData stored;
  entity.WriteTo(stored);
  const size_t bytes = Engine::ToValue(stored).CountBytes();
  size_t values = 0;
  for (const auto& state : entity.Properties()) {
    values += state->ParametersValues().size();
    if (const auto& property = state->GetProperty()) values += property->HiddenValueCount();
  }
  return std::max({size_t(1), entity.Properties().size(), values / PlayLimits::valuesOfAnAbility,
                   bytes / PlayLimits::bytesOfAnAbility});
}

// Finds places that are overfull, and kinds that hold or can too much to be there in thousands.
class Room {
 public:
  bool HasPlaceFor(const Entity& entity, const InstanceInfo& info) {
    Kind& kind = _kinds[&entity];
    // Of each kind there is at least one: it may be the player.
    return ++kind.count == 1 || (HasTimeFor(kind, entity) && HasRoomAt(info));
  }

 private:
  struct Kind {
    size_t count = 0;
    size_t load = 0;
  };
  bool HasTimeFor(Kind& kind, const Entity& entity) {
    if (kind.load == 0) kind.load = LoadOf(entity);
    const bool isHeavy = kind.load > PlayLimits::heavyKind;
    size_t& left = isHeavy ? _leftForHeavy : _left;
    if (kind.load <= left) {
      left -= kind.load;
      return true;
    }
    if (!std::exchange(_isFull, true))
      Engine::Log::Error("The things can do too much together. Leaving out some, first \"" +
                         entity.entityName + "\"");
    return false;
  }
  // Whatever stands in one place meets and sees all others there, in every frame. What is
  // large stands in a larger one.
  bool HasRoomAt(const InstanceInfo& info) {
    const float size =
        std::max({1.0f, std::abs(info.scale.x), std::abs(info.scale.y), std::abs(info.scale.z)});
    const float edge = 4 * std::exp2(std::ceil(std::log2(size)));
    const auto cell = [&](float at) { return Engine::FloorToInt(at / edge); };
    const Engine::Vector3& at = info.position;
    const size_t count = ++_places[{edge, cell(at.x), cell(at.y), cell(at.z)}];
    if (count == PlayLimits::crowdedInstances + 1)
      Engine::Log::Error("Too many instances stand in one place. Skipping the rest there");
    return count <= PlayLimits::crowdedInstances;
  }

  std::unordered_map<const Entity*, Kind> _kinds;
  size_t _left = PlayLimits::storedAbilities, _leftForHeavy = PlayLimits::heavyAbilities;
  bool _isFull = false;
  std::map<std::tuple<float, int, int, int>, size_t> _places;
};

}  // namespace

struct Stage::Coming {
  std::shared_ptr<Entity> entity;
  InstanceDescriptor descriptor;
};

Stage::Stage() = default;
Stage::~Stage() = default;

bool Stage::IsGlobal(const Entity& entity) {
  return entity.HasProperty<PropertyTagPlayer>() || entity.HasProperty<PropertyTagGame>() ||
         entity.HasProperty<PropertyTagUI>();
}

// ---- Worlds

void Stage::LoadWorld(World& world, View& view, const EntityLibrary& entities) {
  LoadInstances(world, view, entities, true);
  WhenLoaded([this] { onRoomInstancesLoaded(); });
}

void Stage::LoadInstances(World& world, View& view, const EntityLibrary& entities, bool loadGlobal) {
  gameTimer = nullptr;
  Expect(world, entities, loadGlobal, "world");
  Expect(view, entities, loadGlobal, "view");
  std::ranges::reverse(_coming);
  if (!isBounded || _coming.size() <= PlayLimits::madeAFrame) MakeComing(_coming.size());
  WhenLoaded([this, &world, &entities] {
    Engine::Vector3 place(1, 0, 0);
    for (const auto& prototype : preloadPrototypes)
      EnsureFromPrototype(*prototype, world, entities, place += Engine::Vector3::Right);
    for (const auto& entity : world.GetPerWorldEntities())
      EnsurePerWorldInstance(entity, world, place += Engine::Vector3::Right);
    if (uiContainer) uiContainer->UpdateInstancesEnabled();
  });
}

bool Stage::IsLoading() const { return !_coming.empty(); }

void Stage::MakeComing(size_t count) {
  for (; !_coming.empty() && count > 0; --count) {
    const Coming next = std::move(_coming.back());
    _coming.pop_back();
    Attempt(next.descriptor.info.name, [&] { CreateInstance(next.entity, next.descriptor); });
  }
}

void Stage::WhenLoaded(std::function<void()> next) {
  if (!IsLoading()) return next();
  _whenLoaded.push_back(std::move(next));
}

void Stage::LoadMore() {
  MakeComing(PlayLimits::madeAFrame);
  if (!IsLoading()) FinishLoading();
}

void Stage::FinishLoading() {
  MakeComing(_coming.size());
  for (const auto& next : std::exchange(_whenLoaded, {})) Attempt("The world", next);
}

// As copies: what behaviours do when they are made may change the list.
void Stage::Expect(const RuntimeInstanceList& list, const EntityLibrary& entities, bool loadGlobal,
                   const char* place) {
  size_t count = 0;
  Room room;
  for (InstanceDescriptor& descriptor : list.GetAllInstances()) {
    // Who was there before gets lost neither on the way nor in a crowd that gathered since.
    const bool isNew = !descriptor.info.run;
    if (isBounded && isNew && count++ >= PlayLimits::storedInstances)
      return Engine::Log::Error("The " + std::string(place) + " has too many instances. Skipping the rest");
    const auto entity = entities.GetByGuid(descriptor.EntityGuid());
    if (!entity)
      Engine::Log::Error("Missing entity " + descriptor.EntityGuid() + " while loading " + place +
                         ". Skipping");
    else if ((loadGlobal || !IsGlobal(*entity)) &&
             (!isBounded || !isNew || room.HasPlaceFor(*entity, descriptor.info)))
      _coming.push_back({entity, std::move(descriptor)});
  }
}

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
  const InstanceList loaded = _instances;
  for (const auto& instance : loaded)
    if (!IsDestroyed(instance.Get()))
      Attempt(instance->Name(), [&] { instance->StartInstance(game, initialState); });
}

void Stage::ChangeWorld(Game& game, World& world, View& view, const EntityLibrary& entities,
                        Engine::Vector3 targetPosition) {
  FinishLoading();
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
  UnlistAll();
  _staying = std::move(global);
  LoadInstances(world, view, entities, false);
  WhenLoaded([this, &game, targetPosition] {
    const InstanceList global = std::exchange(_staying, {});
    for (const auto& instance : global)
      if (!gameTimer) gameTimer = instance->GetProperty<IGameTimer>();
    StartInstances(game, ExecutionState::Started);
    if (player) player->SetPosition(targetPosition);
    for (const auto& instance : global) List(*instance);
  });
}

// What was destroyed in this frame is gone for good.
void Stage::SaveInstances(World& world, View& view, bool withGlobal) {
  FinishLoading();
  std::vector<InstanceDescriptor> inWorld, inView;
  inWorld.reserve(_instances.size());
  for (const auto& instance : _instances) {
    if (IsDestroyed(instance.Get())) continue;
    const Entity& entity = instance->GetEntity();
    if (entity.HasProperty<PropertyTagUI>())
      inView.push_back(instance->ToRuntimeDescriptor());
    else if (withGlobal || !IsGlobal(entity))
      inWorld.push_back(instance->ToRuntimeDescriptor());
  }
  world.ReplaceInstances(std::move(inWorld));
  view.ReplaceInstances(std::move(inView));
}

void Stage::Clear() {
  _coming.clear();
  _whenLoaded.clear();
  InstanceList all = std::exchange(_staying, {});
  all.insert(all.end(), _instances.begin(), _instances.end());
  for (const auto& instance : all)
    if (instance) DestroyInstance(*instance);
  player = nullptr;
  gameTimer = nullptr;
  UnlistAll();
  if (dialogueRoot) dialogueRoot->DestroyChildren();
}

Engine::Task<> Stage::WaitForAssetsToLoad() const {
  std::vector<std::pair<std::string, Engine::TaskEnd>> loads;
  for (const auto& instance : _instances) {
    const auto* skin = instance ? instance->GetProperty<IPropertyRequiresReload>() : nullptr;
    if (const Engine::Task<> load = skin ? skin->ReloadTask() : Engine::Task<>(); load.IsSet())
      loads.emplace_back(instance->Name(), Engine::TaskEnd{load.State()});
  }
  for (const auto& [name, end] : loads) {
    co_await end;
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
  List(instance);
  onInstanceCreated(instance);
  if (entity->HasProperty<PropertyTagPlayer>()) player = &instance;
  if (auto* timer = instance.GetProperty<IGameTimer>()) gameTimer = timer;
  return instance;
}

Instance& Stage::SpawnInstance(std::shared_ptr<Entity> entity, Engine::Vector3 position) {
  Instance& instance = CreateInstance(std::move(entity), position);
  instance.isSpawned = true;
  ++_spawnedCount;
  return instance;
}

Engine::Vector3 Stage::FindPlayerSpawnPoint() const {
  for (const auto& instance : _instances)
    if (instance && instance->GetEntity().HasProperty<PropertyTagPortal>())
      return instance->GetTransform().Position();
  for (const auto& instance : _instances)
    if (instance) return instance->GetTransform().Position();
  Engine::Log::Warning("Could not find any acceptable spawn point.");
  return {};
}

// ---- Questions

const Stage::InstanceList& Stage::GetInstances(const Entity& entity) const {
  static const InstanceList none;
  const auto found = _instanceLookup.find(&entity);
  return found == _instanceLookup.end() ? none : found->second;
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
  return !instance || instance->Object().IsDying() || instance->state == ExecutionState::Destroyed;
}

void Stage::Destroy(Instance& instance) {
  if (IsDestroyed(&instance)) return;
  instance.SetDestroyedState();
  _toDestroy.emplace_back(&instance);
  if (Instance* parent = instance.GetParent()) parent->RemoveChild(instance);
  const InstanceList children = instance.Children();
  for (size_t i = children.size(); i-- > 0;)
    if (children[i]) Destroy(*children[i]);
}

void Stage::DestroyImmediate(Instance& instance) {
  Unlist(instance);
  DestroyInstance(instance);
}

void Stage::DestroyInstance(Instance& instance) {
  onInstanceDestroyed(instance);
  instanceFactory->DestroyInstance(&instance);
}

void Stage::OnLateUpdate() {
  const InstanceList destroyed = std::exchange(_toDestroy, {});
  const auto isDestroyed = [](const auto& each) { return !each || each->state == ExecutionState::Destroyed; };
  if (!destroyed.empty()) std::erase_if(_instances, isDestroyed);
  for (const auto& instance : destroyed)
    if (instance) std::erase_if(_instanceLookup[&instance->GetEntity()], isDestroyed);
  // Some went with their world already.
  size_t freed = 0;
  for (size_t i = destroyed.size(); i-- > 0;)
    if (destroyed[i] && !destroyed[i]->Object().IsDying()) {
      if (freed++ < PlayLimits::freedAFrame) {
        DestroyInstance(*destroyed[i]);
        continue;
      }
      // A crowd that goes at once is out of sight now, and takes its time to be freed.
      constexpr float pause = 0.1f;
      onInstanceDestroyed(*destroyed[i]);
      destroyed[i]->Object().SetActive(false);
      instanceFactory->DestroyInstance(*destroyed[i], pause * float(freed / PlayLimits::freedAFrame), {});
    }
  if (_spawnedCount == 0) return;
  // Whoever makes and destroys hundreds in each frame has room for some of them only.
  const auto isSpawned = [](const auto& each) { return each && each->isSpawned; };
  _spawnedCount = std::max(size_t(std::ranges::count_if(_instances, isSpawned)),
                           _spawnedCount - std::min(_spawnedCount, PlayLimits::replacedAFrame));
}

void Stage::List(Instance& instance) {
  _instances.emplace_back(&instance);
  _spawnedCount += instance.isSpawned;
  _instanceLookup[&instance.GetEntity()].emplace_back(&instance);
}

void Stage::Unlist(Instance& instance) {
  _spawnedCount -= instance.isSpawned;
  std::erase(_instances, Engine::Ref<Instance>(&instance));
  std::erase(_instanceLookup[&instance.GetEntity()], Engine::Ref<Instance>(&instance));
}

void Stage::UnlistAll() {
  _instances.clear();
  _spawnedCount = 0;
  for (auto& [entity, instances] : _instanceLookup) instances.clear();
}

}  // namespace Kelbo
