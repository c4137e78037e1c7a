/*
 * Ties each member to the name that stands for it in the described data: a member can be renamed
 * while its string stays, and a new one needs its own entry.
 */
#include "Catch/Util/GeneralPlayerData.h"

namespace Kelbo {

void GeneralPlayerData::Describe(Engine::Fields<GeneralPlayerData>& f) {
  f.Field("currentLevel", &GeneralPlayerData::currentLevel)
      .Field("timeOffset", &GeneralPlayerData::timeOffset)
      .Field("buffsUsed", &GeneralPlayerData::buffsUsed)
      .Field("lastDayBuffUsed", &GeneralPlayerData::lastDayBuffUsed)
      .Field("unlockedAreas", &GeneralPlayerData::unlockedAreas)
      .Field("triggeredCameras", &GeneralPlayerData::triggeredCameras)
      .Field("triggeredChats", &GeneralPlayerData::triggeredChats);
}

}  // namespace Kelbo
