#include "Engine/Physics/Seams.h"

#include <algorithm>
#include <cmath>

namespace Engine {
namespace {

// A contact's normal leans this much towards a face that has a part in it.
constexpr float leastShare = 1e-3f;
// So near to the edge another box has to begin.
constexpr float reach = 0.02f;

bool IsStaticBox(const btCollisionObject& object, const btCollisionShape& shape) {
  return object.isStaticObject() && object.hasContactResponse() &&
         shape.getShapeType() == BOX_SHAPE_PROXYTYPE;
}

btVector3 ExtentsOf(const btCollisionShape& box) {
  return static_cast<const btBoxShape&>(box).getHalfExtentsWithMargin();
}

bool IsInStaticBox(const btVector3& point, btBroadphaseInterface& broadphase) {
  struct Search : btBroadphaseAabbCallback {
    bool process(const btBroadphaseProxy* proxy) override {
      const auto& object = *static_cast<btCollisionObject*>(proxy->m_clientObject);
      if (isFound || !IsStaticBox(object, *object.getCollisionShape())) return true;
      const btVector3 inside = object.getWorldTransform().invXform(point).absolute();
      const btVector3 extents = ExtentsOf(*object.getCollisionShape());
      isFound = inside.x() <= extents.x() && inside.y() <= extents.y() && inside.z() <= extents.z();
      return true;
    }
    btVector3 point;
    bool isFound = false;
  } search;
  search.point = point;
  broadphase.aabbTest(point, point, search);
  return search.isFound;
}

// Without the parts that lean towards faces which other boxes cover.
btVector3 NormalOfSurface(const btVector3& normal, const btVector3& point,
                          const btCollisionObjectWrapper& box, btBroadphaseInterface& broadphase) {
  const btTransform& pose = box.getWorldTransform();
  const btVector3 extents = ExtentsOf(*box.getCollisionShape());
  const btVector3 local = normal * pose.getBasis();
  const auto hasPart = [&](int axis) { return std::abs(local[axis]) > leastShare; };
  if (hasPart(0) + hasPart(1) + hasPart(2) < 2) return normal;

  btVector3 edge = pose.invXform(point);
  for (int axis = 0; axis < 3; ++axis)
    if (hasPart(axis)) edge[axis] = std::copysign(std::max(extents[axis] - reach, 0.0f), local[axis]);
  btVector3 rest = local;
  for (int axis = 0; axis < 3; ++axis) {
    if (!hasPart(axis)) continue;
    btVector3 beyond = edge;
    beyond[axis] = std::copysign(extents[axis] + reach, local[axis]);
    if (IsInStaticBox(pose(beyond), broadphase)) rest[axis] = 0;
  }
  return rest.fuzzyZero() ? normal : pose.getBasis() * rest.normalized();
}

}  // namespace

void SmoothSeam(btManifoldPoint& contact, const btCollisionObjectWrapper& first,
                const btCollisionObjectWrapper& second, btBroadphaseInterface& broadphase) {
  btVector3& normal = contact.m_normalWorldOnB;
  if (IsStaticBox(*second.getCollisionObject(), *second.getCollisionShape()))
    normal = NormalOfSurface(normal, contact.getPositionWorldOnB(), second, broadphase);
  else if (IsStaticBox(*first.getCollisionObject(), *first.getCollisionShape()))
    normal = -NormalOfSurface(-normal, contact.getPositionWorldOnA(), first, broadphase);
}

}  // namespace Engine
