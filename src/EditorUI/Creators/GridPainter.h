#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "EditorUI/Creators/PaintHistory.h"
#include "Engine/Interface/Pointer.h"
#include "Engine/Math/Vector2Int.h"
#include "Runtime/PaintedTexture.h"

namespace Engine {
class Button;
class Graphic;
class RawImage;
class Toggle;
class Ui;
}  // namespace Engine

namespace Kelbo {

class ColorInput;
class ToggleStrip;

enum class PaintMode { Free, Rect, Pick, Fill };

// Paints pixels on a small square. Its pixels count from the top left corner. Stands on
// the element that takes the touches.
class GridPainter final : public Engine::Component, public Engine::PressHandler, public Engine::DragHandler {
 public:
  // ---- Set by the scene
  int gridSize = 16;  // at the start; a power of two, as the limits are
  int minGridSize = 8, maxGridSize = 64;
  Engine::Color defaultColor{0, 0, 0, 0};  // of an empty pixel
  Engine::Ref<Engine::RawImage> previewImage;
  std::map<PaintMode, Engine::Ref<Engine::Toggle>> paintTools;
  Engine::Ref<Engine::Toggle> eraseToggle;
  Engine::Ref<ToggleStrip> colorStrip;
  Engine::Ref<ColorInput> colorInput;
  Engine::Ref<Engine::Button> undoButton, redoButton, sizeUpButton, sizeDownButton;

  // After each step of the player's, also back and forward.
  Engine::Event<> onPainted;
  // A step goes back or forward in another frame, which the listener has to bring here.
  Engine::Event<int> onFrameNeeded;

  std::shared_ptr<Engine::Texture> Picture() const { return _target->texture; }
  int Size() const { return _target->TextureSize(); }
  // Clear while the eraser is on.
  Engine::Color SelectedColor() const;
  Engine::Color GetColorAt(Engine::Vector2Int pixel) const;
  PaintMode Mode() const { return _mode; }

  void SelectMode(PaintMode mode);
  void EraseToggle(bool isOn) { _isEraserSelected = isOn; }
  void OnColorSelected(int index);

  void Undo();
  void Redo();
  void RotateTexture();
  void FlipTextureHorizontal();
  void FlipTextureVertical();
  // These forget the history. Each pixel becomes four, or four become one.
  void SizeUp();
  void SizeDown();
  void Clear();
  void ClearAndSetSize(int size);

  // Of the same size. The history stays; the steps that follow belong to this frame.
  void ReadTexture(const Engine::Texture& texture, int frame = 0);
  void UpdateButtonInteractivity();

  void OnCreated() override;
  void OnPointerDown(const Engine::Pointer& pointer) override;
  void OnDrag(const Engine::Pointer& pointer) override;
  void OnPointerUp(const Engine::Pointer& pointer) override;

 private:
  using Pixels = std::vector<Engine::Vector2Int>;

  // Nothing outside the grid.
  std::optional<Engine::Vector2Int> PointerToPixelPosition(const Engine::Vector2& point) const;
  void Paint(const Pixels& pixels);
  void PaintLine(Engine::Vector2Int from, Engine::Vector2Int to);
  void PaintRect(Engine::Vector2Int corner, Engine::Vector2Int other);
  void Pick(Engine::Vector2Int pixel);
  Pixels FindConnectedPixels(Engine::Vector2Int start) const;
  void Transform(void (PaintedTexture::*change)());
  void EndStroke();
  void ForgetSteps();
  void StoreStep();
  void Show(const PaintHistory::Bitmap& bitmap, int frame);

  std::vector<Engine::Color> _palette;
  Engine::Color _selectedColor;
  bool _isEraserSelected = false;
  std::unique_ptr<PaintedTexture> _target;
  PaintHistory _history;
  int _frame = 0;
  PaintMode _mode = PaintMode::Free, _lastMode = PaintMode::Free;
  // The finger draws; one that picked a colour does not, though the tool has changed.
  bool _isDrawing = false;
  int64_t _finger = 0;  // the one that came last; others do nothing
  Engine::Vector2Int _downPixel, _lastPixel;
  PaintHistory::Bitmap _cachedBitmap;  // before the step
};

}  // namespace Kelbo
