#pragma once

#include <compare>
#include <cstdint>
#include <string>

#include "Engine/Core/Fields.h"

namespace Kelbo {

// An amount in an economy that grows without bound: a mantissa times a power of
// ten that is a multiple of 3. Results are the same on every machine, and always
// finite: what is too large stays at the largest number, what is none becomes 0.
class IdleNum {
 public:
  constexpr IdleNum() = default;
  IdleNum(int value) : IdleNum(double(value), 0) {}
  IdleNum(float value) : IdleNum(double(value), 0) {}
  IdleNum(double mantissa, uint32_t exponent, bool normalize = true);

  static const IdleNum zero;
  static const IdleNum one;

  double Mantissa() const { return _value; }
  uint32_t Exponent() const { return _exponent; }
  // The mantissa's whole part: 1 for 1.5K.
  int value() const;
  // The nearest that there is for what is out of range.
  float ToFloat() const;
  int ToInt() const;  // halves to even
  // "999", "1.5K", "2.25M", "3AA"
  std::string ToString() const;
  // The letters of a power of 1000.
  static std::string GetUnit(uint32_t magnitude);

  // Equal means equal to about six digits, so never use one as a key. Larger
  // exponents come first, whatever the sign.
  int CompareTo(const IdleNum& other) const;
  friend bool operator==(const IdleNum& a, const IdleNum& b) { return a.CompareTo(b) == 0; }
  friend std::weak_ordering operator<=>(const IdleNum& a, const IdleNum& b) { return a.CompareTo(b) <=> 0; }

  IdleNum operator-() const { return IdleNum(-_value, _exponent, false); }
  friend IdleNum operator+(const IdleNum& a, const IdleNum& b);
  friend IdleNum operator-(const IdleNum& a, const IdleNum& b) { return a + -b; }
  friend IdleNum operator*(const IdleNum& a, const IdleNum& b);
  friend IdleNum operator/(const IdleNum& a, const IdleNum& b);
  friend IdleNum operator*(const IdleNum& a, float b) { return {a._value * double(b), a._exponent}; }
  friend IdleNum operator*(const IdleNum& a, int b) { return {a._value * double(b), a._exponent}; }
  friend IdleNum operator*(float a, const IdleNum& b) { return b * a; }
  friend IdleNum operator*(int a, const IdleNum& b) { return b * a; }
  friend IdleNum operator/(const IdleNum& a, float b) { return {a._value / double(b), a._exponent}; }
  friend IdleNum operator/(const IdleNum& a, int b) { return {a._value / double(b), a._exponent}; }
  IdleNum& operator+=(const IdleNum& other) { return *this = *this + other; }
  IdleNum& operator-=(const IdleNum& other) { return *this = *this - other; }

 private:
  static IdleNum Make(double mantissa, uint64_t exponent);

  double _value = 0;
  uint32_t _exponent = 0;
};

}  // namespace Kelbo

// {"_value": 1.5, "_exponent": 3, "value": 1}; data files may write a plain number.
template <>
struct Engine::FieldCodec<Kelbo::IdleNum> {
  static Value Write(const Kelbo::IdleNum& number);
  static void Read(Kelbo::IdleNum& target, const Value& value, const FieldContext& context);
};
