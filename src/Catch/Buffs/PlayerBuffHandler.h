#pragma once

#include <memory>

#include "Catch/Core/Ids.h"
#include "Engine/Assets/Asset.h"
#include "Foundation/Singleton.h"

namespace Kelbo {

class GeneralPlayerData;
class PlayerBuff;

// What the buff wheel gives, as designers set it.
class BuffWheelConfig : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<BuffWheelConfig>& f);
  int buffsPerDay = 3;
  float buffDuration = 300;                        // seconds
  std::vector<std::shared_ptr<PlayerBuff>> buffs;  // by slot
};

// One bonus at a time, a few times a day. It rests while the player is in a machine's
// game or watches an ad, and ends with the program.
class PlayerBuffHandler : public Singleton<PlayerBuffHandler> {
 public:
  bool destroyOnReload() const override { return true; }

  int totalBuffs() const;
  int buffsRemaining() const;  // today
  const std::shared_ptr<PlayerBuff>& activeBuff() const { return _activeBuff; }
  bool isBuffActive() const { return _activeBuff != nullptr; }
  double timeRemaining() const;

  // In place of the active one. The caller asks whether one remains.
  void ActivateBuff(const std::shared_ptr<PlayerBuff>& buff);
  // For a slot that has no effect.
  void UseBuff();
  void AddTime(float seconds);
  void Clear();

  void OnUpdate() override;

 protected:
  void Initialize() override;

 private:
  static bool IsPaused(CatchState state) { return state == CatchState::Play || state == CatchState::Ads; }

  std::shared_ptr<BuffWheelConfig> _config;
  std::shared_ptr<const GeneralPlayerData> _save;
  std::shared_ptr<PlayerBuff> _activeBuff;
  double _buffEndTime = 0, _pauseTime = 0;  // of the game's clock
};

}  // namespace Kelbo
