#include "Engine/Physics/Surroundings.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "Engine/Core/Limits.h"

namespace Engine {
namespace {

// A little wider, and shifted by another length for each number: of boxes that are the same, or
// lie within each other, Bullet's trees become lists.
std::pair<btVector3, btVector3> Shifted(const btVector3& low, const btVector3& high, int number) {
  constexpr double golden = 0.6180339887498949;
  const auto far = float(std::fmod(number * golden, 1));
  const btVector3 size = high.absolute() * 1e-5f + btVector3(0.01f, 0.01f, 0.01f);
  return {low - size * (1 - far), high + size * far};
}

btBroadphaseProxy& ProxyOf(const btDbvtNode& leaf) { return *static_cast<btBroadphaseProxy*>(leaf.data); }

}  // namespace

Surroundings::Surroundings() {
  // Once in each step: a crowd that moves would search itself for each of its bodies.
  m_deferedcollide = true;
  // Else contacts of things that rest and are moved away end some steps late.
  m_cupdates = 100;
}

btBroadphaseProxy* Surroundings::createProxy(const btVector3& low, const btVector3& high, int shape,
                                             void* object, int kind, int partners, btDispatcher* dispatcher) {
  const auto [from, to] = Shifted(low, high, m_gid + 1);
  return btDbvtBroadphase::createProxy(from, to, shape, object, kind, partners, dispatcher);
}

void Surroundings::setAabb(btBroadphaseProxy* proxy, const btVector3& low, const btVector3& high,
                           btDispatcher* dispatcher) {
  const auto [from, to] = Shifted(low, high, proxy->m_uniqueId);
  btDbvtBroadphase::setAabb(proxy, from, to, dispatcher);
}

// Bullet would look at each two of a crowd, also when no more of them can meet.
void Surroundings::calculateOverlappingPairs(btDispatcher* dispatcher) {
  m_deferedcollide = false;
  btDbvtBroadphase::calculateOverlappingPairs(dispatcher);
  m_deferedcollide = true;
  _isOverfull = false;
  if (!MeetAll({m_sets[0].m_root, m_sets[1].m_root}) || !MeetAll({m_sets[0].m_root, m_sets[0].m_root}))
    ShareOut();
}

bool Surroundings::MeetAll(Nodes all) {
  // Up to here it is the faster way.
  constexpr int FewPairs = 2000, FewLooks = 200'000;
  _open.clear();
  if (all.first && all.second) _open.push_back(all);
  for (int looks = 0; !_open.empty(); ++looks) {
    if (looks == FewLooks || m_paircache->getNumOverlappingPairs() >= FewPairs) return false;
    const auto [a, b] = _open.back();
    _open.pop_back();
    if (a == b) {
      if (a->isleaf()) continue;
      for (const btDbvtNode* child : a->childs) _open.emplace_back(child, child);
      _open.emplace_back(a->childs[0], a->childs[1]);
    } else if (Intersect(a->volume, b->volume)) {
      if (a->isinternal())
        for (const btDbvtNode* child : a->childs) _open.emplace_back(child, b);
      else if (b->isinternal())
        for (const btDbvtNode* child : b->childs) _open.emplace_back(a, child);
      else
        m_paircache->addOverlappingPair(&ProxyOf(*a), &ProxyOf(*b));
    }
  }
  return true;
}

// Each has its own share, so that a pile takes nothing from who is elsewhere. It has one for
// each kind: in a pile of crates there is still the ground, and a coin.
void Surroundings::ShareOut() {
  _branches.clear();
  _roots.clear();
  for (const btDbvt& tree : m_sets)
    if (tree.m_root) _roots.push_back(AddBranch(*tree.m_root));
  _met.assign(size_t(m_sets[0].m_leaves + m_sets[1].m_leaves), {});
  const btBroadphasePairArray& pairs = m_paircache->getOverlappingPairArray();
  for (int i = 0; i < pairs.size(); ++i) {
    const btBroadphaseProxy &a = *pairs[i].m_pProxy0, &b = *pairs[i].m_pProxy1;
    _isOverfull |= std::min(++MetBy(a, b), ++MetBy(b, a)) >= Limits::neighbours;
  }
  for (const Branch& branch : _branches) {
    if (branch.node->isinternal()) continue;
    if (pairs.size() < Limits::pairs)
      MeetSome(ProxyOf(*branch.node), Limits::neighbours);
    else if (!(branch.kinds & (StaticSolid | StaticTrigger)))
      MeetSome(ProxyOf(*branch.node), Limits::leastNeighbours);
  }
  _isOverfull |= pairs.size() >= Limits::pairs;
}

size_t Surroundings::AddBranch(const btDbvtNode& node) {
  const size_t place = _branches.size();
  _branches.push_back({&node, node.isleaf() ? ProxyOf(node).m_collisionFilterGroup : 0, 0});
  if (node.isleaf()) return place;
  const size_t first = AddBranch(*node.childs[0]), second = AddBranch(*node.childs[1]);
  _branches[place].kinds = _branches[first].kinds | _branches[second].kinds;
  _branches[place].second = second;
  return place;
}

void Surroundings::MeetSome(btBroadphaseProxy& one, int most) {
  const btDbvtVolume& volume = static_cast<btDbvtProxy&>(one).leaf->volume;
  int wanted = one.m_collisionFilterMask;
  // Each goes its own way through a pile, or all would meet the same few.
  auto way = uint32_t(one.m_uniqueId);
  for (_openBranches = _roots; !_openBranches.empty();) {
    const size_t place = _openBranches.back();
    _openBranches.pop_back();
    const auto& [node, kinds, second] = _branches[place];
    if (!(kinds & wanted) || !Intersect(node->volume, volume)) continue;
    if (node->isinternal()) {
      way = way * 2654435761u + 1;
      _openBranches.push_back(way >> 31 ? place + 1 : second);
      _openBranches.push_back(way >> 31 ? second : place + 1);
    } else if (btBroadphaseProxy& other = ProxyOf(*node); MetBy(one, other) >= most) {
      wanted &= ~kinds;
    } else if (&other != &one && !m_paircache->findPair(&one, &other)) {
      m_paircache->addOverlappingPair(&one, &other);
      ++MetBy(one, other);
      ++MetBy(other, one);
    }
  }
}

int& Surroundings::MetBy(const btBroadphaseProxy& one, const btBroadphaseProxy& other) {
  const int object = static_cast<btCollisionObject*>(one.m_clientObject)->getWorldArrayIndex();
  return _met[size_t(object)][size_t(std::countr_zero(unsigned(other.m_collisionFilterGroup)))];
}

}  // namespace Engine
