/*
 * Builds the meadow world in code: two islands with a strait between them, their plants and paths,
 * the buildings, and the zones and spawners that bring them to life. DeclareCatchWorlds only
 * stores BuildMeadow as a template's builder, and the work is done when that is called with a
 * world object. On each island, places are kept free first and plants are set after that, so the
 * order of these calls matters. The buildings then go to the same named places that were kept free
 * for them.
 */
#include "Scenes/CatchWorlds.h"

#include "Catch/Boss/MiniBossNode.h"
#include "Catch/Buildings/CatchBuildingSlot.h"
#include "Catch/Characters/ObjectSpawner.h"
#include "Catch/Dialogue/DialogueData.h"
#include "Catch/Dialogue/WorldTalk.h"
#include "Catch/Region/CatchArea.h"
#include "Catch/Region/CatchCamera.h"
#include "Catch/Util/WorldComponents.h"
#include "Catch/Weather/WeatherData.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Math/Random.h"
#include "Engine/Physics2D/Collider2D.h"
#include "Engine/Scene/Template.h"
#include "Scenes/CatchBuildings.h"
#include "Scenes/CatchGround.h"
#include "Scenes/CatchThings.h"

namespace Kelbo::Scenes {
namespace {

using Engine::Color;
using Engine::SceneObject;
using Engine::Vector2;
using Engine::Vector3;

// Where something happens when the player comes.
SceneObject& AddZone(SceneObject& world, const char* name, const Vector2& place, float radius) {
  // The collider is a trigger, so it notices the player without standing in the way. What happens
  // there is up to the component that the caller adds to the returned object.
  SceneObject& object = world.AddChild(name);
  object.transform.SetLocalPosition(Vector3(place));
  auto& area = object.AddComponent<Engine::CircleCollider2D>();
  area.SetTrigger(true);
  area.radius = radius;
  return object;
}

// And its pad, which a tree before it would hide.
void KeepBuildingFree(Garden& garden, const Vector2& place) {
  // Three overlapping circles make a strip from 1.9 above the building to 3.4 + 1.2 = 4.6 below
  // it.
  garden.KeepFree(place, 1.9f);
  garden.KeepFree(place + Vector2(0, -1.7f), 1.4f);
  garden.KeepFree(place + Vector2(0, -3.4f), 1.2f);
}

void AddChat(SceneObject& world, const char* name, const Vector2& place, float radius) {
  SceneObject& object = AddZone(world, name, place, radius);
  auto& chat = object.AddComponent<ChatTrigger>();
  // The one name serves as the object's name, the guid and the key of the chat data, so it can't
  // be changed in one place alone.
  chat.guid = name;
  chat.chat = Engine::App::Current().assets.Get<CharacterChatData>(name);
}

// Shows a place on the first visit here.
void AddView(SceneObject& world, const char* name, const Vector2& place, float radius, const Vector2& shown) {
  SceneObject& object = AddZone(world, name, place, radius);
  auto& view = object.AddComponent<CameraTrigger>();
  view.guid = name;
  view.targetTransform = &object.AddChild("Target");
  // The target is a child of the zone, so its position is relative. For the woods view, {0, 17.5}
  // less {0, 8.4} gives {0, 9.1}.
  view.targetTransform->transform.SetLocalPosition(Vector3(shown - place));
}

// Somebody who stands there and has something to tell.
void AddSpeaker(SceneObject& world, const Vector2& place, const char* picture, const char* dialogue) {
  AddPlant(world, {picture, 1.7f, 1.2f, 0.3f}, place, false);
  AddZone(world, dialogue, place, 1.4f).AddComponent<DialogueTrigger>().dialogue =
      Engine::App::Current().assets.Get<DialogueData>(dialogue);
}

// These places are used both to keep ground free and to set what stands there, so the two move
// together. The meadow's paths are plain numbers and don't follow; the paths in the woods end at
// their places and do.
constexpr Vector2 shipPlace{0, 1.9f};
constexpr Vector2 sawmillPlace{-4.8f, 1.5f}, machinePlace{-3.4f, 21.2f}, workshopPlace{3.6f, 20.8f},
    gardenerPlace{0.4f, 25}, burrowPlace{7.2f, -5.4f}, bossPlace{6.4f, 25.2f}, captainPlace{3, -4.8f},
    presentPlace{7.4f, 1.6f};
// Shared by the walls along the strait, the bridge and the wall that closes it, which have to fit
// each other.
constexpr float straitWidth = 2.2f;

void BuildMeadow(SceneObject& world) {
  const Island meadow{{0, 0}, {14, 11}, 0.6f}, woods{{0, 22}, {11, 7.5f}, 2.1f};
  AddNavigation(world, {0, 10}, {40, 56});
  AddIsland(world, meadow, {0.55f, 0.82f, 0.47f});
  AddIsland(world, woods, {0.4f, 0.7f, 0.5f});
  // The angles point at the strait, up from the meadow and down from the woods, where the coast
  // has to stay open for the bridge.
  AddCoastWalls(world, meadow, 90);
  AddCoastWalls(world, woods, 270);
  // Walls at x = -1.1 and 1.1 keep the player on the way across. They run from 10.2 to 15.6 and so
  // overlap both coasts, which lie near 11 and 14.5.
  for (const float side : {-0.5f, 0.5f})
    AddWall(world, {side * straitWidth, 10.2f}, {side * straitWidth, 15.6f});

  const Outline paths[] = {{{0, -0.4f}, {-2.5f, -1.6f}, {-5.5f, -2.4f}, {-8.5f, -1.2f}},
                           {{0, -0.4f}, {2.6f, -1.8f}, {6, -2}, {9, -0.4f}},
                           {{0, -0.4f}, {-0.4f, -3.5f}, {0.6f, -6.5f}},
                           {{3.4f, 1.6f}, {3.6f, 5}, {0, 7.6f}, {0, 10.4f}}};
  Garden garden(world, meadow, 7);
  garden.KeepFree(shipPlace, 2.6f);
  garden.KeepFree({0, -0.5f}, 1.6f);
  // The ship's pad: shipPlace {0, 1.9} plus the slot's offset {3.4, -1.7}. The next line does the
  // same for the bridge's pad, {0, 10.3} plus {1.9, -1.3}. If an offset changes below, its circle
  // here has to change with it.
  garden.KeepFree({3.4f, 0.2f}, 1.2f);
  garden.KeepFree({1.9f, 9}, 1.2f);
  KeepBuildingFree(garden, sawmillPlace);
  KeepBuildingFree(garden, presentPlace);
  KeepBuildingFree(garden, burrowPlace);
  garden.KeepFree(captainPlace, 1.9f);
  for (const Outline& way : paths) {
    AddPath(world, way);
    garden.KeepFree(way);
  }
  // A fixed start value gives the same patches each time the world is built.
  Engine::Random random(3);
  for (int i = 0; i < 26; ++i) {
    // Each patch is a small island of its own, so that it gets an uneven outline from Coast. The
    // share of at most 0.78 keeps its middle well inside the meadow's coast.
    const Island spot{meadow.At(random.Range(0.0f, 360.0f), random.Range(0.1f, 0.78f)),
                      Vector2(1.5f, 0.9f) * random.Range(0.5f, 1.3f), random.Range(0.0f, 6.0f)};
    AddPatch(world, spot.middle, spot.Coast(1),
             i % 2 ? Color(0.6f, 0.86f, 0.51f) : Color(0.51f, 0.78f, 0.45f), -25);
  }
  // First a dense belt of trees close to the coast, then fewer over the inner ground, and the
  // small plants over nearly the whole island.
  garden.Plant(trees, 150, 0.84f, 0.93f, 0.5f);
  garden.Plant(trees, 60, 0.3f, 0.82f, 1.2f);
  garden.Plant(small, 420, 0.05f, 0.93f, 0.1f);
  Garden wood(world, woods, 11);
  // Where the bridge lands and the paths of the woods begin.
  wood.KeepFree({0, 15}, 2);
  KeepBuildingFree(wood, machinePlace);
  KeepBuildingFree(wood, workshopPlace);
  KeepBuildingFree(wood, bossPlace);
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
  // The template's builder runs directly on this child, so the ship becomes part of this world.
  // The template has to be declared by then.
  CatchTemplate("ship")->builder(ship);
  AddBuildingSlot(ship, {"place-ship", "BaseBuilding/ship", {3.4f, -1.7f}, Feature::ShipUpgrade});
  AddBuilding(world, sawmillPlace, {"place-sawmill", "Generator/sawmill"}, "sawmill");
  AddBuilding(world, machinePlace, {"place-machine", "Machine/gardens"}, "machine");
  AddBuilding(world, workshopPlace, {"place-workshop", "ResourceConverter/workshop"}, "workshop");
  AddQuestGiver(world, captainPlace, {"place-picnic", "InWorldQuestNode/picnic", {0, -1.1f}}, "hero-yellow");
  // Covers 10.3 to 15.5, just inside the ends of the side walls, and 2.2 * 0.85 = 1.87 in width, a
  // little less than the space between them. The slot is kept because the woods area below refers
  // to it.
  CatchBuildingSlot& bridge = AddBridge(world, {0, 10.3f}, 5.2f, straitWidth * 0.85f,
                                        {"place-woods-bridge", "Bridge/woods", {1.9f, -1.3f}});
  AddBuilding(world, presentPlace,
              {"place-present", "InWorldRewardedAd/present", {0, -1.7f}, Feature::InWorldRewardedAds},
              "present");
  AddBuilding(world, burrowPlace, {"place-burrow", "Raid/burrow"}, "burrow");
  CatchBuildingSlot& boss = AddBuilding(world, bossPlace, {"place-king", "MiniBossNode/king"}, "king");
  boss.verifier = &boss.Object().AddComponent<MiniBossSlotVerifier>();
  AddChat(world, "chat-bridge", {0, 8.4f}, 1.6f);
  // The same place and radius as the chat above, so reaching the bridge sets off both.
  AddView(world, "view-woods", {0, 8.4f}, 1.6f, {0, 17.5f});
  AddSpeaker(world, gardenerPlace, "flower", "gardener");

  SceneObject& landing = AddArea(world, "landing").Object();
  AddSpawner(landing, "slime", {-7, -2.4f}, 2.4f, 5, 8);
  AddSpawner(landing, "bee", {7.6f, -1.6f}, 2.4f, 4, 10);
  AddSpawner(landing, "bird", {0.4f, -7}, 2, 3, 12);
  AddSpawner(landing, "ghost", {-7, 4.8f}, 1.8f, 2, 20);
  AddSpawner(landing, "logs", {5, 4.2f}, 1.6f, 2, 15);
  AddSpawner(landing, "logs", {-4, -5.6f}, 1.2f, 1, 15);
  AddSpawner(landing, "scrap", {9, 3.4f}, 1, 1, 40);
  const auto rain = Engine::App::Current().assets.Get<WeatherData>("rain");
  // Shares the landing with the other spawners, but is the only one there that is tied to the
  // weather.
  AddSpawner(landing, "drip", {3.4f, -4.6f}, 2, 4, 10).requiredWeather = rain;

  CatchArea& beyond = AddArea(world, "woods");
  SceneObject& closed = beyond.Object().AddChild("Closed");
  // Closes the strait from -1.1 to 1.1, exactly between the lower ends of the side walls, so there
  // is no way around it. The wall and the sign hang on one object, which the area gets as locked,
  // so both can go at once.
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
  // Nothing of the meadow exists yet after this. BuildMeadow looks up its chats, dialogue, weather
  // and templates only when it runs, so those may be declared after this call, but before the
  // first build.
  assets.Declare<Engine::Template>("Catch meadow",
                                   [](Engine::Template& world) { world.builder = BuildMeadow; });
}

}  // namespace Kelbo::Scenes
