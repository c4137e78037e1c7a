#pragma once

#include <string>
#include <vector>

#include "Catch/SaveLoad/SaveObject.h"

namespace Kelbo {

class HeroData;

// How far the player is with one hero.
class HeroSave : public Editable<HeroSave> {
 public:
  static void Describe(Engine::Fields<HeroSave>& f);
  static auto Key(auto& record) { return std::tie(record.guid); }

  std::string guid;
  bool owned = false;
  int level = 0;  // shown from 1
  int cards = 0;  // towards the next level
};

class HeroCollection : public Editable<HeroCollection, SaveObject> {
 public:
  static void Describe(Engine::Fields<HeroCollection>& f);
  static constexpr int squad_size = 3;

  std::vector<std::string> squad = std::vector<std::string>(squad_size);  // guids by slot; empty: nobody

  // Makes the record if it is not there.
  std::shared_ptr<const HeroSave> GetData(const HeroData& hero) const;

  void Process() override;
  void VisitSubObjects(const Visitor& visitor) const override { _saveData.Visit(visitor); }

 private:
  SaveList<HeroSave> _saveData;
};

}  // namespace Kelbo
