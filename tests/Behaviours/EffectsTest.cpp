/*
 * Checks how EffectsPool hands out copies of an effect, takes them back after their lifetime and
 * reuses them, and how instances start effects and sounds. The fixture's template counts each copy
 * it builds, which tells a new copy from a reused one. Time moves in steps of 0.2 against a
 * lifetime of 0.5, so an effect survives two steps and ends in the third.
 */
#include "Engine/Audio/AudioSource.h"
#include "Engine/Scene/Template.h"
#include "Runtime/EffectsPool.h"
#include "Tables/AudioLibrary.h"
#include "Tables/EffectsLibrary.h"
#include "tests/Behaviours/BodiesGame.h"

namespace Kelbo {
namespace {

using Engine::SceneObject;

class EffectsTest : public BodiesGame {
 protected:
  EffectsTest() {
    puff.guid = "puff";
    puff.lifetime = 0.5f;
    puff.effectTemplate = std::make_shared<Engine::Template>("Puff", [this](SceneObject&) { ++copies; });
    pool.maxPoolSize = 2;
  }
  EffectAsset puff;
  int copies = 0;
  // Initialised before the constructor body runs, which is why the body can already set the pool's
  // size.
  EffectsPool& pool = *app.assets.Get<EffectsPoolReference>()->Reference();
};

TEST_F(EffectsTest, CopiesComeBackAndAreUsedAgain) {
  SceneObject& first = pool.Get(puff);
  EffectReference(first).SetSize(3);
  EffectReference(first).SetRotation({0, 90, 0});
  first.transform.SetPosition({1, 2, 3});
  pool.Get(puff);
  // Held by Ref because this copy gets destroyed: the Ref then tests false, where a plain
  // reference would dangle.
  const Engine::Ref<SceneObject> third = &pool.Get(puff);
  app.RunFrames(2, 0.2f);
  EXPECT_TRUE(first.IsActive());
  app.RunFrame(0.2f);
  EXPECT_FALSE(first.IsActive());
  EXPECT_FALSE(third) << "only two idle copies are kept";

  EXPECT_EQ(copies, 3);
  pool.Get(puff);
  pool.Get(puff);
  // Both requests were served by the two idle copies, so nothing was built.
  EXPECT_EQ(copies, 3);
  EXPECT_TRUE(first.IsActive());
  // The size and rotation set during the first use must not show in the next one.
  EXPECT_EQ(first.transform.LocalScale(), Engine::Vector3::One);
  EXPECT_EQ(first.transform.Euler().y, 0);

  // Those that are out stay out.
  pool.Get(puff);
  pool.Clear();
  app.RunFrame(0.2f);
  EXPECT_TRUE(first.IsActive());
  app.RunFrames(2, 0.2f);
  EXPECT_FALSE(first.IsActive());
}

TEST_F(EffectsTest, TooManyEffectsReplaceTheOldest) {
  const Engine::Ref<SceneObject> first = &pool.Get(puff);
  // Far more requests than copies: once the limit is reached, a running copy is taken over instead
  // of a new one being built.
  for (int i = 0; i < 2000; ++i) pool.Get(puff);
  EXPECT_LE(copies, 500);
  EXPECT_TRUE(first->IsActive());
}

TEST_F(EffectsTest, WhileTimeStandsStillEffectsStay) {
  SceneObject& copy = pool.Get(puff);
  app.clock.timeScale = 0;
  // Ten steps of 0.2 would be four lifetimes, but scaled by 0 none of it counts.
  app.RunFrames(10, 0.2f);
  EXPECT_TRUE(copy.IsActive());
}

TEST_F(EffectsTest, InstancesShowEffectsAndMakeSounds) {
  const auto sounds = app.assets.Get<AudioLibrary>();
  sounds->tables = {{AudioLibrary::AssetType::Sound,
                     {std::make_shared<Engine::AudioClip>("Ding", std::vector<float>(44100))}}};
  coin->AddProperty(app.assets.Get<PropertyEffects>());
  coin->AddProperty(app.assets.Get<PropertyAudio>());
  Start();
  const Instance& instance = Find("coin 2");
  instance.GetProperty<InstancePropertyEffects>()->PlayEffect(nullptr);
  EXPECT_EQ(copies, 0);
  instance.GetProperty<InstancePropertyEffects>()->PlayEffect(&puff);
  EXPECT_EQ(copies, 1);
  // The copy hangs below the pool's object, yet stands where coin 2 is, at x = 4.
  EXPECT_EQ(pool.Object().FindChild("Puff")->transform.Position().x, 4);

  auto& audio = *instance.GetProperty<InstancePropertyAudio>();
  // The player is shared, so the checks compare with the count found here and not with zero.
  const int before = Engine::Audio::Current().PlayingCount();
  audio.PlaySound("Dong");
  EXPECT_EQ(Engine::Audio::Current().PlayingCount(), before);
  audio.PlaySound("Ding");
  audio.PlaySound("Ding");
  audio.PlayAtPoint("Ding", {});
  EXPECT_EQ(Engine::Audio::Current().PlayingCount(), before + 1) << "equal ones at once are one";
  const float pitch = instance.Object().GetComponent<Engine::AudioSource>()->pitch;
  EXPECT_GE(pitch, 0.95f);
  EXPECT_LE(pitch, 1.05f);
  // One at a place outlasts who made it.
  GetStage().Destroy(Find("coin 2"));
  // The instance and its audio property are gone after these frames, so neither reference may be
  // used below.
  app.RunFrames(2);
  EXPECT_EQ(Engine::Audio::Current().PlayingCount(), before + 1);
}

}  // namespace
}  // namespace Kelbo
