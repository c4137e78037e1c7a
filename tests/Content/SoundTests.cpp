#include <gtest/gtest.h>

#include <set>

#include "Content/ToySounds.h"
#include "Engine/Audio/AudioClip.h"

namespace Kelbo {
namespace {

// How often it swings in a second, which is about how high it sounds.
float PitchOf(const Engine::AudioClip& clip) {
  int changes = 0;
  for (size_t i = 1; i < clip.samples.size(); ++i)
    changes += (clip.samples[i] < 0) != (clip.samples[i - 1] < 0);
  return float(changes) / 2 / clip.Seconds();
}

float PeakOf(const Engine::AudioClip& clip) {
  float peak = 0;
  for (float sample : clip.samples) peak = std::max(peak, std::abs(sample));
  return peak;
}

TEST(ToySounds, AreHeardWellAndHurtNobody) {
  std::set<std::string> names;
  const auto check = [&](const ToySounds& sounds, float quietest, float loudest) {
    for (const auto& sound : sounds) {
      SCOPED_TRACE(sound->name);
      EXPECT_TRUE(names.insert(sound->name).second);
      EXPECT_LE(PeakOf(*sound), 0.86f);
      EXPECT_GE(LoudnessOf(*sound), quietest);
      EXPECT_LE(LoudnessOf(*sound), loudest);
      EXPECT_LT(PitchOf(*sound), 2600) << "shrill";
    }
  };
  check(MakeToySounds(), 0.07f, 0.31f);
  EXPECT_GE(names.size(), 40u);
  const ToySounds music = MakeToyMusic(), ambience = MakeToyAmbience();
  check(music, 0.15f, 0.17f);
  check(ambience, 0.06f, 0.08f);
  for (const auto& loops : {music, ambience})
    for (const auto& loop : loops)
      EXPECT_NEAR(loop->samples.front(), loop->samples.back(), 0.05f)
          << loop->name << " clicks where it starts again";
}

}  // namespace
}  // namespace Kelbo
