#pragma once

#include <memory>

#include "Engine/Rendering/Material.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Rendering/Visual.h"

namespace Engine {

// Shows a sprite in its object's xy plane, with its pivot on the object. The
// overrides "_Strength" (0..1) and "_SuckDirection" draw the picture out that way.
class SpriteRenderer : public QuadVisual {
 public:
  std::shared_ptr<Sprite> sprite;
  Color color = Color::White;
  bool flipX = false;
  bool flipY = false;
  // Optional; its colour, blend mode and texture offset count.
  std::shared_ptr<Material> material;
  // A copy of the material that only this renderer uses.
  Material& OwnMaterial();

  Bounds WorldBounds() const override;
  void Draw(QuadBatch& batch) override;

 private:
  // Around the pivot, in local units.
  Rect LocalRect() const;

  std::shared_ptr<Material> _own;
};

}  // namespace Engine
