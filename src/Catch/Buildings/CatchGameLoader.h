#pragma once

#include "Engine/Core/Ref.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class Label;
}

namespace Kelbo {

class LoadingUI;

// Leaves the catch world for a machine's game, and takes the player in again.
class CatchGameLoader : public Engine::Component {
 public:
  Engine::Ref<LoadingUI> loadingUI;

  void Play() const;
  void OnCreated() override;
};

// Tells in the play scene which machine it is.
class MiniGameLoader : public Engine::Component {
 public:
  Engine::Ref<Engine::Label> gameTitle;

  void OnCreated() override;
};

}  // namespace Kelbo
