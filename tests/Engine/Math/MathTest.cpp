/*
 * Pins down the numeric conventions of the engine's math types at their edges: which ends of a
 * range belong to it, where ties go when rounding, and what comes of input out of range. Many
 * expected values can be worked out by hand, while noise and the random streams are judged by
 * sampling. Each random test seeds its own streams with fixed numbers, so its draws repeat from
 * run to run and its statistical limits do not fail by chance now and then.
 */
#include <gmock/gmock.h>

#include <limits>
#include <numeric>
#include <set>

#include "Engine/Math/Bounds.h"
#include "Engine/Math/Curve.h"
#include "Engine/Math/Gradient.h"
#include "Engine/Math/Plane.h"
#include "Engine/Math/Random.h"
#include "Engine/Math/Rect.h"
#include "Engine/Math/Vector3Int.h"

namespace Engine {
namespace {

// Serves as an input that no int can hold and, in a curve's key, as the tangent that holds a value
// until the next key.
constexpr float Infinity = std::numeric_limits<float>::infinity();

// Ties go to the even neighbour: 0.5 gives 0, but 1.5 gives 2. NaN becomes 0 and values beyond int
// stop at its limits, where a plain cast would be undefined behaviour.
TEST(Functions, IntegersRoundToEvenAndClamp) {
  EXPECT_EQ(RoundToInt(0.5), 0);
  EXPECT_EQ(RoundToInt(1.5), 2);
  EXPECT_EQ(RoundToInt(-2.5), -2);
  EXPECT_EQ(FloorToInt(-0.1), -1);
  EXPECT_EQ(CeilToInt(0.1), 1);
  EXPECT_EQ(TruncateToInt(-1.9), -1);
  EXPECT_EQ(RoundToInt(NAN), 0);
  EXPECT_EQ(RoundToInt(1e20), std::numeric_limits<int>::max());
  EXPECT_EQ(FloorToInt(-Infinity), std::numeric_limits<int>::min());
}

TEST(Functions, AnglesAndRepetition) {
  EXPECT_FLOAT_EQ(DeltaAngle(350, 10), 20);
  // The way from 10 to -730 is -740; two whole turns taken off leave -20.
  EXPECT_FLOAT_EQ(DeltaAngle(10, -730), -20);
  EXPECT_FLOAT_EQ(Repeat(-1, 5), 4);
  EXPECT_FLOAT_EQ(PingPong(7, 5), 3);
  // The wave repeats after 10, so -1 is the same as 9, which is on the way back: 10 - 9 = 1.
  EXPECT_FLOAT_EQ(PingPong(-1, 5), 1);
  EXPECT_EQ(MoveTowards(3, -10, 2), 1);
  EXPECT_EQ(MoveTowards(3, 4, 2), 4);
}

TEST(Functions, Approximately) {
  // Slack grows with the numbers: half a unit passes at a million, 0.00001 fails at 1, and next to
  // 0 not even 1e-30 passes.
  EXPECT_TRUE(Approximately(1000000, 1000000.5f));
  EXPECT_FALSE(Approximately(1, 1.00001f));
  EXPECT_FALSE(Approximately(0, 1e-30f));
  EXPECT_TRUE(Approximately(Vector3::One, Vector3(1.000009f, 1, 1)));
  EXPECT_FALSE(Approximately(Vector3::One, Vector3(1.00001f, 1, 1)));
}

TEST(Functions, SmoothDampArrivesWithoutOvershoot) {
  float value = 0, velocity = 0;
  for (int i = 0; i < 200; ++i) {
    const float last = value;
    // The velocity is carried from call to call by reference; 200 calls of 0.02 make 4 seconds,
    // over 13 times the smoothing time.
    value = SmoothDamp(value, 10, velocity, 0.3f, 0.02f);
    ASSERT_GE(value, last);
    ASSERT_LE(value, 10);
  }
  EXPECT_NEAR(value, 10, 1e-3f);
}

TEST(Functions, NoiseIsSmoothAndFillsItsRange) {
  // Start at the wrong ends of the range, so that the first sample replaces both.
  float low = 1, high = 0;
  for (float x = -20; x < 20; x += 0.13f) {
    for (float y = -20; y < 20; y += 0.13f) {
      const float value = Noise(x, y);
      ASSERT_TRUE(value >= 0 && value <= 1);
      ASSERT_NEAR(value, Noise(x + 0.001f, y), 0.005f);
      low = std::fmin(low, value);
      high = std::fmax(high, value);
    }
  }
  EXPECT_LT(low, 0.15f);
  EXPECT_GT(high, 0.85f);
}

TEST(Shapes, EdgesOfRectangles) {
  // Spans x from 1 to 4 and y from 2 to 6. The left and lower edges belong to it, the right one
  // does not, so rectangles side by side share no point and do not overlap.
  const Rect rect(1, 2, 3, 4);
  EXPECT_TRUE(rect.Contains({1, 2}));
  EXPECT_FALSE(rect.Contains({4, 3}));
  EXPECT_TRUE(rect.Overlaps({3, 5, 9, 9}));
  EXPECT_FALSE(rect.Overlaps({4, 2, 1, 1}));
}

TEST(Shapes, Bounds) {
  // The second argument is the whole size, so the box reaches from -1 to 1 and a ray from z = -5
  // meets it after 4.
  Bounds box({0, 0, 0}, {2, 2, 2});
  EXPECT_EQ(box.Intersect({{0, 0, -5}, Vector3::Forward}), 4);
  EXPECT_EQ(box.Intersect({{0, 0, 0}, Vector3::Forward}), 0);
  EXPECT_EQ(box.Intersect({{0, 0, 5}, Vector3::Forward}), std::nullopt);
  EXPECT_EQ(box.Intersect({{1.5f, 0, -5}, Vector3::Forward}), std::nullopt);
  // This one begins at x = 1, exactly where the box ends: unlike rectangles, boxes that touch do
  // intersect.
  EXPECT_TRUE(box.Intersects({{2, 0, 0}, {2, 2, 2}}));
  EXPECT_FALSE(box.Intersects({{2.1f, 0, 0}, {2, 2, 2}}));
  EXPECT_EQ(box.ClosestPoint({5, 0.5f, -3}), Vector3(1, 0.5f, -1));
  // Changes the box, so it has to come after the checks that count on its first size.
  box.Encapsulate({5, 0, 0});
  EXPECT_EQ(box, Bounds::FromMinMax({-1, -1, -1}, {5, 1, 1}));
}

TEST(Shapes, Plane) {
  // The normal is the cross product of the edges to the second and third point, (0, 0, 1) and (1,
  // 0, 0); swapping those points would turn it down.
  const Plane ground({0, 1, 0}, {0, 1, 1}, {1, 1, 0});
  EXPECT_EQ(ground.normal, Vector3::Up);
  EXPECT_FLOAT_EQ(ground.SignedDistance({9, 3, 9}), 2);
  EXPECT_EQ(ground.Intersect({{0, 3, 0}, Vector3::Down}), 2);
  EXPECT_EQ(ground.Intersect({{0, 3, 0}, Vector3::Up}), std::nullopt);
  EXPECT_EQ(ground.Intersect({{0, 3, 0}, Vector3::Right}), std::nullopt);
}

TEST(Colors, HsvRoundTrip) {
  EXPECT_TRUE(Approximately(Color::FromHsv({1 / 3.0f, 1, 1}), Color::Green));
  EXPECT_FLOAT_EQ(Color::Magenta.ToHsv().h, 5 / 6.0f);
  for (int r = 0; r <= 255; r += 15)
    for (int g = 0; g <= 255; g += 15)
      for (int b = 0; b <= 255; b += 15) {
        const Color color(r / 255.0f, g / 255.0f, b / 255.0f);
        // Compared as bytes, since the way through hue and back may cost the last bits of a float.
        ASSERT_EQ(Color::FromHsv(color.ToHsv()).ToColor32(), color.ToColor32()) << r << " " << g << " " << b;
      }
}

TEST(Colors, HtmlRoundTrip) {
  for (int byte = 0; byte < 256; ++byte) {
    const auto value = static_cast<std::uint8_t>(byte);
    const Color color = Color32{value, 1, 254, static_cast<std::uint8_t>(255 - byte)};
    ASSERT_EQ(Color::FromHtml(color.ToHtmlWithAlpha()), color);
  }
  EXPECT_EQ(Color(1, 0.5f, 0, 0.2f).ToHtml(), "#FF8000");
  EXPECT_EQ(Color::FromHtml("#ff8000"), Color::FromHtml("#FF8000FF"));
  // "#-10000" has the right length, but a sign that a lenient number parser would take.
  for (const char* text : {"", "#", "red", "FF8000", "#FFF", "#GG0000", "#-10000", "#FF80000", "#FF8000 "})
    EXPECT_EQ(Color::FromHtml(text), std::nullopt) << text;
}

TEST(Curves, PassThroughKeysAndKeepTheirEnds) {
  const Curve line = Curve::Linear(1, 10, 3, 20);
  EXPECT_FLOAT_EQ(line.Evaluate(1.5f), 12.5f);
  EXPECT_EQ(line.Evaluate(-5), 10);
  EXPECT_EQ(line.Evaluate(99), 20);
  EXPECT_EQ(line.LastTime(), 3);
  const Curve ease = Curve::EaseInOut(0, 0, 1, 1);
  EXPECT_FLOAT_EQ(ease.Evaluate(0.5f), 0.5f);
  // With flat ends the curve is 3t² - 2t³; at 0.25 that is 0.1875 - 0.03125.
  EXPECT_FLOAT_EQ(ease.Evaluate(0.25f), 0.15625f);
  // The keys are given out of order on purpose, and the infinite tangent keeps the value at 1
  // right up to the key at 1.
  const Curve steps({{2, 7}, {0, 1, 0, Infinity}, {1, 5, 0, 0}});
  EXPECT_EQ(steps.Evaluate(0.99f), 1);
  EXPECT_EQ(steps.Evaluate(1), 5);
  EXPECT_EQ(Curve().Evaluate(1), 0);
}

TEST(Curves, GradientKeysAlphaByItself) {
  // Colours run from red at 0 to blue at 1, while alpha has its own times: 0 at 0.5 and 1 at 1,
  // hence 0.5 at 0.75.
  const Gradient gradient({{Color::Blue, 1}, {Color::Red, 0}}, {{0, 0.5f}, {1, 1}});
  EXPECT_EQ(gradient.Evaluate(0.5f), Color(0.5f, 0, 0.5f, 0));
  EXPECT_EQ(gradient.Evaluate(0.75f).a, 0.5f);
  EXPECT_EQ(gradient.Evaluate(2), Color::Blue);
  EXPECT_EQ(Gradient().Evaluate(0.5f), Color::White);
}

TEST(RandomStream, IsFixedByItsSeed) {
  Random a(7), b(7), other(8);
  std::vector<std::uint32_t> first, second, third;
  for (int i = 0; i < 8; ++i) {
    first.push_back(a.Next());
    second.push_back(b.Next());
    third.push_back(other.Next());
  }
  EXPECT_EQ(first, second);
  EXPECT_NE(first, third);
}

TEST(RandomStream, RangesKeepTheirEnds) {
  Random random(1);
  std::map<int, int> counts;
  for (int i = 0; i < 60000; ++i) ++counts[random.Range(-2, 4)];
  EXPECT_EQ(counts.size(), 6u);
  for (auto [value, count] : counts) {
    EXPECT_TRUE(value >= -2 && value < 4);
    // Chance alone strays by about 91 here, so 500 leaves ample room.
    EXPECT_NEAR(count, 10000, 500);
  }
  EXPECT_EQ(random.Range(5, 5), 5);
  std::set<int> reversed;
  // Also when reversed, the first argument can be drawn and the second cannot.
  for (int i = 0; i < 100; ++i) reversed.insert(random.Range(2, 0));
  EXPECT_EQ(reversed, (std::set<int>{1, 2}));
  // The distance between these two does not fit in an int, so a range computed in int would
  // overflow.
  constexpr int low = std::numeric_limits<int>::min(), high = std::numeric_limits<int>::max();
  bool below = false, above = false;
  for (int i = 0; i < 100; ++i) (random.Range(low, high) < 0 ? below : above) = true;
  EXPECT_TRUE(below && above);
  for (int i = 0; i < 10000; ++i) {
    const float value = random.Range(0.1f, 0.3f);
    ASSERT_TRUE(value >= 0.1f && value <= 0.3f);
  }
}

// Even directions cancel out, so the mean of 20000 vectors must be close to zero; a bias to one
// side would add up instead.
TEST(RandomStream, DirectionsAndRotationsAreEven) {
  Random random(3);
  Vector3 sum, turned;
  for (int i = 0; i < 20000; ++i) {
    ASSERT_NEAR(random.OnUnitCircle().Length(), 1, 1e-5f);
    const Vector3 inside = random.InsideUnitSphere();
    ASSERT_LE(inside.Length(), 1.00001f);
    sum += inside;
    turned += random.Rotation() * Vector3(1, 1, 1).Normalized();
  }
  EXPECT_LT(sum.Length() / 20000, 0.02f);
  EXPECT_LT(turned.Length() / 20000, 0.03f);
}

// Three items have 6 orders, each due about 1000 times in 6000 shuffles; a lopsided shuffle shows
// as counts that drift apart.
TEST(RandomStream, ShuffleReachesEveryOrder) {
  Random random(4);
  std::map<std::vector<int>, int> orders;
  for (int i = 0; i < 6000; ++i) {
    std::vector<int> items = {1, 2, 3};
    random.Shuffle(items);
    ++orders[items];
  }
  EXPECT_EQ(orders.size(), 6u);
  for (const auto& [order, count] : orders) EXPECT_NEAR(count, 1000, 150);
}

TEST(Vectors, CellsOfNegativePlaces) {
  // Rounds down and not towards zero, or the cells on both sides of 0 would become one.
  EXPECT_EQ(Vector3Int::Floor({-0.5f, 1.5f, 2}), Vector3Int(-1, 1, 2));
  EXPECT_EQ(Vector3(1e-6f, 0, 0).Normalized(), Vector3::Zero);
  EXPECT_EQ(Vector3::MoveTowards({}, {0, 0, 5}, 2), Vector3(0, 0, 2));
}

}  // namespace
}  // namespace Engine
