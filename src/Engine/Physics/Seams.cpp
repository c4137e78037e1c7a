/*
 * Straightens contact normals where static boxes meet, with the help of a tree of those boxes. A
 * contact with a static box has its normal split along the box's axes; for each face that the
 * normal leans to, a point just outside is looked up in the tree, and the part is dropped if
 * another box covers it. The tree has to hold the present places of the boxes, so Put is needed
 * again after a move and Remove before an object goes.
 */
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

// Without the parts that lean towards faces which other boxes cover.
btVector3 NormalOfSurface(const btVector3& normal, const btVector3& point,
                          const btCollisionObjectWrapper& box, const StandingBoxes& boxes) {
  const btTransform& pose = box.getWorldTransform();
  const btVector3 extents = ExtentsOf(*box.getCollisionShape());
  const btVector3 local = normal * pose.getBasis();
  const auto hasPart = [&](int axis) { return std::abs(local[axis]) > leastShare; };
  // With one part alone the contact lies flat on a face, and there is no edge to smooth.
  if (hasPart(0) + hasPart(1) + hasPart(2) < 2) return normal;

  // The probe starts just inside the edge and steps out through one face at a time: with an extent
  // of 0.5 it goes from 0.48 to 0.52 on that axis. If a neighbour covers +x, a local normal of
  // (0.6, 0.8, 0) becomes (0, 1, 0).
  btVector3 edge = pose.invXform(point);
  for (int axis = 0; axis < 3; ++axis)
    if (hasPart(axis)) edge[axis] = std::copysign(std::max(extents[axis] - reach, 0.0f), local[axis]);
  btVector3 rest = local;
  for (int axis = 0; axis < 3; ++axis) {
    if (!hasPart(axis)) continue;
    btVector3 beyond = edge;
    beyond[axis] = std::copysign(extents[axis] + reach, local[axis]);
    if (boxes.Contain(pose(beyond))) rest[axis] = 0;
  }
  // If all its parts are covered, no direction is left, and the normal stays as it was.
  return rest.fuzzyZero() ? normal : pose.getBasis() * rest.normalized();
}

bool Contains(const btDbvtNode* node, const btVector3& point) {
  if (!node || !Intersect(node->volume, point)) return false;
  // Volumes in the tree may overlap, so a miss in one child does not rule out the other.
  if (node->isinternal()) return Contains(node->childs[0], point) || Contains(node->childs[1], point);
  const auto& object = *static_cast<const btCollisionObject*>(node->data);
  // The tree's volumes are aligned to the world. A turned box fills only a part of its own, hence
  // the exact test in the box's space.
  const btVector3 inside = object.getWorldTransform().invXform(point).absolute();
  const btVector3 extents = ExtentsOf(*object.getCollisionShape());
  return inside.x() <= extents.x() && inside.y() <= extents.y() && inside.z() <= extents.z();
}

}  // namespace

void StandingBoxes::Put(btCollisionObject& object) {
  if (!IsStaticBox(object, *object.getCollisionShape())) return;
  btVector3 low, high;
  object.getCollisionShape()->getAabb(object.getWorldTransform(), low, high);
  btDbvtVolume volume = btDbvtVolume::FromMM(low, high);
  if (btDbvtNode*& place = _places[&object])
    _tree.update(place, volume);
  else
    place = _tree.insert(volume, &object);
}

void StandingBoxes::Remove(const btCollisionObject& object) {
  if (const auto found = _places.find(&object); found != _places.end()) {
    _tree.remove(found->second);
    _places.erase(found);
  }
}

bool StandingBoxes::Contain(const btVector3& point) const { return Contains(_tree.m_root, point); }

void SmoothSeam(btManifoldPoint& contact, const btCollisionObjectWrapper& first,
                const btCollisionObjectWrapper& second, const StandingBoxes& boxes) {
  // The normal points away from the second object. For a box that comes first it is turned round
  // before the test and back after it.
  btVector3& normal = contact.m_normalWorldOnB;
  const btVector3 before = normal;
  if (IsStaticBox(*second.getCollisionObject(), *second.getCollisionShape()))
    normal = NormalOfSurface(normal, contact.getPositionWorldOnB(), second, boxes);
  else if (IsStaticBox(*first.getCollisionObject(), *first.getCollisionShape()))
    normal = -NormalOfSurface(-normal, contact.getPositionWorldOnA(), first, boxes);
  if (normal == before) return;
  // Both points lie on one line with the normal, or a deep contact is dropped: who falls onto a seam
  // would fall on through the ground.
  contact.m_positionWorldOnB = contact.m_positionWorldOnA - normal * contact.m_distance1;
  // Bullet works out the distance anew from the local points, so this one has to move along.
  contact.m_localPointB =
      second.getCollisionObject()->getWorldTransform().invXform(contact.m_positionWorldOnB);
}

}  // namespace Engine
