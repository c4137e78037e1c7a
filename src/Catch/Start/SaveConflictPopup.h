#pragma once

#include "Catch/Interface/Popups.h"

namespace Kelbo {

class CatchAuth;
class PlayerMetaData;

// One side of the choice between two saves.
class SaveConflictSummary : public Engine::Component {
 public:
  Engine::Ref<Engine::Label> timestamp, level, hc, sc;
  void Init(const PlayerMetaData& metadata);
};

class SaveConflictPopup : public SimplePopup {
 public:
  Engine::Ref<SaveConflictSummary> local, cloud;

  void SetData(const PlayerMetaData& localData, const PlayerMetaData& cloudData);
  void Leave() override {}  // only the player knows which one counts
  void ChooseLocal();
  void ChooseCloud();

 private:
  void Choose(void (CatchAuth::*choice)());
};

}  // namespace Kelbo
