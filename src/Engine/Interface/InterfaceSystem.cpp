/*
 * Hooks the interface into the app's frame. In the input phase new touches may end the typing,
 * then pointers run, then typed keys go to the focused field; in the layout phase canvases are
 * fitted to the screen and the layout runs. Touches and the hit test given to `Input` find their
 * element through `FindAt`, which walks the canvases from front to back. Canvases are held as bare
 * pointers, so a canvas has to be removed before it is destroyed.
 */
#include "Engine/Interface/InterfaceSystem.h"

#include <algorithm>

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Input/Input.h"
#include "Engine/Interface/Canvas.h"
#include "Engine/Interface/Graphic.h"
#include "Engine/Interface/InterfaceTheme.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Interface/TextField.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {

InterfaceSystem::InterfaceSystem(App& app) : _app(app) {
  app.assets.RegisterKind<InterfaceTheme>("InterfaceTheme");
  Input* input = app.FindSystem<Input>();
  if (!input) input = &app.AddSystem<Input>(app);
  input->AddHitTester(*this, [this](const Vector2& point) { return FindAt(point) != nullptr; });
  app.frame.Add(FramePhase::Input, [this] { RunInput(); });
  app.frame.Add(FramePhase::Layout, [this] { RunLayout(); });
}

InterfaceSystem::~InterfaceSystem() = default;

InterfaceSystem& InterfaceSystem::Get() {
  App& app = App::Current();
  InterfaceSystem* system = app.FindSystem<InterfaceSystem>();
  return system ? *system : app.AddSystem<InterfaceSystem>(app);
}

void InterfaceSystem::RunInput() {
  const Input& input = _app.System<Input>();
  // A touch elsewhere ends the typing before it does anything else.
  for (const Finger& finger : input.Fingers()) {
    if (!_focused || !finger.isNew) continue;
    Graphic* touched = FindAt(finger.startPosition);
    // A touch on something under the field's object keeps the focus; a touch on nothing ends it.
    if (!touched || !touched->Object().IsUnder(_focused->Object())) SetFocused(nullptr);
  }
  pointers.RunFrame(input);
  for (const InputEvent& event : input.Typed()) {
    // Asked again before each event, since taking one may end the typing; the remaining events are
    // then dropped.
    if (!_focused) break;
    _focused->Take(event);
  }
}

void InterfaceSystem::RunLayout() {
  // By index: listeners may show more canvases.
  for (size_t i = 0; i < _canvases.size(); ++i) _canvases[i]->FitToScreen();
  layout.Run();
  onAfterLayout();
  // The listeners saw finished places and may have changed something, so a second run settles that
  // within the same frame.
  layout.Run();
}

void InterfaceSystem::RebuildLayout(SceneObject& object) {
  if (RectTransform* rect = RectTransform::Of(object)) Get().layout.Run(*rect);
}

void InterfaceSystem::MarkLayout(const SceneObject& object) {
  if (RectTransform* rect = RectTransform::Of(object)) Get().layout.MarkChanged(*rect);
}

void InterfaceSystem::MarkLayoutAround(const SceneObject& object) {
  if (object.Parent()) MarkLayout(*object.Parent());
}

void InterfaceSystem::MarkStructureChanged() { ++Get()._structureVersion; }

void InterfaceSystem::Add(Canvas& canvas) {
  _canvases.push_back(&canvas);
  ++_structureVersion;
}

void InterfaceSystem::Remove(Canvas& canvas) {
  std::erase(_canvases, &canvas);
  ++_structureVersion;
}

std::vector<Canvas*> InterfaceSystem::CanvasesByOrder() const {
  std::vector<Canvas*> canvases;
  for (Canvas* canvas : _canvases)
    if (canvas->IsLive() && canvas->IsSeparate()) canvases.push_back(canvas);
  // Compared from the left and in falling order: an overlay comes before a world canvas whatever
  // their layers are, and the higher `Serial` decides between equals.
  std::stable_sort(canvases.begin(), canvases.end(), [](const Canvas* a, const Canvas* b) {
    auto order = [](const Canvas* canvas) {
      return std::tuple(canvas->IsOverlay(), canvas->sortingLayer, canvas->sortingOrder, canvas->Serial());
    };
    return order(a) > order(b);
  });
  return canvases;
}

Graphic* InterfaceSystem::FindAt(const Vector2& screenPoint) const {
  Graphic* found = nullptr;
  const Canvas* foundOn = nullptr;
  for (Canvas* canvas : CanvasesByOrder()) {
    // Among things of the world the nearer one of equal order is in front.
    bool isBehind = foundOn && (foundOn->IsOverlay() || canvas->sortingLayer < foundOn->sortingLayer ||
                                canvas->sortingOrder < foundOn->sortingOrder);
    // The list is sorted, so whatever follows is behind as well.
    if (isBehind) break;
    // At the same distance the canvas found earlier wins.
    if (foundOn && canvas->DistanceAt(screenPoint) >= foundOn->DistanceAt(screenPoint)) continue;
    Graphic* graphic = canvas->FindAt(screenPoint);
    if (!graphic) continue;
    found = graphic;
    foundOn = canvas;
  }
  return found;
}

void InterfaceSystem::SetFocused(TextField* field) {
  TextField* before = _focused.Get();
  if (before == field) return;
  // Set before the callbacks, so that they see the new focus. `OnUnfocused` may itself move the
  // focus, hence the second look before `OnFocused`.
  _focused = field;
  if (before) before->OnUnfocused();
  if (field && _focused == field) field->OnFocused();
}

}  // namespace Engine
