#pragma once

#include <memory>

#include "Engine/Core/Ref.h"
#include "Engine/Core/Task.h"
#include "Engine/Scene/Component.h"

namespace Kelbo {

class CurrentCatchWorld;
class LoadingUI;

// Puts the current world into the catch scene. Stands before everything that
// looks for things in the world.
class CatchWorldLoader : public Engine::Component {
 public:
  static CatchWorldLoader* Instance();
  Engine::Ref<LoadingUI> loadingUI;

  void OnCreated() override;
  void ChangeWorld(int index);
  // What completed worlds guarantee: the level, skills and the next world.
  void VerifyPlayerWorldData() const;

 private:
  std::shared_ptr<CurrentCatchWorld> _currentWorld;
};

}  // namespace Kelbo
