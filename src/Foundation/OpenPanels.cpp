/*
 * Keeps a stack of covers that enter and leave it by themselves as they are enabled and disabled,
 * and turns Escape into a step back once per frame. Such a step closes an open dropdown first, or
 * else the topmost cover; with neither there, it is reported as free for that frame.
 */
#include "Foundation/OpenPanels.h"

#include "Engine/Core/App.h"
#include "Engine/Input/Input.h"
#include "Engine/Interface/Dropdown.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/SceneObject.h"

namespace Kelbo {

OpenPanels::OpenPanels(Engine::App& app) : _app(app) {
  Engine::InterfaceSystem::Get();  // takes its keys first
  app.frame.Add(Engine::FramePhase::Input, [this] { ReadKeys(); });
}

OpenPanels& OpenPanels::Get() {
  Engine::App& app = Engine::App::Current();
  OpenPanels* panels = app.FindSystem<OpenPanels>();
  return panels ? *panels : app.AddSystem<OpenPanels>(app);
}

bool OpenPanels::Covers(const Engine::SceneObject& element) const {
  return !_open.empty() && !element.IsUnder(_open.back()->Object());
}

void OpenPanels::Back() {
  if (_open.empty()) return;
  // It may go while it closes.
  if (const auto close = _open.back()->close) close();
}

// A list of choices lies over all panels.
static bool CloseList(const Engine::App& app) {
  for (auto* each : app.scenes.FindAll<Engine::Dropdown>())
    if (each->IsOpen()) return each->Close(), true;
  return false;
}

void OpenPanels::ReadKeys() {
  // Whoever types ends that first.
  const bool wasTyping = std::exchange(_isTyping, Engine::InterfaceSystem::Get().Focused() != nullptr);
  // The tests run from left to right and the last one closes a list as it answers, so it has to
  // stay behind the other two.
  const bool wantsBack =
      !wasTyping && _app.System<Engine::Input>().WasPressed(Engine::Key::Escape) && !CloseList(_app);
  // Settled before Back runs: closing the last cover can empty the stack, and the same key press
  // would then count twice.
  _isBackFree = wantsBack && _open.empty();
  if (wantsBack) Back();
}

Cover& Cover::AddTo(Engine::SceneObject& panel, std::function<void()> close) {
  return panel.AddComponentWith<Cover>([&](Cover& made) { made.close = std::move(close); });
}

void Cover::OnEnabled() {
  OpenPanels& panels = OpenPanels::Get();
  panels._open.push_back(this);
  panels.onChanged();
}

void Cover::OnDisabled() {
  OpenPanels& panels = OpenPanels::Get();
  // Removes by identity, not from the end, since covers may be disabled in another order than they
  // were opened.
  std::erase(panels._open, this);
  panels.onChanged();
}

}  // namespace Kelbo
