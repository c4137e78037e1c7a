#pragma once

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "Storage/UserData.h"

namespace Kelbo {

// A goal that a game sets.
class Quest : public QuestData {
 public:
  Quest() = default;
  explicit Quest(std::string questGuid);

  void Initialize(const QuestData& data) { static_cast<QuestData&>(*this) = data; }
  void WriteTo(QuestData& data) const { data = *this; }
};

// How far the player got with a quest.
class QuestProgress : public QuestProgressData {
 public:
  float bestProgress = 0;  // since the app started

  // The best stays.
  void Reset();
  void Initialize(const QuestProgressData& data) { static_cast<QuestProgressData&>(*this) = data; }
  void WriteTo(QuestProgressData& data) const { data = *this; }
};

// The tiers that a game's card can reach.
class ITierLibrary {
 public:
  virtual ~ITierLibrary() = default;
  virtual std::string GetDefaultTierGuid() const = 0;
  virtual bool HasTier(std::string_view guid) const = 0;
};

// What the player has done in a game.
class PlayedGame {
 public:
  PlayedGame() = default;
  PlayedGame(std::string gameGuid, std::string tierGuid)
      : guid(std::move(gameGuid)), tier(std::move(tierGuid)) {}

  std::string guid;
  std::string tier;
  Engine::DateTime collectedOn;
  std::vector<std::shared_ptr<QuestProgress>> progress;

  // An unknown tier becomes the default one.
  void Validate(const ITierLibrary& tiers);
  QuestProgress& GetOrCreateQuestProgress(std::string_view questGuid);
  void ResetProgress(std::span<const std::string> questGuids);

  void Initialize(const PlayedGameData& data);
  void WriteTo(PlayedGameData& data) const;
};

}  // namespace Kelbo
