/*
 * Holds a built-in set of drawings as short texts and draws them with strokes, discs and polygons.
 * Show looks a name up and keeps a view of its text; Draw hands that text to a short-lived Pen.
 * ReadShapes splits the text into letters and numbers, and Pen turns each shape into calls on the
 * batch, from the field's y down to the batch's y up. ReadIcon gives the same shapes to callers
 * that draw in another way.
 */
#include "Engine/Interface/Icon.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cmath>

#include "Engine/Core/Errors.h"
#include "Engine/Interface/IconPicture.h"
#include "Engine/Rendering/QuadBatch.h"

namespace Engine {
namespace {

// Drawings on a field of 24 x 24, y down:
//   L x y x y …     a line through points          F x y x y …  a filled, convex shape
//   O x y radius    a circle                       D x y radius  a disc
//   R x y w h r     a frame with round corners
//   A x y r from to an arc; degrees, clockwise from the right
struct Drawing {
  // Views of string literals, which live as long as the program, so an Icon may keep one without a
  // copy.
  std::string_view name, shapes;
};
// In arrow the first L is the shaft from (4, 12) to (20, 12), and the second joins three points to
// a head with its tip at the shaft's end. Names have to be unique, as Find takes the first match.
constexpr Drawing Drawings[] = {
    {"arrow", "L 4 12 20 12 L 13.5 5.5 20 12 13.5 18.5"},
    {"back", "L 15 5 8 12 15 19"},
    {"basket", "L 3 9.5 21 9.5 19 19.5 5 19.5 3 9.5 L 8 9.5 11 4 L 16 9.5 13 4"},
    {"bell", "A 12 11 6 180 360 L 6 11 6 15 4 18 20 18 18 15 18 11 L 11 21 13 21"},
    {"block", "L 12 3 20 7.5 20 16.5 12 21 4 16.5 4 7.5 12 3 L 4 7.5 12 12 20 7.5 L 12 12 12 21"},
    {"bolt", "L 13 3 5.5 13.5 11 13.5 10 21 18.5 10 12.5 10 13 3"},
    {"bookmark", "L 6 4 18 4 18 20.5 12 16 6 20.5 6 4"},
    {"branch", "O 6 5.5 2.2 O 6 18.5 2.2 O 18 8 2.2 L 6 8 6 16 L 6 13.5 14 13 18 10.5"},
    {"camera", "R 3 7 18 13 3 O 12 13.5 3.5 L 9 4.5 15 4.5"},
    {"check", "L 5 12.5 10 17.5 19 7"},
    {"clock", "O 12 12 9 L 12 7 12 12 15.5 14"},
    {"close", "L 6 6 18 18 L 18 6 6 18"},
    {"cloud", "A 7.5 14.5 4 90 250 A 12 10.5 5 200 340 A 17 14.5 4 -70 90 L 7.5 18.5 17 18.5"},
    {"coin", "O 12 12 9 F 12 7 16.5 12 12 17 7.5 12"},
    {"comment", "R 3 4 18 13 4 L 8 17 8 21 12 17"},
    {"controller", "R 2.5 7 19 11 5.5 L 8 10 8 15 L 5.5 12.5 10.5 12.5 D 15.5 14 1.3 D 18 11 1.3"},
    {"copy", "R 8 8 12 12 3 L 4.5 15 4 15 4 4 15 4 15 4.5"},
    {"crown", "L 4 18.5 3 8 8 12 12 5 16 12 21 8 20 18.5 4 18.5"},
    {"dice", "R 4 4 16 16 4 D 8.5 8.5 1.5 D 15.5 8.5 1.5 D 12 12 1.5 D 8.5 15.5 1.5 D 15.5 15.5 1.5"},
    {"down", "L 5 9 12 16 19 9"},
    {"download", "L 12 4 12 15 L 7 10.5 12 15 17 10.5 L 4 20 20 20"},
    {"drag", "D 9 6 1.6 D 15 6 1.6 D 9 12 1.6 D 15 12 1.6 D 9 18 1.6 D 15 18 1.6"},
    {"edit", "L 4 20 5 15 16 4 20 8 9 19 4 20 L 13 7 17 11"},
    {"eraser", "L 8 20 3 15 14 4 20 10 10 20 20 20 L 8 10 14 16"},
    {"eye", "L 2.5 12 6 7.5 12 5.5 18 7.5 21.5 12 18 16.5 12 18.5 6 16.5 2.5 12 O 12 12 3"},
    {"fill", "L 11 3 19 11 11 19 3 11 11 3 L 3.5 11 18.5 11 D 20.5 18 1.8"},
    {"filter", "L 4 5 20 5 14 12.5 14 19 10 17 10 12.5 4 5"},
    {"flag", "L 5 21 5 4 L 5 4 19 4 15 9 19 14 5 14"},
    {"flip", "L 3 12 21 12 F 7 9.3 17 9.3 17 3.3 L 7 14.7 17 20.7 17 14.7 7 14.7"},
    {"folder", "L 3.5 19 3.5 5 9.5 5 11.5 7.5 20.5 7.5 20.5 19 3.5 19"},
    {"forward", "L 9 5 16 12 9 19"},
    {"gift", "R 4 11 16 10 2 R 3 7 18 4 1.5 L 12 7 12 21 L 12 7 8 3 L 12 7 16 3"},
    {"grid", "R 4 4 7 7 2 R 13 4 7 7 2 R 4 13 7 7 2 R 13 13 7 7 2"},
    {"heart", "L 12 20 4.5 12.5 A 8 8.5 4.6 130 330 A 16 8.5 4.6 210 410 L 19.5 12.5 12 20"},
    {"hidden", "L 2.5 12 6 7.5 12 5.5 18 7.5 21.5 12 18 16.5 12 18.5 6 16.5 2.5 12 L 4.5 20 19.5 4"},
    {"home", "L 3 11 12 4 21 11 L 5.5 10 5.5 20 18.5 20 18.5 10 L 12 20 12 15"},
    {"image", "R 3 4 18 16 3 D 8.5 9 1.7 L 4 17 9.5 12.5 13 16 16 13.5 20 17"},
    {"info", "O 12 12 9 L 12 11 12 16.5 D 12 7.6 1.3"},
    {"key", "O 7.5 16.5 4 L 10.5 13.5 20 4 L 16 8 19 11"},
    {"layers", "L 12 3.5 21 8.5 12 13.5 3 8.5 12 3.5 L 3 12.5 12 17.5 21 12.5 L 3 16.5 12 21.5 21 16.5"},
    {"leave", "L 10 4 4.5 4 4.5 20 10 20 L 9 12 20 12 L 15.5 7.5 20 12 15.5 16.5"},
    {"link", "R 2.5 8.5 11 7 3.5 R 10.5 8.5 11 7 3.5"},
    {"list", "L 9 6 20 6 L 9 12 20 12 L 9 18 20 18 D 4.7 6 1.3 D 4.7 12 1.3 D 4.7 18 1.3"},
    {"lock", "R 5 11 14 10 2.5 A 12 8 4 180 360 L 8 8 8 11 L 16 8 16 11"},
    {"magic",
     "L 4 20 14 10 L 17.5 3.5 17.5 8.5 L 15 6 20 6 L 19.5 13 19.5 16 L 18 14.5 21 14.5 L 9 3.5 9 6.5 L 7.5 5 "
     "10.5 5"},
    {"map", "L 3 6 9 4 15 6 21 4 21 18 15 20 9 18 3 20 3 6 L 9 4 9 18 L 15 6 15 20"},
    {"menu", "L 4 6 20 6 L 4 12 20 12 L 4 18 20 18"},
    {"minus", "L 5 12 19 12"},
    {"mirror", "L 12 3 12 21 F 9.3 7 9.3 17 3.3 17 L 14.7 7 20.7 17 14.7 17 14.7 7"},
    {"more", "D 5 12 1.8 D 12 12 1.8 D 19 12 1.8"},
    {"move",
     "L 12 3 12 21 L 3 12 21 12 L 9.5 5.5 12 3 14.5 5.5 L 9.5 18.5 12 21 14.5 18.5 L 5.5 9.5 3 12 5.5 14.5 L "
     "18.5 9.5 21 12 18.5 14.5"},
    {"music", "L 9 17.5 9 5 19 3 19 15.5 O 6.5 17.5 2.5 O 16.5 15.5 2.5"},
    {"mute", "L 4 9.5 7.5 9.5 12 5.5 12 18.5 7.5 14.5 4 14.5 4 9.5 L 16 9.5 21 14.5 L 21 9.5 16 14.5"},
    {"number", "L 9.5 4 7.5 20 L 16.5 4 14.5 20 L 4.5 9 20 9 L 4 15 19.5 15"},
    {"paint", "O 12 12 9 D 8 9 1.4 D 13 7.5 1.4 D 16.7 11 1.4 D 8.5 14.5 1.4"},
    {"pause", "L 8 5 8 19 L 16 5 16 19"},
    {"people", "O 9 8 3.5 A 9 19.5 6.5 180 360 A 16 8 3.5 -70 70 A 16.5 19.5 5.5 -70 0"},
    {"picker", "L 4 20 5 16 13 8 16 11 8 19 4 20 L 11 5.5 18.5 13 L 14.8 9.2 19 5"},
    {"pin", "A 12 10 6.5 150 390 L 6.4 13.2 12 21 17.6 13.2 O 12 10 2"},
    {"play", "F 8 5 19 12 8 19 L 8 5 19 12 8 19 8 5"},
    {"plus", "L 12 5 12 19 L 5 12 19 12"},
    {"question", "O 12 12 9 A 12 9.5 2.6 180 400 L 14 11.2 12 12.8 12 13.6 D 12 16.8 1.2"},
    {"redo", "L 15 4 20 9 15 14 L 20 9 10 9 A 10 14.5 5.5 90 270 L 10 20 14 20"},
    {"refresh", "A 12 12 8 -30 270 L 12 1 15.5 4 12 7"},
    {"repeat", "L 4 11 4 7.5 19 7.5 L 16 4.5 19 7.5 16 10.5 L 20 13 20 16.5 5 16.5 L 8 13.5 5 16.5 8 19.5"},
    {"resize", "L 14 4 20 4 20 10 L 20 4 13.5 10.5 L 10 20 4 20 4 14 L 4 20 10.5 13.5"},
    {"robot", "R 4 8 16 12 3 D 9 13.5 1.5 D 15 13.5 1.5 L 12 8 12 4 D 12 3.5 1.4"},
    {"rotate", "A 12 12 8 -60 210 L 1.8 12.5 5 8 9.2 10.8"},
    {"search", "O 10.5 10.5 6.5 L 15.5 15.5 20.5 20.5"},
    {"send", "L 21 3.5 14 20.5 10.5 13.5 3.5 10 21 3.5 L 10.5 13.5 21 3.5"},
    {"settings",
     "O 12 12 3 O 12 12 6.6 L 12 5 12 2.5 L 12 19 12 21.5 L 5 12 2.5 12 L 19 12 21.5 12 L 7 7 5.3 5.3 L 17 "
     "17 18.7 18.7 L 7 17 5.3 18.7 L 17 7 18.7 5.3"},
    {"share", "O 6 12 2.5 O 17.5 5.5 2.5 O 17.5 18.5 2.5 L 8.3 10.8 15.2 6.8 L 8.3 13.2 15.2 17.2"},
    {"sound", "L 4 9.5 7.5 9.5 12 5.5 12 18.5 7.5 14.5 4 14.5 4 9.5 A 12 12 4 -45 45 A 12 12 8 -45 45"},
    {"star", "L 12 3.2 14.7 8.9 20.9 9.7 16.4 14 17.5 20.2 12 17.2 6.5 20.2 7.6 14 3.1 9.7 9.3 8.9 12 3.2"},
    {"stop", "R 6 6 12 12 2"},
    {"tag", "L 4 4 12 4 20.5 12.5 12.5 20.5 4 12 4 4 D 8.3 8.3 1.5"},
    {"target", "O 12 12 9 O 12 12 4.8 D 12 12 1.4"},
    {"text", "L 5 7 5 5 19 5 19 7 L 12 5 12 19 L 9 19 15 19"},
    {"trash",
     "L 4 6.5 20 6.5 L 9 6.5 9 3.5 15 3.5 15 6.5 L 6 6.5 7 20.5 17 20.5 18 6.5 L 10 11 10 16.5 L 14 11 14 "
     "16.5"},
    {"trophy",
     "L 7 4 17 4 17 9 A 12 9 5 0 180 L 7 9 7 4 A 7 7 3 90 270 A 17 7 3 -90 90 L 12 14 12 19 L 8 20 16 20"},
    {"undo", "L 9 4 4 9 9 14 L 4 9 14 9 A 14 14.5 5.5 -90 90 L 14 20 10 20"},
    {"unlock", "R 5 11 14 10 2.5 A 12 7 4 180 340 L 8 7 8 11"},
    {"up", "L 5 15 12 8 19 15"},
    {"upload", "L 12 15 12 4 L 7 8.5 12 4 17 8.5 L 4 20 20 20"},
    {"user", "O 12 8 4 A 12 20.5 8 180 360"},
    {"video", "R 2.5 6 13 12 3 L 15.5 11 21.5 7.5 21.5 16.5 15.5 13"},
    {"warning", "L 12 4 21.5 20 2.5 20 12 4 L 12 10 12 14.5 D 12 17.2 1.2"},
    {"world", "O 12 12 9 L 3 12 21 12 L 12 3 8.5 7.5 8.5 16.5 12 21 L 12 3 15.5 7.5 15.5 16.5 12 21"},
};
// In units of the field, so the stroke grows with the icon: a twelfth of its size.
constexpr float Stroke = 2;

const Drawing& Find(std::string_view name) {
  const auto found = std::find_if(std::begin(Drawings), std::end(Drawings),
                                  [&](const Drawing& drawing) { return drawing.name == name; });
  if (found == std::end(Drawings)) throw MissingKeyError("There is no icon \"" + std::string(name) + "\".");
  return *found;
}

// Calls read once for each letter, with the numbers up to the next letter: "O 12 12 9 L 12 7 12 12
// 15.5 14" gives O with 3 numbers and then L with 6. The span points into a buffer that the next
// shape overwrites, so read must not keep it.
void ReadShapes(std::string_view shapes, const ReadIconShape& read) {
  std::vector<float> numbers;
  size_t at = 0;
  while (at < shapes.size()) {
    const char kind = shapes[at++];
    numbers.clear();
    while (at < shapes.size() && !std::isalpha(static_cast<unsigned char>(shapes[at]))) {
      if (shapes[at] == ' ') {
        ++at;
        continue;
      }
      float number = 0;
      // Reads numbers such as -30 or 13.5, whatever the locale. The texts may hold nothing but
      // letters, numbers and spaces, since from_chars has to move on for the loop to end.
      const auto end = std::from_chars(shapes.data() + at, shapes.data() + shapes.size(), number);
      at = size_t(end.ptr - shapes.data());
      numbers.push_back(number);
    }
    read(kind, numbers);
  }
}

// Lays the field as a centred square into the rectangle. Line changes the batch's transform for
// each stroke and puts it back, because the other shapes count on finding the base transform.
class Pen {
 public:
  Pen(QuadBatch& batch, const Rect& rect, float size, const QuadColors& colors)
      : _batch(batch), _base(batch.GetTransform()), _colors(colors), _scale(size / 24) {
    // The field's upper left corner. With a size of 48 around (100, 50) the scale is 2 and the
    // origin (76, 74), so At(12, 12) gives (76 + 24, 74 - 24), the middle again.
    _origin = {rect.Center().x - size / 2, rect.Center().y + size / 2};
  }
  ~Pen() { _batch.SetTransform(_base); }

  void Draw(std::string_view shapes) {
    ReadShapes(shapes, [this](char kind, std::span<const float> numbers) { DrawShape(kind, numbers); });
  }

 private:
  Vector2 At(float x, float y) const { return {_origin.x + x * _scale, _origin.y - y * _scale}; }

  void DrawShape(char kind, std::span<const float> n) {
    // Moves on by one point, so that neighbouring lines share one: three points give two lines.
    if (kind == 'L')
      for (size_t i = 0; i + 3 < n.size(); i += 2) Line(At(n[i], n[i + 1]), At(n[i + 2], n[i + 3]));
    // A circle is a frame whose corner radius is half its side.
    if (kind == 'O') Frame(n[0] - n[2], n[1] - n[2], n[2] * 2, n[2] * 2, n[2]);
    if (kind == 'R') Frame(n[0], n[1], n[2], n[3], n[4]);
    if (kind == 'A') Arc(n[0], n[1], n[2], n[3], n[4]);
    if (kind == 'D') {
      float radius = n[2] * _scale;
      Vector2 center = At(n[0], n[1]);
      _batch.AddRounded({center.x - radius, center.y - radius, radius * 2, radius * 2}, radius, _colors);
    }
    if (kind == 'F') {
      // Polygons and frames take a single colour, so of a gradient they show the upper left one.
      std::vector<QuadVertex> corners;
      for (size_t i = 0; i + 1 < n.size(); i += 2)
        corners.push_back({Vector3(At(n[i], n[i + 1])), {}, _colors.topLeft.ToColor32()});
      _batch.AddPolygon(corners);
    }
  }

  // A stroke is a rounded bar around the origin, turned and then moved into place. It is longer
  // than the way by one stroke width, so the round ends have their middles on the points and
  // joined lines meet without a notch: from 4 to 20 at scale 1 the bar is 18 long and 2 high.
  // Equal points give a dot.
  void Line(const Vector2& from, const Vector2& to) {
    Vector2 way = to - from;
    float width = Stroke * _scale, length = way.Length() + width;
    float angle = std::atan2(way.y, way.x) * DegreesPerRadian;
    _batch.SetTransform(
        _base * Matrix4::TRS(Vector3((from + to) / 2), Quaternion::Euler({0, 0, angle}), Vector3::One));
    _batch.AddRounded({-length / 2, -width / 2, length, width}, width / 2, _colors);
    _batch.SetTransform(_base);
  }

  // The stroke's middle lies on the shape's edge.
  void Frame(float x, float y, float width, float height, float radius) {
    // "R 6 6 12 12 2" gets an outer square from 5 to 19 with radius 3; its stroke covers 5 to 7,
    // with the edge at 6 in the middle. The lower left corner has the larger y on the field.
    float half = Stroke / 2;
    Vector2 low = At(x - half, y + height + half);
    _batch.AddRoundedFrame({low, Vector2(width + Stroke, height + Stroke) * _scale}, (radius + half) * _scale,
                           Stroke * _scale, _colors.topLeft);
  }

  void Arc(float x, float y, float radius, float from, float to) {
    // One line for about 18 degrees, at least two: 180 to 360 gives 10 lines, -30 to 270 gives 16
    // of 18.75 degrees each. Angles may start below 0 or pass 360, so that an arc can run across
    // the right-hand side.
    int steps = std::max(int((to - from) / 18), 2);
    auto point = [&](int i) {
      float angle = (from + (to - from) * float(i) / float(steps)) * RadiansPerDegree;
      // The field's y points down, so a growing angle turns clockwise and 270 is the top.
      return At(x + radius * std::cos(angle), y + radius * std::sin(angle));
    };
    for (int i = 0; i < steps; ++i) Line(point(i), point(i + 1));
  }

  QuadBatch& _batch;
  Matrix4 _base;
  QuadColors _colors;
  float _scale;
  Vector2 _origin;
};

}  // namespace

// A new letter has to be added to Pen::DrawShape and to what reads the shapes through here;
// DrawShape passes over a letter that it does not know.
void ReadIcon(std::string_view name, const ReadIconShape& read) { ReadShapes(Find(name).shapes, read); }

void Icon::Show(std::string_view name) {
  // Find throws before anything is changed, so a wrong name leaves the former icon in place.
  _drawing = Find(name).shapes;
  _name = name;
}

std::vector<std::string> Icon::Names() {
  std::vector<std::string> names;
  for (const Drawing& drawing : Drawings) names.emplace_back(drawing.name);
  return names;
}

// Both axes ask for the same. Minimum and preferred size become equal, so that a layout does not
// squeeze the icon: a size of 22 after an earlier wish of 30 makes both 30.
void Icon::AddWish(int, LayoutWish& wish) { wish.min = wish.preferred = std::max(wish.preferred, size); }

void Icon::Draw(QuadBatch& batch, const Rect& rect, const QuadColors& colors) {
  // Shrinks to fit but does not grow: at a size of 22, a rectangle of 16 x 40 gives 16 and one of
  // 100 x 100 gives 22. Before the first Show the drawing is empty and nothing appears.
  Pen(batch, rect, std::min({size, rect.width, rect.height}), colors).Draw(_drawing);
}

}  // namespace Engine
