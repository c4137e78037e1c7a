#pragma once

namespace Engine {
class App;
}

namespace Kelbo {

// Adds what games need of the machine: input, drawing, sound, physics,
// navigation, interface. Headless, each stands in for itself and behaves the same.
void AddPlatform(Engine::App& app, bool isHeadless);

}  // namespace Kelbo
