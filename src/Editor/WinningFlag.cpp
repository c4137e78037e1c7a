#include "Editor/WinningFlag.h"

#include <algorithm>
#include <array>

#include "Behaviours/EntitySettings.h"
#include "Behaviours/InstanceSkin.h"
#include "Editor/EditorEvents.h"
#include "Editor/GameEditor.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "RuleSystem/Rule.h"
#include "RuleSystem/RuleLists.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/TagProperties.h"

namespace Kelbo {
namespace {

using EntitySettings::FindKind;
using EntitySettings::FindType;

std::shared_ptr<Entity> Flag() { return Engine::App::Current().assets.Get<Entity>("Flag"); }
bool IsFlag(const Entity& entity) { return entity.Prototype() == Flag(); }

// A setting of the whole game, by its kind's name and its own; null without such an ability.
IParameter* FindSetting(const GameEditor& editor, const std::string& name) {
  const auto game = editor.library->entities.GetFirstWithProperty<PropertyTagGame>();
  const PropertyState* ability =
      game ? game->GetPropertyState(*FindKind(name.substr(0, name.find('.')))) : nullptr;
  return ability ? ability->GetParameter(*FindType(name)) : nullptr;
}
// What one has to get to.
IParameter* FindGoal(const GameEditor& editor) { return FindSetting(editor, "Goal.reachTarget"); }

// Whether one has to collect or defeat all of such things.
bool IsWanted(const GameEditor& editor, const std::function<bool(const Entity&)>& isSuch) {
  return std::ranges::any_of(std::array{"Goal.collectTargets", "Goal.defeatTargets"}, [&](const char* name) {
    const IParameter* setting = FindSetting(editor, name);
    return setting && std::ranges::any_of(setting->Get<std::shared_ptr<EntityList>>()->items,
                                          [&](const auto& each) { return each && isSuch(*each); });
  });
}
// Where none of them stands any more, the game would be won at once.
bool IsAnyLeft(const GameEditor& editor) {
  return IsWanted(editor, [&](const Entity& each) { return editor.CountPlaced(each) > 0; });
}

bool WinsWhenTimeIsUp(const GameEditor& editor) {
  const IParameter* wins = FindSetting(editor, "GameTimer.winOnTimerFinished");
  return wins && wins->Get<bool>() && FindSetting(editor, "GameTimer.isCountDownTimer")->Get<bool>() &&
         float(FindSetting(editor, "GameTimer.interval")->Get<Number>()) > 0;
}

bool WinsByRule(const GameEditor& editor, const Entity& entity) {
  const auto win = Engine::App::Current().assets.Get<TokenDefinition>("EndGameAction.Win");
  const bool isThere = !entity.HasProperty<SkinProperty>() || editor.CountPlaced(entity) > 0;
  return isThere && std::ranges::any_of(entity.Properties(), [&](const auto& state) {
           const auto* rule = dynamic_cast<const Rule*>(state->GetProperty().get());
           return rule && std::ranges::any_of(rule->GetAllTokens(), [&](const auto& word) {
                    return &word->Definition() == win.get();
                  });
         });
}

// Where the maker finds how one wins without a flag; empty if one doesn't.
std::string FindOtherWay(const GameEditor& editor) {
  if (IsAnyLeft(editor)) return FindKind("Goal")->Title();
  if (WinsWhenTimeIsUp(editor)) return FindKind("GameTimer")->Title();
  for (const auto& [guid, entity] : editor.library->entities)
    if (WinsByRule(editor, *entity)) return entity->Title();
  return "";
}

// The flag that is the goal only while nothing stands of what is to be collected or defeated.
IParameter* FindStandIn(const GameEditor& editor) { return FindSetting(editor, "Goal.standIn"); }

// Whether the goal was such a flag.
bool PutStandInAside(const GameEditor& editor) {
  IParameter *goal = FindGoal(editor), *standIn = FindStandIn(editor);
  const auto chosen = goal ? goal->Get<Engine::Ref<Entity>>() : nullptr;
  if (!chosen || chosen != standIn->Get<Engine::Ref<Entity>>() || !IsAnyLeft(editor)) return false;
  for (IParameter* setting : {goal, standIn}) setting->SetValue(RuleValue(Engine::Ref<Entity>()));
  editor.events->onHint("One wins as before: see “" + FindKind("Goal")->Title() + "”.");
  return true;
}

}  // namespace

void WinningFlag::Offer(const GameEditor& editor, Entity& placed) {
  const auto game = editor.library->entities.GetFirstWithProperty<PropertyTagGame>();
  if (!game || PutStandInAside(editor) || !IsFlag(placed) || editor.CountPlaced(placed) != 1) return;
  const IParameter* goal = FindGoal(editor);
  auto chosen = goal ? goal->Get<Engine::Ref<Entity>>() : nullptr;
  // Older games may name a flag that went with its world.
  if (chosen && IsFlag(*chosen) && editor.CountPlaced(*chosen) == 0) chosen = nullptr;
  if (chosen == &placed) return;
  if (chosen) return editor.events->onHint("One still wins at “" + chosen->Title() + "”.");
  if (const std::string way = FindOtherWay(editor); !way.empty())
    return editor.events->onHint("One still wins without it: see “" + way + "”.");
  if (!goal) game->AddProperty(FindKind("Goal"));
  const Engine::Ref<Entity> flag = &placed;
  FindGoal(editor)->SetValue(RuleValue(flag));
  const bool standsIn = IsWanted(editor, [](const Entity&) { return true; });
  FindStandIn(editor)->SetValue(RuleValue(standsIn ? flag : nullptr));
  editor.events->onHint("To win, get to the flag.");
}

std::function<void()> WinningFlag::Replace(GameEditor& editor, const Entity& gone) {
  IParameter* goal = FindGoal(editor);
  const auto before = goal ? goal->Get<Engine::Ref<Entity>>() : nullptr;
  const auto isGone = [&](const Entity& each) { return &each == &gone; };
  const bool wasGoal =
      before ? before == &gone && IsFlag(gone) : goal && IsWanted(editor, isGone) && !IsAnyLeft(editor);
  if (!wasGoal || editor.CountPlaced(gone) > 0) return {};
  Engine::Ref<Entity> next;
  for (const auto& flag : editor.library->entities.GetByPrototype(*Flag()))
    if (!next && editor.CountPlaced(*flag) > 0) next = flag.get();
  goal->SetValue(RuleValue(next));
  const auto standIn = FindStandIn(editor)->Get<Engine::Ref<Entity>>();
  if (!before || before == standIn) FindStandIn(editor)->SetValue(RuleValue(next));
  if (!before && next) editor.events->onHint("To win, get to the flag.");
  return [editor = Engine::Ref(&editor), before, next, standIn] {
    IParameter* setting = editor ? FindGoal(*editor) : nullptr;
    const auto now = setting ? setting->Get<Engine::Ref<Entity>>() : nullptr;
    // The maker may have chosen another one since.
    if (!setting || (now && now != next)) return;
    setting->SetValue(RuleValue(before));
    FindStandIn(*editor)->SetValue(RuleValue(standIn));
  };
}

}  // namespace Kelbo
