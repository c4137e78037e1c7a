/*
 * Runs the player through one catch: each frame it looks for what is in range, releases targets
 * that are lost or too many, ranks the rest, hooks what fits and moves what is caught into the
 * hold or the bank. These steps share the target list and the free capacity, so their order in
 * OnUpdate matters. The physics step moves the body and sets animation, eye, followers and ship
 * pointer. The late update then writes the place to the blackboard and shows damage and healing.
 * Stats are worked out on demand from the player's data and the active game effects.
 */
#include "Catch/Player/PlayerController.h"

#include "Behaviours/GameControls.h"
#include "Catch/Characters/CreatureCollection.h"
#include "Catch/Characters/EnemyController.h"
#include "Catch/Characters/EnemyData.h"
#include "Catch/Core/AIBlackboard.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Currency/FlyToBar.h"
#include "Catch/Dialogue/WorldTalk.h"
#include "Catch/Events/CatchEvents.h"
#include "Catch/Player/CatchGun.h"
#include "Catch/Player/PlayerData.h"
#include "Catch/Player/PlayerDataConfig.h"
#include "Catch/Player/PlayerPositionSaver.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Catch/Ship/CatchBase.h"
#include "Catch/Skins/CatchSkinData.h"
#include "Catch/Skins/SpriteLibrary.h"
#include "Catch/Util/CatchLayers.h"
#include "Catch/Util/Shortcuts.h"
#include "Catch/Util/TimeUtility.h"
#include "Catch/Util/WorldComponents.h"
#include "Engine/Animation/StateMachine.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Label.h"
#include "Engine/Math/Functions.h"
#include "Engine/Physics2D/Collider2D.h"
#include "Engine/Physics2D/PhysicsWorld2D.h"
#include "Engine/Physics2D/RigidBody2D.h"
#include "Engine/Rendering/SpriteRenderer.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Collections.h"
#include "Foundation/OpenPanels.h"

namespace Kelbo {

using Engine::Vector2;
using Engine::Vector3;

static Engine::App& App() { return Engine::App::Current(); }
static float FrameTime() { return App().clock.DeltaTime(); }

// ---- Stats

// base x factor x (1 + share) + bonus
static float Boosted(float base, GameEffect factor, GameEffect share) {
  // With no effect active the defaults 1 and 0 leave the base as it is. A base of 10 with factor 2
  // and share 0.5 gives 10 x 2 x 1.5 = 30.
  return base * GetEffectValue(factor, 1) * (1 + GetEffectValue(share, 0));
}

float PlayerController::capacity() const {
  return Boosted(_data->capacity, GameEffect::Capacity, GameEffect::CapacityPercentage) +
         GetEffectValue(GameEffect::CapacityAdditive, 0);
}
float PlayerController::maxHP() const {
  return Boosted(_data->hp, GameEffect::MaxHP, GameEffect::HealthPercentage);
}
float PlayerController::CurrentRange() const {
  return Boosted(_data->range, GameEffect::RangeBoost, GameEffect::RangePercentage) +
         GetEffectValue(GameEffect::RangeAdditive, 0);
}
// What is added to the speed is a share of it.
float PlayerController::Speed() const {
  // The additive share is taken from the plain speed, not the boosted one: 4 with a percentage of
  // 0.5 and an additive of 0.25 gives 6 + 1 = 7.
  return Boosted(_data->speed, GameEffect::SpeedBoost, GameEffect::SpeedPercentage) +
         _data->speed * GetEffectValue(GameEffect::SpeedAdditive, 0);
}

// Only the drawn circle needs this. FindInRange asks for the current range itself in each frame.
void PlayerController::UpdateRange() const {
  if (catchRadiusVisual) catchRadiusVisual->SetRadius(CurrentRange());
}

// Half a hook is one in every other period.
void PlayerController::UpdateHookCount(bool force) {
  const double now = TimeUtility::GetTime();
  // The count stays fixed for a whole period, or the random extra hook would come and go with each
  // frame.
  if (!force && now - _lastHookCalculationTime < double(hookCalculationDuration)) return;
  _lastHookCalculationTime = now;
  const int whole = Engine::FloorToInt(double(_data->numTargets));
  // The stream gives 1 itself, too.
  const float chance = App().random.Value();
  // For numTargets 2.5, whole is 2 and a draw below 0.5 adds a third. A whole number leaves a
  // remainder of 0, which no draw is below.
  const int extra = chance < std::min(_data->numTargets - float(whole), 1.0f) ? 1 : 0;
  const int multiplier = Engine::RoundToInt(double(GetEffectValue(GameEffect::NumHooks, 1)));
  const int additional = Engine::FloorToInt(double(GetEffectValue(GameEffect::HooksAdditive, 0)));
  // The multiplier also applies to the extra hook, but not to the additional ones. With 2.5
  // targets, multiplier 2 and 1 additional this gives 5 or 7.
  _numHooks = additional + multiplier * (whole + extra);
}

// A target's weight is kept free from the moment it is hooked.
void PlayerController::UpdateCapacity() {
  // Both totals are kept values, so this has to run after a change to the hold, the targets or the
  // capacity. Capacity 100 with 60 in the hold and targets of 15 and 10 leaves 15. The rest can
  // fall below zero when the capacity shrinks.
  _totalCargo = _cargo.Weight();
  _capacityRemaining = capacity() - _totalCargo;
  for (const Target& target : _currentTargets)
    if (target) _capacityRemaining -= target->weight();
}

// ---- Life

// Some look for the player before it is created.
PlayerController* PlayerController::Instance() {
  if (auto* player = StateOf<AIBlackboard>()->player.Get()) return player;
  return Engine::App::Current().scenes.FindFirst<PlayerController>();
}

void PlayerController::OnCreated() {
  Engine::AssetStore& assets = App().assets;
  _aiBlackboard = assets.Get<AIBlackboard>();
  _aiBlackboard->player = this;
  _input = assets.Get<CurrentInput>();
  _config = assets.Get<PlayerDataConfig>();
  _creatureCollection = assets.Get<CreatureCollectionConfig>();
  _cargo.Load();
  _data = SaveLoadController::Get<PlayerData>();
  // Fills in the stats from the skill levels. OnSpawn below needs them for hit points, range and
  // hook count.
  _data->Edit()->Init(*_config);
  _aiBlackboard->playerData = _data;
  // Behind a panel one cannot see who comes.
  const auto lookAround = [this] {
    // Outside the Hub the old deadline stands, so opening a panel in a raid or a boss fight buys
    // no safe time.
    if (CatchFSM::currentState() == CatchState::Hub) _safeUntil = TimeUtility::GetTime() + double(safeTime);
  };
  CatchFSM::onChangeState().Add(*this, [lookAround](CatchState) { lookAround(); });
  OpenPanels::Get().onChanged.Add(*this, lookAround);
  assets.Get<GameEffectEvent>()->AddListener(*this,
                                             [this](GameEffect effect) { HandleGameEffectUpdate(effect); });
  // Resets _safeUntil to 0, so the longer safe time has to be set after it.
  OnSpawn(PlayerPositionSaver::GetSavedPosition());
  // Who comes back from a game has to look around first.
  _safeUntil = TimeUtility::GetTime() + 2 * double(safeTime);
}

// In the plane: places at the ship and at buildings lie deeper, behind what stands there.
void PlayerController::OnSpawn(const Vector3& place) {
  const Vector3 position(place.XY());
  GetTransform().SetPosition(position);
  // Only empties the list and tells no target. Unstick has ended the catches through LetAllGo
  // before it comes here.
  _currentTargets.clear();
  _currHP = maxHP();
  _safeUntil = 0;
  UpdateRange();
  for (const auto& sprite : damageSprites) sprite->color = Engine::Color::White;
  UpdateCapacity();
  // Forced, since a respawn within the current period would otherwise keep the old count.
  UpdateHookCount(true);
  _aiBlackboard->playerPosition = position;
}

void PlayerController::LetAllGo() {
  // The list is emptied before the first target is told. OnCatchEnd may lead back to
  // OnObjectDestroyed, which would otherwise erase from the list while this loop walks it.
  for (const Target& target : std::exchange(_currentTargets, {}))
    if (target) target->OnCatchEnd();
  gun->ForceDestroyHooks();
}

void PlayerController::Unstick() {
  // The targets go first, so that the recount in ClearCargo no longer reserves their weight.
  // OnSpawn clears the safe time and therefore comes before the state change, whose handler can
  // grant it again. Without a ship the player stays where it is.
  LetAllGo();
  ClearCargo();
  if (const auto* ship = CatchBase::Instance()) OnSpawn(ship->respawnLocation());
  CatchFSM::ChangeState(CatchState::Hub);
}

void PlayerController::Regenerate() {
  // A rate per second: 2 with an effect of 1.5 heals 3 a second, and nothing until regenDelay has
  // passed since the last damage.
  const float rate = _data->hpRegen * GetEffectValue(GameEffect::HPRegeneration, 1);
  if (rate > 0 && TimeUtility::GetTime() - _lastDamageTimestamp > double(regenDelay))
    Heal(rate * FrameTime());
}

float PlayerController::Heal(float amount) {
  // The gain is cut at the maximum: at 95 of 100, healing 10 adds 5 and returns 5.
  const float gain = std::min(_currHP + amount, maxHP()) - _currHP;
  _currHP += gain;
  if (gain > 0) _healedThisFrame = true;
  return gain;
}

void PlayerController::ApplyStatusEffect(StatusEffect effect, float duration, float value) {
  if (effect == StatusEffect::Heal)
    Heal(value);
  else
    _statusEffects.Apply(effect, duration, value);
}

// In all other states the stick is hidden, and the camera may be elsewhere. Questions
// may lie over each of them.
bool PlayerController::IsSteering() {
  const CatchState state = CatchFSM::currentState();
  if (!OpenPanels::Get().IsEmpty()) return false;
  return state == CatchState::Hub || state == CatchState::BossFight || state == CatchState::Raid;
}

void PlayerController::Kill() {
  // Goes past the checks in ApplyDamage, so neither safe time nor an open panel prevents it.
  _currHP = 0;
  Die();
}

void PlayerController::ApplyDamage(float damage) {
  if (!IsSteering() || TimeUtility::GetTime() < _safeUntil) return;
  _currHP -= damage;
  // A deadly hit leaves before the timestamp is set and so starts no flash. A hit of zero leaves
  // at the next line, and does not hold up regeneration either.
  if (_currHP <= 0) return Die();
  if (damage <= 0) return;
  _lastDamageTimestamp = TimeUtility::GetTime();
}

void PlayerController::Die() {
  LetAllGo();
  // OnUpdate returns early while the player is dead, so the weight of the released targets has to
  // be given back here.
  UpdateCapacity();
  // Asked before the state changes, so that dying again while already dead stays silent.
  if (CatchFSM::currentState() != CatchState::Dead) PlaySound(SFX::PlayerDeath);
  CatchFSM::ChangeState(CatchState::Dead);
}

// Red twice, for a tenth of a second.
void PlayerController::FlashDamage() {
  // Counts tenths of a second since the hit: 0.05 s gives 0.5 and is red, 0.15 s is white, 0.25 s
  // is red again, and from 0.3 s on it stays white.
  const double tenths = (TimeUtility::GetTime() - _lastDamageTimestamp) * 10;
  const bool isRed = (tenths >= 0 && tenths < 1) || (tenths >= 2 && tenths < 3);
  // Stores the new value and compares the old one, so the sprites are only touched when the colour
  // changes.
  if (std::exchange(_isRed, isRed) == isRed) return;
  for (const auto& sprite : damageSprites) sprite->color = isRed ? Engine::Color::Red : Engine::Color::White;
}

// ---- The catch loop

void PlayerController::OnUpdate() {
  // Stands before the return for the dead state, so the warning is still kept up to date then.
  if (lowHealthWarning) lowHealthWarning->SetActive(_currHP / maxHP() <= 0.1f);
  if (CatchFSM::currentState() == CatchState::Dead) return;
  UpdateHookCount(false);
  Regenerate();
  FindInRange();
  ReleaseLost();
  // ReleaseLost may have freed weight, and TakeCandidates decides by what remains.
  UpdateCapacity();
  ReleaseSurplus();
  RankCandidates();
  TakeCandidates();
  CollectCaught();
  WarnAboutLocked();
  // What was caught has moved from the targets to the hold or the bank, so the totals are counted
  // once more.
  UpdateCapacity();
}

void PlayerController::FindInRange() {
  _inRange.clear();
  const Vector2 place = GetTransform().Position().XY();
  App().System<Engine::PhysicsWorld2D>().OverlapCircle(place, CurrentRange(), HookCollision, _near);
  for (auto* collider : _near) {
    auto* object = collider->Object().GetInParents<ISuckable>();
    // An object with several colliders is found once for each of them but may be listed only once.
    if (object && !Contains(_inRange, object)) _inRange.push_back(object);
  }
}

void PlayerController::LetGo(ISuckable& target) {
  // Does not touch _currentTargets. The caller takes the target out of the list first, as
  // OnCatchEnd may change that list.
  gun->RemoveHook(target);
  target.OnCatchEnd();
}

void PlayerController::DropTarget(const ISuckable& target) {
  std::erase_if(_currentTargets, [&](const Target& held) { return held == &target; });
}

// Whoever is told of one may change the list, so these have left it by then.
template <class Condition>
std::vector<PlayerController::Target> PlayerController::TakeTargets(Condition condition) {
  // The condition dereferences each target, so null references have to go first.
  std::erase(_currentTargets, nullptr);
  std::vector<Target> taken;
  // Those that stay keep their order, which ReleaseSurplus relies on to find the one hooked last.
  std::erase_if(_currentTargets, [&](const Target& target) {
    const bool isTaken = condition(*target);
    if (isTaken) taken.push_back(target);
    return isTaken;
  });
  return taken;
}

void PlayerController::ReleaseLost() {
  // Compares with what FindInRange found in this same frame, so that step has to run before.
  const auto isLost = [this](ISuckable& target) { return !Contains(_inRange, &target) || !target.canSuck(); };
  for (const Target& target : TakeTargets(isLost)) LetGo(*target);
}

void PlayerController::ReleaseSurplus() {
  // The latest hooked goes first: with three held and two hooks left, the third is released. A
  // negative additive effect can push the count below zero, and without the lower bound the loop
  // would go on with an empty list.
  while (int(_currentTargets.size()) > std::max(_numHooks, 0)) {
    const Target last = _currentTargets.back();
    _currentTargets.pop_back();
    LetGo(*last);
    UpdateCapacity();
  }
}

bool PlayerController::IsSkilledFor(const ISuckable& object) const {
  const auto skill = object.skillRequired();
  // An object that names no skill is open to everyone. A skill never raised counts as level 0.
  return !skill || _data->GetSkillIdx(*skill) >= object.skillRequiredLevel();
}

// What comes first is hooked first.
void PlayerController::RankCandidates() {
  _candidates.clear();
  _locked.clear();
  for (ISuckable* object : _inRange) {
    if (object->state() != ObjectState::Active || !object->canSuck()) continue;
    if (IsSkilledFor(*object))
      _candidates.push_back({object, GetDistance(*object), object->healthRemainingRatio()});
    else
      _locked.push_back(object);
  }
  // The order of the cast decides between equals.
  const auto isBefore = [](const Candidate& a, const Candidate& b) {
    // Smaller keys come first: low priority value, then high interGroupPriority, which is why it
    // is negated, then low health, then near. With the first two equal, a creature at 0.4 health
    // comes before a closer one at 0.9.
    const auto key = [](const Candidate& c) {
      return std::tuple(c.object->priority(), -c.object->interGroupPriority(), c.healthRatio, c.distance);
    };
    return key(a) < key(b);
  };
  // An insertion sort: each element is rotated into the sorted part before it, behind its equals.
  // Keys 3, 1, 2 become 1, 3, 2 and then 1, 2, 3.
  for (size_t i = 1; i < _candidates.size(); ++i) {
    const auto end = _candidates.begin() + std::ptrdiff_t(i);
    std::rotate(std::upper_bound(_candidates.begin(), end, *end, isBefore), end, end + 1);
  }
  // Locked objects do not count here, so the circle stays hidden when only those are near.
  if (catchRadiusVisual) catchRadiusVisual->Object().SetActive(!_candidates.empty());
}

void PlayerController::TakeCandidates() {
  _showNotEnoughCapacity = false;
  for (size_t i = 0; i < _candidates.size(); ++i) {
    ISuckable& candidate = *_candidates[i].object;
    // Measured against the whole capacity, so this means that even an empty hold would not take
    // it.
    if (candidate.weight() > capacity()) _showNotEnoughCapacity = true;
    if (IsTarget(candidate)) continue;
    // AddTarget counts the capacity anew, so the next candidate is measured against what this one
    // leaves.
    if (int(_currentTargets.size()) < _numHooks && _capacityRemaining >= candidate.weight())
      AddTarget(candidate);
    else
      TryExchange(i);
  }
  _showNotEnoughSpace = _currentTargets.empty() && !_candidates.empty();
}

// A held target that ranks lower may give way.
void PlayerController::TryExchange(size_t candidate) {
  ISuckable& wanted = *_candidates[candidate].object;
  // Starts at the lowest rank, so the worst held target that qualifies gives way. Stops above the
  // candidate's own place, as nothing ranked better is given up.
  for (size_t i = _candidates.size() - 1; i > candidate; --i) {
    ISuckable& held = *_candidates[i].object;
    if (!IsTarget(held)) continue;
    // Being nearer is not enough. Otherwise two equal creatures would take the hook from each
    // other as the player moves.
    const bool isWorse = wanted.priority() < held.priority() ||
                         (wanted.priority() == held.priority() &&
                          _candidates[candidate].healthRatio < _candidates[i].healthRatio) ||
                         held.interGroupPriority() < wanted.interGroupPriority();
    // The held weight counts as free: with 5 left, giving up 10 for 12 leaves 3 and is allowed.
    // One goes for one, so the number of hooks in use stays the same.
    if (!isWorse || _capacityRemaining + held.weight() - wanted.weight() <= 0) continue;
    DropTarget(held);
    LetGo(held);
    return AddTarget(wanted);
  }
}

// Checks neither hooks nor weight; callers from outside the loop have to. Too many targets are cut
// back by ReleaseSurplus in the next update.
void PlayerController::AddTarget(ISuckable& target) {
  _currentTargets.push_back(&target);
  gun->FireHookAt(target, _data);
  target.OnCatchBegin();
  UpdateCapacity();
}

void PlayerController::CollectCaught() {
  // A held target without hit points counts as caught. It has left the list before OnCaught runs,
  // as that may change the list.
  for (const Target& target : TakeTargets([](const ISuckable& held) { return held.currHP() <= 0; })) {
    gun->RetractHook(*target);
    // Collect still reads the target afterwards, so OnCaught must not destroy it on the spot.
    target->OnCaught();
    Collect(*target);
  }
}

void PlayerController::Collect(ISuckable& caught) {
  if (caught.isSuckedIntoGun()) {
    const std::string guid = caught.dataGuid();
    // A currency that processes itself goes straight to the bank. What does not process itself
    // goes into the hold. A self-processing object whose guid is no known currency adds nothing to
    // either.
    const auto currency = caught.autoProcess() ? _cargo.FindCurrency(guid) : nullptr;
    if (currency)
      StateOf<Bank>()->Add(Cost{currency, caught.amount()});
    else if (!caught.autoProcess())
      AddToCargo(guid, caught.amount());
  }
  const auto* enemy = caught.go().GetComponent<EnemyController>();
  if (!enemy) return;
  _creatureCollection->AddToCollection(*enemy->data);
  ProcessXPReward(*enemy);
}

void PlayerController::ProcessXPReward(const EnemyController& enemy) {
  // A copy, so the boost does not change the creature's own data. A reward of 50 with a boost of
  // 1.2 puts 60 in the bank, and FlyToBar gets the same 60.
  CostIdleNum reward = enemy.data->xpReward();
  if (!reward.currency) return;
  reward.amount = reward.amount * GetEffectValue(GameEffect::XPBoost, 1);
  StateOf<Bank>()->Add(reward);
  FlyToBar({reward.currency, reward.amount.value()}, enemy.Object());
}

// One hook for each that comes near, while a hook is free.
void PlayerController::WarnAboutLocked() {
  // Forgetting the known ones means that locked objects still near are shown again once a hook is
  // free.
  if (int(_currentTargets.size()) >= _numHooks) return _unsuckableInRange.clear();
  for (ISuckable* object : _locked) {
    if (FindIndex(_unsuckableInRange, [&](const Target& known) { return known == object; }) >= 0) continue;
    object->suckHandler().ShowLocked();
    gun->FireImpotentHookAt(*object, _data);
  }
  // Keeps just those of this frame, so one that leaves and comes back is warned about again.
  _unsuckableInRange.assign(_locked.begin(), _locked.end());
}

bool PlayerController::IsTarget(const ISuckable& target) const {
  return std::any_of(_currentTargets.begin(), _currentTargets.end(),
                     [&](const Target& held) { return held == &target; });
}

float PlayerController::GetDistance(const ISuckable& target) const {
  return Vector3::Distance(GetTransform().Position(), target.transform().Position());
}

void PlayerController::OnObjectDestroyed(const ISuckable& target) {
  // No OnCatchEnd here, since the target is already going. The gun may be gone before it.
  if (gun) gun->RemoveHook(target);
  DropTarget(target);
}

// ---- The hold

void PlayerController::AddToCargo(const std::string& guid, int amount) {
  if (guid.empty()) return;
  // The totals are not counted here. In the catch loop the last UpdateCapacity does it.
  _cargo.Add(guid, amount);
  App().assets.Get<AddToCargoEvent>()->Invoke({guid, amount});
}

std::vector<CostIdleNum> PlayerController::OnProcessCargo() {
  auto paid = _cargo.PayIn();
  UpdateCapacity();
  return paid;
}

void PlayerController::ClearCargo() {
  _cargo.Clear();
  UpdateCapacity();
}
void PlayerController::RemoveCargo(const GuidValuePair& cargo) {
  _cargo.Remove(cargo.guid, cargo.value);
  UpdateCapacity();
}
void PlayerController::InjectCargo(const Cargo& cargo) {
  _cargo.Replace(cargo);
  UpdateCapacity();
}

// ---- Upgrades

void PlayerController::SaveData() {
  // Works the stats out again from the skill levels. A changed number of targets shows at the next
  // hook draw, up to hookCalculationDuration later.
  _data->Edit()->Init(*_config);
  UpdateRange();
}

void PlayerController::IncrementSkill(const Skill& skill) {
  // Compares addresses, so it has to be the very skill object the config holds. The maximum comes
  // from the stats, so SaveData must run first if the new level is to count.
  if (&skill == _config->hp.get()) _currHP = maxHP();
}

void PlayerController::HandleGameEffectUpdate(GameEffect effect) {
  if (!_data) return;
  if (effect == GameEffect::RangeBoost || effect == GameEffect::RangePercentage ||
      effect == GameEffect::RangeAdditive)
    UpdateRange();
  // A lower maximum cuts the hit points, a higher one does not fill them: 100 becomes 80 under a
  // maximum of 80 and stays 100 under 120.
  if (effect == GameEffect::MaxHP || effect == GameEffect::HealthPercentage)
    _currHP = std::min(_currHP, maxHP());
}

// ---- Movement

void PlayerController::OnPhysicsStep() {
  const Vector2 input = _input->input;
  const float step = App().clock.physicsStep;
  auto& body = Object().Require<Engine::RigidBody2D>();
  // Stick and push go into a single MoveTo. The exchange empties the push, so each Move acts in
  // one step only.
  body.MoveTo(body.Position() + input * (Speed() * step) + std::exchange(_pendingMove, {}));

  const bool isMoving = input.Length() > 0.001f;
  // Only the stick counts. Being pushed by Move does not end the standing time.
  _stationaryTime = isMoving ? 0 : _stationaryTime + step;
  AnimateBody(isMoving);
  LookAround(input);
  LeadFollowers();
  PointToShip();
}

void PlayerController::AnimateBody(bool isMoving) const {
  if (legAnimator) legAnimator->SetBool("Moving", isMoving);
  if (!upperBodyAnimator) return;
  // One that was not used must not wait for its time.
  const bool isReeling = !_currentTargets.empty();
  // One of the three is true at a time, and reeling wins over moving.
  upperBodyAnimator->SetBool("Reeling", isReeling);
  upperBodyAnimator->SetBool("Moving", !isReeling && isMoving);
  upperBodyAnimator->SetBool("Idle", !isReeling && !isMoving);
}

void PlayerController::SetSkin(const CatchSkinData& skin) const {
  if (look) look->library = skin.spriteLibrary;
}

void PlayerController::Down() const {
  if (upperBodyAnimator) upperBodyAnimator->SetTrigger("Down");
}
void PlayerController::Up() const {
  if (upperBodyAnimator) upperBodyAnimator->SetTrigger("Up");
}

void PlayerController::LookAround(const Vector2& input) const {
  Vector3 scale = character->transform.LocalScale();
  // With the stick at rest the last facing is kept. Otherwise only the sign changes: a scale of
  // -1.2 with input 0.3 becomes 1.2.
  if (!Engine::Approximately(input.x, 0) && std::signbit(input.x) != std::signbit(scale.x)) {
    scale.x = std::copysign(scale.x, input.x);
    character->transform.SetLocalScale(scale);
  }
  if (!eye) return;
  Vector2 look = input;
  if (!_currentTargets.empty() && _currentTargets.back())
    look = (_currentTargets.back()->transform().Position() - eye->transform.Position()).XY().Normalized();
  // A negative scale mirrors what hangs below the character. Giving the offset the same sign
  // cancels that, so the eye still turns to the side it looks at.
  const Vector3 place(look.x * std::copysign(0.05f, scale.x), look.y * 0.05f, 0);
  eye->transform.SetLocalPosition(Vector3::Lerp(eye->transform.LocalPosition(), place, 0.1f));
}

void PlayerController::LeadFollowers() const {
  const Vector3 position = GetTransform().Position();
  const float facing = character->transform.LocalScale().Normalized().x;
  // The shorter of the two lists sets the limit. The minus sign puts a positive x offset behind
  // the player, whichever way it faces.
  for (size_t i = 0; i < heroOffsets.size() && i < _aiBlackboard->heroPositions.size(); ++i)
    _aiBlackboard->heroPositions[i] = position + Vector3(-facing * heroOffsets[i].x, heroOffsets[i].y, 0);
  _aiBlackboard->heroSpeed = Speed();
}

void PlayerController::PointToShip() const {
  if (!shipPointer) return;
  shipPointer->SetEnabled(CatchFSM::currentState() == CatchState::Hub);
  if (!shipPointer->IsEnabled()) return;
  const Vector3 position = GetTransform().Position(), way = _aiBlackboard->basePosition - position;
  const float distance = way.Length();
  const Vector3 direction = way.Normalized();
  Engine::Transform& pointer = shipPointer->GetTransform();
  // The pointer never passes the ship: at a distance of 0.4 it sits on it, farther off it stays
  // shipPointerDistance from the player.
  pointer.SetPosition(position + direction * std::min(shipPointerDistance, distance));
  pointer.SetEuler({0, 0, Vector3::SignedAngle(Vector3::Up, direction, Vector3::Forward)});
  // With 7 and 4 the span is 3, so a distance of 5.5 gives an alpha of 0.5, and 4 or less gives 0.
  // Equal distances would divide by zero, so they hide the pointer.
  const float fade = shipPointerFadeBegin - shipPointerFadeEnd;
  shipPointer->color =
      Engine::Color::White.WithAlpha(fade == 0 ? 0 : Engine::Clamp01((distance - shipPointerFadeEnd) / fade));
}

void PlayerController::OnLateUpdate() {
  FlashDamage();
  _aiBlackboard->playerPosition = GetTransform().Position();
  _aiBlackboard->firePosition = gun->firePosition();
  // Shows whether Heal has gained anything since the last late update. The flag is cleared only
  // after it has been read.
  if (healFX) healFX->SetActive(_healedThisFrame);
  _healedThisFrame = false;
}

void PlayerController::ShowChatBubble(const std::shared_ptr<CharacterChatData>& chat) {
  // Two sequences at once would write to the same label, and the older one would hide the bubble
  // too early.
  _chat.Stop();
  _chat = StartRoutine(RunChatSequence(chat));
}

// The chat is taken by value, so the routine shares ownership of it across its waits. Three
// entries of 2 seconds keep the bubble up for 6.
Engine::Routine PlayerController::RunChatSequence(std::shared_ptr<CharacterChatData> chat) const {
  chatBubble->SetActive(true);
  for (const std::string& entry : chat->entries) {
    chatText->SetText(entry);
    co_await Engine::Wait::Seconds(double(chat->timePerEntry));
  }
  chatBubble->SetActive(false);
}

}  // namespace Kelbo
