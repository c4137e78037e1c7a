#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Math/Color.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class Button;
class Image;
class Label;
class RichLabel;
class Sprite;
class Texture;
class Ui;
}  // namespace Engine

// The cards of collected games, and what tells how far the player is with one.
namespace Kelbo {

class ApplyGameColor;
class CurrentGame;
class PlayedGames;
class Thumbnail;
class TierLibrary;
struct GameData;

// A game's picture in the colour of the game and the skin of a tier.
class Plome final : public Engine::Component {
 public:
  Plome();
  // In the common look, so wide and half as high again.
  static Plome& AddTo(const Engine::Ui& parent, float width);

  Engine::Ref<Engine::SceneObject> skin;
  Engine::Ref<Engine::Image> frame, skinImage;
  Engine::Ref<ApplyGameColor> skinColor, stripeColor;
  Engine::Ref<Thumbnail> boxArt;
  Engine::Ref<Engine::Button> button;
  Engine::Ref<Engine::SceneObject> smallLock, messageOverlay;
  Engine::Ref<Engine::Label> messageOverlayText;
  Engine::Color gameColor = Engine::Color::White;  // applied last

  void Initialize(const std::string& gameGuid, const std::string& color);
  void ApplyColor(const std::string& color);
  void SetTierSkin(std::string_view tierGuid, const GameData& game);
  void AddTapCallback(std::function<void()> callback);
  // By a little, as if somebody had put it there.
  void Tilt();
  void ShowSmallLock();
  void ShowMessageOverlay(const std::string& message);

 private:
  static constexpr float _maxTiltDegrees = 5;
  static std::shared_ptr<Engine::Texture> TryLoadLocalBoxart(const std::string& gameGuid);
  std::shared_ptr<TierLibrary> _tierLibrary;
};

// A sign for each quest, full or empty.
class ProgressBarUI final : public Engine::Component {
 public:
  static ProgressBarUI& AddTo(const Engine::Ui& parent);

  std::vector<Engine::Ref<Engine::Image>> items;
  std::shared_ptr<Engine::Sprite> iconFull, iconEmpty;

  void Show(int full, int total);
};

class PlomeLocked final : public Engine::Component {
 public:
  Engine::Ref<Engine::SceneObject> lockedOverlay;
  Engine::Ref<Engine::Label> lockedText;
  Engine::Ref<ProgressBarUI> questProgressBar;
  std::string lockedTextTemplate = "{0} quests to go";

  void ShowProgress(int questsCompleted, int questsTotal, bool showsLockOverlay);
};

// Celebrates a tier that was reached, and shows the next one.
class GameCollectedScreen final : public Engine::Component {
 public:
  GameCollectedScreen();
  // Hidden, over the screen.
  static GameCollectedScreen& AddTo(const Engine::Ui& screen);

  struct Page {
    Engine::Ref<Engine::SceneObject> page;
    Engine::Ref<ProgressBarUI> progressBar;
    Engine::Ref<Plome> plome;
    Engine::Ref<Engine::Label> caption;
  };
  Page unlockedTier, nextTier;
  std::string nextCaptionText = "{0} more for {1}";

  void ShowUnlockedTier(const std::string& tierGuid);
  void ShowNextTier(const std::string& tierGuid);
  void Hide();

 private:
  const GameData& Open(const Page& page, const std::string& tierGuid);

  std::shared_ptr<CurrentGame> _currentGame;
  std::shared_ptr<PlayedGames> _playedGames;
  std::shared_ptr<TierLibrary> _tierLibrary;
};

// How many quests of the current game the player has done.
int CountCompletedQuests();

}  // namespace Kelbo
