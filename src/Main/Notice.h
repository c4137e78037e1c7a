#pragma once

#include <string>

namespace Engine {
class App;
}

namespace Kelbo {

// A message over whatever the window shows, until the player has read it.
void ShowNotice(Engine::App& app, const std::string& text);

// In a window of its own, for when there is no app.
void ShowNotice(const std::string& text);

}  // namespace Kelbo
