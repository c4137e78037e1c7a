/*
 * Plays the start of the game with touches alone, until the second area is reached. Newcomer reads
 * the current quest and picks one errand for it: walking with the stick, hunting, gathering,
 * building, buying or paying in. An errand may stop halfway, for want of money or life, because
 * DoQuest asks Follow again until the quest changes. Screens that come up in between are answered
 * before a walk begins and after errands that open one. Waiting is counted in game seconds, made
 * of frames of fixed length, so the limits do not depend on the speed of the machine.
 */
#include <gmock/gmock.h>

#include "Catch/Buildings/CatchBuildingEntry.h"
#include "Catch/Buildings/CatchBuildingSlot.h"
#include "Catch/Buildings/Generator.h"
#include "Catch/Characters/EnemyController.h"
#include "Catch/Characters/EnemyData.h"
#include "Catch/Characters/ResourceNodeController.h"
#include "Catch/Dialogue/DialogueController.h"
#include "Catch/Quests/CatchQuestManager.h"
#include "Catch/Quests/CatchQuestSave.h"
#include "Catch/Quests/CountingConditions.h"
#include "Catch/Quests/InWorldQuestNode.h"
#include "Catch/Quests/MeasuringConditions.h"
#include "Catch/Quests/QuestPlaces.h"
#include "Catch/Region/AreaData.h"
#include "Catch/Region/CatchArea.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Catch/Ship/CatchBase.h"
#include "Catch/Ship/ShipConfig.h"
#include "Engine/Navigation/NavigationAgent.h"
#include "tests/Catch/Walker.h"

namespace Kelbo {
namespace {

using Engine::Vector2;

// Somebody who has never played this. Knows only a stick to push and what can be
// tapped, and does what the quest card says.
struct Newcomer : Walker {
  using Walker::Walker;
  static constexpr float step = 0.05f;  // seconds a frame
  bool hasCrossed = false;              // a bridge

  double Minutes() const { return game.app.clock.UnscaledTime() / 60; }
  void Run(float seconds) {
    for (; seconds > 0; seconds -= step) game.app.RunFrame(step);
  }
  // The condition is checked before each frame, so one that is already met costs no time, and once
  // more at the end, so one met in the very last frame still counts.
  bool RunUntil(const std::function<bool()>& isReached, float seconds) {
    for (; seconds > 0 && !isReached(); seconds -= step) game.app.RunFrame(step);
    return isReached();
  }
  // False means that nothing of that name shows, which callers use to try something else. After a
  // tap about six frames run, so the screen can react before the next look.
  bool TapIfThere(const char* name) {
    const auto* element = game.Find(name);
    if (!element) return false;
    touches.Tap(element->ScreenCenter());
    Run(0.3f);
    return true;
  }

  // Whatever came between: words, a chest, a defeat, news.
  void AnswerScreens() {
    const auto isInHub = [] { return CatchFSM::currentState() == CatchState::Hub; };
    // One answer a round, since a tap may change the screen and make the other names outdated. A
    // round with no answer still waits, which lets a screen finish appearing. With a tap a round
    // takes about 0.6 seconds, so 300 rounds give up after some three minutes.
    for (int i = 0; i < 300 && !isInHub(); ++i) {
      for (const char* answer :
           {"Speech", "Back to the ship", "Open", "Claim", "Great", "Accept", "Close ad", "Close"})
        if (TapIfThere(answer)) break;
      Run(0.3f);
    }
    if (!isInHub())
      throw Engine::Error("No way out of state " + std::to_string(int(CatchFSM::currentState())));
  }

  // ---- On foot

  std::vector<Engine::Vector3> FindWay(const Vector2& target) {
    // One agent serves for all searches. It is made when first needed and put where the player
    // stands before each search, because the path starts from the agent. It only finds the way;
    // the player is moved by the stick.
    if (!_guide) _guide = &game.app.scenes.Active().Create("Guide").AddComponent<Engine::NavigationAgent>();
    _guide->GetTransform().SetPosition(Player().transform().Position());
    std::vector<Engine::Vector3> corners;
    _guide->FindPath(Engine::Vector3(target), &corners);
    return corners;
  }

  // Along the ways of the world, as eyes would find them. The target may move.
  bool Go(const std::function<Vector2()>& target, float distance, float seconds) {
    // A screen over the hub would keep the stick from being reached, so it is answered first.
    AnswerScreens();
    const auto isThere = [&] { return Vector2::Distance(target(), Place()) < distance; };
    const auto* stick = game.app.scenes.FindFirst<Engine::Joystick>();
    const Vector2 center = Engine::RectTransform::Of(stick->Object())->ScreenCenter();
    // Finger 1 stays down on the stick for the whole walk. Each step only moves it, 60 away from
    // the center in the wanted direction, so the push has the same strength at any distance.
    touches.Down(1, center);
    std::vector<Engine::Vector3> corners;
    // The far-off start value keeps the first comparison from taking a player who has not moved
    // yet for one who is stuck.
    Vector2 before(1000, 1000), aside;
    for (int i = 0; seconds > 0 && !isThere() && CatchFSM::currentState() == CatchState::Hub; ++i) {
      // Ten steps of 0.05 are half a second. Whoever came less than 0.1 further in that time is
      // pushed in a random direction for the next half second. The way is searched anew at the
      // same moments, which also follows a target that moves.
      if (i % 10 == 0) {
        // Something is in the way.
        const bool isStuck = Vector2::Distance(std::exchange(before, Place()), Place()) < 0.1f;
        aside = isStuck ? game.app.random.InsideUnitCircle() : Vector2();
        corners = FindWay(target());
      }
      // Corners already reached are dropped, or the player would turn back to them. The last one
      // stays, so the list does not run empty here.
      while (corners.size() > 1 && Vector2::Distance(corners[0].XY(), Place()) < 0.3f)
        corners.erase(corners.begin());
      // With no corners found the walk goes straight for the target.
      const Vector2 next = corners.empty() ? target() : corners[0].XY();
      const Vector2 way = aside == Vector2() ? next - Place() : aside;
      touches.Move(1, center + way.Normalized() * 60);
      Run(step);
      seconds -= step;
    }
    // The finger is lifted however the loop ended: arrived, out of time or with a screen opened.
    // The frame after it lets the release be read before the next touch.
    touches.Up(1);
    Run(step);
    return isThere();
  }
  bool Go(const Vector2& place, float distance = 0.4f) {
    return Go([&] { return place; }, distance, 40);
  }

  // Goes to a point 1.6 below the ship and then to one 1.4 above it, so the ship lies between the
  // two. The wait ends at nine tenths of full life or after 15 seconds, whichever is first.
  void PayIn() {
    const Vector2 ship = game.app.scenes.FindFirst<CatchBase>()->respawnLocation().XY();
    Go(ship + Vector2(0, -1.6f));
    Go(ship + Vector2(0, 1.4f), 0.8f);
    RunUntil([this] { return Player().currHP() > 0.9f * Player().maxHP(); }, 15);
  }

  // The nearest one that is wanted, until it is caught or seconds have passed.
  void Hunt(const std::function<bool(const ISuckable&)>& isWanted) {
    const PlayerController& player = Player();
    // Heavy cargo or little life turns the hunt into a trip home. With a capacity of 20, more than
    // 15 aboard is enough. The caller gets no prey this time and has to ask again.
    const bool isFull = player.totalCargo() > 0.75f * player.capacity();
    if (isFull || player.currHP() < 0.4f * player.maxHP()) return PayIn();
    // Held as a Ref because the prey can vanish while it is being chased; an empty one counts as
    // caught.
    Engine::Ref<ISuckable> prey;
    for (ISuckable* each : game.app.scenes.FindAll<ISuckable>())
      if (each->state() == ObjectState::Active && isWanted(*each) &&
          (!prey || player.GetDistance(*each) < player.GetDistance(*prey)))
        prey = each;
    // With nothing wanted about, a second passes so that the caller's loop moves on in time.
    if (!prey) return Run(1);
    const auto isCaught = [&] { return !prey || prey->state() != ObjectState::Active; };
    // Twelve rounds of at most 4 seconds walking and 1 second standing near make a chase of about
    // a minute. It is broken off at 30 percent life, below the 40 percent that sends the next hunt
    // home.
    for (int i = 0; i < 12 && !isCaught() && Player().currHP() > 0.3f * Player().maxHP(); ++i) {
      // If the prey is gone, the target becomes the player's own place. The distance is then zero
      // and the walk ends at once.
      Go([&] { return prey ? prey->transform().Position().XY() : Place(); }, 1.5f, 4);
      RunUntil(isCaught, 1);
    }
  }
  void HuntCreature(const std::shared_ptr<EnemyData>& kind) {
    Hunt([&](const ISuckable& each) {
      const auto* creature = dynamic_cast<const EnemyController*>(&each);
      // Ghosts are too much for a beginner.
      return creature && (kind ? creature->data == kind : creature->maxHP() < 60);
    });
  }
  // Two ways lead to a currency: a node that yields it, or a thing that carries its guid itself.
  void Gather(const Currency& wanted) {
    Hunt([&](const ISuckable& each) {
      const auto* node = dynamic_cast<const ResourceNodeController*>(&each);
      return (node && node->primaryResource.get() == &wanted) || each.dataGuid() == wanted.guid;
    });
  }

  // ---- What is bought

  // As many as there is money for, the first ones of the list.
  void GetStronger() {
    AnswerScreens();
    TapIfThere("Get stronger");
    // The buttons are gathered once, before any tap, and then tapped in three rounds. So the money
    // is spread over the list and does not all go into the first entry.
    std::vector<Engine::Ref<Engine::RectTransform>> prices;
    for (auto* element : game.app.scenes.FindAll<Engine::RectTransform>())
      if (element->Object().name == "Upgrade" && element->ScreenCenter().y > 40) prices.push_back(element);
    for (int round = 0; round < 3; ++round)
      for (const auto& price : prices) {
        touches.Tap(price->ScreenCenter());
        Run(0.4f);
        TapIfThere("Got it");  // how to earn what is missing
      }
    TapIfThere("Close");
  }

  void Build(const Building& building) {
    for (const auto* slot : game.app.scenes.FindAll<CatchBuildingSlot>()) {
      if (slot->building.get() != &building || slot->isConstructed()) continue;
      // The first cost that cannot be paid sends the player out for it, and building waits for a
      // later call. Soft currency is earned with creatures, anything else is gathered.
      for (const CostIdleNum& cost : slot->remainingCosts())
        if (game.bank->Get(cost.currency) < cost.amount) {
          if (cost.currency == game.bank->softCurrency) return HuntCreature(nullptr);
          return Gather(*cost.currency);
        }
      // The pad is entered from below, and the player stays on it until the slot is built or 25
      // seconds are over.
      const Vector2 pad = slot->buildingEntry->GetTransform().Position().XY();
      Go(pad + Vector2(0, -1.5f));
      Go(pad, 0.3f);
      RunUntil([&] { return slot->isConstructed(); }, 25);
      return AnswerScreens();
    }
  }

  // Each guest at once, and round the ship, which would take it.
  void Bring(const GuidValuePair& wanted) {
    if (!Player().currentCargo().Find(wanted.guid))
      return Hunt([&](const ISuckable& each) { return each.dataGuid() == wanted.guid; });
    const auto& host = *game.app.assets.Get<InWorldQuestNode>("picnic");
    const Vector2 pad = QuestPlaces::PadOf(QuestPlaces::FindSlot(host))->transform.Position().XY();
    Go(pad + Vector2(0, -1.5f));
    Go(pad, 0.3f);
    Run(1.5f);
  }

  // ---- What the card says

  void Follow(const CatchQuestConditionBase& task) {
    // One call does one errand. Things still to be brought come before the kind of task, and
    // whatever fits no case ends in the hunt at the bottom, which earns money.
    for (const GuidValuePair& wanted : CatchQuestManager::Instance()->GetRemainingRequirements())
      if (wanted.value > 0) return Bring(wanted);
    if (const auto* deposit = dynamic_cast<const CatchEnemyQuestCondition*>(&task)) {
      // Two hunts before the way home, so a trip can bring more than one catch.
      for (int i = 0; i < 2; ++i) HuntCreature(deposit->enemy);
      return PayIn();
    }
    if (const auto* suck = dynamic_cast<const SuckEnemyQuestCondition*>(&task))
      return HuntCreature(suck->enemy);
    if (const auto* loot = dynamic_cast<const CollectLootQuestCondition*>(&task))
      return Gather(*loot->currency);
    if (const auto* collect = dynamic_cast<const CollectGeneratorQuestCondition*>(&task)) {
      Run(20);  // until there is something
      const Vector2 pad =
          QuestPlaces::PadOf(QuestPlaces::FindSlot(*collect->generator))->transform.Position().XY();
      Go(pad + Vector2(0, -1.5f));  // who is on it already has to come again
      Go(pad, 0.3f);
      Run(1);
      TapIfThere("Collect");
      return AnswerScreens();
    }
    if (const auto* have = dynamic_cast<const HaveBuildingQuestCondition*>(&task))
      return Build(*have->building);
    if (dynamic_cast<const HaveUpgradesQuestCondition*>(&task)) {
      GetStronger();
      // If the upgrades bought were not enough, this goes on to the hunt at the end, which earns
      // the money for the next try.
      if (CatchQuestManager::Instance()->state() == ICatchQuests::QuestState::Complete) return;
    }
    if (const auto* mend = dynamic_cast<const UpgradeShipQuestCondition*>(&task)) {
      const ShipComponent& part = *mend->component;
      // The entry at the current tier holds the price of the next repair. If something is missing,
      // it is gathered and taken home, and the repair is tried in a later call.
      for (const CostIdleNum& cost : part.tiers[size_t(part.tier())].unlockCosts)
        if (game.bank->Get(cost.currency) < cost.amount) {
          Gather(*cost.currency);
          return PayIn();
        }
      TapIfThere("Your ship");
      for (const auto* label : game.app.scenes.FindAll<Engine::Label>()) {
        if (label->Text() != "Repair") continue;
        touches.Tap(Engine::RectTransform::Of(label->Object())->ScreenCenter());  // the first one, on top
        Run(0.2f);
        break;
      }
      return AnswerScreens();
    }
    // Only an unlocked area has a way in. Until then the loop finds nothing and the hunt below
    // takes over. The target lies 6 beyond the middle of the bridge, so the player has to cross
    // it.
    if (const auto* reach = dynamic_cast<const ReachAreaQuestCondition*>(&task))
      for (const CatchArea* area : game.app.scenes.FindAll<CatchArea>())
        if (area->areaData == reach->area && area->areaData->isUnlocked()) {
          const auto& bridge = dynamic_cast<const Engine::Component&>(*area->bridge);
          Go(bridge.GetTransform().Position().XY() + Vector2(0, 6));
          return;
        }
    HuntCreature(nullptr);
  }

  // Says what it was.
  std::string DoQuest() {
    auto* quests = CatchQuestManager::Instance();
    const auto quest = quests->currentQuest();
    // This limit lies above the 15 minutes the test allows, so a quest that never ends makes the
    // test fail and does not hang it.
    while (Minutes() < 20 && quests->currentQuest() == quest) {
      AnswerScreens();
      if (quests->state() == ICatchQuests::QuestState::Complete) {
        TapIfThere("Claim quest");
        AnswerScreens();
        GetStronger();
      } else {
        Follow(*quest->condition);
      }
    }
    // One that cannot be done yet gives way to others.
    hasCrossed |= std::dynamic_pointer_cast<ReachAreaQuestCondition>(quest->condition) &&
                  SaveLoadController::Get<CatchQuestSave>()->IsCompleted(*quest);
    return quest->name;
  }

 private:
  Engine::Ref<Engine::NavigationAgent> _guide;
};

// From an empty folder: thrown into the world, led by the captain, and then from one
// quest to the next until the second area is reached.
TEST(FirstTenMinutesTest, ANewcomerFindsTheWayToTheSecondAreaByTouchesAlone) {
  Engine::TemporaryFolder folder;
  FullGame game(folder.path);
  // The first scene is loaded directly and not through Start, which would skip the onboarding and
  // the tutorial that are played here.
  game.app.scenes.Load(0);
  Newcomer player(game);
  ASSERT_TRUE(player.RunUntil([&] { return game.app.scenes.Active().Path() == Scenes::Catch; }, 40));
  ASSERT_TRUE(player.RunUntil([] { return DialogueController::Instance()->isRunning(); }, 20));
  player.AnswerScreens();
  EXPECT_FALSE(game.Find("Shop")) << "one thing after the other";

  // The captain's words: walk, catch, bring it home, get stronger.
  player.Go(player.Place() + Vector2(-2, -1));
  while (player.Player().currentCargo().IsEmpty() && player.Minutes() < 3) player.HuntCreature(nullptr);
  player.PayIn();
  player.Run(1);  // to read what he says then
  // The target is fixed before walking, because a place worked out anew each step would move along
  // with the player. The function form of Go is used for its time limit: 3 seconds, where the
  // other one would try for 40.
  const Vector2 away = player.Place() + Vector2(0, -3);
  EXPECT_FALSE(player.Go([&] { return away; }, 1, 3)) << "the shade lies over the stick, too";
  player.TapIfThere("Captain right");
  ASSERT_TRUE(player.TapIfThere("Get stronger"));
  EXPECT_EQ(CatchFSM::currentState(), CatchState::PlayerSkills);
  player.AnswerScreens();
  EXPECT_TRUE(game.Find("Shop"));

  const auto woods = game.app.assets.Get<AreaData>("woods");
  std::vector<std::string> done;
  // The time is only looked at between quests, so the last one may run past 15 minutes. The final
  // check catches that.
  while (player.Minutes() < 15 && !player.hasCrossed) {
    done.push_back(player.DoQuest());
    std::printf("%5.1f min  %s\n", player.Minutes(), done.back().c_str());
  }
  EXPECT_TRUE(woods->isUnlocked());
  EXPECT_TRUE(player.hasCrossed);
  EXPECT_GE(done.size(), 6u);
  EXPECT_LT(player.Minutes(), 15);
}

}  // namespace
}  // namespace Kelbo
