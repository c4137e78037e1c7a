#include "EditorUI/Rules/LineCheck.h"

#include <algorithm>

#include "Behaviours/WorldProperties.h"
#include "EditorUI/Rules/RuleEditing.h"
#include "RuleSystem/LiteralTokens.h"
#include "RuleSystem/ParsingErrorStrategies.h"
#include "RuleSystem/Rule.h"
#include "Runtime/Entity.h"
#include "Runtime/Game.h"
#include "Runtime/PropertyState.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/TagProperties.h"
#include "Vocabulary/ReferenceTokens.h"

namespace Kelbo {
namespace {

struct Kind {
  std::string_view entry;
  const char* name;
};
constexpr Kind Kinds[] = {{"NumberTokenDefinition", "a number"},
                          {"StringTokenDefinition", "a text"},
                          {"BooleanTokenDefinition", "true or false"},
                          {"IdentifierTokenDefinition", "a name"},
                          {"CurrentInstanceTokenDefinition", "a thing"},
                          {"EntityTokenDefinition", "an object"},
                          {"VectorTokenDefinition", "a place"},
                          {"RuleEventTokenDefinition", "an event"},
                          {"ColorTokenDefinition", "a color"},
                          {"TagsTokenDefinition", "a tag"},
                          {"EaseTokenDefinition", "an ease"},
                          {"AudioTokenDefinition", "a sound"},
                          {"VisualEffectTokenDefinition", "an effect"},
                          {"ScreenEffectTokenDefinition", "a screen effect"},
                          {"WorldTokenDefinition", "a world"},
                          {"MaterialDataTokenDefinition", "a material"}};
// More of them say nothing.
constexpr size_t MostKinds = 2;

const Entity* EntityOf(const Token& word) {
  const auto* object = dynamic_cast<const UserValueToken<Engine::Ref<Entity>>*>(&word);
  return object ? object->UserValue().Get() : nullptr;
}

bool IsDeleted(const Token& token, const RuntimeLibrary& library) {
  const TokenDefinition& entry = token.Definition();
  // One that can still be brought back is known, but no part of the game.
  if (dynamic_cast<const EntityTokenDefinition*>(&entry)) {
    const Entity* object = EntityOf(token);
    return !object || !library.entities.GetByGuid(object->guid);
  }
  if (dynamic_cast<const WorldTokenDefinition*>(&entry)) return token.ValueString().empty();
  return token.Name() == Token::Unavailable;
}

// Texts and buttons lie on the screen, where things never touch them and no touch finds a thing.
const char* WhyOutOfReach(const Tokens& line, size_t place) {
  const Entity* object = EntityOf(*line[place]);
  if (!object || !object->HasProperty<PropertyTagUI>()) return nullptr;
  constexpr std::string_view between[] = {"GetFirstInstanceFunction", "GameTokenDefinition",
                                          "EqualsTokenDefinition", "GetEntityFunciton"};
  constexpr std::string_view touches[] = {"HasCollidedWithFunction", "IsCollidingWithFunction",
                                          "HasStoppedCollidingWithFunction", "GetCollidedFunction"};
  constexpr std::string_view taps[] = {"InputGestureGetInstanceFunction"};
  const auto isOneOf = [&](const auto& names) {
    return std::ranges::find(names, line[place]->Definition().name) != std::end(names);
  };
  while (place-- > 0) {
    if (isOneOf(between)) continue;
    if (isOneOf(taps)) return "A tap never finds this. Use “button was tapped”.";
    return isOneOf(touches) ? "What lies on the screen is never touched by things." : nullptr;
  }
  return nullptr;
}

// Finds out whether the line lacks nothing but the ends of its brackets.
bool LacksOnlyBrackets(const RuleEditing& editing, Tokens line, Autocompleter::Goal goal) {
  const OpenLine open(*editing.parser, line);
  for (const OpenOperand& operand : open.Operands()) {
    if (!operand.around || operand.word) continue;
    const Token& bracket = *line.at(size_t(operand.firstToken - 1));
    const auto& entry = dynamic_cast<const OpenParenthesisDefinition&>(bracket.Definition());
    line.push_back(std::static_pointer_cast<Token>(entry.closeParenthesis->CreateToken()));
  }
  return editing.autocompleter.IsFinished(line, goal);
}

// ---- Abilities

bool IsThis(const IToken& word) {
  return dynamic_cast<const CurrentInstanceTokenDefinition*>(&word.Definition());
}

// Some abilities bring the same to a thing.
bool CanDo(const Entity& thing, const Property& ability) {
  const bool isRule = dynamic_cast<const Rule*>(&ability);
  return thing.HasProperty(ability) ||
         (!isRule && std::ranges::any_of(thing.Properties(), [&](const auto& own) {
           return own->GetProperty() && own->GetProperty()->GetInstanceType().IsA(ability.GetInstanceType());
         }));
}

// Whose ability the line asks for. Nobody, where that shows only in a test: each world has a sky and a
// camera of its own.
std::vector<std::shared_ptr<Entity>> FindAsked(const RuleEditing& editing,
                                               const RuleSystem::Expression& thing) {
  const EntityLibrary& entities = editing.library->entities;
  if (IsThis(*thing.token)) return entities.GetByProperty(*editing.rule);
  const RuleType type = thing.EvaluateType();
  std::shared_ptr<Entity> kind =
      type == RuleType::Make<Game>() ? entities.GetFirstWithProperty<PropertyTagGame>() : nullptr;
  if (const auto known = type.GetEntity()) kind = entities.GetByGuid(known->guid);
  if (!kind || kind->HasProperty<PropertyWorld>() || kind->HasProperty<PropertyTagCamera>()) return {};
  return {kind};
}

// Whether the rule itself may see to it that only those are asked who have the ability.
bool AsksFirst(const Rule& rule, bool isForSome) {
  constexpr std::string_view has = "HasAnyPropertyFunctionDefinition", equals = "EqualsTokenDefinition";
  constexpr std::string_view who[] = {"GetEntityFunciton", "HasAnyTagFunction",
                                      "GetInstanceGuidFunctionDefinition",
                                      "GetLocalParameterTokenDefinition"};
  const Tokens words = rule.GetAllTokens();
  for (size_t i = 0; i < words.size(); ++i) {
    const std::string& name = words[i]->Definition().name;
    if (name == has || (isForSome && std::ranges::find(who, name) != std::end(who))) return true;
    const bool isBesideThis =
        (i > 0 && IsThis(*words[i - 1])) || (i + 1 < words.size() && IsThis(*words[i + 1]));
    if (isForSome && name == equals && isBesideThis) return true;
  }
  return false;
}

// A line ends where a thing is asked for what it cannot do.
LineFault FindLack(const RuleEditing& editing, const Tokens& line) {
  ParsingErrorStrategyCheck strategy;
  editing.parser->Load(line, strategy);
  LineFault fault;
  editing.parser->ParseNextExpression()->Traverse([&](RuleSystem::Expression& part) {
    const auto* node = dynamic_cast<const RuleSystem::SimpleExpression*>(&part);
    if (!fault.text.empty() || !node || node->operands.empty()) return;
    const auto ability = part.EvaluateType().GetProperty();
    if (!ability) return;
    const auto asked = FindAsked(editing, *node->operands[0]);
    const auto lacks = [&](const auto& thing) { return !CanDo(*thing, *ability); };
    const auto who = std::ranges::find_if(asked, lacks);
    if (who == asked.end() || AsksFirst(*editing.rule, !std::ranges::all_of(asked, lacks))) return;
    // "this Health", or "this get Health".
    const TokenPtr& named = node->operands.size() > 1 ? node->operands[1]->token : node->token;
    const size_t place = size_t(std::ranges::find(line, named) - line.begin());
    fault = {(*who)->Title() + " has no “" + ability->Title() + "”.", place, place + 1};
  });
  return fault;
}

}  // namespace

bool LineCheck::DoesNothing(const Tokens& line) {
  return !line.empty() &&
         std::ranges::none_of(line, [](const auto& word) { return word->Definition().Acts(); });
}

LineFault LineCheck::Find(const Tokens& line, Autocompleter::Goal goal) const {
  const bool isCondition = goal == Autocompleter::Goal::Condition;
  if (line.empty())
    return {isCondition ? "When? Choose what has to be true." : "The rule rests until this line is written."};
  for (size_t i = 0; i < line.size(); ++i)
    if (IsDeleted(*line[i], *_editing.library))
      return {"The marked word was deleted. Choose another.", i, i + 1};
  for (size_t i = 0; i < line.size(); ++i)
    if (const char* reason = WhyOutOfReach(line, i)) return {reason, i, i + 1};
  if (_editing.autocompleter.IsFinished(line, goal)) return FindLack(_editing, line);
  if (_editing.autocompleter.CanBeFinished(line, goal)) return {WhatIsMissing(line, goal)};
  return WhatDoesNotFit(line, goal);
}

std::string LineCheck::WhatIsMissing(const Tokens& line, Autocompleter::Goal goal) const {
  if (LacksOnlyBrackets(_editing, line, goal)) return "The bracket is still open: add a “)”.";
  std::vector<const char*> names;
  for (const auto& value : _editing.autocompleter.FindFittingValues(line, goal)) {
    const auto kind = std::ranges::find(Kinds, value->Definition().name, &Kind::entry);
    if (kind != std::end(Kinds)) names.push_back(kind->name);
  }
  if (names.empty() || names.size() > MostKinds) return "Not done yet: what comes next?";
  std::string sentence = std::string("Not done yet: ") + names[0];
  if (names.size() > 1) sentence += std::string(" or ") + names[1];
  return sentence;
}

Tokens LineCheck::FindEnds(const Tokens& line, const Tokens& offered, Autocompleter::Goal goal) const {
  Tokens ends;
  const Autocompleter& autocompleter = _editing.autocompleter;
  if (line.empty() || autocompleter.IsFinished(line, goal)) return ends;
  std::ranges::copy_if(offered, std::back_inserter(ends), [&](const auto& word) {
    return autocompleter.IsFinished(_editing.autocompleter.Append(line, goal, word), goal);
  });
  if (!ends.empty()) return ends;
  const Tokens values = _editing.autocompleter.FindFittingValues(line, goal);
  std::ranges::copy_if(offered, std::back_inserter(ends), [&](const auto& word) {
    return std::ranges::any_of(values, [&](const auto& value) { return value->Equals(*word); });
  });
  return ends;
}

LineFault LineCheck::WhatDoesNotFit(const Tokens& line, Autocompleter::Goal goal) const {
  if (line.size() > RuleLimits::lineTokens) return {"This line is too long. Make two of it."};
  // The first word after which nothing helps. A function has to return what it promises.
  const bool returns = dynamic_cast<const ReturnToken*>(line.front().get());
  if (returns && line.size() == 1) return {"Nothing can be given back yet. Add it under “Values”."};
  size_t fitting = returns, wrong = line.size();
  while (wrong - fitting > 1) {
    const size_t middle = (fitting + wrong) / 2;
    const Tokens start(line.begin(), line.begin() + std::ptrdiff_t(middle));
    (_editing.autocompleter.CanBeFinished(start, goal) ? fitting : wrong) = middle;
  }
  const Token& word = *line[fitting];
  // Lines that only do something, or come later, have no value that could be used.
  const auto* result = dynamic_cast<const GetActionResultToken*>(&word);
  const bool isNothing = result && result->type == RuleType::Void;
  return {"“" + word.ValueString() + (isNothing ? "” gives nothing here." : "” does not fit here."), fitting};
}

}  // namespace Kelbo
