#pragma once

#include <cstdint>
#include <vector>

#include "Engine/Math/Ray.h"
#include "Engine/Math/Vector2.h"
#include "Engine/Rendering/Visual.h"

namespace Engine {

class Camera;
class Graphic;
class Mask;
class OpacityGroup;
class RectTransform;

enum class CanvasMode : uint8_t {
  Overlay,  // over the finished picture; world positions are screen pixels, y up
  Camera,   // a plane that fills the camera's view, among the things of the world
  World     // stands where its object stands
};

// Shows and hits the elements below its object, in the order of the tree. One
// below another canvas belongs to it, but can be hidden and sorted by itself.
// Switched off, it hides its elements, which go on living.
class Canvas final : public QuadVisual {
 public:
  CanvasMode mode = CanvasMode::Overlay;
  // The smallest canvas that a screen may give, in its own units; the larger the
  // screen, the larger a unit. 0: a unit is a pixel.
  Vector2 referenceSize{390, 720};
  // None: the main one. Gives world canvases their touches, too.
  Ref<Camera> camera;
  // Of a camera canvas, from the camera.
  float planeDistance = 10;
  // One below another canvas: stands at its own layer and order.
  bool ownOrder = false;

  bool IsRoot() const { return !Outer(); }
  // The canvas around it; null for a root.
  Canvas* Outer() const;
  Canvas& Root();
  // Screen pixels (or, of other canvases, world units) for each of its units.
  float ScaleFactor() const;

  Ray ScreenToRay(const Vector2& point) const;
  Vector2 WorldToScreen(const Vector3& point) const;
  static Ray OverlayRay(const Vector2& point) { return {{point.x, point.y, -1e4f}, Vector3::Forward}; }

  // Fits a root to the screen; runs by itself whenever that may have changed.
  void FitToScreen();
  // The topmost element at this point that catches pointers; null if there is none.
  Graphic* FindAt(const Vector2& screenPoint);
  // From the eye to the canvas there.
  float DistanceAt(const Vector2& screenPoint) const;

  void OnCreated() override;
  void OnEnabled() override;
  void OnDisabled() override;

  Bounds WorldBounds() const override;
  void Draw(QuadBatch& batch) override;
  bool IsOverlay() const override;

  // Draws and hits a list of its own.
  bool IsSeparate() const { return ownOrder || IsRoot(); }

 private:
  static constexpr int None = -1;
  struct Item {
    Graphic* graphic;
    RectTransform* rect;
    int mask, group;
  };
  struct Clip {
    Mask* mask;
    RectTransform* rect;
    int outer;
    Bounds seen;  // in this frame
  };
  struct Fade {
    OpacityGroup* group;
    int outer;
  };

  const Camera* EventCamera() const;
  void Refresh();
  void Collect(SceneObject& object, int mask, int group);
  void SetClips(QuadBatch& batch, int& current, int wanted) const;
  bool IsOutside(const Item& item) const;
  bool IsClippedAway(int mask, const Ray& ray) const;

  std::vector<Item> _items;
  std::vector<Clip> _clips;
  std::vector<Fade> _fades;
  std::vector<float> _alphas;
  int64_t _version = -1;
};

}  // namespace Engine
