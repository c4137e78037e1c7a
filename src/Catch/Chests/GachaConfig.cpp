/*
 * Keeps a summoning level in the save and draws from the table that belongs to it. Load must come
 * before summons, levels and ads, which go through save; Reload drops it again. Summon in the
 * header rolls before it calls AddRolls, so a summon that reaches a new level still draws from the
 * old table.
 */
#include "Catch/Chests/GachaConfig.h"

#include "Catch/Currency/Currency.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Catch/Util/TimeUtility.h"
#include "Foundation/Collections.h"

namespace Kelbo {

void GachaConfigSave::Describe(Engine::Fields<GachaConfigSave>& f) {
  f.Field("guid", &GachaConfigSave::guid)
      .Field("level", &GachaConfigSave::level)
      .Field("progress", &GachaConfigSave::progress)
      .Field("lastDayAdUsedHash", &GachaConfigSave::lastDayAdUsedHash)
      .Field("usedAds", &GachaConfigSave::usedAds);
}
void GachaCollection::Describe(Engine::Fields<GachaCollection>& f) {
  f.Field("_saveData", &GachaCollection::_saveData);
}
void GachaConfig::Describe(Engine::Fields<GachaConfig>& f) {
  f.Field("guid", &GachaConfig::guid)
      .Field("adSummonsPerDay", &GachaConfig::adSummonsPerDay)
      .Field("tables", &GachaConfig::tables)
      .Field("levelThresholds", &GachaConfig::levelThresholds)
      .Field("summonCounts", &GachaConfig::summonCounts)
      .Field("summonCosts", &GachaConfig::summonCosts);
}

void GachaConfig::Load() {
  save = SaveLoadController::Get<GachaCollection>()->GetData(guid);
  // A damaged save must not lead out of the lists.
  if (save->level < 0) save->Edit()->level = 0;
}

const DropTable& GachaConfig::Table() const {
  First(tables);
  return *GetClamped(tables, save->level);
}

void GachaConfig::AddRolls(int count) {
  GachaConfigSave& now = *save->Edit();
  now.progress += count;
  // With thresholds 10 and 20, level 0 and progress 8, 25 more make 33: 23 remain at level 1, then
  // 3 at level 2, the last. The level is checked first because the last one has no threshold to
  // read.
  while (!isMaxLevel() && now.progress > levelThresholds[size_t(now.level)])
    now.progress -= levelThresholds[size_t(now.level++)];
}

Engine::OrderedMap<Quality, float> GachaConfig::GetDropWeights() const {
  Engine::OrderedMap<Quality, float> weights;
  for (int quality = 0; quality < int(Quality::COUNT); ++quality) weights.Set(Quality(quality), 0);
  // Qualities without an entry, such as MiniBoss, are passed over.
  for (const Drop& drop : Table().drops)
    if (float* weight = weights.Find(drop.quality)) *weight += float(drop.weight);
  return weights;
}

int GachaConfig::GetAdSummonsRemaining() const {
  return save->lastDayAdUsedHash == TimeUtility::TodayHash() ? adSummonsPerDay - save->usedAds
                                                             : adSummonsPerDay;
}

void GachaConfig::UseAd() {
  const int today = TimeUtility::TodayHash();
  GachaConfigSave& now = *save->Edit();
  // The first ad of a new day starts the count at 1, so nothing needs to reset it overnight.
  now.usedAds = now.lastDayAdUsedHash == today ? now.usedAds + 1 : 1;
  now.lastDayAdUsedHash = today;
}

}  // namespace Kelbo
