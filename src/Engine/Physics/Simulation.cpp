/*
 * Keeps a Bullet world in line with the scene and runs it. What is added or reshaped is only
 * marked; Sync then brings written transforms to the bodies, gives collider groups their body,
 * pose and shapes, and rebuilds stale bodies, in that order, because the later stages use what the
 * earlier ones found out. A step syncs, hands moves and forces to Bullet, steps, takes the poses
 * back, shows them on the transforms and collects touches. Queries sync what moved, gather
 * candidates by their boxes in the broadphase and then test them exactly. Fixed limits hold down
 * the work of one step.
 */
#include "Engine/Physics/Simulation.h"

#include <BulletCollision/CollisionDispatch/btInternalEdgeUtility.h>

#include <algorithm>
#include <bit>
#include <cmath>

#include "Engine/Core/App.h"
#include "Engine/Core/Limits.h"
#include "Engine/Scene/MovedObjects.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {
namespace {

// Solid surfaces this near to each other touch: at rest they hover a little.
constexpr float touchingDistance = 0.01f;
// Slower than this for two seconds, a body falls asleep.
constexpr float sleepingSpeed = 0.05f;
// Parts of bodies keep their place unless they move further than this.
constexpr float partTolerance = 0.001f;
// So many triangles, colliders that rest, or things that a ray passes take the work of one contact.
constexpr int lightWork = 20;

using enum Surroundings::Kind;

// Bullet lets a pair meet if the mask of either side holds the group of the other, so the lists
// have to agree in both directions. Static solids and static triggers leave each other out, and so
// do two kinematic solids; a dynamic solid or a body's trigger meets all five kinds.
int PartnersOf(int kind) {
  switch (kind) {
    case StaticSolid:
      return DynamicSolid | BodyTrigger;
    case KinematicSolid:
      return DynamicSolid | StaticTrigger | BodyTrigger;
    case StaticTrigger:
      return KinematicSolid | DynamicSolid | BodyTrigger;
    default:
      return StaticSolid | KinematicSolid | DynamicSolid | StaticTrigger | BodyTrigger;
  }
}

// Which of our records an object's user pointer leads to.
enum Record { OneCollider = 1, WholeBody = 2 };

// Static solids and triggers have a Bullet object of their own. For the solids of a body the
// object stands for the whole body, and this gives null.
SimulatedCollider* OwnCollider(const btCollisionObject& object) {
  if (object.getUserIndex() != OneCollider) return nullptr;
  return static_cast<SimulatedCollider*>(object.getUserPointer());
}

// Null for a static collider, whose group has no body.
SimulatedBody* BodyOf(const btCollisionObject& object) {
  if (SimulatedCollider* collider = OwnCollider(object)) return collider->group->body;
  return static_cast<SimulatedBody*>(object.getUserPointer());
}

bool IsLive(const btCollisionObject& object) {
  if (SimulatedCollider* collider = OwnCollider(object)) return collider->collider->IsLive();
  return BodyOf(object)->component->IsLive();
}

// Contacts with a compound name the part that they belong to.
SimulatedCollider* ColliderAt(const btCollisionObject& object, int part) {
  if (SimulatedCollider* collider = OwnCollider(object)) return collider;
  const auto& solids = BodyOf(object)->solids;
  // A single solid is used without a compound, so its part number means nothing and 0 is right. In
  // a compound the number is the place in solids; -1 turns into a huge index and gives null.
  size_t index = solids.size() == 1 ? 0 : size_t(part);
  return index < solids.size() ? solids[index] : nullptr;
}

int LayerOf(const btCollisionObject& object) {
  if (SimulatedCollider* collider = OwnCollider(object)) return collider->collider->Object().Layer();
  return BodyOf(object)->component->Object().Layer();
}

// One of the two may let the other one through.
bool PassThrough(const btCollisionObject& a, const btCollisionObject& b) {
  const auto lets = [](const btCollisionObject& object, const btCollisionObject& other) {
    const SimulatedBody* body = BodyOf(object);
    // The mask keeps the shift below 32: layer 33 asks for bit 1.
    return body && body->settings.passableLayers >> (LayerOf(other) & 31) & 1;
  };
  return lets(a, b) || lets(b, a);
}

bool HasMovingParts(const btBroadphasePair& pair) {
  const auto hasParts = [](const btBroadphaseProxy* proxy) {
    return static_cast<btCollisionObject*>(proxy->m_clientObject)->getCollisionShape()->isCompound();
  };
  // Pairs with a static solid are left out, so they don't use up the limit of parts.
  return !((pair.m_pProxy0->m_collisionFilterGroup | pair.m_pProxy1->m_collisionFilterGroup) & StaticSolid) &&
         (hasParts(pair.m_pProxy0) || hasParts(pair.m_pProxy1));
}

// What is being destroyed touches nothing, and a body does not touch itself.
class Dispatcher : public btCollisionDispatcher {
 public:
  explicit Dispatcher(btCollisionConfiguration* configuration) : btCollisionDispatcher(configuration) {
    setNearCallback([](btBroadphasePair& pair, btCollisionDispatcher& self, const btDispatcherInfo& info) {
      static_cast<Dispatcher&>(self).Meet(pair, info);
    });
  }
  void BeginStep() { _metParts = _sweeps = 0; }
  // In which fast bodies look ahead, as long as Bullet's switch for that is on.
  template <class Phase>
  void Sweep(bool& looksAhead, Phase phase) {
    // The count of sweeps switches this flag off when it passes the limit. The pointer is cleared
    // after the phase, so that questions outside it are neither counted nor refused.
    _looksAhead = &looksAhead;
    phase();
    _looksAhead = nullptr;
  }
  int Sweeps() const { return _sweeps; }
  // Parts stop at the limit, so reaching it means overfull. Sweeps are counted before they are
  // refused, so a count beyond the limit means that one was.
  bool IsOverfull() const { return _metParts >= Limits::parts || _sweeps > Limits::sweeps; }

  bool needsCollision(const btCollisionObject* a, const btCollisionObject* b) override {
    return btCollisionDispatcher::needsCollision(a, b) && CanMeet(*a, *b);
  }
  bool needsResponse(const btCollisionObject* a, const btCollisionObject* b) override {
    // Things that pass through each other get no response here but still collide above, so that
    // FindTouches has contacts to tell of.
    return CanLook() && btCollisionDispatcher::needsResponse(a, b) && CanMeet(*a, *b) && !PassThrough(*a, *b);
  }

 private:
  static bool CanMeet(const btCollisionObject& a, const btCollisionObject& b) {
    SimulatedBody* body = BodyOf(a);
    // Two static colliders both have a null body, and null equal to null must not count as the
    // same body.
    return !(body && body == BodyOf(b)) && IsLive(a) && IsLive(b);
  }
  // Bullet asks this right before each look.
  bool CanLook() { return !_looksAhead || (*_looksAhead = ++_sweeps <= Limits::sweeps); }
  // Things of many parts meet with each of them.
  void Meet(btBroadphasePair& pair, const btDispatcherInfo& info) {
    const bool hasParts = HasMovingParts(pair);
    // Contacts are counted after a pair was worked on, so one pair may overshoot the limit; later
    // pairs with parts are then dropped.
    if (hasParts && _metParts >= Limits::parts) return Part(pair);
    defaultNearCallback(pair, *this, info);
    if (!hasParts || !pair.m_algorithm) return;
    _manifolds.resize(0);
    pair.m_algorithm->getAllContactManifolds(_manifolds);
    _metParts += _manifolds.size();
  }
  // Destroying the algorithm frees its manifolds, too. If it stayed, contacts of an earlier step
  // would go on acting. With the pointer null, Bullet makes a new one when the pair is next worked
  // on.
  void Part(btBroadphasePair& pair) {
    if (!pair.m_algorithm) return;
    pair.m_algorithm->~btCollisionAlgorithm();
    freeCollisionAlgorithm(std::exchange(pair.m_algorithm, nullptr));
  }

  btManifoldArray _manifolds;
  int _metParts = 0;
  int _sweeps = 0;
  bool* _looksAhead = nullptr;  // null: nobody does now
};

// Bullet sweeps fast bodies in two phases of a step. Both run inside Sweep, so they draw on one
// budget.
class World : public btDiscreteDynamicsWorld {
 public:
  using btDiscreteDynamicsWorld::btDiscreteDynamicsWorld;
  void createPredictiveContacts(btScalar seconds) override {
    GetDispatcher().Sweep(m_dispatchInfo.m_useContinuous,
                          [&] { btDiscreteDynamicsWorld::createPredictiveContacts(seconds); });
  }
  void integrateTransforms(btScalar seconds) override {
    GetDispatcher().Sweep(m_dispatchInfo.m_useContinuous,
                          [&] { btDiscreteDynamicsWorld::integrateTransforms(seconds); });
  }

 private:
  Dispatcher& GetDispatcher() { return static_cast<Dispatcher&>(*getDispatcher()); }
};

bool IsSlippery(const btCollisionObject& object) {
  const SimulatedBody* body = BodyOf(object);
  return body && body->settings.isSlippery;
}

btScalar MeanFriction(const btCollisionObject* a, const btCollisionObject* b) {
  // Half the sum instead of Bullet's usual product: 0.4 and 0.8 give 0.6, not 0.32. One slippery
  // side is enough for no friction at all.
  return IsSlippery(*a) || IsSlippery(*b) ? 0 : (a->getFriction() + b->getFriction()) / 2;
}
btScalar MeanBounciness(const btCollisionObject* a, const btCollisionObject* b) {
  return (a->getRestitution() + b->getRestitution()) / 2;
}

// Only the app that runs simulates.
bool OnContactAdded(btManifoldPoint& contact, const btCollisionObjectWrapper* first, int firstPart,
                    int firstTriangle, const btCollisionObjectWrapper* second, int secondPart,
                    int secondTriangle) {
  // Bullet's hook is one global function without data of its own, so the simulation has to be
  // found through the app. It is called for contacts with static solids, which Build flags for it.
  auto& world = App::Current().System<PhysicsWorld>().GetSimulation();
  SmoothSeam(contact, *first, *second, world.GetStandingBoxes());
  // The same for the triangles of a mesh. Characters slide round its corners as they are.
  if (IsSlippery(*first->getCollisionObject()) || IsSlippery(*second->getCollisionObject())) return true;
  // The call does nothing unless the object it gets first is a triangle. The mesh may be on either
  // side, so both orders are tried.
  btAdjustInternalEdgeContacts(contact, second, first, secondPart, secondTriangle);
  btAdjustInternalEdgeContacts(contact, first, second, firstPart, firstTriangle);
  return true;
}

// One impossible speed would spoil the contacts of all that it touches, for good.
btVector3 Possible(const btVector3& v) {
  // A length of 4e5 is scaled by 0.25 down to 1e5 and keeps its direction. Infinity and NaN become
  // zero, and so does a vector so long that its square overflows.
  constexpr float most = 1e5f;
  const float length = v.length();
  if (!std::isfinite(length)) return {0, 0, 0};
  return length > most ? v * (most / length) : v;
}

bool IsFinite(const Pose& pose) {
  const auto& [p, r] = pose;
  // One sum tests them together: NaN and infinity survive addition, and opposite infinities give
  // NaN.
  return std::isfinite(p.x + p.y + p.z) && std::isfinite(r.x + r.y + r.z + r.w);
}

Pose PoseOf(const Transform& transform) { return {transform.Position(), transform.Rotation()}; }

bool IsSameScale(const Vector3& a, const Vector3& b) {
  // Relative to the size: the difference may be a ten-thousandth of the scale's length. A scale of
  // 0 therefore matches only 0.
  return (a - b).SquaredLength() <= 1e-8f * a.SquaredLength();
}

bool IsSamePlace(const Pose& a, const Pose& b) {
  return Vector3::Distance(a.position, b.position) < partTolerance && Approximately(a.rotation, b.rotation);
}

Pose WorldPose(const SimulatedCollider& collider) {
  const ColliderGroup& group = *collider.group;
  // A group's pose is relative to its body if it has one, and in the world otherwise. The body's
  // own pose is used, not the transform's, which may lie between two steps.
  Pose place = group.body ? group.body->pose * group.pose : group.pose;
  return place * Pose{collider.shape->center, {}};
}

int DepthOf(const SceneObject& object) {
  int depth = 0;
  for (const SceneObject* above = object.Parent(); above; above = above->Parent()) ++depth;
  return depth;
}

// Takes constant time by moving the last item into the gap, so the order changes: when item 1 of
// four goes, item 3 takes its place and gets index 1. In a list that owns its items this destroys
// the removed one, and references to it end here.
template <class T>
void RemoveAt(std::vector<T>& list, size_t index) {
  if (index + 1 != list.size()) {
    list[index] = std::move(list.back());
    list[index]->index = index;
  }
  list.pop_back();
}

}  // namespace

// While this simulation lives, movedObjects points to its own list. The list that was in use
// before is kept and put back by the destructor.
Simulation::Simulation(PhysicsWorld& owner)
    : _owner(owner),
      _dispatcher(std::make_unique<Dispatcher>(&_configuration)),
      _world(std::make_unique<World>(_dispatcher.get(), &_broadphase, &_solver, &_configuration)),
      _outerMoved(std::exchange(movedObjects, &_moved)) {
  gCalculateCombinedFrictionCallback = MeanFriction;
  gCalculateCombinedRestitutionCallback = MeanBounciness;
  gContactAddedCallback = OnContactAdded;
  _world->setGravity({0, 0, 0});  // each body has its own
  // Bullet then refreshes the boxes of active objects alone, so whoever moves a resting one has to
  // call updateSingleAabb.
  _world->setForceUpdateAllAabbs(false);
  _world->getDispatchInfo().m_deterministicOverlappingPairs = true;
}

Simulation::~Simulation() {
  // Bullet holds plain pointers to objects and shapes, so they leave the world before their owners
  // are destroyed.
  for (ColliderGroup* group : _groups)
    for (auto& collider : group->colliders) TakeOut(*collider);
  for (auto& body : _bodies) TakeOut(*body);
  movedObjects = _outerMoved;
}

// ---- Colliders ----

void Simulation::Add(Collider& collider) {
  // The colliders of one object share a group, so that pose, scale and body are found once for all
  // of them. Shapes are not built here: the next Sync finds them missing.
  auto& group = _groupsByObject[&collider.Object()];
  if (!group) {
    group = std::make_unique<ColliderGroup>();
    group->object = &collider.Object();
    group->index = _groups.size();
    _groups.push_back(group.get());
  }
  auto added = std::make_unique<SimulatedCollider>();
  added->collider = &collider;
  added->group = group.get();
  added->index = group->colliders.size();
  collider._simulated = added.get();
  group->colliders.push_back(std::move(added));
  MarkStale(*group);
}

void Simulation::Remove(Collider& collider) {
  SimulatedCollider& removed = *std::exchange(collider._simulated, nullptr);
  ColliderGroup& group = *removed.group;
  TakeOut(removed);
  RemoveAt(group.colliders, removed.index);
  if (!group.colliders.empty()) return;
  // The body must forget the group before the map, which owns it, destroys it.
  Join(group, nullptr);
  RemoveAt(_groups, group.index);
  _groupsByObject.erase(&collider.Object());
}

// Keeps both directions in step, the group's body and the body's list of groups. A null body just
// detaches the group.
void Simulation::Join(ColliderGroup& group, SimulatedBody* body) {
  if (body == group.body) return;
  if (group.body) std::erase(group.body->groups, &group);
  if (body) body->groups.push_back(&group);
  group.body = body;
}

void Simulation::Reshape(Collider& collider) {
  // With the shape gone, the next Sync builds a new one.
  TakeOut(*collider._simulated);
  MarkStale(*collider._simulated->group);
}

// The nearest live body at or above the object wins. One that is dying is passed over for the next
// one up.
SimulatedBody* Simulation::FindBody(const SceneObject& object) const {
  for (const SceneObject* above = &object; above; above = above->Parent())
    if (auto found = _bodiesByObject.find(above);
        found != _bodiesByObject.end() && found->second->component->IsLive())
      return found->second;
  return nullptr;
}

// The flag makes Sync look again even if the transform has the same version; the list lets
// SyncMoved find the group without a visit to all.
void Simulation::MarkStale(ColliderGroup& group) {
  group.isStale = true;
  _moved.push_back(group.object);
}

void Simulation::MarkStale(SimulatedBody& body) {
  body.isStale = true;
  _moved.push_back(&body.component->Object());
}

// A new body may take over colliders anywhere below it, so the whole branch looks for its body
// again. Under another body FindBody still gives the nearer one.
void Simulation::MarkStaleFrom(const SceneObject& object) {
  if (auto found = _groupsByObject.find(&object); found != _groupsByObject.end()) MarkStale(*found->second);
  for (const SceneObject* child : object.Children()) MarkStaleFrom(*child);
}

void Simulation::Sync(ColliderGroup& group) {
  const Transform& transform = group.object->transform;
  uint32_t version = transform.Version();
  if (version == group.version && !group.isStale) return;
  // Noted before the test for impossible numbers: a group with such a pose stays as it was until
  // its transform changes or it is marked again.
  group.version = version;
  group.isStale = false;

  SimulatedBody* body = FindBody(*group.object);
  Pose pose = PoseOf(transform);
  if (!IsFinite(pose)) return;
  if (body) {
    const SceneObject& above = body->component->Object();
    // Taken from the two transforms, so it stays the same while the body carries the group along.
    // On the body's own object there is nothing to work out and no rounding.
    pose = &above == group.object ? Pose{} : PoseOf(above.transform).Inverse() * pose;
  }
  Vector3 scale = transform.WorldScale();
  // What a rule shrank to nothing still rests on the ground.
  constexpr float leastScale = 0.01f;
  // The sign is kept: -0.001 becomes -0.01, and what is mirrored stays mirrored. Without a body
  // the scale is taken as it is.
  for (int axis = 0; body && axis < 3; ++axis)
    if (std::abs(scale[axis]) < leastScale) scale[axis] = std::copysign(leastScale, scale[axis]);
  // Shapes are built for one scale and one owner. They have to go while group.body is still the
  // old one, from which TakeOut removes them, hence before Join.
  if (body != group.body || !IsSameScale(scale, group.scale))
    for (auto& collider : group.colliders) TakeOut(*collider);
  // For solids of a body a move means a new shape for all of it, so rounding must not count as
  // one. The kept pose is the last one accepted: two shifts of 0.0006 add up to 0.0012, and then
  // they count.
  bool isMoved = body ? !IsSamePlace(pose, group.pose) : pose != group.pose;
  Join(group, body);
  group.scale = scale;
  if (isMoved) group.pose = pose;
  for (auto& collider : group.colliders) {
    if (!collider->shape)
      Build(*collider);
    else if (isMoved)
      Place(*collider);
  }
}

void Simulation::Build(SimulatedCollider& built) {
  const Collider& collider = *built.collider;
  SimulatedBody* body = built.group->body;
  built.shape = collider.MakeShape(built.group->scale, body != nullptr);
  // Without a shape no object is made; the next Sync that finds the group changed tries again.
  if (!built.shape) return;
  if (body) body->colliders.push_back(&built);
  // A body's solids get no object of their own. They become part of the body's shape when it is
  // built anew, which Sync does after the groups.
  if (body && !collider.IsTrigger()) {
    MarkStale(*body);
    return;
  }
  built.object = std::make_unique<btCollisionObject>();
  btCollisionObject& object = *built.object;
  object.setCollisionShape(built.shape->touched.get());
  object.setUserIndex(OneCollider);
  object.setUserPointer(&built);
  object.setFriction(collider.Friction());
  object.setRestitution(collider.Bounciness());
  object.setWorldTransform(ToBullet(WorldPose(built)));
  int kind = !collider.IsTrigger() ? StaticSolid : body ? BodyTrigger : StaticTrigger;
  // The first flag lets Bullet find contacts without pushing anything; the second one asks for
  // OnContactAdded.
  if (collider.IsTrigger())
    object.setCollisionFlags(object.getCollisionFlags() | btCollisionObject::CF_NO_CONTACT_RESPONSE);
  else
    object.setCollisionFlags(object.getCollisionFlags() | btCollisionObject::CF_CUSTOM_MATERIAL_CALLBACK);
  // This gives the object its box in the broadphase, which WakeAround reads below.
  _world->addCollisionObject(&object, kind, PartnersOf(kind));
  if (kind == StaticSolid) _standingBoxes.Put(object);
  WakeAround(object);
}

void Simulation::Place(SimulatedCollider& placed) {
  // Without an object it is a solid of a body, whose shape has to be put together again.
  if (!placed.object) {
    MarkStale(*placed.group->body);
    return;
  }
  // Once at the old place, where something may have rested on it, and below once more at the new
  // one.
  WakeAround(*placed.object);
  placed.object->setWorldTransform(ToBullet(WorldPose(placed)));
  // Bullet skips pairs in which neither side is active, and a static object ignores a plain
  // activate(). Forced awake, this one is tested against sleepers, too, until Step puts it back to
  // sleep.
  placed.object->forceActivationState(ACTIVE_TAG);
  _world->updateSingleAabb(placed.object.get());
  if (!placed.group->body) _standingBoxes.Put(*placed.object);
  WakeAround(*placed.object);
}

void Simulation::TakeOut(SimulatedCollider& collider) {
  // No shape means that it is already out, so a second call does nothing.
  if (!collider.shape) return;
  SimulatedBody* body = collider.group->body;
  if (collider.object) {
    WakeAround(*collider.object);
    _world->removeCollisionObject(collider.object.get());
    _standingBoxes.Remove(*collider.object);
    collider.object.reset();
  } else {
    // The shape is a part of the body's, so the whole body leaves the world and is marked for a
    // rebuild.
    TakeOut(*body);
  }
  if (body) std::erase(body->colliders, &collider);
  // Last, since Bullet pointed to it until now.
  collider.shape.reset();
}

// Bullet lets a sleeper hang in the air when what it lies on goes.
void Simulation::WakeAround(btCollisionObject& object) {
  // Triggers hold nothing up, so their coming and going wakes nobody.
  if (!object.hasContactResponse()) return;
  struct Waker : btBroadphaseAabbCallback {
    bool process(const btBroadphaseProxy* proxy) override {
      static_cast<btCollisionObject*>(proxy->m_clientObject)->activate();
      ++count;
      return true;
    }
    int count = 0;
  } waker;
  btVector3 low, high;
  _broadphase.getAabb(object.getBroadphaseHandle(), low, high);
  // Nobody falls asleep before the next step.
  const auto isWithin = [&](const auto& box) {
    return low.x() >= box.first.x() && low.y() >= box.first.y() && low.z() >= box.first.z() &&
           high.x() <= box.second.x() && high.y() <= box.second.y() && high.z() <= box.second.z();
  };
  if (std::ranges::any_of(_wokenCrowds, isWithin)) return;
  _broadphase.aabbTest(low, high, waker);
  // With 50 or more in reach, the box grows by half its size on each side, from 2 to 4 wide, and
  // all within are woken at once. Later calls from inside it return early until Step clears the
  // list. The list's limit bounds the search through it above.
  constexpr int Crowd = 50, MostCrowds = 50;
  if (waker.count < Crowd || _wokenCrowds.size() == MostCrowds) return;
  // In a crowd that moves, each would wake all others.
  const btVector3 around = (high - low) / 2;
  low -= around, high += around;
  _broadphase.aabbTest(low, high, waker);
  _wokenCrowds.emplace_back(low, high);
}

// ---- Bodies ----

void Simulation::Add(RigidBody& component) {
  // The Bullet body begins outside the world with _nothing as its shape; Build gives it the real
  // one and adds it.
  auto& body = *_bodies.emplace_back(std::make_unique<SimulatedBody>());
  body.component = &component;
  body.index = _bodies.size() - 1;
  body.bullet = std::make_unique<btRigidBody>(1.0f, nullptr, &_nothing);
  body.bullet->setUserIndex(WholeBody);
  body.bullet->setUserPointer(&body);
  body.bullet->setSleepingThresholds(sleepingSpeed, sleepingSpeed);
  body.bullet->setLinearVelocity(ToBullet(component._firstVelocity));
  body.bullet->setAngularVelocity(ToBullet(component._firstAngularVelocity));
  body.settings = component;
  const Transform& transform = component.GetTransform();
  Pose pose = PoseOf(transform);
  // shown is what the transform reads as, written what was last handed to it, and pose where the
  // body really is. They differ while a body glides between two steps.
  body.written = body.shown = pose;
  body.version = transform.Version();
  // Impossible numbers are not taken over, or they would get into Bullet with the first Build.
  if (IsFinite(pose)) body.pose = body.previous = pose;
  component._simulated = &body;
  _bodiesByObject[&component.Object()] = &body;
  MarkStaleFrom(component.Object());
}

void Simulation::Remove(RigidBody& component) {
  SimulatedBody& body = *component._simulated;
  // There will be no next step to show where it is.
  FollowTransform(body);
  // The transform of an interpolated body may show a place on the way; it gets the real pose now.
  if (!component.IsDying() && body.pose != body.written)
    component.GetTransform().SetPose(body.pose.position, body.pose.rotation);
  component._simulated = nullptr;
  // A copy, because TakeOut erases from body.colliders. The marked groups find another body above
  // them at the next Sync, or become static.
  for (SimulatedCollider* collider : std::vector(body.colliders)) {
    TakeOut(*collider);
    MarkStale(*collider->group);
  }
  // Groups without a shape know the body, too.
  while (!body.groups.empty()) Join(*body.groups.back(), nullptr);
  TakeOut(body);
  // Another body on the same object may have taken over the entry; that one stays.
  if (auto found = _bodiesByObject.find(&component.Object());
      found != _bodiesByObject.end() && found->second == &body)
    _bodiesByObject.erase(found);
  // Destroys the record, so nothing may use body after this.
  RemoveAt(_bodies, body.index);
}

void Simulation::TakeOut(SimulatedBody& body) {
  // Marked even when it is not in the world, so that the next Sync builds it in any case.
  MarkStale(body);
  if (!body.bullet->getBroadphaseHandle()) return;
  WakeAround(*body.bullet);
  _world->removeRigidBody(body.bullet.get());
  // The old shape may be freed right after this, so Bullet must not go on pointing to it.
  body.bullet->setCollisionShape(&_nothing);
  body.solids.clear();
}

void Simulation::BuildShape(SimulatedBody& body) {
  // With serials as the order, parts, centre and friction don't depend on which shape happened to
  // be built first.
  std::sort(body.colliders.begin(), body.colliders.end(),
            [](auto* a, auto* b) { return a->collider->_serial < b->collider->_serial; });
  // Those with an object are triggers. The list is empty here, since Build calls TakeOut first.
  for (SimulatedCollider* collider : body.colliders)
    if (!collider->object) body.solids.push_back(collider);
  // Where Bullet's origin, the centre of mass, lies in the body's own space.
  body.center = {};
  if (body.solids.empty()) return;
  auto placeOf = [](const SimulatedCollider& part) {
    return part.group->pose * Pose{part.shape->center, {}};
  };
  if (body.solids.size() == 1) {
    // By itself a shape is faster, and it can be swept through space.
    body.center = placeOf(*body.solids[0]);
    body.bullet->setCollisionShape(body.solids[0]->shape->touched.get());
    return;
  }
  // The centre is the mean of the parts, weighted by the volumes of their boxes: volumes of 1 and
  // 3 at x = 0 and x = 4 give x = 3. The lower bound keeps flat parts from adding up to a division
  // by zero.
  float total = 0;
  for (SimulatedCollider* part : body.solids) {
    btVector3 low, high;
    part->shape->touched->getAabb(btTransform::getIdentity(), low, high);
    btVector3 size = high - low;
    float weight = std::max(size.x() * size.y() * size.z(), 1e-9f);
    body.center.position += placeOf(*part).position * weight;
    total += weight;
  }
  body.center.position /= total;
  // Children go in by the order of solids, which ColliderAt relies on to name the part of a
  // contact.
  auto compound = std::make_unique<btCompoundShape>(true, int(body.solids.size()));
  for (SimulatedCollider* part : body.solids)
    compound->addChildShape(ToBullet(body.center.Inverse() * placeOf(*part)), part->shape->touched.get());
  body.bullet->setCollisionShape(compound.get());
  body.compound = std::move(compound);
}

void Simulation::Build(SimulatedBody& body) {
  TakeOut(body);
  BuildShape(body);
  body.isStale = false;
  btRigidBody& bullet = *body.bullet;
  // Read before the settings are overwritten: a change from or to kinematic drops the speed below.
  bool wasKinematic = body.settings.isKinematic;
  body.settings = *body.component;
  const BodySettings& settings = body.settings;

  // Written so that NaN fails the comparison as well and ends up at 1e-4.
  float mass = settings.mass > 1e-4f ? settings.mass : 1e-4f;
  btVector3 inertia(mass, mass, mass);
  if (!body.solids.empty()) bullet.getCollisionShape()->calculateLocalInertia(mass, inertia);
  // Bullet takes an inertia of 0 for an axis that cannot be turned. The floor keeps it free: for a
  // mass of 2 it is 0.0002.
  inertia.setMax(btVector3(mass, mass, mass) * 1e-4f);
  bullet.setMassProps(settings.isKinematic ? 0 : mass, inertia);
  // After the mass, since a mass of 0 makes Bullet flag the body as static. This replaces that
  // flag.
  bullet.setCollisionFlags(settings.isKinematic ? btCollisionObject::CF_KINEMATIC_OBJECT : 0);
  // Factors of 1 or 0 for the axes: with y locked the linear one is (1, 0, 1).
  bullet.setLinearFactor(ToBullet(settings.lockPosition.Free(Vector3::One)));
  bullet.setAngularFactor(ToBullet(settings.lockRotation.Free(Vector3::One)));
  // A rebuild in mid-flight keeps the speed, less what the locks forbid by now.
  bool keepsSpeed = !settings.isKinematic && !wasKinematic;
  bullet.setLinearVelocity(keepsSpeed ? bullet.getLinearVelocity() * bullet.getLinearFactor()
                                      : btVector3(0, 0, 0));
  bullet.setAngularVelocity(keepsSpeed ? bullet.getAngularVelocity() * bullet.getAngularFactor()
                                       : btVector3(0, 0, 0));
  if (!body.solids.empty()) {
    // Bullet knows one friction and one bounciness for the whole body; the solid with the lowest
    // serial sets them.
    bullet.setFriction(body.solids[0]->collider->Friction());
    bullet.setRestitution(body.solids[0]->collider->Bounciness());
  }
  btVector3 middle;
  btScalar radius = 0;
  bullet.getCollisionShape()->getBoundingSphere(middle, radius);
  // With a radius of 0.5, a body that moves further than 0.125 in a step is swept as a sphere of
  // that radius. A threshold of 0 switches this off.
  bullet.setCcdMotionThreshold(settings.isContinuous ? radius / 4 : 0);
  bullet.setCcdSweptSphereRadius(settings.isContinuous ? radius / 4 : 0);

  // Bullet's pose is that of the centre of mass. The interpolation pose has to match it, or a
  // kinematic body would get a velocity from the gap.
  bullet.setWorldTransform(ToBullet(body.pose * body.center));
  bullet.setInterpolationWorldTransform(bullet.getWorldTransform());
  bullet.updateInertiaTensor();
  body.lastResult = bullet.getWorldTransform();
  // With 0 as group and mask, a body without solids moves but meets nothing.
  int kind = body.solids.empty() ? 0 : settings.isKinematic ? KinematicSolid : DynamicSolid;
  _world->addRigidBody(&bullet, kind, kind ? PartnersOf(kind) : 0);
  // Forced, because a plain activate() does nothing for a kinematic body.
  bullet.activate(true);
  WakeAround(bullet);
}

// Sets the body down at once, with its triggers. Impossible numbers are ignored, and it stays
// where it was.
void Simulation::Place(SimulatedBody& body, const Pose& pose) {
  if (!IsFinite(pose)) return;
  // Who is only turned goes on gliding, and the other way round.
  if (pose.position != body.pose.position) body.previous.position = pose.position;
  if (pose.rotation != body.pose.rotation) body.previous.rotation = pose.rotation;
  body.pose = pose;
  btRigidBody& bullet = *body.bullet;
  bool isInWorld = bullet.getBroadphaseHandle() != nullptr;
  if (isInWorld) WakeAround(bullet);
  bullet.setWorldTransform(ToBullet(pose * body.center));
  bullet.setInterpolationWorldTransform(bullet.getWorldTransform());
  bullet.updateInertiaTensor();
  // Noted so that TakeResult does not take this for a movement that came from the step.
  body.lastResult = bullet.getWorldTransform();
  bullet.activate(true);
  if (isInWorld) {
    _world->updateSingleAabb(&bullet);
    WakeAround(bullet);
  }
  PlaceTriggers(body);
}

// Solids move with the Bullet body; triggers have objects of their own, which must be carried
// along.
void Simulation::PlaceTriggers(SimulatedBody& body) {
  for (SimulatedCollider* collider : body.colliders)
    if (collider->object) Place(*collider);
}

// Only what was really written to the transform counts: between steps it may
// show another pose than the body's.
void Simulation::FollowTransform(SimulatedBody& body) {
  const Transform& transform = body.component->GetTransform();
  if (transform.Version() == body.version) return;
  body.version = transform.Version();
  Pose now = PoseOf(transform);
  Pose target = body.pose;
  // Position and rotation are compared apart. If a gliding body shows x = 1 on its way to x = 2
  // and only its rotation is written, it keeps x = 2 and is not set back to 1.
  if (now.position != body.shown.position) target.position = now.position;
  if (now.rotation != body.shown.rotation) target.rotation = now.rotation;
  if (now == body.shown) return;
  body.shown = body.written = now;
  Place(body, target);
}

void Simulation::Sync(SimulatedBody& body) {
  FollowTransform(body);
  // Settings are plain fields that announce no change, so they are compared with the copy that the
  // body was built from.
  if (body.isStale || body.settings != static_cast<const BodySettings&>(*body.component)) Build(body);
}

void Simulation::Sync() {
  // Bodies get their poses first, as triggers are placed by them. Groups come next and may mark
  // bodies stale; those are built last, when their parts are known.
  for (auto& body : _bodies) FollowTransform(*body);
  for (ColliderGroup* group : _groups) Sync(*group);
  for (auto& body : _bodies) Sync(*body);
  _moved.clear();
}

// The same for what a search meets: with thousands of things that each look around
// in each frame, nobody can visit all of them each time. New settings of bodies wait
// for the step.
void Simulation::SyncMoved() {
  // If another list is in use, this one lacks what has moved since, so all are visited.
  if (movedObjects != &_moved) return Sync();
  // An object may be listed twice, or have no body or group. Unknown ones are passed over, and for
  // those already done the action finds nothing left to do.
  const auto forEach = [&](const auto& known, auto action) {
    // The list may grow meanwhile.
    for (size_t i = 0; i < _moved.size(); ++i)
      if (auto found = known.find(_moved[i]); found != known.end()) action(*found->second);
  };
  forEach(_bodiesByObject, [&](SimulatedBody& body) { FollowTransform(body); });
  forEach(_groupsByObject, [&](ColliderGroup& group) { Sync(group); });
  // Groups that were synced have added the bodies they marked to the list, so this pass meets
  // them, too.
  forEach(_bodiesByObject, [&](SimulatedBody& body) {
    if (body.isStale) Build(body);
  });
  _moved.clear();
}

// ---- Steps ----

int Simulation::Step(float seconds, float share) {
  Sync();
  // Prepare gives sleepers no gravity, so a new one has to wake them.
  if (_gravity != _owner.gravity) {
    _gravity = _owner.gravity;
    for (auto& body : _bodies) body->bullet->activate();
  }
  for (auto& body : _bodies) Prepare(*body, seconds);
  // The last step may have left this off because its sweeps ran out.
  _world->getDispatchInfo().m_useContinuous = true;
  auto& dispatcher = static_cast<Dispatcher&>(*_dispatcher);
  dispatcher.BeginStep();
  // What is missing from it after the step is the number of triangles used. Outside a step it
  // stands at the largest int.
  trianglesLeft = Limits::triangles;
  // With 0 substeps Bullet takes one step of exactly this length instead of counting out fixed
  // ones.
  _world->stepSimulation(seconds, 0);
  const int triangles = Limits::triangles - std::exchange(trianglesLeft, std::numeric_limits<int>::max());
  _isOverfull = _broadphase.IsOverfull() || dispatcher.IsOverfull() || triangles == Limits::triangles;
  _wokenCrowds.clear();
  // What was moved by hand has been looked at now.
  auto& objects = _world->getCollisionObjectArray();
  // Place forced them awake; left so, they would be tested against resting things in later steps,
  // too.
  for (int i = 0; i < objects.size(); ++i)
    if (objects[i]->getUserIndex() == OneCollider) objects[i]->forceActivationState(ISLAND_SLEEPING);
  for (auto& body : _bodies) TakeResult(*body);
  Show(share, true);
  _touches.Update(FindTouches());
  // The work of the step, measured in contacts: 10 bodies, 30 manifolds, no sweeps, 390 triangles
  // and 10 groups give 10 + 30 + 400 / 20 = 60.
  return int(_bodies.size()) + dispatcher.getNumManifolds() + dispatcher.Sweeps() +
         (triangles + int(_groups.size())) / lightWork;
}

void Simulation::Prepare(SimulatedBody& body, float seconds) {
  btRigidBody& bullet = *body.bullet;
  // Where the glide of an interpolated body begins, and where it goes back to if Bullet's result
  // is impossible.
  body.previous = body.pose;
  if (body.moveTo || body.turnTo) {
    Pose target{body.moveTo.value_or(body.pose.position), body.turnTo.value_or(body.pose.rotation)};
    body.moveTo = {};
    body.turnTo = {};
    if (!body.settings.isKinematic) {
      Place(body, target);
    } else if (IsFinite(target)) {
      // It gets there with the step, as all others do. Bullet takes its velocity from
      // where it was before: as far behind as the target is ahead.
      const btTransform here = bullet.getWorldTransform(), there = ToBullet(target * body.center);
      const btQuaternion turn = there.getRotation() * here.getRotation().inverse();
      bullet.setInterpolationWorldTransform(
          btTransform(turn.inverse() * here.getRotation(), here.getOrigin() * 2 - there.getOrigin()));
      // Bullet's own transform stays behind during the step; TakeResult brings it here.
      body.pose = target;
      bullet.activate(true);
    }
  }
  // Emptied before the returns below, so that what a kinematic body was given does not wait and
  // act later.
  Vector3 force = std::exchange(body.force, {}), acceleration = std::exchange(body.acceleration, {});
  Vector3 torque = std::exchange(body.torque, {}), turning = std::exchange(body.angularAcceleration, {});
  if (body.settings.isKinematic) return;
  // Asked before gravity is added, or gravity would keep bodies from sleeping.
  if (force != Vector3::Zero || acceleration != Vector3::Zero || torque != Vector3::Zero ||
      turning != Vector3::Zero)
    bullet.activate();
  if (!bullet.isActive()) return;
  const BodySettings& settings = body.settings;
  if (settings.useGravity) acceleration += _gravity;
  // Kinematic bodies, whose inverse mass is 0, have returned by now.
  const float mass = 1 / bullet.getInvMass();
  // Force and acceleration are limited together as one acceleration; the mass then makes a force
  // of it again.
  bullet.applyCentralForce(Possible(ToBullet(force / mass + acceleration)) * mass);
  bullet.applyTorque(Possible(ToBullet(torque)) +
                     bullet.getInvInertiaTensorWorld().inverse() * Possible(ToBullet(turning)));
  // With a drag of 0.5 and a step of 0.02 seconds, 0.99 of the speed is left. The bound at 0 makes
  // a heavy drag stop the body instead of throwing it back.
  bullet.setLinearVelocity(Possible(bullet.getLinearVelocity()) *
                           std::max(1 - settings.drag * seconds, 0.0f));
  bullet.setAngularVelocity(Possible(bullet.getAngularVelocity()) *
                            std::max(1 - settings.angularDrag * seconds, 0.0f));
}

void Simulation::TakeResult(SimulatedBody& body) {
  btRigidBody& bullet = *body.bullet;
  // Bullet does not move it by itself, so it now takes the pose that Prepare set as its target.
  if (body.settings.isKinematic) {
    bullet.setWorldTransform(ToBullet(body.pose * body.center));
    bullet.setInterpolationWorldTransform(bullet.getWorldTransform());
  }
  // Nothing has moved it, as with a sleeper, so its box and its triggers can stay.
  if (bullet.getWorldTransform() == body.lastResult) return;
  if (!body.settings.isKinematic) {
    Pose pose = FromBullet(bullet.getWorldTransform()) * body.center.Inverse();
    // Without speed and back where the step began, one bad result does not spread into the next
    // step.
    if (!IsFinite(pose)) {
      bullet.setLinearVelocity({0, 0, 0});
      bullet.setAngularVelocity({0, 0, 0});
      return Place(body, body.previous);
    }
    const AxisLocks& locks = body.settings.lockRotation;
    // With all three axes locked the old rotation is kept as it is, so rounding on the way through
    // Bullet cannot add up.
    if (locks.x && locks.y && locks.z) pose.rotation = body.pose.rotation;
    body.pose = pose;
  }
  body.lastResult = bullet.getWorldTransform();
  // Bullet worked out the boxes before it moved the bodies; queries between steps need the new
  // ones.
  _world->updateSingleAabb(&bullet);
  PlaceTriggers(body);
}

void Simulation::ShowBetweenSteps(float share) {
  // First, so that what was written to a transform reaches the body before Show writes over it.
  Sync();
  Show(share, false);
}

void Simulation::Show(float share, bool isAfterStep) {
  std::vector<std::pair<int, SimulatedBody*>> changed;
  auto isGliding = [](const SimulatedBody& body) {
    return body.settings.isInterpolated && body.pose != body.previous;
  };
  auto poseOf = [&](const SimulatedBody& body) {
    if (!isGliding(body)) return body.pose;
    // With a share of 0.25, the way from x = 0 to x = 4 shows x = 1.
    return Pose{Vector3::Lerp(body.previous.position, body.pose.position, share),
                Quaternion::Slerp(body.previous.rotation, body.pose.rotation, share)};
  };
  // After a step all bodies are looked at, between steps just the gliding ones. A pose that was
  // already written is not written again.
  for (auto& body : _bodies)
    if ((isAfterStep || isGliding(*body)) && poseOf(*body) != body->written)
      changed.emplace_back(DepthOf(body->component->Object()), body.get());
  // A body below another one keeps its own pose when that one moves.
  std::stable_sort(changed.begin(), changed.end(), [](auto& a, auto& b) { return a.first < b.first; });
  // Setting a parent moves what is below it, so it comes first, and the child's own world pose is
  // written after that.
  for (auto& [depth, body] : changed) {
    Transform& transform = body->component->GetTransform();
    body->written = poseOf(*body);
    transform.SetPose(body->written.position, body->written.rotation);
    // Read back, since the way through the parents may round it. FollowTransform compares with
    // this and would otherwise take the difference for a new pose.
    body->shown = PoseOf(transform);
    body->version = transform.Version();
  }
}

// ---- Contacts ----

std::vector<TouchBook<Collider>::Touch> Simulation::FindTouches() {
  _touches.Begin();
  struct Found {
    SimulatedCollider *first, *second;
    ContactPoint point;
    bool isTrigger;
    std::pair<int64_t, int64_t> Serials() const {
      return {first->collider->_serial, second->collider->_serial};
    }
  };
  std::vector<Found> all;
  for (int i = 0; i < _dispatcher->getNumManifolds(); ++i) {
    const btPersistentManifold& manifold = *_dispatcher->getManifoldByIndexInternal(i);
    // Asked once for the manifold, as it depends on its two objects alone.
    const bool passes =
        manifold.getNumContacts() > 0 && PassThrough(*manifold.getBody0(), *manifold.getBody1());
    for (int p = 0; p < manifold.getNumContacts(); ++p) {
      const btManifoldPoint& point = manifold.getContactPoint(p);
      SimulatedCollider* a = ColliderAt(*manifold.getBody0(), point.m_index0);
      SimulatedCollider* b = ColliderAt(*manifold.getBody1(), point.m_index1);
      if (!a || !b || !a->collider->IsLive() || !b->collider->IsLive()) continue;
      // Nobody listens to either of them, so the rest of the manifold is skipped as well.
      if (!_touches.IsHeard(*a->collider) && !_touches.IsHeard(*b->collider)) break;
      const bool isTrigger = passes || a->collider->IsTrigger() || b->collider->IsTrigger();
      // Bullet also keeps contacts of things that are still a little apart. With a gap of 0.005
      // two solids touch, but a trigger notices nothing yet.
      if (point.getDistance() > (isTrigger ? 0 : touchingDistance)) continue;
      Found found{
          a, b, {FromBullet(point.getPositionWorldOnB()), FromBullet(point.m_normalWorldOnB)}, isTrigger};
      // The lower serial goes first, so a pair has one key however Bullet ordered it: 7 and 3
      // become (3, 7). The normal turns with them and still points from the second to the first.
      if (a->collider->_serial > b->collider->_serial) {
        std::swap(found.first, found.second);
        found.point.normal = -found.point.normal;
      }
      all.push_back(found);
    }
  }
  // Brings the points of a pair together, even from several manifolds, and keeps the order in
  // which they were found.
  std::stable_sort(all.begin(), all.end(), [](auto& a, auto& b) { return a.Serials() < b.Serials(); });
  std::vector<TouchBook<Collider>::Touch> touches;
  // Neighbours with the same serials become one touch, whose trigger flag is that of the first
  // point. Points of triggers are not handed on.
  for (const Found& found : all) {
    if (touches.empty() || touches.back().serials != found.Serials())
      touches.push_back(
          {found.first->collider, found.second->collider, found.Serials(), found.isTrigger, {}});
    if (!found.isTrigger) touches.back().points.push_back(found.point);
  }
  return touches;
}

// ---- Queries ----

template <class Search>
std::vector<SimulatedCollider*> Simulation::Candidates(const QueryFilter& filter, Search search) {
  // Serves rays and boxes alike, since Bullet's ray callback derives from the one for boxes. The
  // broadphase compares boxes alone, so what is gathered still needs an exact test.
  struct Gatherer : btBroadphaseRayCallback {
    Gatherer(const QueryFilter& filter, int64_t& passed) : filter(filter), passed(passed) {}
    bool process(const btBroadphaseProxy* proxy) override {
      // Counted before the filter, since the search has done its work by then.
      ++passed;
      const auto& object = *static_cast<btCollisionObject*>(proxy->m_clientObject);
      // A body is one entry in the broadphase, so all its solids become candidates, even those far
      // from the search.
      if (SimulatedCollider* collider = OwnCollider(object))
        Add(*collider);
      else
        for (SimulatedCollider* solid : BodyOf(object)->solids) Add(*solid);
      return true;
    }
    void Add(SimulatedCollider& candidate) {
      if (filter.Accepts(*candidate.collider)) found.push_back(&candidate);
    }
    const QueryFilter& filter;
    int64_t& passed;
    std::vector<SimulatedCollider*> found;
  } gatherer(filter, _passed);
  // Before the search, or it would go by old boxes.
  SyncMoved();
  search(gatherer);
  return std::move(gatherer.found);
}

std::optional<RayHit> Simulation::CastRay(const SimulatedCollider& collider, const Ray& ray) const {
  // The ray goes into the shape's own space. Turning and shifting keep lengths, so the distance
  // found there holds in the world as well.
  Pose pose = WorldPose(collider);
  Quaternion back = pose.rotation.Inverse();
  auto hit = collider.shape->Raycast(back * (ray.origin - pose.position), back * ray.direction);
  if (!hit) return std::nullopt;
  return RayHit{collider.collider, ray.At(hit->distance), pose.rotation * hit->normal, hit->distance};
}

std::optional<RayHit> Simulation::CastShape(const SimulatedCollider& collider, const Ray& ray,
                                            btConvexShape& cast) {
  struct Result : btCollisionWorld::ConvexResultCallback {
    btScalar addSingleResult(btCollisionWorld::LocalConvexResult& result, bool) override {
      point = result.m_hitPointLocal;  // in the world, in spite of its name
      normal = result.m_hitNormalLocal;
      // The smaller fraction makes Bullet pass over what lies further away.
      return m_closestHitFraction = result.m_hitFraction;
    }
    btVector3 point, normal;
  } result;
  btTransform pose = ToBullet(WorldPose(collider));
  btCollisionShape& shape = *collider.shape->touched;
  btTransform from(btQuaternion::getIdentity(), ToBullet(ray.origin));
  // A collider that the shape is already in at the start gives no hit.
  if (WayOut(cast, from, *collider.collider)) return std::nullopt;
  // Only the stretch around the collider, since long sweeps are inexact.
  btVector3 middle, castMiddle;
  btScalar size, castSize;
  shape.getBoundingSphere(middle, size);
  cast.getBoundingSphere(castMiddle, castSize);
  // With the middle 10 ahead and radii of 1 and 0.5, size is 1.6 and the sweep goes from 8.4 to
  // 11.6. A fraction of 0.5 then means a distance of 8.4 + 0.5 * 3.2 = 10.
  size += castSize + 0.1f;
  float along = Vector3::Dot(FromBullet(pose * middle) - ray.origin, ray.direction);
  if (along + size <= 0) return std::nullopt;
  float start = std::max(along - size, 0.0f);
  from.setOrigin(ToBullet(ray.At(start)));
  btTransform to(btQuaternion::getIdentity(), ToBullet(ray.At(along + size)));
  btCollisionObjectWrapper target(nullptr, &shape, collider.object.get(), pose, -1, -1);
  btCollisionWorld::objectQuerySingleInternal(&cast, from, to, &target, result, 0);
  if (!result.hasHit()) return std::nullopt;
  return RayHit{collider.collider, FromBullet(result.point), FromBullet(result.normal).Normalized(),
                start + result.m_closestHitFraction * (along + size - start)};
}

std::vector<RayHit> Simulation::Cast(const Ray& ray, btConvexShape* shape, float distance,
                                     const QueryFilter& filter) {
  constexpr float furthest = 1e5f;
  std::vector<RayHit> hits;
  distance = std::min(distance, furthest);
  // The negated comparison refuses NaN, too. A sum with an impossible part is impossible itself,
  // so one test covers origin and direction.
  if (ray.direction == Vector3::Zero || !(distance > 0) || !IsFinite({ray.origin + ray.direction, {}}))
    return hits;
  auto candidates = Candidates(filter, [&](btBroadphaseRayCallback& callback) {
    // Bullet's tree reads these fields from the callback, so they have to be filled in here. An
    // axis without movement gets a huge inverse instead of a division by zero.
    for (int axis = 0; axis < 3; ++axis) {
      float d = ray.direction[axis];
      callback.m_rayDirectionInverse[axis] = d == 0 ? BT_LARGE_FLOAT : 1 / d;
      callback.m_signs[axis] = d < 0;
    }
    callback.m_lambda_max = distance;
    // A plain ray has an empty box; that of a shape widens the path by its size.
    btVector3 low(0, 0, 0), high(0, 0, 0);
    if (shape) shape->getAabb(btTransform::getIdentity(), low, high);
    _broadphase.rayTest(ToBullet(ray.origin), ToBullet(ray.At(distance)), callback, low, high);
  });
  if (shape) _passed += int64_t(candidates.size()) * lightWork;
  for (SimulatedCollider* candidate : candidates) {
    auto hit = shape ? CastShape(*candidate, ray, *shape) : CastRay(*candidate, ray);
    // A sweep goes on to the far side of the collider, so its hit may lie beyond the distance
    // asked for.
    if (hit && hit->distance <= distance) hits.push_back(*hit);
  }
  // Nearest first. Equal distances go by serial, so the result does not depend on the order of the
  // tree.
  std::sort(hits.begin(), hits.end(), [](const RayHit& a, const RayHit& b) {
    return a.distance != b.distance ? a.distance < b.distance : a.collider->_serial < b.collider->_serial;
  });
  return hits;
}

std::optional<Vector3> Simulation::WayOut(btConvexShape& shape, const btTransform& pose,
                                          const Collider& collider) {
  struct Result : btCollisionWorld::ContactResultCallback {
    btScalar addSingleResult(btManifoldPoint& point, const btCollisionObjectWrapper*, int, int,
                             const btCollisionObjectWrapper*, int, int) override {
      // The deepest point wins: after a depth of 0.2, one of 0.5 replaces it, and one of 0.3 is
      // then passed over. A depth of 0 counts as well and gives a way of no length.
      if (point.getDistance() > (way ? -way->Length() : 0)) return 0;
      way = FromBullet(point.m_normalWorldOnB * -point.getDistance());
      return 0;
    }
    std::optional<Vector3> way;
  } result;
  // Made for this test alone: a body's solid has no object of its own, and that of the body would
  // bring in the other parts.
  btCollisionObject searcher, searched;
  searcher.setCollisionShape(&shape);
  searcher.setWorldTransform(pose);
  searched.setCollisionShape(collider._simulated->shape->touched.get());
  searched.setWorldTransform(ToBullet(WorldPose(*collider._simulated)));
  _world->contactPairTest(&searcher, &searched, result);
  return result.way;
}

std::vector<Collider*> Simulation::Overlap(btConvexShape& shape, const Pose& pose, const QueryFilter& filter,
                                           size_t most) {
  std::vector<Collider*> found;
  if (!IsFinite(pose)) return found;
  btTransform place = ToBullet(pose);
  auto candidates = Candidates(filter, [&](btBroadphaseRayCallback& callback) {
    btVector3 low, high;
    shape.getAabb(place, low, high);
    _broadphase.aabbTest(low, high, callback);
  });
  // Sorted before the cut, so that the same colliders are chosen in whatever order the tree lists
  // them. The exact tests stop as soon as enough are found.
  std::sort(candidates.begin(), candidates.end(),
            [](auto* a, auto* b) { return a->collider->_serial < b->collider->_serial; });
  for (size_t i = 0; i < candidates.size() && found.size() < most; ++i)
    if (WayOut(shape, place, *candidates[i]->collider)) found.push_back(candidates[i]->collider);
  return found;
}

}  // namespace Engine
