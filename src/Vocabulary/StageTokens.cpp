#include <algorithm>
#include <cmath>

#include "Behaviours/WorldProperties.h"
#include "RuleSystem/InstanceRule.h"
#include "RuleSystem/TokenFactory.h"
#include "Runtime/BatchedLineRenderer.h"
#include "Runtime/Entity.h"
#include "Runtime/Game.h"
#include "Runtime/GameController.h"
#include "Runtime/InstanceTransform.h"
#include "Runtime/Stage.h"
#include "Runtime/TagProperties.h"
#include "Runtime/TagRegistry.h"
#include "Runtime/WorldRay.h"
#include "Vocabulary/Held.h"
#include "Vocabulary/ReferenceTokens.h"
#include "Vocabulary/Vocabulary.h"

// The instances on the stage: finding, making, moving and removing them.
namespace Kelbo {
namespace {

using Engine::Ref;
using Engine::Vector3;

void RegisterQuestions(Vocabulary& words) {
  words.Category("In this world");
  words
      .Function({"e928915e-0c8f-4939-a557-17b57dacb6ff", "GetFirstInstanceFunction", "first"},
                [](Game& game, Ref<Entity> entity) {
                  const Ref stage(game.GetStage());
                  return Ref<Instance>(entity ? stage->FindFirst(*entity) : nullptr);
                })
      .OfEntity(1);
  words
      .Function({"8b324fb7-a622-4ecf-9ace-3534e94ea430", "GetInstancesFunction", "all"},
                [](Game& game, Ref<Entity> entity) {
                  const Ref stage(game.GetStage());
                  return Held(std::make_shared<InstanceList>(entity ? stage->GetInstances(*entity)
                                                                    : Stage::InstanceList()));
                })
      .OfEntity(1);
  words.Function({"14e169be-4fd7-48f6-874c-05a531f31703", "GetInstanceCountFunction", "number of"},
                 [](Game& game, Ref<Entity> entity) {
                   const Ref stage(game.GetStage());
                   return Number(entity ? stage->GetInstanceCount(*entity) : 0);
                 });
  words.Function({"3217075a-df02-4e97-b74e-f326c8084d1c", "GetTaggedInstancesFunction", "all with tags"},
                 [registry = words.assets.Get<TagRegistry>()](Game&, const Tags& tags) {
                   return Held(std::make_shared<InstanceList>(registry->GetAllTaggedInstances(tags)));
                 });
  words.Function({"532351a1-a39d-4e7b-b065-facbd95f0665", "GetInstanceByGuidFunctionDefinition", "with ID"},
                 [](Game& game, const std::string& guid) {
                   return Ref<Instance>(Ref(game.GetStage())->GetInstanceByGuid(guid));
                 });
  words.Function({"14925af2-cf5e-406d-aa62-e30343bed0c3", "CheckInstanceAtPositionFunction", "stands at"},
                 [](Game& game, const Entity& entity, Vector3 position) {
                   return Ref(game.GetStage())->HasInstanceAtPosition(entity, position);
                 });
}

// Only of "this" alone: nothing is destroyed by mistake.
FunctionTokenDefinition::Offer AfterThis(Vocabulary& words) {
  const auto* current = words.assets.Get<TokenDefinition>("CurrentInstanceTokenDefinition").get();
  return [current](const FunctionTokenDefinition& entry, ITokenFactory& factory) -> std::vector<TokenPtr> {
    const Tokens& line = dynamic_cast<TokenFactory&>(factory).currentExpression;
    if (line.size() != 1 || &line[0]->Definition() != current) return {};
    return {entry.CreateToken()};
  };
}

// The world and its camera have settings, but no place.
std::vector<TokenPtr> OfThings(const FunctionTokenDefinition& entry, ITokenFactory& factory) {
  const auto entity = dynamic_cast<TokenFactory&>(factory).currentExpressionType.GetEntity();
  if (entity && (entity->HasProperty<PropertyWorld>() || entity->HasProperty<PropertyTagCamera>())) return {};
  return {entry.CreateToken()};
}

void RegisterLife(Vocabulary& words) {
  words.Category("Change objects");
  words
      .Function({"424f7f1e-81d6-4884-9782-45d01ed7fd01", "SpawnInstanceFunction", "create at"},
                [](Game& game, Vector3 position, const std::shared_ptr<Entity>& entity) {
                  if (Ref(game.GetStage()) && game.IsCrowded())
                    throw RuleLimitError("There are too many things in the world.");
                  return Ref<Instance>(&game.Spawn(Needed(entity), position));
                })
      .AlsoActs()
      .OfEntity(2);
  words
      .Function({"2cb2b895-8fff-4423-a6a1-4131e40e36f0", "DestroyInstanceAction", "destroy"},
                [](EvaluationContext& context, Instance& instance) {
                  Ref(context.GetGame().GetStage())->Destroy(instance);
                })
      .Offers(AfterThis(words));
  words.Function({"54461073-5b30-467a-a736-3aea609ec5f8", "SetEnabledAction", "set enabled"},
                 [](Instance& instance, bool enabled) { instance.SetInstanceEnabled(enabled); });
  words.Function(
      {"fa3a9c39-b13d-4bf1-8a75-00583bbbc8cd", "SetEnabledListAction", "set all enabled"},
      [](EvaluationContext& context, const InstanceList& list, bool enabled) {
        // Each is a word's work.
        context.CountSteps(list.items.size() * RuleLimits::callInstructions * RuleLimits::stepsAnInstruction);
        for (const auto& instance : list.items) instance->SetInstanceEnabled(enabled);
      });
  words.Function(
      {"194605a7-c6d4-4909-b836-fbd716a1cb7e", "SetRuleEnabledActionDefinition", "set rule enabled"},
      [](InstanceRule& rule, bool enabled) { rule.isEnabled = enabled; });
  words.Function({"3329a3d8-9514-4869-b1f5-5a4d7ac8e24f", "SetParentActionDefinition", "attach to"},
                 [](Instance& instance, Ref<Instance> parent) { instance.SetParent(parent.Get()); });
}

// Interface elements lie in the plane of the screen.
void Turn(Instance& instance, float degrees) {
  const bool isUI = instance.GetEntity().HasProperty<PropertyTagUI>();
  instance.SetRotation(isUI ? ManipulationAxis::Z : ManipulationAxis::Y, degrees);
}

void RegisterMoves(Vocabulary& words) {
  words.Category("Move objects");
  const auto add = [&](const Word& word, auto call) {
    words.Function(word, std::move(call)).Offers(OfThings);
  };
  add({"d9818c01-99ba-4a4d-8334-8037083825fc", "TeleportActionDefinition", "move to"},
      [](Instance& instance, Vector3 position) { instance.GetInstanceTransform().SetPosition(position); });
  add({"98b4e28e-5514-4dbc-b09e-883f2d6f4dec", "SetLocalPositionActionDefinition", "move inside to"},
      [](Instance& instance, Vector3 position) { instance.SetLocalPosition(position); });
  add({"fbe11efc-9d26-46b1-98fc-e79add92137d", "RotateActionDefinition", "turn to"},
      [](Instance& instance, Number degrees) { Turn(instance, degrees); });
  add({"861ddc3c-7ad0-4dd7-9be6-a6b9feddddb6", "RotateInstanceEulerDefinition", "turn to angles"},
      [](Instance& instance, Vector3 degrees) { instance.SetRotation(degrees); });
  add({"a455db61-0405-452c-9cb1-fe39a4507056", "SetLocalRotationActionDefinition", "turn inside to"},
      [](Instance& instance, Vector3 degrees) { instance.SetLocalRotation(degrees); });
  add({"e8d1aa0f-fb07-4d7c-8e4a-f91eb1bb07cb", "SetSizeActionDefinition", "set sizes"},
      [](Instance& instance, Vector3 size) {
        if (size != size) throw NotFiniteError("Scale is NaN");
        instance.SetSize(size);
      });
  add({"c7cc75f6-fb18-40b2-9dcd-0525cda5c614", "SetSizeUniformActionDefinition", "set size"},
      [](Instance& instance, Number size) {
        if (std::isnan(size.value)) throw NotFiniteError("Scale is NaN");
        instance.SetSize(size.value);
      });
  words.Function({"24a69aa3-f781-4c14-9b23-fe4feff1ab40", "DrawRayAction", "draw"},
                 [](EvaluationContext& context, const WorldRay& ray) {
                   Ref(context.GetGame().Controller())->batchedLineRenderer->AddLine(ray);
                 });
}

}  // namespace

void RegisterStageTokens(Vocabulary& words) {
  RegisterQuestions(words);
  RegisterLife(words);
  RegisterMoves(words);
}

}  // namespace Kelbo
