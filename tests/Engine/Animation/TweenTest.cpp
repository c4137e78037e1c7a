#include <gmock/gmock.h>

#include <random>

#include "Engine/Animation/Tween.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/SceneManager.h"

namespace Engine {
namespace {

using testing::ElementsAre;

struct Gauge : Component {
  float level = 0;
};

class TweenTest : public testing::Test {
 protected:
  Tween Fill(float to, float seconds) { return Tween::Field(gauge, &Gauge::level, to, seconds); }
  // Long frames are cut short by the clock.
  void Run(float seconds) { app.RunFrames(int(seconds * 8), 0.125f); }
  std::function<void()> Note(const char* text) {
    return [this, text] { journal.push_back(text); };
  }

  App app;
  SceneObject& object = app.scenes.Active().Create("object");
  Gauge& gauge = object.AddComponent<Gauge>();
  std::vector<std::string> journal;
};

TEST_F(TweenTest, EasesStartAt0AndEndAt1) {
  for (int ease = 0; ease <= int(Ease::InOutBounce); ++ease) {
    EXPECT_NEAR(Evaluate(Ease(ease), 0), 0, 1e-3f) << ease;
    EXPECT_NEAR(Evaluate(Ease(ease), 1), 1, 1e-3f) << ease;
    // In-out ones meet in the middle, without a jump.
    if (ease > 0 && ease % 3 == 0) {
      EXPECT_NEAR(Evaluate(Ease(ease), 0.4999f), Evaluate(Ease(ease), 0.5001f), 0.01f) << ease;
    }
  }
  EXPECT_FLOAT_EQ(Evaluate(Ease::OutQuad, 0.5f), 0.75f);
  EXPECT_FLOAT_EQ(Evaluate(Ease::InOutCubic, 0.25f), 0.0625f);
  EXPECT_GT(Evaluate(Ease::OutBack, 0.6f), 1);
}

TEST_F(TweenTest, RunsToItsEndAndCallsBackOnce) {
  Tween tween = Fill(10, 1).OnComplete(Note("done"));
  Run(0.5f);
  EXPECT_FLOAT_EQ(gauge.level, 7.5f);
  EXPECT_TRUE(tween.IsPlaying());
  Run(1);
  EXPECT_FLOAT_EQ(gauge.level, 10);
  EXPECT_TRUE(tween.IsComplete());
  EXPECT_THAT(journal, ElementsAre("done"));
}

TEST_F(TweenTest, AKilledOneStopsWhereItIsAndACompletedOneJumps) {
  Tween killed = Fill(10, 1).SetEase(Ease::Linear).OnComplete(Note("killed"));
  Run(0.5f);
  killed.Kill();
  killed.Complete();
  Run(1.5f);
  EXPECT_FLOAT_EQ(gauge.level, 5);
  EXPECT_FALSE(killed.IsComplete());

  Tween completed = Fill(20, 1).OnComplete(Note("completed"));
  completed.Complete();
  EXPECT_FLOAT_EQ(gauge.level, 20);
  completed.Complete();
  Run(1.5f);
  EXPECT_THAT(journal, ElementsAre("completed"));
}

TEST_F(TweenTest, EndsSilentlyWithItsOwner) {
  float seen = 0;
  Tween::Number(object, 0, 1, 0.1f, [&](float value) { seen = value; }).OnComplete(Note("done"));
  app.RunFrame(0.05f);
  const float before = seen;
  // It is still there in this frame, but nothing happens to it any more.
  object.Destroy();
  app.RunFrames(3, 0.1f);
  EXPECT_EQ(seen, before);
  EXPECT_TRUE(journal.empty());
}

TEST_F(TweenTest, StandsStillWithTheGameUnlessUnscaled) {
  app.clock.timeScale = 0;
  Tween scaled = Tween::Scale(object, 2, 0.5f);
  Fill(1, 0.5f).SetUnscaled();
  Run(1);
  EXPECT_EQ(object.transform.LocalScale(), Vector3::One);
  EXPECT_FLOAT_EQ(gauge.level, 1);
  Tween::KillAll(object);
  EXPECT_FALSE(scaled.IsActive());
}

TEST_F(TweenTest, FromShowsTheGivenValueAtOnce) {
  gauge.level = 4;
  Fill(0, 1).SetEase(Ease::Linear).From();
  EXPECT_FLOAT_EQ(gauge.level, 0);
  Run(0.5f);
  EXPECT_FLOAT_EQ(gauge.level, 2);
  Run(0.5f);
  EXPECT_FLOAT_EQ(gauge.level, 4);
}

TEST_F(TweenTest, PingPongComesBack) {
  Fill(8, 1).SetEase(Ease::Linear).SetLoops(2, LoopMode::PingPong).OnComplete(Note("done"));
  Run(1.25f);
  EXPECT_FLOAT_EQ(gauge.level, 6);
  Run(0.75f);
  EXPECT_FLOAT_EQ(gauge.level, 0);
  EXPECT_EQ(journal.size(), 1u);
}

TEST_F(TweenTest, PunchesEndAtRest) {
  object.transform.SetLocalEuler({0, 30, 0});
  Tween::PunchScale(object, {0.3f, 0.3f, 0}, 0.3f);
  Tween::PunchRotation(object, {0, 0, 20}, 0.3f, 2);
  app.RunFrame(0.02f);
  EXPECT_GT(object.transform.LocalScale().x, 1.05f);
  EXPECT_GT(object.transform.LocalEuler().z, 1);
  app.RunFrames(20, 0.02f);
  EXPECT_TRUE(Approximately(object.transform.LocalScale(), Vector3::One));
  EXPECT_TRUE(Approximately(object.transform.LocalRotation(), Quaternion::Euler(0, 30, 0)));
}

TEST_F(TweenTest, ASequenceRunsItsPartsInOrder) {
  Sequence sequence(object);
  sequence.AppendInterval(0.5f)
      .AppendCallback(Note("waited"))
      .Append(Fill(1, 1).SetEase(Ease::Linear).OnComplete(Note("full")))
      .Join(Tween::Scale(object, 3, 0.5f).OnComplete(Note("big")))
      .Append(Tween::Scale(object, 1, 0.5f))
      .AppendCallback(Note("small"));
  sequence.SetLoops(2).OnComplete(Note("done"));
  Run(0.375f);
  EXPECT_TRUE(journal.empty());
  EXPECT_EQ(gauge.level, 0);
  Run(0.625f);
  EXPECT_FLOAT_EQ(gauge.level, 0.5f);
  EXPECT_FLOAT_EQ(object.transform.LocalScale().x, 3);
  Run(0.875f);
  EXPECT_THAT(std::exchange(journal, {}), ElementsAre("waited", "big", "full"));
  // Into the second loop, where the first value counts again.
  Run(0.25f);
  EXPECT_THAT(std::exchange(journal, {}), ElementsAre("small"));
  EXPECT_EQ(gauge.level, 0);
  Run(5);
  EXPECT_THAT(journal, ElementsAre("waited", "big", "full", "small", "done"));
  EXPECT_EQ(gauge.level, 1);
  EXPECT_EQ(object.transform.LocalScale(), Vector3::One);
}

TEST_F(TweenTest, ALongFrameLeavesNothingOut) {
  Sequence sequence(object);
  sequence.Append(Fill(1, 0.05f))
      .AppendCallback(Note("one"))
      .Append(Fill(0, 0.05f))
      .AppendCallback(Note("two"));
  sequence.SetLoops(2).OnComplete(Note("done"));
  app.RunFrame(0.3f);
  EXPECT_THAT(journal, ElementsAre("one", "two", "one", "two", "done"));
  EXPECT_EQ(gauge.level, 0);
}

TEST_F(TweenTest, APausedSequenceGoesOnWhereItStood) {
  Sequence blink(object);
  blink.Append(Fill(1, 1).SetEase(Ease::Linear)).AppendInterval(1).Append(Fill(0, 1).SetEase(Ease::Linear));
  blink.SetLoops(-1).Pause();
  Run(1);
  EXPECT_EQ(gauge.level, 0);
  blink.Play();
  Run(0.25f);
  blink.Pause();
  Run(0.5f);
  EXPECT_FLOAT_EQ(gauge.level, 0.25f);
  blink.Play();
  Run(2.5f);
  EXPECT_NEAR(gauge.level, 0.25f, 1e-5f);
  Run(3);
  EXPECT_NEAR(gauge.level, 0.25f, 1e-5f);
  blink.Kill();
  EXPECT_FALSE(blink.IsPlaying());
}

// Whatever the frame rate, and also if it is told to finish.
TEST_F(TweenTest, RandomSequencesEndWhereTheyMust) {
  std::mt19937 random(1);
  auto pick = [&](int count) { return int(random() % unsigned(count)); };
  for (int round = 0; round < 200; ++round) {
    const int loops = 1 + pick(3);
    const LoopMode mode = pick(2) ? LoopMode::PingPong : LoopMode::Restart;
    const bool runsBack = mode == LoopMode::PingPong && loops % 2 == 0;
    struct Part {
      float from, to, seconds, delay;
      bool isJoined;
    };
    std::vector<Part> parts;
    for (int i = 1 + pick(4); i > 0; --i)
      parts.push_back(
          {float(pick(9)), float(pick(9)), 0.25f * float(1 + pick(4)), 0.25f * float(pick(3)), pick(3) == 0});
    for (float frame : {0.02f, 0.1f, 0.0f}) {
      std::vector<float> values(parts.size());
      Sequence sequence(gauge);
      for (size_t i = 0; i < parts.size(); ++i) {
        const Part& part = parts[i];
        Tween tween = Tween::Number(gauge, part.from, part.to, part.seconds,
                                    [&values, i](float value) { values[i] = value; });
        tween.SetDelay(part.delay);
        part.isJoined ? sequence.Join(tween) : sequence.Append(tween);
      }
      sequence.SetLoops(loops, mode);
      if (frame == 0) sequence.Complete();
      for (int i = 0; i < 2000 && sequence.IsActive(); ++i) app.RunFrame(frame);
      ASSERT_TRUE(sequence.IsComplete());
      for (size_t i = 0; i < parts.size(); ++i)
        ASSERT_NEAR(values[i], runsBack ? parts[i].from : parts[i].to, 1e-3f)
            << "round " << round << ", part " << i << ", frames of " << frame;
    }
  }
}

}  // namespace
}  // namespace Engine
