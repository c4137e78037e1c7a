/*
 * Converts between ticks, calendar parts, Unix seconds and text. FromParts and Parts do the
 * calendar work, and FloorDivide splits ticks into whole days or seconds, also before year 1. The
 * two readers run a Scanner over the text and look at its `good` flag once at the end, so a failed
 * step needs no handling where it happens. Format and ParseLocal walk their pattern with the same
 * function and table and so agree on what it means. The system's time zone rules come in only
 * through LocalParts and ParseLocal.
 */
#include "Engine/Core/DateTime.h"

#include <chrono>
#include <cmath>
#include <ctime>

#include "Engine/Core/Errors.h"

namespace Engine {
namespace {

constexpr int64_t ticksPerSecond = TimeSpan::ticksPerSecond;
constexpr int64_t ticksPerDay = ticksPerSecond * 86400;
constexpr int daysToUnix = 719162;  // from 0001-01-01 to 1970-01-01
constexpr int64_t secondsToUnix = int64_t(daysToUnix) * 86400;

// The end of year 9999, the last one that ISO texts can hold.
constexpr int64_t endOfTime = int64_t(3652059) * ticksPerDay;

// Rounds down for a positive `b`, where plain division rounds toward zero: for -1 and 10 the
// quotient is 0, the negative remainder takes one off, and the result is -1.
int64_t FloorDivide(int64_t a, int64_t b) { return a / b - (a % b < 0); }

constexpr std::string_view months[] = {"January", "February", "March",     "April",   "May",      "June",
                                       "July",    "August",   "September", "October", "November", "December"};
constexpr std::string_view weekdays[] = {"Sunday",   "Monday", "Tuesday", "Wednesday",
                                         "Thursday", "Friday", "Saturday"};

// `text` is both what a pattern is matched against and, by its length, the number of digits. The
// member pointer lets Format read and ParseLocal fill the same field.
struct PatternPart {
  std::string_view text;
  int DateParts::*field;
};
constexpr PatternPart patternParts[] = {{"yyyy", &DateParts::year}, {"MM", &DateParts::month},
                                        {"dd", &DateParts::day},    {"HH", &DateParts::hour},
                                        {"mm", &DateParts::minute}, {"ss", &DateParts::second}};

// Calls `part` for each known piece of the pattern and `other` for each other character.
template <class Part, class Other>
void WalkPattern(std::string_view pattern, Part part, Other other) {
  while (!pattern.empty()) {
    // No piece is the start of another, so the order of the table does not matter. Case tells MM
    // from mm, and a lone "d" is a plain character.
    auto known = std::find_if(std::begin(patternParts), std::end(patternParts),
                              [&](const PatternPart& p) { return pattern.starts_with(p.text); });
    if (known == std::end(patternParts)) {
      other(pattern[0]);
      pattern.remove_prefix(1);
    } else {
      part(*known);
      pattern.remove_prefix(known->text.size());
    }
  }
}

void AppendPadded(std::string& text, int number, size_t width) {
  std::string digits = std::to_string(number);
  // Fills up on the left and never cuts: 7 in width 2 becomes "07", while 12345 in width 4 stays
  // whole.
  if (digits.size() < width) text.append(width - digits.size(), '0');
  text += digits;
}

// Takes pieces off the front of a text; remembers whether all of them were there.
struct Scanner {
  std::string_view rest;
  bool good = true;

  // A miss takes nothing and leaves `good` alone, which suits optional pieces; Expect is for those
  // that must be there.
  bool Accept(char c) {
    if (rest.empty() || rest[0] != c) return false;
    rest.remove_prefix(1);
    return true;
  }
  void Expect(char c) { good &= Accept(c); }
  // Takes exactly `count` digits, without sign or space. After a miss the 0 is only a filler,
  // since `good` stays false from then on.
  int Digits(size_t count) {
    int number = 0;
    for (size_t i = 0; i < count; ++i) {
      if (rest.empty() || rest[0] < '0' || rest[0] > '9') {
        good = false;
        return 0;
      }
      number = number * 10 + (rest[0] - '0');
      rest.remove_prefix(1);
    }
    return number;
  }
  // Tenths, hundredths and so on, as ticks; digits beyond those are dropped.
  int Fraction() {
    // At least one digit has to follow the point. ".25" gives 2 * 1000000 here and 5 * 100000 in
    // the loop, 2500000 ticks in all. After the seventh digit `unit` is 0, so further digits are
    // taken but add nothing.
    int ticks = Digits(1) * int(ticksPerSecond / 10);
    for (int unit = ticksPerSecond / 100; !rest.empty() && rest[0] >= '0' && rest[0] <= '9'; unit /= 10)
      ticks += Digits(1) * unit;
    return ticks;
  }
};

}  // namespace

TimeSpan TimeSpan::Seconds(double seconds) {
  // NaN would pass through the clamp below, and rounding it has no defined result.
  if (std::isnan(seconds)) return {};
  // The bounds lie just inside the range of int64_t, about 9.22e18, so huge and infinite lengths
  // are cut off before they are rounded.
  return {std::llround(std::clamp(seconds * ticksPerSecond, -9.2e18, 9.2e18))};
}

DateTime DateTime::UtcNow() {
  using Ticks = std::chrono::duration<int64_t, std::ratio<1, ticksPerSecond>>;
  auto now = std::chrono::system_clock::now().time_since_epoch();
  return {std::chrono::duration_cast<Ticks>(now).count() + secondsToUnix * ticksPerSecond};
}

DateTime DateTime::FromParts(const DateParts& p) {
  std::chrono::year_month_day date(std::chrono::year(p.year), std::chrono::month(unsigned(p.month)),
                                   std::chrono::day(unsigned(p.day)));
  // date.ok() knows the lengths of months and leap years: 29 February passes in 2024 and fails in
  // 2023. Second 60 is refused, and `weekday` is not looked at.
  bool valid = p.year >= 1 && p.year <= 9999 && date.ok() && p.hour >= 0 && p.hour < 24 && p.minute >= 0 &&
               p.minute < 60 && p.second >= 0 && p.second < 60 && p.ticks >= 0 && p.ticks < ticksPerSecond;
  if (!valid) throw ArgumentError("There is no such date or time.");
  int64_t days = std::chrono::sys_days(date).time_since_epoch().count() + daysToUnix;
  return {((days * 24 + p.hour) * 60 + p.minute) * 60 * ticksPerSecond + p.second * ticksPerSecond + p.ticks};
}

DateTime DateTime::FromUnixSeconds(int64_t seconds) { return {(seconds + secondsToUnix) * ticksPerSecond}; }
int64_t DateTime::ToUnixSeconds() const { return FloorDivide(ticks, ticksPerSecond) - secondsToUnix; }
int DateTime::DayNumber() const { return int(FloorDivide(ticks, ticksPerDay)); }

DateParts DateTime::Parts() const {
  std::chrono::year_month_day date{std::chrono::sys_days(std::chrono::days(DayNumber() - daysToUnix))};
  // The day was rounded down, so this is never negative, and the time of day comes out right
  // before year 1 too.
  int64_t inDay = ticks - DayNumber() * ticksPerDay;
  int seconds = int(inDay / ticksPerSecond);
  // Day 0 is a Monday, so the weekday adds 1 to the day number. The further 7 keeps the result
  // within 0 to 6 for negative days.
  return {int(date.year()),
          int(unsigned(date.month())),
          int(unsigned(date.day())),
          seconds / 3600,
          seconds / 60 % 60,
          seconds % 60,
          int(inDay % ticksPerSecond),
          ((DayNumber() + 1) % 7 + 7) % 7};
}

DateParts DateTime::LocalParts() const {
  std::time_t seconds = ToUnixSeconds();
  std::tm local{};
  localtime_r(&seconds, &local);
  // West of Greenwich an unset time would fall before the first year.
  if (local.tm_year + 1900 < 1) return DateTime().Parts();
  // time_t holds whole seconds only, so the fraction comes from the universal parts.
  return {local.tm_year + 1900, local.tm_mon + 1, local.tm_mday, local.tm_hour,
          local.tm_min,         local.tm_sec,     Parts().ticks, local.tm_wday};
}

DateTime DateTime::FromIso(std::string_view text) {
  Scanner scan{text};
  DateParts p;
  p.year = scan.Digits(4);
  scan.Expect('-');
  p.month = scan.Digits(2);
  scan.Expect('-');
  p.day = scan.Digits(2);
  int offset = 0;
  // A date alone means midnight in universal time.
  if (scan.Accept('T') || scan.Accept(' ')) {
    p.hour = scan.Digits(2);
    scan.Expect(':');
    p.minute = scan.Digits(2);
    if (scan.Accept(':')) {
      p.second = scan.Digits(2);
      if (scan.Accept('.')) p.ticks = scan.Fraction();
    }
    // The offset is how far the written clock is ahead, so it is subtracted later: 10:00+02:30
    // gives 150 minutes and becomes 07:30. Its colon may be missing. Without any offset the time
    // counts as universal.
    int sign = scan.Accept('+') ? 1 : scan.Accept('-') ? -1 : 0;
    if (sign) {
      offset = sign * scan.Digits(2) * 60;
      scan.Accept(':');
      offset += sign * scan.Digits(2);
    } else {
      scan.Accept('Z');
    }
  }
  if (scan.good && scan.rest.empty()) try {
      const DateTime time = FromParts(p) - TimeSpan::Minutes(offset);
      // Checked after the offset is applied, which can push a valid date over either end: the
      // first hour of year 1 at +02:00 lies before tick 0.
      if (time.ticks >= 0 && time.ticks < endOfTime) return time;
    } catch (const ArgumentError&) {
    }
  throw FormatError("\"" + std::string(text) + "\" is no time.");
}

std::string DateTime::ToIso() const {
  const DateParts parts = DateTime{std::clamp<int64_t>(ticks, 0, endOfTime - 1)}.Parts();
  std::string text = Format(parts, "yyyy-MM-ddTHH:mm:ss");
  if (parts.ticks) {
    text += '.';
    // Leading zeros carry the value here: 1234 ticks are ".0001234".
    AppendPadded(text, parts.ticks, 7);
  }
  return text + 'Z';
}

std::string DateTime::Format(const DateParts& parts, std::string_view pattern) {
  std::string text;
  WalkPattern(
      pattern, [&](const PatternPart& part) { AppendPadded(text, parts.*part.field, part.text.size()); },
      [&](char c) { text += c; });
  return text;
}

DateTime DateTime::ParseLocal(std::string_view text, std::string_view pattern) {
  Scanner scan{text};
  DateParts parts;
  WalkPattern(
      pattern, [&](const PatternPart& part) { parts.*part.field = scan.Digits(part.text.size()); },
      [&](char c) { scan.Expect(c); });
  if (scan.good && scan.rest.empty()) try {
      // Called only for its checks. mktime would accept 30 February and quietly turn it into a day
      // in March.
      FromParts(parts);
      std::tm local{};
      local.tm_year = parts.year - 1900;
      local.tm_mon = parts.month - 1;
      local.tm_mday = parts.day;
      local.tm_hour = parts.hour;
      local.tm_min = parts.minute;
      local.tm_sec = parts.second;
      // Lets mktime find out whether daylight saving time holds at that date.
      local.tm_isdst = -1;
      return FromUnixSeconds(std::mktime(&local));
    } catch (const ArgumentError&) {
    }
  throw FormatError("\"" + std::string(text) + "\" is no time of the form " + std::string(pattern) + ".");
}

std::string DateTime::ShortDate(const DateParts& parts) { return Format(parts, "MM/dd/yyyy"); }
std::string DateTime::LongDate(const DateParts& parts) {
  // The weekday is taken as given, not worked out from the date, so parts filled in by hand need
  // it set. It must be 0 to 6, and the month 1 to 12.
  std::string text(weekdays[parts.weekday]);
  text += ", ";
  AppendPadded(text, parts.day, 2);
  text += ' ';
  text += months[parts.month - 1];
  return text + Format(parts, " yyyy");
}

}  // namespace Engine
