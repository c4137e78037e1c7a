/*
 * Runs a boss fight from its opening to the return to the world. The opening holds time still;
 * after it, each update checks the clock and the living bosses, which leads to the player's death
 * or to the loot. The outcome arrives through two listeners, one on the bank's balance of the
 * reward and one on the game state. Both pass through End, which admits only the first.
 */
#include "Catch/Boss/BossSequence.h"

#include "Catch/Boss/MiniBossNode.h"
#include "Catch/Chests/LootController.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Dialogue/DialogueController.h"
#include "Catch/Dialogue/DialogueData.h"
#include "Catch/Events/CatchChannels.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/Start/SceneTravel.h"
#include "Catch/Util/Shortcuts.h"
#include "Catch/Util/TimeStop.h"
#include "Catch/Util/TimeUtility.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/Template.h"
#include "Foundation/Collections.h"
#include "Foundation/Events/Events.h"
#include "Widgets/LoadingVisuals.h"

namespace Kelbo {

using Engine::App;

static std::shared_ptr<BossData> CurrentBoss() { return StateOf<CurrentBossData>()->data; }

void BossSpawner::Init(CatchArea* area) {
  // Set before the base class runs, so that it works with this boss. Without a current boss the
  // configured prefab stays.
  if (const auto boss = CurrentBoss()) prefab = boss->prefab;
  ObjectSpawner::Init(area);
}

// ---- The opening

void BossSequence::OnCreated() {
  _boss = CurrentBoss();
  _player = PlayerController::Instance();
  for (BossSpawner* spawner : App::Current().scenes.FindAll<BossSpawner>()) _spawners.push_back(spawner);
  timeRemainingText->SetText(TimeUtility::GetTimeString(_boss->fightTime, 2));
  bossImage->sprite = _boss->bossPreview;
  // A provisional start that keeps TimeRemaining meaningful until the opening sets the real one.
  _beginFightTime = TimeUtility::GetTime();
  StateOf<Bank>()->AddListener(_boss->reward, *this,
                               [this](const auto&, const IdleNum&, const IdleNum& balance) {
                                 // End comes last in the condition because it has effects: it must
                                 // not run for a balance that does not mean victory.
                                 if (_spawnedLoot && balance > 0 && End()) StartRoutine(Win());
                               });
  CatchFSM::onChangeState().Add(*this, [this](CatchState state) { OnStateChange(state); });
}

void BossSequence::OnEnabled() { StartRoutine(Open()); }

Engine::Routine BossSequence::Open() {
  _player->SetEnabled(false);
  {
    // Time stands still until this block is left. The waits inside therefore count real seconds,
    // as game time would never pass.
    const TimeStop stop;
    co_await Engine::Wait::RealSeconds(1);
    loadingScreen->Hide();
    co_await Engine::Wait::RealSeconds(1);
    const Engine::Routine texts = StartRoutine(ShowPreBattleText());
    co_await texts;
  }
  _player->SetEnabled(true);
  // The clock starts anew here, so the opening costs no fighting time.
  _beginFightTime = TimeUtility::GetTime();
}

Engine::Routine BossSequence::ShowPreBattleText() const {
  preBattleText->Object().SetActive(true);
  for (const std::string& text : preBattleStrings) {
    preBattleText->SetText(text);
    // Advances by unscaled time because the game clock is stopped. With a duration of 0.5, the
    // curve is read at 0.5 after a quarter of a second. A duration of 0 skips the loop, so nothing
    // is divided by zero.
    for (float elapsed = 0; elapsed < preBattleTextDuration;) {
      const float size = preBattleTextScaleCurve.Evaluate(elapsed / preBattleTextDuration);
      preBattleText->GetTransform().SetLocalScale({size, size, 1});
      elapsed += App::Current().clock.UnscaledDeltaTime();
      co_await Engine::Wait::Frame();
    }
    co_await Engine::Wait::RealSeconds(double(preBattleTextDelayDuration));
  }
  preBattleText->Object().SetActive(false);
}

// ---- The fight

float BossSequence::TimeRemaining() const {
  // With a fightTime of 60, 45 seconds of fighting leave 15, and 70 leave 0 rather than -10.
  return std::max(0.0f, _boss->fightTime - float(TimeUtility::GetTime() - _beginFightTime));
}

int BossSequence::LivingBosses() const {
  int living = 0;
  for (const auto& spawner : _spawners) living += spawner->activeObjects();
  return living;
}

void BossSequence::OnUpdate() {
  // Nothing is judged while time stands still, once the loot is out, or in any other state, such
  // as when the player is dead.
  if (App::Current().clock.timeScale == 0 || _spawnedLoot ||
      CatchFSM::currentState() != CatchState::BossFight)
    return;
  timeRemainingText->SetText(TimeUtility::GetTimeString(TimeRemaining(), 2));
  // Checked before the bosses, so if time runs out in the frame in which the last one is caught,
  // the fight is lost. Kill does not end the sequence itself; the change to Dead does, through
  // OnStateChange.
  if (TimeRemaining() <= 0) return _player->Kill();
  if (LivingBosses() == 0) ReleaseLoot();
}

void BossSequence::ReleaseLoot() {
  timer->SetActive(false);
  retreatButton->SetActive(false);
  const Engine::Vector3 place = _player->GetTransform().Position();
  // Picks the spot farthest from where the player stands now.
  const auto farthest = ArgMax(bossLootTransforms, [&](const auto& spot) {
    return Engine::Vector3::Distance(spot->transform.Position(), place);
  });
  // It is earned from now on, also by whoever ends the program. Picking it up ends the fight.
  Cost& reward = _boss->lootPrefab->Instantiate<LootController>(farthest.Get()).reward;
  // Empties the loot as it pays, so picking it up cannot pay a second time.
  StateOf<Bank>()->Add(reward.currency, std::exchange(reward.amount, 0));
  // Set only after the payment: the bank's listener hears of that too and would take it for the
  // pick-up. The listener tests the balance and not the amount, since the loot now holds 0.
  _spawnedLoot = true;
  PlaySound(SFX::OnHeroActivate);
  StartRoutine(ShowLoot(farthest));
}

// It may lie out of sight.
Engine::Routine BossSequence::ShowLoot(Engine::Ref<Engine::SceneObject> place) const {
  victory->SetActive(true);
  Engine::AssetStore& assets = App::Current().assets;
  assets.Get<TransformEvent>(CatchChannels::CameraGoToTransform)->Invoke(place);
  co_await Engine::Wait::Seconds(1.5);
  assets.Get<VoidEvent>(CatchChannels::CameraReturnToPlayer)->Invoke();
  co_await Engine::Wait::Seconds(1);
  victory->SetActive(false);
}

void BossSequence::Retreat() const { _player->Kill(); }

// ---- The end

bool BossSequence::End() {
  if (std::exchange(_hasEnded, true)) return false;
  // This can cut the opening or ShowLoot short, so the lines below undo what those would have
  // undone themselves. Win and Lose must be started after End, or they would be stopped as well.
  StopRoutines();
  App::Current().assets.Get<VoidEvent>(CatchChannels::CameraReturnToPlayer)->Invoke();
  preBattleText->Object().SetActive(false);
  victory->SetActive(false);
  return true;
}

void BossSequence::OnStateChange(CatchState state) {
  // Win's own change to BossFinish also arrives here and is passed over.
  if (state != CatchState::Dead) return;
  retreatButton->SetActive(false);
  if (End()) StartRoutine(Lose());
}

Engine::Routine BossSequence::Win() {
  CatchFSM::ChangeState(CatchState::BossFinish);
  const Engine::Routine talk = StartRoutine(DialogueController::Instance()->RunDialogue(onWinDialogue));
  co_await talk;
  SceneTravel::ReturnToWorld();
}

// Also reached when the player dies after the loot has dropped. The reward is in the bank by then,
// so the words depend on _spawnedLoot.
Engine::Routine BossSequence::Lose() {
  _player->Down();
  // Who had caught him keeps the crown.
  const auto& words = _spawnedLoot ? onWinDialogue : onLoseDialogue;
  const Engine::Routine talk = StartRoutine(DialogueController::Instance()->RunDialogue(words));
  co_await talk;
  SceneTravel::ReturnToWorld();
}

}  // namespace Kelbo
