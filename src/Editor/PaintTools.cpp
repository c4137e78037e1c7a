#include "Editor/PaintTools.h"

#include "Editor/EditorEvents.h"
#include "Editor/PaintModeController.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Runtime/WorldRaycaster.h"
#include "Widgets/IconNames.h"
#include "Widgets/Kit.h"

namespace Kelbo {
namespace {

using Engine::Ui;
using Mode = PaintModeController::PaintMode;

Engine::Vector2 PlaceOf(int column, int row) {
  return {16.0f + float(column) * 52, -76.0f - float(row) * 52};
}

void Light(const Engine::Button& button, bool isOn) {
  const auto& theme = Engine::InterfaceTheme::Get();
  Ui(button).Get<Engine::Image>().color = isOn ? theme.accent : theme.glass;
}

void AddPlaneButtons(const Ui& group) {
  const auto plane = StateOf<PaintPlaneState>();
  Engine::Button& lock = Kit::AddGlassButton(group, "unlock", {});
  const auto showLock = [&lock, plane] {
    lock.Object().GetInChildren<Engine::Icon>(true)->Show(plane->IsLocked() ? "lock" : "unlock");
    Light(lock, plane->IsLocked());
  };
  lock.onClick.Add([plane, showLock] {
    plane->SetLocked(!plane->IsLocked());
    showLock();
  });
  showLock();  // it may have been locked on an earlier visit
  Ui(lock).At({0, 1}, PlaceOf(0, 1));
  IconName::Set(lock, "Stay on this layer");
  // Distances count against the plane's direction.
  const auto add = [&](const char* icon, const char* name, int column, std::function<void()> action) {
    Engine::Button& button = Kit::AddGlassButton(group, icon, std::move(action));
    Ui(button).At({0, 1}, PlaceOf(column, 1));
    IconName::Set(button, name);
  };
  add("up", "A layer up", 1, [plane] { plane->DecrementDistance(); });
  add("down", "A layer down", 2, [plane] { plane->IncrementDistance(); });
}

}  // namespace

void PaintTools::AddTo(const Ui& page, PaintModeController& paint) {
  Engine::Button& brush = Kit::AddGlassButton(page, "paint", [&paint, isNew = true]() mutable {
    paint.SetPaintModeActive(!paint.IsPaintModeActive());
    if (paint.IsPaintModeActive() && std::exchange(isNew, false))
      StateOf<EditorEvents>()->onHint("Draw! Two fingers or the right mouse button move the view.");
  });
  Ui(brush).At({0, 1}, PlaceOf(0, 0));
  IconName::Set(brush, "Paint with your finger");
  paint.onPaintModeToggled.Add(brush, [&brush](bool isOn) { Light(brush, isOn); });

  const Ui group = page.AddPanel("Plane").Hidden();
  Engine::Button& fill = Kit::AddGlassButton(page, "fill", {});
  Ui(fill).At({0, 1}, PlaceOf(1, 0)).Hidden();
  IconName::Set(fill, "Fill a whole box", "Only blocks can fill a box.");
  Engine::Button& replace = Kit::AddGlassButton(group, "refresh", {});
  Ui(replace).At({0, 1}, PlaceOf(2, 0));
  IconName::Set(replace, "Change all blocks that touch", "Only blocks can be changed.");
  Engine::Button& into = Kit::AddGlassButton(group, "download", {});
  Ui(into).At({0, 1}, PlaceOf(0, 2));
  IconName::Set(into, "Change the block you touch", "Only blocks can be changed.");
  const auto showMode = [&paint, &fill, &replace, &into] {
    Light(into, paint.IsRaycastInto());
    Light(fill, paint.CurrentMode() == Mode::Fill);
    Light(replace, paint.CurrentMode() == Mode::Replace);
  };
  // Each is on or off; at most one is on.
  const auto choose = [&](Engine::Button& button, Mode mode) {
    button.onClick.Add([&paint, showMode, mode] {
      paint.TogglePaintFillMode(paint.CurrentMode() == mode ? Mode::Free : mode);
      showMode();
    });
  };
  choose(fill, Mode::Fill);
  choose(replace, Mode::Replace);
  into.onClick.Add([&paint, showMode] {
    paint.ToggleRaycastInto(!paint.IsRaycastInto());
    showMode();
  });
  paint.onPaintModeToggled.Add(group.Object(), [showMode](bool) { showMode(); });
  AddPlaneButtons(group);
  paint.fillModeToggle = &fill;
  paint.replaceToggle = &replace;
  paint.intoToggle = &into;
  paint.paintPlaneButtons = &group.Object();
}

}  // namespace Kelbo
