/*
 * Counts the day's spins in the saved player data and keeps the one active buff in memory.
 * ActivateBuff replaces the old buff and sets an end time, and OnUpdate clears the buff when that
 * has passed. Two listeners on the game state move the end by the length of each pause.
 */
#include "Catch/Buffs/PlayerBuffHandler.h"

#include "Catch/Buffs/PlayerBuff.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/GameEffects/GameEffectManager.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Catch/Util/GeneralPlayerData.h"
#include "Catch/Util/TimeUtility.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"

namespace Kelbo {

void BuffWheelConfig::Describe(Engine::Fields<BuffWheelConfig>& f) {
  f.Field("buffsPerDay", &BuffWheelConfig::buffsPerDay)
      .Field("buffDuration", &BuffWheelConfig::buffDuration)
      .Field("buffs", &BuffWheelConfig::buffs);
}

void PlayerBuffHandler::Initialize() {
  _config = Engine::App::Current().assets.Get<BuffWheelConfig>();
  _save = SaveLoadController::Get<GeneralPlayerData>();
  // A buff that ends at 1000, paused at 900 and resumed at 960, ends at 1060: 100 seconds remain
  // before and after. During the pause itself timeRemaining goes on falling.
  CatchFSM::onChangeState().Add(*this, [this](CatchState state) {
    if (IsPaused(state)) _pauseTime = TimeUtility::GetTime();
  });
  CatchFSM::onExitState().Add(*this, [this](CatchState state) {
    if (IsPaused(state) && _activeBuff && _pauseTime > 0) _buffEndTime += TimeUtility::GetTime() - _pauseTime;
  });
}

int PlayerBuffHandler::totalBuffs() const { return _config->buffsPerDay; }
int PlayerBuffHandler::buffsRemaining() const {
  // The count holds only for the day it was saved on. On another day all spins are there, without
  // a reset at midnight.
  return _save->lastDayBuffUsed == TimeUtility::TodayHash() ? totalBuffs() - _save->buffsUsed : totalBuffs();
}
double PlayerBuffHandler::timeRemaining() const { return _buffEndTime - TimeUtility::GetTime(); }

void PlayerBuffHandler::UseBuff() {
  const int today = TimeUtility::TodayHash();
  GeneralPlayerData& save = *_save->Edit();
  // The first use on a new day starts again at 1.
  save.buffsUsed = save.lastDayBuffUsed == today ? save.buffsUsed + 1 : 1;
  save.lastDayBuffUsed = today;
}

void PlayerBuffHandler::ActivateBuff(const std::shared_ptr<PlayerBuff>& buff) {
  // Must come before _activeBuff is replaced, or the old effect could no longer be found and
  // removed.
  Clear();
  UseBuff();
  _activeBuff = buff;
  _buffEndTime = TimeUtility::GetTime() + double(_config->buffDuration);
  // The end time isn't passed on, because pauses and AddTime move it. Clear removes the effect
  // instead.
  if (auto* effects = GameEffectManager::Instance())
    effects->AddEffect(buff->effect, buff->guid, buff->value, 0);
}

void PlayerBuffHandler::AddTime(float seconds) {
  if (_activeBuff) _buffEndTime += double(seconds);
}

void PlayerBuffHandler::Clear() {
  const auto buff = std::exchange(_activeBuff, nullptr);
  auto* effects = GameEffectManager::Instance();
  // Takes the same effect and guid that ActivateBuff added.
  if (buff && effects) effects->RemoveEffect(buff->effect, buff->guid);
}

void PlayerBuffHandler::OnUpdate() {
  // In a pause the time can fall below zero before the end is moved, so the buff isn't judged
  // until then.
  if (_activeBuff && !IsPaused(CatchFSM::currentState()) && timeRemaining() <= 0) Clear();
}

}  // namespace Kelbo
