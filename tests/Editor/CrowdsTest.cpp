#include <gmock/gmock.h>

#include "Engine/Interface/Build.h"
#include "RuleSystem/RuleLog.h"
#include "Runtime/Model.h"
#include "Storage/GameValues.h"
#include "Tables/ColorLibrary.h"
#include "tests/Editor/AbilityPlay.h"
#include "tests/RuleSystem/RuleRunner.h"
#include "tests/Widgets/ScreenCheck.h"

// Games with very many things: a limit falls on what exceeds it, and the maker is told.
namespace Kelbo {
namespace {

class CrowdsTest : public testing::Test {
 protected:
  // Into the world, but not onto the editor's stage: thousands would take long there.
  void Put(const EntityPtr& entity, Vector3 place) {
    InstanceInfo info{Engine::NewGuid(), entity->guid, entity->entityName};
    info.position = play.middle + place;
    info.scale = Vector3::One;
    info.isEnabled = true;
    play.game.Rooms().CurrentWorld()->AddOrUpdateInstance(InstanceDescriptor(info));
  }
  // It says so much that few of it take the room of thousands.
  EntityPtr TakeTalker(const char* thing, size_t letters) {
    const EntityPtr entity = play.Take(thing);
    EntitySettings::Apply({{"Dialogue.text", std::string(letters, 'a')}}, *entity);
    return entity;
  }
  void AskToCollect(const std::string& guid) {
    EntitySettings::Apply({{"Goal.collectTargets", guid}},
                          *play.editor.library->entities.GetFirstWithProperty<PropertyTagGame>());
  }
  Stage::InstanceList All(const EntityPtr& entity) { return play.Run().GetStage()->GetInstances(*entity); }
  void Remove(const EntityPtr& entity) {
    for (const It& it : All(entity)) play.Run().GetStage()->Destroy(*it);
  }
  bool Shows(std::string_view text) const {
    return std::ranges::any_of(play.game.app.scenes.FindAll<Engine::Label>(), [&](const auto* label) {
      return label->IsLive() && label->Text().find(text) != std::string::npos;
    });
  }
  std::string Told() const {
    std::string all;
    for (const auto& item : play.controller.log->Items()) all += item->Text() + "\n";
    return all;
  }

  void Begin() {
    _way = {play.Take("Coin"), play.Take("Spikes"), play.Take("Crate")};
    play.Begin();
  }
  // He walks through five coins against a crate, and then steps on spikes.
  void ExpectHeroMeetsAll() {
    const auto& [coin, spikes, box] = _way;
    for (int i = 1; i <= 5; ++i) play.Place(coin, float(i) * 0.5f);
    const It crate = &play.Place(box, 3.5f);
    play.Press(Engine::Key::D, 1.2f);
    EXPECT_EQ(All(coin).size(), 0u);
    EXPECT_GT(crate->GetTransform().Position().x, play.middle.x + 3.7f);
    play.Touch(play.Place(spikes, -3));
    EXPECT_LT(Play::HealthOf(play.Player()), 3);
  }

  Play play{grounds[1]};

 private:
  std::array<EntityPtr, 3> _way;
};

TEST_F(CrowdsTest, AHeapOfCratesStandsAndTheHeroMeetsAllBesideIt) {
  const auto crate = play.Take("Crate");
  const auto placeOf = [](int i) { return Vector3(float(i % 7 - 12), float(i / 49), float(i / 7 % 7 + 5)); };
  for (int i = 0; i < 245; ++i) Put(crate, placeOf(i));
  Begin();
  const auto heap = All(crate);
  ExpectHeroMeetsAll();
  ASSERT_EQ(heap.size(), 245u);
  int fallen = 0;
  for (int i = 0; i < 245; ++i)
    fallen += Vector3::Distance(heap[size_t(i)]->GetTransform().Position(), play.middle + placeOf(i)) > 0.4f;
  EXPECT_EQ(fallen, 0);
  EXPECT_EQ(Told(), "");
}

TEST_F(CrowdsTest, APileOfLooseCoinsHidesNothingAndCanBeCollected) {
  const auto loose = play.Take("Coin"), spawner = play.Take("Scenery");
  EntitySettings::Apply({{"Pushable", {}}}, *loose);
  EntitySettings::Apply({{"Spawn.entity", loose->guid}, {"Spawn.interval", 0.5}}, *spawner);
  const Vector3 pile(-8, 0, 8);
  for (int i = 0; i < 20; ++i) Put(spawner, pile);
  Begin();
  ASSERT_TRUE(play.game.RunUntil([&] { return All(loose).size() >= 120; }));
  Remove(spawner);
  ExpectHeroMeetsAll();
  EXPECT_THAT(Told(), testing::HasSubstr("in one place"));
  play.PutHero(play.middle + pile);
  play.Wait(0.5f);
  EXPECT_EQ(All(loose).size(), 0u);
}

TEST_F(CrowdsTest, SpawnersAndCannonsWorkAfterHalfAnHour) {
  const auto cannon = play.Take("Scenery"), ball = play.Take("Ball");
  EntitySettings::Apply({{"Turret.projectile", ball->guid}}, *cannon);
  Put(cannon, {0, 0, 8});
  const EntityPtr made[] = {TakeTalker("Spikes", 200'000), TakeTalker("Coin", 200'000), ball};
  for (int i = 0; i < 2; ++i) {
    const auto spawner = play.Take("Scenery");
    EntitySettings::Apply({{"Spawn.entity", made[i]->guid}, {"Spawn.interval", 3}}, *spawner);
    Put(spawner, {float(4 + 4 * i), 0, -8});
  }
  Put(made[1], {-8, 0, -8});
  AskToCollect(made[1]->guid);
  play.Begin();
  const It placed = All(made[1]).at(0);

  // In few and long frames.
  Engine::Clock& clock = play.game.app.clock;
  const float step = std::exchange(clock.physicsStep, 0.1f);
  play.Run().SetTimeScale(10);
  while (play.Run().elapsedTime < 1800 && !play.Run().IsOver()) play.game.app.RunFrame(1 / 3.0f);
  play.Run().SetTimeScale(1);
  clock.physicsStep = step;
  ASSERT_FALSE(play.Run().IsOver());

  std::set<const Entity*> making;
  play.Run().GetStage()->onInstanceCreated.Add(play.controller,
                                               [&](Instance& it) { making.insert(&it.GetEntity()); });
  play.Wait(3.2f);
  play.Run().GetStage()->onInstanceCreated.Remove(play.controller);
  for (const EntityPtr& each : made) EXPECT_TRUE(making.contains(each.get())) << each->entityName;
  EXPECT_LT(All(made[0]).size() + All(made[1]).size(), 400u);
  EXPECT_TRUE(placed) << "what the maker placed stays";
  EXPECT_THAT(Told(), testing::HasSubstr("oldest"));

  Remove(made[1]);
  play.Wait(0.2f);
  EXPECT_FALSE(play.Run().IsOver()) << "nobody has collected those that went";
}

TEST_F(CrowdsTest, ARuleLaysABoardAnewAgainAndAgain) {
  const auto coin = play.Take("Coin");
  const auto rule = RuleWriter(play.game.app.assets)
                        .NewRule(R"(
    if ( game game_value 'again' ) > 0
      set old game all object:)" +
                                 coin->guid + R"(
      set i 0
      while i < ( old count )
        ( old instance i ) destroy
        set i i + 1
      end
      set i 0
      while i < 225
        game create_at ( vector:-8,0,3 + vector:0.05,0,0 * i ) object:)" +
                                 coin->guid + R"(
        set i i + 1
      end
    end)");
  play.editor.library->AddCustomRuntime(rule);
  play.Hero()->AddProperty(rule);
  play.Begin();
  StateOf<GameValues>()->values["again"] = 1;
  // Together they are more than a run may keep.
  for (int frame = 0; frame < 12; ++frame) {
    play.game.app.RunFrame();
    ASSERT_EQ(All(coin).size(), 225u) << frame;
  }
  EXPECT_EQ(play.Run().GetInstanceCount(*coin), 225);
  EXPECT_EQ(Told(), "");
}

TEST_F(CrowdsTest, WhatAWorldHasTooMuchOfIsToldAndNeverCountsAsCollected) {
  const auto many = TakeTalker("Coin", 500'000), key = play.Take("Key"),
             flag = TakeTalker("Checkpoint", 900'000);
  constexpr int count = 400;
  for (int i = 0; i < count; ++i) Put(many, {float(i % 20 - 10), 0, float(i / 20) * 0.5f + 3});
  for (int i = 0; i < 4; ++i) Put(key, {float(i), 0, -5});
  Put(flag, {-5, 0, -5});
  AskToCollect(many->guid);
  play.Begin();
  const size_t there = All(many).size();
  EXPECT_GT(there, 10u);
  EXPECT_LT(there, size_t(count));
  EXPECT_EQ(All(key).size(), 4u);
  EXPECT_EQ(All(flag).size(), 1u);
  const std::string told = std::to_string(size_t(count) - there) + " × Coin";
  EXPECT_TRUE(Shows(told));
  EXPECT_THAT(ScreenCheck(play.game.app, "test-too-full").InAllShapes(), testing::IsEmpty());
  EXPECT_THAT(Told(), testing::HasSubstr(told)) << "it can be read again";

  for (const auto way : {EndOfFrameAction::None, EndOfFrameAction::SaveCheckpoint,
                         EndOfFrameAction::LoadCheckpoint, EndOfFrameAction::Restart}) {
    play.controller.SetEndOfFrameAction(way);
    play.Wait(0.2f);
    Remove(many);
    play.Wait(0.2f);
    EXPECT_FALSE(play.Run().IsOver()) << int(way);
    EXPECT_EQ(play.Run().GetInstanceCount(*many), count - int(there)) << int(way);
  }
  play.game.TapButton("edit");
  ASSERT_TRUE(play.game.RunUntil([&] { return play.controller.GetState() == RunState::Idle; }));
  play.Wait(0.5f);
  const auto kept = play.game.Rooms().CurrentWorld()->GetAllInstances();
  EXPECT_EQ(std::ranges::count(kept, many->guid, &InstanceDescriptor::EntityGuid), count)
      << "the maker keeps them all";
}

TEST_F(CrowdsTest, ThingsCountByTheShapesOfTheirModel) {
  const auto model = std::make_shared<Model>();
  model->guid = Engine::NewGuid();
  Shape box;
  box.shapeType = play.game.app.assets.Get<ShapeType>("Box");
  box.color = std::make_shared<ColorData>();
  box.size = box.scale = Vector3::One;
  const auto shape = box.Clone();
  for (int i = 0; i < 1000; ++i) model->AddShape(shape);
  const auto statue = play.Take("My model");
  for (const auto& state : statue->Properties())
    for (const auto& value : state->ParametersValues())
      if (value->Name() == "Model") value->SetValue(RuleValue::Create(model->guid));
  play.editor.library->AddCustomRuntime(model);
  play.Begin();
  for (int i = 0; i < 12; ++i) play.Place(statue, float(2 * i + 3));
  play.Wait(0.1f);
  EXPECT_EQ(All(statue).size(), 11u);
  EXPECT_THAT(Told(), testing::HasSubstr("oldest"));
}

// One stroke of the brush after the other.
TEST_F(CrowdsTest, AForestOfThousandsLeavesNothingOut) {
  const auto tree = play.Take("Scenery"), coin = play.Take("Coin");
  for (int i = 0; i < 4200; ++i) Put(tree, {float(i % 70) * 0.2f - 7, 0, float(i / 70) * 0.2f + 3});
  for (int i = 0; i < 4; ++i) Put(coin, {float(i), 0, -5});
  AskToCollect(coin->guid);
  play.Begin();
  EXPECT_EQ(All(tree).size(), 4200u);
  EXPECT_FALSE(play.Run().IsOver());
  for (const It& it : All(coin)) play.Touch(*it);
  EXPECT_EQ(play.controller.GetResult(), Result::Win);
  EXPECT_EQ(Told(), "");
}

}  // namespace
}  // namespace Kelbo
