/*
 * Plays the game unattended, by running frames of a fixed length and steering the player through
 * the shared input state. Play is the main loop: in a turn it hears out a dialogue, or answers a
 * screen, or claims, fights and spends before it chooses between going home, visiting a building
 * and hunting. Waits and walks all come down to Frame, which alone moves the bot's clock on, so
 * time limits are in played seconds and not in real ones. The wishes are read anew once a turn,
 * ahead of the spending and hunting that rely on them.
 */
#include "tools/PlayCatch/CatchBot.h"

#include "Behaviours/GameControls.h"
#include "Catch/Ads/AdCard.h"
#include "Catch/Boss/MiniBossNode.h"
#include "Catch/Buildings/BuildingSave.h"
#include "Catch/Buildings/CatchBuildingEntry.h"
#include "Catch/Buildings/CatchBuildingSlot.h"
#include "Catch/Buildings/CatchGameHandler.h"
#include "Catch/Buildings/Generator.h"
#include "Catch/Buildings/GeneratorSummary.h"
#include "Catch/Buildings/Machine.h"
#include "Catch/Buildings/ResourceConversionSummary.h"
#include "Catch/Buildings/ResourceConverter.h"
#include "Catch/Characters/CreatureCollection.h"
#include "Catch/Characters/EnemyData.h"
#include "Catch/Characters/ResourceNodeController.h"
#include "Catch/Chests/ChestPanel.h"
#include "Catch/Chests/GachaConfig.h"
#include "Catch/Chests/LootController.h"
#include "Catch/Core/AIBlackboard.h"
#include "Catch/Dialogue/DialogueController.h"
#include "Catch/Events/CatchChannels.h"
#include "Catch/Features/FeatureController.h"
#include "Catch/Heroes/ActiveHeroHandler.h"
#include "Catch/Heroes/HeroData.h"
#include "Catch/Level/LevelManager.h"
#include "Catch/Player/DeadPanel.h"
#include "Catch/Player/PlayerData.h"
#include "Catch/Player/PlayerDataConfig.h"
#include "Catch/Player/Skill.h"
#include "Catch/Quests/CatchQuestManager.h"
#include "Catch/Quests/CountingConditions.h"
#include "Catch/Quests/MeasuringConditions.h"
#include "Catch/Raids/Raid.h"
#include "Catch/Region/AreaData.h"
#include "Catch/Region/CatchArea.h"
#include "Catch/Region/CatchWorldData.h"
#include "Catch/Ship/CatchBase.h"
#include "Catch/Ship/ShipConfig.h"
#include "Catch/Start/CatchWorldLoader.h"
#include "Database/CurrentGame.h"
#include "Engine/Interface/Slider.h"
#include "Foundation/Events/Events.h"

namespace Kelbo {

using Engine::Vector2;

// Looked up at each call, so after a change of world it gives the new one. There has to be a
// current world.
static CatchWorldData& World() { return *StateOf<CurrentCatchWorld>()->current(); }

// ---- Time

constexpr float frameSeconds = 0.05f;

// Thrown by Frame and caught in PlayUntilClosed. It unwinds whatever walk, wait or fight is under
// way, so nothing that would have come after it still happens.
struct Closed {};

CatchBot::CatchBot(FullGame& game, bool isRestless, double minutesPlayed)
    : _game(game), _isRestless(isRestless), _seconds(minutesPlayed * 60) {
  // One step a frame is enough to walk by.
  game.app.clock.physicsStep = frameSeconds;
}

// The closing time is checked after onFrame, so the last frame is still reported. _closesAt starts
// so far off that a plain Play does not get there.
void CatchBot::Frame() {
  _game.app.RunFrame(frameSeconds);
  _seconds += double(frameSeconds);
  if (onFrame) onFrame();
  if (_seconds >= _closesAt) throw Closed();
  // The game stands still for an ad.
  if (_game.app.clock.timeScale > 0) {
    // Only frames in a row count. At 0.05 seconds each, the 151st comes after about 7.5 seconds of
    // standing still; then an ad is closed if there is one, and the count starts over either way.
    _standingStill = 0;
  } else if (++_standingStill > 150) {
    if (auto* ad = _game.app.scenes.FindFirst<AdCard>()) ad->Close();
    _standingStill = 0;
  }
}

void CatchBot::Stay(double seconds) {
  for (const double end = _seconds + seconds; _seconds < end;) Frame();
}

void CatchBot::Play(double minutes) {
  // The Frame in the loop's head runs after each turn, also after a continue, so time passes even
  // in a turn that did nothing else.
  for (const double end = _seconds + minutes * 60; _seconds < end; Frame()) {
    // Whoever speaks is heard out.
    if (auto* speakers = DialogueController::Instance(); speakers && speakers->isRunning()) {
      Stay(1.5);
      speakers->Input();
      continue;
    }
    // Screens come before everything below, which expects a player who is free to walk.
    if (!IsInHub()) {
      AnswerScreen();
      continue;
    }
    // Claimed first, so that Fight and the wishes read the quests as they are after the claim.
    ClaimQuest();
    Fight();
    if (_isRestless && _game.app.random.Value() < 0.4f) Wander();
    _wishes.Update();
    SpendOnSkills();
    SummonHero();
    TrainHeroes();
    FillSquad();
    const auto& player = Player();
    const bool isFull = player.totalCargo() > 0.75f * player.capacity();
    const bool isHurt = player.currHP() < 0.4f * player.maxHP();
    // Fighting and wandering take time, and a screen may have opened meanwhile. It is left to the
    // next turn.
    if (!IsInHub()) continue;
    if (isFull || isHurt)
      GoHome();
    else if (!VisitBuilding())
      Hunt();
  }
}

void CatchBot::PlayUntilClosed(double minutes) {
  _closesAt = _seconds + minutes * 60;
  try {
    // The extra minute makes sure that the closing time is reached inside Play: with 10 minutes,
    // Play would go on to 11, and Frame throws at 10.
    Play(minutes + 1);
  } catch (const Closed&) {
  }
}

// ---- On foot

bool CatchBot::IsInHub() const { return CatchFSM::currentState() == CatchState::Hub; }
PlayerController& CatchBot::Player() const { return *StateOf<AIBlackboard>()->player; }
Vector2 CatchBot::Place() const { return Player().transform().Position().XY(); }

// The guide is made once, when first needed, and set down where the player stands before each
// search. Only a complete path counts as a way; one that ends short of the target does not.
bool CatchBot::HasWay(const Vector2& target, std::vector<Engine::Vector3>* corners) {
  if (!_guide) _guide = &_game.app.scenes.Active().Create("Guide").AddComponent<Engine::NavigationAgent>();
  _guide->GetTransform().SetPosition(Player().transform().Position());
  return _guide->FindPath(Engine::Vector3(target), corners) == Engine::PathStatus::Complete;
}

// The target is a function because prey moves: it is asked again at each step. Returns true as
// soon as the player is nearer than the distance, without running a frame if that is so from the
// start. Running out of time or leaving the hub gives false.
bool CatchBot::WalkTo(const std::function<Vector2()>& target, float distance, double seconds) {
  const auto input = StateOf<CurrentInput>();
  std::vector<Engine::Vector3> corners;
  double planned = 0;
  // Starts more than 0.1 away from the real place, so that the first planning is not taken for
  // being stuck.
  Vector2 before = Place() + Vector2::One;
  for (const double end = _seconds + seconds; _seconds < end && IsInHub();) {
    if (Vector2::Distance(target(), Place()) < distance) return true;
    // The way is planned anew every half second. Who has moved less than 0.1 since the last time
    // is stuck, and steps aside before the new way is looked for, so that it starts from the new
    // place.
    if (_seconds >= planned) {
      if (Vector2::Distance(before, Place()) < 0.1f) Sidestep();
      before = Place();
      HasWay(target(), &corners);
      planned = _seconds + 0.5;
    }
    // Corners already reached are dropped, or the player would turn back to them. The last one
    // stays, so there is still something to walk towards.
    while (corners.size() > 1 && Vector2::Distance(corners[0].XY(), Place()) < 0.3f)
      corners.erase(corners.begin());
    // Without corners it heads straight for the target.
    const Vector2 next = corners.empty() ? target() : corners[0].XY();
    input->input = (next - Place()).Normalized();
    Frame();
  }
  input->input = {};
  return false;
}

// Something is in the way: a tree, or a corner that was cut too short.
void CatchBot::Sidestep() {
  const auto input = StateOf<CurrentInput>();
  const Vector2 way = _game.app.random.InsideUnitCircle().Normalized();
  // 14 frames are 0.7 seconds in one random direction, enough to get round something small before
  // the way is planned again.
  for (int i = 0; i < 14; ++i) {
    input->input = way;
    Frame();
  }
}

void CatchBot::GoHome() {
  const auto* ship = _game.app.scenes.FindFirst<CatchBase>();
  const Vector2 deck = ship->respawnLocation().XY() + Vector2(0, 1.4f);
  // It takes the hold of those who come aboard, not of those who are there.
  if (Vector2::Distance(deck, Place()) < 3) WalkTo([deck] { return deck + Vector2(0, -5); }, 0.8f, 5);
  WalkTo([deck] { return deck; }, 0.8f, 60);
  // Waits aboard for at most 20 times half a second, so 10 seconds, and less once health is at 90
  // percent.
  for (int i = 0; i < 20 && IsInHub() && Player().currHP() < 0.9f * Player().maxHP(); ++i) Stay(0.5);
  // Repairs come last, after the hold has been handed in.
  RepairShip();
}

// ---- Catching

float CatchBot::WorthOf(const ISuckable& prey) const {
  // Rewards are divided by 1000 for each world, to keep creatures comparable with the fixed worths
  // of loot and nodes below. In the world with index 2, a reward of 5,000,000 is worth 5.
  const float scale = std::pow(1000.0f, float(World().index));
  if (const auto* creature = dynamic_cast<const EnemyController*>(&prey)) {
    float worth = creature->data->xpReward().amount.ToFloat();
    // Only soft currency is added to the experience; other rewards do not count.
    for (const CostIdleNum& reward : creature->data->collectionRewards())
      if (reward.currency == _game.bank->softCurrency) worth += reward.amount.ToFloat();
    // A creature the quest asks for counts six times, so it is taken even if it is farther away or
    // tougher than others.
    return worth / scale * (_wishes.Wants(*creature->data) ? 6 : 1);
  }
  // Loot in a currency that some wish still lacks is worth 60, twelve times as much as other loot.
  // Nodes are weighed in the same way.
  if (const auto* loot = dynamic_cast<const LootController*>(&prey))
    return _wishes.Missing(*loot->reward.currency) > 0 ? 60 : 5;
  const auto* node = dynamic_cast<const ResourceNodeController*>(&prey);
  if (!node) return 5;
  return _wishes.Missing(*node->primaryResource) > 0 ? 60 : 3;
}

// Finds what gives the most worth for each second spent on it, or null if nothing can be taken.
// Prey that is too heavy for the room left in the hold, or that needs a higher skill, is passed
// over.
ISuckable* CatchBot::FindPrey() {
  const PlayerController& player = Player();
  const float strength = player.data()->damagePerSecond, free = player.capacity() - player.totalCargo();
  ISuckable* best = nullptr;
  float most = 0;
  for (ISuckable* prey : _game.app.scenes.FindAll<ISuckable>()) {
    if (prey->state() != ObjectState::Active || prey->weight() > free) continue;
    const auto skill = prey->skillRequired();
    if (skill && player.data()->GetSkillIdx(*skill) < prey->skillRequiredLevel()) continue;
    // Time to wear it down, plus time to walk there, plus half a second. With 20 health against a
    // strength of 10, and 6 away at speed 3, that is 2 + 2 + 0.5 = 4.5 seconds, so a worth of 60
    // counts as about 13.
    const float seconds = prey->maxHP() / strength + player.GetDistance(*prey) / player.data()->speed + 0.5f;
    const float worth = WorthOf(*prey) / seconds;
    // Ways are looked for last, since that takes long.
    if (worth <= most || !HasWay(prey->transform().Position().XY())) continue;
    most = worth;
    best = prey;
  }
  return best;
}

void CatchBot::Hunt() {
  // Held by a Ref and tested again below, since the prey can vanish while frames run.
  const Engine::Ref<ISuckable> prey = FindPrey();
  if (!prey) return Stay(1);
  const float range = Player().data()->range * 0.7f;
  // Twice the time it should take, and 12 seconds for the way: 100 health against a strength of 10
  // gives 20 + 12 = 32 seconds. After that the prey is given up, and Play chooses again.
  const double patience = _seconds + double(prey->maxHP() / Player().data()->damagePerSecond) * 2 + 12;
  while (prey && prey->state() == ObjectState::Active && _seconds < patience && IsInHub()) {
    // Back to Play, which sends anybody below 40 percent home.
    if (Player().currHP() < 0.35f * Player().maxHP()) return;
    // Walks for a second at most, so that health and prey are looked at again in between. Once in
    // range, WalkTo returns without a frame, and the extra Frame is what lets time pass while the
    // prey is worn down. If the prey is gone, the player's own place is the target, which ends the
    // walk.
    if (WalkTo([&] { return prey ? prey->transform().Position().XY() : Place(); }, range, 1)) Frame();
  }
}

// ---- Buildings

static bool CanPay(const std::vector<CostIdleNum>& costs, const Bank& bank) {
  // An empty list of costs counts as payable.
  return std::all_of(costs.begin(), costs.end(), [&](const auto& cost) { return bank.CanSpend(cost); });
}

bool CatchBot::IsWorthAVisit(const CatchBuildingSlot& slot) const {
  const auto& building = slot.building;
  if (!building || !slot.buildingEntry || !slot.buildingEntry->Object().IsActive()) return false;
  if (StateOf<LevelManager>()->resolvedLevel() < building->levelRequired) return false;
  const auto last = _lastVisits.find(slot.guid);
  // Who has never been there gets a very long time, which passes all the waits below.
  const double since = last == _lastVisits.end() ? 1e9 : _seconds - last->second;
  const bool isWanted = _wishes.Wants(*building);
  // Holds for wanted buildings too, or the bot would go back and forth to the same pad.
  if (since < 30) return false;
  if (slot.state() == CatchBuildingSlot::State::Unconstructed)
    return !building->autoBuild && CanPay(slot.remainingCosts(), *_game.bank);
  if (!slot.isConstructed()) return false;
  const BuildingSave& save = *slot.buildingSave();
  // With a capacity of 200, a wanted generator is worth the way from above 20, others from above
  // 160.
  if (const auto* generator = dynamic_cast<const Generator*>(building.get()))
    return generator->GetGenerated(save) > generator->GetCapacity(save.node) * (isWanted ? 0.1f : 0.8f);
  if (const auto* converter = dynamic_cast<const ResourceConverter*>(building.get()))
    return since > 240 && _game.bank->Get(converter->sourceCurrency) > converter->sourcePerGenerated * 3;
  // A wanted machine needs no long wait, only the 30 seconds above. When all levels of its tier
  // are won there is nothing to go for.
  if (const auto* machine = dynamic_cast<const Machine*>(building.get()))
    return (isWanted || since > 240) && save.node < machine->GetLevelCount(save.tier);
  // Bosses and raids end up here once they are built: Fight looks after those.
  return false;
}

bool CatchBot::VisitBuilding() {
  for (CatchBuildingSlot* slot : _game.app.scenes.FindAll<CatchBuildingSlot>()) {
    if (!IsWorthAVisit(*slot)) continue;
    const Vector2 pad = slot->buildingEntry->GetTransform().Position().XY();
    if (!HasWay(pad)) continue;
    // Noted before the walk, so a pad that is not reached in time also has to wait, and others get
    // their turn.
    _lastVisits[slot->guid] = _seconds;
    // Who is on it already has to come again.
    if (Vector2::Distance(pad, Place()) < 2) WalkTo([&] { return pad + Vector2(0, -3); }, 0.5f, 4);
    // True even if the pad was not reached: the turn has been used, and Play hunts only when there
    // was no building to go to.
    if (!WalkTo([&] { return pad; }, 0.3f, 60)) return true;
    // Stands on the pad for up to 4 seconds. If a screen opens, the hub is left, the wait ends,
    // and AnswerScreen deals with it in the next turn.
    for (int i = 0; i < 16 && IsInHub(); ++i) Stay(0.25);
    return true;
  }
  return false;
}

void CatchBot::UseGenerator() {
  auto* summary = _game.app.scenes.FindFirst<GeneratorSummary>();
  const auto current = StateOf<CurrentBuilding>();
  const auto generator = std::dynamic_pointer_cast<Generator>(current->data);
  if (!summary || !generator || !current->slot->isConstructed()) return;
  // Collected first, so that the upgrade is judged by what the bank holds afterwards.
  summary->Collect();
  const BuildingSave& save = *current->slot->buildingSave();
  const CostIdleNum price = generator->GetUpgradeCost(save.node);
  // A wanted generator may take the last coin, others have to leave as much as they cost: at a
  // price of 50, it takes 50 or 100 in the bank.
  if (save.node >= generator->GetHighestLevel(save.tier) ||
      _game.bank->Get(price.currency) < price.amount * (_wishes.Wants(*generator) ? 1 : 2))
    return;
  _game.bank->Spend(price);
  ++save.Edit()->node;
}

void CatchBot::UseConverter() {
  auto* summary = _game.app.scenes.FindFirst<ResourceConversionSummary>();
  if (!summary) return;
  summary->Collect();
  // The slider is set before converting, so that as much as it allows is converted at once.
  summary->slider->SetValue(summary->slider->Max());
  summary->Convert();
}

// Takes two visits if there is something to decode: the first pays and starts the clock, and a
// later one, when no time remains, plays the game. Without decoding time the game is played right
// away.
void CatchBot::UseMachine() {
  constexpr double aGame = 75;  // seconds
  const auto current = StateOf<CurrentBuilding>();
  const auto machine = std::dynamic_pointer_cast<Machine>(current->data);
  const auto save = current->slot->buildingSave();
  if (save->node >= machine->GetLevelCount(save->tier)) return;
  const auto decoding = machine->GetDecodeInfo(save->tier);
  // A timestamp of 0 means that decoding has not begun. Without this check each visit would pay
  // and start again.
  if (decoding.time > 0 && save->decodeTimestamp == 0) {
    if (decoding.cost.currency && !_game.bank->CanSpend(decoding.cost)) return;
    if (decoding.cost.currency) _game.bank->Spend(decoding.cost);
    save->Edit()->decodeTimestamp = TimeUtility::GetTime();
    return;
  }
  if (machine->GetTimeRemaining(*save) > 0) return;
  // The time passes before the win is entered. If the program is closed meanwhile, nothing is won.
  Stay(aGame);
  StateOf<CurrentGame>()->Open({machine->gameGuid, "public"});
  // The handler is given the save and its level before it is told of the win.
  CatchGameHandler::Instance()->HandOver(save, save->node);
  CatchGameHandler::Instance()->OnGameWon();
}

// ---- The ship

void CatchBot::RepairShip() {
  ShipConfig& ship = *World().ship;
  for (const auto& part : ship.components) {
    // Unlocking takes a single piece of the required currency, and the part can go on to its tier
    // costs in the same visit.
    if (!part->IsUnlocked() && _game.bank->Get(part->unlockRequirement) > 0) {
      _game.bank->Spend(part->unlockRequirement, 1);
      part->MarkUnlocked();
    }
    // No part gets more than one tier ahead of the ship, so the others have to catch up first. A
    // part that has been through all its tiers is left alone, which also keeps the index below in
    // range.
    if (!part->IsUnlocked() || part->tier() > ship.tier() || part->tier() >= int(part->tiers.size()))
      continue;
    const ShipComponentTier& tier = part->tiers[size_t(part->tier())];
    for (int i = 0; i < int(tier.unlockCosts.size()); ++i) {
      // Costs are paid one by one and remembered. If a tier takes 50 of one thing and 20 of
      // another, and only the 50 are there, those are paid now and the 20 at a later visit.
      if (tier.HasPaidCost(i) || !_game.bank->CanSpend(tier.unlockCosts[size_t(i)])) continue;
      _game.bank->Spend(tier.unlockCosts[size_t(i)]);
      tier.MarkCostPaid(i);
    }
    part->CheckTier();
  }
  // The parts come first, then the ship, whose tier depends on theirs.
  ship.CheckTier();
  Assets().Get<VoidEvent>(CatchChannels::ShipUpgraded)->Invoke();
  CompleteShip(ship);
}

void CatchBot::CompleteShip(ShipConfig& ship) {
  const auto key = Assets().Get<Currency>("starKey");
  const auto next = World().next;
  // The ship has to be at its last tier, counted from 0: with 4 icons that is tier 3. In the last
  // world there is no next one, and no key is spent.
  if (!next || ship.save->complete || int(ship.shipIcons.size()) != ship.tier() + 1) return;
  if (!(_game.bank->Get(key) > 0)) return;
  _game.bank->Spend(key, 1);
  // Marked complete before the world data is verified and the world changed. It also keeps a
  // second key from being spent on the same ship.
  ship.save->Edit()->complete = true;
  auto* worlds = _game.app.scenes.FindFirst<CatchWorldLoader>();
  worlds->VerifyPlayerWorldData();
  worlds->ChangeWorld(int(next->index));
  // Lets frames run, so that the change can take place before the bot goes on.
  Stay(2);
}

// ---- Screens

void CatchBot::OpenChest() {
  for (ClaimView* view : _game.app.scenes.FindAll<ClaimView>()) {
    // Views that are hidden are skipped, and only the first visible one is opened.
    if (!view->Object().IsActiveInHierarchy()) continue;
    view->OpenChest();
    Stay(2);
    view->ClaimRewards();
    return;
  }
}

void CatchBot::AnswerScreen() {
  const CatchState state = CatchFSM::currentState();
  Stay(1.5);
  // The screen may have gone or made way for another during the wait. An answer meant for the old
  // one would be wrong, so the next turn looks again.
  if (CatchFSM::currentState() != state) return;
  // Cases that return leave the state alone; those that break are put back to the hub at the end.
  // Screens not named here are simply left that way.
  switch (state) {
    case CatchState::Dead:
      return DeadPanel::Exit();
    case CatchState::Chest:
      return OpenChest();
    // These end by themselves.
    case CatchState::CameraMove:
    case CatchState::PreLevelUp:
    case CatchState::ShipTransform:
      return Stay(1);
    case CatchState::GenerationSummary:
      UseGenerator();
      break;
    case CatchState::ResourceConvert:
      UseConverter();
      break;
    case CatchState::GameSummary:
      UseMachine();
      break;
    case CatchState::AreaUnlock:
      // The pending area is cleared and the camera called back before the hub is entered.
      StateOf<AreaUnlocks>()->pendingUnlock = nullptr;
      Assets().Get<VoidEvent>(CatchChannels::CameraReturnToPlayer)->Invoke();
      break;
    default:
      break;
  }
  CatchFSM::ChangeState(CatchState::Hub);
}

void CatchBot::ClaimQuest() {
  auto* quests = CatchQuestManager::Instance();
  if (quests && quests->state() == ICatchQuests::QuestState::Complete) quests->ClaimCurrentQuest();
}

// To look around.
void CatchBot::Wander() {
  const Vector2 place = Place() + _game.app.random.InsideUnitCircle() * 12;
  // If there is no way to the place, it just stands about for 1 to 6 seconds.
  if (HasWay(place)) WalkTo([place] { return place; }, 1, 12);
  Stay(double(_game.app.random.Range(1.0f, 6.0f)));
}

bool CatchBot::IsOpen(const CatchBuildingSlot& slot) {
  // The way is looked for last, because that takes longest.
  return slot.isConstructed() && slot.buildingEntry && slot.buildingEntry->Object().IsActive() &&
         StateOf<LevelManager>()->resolvedLevel() >= slot.building->levelRequired &&
         HasWay(slot.buildingEntry->GetTransform().Position().XY());
}

// Fights take place elsewhere: they are over after a while, like the machines' games.
void CatchBot::Fight() {
  const auto* quests = CatchQuestManager::Instance();
  const auto quest = quests ? quests->currentQuest() : nullptr;
  const bool isWaiting = quest && quests->state() == ICatchQuests::QuestState::InProgress;
  const auto* condition = isWaiting ? quest->condition.get() : nullptr;
  const bool wantsBoss = dynamic_cast<const CatchEnemyQuestConditionTotal*>(condition),
             wantsRaid = dynamic_cast<const PlayRaidLevelQuestCondition*>(condition);
  // Who is not restless fights only for a quest.
  if (!_isRestless && !wantsBoss && !wantsRaid) return;
  for (const auto* slot : _game.app.scenes.FindAll<CatchBuildingSlot>()) {
    const auto* boss = dynamic_cast<const MiniBossNode*>(slot->building.get());
    const auto* raid = dynamic_cast<const Raid*>(slot->building.get());
    if (boss && (_isRestless || wantsBoss) && IsOpen(*slot)) return FightBoss(*boss);
    const bool isLeft = raid && slot->buildingSave()->node < raid->totalLevels;
    // A raid not visited yet is entered with the time 0, so the first one is due after 300 seconds
    // of play. After that, GoDown notes the time.
    const bool isDue = _isRestless && _seconds - _lastVisits[slot->guid] > 300;
    if (isLeft && (wantsRaid || isDue) && IsOpen(*slot))
      return GoDown(*slot, !_isRestless || _game.app.random.Value() < 0.5f);
  }
}

constexpr double aFight = 100;  // seconds

void CatchBot::FightBoss(const MiniBossNode& node) {
  // Waited out first, so a program closed during the fight gives neither creature nor reward.
  Stay(aFight);
  const auto& boss = *node.bossData;
  const auto& creature = *boss.prefab->Model().Require<EnemyController>().data;
  StateOf<CreatureCollectionConfig>()->AddToCollection(creature);
  _game.bank->Add(boss.reward, 1);
}

void CatchBot::GoDown(const CatchBuildingSlot& burrow, bool hasWon) {
  const auto save = burrow.buildingSave();
  // Noted at the start, so the 300 seconds until the next descent include the fight itself.
  _lastVisits[burrow.guid] = _seconds;
  Stay(aFight);
  // Counts up whether won or lost, so the number of descents stays limited by the raid's levels.
  // Only a win is announced.
  ++save->Edit()->node;
  if (hasWon) Assets().Get<VoidEvent>(CatchChannels::RaidWon)->Invoke();
}

// ---- What helps

void CatchBot::SpendOnSkills() {
  PlayerData& data = *SaveLoadController::Get<PlayerData>()->Edit();
  const auto config = Assets().Get<PlayerDataConfig>();
  // At most one level of each skill is bought in a turn, damage first. The bank is asked again for
  // each, so later ones see what is left.
  for (const auto& skill : {config->damagePerSecond, config->capacity, config->hp, config->numTargets,
                            config->speed, config->range}) {
    const int level = data.GetSkillIdx(*skill);
    const bool hasNext = PlayerData::HasLevelAfter(*skill, level);
    const CostIdleNum price = skill->GetCost(level);
    // Something is left for buildings, unless it is cheap beside them.
    const IdleNum held = _game.bank->Get(price.currency), savings = _wishes.Savings(*price.currency);
    if (!hasNext || held < price.amount * 1.6f || data.FindLock(*skill).IsClosed()) continue;
    // A price of 100 needs 160 held in any case. With 400 saved for a building, 5 times 100 is
    // more than that, so 500 must be there; with 600 saved it counts as cheap, and 160 will do.
    if (held < price.amount + savings && price.amount * 5 > savings) continue;
    _game.bank->Spend(price);
    const auto stats = [&] {
      return std::tuple(data.hp, data.damagePerSecond, data.capacity, data.numTargets, data.speed,
                        data.range);
    };
    const auto before = stats();
    data.IncrementSkill(*skill);
    Player().SaveData();
    Player().IncrementSkill(*skill);
    // The values are compared from before the purchase to after it. The level is an index from 0,
    // so going from index 0 to 1 is noted as level 2.
    if (stats() == before) useless.push_back(skill->title + " level " + std::to_string(level + 2));
    Assets().Get<StringEvent>(CatchChannels::SkillUpgraded)->Invoke(skill->guid);
  }
}

static int PlacesInSquad() {
  // Each open feature adds one, so between 1 and 3.
  return 1 + FeatureController::IsOpen(Feature::HeroSlot2) + FeatureController::IsOpen(Feature::HeroSlot3);
}

// Whoever is there may come along.
void CatchBot::FillSquad() {
  auto* handler = ActiveHeroHandler::Instance();
  if (!handler) return;
  for (const auto& hero : handler->allHeroes()) {
    const auto& squad = handler->squad();
    const auto free = std::find(squad.begin(), squad.end(), nullptr);
    // With no empty place, the search ends at the squad's size, which counts as no room as long as
    // the squad has at least that many places.
    if (free - squad.begin() >= PlacesInSquad()) return;
    // A hero already in the squad is skipped, or one could fill several places.
    if (hero->GetSave()->owned && std::find(squad.begin(), squad.end(), hero) == squad.end())
      handler->SetSquadMember(int(free - squad.begin()), hero);
  }
}

// Wildcards stand in for cards.
void CatchBot::TrainHeroes() {
  for (const auto& hero : Assets().All<HeroData>()) {
    if (!hero->GetSave()->owned || hero->isMaxLevel()) continue;
    // A cost below zero is taken as zero, so that paying cannot add wildcards. Each hero gains one
    // level at most in a turn.
    const CostIdleNum price{_game.bank->wildWildcardCurrency,
                            std::max(hero->levelUpCost().amount, IdleNum())};
    if (!_game.bank->CanSpend(price)) continue;
    _game.bank->Spend(price);
    hero->IncrementLevel();
    Assets().Get<VoidEvent>(CatchChannels::HeroLevelled)->Invoke();
  }
}

void CatchBot::SummonHero() {
  if (!FeatureController::Instance()->IsFeatureUnlocked(Feature::Heroes)) return;
  const auto gacha = StateOf<GachaConfig>();
  const CostIdleNum price = gacha->GetSummonCost(RollType::Small);
  auto* squad = ActiveHeroHandler::Instance();
  const auto* quests = CatchQuestManager::Instance();
  const auto quest = quests ? quests->currentQuest() : nullptr;
  const bool isWanted = quest && quests->state() == ICatchQuests::QuestState::InProgress &&
                        dynamic_cast<const SummonHeroQuestCondition*>(quest->condition.get());
  // Otherwise a full squad is enough: the ship is dear.
  const bool isFull = squad && int(squad->activeHeroes().size()) >= PlacesInSquad();
  // At a price of 100, a quest that asks for a summon needs 100 in the bank, otherwise it takes
  // 300.
  if (!gacha->save || _game.bank->Get(price.currency) < price.amount * (isWanted ? 1 : 3)) return;
  if (isFull && !isWanted) return;
  _game.bank->Spend(price);
  for (const auto& [hero, quantity] : gacha->Summon<HeroData>(RollType::Small))
    if (hero) hero->Grant(quantity);
  Assets().Get<IntEvent>(CatchChannels::HeroesSummoned)->Invoke(1);
}

}  // namespace Kelbo
