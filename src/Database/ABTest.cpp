/*
 * Puts this device into one cohort of each running experiment and reports the choice. Loading
 * fills a map from experiment to cohort, out of the device's preferences or by a draw, and writes
 * the result back. The other methods of the manager only read, so cohorts are known only after
 * loading.
 */
#include "Database/ABTest.h"

#include "Engine/Core/App.h"
#include "Engine/Core/Fields.h"
#include "Engine/Core/Preferences.h"
#include "Foundation/RandomChoice.h"
#include "Services/AnalyticsLog.h"

namespace Kelbo {

void Cohort::Describe(Engine::Fields<Cohort>& f) {
  f.Field("guid", &Cohort::guid).Field("displayName", &Cohort::displayName);
}

void CohortWeight::Describe(Engine::Fields<CohortWeight>& f) {
  f.Field("cohort", &CohortWeight::cohort).Field("weight", &CohortWeight::weight);
}

void ABTest::Describe(Engine::Fields<ABTest>& f) {
  f.Field("guid", &ABTest::guid)
      .Field("displayName", &ABTest::displayName)
      .Field("cohorts", &ABTest::cohorts);
}

std::shared_ptr<Cohort> ABTest::GetRandomCohort() const {
  if (cohorts.empty()) return nullptr;
  std::vector<float> weights;
  // In the order of the cohorts, since the draw matches them by position: weights 1 and 3 give
  // chances of a quarter and three quarters.
  for (const CohortWeight& entry : cohorts) weights.push_back(float(entry.weight));
  return SampleWeighted(cohorts, weights).cohort;
}

std::shared_ptr<Cohort> ABTest::FindCohort(std::string_view cohortGuid) const {
  return Find(cohorts, [&](const CohortWeight& entry) { return entry.cohort->guid == cohortGuid; }).cohort;
}

void ABTestManager::Describe(Engine::Fields<ABTestManager>& f) {
  f.Field("activeABTests", &ABTestManager::activeABTests);
}

void ABTestManager::OnLoaded() {
  Engine::Preferences& device = Engine::App::Current().preferences;
  // A second load starts afresh, so experiments that no longer run drop out.
  _userCohorts.Clear();
  for (const auto& test : activeABTests) {
    // Saved under the experiment's guid is the cohort's guid. If that cohort has been taken out of
    // the experiment, a new one is drawn.
    auto cohort = test->FindCohort(device.GetText(test->guid));
    if (!cohort) cohort = test->GetRandomCohort();
    // An experiment without cohorts stays out of the map, and nothing is saved for it.
    if (!cohort) continue;
    _userCohorts.Set(test, cohort);
    device.SetText(test->guid, cohort->guid);
  }
}

std::shared_ptr<Cohort> ABTestManager::GetUserCohort(const std::shared_ptr<ABTest>& test) const {
  return GetOrDefault(_userCohorts, test);
}

std::string ABTestManager::GetActiveABTestNames() const {
  std::string names;
  for (const auto& test : activeABTests) names += test->displayName;
  return names;
}

std::string ABTestManager::GetActiveCohortNames() const {
  std::string names;
  // Experiments without a cohort are missing here, though their names are in the list above.
  for (const auto& [test, cohort] : _userCohorts) names += cohort->displayName;
  return names;
}

void ABTestManager::SetAnalyticsUserProperties() const {
  auto& analytics = Engine::App::Current().System<Services::AnalyticsLog>();
  for (const auto& [test, cohort] : _userCohorts)
    analytics.SetUserProperty(test->displayName, cohort->displayName);
}

}  // namespace Kelbo
