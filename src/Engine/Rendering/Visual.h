#pragma once

#include "Engine/Math/Bounds.h"
#include "Engine/Rendering/ShaderValues.h"
#include "Engine/Scene/Component.h"

namespace Engine {

class QuadBatch;
class RenderWorld;

// Whatever shows: meshes, sprites, lines, particles, texts, canvases. Switched
// on and off like every component. Only live objects are drawn.
class Visual : public Component {
 public:
  enum class Kind : uint8_t { Mesh, Quads };

  ~Visual() override;

  // Higher layers stand before lower ones, and within a layer higher orders
  // before lower ones, whatever their distance. Of equals the nearer is in front.
  int sortingLayer = 0;
  int sortingOrder = 0;

  // On top of its materials, which stay untouched: "_BaseColor", …
  ShaderValues overrides;

  virtual Bounds WorldBounds() const = 0;

  // Moves on by the frame's scaled seconds, after the clips.
  virtual void Animate(float) {}

  Kind GetKind() const { return _kind; }
  // Grows with each visual that is made: the last tie-breaker.
  uint32_t Serial() const { return _serial; }

 protected:
  explicit Visual(Kind kind);

 private:
  RenderWorld* _world;
  uint32_t _serial;
  Kind _kind;
};

// Draws itself with quads; sorted with all others of its kind.
class QuadVisual : public Visual {
 public:
  QuadVisual() : Visual(Kind::Quads) {}

  // In world coordinates. An overlay's are screen pixels, y up.
  virtual void Draw(QuadBatch& batch) = 0;
  // Overlays are drawn over the finished picture, by sorting layer and order.
  virtual bool IsOverlay() const { return false; }
};

// All visuals below its object sort as one, with the group's layer, order and
// distance; among themselves by their own.
class SortingGroup : public Component {
 public:
  SortingGroup();
  ~SortingGroup() override;

  int sortingLayer = 0;
  int sortingOrder = 0;

 private:
  RenderWorld* _world;
};

}  // namespace Engine
