#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "Database/PlayedGame.h"
#include "Engine/Assets/Asset.h"
#include "Engine/Interface/InterfaceTheme.h"

namespace Engine {
class Sprite;
}

namespace Kelbo {

// How far a player can come with a game's card.
struct TierData {
  static void Describe(Engine::Fields<TierData>& f);
  std::string name;
  std::string guid;
  std::shared_ptr<Engine::Sprite> skin;
  int questsToUnlock = 1;
  bool appliesGameColor = false;
  Engine::HtmlColor color = Engine::Color::White;
};

// In their order: the first one means that the game is not collected, the second one
// that it just was. There are at least these two.
class TierLibrary final : public Engine::Asset, public ITierLibrary {
 public:
  static void Describe(Engine::Fields<TierLibrary>& f);
  std::vector<TierData> tiers;

  // Null where there is no such tier.
  const TierData* GetTier(std::string_view guid) const;
  const TierData& GetDefaultTier() const { return tiers.at(0); }
  const TierData& GetUnlockedTier() const { return tiers.at(1); }
  const TierData& GetHighestTier() const { return tiers.back(); }
  bool IsGameCollected(std::string_view highestUnlocked) const {
    return highestUnlocked != GetDefaultTier().guid;
  }
  bool IsTierCollected(std::string_view tier, std::string_view highestUnlocked) const;

  // Never more than the game has.
  int GetQuestsToUnlock(std::string_view tier, int questsTotal) const;
  const TierData& GetHighestUnlockableTier(int questsCompleted, int questsTotal, int& index) const;
  // The same tier while it is locked itself, and for the last one.
  const TierData& GetNextLockedTier(std::string_view tier, int questsCompleted, int questsTotal) const;

  std::string GetDefaultTierGuid() const override { return GetDefaultTier().guid; }
  bool HasTier(std::string_view guid) const override { return GetTier(guid) != nullptr; }

 private:
  int IndexOf(std::string_view guid) const;
};

}  // namespace Kelbo
