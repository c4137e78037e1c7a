#pragma once

#include <memory>
#include <string>

#include "Runtime/Entity.h"
#include "Runtime/InstanceInterfaces.h"
#include "Runtime/InstanceParameter.h"
#include "Runtime/PropertyOf.h"

namespace Engine {
class AssetStore;
}

// How a run ends, and from where a lost one goes on.
namespace Kelbo {

class BoolParameterType;
class EntityList;
class EntityListParameterType;
class EntityParameterType;
class InstanceCollisions;
class NumberParameterType;
class StringParameterType;

// Declares the kinds of this file.
void RegisterGoalProperties(Engine::AssetStore& assets);

// The end of the run, or its last checkpoint. The player reads why.
void LoseRun(Game& game, std::string why);

// What is to be done: to touch something, when all of the others are gone.
class InstanceObjectives : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<InstanceObjectives>& f);
  void StartProperty(Game& game) override;

 protected:
  bool HasTarget() const { return _reachTargetIsValid; }
  // Nothing to reach, and nothing to get rid of either.
  bool IsEmpty() const;
  // The player touches it in this frame, or there is none.
  bool IsTargetReached(const Game& game) const;
  int CountEnemies(const Game& game) const;
  int CountCollectables(const Game& game) const;
  // What has to go yet, by name; a line for what to find, and one for whom to defeat.
  std::string DescribeMissing(const Game& game) const;

 private:
  InstanceParameter<Engine::Ref<Entity>> _reachTarget;
  std::shared_ptr<EntityList> _collectTargets;
  std::shared_ptr<EntityList> _defeatTargets;
  bool _reachTargetIsValid = false;
};
class ObjectivesProperty : public ComponentProperty {
 public:
  static void Describe(Engine::Fields<ObjectivesProperty>& f);

 protected:
  // Kinds call it once their GUID is set.
  void AddObjectives();

 private:
  std::shared_ptr<EntityParameterType> _reachTarget;
  std::shared_ptr<EntityListParameterType> _collectTargets;
  std::shared_ptr<EntityListParameterType> _defeatTargets;
};

// Wins the run.
class InstancePropertyGoal final : public InstanceObjectives {
 public:
  static void Describe(Engine::Fields<InstancePropertyGoal>& f);
  void StartProperty(Game& game) override;
  void UpdateProperty(Game& game) override;
  // What is still to be done; a line for each.
  std::string GetObjectiveString(int enemiesRemaining, int collectablesRemaining) const;

 private:
  std::string _enemiesObjective;
  std::string _collectableObjective;
};
class PropertyGoal final : public PropertyOf<PropertyGoal, InstancePropertyGoal, ObjectivesProperty> {
 public:
  static void Describe(Engine::Fields<PropertyGoal>& f);
  PropertyGoal();

  std::string enemiesObjective = "Still to defeat: {0}";
  std::string collectableObjective = "Still to collect: {0}";
};

class InstancePropertyGameTimer final : public InstanceProperty, public IGameTimer {
 public:
  static void Describe(Engine::Fields<InstancePropertyGameTimer>& f);
  float Interval() const override { return _interval.Value(); }
  bool IsCountDownTimer() const override { return _isCountDownTimer && _interval.Value() > 0; }
  void UpdateProperty(Game& game) override;

 private:
  InstanceParameter<Number> _interval;
  bool _isCountDownTimer = false;
  bool _winOnTimerFinished = false;
};
class PropertyGameTimer final : public PropertyOf<PropertyGameTimer, InstancePropertyGameTimer> {
 public:
  static void Describe(Engine::Fields<PropertyGameTimer>& f);
  PropertyGameTimer();

 private:
  std::shared_ptr<NumberParameterType> _interval;
  std::shared_ptr<BoolParameterType> _isCountDownTimer;
  std::shared_ptr<BoolParameterType> _winOnTimerFinished;
};

// What the game says at its end.
class InstancePropertyGameEndText final : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<InstancePropertyGameEndText>& f);
  void StartProperty(Game& game) override;
  // The next game may say nothing.
  void StopProperty() override;
  void OnParameterUpdated() override;

 private:
  InstanceParameter<std::string> _text;
};
class PropertyGameEndText final : public PropertyOf<PropertyGameEndText, InstancePropertyGameEndText> {
 public:
  static void Describe(Engine::Fields<PropertyGameEndText>& f);
  PropertyGameEndText();

 private:
  std::shared_ptr<StringParameterType> _text;
};

// Who loses after it was touched starts again from there.
class InstancePropertyCheckpoint final : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<InstancePropertyCheckpoint>& f);
  void UpdateProperty(Game& game) override;

 private:
  bool IsReached() const;
  void Use();

  InstanceParameter<Engine::Ref<Entity>> _trigger;
  InstanceParameter<bool> _isStored;
  InstanceParameter<bool> _disableOnStore;
  Engine::Ref<InstanceCollisions> _collisions;
};
class PropertyCheckpoint final : public PropertyOf<PropertyCheckpoint, InstancePropertyCheckpoint> {
 public:
  static void Describe(Engine::Fields<PropertyCheckpoint>& f);
  PropertyCheckpoint();

 private:
  std::shared_ptr<EntityParameterType> _trigger;
  std::shared_ptr<BoolParameterType> _isStored;
  std::shared_ptr<BoolParameterType> _disableOnStore;
};

}  // namespace Kelbo
