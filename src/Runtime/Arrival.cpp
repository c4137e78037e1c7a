#include "Runtime/Arrival.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "Engine/Core/App.h"
#include "Engine/Physics/Collider.h"
#include "Engine/Physics/PhysicsWorld.h"
#include "Engine/Physics/RigidBody.h"
#include "Foundation/StatefulObject.h"
#include "Runtime/CameraManager.h"
#include "Runtime/Instance.h"
#include "Runtime/LayerData.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/PortalLinks.h"
#include "Runtime/RoomManager.h"
#include "Runtime/WorldRaycaster.h"

namespace Kelbo {

// The sides of a thing on which the hero can stand, the best one first.
static std::vector<Engine::Vector3> SidesFrom(Engine::Vector3 best) {
  const auto cameras = StateOf<CameraManagerReference>()->Reference();
  // Seen from the side, all that one can walk to lies left and right.
  if (cameras && cameras->GetPreset().type == CameraType::SideScrolling) {
    const Engine::Vector3 along(best.x + best.z, 0, 0);
    return {along, -along};
  }
  const Engine::Vector3 across(best.z, 0, -best.x);
  return {best, across, -across, -best};
}

namespace {
enum class Company { None, GivesWay, StandsFast };
}

// Characters and crates give way.
static Company FindCompany(const Engine::Vector3& ground) {
  constexpr float radius = 0.3f;
  const Engine::QueryFilter obstacles{.layers = LayerData::GetMask(LayerData::RaycastMask::Obstacles),
                                      .withTriggers = false};
  Engine::Ref<Engine::Collider> found[8];
  const size_t count = Engine::App::Current().System<Engine::PhysicsWorld>().OverlapSphere(
      ground + Engine::Vector3::Up * (2 * radius), radius, found, obstacles);
  if (count == 0) return Company::None;
  const auto standsFast = [](const auto& thing) { return !thing->Body() || thing->Body()->isKinematic; };
  return std::any_of(found, found + count, standsFast) ? Company::StandsFast : Company::GivesWay;
}

Engine::Vector3 Arrival::Beside(Engine::Vector3 point, Engine::Vector3 side) {
  using Engine::Vector3;
  constexpr float up = 1.2f, down = 0.5f;  // lower, there may be water
  constexpr float farthest = 5;
  const auto rays = StateOf<WorldRaycaster>();
  std::optional<Vector3> among, onTop;  // of others, or of a hedge or a hill, if there is nothing better
  const std::vector<Vector3> sides = SidesFrom(side);
  for (const Vector3& way : sides) {
    // Behind a portal, the next step would lead back.
    if (among && way == sides.back()) break;
    // Past whoever stands there.
    for (float far = PortalLinks::stepBeside; far < farthest; ++far) {
      const auto ground =
          rays->RaycastLevel(Engine::Ray(point + way * far + Vector3::Up * up, Vector3::Down));
      if (!ground || ground->position.y < point.y - down) break;
      const Company company = FindCompany(ground->position);
      const bool isLevel = ground->position.y < point.y + down;
      if (company == Company::None && isLevel) return ground->position;
      if (company == Company::None && !onTop) onTop = ground->position;
      if (company != Company::GivesWay || !isLevel) break;
      if (!among) among = ground->position;
    }
  }
  return among ? *among : onTop.value_or(point);
}

Engine::Vector3 Arrival::Beside(const Instance& portal, const RoomManager& rooms) {
  using Engine::Vector3;
  const auto links = PortalLinks::Of(portal.GetEntity());
  const auto other = links ? rooms.GetWorld(links->OtherEnd(portal.Guid()).worldGuid) : nullptr;
  const Engine::Vector2Int way =
      other ? rooms.CurrentWorld()->Position() - other->Position() : Engine::Vector2Int(0, -1);
  const Vector3 side = way.x ? Vector3(way.x > 0 ? 1 : -1, 0, 0) : Vector3(0, 0, way.y > 0 ? 1 : -1);
  const Vector3 point = portal.GetTransform().Position(), place = Beside(point, side);
  // The ground of a large level is still coming. Portals are put where this side has room.
  const bool isUnknown = place == point && rooms.CurrentBuilder() && rooms.CurrentBuilder()->IsComing();
  return isUnknown ? point + SidesFrom(side).front() * PortalLinks::stepBeside : place;
}

}  // namespace Kelbo
