/*
 * Decides which reminders are due and after how many seconds. PNManager asks a trigger
 * ShouldTrigger first, then TimeUntilTriggered, and then builds the text, which takes its {0} from
 * Subject. The triggers here keep no results: each call looks again at the buffs, building slots
 * or forecast. A missing handler or controller counts as nothing to remind of.
 */
#include "Catch/Reminders/PushNotification.h"

#include <cmath>

#include "Catch/Buffs/PlayerBuffHandler.h"
#include "Catch/Buildings/BuildingSave.h"
#include "Catch/Buildings/CatchBuildingSlot.h"
#include "Catch/Buildings/Generator.h"
#include "Catch/Features/FeatureController.h"
#include "Catch/Util/TimeUtility.h"
#include "Catch/Weather/WeatherController.h"
#include "Catch/Weather/WeatherData.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Text/Format.h"

namespace Kelbo {

void SimpleTimerTrigger::Describe(Engine::Fields<SimpleTimerTrigger>& f) {
  f.Field("time", &SimpleTimerTrigger::time);
}
void PushNotification::Describe(Engine::Fields<PushNotification>& f) {
  f.Field("header", &PushNotification::header)
      .Field("text", &PushNotification::_text)
      .Field("smallIcon", &PushNotification::smallIcon)
      .Field("largeIcon", &PushNotification::largeIcon)
      .Field("intentKey", &PushNotification::intentKey)
      .Field("trigger", &PushNotification::trigger);
}

std::string PushNotification::text() const { return Engine::Format(_text, trigger->Subject()); }

// Rounded to the nearest whole second: 3600.7 left gives 3601.
static int UntilTomorrow() {
  return int(std::nearbyint(TimeUtility::startOfNextDay() - TimeUtility::GetTime()));
}

bool BuffWheelRefreshTrigger::ShouldTrigger() const {
  const auto* buffs = PlayerBuffHandler::Instance();
  return buffs && buffs->buffsRemaining() <= 0;
}
int BuffWheelRefreshTrigger::TimeUntilTriggered() const { return UntilTomorrow(); }

// ---- Upgrades

static double EndOfUpgrade(const CatchBuildingSlot& slot) {
  // A slot without a generator or a save gives 0, which is not after the present time, so
  // FirstUpgrade passes over it. Otherwise the end is start plus duration: 1000 and 600 give 1600.
  const auto generator = std::dynamic_pointer_cast<Generator>(slot.building);
  return generator && slot.buildingSave()
             ? slot.buildingSave()->upgradeTimestamp + double(generator->upgradeInfo.time)
             : 0;
}

// Null while there is none.
static const CatchBuildingSlot* FirstUpgrade() {
  const CatchBuildingSlot* first = nullptr;
  // Finished upgrades are left out, and the earliest start wins, not the earliest end: at 1100, an
  // upgrade from 1000 to 1600 is taken before one from 1050 to 1200.
  for (const auto* slot : Engine::App::Current().scenes.FindAll<CatchBuildingSlot>())
    if (EndOfUpgrade(*slot) > TimeUtility::GetTime() &&
        (!first || slot->buildingSave()->upgradeTimestamp < first->buildingSave()->upgradeTimestamp))
      first = slot;
  return first;
}

bool BuildingUpgradeEventTrigger::ShouldTrigger() const { return FirstUpgrade(); }
// To be called only once ShouldTrigger has said yes, as the result of FirstUpgrade is dereferenced
// here without a check.
int BuildingUpgradeEventTrigger::TimeUntilTriggered() const {
  return int(std::nearbyint(EndOfUpgrade(*FirstUpgrade()) - TimeUtility::GetTime()));
}
std::string BuildingUpgradeEventTrigger::Subject() const {
  const auto* slot = FirstUpgrade();
  return slot ? slot->building->title : "";
}

// ---- Weather

// Null if it is nothing special.
static std::shared_ptr<WeatherData> Tomorrow() {
  const auto* features = FeatureController::Instance();
  const auto* controller = WeatherController::Instance();
  if (!controller || !features || !features->IsFeatureUnlocked(Feature::Weather)) return nullptr;
  const auto forecast = controller->GetForecast(1);
  // An empty forecast and the default weather both give null, which keeps the trigger silent.
  return forecast.empty() || forecast[0].weather == controller->defaultWeather ? nullptr
                                                                               : forecast[0].weather;
}

bool WeatherEventTrigger::ShouldTrigger() const { return Tomorrow() != nullptr; }
int WeatherEventTrigger::TimeUntilTriggered() const { return UntilTomorrow(); }
std::string WeatherEventTrigger::Subject() const {
  const auto weather = Tomorrow();
  return weather ? weather->title : "";
}

}  // namespace Kelbo
