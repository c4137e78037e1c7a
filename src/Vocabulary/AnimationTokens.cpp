#include "RuleSystem/AniNumber.h"
#include "RuleSystem/EasingData.h"
#include "Runtime/Game.h"
#include "Vocabulary/Vocabulary.h"

namespace Kelbo {
namespace {

// Changed in place and given back, so that calls can follow each other.
using Chained = std::shared_ptr<AniNumber>;

AniNumber& Given(const Chained& number) {
  if (!number) EntryTypes::ThrowAbsent(typeid(AniNumber));
  return *number;
}

Number Now(const EvaluationContext& context) { return context.GetGame().elapsedTime; }

Chained Enqueue(const Chained& number, Number now, Number target, Number duration,
                std::shared_ptr<const EasingData> ease) {
  RuleLimits::CheckList(Given(number).QueueLength() + 1);
  number->EnqueueAnimation(now, target, duration, std::move(ease));
  return number;
}

}  // namespace

void RegisterAnimationTokens(Vocabulary& words) {
  words.Category("Animated numbers");
  words
      .Function(
          {"0518f7d8-9109-41ef-a753-1b8c247624a9", "EnqueueNumberAnimationFunctionDefinition", "animate to"},
          [](EvaluationContext& context, Chained number, Number target, Number duration,
             std::shared_ptr<EasingData> ease) {
            return Enqueue(number, Now(context), target, duration, std::move(ease));
          })
      .AlsoActs();
  // The value stays, whatever the ease.
  auto ease = std::make_shared<EasingData>();
  ease->curve = Engine::Curve::Linear(0, 0, 1, 1);
  words
      .Function(
          {"b929b9bc-91c6-4d47-b34e-0e05a5397a3e", "EnqueueAniNumberWaitFunctionDefinition", "then wait"},
          [ease](EvaluationContext& context, Chained number, Number duration) {
            const Number now = Now(context);
            return Enqueue(number, now, Given(number).GetFinalValue(now), duration, ease);
          })
      .AlsoActs();
  words
      .Function({"4dfbacd6-b0b3-46f3-b3b2-93e3b12ed870", "ClearNumberAnimationFunctionDefinition",
                 "stop animation"},
                [](EvaluationContext& context, Chained number) {
                  Given(number).ClearAnimations(Now(context));
                  return number;
                })
      .AlsoActs();
  words
      .Function(
          {"bf8c89a7-216b-44d2-b9e2-4dd56de29103", "ClearAndSetAniNumberFunctionDefinition", "stop and set"},
          [](EvaluationContext& context, Chained number, Number value) {
            Given(number).ClearAnimations(Now(context));
            number->SetValue(value);
            return number;
          })
      .AlsoActs();
  words.Function({"0664339d-6cea-4a02-a884-576f44c8ca5a", "GetAniNumberValueFunctionDefinition", "value"},
                 [](EvaluationContext& context, AniNumber& number) { return number.GetValue(Now(context)); });
  words.Function(
      {"0e076d9f-9936-43e3-9215-df6f16d60813", "GetAniNumberFinalValueFunctionDefinition", "final value"},
      [](EvaluationContext& context, AniNumber& number) { return number.GetFinalValue(Now(context)); });
  words.Function(
      {"69e5d868-ec87-4e9c-a96e-8751966baae7", "GetAniNumberTimeRemainingFunctionDefinition",
       "time remaining"},
      [](EvaluationContext& context, AniNumber& number) { return number.GetTimeRemaining(Now(context)); });
  words.Function(
      {"1e725d78-b25a-4fca-9212-a9d1a1187896", "IsAniNumberAnimatingFunctionDefinition", "is animating"},
      [](EvaluationContext& context, AniNumber& number) { return number.IsAnimating(Now(context)); });
  words.Function({"8e3431ee-8a57-4e89-8b5c-97e645b77718", "EvaluateEaseFunctionDefinition", "evaluate at"},
                 [](const EasingData& curve, Number t) { return Number(curve.curve.Evaluate(t)); });
}

}  // namespace Kelbo
