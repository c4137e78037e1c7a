#pragma once

#include "Editor/GestureController.h"

namespace Engine {
class Label;
}

// The game's own interface is edited as it will stand on the screen.
namespace Kelbo {

class TransformIcon;

class UIEntitySpriteGenerator;

// Shows one of the game's screens; a tap selects an element.
class ViewSelectionController final : public GestureController {
 public:
  static constexpr int viewCount = 5;

  Engine::Ref<Engine::Label> viewIndicator;  // may be absent

  int CurrentView() const { return _currentViewIndex; }
  void ShowView(int index);
  void ToggleNextView() { ShowView((_currentViewIndex + 1) % viewCount); }
  // A new element belongs to the view at which the player looks.
  void PutInCurrentView(const Instance& element) const;
  void OnCreated() override;
  void OnEnabled() override;

 private:
  void Process(const Gesture& gesture) override;
  void UpdateView() const;
  // Whether it covers another element of its view and corner.
  bool IsOnAnother(const Instance& element) const;

  int _currentViewIndex = 0;
};

// Moves and turns the selected element. A finger that drags it does the same as on the handle
// that moves it.
class ViewManipulationController final : public GestureController {
 public:
  // ---- Set by the scene; the widget may be absent
  Engine::Ref<ITransformWidget> transformWidget;
  Engine::Ref<TransformIcon> mover;
  Engine::Ref<UIEntitySpriteGenerator> uiEntitySpriteGenerator;

  void OnEnabled() override;
  void OnDisabled() override;

 private:
  void Process(const Gesture& gesture) override;
  bool IsOnEdited(Engine::Vector2 point) const;
  void Drag(const Gesture& gesture);
  void SelectAt(Engine::Vector2 point) const;

  Engine::Ref<Instance> _edited;  // since the state began
  bool _isHeld = false;           // the finger came down on it
  bool _isDragged = false;        // since then the finger has moved
};

}  // namespace Kelbo
