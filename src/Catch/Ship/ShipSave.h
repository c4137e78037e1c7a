#pragma once

#include <string>
#include <vector>

#include "Catch/SaveLoad/SaveObject.h"

namespace Kelbo {

class ShipComponentTierSave : public SaveSubObject {
 public:
  static void Describe(Engine::Fields<ShipComponentTierSave>& f);

  std::string guid;
  std::vector<int> paidCosts;  // places in the tier's list of costs
};

class ShipComponentSave : public SaveSubObject {
 public:
  static void Describe(Engine::Fields<ShipComponentSave>& f);

  std::string guid;
  int tier = 0;
  bool unlocked = false;
  SaveList<ShipComponentTierSave> tiers;

  void VisitSubObjects(const Visitor& visitor) const override { tiers.Visit(visitor); }
};

class ShipSave : public SaveSubObject {
 public:
  static void Describe(Engine::Fields<ShipSave>& f);

  std::string guid;
  int tier = 0;
  bool complete = false;
  SaveList<ShipComponentSave> data;

  void VisitSubObjects(const Visitor& visitor) const override { data.Visit(visitor); }
};

class ShipCollection : public SaveObject {
 public:
  static void Describe(Engine::Fields<ShipCollection>& f);

  int tier = 0;
  SaveList<ShipSave> data;

  void VisitSubObjects(const Visitor& visitor) const override { data.Visit(visitor); }
};

}  // namespace Kelbo
