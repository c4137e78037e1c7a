#pragma once

#include <memory>
#include <string>

#include "Catch/Core/Ids.h"
#include "Catch/Core/ValueFormula.h"
#include "Catch/SaveLoad/SaveObject.h"
#include "Foundation/StatefulObject.h"

namespace Engine {
class Sprite;
}

namespace Kelbo {

class Currency;

class ConsumableEffectSave : public Editable<ConsumableEffectSave> {
 public:
  static void Describe(Engine::Fields<ConsumableEffectSave>& f);
  static auto Key(auto& record) { return std::tie(record.guid); }

  std::string guid;
  int tier = 0;
  int node = 0;  // uses that count towards the next tier
  double lastActivationTime = 0;
};

class ConsumableSaveCollection : public Editable<ConsumableSaveCollection, SaveObject> {
 public:
  static void Describe(Engine::Fields<ConsumableSaveCollection>& f);

  std::shared_ptr<const ConsumableEffectSave> GetData(const std::string& guid) const {
    return _data.GetOrAdd(*this, guid);
  }
  void VisitSubObjects(const Visitor& visitor) const override { _data.Visit(visitor); }

 private:
  SaveList<ConsumableEffectSave> _data;
};

// A boost for a while. It grows with use.
class ConsumableEffect : public StatefulObject {
 public:
  static void Describe(Engine::Fields<ConsumableEffect>& f);

  std::string guid;
  std::string title;
  std::shared_ptr<Engine::Sprite> icon;
  GameEffect effect = GameEffect::None;
  std::shared_ptr<Currency> costCurrency;  // one unit for each use, which the caller spends
  ValueFormula value;                      // by tier
  int duration = 0;                        // seconds
  int maxLevel = 1;
  int incrementsPerTier = 1;
  std::shared_ptr<const ConsumableEffectSave> save;

  void Load();
  // While it is active this only starts the time again.
  void Activate();
  void AddLevel() const;
  float GetValue() const { return value.GetValue(save->tier); }
  bool isActive() const { return timeRemaining() > 0; }
  double timeRemaining() const;
  bool isMaxLevel() const { return save->tier >= maxLevel - 1; }
  void Reload() override { save = nullptr; }

 private:
  double Expiry() const { return save->lastActivationTime + duration; }
  void AddEffect() const;
};

}  // namespace Kelbo
