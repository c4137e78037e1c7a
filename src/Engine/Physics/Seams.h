#pragma once

#include <unordered_map>

#include "Engine/Physics/BulletMath.h"

namespace Engine {

// The solid boxes that don't move, apart from all else: a crowd on the ground asks for
// them with each of its contacts.
class StandingBoxes {
 public:
  // Where it stands now; others than boxes are left out.
  void Put(btCollisionObject& object);
  void Remove(const btCollisionObject& object);
  // Whether the point is in one of them.
  bool Contain(const btVector3& point) const;

 private:
  btDbvt _tree;
  std::unordered_map<const btCollisionObject*, btDbvtNode*> _places;
};

// Levels are walls and floors of many static boxes. Where two of them meet, a body
// that slides along hits the edge of the next one, which throws it up or back. This
// makes a contact with such an edge one with the face that they form together.
void SmoothSeam(btManifoldPoint& contact, const btCollisionObjectWrapper& first,
                const btCollisionObjectWrapper& second, const StandingBoxes& boxes);

}  // namespace Engine
