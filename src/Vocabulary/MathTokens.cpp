/*
 * Registers the words for calculating with numbers, vectors and colours. Small helpers at the top
 * hold the arithmetic that needs special care, and the lambdas unwrap the arguments, call a helper
 * or an engine function and wrap the result as a Number again. RegisterMathTokens names the
 * category and then calls four registration functions, which differ in how their words bind within
 * an expression. The words keep no state, apart from the random one, which holds on to a
 * generator.
 */
#include <algorithm>
#include <cmath>

#include "Engine/Core/Log.h"
#include "Foundation/MathUtils.h"
#include "Runtime/RandomNumberGenerator.h"
#include "Tables/ColorLibrary.h"
#include "Vocabulary/Receivers.h"
#include "Vocabulary/Vocabulary.h"

namespace Kelbo {
namespace {

using Engine::Vector3;

// Applies the change to x, y and z independently, which lets helpers for a single number, such as
// Round and ClampBetween, serve vectors as well.
template <class F>
Vector3 Each(Vector3 v, F change) {
  return {change(v.x), change(v.y), change(v.z)};
}

// Leaves the rounding rule to Number::ToInt, so "round" and "round vector" agree with each other
// and with other places that convert a Number to an integer.
float Round(float a) { return float(Number(a).ToInt()); }

// The limits may come in either order.
float ClampBetween(float input, float a, float b) {
  // Sorting the limits first means that 12 kept between 10 and 0 is clamped to the range 0 to 10
  // and gives 10.
  return Engine::Clamp(input, std::min(a, b), std::max(a, b));
}

// A negative input is reported but does not stop the rule: the root of its absolute value is
// returned, so -9 logs a warning and gives 3.
Number SquareRoot(Number a) {
  if (a < 0) Engine::Log::Warning("Negative number passed as a parameter to SquareRootTokenDefinition");
  return std::sqrt(std::abs(a.value));
}

// Unlike that of the engine, not a number for a length of 0.
Number Repeat(float t, float length) { return Engine::Clamp(t - std::floor(t / length) * length, 0, length); }

// The test for nearly 0 comes first, so tiny leftovers of float arithmetic count as 0 and not as a
// positive or negative sign.
Number Sign(float a) { return Engine::Approximately(a, 0) ? 0 : a > 0 ? 1 : -1; }

// Allocates a new ColorData on every call, so a computed colour is never one of the shared entries
// of the colour library.
std::shared_ptr<ColorData> MakeColor(Engine::Color color) { return std::make_shared<ColorData>(color); }

void RegisterPrefixFunctions(Vocabulary& words) {
  // Words added through this helper stand before their operand and share the precedence of
  // multiplication.
  const auto add = [&](const Word& word, auto call) {
    words.Function(word, call).Prefix(Precedence::MultiplyDivide);
  };
  add({"08c1890b-396e-4238-b32e-103cf9b6fa45", "AbsTokenDefinition", "abs"},
      [](Number a) { return Number(std::abs(a.value)); });
  // Angles are in degrees and converted here, since the standard functions expect radians: cos of
  // 60 gives about 0.5. The words for sine and tangent do the same.
  add({"54048f29-c368-46a0-8d38-be6879b067b2", "CosTokenDefinition", "cos"},
      [](Number a) { return Number(std::cos(a * Engine::RadiansPerDegree)); });
  add({"e0d17eb7-02e5-4b29-bc06-506464dadd34", "SinTokenDefinition", "sin"},
      [](Number a) { return Number(std::sin(a * Engine::RadiansPerDegree)); });
  add({"54364837-3972-433d-b988-135cbaa0dd8e", "TanTokenDefinition", "tan"},
      [](Number a) { return Number(std::tan(a * Engine::RadiansPerDegree)); });
  add({"be4ddee2-9143-46e8-87c6-6213029b4eb5", "RoundTokenDefinition", "round"},
      [](Number a) { return Number(Round(a)); });
  add({"fbeaf49a-72b4-4317-b4d3-afa6fb67b61b", "RoundVectorTokenDefinition", "round vector"},
      [](Vector3 a) { return Each(a, Round); });
  // Registered without the helper because it takes the precedence of an exponent instead of that
  // of a multiplication.
  words
      .Function({"019752cf-7ba2-42f5-8a87-21c93e1f3471", "SquareRootTokenDefinition", "square root"},
                [](Number a) { return SquareRoot(a); })
      .Prefix(Precedence::Exponent);
}

void RegisterInterpolation(Vocabulary& words) {
  // Gives the words for ranges the precedence of multiplication through Binds, not Prefix, as they
  // are written among their operands.
  const auto add = [&](const Word& word, auto call) {
    words.Function(word, call).Binds(Precedence::MultiplyDivide);
  };
  add({"72545e03-6237-4ec7-9e69-6e15086ff87f", "ClampTokenDefinition", "kept between"},
      [](Number input, Number a, Number b) { return Number(ClampBetween(input, a, b)); });
  // The same two numbers limit every component: (5, -2, 20) kept between 0 and 10 becomes (5, 0,
  // 10).
  add({"c68f9522-a74d-4a12-92b5-57d628d190c6", "ClampVectorTokenDefinition", "vector kept between"},
      [](Vector3 input, Number a, Number b) {
        return Each(input, [=](float f) { return ClampBetween(f, a, b); });
      });
  // The word takes the input first but the engine function takes it last, so the arguments are
  // reordered: 5 as share of 0 and 10 is 0.5.
  add({"26548217-bf14-4cb2-8472-60a67debb6d2", "InverseLerpTokenDefinition", "as share of"},
      [](Number input, Number a, Number b) { return Number(Engine::InverseLerp(a, b, input)); });
  add({"e875d8b8-4892-481a-a514-0b47d91062b9", "InverseLerpUnclampedTokenDefinition",
       "as share of or beyond"},
      [](Number input, Number a, Number b) {
        return Number(MathfUtility::InverseLerpUnclamped(a, b, input));
      });
  // The share comes first in the word and last in the call: 0.25 of the way between 10 and 20 is
  // 12.5.
  add({"132488fb-883e-4805-b775-b2189b7cc58d", "LerpTokenDefinition", "of the way between"},
      [](Number t, Number a, Number b) { return Number(Engine::Lerp(a, b, t)); });
  add({"e97c8f86-f67b-4ec7-8fe8-de67e8222065", "LerpUnclampedTokenDefinition", "of the way beyond"},
      [](Number t, Number a, Number b) { return Number(Engine::LerpUnclamped(a, b, t)); });
  // Goes to words.Function directly and so gets no precedence from the helper above.
  words.Function(
      {"7f5ef23d-ab2c-4fce-91cb-1a03e799d008", "LerpVectorTokenDefinition", "of the way between places"},
      [](Number t, Vector3 a, Vector3 b) { return Vector3::Lerp(a, b, t); });
}

void RegisterConversions(Vocabulary& words) {
  words
      .Function({"ce797235-5a39-4a01-9ad2-55bf525209b6", "NumberToStringTokenDefinition", "number to text"},
                [](Number a) { return a.ToText(); })
      .Binds(Precedence::Prefix);
  words
      .Function({"e3020059-a25b-48f4-a724-fa39677714bf", "VectorToStringTokenDefinition", "vector to text"},
                [](Vector3 a) { return RuleValue(a).ToText(); })
      .Binds(Precedence::Prefix);
  // Components are expected from 0 to 255 and scaled to the range 0 to 1, so (255, 0, 51) becomes
  // (1, 0, 0.2).
  words.Function({"fb19d879-af95-455f-9d84-c113660c150e", "VectorToColorTokenDefinition", "to color"},
                 [](Vector3 a) {
                   return MakeColor({a.x / 255, a.y / 255, a.z / 255});
                 });
  // Takes the hue in degrees and the other two components as percentages: (180, 50, 100) becomes
  // (0.5, 0.5, 1) before the conversion.
  words.Function({"4d3aa2b9-2849-429d-aa3c-2be8d10fb19e", "VectorToHSVColorTokenDefinition", "to HSV color"},
                 [](Vector3 a) {
                   return MakeColor(Engine::Color::FromHsv({a.x / 360, a.y / 100, a.z / 100}));
                 });
}

// Every lambda here has a Math receiver as its first parameter and leaves it unnamed, because none
// of them reads it.
void RegisterMathGroup(Vocabulary& words) {
  words.Function({"ff0eb820-416f-4436-9cec-e404753572cf", "DeltaAngleFunction", "delta angle"},
                 [](Math&, Number a, Number b) { return Number(Engine::DeltaAngle(a, b)); });
  words.Function({"00810717-d2f5-4995-b1f7-937636752216", "MakeVectorTokenDefinition", "make vector"},
                 [](Math&, Number x, Number y, Number z) { return Vector3(x, y, z); });
  // When neither value is greater, as on a tie, the second one is returned; "min" does the same.
  words.Function({"aca18e83-b1fb-4579-aae0-f3eff8d8dddc", "MathMaxFunction", "max"},
                 [](Math&, Number a, Number b) { return a.value > b.value ? a : b; });
  words.Function({"e8b00218-196e-4d6e-a682-1354655d0d5e", "MathMinFunction", "min"},
                 [](Math&, Number a, Number b) { return a.value < b.value ? a : b; });
  words.Function(
      {"3162ae93-8397-4c54-98f7-f56e9d2db8f7", "MathRemapFunctionDefinition", "remap"},
      [](Math&, Number input, Number inputMin, Number inputMax, Number outputMin, Number outputMax) {
        // Finds the share of the input in its range, then applies that share to the output range:
        // 5 from 0 to 10 onto 100 to 200 gives 150. The outer step does not clamp, so any limit on
        // the result comes from the inner one.
        return Number(
            Engine::LerpUnclamped(outputMin, outputMax, Engine::InverseLerp(inputMin, inputMax, input)));
      });
  words.Function(
      {"f339dc05-8c57-4935-ad7e-f761b4a09c07", "MathRemapUnclampedFunctionDefinition", "remap beyond"},
      [](Math&, Number input, Number inputMin, Number inputMax, Number outputMin, Number outputMax) {
        // Both steps are unclamped, so 15 from 0 to 10 onto 100 to 200 has a share of 1.5 and
        // gives 250.
        return Number(Engine::LerpUnclamped(outputMin, outputMax,
                                            MathfUtility::InverseLerpUnclamped(inputMin, inputMax, input)));
      });
  // Rounding down inside Repeat keeps negative input in range as well: 7 with a length of 3 gives
  // 1, and -1 gives 2.
  words.Function({"55df9f0b-ce36-4d07-b13c-71e5d9b3121c", "MathRepeatFunction", "repeat"},
                 [](Math&, Number t, Number length) { return Repeat(t, length); });
  words.Function({"6d72b9e0-f7c4-48be-ab01-a197d1dc960e", "MathSignFunction", "sign"},
                 [](Math&, Number a) { return Sign(a); });
  words.Function({"fcd4358e-c987-4fd1-86f2-dffddbd60b0d", "MathSmoothFunction", "smooth"},
                 [](Math&, Number number) {
                   const float x = number;
                   // This polynomial is flat at 0 and at 1, with 0.5 mapped to 0.5. The input is
                   // not clamped, so values outside 0 to 1 leave that range quickly: 2 gives 32.
                   return Number(x * x * x * (x * (x * 6 - 15) + 10));
                 });
  words.Function(
      {"ff42dd34-840e-4aac-9003-d04f206e267b", "RandonPointInSphereFunction", "random point in sphere"},
      [random = words.assets.Get<RandomNumberGenerator>()](Math&) {
        return random->GetPointInsideUnitSphere();
      });
}

}  // namespace

void RegisterMathTokens(Vocabulary& words) {
  words.Category("Math");
  RegisterPrefixFunctions(words);
  RegisterInterpolation(words);
  RegisterConversions(words);
  RegisterMathGroup(words);
}

}  // namespace Kelbo
