#pragma once

#include <compare>
#include <cstdint>
#include <string>
#include <string_view>

namespace Engine {

// A length of time, exact to 100 nanoseconds.
struct TimeSpan {
  static constexpr int64_t ticksPerSecond = 10'000'000;

  int64_t ticks = 0;

  static TimeSpan Seconds(double seconds);
  static TimeSpan Minutes(double minutes) { return Seconds(minutes * 60); }
  static TimeSpan Hours(double hours) { return Seconds(hours * 3600); }
  static TimeSpan Days(double days) { return Seconds(days * 86400); }

  double TotalSeconds() const { return double(ticks) / ticksPerSecond; }
  double TotalHours() const { return TotalSeconds() / 3600; }

  auto operator<=>(const TimeSpan&) const = default;
};

struct DateParts {
  int year = 1;
  int month = 1;
  int day = 1;
  int hour = 0;
  int minute = 0;
  int second = 0;
  int ticks = 0;    // 100-nanosecond units within the second
  int weekday = 0;  // 0 is Sunday; only read, never needed to make a time
};

// An instant in universal time: 100-nanosecond ticks since the start of year 1.
// An unset time is that start.
struct DateTime {
  int64_t ticks = 0;

  static DateTime UtcNow();
  // Throws ArgumentError for a date that does not exist.
  static DateTime FromParts(const DateParts& parts);
  static DateTime FromUnixSeconds(int64_t seconds);
  // Reads ISO 8601 text, with or without time, fraction and offset; throws FormatError.
  static DateTime FromIso(std::string_view text);

  bool IsSet() const { return ticks != 0; }
  int64_t ToUnixSeconds() const;
  DateParts Parts() const;
  // The same instant on the clock of the player's place.
  DateParts LocalParts() const;
  // Whole days since the start of year 1.
  int DayNumber() const;

  // "2024-05-01T10:20:30.1234567Z"; the fraction only where there is one. What lies
  // outside the years 1 to 9999 becomes the first or last instant in them.
  std::string ToIso() const;
  // Patterns of yyyy, MM, dd, HH, mm, ss and other characters, which stay.
  std::string Format(std::string_view pattern) const { return Format(Parts(), pattern); }
  static std::string Format(const DateParts& parts, std::string_view pattern);
  // Reads exactly what Format writes, as a time of the player's place; throws FormatError.
  static DateTime ParseLocal(std::string_view text, std::string_view pattern);
  // "05/01/2024" and "Wednesday, 01 May 2024"
  static std::string ShortDate(const DateParts& parts);
  static std::string LongDate(const DateParts& parts);

  DateTime operator+(TimeSpan span) const { return {ticks + span.ticks}; }
  DateTime operator-(TimeSpan span) const { return {ticks - span.ticks}; }
  TimeSpan operator-(DateTime other) const { return {ticks - other.ticks}; }
  auto operator<=>(const DateTime&) const = default;
};

}  // namespace Engine
