#pragma once

#include <string>
#include <vector>

#include "Catch/Core/IdleNum.h"
#include "Catch/SaveLoad/SaveObject.h"

namespace Kelbo {

// The summary of a save: enough to choose between two of them.
class PlayerMetaData : public Editable<PlayerMetaData, SaveObject> {
 public:
  static void Describe(Engine::Fields<PlayerMetaData>& f);

  void Process() override;

  double lastSaveTime = 0;  // these four as of the last save
  int level = 0;
  IdleNum hc, sc;  // hard and soft currency
  bool hasSave = false;
  bool finishedOnboarding = false;
  uint32_t currentWorldTier = 0;  // index of the current world
  uint32_t highestWorldTier = 0;  // one more than that of the highest completed one
  bool hasReviewed = false;
  std::vector<std::string> reviewPromptsPresesnted;  // saves spell it like this
  std::vector<std::string> completedTutorials;
  // The time of the cloud's copy from which this game went on. A later one is another game, and
  // is not written over unseen.
  double knownCloudTime = -1;
};

}  // namespace Kelbo
