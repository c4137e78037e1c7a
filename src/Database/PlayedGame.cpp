#include "Database/PlayedGame.h"

#include "Foundation/Collections.h"
#include "Storage/StorageHelper.h"

namespace Kelbo {

Quest::Quest(std::string questGuid) {
  guid = std::move(questGuid);
  target = 100;
  condition = QuestCondition::GreaterThanOrEqual;
}

void QuestProgress::Reset() {
  progress = 0;
  completed = false;
}

void PlayedGame::Validate(const ITierLibrary& tiers) {
  if (!tiers.HasTier(tier)) tier = tiers.GetDefaultTierGuid();
}

QuestProgress& PlayedGame::GetOrCreateQuestProgress(std::string_view questGuid) {
  for (const auto& entry : progress)
    if (entry->guid == questGuid) return *entry;
  progress.push_back(std::make_shared<QuestProgress>());
  progress.back()->guid = questGuid;
  return *progress.back();
}

void PlayedGame::ResetProgress(std::span<const std::string> questGuids) {
  for (const auto& entry : progress)
    if (Contains(questGuids, entry->guid)) entry->Reset();
}

void PlayedGame::Initialize(const PlayedGameData& data) {
  guid = data.guid;
  tier = data.tier;
  collectedOn = data.collectedOn;
  StorageHelper::Initialize(progress, data.progress);
}

void PlayedGame::WriteTo(PlayedGameData& data) const {
  data.guid = guid;
  data.tier = tier;
  data.collectedOn = collectedOn;
  StorageHelper::WriteToData(progress, data.progress);
}

}  // namespace Kelbo
