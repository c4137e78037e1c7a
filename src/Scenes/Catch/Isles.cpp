#include "Scenes/Catch/Isles.h"

#include "Catch/Boss/MiniBossNode.h"
#include "Catch/Buildings/CatchBuildingSlot.h"
#include "Catch/Characters/ObjectSpawner.h"
#include "Catch/Core/CurrentQuests.h"
#include "Catch/Dialogue/DialogueData.h"
#include "Catch/Dialogue/WorldTalk.h"
#include "Catch/Level/LevelManager.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/Quests/CatchQuest.h"
#include "Catch/Quests/CatchQuestSave.h"
#include "Catch/Region/CatchArea.h"
#include "Catch/Region/CatchCamera.h"
#include "Catch/Region/CatchWorldData.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Catch/Util/WorldComponents.h"
#include "Catch/Weather/WeatherData.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Interface/InterfaceTheme.h"
#include "Engine/Physics2D/Collider2D.h"
#include "Engine/Rendering/SpriteRenderer.h"
#include "Engine/Rendering/WorldText.h"
#include "Engine/Scene/Template.h"
#include "Scenes/Catch/Sights.h"
#include "Scenes/Catch/Things.h"

namespace Kelbo::Scenes {
namespace {

using Engine::SceneObject;
using Engine::Vector2;
using Engine::Vector3;

constexpr Vector2 shipPlace{0, 1.9f}, shipPad{-2.3f, 3.6f};  // where nobody waits who only pays in
constexpr float straitWidth = 2.2f, mouthWidth = 3.8f;       // of a bridge, and of its way through the coast
constexpr Vector2 bridgePad{-1.3f, 1.9f};                    // ahead of the near end, and aside

// ---- Between two islands

struct Strait {
  Vector2 from, to, along;

  Strait(const Island& near, const Island& far, float degrees)
      : from(near.At(degrees)), to(far.At(degrees + 180)), along((to - from).Normalized()) {
    // Both ends lie on land.
    from = from - along * nearLanding;
    to = to + along * farLanding;
  }
  static constexpr float nearLanding = 0.4f, farLanding = 0.95f;  // of the bridge on each shore
  // So far ahead of the near end, and to the right of the way.
  Vector2 At(float ahead, float aside) const {
    return from + along * ahead + Vector2(along.y, -along.x) * aside;
  }
  float Length() const { return Vector2::Distance(from, to); }
};

Strait StraitOf(const std::vector<Isle>& isles, const Isle& isle) {
  return {isles[isle.crossing->from].shape, isle.shape, isle.crossing->degrees};
}

// ---- Where something happens when the player comes

void AddChat(SceneObject& world, const std::string& name, const Vector2& place) {
  auto& chat = AddZone(world, name, place, 1.6f).AddComponent<ChatTrigger>();
  chat.guid = name;
  chat.chat = Assets().Get<CharacterChatData>(name);
}

// Shows a place on the first visit here.
void AddView(SceneObject& world, const std::string& name, const Vector2& place, const Vector2& shown) {
  SceneObject& object = AddZone(world, name, place, 1.6f);
  auto& view = object.AddComponent<CameraTrigger>();
  view.guid = name;
  view.targetTransform = &object.AddChild("Target");
  view.targetTransform->transform.SetLocalPosition(Vector3(shown - place));
}

void AddSpeaker(SceneObject& world, const Speaker& speaker) {
  LetBreathe(AddPlant(world, {speaker.picture, speaker.scale, 1.2f, 0.3f}, speaker.place, false));
  AddZone(world, speaker.dialogue, speaker.place, 1.4f).AddComponent<DialogueTrigger>().dialogue =
      Assets().Get<DialogueData>(speaker.dialogue);
}

// ---- An island

// A tree before it would hide it.
void KeepPadFree(Garden& garden, const Vector2& pad) {
  for (const float aside : {-0.6f, 0.6f}) garden.KeepFree(pad + Vector2(aside, 0), 1.2f);
  garden.KeepFree(pad + Vector2(0, -1.7f), 1.3f);
}

// Lighter and darker spots.
void AddSpots(SceneObject& world, const Isle& isle) {
  const Island& shape = isle.shape;
  Engine::Random random(3);
  const int count = int(shape.size.x * shape.size.y / 6);
  for (int i = 0; i < count; ++i) {
    const Island spot{shape.At(random.Range(0.0f, 360.0f), random.Range(0.1f, 0.78f)),
                      Vector2(1.5f, 0.9f) * random.Range(0.5f, 1.3f), random.Range(0.0f, 6.0f)};
    const Engine::Color grass = isle.flora.grass * (i % 2 ? 1.06f : 0.95f);
    AddPatch(world, spot.middle, spot.Coast(1), grass.WithAlpha(1), -25);
  }
}

void Grow(SceneObject& world, const std::vector<Isle>& isles, size_t index) {
  const Isle& isle = isles[index];
  const Flora& flora = isle.flora;
  Garden garden(world, isle.shape, isle.seed);
  if (index == 0) {
    garden.KeepFree(shipPlace, 2.6f);
    garden.KeepFree({0, -0.5f}, 1.6f);
    KeepPadFree(garden, shipPlace + shipPad);
  }
  for (const Site& site : isle.sites) {
    garden.KeepFree(site.place, 1.9f);
    KeepPadFree(garden, site.place + site.building.pad);
  }
  for (const Speaker& speaker : isle.speakers) garden.KeepFree(speaker.place, 1.4f);
  for (const Landmark& landmark : isle.landmarks) garden.KeepFree(landmark.place, 1.3f);
  for (const Find& find : isle.finds) garden.KeepFree(find.place, 0.8f);
  for (const Lookout& lookout : isle.lookouts) garden.KeepFree(lookout.place, 1.3f);
  for (const Isle& other : isles) {
    if (!other.crossing) continue;
    const Strait strait = StraitOf(isles, other);
    if (other.crossing->from == index) {
      garden.KeepFree(strait.At(-1.3f, 0), 1.9f);
      KeepPadFree(garden, strait.At(bridgePad.x, bridgePad.y));
    }
    if (&other == &isle) garden.KeepFree(strait.to, 2);
  }
  for (const Outline& way : isle.paths) {
    AddPath(world, way, flora.path);
    garden.KeepFree(way);
  }
  garden.Plant(flora.trees, flora.coastTrees, 0.84f, 0.93f, 0.5f);
  garden.Plant(flora.trees, flora.inlandTrees, 0.3f, 0.82f, 1.2f);
  garden.Plant(flora.small, flora.smallOnes, 0.05f, 0.93f, 0.1f);
}

void AddCoast(SceneObject& world, const std::vector<Isle>& isles, size_t index) {
  std::vector<float> gaps;
  if (isles[index].crossing) gaps.push_back(isles[index].crossing->degrees + 180);
  for (const Isle& other : isles)
    if (other.crossing && other.crossing->from == index) gaps.push_back(other.crossing->degrees);
  AddCoastWalls(world, isles[index].shape, gaps);
}

void AddSite(SceneObject& world, const Site& site) {
  if (site.building.building.starts_with("InWorldQuestNode/"))
    return AddQuestGiver(world, site.place, site.building, site.picture);
  CatchBuildingSlot& slot = AddBuilding(world, site.place, site.building, site.picture);
  if (std::dynamic_pointer_cast<MiniBossNode>(slot.building))
    slot.verifier = &slot.Object().AddComponent<MiniBossSlotVerifier>();
}

void AddFinds(SceneObject& area, const Isle& isle) {
  for (const Find& find : isle.finds) {
    SceneObject& object = area.AddChild(find.made);
    object.transform.SetLocalPosition(Vector3(find.place));
    CatchTemplate(find.made)->builder(object);
  }
}

void AddDwellers(SceneObject& area, const Isle& isle) {
  for (const Dweller& dweller : isle.dwellers) {
    ObjectSpawner& spawner =
        AddSpawner(area, dweller.made, dweller.place, dweller.radius, dweller.count, dweller.interval);
    if (dweller.weather) spawner.requiredWeather = Assets().Get<WeatherData>(dweller.weather);
  }
}

// "Level 5", on the sign before a bridge that is yet to come.
void AddLevelSign(SceneObject& closed, const Vector2& place, int level) {
  AddPlant(closed, {"sign", 0.9f, 0.8f, 0}, place, false);
  SceneObject& note = closed.AddChild("Level");
  note.transform.SetLocalPosition(Vector3(place, 0) + Vector3(0, 1.3f, -0.5f));
  Engine::SpriteRenderer& plate = AddPicture(note, "catch/bar", {-0.68f, 0, 0}, 1, 5);
  const Vector2 size = plate.sprite->Size();
  plate.GetTransform().SetLocalScale({1.36f / size.x, 0.4f / size.y, 1});
  plate.color = Engine::InterfaceTheme::Get().background;
  AddIcon(note, "star", Engine::InterfaceTheme::Get().gold, {-0.5f, 0, 0}, 0.26f, 6);
  auto& text = note.AddChild("Text").AddComponent<Engine::WorldText>();
  text.GetTransform().SetLocalPosition({0.13f, 0, 0});
  text.text = "Level " + std::to_string(level);
  text.size = 0.25f;
  text.style.bold = true;
  text.sortingOrder = 6;
}

// Nobody falls off the bridge. On the shore nothing is in the way: whoever comes from aside
// slides onto it.
void AddRailing(SceneObject& world, const Strait& strait) {
  constexpr float slope = 0.4f;
  const float begin = Strait::nearLanding, end = strait.Length() - Strait::farLanding;
  for (const float side : {-0.5f, 0.5f}) {
    const Vector2 first = strait.At(begin + slope, side * straitWidth),
                  last = strait.At(end - slope, side * straitWidth);
    AddWall(world, strait.At(begin - 0.1f, side * mouthWidth), first);
    AddWall(world, first, last);
    AddWall(world, last, strait.At(end + 0.1f, side * mouthWidth));
  }
}

// Its bridge, and what stops the player until it is built.
void AddCrossing(SceneObject& world, const Isle& isle, const Strait& strait, CatchArea& area) {
  AddCurrent(world, strait.from, strait.to);
  AddRailing(world, strait);
  const Crossing& crossing = *isle.crossing;
  BuildingPlace place = crossing.bridge;
  place.pad = strait.At(bridgePad.x, bridgePad.y) - strait.from;
  CatchBuildingSlot& bridge = AddBridge(world, strait.from, strait.to, straitWidth * 0.85f, place);
  area.bridge = &bridge;
  SceneObject& closed = area.Object().AddChild("Closed");
  AddWall(closed, strait.At(0, -mouthWidth / 2), strait.At(0, mouthWidth / 2));
  AddLevelSign(closed, strait.At(-0.7f, -1.1f),
               StateOf<LevelManager>()->ShownLevel(bridge.building->levelRequired));
  area.locked = &closed;
  AddChat(closed, crossing.chat, strait.At(-1.9f, 0));
  AddView(world, std::string("view-") + isle.area, strait.At(-1.9f, 0), strait.At(strait.Length() + 2, 0));
}

// What the player says when it is time, once.
void AddRemarks(SceneObject& player) {
  const auto add = [&player](const char* name, bool (*isTime)(const PlayerController&)) {
    player.AddComponentWith<Remark>([&](Remark& remark) {
      remark.guid = name;
      remark.chat = Assets().Get<CharacterChatData>(name);
      remark.isTime = isTime;
    });
  };
  // What is at stake, before it is lost.
  add("chat-loss", [](const PlayerController& hurt) {
    return hurt.totalCargo() > 0 && hurt.currHP() < 0.75f * hurt.maxHP();
  });
  const auto world = StateOf<CurrentCatchWorld>()->current();
  if (!world) return;
  // Who has been here for long knows that.
  if (world->previous)
    add("chat-frostfell", [](const PlayerController&) {
      const auto& first = StateOf<CurrentCatchWorld>()->current()->questList->quests.front();
      return !SaveLoadController::Get<CatchQuestSave>()->IsCompleted(*first);
    });
  if (world->next)
    add("chat-sail",
        [](const PlayerController&) { return StateOf<CurrentCatchWorld>()->current()->CanSailOn(); });
  else
    add("chat-last-quest", [](const PlayerController&) {
      const auto& quests = StateOf<CurrentQuests>()->quests;
      return quests && !quests->currentQuest() && StateOf<CurrentCatchWorld>()->current()->AreQuestsDone();
    });
}

void AddGround(SceneObject& world, const std::vector<Isle>& isles) {
  Vector2 low, high;
  for (const Isle& isle : isles) {
    const Vector2 reach = isle.shape.size * 1.1f;
    low = Vector2::Min(low, isle.shape.middle - reach);
    high = Vector2::Max(high, isle.shape.middle + reach);
  }
  AddNavigation(world, (low + high) / 2, high - low);
  for (const Isle& isle : isles) AddIsland(world, isle.shape, isle.flora.grass, isle.flora.beach);
  for (const Isle& isle : isles) AddSpots(world, isle);
}

}  // namespace

void LayOutWorld(SceneObject& world, const std::vector<Isle>& isles, const std::string& shipGuid) {
  AddGround(world, isles);
  for (size_t i = 0; i < isles.size(); ++i) {
    AddCoast(world, isles, i);
    Grow(world, isles, i);
  }
  SceneObject& ship = world.AddChild("Ship");
  ship.transform.SetLocalPosition(Vector3(shipPlace, DepthByHeight::At(shipPlace.y)));
  CatchTemplate("ship")->builder(ship);
  AddBuildingSlot(ship, {shipGuid, "BaseBuilding/ship", shipPad, Feature::ShipUpgrade});
  // Whoever stands there with a full basket has brought it home, too.
  auto& porch = ship.AddComponent<Engine::BoxCollider2D>();
  porch.SetTrigger(true);
  porch.size = {1.9f, 1.2f};
  porch.center = shipPad;
  for (const Isle& isle : isles) {
    for (const Site& site : isle.sites) AddSite(world, site);
    for (const Speaker& speaker : isle.speakers) AddSpeaker(world, speaker);
    for (const Landmark& landmark : isle.landmarks) AddPlant(world, landmark.look, landmark.place, false);
    for (const Lookout& lookout : isle.lookouts) AddLookout(world, lookout.place, lookout.shown);
    CatchArea& area = AddArea(world, isle.area);
    area.middle = &area.Object().AddChild("Middle");
    area.middle->transform.SetLocalPosition(Vector3(isle.shape.middle));
    area.reach = isle.shape.size;
    AddFinds(area.Object(), isle);
    AddDwellers(area.Object(), isle);
    if (isle.crossing) AddCrossing(world, isle, StraitOf(isles, isle), area);
  }
  SceneObject& player = world.AddChild("Player");
  CatchTemplate("player")->builder(player);
  AddRemarks(player);
}

}  // namespace Kelbo::Scenes
