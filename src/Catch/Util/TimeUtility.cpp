/*
 * Gives the game its own clock: the device's UTC time, plus what the device was set back in this
 * run, plus a saved offset. The current time, the date and the day's limits all come from Now. The
 * clock's state belongs to the App, and its offset stays 0 until Load takes it from the save or
 * AddTimeOffset changes it. GetTimeString turns durations into short texts.
 */
#include "Catch/Util/TimeUtility.h"

#include "Catch/SaveLoad/SaveLoadController.h"
#include "Catch/Util/GeneralPlayerData.h"
#include "Engine/Core/App.h"
#include "Engine/Text/Numbers.h"

namespace Kelbo {

using Engine::DateTime;
using Engine::TimeSpan;

namespace {

struct GameClock {
  std::function<DateTime()> device = DateTime::UtcNow;
  float offset = 0;
  int64_t last = 0, lost = 0;  // ticks; by how much the device was set back in this run
};

GameClock& Clock() {
  Engine::App& app = Engine::App::Current();
  GameClock* clock = app.FindSystem<GameClock>();
  return clock ? *clock : app.AddSystem<GameClock>();
}

// Never goes back while the game runs: much of what lives in the world waits for a time.
DateTime Now() {
  GameClock& clock = Clock();
  const int64_t device = clock.device().ticks;
  // If the last reading was 100 and the device now says 70, lost grows by 30 and the result stays
  // 100; a reading of 75 then gives 105. Normal progress adds 0.
  clock.lost += std::max(clock.last - device, int64_t(0));
  clock.last = device;
  return DateTime{device + clock.lost} + TimeSpan::Seconds(double(clock.offset));
}
double Seconds(DateTime time) { return double(time.ticks) * 0.0000001; }

constexpr int64_t ticksPerDay = 86400 * TimeSpan::ticksPerSecond;

}  // namespace

double TimeUtility::GetTime() { return Seconds(Now()); }
// A moment that lies ahead counts as now.
double TimeUtility::PastTime(double time) { return std::min(time, GetTime()); }
DateTime TimeUtility::GetDate() {
  const int64_t now = Now().ticks;
  // The remainder is the time since midnight, so days change by UTC and not by the player's time
  // zone.
  return {now - now % ticksPerDay};
}
double TimeUtility::startOfDay() { return Seconds(GetDate()); }
double TimeUtility::startOfNextDay() { return Seconds({GetDate().ticks + ticksPerDay}); }

// Folds the upper half of the ticks into the lower. Two moments of one day generally differ, so
// cut dates with GetDate before comparing.
int TimeUtility::DayHash(DateTime date) { return int(uint32_t(date.ticks) ^ uint32_t(date.ticks >> 32)); }

void TimeUtility::Load() { Clock().offset = SaveLoadController::Get<GeneralPlayerData>()->timeOffset; }

void TimeUtility::AddTimeOffset(float seconds) {
  // The right side is worked out first, so the running clock and the save get the same sum.
  SaveLoadController::Get<GeneralPlayerData>()->Edit()->timeOffset = Clock().offset += seconds;
}

void TimeUtility::SetDeviceClock(std::function<DateTime()> clock) {
  Clock().device = std::move(clock);
  // Without this a new clock that is behind the former would count as set back.
  Clock().last = Clock().lost = 0;
}

std::string TimeUtility::GetTimeString(float seconds, int maxComponents, bool forceShowEmptyComponents) {
  // Rounds to milliseconds before the fraction is cut, so 59.9999 gives "1m 0s" and not "59s".
  const TimeSpan span = TimeSpan::Seconds(std::nearbyint(double(seconds) * 1000) / 1000);
  return GetTimeString(span, maxComponents, forceShowEmptyComponents);
}

std::string TimeUtility::GetTimeString(TimeSpan span, int maxComponents, bool forceShowEmptyComponents) {
  const int64_t seconds = span.ticks / TimeSpan::ticksPerSecond;
  const std::pair<int64_t, char> parts[] = {
      {seconds / 86400, 'd'}, {seconds / 3600 % 24, 'h'}, {seconds / 60 % 60, 'm'}, {seconds % 60, 's'}};
  std::string text;
  int written = 0, unitsFromHere = int(std::size(parts));
  for (const auto& [count, letter] : parts) {
    // Seconds are forced so that zero gives "0s". Other empty units are forced only if all units
    // from there on fit: 3605 seconds with three components give "1h 0m 5s", without the days.
    const bool isForced = letter == 's' || (forceShowEmptyComponents && maxComponents >= unitsFromHere);
    --unitsFromHere;
    // Smaller units are dropped, not rounded: 90061 seconds with two components give "1d 1h".
    if (written >= maxComponents || (count <= 0 && !isForced)) continue;
    if (written++) text += ' ';
    text += Engine::ToText(count) + letter;
  }
  return text;
}

}  // namespace Kelbo
