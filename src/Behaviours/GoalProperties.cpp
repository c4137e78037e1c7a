#include "Behaviours/GoalProperties.h"

#include <algorithm>

#include "Behaviours/InstanceCollisions.h"
#include "Behaviours/ParameterSetup.h"
#include "Engine/Core/Log.h"
#include "Engine/Text/Format.h"
#include "RuleSystem/RuleLists.h"
#include "Runtime/Game.h"
#include "Runtime/InstanceInterfaces.h"
#include "Runtime/ScriptableCheckpoint.h"
#include "Runtime/Stage.h"
#include "Runtime/TagProperties.h"
#include "Storage/GameValues.h"

namespace Kelbo {
namespace {

// Entities that were deleted since do not count.
bool NamesAny(const EntityList& list) {
  return std::ranges::any_of(list.items, [](const auto& entity) { return bool(entity); });
}

std::string& EndText() { return Engine::App::Current().assets.Get<GameEndText>()->text; }

// "First find: Key, 2 x Coin"
std::string ListMissing(const Game& game, const char* what, const EntityList& list) {
  std::string names;
  for (const auto& entity : list.items) {
    const int count = entity ? game.GetInstanceCount(*entity) : 0;
    if (count == 0) continue;
    names += names.empty() ? what : ", ";
    if (count > 1) names += std::to_string(count) + " × ";
    names += entity->Title();
  }
  return names;
}

}  // namespace

void LoseRun(Game& game, std::string why) {
  Engine::App::Current().assets.Get<GameEndText>()->whyLost = std::move(why);
  game.LoseGameOrLoadCheckpoint();
}

// ---- Objectives

void ObjectivesProperty::Describe(Engine::Fields<ObjectivesProperty>& f) {
  f.Base<Property>()
      .Bind("reachTarget", &ObjectivesProperty::_reachTarget)
      .Bind("collectTargets", &ObjectivesProperty::_collectTargets)
      .Bind("defeatTargets", &ObjectivesProperty::_defeatTargets);
}
void InstanceObjectives::Describe(Engine::Fields<InstanceObjectives>& f) {
  f.Bind("reachTarget", &InstanceObjectives::_reachTarget)
      .Bind("collectTargets", &InstanceObjectives::_collectTargets)
      .Bind("defeatTargets", &InstanceObjectives::_defeatTargets);
}

void ObjectivesProperty::AddObjectives() {
  _collectTargets = AddParameter<EntityListParameterType>("collectTargets", "Collect all");
  _defeatTargets = AddParameter<EntityListParameterType>("defeatTargets", "Defeat all");
  _reachTarget = AddParameter<EntityParameterType>("reachTarget", "Then get to", PerInstance);
}

void InstanceObjectives::StartProperty(Game&) {
  const auto& target = _reachTarget.Value();
  _reachTargetIsValid = target && target->HasProperty<CollisionsProperty>();
}

bool InstanceObjectives::IsEmpty() const {
  return !_reachTargetIsValid && !NamesAny(*_collectTargets) && !NamesAny(*_defeatTargets);
}

bool InstanceObjectives::IsTargetReached(const Game& game) const {
  if (!_reachTargetIsValid) return true;
  if (!_reachTarget.Value()) return false;
  // What waits for its own kind waits for itself: of two doors only the touched one opens.
  if (_reachTarget.Value() == &GetInstance().GetEntity())
    return GetInstance().GetProperty<InstanceCollisions>()->CollidesWithPlayer();
  return std::ranges::any_of(game.GetStage()->GetInstances(*_reachTarget.Value()), [](const auto& each) {
    const auto* collisions = each ? each->template GetProperty<InstanceCollisions>() : nullptr;
    return collisions && collisions->CollidesWithPlayer();
  });
}

int InstanceObjectives::CountEnemies(const Game& game) const {
  return game.GetInstanceCount(_defeatTargets->items);
}
int InstanceObjectives::CountCollectables(const Game& game) const {
  return game.GetInstanceCount(_collectTargets->items);
}

std::string InstanceObjectives::DescribeMissing(const Game& game) const {
  const std::string found = ListMissing(game, "First find: ", *_collectTargets);
  const std::string defeated = ListMissing(game, "First defeat: ", *_defeatTargets);
  return found + (found.empty() || defeated.empty() ? "" : "\n") + defeated;
}

// ---- The goal

void PropertyGoal::Describe(Engine::Fields<PropertyGoal>& f) {
  f.Base<ObjectivesProperty>()
      .Bind("enemiesObjective", &PropertyGoal::enemiesObjective)
      .Bind("collectableObjective", &PropertyGoal::collectableObjective);
}
void InstancePropertyGoal::Describe(Engine::Fields<InstancePropertyGoal>& f) {
  f.Base<InstanceObjectives>()
      .Bind("enemiesObjective", &InstancePropertyGoal::_enemiesObjective)
      .Bind("collectableObjective", &InstancePropertyGoal::_collectableObjective);
}

PropertyGoal::PropertyGoal() {
  guid = "a217de2b-e402-430e-8070-6bd1a8302177";
  handlerName = "How to Win";
  description = "What the player must do to win.";
  RequireProperties<PropertyTagGame>();
  AddObjectives();
}

void InstancePropertyGoal::StartProperty(Game& game) {
  InstanceObjectives::StartProperty(game);
  if (!IsEmpty()) return;
  Engine::Log::Warning("InstancePropertyGoal has no goal set, so the game cannot be won/lost", this);
  GetInstance().DestroyProperty(*this);
}

void InstancePropertyGoal::UpdateProperty(Game& game) {
  if (game.IsOver() || !IsTargetReached(game)) return;
  const int enemies = CountEnemies(game), collectables = CountCollectables(game);
  if (enemies + collectables == 0)
    game.WinGame();
  else if (HasTarget())
    game.ShowMessage(GetObjectiveString(enemies, collectables));
}

std::string InstancePropertyGoal::GetObjectiveString(int enemiesRemaining, int collectablesRemaining) const {
  std::string text;
  if (enemiesRemaining > 0) text = Engine::Format(_enemiesObjective, enemiesRemaining);
  if (enemiesRemaining > 0 && collectablesRemaining > 0) text += "\n";
  if (collectablesRemaining > 0) text += Engine::Format(_collectableObjective, collectablesRemaining);
  return text;
}

// ---- The clock

void PropertyGameTimer::Describe(Engine::Fields<PropertyGameTimer>& f) {
  f.Base<Property>()
      .Bind("interval", &PropertyGameTimer::_interval)
      .Bind("isCountDownTimer", &PropertyGameTimer::_isCountDownTimer)
      .Bind("winOnTimerFinished", &PropertyGameTimer::_winOnTimerFinished);
}
void InstancePropertyGameTimer::Describe(Engine::Fields<InstancePropertyGameTimer>& f) {
  f.Bind("interval", &InstancePropertyGameTimer::_interval)
      .Bind("isCountDownTimer", &InstancePropertyGameTimer::_isCountDownTimer)
      .Bind("winOnTimerFinished", &InstancePropertyGameTimer::_winOnTimerFinished);
}

PropertyGameTimer::PropertyGameTimer() {
  guid = "43ad7170-6100-4f8f-8882-72a1479eb564";
  handlerName = "Clock";
  description = "Counts the seconds. To see them, add a clock to the screen.";
  RequireProperties<PropertyTagGame>();
  _isCountDownTimer =
      AddParameter<BoolParameterType>("isCountDownTimer", "Counts", Switch(true, "Down", "Up"));
  _interval = AddParameter<NumberParameterType>("interval", "Seconds", NumberBetween(0, 600, 60));
  _winOnTimerFinished = AddParameter<BoolParameterType>("winOnTimerFinished", "When time is up",
                                                        Switch(false, "You win", "You lose"));
}

void InstancePropertyGameTimer::UpdateProperty(Game& game) {
  if (game.IsOver() || !IsCountDownTimer() || _interval.Value() > game.elapsedTime) return;
  if (_winOnTimerFinished)
    game.WinGame();
  else
    LoseRun(game, "The time is up.");
}

// ---- The last words

void PropertyGameEndText::Describe(Engine::Fields<PropertyGameEndText>& f) {
  f.Base<Property>().Bind("text", &PropertyGameEndText::_text);
}
void InstancePropertyGameEndText::Describe(Engine::Fields<InstancePropertyGameEndText>& f) {
  f.Bind("text", &InstancePropertyGameEndText::_text);
}

PropertyGameEndText::PropertyGameEndText() {
  guid = "0b5dd236-6512-4ea4-bc44-99cff8af4d91";
  handlerName = "Last Words";
  description = "What the game says when it is over.";
  RequireProperties<PropertyTagGame>();
  _text = AddParameter<StringParameterType>("text", "Text", PerInstance);
}

void InstancePropertyGameEndText::StartProperty(Game&) { EndText() = _text.Value(); }
void InstancePropertyGameEndText::StopProperty() { EndText().clear(); }
void InstancePropertyGameEndText::OnParameterUpdated() { EndText() = _text.Value(); }

// ---- Checkpoints

void PropertyCheckpoint::Describe(Engine::Fields<PropertyCheckpoint>& f) {
  f.Base<Property>()
      .Bind("trigger", &PropertyCheckpoint::_trigger)
      .Bind("isStored", &PropertyCheckpoint::_isStored)
      .Bind("disableOnStore", &PropertyCheckpoint::_disableOnStore);
}
void InstancePropertyCheckpoint::Describe(Engine::Fields<InstancePropertyCheckpoint>& f) {
  f.Bind("trigger", &InstancePropertyCheckpoint::_trigger)
      .Bind("isStored", &InstancePropertyCheckpoint::_isStored)
      .Bind("disableOnStore", &InstancePropertyCheckpoint::_disableOnStore)
      .Require<CollisionsProperty>(&InstancePropertyCheckpoint::_collisions);
}

PropertyCheckpoint::PropertyCheckpoint() {
  guid = "db0999be-1ca1-4e32-89b6-8e1628628a5b";
  handlerName = "Checkpoint";
  description = "Once it was touched, nobody has to start all over again.";
  _trigger = AddParameter<EntityParameterType>("trigger", "Who must touch it", PerInstance);
  _disableOnStore = AddParameter<BoolParameterType>("disableOnStore", "When touched",
                                                    Switch(false, "It vanishes", "It stays"));
  _isStored = AddParameter<BoolParameterType>("isStored", "Used", Memory(false));
}

void InstancePropertyCheckpoint::UpdateProperty(Game& game) {
  // Whoever is dying would die again after each load.
  const auto* health = game.Player() ? game.Player()->GetProperty<IHealth>() : nullptr;
  if ((health && health->Health() <= 0) || !IsReached()) return;
  // What is stored must know which ones were used. All that are reached now go into
  // one store, since each copies the whole game.
  const Stage::InstanceList instances = game.GetStage()->Instances();
  for (const auto& instance : instances) {
    auto* checkpoint = instance && instance->IsInstanceEnabled()
                           ? instance->GetProperty<InstancePropertyCheckpoint>()
                           : nullptr;
    if (checkpoint && checkpoint->IsReached()) checkpoint->Use();
  }
  Engine::App::Current().assets.Get<ScriptableCheckpoint>("Rule")->Store(game);
}

bool InstancePropertyCheckpoint::IsReached() const {
  return !_isStored.Value() && _trigger.Value() && _collisions->GetCollided(*_trigger.Value());
}

void InstancePropertyCheckpoint::Use() {
  if (_disableOnStore.Value()) GetInstance().SetInstanceEnabled(false);
  _isStored.SetValue(true);
}

void RegisterGoalProperties(Engine::AssetStore& assets) {
  assets.Declare<PropertyGoal>("Goal");
  assets.Declare<PropertyGameTimer>("GameTimer");
  assets.Declare<PropertyGameEndText>("GameEndText");
  assets.Declare<PropertyCheckpoint>("Checkpoint");
}

}  // namespace Kelbo
