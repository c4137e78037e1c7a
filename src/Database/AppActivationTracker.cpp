/*
 * Reports an activation to the social platform once that is initialised, and does nothing where
 * the app has no such system.
 */
#include "Database/AppActivationTracker.h"

#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"

namespace Kelbo {

void AppActivationTracker::OnCreated() {
  auto* platform = Engine::App::Current().FindSystem<SocialPlatform>();
  if (!platform) return;
  if (platform->IsInitialized()) return platform->ReportActivation();
  platform->Initialize([platform] {
    // The callback also runs after a failed start, hence the second look.
    if (platform->IsInitialized())
      platform->ReportActivation();
    else
      Engine::Log::Error("The social platform failed to initialise.");
  });
}

}  // namespace Kelbo
