#pragma once

#include "Catch/Characters/EnemyController.h"
#include "Catch/Characters/ObjectSpawner.h"
#include "Catch/Player/PlayerController.h"
#include "Engine/Scene/Template.h"
#include "tests/Catch/FullGame.h"

namespace Kelbo {

// The catch world with the player in its middle, and nobody who was not placed
// there by the test. The game's clock runs with the frames.
struct WorldGame : Engine::TemporaryFolder, FullGame {
  WorldGame() : FullGame(path) {
    Start();
    for (auto* spawner : app.scenes.FindAll<ObjectSpawner>())
      if (spawner->activeObjects() > 0) spawner->Object().Destroy();
    app.RunFrames(2);
    Player().OnSpawn({});
  }

  PlayerController& Player() { return *app.scenes.FindFirst<PlayerController>(); }
  void Pass(float seconds) { app.RunFrames(int(seconds * 60 + 0.5f)); }

  EnemyController& Spawn(const std::string& name, const Engine::Vector3& place,
                         const Engine::Template::Builder& prepare = {}) {
    auto& spawner = app.scenes.Active().Create("Spawner").AddComponent<ObjectSpawner>();
    spawner.GetTransform().SetPosition(place);
    auto& creature =
        app.assets.Get<Engine::Template>("Catch " + name)->Instantiate<EnemyController>(nullptr, prepare);
    creature.transform().SetPosition(place);
    creature.Init(spawner, 0);
    return creature;
  }
};

}  // namespace Kelbo
