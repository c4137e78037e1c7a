#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "Engine/Core/Event.h"
#include "Engine/Core/OrderedMap.h"
#include "Engine/Core/Task.h"
#include "Engine/Scene/Component.h"
#include "Runtime/EntityLibrary.h"

namespace Kelbo {

class Game;
enum class ExecutionState;
class IGameTimer;
class Instance;
class InstanceDescriptor;
class InstanceFactory;
class RuntimeInstanceList;
class UIContainer;
class View;
class World;

// The live instances of the world that is played or edited. The editor has one
// stage of its own beside that of its test play.
class Stage final : public Engine::Component {
 public:
  static constexpr Engine::LateOrder lateOrder = Engine::LateOrder::StageRemoval;
  using InstanceList = std::vector<Engine::Ref<Instance>>;

  // ---- Set by the scene
  Engine::Ref<InstanceFactory> instanceFactory;
  Engine::Ref<Engine::SceneObject> instanceRoot;
  Engine::Ref<Engine::SceneObject> dialogueRoot;  // of pop-ups that rules show
  Engine::Ref<UIContainer> uiContainer;
  Engine::Ref<Engine::SceneObject> canvas;
  // Every world gets an instance of the game's entity made from each of these. Not
  // for global ones.
  std::vector<std::shared_ptr<Entity>> preloadPrototypes;
  // Leaves out what a world has beyond `PlayLimits`; the editor's stage needs all.
  bool isBounded = false;

  Engine::Event<> onRoomInstancesLoaded;
  Engine::Event<Instance&> onInstanceCreated;
  // Its object still stands.
  Engine::Event<Instance&> onInstanceDestroyed;
  // With words for the maker.
  Engine::Event<const std::string&> onLimitReached;

  // The last ones created.
  Engine::Ref<Instance> player;
  Engine::Ref<IGameTimer> gameTimer;

  // ---- Worlds
  // Adds everything, also what is global.
  void LoadWorld(World& world, View& view, const EntityLibrary& entities);
  // One that fails is logged; the others start.
  void StartInstances(Game& game, ExecutionState initialState);
  // What is global stays; the player goes to the target.
  void ChangeWorld(Game& game, World& world, View& view, const EntityLibrary& entities,
                   Engine::Vector3 targetPosition);
  // Interface instances go to the view, others to the world.
  void SaveInstances(World& world, View& view, bool withGlobal);
  void Clear();
  // What cannot load is logged.
  Engine::Task<> WaitForAssetsToLoad() const;
  // Survives a change of world: the player, the game and the interface.
  static bool IsGlobal(const Entity& entity);

  // ---- Making instances; whoever wants them started does that
  Instance& CreateInstance(std::shared_ptr<Entity> entity, Engine::Vector3 position);
  Instance& CreateInstance(std::shared_ptr<Entity> entity, const InstanceDescriptor& descriptor);
  // By the run, and a world that comes back knows them. Of too many the oldest go at the end of
  // the frame.
  Instance& SpawnInstance(std::shared_ptr<Entity> entity, Engine::Vector3 position);
  // What an instance takes of time and memory, as `PlayLimits` counts it.
  size_t LoadOf(const Entity& entity);
  size_t LoadMadeInFrame() const { return _loadMadeInFrame; }
  // The first one of the first entity with property T, which is made if it is
  // missing; null without such an entity.
  template <class T>
  Instance* EnsureInstanceByTag(const EntityLibrary& entities, Engine::Vector3 spawnPoint) {
    return EnsureInstance(entities.GetFirstWithProperty<T>(), spawnPoint);
  }
  Engine::Vector3 FindPlayerSpawnPoint() const;

  // ---- Questions; instances destroyed in this frame still count
  const InstanceList& Instances() const { return _instances; }
  // The list stays the same object while the stage lives.
  const InstanceList& GetInstances(const Entity& entity) const;
  // With those that a limit took: nobody has collected or beaten them.
  int GetInstanceCount(const Entity& entity) const;
  // Null where there is none.
  Instance* FindFirst(const Entity& entity) const;
  Instance* GetInstanceByGuid(std::string_view guid) const;
  bool HasInstanceAtPosition(const Entity& entity, Engine::Vector3 position) const;
  // Of the interface, under the point. Asked again, it gives the next one below.
  Instance* PickUIInstance(Engine::Vector2 screenPoint) const;
  Engine::Vector3 CanvasScale() const;

  // ---- Destroying
  // Told to its behaviours now, listed until the end of the frame; its children go too.
  void Destroy(Instance& instance);
  // For the editor.
  void DestroyImmediate(Instance& instance);
  bool IsDestroyed(const Instance* instance) const;
  const InstanceList& Destroyed() const { return _toDestroy; }

  void OnLateUpdate() override;

 private:
  struct Coming;
  // In the order in which the kinds came. They outlive a run.
  using Counts = Engine::OrderedMap<const Entity*, int>;

  void LoadInstances(World& world, View& view, const EntityLibrary& entities, bool loadGlobal);
  void Expect(const RuntimeInstanceList& list, const EntityLibrary& entities, bool loadGlobal,
              const char* place, std::vector<Coming>& coming);
  void LeaveOutExcess(std::vector<Coming>& coming);
  void RemoveOldestMade();
  // How many of each kind fit together; at least one.
  Counts Fit(const Counts& wanted, size_t load);
  Instance* EnsureInstance(const std::shared_ptr<Entity>& entity, Engine::Vector3 spawnPoint);
  void EnsureFromPrototype(const Entity& prototype, World& world, const EntityLibrary& entities,
                           Engine::Vector3 position);
  void EnsurePerWorldInstance(const std::shared_ptr<Entity>& entity, World& world, Engine::Vector3 position);
  void List(Instance& instance);
  void Unlist(Instance& instance);
  void UnlistAll();
  void DestroyInstance(Instance& instance);

  InstanceList _instances;
  // Lists are emptied, but never go: the play loop may be walking them.
  std::unordered_map<const Entity*, InstanceList> _instanceLookup;
  InstanceList _toDestroy;
  // Of this world.
  Counts _missing;
  std::unordered_map<const Entity*, size_t> _loads;
  size_t _loadMadeInFrame = 0;
};

}  // namespace Kelbo
