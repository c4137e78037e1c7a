#include "EditorUI/Creators/GridPainter.h"

#include <algorithm>
#include <cmath>

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Engine/Rendering/Texture.h"
#include "Tables/ColorLibrary.h"
#include "Widgets/ColorInput.h"
#include "Widgets/ToggleStrip.h"

namespace Kelbo {

using Engine::Color;
using Engine::Vector2Int;

// How far two colours are apart at most that count as one.
static bool AreSame(const Color& a, const Color& b) {
  const float r = a.r - b.r, g = a.g - b.g, blue = a.b - b.b, alpha = a.a - b.a;
  return r * r + g * g + blue * blue + alpha * alpha < 1e-5f * 1e-5f;
}

// ---- Start

void GridPainter::OnCreated() {
  const auto& colors = Engine::App::Current().assets.Get<ColorLibrary>()->colors;
  std::vector<std::shared_ptr<ColorDataProvider>> swatches;
  for (const auto& color : colors) {
    _palette.push_back(color->color);
    swatches.push_back(std::make_shared<ColorDataProvider>(color->displayName, color->color));
  }
  colorStrip->onSelectionChanged.Add(*this, [this](int index) { OnColorSelected(index); });
  colorStrip->Init(swatches);
  colorStrip->Select(0);
  OnColorSelected(0);
  colorInput->onColorUpdated.Add(*this, [this](const Color& color) {
    eraseToggle->SetOn(false);
    _selectedColor = color;
  });
  _target = std::make_unique<PaintedTexture>(gridSize, defaultColor);
  previewImage->texture = _target->texture;
  UpdateButtonInteractivity();
}

void GridPainter::UpdateButtonInteractivity() {
  if (sizeUpButton) sizeUpButton->SetInteractable(Size() < maxGridSize);
  if (sizeDownButton) sizeDownButton->SetInteractable(minGridSize < Size());
  undoButton->SetInteractable(_history.CanUndo());
  redoButton->SetInteractable(_history.CanRedo());
}

// ---- Tools and colours

Color GridPainter::SelectedColor() const { return _isEraserSelected ? Color(0, 0, 0, 0) : _selectedColor; }

Color GridPainter::GetColorAt(Vector2Int pixel) const {
  return _target->Bitmap()[size_t(pixel.x) + size_t(Size() - 1 - pixel.y) * size_t(Size())];
}

void GridPainter::SelectMode(PaintMode mode) {
  // A tool that is chosen again is no earlier tool to return to.
  if (mode != _mode) _lastMode = std::exchange(_mode, mode);
}

void GridPainter::OnColorSelected(int index) {
  eraseToggle->SetOn(false);
  _selectedColor = _palette.at(size_t(index));
}

void GridPainter::Pick(Vector2Int pixel) {
  eraseToggle->SetOn(false);
  const Color picked = GetColorAt(pixel);
  colorInput->SetColor(picked);
  const auto known =
      std::ranges::find_if(_palette, [&](const Color& color) { return AreSame(color, picked); });
  if (known != _palette.end()) colorStrip->Select(int(known - _palette.begin()));
  _selectedColor = picked;
  paintTools.at(_lastMode)->SetOn(true);
}

// ---- The finger

std::optional<Vector2Int> GridPainter::PointerToPixelPosition(const Engine::Vector2& point) const {
  const auto& grid = Engine::RectTransform::GetOrAdd(Object());
  const auto local = grid.ScreenToLocal(point);
  const Engine::Rect rect = grid.GetRect();
  if (!local || !grid.ContainsScreenPoint(point)) return {};
  const float size = float(Size());
  const float right = Engine::Clamp01((local->x - rect.x) / rect.width);
  const float up = Engine::Clamp01((local->y - rect.y) / rect.height);
  return Vector2Int(std::min(int(right * size), Size() - 1),
                    std::clamp(int(std::floor(size - up * size)), 0, Size() - 1));
}

void GridPainter::OnPointerDown(const Engine::Pointer& pointer) {
  const auto pixel = PointerToPixelPosition(pointer.position);
  EndStroke();
  if (!pixel) return;
  _finger = pointer.finger;
  if (_mode == PaintMode::Pick) return Pick(*pixel);
  _cachedBitmap = _target->Bitmap();
  if (_mode == PaintMode::Fill) {
    Paint(FindConnectedPixels(*pixel));
    return StoreStep();
  }
  _isDrawing = true;
  _downPixel = _lastPixel = *pixel;
  Paint({*pixel});
}

void GridPainter::OnDrag(const Engine::Pointer& pointer) {
  const auto pixel = PointerToPixelPosition(pointer.position);
  if (!_isDrawing || !pixel || pointer.finger != _finger) return;
  if (_mode == PaintMode::Rect)
    PaintRect(_downPixel, *pixel);
  else
    PaintLine(_lastPixel, *pixel);
  _lastPixel = *pixel;
}

void GridPainter::OnPointerUp(const Engine::Pointer& pointer) {
  // Wherever it is lifted: what a quick finger drew on its way out can be taken back, too.
  if (pointer.finger == _finger) EndStroke();
}

void GridPainter::Paint(const Pixels& pixels) {
  const Color color = SelectedColor();
  for (const Vector2Int& pixel : pixels) _target->SetPoint(pixel.x, pixel.y, color, false);
  _target->ApplyTexture();
}

// A quick finger skips pixels; a line without gaps is what it drew.
void GridPainter::PaintLine(Vector2Int from, Vector2Int to) {
  const int steps = std::max({std::abs(to.x - from.x), std::abs(to.y - from.y), 1});
  Pixels line;
  for (int i = 1; i <= steps; ++i) {
    const float share = float(i) / float(steps);
    line.emplace_back(int(std::lround(Engine::Lerp(float(from.x), float(to.x), share))),
                      int(std::lround(Engine::Lerp(float(from.y), float(to.y), share))));
  }
  Paint(line);
}

void GridPainter::PaintRect(Vector2Int corner, Vector2Int other) {
  _target->ReadBitmap(_cachedBitmap);
  Pixels area;
  for (int y = std::min(corner.y, other.y); y <= std::max(corner.y, other.y); ++y)
    for (int x = std::min(corner.x, other.x); x <= std::max(corner.x, other.x); ++x) area.emplace_back(x, y);
  Paint(area);
}

GridPainter::Pixels GridPainter::FindConnectedPixels(Vector2Int start) const {
  const int size = Size();
  const Color wanted = GetColorAt(start);
  std::vector<bool> isSeen(size_t(size) * size_t(size));
  Pixels region;
  const auto visit = [&](int x, int y) {
    if (x < 0 || y < 0 || x >= size || y >= size) return;
    const size_t place = size_t(x) + size_t(y) * size_t(size);
    if (isSeen[place]) return;
    isSeen[place] = true;
    const Color color = GetColorAt({x, y});
    // Whatever colour a clear pixel had, nobody sees it.
    if (AreSame(color, wanted) || (color.a == 0 && wanted.a == 0)) region.emplace_back(x, y);
  };
  visit(start.x, start.y);
  for (size_t i = 0; i < region.size(); ++i) {
    const Vector2Int pixel = region[i];
    visit(pixel.x, pixel.y - 1);
    visit(pixel.x, pixel.y + 1);
    visit(pixel.x - 1, pixel.y);
    visit(pixel.x + 1, pixel.y);
  }
  return region;
}

// ---- Steps

// Another finger may draw or change the picture meanwhile.
void GridPainter::EndStroke() {
  if (std::exchange(_isDrawing, false)) StoreStep();
}

void GridPainter::StoreStep() {
  _history.StoreState(std::move(_cachedBitmap), _target->Bitmap(), _frame);
  UpdateButtonInteractivity();
  onPainted();
}

void GridPainter::Show(const PaintHistory::Bitmap& bitmap, int frame) {
  if (frame != _frame) onFrameNeeded(frame);
  _target->ReadBitmap(bitmap);
  UpdateButtonInteractivity();
  onPainted();
}
void GridPainter::Undo() {
  EndStroke();
  if (const auto* step = _history.TryUndo()) Show(step->before, step->frame);
}
void GridPainter::Redo() {
  EndStroke();
  if (const auto* step = _history.TryRedo()) Show(step->after, step->frame);
}
void GridPainter::ReadTexture(const Engine::Texture& texture, int frame) {
  EndStroke();
  _frame = frame;
  _target->ReadTexture(texture);
}

void GridPainter::Transform(void (PaintedTexture::*change)()) {
  EndStroke();
  _cachedBitmap = _target->Bitmap();
  (*_target.*change)();
  StoreStep();
}
void GridPainter::RotateTexture() { Transform(&PaintedTexture::Rotate); }
void GridPainter::FlipTextureHorizontal() { Transform(&PaintedTexture::FlipHorizontal); }
void GridPainter::FlipTextureVertical() { Transform(&PaintedTexture::FlipVertical); }

// With the stroke that a finger has not ended yet.
void GridPainter::ForgetSteps() {
  _isDrawing = false;
  _history.Clear();
}

void GridPainter::SizeUp() {
  ForgetSteps();
  _target->SizeUp();
  UpdateButtonInteractivity();
}
void GridPainter::SizeDown() {
  ForgetSteps();
  _target->SizeDown();
  UpdateButtonInteractivity();
}
void GridPainter::Clear() {
  ForgetSteps();
  _target->ClearBitmap();
  UpdateButtonInteractivity();
}
void GridPainter::ClearAndSetSize(int size) {
  ForgetSteps();
  _target->ClearAndSetSize(size);
  UpdateButtonInteractivity();
}

}  // namespace Kelbo
