/*
 * Answers which tier a player has reached and how many quests the next one takes. The order of
 * tiers is the ranking, lowest first, and the methods compare positions in it. The quest methods
 * rest on GetQuestsToUnlock, which in turn needs at least two tiers.
 */
#include "Tables/TierLibrary.h"

#include <algorithm>

#include "Engine/Core/Fields.h"
#include "Engine/Rendering/Sprite.h"

namespace Kelbo {

void TierData::Describe(Engine::Fields<TierData>& f) {
  f.Field("name", &TierData::name)
      .Field("guid", &TierData::guid)
      .Field("skin", &TierData::skin)
      .Field("questsToUnlock", &TierData::questsToUnlock)
      .Field("appliesGameColor", &TierData::appliesGameColor)
      .Field("color", &TierData::color);
}

void TierLibrary::Describe(Engine::Fields<TierLibrary>& f) { f.Field("tiers", &TierLibrary::tiers); }

int TierLibrary::IndexOf(std::string_view guid) const {
  const auto found = std::ranges::find(tiers, guid, &TierData::guid);
  // An unknown GUID is an error here, whereas GetTier answers it with null.
  if (found == tiers.end()) Engine::ThrowMissingKey(guid);
  return int(found - tiers.begin());
}

const TierData* TierLibrary::GetTier(std::string_view guid) const {
  const auto found = std::ranges::find(tiers, guid, &TierData::guid);
  return found == tiers.end() ? nullptr : &*found;
}

bool TierLibrary::IsTierCollected(std::string_view tier, std::string_view highestUnlocked) const {
  // The collected test comes first, so that IndexOf is not asked about a game that has not been
  // collected.
  return IsGameCollected(highestUnlocked) && IndexOf(highestUnlocked) >= IndexOf(tier);
}

int TierLibrary::GetQuestsToUnlock(std::string_view tier, int questsTotal) const {
  // The lowest tier takes the threshold of the second one, so position 0 is raised to 1.
  const int index = std::max(IndexOf(tier), 1);
  // Capped at what the game has: a tier that asks for 6 quests needs only 4 in a game with 4.
  return std::min(tiers[size_t(index)].questsToUnlock, questsTotal);
}

const TierData& TierLibrary::GetHighestUnlockableTier(int questsCompleted, int questsTotal,
                                                      int& index) const {
  // Goes down from the top and stops at 0 without a test, so the lowest tier is the fallback. With
  // thresholds 0, 3 and 6, 4 quests in all and 3 completed, position 2 needs 4 and fails, position
  // 1 needs 3 and is returned. index keeps that position for the caller.
  for (index = int(tiers.size()) - 1; index > 0; --index)
    if (GetQuestsToUnlock(tiers[size_t(index)].guid, questsTotal) <= questsCompleted) break;
  return tiers[size_t(index)];
}

const TierData& TierLibrary::GetNextLockedTier(std::string_view tier, int questsCompleted,
                                               int questsTotal) const {
  const size_t index = size_t(IndexOf(tier));
  const bool isNext = questsCompleted >= GetQuestsToUnlock(tier, questsTotal) && index + 1 < tiers.size();
  // isNext adds 0 or 1. With thresholds 0, 3 and 6 and enough quests, the lowest tier stays itself
  // at 2 completed and gives the second at 3; the last tier gives itself.
  return tiers[index + isNext];
}

}  // namespace Kelbo
