#include "Editor/WinningFlag.h"

#include <algorithm>
#include <array>

#include "Behaviours/EntitySettings.h"
#include "Editor/EditorEvents.h"
#include "Editor/GameEditor.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "RuleSystem/RuleLists.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/TagProperties.h"

namespace Kelbo {
namespace {

using EntitySettings::FindKind;
using EntitySettings::FindType;

std::shared_ptr<Entity> Flag() { return Engine::App::Current().assets.Get<Entity>("Flag"); }
bool IsFlag(const Entity& entity) { return entity.Prototype() == Flag(); }

// A setting of how one wins; null while the game says nothing of winning.
IParameter* FindSetting(const GameEditor& editor, const char* name) {
  const auto game = editor.library->entities.GetFirstWithProperty<PropertyTagGame>();
  const PropertyState* winning = game ? game->GetPropertyState(*FindKind("Goal")) : nullptr;
  return winning ? winning->GetParameter(*FindType(name)) : nullptr;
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
bool HasOtherGoal(const GameEditor& editor) {
  return IsWanted(editor, [&](const Entity& each) { return editor.CountPlaced(each) > 0; });
}

}  // namespace

void WinningFlag::Offer(const GameEditor& editor, Entity& flag) {
  const auto game = editor.library->entities.GetFirstWithProperty<PropertyTagGame>();
  if (!game || !IsFlag(flag) || editor.CountPlaced(flag) != 1) return;
  if (!FindGoal(editor)) game->AddProperty(FindKind("Goal"));
  IParameter& goal = *FindGoal(editor);
  auto chosen = goal.Get<Engine::Ref<Entity>>();
  // Older games may name a flag that went with its world.
  if (chosen && IsFlag(*chosen) && editor.CountPlaced(*chosen) == 0) chosen = nullptr;
  if (chosen == &flag) return;
  if (chosen) return editor.events->onHint("One still wins at “" + chosen->Title() + "”.");
  if (HasOtherGoal(editor)) return editor.events->onHint("One still wins without it: see “How to Win”.");
  goal.SetValue(RuleValue(Engine::Ref<Entity>(&flag)));
  editor.events->onHint("To win, get to the flag.");
}

std::function<void()> WinningFlag::Replace(GameEditor& editor, const Entity& gone) {
  IParameter* goal = FindGoal(editor);
  const auto before = goal ? goal->Get<Engine::Ref<Entity>>() : nullptr;
  const auto isGone = [&](const Entity& each) { return &each == &gone; };
  const bool wasGoal =
      before ? before == &gone && IsFlag(gone) : goal && IsWanted(editor, isGone) && !HasOtherGoal(editor);
  if (!wasGoal || editor.CountPlaced(gone) > 0) return {};
  Engine::Ref<Entity> next;
  for (const auto& flag : editor.library->entities.GetByPrototype(*Flag()))
    if (!next && editor.CountPlaced(*flag) > 0) next = flag.get();
  goal->SetValue(RuleValue(next));
  if (!before && next) editor.events->onHint("To win, get to the flag.");
  return [editor = Engine::Ref(&editor), before, next] {
    IParameter* setting = editor ? FindGoal(*editor) : nullptr;
    const auto now = setting ? setting->Get<Engine::Ref<Entity>>() : nullptr;
    // The maker may have chosen another one since.
    if (setting && (!now || now == next)) setting->SetValue(RuleValue(before));
  };
}

}  // namespace Kelbo
