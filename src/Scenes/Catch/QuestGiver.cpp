#include "Catch/Quests/QuestGiver.h"

#include "Catch/Interface/CatchKit.h"
#include "Catch/Interface/CostUI.h"
#include "Catch/Util/WorldComponents.h"
#include "Engine/Interface/Build.h"
#include "Engine/Physics2D/Collider2D.h"
#include "Engine/Rendering/SpriteRenderer.h"
#include "Scenes/Catch/Buildings.h"
#include "Scenes/Catch/Things.h"

namespace Kelbo::Scenes {

using Engine::SceneObject;
using Engine::Theme;
using Engine::Ui;
using Engine::Vector3;

static void AddBubble(SceneObject& giver, CatchBuildingSlot& slot, const Vector3& place) {
  SceneObject& root = giver.AddChild("Bubble");
  root.transform.SetLocalPosition(place);
  root.transform.SetLocalScale(Vector3::One * 0.02f);
  auto& canvas = root.AddComponent<Engine::Canvas>();
  canvas.mode = Engine::CanvasMode::World;
  canvas.sortingOrder = 20;
  const Ui board = Ui(root).Size(84, 44);
  const Ui cloud = board.AddRow().Padding({10, 6}).Background(Theme::Get().surface, 14).Floating(4);
  cloud.FitContents(true, true).At({0.5f, 0.5f}).Get<Engine::Image>().catchesPointers = false;

  auto& bubble = giver.AddComponent<QuestBubble>();
  bubble.slot = &slot;
  bubble.canvasGroup = &board.Get<Engine::OpacityGroup>();
  Engine::Label& mark = cloud.AddHeading("!");
  mark.color = Theme::Get().gold;
  bubble.exclamation = &mark.Object();
  bubble.reward = &CatchKit::AddCost(cloud);
}

static void AddDeposit(SceneObject& giver, CatchBuildingSlot& slot) {
  SceneObject& near = giver.AddChild("Deposit");
  auto& area = near.AddComponent<Engine::CircleCollider2D>();
  area.SetTrigger(true);
  area.radius = 1.8f;
  auto& receiver = giver.AddComponent<SideQuestObjectDepositReceiver>();
  receiver.slot = &slot;
  receiver.trigger = &near;
  receiver.particlePrefab = CatchTemplate("cargo");
  near.AddComponent<SideQuestObjectDepositCollider>().receiver = &receiver;
}

void AddQuestGiver(SceneObject& world, const Engine::Vector2& position, const BuildingPlace& place,
                   const std::string& picture) {
  SceneObject& giver = world.AddChild(place.guid);
  giver.transform.SetLocalPosition(Vector3(position));
  CatchBuildingSlot& slot = AddBuildingSlot(giver, place);
  slot.verifier = &giver.AddComponent<InWorldQuestSlotVerifier>();
  giver.AddComponent<Engine::CircleCollider2D>().radius = 0.35f;
  AddShadow(giver, 1.2f, -2);
  const Vector3 depth(0, 0, DepthByHeight::At(position.y));
  AddPicture(giver, "catch/" + picture, depth);
  AddBubble(giver, slot, Vector3(0, 2.1f, 0) + depth);
  AddDeposit(giver, slot);
}

}  // namespace Kelbo::Scenes
