#pragma once

#include <vector>

#include "Catch/Currency/Cost.h"
#include "Engine/Assets/Asset.h"

namespace Kelbo {

// What a new player starts with.
class InitialSave : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<InitialSave>& f);

  std::vector<Cost> initialCurrencies;
  // The tutorial that the first start plays. While it is not completed, each start
  // begins anew; empty: there is none.
  std::string initialTutorialGuid;

  void PopulateSave() const;
};

}  // namespace Kelbo
