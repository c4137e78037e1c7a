/*
 * Holds the saved progress as nested records: a collection of ships, each with its parts, each
 * with its tiers. The nested records carry a guid as their key, and each level that owns a list
 * passes visitors on to it.
 */
#pragma once

#include <string>
#include <vector>

#include "Catch/SaveLoad/SaveObject.h"

namespace Kelbo {

class ShipComponentTierSave : public Editable<ShipComponentTierSave> {
 public:
  static void Describe(Engine::Fields<ShipComponentTierSave>& f);
  // Works for const and mutable records alike; the tuple refers to the guid inside the record and
  // must not outlive it.
  static auto Key(auto& record) { return std::tie(record.guid); }

  std::string guid;
  // {2, 0} means the third and the first cost are paid, so reordering a tier's costs changes what
  // counts as paid.
  std::vector<int> paidCosts;  // places in the tier's list of costs
};

class ShipComponentSave : public Editable<ShipComponentSave> {
 public:
  static void Describe(Engine::Fields<ShipComponentSave>& f);
  static auto Key(auto& record) { return std::tie(record.guid); }

  std::string guid;
  // Counts finished tiers and is also the place of the one in progress.
  int tier = 0;
  bool unlocked = false;
  SaveList<ShipComponentTierSave> tiers;

  void VisitSubObjects(const Visitor& visitor) const override { tiers.Visit(visitor); }
};

class ShipSave : public Editable<ShipSave> {
 public:
  static void Describe(Engine::Fields<ShipSave>& f);
  static auto Key(auto& record) { return std::tie(record.guid); }

  std::string guid;
  int tier = 0;
  // Set when the key is spent, not when the last tier is reached.
  bool complete = false;
  SaveList<ShipComponentSave> data;

  void VisitSubObjects(const Visitor& visitor) const override { data.Visit(visitor); }
};

class ShipCollection : public Editable<ShipCollection, SaveObject> {
 public:
  static void Describe(Engine::Fields<ShipCollection>& f);

  int tier = 0;
  SaveList<ShipSave> data;

  void VisitSubObjects(const Visitor& visitor) const override { data.Visit(visitor); }
};

}  // namespace Kelbo
