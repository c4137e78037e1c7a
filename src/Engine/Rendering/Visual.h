#pragma once

#include "Engine/Math/Bounds.h"
#include "Engine/Scene/Component.h"

namespace Engine {

class QuadBatch;
class VisualRegistry;

// Whatever shows: meshes, sprites, lines, particles, texts, canvases. Switched
// on and off like every component. Only live objects are drawn.
class Visual : public Component {
 public:
  Visual();
  ~Visual() override;

  // Higher layers stand before lower ones, and within a layer higher orders
  // before lower ones, whatever their distance. Of equals the nearer is in front.
  int sortingLayer = 0;
  int sortingOrder = 0;

  virtual Bounds WorldBounds() const = 0;

  // Grows with each visual that is made: the last tie-breaker.
  uint32_t Serial() const { return _serial; }

 private:
  friend class VisualRegistry;
  VisualRegistry* _registry;
  size_t _index = 0;
  uint32_t _serial = 0;
};

// Draws itself with quads; sorted with all others of its kind.
class QuadVisual : public Visual {
 public:
  // In world coordinates. An overlay's are screen pixels, y up.
  virtual void Draw(QuadBatch& batch) = 0;
  // Overlays are drawn over the finished picture, by sorting layer and order.
  virtual bool IsOverlay() const { return false; }
};

// All visuals below its object sort as one, with the group's layer, order and
// distance; among themselves by their own.
class SortingGroup : public Component {
 public:
  int sortingLayer = 0;
  int sortingOrder = 0;
};

}  // namespace Engine
