/*
 * Writes numbers as text and reads them back, whatever the locale. Finite floating-point numbers,
 * and integers with a format, first become a Decimal, so that rounding and padding work on decimal
 * digits. General lays a Decimal out plainly or with an exponent. Fill puts it into a picture,
 * once PictureOf has turned short names such as "F2" into one. Reading relies on std::from_chars,
 * and where that finds a real number out of range, the text itself tells whether it was too large
 * or too near to 0.
 */
#include "Engine/Text/Numbers.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

namespace Engine {

namespace {

// 0.DIGITS times ten to the power of `point`; no digits for 0.
struct Decimal {
  bool negative = false;
  std::string digits;
  // 12.5 is "125" with 2 here, and 0.05 is "5" with -1.
  int point = 0;

  explicit Decimal(std::string text) {  // as in "-1.25e+01"
    negative = text[0] == '-';
    const std::size_t exponent = text.find('e');
    if (exponent != std::string::npos) {
      // std::from_chars takes no plus sign, so it is stepped over.
      std::from_chars(text.data() + exponent + (text[exponent + 1] == '+' ? 2 : 1), text.data() + text.size(),
                      point);
      // The exponent counts from behind the first digit, `point` from before it: 1.25e+01 is 0.125
      // times ten to the power of 2.
      ++point;
    }
    for (char c : text.substr(0, exponent))
      if (c >= '0' && c <= '9') digits += c;
    // Has to be set before Trim drops zeros: "1200" keeps 4 here with the digits "12".
    if (exponent == std::string::npos) point = static_cast<int>(digits.size());
    Trim();
  }

  void Trim() {
    digits.erase(digits.find_last_not_of('0') + 1);
    // A zero loses its sign, so -0.001 in "F2" is "0.00".
    if (digits.empty()) negative = false, point = 0;
  }

  void RoundTo(int decimals) {
    // Negative when the number lies wholly behind the last place kept: 0.05 without decimals gives
    // -1 and becomes 0.
    const int keep = point + decimals;
    if (keep >= static_cast<int>(digits.size())) return;
    const bool up = keep >= 0 && digits[keep] >= '5';
    digits.resize(std::max(keep, 0));
    if (up) {
      // Nines that go up become zeros at the end, which are not stored, and the digit before them
      // takes the carry. If there is none, the number gains a place: 9.99 to one decimal is "99",
      // then "1" with `point` 2, which is 10.
      std::size_t nines = digits.size();
      while (nines > 0 && digits[nines - 1] == '9') --nines;
      digits.resize(nines);
      if (nines > 0) {
        ++digits.back();
      } else {
        digits = "1";
        ++point;
      }
    }
    Trim();
  }

  // Empty below 1, so that a picture may leave the 0 out. Zeros that Trim dropped come back here.
  std::string Whole() const {
    std::string text = digits.substr(0, std::max(point, 0));
    if (point > 0) text.resize(point, '0');
    return text;
  }
  std::string Fraction() const {
    if (digits.empty()) return "";
    if (point >= 0) return digits.size() > static_cast<std::size_t>(point) ? digits.substr(point) : "";
    return std::string(-point, '0') + digits;
  }
};

// Keeps the type of the value, as the shortest digits depend on it: 0.1f turned into a double
// first would give 0.10000000149011612.
template <class T>
Decimal Shortest(T value) {
  char text[32];
  return Decimal(std::string(text, std::to_chars(text, text + 32, value, std::chars_format::scientific).ptr));
}

std::string NotFinite(double value) {
  return std::isnan(value) ? "NaN" : value < 0 ? "-Infinity" : "Infinity";
}

// Plain digits up to `largest` places, powers of ten beyond.
std::string General(const Decimal& number, int largest) {
  if (number.digits.empty()) return "0";
  std::string text = number.negative ? "-" : "";
  const int exponent = number.point - 1;
  // Holding more digits than `largest` moves the limit up: the float 16777216 has eight and is
  // written in full, while ten million has one and becomes "1E+07".
  if (exponent >= -4 && exponent < std::max(largest, static_cast<int>(number.digits.size()))) {
    const std::string whole = number.Whole(), fraction = number.Fraction();
    return text + (whole.empty() ? "0" : whole) + (fraction.empty() ? "" : "." + fraction);
  }
  text += number.digits[0];
  if (number.digits.size() > 1) text += "." + number.digits.substr(1);
  const std::string power = std::to_string(std::abs(exponent));
  return text + (exponent < 0 ? "E-" : "E+") + (power.size() < 2 ? "0" : "") + power;
}

// A standard format as the picture that means the same.
std::string PictureOf(std::string_view format) {
  const char kind = format.empty() ? '0' : static_cast<char>(format[0] & ~0x20);
  const bool standard = (kind == 'F' || kind == 'N' || kind == 'D') && format.size() <= 3 &&
                        format.find_first_not_of("0123456789", 1) == std::string_view::npos;
  if (!standard) return std::string(format);
  // Stands if no digits follow the letter, as std::from_chars then leaves it alone: "F" means
  // "0.00".
  int digits = kind == 'D' ? 1 : 2;
  std::from_chars(format.data() + 1, format.data() + format.size(), digits);
  if (kind == 'D') return std::string(std::max(digits, 1), '0');
  return (kind == 'N' ? "#,##0" : "0") + (digits > 0 ? "." + std::string(digits, '0') : "");
}

std::string Fill(Decimal number, std::string_view format) {
  const std::string picture = PictureOf(format);
  const std::size_t point = std::min(picture.find('.'), picture.size());
  const std::string left = picture.substr(0, point), right = picture.substr(point);
  const auto places = [](const std::string& part, std::size_t from, std::size_t to) {
    return static_cast<int>(std::count_if(part.begin() + std::min(from, part.size()),
                                          part.begin() + std::min(to, part.size()),
                                          [](char c) { return c == '0' || c == '#'; }));
  };
  // Comes before the two parts are taken, since a carry may lengthen the whole one: 9.99 in "0.#"
  // is 10.
  number.RoundTo(places(right, 0, right.size()));

  std::string whole = number.Whole(), fraction = number.Fraction();
  // From the first 0 on, each place must show a digit, even a "#": "#,##0" needs one, "0##" needs
  // three. Behind the point the same holds up to the last 0.
  const std::size_t needed = places(left, left.find('0'), left.size());
  if (whole.size() < needed) whole.insert(0, needed - whole.size(), '0');
  const std::size_t lastZero = right.rfind('0');
  const std::size_t neededFraction = lastZero == std::string::npos ? 0 : places(right, 0, lastZero + 1);
  if (fraction.size() < neededFraction) fraction.resize(neededFraction, '0');

  const std::size_t firstPlace = left.find_first_of("0#"), lastPlace = left.find_last_of("0#");
  // A comma between two places turns grouping on, wherever it stands among them. Any other comma
  // is copied as it is.
  const auto separates = [&](std::size_t i) { return left[i] == ',' && i > firstPlace && i < lastPlace; };
  bool grouped = false;
  for (std::size_t i = 0; i < left.size(); ++i) grouped = grouped || separates(i);

  std::string text = number.negative ? "-" : "";
  std::size_t remaining = whole.size();
  // Writes digits of the whole part until `rest` of them remain. Of 1234567, a comma follows when
  // six and when three remain.
  const auto writeDownTo = [&](std::size_t rest) {
    while (remaining > rest) {
      text += whole[whole.size() - remaining--];
      if (grouped && remaining > 0 && remaining % 3 == 0) text += ',';
    }
  };
  std::size_t placesLeft = places(left, 0, left.size());
  for (std::size_t i = 0; i < left.size(); ++i) {
    if (left[i] == '0' || left[i] == '#') {
      // Digits keep to the places counted from the right, so 1234 in "00-00" is "12-34", and 5 in
      // "#,##0" is written only at the last place.
      writeDownTo(--placesLeft);  // the first place also takes the digits that have none
    } else if (!separates(i)) {
      text += left[i];
    }
  }
  // A picture such as ".0" has no place on the left, so the 12 of 12.5 is written here, ahead of
  // the point.
  if (!right.empty()) writeDownTo(0);
  std::size_t written = 0;
  for (char c : right) {
    if (c == '0' || c == '#') {
      if (written < fraction.size()) text += fraction[written++];
    } else if (c != '.' || !fraction.empty()) {
      // The point is left out with an empty fraction: 3 in "0.##" is "3". Other signs stay.
      text += c;
    }
  }
  return text;
}

// Whether a number too far from 0 or too near to it could not be read.
bool IsHuge(std::string_view text) {
  const std::size_t mark = std::min(text.find_first_of("eE"), text.size());
  const std::string_view mantissa = text.substr(0, mark);
  const auto first = static_cast<double>(mantissa.find_first_of("123456789"));
  const auto point = static_cast<double>(std::min(mantissa.find('.'), mantissa.size()));
  // A double, because an exponent of any length then grows towards infinity instead of
  // overflowing.
  double exponent = 0;
  for (char c : text.substr(mark))
    if (c >= '0' && c <= '9') exponent = exponent * 10 + (c - '0');
  // Roughly the power of ten of the number, which is enough since the limits are far away: "1e999"
  // gives 1000, "1e-400" gives -399.
  return point - first + (text.find('-', mark) == std::string_view::npos ? exponent : -exponent) > 0;
}

// std::from_chars takes no plus sign. "+5" becomes "5", while "+-5" and a lone "+" stay as they
// are and fail there.
std::string_view WithoutPlus(std::string_view text) {
  return text.size() > 1 && text[0] == '+' && text[1] != '-' ? text.substr(1) : text;
}

template <class T>
std::optional<T> ParseReal(std::string_view text, OutOfRange rule) {
  text = WithoutPlus(text);
  // Leaves out the names of infinity and not-a-number.
  if (text.find_first_not_of("0123456789+-.eE") != std::string_view::npos) return std::nullopt;
  T value = 0;
  const char* end = text.data() + text.size();
  const auto [stop, error] = std::from_chars(text.data(), end, value);
  if (stop != end || error == std::errc::invalid_argument) return std::nullopt;
  if (error == std::errc() && std::isfinite(value)) return value;
  // A number too near to 0 gives 0 under either rule.
  if (!IsHuge(text)) return T(0);
  if (rule == OutOfRange::Fail) return std::nullopt;
  // std::from_chars leaves `value` untouched when out of range, so the sign in the text picks the
  // limit.
  return text[0] == '-' ? std::numeric_limits<T>::lowest() : std::numeric_limits<T>::max();
}

}  // namespace

std::string ToText(float value) {
  return std::isfinite(value) ? General(Shortest(value), 7) : NotFinite(value);
}
std::string ToText(double value) {
  return std::isfinite(value) ? General(Shortest(value), 15) : NotFinite(value);
}
std::string ToText(int value) { return std::to_string(value); }
std::string ToText(std::int64_t value) { return std::to_string(value); }

static Decimal Rounded(double value, int digits) {
  char text[32];
  // One digit stands before the point, so the precision is one less than the digits wanted.
  const auto end = std::to_chars(text, text + 32, value, std::chars_format::scientific, digits - 1).ptr;
  return Decimal(std::string(text, end));
}

std::string ToShortText(double value) {
  return std::isfinite(value) ? General(Rounded(value, 7), 7) : NotFinite(value);
}

std::string FormatNumber(float value, std::string_view format) {
  return std::isfinite(value) ? Fill(Shortest(value), format) : NotFinite(value);
}
// What lies beyond 15 digits is left from calculating, and must not decide which way to round.
std::string FormatNumber(double value, std::string_view format) {
  // 1.005 is held as slightly less. At 15 digits it is 1.005 again, and "F2" gives "1.01".
  return std::isfinite(value) ? Fill(Rounded(value, 15), format) : NotFinite(value);
}
std::string FormatNumber(int value, std::string_view format) {
  return FormatNumber(std::int64_t{value}, format);
}
std::string FormatNumber(std::int64_t value, std::string_view format) {
  // Goes by way of text, as a double cannot hold every 64-bit integer exactly.
  return Fill(Decimal(std::to_string(value)), format);
}

std::optional<std::int64_t> ParseInt64(std::string_view text, OutOfRange rule) {
  text = WithoutPlus(text);
  std::int64_t value = 0;
  const char* end = text.data() + text.size();
  const auto [stop, error] = std::from_chars(text.data(), end, value);
  if (stop != end || error == std::errc::invalid_argument) return std::nullopt;
  if (error == std::errc()) return value;
  if (rule == OutOfRange::Fail) return std::nullopt;
  return text[0] == '-' ? std::numeric_limits<std::int64_t>::min() : std::numeric_limits<std::int64_t>::max();
}
std::optional<float> ParseFloat(std::string_view text, OutOfRange rule) {
  return ParseReal<float>(text, rule);
}
std::optional<double> ParseDouble(std::string_view text, OutOfRange rule) {
  return ParseReal<double>(text, rule);
}

}  // namespace Engine
