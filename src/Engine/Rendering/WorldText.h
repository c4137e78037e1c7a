#pragma once

#include <string>

#include "Engine/Rendering/TextLayout.h"
#include "Engine/Rendering/Visual.h"

namespace Engine {

// A text in the world, centred on its object, readable along its forward axis.
class WorldText : public QuadVisual {
 public:
  std::string text;
  float size = 0.5f;  // of the letters, in units
  FontStyle style;
  Color color = Color::White;
  TextAlign align = TextAlign::Center;
  float width = 0;  // 0: lines break only where the text says so
  // Turns to whoever looks.
  bool facesViewer = false;

  TextLayout Layout() const;
  Bounds WorldBounds() const override;
  void Draw(QuadBatch& batch) override;
};

}  // namespace Engine
