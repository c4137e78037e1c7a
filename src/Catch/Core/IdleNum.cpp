/*
 * Does the arithmetic, comparison, text and storage of amounts held as a mantissa and a power of
 * ten. The binary operators bring two exponents together and hand the raw result to `Make`, which
 * restores the normal form: an exponent that is a multiple of 3 and a mantissa below 1000.
 * `CompareTo` and `ToString` rely on that form, since they look at the exponent first. Negation
 * and reading a stored pair skip `Make` and keep the exponent they are given.
 */
#include "Catch/Core/IdleNum.h"

#include <array>
#include <cfloat>
#include <charconv>

#include "Engine/Core/Log.h"
#include "Engine/Math/Functions.h"
#include "Engine/Text/Numbers.h"
#include "Engine/Text/Utf.h"

namespace Kelbo {
namespace {

constexpr double thousand = 1000;
// The largest multiple of 3 that fits, which is UINT32_MAX itself.
constexpr uint32_t largestExponent = UINT32_MAX - UINT32_MAX % 3;

// Read from text: the library's powers may differ in their last digit.
double PowerOfTen(uint64_t exponent) {
  // Filled once, on the first call, for 1e0 to 1e308. A higher power gives infinity, so dividing
  // by it yields 0.
  static const auto powers = [] {
    std::array<double, DBL_MAX_10_EXP + 1> made{};
    for (size_t i = 0; i < made.size(); ++i) {
      const std::string text = "1e" + std::to_string(i);
      std::from_chars(text.data(), text.data() + text.size(), made[i]);
    }
    return made;
  }();
  return exponent < powers.size() ? powers[exponent] : std::numeric_limits<double>::infinity();
}

// NaN, as from 0 / 0, becomes 0; an infinity, as from 5 / 0, becomes the largest double with its
// sign.
double MakeFinite(double value) {
  if (std::isfinite(value)) return value;
  Engine::Log::Error("An amount is no finite number.");
  return std::isnan(value) ? 0 : std::copysign(DBL_MAX, value);
}

}  // namespace

const IdleNum IdleNum::zero;
const IdleNum IdleNum::one{1, 0, false};

IdleNum::IdleNum(double mantissa, uint32_t exponent, bool normalize) : _value(mantissa), _exponent(exponent) {
  if (normalize) *this = Make(mantissa, exponent);
}

// Takes 64 bits so that the sum of two exponents cannot wrap. For 5 and 4, the exponent goes up to
// 6 and the mantissa down to 0.05; the loop below then turns that into 50 and 3, which is 50K.
IdleNum IdleNum::Make(double mantissa, uint64_t exponent) {
  IdleNum made;
  double value = MakeFinite(mantissa);
  // Zero has exponent 0; with a larger one it would compare above small positive amounts.
  if (value == 0) return made;
  if (const uint64_t over = exponent % 3) {
    value /= PowerOfTen(3 - over);
    exponent += 3 - over;
  }
  // Stops at exponent 0, so 0.5 stays 0.5.
  for (; std::abs(value) < 1 && exponent >= 3; exponent -= 3) value *= thousand;
  for (; std::abs(value) >= thousand; exponent += 3) value /= thousand;
  made._value = exponent > largestExponent ? std::copysign(999.0, value) : value;
  made._exponent = uint32_t(std::min<uint64_t>(exponent, largestExponent));
  return made;
}

int IdleNum::value() const { return Engine::TruncateToInt(_value); }

float IdleNum::ToFloat() const {
  // Zero is taken out first, because 0 times an infinite power would be NaN.
  const double value = _value == 0 ? 0 : _value * PowerOfTen(_exponent);
  return float(Engine::Clamp(value, -double(FLT_MAX), double(FLT_MAX)));
}

int IdleNum::ToInt() const { return Engine::RoundToInt(ToFloat()); }

// From magnitude 5 on, two letters count in base 26: 5 is AA, 6 is AB, 31 is BA.
std::string IdleNum::GetUnit(uint32_t magnitude) {
  static constexpr const char* units[] = {"", "K", "M", "B", "T"};
  if (magnitude < std::size(units)) return units[magnitude];
  constexpr uint32_t letters = 26;
  const uint32_t place = magnitude - uint32_t(std::size(units));
  std::string unit;
  Engine::AppendCodePoint(unit, 'A' + place / letters);
  Engine::AppendCodePoint(unit, 'A' + place % letters);
  return unit;
}

std::string IdleNum::ToString() const {
  if (_exponent == 0) return Engine::ToText(Engine::RoundToInt(float(_value)));
  return Engine::FormatNumber(_value, "0.##") + GetUnit(_exponent / 3);
}

int IdleNum::CompareTo(const IdleNum& other) const {
  if (_exponent != other._exponent) return _exponent < other._exponent ? -1 : 1;
  // Near equality holds only within one exponent, and is tested before the order so that both
  // directions agree on it.
  if (Engine::Approximately(float(_value), float(other._value))) return 0;
  return _value < other._value ? -1 : _value > other._value ? 1 : 0;
}

IdleNum operator+(const IdleNum& a, const IdleNum& b) {
  // The larger exponent goes first, or the unsigned difference would wrap. 1.5K + 500 is 1.5 + 500
  // / 1000, so 2K.
  if (a._exponent < b._exponent) return b + a;
  return {a._value + b._value / PowerOfTen(a._exponent - b._exponent), a._exponent};
}

IdleNum operator*(const IdleNum& a, const IdleNum& b) {
  return IdleNum::Make(a._value * b._value, uint64_t(a._exponent) + b._exponent);
}

IdleNum operator/(const IdleNum& a, const IdleNum& b) {
  const double quotient = a._value / b._value;
  if (a._exponent >= b._exponent) return {quotient, a._exponent - b._exponent};
  // The result's exponent cannot go below 0, so the mantissa takes the rest: 500 / 2K is 250 /
  // 1000, so 0.25.
  return {quotient / PowerOfTen(b._exponent - a._exponent), 0};
}

}  // namespace Kelbo

namespace Engine {

Value FieldCodec<Kelbo::IdleNum>::Write(const Kelbo::IdleNum& number) {
  // "value" is only written; `Read` takes the other two.
  return Value::Map{
      {"_value", number.Mantissa()}, {"_exponent", int64_t(number.Exponent())}, {"value", number.value()}};
}

void FieldCodec<Kelbo::IdleNum>::Read(Kelbo::IdleNum& target, const Value& value, const FieldContext&) {
  if (value.GetKind() != Value::Kind::Map) {
    target = Kelbo::IdleNum(value.AsDouble(), 0);
    return;
  }
  const Value* mantissa = value.Find("_value");
  const Value* exponent = value.Find("_exponent");
  const double read = mantissa ? mantissa->AsDouble() : 0;
  // The constructor call below does not normalize, so nothing after this would catch such a
  // number.
  if (!std::isfinite(read)) throw FormatError("an amount that is not finite");
  target = {read, exponent ? uint32_t(ReadInteger(*exponent, 0, UINT32_MAX)) : 0, false};
}

}  // namespace Engine
