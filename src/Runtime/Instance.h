#pragma once

#include <concepts>
#include <exception>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "Engine/Core/Event.h"
#include "Engine/Math/Vector3.h"
#include "Engine/Scene/Component.h"
#include "Runtime/InstanceProperty.h"
#include "Storage/EntityData.h"

namespace Kelbo {

class Entity;
class Game;
class InstanceDescriptor;
class InstanceTransform;
class ParameterOverride;
struct InstanceInfo;

// As rules ask for it.
enum class ExecutionState { None, Started, Update, Destroyed, Enabled };

enum class ManipulationAxis { None = 0, X = 1, Y = 2, Z = 4, All = 7 };

// One placed copy of an entity. It owns its behaviours and drives them in the
// order in which they were applied. Its name is that of its scene object.
class Instance final : public Engine::Component {
 public:
  ExecutionState state = ExecutionState::None;
  bool isStarted = false;
  bool isSpawned = false;                             // made by the run
  std::string painting;                               // GUID of its own one, where rules show others
  float TimeStarted() const { return _timeStarted; }  // in the game's time
  // After a change of the transform or the enabled flag made through this class.
  Engine::Event<Instance&> onDataUpdated;
  Engine::Event<Instance&> onDestroy;

  void Initialize(const InstanceInfo& info, std::shared_ptr<Entity> entity);

  Entity& GetEntity() const { return *_entity; }
  const std::string& Guid() const { return _guid; }
  const std::string& Name() const;

  // Behaviours, in order.
  const std::vector<Engine::Ref<InstanceProperty>>& Properties() const { return _properties; }
  void RegisterProperty(InstanceProperty& property);
  // The first that is a T, a class or an interface; null if there is none.
  template <class T>
  T* GetProperty() const {
    for (const auto& property : _properties)
      if (T* found = As<T>(property.Get())) return found;
    return nullptr;
  }
  template <class T>
  std::vector<T*> GetProperties() const {
    std::vector<T*> found;
    for (const auto& property : _properties)
      if (T* match = As<T>(property.Get())) found.push_back(match);
    return found;
  }
  // At the next safe point; for behaviours that remove one while the list is walked.
  void DestroyProperty(InstanceProperty& property);
  // Now; never while the list is walked.
  void DestroyPropertyImmediate(InstanceProperty& property);

  // For a new instance: a behaviour that cannot be set up is logged and left out, as
  // are those that need it.
  void SetUpProperty(const PropertyState& state);
  void CompleteSetUp();

  // A behaviour that fails is logged; the others start.
  void StartInstance(Game& game, ExecutionState initialState = ExecutionState::Started);
  void UpdateInstance(Game& game);
  void FixedUpdateInstance(Game& game);
  // At the end of a frame in which the instance was enabled.
  void PostUpdate();
  // Since its state changed: what it is told by that state lasts until then.
  bool HasHadTurn() const { return _hasHadTurn; }
  void StopInstance();
  void SetDestroyedState();
  // After its objects changed: layer, behaviours, rigid body.
  void ReloadInstance();

  // Its own flag and that of its interface group.
  bool IsInstanceEnabled() const { return _isEnabled && _isEnabledInStage; }
  void SetInstanceEnabled(bool enabled);
  void SetEnabledInStage(bool enabled);
  int UpdateBatchIndex() const { return _updateBatchIndex; }
  void SetUpdateBatchIndex(int index) { _updateBatchIndex = index; }

  // A snapshot of all its own values.
  std::vector<ParameterOverride> GetOverrides() const;
  void SetOverrides(const std::vector<ParameterOverride>& overrides);
  // What play saves, and what the editor saves, which has no overrides.
  InstanceDescriptor ToRuntimeDescriptor() const;
  InstanceDescriptor ToEditModeDescriptor() const;

  InstanceTransform& GetInstanceTransform() const;
  void SetPosition(Engine::Vector3 world);
  void SetLocalPosition(Engine::Vector3 local);
  void SetRotation(Engine::Vector3 degrees);
  void SetRotation(ManipulationAxis axes, float degrees);
  void SetLocalRotation(Engine::Vector3 degrees);
  void SetSize(float size) { SetSize(Engine::Vector3(size, size, size)); }
  void SetSize(Engine::Vector3 size);
  void NotifyUpdateListeners() { onDataUpdated(*this); }

  // Parents among instances exist only at run time.
  Instance* GetParent() const { return _parentInstance.Get(); }
  const std::vector<Engine::Ref<Instance>>& Children() const { return _childrenInstances; }
  // One of its own descendants leaves its parent first; itself counts as none.
  void SetParent(Instance* parent);
  void AddChild(Instance& child);
  void RemoveChild(Instance& child);
  // Where children go that leave this instance.
  void SetDefaultParent(Engine::SceneObject& container);

  void OnDestroyed() override { onDestroy(*this); }

 private:
  // Behaviours and rules ask in every frame, mostly for exactly one class.
  template <class T>
  static T* As(InstanceProperty* property) {
    if (!property) return nullptr;
    if constexpr (std::derived_from<T, InstanceProperty>) {
      if (typeid(*property) == typeid(T)) return static_cast<T*>(property);
      if constexpr (std::is_final_v<T>) return nullptr;
    }
    return dynamic_cast<T*>(property);
  }
  // In order; the calls may add behaviours.
  template <class Call>
  void ForEachProperty(Call call) {
    for (size_t i = 0; i < _properties.size(); ++i)
      if (InstanceProperty* property = _properties[i].Get()) call(*property);
  }
  void DestroyQueuedProperties();
  void EndWhatIsOver();
  void ResumeRun();
  void LeaveOut(InstanceProperty& property, const std::exception& reason);
  bool TryReload();
  InstanceInfo MakeInfo() const;

  std::shared_ptr<Entity> _entity;
  std::string _guid;
  bool _isEnabled = false;
  bool _isEnabledInStage = true;
  std::vector<Engine::Ref<InstanceProperty>> _properties;
  std::vector<Engine::Ref<InstanceProperty>> _toDestroy;
  std::vector<std::string> _ended;  // GUIDs of behaviours that this run has destroyed
  std::optional<InstanceRunData> _resumed;
  Engine::Ref<InstanceTransform> _instanceTransform;
  Engine::Ref<Instance> _parentInstance;
  std::vector<Engine::Ref<Instance>> _childrenInstances;
  Engine::Ref<Engine::SceneObject> _defaultParent;
  Engine::Ref<Engine::SceneObject> _childrenObject;
  float _timeStarted = 0;
  int _updateBatchIndex = 0;
  bool _hasHadTurn = false;
};

}  // namespace Kelbo
