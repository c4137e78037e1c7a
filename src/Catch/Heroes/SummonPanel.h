#pragma once

#include <memory>

#include "Catch/Interface/StatePanel.h"
#include "Engine/Core/Routine.h"

namespace Engine {
class Button;
class Image;
class Label;
class RichLabel;
class Template;
}  // namespace Engine

namespace Kelbo {

class CurrencyButton;
class GachaConfig;
enum class RollType;

// Calls new heroes, and shows them one by one.
class SummonPanel : public StatePanel {
 public:
  Engine::Ref<Engine::SceneObject> mainPage, resultsPage, resultRoot, dropRateInfo;
  Engine::Ref<Engine::SceneObject> doneButton;  // once all cards show
  Engine::Ref<Engine::RichLabel> dropRateInfoText;
  std::shared_ptr<Engine::Template> resultPrefab;  // with a SummonHeroItem
  Engine::Ref<Engine::Label> levelIndicator, levelProgressText, adsRemaining;
  Engine::Ref<Engine::Image> levelBarFill;
  Engine::Ref<CurrencyButton> smallButton, mediumButton;
  Engine::Ref<Engine::SceneObject> summonBtnPointer;  // for those who have nobody yet
  Engine::Ref<Engine::Button> adButton;
  float cardRevealInterval = 0.25f;  // seconds

  void ShowMain();
  void ToggleDropRates() const;
  void TrySummonAd();

  void OnEnabled() override;

 private:
  void Refresh();
  void CalculateDropRates() const;
  void DoSummon(RollType type);
  Engine::Routine ShowCardsWithDelay() const;

  std::shared_ptr<GachaConfig> _config;
};

}  // namespace Kelbo
