#pragma once

#include <functional>
#include <string>

#include "Engine/Core/DateTime.h"

// The game's clock: the device's universal time plus an offset from the save, in
// seconds since the start of year 1. Timers compare with it, so they run on while
// the game stands still or is closed. It does not go back in a run; a new one begins
// with what the device says.
namespace Kelbo::TimeUtility {

double GetTime();
// A time that is yet to come counts as now: it was noted by a clock that was ahead.
double PastTime(double time);
// Today at 0:00; a day of the game is one of this clock.
Engine::DateTime GetDate();
double startOfDay();
double startOfNextDay();

// Names a day in saves; differs from that of every other day.
int DayHash(Engine::DateTime date);
inline int TodayHash() { return DayHash(GetDate()); }

// Takes the offset from the save.
void Load();
void AddTimeOffset(float seconds);

// "1h 2m": at most so many units, leaving out empty ones unless they are forced.
std::string GetTimeString(float seconds, int maxComponents, bool forceShowEmptyComponents = false);
std::string GetTimeString(Engine::TimeSpan span, int maxComponents, bool forceShowEmptyComponents = false);

// In place of the device's clock, for tests and simulated runs.
void SetDeviceClock(std::function<Engine::DateTime()> clock);

}  // namespace Kelbo::TimeUtility
