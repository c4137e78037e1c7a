#include <benchmark/benchmark.h>

#include <atomic>

#include "Catch/Buildings/Building.h"
#include "Catch/Buildings/BuildingSave.h"
#include "Catch/GameEffects/GameEffectManager.h"
#include "Catch/Player/CatchGun.h"
#include "Scenes/CatchBuildings.h"
#include "tests/Catch/WorldGame.h"

extern std::atomic<int64_t> allocations;

namespace Kelbo {
namespace {

// Some to be paid for, some that have filled up.
void AddBuildings(int count) {
  const char* kinds[] = {"Generator/sawmill", "ResourceConverter/workshop", "Machine/gardens"};
  for (int i = 0; i < count; ++i) {
    const std::string place = "bench-" + std::to_string(i), kind = kinds[i % 3];
    if (i % 2) {
      const auto building =
          std::dynamic_pointer_cast<Building>(Engine::App::Current().assets.FindAsset(kind));
      const auto save = SaveLoadController::Get<BuildingDataStore>()->GetData(place, *building);
      save->constructed = true;
      save->placementTimestamp = 0;
    }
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
    Engine::Random random(5);
    const char* kinds[] = {"slime", "bee", "bird", "ghost"};
    for (int i = 0; i < creatures; ++i)
      Spawn(kinds[i % 4], {random.Range(-9.0f, 9.0f), random.Range(-7.0f, 7.0f), 0});
    AddBuildings(buildings);
    Pass(2);
  }
};

void FrameOfTheCatchWorld(benchmark::State& state) {
  BusyWorld game(int(state.range(0)), int(state.range(1)));
  const CatchGun& gun = *game.Player().gun;
  const int64_t before = allocations;
  size_t hooks = 0;
  for (auto _ : state) {
    game.app.RunFrame();
    hooks = std::max(hooks, gun.activeHooks().size());
  }
  state.counters["allocations"] = double(allocations - before) / double(state.iterations());
  state.counters["hooks"] = double(hooks);
}
BENCHMARK(FrameOfTheCatchWorld)
    ->Args({0, 0})
    ->Args({0, 40})
    ->Args({150, 40})
    ->Iterations(600)
    ->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Kelbo
