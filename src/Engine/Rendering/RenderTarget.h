#pragma once

#include "Engine/Rendering/Texture.h"

namespace Engine {

// A texture that cameras draw into. Views show it live; its pixels are those of
// the last `Read`.
class RenderTarget : public Texture {
 public:
  RenderTarget(int width, int height) : Texture(width, height, {0, 0, 0, 0}) {}

  // More than 1: edges of shapes are smoothed.
  int samples = 1;
  // Stands for the window's own picture, which cannot be read.
  bool isWindow = false;

  // Fetches what was drawn into the readable pixels.
  void Read();
};

}  // namespace Engine
