#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "Engine/Core/Event.h"
#include "Engine/Core/Routine.h"
#include "Engine/Math/Color.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class Button;
class Image;
class Label;
class RectTransform;
class Template;
class Ui;
}  // namespace Engine

// The tiers of the current game, to look through.
namespace Kelbo {

class CurrentGame;
class PlayedGames;
class Plome;
class TierLibrary;

class ProgressPoint final : public Engine::Component {
 public:
  Engine::Ref<Engine::SceneObject> iconPanel, lockedIcon, unlockedIcon;
  Engine::Ref<Engine::Image> panelBackground;
  Engine::Ref<Engine::Button> button;

  void InitializeIcon(const Engine::Color& color, bool isLocked);
};

// A point for each quest; some of them open a tier.
class PlomeProgressBar final : public Engine::Component {
 public:
  PlomeProgressBar();

  std::shared_ptr<Engine::Template> pointPrefab;
  Engine::Ref<Engine::RectTransform> progressFill;
  Engine::Ref<Engine::SceneObject> pointContainer;
  Engine::Event<const std::string&> onTierClicked;

  void ShowProgress(int questsCompleted, int questsTotal);
  const std::map<std::string, Engine::Ref<ProgressPoint>>& Icons() const { return _icons; }

 private:
  void ShowTier(ProgressPoint& point, size_t tier, int questsCompleted, int questsTotal);

  std::map<std::string, Engine::Ref<ProgressPoint>> _icons;
  std::shared_ptr<TierLibrary> _tierLibrary;
  std::shared_ptr<CurrentGame> _currentGame;
};

// One card at a time. A tier that is locked shows only for a while.
class PlomeProgressView final : public Engine::Component {
 public:
  PlomeProgressView();
  static PlomeProgressView& AddTo(const Engine::Ui& parent);

  std::shared_ptr<Engine::Template> plomePrefab;
  Engine::Ref<Engine::SceneObject> plomeContainer;
  Engine::Ref<PlomeProgressBar> plomeProgressBar;
  Engine::Ref<Engine::Label> lockedCaption;
  std::shared_ptr<Engine::Template> questPrefab;  // an icon and a name
  Engine::Ref<Engine::SceneObject> questContainer;
  std::string lockedCaptionText = "{0} more quests to get this one";
  float autoReturnDuration = 3;

  // Once the game and the player are known.
  void Initialize();
  void SelectTier(const std::string& tierGuid);

  void OnEnabled() override;

 private:
  void ShowQuests();
  void CreatePlomes(const std::vector<std::string>& tierGuids, const std::string& reached);
  void ShowPlome(const std::string& tierGuid);
  Engine::Routine ReturnToCurrentTier();

  std::map<std::string, Engine::Ref<Plome>> _plomes;
  std::string _currentTier;
  int _questsCompleted = 0, _questsTotal = 0;
  bool _isInitialized = false;
  std::shared_ptr<TierLibrary> _tierLibrary;
  std::shared_ptr<CurrentGame> _currentGame;
  std::shared_ptr<PlayedGames> _playedGames;
};

}  // namespace Kelbo
