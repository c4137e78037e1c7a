/*
 * Places an instance on the screen and gives other properties access to the parts of its look.
 * Applying a state copies a template from the UILibrary if there is no element yet, files its
 * parts by key, and then sets layer, anchors and position. Properties that drive a part find it by
 * its key through FindPart. ApplyCanvasSettings settles what shows and what takes touches, and
 * runs again after changes of the settings, the group or the enabled state.
 */
#include "Behaviours/InstanceSkinUI.h"

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Interface/Canvas.h"
#include "Engine/Interface/OpacityGroup.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Engine/Scene/Template.h"
#include "Runtime/Entity.h"
#include "Runtime/UIContainer.h"

namespace Kelbo {
namespace {

// Rows from the top, columns from the left.
Engine::Vector2 GetAnchorVector(UIAnchor anchor) {
  const int place = int(anchor);
  // A number outside the nine places falls back to the middle.
  if (place < 0 || place > 8) return {0.5f, 0.5f};
  // The integer division gives the row: place 5 is column 2 in row 1, hence (1, 0.5), the middle
  // of the right edge; place 8 gives (1, 0), the lower right corner.
  return {float(place % 3) / 2, 1 - float(place / 3) / 2};
}

}  // namespace

void UILibrary::Describe(Engine::Fields<UILibrary>& f) { f.Base<Engine::Asset>(); }

// ---- The kind

SkinPropertyUI::SkinPropertyUI()
    : PropertyFor("0d6c8b1c-54a5-4b83-9a52-6f1f3f0e9b71", "Place",
                  "What it looks like on the screen, and where it stands.") {}

// ---- Its component

void InstanceSkinUI::OnInitialized() {
  _rect = &Engine::RectTransform::GetOrAdd(Object());
  _uiContainer = Object().GetInParents<UIContainer>();
}

void InstanceSkinUI::ApplyPropertyState(const PropertyState& state) {
  InstanceProperty::ApplyPropertyState(state);
  // An unknown look leaves this null, so the next state tries again. An element that exists is
  // only placed anew.
  if (!_currentSkinInstance) CreateElement();
  ApplyPlacement();
}

void InstanceSkinUI::CreateElement() {
  const auto library = Engine::App::Current().assets.Get<UILibrary>();
  const auto* look = library->templates.Find(skinKey.Value());
  if (!look)
    return Engine::Log::Error(
        GetInstance().GetEntity().entityName + " has an unknown look: " + skinKey.Value(), this);
  Engine::SceneObject& element = (*look)->Instantiate(&Object());
  _currentSkinInstance = &element;
  _uiComponents.clear();
  // FindObject can return just one object for a key, so a second part with the same key is an
  // error instead of being dropped silently.
  for (const UIRuntimeComponent* part : element.AllInChildren<UIRuntimeComponent>(true))
    if (!_uiComponents.emplace(part->key, &part->Object()).second)
      throw Engine::ArgumentError("\"" + skinKey.Value() + "\" has two parts with the key \"" + part->key +
                                  "\".");
  _canvasGroup = &element.GetOrAdd<Engine::OpacityGroup>();
  // Gives the instance's own rectangle the size of its look, so that the pivot set later refers to
  // what is seen.
  if (const auto* rect = Engine::RectTransform::Of(element)) _rect->SetSize(rect->Size());
}

bool InstanceSkinUI::IsAt(Engine::Vector2 screenPoint) const {
  const auto* rect = _currentSkinInstance ? Engine::RectTransform::Of(*_currentSkinInstance) : nullptr;
  return rect && rect->ContainsScreenPoint(screenPoint);
}

Engine::SceneObject* InstanceSkinUI::FindObject(std::string_view key) const {
  const auto found = _uiComponents.find(key);
  return found == _uiComponents.end() ? nullptr : found->second.Get();
}

void InstanceSkinUI::ApplyPlacement() {
  if (_uiContainer) {
    _uiContainer->RegisterInstance(*this, viewIndex.Value().ToInt());
    _uiContainer->SetUIInstanceLayer(GetInstance(), viewIndex.Value().ToInt(), layer.Value().ToInt());
  }
  const Engine::Vector2 corner = GetAnchorVector(anchor.Value());
  // With place 2, pivot and anchors are both (1, 1), so at position zero the element lies inside
  // the upper right corner. With a centred pivot its middle lies on that corner instead.
  _rect->SetPivot(isPivotCentered.Value() ? Engine::Vector2(0.5f, 0.5f) : corner);
  _rect->SetAnchors(corner);
  ApplyCanvasSettings();
  SetAnchoredPosition(anchoredPosition.Value());
}

void InstanceSkinUI::SetAnchoredPosition(Engine::Vector3 position) {
  _rect->SetAnchoredPosition3D(position);
  // Only there are positions pixels.
  const Engine::Canvas* canvas = _rect->GetCanvas();
  if (!canvas || !canvas->IsOverlay()) return;
  const Engine::Vector2Int screen = Engine::RenderWorld::Get().screenSize;
  Engine::Vector3 place = GetTransform().Position();
  // Limits the transform's own point, not the whole rectangle: on a screen of 1920 by 1080, (2000,
  // -20) becomes (1920, 0). The setting keeps the value that was asked for.
  place.x = Engine::Clamp(place.x, 0, float(screen.x));
  place.y = Engine::Clamp(place.y, 0, float(screen.y));
  GetTransform().SetPosition(place);
}

void InstanceSkinUI::SetIsInActiveGroup(bool active) {
  _isInActiveGroup = active;
  GetInstance().SetEnabledInStage(active);
  // Comes last, since it reads the flag and asks the instance whether it is enabled.
  ApplyCanvasSettings();
}

// The argument is not needed, because the instance itself is asked for its state.
void InstanceSkinUI::TogglePropertyEnabled(bool) { ApplyCanvasSettings(); }
void InstanceSkinUI::OnParameterUpdated() { ApplyCanvasSettings(); }

// In the editor, before the start, everything shows.
void InstanceSkinUI::ApplyCanvasSettings() {
  // There is no group until an element was made, for example after an unknown look.
  if (!_canvasGroup) return;
  const Instance& instance = GetInstance();
  const bool isEnabled = instance.IsInstanceEnabled();
  const bool isShown = (isEnabled && _isInActiveGroup) || !instance.isStarted;
  const bool takesTouches = isEnabled && isBlockingTouches.Value();
  // Hides by opacity alone, so the element stays in place and gets its chosen alpha back: 0.4
  // becomes 0 and later 0.4 again.
  _canvasGroup->alpha = isShown ? float(alpha.Value()) : 0;
  _canvasGroup->catchesPointers = takesTouches;
  _canvasGroup->SetInteractable(takesTouches);
}

// ---- Kinds that drive a part

void InstanceUIPropertyBase::Describe(Engine::Fields<InstanceUIPropertyBase>& f) {
  f.Require<SkinPropertyUI>(&InstanceUIPropertyBase::_skin);
}

Engine::SceneObject* InstanceUIPropertyBase::FindPart() const {
  // Null without a skin, or if the look has no part with this key. Each failed call logs the
  // error, and the caller has to cope with the null.
  Engine::SceneObject* part = _skin ? _skin->FindObject(uiKey.Value()) : nullptr;
  if (!part)
    Engine::Log::Error("The look of " + GetInstance().GetEntity().entityName + " has no " + uiKey.Value(),
                       this);
  return part;
}

}  // namespace Kelbo
