#pragma once

#include <cfloat>

namespace Engine {
template <class T>
class Fields;
}

namespace Kelbo {

enum class FormulaType { None, Additive, Subtractive, Multiplicative, SumInferred };

// How a value grows with a level, as designers set it. Levels count from 0.
struct ValueFormula {
  static void Describe(Engine::Fields<ValueFormula>& f);

  FormulaType type = FormulaType::None;
  // (start + increment × level) × multiplier ^ level
  float startValue = 0, linearIncrement = 0, exponentialMultiplier = 1;
  // Two more pieces, each above a level of its own.
  float firstThreshold = FLT_MAX, firstMultiplier = 0;
  float secondThreshold = FLT_MAX, secondMultiplier = 0;
  float levelOneOverride = 0;  // in place of the value at level 0, if above 0
  bool isInteger = false;      // rounded down

  float GetValue(int level) const;

 private:
  float Evaluate(float level) const;
};

}  // namespace Kelbo
