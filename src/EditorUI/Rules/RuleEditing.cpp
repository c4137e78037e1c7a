#include "EditorUI/Rules/RuleEditing.h"

#include <algorithm>

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "RuleSystem/ControlTokens.h"
#include "RuleSystem/FunctionParser.h"
#include "RuleSystem/Rule.h"
#include "RuleSystem/RuleProcessor.h"
#include "Runtime/Instance.h"
#include "Runtime/RuntimeLibrary.h"

namespace Kelbo {
namespace {

template <class T, class... Name>
std::shared_ptr<T> Asset(Name... name) {
  return Engine::App::Current().assets.Get<T>(name...);
}

std::shared_ptr<Parser> MakeParser(const RuntimeLibrary& library) {
  TokenDefinitions definitions;
  for (const auto& definition : library.GetRuntimes<TokenDefinition>())
    definitions.push_back(definition.get());
  return std::make_shared<Parser>(definitions);
}

bool HoldsInLoop(const SegmentList& list, const Segment& wanted, bool isInLoop) {
  return std::ranges::any_of(list.list, [&](const SegmentPtr& each) {
    if (each.get() == &wanted) return isInLoop;
    const bool isLoop = isInLoop || dynamic_cast<const WhileSegment*>(each.get());
    return std::ranges::any_of(
        each->Blocks(), [&](const SegmentList* branch) { return HoldsInLoop(*branch, wanted, isLoop); });
  });
}

}  // namespace

RuleEditing::RuleEditing(std::shared_ptr<Rule> openRule, Engine::Ref<Instance> instance)
    : rule(std::move(openRule)),
      library(StateOf<RuntimeLibrary>()),
      processor(Asset<RuleProcessor>()),
      parser(MakeParser(*library)),
      factory(rule, *processor, instance),
      autocompleter(parser, factory) {
  const auto make = [](const char* entry) {
    return std::static_pointer_cast<Token>(
        Engine::App::Current().assets.Get<TokenDefinition>(entry)->CreateToken());
  };
  autocompleter.wordsForThing = {make("GameTokenDefinition"), make("GetFirstInstanceFunction")};
  AddTouching(make("CurrentInstanceTokenDefinition"));
}

// Most rules begin with a touch, and nobody looks for that behind "this".
void RuleEditing::AddTouching(const std::shared_ptr<Token>& self) {
  const auto entry = [](const char* name) { return Asset<TokenDefinition>(name); };
  const auto has = std::dynamic_pointer_cast<StaticTypeTokenDefinition>(entry("HasCollidedWithFunction"));
  const RuleType& touch = has->Signatures().front().parameters.front();
  factory.SetLine(*parser, {self});
  for (const auto& word : factory.CreateTokens(*entry("GetPropertyTokenDefinition"))) {
    const auto ability = std::dynamic_pointer_cast<Token>(word);
    const RuleType operands[] = {factory.currentExpressionType};
    if (RuleType::AreEquivalent(ability->EvaluateType(operands), touch))
      autocompleter.shortcuts.push_back(
          {{self, ability}, {has.get(), entry("IsCollidingWithFunction").get()}});
  }
  factory.SetLine(*parser, {});
}

Autocompleter::Goal RuleEditing::GoalOf(const Segment& segment) {
  return const_cast<Segment&>(segment).Condition() ? Autocompleter::Goal::Condition
                                                   : Autocompleter::Goal::Line;
}

Tokens RuleEditing::Offer(const Tokens& line, const Segment& segment) {
  Tokens offered = autocompleter.GenerateAutocomplete(line, GoalOf(segment), &segment);
  const bool isInLoop = IsInLoop(segment);
  std::erase_if(offered, [&](const auto& word) {
    if (dynamic_cast<const BreakLoopToken*>(word.get())) return !isInLoop;
    // Functions cannot wait.
    return factory.isCurrentCallable && word->Definition().CanWait();
  });
  return offered;
}

bool RuleEditing::IsInLoop(const Segment& segment) const {
  return HoldsInLoop(rule->Functions().at(size_t(factory.pageIndex))->segments, segment, false);
}

const SegmentFactory& RuleEditing::KindOf(const Segment& block) {
  return *Asset<SegmentFactory>(dynamic_cast<const WhileSegment*>(&block) ? "While" : "If");
}

std::vector<std::shared_ptr<SegmentFactory>> RuleEditing::SegmentKinds() const {
  auto kinds = library->functionParser->segmentFactories;
  // For reading, it is the last resort.
  std::ranges::rotate(kinds, kinds.end() - 1);
  return kinds;
}

}  // namespace Kelbo
