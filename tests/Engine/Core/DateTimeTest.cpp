/*
 * Checks how times are read from text, written, counted in days and seconds and shown on a local
 * clock. Text with an offset is turned into UTC on reading, and LocalParts turns UTC into the zone
 * named by TZ. Times stay within the years 1 to 9999: text beyond them is refused, while sums are
 * held at the nearest end.
 */
#include <gmock/gmock.h>

#include <cstdlib>
#include <ctime>

#include "Engine/Core/DateTime.h"
#include "Engine/Core/Errors.h"

using namespace Engine;

TEST(DateTime, ReadsAndWritesIsoText) {
  struct Case {
    const char* text;
    const char* canonical;
  };
  // The case with an offset crosses a year: 00:30 at +02:00 is 22:30 UTC on the day before. Its
  // eighth decimal is cut off and not rounded, since a time holds seven.
  for (Case c :
       {Case{"0001-01-01T00:00:00Z", "0001-01-01T00:00:00Z"}, Case{"2024-02-29", "2024-02-29T00:00:00Z"},
        Case{"1969-12-31T23:59:59.5Z", "1969-12-31T23:59:59.5000000Z"},
        Case{"2024-05-01 10:20", "2024-05-01T10:20:00Z"},
        Case{"2024-01-01T00:30:00.12345678+02:00", "2023-12-31T22:30:00.1234567Z"},
        Case{"9999-12-31T23:59:59.9999999Z", "9999-12-31T23:59:59.9999999Z"}})
    EXPECT_EQ(DateTime::FromIso(c.text).ToIso(), c.canonical);
  // The last two are well formed, but their offsets push them out of the years 1 to 9999.
  for (const char* text : {"", "2023-02-29", "2024-13-01", "2024-05-01T24:00", "2024-05-01x", "24-5-1",
                           "0001-01-01T00:00:00+05:00", "9999-12-31T23:00:00-05:00"})
    EXPECT_THROW(DateTime::FromIso(text), FormatError) << text;
  // What is written can be read, whatever was added to a time.
  EXPECT_EQ((DateTime() - TimeSpan::Days(1)).ToIso(), "0001-01-01T00:00:00Z");
  EXPECT_EQ((DateTime::FromIso("9999-12-31") + TimeSpan::Days(9)).ToIso(), "9999-12-31T23:59:59.9999999Z");
}

TEST(DateTime, CountsDaysAndSeconds) {
  DateTime epoch = DateTime::FromUnixSeconds(0);
  EXPECT_EQ(epoch.ToIso(), "1970-01-01T00:00:00Z");
  // Weekdays count from Sunday as 0, so this is a Thursday.
  EXPECT_EQ(epoch.Parts().weekday, 4);
  EXPECT_EQ(DateTime().DayNumber(), 0);
  // Days are rounded down, also before 1970: half a second earlier belongs to the previous day.
  EXPECT_EQ((epoch - TimeSpan::Seconds(0.5)).DayNumber(), epoch.DayNumber() - 1);
  EXPECT_EQ((epoch + TimeSpan::Days(1.5) - epoch).TotalHours(), 36);
  EXPECT_NEAR(double(DateTime::UtcNow().ToUnixSeconds()), double(std::time(nullptr)), 2);
}

TEST(DateTime, ShowsAndReadsThePlayersClock) {
  setenv("TZ", "EST5EDT,M3.2.0,M11.1.0", 1);
  tzset();
  DateTime summer = DateTime::FromIso("2024-07-01T02:03:04Z");
  DateParts local = summer.LocalParts();
  // July has summer time, four hours behind UTC, so 02:03:04 falls on the evening before.
  EXPECT_EQ(DateTime::Format(local, "dd/MM/yyyy HH:mm:ss"), "30/06/2024 22:03:04");
  EXPECT_EQ(DateTime::LongDate(local), "Sunday, 30 June 2024");
  EXPECT_EQ(DateTime::ShortDate(local), "06/30/2024");
  EXPECT_EQ(DateTime::ParseLocal("20240630220304", "yyyyMMddHHmmss"), summer);
  EXPECT_THROW(DateTime::ParseLocal("2024063022030", "yyyyMMddHHmmss"), FormatError);
  // Five hours behind UTC would lie before year 1, so the local time is held at its first day.
  EXPECT_EQ(DateTime::ShortDate(DateTime().LocalParts()), "01/01/0001");
  unsetenv("TZ");
  tzset();
}
