#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Catch/Characters/ObjectSpawner.h"
#include "Catch/Core/Ids.h"
#include "Engine/Core/Routine.h"
#include "Engine/Math/Curve.h"

namespace Engine {
class Image;
class Label;
}  // namespace Engine

namespace Kelbo {

class BossData;
class DialogueData;
class PlayerController;
class SceneLoading;

// Makes the boss of the current fight.
class BossSpawner : public ObjectSpawner {
 public:
  void Init(CatchArea* area) override;
};

// A fight against a boss: the opening, during which all stands still, then the clock,
// then what follows from it. Caught, the boss leaves its reward at the far end.
class BossSequence : public Engine::Component {
 public:
  std::shared_ptr<DialogueData> onWinDialogue, onLoseDialogue;
  Engine::Ref<SceneLoading> loadingScreen;
  Engine::Ref<Engine::Image> bossImage;
  Engine::Ref<Engine::Label> timeRemainingText;
  Engine::Ref<Engine::SceneObject> timer, retreatButton, victory;
  Engine::Ref<Engine::Label> preBattleText;
  std::vector<std::string> preBattleStrings;
  Engine::Curve preBattleTextScaleCurve = Engine::Curve::EaseInOut(0, 0.4f, 1, 1);
  float preBattleTextDuration = 0.5f, preBattleTextDelayDuration = 0.4f;  // real seconds
  std::vector<Engine::Ref<Engine::SceneObject>> bossLootTransforms;

  // Loses the fight.
  void Retreat() const;

  void OnCreated() override;
  void OnEnabled() override;
  void OnUpdate() override;

 private:
  Engine::Routine Open();
  Engine::Routine ShowPreBattleText() const;
  float TimeRemaining() const;
  int LivingBosses() const;
  void ReleaseLoot();
  Engine::Routine ShowLoot(Engine::Ref<Engine::SceneObject> place) const;
  void OnStateChange(CatchState state);
  Engine::Routine Win();
  Engine::Routine Lose();
  // The first outcome counts. Ends the opening as well.
  bool End();

  std::shared_ptr<BossData> _boss;
  Engine::Ref<PlayerController> _player;
  std::vector<Engine::Ref<BossSpawner>> _spawners;
  double _beginFightTime = 0;  // by the game's clock
  bool _spawnedLoot = false;
  bool _hasEnded = false;
};

}  // namespace Kelbo
