/*
 * Declares the panel for a machine's levels and the decoding of its tiers. Between calls it keeps
 * the substate, the chosen level and a pending one, beside shared handles to the machine and its
 * rewards. Both public level steps go through ChooseLevel, and the alias at the end binds
 * SubstateObject to this panel's substates.
 */
#pragma once

#include "Catch/Buildings/BuildingPanel.h"
#include "Catch/Core/State/SubstateObject.h"

namespace Engine {
class Button;
}

namespace Kelbo {

class CostUI;
class GameRewards;
class LevelToLevel;
class Machine;

// Chooses a level of a machine and plays it; decodes the next tier.
class GameSummary : public BuildingPanel {
 public:
  enum class Substate { NeedsDecode, Decoding, Decoded, Max };
  static constexpr const char* unlockFormat = "upgrade to unlock levels\n{0}-{1}";
  static constexpr const char* decodeFormat = "unlocking levels\n{0}-{1}...";

  Engine::Ref<Engine::Image> art, levelBarFill;
  Engine::Ref<Engine::Label> tierIndicator, progressText, unlockLevelsText, decodingLevelsText,
      selectedLevelText, totalDecodeTime, remainingDecodeTime;
  Engine::Ref<Engine::Button> previousLevelButton, nextLevelButton;
  Engine::Ref<Engine::SceneObject> tierRewardRoot, levelRewardRoot;
  Engine::Ref<CurrencyButton> decodeButton, decodeSkipButton;
  std::vector<Engine::Ref<LevelToLevel>> levelToLevels;

  // No limit is checked in either step: from level 0, DecrementLevel passes -1, and from a tier's
  // last level IncrementLevel passes one too many, so ChooseLevel receives numbers outside the
  // tier.
  void IncrementLevel() { ChooseLevel(_currentLevel + 1); }
  void DecrementLevel() { ChooseLevel(_currentLevel - 1); }
  void Play();
  // Counts the chosen level as won.
  void OnLevelSkip();

  void OnEnabled() override;
  void OnUpdate() override;

 private:
  Substate FindSubstate() const;
  void ChooseLevel(int level);
  void CheckSubstate();
  void SetUp();
  void UpdateLevel();
  void RefreshTimer();
  void OnDecode();
  void OnDecodeSkip();
  void OnAdComplete();
  void WinLevel();

  std::shared_ptr<Machine> _machine;
  std::shared_ptr<GameRewards> _gameRewards;
  Substate _state = Substate::Decoded;
  int _currentLevel = 0;  // within the tier
  int _pendingLevel = 0;
};

using GameSummaryStateObject = SubstateObject<GameSummary::Substate>;

}  // namespace Kelbo
