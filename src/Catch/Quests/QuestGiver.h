#pragma once

#include <vector>

#include "Catch/Buildings/CatchBuildingSlot.h"
#include "Catch/Util/GuidValuePair.h"
#include "Engine/Physics/Contact.h"

namespace Engine {
class OpacityGroup;
}

// What stands beside somebody in the world who offers quests; see `InWorldQuestNode`.
namespace Kelbo {

class CatchQuestChain;
class CatchQuestConditionChecker;
class CostUI;
class PlayerController;

// What the running quest wants brought to this building; null: nothing.
CatchQuestConditionChecker* FindDeposit(const std::shared_ptr<Building>& building);

// Until there is nothing more to be done for them.
class InWorldQuestSlotVerifier : public BuildingSlotVerifier {
 public:
  bool ShouldSlotExist(const Building& building) const override;
};

// Tells from afar that there is a quest, and from near what one gets for it.
class QuestBubble : public Engine::Component {
 public:
  Engine::Ref<CatchBuildingSlot> slot;
  Engine::Ref<Engine::OpacityGroup> canvasGroup;
  Engine::Ref<Engine::SceneObject> exclamation;
  Engine::Ref<CostUI> reward;

  void OnUpdate() override;
};

// Takes what a quest wants out of the player's hold, piece by piece, for as long as
// the player stays.
class SideQuestObjectDepositReceiver : public Engine::Component {
 public:
  Engine::Ref<CatchBuildingSlot> slot;
  Engine::Ref<Engine::SceneObject> trigger;  // with a SideQuestObjectDepositCollider
  std::shared_ptr<Engine::Template> particlePrefab;

  void OnPlayerEnter(PlayerController& player);
  void OnPlayerExit() { _delivery.Stop(); }

  void OnUpdate() override;

 private:
  Engine::Routine Deliver(Engine::Ref<PlayerController> player, std::vector<GuidValuePair> things) const;
  Engine::Routine _delivery;
};

class SideQuestObjectDepositCollider : public Engine::Component, public Engine::ContactListener2D {
 public:
  Engine::Ref<SideQuestObjectDepositReceiver> receiver;
  void OnContactEnter(const Engine::Contact2D& contact) override;
  // Somebody may be caught from there.
  void OnContactStay(const Engine::Contact2D& contact) override { OnContactEnter(contact); }
  void OnContactExit(const Engine::Contact2D& contact) override;
};

}  // namespace Kelbo
