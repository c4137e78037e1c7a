#pragma once

#include <functional>
#include <vector>

#include "Engine/Math/Rect.h"
#include "Engine/Rendering/QuadBatch.h"

namespace Engine {

// Remembers the quads that are on the screen, to find where others look different.
class ShownQuads {
 public:
  // Keeps these from now on. Returns a rectangle around all that has changed, in the
  // quads' coordinates; it is empty if nothing has. `stampOf` tells pictures apart.
  Rect Change(const QuadBatch& quads, const std::function<uint64_t(const Texture*)>& stampOf);

 private:
  // How triangles are painted.
  struct Paint {
    uint64_t stamp = 0;
    BlendMode blend = BlendMode::Alpha;
    QuadBatch::Look look;
    uint32_t indexCount = 0;
    bool operator==(const Paint&) const = default;
  };
  struct List {
    std::vector<QuadVertex> vertices;
    std::vector<uint32_t> indices;
    std::vector<Paint> paints;

    std::vector<const Paint*> PaintOfTriangles() const;
    void Enclose(size_t first, size_t end, Vector2& low, Vector2& high) const;
  };

  List _shown, _next;
};

}  // namespace Engine
