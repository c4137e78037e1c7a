/*
 * Names the stored fields of a save's summary and fills in the one that older saves lack.
 */
#include "Catch/SaveLoad/PlayerMetaData.h"

namespace Kelbo {

void PlayerMetaData::Describe(Engine::Fields<PlayerMetaData>& f) {
  f.Field("lastSaveTime", &PlayerMetaData::lastSaveTime)
      .Field("hasSave", &PlayerMetaData::hasSave)
      .Field("finishedOnboarding", &PlayerMetaData::finishedOnboarding)
      .Field("level", &PlayerMetaData::level)
      .Field("currentWorldTier", &PlayerMetaData::currentWorldTier)
      .Field("highestWorldTier", &PlayerMetaData::highestWorldTier)
      .Field("hc", &PlayerMetaData::hc)
      .Field("sc", &PlayerMetaData::sc)
      .Field("hasReviewed", &PlayerMetaData::hasReviewed)
      .Field("reviewPromptsPresesnted", &PlayerMetaData::reviewPromptsPresesnted)
      .Field("completedTutorials", &PlayerMetaData::completedTutorials)
      .Field("knownCloudTime", &PlayerMetaData::knownCloudTime);
}

// Older saves don't tell.
void PlayerMetaData::Process() {
  // The default of -1 remains when the field is absent. A save from time 500 then gets 500, so
  // only a later cloud copy counts as unknown. The 0 that is set after damage is kept.
  if (knownCloudTime < 0) knownCloudTime = lastSaveTime;
}

}  // namespace Kelbo
