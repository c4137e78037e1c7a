#pragma once

#include "Foundation/Singleton.h"

namespace Kelbo {

// Starts the catching game anew without leaving the program, at the end of the
// frame in which somebody asks for it.
class AppReloadTrigger : public Singleton<AppReloadTrigger> {
 public:
  static constexpr Engine::LateOrder lateOrder = Engine::LateOrder::AppReload;

  void QueueAppReload() { _shouldReload = true; }
  void OnLateUpdate() override;

 protected:
  void Initialize() override { _shouldReload = false; }

 private:
  bool _shouldReload = false;
};

// Clears what the last run of the game left, then boots it again.
class AppReloadSequence : public Engine::Component {
 public:
  void OnStart() override;
};

}  // namespace Kelbo
