/*
 * Builds a crowded world on top of WorldGame for tests that need load. The constructor first
 * strengthens the player through effects filed under "bench", then spawns the creatures, sets up
 * the buildings and lets twenty seconds pass. AddBuildings works on the current App and the save
 * controller rather than on arguments, so a game has to exist before it is called.
 */
#pragma once

#include "Catch/Buildings/Building.h"
#include "Catch/Buildings/BuildingSave.h"
#include "Catch/GameEffects/GameEffectManager.h"
#include "Catch/Player/CatchGun.h"
#include "Scenes/Catch/Buildings.h"
#include "tests/Catch/WorldGame.h"

namespace Kelbo {

// Some to be paid for, some that have filled up.
inline void AddBuildings(int count) {
  const char* kinds[] = {"Generator/sawmill", "ResourceConverter/workshop", "Machine/gardens"};
  for (int i = 0; i < count; ++i) {
    const std::string place = "bench-" + std::to_string(i), kind = kinds[i % 3];
    if (i % 2) {
      const auto building =
          std::dynamic_pointer_cast<Building>(Engine::App::Current().assets.FindAsset(kind));
      // The save is edited before the object is instantiated below under the same place, so the
      // building finds itself already constructed.
      const auto save = SaveLoadController::Get<BuildingDataStore>()->GetData(place, *building);
      save->Edit()->constructed = true;
      save->Edit()->placementTimestamp = 0;
    }
    // Ten to a row: building 13 stands at x = 3 * 4 - 18 = -6 and y = 1 * -4 - 16 = -20.
    const Engine::Vector2 position(float(i % 10) * 4 - 18, float(i / 10) * -4 - 16);
    Engine::Template(place, [&](Engine::SceneObject& object) {
      Scenes::AddBuilding(object, position, {place, kind}, "sawmill");
    }).Instantiate();
  }
}

// A full world around a player with six hooks out.
struct BusyWorld : WorldGame {
  BusyWorld(int creatures, int buildings) {
    auto& effects = *GameEffectManager::Instance();
    effects.AddEffect(GameEffect::NumHooks, "bench", 6, 0);
    effects.AddEffect(GameEffect::CapacityAdditive, "bench", 1000, 0);
    effects.AddEffect(GameEffect::DamageBoost, "bench", 0.001f, 0);
    effects.AddEffect(GameEffect::MaxHP, "bench", 1e6f, 0);
    Player().OnSpawn({});
    // A fixed seed gives the creatures the same starting places in each run.
    Engine::Random random(5);
    const char* kinds[] = {"slime", "bee", "bird", "ghost"};
    for (int i = 0; i < creatures; ++i)
      Spawn(kinds[i % 4], {random.Range(-9.0f, 9.0f), random.Range(-7.0f, 7.0f), 0});
    AddBuildings(buildings);
    // Until each has done most of what it does.
    Pass(20);
  }
};

}  // namespace Kelbo
