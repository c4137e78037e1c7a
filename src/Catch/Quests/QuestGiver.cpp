#include "Catch/Quests/QuestGiver.h"

#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Interface/CostUI.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/Quests/CatchQuestConditionChecker.h"
#include "Catch/Quests/CatchQuestManager.h"
#include "Catch/Quests/InWorldQuestNode.h"
#include "Catch/Util/Shortcuts.h"
#include "Catch/Util/WorldComponents.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/OpacityGroup.h"
#include "Engine/Physics2D/Collider2D.h"
#include "Engine/Scene/Template.h"

namespace Kelbo {

static std::shared_ptr<CatchQuestChain> ChainOf(const std::shared_ptr<Building>& building) {
  const auto node = std::dynamic_pointer_cast<InWorldQuestNode>(building);
  return node ? node->questChain : nullptr;
}

CatchQuestConditionChecker* FindDeposit(const std::shared_ptr<Building>& building) {
  const auto chain = ChainOf(building);
  const auto* quests = CatchQuestManager::Instance();
  if (!chain || !quests || quests->currentQuestChain() != chain) return nullptr;
  auto* checker = quests->currentQuestChecker();
  return checker && !checker->GetRequirements().empty() ? checker : nullptr;
}

bool InWorldQuestSlotVerifier::ShouldSlotExist(const Building& building) const {
  const auto* node = dynamic_cast<const InWorldQuestNode*>(&building);
  if (!node || !node->questChain) return false;
  node->questChain->Load();
  return !node->questChain->isComplete();
}

// ---- From afar

void QuestBubble::OnUpdate() {
  const auto chain = ChainOf(slot->building);
  const auto* quests = CatchQuestManager::Instance();
  const CatchState state = CatchFSM::currentState();
  const bool isRunning = quests && quests->currentQuestChain() == chain;
  canvasGroup->alpha = state != CatchState::InWorldQuestEnd && !isRunning;
  const bool isAsking = state == CatchState::InWorldQuestBegin && StateOf<CurrentBuilding>()->slot == slot &&
                        !chain->quests.empty() && !chain->quests.back()->rewards.empty();
  exclamation->SetActive(!isAsking);
  reward->Object().SetActive(isAsking);
  if (isAsking) reward->SetReward(chain->quests.back()->rewards.front());
}

// ---- Bringing things

void SideQuestObjectDepositReceiver::OnUpdate() {
  trigger->SetActive(FindDeposit(slot->building) != nullptr);
}

void SideQuestObjectDepositReceiver::OnPlayerEnter(PlayerController& player) {
  const auto* checker = FindDeposit(slot->building);
  if (!checker || !_delivery.IsDone()) return;
  std::vector<GuidValuePair> things;
  for (const auto& [guid, wanted] : checker->GetRemainingRequirements()) {
    const int* held = player.currentCargo().Find(guid);
    if (const int count = std::min(held ? *held : 0, wanted); count > 0) things.push_back({guid, count});
  }
  if (things.empty()) return;
  PlaySound(SFX::OnBeamUp);
  _delivery = StartRoutine(Deliver(&player, std::move(things)));
}

// The more there is, the faster it goes.
Engine::Routine SideQuestObjectDepositReceiver::Deliver(Engine::Ref<PlayerController> player,
                                                        std::vector<GuidValuePair> things) const {
  const Engine::Ref<CatchQuestConditionChecker> checker = FindDeposit(slot->building);
  int total = 0;
  for (const GuidValuePair& thing : things) total += thing.value;
  const float interval = std::min(0.5f / float(total), 0.25f);
  for (float accumulated = 0; total > 0; co_await Engine::Wait::Frame()) {
    if (!player || !checker) co_return;
    accumulated += Engine::App::Current().clock.DeltaTime();
    for (auto& [guid, count] : things)
      for (; count > 0 && interval < accumulated; --count, --total, accumulated -= interval) {
        if (!player->currentCargo().Find(guid)) continue;  // it was paid in meanwhile
        checker->AddSubProgress({guid, 1});
        player->RemoveCargo({guid, 1});
        if (particlePrefab)
          particlePrefab->Instantiate<DynamicParticle>().Init(guid, player->transform().Position(),
                                                              GetTransform().Position());
      }
  }
}

void SideQuestObjectDepositCollider::OnContactEnter(const Engine::Contact2D& contact) {
  if (auto* player = contact.other.Object().GetComponent<PlayerController>())
    receiver->OnPlayerEnter(*player);
}
void SideQuestObjectDepositCollider::OnContactExit(const Engine::Contact2D& contact) {
  if (contact.other.Object().GetComponent<PlayerController>()) receiver->OnPlayerExit();
}

}  // namespace Kelbo
