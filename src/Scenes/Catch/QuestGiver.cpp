/*
 * Puts somebody with a quest into the world. The giver is a building slot dressed as a person:
 * AddQuestGiver makes the slot first, because the speech bubble, the deposit area and the tappable
 * face all keep a reference to it. If the slot's building is an InWorldQuestNode, a party is laid
 * out beside the giver and stays hidden until that node's quest chain ends.
 */
#include "Catch/Quests/QuestGiver.h"

#include "Catch/Buildings/CatchBuildingEntry.h"
#include "Catch/Buildings/CatchBuildingSlot.h"
#include "Catch/Core/AIBlackboard.h"
#include "Catch/Core/CurrentQuests.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Events/CatchChannels.h"
#include "Catch/Interface/CatchKit.h"
#include "Catch/Interface/CostUI.h"
#include "Catch/Quests/CatchQuest.h"
#include "Catch/Quests/CountingConditions.h"
#include "Catch/Quests/InWorldQuestNode.h"
#include "Catch/Util/WorldComponents.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Engine/Physics2D/Collider2D.h"
#include "Engine/Rendering/SpriteRenderer.h"
#include "Foundation/Events/Events.h"
#include "Scenes/Catch/Buildings.h"
#include "Scenes/Catch/Things.h"

namespace Kelbo::Scenes {

using Engine::InterfaceTheme;
using Engine::SceneObject;
using Engine::Ui;
using Engine::Vector3;

static void AddBubble(SceneObject& giver, CatchBuildingSlot& slot, const Vector3& place) {
  SceneObject& root = giver.AddChild("Bubble");
  root.transform.SetLocalPosition(place);
  // At this scale the board of 84 by 44 covers 1.68 by 0.88 units of the world.
  root.transform.SetLocalScale(Vector3::One * 0.02f);
  auto& canvas = root.AddComponent<Engine::Canvas>();
  canvas.mode = Engine::CanvasMode::World;
  canvas.sortingOrder = 20;
  const Ui board = Ui(root).Size(84, 44);
  const Ui cloud = board.AddRow().Padding({10, 6}).Background(InterfaceTheme::Get().surface, 14).Floating(4);
  // The cloud shrinks to what it holds, the mark or the reward, and lets taps through to what is
  // behind it.
  cloud.FitContents(true, true).At({0.5f, 0.5f}).Get<Engine::Image>().catchesPointers = false;

  auto& bubble = giver.AddComponent<QuestBubble>();
  bubble.slot = &slot;
  // The group is on the board, so its opacity covers the cloud with everything in it.
  bubble.canvasGroup = &board.Get<Engine::OpacityGroup>();
  Engine::Label& mark = cloud.AddHeading("!");
  mark.color = InterfaceTheme::Get().gold;
  bubble.exclamation = &mark.Object();
  bubble.reward = &CatchKit::AddCost(cloud);
}

// The trigger has a child object of its own, apart from the solid circle on the giver. Its
// collider component passes on to the receiver, which sits on the giver and knows the slot.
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

// Who taps somebody wants to talk, too. From far away nobody hears it.
static void AddFace(SceneObject& giver, CatchBuildingSlot& slot) {
  SceneObject& face = giver.AddChild("Face");
  face.transform.SetLocalPosition({0, 0.8f, 0});
  auto& area = face.AddComponent<Engine::CircleCollider2D>();
  area.SetTrigger(true);
  area.radius = 0.8f;
  // Holds the slot by reference, so the slot has to live as long as the face. A tap counts only
  // while the building entry is active and the player is closer than 3 units; at exactly 3 nothing
  // happens.
  face.AddComponent<DiegeticButton>().onClick.Add([&slot] {
    constexpr float earshot = 3;
    const auto& player = StateOf<AIBlackboard>()->playerPosition;
    const CatchBuildingEntry& pad = *slot.buildingEntry;
    if (pad.Object().IsActive() && Vector3::Distance(player, slot.GetTransform().Position()) < earshot)
      slot.buildingEntry->OnTap();
  });
}

namespace {

// Once all is done, the guests are there, too: the player sees them while the host gives
// thanks, from wherever the last quest has ended, and from then on.
class Party final : public Engine::Component {
 public:
  std::shared_ptr<CatchQuestChain> chain;
  Engine::Ref<SceneObject> guests, host, middle;  // of the view, above what is said

  // The two cases exclude each other, as each needs a different state. During the ending the
  // guests appear and the camera goes to them; back in the hub the host appears, too, and the
  // component switches itself off, which leaves the party standing. If the chain was complete from
  // the start, the first update in the hub does all this without moving the camera.
  void OnUpdate() override {
    const bool isOver = chain->isComplete() && CatchFSM::currentState() == CatchState::Hub;
    const auto& quests = StateOf<CurrentQuests>()->quests;
    const bool isEnding = CatchFSM::currentState() == CatchState::InWorldQuestEnd && quests &&
                          quests->endedQuestChain() == chain;
    guests->SetActive(isOver || isEnding);
    // Acts only on a change, so each camera event is sent once and not on every update. This has
    // to come before the component is switched off below, or the camera would not be sent back to
    // the player.
    if (std::exchange(_isSeen, isEnding) != isEnding) ShowIt(isEnding);
    host->SetActive(isOver);  // until then the one who asked stands there
    if (isOver) SetEnabled(false);
  }

 private:
  void ShowIt(bool isSeen) const {
    const Engine::AssetStore& assets = Engine::App::Current().assets;
    if (isSeen)
      assets.Get<TransformEvent>(CatchChannels::CameraGoToTransform)->Invoke(middle);
    else
      assets.Get<VoidEvent>(CatchChannels::CameraReturnToPlayer)->Invoke();
  }

  bool _isSeen = false;
};

}  // namespace

// The party is a child of the world and not of the giver, so it can remain when the giver is gone.
// Buildings other than an InWorldQuestNode get none.
static void AddParty(SceneObject& world, const Engine::Vector2& position, const Building& building,
                     const std::string& picture) {
  const auto* node = dynamic_cast<const InWorldQuestNode*>(&building);
  if (!node) return;
  SceneObject& party = world.AddChild("Party");
  party.transform.SetLocalPosition(Vector3(position));
  SceneObject& guests = party.AddChild("Guests");
  guests.SetActive(false);
  SceneObject& host = party.AddChild("Host");
  host.SetActive(false);
  // The depth comes from the height in the world, position.y + place.y, although the place itself
  // is relative to the party. Guests further down are thus sorted against everything else in the
  // world, and the host gets the same depth as the giver's picture.
  const auto seat = [&](const std::string& name, const Engine::Vector2& place, SceneObject& parent) {
    SceneObject& guest = parent.AddChild(name);
    guest.transform.SetLocalPosition(Vector3(place, DepthByHeight::At(position.y + place.y)));
    AddShadow(guest, 1.1f, -2);
    AddPicture(guest, "catch/" + name);
  };
  seat(picture, {0, 0}, host);
  // They sit around the cake.
  AddPicture(guests, "catch/picnic", {0.2f, -1.5f, 0}, 1, -4);
  constexpr Engine::Vector2 places[] = {{-1.1f, -0.9f}, {1.5f, -0.8f}, {1.2f, -1.9f}, {-0.9f, -2}};
  size_t taken = 0;
  // The guests are what the first quest asked for, so the chain needs at least one quest. With any
  // other kind of condition this is null, the loop below runs over an empty list and only the
  // picnic is there.
  const auto* wanted =
      dynamic_cast<const DepositObjectsMultiQuestCondition*>(node->questChain->quests[0]->condition.get());
  // Four seats at most: requirements of 3 and 2 give three guests of the first kind and one of the
  // second.
  for (const auto& [object, count] :
       wanted ? wanted->requirements : std::vector<DepositObjectsMultiQuestCondition::Requirement>())
    for (int i = 0; i < count && taken < std::size(places); ++i) seat(object->name, places[taken++], guests);
  // Sits on the party object, which stays active; on the guests it would stop along with them. All
  // references are filled in here because OnUpdate uses them unchecked.
  party.AddComponentWith<Party>([&](Party& shown) {
    shown.chain = node->questChain;
    shown.guests = &guests;
    shown.host = &host;
    shown.middle = &party.AddChild("Middle");
    // One unit below the cake, so that the cake and the guests appear in the upper part of the
    // view.
    shown.middle->transform.SetLocalPosition({0.2f, -2.5f, 0});
  });
}

void AddQuestGiver(SceneObject& world, const Engine::Vector2& position, const BuildingPlace& place,
                   const std::string& picture) {
  SceneObject& giver = world.AddChild(place.guid);
  giver.transform.SetLocalPosition(Vector3(position));
  CatchBuildingSlot& slot = AddBuildingSlot(giver, place);
  slot.verifier = &giver.AddComponent<InWorldQuestSlotVerifier>();
  // Whoever stands right beside somebody wants to talk, too.
  auto& area = slot.buildingEntry->Object().Require<Engine::BoxCollider2D>();
  // Grows the area by 0.3 on either side and by 2.2 in height. Moving the centre up by half of
  // that, 1.1, leaves the lower edge where it was.
  area.size += Engine::Vector2(0.6f, 2.2f);
  area.center.y += 1.1f;
  giver.AddComponent<Engine::CircleCollider2D>().radius = 0.35f;
  AddShadow(giver, 1.2f, -2);
  // The giver itself stays at depth 0; picture and bubble carry the depth instead.
  const Vector3 depth(0, 0, DepthByHeight::At(position.y));
  AddPicture(giver, "catch/" + picture, depth);
  AddBubble(giver, slot, Vector3(0, 2.1f, 0) + depth);
  AddDeposit(giver, slot);
  AddFace(giver, slot);
  AddParty(world, position, *slot.building, picture);
}

}  // namespace Kelbo::Scenes
