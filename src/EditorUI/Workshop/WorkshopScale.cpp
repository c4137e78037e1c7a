/*
 * Resizes the selected shape through six handles, two for each axis. Handles at rest are placed
 * anew from the shape in OnLateUpdate. A dragged one keeps its own point in the world, which
 * OnDrag moves along the side's direction and hands to OnHandleDragged; that works out the new
 * size and centre while the opposite side stays.
 */
#include "EditorUI/Workshop/WorkshopScale.h"

#include <algorithm>
#include <cmath>

#include "Builders/Workshop/WorkshopGrid.h"
#include "EditorUI/Workshop/WorkshopStage.h"
#include "Engine/Interface/Build.h"
#include "Engine/Rendering/Camera.h"
#include "Runtime/Shape.h"

namespace Kelbo {

using Engine::Ui;
using Engine::Vector3;

WorkshopScale& WorkshopScale::AddTo(const Ui& container, WorkshopStage& stage, Engine::Camera& camera) {
  const Engine::InterfaceTheme& look = Engine::InterfaceTheme::Get();
  auto& made = container.Get<WorkshopScale>();
  made._stage = &stage;
  for (int i = 0; i < 6; ++i) {
    const Ui area = container.AddPanel("Handle_" + std::to_string(i)).Background(Engine::Color::Clear, 22);
    area.Size(look.controlHeight, look.controlHeight).At({0.5f, 0.5f});
    const Ui dot = area.AddPanel("Dot").Background(look.surface, 11).Floating(6);
    dot.Size(22, 22).At({0.5f, 0.5f});
    // Pointers go through the dot to the area, which carries the ScaleHandle.
    dot.Get<Engine::Image>().catchesPointers = false;
    dot.Get<Engine::Image>().borderWidth = 4;
    dot.Get<Engine::Image>().borderColor = look.accent;
    auto& handle = area.Get<ScaleHandle>();
    // Handles 4 and 5, for example, both get axis 2, with directions (0, 0, -1) and (0, 0, 1).
    handle.axisIndex = i / 2;
    handle.direction[i / 2] = i % 2 ? 1 : -1;
    handle.owner = &made;
    handle.camera = &camera;
    area.Hidden();
    made._handles.emplace_back(&handle);
  }
  return made;
}

// They follow whatever moves: the shape, the view, the screen.
void WorkshopScale::OnLateUpdate() {
  // Without a selection even a dragged handle is redrawn, which hides it.
  for (const auto& handle : _handles)
    if (!handle->IsDragged() || !_stage->Selected()) handle->Redraw(_stage->Selected());
}

void WorkshopScale::OnHandleDragged(const ScaleHandle& handle, Vector3 point) {
  ShapeInstance* instance = _stage->Selected();
  if (!instance) return;
  Shape& shape = *instance->GetShape();
  const int axis = handle.axisIndex;
  // Typed scales can be 0.
  const float scale = std::abs(shape.scale[axis]) > 1e-3f ? shape.scale[axis] : 1;
  const Vector3 direction = instance->GetShapeTransform().MultiplyVector(handle.direction).Normalized();
  // The middle of the opposite side. With centre 0, size 2 and scale 2 it lies at -2; a point at 3
  // is 5 away, which makes the size 2.5 and, if grid and rules leave that, the centre 0.5.
  const Vector3 anchor = shape.position - direction * (shape.size[axis] * scale * 0.5f);
  const float size = Vector3::Distance(point, anchor) / std::abs(scale);
  if (!std::isfinite(size)) return;
  shape.size[axis] = _stage->grid->SnapSize(size);
  for (const auto& rule : shape.shapeType->scaleConstraints) rule->Validate(shape, axis);
  // Comes after the snapping and the rules, since both may change the size and the anchor must
  // still hold.
  shape.position = anchor + direction * (shape.size[axis] * scale * 0.5f);
  instance->Validate();
}

// ---- One of them

void ScaleHandle::Redraw(const ShapeInstance* instance) {
  if (!instance) return Object().SetActive(false);
  const Shape& shape = *instance->GetShape();
  _direction = instance->GetShapeTransform().MultiplyVector(direction);
  // A side at 90 degrees to the view shows its handle; at 20 or 160 it points too nearly along the
  // view.
  const float angle = Vector3::Angle(_direction, camera->GetTransform().Forward());
  Object().SetActive(angle >= normalMin && angle <= normalMax);
  _center = shape.position;
  _position = _center + _direction * (shape.scale[axisIndex] * shape.size[axisIndex] * 0.5f);
  Place();
}

void ScaleHandle::Place() {
  // Small shapes keep room for a finger between their handles.
  constexpr float nearest = 48;
  const Engine::Vector2 center = camera->WorldToScreen(_center).XY();
  const Engine::Vector2 way = camera->WorldToScreen(_position).XY() - center;
  const float scale = Engine::RectTransform::Of(Object())->GetCanvas()->ScaleFactor();
  // Only the drawn place is pushed outwards, not _position. At a canvas scale of 2 the least
  // distance is 96 pixels: a side 40 away is drawn at 96, one 150 away stays.
  GetTransform().SetPosition(Vector3(center + way.Normalized() * std::max(way.Length(), nearest * scale)));
}

void ScaleHandle::OnDrag(const Engine::Pointer& pointer) {
  _isDragged = true;
  const Vector3 from = camera->ScreenToWorld(Vector3(pointer.position - pointer.delta));
  const Vector3 way = camera->ScreenToWorld(Vector3(pointer.position)) - from;
  const float length = _direction.SquaredLength();
  // Keeps the part of the movement that runs along the side's direction. For a direction of (2, 0,
  // 0) and a way of (1, 1, 0) the factor is 2 / 4, so the point moves by (1, 0, 0). It gathers
  // unsnapped, so small steps add up.
  if (length > 0) _position += _direction * (Vector3::Dot(way, _direction) / length);
  Place();
  owner->OnHandleDragged(*this, _position);
}

}  // namespace Kelbo
