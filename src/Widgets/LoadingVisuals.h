#pragma once

#include <string>
#include <vector>

#include "Engine/Core/Routine.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class Image;
class Label;
class OpacityGroup;
}  // namespace Engine

// What stands beside the loading overlay.
namespace Kelbo {

// Fills by time alone, with a percentage and teasers on the way.
class LoadingBar final : public Engine::Component {
 public:
  struct LoadingInfo {
    std::string teaser;
    float threshold = 0;
  };

  Engine::Ref<Engine::Image> loadingBar;
  Engine::Ref<Engine::Label> percentageText, hint;
  float duration = 10;  // seconds, for all of it
  float startProgress = 0, targetProgress = 1;
  std::vector<LoadingInfo> loadingInfos;  // by threshold

  void OnUpdate() override;
};

// Dots that light up one after the other.
class LoadingSpinner final : public Engine::Component {
 public:
  int updateEvery = 1;  // seconds
  std::vector<Engine::Ref<Engine::SceneObject>> dots;

  void OnStart() override;

 private:
  Engine::Routine Step();
  void HideAll();
};

// A curtain around a change of scenes, in real time.
class SceneLoading final : public Engine::Component {
 public:
  Engine::Ref<Engine::OpacityGroup> canvas;
  bool activateOnAwake = false;

  void Show();
  void ShowWithFade();
  void Hide();

  void OnCreated() override;
};

}  // namespace Kelbo
