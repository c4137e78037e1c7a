#pragma once

#include <memory>

#include "Engine/Math/Vector2Int.h"

namespace Engine {

// What OpenGL draws with: a window, or nothing that can be seen.
class GlContext {
 public:
  virtual ~GlContext() = default;
  virtual void MakeCurrent() = 0;
  // The window's pixels; zero where there is none.
  virtual Vector2Int Size() const { return {}; }
  // Shows what was drawn into frame buffer 0.
  virtual void Present() {}
  // What was presented is no longer on the screen.
  virtual bool IsDamaged() const { return false; }
};

// Works without any display. Null, with a line in the log, where there is no
// usable OpenGL ES 3.
std::unique_ptr<GlContext> MakeOffscreenContext();

}  // namespace Engine
