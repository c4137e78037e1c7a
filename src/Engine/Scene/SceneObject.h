#pragma once

#include <concepts>
#include <memory>
#include <string>
#include <vector>

#include "Engine/Core/Ref.h"
#include "Engine/Scene/Component.h"
#include "Engine/Scene/Transform.h"

namespace Engine {

// A node of a scene. Its scene or parent owns it; all others hold a `Ref`.
// Searches go depth first, the object itself first, components in list order.
class SceneObject final : public Trackable {
 public:
  std::string name;
  Transform transform{*this};

  Scene& GetScene() const { return *_scene; }
  SceneObject* Parent() const { return _parent; }
  const std::vector<SceneObject*>& Children() const { return _children; }
  SceneObject& Root();
  // Throws if that would close a circle. No parent: a root of the same scene.
  void SetParent(SceneObject* parent, bool keepWorldPose = true);
  // The object itself, or somewhere below it.
  bool IsUnder(const SceneObject& ancestor) const;
  int SiblingIndex() const;
  // Clamped to the places there are.
  void SetSiblingIndex(int index);
  // An active child runs its callbacks before this returns.
  SceneObject& AddChild(std::string childName);

  // Its own flag.
  bool IsActive() const { return _active; }
  void SetActive(bool active);
  // The own flag and all parents' flags are on, in a running scene.
  bool IsActiveInHierarchy() const { return _effective; }
  bool IsDying() const { return _dying; }
  // Active in the hierarchy and not being destroyed.
  bool IsLive() const { return _effective && !_dying; }

  int Layer() const { return _layer; }
  void SetLayer(int layer, bool withChildren = true);

  // On an active object the component is created and enabled before this
  // returns; `prepare` sets its fields before that.
  template <std::derived_from<Component> T, class... Args>
  T& AddComponent(Args&&... args) {
    auto component = std::make_unique<T>(std::forward<Args>(args)...);
    T& result = *component;
    Attach(std::move(component), PhasesOf<T>(), T::updateOrder, T::lateOrder);
    return result;
  }
  template <std::derived_from<Component> T, std::invocable<T&> Prepare>
  T& AddComponentWith(Prepare prepare) {
    auto component = std::make_unique<T>();
    T& result = *component;
    component->_object = this;
    prepare(result);
    Attach(std::move(component), PhasesOf<T>(), T::updateOrder, T::lateOrder);
    return result;
  }

  // T is a component class or an interface; null where there is none.
  template <class T>
  T* GetComponent() const {
    for (const auto& component : _components)
      if (T* found = As<T>(*component)) return found;
    return nullptr;
  }
  template <class T>
  T& Require() const {
    if (T* found = GetComponent<T>()) return *found;
    ThrowMissing(typeid(T));
  }
  template <std::derived_from<Component> T>
  T& GetOrAdd() {
    T* found = GetComponent<T>();
    return found ? *found : AddComponent<T>();
  }
  template <class T>
  std::vector<T*> GetComponents() const {
    std::vector<T*> found;
    CollectOwn(found);
    return found;
  }
  // Searches below leave out what is being destroyed.
  template <class T>
  T* GetInChildren(bool withInactive = false) const {
    if (IsHiddenFromSearch(withInactive)) return nullptr;
    if (T* own = GetComponent<T>()) return own;
    for (SceneObject* child : _children)
      if (T* found = child->GetInChildren<T>(withInactive)) return found;
    return nullptr;
  }
  template <class T>
  std::vector<T*> AllInChildren(bool withInactive = false) const {
    std::vector<T*> found;
    Collect(found, withInactive);
    return found;
  }
  // On the object or its nearest ancestor.
  template <class T>
  T* GetInParents() const {
    for (const SceneObject* object = this; object; object = object->_parent)
      if (T* found = object->GetComponent<T>()) return found;
    return nullptr;
  }
  template <class T>
  void Collect(std::vector<T*>& found, bool withInactive) const {
    if (IsHiddenFromSearch(withInactive)) return;
    CollectOwn(found);
    for (SceneObject* child : _children) child->Collect(found, withInactive);
  }
  const std::vector<std::unique_ptr<Component>>& Components() const { return _components; }
  // The first child, or deeper object for "a/b", with that name; null if none.
  SceneObject* FindChild(std::string_view path) const;

  // It stays until the end of the frame, but gets no callback except OnDisabled
  // and OnDestroyed.
  void Destroy();
  // The same after so many scaled seconds.
  void Destroy(float seconds);
  // At once; only its memory stays until the end of the frame.
  void DestroyNow();
  // The last child first.
  void DestroyChildren();

  // Keeps the object's root when a scene is loaded in place of all others.
  void SurviveLoads();

  ~SceneObject() override;

 private:
  friend class Component;
  friend class Scene;
  friend class SceneManager;
  friend class Template;
  friend class Transform;

  SceneObject(Scene& scene, std::string objectName);
  static SceneObject& Make(Scene& scene, SceneObject* parent, std::string name, bool inert);
  // An inert object belongs to a builder that still fills it: nothing in it is active yet.
  void SetInert(bool inert);

  template <class T>
  static constexpr uint8_t PhasesOf() {
    return uint8_t((Overrides<T>(&T::OnPhysicsStep) ? Component::StepPhase : 0) |
                   (Overrides<T>(&T::OnUpdate) ? Component::UpdatePhase : 0) |
                   (Overrides<T>(&T::OnLateUpdate) ? Component::LatePhase : 0));
  }
  template <class T, class Owner>
  static constexpr bool Overrides(void (Owner::*)()) {
    return !std::same_as<Owner, Component>;
  }
  template <class T>
  static T* As(Component& component) {
    if (component._dying) return nullptr;
    return dynamic_cast<T*>(&component);
  }
  template <class T>
  void CollectOwn(std::vector<T*>& found) const {
    for (const auto& component : _components)
      if (T* match = As<T>(*component)) found.push_back(match);
  }
  bool IsHiddenFromSearch(bool withInactive) const { return _dying || !(withInactive || _effective); }

  void Attach(std::unique_ptr<Component> component, uint8_t phases, int updateOrder, LateOrder lateOrder);
  std::vector<SceneObject*>& Siblings();
  void RefreshActivity();
  void TellChildrenChanged(SceneObject* parent);
  void MarkDying();
  void SetScene(Scene& scene);

  Scene* _scene;
  SceneObject* _parent = nullptr;
  std::vector<SceneObject*> _children;
  std::vector<std::unique_ptr<Component>> _components;
  int _layer = 0;
  bool _active = true;
  bool _inert = false;
  bool _effective = false;
  bool _dying = false;
  bool _ended = false;
};

}  // namespace Engine
