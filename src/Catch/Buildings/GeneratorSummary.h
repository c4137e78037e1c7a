#pragma once

#include "Catch/Buildings/BuildingPanel.h"
#include "Catch/Core/State/SubstateObject.h"

namespace Engine {
class Button;
}

namespace Kelbo {

class Generator;
class LevelToLevel;

// A value, and what the next level makes of it.
class GenerationComponent : public Engine::Component {
 public:
  std::string format = "{0}";
  Engine::Ref<Engine::Label> title, current, next;  // the title may be none
  Engine::Ref<Engine::SceneObject> inProgress, max;

  void SetData(const IdleNum& now, const IdleNum& then, bool isMax) const;
  // Of what is not built yet.
  void SetPreview(const IdleNum& now) const;
};

// Collects what a generator has made, and buys its levels and tiers.
class GeneratorSummary : public BuildingPanel {
 public:
  enum class Substate { Constructing, Generating, Upgrading };

  std::vector<Engine::Ref<Engine::Image>> currencyIcons;
  Engine::Ref<Engine::Label> tierIndicator, progressText, nextTierTime, nextTierLevels, timeRemaining,
      collectText;
  Engine::Ref<Engine::Image> levelBarFill, collectFill;
  Engine::Ref<Engine::Button> collectButton;
  Engine::Ref<Engine::SceneObject> wait;         // for whichever there is
  Engine::Ref<Engine::SceneObject> nextTierRow;  // what it brings, and how long it takes
  Engine::Ref<LevelToLevel> levelToLevel;
  Engine::Ref<CurrencyButton> upgradeButton, nextTierButton, skipButton;
  Engine::Ref<GenerationComponent> initialProduction, initialCapacity, production, capacity;

  void Collect();
  void OnEnabled() override;
  void OnUpdate() override;

 private:
  Substate FindSubstate() const;
  void ShowBalances();
  void SetUp();
  void ShowLevels();
  void Refresh();
  void OnNextNode();
  void OnBeginUpgrade();
  void OnUpgradeSkip() const;

  std::shared_ptr<Generator> _generator;
  Substate _state = Substate::Generating;
};

using GeneratorSummaryStateObject = SubstateObject<GeneratorSummary::Substate>;

}  // namespace Kelbo
