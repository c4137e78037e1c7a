#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "Engine/Math/Bounds.h"
#include "Engine/Math/Plane.h"
#include "Engine/Physics2D/PhysicsWorld2D.h"
#include "Engine/Scene/Component.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {
class AudioSource;
class Template;
struct Color;
}  // namespace Engine

// Scene objects beyond Engine/Scene.
namespace Kelbo {

// Into the transform's space. The first only turns the extents, which may then be
// negative; the second also scales them and keeps them positive.
Engine::Bounds InverseTransformBounds(const Engine::Transform& transform, const Engine::Bounds& bounds);
Engine::Bounds ToLocal(const Engine::Bounds& bounds, const Engine::Transform& root);

// Around all colliders at or below the object, and its parent's origin; in the
// parent's space.
Engine::Bounds CalculateColliderBounds(const Engine::SceneObject& object);

bool IsChildOrParentOf(const Engine::SceneObject& object, const Engine::SceneObject& other);
// "/Root/Child"
std::string GetPath(const Engine::SceneObject& object);

inline const Engine::Transform& TransformOf(const Engine::SceneObject& object) { return object.transform; }
inline const Engine::Transform& TransformOf(const Engine::Component& component) {
  return component.GetTransform();
}

// The index of the nearest position, seen from the front; -1 for none.
int GetNearestIndex(const std::vector<Engine::Vector3>& positions, Engine::Vector2 position);

// For pointers to scene objects or components.
template <class Pointer>
std::vector<Engine::Vector3> ToVector3List(const std::vector<Pointer>& objects) {
  std::vector<Engine::Vector3> positions;
  for (const Pointer& object : objects) positions.push_back(TransformOf(*object).Position());
  return positions;
}
template <class Pointer>
std::vector<Engine::Vector2> ToVector2List(const std::vector<Pointer>& objects) {
  std::vector<Engine::Vector2> positions;
  for (const Pointer& object : objects) positions.push_back(TransformOf(*object).Position().XY());
  return positions;
}
template <class Pointer>
Pointer GetNearest(const std::vector<Pointer>& objects, Engine::Vector2 position) {
  const int index = GetNearestIndex(ToVector3List(objects), position);
  return index < 0 ? Pointer() : objects[size_t(index)];
}
// Leaves out objects that are gone or have no such component.
template <class T, class Pointer>
std::vector<T*> GetComponents(const std::vector<Pointer>& objects) {
  std::vector<T*> components;
  for (const Pointer& object : objects)
    if (T* component = object ? object->template GetComponent<T>() : nullptr) components.push_back(component);
  return components;
}

// Whether the way from start to end passes the plane from front to back, and where:
// `fraction` runs from 0 to 1 between the two.
bool Intersects(const Engine::Plane& plane, Engine::Vector3 lineStart, Engine::Vector3 lineEnd,
                float& fraction);

namespace Raycast2DUtils {
// What a ray of that width meets on its way, the nearest first.
std::vector<Engine::CastHit2D> WideRaycastAll(Engine::Vector2 startPosition, Engine::Vector2 endPosition,
                                              float width, uint32_t layerMask = ~0u);
// Only the nearest.
std::optional<Engine::CastHit2D> WideRaycast(Engine::Vector2 startPosition, Engine::Vector2 endPosition,
                                             float width, uint32_t layerMask = ~0u);
}  // namespace Raycast2DUtils

// Colours the first mesh at or below the object; its material stays as it is for
// all others. Throws MissingObjectError if there is no mesh.
void SetColor(const Engine::SceneObject& object, const Engine::Color& color);
// Plays on where it paused, or from the start.
void Resume(Engine::AudioSource& source);

// Shows an effect once and goes with it.
class EffectSpawner : public Engine::Component {
 public:
  float lifespan = 1;  // seconds
  void Spawn(const Engine::Template& effect);
};

// Turns an object about an axis of its own.
class Rotate : public Engine::Component {
 public:
  Engine::Ref<Engine::SceneObject> target;
  int speed = 0;  // degrees per second
  Engine::Vector3 rotateAround = Engine::Vector3::Up;
  void OnUpdate() override;
};

class Translate : public Engine::Component {
 public:
  Engine::Ref<Engine::SceneObject> target;
  float speed = 0;
  Engine::Vector3 direction;  // its length counts
  void Init(Engine::Ref<Engine::SceneObject> moved, float unitsPerSecond, Engine::Vector3 towards);
  void OnUpdate() override;
};

// Writes down the callbacks of its object, to find out about their order.
class CallbackLogger : public Engine::Component {
 public:
  void OnCreated() override { Write("OnCreated"); }
  void OnEnabled() override { Write("OnEnabled"); }
  void OnStart() override { Write("OnStart"); }
  void OnDisabled() override { Write("OnDisabled"); }
  void OnDestroyed() override { Write("OnDestroyed"); }

 private:
  void Write(const char* callback) const;
};

}  // namespace Kelbo
