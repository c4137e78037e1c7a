/*
 * Registers the operators of rule expressions: arithmetic, comparison and logic. An operator is
 * one word with a precedence and a list of overloads, one for each combination of operand types it
 * accepts, and most also name a FastOperation. Checks that can fail, for text length and for a
 * zero divisor, sit in helpers that run before the result is computed.
 */
#include <cmath>

#include "Engine/Text/Compare.h"
#include "Vocabulary/Vocabulary.h"

namespace Kelbo {
namespace {

using Engine::Vector3;

// The combined length is checked before the join, so the limit applies before the longer string is
// built: texts of 3 and 4 characters are checked as 7.
std::string JoinTexts(const std::string& a, const std::string& b) {
  RuleLimits::CheckText(a.size() + b.size());
  return a + b;
}

// Returns the divisor so that the check can stand inside the division itself. Without it, float
// division would carry on with infinity or not a number instead of raising an error. Only exactly
// 0 is refused, so a tiny divisor passes.
Number CheckDivisor(Number divisor) {
  if (divisor.value == 0) throw DivideByZeroError();
  return divisor;
}

// `holds` looks at the sign of the comparison.
template <class Test>
void AddComparison(Vocabulary& words, const Word& word, FastOperation fast, Test holds) {
  // Both overloads reduce their operands to one order number, negative, 0 or positive, so a single
  // test serves numbers and texts alike. For 2 < 5 the order is negative and the test "order < 0"
  // holds. The test is captured by value because the registered lambdas outlive this call.
  words.Operator(word, Precedence::Comparison)
      .Fast(fast)
      .On([=](Number a, Number b) { return holds(a.CompareTo(b)); })
      .On([=](const std::string& a, const std::string& b) {
        return holds(Engine::CompareAlphabetical(a, b));
      });
}

void RegisterArithmetic(Vocabulary& words) {
  // Adding to a text on either side turns the other operand into text, always through JoinTexts so
  // that the length limit holds. There is no overload for a number and a vector.
  words.Operator({"d0ec6343-71ae-44d5-aa86-e9c1b579c9cb", "AddTokenDefinition", "+"}, Precedence::AddSubtract)
      .Fast(FastOperation::Add)
      .On([](Number a, Number b) { return Number(a.value + b.value); })
      .On([](Vector3 a, Vector3 b) { return a + b; })
      .On([](const std::string& a, const std::string& b) { return JoinTexts(a, b); })
      .On([](const std::string& a, Number b) { return JoinTexts(a, b.ToText()); })
      .On([](Number a, const std::string& b) { return JoinTexts(a.ToText(), b); })
      .On([](const std::string& a, Vector3 b) { return JoinTexts(a, RuleValue(b).ToText()); })
      .On([](Vector3 a, const std::string& b) { return JoinTexts(RuleValue(a).ToText(), b); });
  words
      .Operator({"0648a48f-c8a5-4222-8456-2c0f1bd5d606", "SubtractTokenDefinition", "-"},
                Precedence::AddSubtract)
      .Fast(FastOperation::Subtract)
      .On([](Number a, Number b) { return Number(a.value - b.value); })
      .On([](Vector3 a, Vector3 b) { return a - b; });
  // Two vectors give their dot product, a number and not a vector: (1, 2, 3) * (4, 5, 6) is 4 + 10
  // + 18 = 32. A number and a vector scale the vector in either order.
  words
      .Operator({"2ad66244-7829-400a-866d-61895714c065", "MultiplyTokenDefinition", "*"},
                Precedence::MultiplyDivide)
      .Fast(FastOperation::Multiply)
      .On([](Number a, Number b) { return Number(a.value * b.value); })
      .On([](Vector3 a, Vector3 b) { return Number(Vector3::Dot(a, b)); })
      .On([](Number a, Vector3 b) { return b * a.value; })
      .On([](Vector3 a, Number b) { return a * b.value; });
  // A vector can be divided by a number but not the other way round, and both overloads pass the
  // divisor through CheckDivisor.
  words
      .Operator({"ca4f82d6-149f-4d9c-b716-e396d774de81", "DivideTokenDefinition", "/"},
                Precedence::MultiplyDivide)
      .Fast(FastOperation::Divide)
      .On([](Number a, Number b) { return Number(a.value / CheckDivisor(b).value); })
      .On([](Vector3 a, Number b) { return a / CheckDivisor(b).value; });
  // The only arithmetic operator here without a FastOperation.
  words.Operator({"99a025a8-5a8f-463c-982f-df71a3f5c803", "PowTokenDefinition", "^"}, Precedence::Exponent)
      .On([](Number a, Number b) { return Number(std::pow(a.value, b.value)); });
}

void RegisterComparisons(Vocabulary& words) {
  // Numbers are equal here only if they are exactly the same.
  words
      .Function({"2527bcb1-a760-4c6f-a51b-38afe8817015", "EqualsTokenDefinition", "="},
                [](const RuleValue& a, const RuleValue& b) { return a == b; })
      .Binds(Precedence::Comparison)
      .Fast(FastOperation::Equals)
      .Types([](std::span<const RuleType> input) {
        // The lambda accepts any two values, so this type rule is what rejects unlike operands.
        // The size is tested first because an incomplete expression may have fewer than two inputs
        // to index.
        return input.size() == 2 && RuleType::AreEquivalent(input[0], input[1]) ? RuleType::Bool
                                                                                : RuleType::Error;
      });
  // Not built as the negation of "=": it uses CompareTo and accepts only two numbers or two texts.
  // In this call and those below, the FastOperation and the test state the same operation twice
  // and must be kept in step.
  AddComparison(words, {"b77562af-96ed-45e0-928d-5a6f9d5dbd35", "ComparisonTokenDefinition.NotEqual", "≠"},
                FastOperation::NotEqual, [](int order) { return order != 0; });
  AddComparison(words, {"9998f5e1-4ea8-4f67-a861-aef99bdb5715", "ComparisonTokenDefinition.Less", "<"},
                FastOperation::Less, [](int order) { return order < 0; });
  AddComparison(words, {"65a2c09f-e74c-4195-8b0a-ce514c514c0a", "ComparisonTokenDefinition.LessOrEqual", "≤"},
                FastOperation::LessOrEqual, [](int order) { return order <= 0; });
  AddComparison(words, {"54c60daa-7a46-48ca-865b-1517dc57eb9a", "ComparisonTokenDefinition.Greater", ">"},
                FastOperation::Greater, [](int order) { return order > 0; });
  AddComparison(words,
                {"2e0d353b-cd37-49d3-81b2-8cb21b3b66ff", "ComparisonTokenDefinition.GreaterOrEqual", "≥"},
                FastOperation::GreaterOrEqual, [](int order) { return order >= 0; });
}

// Since neither side is skipped, "b ≠ 0 and a / b > 1" does not shield the division from a b of 0.
// "And" and "or" have separate precedence levels, so mixing them without parentheses still has one
// fixed reading.
void RegisterLogic(Vocabulary& words) {
  // Both sides are always evaluated.
  words.Operator({"f6fddb2f-99b6-4d28-9b17-ffb8c33f67ee", "AndTokenDefinition", "and"}, Precedence::And)
      .Fast(FastOperation::And)
      .On([](bool a, bool b) { return a && b; });
  words.Operator({"2cfca1fc-f2df-46c9-bd41-431136e3cd2f", "OrTokenDefinition", "or"}, Precedence::Or)
      .Fast(FastOperation::Or)
      .On([](bool a, bool b) { return a || b; });
  // Takes a single operand, so it is registered as a prefix function and not as an operator with
  // two sides.
  words
      .Function({"b7c63714-fa07-4d51-967f-d1db70ac2f97", "NotTokenDefinition", "not"},
                [](bool a) { return !a; })
      .Prefix(Precedence::Prefix)
      .Fast(FastOperation::Not);
}

}  // namespace

void RegisterOperators(Vocabulary& words) {
  words.Category("Operators");
  RegisterArithmetic(words);
  RegisterComparisons(words);
  RegisterLogic(words);
}

}  // namespace Kelbo
