#include "EditorUI/InstanceTooltips.h"

#include <algorithm>
#include <cmath>

#include "Editor/EditorState.h"
#include "Editor/PaletteData.h"
#include "Editor/SelectedInstanceData.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Engine/Rendering/Camera.h"
#include "Runtime/Instance.h"
#include "Runtime/TagProperties.h"

namespace Kelbo {

using Engine::Tween;
using Engine::Ui;

// ---- One of them

InstanceTooltip& InstanceTooltip::AddTo(Engine::SceneObject& root, Instance& instance) {
  const auto& look = Engine::InterfaceTheme::Get();
  const Ui sign = Ui(root).AddPanel("Tooltip").At({0, 0}).Size(8, 8);
  sign.Element().SetPivot({0.5f, 0.5f});
  auto& made = sign.Get<InstanceTooltip>();
  made._instance = &instance;
  const Ui dot = sign.AddPanel("Dot").Size(8, 8).At({0.5f, 0.5f}).Background(look.glass, 4);
  dot.Get<Engine::Image>().catchesPointers = false;
  made._minimized = &dot.Object();
  instance.onDestroy.Add(made, [&made](Instance&) { made.Object().Destroy(); });
  return made;
}

// Most signs are never opened.
void InstanceTooltip::AddBubble() {
  const auto& look = Engine::InterfaceTheme::Get();
  const Ui bubble = Ui(*this).AddRow().Named("Bubble").Spacing(8).Padding({10, 0, 14, 0});
  bubble.Background(look.glass, look.controlHeight / 2).Height(look.controlHeight);
  bubble.FitContents(true, false).At({0.5f, 0});
  const Ui ring = bubble.AddPanel("Ring").Size(26, 26);
  auto& fill = ring.AddPanel("Fill").Background(look.accent, 13).Get<Engine::Image>();
  fill.kind = Engine::ImageKind::Filled;
  fill.fillMethod = Engine::FillMethod::Clockwise;
  fill.fillAmount = 0;
  fill.catchesPointers = false;
  _circleFill = &fill;
  Engine::Icon& pen = ring.AddIcon("edit");
  pen.size = 16;
  pen.color = look.onGlass;
  Engine::Label& name = bubble.AddText(_instance->GetEntity().Title());
  name.color = look.onGlass;
  _name = &name.Object();
  bubble.Get<Engine::Button>().onClick.Add([this] { Select(); });
  _expanded = &bubble.Object();
  _expanded->transform.SetLocalScale(Engine::Vector3::Zero);
}

void InstanceTooltip::Select() const {
  if (_instance) StateOf<SelectedInstanceData>()->SetInstance(*_instance, true);
}

void InstanceTooltip::Activate(bool startSelection) {
  if (!_expanded) AddBubble();
  _minimized->SetActive(false);
  _expanded->SetActive(true);
  Tween::KillAll(*_expanded);
  Tween::Scale(*_expanded, 1, expandDuration).SetEase(Engine::Ease::InOutCubic);
  if (!startSelection) return;
  _pressTween.Kill();
  _pressTween = Tween::Field(*_circleFill, &Engine::Image::fillAmount, 1, pressDuration)
                    .SetEase(Engine::Ease::InOutCubic)
                    .OnComplete([this] {
                      _circleFill->fillAmount = 0;
                      Select();
                    });
}

void InstanceTooltip::Minimize() {
  _minimized->SetActive(true);
  if (!_expanded) return;
  Tween::KillAll(*_expanded);
  Tween::Scale(*_expanded, 0.0f, expandDuration).SetEase(Engine::Ease::InOutCubic).OnComplete([this] {
    _expanded->SetActive(false);
  });
}

void InstanceTooltip::ShowName(bool shows) const {
  if (!_expanded || _name->IsActive() == shows) return;
  Ui(*_expanded).Padding(shows ? Engine::Margins{10, 0, 14, 0} : Engine::Margins{9, 0});
  _name->SetActive(shows);
}

void InstanceTooltip::CancelSelection() {
  _pressTween.Kill();
  if (_circleFill) _circleFill->fillAmount = 0;
}

float InstanceTooltip::DistanceTo(Engine::Vector2 point) const {
  if (!_minimized->IsActiveInHierarchy()) return INFINITY;
  const Engine::RectTransform& dot = *Engine::RectTransform::Of(*_minimized);
  const auto corners = dot.WorldCorners();
  return (dot.ScreenCenter() - point).Length() / Engine::Vector3::Distance(corners[0], corners[3]);
}

void InstanceTooltip::Follow(const Engine::Camera& camera, bool isVisible, bool isErasing) {
  const Engine::Vector3 above = _instance->GetTransform().Position() + Engine::Vector3::Up * verticalOffset;
  const Engine::Vector3 point = camera.WorldToScreen(above);
  const bool shows = isVisible && point.z > 0 && _instance->Object().IsActiveInHierarchy();
  Object().SetActive(shows);
  if (shows) Object().transform.SetPosition({point.x, point.y, 0});
  // Who erases means the thing behind it. So may the finger under which it has opened.
  if (_expanded) _expanded->Require<Engine::Image>().catchesPointers = !isErasing && !IsPressed();
}

// ---- All of them

bool InstanceTooltipManager::HasSign(const Instance& instance) const {
  const Entity& entity = instance.GetEntity();
  return !entity.HasProperty<PropertyTagUI>() &&
         std::ranges::find(ignoreTooltips, entity.Prototype()) == ignoreTooltips.end();
}

InstanceTooltip* InstanceTooltipManager::GetTooltip(const Instance& instance) const {
  const auto found = _tooltips.find(&instance);
  return found == _tooltips.end() ? nullptr : found->second.Get();
}

void InstanceTooltipManager::AddTooltip(Instance& instance, bool activate) {
  if (!HasSign(instance)) return;
  if (!GetTooltip(instance)) _tooltips[&instance] = &InstanceTooltip::AddTo(*tooltipRoot, instance);
  if (!activate) return;
  MakeActive(GetTooltip(instance));
  _activeTooltip->Activate(false);
}

// Another one's open sign could cover the hero, who then could not be tapped.
void InstanceTooltipManager::SpawnTooltips() {
  Instance* named = nullptr;
  for (const auto& instance : stage->Instances()) {
    if (!instance || !HasSign(*instance)) continue;
    AddTooltip(*instance, false);
    if (!named || !named->GetEntity().HasProperty<PropertyTagPlayer>()) named = instance.Get();
  }
  if (named) ActivateTooltip(*named, false);
}

void InstanceTooltipManager::ClearAllTooltips() {
  for (const auto& [instance, tooltip] : _tooltips)
    if (tooltip) tooltip->Object().Destroy();
  _tooltips.clear();
  _activeTooltip = nullptr;
}

void InstanceTooltipManager::MakeActive(InstanceTooltip* tooltip) {
  if (_activeTooltip && _activeTooltip != tooltip) _activeTooltip->Minimize();
  _activeTooltip = tooltip;
}

void InstanceTooltipManager::ActivateTooltip(Instance& instance, bool startSelection) {
  // Things of a world that was opened just now have none yet.
  AddTooltip(instance, false);
  MakeActive(GetTooltip(instance));
  if (_activeTooltip) _activeTooltip->Activate(startSelection);
}

void InstanceTooltipManager::DeactivateTooltip() {
  if (_activeTooltip) _activeTooltip->CancelSelection();
}

Instance* InstanceTooltipManager::FindSigned(Engine::Vector2 point) const {
  Instance* found = nullptr;
  float nearest = 1;
  for (const auto& [instance, tooltip] : _tooltips) {
    const float distance = tooltip ? tooltip->DistanceTo(point) : INFINITY;
    if (distance >= nearest) continue;
    nearest = distance;
    found = tooltip->GetInstance();
  }
  return found;
}

void InstanceTooltipManager::SetFocus(const EditorFocusState& state) {
  const bool isVisible = std::ranges::find(focusModes, state.entityFocusMode) != focusModes.end();
  if (isVisible != _visible)
    for (const auto& [instance, tooltip] : _tooltips)
      if (tooltip) tooltip->CancelSelection();
  _visible = isVisible;
  if (state.instance) ActivateTooltip(*state.instance, false);
}

void InstanceTooltipManager::OnLateUpdate() {
  std::erase_if(_tooltips,
                [](const auto& entry) { return !entry.second || entry.second->Object().IsDying(); });
  // While something is being placed, the next one often belongs right behind the last.
  if (_activeTooltip) _activeTooltip->ShowName(_entityPalette->SelectedEntityIndex() < 0);
  const bool isErasing = _entityPalette->IsEraserSelected();
  for (const auto& [instance, tooltip] : _tooltips)
    tooltip->Follow(*camera, camera->IsLive() && (_visible || tooltip->IsPressed()), isErasing);
}

}  // namespace Kelbo
