#pragma once

#include "Engine/Math/Rect.h"
#include "Engine/Scene/Component.h"

namespace Engine {

// Hides what lies below its object and outside of its rectangle. The object's
// own graphics are not cut.
class Mask final : public Component {
 public:
  // Shrinks the rectangle on all sides.
  float inset = 0;

  Rect Area() const;

  void OnEnabled() override;
  void OnDisabled() override;
};

}  // namespace Engine
