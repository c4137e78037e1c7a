/*
 * Walks a player through the running worlds and checks what is met there: lost ship parts, heaps,
 * the spyglass, thorns, weather music and the buttons that lead to other screens. The tests place
 * the player with OnSpawn, let the game run with Pass or the walker, and then read the scene, the
 * bank or the player's health. Most expectations therefore depend on time having passed between
 * the placing and the reading.
 */
#include <gmock/gmock.h>

#include "Catch/Characters/ResourceNodeController.h"
#include "Catch/Chests/LootController.h"
#include "Catch/Core/Audio/AudioManager.h"
#include "Catch/Core/State/StateObjects.h"
#include "Catch/Events/CatchEvents.h"
#include "Catch/Player/PlayerData.h"
#include "Catch/Player/PlayerDataConfig.h"
#include "Catch/Player/Skill.h"
#include "Catch/Region/AreaData.h"
#include "Catch/Region/CatchArea.h"
#include "Catch/Region/CatchCamera.h"
#include "Catch/Region/CatchWorldData.h"
#include "Catch/Ship/ShipConfig.h"
#include "Catch/Start/CatchWorldLoader.h"
#include "Catch/Util/WorldComponents.h"
#include "Catch/Weather/WeatherData.h"
#include "Engine/Audio/AudioSource.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Rendering/Camera.h"
#include "tests/Catch/Walker.h"
#include "tests/Catch/WorldGame.h"

namespace Kelbo {
namespace {

using Engine::Vector2;
using Engine::Vector3;

// What one comes upon in the two worlds.
struct SightsTest : testing::Test, WorldGame {
  Walker walker{*this};

  // The highest world is raised before the change, and the frames let the loader finish before the
  // check. A failed ASSERT leaves only this helper, so the calling test would still go on.
  void GoTo(int world) {
    SaveLoadController::Get<PlayerMetaData>()->Edit()->highestWorldTier = uint32_t(world);
    app.scenes.FindFirst<CatchWorldLoader>()->ChangeWorld(world);
    app.RunFrames(5);
    ASSERT_EQ(int(app.assets.Get<CurrentCatchWorld>()->current()->index), world);
  }
  // Finds loot by the currency it rewards and gives null if none lies in the loaded scene. The
  // tests use both answers: first that the part is there, later that it is gone.
  LootController* FindLost(const std::shared_ptr<Currency>& part) {
    for (auto* loot : app.scenes.FindAll<LootController>())
      if (loot->reward.currency == part) return loot;
    return nullptr;
  }
  // Puts the player the given distance below the place, along the y axis.
  void StandBeside(const Vector3& place, float distance) {
    Player().OnSpawn(place + Vector3(0, -distance, 0));
    app.RunFrames(2);
  }
};

// For each part that has to be found, in the world whose ship needs it.
TEST_F(SightsTest, WhatAShipHasLostLiesInHerWorldUntilItIsFound) {
  int count = 0;
  for (int world = 0; world < 2; ++world) {
    GoTo(world);
    for (const auto& part : app.assets.Get<CurrentCatchWorld>()->current()->ship->components) {
      const auto& lost = part->unlockRequirement;
      // Parts without a requirement have nothing to be found, so they are not counted either.
      if (!lost) continue;
      ++count;
      SCOPED_TRACE(part->title);
      auto* loot = FindLost(lost);
      ASSERT_TRUE(loot);
      const auto* area = loot->Object().GetInParents<CatchArea>();
      ASSERT_TRUE(area);
      // The part lies inside an area, which is unlocked before the player is set down there to
      // collect it.
      area->areaData->Unlock();
      StandBeside(loot->GetTransform().Position(), 2);
      Pass(3);
      EXPECT_EQ(bank->Get(lost), 1);
      EXPECT_FALSE(FindLost(lost));
      // Neither does it come back while it is carried, nor once it is in its place.
      for (const bool isInstalled : {false, true}) {
        // The order of the two rounds matters: the part is first carried, with 1 in the bank, and
        // then spent and marked as unlocked. Each round loads the scene again, since that is when
        // loot could reappear.
        if (isInstalled) {
          bank->Spend(lost, 1);
          part->MarkUnlocked();
        }
        app.scenes.Load(Scenes::CatchSceneIndex);
        app.RunFrames(5);
        EXPECT_FALSE(FindLost(lost));
      }
    }
  }
  // Without this the test would also pass if no part had a requirement at all.
  EXPECT_GE(count, 2);
}

TEST_F(SightsTest, AHeapShowsHowStrongOneHasToBe) {
  auto& heap = app.assets.Get<Engine::Template>("Catch scrap")->Instantiate<ResourceNodeController>();
  heap.transform().SetPosition({0, -4, 0});
  StandBeside(heap.transform().Position(), 1.5f);
  Pass(0.5f);
  const auto skill = heap.skillRequired();
  // Levels count from 0 inside and from 1 on the sign, so a required level of 1 is shown as 2.
  const std::string sign = skill->title + " " + std::to_string(heap.skillRequiredLevel() + 1);
  EXPECT_TRUE(Find(sign)) << sign;
  EXPECT_EQ(heap.currHP(), heap.maxHP());
  Pass(2);
  EXPECT_FALSE(Find(sign));
  // Exactly the required level is set, so this also checks that reaching it is enough and that no
  // higher one is needed.
  SaveLoadController::Get<PlayerData>()->Edit()->SetSkillMinLevel(*skill, heap.skillRequiredLevel());
  Player().SaveData();
  Pass(2);
  EXPECT_LT(heap.currHP(), heap.maxHP());
}

TEST_F(SightsTest, ThroughTheSpyglassOneSeesTheMonster) {
  const auto* view = app.scenes.FindFirst<CameraZone>();
  ASSERT_TRUE(view);
  // The monster is the first object that the zone switches on when entered. An empty list makes
  // at() throw.
  const Engine::SceneObject& monster = *view->setActiveOnEnter.at(0);
  EXPECT_FALSE(monster.IsActive());
  const Vector2 place = view->GetTransform().Position().XY();
  // And nothing lies over it.
  const auto isSeen = [](const Vector3& spot) {
    // A spot counts as seen if it falls within the screen and no element of the interface is found
    // at that point. Whether the object there is active is not asked, so the caller checks that on
    // its own.
    const Vector2 point = Engine::Camera::Main()->WorldToScreen(spot).XY();
    const Vector2 screen = Engine::InterfaceSystem::Get().screen.Size();
    return Engine::Rect({}, screen).Contains(point) && !Engine::InterfaceSystem::Get().FindAt(point);
  };
  const auto isMonsterSeen = [&] { return isSeen(monster.transform.Position() + Vector3(0, 0.5f, 0)); };
  Player().OnSpawn(Vector3(place + Vector2(0, 2.5f)));
  Pass(1);
  walker.WalkTo(place, 0.5f);
  for (const auto& shape : ScreenCheck::Shapes) {
    // The shape changes while the player stands in the zone, so the view has to adapt without
    // being entered again.
    Engine::RenderWorld::Get().screenSize = shape;
    Pass(1.5f);
    EXPECT_TRUE(monster.IsActive() && isMonsterSeen()) << shape.x;
    EXPECT_TRUE(isSeen(Player().transform().Position() + Vector3(0, 1.5f, 0)))
        << "one's own head, " << shape.x;
  }
  walker.Picture("spyglass");
  walker.WalkTo(place + Vector2(0, 2.5f));
  Pass(1.5f);
  // As isSeen looks only at the place, this shows that the spot itself is out of view again, not
  // merely that the monster was switched off.
  EXPECT_FALSE(isMonsterSeen());
}

TEST_F(SightsTest, ThornsHurtWhoeverStepsIntoThem) {
  // A Ref turns false once its object is gone, where a plain pointer would dangle. The steering
  // below relies on this: it pushes left while the thorns exist and then stands still.
  const Engine::Ref<CatchDamager> thorns = app.scenes.FindFirst<CatchDamager>();
  ASSERT_TRUE(thorns);
  Player().OnSpawn(thorns->GetTransform().Position() + Vector3(1, 0, 0));
  Pass(0.2f);
  const float before = Player().currHP();
  walker.Push([&] { return thorns ? Vector2(-1, 0) : Vector2(); }, 2);
  EXPECT_FALSE(thorns);
  EXPECT_LT(Player().currHP(), before);
}

TEST_F(SightsTest, EachSpecialWeatherHasItsMusic) {
  const auto& music = app.scenes.FindFirst<AudioBGMController>()->Object().Require<Engine::AudioSource>();
  for (const auto& weather : app.assets.All<WeatherData>()) {
    // Music and a visible effect come together or not at all, so weather with only one of them
    // fails here.
    EXPECT_EQ(weather->bgm != nullptr, weather->effectPrefab != nullptr) << weather->title;
    app.assets.Get<WeatherEvent>()->Invoke(weather);
    if (weather->bgm) {
      EXPECT_EQ(music.clip, weather->bgm);
    }
  }
  const float volume = music.volume;
  Player().Kill();
  // No frame runs between the death and this line, so the volume has to drop at once.
  EXPECT_LT(music.volume, volume) << "it holds its breath";
}

// Whoever taps a button that only leads elsewhere finds a screen there.
TEST_F(SightsTest, EachWayLeadsToAScreen) {
  const auto ways = app.scenes.FindAll<CatchStateChanger>(true);
  EXPECT_GE(ways.size(), 6u);
  const auto marks = app.scenes.FindAll<StateObject>(true);
  // A button and a screen are linked only by an equal state, so a state that no StateObject
  // carries would lead nowhere.
  for (const auto* way : ways)
    EXPECT_TRUE(std::ranges::any_of(marks, [&](const auto* mark) { return mark->state == way->state; }))
        << way->Object().name;
}

}  // namespace
}  // namespace Kelbo
