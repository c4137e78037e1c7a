#pragma once

#include <array>
#include <utility>
#include <vector>

#include "Engine/Physics/BulletMath.h"

namespace Engine {

// Finds who is near to whom, also where thousands stand in one place. Such boxes would make a
// list of Bullet's tree, through which each is looked for; so no two have quite the same middle.
class Surroundings : public btDbvtBroadphase {
 public:
  // What an object is to others, and to whom it pays attention.
  enum Kind { StaticSolid = 1, KinematicSolid = 2, DynamicSolid = 4, StaticTrigger = 8, BodyTrigger = 16 };

  Surroundings();
  btBroadphaseProxy* createProxy(const btVector3& low, const btVector3& high, int shape, void* object,
                                 int kind, int partners, btDispatcher* dispatcher) override;
  void setAabb(btBroadphaseProxy* proxy, const btVector3& low, const btVector3& high,
               btDispatcher* dispatcher) override;
  void calculateOverlappingPairs(btDispatcher* dispatcher) override;
  // In the last step, not all that are near each other met.
  bool IsOverfull() const { return _isOverfull; }

 private:
  using Nodes = std::pair<const btDbvtNode*, const btDbvtNode*>;
  // A node of Bullet's trees. Its first child follows it.
  struct Branch {
    const btDbvtNode* node;
    int kinds;  // of all that it holds
    size_t second;
  };

  // False as soon as there are too many for all to meet.
  bool MeetAll(Nodes all);
  void ShareOut();
  size_t AddBranch(const btDbvtNode& node);
  void MeetSome(btBroadphaseProxy& one, int most);
  // How many of the other's kind it meets.
  int& MetBy(const btBroadphaseProxy& one, const btBroadphaseProxy& other);

  std::vector<Nodes> _open;
  std::vector<Branch> _branches;
  std::vector<size_t> _roots, _openBranches;
  std::vector<std::array<int, 5>> _met;  // by object and kind
  bool _isOverfull = false;
};

}  // namespace Engine
