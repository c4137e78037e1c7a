#include "Editor/Companions.h"

#include <algorithm>

#include "Behaviours/EntitySettings.h"
#include "Behaviours/InstanceSkin.h"
#include "Editor/GameEditor.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "RuleSystem/RuleLists.h"
#include "Runtime/ParameterKinds.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/TagProperties.h"

namespace Kelbo {
namespace {

using EntitySettings::FindKind;
using EntitySettings::FindType;

// Who learns the ability is named in the element's setting.
constexpr struct {
  const char *ability, *element, *kind, *setting;
} Controls[] = {
    {"Control", "Joystick", "UIJoystickControl", "UIJoystickControl.controlTargetTypes"},
    {"Jump", "Jump button", "UIJumpButton", "UIJumpButton.targetEntities"},
    {"Wield", "Attack button", "UIAttackButton", "UIAttackButton.targetEntity"},
    {"ShootProjectile", "Attack button", "UIAttackButton", "UIAttackButton.targetEntity"},
};

constexpr struct {
  const char *weapon, *ability;
} Weapons[] = {{"WeaponMelee", "Wield"}, {"WeaponRanged", "ShootProjectile"}};

RuntimeLibrary& Library() { return *StateOf<RuntimeLibrary>(); }

bool Is(const Property& property, const char* kind) { return FindKind(kind).get() == &property; }

// What belongs to games, players or the screen makes things into something else.
void AddNeeded(const Entity& entity, const std::shared_ptr<Property>& property,
               const Companions::Properties& known, Companions::Properties& found) {
  if (std::ranges::find(found, property) != found.end()) return;
  for (const auto& other : known)
    if (!other->isPermanent && property->DependsOn(*other) && !entity.HasProperty(*other))
      AddNeeded(entity, other, known, found);
  found.push_back(property);
}

std::shared_ptr<Entity> FindOrMakeElement(GameEditor& editor, const char* prototype, const Property& kind) {
  const auto known = editor.library->entities.GetByProperty(kind);
  if (!known.empty()) return known.front();
  const auto made = editor.AddEntity(*Engine::App::Current().assets.Get<Entity>(prototype));
  editor.SpawnInstance(made, {});
  return made;
}

// A list takes one more; a single one stays who it is.
void Name(Entity& learner, IParameter& setting) {
  const Engine::Ref<Entity> self = &learner;
  if (setting.Type()->GetInternalType() != Engine::Class::Of<EntityList>()) {
    if (!setting.Get<Engine::Ref<Entity>>()) setting.SetValue(RuleValue(self));
    return;
  }
  auto named = setting.Get<std::shared_ptr<EntityList>>()->items;
  if (std::ranges::find(named, self) != named.end()) return;
  named.push_back(self);
  setting.SetValue(RuleValue(std::make_shared<EntityList>(std::move(named))));
}

// Of those that stand somewhere, if any do: whoever waited for another one would wait for nothing. By
// the numbers in their names: a game that was opened has its things in another order.
std::shared_ptr<Entity> FindNewest(const GameEditor& editor,
                                   const std::vector<std::shared_ptr<Entity>>& made) {
  return std::ranges::max(made, {}, [&](const auto& each) {
    const std::string title = each->Title();
    return std::tuple(editor.CountPlaced(*each) > 0, title.size(), title);
  });
}

}  // namespace

Companions::Properties Companions::WithNeeded(const Entity& entity,
                                              const std::shared_ptr<Property>& property) {
  Properties found;
  // What stands on the screen has no body that could learn more.
  if (entity.HasProperty<PropertyTagUI>()) return {property};
  AddNeeded(entity, property, Library().GetRuntimes<Property>(), found);
  return found;
}

bool Companions::CanLearn(const Entity& entity, const Properties& wanted) {
  const auto isLook = [](const std::shared_ptr<Property>& property) {
    return std::dynamic_pointer_cast<SkinProperty>(property) != nullptr;
  };
  Entity::States states = entity.Properties();
  for (const auto& property : wanted) {
    if (isLook(property) && entity.HasProperty<PropertyTagUI>()) return false;
    if (isLook(property))
      std::erase_if(states, [&](const auto& state) { return isLook(state->GetProperty()); });
    for (const auto& each : WithNeeded(entity, property)) {
      if (!each->AreDependenciesSatisfied(states)) return false;
      states.push_back(std::make_shared<PropertyState>(each));
    }
  }
  return true;
}

void Companions::BringThings(GameEditor& editor, const Property& property) {
  for (const auto& type : property.ParameterTypes()) {
    const auto* choice = dynamic_cast<const EntityParameterType*>(type.get());
    if (choice && choice->defaultValue && !choice->defaultValue->Prototype() && !choice->DefaultEntity())
      editor.BringEntity(*choice->defaultValue);
  }
}

void Companions::BringWhatOpens(GameEditor& editor, const Entity& entity) {
  const PropertyState* waits = entity.GetPropertyState(*FindKind("SetActiveAfter"));
  if (!waits) return;
  const auto awaited = waits->GetParameter(*FindType("SetActiveAfter.collectTargets"));
  auto things = awaited->Get<std::shared_ptr<EntityList>>()->items;
  std::erase(things, nullptr);
  for (auto& thing : things) {
    const Entity& prototype = thing->Prototype() ? *thing->Prototype() : *thing;
    const auto known = editor.library->entities.GetByPrototype(prototype);
    thing = known.empty() ? editor.BringEntity(prototype).get() : FindNewest(editor, known).get();
  }
  awaited->SetValue(RuleValue(std::make_shared<EntityList>(std::move(things))));
}

static void TeachHero(GameEditor& editor, const char* ability) {
  const auto hero = editor.library->entities.GetFirstWithProperty<PropertyTagPlayer>();
  if (hero && !hero->HasProperty(*FindKind(ability))) editor.Teach(hero, FindKind(ability)).Detach();
}

void Companions::BringControlsOfWeapons(GameEditor& editor) {
  for (const auto& each : Weapons)
    if (!editor.library->entities.GetByProperty(*FindKind(each.weapon)).empty())
      TeachHero(editor, each.ability);
}

void Companions::BringControls(GameEditor& editor, Entity& learner, const Property& property) {
  for (const auto& each : Weapons)
    if (Is(property, each.weapon)) TeachHero(editor, each.ability);
  for (const auto& each : Controls) {
    if (!Is(property, each.ability)) continue;
    const auto kind = FindKind(each.kind);
    const auto element = FindOrMakeElement(editor, each.element, *kind);
    Name(learner, *element->GetPropertyState(*kind)->GetParameter(*FindType(each.setting)));
  }
}

}  // namespace Kelbo
