#pragma once

#include <functional>
#include <vector>

#include "Engine/Core/Event.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class App;
class SceneObject;
}  // namespace Engine

namespace Kelbo {

class Cover;

// The one list of what covers the screen: panels, questions and pages over others. What
// opened last lies on top. Escape and a phone's way back close that; keys and the game
// below it rest.
class OpenPanels {
 public:
  explicit OpenPanels(Engine::App& app);

  // The one of the running app; made when first used.
  static OpenPanels& Get();

  bool IsEmpty() const { return _open.empty(); }
  // Whether something lies over this element.
  bool Covers(const Engine::SceneObject& element) const;
  // Closes the topmost, if it may be closed. For a tap beside it, too.
  void Back();
  // In this frame the player wants to go back, and nothing is open: what lies below
  // all panels may answer.
  bool IsBackFree() const { return _isBackFree; }

  // One was opened or closed.
  Engine::Event<> onChanged;

 private:
  friend class Cover;
  void ReadKeys();

  Engine::App& _app;
  std::vector<Cover*> _open;
  bool _isBackFree = false, _isTyping = false;
};

// Stands on whatever covers the screen, and is in the list while that shows.
class Cover final : public Engine::Component {
 public:
  // Without a way to close it, the player has to answer, or to wait.
  static Cover& AddTo(Engine::SceneObject& panel, std::function<void()> close = {});

  std::function<void()> close;

  void OnEnabled() override;
  void OnDisabled() override;
};

}  // namespace Kelbo
