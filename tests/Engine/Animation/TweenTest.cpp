#include <gmock/gmock.h>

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
  app.RunFrames(2, 0.25f);
  EXPECT_FLOAT_EQ(gauge.level, 7.5f);
  EXPECT_TRUE(tween.IsPlaying());
  app.RunFrames(4, 0.25f);
  EXPECT_FLOAT_EQ(gauge.level, 10);
  EXPECT_TRUE(tween.IsComplete());
  EXPECT_THAT(journal, ElementsAre("done"));
}

TEST_F(TweenTest, AKilledOneStopsWhereItIsAndACompletedOneJumps) {
  Tween killed = Fill(10, 1).SetEase(Ease::Linear).OnComplete(Note("killed"));
  app.RunFrame(0.5f);
  killed.Kill();
  killed.Complete();
  app.RunFrames(3, 0.5f);
  EXPECT_FLOAT_EQ(gauge.level, 5);
  EXPECT_FALSE(killed.IsComplete());

  Tween completed = Fill(20, 1).OnComplete(Note("completed"));
  completed.Complete();
  EXPECT_FLOAT_EQ(gauge.level, 20);
  completed.Complete();
  app.RunFrames(3, 0.5f);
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
  app.RunFrames(2, 0.5f);
  EXPECT_EQ(object.transform.LocalScale(), Vector3::One);
  EXPECT_FLOAT_EQ(gauge.level, 1);
  Tween::KillAll(object);
  EXPECT_FALSE(scaled.IsActive());
}

TEST_F(TweenTest, FromShowsTheGivenValueAtOnce) {
  gauge.level = 4;
  Fill(0, 1).SetEase(Ease::Linear).From();
  EXPECT_FLOAT_EQ(gauge.level, 0);
  app.RunFrame(0.5f);
  EXPECT_FLOAT_EQ(gauge.level, 2);
  app.RunFrame(0.5f);
  EXPECT_FLOAT_EQ(gauge.level, 4);
}

TEST_F(TweenTest, PingPongComesBack) {
  Fill(8, 1).SetEase(Ease::Linear).SetLoops(2, LoopMode::PingPong).OnComplete(Note("done"));
  app.RunFrames(5, 0.25f);
  EXPECT_FLOAT_EQ(gauge.level, 6);
  app.RunFrames(3, 0.25f);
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
  app.RunFrame(0.4f);
  EXPECT_TRUE(journal.empty());
  EXPECT_EQ(gauge.level, 0);
  app.RunFrame(0.6f);
  EXPECT_NEAR(gauge.level, 0.5f, 1e-5f);
  EXPECT_NEAR(object.transform.LocalScale().x, 3, 1e-5f);
  app.RunFrame(0.98f);
  EXPECT_THAT(std::exchange(journal, {}), ElementsAre("waited", "big", "full"));
  // Into the second loop, where the first value counts again.
  app.RunFrame(0.3f);
  EXPECT_THAT(std::exchange(journal, {}), ElementsAre("small"));
  EXPECT_EQ(gauge.level, 0);
  // One long frame leaves nothing out.
  app.RunFrame(10);
  EXPECT_THAT(journal, ElementsAre("waited", "big", "full", "small", "done"));
  EXPECT_EQ(gauge.level, 1);
  EXPECT_EQ(object.transform.LocalScale(), Vector3::One);
}

TEST_F(TweenTest, APausedSequenceGoesOnWhereItStood) {
  Sequence blink(object);
  blink.Append(Fill(1, 1).SetEase(Ease::Linear)).AppendInterval(1).Append(Fill(0, 1).SetEase(Ease::Linear));
  blink.SetLoops(-1).Pause();
  app.RunFrames(2, 0.5f);
  EXPECT_EQ(gauge.level, 0);
  blink.Play();
  app.RunFrame(0.25f);
  blink.Pause();
  app.RunFrame(0.5f);
  EXPECT_FLOAT_EQ(gauge.level, 0.25f);
  blink.Play();
  app.RunFrames(5, 0.5f);
  EXPECT_NEAR(gauge.level, 0.25f, 1e-5f);
  app.RunFrames(6, 0.5f);
  EXPECT_NEAR(gauge.level, 0.25f, 1e-5f);
  blink.Kill();
  EXPECT_FALSE(blink.IsPlaying());
}

}  // namespace
}  // namespace Engine
