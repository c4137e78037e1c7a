#pragma once

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "Catch/Core/IPlayer.h"
#include "Catch/Currency/Cost.h"

namespace Kelbo {

class Bank;
class Currency;
class EnemyData;

// The player's hold: creatures and currencies by guid. Unknown ones weigh and pay
// nothing.
class PlayerCargo {
 public:
  // Once the designer data is there.
  void Load();

  const IPlayer::Cargo& Held() const { return _held; }
  float Weight() const;
  void Add(const std::string& guid, int amount) { _held[guid] += amount; }
  void Remove(const std::string& guid, int amount);
  void Clear() { _held.Clear(); }
  void Replace(const IPlayer::Cargo& cargo) { _held = cargo; }

  // Into the bank, telling of each creature.
  std::vector<CostIdleNum> PayIn();
  std::shared_ptr<Currency> FindCurrency(const std::string& guid) const;

 private:
  struct Kind {
    std::shared_ptr<EnemyData> enemy;
    std::shared_ptr<Currency> currency;
  };
  const Kind* Find(const std::string& guid) const;

  std::unordered_map<std::string, Kind> _kinds;
  std::shared_ptr<Bank> _bank;
  IPlayer::Cargo _held;
};

}  // namespace Kelbo
