#pragma once

#include <string>

#include "Catch/Core/IdleNum.h"
#include "Catch/SaveLoad/SaveObject.h"

namespace Kelbo {

class Currency;

class CurrencySubSave : public Editable<CurrencySubSave> {
 public:
  static void Describe(Engine::Fields<CurrencySubSave>& f);
  static auto Key(auto& record) { return std::tie(record.currencyGuid); }

  std::string currencyTitle;
  std::string currencyGuid;
  IdleNum amount;
  // By the game's clock, with which it goes on: no change to be saved by itself.
  mutable double lastGenerationTime = 0;
};

class CurrencySave : public Editable<CurrencySave, SaveObject> {
 public:
  static void Describe(Engine::Fields<CurrencySave>& f);

  // Makes the balance if it is not there.
  std::shared_ptr<const CurrencySubSave> Get(const Currency& currency) const;

  void VisitSubObjects(const Visitor& visitor) const override { _saveData.Visit(visitor); }

 private:
  SaveList<CurrencySubSave> _saveData;
};

}  // namespace Kelbo
