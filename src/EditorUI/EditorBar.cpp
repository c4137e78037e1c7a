#include "EditorUI/EditorBar.h"

#include <algorithm>
#include <cmath>

#include "Behaviours/InstanceSkinUI.h"
#include "Editor/EditorParts.h"
#include "Editor/EditorState.h"
#include "Editor/SelectedInstanceData.h"
#include "EditorUI/EditorPanel.h"
#include "EditorUI/EditorUI.h"
#include "Engine/Core/App.h"
#include "Engine/Input/Input.h"
#include "Engine/Interface/Control.h"
#include "Engine/Interface/OpacityGroup.h"
#include "Runtime/Instance.h"
#include "Runtime/Stage.h"
#include "Widgets/UiAnimation.h"

namespace Kelbo::Scenes {
namespace {

using Engine::Ui;

Engine::Rect AreaOf(const Engine::SceneObject& element, float margin = 0) {
  const auto corners = Engine::RectTransform::Of(element)->WorldCorners();
  Engine::Vector2 low = corners[0].XY(), high = low;
  for (const Engine::Vector3& corner : corners) {
    low = {std::min(low.x, corner.x), std::min(low.y, corner.y)};
    high = {std::max(high.x, corner.x), std::max(high.y, corner.y)};
  }
  const Engine::Vector2 around(margin, margin);
  return Engine::Rect::FromMinMax(low - around, high + around);
}

}  // namespace

EditorBar& EditorBar::AddTo(const Ui& screen, const char* name, EditorUI& ui, const EditorObjects& editor) {
  const auto& look = Engine::InterfaceTheme::Get();
  const Ui bar = screen.AddColumn().Named(name).Padding(12).Spacing(8);
  bar.Background(look.surface, look.surfaceRadius).Floating().FitContents();
  auto& lines = bar.Get<EditorBar>();
  lines._stage = editor.stage;
  lines._handles = editor.handles;
  lines.firstLine = &bar.AddRow().Spacing(8).Named("First line").Object();
  lines.secondLine = &bar.AddRow().Spacing(8).Named("Second line").Object();
  lines.Place();
  auto& panel = bar.Get<EditorPanel>();
  panel.uiAnimation = &bar.Object().AddComponentWith<UiAnimation>([&](UiAnimation& moving) {
    moving.rect = &bar.Element();
    moving.canvasGroup = &bar.Get<Engine::OpacityGroup>();
    moving.offset = {0, 160};
    moving.enterAnimation = UiAnimation::UIEnterAnimation::SlideInUp;
  });
  ui.panels.emplace_back(&panel);
  ui.onPageChanged.Add(lines, [&lines] { lines.Place(); });
  Kit::OnShape(screen, [&lines](ScreenShape shape) { lines.SetShape(shape); });
  return lines;
}

void EditorBar::SetShape(ScreenShape shape) {
  _shape = shape;
  Place();
}

void EditorBar::Place() {
  _floats = StateOf<CurrentEditorState>()->FocusMode() == EntityFocusMode::View;
  // On a phone held sideways, two lines fit neither above the handles nor below.
  const bool isOneLine = _floats ? _shape == ScreenShape::Sideways : _shape != ScreenShape::Upright;
  Engine::RectTransform& place = Ui(*this).Element();
  if (!_floats) {
    place.SetAnchors({0, 0}, {1, 0});
    place.SetPivot({0.5f, 0});
  } else if (place.AnchorMin() != place.AnchorMax()) {
    FloatAt({0.5f, 0.5f});
    _around = {};
  }
  place.SetSizeDelta({!_floats ? 0 : isOneLine ? 640.0f : 340.0f, place.SizeDelta().y});
  firstLine->SetParent(isOneLine ? secondLine.Get() : &Object(), false);
  firstLine->SetSiblingIndex(0);
  if (title) isOneLine ? Ui(*title).Grow(0).Width(140) : Ui(*title).Grow();
}

// Never from under a finger.
void EditorBar::OnLateUpdate() {
  if (!_floats || !Engine::App::Current().System<Engine::Input>().Fingers().empty()) return;
  Surroundings now{AreaOf(*Object().Parent()), AreaOf(Object()).Size(), FindObstacles()};
  if (now == _around) return;
  _around = std::move(now);
  FloatAt(_around.FindPlace());
}

// As shares of the way that the bar can go. Where it has to cover something, it rather
// covers a little of many than all of one.
Engine::Vector2 EditorBar::Surroundings::FindPlace() const {
  constexpr int steps = 16;
  constexpr float perPixel = 1e-6f;  // away from the middle
  const Engine::Vector2 room = screen.Size() - barSize;
  Engine::Vector2 best;
  float least = INFINITY;
  for (int row = 0; row <= steps; ++row)
    for (int column = 0; column <= steps; ++column) {
      const Engine::Vector2 share(float(column) / steps, float(row) / steps);
      const Engine::Rect bar(screen.Min() + Engine::Vector2(share.x * room.x, share.y * room.y), barSize);
      float cost = perPixel * (bar.Center() - screen.Center()).Length();
      for (const auto& [area, weight] : obstacles) {
        if (!bar.Overlaps(area)) continue;
        const float width = std::min(bar.Max().x, area.Max().x) - std::max(bar.x, area.x);
        const float height = std::min(bar.Max().y, area.Max().y) - std::max(bar.y, area.y);
        const float covered = width * height / (area.width * area.height);
        cost += weight * covered * (0.1f + covered);
      }
      if (cost >= least) continue;
      least = cost;
      best = share;
    }
  return best;
}

// What the player works on counts far more than the other elements.
std::vector<EditorBar::Obstacle> EditorBar::FindObstacles() const {
  constexpr float margin = 4, inHand = 100;
  const Instance* selected = StateOf<SelectedInstanceData>()->GetInstance();
  std::vector<Obstacle> found;
  for (const auto& instance : _stage->Instances()) {
    const auto* skin =
        instance && instance->Object().IsLive() ? instance->GetProperty<InstanceSkinUI>() : nullptr;
    const Engine::SceneObject* element = skin ? skin->CurrentSkinInstance() : nullptr;
    if (element && Engine::RectTransform::Of(*element))
      found.push_back({AreaOf(*element, margin), instance == selected ? inHand : 1});
  }
  for (const Engine::Control* handle : _handles->AllInChildren<Engine::Control>())
    found.push_back({AreaOf(handle->Object(), margin), inHand});
  return found;
}

void EditorBar::FloatAt(Engine::Vector2 share) {
  Engine::RectTransform& place = Ui(*this).Element();
  place.SetAnchors(share, share);
  place.SetPivot(share);
}

}  // namespace Kelbo::Scenes
