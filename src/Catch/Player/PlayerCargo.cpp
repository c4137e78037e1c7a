/*
 * Keeps what the player holds as counts by guid, weighs it and turns it into money. Load has to
 * run first: it fills the table that says which creature or currency a guid stands for, and
 * fetches the bank that PayIn credits. A guid missing from that table weighs nothing and pays
 * nothing.
 */
#include "Catch/Player/PlayerCargo.h"

#include "Catch/Characters/CatchCollections.h"
#include "Catch/Characters/EnemyData.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Events/CatchChannels.h"
#include "Foundation/Events/Events.h"

namespace Kelbo {

void PlayerCargo::Load() {
  _bank = StateOf<Bank>();
  for (const auto& enemy : CatchCollections::Get<EnemyData>()) _kinds[enemy->guid].enemy = enemy;
  for (const auto& currency : _bank->currencies()) _kinds[currency->guid].currency = currency;
}

const PlayerCargo::Kind* PlayerCargo::Find(const std::string& guid) const {
  const auto found = _kinds.find(guid);
  return found == _kinds.end() ? nullptr : &found->second;
}

std::shared_ptr<Currency> PlayerCargo::FindCurrency(const std::string& guid) const {
  const Kind* kind = Find(guid);
  return kind ? kind->currency : nullptr;
}

float PlayerCargo::Weight() const {
  float weight = 0;
  for (const auto& [guid, count] : _held) {
    const Kind* kind = Find(guid);
    // 3 creatures of weight 2 and 4 coins of weight 0.5 make 8 together.
    if (kind && kind->enemy) weight += kind->enemy->stats->weight * float(count);
    if (kind && kind->currency) weight += kind->currency->weight * float(count);
  }
  return weight;
}

void PlayerCargo::Remove(const std::string& guid, int amount) {
  int* count = _held.Find(guid);
  // An entry that falls to 0 or below is erased: taking 2 from 5 leaves 3, taking 7 leaves no
  // entry. A guid that is not held is ignored.
  if (count && (*count -= amount) <= 0) _held.Erase(guid);
}

std::vector<CostIdleNum> PlayerCargo::PayIn() {
  const auto deposited = Engine::App::Current().assets.Get<StringEvent>(CatchChannels::CreatureDeposited);
  std::vector<CostIdleNum> paid;
  // Listeners may look at the hold: by then it is empty.
  const IPlayer::Cargo held = std::exchange(_held, {});
  for (const auto& [guid, count] : held) {
    const Kind* kind = Find(guid);
    // One round per creature, so that listeners hear of each one, after its reward is in the bank.
    for (int i = 0; kind && kind->enemy && i < count; ++i) {
      const auto rewards = kind->enemy->collectionRewards();
      paid.insert(paid.end(), rewards.begin(), rewards.end());
      _bank->Add(rewards);
      deposited->Invoke(guid);
    }
    if (!kind || !kind->currency) continue;
    paid.push_back(Cost{kind->currency, count});
    _bank->Add(paid.back());
  }
  // A summary of what was paid; the bank already has it, so callers must not add it again.
  return CostIdleNum::MergeCosts(paid);
}

}  // namespace Kelbo
