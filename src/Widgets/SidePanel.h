#pragma once

#include <string>

#include "Engine/Core/Event.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class RectTransform;
class Ui;
}  // namespace Engine

namespace Kelbo {

class UiAnimation;
enum class ScreenShape;

// Settings and the like, beside what they change: from below on an upright phone, else
// from the right. What it does not cover can still be touched.
class SidePanel final : public Engine::Component {
 public:
  // Hidden until it is shown. Its column scrolls.
  static SidePanel& AddTo(const Engine::Ui& screen, std::string title);

  // Where to add things.
  Engine::Ui Content() const;

  bool IsShown() const;
  void Show();
  void Hide();
  // By whatever it was closed.
  Engine::Event<> onHidden;

  float width = 360;         // from the right
  float heightShare = 0.5f;  // from below

 private:
  void Place(ScreenShape shape);

  Engine::Ref<Engine::SceneObject> _content;
  Engine::Ref<Engine::RectTransform> _ground;
  Engine::Ref<UiAnimation> _animation;
};

}  // namespace Kelbo
