/*
 * Gives the rule language its words about instances: where they are, how they are turned, their
 * state, age, parent and properties, and how to pick from a list of them. Each word ties an id and
 * its names to a callback that runs when a rule is evaluated, with the longer work done by the
 * helper functions that come first. Where the callback's parameters do not settle the types, a
 * type function judges the input and answers Error if it does not fit. The words leave their
 * arguments as they are, except the one built on Exclude, which changes the list it is given.
 */
#include <algorithm>
#include <limits>

#include "Behaviours/NavigationProperties.h"
#include "Behaviours/OwnParts.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Rendering/SpriteRenderer.h"
#include "Engine/Rendering/WorldText.h"
#include "RuleSystem/RuleLists.h"
#include "Runtime/Game.h"
#include "Runtime/InstanceTransform.h"
#include "Runtime/RandomNumberGenerator.h"
#include "Runtime/Stage.h"
#include "Runtime/TagProperties.h"
#include "Vocabulary/Held.h"
#include "Vocabulary/Vocabulary.h"

namespace Kelbo {
namespace {

using Engine::Vector3;
using Found = Engine::Ref<Instance>;

// Trails and particles are no part of the thing itself, nor is a text, unless there is nothing else to see.
std::vector<const Engine::Visual*> BodyOf(const Instance& instance) {
  // Both lists hold plain pointers that own nothing, so a caller should use them at once and not
  // keep them beyond the life of the instance's parts.
  std::vector<const Engine::Visual*> body, texts;
  for (const auto* visual : FindOwn<Engine::Visual>(instance)) {
    // Hidden parts are left out, so that switching one off also takes it out of the bounds that
    // Center builds.
    if (!visual->Object().IsActiveInHierarchy()) continue;
    // A visual that is neither mesh, sprite nor text lands in no list and is ignored.
    if (dynamic_cast<const Engine::MeshRenderer*>(visual) ||
        dynamic_cast<const Engine::SpriteRenderer*>(visual))
      body.push_back(visual);
    else if (dynamic_cast<const Engine::WorldText*>(visual))
      texts.push_back(visual);
  }
  // Texts count only when no mesh or sprite was found. Both lists can be empty, so callers must be
  // ready for an empty result.
  return body.empty() ? texts : body;
}

// Takes the middle of one box around all visible parts, not the average of their own centres. With
// parts that span 0 to 2 and 4 to 10 along x, the box spans 0 to 10 and the centre is 5, while the
// average of 1 and 7 would be 4.
Vector3 Center(const Instance& instance) {
  const auto body = BodyOf(instance);
  // With nothing to see there is no front element to start the box from, so the plain position
  // stands in.
  if (body.empty()) return instance.GetTransform().Position();
  Engine::Bounds bounds = body.front()->WorldBounds();
  for (const auto* visual : body) bounds.Encapsulate(visual->WorldBounds());
  return bounds.center;
}

// Elements of the screen turn in its plane, all others about their height.
Number Turn(const Instance& instance) {
  // Angles of (0, 90, 30) give 30 for an instance whose entity has the UI tag and 90 for any
  // other.
  const Vector3 angles = instance.GetInstanceTransform().Rotation().ToEuler();
  return instance.GetEntity().HasProperty<PropertyTagUI>() ? angles.z : angles.y;
}

// Counts from 0 among the stage's instances of the same entity, so the third one gives 2. The
// search compares addresses, which finds this very instance and not one that merely looks alike.
// One that the stage does not list gives -1.
Number Order(const Game& game, Instance& instance) {
  const auto& all = game.GetStage()->GetInstances(instance.GetEntity());
  const auto found = std::ranges::find(all, &instance);
  return found == all.end() ? -1 : int(found - all.begin());
}

// ---- Lists

float SquaredDistance(const Found& instance, Vector3 point) {
  return (instance->GetTransform().Position() - point).SquaredLength();
}

// Compares squared distances, which keep the same order without a square root: 3 and 4 compare as
// 9 and 16. The test is strict, so of two equally near instances the earlier in the list wins. An
// empty list gives an empty reference.
Found Nearest(const InstanceList& list, Vector3 point) {
  Found best;
  float least = std::numeric_limits<float>::max();
  for (const Found& each : list.items)
    if (const float distance = SquaredDistance(each, point); distance < least) {
      best = each;
      least = distance;
    }
  return best;
}

// The mirror of Nearest: here too the earlier of two equals stays, and an empty list gives an
// empty reference.
Found Furthest(const InstanceList& list, Vector3 point) {
  Found best;
  float most = 0;
  for (const Found& each : list.items)
    if (const float distance = SquaredDistance(each, point); distance > most) {
      best = each;
      most = distance;
    }
  return best;
}

// Valid positions run from 0 to one less than the size, so a list of 3 takes 0, 1 and 2. Anything
// else throws and does not return an empty reference.
Found At(const InstanceList& list, int index) {
  // The negative test must come first, since a negative index turns into a huge number once cast
  // to size_t.
  if (index < 0 || size_t(index) >= list.items.size())
    throw Engine::IndexError("There is no instance " + std::to_string(index) + " in the list.");
  return list.items[size_t(index)];
}

// Builds a new list in the same order and leaves the given one alone. Empty references are dropped
// whichever state is asked for.
std::shared_ptr<InstanceList> FilterByEnabled(const InstanceList& list, bool isEnabled) {
  auto filtered = std::make_shared<InstanceList>();
  for (const Found& each : list.items)
    if (each && each->IsInstanceEnabled() == isEnabled) filtered->items.push_back(each);
  // The new list passes through Held before it is handed out, as the copies made for other list
  // words do.
  return Held(filtered);
}

// Works on the list itself and returns that same list, so everyone who shares it sees the change.
// Only the first match is erased, and an instance that is not in the list changes nothing.
std::shared_ptr<InstanceList> Exclude(const std::shared_ptr<InstanceList>& list, const Found& instance) {
  auto& items = Needed(list)->items;
  if (const auto found = std::ranges::find(items, instance); found != items.end()) items.erase(found);
  return list;
}

// ---- Any property

RuleType TypeOfComponent(std::span<const RuleType> input) {
  // The first input must be an instance and the second names the property. Any other count or kind
  // of input is an error.
  if (input.size() != 2 || !RuleType::AreEquivalent(input[0], RuleType::Make<Instance>()))
    return RuleType::Error;
  // A property not known until the rule runs can only be promised as the general InstanceProperty.
  if (input[1] == RuleType::Any) return RuleType::Make<InstanceProperty>();
  // The component of a known kind has the type of that kind.
  if (input[1].GetKind() == RuleType::Kind::Property) return input[1];
  // The general Property type is treated like Any; whatever is left is no property at all.
  return input[1] == RuleType::Make<Property>() ? RuleType::Make<InstanceProperty>() : RuleType::Error;
}

// ---- Age

// Older games ask a property of the instance that remembers it.
using Metadata = InstancePropertyInstanceMetadata;

// Accepts exactly one input, either the instance or its metadata property. TimeStarted relies on
// this, as it tells just these two apart.
RuleType TypeOfAge(std::span<const RuleType> input) {
  const bool fits = input.size() == 1 && (RuleType::AreEquivalent(input[0], RuleType::Make<Instance>()) ||
                                          RuleType::AreEquivalent(input[0], RuleType::Make<Metadata>()));
  return fits ? RuleType::Number : RuleType::Error;
}

// Anything that is not an Instance is read as Metadata, so a further type allowed in TypeOfAge
// needs a branch of its own here.
float TimeStarted(const RuleValue& of) {
  if (of.GetValueType() == Engine::Class::Of<Instance>()) return of.GetValue<Found>()->TimeStarted();
  return of.GetValue<Engine::Ref<Metadata>>()->TimeStarted();
}

// Position and rotation are read through GetInstanceTransform, while scale, directions and the
// conversions between spaces use the engine's GetTransform. Keep to the same source when adding a
// word, so that related words agree with each other.
void RegisterPlaces(Vocabulary& words) {
  words.Function({"4b00e4d9-3598-4d60-b13c-05e197d07b58", "GetPositionFunction", "position"},
                 [](const Instance& i) { return i.GetInstanceTransform().Position(); });
  words.Function({"93ef0153-e86a-44f2-8354-9d2a792936cc", "GetLocalPositionFunction", "own position"},
                 [](const Instance& i) { return i.GetInstanceTransform().LocalPosition(); });
  words.Function({"a6fc208c-535c-4cdb-96ef-6f385c4fe5af", "GetRotationFunction", "rotation"},
                 [](const Instance& i) { return Turn(i); });
  words.Function({"0e95f1a3-e66e-45b9-9083-1a876daa0f29", "GetRotationVectorFunction", "all rotations"},
                 [](const Instance& i) { return i.GetInstanceTransform().Rotation().ToEuler(); });
  words.Function({"c16914b5-bd7b-40f7-8046-8729ab7c8a50", "GetLocalRotationFunction", "own rotation"},
                 [](const Instance& i) { return i.GetInstanceTransform().LocalRotation(); });
  // One number can stand for the scale only by taking a single axis: (2, 3, 4) gives 2 here, and
  // all three numbers through the vector word below.
  words.Function({"42996e64-d8ba-4da8-b749-08fdabf518e6", "GetScaleFunction", "scale"},
                 [](const Instance& i) { return Number(i.GetTransform().LocalScale().x); });
  words.Function({"d049b3a9-a0d5-4c5e-87d7-23581f878907", "GetScaleVectorFunction", "all scales"},
                 [](const Instance& i) { return i.GetTransform().LocalScale(); });
  words.Function({"232278a3-6d6c-453a-bc4e-81bdd39dbaa1", "GetForwardFunction", "forward"},
                 [](const Instance& i) { return i.GetTransform().Forward(); });
  words.Function({"bd15dda8-04bb-4ffd-939f-54df67bc7454", "GetRightFunction", "right"},
                 [](const Instance& i) { return i.GetTransform().Right(); });
  words.Function({"631d40b8-8564-4ccc-bf78-0445a4e26682", "GetUpFunction", "up"},
                 [](const Instance& i) { return i.GetTransform().Up(); });
  words.Function({"a83a3b1f-faf9-447f-bd86-0741607e61ac", "GetCenterFunction", "centre"},
                 [](const Instance& i) { return Center(i); });
  words.Function({"52fca7b5-15a8-4f6a-a906-66d80bed388c", "GetLocalToWorldPositionFunctionDefinition",
                  "to world position"},
                 [](const Instance& i, Vector3 point) { return i.GetTransform().TransformPoint(point); });
  words.Function(
      {"83f2d09b-9b00-4f90-8574-ef83757751bf", "GetWorldToLocalPositionFunctionDefinition",
       "to own position"},
      [](const Instance& i, Vector3 point) { return i.GetTransform().InverseTransformPoint(point); });
}

void RegisterFacts(Vocabulary& words) {
  // Takes the reference and not an Instance&, because a C++ reference has no way to say that there
  // is no instance.
  words.Function({"d21cc811-11ff-4348-997b-3ce745ee93f1", "InstanceIsValidFunction", "is valid"},
                 [](Found i) { return i.Get() != nullptr; });
  words.Function({"8589cc1c-88fc-4240-ace1-60d6da7071d0", "GetEnabledFunction", "is enabled"},
                 [](const Instance& i) { return i.IsInstanceEnabled(); });
  // Makes one test for each set of states. The inner lambda must copy the states, because the
  // parameter is gone once the outer one returns.
  const auto isIn = [](std::vector<ExecutionState> states) {
    return [states](const Instance& i) { return std::ranges::find(states, i.state) != states.end(); };
  };
  words.Function({"d14b9663-a842-4cf6-bb6b-e2613ac7f603", "IsInStateFunction.Started", "has started"},
                 isIn({ExecutionState::Started}));
  words.Function({"2a6e93a3-c8f7-4abc-b47a-861425f52f25", "IsInStateFunction.Enabled", "was enabled"},
                 isIn({ExecutionState::Enabled}));
  words
      .Function({"03bb0aa2-35c8-4206-bb9c-042e3a8d75ef", "IsInStateFunction.Destroyed", "was destroyed"},
                isIn({ExecutionState::Destroyed}))
      .AsksForEnd();
  words.Function({"0d621444-1125-46fb-8b94-99303e0dcf5a", "IsInStatesFunction", "has started or was enabled"},
                 isIn({ExecutionState::Started, ExecutionState::Enabled}));
  words.Function({"074f5701-70e6-4e98-9658-afc67d862e0c", "GetParentFunction", "parent"},
                 [](const Instance& i) { return Found(i.GetParent()); });
  words.Function({"7b4c1b79-c884-459f-bd17-06dcd65d9cf7", "GetEntityFunciton", "entity"},
                 [](const Instance& i) { return Engine::Ref<Entity>(&i.GetEntity()); });
  words.Function({"c8d7ef5d-43b4-4799-be5c-7e67ea11ce11", "GetInstanceGuidFunctionDefinition", "ID"},
                 [](const Instance& i) { return i.Guid(); });
  words.Function({"062d7715-e196-4ecd-a31d-0f74a211b4cc", "HasAnyTagFunction", "has tags"},
                 [](const Instance& i, const Tags& tags) { return InstancePropertyTags::Matches(tags, i); });
  // Takes the raw value because its argument may be of two types, which TimeStarted then tells
  // apart. In a game that has run 12.5 seconds, something that started at 10 is 2.5 old.
  words
      .Function({"d9c69bb2-8af2-49aa-9827-875fa275bef2", "GetTimeSinceSpawnFunction", "time since start"},
                [](EvaluationContext& context, const RuleValue& of) {
                  return Number(context.GetGame().elapsedTime - TimeStarted(of));
                })
      .Types({{RuleType::Make<Instance>()}, RuleType::Number})
      .Types(TypeOfAge);
  words.Function({"ffe46ce0-ac84-4466-93cc-23b094dcd2d8", "GetEntityOrderFunction", "order of"},
                 [](const Game& game, Instance& i) { return Order(game, i); });
  words.Function(
      {"07a5bc35-a0ab-4796-bd9f-0794322d66db", "CanReachDestinationFunctionDefinition", "can reach"},
      [](const InstancePropertyNavigation& walker, Vector3 target) {
        return walker.CanReachDestination(target);
      });
  // The result's type depends on which property is named, so TypeOfComponent works it out from the
  // input.
  words
      .Function({"62065860-12ac-4907-b298-7c06c7466c04", "GetAnyPropertyFunctionDefinition", "get"},
                [](const Instance& i, const Property& property) {
                  return Engine::Ref<InstanceProperty>(property.GetInstanceProperty(i));
                })
      .Types(TypeOfComponent);
  // Accepts the same inputs as the word for getting a property, so it reuses that check and only
  // swaps the result for Bool. The question goes to the entity, not to the instance.
  words
      .Function(
          {"730b333b-2ddb-49d3-944e-19a29cafe8ad", "HasAnyPropertyFunctionDefinition", "has"},
          [](const Instance& i, const Property& property) { return i.GetEntity().HasProperty(property); })
      .Types([](std::span<const RuleType> input) {
        return TypeOfComponent(input) == RuleType::Error ? RuleType::Error : RuleType::Bool;
      });
}

void RegisterInstanceLists(Vocabulary& words) {
  words
      .Function({"0fd0fb30-b86a-4b21-ab15-9fd36b75f293", "GetNearestInstanceFunction", "nearest to"},
                [](const InstanceList& list, Vector3 point) { return Nearest(list, point); })
      .OfEntity();
  words
      .Function({"882cc22a-2466-48cf-9dcc-e95ac1bd3453", "GetFurthestInstanceFunction", "furthest from"},
                [](const InstanceList& list, Vector3 point) { return Furthest(list, point); })
      .OfEntity();
  // The generator is fetched once, at registration, and shared by later calls. An empty list is
  // caught before the draw and gives an empty reference, where At would throw.
  words
      .Function({"1b0ae5bf-f0e7-421d-9000-9cab1a3fae01", "GetRandomInstanceFunction", "any of them"},
                [random = words.assets.Get<RandomNumberGenerator>()](const InstanceList& list) {
                  return list.items.empty() ? Found() : At(list, random->GetRange(0, int(list.items.size())));
                })
      .OfEntity();
  words
      .Function({"a282f29a-7347-419f-9da8-ac0c9eec9ead", "GetInstanceFromListFunction", "instance"},
                [](const InstanceList& list, Number index) { return At(list, index.ToInt()); })
      .OfEntity();
  words.Function({"523db272-fc5a-4ff6-97e6-9e6af6684850", "GetInstanceListSizeFunction", "count"},
                 [](const InstanceList& list) { return Number(int(list.items.size())); });
  words
      .Function({"6656b7d6-f7c7-4b65-81b0-1c5c94a2617a", "FilterListByEnabledFunction", "where enabled is"},
                [](const InstanceList& list, bool isEnabled) { return FilterByEnabled(list, isEnabled); })
      .OfEntity();
  // Marked with AlsoActs because it returns a value and changes the given list as well. A rule
  // that still needs the full list must clone it first.
  words
      .Function({"cd7b03e4-745e-4377-9af8-a2debb035f1c", "ExcludeInstanceFunction", "without"},
                [](std::shared_ptr<InstanceList> list, Found instance) { return Exclude(list, instance); })
      .AlsoActs()
      .OfEntity();
}

}  // namespace

void RegisterInstanceTokens(Vocabulary& words) {
  words.Category("Instances");
  RegisterPlaces(words);
  RegisterFacts(words);
  RegisterInstanceLists(words);
}

}  // namespace Kelbo
