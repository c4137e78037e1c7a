/*
 * Computes a designer's value for a level: a base that grows linearly and exponentially, then up
 * to two pieces that start above their thresholds. `GetValue` rounds only the finished result.
 */
#include "Catch/Core/ValueFormula.h"

#include "Engine/Core/Fields.h"

namespace Kelbo {

void ValueFormula::Describe(Engine::Fields<ValueFormula>& f) {
  f.Enum("type", &ValueFormula::type,
         {{"None", FormulaType::None},
          {"Additive", FormulaType::Additive},
          {"Subtractive", FormulaType::Subtractive},
          {"Multiplicative", FormulaType::Multiplicative},
          {"SumInferred", FormulaType::SumInferred}})
      .Field("startValue", &ValueFormula::startValue)
      .Field("linearIncrement", &ValueFormula::linearIncrement)
      .Field("exponentialMultiplier", &ValueFormula::exponentialMultiplier)
      .Field("firstThreshold", &ValueFormula::firstThreshold)
      .Field("firstMultiplier", &ValueFormula::firstMultiplier)
      .Field("secondThreshold", &ValueFormula::secondThreshold)
      .Field("secondMultiplier", &ValueFormula::secondMultiplier)
      .Field("levelOneOverride", &ValueFormula::levelOneOverride)
      .Field("isInteger", &ValueFormula::isInteger);
}

// Worked out in double precision: libraries differ only in digits that go here.
static float Power(float base, float exponent) { return float(std::pow(double(base), double(exponent))); }

// Additive with start 10, increment 2, multiplier 1, first threshold 5 and first multiplier 3
// gives at level 8 a base of 26, plus 3 × 3, so 35.
float ValueFormula::Evaluate(float level) const {
  const bool isOverridden = level == 0 && levelOneOverride > 0;
  // Here `exponentialMultiplier` is the exponent and the level the base: start 10 and exponent 2
  // give 19 at level 3. Increment and thresholds play no part.
  if (type == FormulaType::SumInferred)
    return isOverridden ? levelOneOverride : startValue + Power(level, exponentialMultiplier);

  const float base = isOverridden
                         ? levelOneOverride
                         : (startValue + linearIncrement * level) * Power(exponentialMultiplier, level);
  // Levels above each threshold, never negative. The default threshold of FLT_MAX keeps a piece at
  // 0.
  const float first = std::fmax(0, level - firstThreshold), second = std::fmax(0, level - secondThreshold);
  switch (type) {
    case FormulaType::None:
      return base;
    case FormulaType::Additive:
      return base + first * firstMultiplier + second * secondMultiplier;
    case FormulaType::Subtractive:
      return base - first * firstMultiplier - second * secondMultiplier;
    case FormulaType::Multiplicative:
      // Up to its threshold a piece is a power of 0, which is 1 even for the default multiplier 0,
      // so the base stays as it is.
      return base * Power(firstMultiplier, first) * Power(secondMultiplier, second);
    default:
      return 0;
  }
}

float ValueFormula::GetValue(int level) const {
  const float value = Evaluate(float(level));
  // Rounds towards minus infinity: 2.9 becomes 2, and -1.5 becomes -2.
  return isInteger ? std::floor(value) : value;
}

}  // namespace Kelbo
