#pragma once

#include <string>

namespace Engine {
class App;
}

namespace Kelbo {

// Brings up the hosted services, which keep what they store in the folder. The
// first scene gets the app's `Analytics`, and the player is signed in with it.
// Programs with different device names have different accounts.
void StartCloud(Engine::App& app, const std::string& folder, const std::string& device);

}  // namespace Kelbo
