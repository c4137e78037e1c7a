#include "Editor/WinningFlag.h"

#include "Behaviours/EntitySettings.h"
#include "Editor/EditorEvents.h"
#include "Editor/GameEditor.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/TagProperties.h"

namespace Kelbo {
namespace {

using EntitySettings::FindKind;
using EntitySettings::FindType;

bool IsFlag(const Entity& entity) {
  return entity.Prototype() == Engine::App::Current().assets.Get<Entity>("Flag");
}

int CountPlaced(const GameEditor& editor, const Entity& entity) {
  int count = 0;
  for (const auto& world : editor.roomManager->GetWorlds()) count += world->GetInstanceCount(entity);
  return count;
}

// What one has to get to in order to win; null while the game says nothing of winning.
IParameter* FindGoal(const GameEditor& editor) {
  const auto game = editor.library->entities.GetFirstWithProperty<PropertyTagGame>();
  const PropertyState* winning = game ? game->GetPropertyState(*FindKind("Goal")) : nullptr;
  return winning ? winning->GetParameter(*FindType("Goal.reachTarget")) : nullptr;
}

}  // namespace

void WinningFlag::Offer(const GameEditor& editor, Entity& flag) {
  const auto game = editor.library->entities.GetFirstWithProperty<PropertyTagGame>();
  if (!game || !IsFlag(flag) || CountPlaced(editor, flag) != 1) return;
  if (!FindGoal(editor)) game->AddProperty(FindKind("Goal"));
  IParameter& goal = *FindGoal(editor);
  auto chosen = goal.Get<Engine::Ref<Entity>>();
  // Older games may name a flag that went with its world.
  if (chosen && IsFlag(*chosen) && CountPlaced(editor, *chosen) == 0) chosen = nullptr;
  if (!chosen) goal.SetValue(RuleValue(Engine::Ref<Entity>(&flag)));
  if (chosen != &flag)
    editor.events->onHint(chosen ? "One still wins at “" + chosen->Title() + "”."
                                 : "To win, get to the flag.");
}

std::function<void()> WinningFlag::Replace(GameEditor& editor, const Entity& gone) {
  IParameter* goal = FindGoal(editor);
  const auto before = goal ? goal->Get<Engine::Ref<Entity>>() : nullptr;
  if (before != &gone || !IsFlag(gone) || CountPlaced(editor, gone) > 0) return {};
  Engine::Ref<Entity> next;
  for (const auto& flag : editor.library->entities.GetByPrototype(*gone.Prototype()))
    if (!next && CountPlaced(editor, *flag) > 0) next = flag.get();
  goal->SetValue(RuleValue(next));
  return [editor = Engine::Ref(&editor), before, next] {
    IParameter* setting = editor ? FindGoal(*editor) : nullptr;
    const auto now = setting ? setting->Get<Engine::Ref<Entity>>() : nullptr;
    // The maker may have chosen another one since.
    if (setting && (!now || now == next)) setting->SetValue(RuleValue(before));
  };
}

}  // namespace Kelbo
