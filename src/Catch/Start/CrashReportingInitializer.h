#pragma once

#include <memory>

#include "Engine/Core/Task.h"
#include "Foundation/Singleton.h"

namespace Kelbo {

// Reports errors that nobody caught, for whoever mends them.
class CrashReportingInitializer : public Singleton<CrashReportingInitializer> {
 public:
  void OnStart() override { Begin().Detach(); }

 protected:
  void Initialize() override {}

 private:
  Engine::Task<> Begin();

  std::shared_ptr<void> _listener;
};

}  // namespace Kelbo
