/*
 * Measures the made sounds by their samples: peak, loudness and a rough pitch, which must stay
 * within ranges for effects, music and ambience. The last test mixes effects and music in an app
 * for ten seconds and measures peak and loudness of what is heard, since sounds that are well
 * alone can be too loud together.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <set>

#include "Content/ToySounds.h"
#include "Engine/Audio/Audio.h"
#include "Engine/Core/App.h"

namespace Kelbo {
namespace {

// How often it swings in a second, which is about how high it sounds.
float PitchOf(const Engine::AudioClip& clip) {
  // A wave changes sign twice in a cycle: a tone of 440 for 2 seconds gives about 1760 changes,
  // and 1760 / 2 / 2 is 440 again.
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
  // The names are gathered over the three calls below, so a piece of music may not be named like
  // an effect either.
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
  // Steps and buttons are soft, a victory is loudest.
  check(MakeToySounds(), -31.5f, -16.5f);
  // Counted here, before music and ambience add their names.
  EXPECT_GE(names.size(), 40u);
  const ToySounds music = MakeToyMusic(), ambience = MakeToyAmbience();
  check(music, -20.5f, -19.5f);
  check(ambience, -30.5f, -29.5f);
  for (const auto& piece : music) EXPECT_GE(piece->Seconds(), 59) << piece->name << " soon repeats itself";
  for (const auto& loops : {music, ambience})
    for (const auto& loop : loops)
      EXPECT_NEAR(loop->samples.front(), loop->samples.back(), 0.05f)
          << loop->name << " clicks where it starts again";
}

// Forty creatures and six hooks: in each frame nearly everything happens at once.
TEST(ToySounds, DoNotDrownEachOtherInTheBusiestScene) {
  Engine::App app;
  auto& audio = app.AddSystem<Engine::Audio>(app);
  const ToySounds sounds = MakeToySounds(), music = MakeToyMusic();
  const auto play = [&](std::string_view name) {
    // The name must be one of `sounds`: the result of the search is used as it is.
    const auto sound = std::ranges::find(sounds, name, [](const auto& each) { return each->name; });
    audio.Start({.clip = *sound});
  };
  audio.Start({.clip = music[1], .volume = 0.5f, .loop = true});
  Engine::AudioClip heard("left", {}, 48000);
  for (int frame = 0; frame < 600; ++frame) {
    for (const char* name : {"Shoot", "Swoosh", "Tick", "Hurt", "Pop"}) play(name);
    if (frame % 20 == 0) play("Coin"), play("Coin"), play("Gem");
    app.RunFrame(1 / 60.0f);
    const auto samples = audio.Render(1 / 60.0f);
    // The two channels take turns in the samples, so a step of 2 keeps the left one.
    for (size_t i = 0; i < samples.size(); i += 2) heard.samples.push_back(samples[i]);
  }
  RecordProperty("peak", std::to_string(PeakOf(heard)));
  RecordProperty("loudness", std::to_string(LoudnessOf(heard)));
  EXPECT_LT(PeakOf(heard), 0.95f);
  EXPECT_LT(LoudnessOf(heard), -10);
  EXPECT_GT(LoudnessOf(heard), -20);
}

}  // namespace
}  // namespace Kelbo
