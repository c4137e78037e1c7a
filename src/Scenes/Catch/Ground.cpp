#include "Scenes/Catch/Ground.h"

#include "Catch/Characters/ObjectSpawner.h"
#include "Catch/Region/AreaData.h"
#include "Catch/Region/CatchArea.h"
#include "Catch/Util/WorldComponents.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Math/Functions.h"
#include "Engine/Navigation/NavigationSurface.h"
#include "Engine/Physics2D/Collider2D.h"
#include "Engine/Rendering/LineRenderer.h"
#include "Engine/Rendering/SpriteRenderer.h"
#include "Engine/Scene/SceneObject.h"
#include "Foundation/VectorUtils.h"
#include "Scenes/Catch/Things.h"

namespace Kelbo::Scenes {

using Engine::Color;
using Engine::SceneObject;
using Engine::Vector2;
using Engine::Vector3;

// ---- Ground

namespace {

// One colour within a line that the middle can see.
class GroundPatch final : public Engine::QuadVisual {
 public:
  Vector2 middle;
  Outline outline;
  Color color;

  Engine::Bounds WorldBounds() const override {
    Engine::Bounds bounds(Vector3(middle), Vector3::Zero);
    for (const Vector2& point : outline) bounds.Encapsulate(Vector3(point));
    return bounds;
  }
  void Draw(Engine::QuadBatch& batch) override {
    const Engine::Color32 paint = color.ToColor32(), clear = color.WithAlpha(0).ToColor32();
    // The outermost pixel fades out, which keeps the line smooth.
    const float fade = 1 / batch.View().PixelsPerUnit(Vector3(middle));
    const auto at = [&](size_t i, float outwards) {
      const Vector2& point = outline[i % outline.size()];
      return Vector3(point + (point - middle).Normalized() * (outwards * fade));
    };
    for (size_t i = 0; i < outline.size(); ++i)
      batch.AddPolygon(std::array<Engine::QuadVertex, 3>{
          {{Vector3(middle), {}, paint}, {at(i, -0.5f), {}, paint}, {at(i + 1, -0.5f), {}, paint}}});
    for (size_t i = 0; i < outline.size(); ++i)
      batch.AddPolygon(std::array<Engine::QuadVertex, 4>{{{at(i, -0.5f), {}, paint},
                                                          {at(i, 0.5f), {}, clear},
                                                          {at(i + 1, 0.5f), {}, clear},
                                                          {at(i + 1, -0.5f), {}, paint}}});
  }
};

}  // namespace

Vector2 Island::At(float degrees, float share) const {
  const float angle = degrees * Engine::RadiansPerDegree;
  const float bays = 1 + 0.05f * std::sin(3 * angle + phase) + 0.035f * std::sin(5 * angle + phase * 2);
  return middle + Vector2(std::cos(angle) * size.x, std::sin(angle) * size.y) * (bays * share);
}

Outline Island::Coast(float share) const {
  Outline coast;
  for (int degrees = 0; degrees < 360; degrees += 5) coast.push_back(At(float(degrees), share));
  return coast;
}

float Island::ShareOf(const Vector2& point) const {
  const Vector2 way((point.x - middle.x) / size.x, (point.y - middle.y) / size.y);
  const float degrees = MirtVector2Utils::GetAngle(way);
  return Vector2::Distance(point, middle) / std::max(Vector2::Distance(At(degrees), middle), 0.1f);
}

void AddPatch(SceneObject& world, const Vector2& middle, Outline outline, const Color& color, int order) {
  auto& patch = world.AddChild("Ground").AddComponent<GroundPatch>();
  patch.middle = middle;
  patch.outline = std::move(outline);
  patch.color = color;
  patch.sortingOrder = order;
}

void AddIsland(SceneObject& world, const Island& island, const Color& grass, const Color& beach) {
  AddPatch(world, island.middle, island.Coast(1.12f), {0.45f, 0.78f, 0.86f}, -30);
  AddPatch(world, island.middle, island.Coast(1.06f), {0.72f, 0.91f, 0.91f}, -29);
  AddPatch(world, island.middle, island.Coast(1.035f), beach, -28);
  AddPatch(world, island.middle, island.Coast(0.96f), grass * 0.86f, -27);
  AddPatch(world, island.middle, island.Coast(0.945f), grass, -26);
}

// A soft line through these points.
static std::vector<Vector3> Bend(const Outline& way) {
  std::vector<Vector3> line;
  const auto at = [&](size_t i) { return way[std::min(i, way.size() - 1)]; };
  for (size_t i = 0; i + 1 < way.size(); ++i)
    for (int step = 0; step < 8; ++step) {
      const Vector2 before = at(i ? i - 1 : 0), from = at(i), to = at(i + 1), after = at(i + 2);
      const float t = float(step) / 8, t2 = t * t, t3 = t2 * t;
      line.push_back(Vector3((from * 2 + (to - before) * t + (before * 2 - from * 5 + to * 4 - after) * t2 +
                              (from * 3 - before - to * 3 + after) * t3) *
                             0.5f));
    }
  line.push_back(Vector3(way.back()));
  return line;
}

void AddPath(SceneObject& world, const Outline& way, const Color& color) {
  for (const auto& [width, shade, order] : {std::tuple(1.25f, 0.9f, -21), {1.05f, 1.0f, -20}}) {
    auto& path = world.AddChild("Path").AddComponent<Engine::LineRenderer>();
    path.points = Bend(way);
    path.SetWidth(width);
    path.SetColor((color * shade).WithAlpha(1));
    path.sortingOrder = order;
  }
}

void AddWall(SceneObject& parent, const Vector2& from, const Vector2& to) {
  SceneObject& wall = parent.AddChild("Wall");
  wall.transform.SetLocalPosition(Vector3((from + to) / 2));
  wall.transform.SetLocalEuler({0, 0, MirtVector2Utils::GetAngle(from, to)});
  wall.AddComponent<Engine::BoxCollider2D>().size = {Vector2::Distance(from, to) + 0.3f, 0.5f};
}

void AddCoastWalls(SceneObject& world, const Island& island, const std::vector<float>& gapDegrees) {
  constexpr float halfGap = 1.3f;
  const Outline coast = island.Coast(1);
  for (size_t i = 0; i < coast.size(); ++i) {
    const Vector2 from = coast[i], to = coast[(i + 1) % coast.size()];
    const bool isOpen = std::any_of(gapDegrees.begin(), gapDegrees.end(), [&](float degrees) {
      return Vector2::Distance((from + to) / 2, island.At(degrees)) < halfGap;
    });
    if (!isOpen) AddWall(world, from, to);
  }
}

// ---- What grows there

Engine::SpriteRenderer& AddPlant(SceneObject& world, const Plant& plant, const Vector2& place,
                                 bool isMirrored) {
  SceneObject& object = world.AddChild(plant.sprite);
  object.transform.SetLocalPosition(Vector3(place, DepthByHeight::At(place.y)));
  if (plant.shadow > 0) AddShadow(object, plant.shadow, -5);
  Engine::SpriteRenderer& picture = AddPicture(object, std::string("catch/") + plant.sprite, {}, plant.scale);
  picture.flipX = isMirrored;
  if (plant.trunk <= 0) return picture;
  object.AddComponent<Engine::CircleCollider2D>().radius = plant.trunk;
  picture.Object().AddComponent<ClearsPlayer>();
  return picture;
}

void Garden::KeepFree(const Outline& way) {
  for (const Vector3& point : Bend(way)) KeepFree(point.XY(), 0.7f);
}

bool Garden::IsFree(const Vector2& place, float room) const {
  return std::none_of(_taken.begin(), _taken.end(), [&](const Spot& spot) {
    return Vector2::Distance(spot.place, place) < spot.radius + room;
  });
}

void Garden::Plant(std::span<const Scenes::Plant> plants, int count, float innerShare, float outerShare,
                   float room) {
  for (int i = 0; i < count; ++i) {
    const Vector2 place =
        _island.At(_random.Range(0.0f, 360.0f),
                   std::sqrt(_random.Range(innerShare * innerShare, outerShare * outerShare)));
    const auto& plant = plants[size_t(_random.Range(0, int(plants.size())))];
    const bool isMirrored = _random.Range(0, 2) == 1;
    if (!IsFree(place, room)) continue;
    AddPlant(_world, plant, place, isMirrored);
    if (plant.trunk > 0) KeepFree(place, room);
  }
}

// ---- Who lives there

SceneObject& AddZone(SceneObject& world, const std::string& name, const Vector2& place, float radius) {
  SceneObject& object = world.AddChild(name);
  object.transform.SetLocalPosition(Vector3(place));
  auto& area = object.AddComponent<Engine::CircleCollider2D>();
  area.SetTrigger(true);
  area.radius = radius;
  return object;
}

ObjectSpawner& AddSpawner(SceneObject& area, const char* made, const Vector2& place, float radius, int count,
                          float interval) {
  SceneObject& object = area.AddChild(std::string(made) + " spawner");
  object.transform.SetLocalPosition(Vector3(place));
  auto& spawner = object.AddComponent<ObjectSpawner>();
  spawner.prefab = CatchTemplate(made);
  spawner.maxObjects = count;
  spawner.spawnRadius = radius;
  spawner.spawnInterval = interval;
  return spawner;
}

CatchArea& AddArea(SceneObject& world, const char* data) {
  SceneObject& object = world.AddChild(data);
  auto& area = object.AddComponent<CatchArea>();
  area.areaData = Engine::App::Current().assets.Get<AreaData>(data);
  return area;
}

void AddNavigation(SceneObject& world, const Vector2& middle, const Vector2& size) {
  SceneObject& object = world.AddChild("Ways");
  // On the map's plane, seen from the viewer's side.
  object.transform.SetLocalPosition(Vector3(middle));
  object.transform.SetLocalEuler({-90, 0, 0});
  auto& surface = object.AddComponent<Engine::NavigationSurface>();
  surface.size = {size.x, 4, size.y};
  surface.hasFloor = true;
  surface.settings.agentRadius = 0.4f;  // a little more than the player takes, who must not catch on corners
  surface.RebuildWhenNeeded();
}

}  // namespace Kelbo::Scenes
