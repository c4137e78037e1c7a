#pragma once

#include <memory>
#include <string>

#include "Engine/Core/Task.h"
#include "Services/DocumentStore.h"

namespace Services {
class ServiceHost;
}

// The games, templates and kits that come with the app: the cloud starts with them. What players
// and editors do with one of them stays. One that nobody has touched is as new as the app.
namespace Kelbo::FirstGames {

// Who made them.
inline constexpr const char* Author = "kelbo";

// `app` is what the app's collection holds now.
bool AreMissing(const Services::DocumentStore::Documents& app);
// The service itself must be asked: players may not write any of this.
Engine::Task<> Place(std::shared_ptr<Services::ServiceHost> server);

}  // namespace Kelbo::FirstGames
