#pragma once

#include "Engine/Rendering/Texture.h"

namespace Engine {

// A texture that cameras draw into. Views show it live; its pixels are those of
// the last `Read`.
class RenderTarget : public Texture {
 public:
  RenderTarget(int width, int height) : Texture(width, height, {0, 0, 0, 0}) {}

  // Fetches what was drawn into the readable pixels.
  void Read();

  // Trades what was drawn, not the readable pixels, with a target of the same size.
  void SwapPictures(RenderTarget& other) {
    std::swap(_gpu, other._gpu);
    std::swap(_version, other._version);
  }
};

}  // namespace Engine
