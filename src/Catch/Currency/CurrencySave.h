#pragma once

#include <string>

#include "Catch/Core/IdleNum.h"
#include "Catch/SaveLoad/SaveObject.h"

namespace Kelbo {

class Currency;

class CurrencySubSave : public SaveSubObject {
 public:
  static void Describe(Engine::Fields<CurrencySubSave>& f);

  std::string currencyTitle;
  std::string currencyGuid;
  IdleNum amount;
  double lastGenerationTime = 0;  // by the game's clock
};

class CurrencySave : public SaveObject {
 public:
  static void Describe(Engine::Fields<CurrencySave>& f);

  // Makes the balance if it is not there.
  std::shared_ptr<CurrencySubSave> Get(const Currency& currency);

  void VisitSubObjects(const Visitor& visitor) const override { _saveData.Visit(visitor); }

 private:
  SaveList<CurrencySubSave> _saveData;
};

}  // namespace Kelbo
