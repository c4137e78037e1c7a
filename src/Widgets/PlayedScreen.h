#pragma once

#include <vector>

#include "Engine/Core/Ref.h"

namespace Engine {
class SceneObject;
}

namespace Kelbo {

class Stage;

// What a running game shows by itself: sticks, buttons and speech. It makes way for what lies
// over the game.
class PlayedScreen {
 public:
  Engine::Ref<Stage> stage;
  // Of its end, such as the result.
  std::vector<Engine::Ref<Engine::SceneObject>> cards;

  // In each frame. While it is not played, speech shows where it stands clear of the cards.
  void Update(bool isPlayed, bool hidesSpeech = false);

 private:
  void ShowControls(bool shows);
  bool CoversSpeech() const;

  std::vector<Engine::Ref<Engine::SceneObject>> _hiddenControls;
};

}  // namespace Kelbo
