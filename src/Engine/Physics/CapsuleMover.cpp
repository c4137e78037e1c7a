#include "Engine/Physics/CapsuleMover.h"

#include <algorithm>
#include <cmath>

#include "Engine/Core/App.h"
#include "Engine/Physics/PhysicsWorld.h"
#include "Engine/Physics/RigidBody.h"
#include "Engine/Physics/Simulation.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {

// The capsule on its way.
struct CapsuleMover::Sweep {
  Simulation& simulation;
  const SceneObject& self;
  btCapsuleShape& shape;
  float skin;
  Vector3 middle;

  bool IsOther(const Collider& collider) const { return !collider.Object().IsUnder(self); }

  // Others may have moved into it. False within a crowd so dense that every step
  // would meet hundreds; it gets out of that bit by bit.
  bool GetFree() {
    constexpr size_t crowd = 16, fewOfACrowd = 4;
    for (int round = 0; round < 4; ++round) {
      auto others = simulation.Overlap(shape, {middle, {}}, {.withTriggers = false}, crowd);
      const bool isCrowd = others.size() == crowd;
      if (isCrowd) others.resize(fewOfACrowd);
      bool isFree = true;
      for (Collider* collider : others) {
        if (!IsOther(*collider)) continue;
        btTransform pose = ToBullet(Pose{middle, {}});
        if (auto way = simulation.WayOut(shape, pose, *collider)) middle += *way + way->Normalized() * skin;
        isFree = false;
      }
      if (isCrowd) return false;
      if (isFree) return true;
    }
    return true;
  }

  // As far as it can go straight on; gives what stopped it.
  std::optional<RayHit> Go(const Vector3& way) {
    float length = way.Length();
    Ray ray(middle, way);
    for (const RayHit& hit : simulation.Cast(ray, &shape, length + skin, {.withTriggers = false})) {
      if (!IsOther(*hit.collider)) continue;
      float approach = -Vector3::Dot(ray.direction, hit.normal);
      if (approach <= 0) continue;
      // Away from the surface by the skin, however flat the way meets it.
      float room = std::max(hit.distance - std::min(skin / approach, hit.distance), 0.0f);
      if (room >= length) continue;
      middle += ray.direction * room;
      return hit;
    }
    middle += way;
    return std::nullopt;
  }

  void Slide(Vector3 way) {
    for (int round = 0; round < 4 && way.Length() > 1e-4f; ++round) {
      Vector3 start = middle;
      auto hit = Go(way);
      if (!hit) return;
      way -= middle - start;
      // Walls stay walls: it does not slide up on them.
      Vector3 normal = Vector3{hit->normal.x, 0, hit->normal.z}.Normalized();
      way -= normal * Vector3::Dot(way, normal);
    }
  }
};

void CapsuleMover::OnCreated() {
  CapsuleCollider::OnCreated();
  Object().GetOrAdd<RigidBody>().isKinematic = true;
}

void CapsuleMover::OnDisabled() {
  CapsuleCollider::OnDisabled();
  _velocity = {};
  _isGrounded = false;
}

void CapsuleMover::Move(const Vector3& way) {
  auto* world = App::Current().FindSystem<PhysicsWorld>();
  if (!world || !IsLive() || !std::isfinite(way.x + way.y + way.z)) return;
  Transform& transform = GetTransform();
  Vector3 scale = transform.WorldScale();
  float radius = std::max(std::abs(Radius() * std::max(std::abs(scale.x), std::abs(scale.z))), 0.01f);
  btCapsuleShape shape(radius, std::max(std::abs(Height() * scale.y) - 2 * radius, 0.0f));
  Vector3 offset = Vector3::Scale(Center(), scale);
  Vector3 start = Object().Require<RigidBody>().Position();
  Sweep sweep{world->GetSimulation(), Object(), shape, std::max(skinWidth, 0.001f), start + offset};
  if (!sweep.GetFree()) {
    _velocity = {};
    return transform.SetPosition(sweep.middle - offset);
  }

  // Over what is low enough: up, along and down again.
  Vector3 flat{way.x, 0, way.z};
  float lift = 0;
  if (flat != Vector3::Zero && _isGrounded && way.y <= 0) {
    float before = sweep.middle.y;
    sweep.Go({0, maxStep, 0});
    lift = sweep.middle.y - before;
  }
  sweep.Slide(flat);
  auto ground = sweep.Go({0, way.y - lift, 0});
  _isGrounded = way.y <= 0 && ground && ground->normal.y >= std::cos(maxSlope * RadiansPerDegree);

  Vector3 end = sweep.middle - offset;
  _velocity = (end - start) / std::max(App::Current().clock.DeltaTime(), 1e-5f);
  transform.SetPosition(end);
}

}  // namespace Engine
