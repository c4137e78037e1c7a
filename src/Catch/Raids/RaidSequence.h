#pragma once

#include <memory>
#include <vector>

#include "Catch/Characters/ObjectSpawner.h"
#include "Catch/Core/Ids.h"
#include "Catch/Raids/Raid.h"
#include "Engine/Core/Routine.h"

namespace Engine {
class Image;
class Label;
}  // namespace Engine

namespace Kelbo {

class PlayerController;
class SceneLoading;

enum class RaidLoseReason { Death, Timeout };

// What it makes, and how many, the raid's level decides.
class RaidSpawner : public ObjectSpawner {
 public:
  RaidDifficulty minimumDifficulty = RaidDifficulty::VeryEasy;  // it rests in easier levels

  using ObjectSpawner::Init;
  void Init(CatchArea* area, int floor);
};

// One level of a raid: floor after floor, each to be cleared before the time is up.
class RaidSequence : public Engine::Component {
 public:
  Engine::Ref<SceneLoading> loadingScreen;
  Engine::Ref<Engine::SceneObject> areaRoot;  // holds the floors
  float floorTransitionTime = 3;              // seconds
  float timerBoostAmount = 30;                // seconds for an ad, when the time is up
  Engine::Ref<Engine::Label> timeRemainingText, floorsText, creaturesRemainingText, floorTransitionText;
  Engine::Ref<Engine::Image> floorFill;

  RaidLoseReason loseReason() const { return _loseReason; }
  const std::vector<Engine::Ref<Engine::SceneObject>>& floors() const { return _floors; }
  int currentFloor() const { return _currentFloorIndex; }

  // An ad saves a lost level once for each reason.
  bool CanUseAd(RaidLoseReason reason) const;
  void UseAd(RaidLoseReason reason);
  // Goes on where the player is, with the time that was left, or some more.
  void ContinueRaid();

  // Either way the next visit plays the next level.
  void OnRaidVictory() const { EndLevel(true); }
  void OnRaidDefeat() const { EndLevel(false); }

  void OnCreated() override;
  void OnEnabled() override;
  void OnUpdate() override;

 private:
  void MakeFloors();
  void RefreshFloorVisibility();
  float TimeAllowed() const;
  float TimeRemaining() const;
  void ShowProgress(int living) const;
  bool IsFloorCleared(int living) const;
  Engine::Routine BeginSequence() const;
  Engine::Routine NextFloorSequence();
  void EndLevel(bool hasWon) const;

  std::shared_ptr<CurrentRaid> _raid;
  Engine::Ref<PlayerController> _player;
  std::vector<Engine::Ref<Engine::SceneObject>> _floors;
  std::vector<Engine::Ref<RaidSpawner>> _spawners;  // of the current floor
  int _currentFloorIndex = 0;
  bool _floorTransitionPending = false;
  double _beginRaidTime = 0;  // by the game's clock; pauses move it
  RaidLoseReason _loseReason = RaidLoseReason::Death;
  float _timeLeftAtDeath = 0;
  std::vector<RaidLoseReason> _adsUsed;
};

}  // namespace Kelbo
