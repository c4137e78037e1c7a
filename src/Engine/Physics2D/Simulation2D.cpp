/*
 * Keeps a Box2D world in line with the scene, steps it, and writes the results back. Sync carries
 * transforms, owners and shapes into Box2D; Step then moves the bodies, shows them in their
 * transforms, and gathers the touches for the TouchBook, which calls the listeners last. A body's
 * _shown and _version record what its transform held when last read or written here, so that
 * writes by others can be told from its own. Queries and the search for triggers share InBox and
 * Overlap, and with them the list _near.
 */
#include "Engine/Physics2D/Simulation2D.h"

#include <algorithm>
#include <cmath>

namespace Engine {
namespace {

// Box2D can't calculate with less.
constexpr float leastExtent = 2 * b2_linearSlop;
constexpr int velocityRounds = 8, positionRounds = 3;

b2Vec2 ToBox(const Vector2& v) { return {v.x, v.y}; }
Vector2 FromBox(const b2Vec2& v) { return {v.x, v.y}; }

// Build puts the collider's address into each fixture it makes, and Remove destroys the fixture
// before the collider leaves the list.
Collider2D& ColliderOf(b2Fixture& fixture) {
  return *reinterpret_cast<Collider2D*>(fixture.GetUserData().pointer);
}

bool IsFinite(const Vector2& v) { return std::isfinite(v.x + v.y); }

// The tolerance keeps rounding in the transforms from rebuilding fixtures in every step. An empty
// outline differs from both one and four corners, so clearing it forces a rebuild.
bool IsSame(const ColliderOutline& a, const ColliderOutline& b) {
  return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                    [](const Vector2& p, const Vector2& q) { return Vector2::Distance(p, q) < 1e-4f; });
}

// Null where nothing is left of it.
std::unique_ptr<b2Shape> MakeShape(const ColliderOutline& outline, float radius) {
  if (!std::all_of(outline.begin(), outline.end(), IsFinite) || !std::isfinite(radius)) return nullptr;
  if (outline.size() == 1) {
    if (radius < leastExtent) return nullptr;
    auto circle = std::make_unique<b2CircleShape>();
    circle->m_p = ToBox(outline[0]);
    circle->m_radius = radius;
    return circle;
  }
  // The area divided by the longer side is the height above it: sides of 4 and 0.5 at a right
  // angle give 2, and so a height of 0.5. If both sides are 0, the first test reads 0 < 0, and
  // only the second one refuses the shape.
  Vector2 a = outline[1] - outline[0], b = outline[2] - outline[1];
  float area = std::abs(a.x * b.y - a.y * b.x);
  if (area < leastExtent * std::max(a.Length(), b.Length()) || area < leastExtent * leastExtent)
    return nullptr;
  std::vector<b2Vec2> corners;
  for (const Vector2& corner : outline) corners.push_back(ToBox(corner));
  auto polygon = std::make_unique<b2PolygonShape>();
  // Set makes the convex hull itself, so the clockwise corners of a mirrored box need no turning.
  polygon->Set(corners.data(), int32(corners.size()));
  return polygon;
}

}  // namespace

Simulation2D::Simulation2D() {
  b2BodyDef definition;
  // A default definition gives a static body at the origin, so outlines on the ground are in world
  // coordinates.
  _ground = _world.CreateBody(&definition);
}

// ---- What takes part ----

void Simulation2D::Add(Collider2D& collider) { _colliders.push_back(&collider); }

void Simulation2D::Remove(Collider2D& collider) {
  std::erase(_colliders, &collider);
  if (collider._fixture) collider._fixture->GetBody()->DestroyFixture(collider._fixture);
  collider._fixture = nullptr;
  // Makes the next Sync build a fixture if the collider comes back unchanged.
  collider._outline = {};
}

void Simulation2D::Add(RigidBody2D& body) {
  b2BodyDef definition;
  definition.type = b2_dynamicBody;
  definition.fixedRotation = true;
  definition.allowSleep = false;
  definition.linearVelocity = ToBox(body._firstVelocity);
  body._body = _world.CreateBody(&definition);
  _bodies.push_back(&body);
  // Both have to match the transform from the start, or the first FollowTransform would take it
  // for a write by others.
  body._shown = body._previous = body.GetTransform().Position().XY();
  body._version = body.GetTransform().Version();
  Place(body, body._shown);
}

void Simulation2D::Remove(RigidBody2D& body) {
  // There will be no next step to show where it is.
  FollowTransform(body);
  Vector3 place = body.GetTransform().Position();
  Vector2 position = FromBox(body._body->GetPosition());
  // The body may be ahead of its transform, for instance after SetPosition. The depth stays as it
  // was.
  if (!body.IsDying() && position != place.XY())
    body.GetTransform().SetPosition({position.x, position.y, place.z});
  for (Collider2D* collider : _colliders) {
    if (collider->_owner != &body) continue;
    collider->_owner = nullptr;
    // DestroyBody frees the fixtures too, so the pointers must go before. With the outline
    // emptied, the next Sync builds the collider on the next body above or on the ground.
    collider->_fixture = nullptr;
    collider->_outline = {};
  }
  std::erase(_bodies, &body);
  _world.DestroyBody(std::exchange(body._body, nullptr));
}

void Simulation2D::Place(RigidBody2D& body, const Vector2& position) {
  if (!IsFinite(position)) return;
  // Without this an interpolated body would glide from its old place to the new one.
  body._previous = position;
  body._body->SetTransform(ToBox(position), 0);
}

// ---- The scene ----

void Simulation2D::FollowTransform(RigidBody2D& body) {
  const Transform& transform = body.GetTransform();
  if (std::exchange(body._version, transform.Version()) == transform.Version()) return;
  Vector2 now = transform.Position().XY();
  // Compared with what was last shown, not with the body, which may be ahead. If 3 was shown and
  // the body is at 5, a change of depth alone leaves it at 5, while writing 4 moves it to 4.
  if (now != std::exchange(body._shown, now)) Place(body, now);
}

void Simulation2D::Sync() {
  _bodyOn.clear();
  for (RigidBody2D* body : _bodies) {
    // A body that is not live owns nothing, so its colliders go to the next one above.
    if (body->IsLive()) _bodyOn.emplace_back(&body->Object(), body);
    FollowTransform(*body);
    body->_body->SetType(body->isKinematic ? b2_kinematicBody : b2_dynamicBody);
  }
  std::sort(_bodyOn.begin(), _bodyOn.end());
  // Colliders come last, since they need the sorted _bodyOn to find their owners.
  for (Collider2D* collider : _colliders) Sync(*collider);
}

// What `Collider2D::Body` says. That looks through all components on the way, which is
// too slow for all colliders in each step.
RigidBody2D* Simulation2D::OwnerOf(const Collider2D& collider) const {
  for (const SceneObject* object = &collider.Object(); object; object = object->Parent()) {
    const auto found = std::lower_bound(
        _bodyOn.begin(), _bodyOn.end(), object,
        [](const auto& on, auto* wanted) { return std::less<const SceneObject*>()(on.first, wanted); });
    if (found != _bodyOn.end() && found->first == object) return found->second;
  }
  return nullptr;
}

void Simulation2D::Sync(Collider2D& collider) {
  RigidBody2D* owner = OwnerOf(collider);
  // Taken from the owner's transform and not from its Box2D body, so that both ends of the
  // difference are of the same moment. A corner at 10.5 on a body at 10 gives 0.5, and still does
  // at 12.5 and 12, so moving a body rebuilds nothing. A wall on the ground is rebuilt when it
  // moves.
  Vector2 origin = owner ? owner->GetTransform().Position().XY() : Vector2();
  ColliderOutline outline = collider.Corners();
  for (Vector2& corner : outline)
    corner = collider.GetTransform().TransformPoint(Vector3(corner)).XY() - origin;
  float radius = collider.WorldRadius();
  // A collider too flat for a fixture also ends here, and is not tried again until it changes.
  if (owner == collider._owner && radius == collider._radius && IsSame(outline, collider._outline)) {
    if (collider._fixture) collider._fixture->SetSensor(collider.IsTrigger());
    return;
  }
  if (collider._fixture)
    collider._fixture->GetBody()->DestroyFixture(std::exchange(collider._fixture, nullptr));
  collider._owner = owner;
  collider._outline = outline;
  collider._radius = radius;
  Build(collider, owner ? *owner->_body : *_ground);
}

void Simulation2D::Build(Collider2D& collider, b2Body& body) {
  auto shape = MakeShape(collider._outline, collider._radius);
  // Without a fixture it touches nothing and no query finds it.
  if (!shape) return;
  b2FixtureDef definition;
  // CreateFixture copies the shape, so it may be freed at the end of this function.
  definition.shape = shape.get();
  definition.isSensor = collider.IsTrigger();
  // Bodies slide along walls.
  definition.friction = 0;
  // A body's mass is thus the area of its shapes: a box of 2 by 3 weighs 6.
  definition.density = 1;
  definition.userData.pointer = reinterpret_cast<uintptr_t>(&collider);
  collider._fixture = body.CreateFixture(&definition);
}

// ---- Steps ----

void Simulation2D::Step(float seconds, float share) {
  Sync();
  _moving.clear();
  for (RigidBody2D* body : _bodies) {
    body->_previous = FromBox(body->_body->GetPosition());
    // A target serves for one step, whether or not it is reached.
    auto target = std::exchange(body->_moveTo, std::nullopt);
    if (!target || !IsFinite(*target)) continue;
    // The speed that covers the way in just this step: from 2 to 3 in 0.02 seconds is 50.
    body->_body->SetLinearVelocity(ToBox((*target - body->_previous) / seconds));
    _moving.push_back(body);
  }
  _world.Step(seconds, velocityRounds, positionRounds);
  // Nothing slows bodies down here, so they would go on at that speed.
  for (RigidBody2D* body : _moving) body->_body->SetLinearVelocity({0, 0});
  // Before the listeners are called, so that they read the transforms as they are after the step.
  Show(share, true);
  FindTouches(_found);
  _touches.Update(_found);
}

void Simulation2D::Show(float share, bool isAfterStep) {
  for (RigidBody2D* body : _bodies) {
    FollowTransform(*body);
    Vector2 position = FromBox(body->_body->GetPosition());
    bool isGliding = body->isInterpolated && position != body->_previous;
    // Bodies that do not glide get their place after a step and need nothing in between.
    if (!isGliding && !isAfterStep) continue;
    // At a share of 0.25, a body that went from 4 to 8 is shown at 5.
    if (isGliding) position = Vector2::Lerp(body->_previous, position, share);
    if (position == body->_shown) continue;
    Transform& transform = body->GetTransform();
    transform.SetPosition({position.x, position.y, transform.Position().z});
    // Read back, since a transform may return a slightly different number than was written. If
    // _shown differed from it, FollowTransform would put the body at the place shown, which for a
    // gliding one is behind its own.
    body->_shown = transform.Position().XY();
    body->_version = transform.Version();
  }
}

void Simulation2D::AddTouch(std::vector<Touch>& touches, Collider2D& a, Collider2D& b,
                            std::vector<ContactPoint> points) {
  // What nobody listens to is left out before it costs any sorting or copying.
  if (!_touches.IsHeard(a) && !_touches.IsHeard(b)) return;
  bool isTrigger = a.IsTrigger() || b.IsTrigger();
  if (a._serial < b._serial) {
    touches.push_back({&a, &b, {a._serial, b._serial}, isTrigger, std::move(points)});
    return;
  }
  // The older collider becomes the first, and normals have to point towards the first.
  for (ContactPoint& point : points) point.normal = -point.normal;
  touches.push_back({&b, &a, {b._serial, a._serial}, isTrigger, std::move(points)});
}

// Box2D itself finds no triggers between things that do not move freely.
void Simulation2D::FindTouches(std::vector<Touch>& touches) {
  _touches.Begin();
  touches.clear();
  for (Collider2D* trigger : _colliders) {
    if (!trigger->IsTrigger() || !trigger->_fixture || !trigger->IsLive()) continue;
    const b2Fixture& fixture = *trigger->_fixture;
    Overlap(*fixture.GetShape(), fixture.GetBody()->GetTransform(), {}, _near);
    // The trigger finds itself too, and drops out because it has its own owner, as do other shapes
    // of its body. Ground colliders all have a null owner, so they do not report each other. Of
    // the triggers 3 and 7, only 3 reports the pair.
    for (Collider2D* other : _near) {
      // Two triggers find each other twice.
      if (other->_owner == trigger->_owner || (other->IsTrigger() && other->_serial < trigger->_serial))
        continue;
      AddTouch(touches, *trigger, *other, {});
    }
  }
  for (b2Contact* contact = _world.GetContactList(); contact; contact = contact->GetNext()) {
    Collider2D& a = ColliderOf(*contact->GetFixtureA());
    Collider2D& b = ColliderOf(*contact->GetFixtureB());
    // Box2D lists a contact as soon as the bounding boxes meet, so the shapes may still be apart.
    // Triggers were dealt with above.
    if (!contact->IsTouching() || a.IsTrigger() || b.IsTrigger() || !a.IsLive() || !b.IsLive()) continue;
    b2WorldManifold manifold;
    contact->GetWorldManifold(&manifold);
    std::vector<ContactPoint> points;
    // Box2D's normal points from A to B; turned round, it points towards a, the first one given to
    // AddTouch.
    for (int i = 0; i < contact->GetManifold()->pointCount; ++i)
      points.push_back({Vector3(FromBox(manifold.points[i])), Vector3(FromBox(-manifold.normal))});
    AddTouch(touches, a, b, std::move(points));
  }
  // TouchBook looks touches up by binary search.
  std::sort(touches.begin(), touches.end());
}

// ---- Queries ----

void Simulation2D::InBox(const b2AABB& box, const QueryFilter& filter, std::vector<Collider2D*>& found) {
  struct Gatherer : b2QueryCallback {
    bool ReportFixture(b2Fixture* fixture) override {
      Collider2D& collider = ColliderOf(*fixture);
      if (filter->Accepts(collider)) found->push_back(&collider);
      // False would end the query at this fixture.
      return true;
    }
    const QueryFilter* filter;
    std::vector<Collider2D*>* found;
  } gatherer;
  gatherer.filter = &filter;
  gatherer.found = &found;
  found.clear();
  // Box2D compares enlarged boxes here, so this may find more than the box meets; Overlap and Cast
  // test the shapes themselves.
  _world.QueryAABB(&gatherer, box);
  std::sort(found.begin(), found.end(), [](auto* a, auto* b) { return a->_serial < b->_serial; });
}

void Simulation2D::Overlap(const b2Shape& shape, const b2Transform& pose, const QueryFilter& filter,
                           std::vector<Collider2D*>& found) {
  b2AABB box;
  shape.ComputeAABB(&box, pose, 0);
  InBox(box, filter, found);
  std::erase_if(found, [&](Collider2D* each) {
    // Never null, since InBox finds colliders through their fixtures.
    const b2Fixture& fixture = *each->_fixture;
    return !b2TestOverlap(&shape, 0, fixture.GetShape(), 0, pose, fixture.GetBody()->GetTransform());
  });
}

std::vector<CastHit2D> Simulation2D::Cast(const b2Shape& shape, const b2Transform& pose, const Vector2& way,
                                          const QueryFilter& filter) {
  b2AABB box, end;
  shape.ComputeAABB(&box, pose, 0);
  shape.ComputeAABB(&end, b2Transform(pose.p + ToBox(way), pose.q), 0);
  // Holds both ends of the way, and so all that lies between.
  box.Combine(end);
  InBox(box, filter, _near);
  std::vector<CastHit2D> hits;
  hits.reserve(_near.size());
  for (Collider2D* each : _near) {
    const b2Fixture& fixture = *each->_fixture;
    const b2Transform& place = fixture.GetBody()->GetTransform();
    // Box2D's shape cast gives no hit for shapes that overlap from the start, so these are
    // reported here, with the start as the point and a normal against the way.
    if (b2TestOverlap(&shape, 0, fixture.GetShape(), 0, pose, place)) {
      hits.push_back({each, FromBox(pose.p), -way.Normalized(), 0});
      continue;
    }
    b2ShapeCastInput input;
    // The collider is A and the moving shape B, so the normal points from the collider to the
    // shape.
    input.proxyA.Set(fixture.GetShape(), 0);
    input.proxyB.Set(&shape, 0);
    input.transformA = place;
    input.transformB = pose;
    input.translationB = ToBox(way);
    b2ShapeCastOutput output;
    // The lambda is the share of the way before the hit: 0.25 of a way of 8 is a distance of 2.
    if (b2ShapeCast(&output, &input))
      hits.push_back({each, FromBox(output.point), FromBox(output.normal), output.lambda * way.Length()});
  }
  // Stable, so that hits at the same distance, such as all those at 0, stay in the order of their
  // age.
  std::stable_sort(hits.begin(), hits.end(), [](auto& a, auto& b) { return a.distance < b.distance; });
  return hits;
}

}  // namespace Engine
