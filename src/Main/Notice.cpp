#include "Main/Notice.h"

#include <chrono>
#include <thread>

#include "Engine/Core/App.h"
#include "Engine/Input/SdlInput.h"
#include "Engine/Interface/Build.h"
#include "Engine/Rendering/Window.h"
#include "Engine/Scene/SceneManager.h"
#include "Main/Platform.h"

namespace Kelbo {

void ShowNotice(Engine::App& app, const std::string& text) {
  using Engine::Ui;
  bool isRead = false;
  const Ui screen = Ui::Screen(app.scenes.Active(), "Notice");
  const Ui card = screen.AddDialog();
  card.AddTitle("Kelbo");
  card.AddText(text);
  card.AddButton(
      "OK", [&isRead] { isRead = true; }, Engine::ButtonLook::Primary);
  auto* window = app.FindSystem<Engine::SdlInput>();
  while (!isRead && !(window && !window->Poll())) {
    constexpr std::chrono::milliseconds pause{16};
    std::this_thread::sleep_for(pause);
    app.RunFrame(0.016f);
  }
  screen.Object().Destroy();
}

void ShowNotice(const std::string& text) {
  try {
    Engine::App app;
    AddPlatform(app, false);
    ShowNotice(app, text);
  } catch (const std::exception&) {
    // Where nothing can be drawn, the desktop may have a way.
    Engine::Window::ShowMessage(text);
  }
}

}  // namespace Kelbo
