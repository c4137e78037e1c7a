#include "Behaviours/GoalProperties.h"

#include <algorithm>

#include "Behaviours/InstanceCollisions.h"
#include "Behaviours/ShowWhile.h"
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

std::string& EndText() { return StateOf<GameEndText>()->text; }

}  // namespace

void LoseRun(Game& game, std::string why) {
  StateOf<GameEndText>()->whyLost = std::move(why);
  game.LoseGameOrLoadCheckpoint();
}

// ---- Objectives

void InstanceObjectives::StartProperty(Game&) {
  const auto& target = reachTarget.Value();
  _reachTargetIsValid = target && target->HasProperty<CollisionsProperty>();
}

bool InstanceObjectives::IsEmpty() const {
  return !_reachTargetIsValid && !NamesAny(*collectTargets.Value()) && !NamesAny(*defeatTargets.Value());
}

bool InstanceObjectives::IsTargetReached(const Game& game) const {
  if (!_reachTargetIsValid) return true;
  if (!reachTarget.Value()) return false;
  // What waits for its own kind waits for itself: of two doors only the touched one opens.
  if (reachTarget.Value() == &GetInstance().GetEntity())
    return GetInstance().GetProperty<InstanceCollisions>()->CollidesWithPlayer();
  return std::ranges::any_of(game.GetStage()->GetInstances(*reachTarget.Value()), [](const auto& each) {
    const auto* collisions = each ? each->template GetProperty<InstanceCollisions>() : nullptr;
    return collisions && collisions->CollidesWithPlayer();
  });
}

bool ObjectivesSettings::NamesAllOf(const Entity& entity, const PropertyState& state) const {
  const auto names = [&](const SharedSetting<EntityList>& targets) {
    const auto list = targets.In(state).Get();
    return list && std::ranges::find(list->items, &entity, &Engine::Ref<Entity>::Get) != list->items.end();
  };
  return names(collectTargets) || names(defeatTargets);
}

int InstanceObjectives::CountEnemies(const Game& game) const {
  return game.GetInstanceCount(defeatTargets.Value()->items);
}
int InstanceObjectives::CountCollectables(const Game& game) const {
  return game.GetInstanceCount(collectTargets.Value()->items);
}

// ---- The goal

PropertyGoal::PropertyGoal()
    : PropertyFor("a217de2b-e402-430e-8070-6bd1a8302177", "How to Win", "What the player must do to win.") {
  RequireProperties<PropertyTagGame>();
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
  if (enemiesRemaining > 0) text = Engine::Format(enemiesObjective, enemiesRemaining);
  if (enemiesRemaining > 0 && collectablesRemaining > 0) text += "\n";
  if (collectablesRemaining > 0) text += Engine::Format(collectableObjective, collectablesRemaining);
  return text;
}

// ---- The clock

PropertyGameTimer::PropertyGameTimer()
    : PropertyFor("43ad7170-6100-4f8f-8882-72a1479eb564", "Clock",
                  "Counts the seconds. To see them, add a clock to the screen.") {
  RequireProperties<PropertyTagGame>();
  ShowWhile(*this, isCountDownTimer, {true}, interval, winOnTimerFinished);
}

void InstancePropertyGameTimer::UpdateProperty(Game& game) {
  if (game.IsOver() || !IsCountDownTimer() || interval.Value() > game.elapsedTime) return;
  if (winOnTimerFinished.Value())
    game.WinGame();
  else
    LoseRun(game, "The time is up.");
}

// ---- The last words

PropertyGameEndText::PropertyGameEndText()
    : PropertyFor("0b5dd236-6512-4ea4-bc44-99cff8af4d91", "Last Words",
                  "What the game says when it is over.") {
  RequireProperties<PropertyTagGame>();
}

void InstancePropertyGameEndText::StartProperty(Game&) { EndText() = text.Value(); }
void InstancePropertyGameEndText::StopProperty() { EndText().clear(); }
void InstancePropertyGameEndText::OnParameterUpdated() { EndText() = text.Value(); }

// ---- Checkpoints

void InstancePropertyCheckpoint::Describe(Engine::Fields<InstancePropertyCheckpoint>& f) {
  f.Require<CollisionsProperty>(&InstancePropertyCheckpoint::_collisions);
}

PropertyCheckpoint::PropertyCheckpoint()
    : PropertyFor("db0999be-1ca1-4e32-89b6-8e1628628a5b", "Checkpoint",
                  "Once it was touched, nobody has to start all over again.") {}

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
  return !isStored.Value() && trigger.Value() && _collisions->GetCollided(*trigger.Value());
}

void InstancePropertyCheckpoint::Use() {
  if (disableOnStore.Value()) GetInstance().SetInstanceEnabled(false);
  isStored.SetValue(true);
}

void RegisterGoalProperties(Engine::AssetStore& assets) {
  assets.Declare<PropertyGoal>("Goal");
  assets.Declare<PropertyGameTimer>("GameTimer");
  assets.Declare<PropertyGameEndText>("GameEndText");
  assets.Declare<PropertyCheckpoint>("Checkpoint");
}

}  // namespace Kelbo
