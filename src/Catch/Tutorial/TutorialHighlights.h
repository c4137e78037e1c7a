#pragma once

#include "Catch/Tutorial/Tutorial.h"
#include "Engine/Core/Event.h"
#include "Engine/Math/Color.h"
#include "Engine/Math/Vector2.h"

namespace Engine {
class Canvas;
class Image;
class Label;
class Template;
}  // namespace Engine

// Steps that let one control stand out, and wait until the player has used it.
namespace Kelbo {

class TutorialHighlight : public TutorialItemBase {
 public:
  bool showPointer = true;
  std::shared_ptr<Engine::Template> pointerPrefab;
  Engine::Vector2 pointerOffset;

  void Deactivate() override;

 protected:
  // Above the screen's blocker.
  void Highlight(Engine::SceneObject& target);
  // Screens need a moment to stand where they belong.
  void HighlightSoon();

 private:
  virtual void FindTarget() {}
  Engine::Routine Delay();

  Engine::Ref<Engine::Canvas> _tutorialCanvas;
  Engine::Ref<Engine::SceneObject> _pointer;
};

// Its own object: whoever is tapped there calls `OnTapped`.
class TutorialItemTapLock : public TutorialHighlight {
 public:
  void Activate() override;
  void OnTapped() { Complete(); }
};

// A button, or a toggle that is to be switched on.
class TutorialItemChild : public TutorialHighlight {
 public:
  Engine::Ref<Engine::SceneObject> parent;
  int childIndex = 0;
  bool isToggle = false;

  void Activate() override;
  void Deactivate() override;

 private:
  void FindTarget() override;
  Engine::Ref<Engine::Component> _control;
};

// The last button with this tag. Without one the tutorial goes on.
class TutorialItemFindWithTag : public TutorialHighlight {
 public:
  std::string tag;

  void Activate() override;
  void Deactivate() override;

 private:
  void FindTarget() override;
  Engine::Ref<Engine::Component> _button;
};

// Somebody at either side who says what to do, and a ground that keeps taps away.
class TutorialBackdrop : public Engine::Component {
 public:
  Engine::Ref<Engine::SceneObject> characterLeft, characterRight;
  Engine::Ref<Engine::Label> textLeft, textRight;
  Engine::Ref<Engine::Image> tapBlocker;
  Engine::Color bgColor, transparentColor;

  void HideCharacters() const;
  void ShowLeftCharacter(const std::string& text) const;
  void ShowRightCharacter(const std::string& text) const;
  void ShowTapBlocker(bool isShown) const;
  void MakeTransparent(bool isTransparent) const;
};

}  // namespace Kelbo
