/*
 * Checks what the sound system renders and how many sounds it counts as playing, for clips,
 * one-shots, background music, volume groups and sounds placed in the world. Two clocks matter:
 * Run moves the frame clock, by which Position and PlayingCount go, while Hear renders samples,
 * and neither moves the other. A sound can thus be over by the frames and still be heard. Clips of
 * one constant level make the expected loudness a sum of level times volume. The last test plays
 * through a device instead, where rendering by hand is refused.
 */
#include <gtest/gtest.h>

#include <thread>

#include "Engine/Audio/AudioSource.h"
#include "Engine/Audio/SoundMaker.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Errors.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Scene/SceneManager.h"

namespace Engine {
namespace {

class AudioTest : public testing::Test {
 protected:
  // A steady level, so that what is heard can be read off any sample.
  static std::shared_ptr<AudioClip> Level(float level, float seconds) {
    // With 1000 samples a second, half a second is 500 samples, and at pitch 1 a position reads as
    // milliseconds.
    return std::make_shared<AudioClip>("level", std::vector<float>(size_t(seconds * 1000), level), 1000);
  }
  // Long frames are cut short by the clock.
  void Run(float seconds) { app.RunFrames(int(seconds * 8), 0.125f); }
  // Left and right at the end of the next moments, after all changes have settled.
  std::pair<float, float> Hear() {
    // The first stretch is thrown away because changes need a moment to settle. Samples are
    // interleaved, so the last two are left and right.
    audio.Render(0.01f);
    const auto samples = audio.Render(0.01f);
    return {samples[samples.size() - 2], samples.back()};
  }

  // Members are built in this order and those below use the ones above, so app has to stay first.
  App app;
  Audio& audio = app.AddSystem<Audio>(app);
  SceneObject& object = app.scenes.Active().Create("speaker");
  AudioSource& source = object.AddComponent<AudioSource>();
};

TEST_F(AudioTest, OneShotsAreMixedOverEachOtherAndTheClip) {
  source.clip = Level(0.125f, 10);
  source.volume = 0.5f;
  source.Play();
  source.PlayOneShot(Level(0.25f, 0.5f));
  source.PlayOneShot(Level(0.5f, 10), 0.5f);
  source.PlayOneShot(nullptr);
  // The source's volume of 0.5 applies to its one-shots too: 0.125 * 0.5, then 0.25 * 0.5, then
  // 0.5 * 0.5 * 0.5. The null clip adds no sound.
  EXPECT_FLOAT_EQ(Hear().first, 0.0625f + 0.125f + 0.125f);
  EXPECT_EQ(audio.PlayingCount(), 3);
  Run(0.5f);
  EXPECT_EQ(audio.PlayingCount(), 2);
  // The device lags behind, so the end of a sound is not cut off.
  EXPECT_FLOAT_EQ(Hear().first, 0.3125f);
  // Rendering the missing half second lets the short sound run out, which leaves 0.0625 + 0.125.
  audio.Render(0.5f);
  EXPECT_FLOAT_EQ(Hear().first, 0.1875f);
  object.SetActive(false);
  EXPECT_FLOAT_EQ(Hear().first, 0);
}

TEST_F(AudioTest, TimeGoesByTheFrameClockWithoutADevice) {
  // Sounds go on while game time stands still, so the positions below advance in spite of this.
  app.clock.timeScale = 0;
  source.clip = Level(0.5f, 1);
  source.pitch = 2;
  source.Play();
  EXPECT_TRUE(source.IsPlaying());
  Run(0.25f);
  // 0.25 seconds * 1000 samples * pitch 2. The second quarter, after the pause, reaches sample
  // 1000, where the source stops and goes back to 0.
  EXPECT_EQ(source.Position(), 500);
  source.Pause();
  Run(1);
  EXPECT_FALSE(source.IsPlaying());
  EXPECT_EQ(source.Position(), 500);
  EXPECT_FLOAT_EQ(Hear().first, 0);
  source.Unpause();
  EXPECT_FLOAT_EQ(Hear().first, 0.5f);
  Run(0.25f);
  EXPECT_FALSE(source.IsPlaying());
  EXPECT_EQ(source.Position(), 0);

  source.loop = true;
  source.Play();
  Run(0.625f);
  // 0.625 seconds at pitch 2 are 1250 samples, which wrap round the clip of 1000 to 250.
  EXPECT_EQ(source.Position(), 250);
  source.SetPosition(100);
  EXPECT_EQ(source.Position(), 100);
  source.clip = Level(0.25f, 1);
  // A new clip ends the playing of the old one at once for IsPlaying, but its sound may still be
  // heard for a while.
  EXPECT_FALSE(source.IsPlaying());
  EXPECT_GT(Hear().first, 0) << "a loop is not cut";
  Run(1);
  EXPECT_FLOAT_EQ(Hear().first, 0);
}

TEST_F(AudioTest, EqualSoundsWaitForEachOther) {
  const auto clip = Level(0.125f, 10);
  AudioSource& other = app.scenes.Active().Create("other").AddComponent<AudioSource>();
  source.PlayOneShot(clip, 0.5f);
  for (int i = 0; i < 20; ++i) other.PlayOneShot(clip, i == 10 ? 1 : 0.25f);
  // The 21 starts of one clip in the same moment share a single sound, which takes the highest
  // volume asked for, here 1.
  EXPECT_EQ(audio.PlayingCount(), 1);
  EXPECT_FLOAT_EQ(Hear().first, 0.125f) << "as loud as the loudest";
  // It sounds for all who started it.
  object.SetActive(false);
  EXPECT_EQ(audio.PlayingCount(), 1);
  for (int i = 0; i < 20; ++i) {
    Run(0.125f);
    other.PlayOneShot(clip);
  }
  // Starts 0.125 seconds apart do not merge, yet of one clip no more than three sound together,
  // although it lasts 10 seconds.
  EXPECT_EQ(audio.PlayingCount(), 3);
  other.Object().SetActive(false);
  EXPECT_EQ(audio.PlayingCount(), 0);
}

TEST_F(AudioTest, TheBackgroundFadesStepsBackAndGoesOnWhereItWas) {
  source.clip = Level(0.5f, 60);
  source.loop = source.isBackground = true;
  source.Play();
  EXPECT_LT(Hear().first, 0.1f);
  Run(1);
  EXPECT_FLOAT_EQ(Hear().first, 0.5f);
  audio.HushBackground(1);
  Run(0.5f);
  // Hushed background keeps 15 percent of its level: 0.5 * 0.15. It has come back by itself 2.5
  // seconds later.
  EXPECT_FLOAT_EQ(Hear().first, 0.075f);
  Run(2.5f);
  EXPECT_FLOAT_EQ(Hear().first, 0.5f);
  const int64_t left = source.Position();
  object.SetActive(false);
  EXPECT_GT(Hear().first, 0.4f);
  Run(10);
  EXPECT_FLOAT_EQ(Hear().first, 0);
  AudioSource& next = app.scenes.Active().Create("next").AddComponent<AudioSource>();
  next.clip = source.clip;
  next.loop = next.isBackground = true;
  next.Play();
  // The place is remembered for the clip and not for the source: another source goes on from it,
  // and the 10 seconds in between do not count.
  EXPECT_EQ(next.Position(), left);
  next.Stop();
  Run(400);
  next.Play();
  EXPECT_EQ(next.Position(), 0) << "after a long while it begins anew";
}

TEST_F(AudioTest, GroupsAreSetInDecibels) {
  AudioMixer mixer;
  source.group = mixer.Group("Volume_SFX");
  source.clip = Level(0.5f, 10);
  source.Play();
  mixer.SetVolume("Volume_SFX", -20);
  // -20 decibels are a factor of 10^(-20/20) = 0.1. By the same formula -80 would leave 0.00005,
  // but it counts as full silence, hence the exact comparison with 0 below.
  EXPECT_FLOAT_EQ(Hear().first, 0.05f);
  mixer.SetVolume("Volume_SFX", -80);
  EXPECT_EQ(Hear().first, 0);
  EXPECT_THROW(mixer.SetVolume("Volume_Other", 0), MissingKeyError);
  // Whoever names none has the common one.
  source.group = nullptr;
  audio.PlayAt(Level(0.5f, 10), {});
  EXPECT_GT(Hear().first, 0);
  audio.commonGroup = mixer.Group("Volume_SFX");
  EXPECT_EQ(Hear().first, 0);
}

TEST_F(AudioTest, SoundsInTheWorldHaveADistanceAndASide) {
  app.scenes.Active().Create("camera").AddComponent<Camera>();
  audio.PlayAt(Level(0.5f, 10), {0, 0, 20});
  EXPECT_FLOAT_EQ(Hear().first, 0.25f);
  audio.PlayAt(Level(0.5f, 10), {20, 0, 0});
  const auto [left, right] = Hear();
  // The sound ahead gives 0.25 to both ears. The one on the right adds 0.25 to the right and half
  // of that, 0.125, to the left.
  EXPECT_FLOAT_EQ(right, 0.5f);
  EXPECT_FLOAT_EQ(left, 0.375f);
  // They belong to nobody: a new scene does not cut them.
  object.Destroy();
  Run(1);
  EXPECT_EQ(audio.PlayingCount(), 2);
}

TEST_F(AudioTest, TooManySoundsTakeTheOldestShortOnesAway) {
  source.clip = Level(0.25f, 10);
  source.loop = true;
  source.Play();
  Run(0.5f);
  // Level makes a new clip on each call, so these are not starts of one shared clip. The loop is
  // older than all of them and must survive nonetheless.
  for (int i = 0; i < 200; ++i) source.PlayOneShot(Level(0.001f, 10));
  EXPECT_TRUE(source.IsPlaying());
  EXPECT_LE(audio.PlayingCount(), 64);
  EXPECT_GT(Hear().first, 0.25f) << "over the music, however softly";
}

TEST(AudioDeviceTest, PlaysWhileTheGameGoesOn) {
  // SDL reads the driver's name when it opens its audio, so this has to come before the system is
  // added.
  setenv("SDL_AUDIODRIVER", "dummy", 1);
  App app;
  Audio& audio = app.AddSystem<Audio>(app, Audio::Output::Device);
  EXPECT_THROW(audio.Render(0.1f), Error) << "there should be a device";
  AudioSource& source = app.scenes.Active().Create("speaker").AddComponent<AudioSource>();
  for (int i = 0; i < 30; ++i) {
    source.clip = SoundMaker().Add({.seconds = 0.1f}).Make("beep");
    source.Play();
    source.PlayOneShot(source.clip);
    app.RunFrame(0.05f);
    // Real time has to pass for the device to take samples while clips are being replaced.
    std::this_thread::sleep_for(std::chrono::milliseconds(2));
  }
  // The last beep lasts 0.1 seconds and has had one frame of 0.05. Three more frames take it past
  // its end.
  EXPECT_TRUE(source.IsPlaying());
  app.RunFrames(3, 0.05f);
  EXPECT_EQ(audio.PlayingCount(), 0);
}

}  // namespace
}  // namespace Engine
