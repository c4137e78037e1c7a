/*
 * Runs a table of moments in one shared world and checks that each throws sparks, and that exactly
 * those marked as heard start a sound. Later moments meet what earlier ones left behind.
 */
#include <gtest/gtest.h>

#include "Catch/Events/CatchChannels.h"
#include "Catch/Skins/CatchSkinData.h"
#include "Catch/Skins/SkinHandler.h"
#include "Engine/Audio/Audio.h"
#include "Engine/Rendering/ParticleSystem.h"
#include "Foundation/Events/Events.h"
#include "tests/Catch/WorldGame.h"

namespace Kelbo {
namespace {

// Adds up living particles, not emitters, and leaves out systems whose object is not called Burst.
int CountSparks(const WorldGame& game) {
  int count = 0;
  for (auto* burst : game.app.scenes.FindAll<Engine::ParticleSystem>())
    if (burst->Object().name == "Burst") count += int(burst->Particles().size());
  return count;
}

TEST(MomentsTest, WhatHappensToThePlayerIsSeenAndHeard) {
  WorldGame game;
  const auto levels = game.app.assets.Get<LevelManager>();
  const struct {
    const char* name;
    std::function<void()> happens;
    bool isHeard;  // by itself; some have a sound where they are done
  } moments[] = {
      {"a hit", [&] { game.Player().ApplyDamage(5); }, true},
      {"a new level",
       [&] {
         game.bank->Add({levels->xpCurrency, levels->GetXPTotalForNextLevel()});
       },
       true},
      {"a new look", [&] { SkinHandler::Instance()->EquipSkin(*game.app.assets.Get<CatchSkinData>("red")); },
       true},
      {"a skill",
       [&] { game.app.assets.Get<StringEvent>(CatchChannels::SkillUpgraded)->Invoke("skill-health"); },
       false}};
  for (const auto& moment : moments) {
    // Lets the last sparks and sounds fade; with sparks left over, the check after the moment
    // would prove nothing.
    game.Pass(3);
    ASSERT_EQ(CountSparks(game), 0) << "before " << moment.name;
    const int sounds = Engine::Audio::Current().PlayingCount();
    moment.happens();
    game.app.RunFrames(4);
    EXPECT_GT(CountSparks(game), 0) << moment.name;
    // Compares two truths, so an unexpected sound fails as well as a missing one.
    EXPECT_EQ(Engine::Audio::Current().PlayingCount() > sounds, moment.isHeard) << moment.name;
  }
}

}  // namespace
}  // namespace Kelbo
