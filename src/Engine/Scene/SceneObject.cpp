/*
 * Keeps the tree of scene objects consistent while objects are made, moved, switched and
 * destroyed. Parent links and the child or root lists change together; RefreshActivity then turns
 * the flags into one effective state and passes it to components and children. Destruction has two
 * steps: a subtree is marked as dying, then the current app's scene manager ends it, from its
 * queue or at once. Callbacks run in the middle of this and may change the lists, so loops that
 * run them go by index or over a copy.
 */
#include "Engine/Scene/SceneObject.h"

#include <algorithm>

#include "Engine/Core/App.h"
#include "Engine/Scene/SceneManager.h"

namespace Engine {

SceneObject::SceneObject(Scene& scene, std::string objectName)
    : name(std::move(objectName)), _scene(&scene) {}

SceneObject::~SceneObject() {
  // Components may look at their object while they go.
  _components.clear();
  // The child list owns its objects through raw pointers, so this frees the whole subtree.
  for (SceneObject* child : _children) delete child;
}

SceneObject& SceneObject::Root() {
  SceneObject* object = this;
  while (object->_parent) object = object->_parent;
  return *object;
}

bool SceneObject::IsUnder(const SceneObject& ancestor) const {
  const SceneObject* object = this;
  while (object && object != &ancestor) object = object->_parent;
  return object != nullptr;
}

std::vector<SceneObject*>& SceneObject::Siblings() { return _parent ? _parent->_children : _scene->_roots; }

int SceneObject::SiblingIndex() const {
  const auto& siblings = _parent ? _parent->_children : _scene->_roots;
  // An object missing from the list would give the list's size, where nothing can be erased, so
  // callers that erase need it to be listed.
  return int(std::find(siblings.begin(), siblings.end(), this) - siblings.begin());
}

void SceneObject::SetSiblingIndex(int index) {
  auto& siblings = Siblings();
  siblings.erase(siblings.begin() + SiblingIndex());
  // The size is already one smaller here: with three siblings, index 5 is clamped to 2, which is
  // the last place.
  siblings.insert(siblings.begin() + std::clamp(index, 0, int(siblings.size())), this);
  TellChildrenChanged(_parent);
}

void SceneObject::SetParent(SceneObject* parent, bool keepWorldPose) {
  if (parent == _parent) return;
  if (parent && parent->IsUnder(*this)) throw ArgumentError("\"" + name + "\" can't come under itself.");
  // Read while the old parent still counts; once the link changes, a refresh would use the new
  // one.
  Vector3 position = transform.Position();
  Quaternion rotation = transform.Rotation();
  Vector3 scale = transform.WorldScale();

  SceneObject* before = _parent;
  // Siblings() picks the list by _parent and _scene, so the object leaves the old list before they
  // change and joins the new one afterwards.
  Siblings().erase(Siblings().begin() + SiblingIndex());
  _parent = parent;
  if (parent) SetScene(*parent->_scene);
  // Dying is handed down but not taken back: an object moved out from under a dying parent stays
  // dying.
  if (parent && parent->_dying) MarkDying();
  // The parent that would have taken it along is no longer above it.
  if (_dying && !_ended && !(parent && parent->_dying)) App::Current().scenes.QueueDestruction(*this);
  Siblings().push_back(this);
  // Without keepWorldPose no setter runs below, and the cached world matrix would still be that of
  // the old parent.
  transform.MarkChanged();
  if (keepWorldPose) {
    transform.SetPose(position, rotation);
    Vector3 outer = parent ? parent->transform.WorldScale() : Vector3::One;
    // A world size of 6 under a parent of size 2 gives 3 locally; under a parent of size 0 it
    // stays 6 instead of dividing by zero.
    auto divide = [](float size, float by) { return by == 0 ? size : size / by; };
    transform.SetLocalScale({divide(scale.x, outer.x), divide(scale.y, outer.y), divide(scale.z, outer.z)});
  }
  TellChildrenChanged(before);
  TellChildrenChanged(parent);
  for (size_t i = 0; i < _components.size(); ++i) {
    Component& component = *_components[i];
    component.Guarded([&] { component.OnParentChanged(); });
  }
  // Comes last, so components hear of the new parent before the move itself enables or disables
  // them.
  RefreshActivity();
}

SceneObject& SceneObject::Make(Scene& scene, SceneObject* parent, std::string name, bool inert) {
  auto* object = new SceneObject(parent ? *parent->_scene : scene, std::move(name));
  object->_parent = parent;
  object->_inert = inert;
  // A child made under a dying parent is dying from the start, so RefreshActivity below leaves it
  // inactive.
  if (parent) {
    object->_layer = parent->_layer;
    object->_dying = parent->_dying;
  }
  object->Siblings().push_back(object);
  object->RefreshActivity();
  object->TellChildrenChanged(parent);
  return *object;
}

SceneObject& SceneObject::AddChild(std::string childName) {
  return Make(*_scene, this, std::move(childName), false);
}

void SceneObject::TellChildrenChanged(SceneObject* parent) {
  if (!parent || parent->_dying) return;
  for (size_t i = 0; i < parent->_components.size(); ++i) {
    // Refers to the component, not to its slot in the list, so it holds when a callback makes the
    // list grow.
    Component& component = *parent->_components[i];
    component.Guarded([&] { component.OnChildrenChanged(); });
  }
}

void SceneObject::SetActive(bool active) {
  if (active == _active) return;
  _active = active;
  RefreshActivity();
  TellChildrenChanged(_parent);
}

void SceneObject::SetInert(bool inert) {
  _inert = inert;
  RefreshActivity();
}

// Synchronous: components in list order, then children. A callback may change
// any flag or list on the way, so each step looks at what holds by then.
void SceneObject::RefreshActivity() {
  bool above = _parent ? _parent->_effective : _scene->_running;
  bool effective = _active && !_inert && above;
  // A dying object keeps its last effective state, and activity no longer spreads through it.
  if (effective == _effective || _dying) return;
  // Set before anything is told, because children read it from their parent and a nested call must
  // see the new state.
  _effective = effective;
  for (size_t i = 0; i < _components.size(); ++i) _components[i]->RefreshActivity();
  // If A leaves [A, B, C] during B's turn, index 1 holds C, so the walk starts again at 0; B
  // already matches and returns at once, then C follows.
  for (size_t i = 0; i < _children.size();) {
    SceneObject* child = _children[i];
    child->RefreshActivity();
    // Those who had their turn have nothing more to do.
    i = i < _children.size() && _children[i] == child ? i + 1 : 0;
  }
}

void SceneObject::SetLayer(int layer, bool withChildren) {
  _layer = layer;
  if (!withChildren) return;
  for (SceneObject* child : _children) child->SetLayer(layer);
}

void SceneObject::Attach(std::unique_ptr<Component> component, uint8_t phases, int updateOrder,
                         LateOrder lateOrder) {
  Component& added = *component;
  added._object = this;
  added._phases = phases;
  added._updateOrder = updateOrder;
  added._lateOrder = lateOrder;
  _components.push_back(std::move(component));
  // Comes after the links and orders are set and the list owns the component, since callbacks may
  // run in here.
  added.RefreshActivity();
}

SceneObject* SceneObject::FindChild(std::string_view path) const {
  size_t slash = path.find('/');
  for (SceneObject* child : _children) {
    if (child->name != path.substr(0, slash)) continue;
    // The first child that matches a part of the path decides: if two are named "a" and just the
    // second has a "b", "a/b" gives null.
    return slash == path.npos ? child : child->FindChild(path.substr(slash + 1));
  }
  return nullptr;
}

void SceneObject::MarkDying() {
  _dying = true;
  for (SceneObject* child : _children) child->MarkDying();
}

void SceneObject::Destroy() {
  if (_dying) return;
  // The children are marked too, but only the top is queued.
  MarkDying();
  App::Current().scenes.QueueDestruction(*this);
  TellChildrenChanged(_parent);
}

void SceneObject::Destroy(float seconds) {
  // The object and delay are parameters, not captures, because a coroutine keeps its parameters
  // while the lambda itself is gone after this statement.
  [](Ref<SceneObject> object, float delay) -> Task<> {
    co_await Wait::Seconds(delay);
    if (object) object->Destroy();
  }(this, seconds);
}

void SceneObject::DestroyNow() {
  // Tests _ended rather than _dying, so an object that already waits in the queue can still be
  // ended at once.
  if (_ended) return;
  SceneObject* parent = _parent;
  MarkDying();
  App::Current().scenes.EndObjects({this});
  TellChildrenChanged(parent);
}

void SceneObject::DestroyChildren() {
  // A copy, since each Destroy tells this object's components, and they may change the list.
  auto children = _children;
  for (auto child = children.rbegin(); child != children.rend(); ++child) (*child)->Destroy();
}

void SceneObject::SetScene(Scene& scene) {
  // Children share their parent's scene, so the walk can end here. Root lists are left to the
  // caller.
  if (_scene == &scene) return;
  _scene = &scene;
  for (SceneObject* child : _children) child->SetScene(scene);
}

void SceneObject::SurviveLoads() {
  SceneObject& root = Root();
  Scene& survivors = App::Current().scenes.Survivors();
  if (root._scene == &survivors) return;
  root.Siblings().erase(root.Siblings().begin() + root.SiblingIndex());
  // What a builder marks waits until its scene runs.
  if (!root._scene->_running) root._inert = true;
  // Follows the erase above, which finds the old root list through _scene.
  root.SetScene(survivors);
  survivors._roots.push_back(&root);
}

}  // namespace Engine
