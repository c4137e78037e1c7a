/*
 * Presents the boss of the building the player is at and takes him to the fight. The panel reads
 * the boss from the building's node; the loader stores that boss in CurrentBossData, the asset
 * through which the fight learns whom to spawn.
 */
#include "Catch/Boss/BossSummary.h"

#include "Catch/Boss/MiniBossNode.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Interface/PopupData.h"
#include "Catch/Start/SceneTravel.h"
#include "Engine/Animation/StateMachine.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"
#include "Engine/Text/Format.h"
#include "Foundation/Scenes.h"
#include "Widgets/LoadingUI.h"

namespace Kelbo {

void BossSummary::OnEnabled() {
  const auto node = Enter<MiniBossNode>();
  if (!node) return;
  const BossData& boss = *node->bossData;
  bossImage->sprite = boss.bossPreview;
  bossAnimator->SetController(boss.bossController);
  rewardImage->sprite = boss.reward->icon;
  rewardImage->color = boss.reward->color;
  rewardText->SetText(Engine::Format("Defeat {0} to get:", boss.Title()));
  const auto& info = boss.reward->popupData;
  // A currency titled "Crown" without popup data shows just "Crown"; with it, a full stop and the
  // use follow.
  rewardUse->SetText(boss.reward->title + (info ? ". " + info->usedFor : ""));
}

void BossLoader::OnEnabled() {
  Engine::AssetStore& assets = Engine::App::Current().assets;
  const auto node = std::dynamic_pointer_cast<MiniBossNode>(assets.Get<CurrentBuilding>()->data);
  // Without a boss there is nowhere to go, so the game returns to the hub instead of staying in
  // this state.
  if (!node) return CatchFSM::ChangeState(CatchState::Hub);
  // Must precede the travel, because BossSpawner and BossSequence read it when they start.
  assets.Get<CurrentBossData>()->data = node->bossData;
  SceneTravel::LeaveWorld(CatchState::BossFight, Scenes::CatchMinibossSceneIndex, loadingUI);
}

}  // namespace Kelbo
