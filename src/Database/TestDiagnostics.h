#pragma once

#include "Engine/Core/Task.h"
#include "Engine/Scene/Component.h"

namespace Kelbo {

// Fails on purpose, to see that errors reach the log. For developers' scenes.
class TestDiagnostics : public Engine::Component {
 public:
  void OnStart() override { ThrowExceptionDetached(); }

  static Engine::Task<> ThrowExceptionAsync();
  void ThrowExceptionNoTask() { StartRoutine(ThrowInRoutine()); }
  static void ThrowExceptionDetached() { ThrowExceptionAsync().Detach(); }
  [[noreturn]] static void ThrowException();
  static void LogException();

 private:
  static Engine::Routine ThrowInRoutine();
};

}  // namespace Kelbo
