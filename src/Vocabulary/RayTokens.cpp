#include <algorithm>

#include "Engine/Rendering/Camera.h"
#include "RuleSystem/RuleLists.h"
#include "RuleSystem/Tags.h"
#include "Runtime/Game.h"
#include "Runtime/Instance.h"
#include "Runtime/TagRegistry.h"
#include "Runtime/WorldRaycaster.h"
#include "Tables/ColorLibrary.h"
#include "Vocabulary/Held.h"
#include "Vocabulary/Vocabulary.h"

namespace Kelbo {

class RayHitList final : public ListGeneric<RayHitList, WorldRayHitResult> {
 public:
  using ListGeneric::ListGeneric;
};

namespace {

using Engine::Vector3;
using RayPtr = std::shared_ptr<WorldRay>;

constexpr float screenRayLength = 1000;

Vector3 End(const WorldRay& ray) { return ray.ray.At(ray.length); }

RayPtr FromScreen(const WorldRaycaster& caster, Vector3 point) {
  if (!Engine::Camera::Main()) Engine::ThrowMissing(typeid(Engine::Camera));
  const Engine::Ray ray = caster.GetRay(point.XY());
  return std::make_shared<WorldRay>(ray.origin, ray.At(screenRayLength));
}

// Where it crosses the height; its end if it does not get there.
Vector3 CrossHeight(const WorldRay& ray, float height) {
  const auto distance = Engine::Plane(Vector3::Up, Vector3(0, height, 0)).Intersect(ray.ray);
  return distance && *distance > 0 && *distance <= ray.length ? ray.ray.At(*distance) : End(ray);
}

// The instance may stand behind the ground, or where there is none.
WorldRayHitResult HitTerrain(const WorldRaycaster& caster, const WorldRay& ray) {
  WorldRayHitResult result;
  if (const auto hit = caster.RaycastLevel(ray)) result = {true, hit->point, hit->normal};
  result.instance = caster.RaycastInstances(ray).instance;
  return result;
}

std::shared_ptr<RayHitList> HitTagged(const WorldRaycaster& caster, const TagRegistry& registry,
                                      const WorldRay& ray, const Tags& tags) {
  auto hits = Held(std::make_shared<RayHitList>(caster.RaycastAllInstances(ray)));
  const auto tagged = registry.GetAllTaggedInstances(tags);
  std::erase_if(hits->items,
                [&](const auto& hit) { return std::ranges::find(tagged, hit.instance) == tagged.end(); });
  return hits;
}

void RegisterHits(Vocabulary& words) {
  const auto caster = words.assets.Get<WorldRaycaster>();
  const RuleType ray = RuleType::Make<WorldRay>(), tagQuery = RuleType::Make<Tags>(),
                 list = RuleType::ListType<RayHitList, WorldRayHitResult>();
  words.Function({"ed0fc384-2d33-4637-b867-fc79e6177e29", "GetRayHitInstanceResultFunction", "hit"},
                 [caster](const WorldRay& ray) { return caster->RaycastInstances(ray); });
  words.Function(
      {"e2a7425a-4d2b-4c9a-b8e4-2e13cdbc370b", "GetRayHitTaggedInstanceResultFunction", "hit tag"},
      [caster](const WorldRay& ray, const Tags& tags) { return caster->RaycastTaggedInstances(ray, tags); });
  words
      .Function({"f8b5d23e-6236-458e-9a3e-d2302d4ae3a6", "GetRayHitAllInstancesFunction", "all hits"},
                [caster](const WorldRay& ray) {
                  return Held(std::make_shared<RayHitList>(caster->RaycastAllInstances(ray)));
                })
      .Types(Signature{{ray}, list});
  words
      .Function(
          {"21eff9a2-75e3-47b3-98bb-e75a7372f6ef", "GetRayHitTaggedInstancesFunction", "all hits of tag"},
          [caster, registry = words.assets.Get<TagRegistry>()](const WorldRay& ray, const Tags& tags) {
            return HitTagged(*caster, *registry, ray, tags);
          })
      .Types(Signature{{ray, tagQuery}, list});
  words.Function({"2c8c8bd1-72c5-47fe-8411-dd8227506339", "GetRayHitTerrainResultFunction", "hit ground"},
                 [caster](const WorldRay& ray) { return HitTerrain(*caster, ray); });

  using Hit = const WorldRayHitResult&;
  words.Function({"6a03faf2-faea-4e5e-8d47-270f0557fd9d", "RayHitFunction", "has hit"},
                 [](Hit result) { return result.hit; });
  words.Function({"d48abc03-4b9e-418f-928d-8e2d7c5ad34a", "RayGetHitLocationFunction", "hit position"},
                 [](Hit result) { return result.hitLocation; });
  words.Function({"f4039001-622e-418d-9848-681ee003730a", "RayGetHitNormalFunction", "hit direction"},
                 [](Hit result) { return result.hitNormal; });
  words.Function({"82b07620-26bc-43db-a36f-28c9131dbbf2", "RayGetInstanceFunction", "hit instance"},
                 [](Hit result) { return result.instance; });
}

}  // namespace

void RegisterRayTokens(Vocabulary& words) {
  words.Category("Rays");
  words.Function(
      {"41cb04b2-dcdc-40b0-a38e-9ce85ffff201", "CreateRayFunction", "ray"},
      [](const Game&, Vector3 start, Vector3 end) { return std::make_shared<WorldRay>(start, end); });
  words.Function({"5f8db479-049b-4a92-8320-397cc4de4e96", "ScreenToWorldRayFunction", "ray from screen"},
                 [caster = words.assets.Get<WorldRaycaster>()](const Game&, Vector3 point) {
                   return FromScreen(*caster, point);
                 });
  words
      .Function({"15c9a5c9-31ff-43ef-9286-9751cd43140f", "SetRayColorFunction", "ray color"},
                [](RayPtr ray, const ColorData& data) {
                  Needed(ray)->color = data.color;
                  return ray;
                })
      .AlsoActs();
  words
      .Function({"fe78e381-e9c1-4597-a728-ff2703d589f7", "SetRayWidthFunction", "ray width"},
                [](RayPtr ray, Number width) {
                  Needed(ray)->width = width;
                  return ray;
                })
      .AlsoActs();
  words.Function({"2cd79b56-f0ba-4239-9e60-509f42b3b03e", "GetRayStartFunction", "ray start"},
                 [](const WorldRay& ray) { return ray.ray.origin; });
  words.Function({"1e52dfe6-eb5a-4487-b5aa-6cf916b8dc9a", "GetRayEndFunction", "ray end"},
                 [](const WorldRay& ray) { return End(ray); });
  words.Function({"a34f288c-3889-4681-a05b-960c7de3f290", "GetRayPlaneIntersectionFunction", "at height"},
                 [](const WorldRay& ray, Number height) { return CrossHeight(ray, height); });
  RegisterHits(words);
}

}  // namespace Kelbo
