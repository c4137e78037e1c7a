#pragma once

#include <string>

#include "Behaviours/ParameterSetup.h"
#include "Runtime/Entity.h"
#include "Runtime/InstanceInterfaces.h"
#include "Runtime/PropertyFor.h"
#include "Runtime/WorldSettings.h"

// How a run ends, and from where a lost one goes on.
namespace Kelbo {

class InstanceCollisions;

// Declares the kinds of this file.
void RegisterGoalProperties(Engine::AssetStore& assets);

// The end of the run, or its last checkpoint. The player reads why.
void LoseRun(Game& game, std::string why);

// What is to be done: to touch something, when all of the others are gone.
struct ObjectivesSettings {
  SharedSetting<EntityList> collectTargets{"collectTargets", "Collect all"};
  SharedSetting<EntityList> defeatTargets{"defeatTargets", "Defeat all"};
  Setting<Entity> reachTarget{"reachTarget", "Then get to"};

  bool NamesAllOf(const Entity& entity, const PropertyState& state) const;
};
class InstanceObjectives : public InstanceProperty, public ObjectivesSettings {
 public:
  void StartProperty(Game& game) override;

 protected:
  bool HasTarget() const { return _reachTargetIsValid; }
  // Nothing to reach, and nothing to get rid of either.
  bool IsEmpty() const;
  // The player touches it in this frame, or there is none.
  bool IsTargetReached(const Game& game) const;
  int CountEnemies(const Game& game) const;
  int CountCollectables(const Game& game) const;

 private:
  bool _reachTargetIsValid = false;
};

// Wins the run.
struct GoalSettings {
  // To get there is the goal only until there is something to collect or to defeat again.
  Setting<Entity> standIn{"standIn", "Stands in", Memory(Engine::Ref<Entity>())};
  std::string enemiesObjective = "Still to defeat: {0}";
  std::string collectableObjective = "Still to collect: {0}";
};
class InstancePropertyGoal final : public InstanceObjectives, public GoalSettings {
 public:
  void StartProperty(Game& game) override;
  void UpdateProperty(Game& game) override;
  // What is still to be done; a line for each.
  std::string GetObjectiveString(int enemiesRemaining, int collectablesRemaining) const;
};
class PropertyGoal final : public PropertyFor<InstancePropertyGoal, ObjectivesSettings, GoalSettings>,
                           public IObjectives {
 public:
  PropertyGoal();
  bool WantsAllOf(const Entity& entity, const PropertyState& state) const override {
    return NamesAllOf(entity, state);
  }
};

struct GameTimerSettings {
  Setting<bool> isCountDownTimer{"isCountDownTimer", "Counts", Switch(true, "Down", "Up")};
  Setting<Number> interval{"interval", "Seconds", NumberBetween(0, 600, 60)};
  Setting<bool> winOnTimerFinished{"winOnTimerFinished", "When time is up",
                                   Switch(false, "You win", "You lose")};
};
class InstancePropertyGameTimer final : public InstanceProperty, public IGameTimer, public GameTimerSettings {
 public:
  float Interval() const override { return interval.Value(); }
  bool IsCountDownTimer() const override { return isCountDownTimer.Value() && interval.Value() > 0; }
  void UpdateProperty(Game& game) override;
};
class PropertyGameTimer final : public PropertyFor<InstancePropertyGameTimer, GameTimerSettings> {
 public:
  PropertyGameTimer();
};

// What the game says at its end.
struct GameEndTextSettings {
  Setting<std::string> text{"text", "Text"};
};
class InstancePropertyGameEndText final : public InstanceProperty, public GameEndTextSettings {
 public:
  void StartProperty(Game& game) override;
  // The next game may say nothing.
  void StopProperty() override;
  void OnParameterUpdated() override;
};
class PropertyGameEndText final : public PropertyFor<InstancePropertyGameEndText, GameEndTextSettings> {
 public:
  PropertyGameEndText();
};

// Who loses after it was touched starts again from there.
struct CheckpointSettings {
  Setting<Entity> trigger{"trigger", "Who must touch it"};
  Setting<bool> disableOnStore{"disableOnStore", "When touched", Switch(false, "It vanishes", "It stays")};
  Setting<bool> isStored{"isStored", "Used", Memory(false)};
};
class InstancePropertyCheckpoint final : public InstanceProperty, public CheckpointSettings {
 public:
  static void Describe(Engine::Fields<InstancePropertyCheckpoint>& f);
  void UpdateProperty(Game& game) override;

 private:
  bool IsReached() const;
  void Use();

  Engine::Ref<InstanceCollisions> _collisions;
};
class PropertyCheckpoint final : public PropertyFor<InstancePropertyCheckpoint, CheckpointSettings> {
 public:
  PropertyCheckpoint();
};

}  // namespace Kelbo
