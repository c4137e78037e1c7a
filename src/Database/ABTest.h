#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Core/OrderedMap.h"
#include "Foundation/StatefulObject.h"

namespace Kelbo {

// One of the groups into which an experiment splits the players.
class Cohort : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<Cohort>& f);
  std::string guid;
  std::string displayName;
};

struct CohortWeight {
  static void Describe(Engine::Fields<CohortWeight>& f);
  std::shared_ptr<Cohort> cohort;
  int weight = 1;
};

class ABTest : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<ABTest>& f);
  std::string guid;
  std::string displayName;
  std::vector<CohortWeight> cohorts;

  // Drawn by weight; null where there are none.
  std::shared_ptr<Cohort> GetRandomCohort() const;
  std::shared_ptr<Cohort> FindCohort(std::string_view cohortGuid) const;
};

// The running experiments. A device gets a cohort the first time that it sees one
// and keeps it.
class ABTestManager : public StatefulObject {
 public:
  static void Describe(Engine::Fields<ABTestManager>& f);
  std::vector<std::shared_ptr<ABTest>> activeABTests;

  // Draws where the device has none, or has forgotten it.
  void OnLoaded() override;

  // Null where this device has none.
  std::shared_ptr<Cohort> GetUserCohort(const std::shared_ptr<ABTest>& test) const;
  // For reports: the names of all, without anything between them.
  std::string GetActiveABTestNames() const;
  std::string GetActiveCohortNames() const;
  void SetAnalyticsUserProperties() const;

 private:
  Engine::OrderedMap<std::shared_ptr<ABTest>, std::shared_ptr<Cohort>> _userCohorts;
};

}  // namespace Kelbo
