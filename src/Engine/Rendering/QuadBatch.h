#pragma once

#include <array>
#include <cstdint>
#include <limits>
#include <memory>
#include <span>
#include <vector>

#include "Engine/Math/Color.h"
#include "Engine/Math/Matrix4.h"
#include "Engine/Math/Plane.h"
#include "Engine/Math/Rect.h"

namespace Engine {

class Sprite;
class TextLayout;
class Texture;

enum class BlendMode : uint8_t { Opaque, Alpha, Additive };

// One colour for a whole quad, or one for each corner.
struct QuadColors {
  Color bottomLeft, topLeft, topRight, bottomRight;
  QuadColors(const Color& color) : bottomLeft(color), topLeft(color), topRight(color), bottomRight(color) {}
  QuadColors(const Color& bottomLeft, const Color& topLeft, const Color& topRight, const Color& bottomRight)
      : bottomLeft(bottomLeft), topLeft(topLeft), topRight(topRight), bottomRight(bottomRight) {}
  static QuadColors Vertical(const Color& top, const Color& bottom) { return {bottom, top, top, bottom}; }
};

struct QuadVertex {
  Vector3 position;
  Vector2 texCoord;
  Color32 color;
};

// Who looks at the quads: what faces the viewer or keeps a size in pixels needs it.
struct QuadView {
  Vector3 position;
  Vector3 right = Vector3::Right, up = Vector3::Up, forward = Vector3::Forward;
  bool orthographic = true;
  // How many pixels a unit fills: anywhere, or with a perspective at distance 1.
  float pixelScale = 1;

  float PixelsPerUnit(const Vector3& point) const;
};

// Collects textured, coloured, clipped quads in the order in which they are to
// be seen. Neighbours that share a texture and a blend mode become one draw
// call; plain shapes and texts share one.
class QuadBatch {
 public:
  const QuadView& View() const { return _view; }

  // From the coordinates in which quads are given to the world, or to screen
  // pixels on an overlay.
  void SetTransform(const Matrix4& toWorld);
  const Matrix4& GetTransform() const { return _transform; }

  // Nothing shows outside the rectangle, given in the present transform's
  // coordinates, until it is popped. Clips add up and hold whatever transform follows.
  void PushClip(const Rect& rect);
  void PopClip();

  void SetBlend(BlendMode blend) { _blend = blend; }
  // Multiplied into the alpha of all that follows.
  void SetAlpha(float alpha) { _alpha = alpha; }
  float Alpha() const { return _alpha; }

  void AddRect(const Rect& rect, const QuadColors& colors);
  // Shows nothing for a texture that is none or was destroyed.
  void AddImage(const Rect& rect, const std::shared_ptr<Texture>& texture, const QuadColors& colors,
                const Rect& texCoords = {0, 0, 1, 1});
  void AddSprite(const Rect& rect, const Sprite& sprite, const QuadColors& colors);
  // The border keeps its size: `pixelSize` units for each of its pixels.
  void AddSliced(const Rect& rect, const Sprite& sprite, const QuadColors& colors, float pixelSize = 1);
  // Repeats the picture from the bottom left, each pixel `pixelSize` units wide.
  void AddTiled(const Rect& rect, const Sprite& sprite, const QuadColors& colors, float pixelSize = 1);
  // With smooth round corners; plain without a texture.
  void AddRounded(const Rect& rect, float radius, const QuadColors& colors,
                  const std::shared_ptr<Texture>& texture = nullptr, const Rect& texCoords = {0, 0, 1, 1});
  // The shape's shadow: its edge fades over `softness`, half of it outside.
  void AddSoftRounded(const Rect& rect, float radius, float softness, const Color& color);
  // The same shape's border, `width` inwards from the edge.
  void AddRoundedFrame(const Rect& rect, float radius, float width, const Color& color);
  void AddText(const TextLayout& text, const Vector2& topLeft, const Color& color,
               int maxCharacters = std::numeric_limits<int>::max());
  // A convex shape; corners in order, in the present transform's coordinates.
  void AddPolygon(std::span<const QuadVertex> corners, const std::shared_ptr<Texture>& texture = nullptr);

  // The rest is for the renderer.
  struct Look {
    float grey = 0, wash = 0;
    // Unless clear, it takes the place of all colours but keeps the shapes.
    Color tint = Color::Clear;
    bool operator==(const Look&) const = default;
  };
  struct Range {
    std::shared_ptr<Texture> texture;  // none for large plain shapes
    BlendMode blend;
    Look look;
    uint32_t firstIndex, indexCount;
  };
  void Begin(const QuadView& view);
  // Back to world coordinates, without clips: each visual starts like this.
  void Reset();
  // What follows is drawn by itself.
  void EndRange() { _rangeEnded = true; }
  void SetLook(const Look& look) { _look = look; }
  const std::vector<QuadVertex>& Vertices() const { return _vertices; }
  const std::vector<uint32_t>& Indices() const { return _indices; }
  const std::vector<Range>& Ranges() const { return _ranges; }

 private:
  struct Clip {
    size_t firstPlane;
    bool empty;
  };

  // The edge of a shape with round corners, so far inwards and so opaque.
  struct Ring {
    float inset, alpha;
  };
  // Fills what lies between neighbours, given from the inside outwards, and the
  // innermost one if asked.
  void AddRings(const Rect& rect, float radius, std::span<const Ring> rings, bool isFilled,
                const QuadColors& colors, const std::shared_ptr<Texture>& texture, const Rect& texCoords);
  void AddTextLines(const TextLayout& text, const Vector2& topLeft, const Color& color, int count);
  bool ClipShape();
  bool IsPlain(const std::shared_ptr<Texture>& texture) const;
  void Append(const std::shared_ptr<Texture>& texture);
  Range& RangeFor(const std::shared_ptr<Texture>& texture, BlendMode blend);
  float PixelsPerUnit() const;

  QuadView _view;
  bool _rangeEnded = true;
  Matrix4 _transform;
  BlendMode _blend = BlendMode::Alpha;
  float _alpha = 1;
  Look _look;
  std::vector<Plane> _planes;
  std::vector<Clip> _clips;
  // The shape in hand, and room for cutting it.
  std::vector<QuadVertex> _shape, _cut;
  std::vector<QuadVertex> _rings;
  std::vector<QuadVertex> _vertices;
  std::vector<uint32_t> _indices;
  std::vector<Range> _ranges;
};

}  // namespace Engine
