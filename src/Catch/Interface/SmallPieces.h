#pragma once

#include <memory>
#include <vector>

#include "Engine/Core/Event.h"
#include "Engine/Core/Ref.h"
#include "Engine/Math/Color.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class AudioClip;
class Image;
class Label;
class OpacityGroup;
class SceneObject;
class Sprite;
}  // namespace Engine

// Pieces of the catching game's screens that do one thing each.
namespace Kelbo {

class CatchWorldData;
class Currency;
class EnemyData;
class WeatherData;

// A balance that takes no room while there is nothing of it.
class CurrencyBarShow : public Engine::Component {
 public:
  std::shared_ptr<Currency> currency;
  std::shared_ptr<WeatherData> requiredWeather;  // shown only in this one; may be none

  void OnEnabled() override;
  void OnDisabled() override;

 private:
  void Check() const;
  Engine::Subscription _subscription = 0;
};

class EnemyCountUI : public Engine::Component {
 public:
  Engine::Ref<Engine::Image> icon;
  Engine::Ref<Engine::Label> text;
  void SetEnemy(const EnemyData& data, int count);
};

// From one level to the next; from 0 it is opened.
class LevelToLevel : public Engine::Component {
 public:
  Engine::Ref<Engine::SceneObject> locked, levelOne;
  Engine::Ref<Engine::Label> levelOneText, levelTwoText;
  std::vector<Engine::Ref<Engine::Image>> levelIcons;

  void SetLevels(int one, int two);
  void OverrideLevelIcons(const std::shared_ptr<Engine::Sprite>& sprite);
};

// The bar that fills, and the number that grows, on a new level.
class LevelBarAnim : public Engine::Component {
 public:
  Engine::Ref<Engine::Image> xpFill;
  Engine::Ref<Engine::SceneObject> icon;
  Engine::Ref<Engine::Label> xpCount;
  std::shared_ptr<Engine::AudioClip> audioClip;  // may be none
  bool triggerOnEnable = true;
  float fillDuration = 0.6f, iconScaleDuration = 0.15f, iconScaleAmount = 1.3f,
        numberIncrementDuration = 0.2f, delayInterval = 0.2f;
  Engine::Event<> onAnimationCompleted;

  void Animate();
  void OnEnabled() override;
  void OnDisabled() override;
};

// Shakes when somebody begins to speak.
class ChatBubble : public Engine::Component {
 public:
  float duration = 0.4f;
  float rotation = 12;  // degrees
  void OnEnabled() override;
};

// One world in a list of them.
class WorldItem : public Engine::Component {
 public:
  std::shared_ptr<CatchWorldData> data;
  Engine::Ref<Engine::Image> icon;
  Engine::Ref<Engine::Label> title;
  Engine::Ref<Engine::SceneObject> locked, here;
  Engine::Color unlockedColor = Engine::Color::White, lockedColor = Engine::Color::Gray;

  // Goes there, if the player has come so far.
  static void ChangeWorld(int index);
  void OnEnabled() override;
};

}  // namespace Kelbo
