/*
 * Computes the colour of a block's face at a point measured in cells. Each pattern mixes a few
 * fixed colours by weights from shared helpers: `Spots` for soft noise, `Stones` for patches with
 * borders, `Fringe` for what hangs down from the top. They keep no state, so equal points give
 * equal colours. Everything has to repeat after two cells, which is why noise wraps its grid and
 * waves fit a whole number of times.
 */
#include "Builders/Voxel/BlockPatterns.h"

#include <algorithm>
#include <cmath>

#include "Foundation/Squirrel3.h"

// The looks of the blocks that come with the app.
namespace Kelbo::VoxelLevelEditor::BlockPatterns {
namespace {

using Engine::Clamp01;

// Takes the components from the highest byte down: 0x8A5A3C gives 0x8A, 0x5A and 0x3C.
constexpr Color Rgb(uint32_t code) {
  return Engine::Color32{uint8_t(code >> 16), uint8_t(code >> 8), uint8_t(code)};
}
Color Mix(Color a, Color b, float t) { return Color::Lerp(a, b, t); }
float Fraction(float x) { return x - std::floor(x); }
// Rises from 0 to 1 and is level at both ends, so borders show no crease; a quarter of the way
// gives about 0.16. `from` and `to` must differ, as their difference divides.
float Smooth(float from, float to, float x) {
  const float t = Clamp01((x - from) / (to - from));
  return t * t * (3 - 2 * t);
}

// The same numbers give the same result, at least 0 and below 1. The 24 bits that the shift leaves
// of a 64-bit hash fit into a float exactly.
float Chance(int x, int y, int seed) {
  return float(Squirrel3::ComputeHash(x, y, seed) >> 40) / float(1 << 24);
}

// Soft spots, so many for each cell; repeats after two cells.
float Spots(Vector2 point, int perCell, int seed) {
  const int period = 2 * perCell;
  const Vector2 place = point * float(perCell);
  const int x = int(std::floor(place.x)), y = int(std::floor(place.y));
  const float u = Smooth(0, 1, place.x - float(x)), v = Smooth(0, 1, place.y - float(y));
  // Wraps the grid: with 3 spots per cell the period is 6, so right of column 5 comes column 0
  // again. Adding the period first keeps the remainder positive for points down to two cells below
  // zero.
  const auto at = [&](int i, int j) {
    return Chance((x + i + period) % period, (y + j + period) % period, seed);
  };
  return std::lerp(std::lerp(at(0, 0), at(1, 0), u), std::lerp(at(0, 1), at(1, 1), u), v);
}

// Stones that lie close together.
struct Stone {
  float border;  // how far away the next one is, 0 to about 1
  float kind;    // 0 to 1
};
Stone Stones(Vector2 point, int perCell, int seed) {
  const int period = 2 * perCell;
  const Vector2 place = point * float(perCell);
  const int x = int(std::floor(place.x)), y = int(std::floor(place.y));
  // 9 is farther than any middle in the nine squares can be, so the first one always replaces it.
  float nearest = 9, second = 9, kind = 0;
  for (int i = x - 1; i <= x + 1; ++i)
    for (int j = y - 1; j <= y + 1; ++j) {
      const int column = (i + period) % period, row = (j + period) % period;
      // The middle keeps 0.2 away from the sides of its square. Its chance comes from the wrapped
      // square but its place from the real one, so distances stay right across the seam.
      const Vector2 middle(float(i) + 0.2f + 0.6f * Chance(column, row, seed),
                           float(j) + 0.2f + 0.6f * Chance(column, row, seed + 1));
      const float distance = (middle - place).Length();
      // Has to run before `nearest` changes, since a new nearest stone makes the old one second.
      // With 0.5 and 0.8 so far, a distance of 0.3 leaves 0.3 and 0.5, a border of 0.2.
      second = std::min(second, std::max(distance, nearest));
      if (distance < nearest) {
        nearest = distance;
        kind = Chance(column, row, seed + 2);
      }
    }
  return {second - nearest, kind};
}

// What hangs over the upper edge of a side, 0 or 1 with a soft border.
float Fringe(BlockFace face, Vector2 point, float depth, int perCell) {
  if (face == BlockFace::Top) return 1;
  if (face != BlockFace::Rim) return 0;
  // `perCell` is a whole number, so the waves close at each cell. At a depth of 0.34 they hang
  // down between 0.19 and 0.34 of a cell, and the spots add up to 0.06. These are read at y = 0,
  // so the edge depends on x alone.
  const float wave = 0.5f + 0.5f * std::cos(point.x * 2 * 3.14159265f * float(perCell));
  const float end = 1 - depth * (0.55f + 0.45f * wave) - 0.06f * Spots({point.x, 0}, 3, 5);
  return Smooth(end - 0.02f, end + 0.02f, Fraction(point.y));
}

Color SoilColor(Vector2 p) {
  const Color ground = Mix(Rgb(0x8A5A3C), Rgb(0x9C6A48), Spots(p, 3, 11));
  const Stone pebble = Stones(p, 3, 21);
  // Only about one stone in five becomes a pebble, and only its inner part, so that pebbles do not
  // touch.
  return pebble.kind > 0.8f ? Mix(ground, Rgb(0xB98A66), Smooth(0.35f, 0.5f, pebble.border)) : ground;
}

}  // namespace

Color Grass(BlockFace face, Vector2 p) {
  const Color lawn = Mix(Rgb(0x63B547), Rgb(0x7CCB57), Spots(p, 2, 1) * 0.6f + Spots(p, 6, 2) * 0.4f);
  return Mix(SoilColor(p), lawn, Fringe(face, p, 0.34f, 3));
}
Color Soil(BlockFace, Vector2 p) { return SoilColor(p); }

Color Sand(BlockFace, Vector2 p) {
  // Two ripples for each cell, which the spots shift by up to one whole wave to make them wind.
  const float ripple = 0.5f + 0.5f * std::sin((p.y * 2 + Spots(p, 1, 3)) * 2 * 3.14159265f);
  return Mix(Rgb(0xE8C983), Rgb(0xF3DB9F), ripple * 0.5f + Spots(p, 5, 4) * 0.5f);
}

Color Snow(BlockFace face, Vector2 p) {
  const Color snow = Mix(Rgb(0xE9F1FA), Rgb(0xFAFDFF), Spots(p, 2, 6));
  return Mix(Mix(Rgb(0xB4CDE6), Rgb(0xC6DBEF), Spots(p, 3, 7)), snow, Fringe(face, p, 0.5f, 2));
}

Color Rock(BlockFace, Vector2 p) {
  const Stone stone = Stones(p, 2, 31);
  // The weights add up to 1: most of the shade belongs to the whole stone, the rest varies within
  // it.
  const Color surface = Mix(Rgb(0x8F96A3), Rgb(0xA9B0BC), stone.kind * 0.7f + Spots(p, 5, 8) * 0.3f);
  return Mix(Rgb(0x7C8391), surface, Smooth(0, 0.12f, stone.border));
}
Color DarkRock(BlockFace, Vector2 p) {
  const Stone stone = Stones(p, 2, 41);
  const Color surface = Mix(Rgb(0x4E4A63), Rgb(0x635E7C), stone.kind * 0.7f + Spots(p, 5, 9) * 0.3f);
  return Mix(Rgb(0x3C3850), surface, Smooth(0, 0.14f, stone.border));
}

Color Path(BlockFace face, Vector2 p) {
  const Stone stone = Stones(p, 3, 51);
  const Color gravel = Mix(Rgb(0xC9B79C), Rgb(0xE2D4BC), stone.kind);
  const Color way = Mix(Rgb(0xA8906F), gravel, Smooth(0.05f, 0.2f, stone.border));
  return Mix(SoilColor(p), way, Fringe(face, p, 0.22f, 2));
}

Color Brick(BlockFace, Vector2 p) {
  const float row = std::floor(p.y * 4);
  // Bricks are half a cell wide and a quarter high, and every other row is shifted by half a
  // brick. The point (0.3, 0.3) lies in row 1 with `along` at 1.1, just inside brick 1.
  const float along = p.x * 2 + (int(row) % 2 ? 0.5f : 0.0f);
  const float x = Fraction(along), y = Fraction(p.y * 4);
  const float inside = Smooth(0.02f, 0.1f, std::min(x, 1 - x)) * Smooth(0.06f, 0.2f, std::min(y, 1 - y));
  // Two cells hold 4 bricks in a row and 8 rows, so the remainders let the shades repeat there.
  const float kind = Chance(int(std::floor(along)) % 4, int(row) % 8, 61);
  return Mix(Rgb(0xE3BFA4), Mix(Rgb(0xC2553F), Rgb(0xD9714F), kind), inside);
}

Color Planks(BlockFace, Vector2 p) {
  const int row = int(std::floor(p.y * 3));
  const float y = Fraction(p.y * 3);
  // Each of the six boards in two cells has its own seed, so the grain breaks off from one board
  // to the next.
  const float grain = Spots({p.x, Fraction(p.y * 3) / 3 + float(row % 6) / 3}, 2, 71 + row % 6);
  const Color wood = Mix(Rgb(0xC68A4E), Rgb(0xDDA566), 0.5f * grain + 0.5f * Chance(row % 6, 0, 72));
  // Every board ends once in two cells.
  const float end = std::abs(Fraction(p.x / 2 + Chance(row % 6, 1, 73)) - 0.5f) * 2;
  // `end` is the distance in cells to the joint in the board. Either factor at zero shows the dark
  // gap, be it between boards or at their ends.
  return Mix(Rgb(0x94602F), wood, Smooth(0.03f, 0.12f, std::min(y, 1 - y)) * Smooth(0.01f, 0.04f, end));
}

Color Log(BlockFace face, Vector2 p) {
  if (face == BlockFace::Top || face == BlockFace::Bottom) {
    const Vector2 middle(Fraction(p.x) - 0.5f, Fraction(p.y) - 0.5f);
    const float ring = 0.5f + 0.5f * std::cos(middle.Length() * 42);
    // Bark starts 0.4 from the middle and is full at 0.46, so the corners of the square are all
    // bark.
    return Mix(Mix(Rgb(0xE3B97E), Rgb(0xCF9D60), ring), Rgb(0x7A5233), Smooth(0.4f, 0.46f, middle.Length()));
  }
  const float bark =
      Spots({p.x * 1, p.y}, 6, 81) * 0.4f + 0.6f * (0.5f + 0.5f * std::sin(p.x * 8 * 3.14159265f));
  return Mix(Rgb(0x72492C), Rgb(0x90623F), bark);
}

Color Leaves(BlockFace, Vector2 p) {
  const Stone leaf = Stones(p, 4, 91);
  return Mix(Rgb(0x3C9A4C), Mix(Rgb(0x52B35C), Rgb(0x86D672), leaf.kind), Smooth(0, 0.3f, leaf.border));
}

Color Tiles(BlockFace, Vector2 p) {
  const float x = Fraction(p.x), y = Fraction(p.y);
  // Neighbours differ in the parity of the sum, which is the same again after two cells.
  const bool isLight = (int(std::floor(p.x)) + int(std::floor(p.y))) % 2;
  const Color tile = isLight ? Rgb(0xF4EBDD) : Rgb(0x8CC9CF);
  return Mix(Rgb(0xC3C4BC), Mix(tile, Rgb(0xFFFFFF), 0.25f * Spots(p, 1, 95)),
             Smooth(0.01f, 0.05f, std::min({x, 1 - x, y, 1 - y})));
}

Color Candy(BlockFace face, Vector2 p) {
  const Color stripe =
      Mix(Rgb(0xFFF4F0), Rgb(0xF2849E), Smooth(-0.15f, 0.15f, std::sin((p.x + p.y) * 4 * 3.14159265f)));
  const Stone sprinkle = Stones(p, 4, 101);
  const Color kinds[] = {Rgb(0xFFE27A), Rgb(0x8FE0D0), Rgb(0xFFFFFF), Rgb(0xB79BF0)};
  // The kind is below 1, so the index is 3 at most. The fraction of seven times the kind picks
  // about half of the stones: 0.8 gives colour 3 and 0.6, which is enough to show a sprinkle.
  const Color icing = Mix(
      Rgb(0xF7A6C4), kinds[int(sprinkle.kind * 3.99f)],
      sprinkle.kind * 7 - std::floor(sprinkle.kind * 7) > 0.5f ? Smooth(0.45f, 0.6f, sprinkle.border) : 0);
  return Mix(stripe, icing, Fringe(face, p, 0.42f, 2));
}

Color Metal(BlockFace, Vector2 p) {
  const float x = Fraction(p.x), y = Fraction(p.y);
  const float edge = std::min({x, 1 - x, y, 1 - y});
  // Measuring from the nearer sides folds the four corners into one, so a single distance draws
  // four round spots, each 0.14 from both edges.
  const Vector2 corner(std::min(x, 1 - x) - 0.14f, std::min(y, 1 - y) - 0.14f);
  const Color plate = Mix(Rgb(0x94A7B8), Rgb(0xA9BBCA), Spots({p.x, p.y}, 1, 111));
  const Color framed = Mix(Rgb(0x71869A), plate, Smooth(0.01f, 0.05f, edge));
  return Mix(Rgb(0xD5E1EA), framed, Smooth(0.03f, 0.06f, corner.Length()));
}

Color Gold(BlockFace, Vector2 p) {
  const float x = Fraction(p.x), y = Fraction(p.y);
  const float edge = std::min({x, 1 - x, y, 1 - y});
  return Mix(Rgb(0xE0A02E), Mix(Rgb(0xF6C445), Rgb(0xFFDE78), Spots(p, 2, 121)), Smooth(0.08f, 0.14f, edge));
}

Color Cloud(BlockFace, Vector2 p) { return Mix(Rgb(0xEDF3FC), Rgb(0xFFFFFF), Spots(p, 2, 131)); }

Color Ice(BlockFace, Vector2 p) {
  const Stone shard = Stones(p, 1, 141);
  const Color ice = Mix(Rgb(0x9ADBF0), Rgb(0xBDEBF7), shard.kind * 0.6f + Spots(p, 4, 142) * 0.4f);
  return Mix(Rgb(0xE8FAFF), ice, Smooth(0.02f, 0.08f, shard.border));
}

Color Water(BlockFace, Vector2 p) {
  // Moving the point by up to 0.2 bends the straight borders of the stones. The shift itself
  // repeats after two cells, so the result does too.
  const Stone wave = Stones(p + Vector2(Spots(p, 2, 151), Spots(p, 2, 152)) * 0.2f, 2, 153);
  return Mix(Rgb(0x9BE3F5), Rgb(0x3FA9E0), Smooth(0, 0.16f, wave.border)).WithAlpha(0.78f);
}

Color Lava(BlockFace, Vector2 p) {
  const Stone crust = Stones(p + Vector2(Spots(p, 2, 161), Spots(p, 2, 162)) * 0.2f, 2, 163);
  const Color hot = Mix(Rgb(0xFFD84A), Rgb(0xFF8A2B), Smooth(0.05f, 0.25f, crust.border));
  // Starts where the first mix ends, so the colour runs through three stages from the border
  // inwards.
  return Mix(hot, Rgb(0xE2502A), Smooth(0.25f, 0.6f, crust.border));
}

}  // namespace Kelbo::VoxelLevelEditor::BlockPatterns
