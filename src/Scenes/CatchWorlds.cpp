#include "Scenes/CatchWorlds.h"

#include "Catch/Buildings/CatchBuildingSlot.h"
#include "Catch/Characters/ObjectSpawner.h"
#include "Catch/Dialogue/DialogueData.h"
#include "Catch/Dialogue/WorldTalk.h"
#include "Catch/Region/AreaData.h"
#include "Catch/Region/CatchArea.h"
#include "Catch/Util/WorldComponents.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Math/Random.h"
#include "Engine/Navigation/NavigationSurface.h"
#include "Engine/Physics2D/Collider2D.h"
#include "Engine/Rendering/LineRenderer.h"
#include "Engine/Rendering/SpriteRenderer.h"
#include "Engine/Scene/Template.h"
#include "Foundation/VectorUtils.h"
#include "Scenes/CatchBuildings.h"
#include "Scenes/CatchThings.h"

namespace Kelbo::Scenes {
namespace {

using Engine::Color;
using Engine::SceneObject;
using Engine::Vector2;
using Engine::Vector3;
using Outline = std::vector<Vector2>;

// ---- Ground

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
    const Engine::Color32 paint = color.ToColor32();
    for (size_t i = 0; i < outline.size(); ++i) {
      const Engine::QuadVertex corners[] = {{Vector3(middle), {}, paint},
                                            {Vector3(outline[i]), {}, paint},
                                            {Vector3(outline[(i + 1) % outline.size()]), {}, paint}};
      batch.AddPolygon(corners);
    }
  }
};

// A coast with bays, the same each time.
struct Island {
  Vector2 middle, size;
  float phase;

  Vector2 At(float degrees, float share = 1) const {
    const float angle = degrees * Engine::RadiansPerDegree;
    const float bays = 1 + 0.05f * std::sin(3 * angle + phase) + 0.035f * std::sin(5 * angle + phase * 2);
    return middle + Vector2(std::cos(angle) * size.x, std::sin(angle) * size.y) * (bays * share);
  }
  Outline Coast(float share) const {
    Outline coast;
    for (int degrees = 0; degrees < 360; degrees += 5) coast.push_back(At(float(degrees), share));
    return coast;
  }
  // 0 in the middle, 1 at the coast.
  float ShareOf(const Vector2& point) const {
    const Vector2 way((point.x - middle.x) / size.x, (point.y - middle.y) / size.y);
    const float degrees = MirtVector2Utils::GetAngle(way);
    return Vector2::Distance(point, middle) / std::max(Vector2::Distance(At(degrees), middle), 0.1f);
  }
};

void AddPatch(SceneObject& world, const Vector2& middle, Outline outline, const Color& color, int order) {
  auto& patch = world.AddChild("Ground").AddComponent<GroundPatch>();
  patch.middle = middle;
  patch.outline = std::move(outline);
  patch.color = color;
  patch.sortingOrder = order;
}

void AddIsland(SceneObject& world, const Island& island, const Color& grass) {
  AddPatch(world, island.middle, island.Coast(1.12f), {0.45f, 0.78f, 0.86f}, -30);
  AddPatch(world, island.middle, island.Coast(1.06f), {0.72f, 0.91f, 0.91f}, -29);
  AddPatch(world, island.middle, island.Coast(1.035f), {0.96f, 0.87f, 0.66f}, -28);
  AddPatch(world, island.middle, island.Coast(0.96f), grass * 0.86f, -27);
  AddPatch(world, island.middle, island.Coast(0.945f), grass, -26);
}

// A soft line through these points.
std::vector<Vector3> Bend(const Outline& way) {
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

void AddPath(SceneObject& world, const Outline& way) {
  for (const auto& [width, color, order] :
       {std::tuple(1.25f, Color(0.85f, 0.74f, 0.52f), -21), {1.05f, Color(0.94f, 0.84f, 0.62f), -20}}) {
    auto& path = world.AddChild("Path").AddComponent<Engine::LineRenderer>();
    path.points = Bend(way);
    path.SetWidth(width);
    path.SetColor(color);
    path.sortingOrder = order;
  }
}

void AddWall(SceneObject& parent, const Vector2& from, const Vector2& to) {
  SceneObject& wall = parent.AddChild("Wall");
  wall.transform.SetLocalPosition(Vector3((from + to) / 2));
  wall.transform.SetLocalEuler({0, 0, MirtVector2Utils::GetAngle(from, to)});
  wall.AddComponent<Engine::BoxCollider2D>().size = {Vector2::Distance(from, to) + 0.3f, 0.5f};
}

// Around the island, but for the strait that a bridge may cross.
void AddCoastWalls(SceneObject& world, const Island& island, float gapDegrees) {
  const Outline coast = island.Coast(1);
  for (size_t i = 0; i < coast.size(); ++i) {
    const float degrees = float(i) * 5 + 2.5f;
    if (std::abs(Engine::DeltaAngle(degrees, gapDegrees)) > 4)
      AddWall(world, coast[i], coast[(i + 1) % coast.size()]);
  }
}

// ---- What grows there

struct Plant {
  const char* sprite;
  float scale, shadow;
  float trunk;  // 0: one walks through
};
constexpr Plant trees[] = {{"tree-round", 1.25f, 1.9f, 0.35f}, {"tree-fir", 1.3f, 1.7f, 0.35f},
                           {"tree-round", 1.05f, 1.6f, 0.3f},  {"bush", 0.95f, 1.4f, 0.35f},
                           {"rock", 0.9f, 1.1f, 0.35f},        {"rock-tall", 0.8f, 1, 0.3f}};
constexpr Plant small[] = {{"flower", 0.62f, 0, 0},      {"grass", 1, 0, 0},    {"grass", 0.8f, 0, 0},
                           {"mushroom", 0.45f, 0.4f, 0}, {"grass", 0.9f, 0, 0}, {"flower", 0.5f, 0, 0},
                           {"grass", 1.1f, 0, 0},        {"grass", 0.7f, 0, 0}, {"grass", 0.95f, 0, 0}};

void AddPlant(SceneObject& world, const Plant& plant, const Vector2& place, bool isMirrored) {
  SceneObject& object = world.AddChild(plant.sprite);
  object.transform.SetLocalPosition(Vector3(place, DepthByHeight::At(place.y)));
  if (plant.shadow > 0) AddShadow(object, plant.shadow, -5);
  AddPicture(object, std::string("catch/") + plant.sprite, {}, plant.scale).flipX = isMirrored;
  if (plant.trunk > 0) object.AddComponent<Engine::CircleCollider2D>().radius = plant.trunk;
}

// Keeps apart what must not stand in each other.
class Garden {
 public:
  Garden(SceneObject& world, const Island& island, uint64_t seed)
      : _world(world), _island(island), _random(seed) {}

  void KeepFree(const Vector2& place, float radius) { _taken.push_back({place, radius}); }
  void KeepFree(const Outline& way) {
    for (const Vector3& point : Bend(way)) KeepFree(point.XY(), 0.7f);
  }

  template <size_t Count>
  void Plant(const Scenes::Plant (&plants)[Count], int count, float innerShare, float outerShare,
             float room) {
    for (int i = 0; i < count; ++i) {
      const Vector2 place =
          _island.At(_random.Range(0.0f, 360.0f),
                     std::sqrt(_random.Range(innerShare * innerShare, outerShare * outerShare)));
      const auto& plant = plants[size_t(_random.Range(0, int(Count)))];
      const bool isMirrored = _random.Range(0, 2) == 1;
      if (!IsFree(place, room)) continue;
      AddPlant(_world, plant, place, isMirrored);
      if (plant.trunk > 0) KeepFree(place, room);
    }
  }

 private:
  struct Spot {
    Vector2 place;
    float radius;
  };
  bool IsFree(const Vector2& place, float room) const {
    return std::none_of(_taken.begin(), _taken.end(), [&](const Spot& spot) {
      return Vector2::Distance(spot.place, place) < spot.radius + room;
    });
  }

  SceneObject& _world;
  const Island& _island;
  Engine::Random _random;
  std::vector<Spot> _taken;
};

void KeepBuildingFree(Garden& garden, const Vector2& place) {
  garden.KeepFree(place, 1.9f);
  garden.KeepFree(place + Vector2(0, -1.7f), 1.4f);
}

// ---- Who lives there

void AddSpawner(SceneObject& area, const char* made, const Vector2& place, float radius, int count,
                float interval) {
  SceneObject& object = area.AddChild(std::string(made) + " spawner");
  object.transform.SetLocalPosition(Vector3(place));
  auto& spawner = object.AddComponent<ObjectSpawner>();
  spawner.prefab = CatchTemplate(made);
  spawner.maxObjects = count;
  spawner.spawnRadius = radius;
  spawner.spawnInterval = interval;
}

CatchArea& AddArea(SceneObject& world, const char* data) {
  SceneObject& object = world.AddChild(data);
  auto& area = object.AddComponent<CatchArea>();
  area.areaData = Engine::App::Current().assets.Get<AreaData>(data);
  return area;
}

void AddNavigation(SceneObject& world) {
  SceneObject& object = world.AddChild("Ways");
  // On the map's plane, seen from the viewer's side.
  object.transform.SetLocalPosition({0, 10, 0});
  object.transform.SetLocalEuler({-90, 0, 0});
  auto& surface = object.AddComponent<Engine::NavigationSurface>();
  surface.size = {40, 4, 56};
  surface.hasFloor = true;
  surface.settings.agentRadius = 0.3f;
  surface.RebuildWhenNeeded();
}

void AddChat(SceneObject& world, const char* name, const Vector2& place, float radius) {
  SceneObject& object = world.AddChild(name);
  object.transform.SetLocalPosition(Vector3(place));
  auto& area = object.AddComponent<Engine::CircleCollider2D>();
  area.SetTrigger(true);
  area.radius = radius;
  auto& chat = object.AddComponent<ChatTrigger>();
  chat.guid = name;
  chat.chat = Engine::App::Current().assets.Get<CharacterChatData>(name);
}

// Somebody who stands there and has something to tell.
void AddSpeaker(SceneObject& world, const Vector2& place, const char* picture, const char* dialogue) {
  AddPlant(world, {picture, 1.7f, 1.2f, 0.3f}, place, false);
  SceneObject& object = world.AddChild(dialogue);
  object.transform.SetLocalPosition(Vector3(place));
  auto& area = object.AddComponent<Engine::CircleCollider2D>();
  area.SetTrigger(true);
  area.radius = 1.4f;
  object.AddComponent<DialogueTrigger>().dialogueData =
      Engine::App::Current().assets.Get<DialogueData>(dialogue);
}

constexpr Vector2 shipPlace{0, 1.9f};
constexpr Vector2 sawmillPlace{-4.8f, 1.5f}, machinePlace{-3.4f, 21.2f}, workshopPlace{3.6f, 20.8f},
    gardenerPlace{0.4f, 25};
constexpr float straitWidth = 2.2f;

void BuildMeadow(SceneObject& world) {
  const Island meadow{{0, 0}, {14, 11}, 0.6f}, woods{{0, 22}, {11, 7.5f}, 2.1f};
  AddNavigation(world);
  AddIsland(world, meadow, {0.55f, 0.82f, 0.47f});
  AddIsland(world, woods, {0.4f, 0.7f, 0.5f});
  AddCoastWalls(world, meadow, 90);
  AddCoastWalls(world, woods, 270);
  for (const float side : {-0.5f, 0.5f})
    AddWall(world, {side * straitWidth, 10.2f}, {side * straitWidth, 15.6f});

  const Outline paths[] = {{{0, -0.4f}, {-2.5f, -1.6f}, {-5.5f, -2.4f}, {-8.5f, -1.2f}},
                           {{0, -0.4f}, {2.6f, -1.8f}, {6, -2}, {9, -0.4f}},
                           {{0, -0.4f}, {-0.4f, -3.5f}, {0.6f, -6.5f}},
                           {{3.4f, 1.6f}, {3.6f, 5}, {0, 7.6f}, {0, 10.4f}}};
  Garden garden(world, meadow, 7);
  garden.KeepFree(shipPlace, 2.6f);
  garden.KeepFree({0, -0.5f}, 1.6f);
  garden.KeepFree({3.4f, 0.2f}, 1.2f);
  garden.KeepFree({1.9f, 9}, 1.2f);
  KeepBuildingFree(garden, sawmillPlace);
  for (const Outline& way : paths) {
    AddPath(world, way);
    garden.KeepFree(way);
  }
  Engine::Random random(3);
  for (int i = 0; i < 26; ++i) {
    const Island spot{meadow.At(random.Range(0.0f, 360.0f), random.Range(0.1f, 0.78f)),
                      Vector2(1.5f, 0.9f) * random.Range(0.5f, 1.3f), random.Range(0.0f, 6.0f)};
    AddPatch(world, spot.middle, spot.Coast(1),
             i % 2 ? Color(0.6f, 0.86f, 0.51f) : Color(0.51f, 0.78f, 0.45f), -25);
  }
  garden.Plant(trees, 150, 0.84f, 0.93f, 0.5f);
  garden.Plant(trees, 60, 0.3f, 0.82f, 1.2f);
  garden.Plant(small, 420, 0.05f, 0.93f, 0.1f);
  Garden wood(world, woods, 11);
  wood.KeepFree({0, 15}, 2);
  KeepBuildingFree(wood, machinePlace);
  KeepBuildingFree(wood, workshopPlace);
  wood.KeepFree(gardenerPlace, 1.4f);
  const Outline woodPaths[] = {{{0, 15.2f}, {0.2f, 17.4f}, {-1.6f, 18.6f}, machinePlace + Vector2(0, -1.7f)},
                               {{0.1f, 17}, {1.8f, 18.4f}, workshopPlace + Vector2(0, -1.7f)},
                               {{0.1f, 17.4f}, {0, 21}, gardenerPlace + Vector2(0, -0.6f)}};
  for (const Outline& way : woodPaths) {
    AddPath(world, way);
    wood.KeepFree(way);
  }
  wood.Plant(trees, 90, 0.2f, 0.92f, 0.6f);
  wood.Plant(small, 60, 0.05f, 0.92f, 0.1f);

  SceneObject& ship = world.AddChild("Ship");
  ship.transform.SetLocalPosition(Vector3(shipPlace, DepthByHeight::At(shipPlace.y)));
  CatchTemplate("ship")->builder(ship);
  AddBuildingSlot(ship, {"place-ship", "BaseBuilding/ship", {3.4f, -1.7f}, Feature::ShipUpgrade});
  AddBuilding(world, sawmillPlace, {"place-sawmill", "Generator/sawmill"}, "sawmill");
  AddBuilding(world, machinePlace, {"place-machine", "Machine/gardens"}, "machine");
  AddBuilding(world, workshopPlace, {"place-workshop", "ResourceConverter/workshop"}, "workshop");
  CatchBuildingSlot& bridge = AddBridge(world, {0, 10.3f}, 5.2f, straitWidth * 0.85f,
                                        {"place-woods-bridge", "Bridge/woods", {1.9f, -1.3f}});
  AddChat(world, "chat-bridge", {0, 8.4f}, 1.6f);
  AddSpeaker(world, gardenerPlace, "flower", "gardener");

  SceneObject& landing = AddArea(world, "landing").Object();
  AddSpawner(landing, "slime", {-7, -2.4f}, 2.4f, 5, 8);
  AddSpawner(landing, "bee", {7.6f, -1.6f}, 2.4f, 4, 10);
  AddSpawner(landing, "bird", {0.4f, -7}, 2, 3, 12);
  AddSpawner(landing, "ghost", {-7, 4.8f}, 1.8f, 2, 20);
  AddSpawner(landing, "logs", {5, 4.2f}, 1.6f, 2, 15);
  AddSpawner(landing, "logs", {-4, -5.6f}, 1.2f, 1, 15);
  AddSpawner(landing, "scrap", {9, 3.4f}, 1, 1, 40);

  CatchArea& beyond = AddArea(world, "woods");
  SceneObject& closed = beyond.Object().AddChild("Closed");
  AddWall(closed, {-straitWidth / 2, 10.2f}, {straitWidth / 2, 10.2f});
  AddPlant(closed, {"sign", 0.9f, 0.8f, 0}, {-1.1f, 9.6f}, false);
  beyond.locked = &closed;
  beyond.bridge = &bridge;
  AddSpawner(beyond.Object(), "ghost", {0, 22.5f}, 4, 5, 15);
  AddSpawner(beyond.Object(), "bird", {6, 23}, 2, 3, 12);
  AddSpawner(beyond.Object(), "logs", {-6.5f, 20}, 1.5f, 3, 12);
  AddSpawner(beyond.Object(), "scrap", {6.6f, 19.6f}, 1.2f, 2, 30);

  CatchTemplate("player")->builder(world.AddChild("Player"));
}

}  // namespace

void DeclareCatchWorlds(Engine::AssetStore& assets) {
  assets.Declare<Engine::Template>("Catch meadow",
                                   [](Engine::Template& world) { world.builder = BuildMeadow; });
}

}  // namespace Kelbo::Scenes
