#pragma once

#include <memory>
#include <string>

#include "Catch/Core/DynamicEnumMap.h"
#include "Catch/Core/Ids.h"
#include "Foundation/Singleton.h"

namespace Kelbo {

class GameEffectEvent;

// How an effect is shown. Named like its member of `GameEffect`.
class GameEffectData : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<GameEffectData>& f);

  std::string format;         // with {0} for the value
  bool isPercentage = false;  // the value is a share

  std::string GetText(float value) const;
};

class GameEffectMap : public DynamicEnumMap<GameEffect, GameEffectData> {
 public:
  using StartsEmpty = void;
};

// What changes the player's stats at present, by kind and source. Nothing here is
// saved: sources add theirs again when they load.
class GameEffectManager : public Singleton<GameEffectManager> {
 public:
  bool destroyOnReload() const override { return true; }

  // Replaces what this source gave to that kind. Expiry is a time of the game's
  // clock; 0: never.
  void AddEffect(GameEffect effect, const std::string& effectOwnerGuid, float value, double expiry);
  void RemoveEffect(GameEffect effect, const std::string& effectOwnerGuid);
  // The sum over all sources; the default only where there is none.
  float GetEffectValue(GameEffect effect, float defaultValue) const;

  // One expired effect a frame.
  void OnUpdate() override;

 protected:
  void Initialize() override;

 private:
  struct EffectData {
    float value = 0;
    double expiry = 0;
  };

  Engine::OrderedMap<GameEffect, Engine::OrderedMap<std::string, EffectData>> _activeEffects;
  std::shared_ptr<GameEffectEvent> _effectUpdated;
};

}  // namespace Kelbo
