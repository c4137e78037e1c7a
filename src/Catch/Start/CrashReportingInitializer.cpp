#include "Catch/Start/CrashReportingInitializer.h"

#include <set>

#include "Database/CloudInitializer.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Services/AnalyticsLog.h"
#include "Services/ServiceHost.h"

namespace Kelbo {

Engine::Task<> CrashReportingInitializer::Begin() {
  const auto& app = Engine::App::Current();
  if (const auto* cloud = app.FindSystem<CloudInitializer>(); cloud && cloud->checkAndFixTask.IsSet()) {
    const Engine::TaskEnd ready{cloud->checkAndFixTask.State()};
    co_await ready;
  }
  const auto* services = app.FindSystem<Services::ServiceHost>();
  if (!services) co_return;
  services->crashes.SetCollecting(true);
  // Each once in a run: one that comes in every frame, or with each report, says nothing new.
  _listener = Engine::Log::Listen(
      [&crashes = services->crashes, known = std::set<std::string>()](const Engine::LogLine& line) mutable {
        if (line.level == Engine::LogLevel::Exception && known.insert(line.text).second)
          crashes.LogEvent("exception", {{"text", line.text}});
      });
}

}  // namespace Kelbo
