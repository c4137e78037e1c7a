#pragma once

#include <string>
#include <vector>

#include "Catch/SaveLoad/SaveObject.h"

namespace Kelbo {

// What is saved for the player and belongs to no other kind.
class GeneralPlayerData : public Editable<GeneralPlayerData, SaveObject> {
 public:
  static void Describe(Engine::Fields<GeneralPlayerData>& f);

  int currentLevel = 1;
  float timeOffset = 0;  // of the game's clock, in seconds
  int buffsUsed = 0;
  int lastDayBuffUsed = 0;  // the hash of that day
  std::vector<std::string> unlockedAreas;
  std::vector<std::string> triggeredCameras;
  std::vector<std::string> triggeredChats;
};

}  // namespace Kelbo
