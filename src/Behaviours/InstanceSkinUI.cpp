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
#include "Storage/ParameterKinds.h"

namespace Kelbo {
namespace {

// Rows from the top, columns from the left.
Engine::Vector2 GetAnchorVector(UIAnchor anchor) {
  const int place = int(anchor);
  if (place < 0 || place > 8) return {0.5f, 0.5f};
  return {float(place % 3) / 2, 1 - float(place / 3) / 2};
}

}  // namespace

void UILibrary::Describe(Engine::Fields<UILibrary>& f) { f.Base<Engine::Asset>(); }

// ---- The kind

void SkinPropertyUI::Describe(Engine::Fields<SkinPropertyUI>& f) {
  f.Base<Property>()
      .Bind("skinKey", &SkinPropertyUI::_skinKey)
      .Bind("anchoredPosition", &SkinPropertyUI::_anchoredPosition)
      .Bind("layer", &SkinPropertyUI::_layer)
      .Bind("viewIndex", &SkinPropertyUI::_viewIndex)
      .Bind("anchor", &SkinPropertyUI::_anchor)
      .Bind("isPivotCentered", &SkinPropertyUI::_isPivotCentered)
      .Bind("isBlockingTouches", &SkinPropertyUI::_isBlockingTouches)
      .Bind("alpha", &SkinPropertyUI::_alpha);
}

SkinPropertyUI::SkinPropertyUI() {
  guid = "0d6c8b1c-54a5-4b83-9a52-6f1f3f0e9b71";
  handlerName = "Place";
  description = "What it looks like on the screen, and where it stands.";
  _skinKey = AddParameter<StringParameterType>("skinKey", "Look", [](auto& type) {
    type.defaultValue = "text";
    // What an element is does not change.
    type.SetHidden(true);
  });
  _anchoredPosition = AddParameter<VectorParameterType>("anchoredPosition", "Place");
  _layer = AddParameter<NumberParameterType>("layer", "Layer");
  _viewIndex = AddParameter<NumberParameterType>("viewIndex", "Screen");
  _anchor =
      AddParameter<TypedEnumParameterType<UIAnchor>>("anchor", "Corner", [](auto& type) { type.AddAll(); });
  _isPivotCentered = AddParameter<BoolParameterType>("isPivotCentered", "Turns about its middle");
  _isBlockingTouches = AddParameter<BoolParameterType>("isBlockingTouches", "Can be touched", [](auto& type) {
    type.defaultValue = true;
    type.isPerInstance = true;
  });
  _alpha = AddParameter<NumberParameterType>("alpha", "See-through to solid", [](auto& type) {
    type.defaultValue = 1;
    type.maxValue = 1;
    type.isPerInstance = true;
  });
}

// ---- Its component

void InstanceSkinUI::Describe(Engine::Fields<InstanceSkinUI>& f) {
  f.Bind("skinKey", &InstanceSkinUI::_skinKey)
      .Bind("anchoredPosition", &InstanceSkinUI::_anchoredPosition)
      .Bind("layer", &InstanceSkinUI::_layer)
      .Bind("viewIndex", &InstanceSkinUI::_viewIndex)
      .Bind("anchor", &InstanceSkinUI::_anchor)
      .Bind("isPivotCentered", &InstanceSkinUI::_isPivotCentered)
      .Bind("isBlockingTouches", &InstanceSkinUI::_isBlockingTouches)
      .Bind("alpha", &InstanceSkinUI::_alpha);
}

void InstanceSkinUI::OnInitialized() {
  _rect = &Engine::RectTransform::GetOrAdd(Object());
  _uiContainer = Object().GetInParents<UIContainer>();
}

void InstanceSkinUI::ApplyPropertyState(const PropertyState& state) {
  InstanceProperty::ApplyPropertyState(state);
  if (!_currentSkinInstance) CreateElement();
  ApplyPlacement();
}

void InstanceSkinUI::CreateElement() {
  const auto library = Engine::App::Current().assets.Get<UILibrary>();
  const auto* look = library->templates.Find(_skinKey);
  if (!look)
    return Engine::Log::Error(GetInstance().GetEntity().entityName + " has an unknown look: " + _skinKey,
                              this);
  Engine::SceneObject& element = (*look)->Instantiate(&Object());
  _currentSkinInstance = &element;
  _uiComponents.clear();
  for (const UIRuntimeComponent* part : element.AllInChildren<UIRuntimeComponent>(true))
    if (!_uiComponents.emplace(part->key, &part->Object()).second)
      throw Engine::ArgumentError("\"" + _skinKey + "\" has two parts with the key \"" + part->key + "\".");
  _canvasGroup = &element.GetOrAdd<Engine::OpacityGroup>();
  if (const auto* rect = Engine::RectTransform::Of(element)) _rect->SetSize(rect->Size());
}

Engine::SceneObject* InstanceSkinUI::FindObject(std::string_view key) const {
  const auto found = _uiComponents.find(key);
  return found == _uiComponents.end() ? nullptr : found->second.Get();
}

void InstanceSkinUI::ApplyPlacement() {
  if (_uiContainer) {
    _uiContainer->RegisterInstance(*this, _viewIndex.ToInt());
    _uiContainer->SetUIInstanceLayer(GetInstance(), _viewIndex.ToInt(), _layer.ToInt());
  }
  const Engine::Vector2 anchor = GetAnchorVector(_anchor);
  _rect->SetPivot(_isPivotCentered ? Engine::Vector2(0.5f, 0.5f) : anchor);
  _rect->SetAnchors(anchor);
  ApplyCanvasSettings();
  SetAnchoredPosition(_anchoredPosition);
}

void InstanceSkinUI::SetAnchoredPosition(Engine::Vector3 position) {
  _rect->SetAnchoredPosition3D(position);
  // Only there are positions pixels.
  const Engine::Canvas* canvas = _rect->GetCanvas();
  if (!canvas || !canvas->IsOverlay()) return;
  const Engine::Vector2Int screen = Engine::RenderWorld::Get().screenSize;
  Engine::Vector3 place = GetTransform().Position();
  place.x = Engine::Clamp(place.x, 0, float(screen.x));
  place.y = Engine::Clamp(place.y, 0, float(screen.y));
  GetTransform().SetPosition(place);
}

void InstanceSkinUI::SetIsInActiveGroup(bool active) {
  _isInActiveGroup = active;
  GetInstance().SetEnabledInStage(active);
  ApplyCanvasSettings();
}

void InstanceSkinUI::TogglePropertyEnabled(bool) { ApplyCanvasSettings(); }
void InstanceSkinUI::OnParameterUpdated() { ApplyCanvasSettings(); }

// In the editor, before the start, everything shows.
void InstanceSkinUI::ApplyCanvasSettings() {
  if (!_canvasGroup) return;
  const Instance& instance = GetInstance();
  const bool isEnabled = instance.IsInstanceEnabled();
  const bool isShown = (isEnabled && _isInActiveGroup) || !instance.isStarted;
  const bool takesTouches = isEnabled && _isBlockingTouches.Value();
  _canvasGroup->alpha = isShown ? float(_alpha.Value()) : 0;
  _canvasGroup->catchesPointers = takesTouches;
  _canvasGroup->SetInteractable(takesTouches);
}

// ---- Kinds that drive a part

void UIProperty::Describe(Engine::Fields<UIProperty>& f) {
  f.Base<Property>().Bind("uiKey", &UIProperty::_uiKey);
}

void UIProperty::AddUIKey(std::string defaultKey) {
  _uiKey = AddParameter<StringParameterType>("uiKey", "Part", [&](auto& type) {
    type.defaultValue = defaultKey;
    type.SetHidden(true);
  });
}

void InstanceUIPropertyBase::Describe(Engine::Fields<InstanceUIPropertyBase>& f) {
  f.Bind("uiKey", &InstanceUIPropertyBase::_uiKey).Require<SkinPropertyUI>(&InstanceUIPropertyBase::_skin);
}

Engine::SceneObject* InstanceUIPropertyBase::FindPart() const {
  Engine::SceneObject* part = _skin ? _skin->FindObject(_uiKey) : nullptr;
  if (!part)
    Engine::Log::Error("The look of " + GetInstance().GetEntity().entityName + " has no " + _uiKey, this);
  return part;
}

}  // namespace Kelbo
