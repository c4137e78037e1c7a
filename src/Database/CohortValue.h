/*
 * Picks a setting by the cohort that ABTestManager gives this user for a test. Value searches the
 * listed entries in order at each call and falls back to the default, so no choice is stored here.
 */
#pragma once

#include "Database/ABTest.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"

namespace Kelbo {

// A setting that may differ for the cohorts of an experiment.
template <class T>
class CohortValue : public Engine::Asset {
 public:
  struct Entry {
    static void Describe(Engine::Fields<Entry>& f) {
      f.Field("cohort", &Entry::cohort).Field("value", &Entry::value);
    }
    std::shared_ptr<Cohort> cohort;
    T value{};
  };

  static void Describe(Engine::Fields<CohortValue>& f) {
    f.Field("test", &CohortValue::test)
        .Field("defaultValue", &CohortValue::defaultValue)
        .Field("values", &CohortValue::values);
  }

  std::shared_ptr<ABTest> test;  // null: always the default
  T defaultValue{};
  std::vector<Entry> values;

  // What holds for this device.
  T Value() const {
    if (!test) return defaultValue;
    auto cohort = StateOf<ABTestManager>()->GetUserCohort(test);
    // Cohorts are compared by pointer, so an entry must share the very object the manager returns.
    // The first match wins; a user without a cohort gets the default.
    for (const Entry& entry : values)
      if (cohort && entry.cohort == cohort) return entry.value;
    return defaultValue;
  }
};

class BoolCohortValue : public CohortValue<bool> {};
class FloatCohortValue : public CohortValue<float> {};
class IntCohortValue : public CohortValue<int> {};
class StringCohortValue : public CohortValue<std::string> {};

}  // namespace Kelbo
