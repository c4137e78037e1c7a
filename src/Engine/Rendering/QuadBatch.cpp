/*
 * Turns rectangles, sprites, rounded shapes and text into one list of vertices and indices, split
 * into ranges that each need one draw call. Begin empties the lists for a new view; after that the
 * transform, clips, blend, alpha and look in force at each call decide what is added. Corners are
 * moved to world coordinates first, then cut along the clip planes, then appended as a fan of
 * triangles, so shapes must be convex. Most adders end in AddPolygon, while the round ones go
 * through AddRings, which builds whole rings of points and skips the cutting if no plane touches
 * them. Order of calls is order of drawing, so a range only grows while it is the last one.
 */
#include "Engine/Rendering/QuadBatch.h"

#include <algorithm>

#include "Engine/Core/Errors.h"
#include "Engine/Math/Bounds.h"
#include "Engine/Rendering/FontAtlas.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Rendering/TextLayout.h"
#include "Engine/Rendering/Texture.h"

namespace Engine {
namespace {

// Also the size of the direction tables below. The cap is passed once the radius exceeds 144
// pixels: 2 + 1.75 * 12 is 23, and anything above that rounds up to 24.
constexpr int MostCornerSteps = 24;

// The part is given in shares of the outer rectangle, so 0 to 1 spans all of it.
Rect Inside(const Rect& outer, const Rect& part) {
  return {outer.x + part.x * outer.width, outer.y + part.y * outer.height, part.width * outer.width,
          part.height * outer.height};
}

Vector2 PointIn(const Rect& rect, const Vector2& share) {
  return {rect.x + share.x * rect.width, rect.y + share.y * rect.height};
}

// Mixes along the bottom and the top edge first, then between the two; share (0, 0) is the bottom
// left.
Color Mix(const QuadColors& colors, const Vector2& share) {
  const Color bottom = Color::Lerp(colors.bottomLeft, colors.bottomRight, share.x);
  return Color::Lerp(bottom, Color::Lerp(colors.topLeft, colors.topRight, share.x), share.y);
}

Color32 Mix(Color32 a, Color32 b, float t) { return Color::Lerp(a, b, t).ToColor32(); }

// How many points a corner needs so that no edge leaves the curve by more than a
// tenth of a pixel.
int CornerStepsFor(float pixelRadius) {
  // A radius of 16 pixels gives 2 + 7 = 9 points. The 2 is also the least that CornerDirections
  // can take, since it divides by the count less one.
  const int steps = 2 + CeilToInt(1.75f * std::sqrt(std::max(pixelRadius, 0.0f)));
  return std::min(steps, MostCornerSteps);
}

// From the left to the top, both ends included.
std::span<const Vector2> CornerDirections(int steps) {
  // Built once, on first use, with one table for each count; those for 0 and 1 stay empty. The
  // static storage keeps the returned spans valid.
  static const auto tables = [] {
    std::array<std::vector<Vector2>, MostCornerSteps + 1> all;
    for (int count = 2; count <= MostCornerSteps; ++count)
      for (int i = 0; i < count; ++i) {
        // Three points lie at 180, 135 and 90 degrees.
        const float angle = Pi - float(i) / float(count - 1) * Pi / 2;
        all[size_t(count)].push_back({std::cos(angle), std::sin(angle)});
      }
    return all;
  }();
  return tables[size_t(steps)];
}

}  // namespace

float QuadView::PixelsPerUnit(const Vector3& point) const {
  if (orthographic) return pixelScale;
  // The distance is measured along the view direction, not straight to the point. The lower limit
  // keeps points beside or behind the viewer from dividing by zero or turning the size negative.
  return pixelScale / std::max(Vector3::Dot(point - position, forward), 0.01f);
}

// The look is kept, both here and in Reset, until SetLook changes it.
void QuadBatch::Begin(const QuadView& view) {
  _view = view;
  _vertices.clear();
  _indices.clear();
  _ranges.clear();
  // RangeFor must not look at the last range while there is none.
  _rangeEnded = true;
  Reset();
}

void QuadBatch::Reset() {
  _transform = Matrix4::Identity;
  _blend = BlendMode::Alpha;
  _alpha = 1;
  _planes.clear();
  _clips.clear();
}

void QuadBatch::SetTransform(const Matrix4& toWorld) { _transform = toWorld; }

float QuadBatch::PixelsPerUnit() const {
  // The longer of the two axes counts, so a stretched shape gets enough detail for its larger
  // side. With a perspective, the size at the transform's origin stands for the whole shape.
  const float scale = std::max(_transform.Column(0).XYZ().Length(), _transform.Column(1).XYZ().Length());
  return scale * _view.PixelsPerUnit(_transform.Column(3).XYZ());
}

// Turns the rectangle into four planes in world coordinates, which is why later transforms do not
// move it. A point is inside where its signed distance to each plane is zero or more.
void QuadBatch::PushClip(const Rect& rect) {
  const Vector3 right = _transform.MultiplyVector(Vector3::Right);
  const Vector3 up = _transform.MultiplyVector(Vector3::Up);
  const Vector3 low = _transform.MultiplyPoint(Vector3(rect.Min()));
  const Vector3 high = _transform.MultiplyPoint(Vector3(rect.Max()));
  // Each edge's inward direction lies in the plane and stands on the edge.
  const Vector3 inRight = right - up * (Vector3::Dot(right, up) / std::max(up.SquaredLength(), 1e-20f));
  // For a skewed transform with right (1, 0) and up (1, 1), inRight becomes (0.5, -0.5), square to
  // the slanted left edge, and inUp becomes (0, 1), square to the bottom.
  const Vector3 inUp = up - right * (Vector3::Dot(right, up) / std::max(right.SquaredLength(), 1e-20f));
  // Written as a negation so that a size that is not a number counts as empty too. A transform
  // that flattens the rectangle to a line leaves no inward direction and ends up here as well.
  const bool empty = !(rect.width > 0 && rect.height > 0) || inRight.Normalized() == Vector3::Zero ||
                     inUp.Normalized() == Vector3::Zero;
  // The number of planes is noted before any are added, so PopClip can cut back to it. Emptiness
  // passes on to clips within, so the adders need to ask only the last one.
  _clips.push_back({_planes.size(), empty || (!_clips.empty() && _clips.back().empty)});
  if (empty) return;
  for (const Plane& plane :
       {Plane(inRight, low), Plane(inUp, low), Plane(-inRight, high), Plane(-inUp, high)})
    _planes.push_back(plane);
}

void QuadBatch::PopClip() {
  if (_clips.empty()) throw ArgumentError("More clips were popped than pushed.");
  // Drops just the planes of this clip, which may be none if it was empty.
  _planes.resize(_clips.back().firstPlane);
  _clips.pop_back();
}

void QuadBatch::AddRect(const Rect& rect, const QuadColors& colors) {
  const GlyphPicture& white = FontAtlas::Get().White();
  // A texture area without size gives all corners the same point in the middle of the white
  // picture. IsPlain compares with exactly that point.
  AddImage(rect, white.texture, colors, {white.texCoords.Center(), Vector2::Zero});
}

void QuadBatch::AddImage(const Rect& rect, const std::shared_ptr<Texture>& texture, const QuadColors& colors,
                         const Rect& texCoords) {
  // Corners go clockwise from the bottom left, the order in which AddPolygon can cut them and make
  // a fan.
  const Vector2 low = rect.Min(), high = rect.Max(), uv = texCoords.Min(), uvEnd = texCoords.Max();
  AddPolygon(
      std::array<QuadVertex, 4>{{{Vector3(low), uv, colors.bottomLeft.ToColor32()},
                                 {{low.x, high.y, 0}, {uv.x, uvEnd.y}, colors.topLeft.ToColor32()},
                                 {Vector3(high), uvEnd, colors.topRight.ToColor32()},
                                 {{high.x, low.y, 0}, {uvEnd.x, uv.y}, colors.bottomRight.ToColor32()}}},
      texture);
}

void QuadBatch::AddSprite(const Rect& rect, const Sprite& sprite, const QuadColors& colors) {
  AddImage(rect, sprite.texture, colors, sprite.TexCoords());
}

void QuadBatch::AddSliced(const Rect& rect, const Sprite& sprite, const QuadColors& colors, float pixelSize) {
  const SpriteBorder& border = sprite.border;
  // An empty rectangle must not get further, as its size is a divisor below.
  if (border == SpriteBorder() || !(rect.width > 0 && rect.height > 0))
    return AddSprite(rect, sprite, colors);
  const Rect whole = sprite.TexCoords();
  // Borders shrink where there is no room for them.
  const float fitX = std::min(1.0f, rect.width / std::max((border.left + border.right) * pixelSize, 1e-6f));
  const float fitY = std::min(1.0f, rect.height / std::max((border.bottom + border.top) * pixelSize, 1e-6f));
  // One factor for both directions keeps the corners in proportion. Two borders of 20 pixels in a
  // width of 30 give 30 / 40 = 0.75, so each becomes 15 units wide.
  const float size = pixelSize * std::min(fitX, fitY);
  // Cuts as shares of the rectangle. In the example they are 0, 0.5, 0.5 and 1, so the middle
  // column vanishes and is skipped in the loop.
  const float x[] = {0, border.left * size / rect.width, 1 - border.right * size / rect.width, 1};
  const float y[] = {0, border.bottom * size / rect.height, 1 - border.top * size / rect.height, 1};
  // Cuts in the picture ignore the shrinking: a smaller border shows its whole picture, squeezed,
  // instead of losing a piece.
  const float u[] = {0, border.left / sprite.rect.width, 1 - border.right / sprite.rect.width, 1};
  const float v[] = {0, border.bottom / sprite.rect.height, 1 - border.top / sprite.rect.height, 1};
  for (int row = 0; row < 3; ++row)
    for (int column = 0; column < 3; ++column) {
      const Rect part(x[column], y[row], x[column + 1] - x[column], y[row + 1] - y[row]);
      if (part.width <= 0 || part.height <= 0) continue;
      const Rect picture(u[column], v[row], u[column + 1] - u[column], v[row + 1] - v[row]);
      // Each part takes its corner colours from the gradient of the whole rectangle, so no seams
      // show between parts.
      const QuadColors tint(Mix(colors, part.Min()), Mix(colors, {part.x, part.Max().y}),
                            Mix(colors, part.Max()), Mix(colors, {part.Max().x, part.y}));
      AddImage(Inside(rect, part), sprite.texture, tint, Inside(whole, picture));
    }
}

void QuadBatch::AddTiled(const Rect& rect, const Sprite& sprite, const QuadColors& colors, float pixelSize) {
  const Vector2 tile = sprite.rect.Size() * pixelSize;
  // Tiles too small to be seen would only cost time.
  constexpr float MaxTiles = 10000;
  // Also catches a tile without size, which would keep the loops below from ever advancing. Tiles
  // of 1 by 1 on 200 by 100 would be 20000, so the sprite is stretched once instead.
  if (!(tile.x > 0 && tile.y > 0) || rect.width / tile.x * (rect.height / tile.y) > MaxTiles)
    return AddSprite(rect, sprite, colors);
  const Rect whole = sprite.TexCoords();
  for (float y = 0; y < rect.height; y += tile.y)
    for (float x = 0; x < rect.width; x += tile.x) {
      // The last tile in a row or column is cut, not squeezed: a width of 25 with tiles of 10
      // gives 10, 10 and 5, and the last shows the left half of the picture.
      const Rect place(rect.x + x, rect.y + y, std::min(tile.x, rect.width - x),
                       std::min(tile.y, rect.height - y));
      AddImage(place, sprite.texture, colors,
               Inside(whole, {0, 0, place.width / tile.x, place.height / tile.y}));
    }
}

void QuadBatch::AddRounded(const Rect& rect, float radius, const QuadColors& colors,
                           const std::shared_ptr<Texture>& texture, const Rect& texCoords) {
  if (!(rect.width > 0 && rect.height > 0)) return;
  // No corner can be rounder than half the shorter side; a larger radius gives a shape with fully
  // round ends.
  const float most = std::min(rect.width, rect.height) / 2;
  // The outermost pixel fades out, which keeps the curve smooth.
  const float fade = std::min(1 / std::max(PixelsPerUnit(), 1e-6f), most);
  // The fade straddles the true edge. At 2 pixels per unit it is 0.5 wide: opaque up to 0.25
  // inside, gone at 0.25 outside.
  const Ring rings[] = {{fade / 2, 1}, {-fade / 2, 0}};
  AddRings(rect, Clamp(radius, 0, most), rings, true, colors, texture, texCoords);
}

void QuadBatch::AddSoftRounded(const Rect& rect, float radius, float softness, const Color& color) {
  if (!(rect.width > 0 && rect.height > 0)) return;
  const float most = std::min(rect.width, rect.height) / 2;
  // The limit keeps the innermost ring from passing the middle. A softness of 10 puts the rings 5,
  // 3 and 1 inside the edge and as far outside.
  const float half = std::min(softness / 2, most);
  // Steps of a curve without corners, from the inside outwards.
  const Ring rings[] = {
      {half, 1}, {half * 0.6f, 0.9f}, {half * 0.2f, 0.65f}, {-half * 0.2f, 0.35f}, {-half * 0.6f, 0.1f},
      {-half, 0}};
  AddRings(rect, Clamp(radius, 0, most), rings, true, color, nullptr, {});
}

void QuadBatch::AddRoundedFrame(const Rect& rect, float radius, float width, const Color& color) {
  if (!(rect.width > 0 && rect.height > 0 && width > 0)) return;
  const float most = std::min(rect.width, rect.height) / 2;
  width = std::min(width, most);
  // Half the width of a soft edge here, unlike in AddRounded. The limit by width keeps the two
  // middle rings in order: a width of 3 at one pixel per unit gives insets 3.5, 2.5, 0.5 and -0.5.
  const float fade = std::min(1 / std::max(PixelsPerUnit(), 1e-6f), width) / 2;
  const Ring rings[] = {{width + fade, 0}, {width - fade, 1}, {fade, 1}, {-fade, 0}};
  AddRings(rect, Clamp(radius, 0, most), rings, false, color, nullptr, {});
}

// Makes the same number of points for each ring, so that point i of one ring faces point i of the
// next and a strip can join them. Positions and alpha are final once in _rings, so the pieces must
// not go through AddPolygon, which would apply both again.
void QuadBatch::AddRings(const Rect& rect, float radius, std::span<const Ring> rings, bool isFilled,
                         const QuadColors& colors, const std::shared_ptr<Texture>& texture,
                         const Rect& texCoords) {
  if ((!_clips.empty() && _clips.back().empty) || _alpha <= 0 || (texture && texture->IsDestroyed())) return;
  const GlyphPicture& white = FontAtlas::Get().White();
  const auto& shown = texture ? texture : white.texture;
  const Vector2 whitePoint = white.texCoords.Center();
  // The moved axes are worked out once, which spares a matrix product for each point.
  const Vector3 origin = _transform.MultiplyPoint(Vector3::Zero);
  const Vector3 right = _transform.MultiplyVector(Vector3::Right),
                up = _transform.MultiplyVector(Vector3::Up);
  // With a single colour, the mixing for each point can be left out.
  const bool isPlain = colors.bottomLeft == colors.topLeft && colors.topLeft == colors.topRight &&
                       colors.topRight == colors.bottomRight;

  const auto corner = CornerDirections(CornerStepsFor(radius * PixelsPerUnit()));
  const uint32_t count = uint32_t(corner.size()) * 4;
  const Vector2 low = rect.Min(), high = rect.Max();
  _rings.clear();
  for (const Ring& ring : rings) {
    // The centre of a corner's curve lies `edge` in from both sides. With radius 4, a ring 0.5
    // outside has round 4.5 around the same centre; one 6 inside has round 0, a sharp corner 6 in.
    const float round = std::max(radius - ring.inset, 0.0f), edge = std::max(radius, ring.inset);
    const float alpha = ring.alpha * _alpha;
    const Color32 plain = colors.topLeft.WithAlpha(colors.topLeft.a * alpha).ToColor32();
    const auto add = [&](const Vector2& point) {
      QuadVertex vertex{origin + right * point.x + up * point.y, whitePoint, plain};
      // Measured against the rectangle and not the ring, so the picture and gradient run on
      // unbroken from ring to ring.
      const Vector2 share{(point.x - rect.x) / rect.width, (point.y - rect.y) / rect.height};
      if (texture) vertex.texCoord = PointIn(texCoords, share);
      if (!isPlain) {
        const Color mixed = Mix(colors, share);
        vertex.color = mixed.WithAlpha(mixed.a * alpha).ToColor32();
      }
      _rings.push_back(vertex);
    };
    // Clockwise from the left edge; each corner is the one before, turned.
    for (const Vector2& way : corner) add({low.x + edge + way.x * round, high.y - edge + way.y * round});
    // A quarter turn clockwise makes (x, y) into (y, -x): the start (-1, 0) becomes (0, 1), then
    // (1, 0), then (0, -1) in the lines below.
    for (const Vector2& way : corner) add({high.x - edge + way.y * round, high.y - edge - way.x * round});
    for (const Vector2& way : corner) add({high.x - edge - way.x * round, low.y + edge - way.y * round});
    for (const Vector2& way : corner) add({low.x + edge - way.y * round, low.y + edge + way.x * round});
  }

  // The outermost ring holds all others.
  const auto outermost = std::span(_rings).last(count);
  // The clipped area is convex, so if the outermost points are all within it, everything between
  // them is too.
  const bool isCut = std::any_of(_planes.begin(), _planes.end(), [&](const Plane& plane) {
    return std::any_of(outermost.begin(), outermost.end(),
                       [&](const QuadVertex& vertex) { return plane.SignedDistance(vertex.position) < 0; });
  });
  // Cutting changes the number of corners, so here each piece is cut and appended by itself,
  // without shared vertices.
  if (isCut) {
    const auto addShape = [&] {
      if (ClipShape()) Append(shown);
    };
    // The innermost ring comes first in _rings. ClipShape overwrites _shape, so it is filled anew
    // for each piece.
    _shape.assign(_rings.begin(), _rings.begin() + count);
    if (isFilled) addShape();
    for (uint32_t ring = 0; ring + 1 < rings.size(); ++ring)
      for (uint32_t i = 0; i < count; ++i) {
        const QuadVertex* inner = &_rings[ring * count];
        const QuadVertex* outer = inner + count;
        // The last point joins up with the first.
        const uint32_t next = (i + 1) % count;
        _shape = {inner[i], outer[i], outer[next], inner[next]};
        addShape();
      }
    return;
  }

  // Must come before the indices are added, since a new range notes their present number as its
  // start.
  Range& range = RangeFor(shown, _blend);
  const uint32_t first = uint32_t(_vertices.size());
  const size_t before = _indices.size();
  _vertices.insert(_vertices.end(), _rings.begin(), _rings.end());
  // Fan over the innermost ring, count - 2 triangles. Frames skip it and stay open in the middle.
  for (uint32_t i = 2; isFilled && i < count; ++i)
    _indices.insert(_indices.end(), {first, first + i - 1, first + i});
  // Two triangles for each pair of neighbouring points. A filled shape of two rings with 36 points
  // has 34 + 72 = 106 triangles.
  for (uint32_t ring = 0; ring + 1 < rings.size(); ++ring)
    for (uint32_t i = 0; i < count; ++i) {
      const uint32_t inner = first + ring * count, outer = inner + count, next = (i + 1) % count;
      _indices.insert(_indices.end(),
                      {inner + i, outer + i, outer + next, inner + i, outer + next, inner + next});
    }
  range.indexCount += uint32_t(_indices.size() - before);
}

// Draws each letter from the atlas in the size it has on the screen, then the strokes on top.
void QuadBatch::AddText(const TextLayout& text, const Vector2& topLeft, const Color& color,
                        int maxCharacters) {
  FontAtlas& atlas = FontAtlas::Get();
  const float scale = PixelsPerUnit();
  const int count = std::min<int>(maxCharacters, text.Glyphs().size());
  // Whole pixels keep letters sharp where the text stands upright on the screen.
  const bool snaps = _view.orthographic && _transform.At(1, 0) == 0 && _transform.At(0, 1) == 0;
  const Vector2 origin = _transform.Column(3).XYZ().XY();
  const auto snap = [&](float value, float start, float factor) {
    // Goes to screen pixels, rounds, and goes back. With one pixel per unit, start 10.25 and
    // factor 2, a value of 1 lies at 12.25; it becomes 0.875, which lies at 12. A factor of zero
    // could not be undone, so the value stays.
    const float pixels = (start + value * factor) * _view.pixelScale;
    return factor == 0 ? value : (std::round(pixels) / _view.pixelScale - start) / factor;
  };
  const auto add = [&](char32_t character, int run, const Vector2& position) {
    const TextLayout::Look& look = text.Looks()[run];
    const int pixels = FontAtlas::PixelSizeFor(look.size * scale);
    const GlyphPicture& picture = atlas.Picture(character, look.style, pixels);
    if (!picture.texture) return;
    // Units for each pixel of the picture: a look of size 16 with a picture made for 32 pixels
    // gives 0.5.
    const float unit = look.size / pixels;
    Vector2 pen = topLeft + position;
    if (snaps) pen = {snap(pen.x, origin.x, _transform.At(0, 0)), snap(pen.y, origin.y, _transform.At(1, 1))};
    const Color tint = color * look.color;
    // Pictures with colours of their own take only the alpha of the tint.
    AddImage({pen.x + picture.area.x * unit, pen.y + picture.area.y * unit, picture.area.width * unit,
              picture.area.height * unit},
             picture.texture, picture.isColored ? Color::White.WithAlpha(tint.a) : tint, picture.texCoords);
  };
  // Shapes, where there are any, replace the glyphs as what is drawn. Each names the glyph whose
  // run gives its look, and that glyph's index decides whether it falls within the count.
  if (text.Shapes().empty()) {
    for (const TextLayout::Glyph& glyph : std::span(text.Glyphs()).first(count))
      add(glyph.character, glyph.run, glyph.position);
  } else {
    for (const TextLayout::Shape& shape : text.Shapes())
      if (shape.glyph < count) add(shape.picture, text.Glyphs()[shape.glyph].run, shape.position);
  }
  AddTextLines(text, topLeft, color, count);
}

// Strokes below and through the text, one for each stretch of a run in a line.
void QuadBatch::AddTextLines(const TextLayout& text, const Vector2& topLeft, const Color& color, int count) {
  const auto& glyphs = text.Glyphs();
  for (const TextLayout::Line& line : text.Lines())
    for (int i = line.first; i < std::min(line.end, count);) {
      int end = i;
      float left = glyphs[i].position.x, right = left;
      // The glyph at i always matches itself, so end moves on by at least one and the outer loop
      // comes to an end. Taking the least and greatest positions works in whatever direction the
      // glyphs follow each other.
      for (; end < std::min(line.end, count) && glyphs[end].run == glyphs[i].run; ++end) {
        left = std::min(left, glyphs[end].position.x);
        right = std::max(right, glyphs[end].position.x + glyphs[end].advance);
      }
      const TextLayout::Look& look = text.Looks()[glyphs[i].run];
      // Thinner than a pixel, it could fall between two rows of them.
      const float width = std::max(look.size * 0.06f, 1 / std::max(PixelsPerUnit(), 1e-6f));
      const auto stroke = [&](float height) {
        AddRect({topLeft.x + left, topLeft.y + line.baseline + look.size * height, right - left, width},
                color * look.color);
      };
      // Heights are shares of the size, from the baseline: at size 20 this stroke starts 5 units
      // above it, and the underline 2.8 below.
      if (look.struckThrough) stroke(0.25f);
      if (look.underlined) stroke(-0.14f);
      i = end;
    }
}

void QuadBatch::AddPolygon(std::span<const QuadVertex> corners, const std::shared_ptr<Texture>& texture) {
  if (corners.size() < 3 || (!_clips.empty() && _clips.back().empty) || _alpha <= 0) return;
  const GlyphPicture* white = texture ? nullptr : &FontAtlas::Get().White();
  if (texture && texture->IsDestroyed()) return;
  // Works on a copy, so the caller's corners stay as they were.
  _shape.assign(corners.begin(), corners.end());
  for (QuadVertex& corner : _shape) {
    corner.position = _transform.MultiplyPoint(corner.position);
    // Adding a half rounds to the nearest: 255 at an alpha of 0.5 gives 128.
    if (_alpha < 1) corner.color.a = uint8_t(corner.color.a * _alpha + 0.5f);
    if (white) corner.texCoord = white->texCoords.Center();
  }
  if (ClipShape()) Append(white ? white->texture : texture);
}

// Cuts the shape along every clip plane; false if nothing is left.
bool QuadBatch::ClipShape() {
  for (const Plane& plane : _planes) {
    const auto distance = [&](const QuadVertex& v) { return plane.SignedDistance(v.position); };
    const auto outside = [&](const QuadVertex& v) { return distance(v) < 0; };
    // A plane that cuts nothing off costs no copying.
    if (std::none_of(_shape.begin(), _shape.end(), outside)) continue;
    _cut.clear();
    for (size_t i = 0; i < _shape.size(); ++i) {
      const QuadVertex &from = _shape[i], &to = _shape[(i + 1) % _shape.size()];
      const float a = distance(from), b = distance(to);
      // Keeps corners on the inner side, those right on the plane included; where an edge crosses
      // the plane, a new corner is added below.
      if (a >= 0) _cut.push_back(from);
      if ((a < 0) == (b < 0)) continue;
      // The signs differ, so the divisor cannot be zero. Distances 3 and -1 give 0.75, three
      // quarters of the way.
      const float t = a / (a - b);
      _cut.push_back({Vector3::Lerp(from.position, to.position, t),
                      Vector2::Lerp(from.texCoord, to.texCoord, t), Mix(from.color, to.color, t)});
    }
    // Swapping keeps the memory of both lists for the next cut.
    _shape.swap(_cut);
    if (_shape.size() < 3) return false;
  }
  return true;
}

QuadBatch::Range& QuadBatch::RangeFor(const std::shared_ptr<Texture>& texture, BlendMode blend) {
  // Only the last range can be extended. Going back to an earlier one with the same texture would
  // change what covers what.
  if (_rangeEnded || _ranges.back().texture != texture || _ranges.back().blend != blend ||
      !(_ranges.back().look == _look))
    _ranges.push_back({texture, blend, _look, uint32_t(_indices.size()), 0});
  _rangeEnded = false;
  return _ranges.back();
}

// One solid colour that fills much of the screen, or follows on what does. Drawn
// without a picture and a look at what lies behind, it takes a tenth of the time.
bool QuadBatch::IsPlain(const std::shared_ptr<Texture>& texture) const {
  // Reads _shape, which must have corners, so it is asked only after ClipShape has succeeded. The
  // size that counts is therefore what is left after cutting.
  const GlyphPicture& white = FontAtlas::Get().White();
  if (texture != white.texture || _blend != BlendMode::Alpha || !(_look == Look())) return false;
  const Vector2 whitePoint = white.texCoords.Center();
  Bounds bounds(_shape[0].position, Vector3::Zero);
  for (const QuadVertex& vertex : _shape) {
    // Full alpha is what lets Append switch to opaque blending without a visible change. The
    // colours themselves may differ between corners.
    if (vertex.color.a < 255 || vertex.texCoord != whitePoint) return false;
    bounds.Encapsulate(vertex.position);
  }
  constexpr float Large = 200;  // pixels, from corner to corner
  // A small plain shape joins an open plain range, as changing back would cost a draw call.
  // Otherwise the diagonal decides: 160 by 120 pixels is exactly 200 and not yet large.
  return (!_rangeEnded && !_ranges.back().texture) ||
         bounds.extents.Length() * 2 * _view.PixelsPerUnit(bounds.center) > Large;
}

void QuadBatch::Append(const std::shared_ptr<Texture>& texture) {
  const bool isPlain = IsPlain(texture);
  Range& range = isPlain ? RangeFor(nullptr, BlendMode::Opaque) : RangeFor(texture, _blend);
  const uint32_t first = uint32_t(_vertices.size());
  _vertices.insert(_vertices.end(), _shape.begin(), _shape.end());
  for (uint32_t i = 2; i < _shape.size(); ++i)
    for (uint32_t index : {first, first + i - 1, first + i}) _indices.push_back(index);
  // A shape with n corners makes n - 2 triangles, so a quad adds 6 indices.
  range.indexCount += uint32_t(_shape.size() - 2) * 3;
}

}  // namespace Engine
