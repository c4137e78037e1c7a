#pragma once

#include <vector>

#include "Engine/Core/Event.h"
#include "Engine/Core/Routine.h"
#include "Engine/Interface/Device.h"
#include "Engine/Math/Quaternion.h"
#include "Engine/Math/Vector3.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class GridLayout;
class RectTransform;
class ScrollView;
}  // namespace Engine

// Fits the interface to the phone's screen.
namespace Kelbo {

enum class InputGesture;

// Longer lines are hard to follow.
constexpr float widestList = 720;

// Stays where it is on the screen while its panel is first fitted.
class IgnoreSafeArea final : public Engine::Component {
 public:
  void CacheTransform();
  void RestoreTransform();

 private:
  Engine::Vector3 _position, _scale;
  Engine::Quaternion _rotation;
};

// Keeps its panel clear of notches and round corners.
class SafeArea final : public Engine::Component {
 public:
  void ApplySafeArea();
  void Process();
  void OnStart() override;

 private:
  std::vector<Engine::Ref<IgnoreSafeArea>> _ignoreComponents;
};

// Home and editor are upright; a game may be turned.
class Orientation final : public Engine::Component {
 public:
  enum class CurrentScene { Main, Editor, Play };

  CurrentScene currentScene = CurrentScene::Main;
  float checkEvery = 0.5f;  // game seconds
  Engine::Ref<SafeArea> uiCanvas, controlCanvas;

  void ReapplySafeArea();
  void OnStart() override;

 private:
  void Check();
  Engine::Routine Watch();
  Engine::DeviceOrientation _currentOrientation = Engine::DeviceOrientation::Unknown;
};

// Lifts an element over the keyboard on the screen.
class AboveTouchscreenKeyboard final : public Engine::Component {
 public:
  Engine::Ref<Engine::RectTransform> element;
  void OnUpdate() override;
};

// Cells that fill the width with the grid's columns, half as high again as wide.
class AdjustGridCellSize final : public Engine::Component {
 public:
  Engine::Ref<Engine::GridLayout> grid;
  void UpdateCellSize();
  void OnStart() override { UpdateCellSize(); }
};

// On the content of a sideways scroll view, whose children are pages: it comes to
// rest on whole pages only.
class HorizontalScrollSnap final : public Engine::Component {
 public:
  Engine::Ref<Engine::ScrollView> scrollRect;
  int velocity = 1500;  // units per second
  Engine::Event<int> onMovedTo;

  // Once the pages are there.
  void Initialize();
  void MoveTowards(int childIndex);
  void ProcessGesture(InputGesture type);
  int CalculateNearestChildIndex() const;
  float CalculateMaxDelta() const;

  void OnUpdate() override;

 private:
  int _currentChild = 0, _childCount = 1;
  float _maxDelta = 0;
  bool _doMove = false;
};

}  // namespace Kelbo
