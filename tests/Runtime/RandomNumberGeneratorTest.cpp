#include <gmock/gmock.h>

#include "Engine/Core/App.h"
#include "Runtime/RandomNumberGenerator.h"

namespace Kelbo {
namespace {

using testing::ElementsAre;

TEST(RandomNumberGenerator, GivesEveryDeviceTheSameNumbersForASeed) {
  const struct {
    int32_t seed;
    double first, second, hundredAndSecond;
  } cases[] = {
      {0, 0.7262432699679598, 0.8173253595909687, 0.6930450455718884},
      {1, 0.24866858415709278, 0.11074397718102856, 0.3708859446322946},
      {-42, 0.6681064659115423, 0.14090729837348093, 0.16236280610894915},
      {std::numeric_limits<int32_t>::min(), 0.7262432699679598, 0.8173253595909687, 0.6930450641983399},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.seed);
    SeededGenerator generator(c.seed);
    EXPECT_DOUBLE_EQ(generator.Next(), c.first);
    EXPECT_DOUBLE_EQ(generator.Next(), c.second);
    for (int i = 0; i < 99; ++i) generator.Next();
    EXPECT_DOUBLE_EQ(generator.Next(), c.hundredAndSecond);
  }
}

TEST(RandomNumberGenerator, DrawsFromTheSeedOfAText) {
  EXPECT_EQ(RandomNumberGenerator::GetIntSeed(""), -645128748);
  EXPECT_EQ(RandomNumberGenerator::GetIntSeed("ä"), 481761668);

  RandomNumberGenerator random;
  random.SetSeed("dungeon");
  for (float expected : {9.453143f, 4.470055f, 4.9675879f})
    EXPECT_FLOAT_EQ(random.GetRange(Number(10), Number(2.5f)).value, expected);
  std::vector<int> dice;
  for (int i = 0; i < 8; ++i) dice.push_back(random.GetRange(0, 6));
  EXPECT_THAT(dice, ElementsAre(3, 2, 5, 5, 2, 3, 5, 2));
  EXPECT_TRUE(Engine::Approximately(random.GetPointInsideUnitCircle(), {0.20324695f, 0.76677604f}));
  EXPECT_TRUE(
      Engine::Approximately(random.GetPointInsideUnitSphere(), {-0.7945988f, 0.01356213f, -0.46104538f}));

  random.SetSeed("dungeon");
  EXPECT_FLOAT_EQ(random.GetRange(Number(10), Number(2.5f)).value, 9.453143f);
}

TEST(RandomNumberGenerator, WithoutASeedUsesTheGlobalStream) {
  Engine::App app({.randomSeed = 5});
  RandomNumberGenerator random;
  random.SetSeed("dungeon");
  random.Reset();
  Engine::Random same = app.random;
  EXPECT_EQ(random.GetRange(Number(0), Number(1)).value, same.Range(0.0f, 1.0f));
  EXPECT_EQ(random.GetRange(3, 3), 3);
}

}  // namespace
}  // namespace Kelbo
