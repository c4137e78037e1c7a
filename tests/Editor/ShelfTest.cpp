#include "Behaviours/AttackProperties.h"
#include "Behaviours/GameControls.h"
#include "Content/InstancePropSlot.h"
#include "Content/ToyCharacters.h"
#include "Database/CurrentGame.h"
#include "Database/KitsDB.h"
#include "Editor/Kits/KitManager.h"
#include "Editor/OpenGame.h"
#include "Editor/PaletteData.h"
#include "Editor/SelectedInstanceData.h"
#include "Engine/Audio/AudioClip.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/OpacityGroup.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Engine/Rendering/SpriteRenderer.h"
#include "Runtime/GameAudio.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/PlayMode.h"
#include "Runtime/RuleBase.h"
#include "Runtime/WorldTemplate.h"
#include "tests/Editor/AbilityPlay.h"
#include "tests/RuleSystem/RuleRunner.h"

// What is taken from the library and placed in the editor does the same in the test and in
// the published game.
namespace Kelbo {
namespace {

using EntitySettings::Apply;
using EntitySettings::CharacterSkin;
using EntitySettings::ModelSkin;

GameController& Controller() { return *StateOf<GameControllerReference>()->Reference(); }

// In the game that runs now; absent once it is gone.
It Find(const std::string& guid) { return Controller().stage->GetInstanceByGuid(guid); }
Vector3 PlaceOf(const It& it) { return it->GetTransform().Position(); }

class Maker : public Play {
 public:
  explicit Maker(const Ground& ground = grounds[0]) : Play(ground) {}

  EntityPtr TakeKit(std::string_view name) {
    const auto reading = KitsDB::GetPublicKits();
    game.RunUntil([&] { return reading.IsDone(); });
    const std::vector<KitData> kits = reading.Result();
    const auto kit = std::ranges::find(kits, name, &KitData::name);
    const auto applying = game.app.scenes.FindFirst<KitManager>()->ApplyKit(kit->guid);
    game.RunUntil([&] { return applying.IsDone(); });
    return editor.library->entities.GetByGuid(applying.Result().guid);
  }
  EntityPtr TakeWith(const char* thing, std::initializer_list<const char*> abilities) {
    const EntityPtr entity = Take(thing);
    for (const char* ability : abilities) Teach(entity, ability);
    return entity;
  }
  // Gives its GUID. Places count from the hero.
  std::string Put(const EntityPtr& entity, Vector3 place, float turn = 0) {
    Instance& it = editor.SpawnInstance(entity, middle + place);
    if (turn != 0) it.SetRotation({0, turn, 0});
    game.Rooms().CurrentWorld()->AddOrUpdateInfo(it);
    return it.Guid();
  }

  // Afterwards the editor is gone.
  void TryAndPublish(const std::function<void()>& check) {
    game.Edited().FindFirst(*Hero())->SetPosition(middle);
    game.Rooms().CurrentWorld()->AddOrUpdateInfo(*game.Edited().FindFirst(*Hero()));
    const std::string world = game.Rooms().CurrentWorld()->Guid();
    {
      SCOPED_TRACE("tried");
      game.TapButton("Try it");
      ASSERT_TRUE(game.RunUntil([] { return Controller().IsRunning(); }));
      check();
    }
    SCOPED_TRACE("published");
    game.TapButton("edit");
    const auto publishing = StateOf<OpenGame>()->Publish();
    ASSERT_TRUE(game.RunUntil([&] { return publishing.IsDone(); }));
    const auto opening = PlaymodeController::PlayGame({StateOf<CurrentGame>()->Guid(), "public", world}, {});
    ASSERT_TRUE(game.RunUntil([&] { return opening.IsDone() && Controller().IsRunning(); }));
    check();
  }
};

class ShelfLevelsTest : public testing::TestWithParam<Ground> {};
INSTANTIATE_TEST_SUITE_P(Levels, ShelfLevelsTest, testing::ValuesIn(grounds),
                         [](const auto& info) { return std::string(info.param.kind); });

TEST_P(ShelfLevelsTest, TheGroundOnWhichItWasPutIsNoHit) {
  Maker maker(GetParam());
  const EntityPtr ball = maker.Take("Ball");
  Apply({{"MoveForward.speed", 1}}, *ball);
  const EntityPtr solid = maker.TakeWith("Scenery", {"MoveForward", "Explode"});
  Apply({{"MoveForward.speed", 2}}, *solid);
  const std::string things[] = {maker.Put(ball, {2, 0, 0}, 90), maker.Put(solid, {6, 0, 0}, 90),
                                maker.Put(maker.TakeWith("Platform", {"Explode"}), {-3, 0, 0})};
  maker.TryAndPublish([&] {
    maker.Wait(0.8f);
    for (const std::string& thing : things) EXPECT_TRUE(Find(thing));
  });
}

// Children press long. Only on a thing does a hold mean more: it opens it.
TEST_P(ShelfLevelsTest, APressOfAnyLengthPlacesAndErases) {
  Maker maker(GetParam());
  EditorGame& game = maker.game;
  float x = 2;
  for (const float seconds : {0.1f, 0.4f, 1.5f}) {
    SCOPED_TRACE(seconds);
    const Vector3 place = maker.middle + Vector3(x += 2, 0, 0);
    game.TapButton("Ground");
    for (const int piece : {2, 0}) {
      StateOf<WorldPaletteData>()->SetPieceIndex(piece);
      const std::string before = game.Content();
      game.Hold(place, seconds);
      EXPECT_TRUE(game.Content() != before) << piece;
    }
    game.TapButton("Things");
    game.TakeNew("Coin");
    game.Hold(maker.middle - Vector3(x, 0, 0), seconds);
    ASSERT_EQ(game.All("Coin").size(), 1u);
    game.TapButton("Eraser");
    game.Hold(game.All("Coin").at(0)->GetTransform().Position() + Vector3::Up * 0.4f,
              std::min(seconds, 0.4f));
    EXPECT_TRUE(game.All("Coin").empty());
  }
  EXPECT_EQ(game.Complaints(), "");
}

TEST_P(ShelfLevelsTest, ATapWithTheBrushPutsItWhereItIsSeen) {
  Maker maker(GetParam());
  EditorGame& game = maker.game;
  game.TapButton("Things");
  game.TakeNew("Coin");
  game.TapButton("paint");
  std::vector<Vector3> places = {{2, 0, 0}};
  if (GetParam().kind == std::string_view("Voxel")) {
    for (int height = 0; height < 3; ++height)
      maker.editor.Builder()->SetPiece({-1.5f, float(height), 0.5f}, 1);
    places.push_back({-2, 3, 0});  // on a wall
  }
  game.Run(0.2f);
  for (const Vector3& place : places) {
    const size_t before = game.All("Coin").size();
    game.Tap(maker.middle + place);
    ASSERT_EQ(game.All("Coin").size(), before + 1) << place.y;
    const Vector3 coin = game.All("Coin").back()->GetTransform().Position();
    EXPECT_NEAR(coin.y, place.y, 0.01f);
    EXPECT_LT((coin - maker.middle - place).Length(), 1);
  }
  game.TakePicture(std::string("tapped-") + GetParam().kind);
}

// Each house stands between the viewer and the next one.
TEST_P(ShelfLevelsTest, WhoRunsAfterTheHeroStopsBesideHim) {
  Maker maker(GetParam());
  const EntityPtr pet = maker.TakeWith("Friend", {"RelativeMovement"});
  Apply({{"RelativeMovement.speed", 4}}, *pet);
  for (const float place : {-2.0f, -3.2f, -4.4f}) maker.Put(pet, {place, 0, 0});
  const std::string monsters[] = {maker.Take("Slime")->guid, maker.Take("Ghost")->guid};
  maker.TryAndPublish([&] {
    const It hero = Controller().GetGame().Player();
    maker.Wait(6);
    EXPECT_LT((PlaceOf(hero) - maker.middle).Length(), 0.7f) << "nobody pushes him";
    maker.Press(Engine::Key::A, 1);
    EXPECT_LT(PlaceOf(hero).x, maker.middle.x - 1) << "he can walk against them";
  });
}

// Also to who stands still, alone and in a crowd that comes from both sides.
TEST_P(ShelfLevelsTest, MonstersHurtTheHeroTimeAndAgain) {
  Maker maker(GetParam());
  const std::string monsters[] = {maker.Take("Slime")->guid, maker.Take("Ghost")->guid};
  maker.TryAndPublish([&] {
    Game& run = Controller().GetGame();
    const It hero = run.Player();
    const auto send = [&](const std::string& monster, const std::vector<float>& places) {
      const auto& kind = run.Entities().GetByGuid(monster);
      Stage& stage = *run.GetStage();
      for (const std::string& each : monsters)
        for (const auto& old : std::vector(stage.GetInstances(*run.Entities().GetByGuid(each))))
          stage.Destroy(*old);
      hero->SetPosition(maker.middle);
      maker.Wait(0.2f);
      for (const float place : places) run.Spawn(kind, maker.middle + Vector3(place, 0, 0));
    };
    const std::vector<float> groups[] = {{2}, {2, 3.2f, 4.4f, -2.5f}};
    for (const std::string& monster : monsters)
      for (const auto& places : groups) {
        SCOPED_TRACE(std::to_string(places.size()) + (monster == monsters[0] ? " slimes" : " ghosts"));
        send(monster, places);
        int hits = 0;
        for (int i = 0; i < 50; ++i) {
          maker.Wait(0.1f);
          hits += Play::HealthOf(*hero) < 3;
          hero->GetProperty<InstancePropertyHealth>()->SetHealth(3);
        }
        EXPECT_GT(hits, 2);
        EXPECT_LT(hits, 15) << "he can get away";
        EXPECT_LT((PlaceOf(hero) - maker.middle).Length(), 1) << "they push him away";
      }
    // He plays on.
    Controller().EndGame(Result::None);
    send(monsters[0], {5});
    maker.Wait(2.5f);
    const Instance& slime = *run.GetStage()->GetInstances(*run.Entities().GetByGuid(monsters[0])).front();
    EXPECT_LT((slime.GetTransform().Position() - PlaceOf(hero)).Length(), 2);
  });
}

TEST(ShelfTest, AFallEndsWithAViewOfWhereTheHeroLastStood) {
  for (const Ground& ground : {grounds[2], grounds[3]}) {
    SCOPED_TRACE(ground.kind);
    Maker maker(ground);
    const float edge = float(maker.game.Rooms().CurrentBuilder()->Bounds().position.x);
    int run = 0;
    maker.TryAndPublish([&] {
      const It hero = Controller().GetGame().Player();
      hero->SetPosition({edge + 1.5f, 0, maker.middle.z});
      maker.Wait(1.5f);
      const Engine::Transform& eye = Engine::Camera::Main()->GetTransform();
      const Vector3 before = eye.Position();
      maker.Press(Engine::Key::A, 1);
      ASSERT_TRUE(maker.game.RunUntil([] { return Controller().GetResult() == Result::Lose; }, 5));
      maker.Wait(1.5f);
      EXPECT_FALSE(hero);
      EXPECT_LT(Vector3::Distance(eye.Position(), before), 3);
      maker.game.TakePicture(std::string("fallen-") + ground.kind + std::to_string(++run));
    });
  }
}

TEST(ShelfTest, AStrokeOfHousesIsARow) {
  Play play(grounds[3]);
  EditorGame& game = play.game;
  game.TapButton("Things");
  game.TapButton("Ground");
  game.TapButton("Hall");
  game.TapButton("paint");
  game.Run(0.3f);
  game.Drag(play.middle + Vector3(-6, 0, 1), play.middle + Vector3(6, 0, 1));
  game.Run(0.3f);
  game.TakePicture("row-of-houses");
  const auto level = game.Rooms().CurrentWorld()->Level()->Serialize();
  const auto& houses = dynamic_cast<const EdificeLevelData&>(*level).blocks.voxels;
  EXPECT_GT(houses.size(), 2u);
  for (const VoxelData& house : houses) {
    EXPECT_EQ(house.position.y, 0);
    EXPECT_EQ(house.position.z, houses.front().position.z);
  }
}

TEST(ShelfTest, ABallThatIsTappedOntoTheGroundRollsAway) {
  Maker maker;
  maker.game.TapButton("Things");
  maker.game.TakeNew("Ball");
  maker.game.Tap(maker.middle + Vector3(2, 0, -2));
  const Instance& placed = *maker.game.All("Ball").at(0);
  const std::string ball = placed.Guid();
  const Vector3 start = placed.GetTransform().Position();
  maker.TryAndPublish([&] {
    maker.Wait(0.4f);
    ASSERT_TRUE(Find(ball));
    EXPECT_GT(Vector3::Distance(PlaceOf(Find(ball)), start), 2);
  });
}

TEST(ShelfTest, AnInvisibleSwitchStaysUnseenWithEachLook) {
  Maker maker;
  const EntityPtr thing = maker.TakeWith("Scenery", {"SetVisibilityOnCollision", "SkinCharacter"});
  Apply({{"SetVisibilityOnCollision.isInvisible", true}}, *thing);
  const std::string guid = maker.Put(thing, {3, 0, 0});
  maker.TryAndPublish([&] {
    maker.Wait(0.3f);
    for (const auto* look : Find(guid)->Object().AllInChildren<Engine::MeshRenderer>())
      EXPECT_FALSE(look->IsEnabled() && look->IsLive()) << look->Object().name;
  });
}

TEST(ShelfTest, WallsAndFallsAreHits) {
  Maker maker;
  const EntityPtr ball = maker.Take("Ball"), bomb = maker.TakeWith("Crate", {"Explode"});
  Apply({{"MoveForward.speed", 2}, {"Lifetime.time", 30}}, *ball);
  maker.editor.Builder()->SetPiece({6.5f, 0.5f, 2.5f}, 1);
  maker.editor.Builder()->SetPiece({6.5f, 1.5f, 4.5f}, 1);
  // The one rolls over a seam of the ground first, the other starts at its wall.
  const std::string rolling = maker.Put(ball, {-1, 0, 2}, 90), flying = maker.Put(ball, {5.3f, 1.2f, 4}, 90);
  std::vector<std::string> bombs;
  for (const Vector3 place :
       {Vector3(-0.5f, 3, -3), Vector3(3, 3, -0.5f), Vector3(-3, 3, -0.5f), Vector3(3, 3, -3)})
    bombs.push_back(maker.Put(bomb, place));
  maker.TryAndPublish([&] {
    maker.Wait(1.2f);
    EXPECT_FALSE(Find(flying));
    for (const std::string& each : bombs) EXPECT_FALSE(Find(each)) << PlaceOf(Find(each)).x;
    const It it = Find(rolling);
    float reached = 0;
    EXPECT_TRUE(maker.game.RunUntil([&] { return !it || (reached = PlaceOf(it).x) > 7; }, 4));
    EXPECT_NEAR(reached, 5.8f, 0.3f);
  });
}

TEST(ShelfTest, WalkersKeepToTheWayOfASideView) {
  Maker maker(grounds[2]);
  const EntityPtr fromElsewhere = maker.Take("Slime");
  Apply({{"Controllable.constrainZ", false}, {"RelativeMovement.distance", 0}, {"Damager.canDamage", ""}},
        *fromElsewhere);
  const std::string slimes[] = {maker.Put(maker.TakeKit("Squashy slime"), {4, 0, 0}),
                                maker.Put(fromElsewhere, {-7, 0, 0})};
  maker.TryAndPublish([&] {
    maker.Wait(1.5f);
    for (const std::string& slime : slimes) {
      ASSERT_TRUE(Find(slime));
      EXPECT_NEAR(PlaceOf(Find(slime)).z, 0, 0.01f);
    }
    EXPECT_GT(std::abs(PlaceOf(Find(slimes[0])).x - 4), 1) << "it walks along the way";
  });
}

TEST(ShelfTest, AFlagIsTheGoal) {
  Maker maker(grounds[2]);
  EditorGame& game = maker.game;
  game.TapButton("Things");
  // A little above the ground, as fingers do.
  const auto put = [&](const char* thing, float x) -> const Instance& {
    game.TakeNew(thing);
    game.Tap(maker.middle + Vector3(x, 0.3f, 0));
    const Instance& it = *game.All(thing).at(0);
    EXPECT_NEAR(it.GetTransform().Position().y, 0, 0.01f) << thing;
    return it;
  };
  const Vector3 flag = put("Flag", 4).GetTransform().Position();
  EXPECT_NEAR(put("Friend", -4).GetTransform().Forward().x, 1, 0.01f) << "one sees no backs";
  maker.TryAndPublish([&] {
    maker.Wait(0.5f);
    EXPECT_EQ(Controller().GetResult(), Result::InProgress);
    Controller().GetGame().Player()->SetPosition(flag);
    EXPECT_TRUE(game.RunUntil([] { return Controller().GetResult() == Result::Win; }, 2));
  });
}

// What one has to get to; may be closed and opened again.
class GoalTest : public testing::Test {
 protected:
  GoalTest() { Open("", "public"); }

  void Open(std::string guid, const std::string& collection) {
    _game.reset();
    _game.emplace(_folder.path, guid, collection);
    _game->TapButton("Things");
  }
  void OpenAgain() { Open(_game->app.assets.Get<CurrentGame>()->Guid(), "drafts"); }
  EditorGame& Game() { return *_game; }
  GameEditor& Editor() { return *_game->app.scenes.FindFirst<GameEditor>(); }

  // As a tap in the library does.
  EntityPtr Take(const char* thing) { return Editor().CreateEntity(*_game->app.assets.Get<Entity>(thing)); }
  void Put(const char* thing, int x) {
    Take(thing);
    _game->Tap(On(x));
  }
  void Erase(int x) {
    if (!_game->app.assets.Get<EntityPaletteData>()->IsEraserSelected()) _game->TapButton("Eraser");
    _game->Tap(On(x) + Vector3::Up * 0.4f);
  }
  EntityPtr Rules() { return Editor().library->entities.GetFirstWithProperty<PropertyTagGame>(); }
  void Choose(const std::string& guid) { Apply({{"Goal.reachTarget", guid}}, *Rules()); }
  std::string Goal() {
    const PropertyState* winning = Rules()->GetPropertyState(*EntitySettings::FindKind("Goal"));
    if (!winning) return "";
    const auto goal =
        winning->GetParameter(*EntitySettings::FindType("Goal.reachTarget"))->Get<Engine::Ref<Entity>>();
    return goal ? goal->Title() : "";
  }

 private:
  static Vector3 On(int x) { return {float(x) + 0.5f, 0, 0.5f}; }

  Engine::TemporaryFolder _folder;
  std::optional<EditorGame> _game;
};

TEST_F(GoalTest, IsNeverAFlagInPlaceOfWhatTheMakerChose) {
  Take("Flag");
  EXPECT_EQ(Goal(), "") << "it does not stand yet";
  Game().Tap(Vector3(2.5f, 0, 0.5f));
  EXPECT_EQ(Goal(), "Flag");
  Choose(Take("Heart")->guid);
  Put("Flag", 4);
  EXPECT_EQ(Goal(), "Heart");
  for (int visit = 0; visit < 2; ++visit) {
    SCOPED_TRACE(visit);
    Erase(4);
    EXPECT_EQ(Goal(), "Heart");
    Game().TapButton("Bring it back");
    EXPECT_EQ(Game().All("Flag").size(), 2u);
    EXPECT_EQ(Goal(), "Heart");
    OpenAgain();
  }
}

TEST_F(GoalTest, IsNoFlagWhereOneWinsOtherwise) {
  const auto wins = [this](const EntityPtr& who) {
    const auto rule = RuleWriter(Game().app.assets).NewRule("if ( game score ) > 9 \n game win \n end");
    Editor().library->AddCustomRuntime(rule);
    who->AddProperty(rule);
  };
  const auto clock = [this](bool countsDown, int seconds, bool winsAtTheEnd) {
    Apply({{"GameTimer.isCountDownTimer", countsDown},
           {"GameTimer.interval", seconds},
           {"GameTimer.winOnTimerFinished", winsAtTheEnd}},
          *Rules());
  };
  const auto all = [this](const char* setting, const char* thing) {
    Put(thing, -2);
    Apply({{setting, Game().All(thing).at(0)->GetEntity().guid}}, *Rules());
  };
  const struct {
    const char* name;
    std::function<void()> arrange;
    bool winsOtherwise = true;
  } ways[] = {{"time is up", [&] { clock(true, 60, true); }},
              {"time is up, and that loses", [&] { clock(true, 60, false); }, false},
              {"time only counts", [&] { clock(false, 60, true); }, false},
              {"no time is set", [&] { clock(true, 0, true); }, false},
              {"all are collected", [&] { all("Goal.collectTargets", "Coin"); }},
              {"all are defeated", [&] { all("Goal.defeatTargets", "Slime"); }},
              {"a rule of the game", [&] { wins(Rules()); }},
              {"a rule of the hero",
               [&] { wins(Editor().library->entities.GetFirstWithProperty<PropertyTagPlayer>()); }},
              {"a rule of a thing",
               [&] {
                 const EntityPtr crown = Take("Heart");
                 wins(crown);
                 Game().Tap(Vector3(-1.5f, 0, 0.5f));
               }},
              {"a rule of what stands nowhere", [&] { wins(Take("Heart")); }, false}};
  for (const auto& way : ways) {
    SCOPED_TRACE(way.name);
    Open("", "public");
    way.arrange();
    Put("Flag", 2);
    EXPECT_EQ(Goal(), way.winsOtherwise ? "" : "Flag");
    EXPECT_EQ(Game().Complaints(), "");
  }
}

TEST_F(GoalTest, IsToCollectOrDefeatAllIfTheMakerSaidSo) {
  Put("Coin", -2);
  const std::string coin = Game().All("Coin").at(0)->GetEntity().guid;
  Rules()->AddProperty(EntitySettings::FindKind("Goal"));
  int x = 0;
  for (const char* all : {"Goal.collectTargets", "Goal.defeatTargets"}) {
    SCOPED_TRACE(all);
    Apply({{all, coin}}, *Rules());
    Put("Flag", x += 2);
    EXPECT_EQ(Goal(), "");
    Apply({{all, ""}}, *Rules());
  }
  // Else the game would be won at once.
  Apply({{"Goal.collectTargets", coin}}, *Rules());
  Erase(-2);
  EXPECT_EQ(Goal(), "Flag");
  Game().TapButton("Bring it back");
  EXPECT_EQ(Goal(), "");
  Erase(2);
  Erase(4);
  Erase(-2);
  EXPECT_EQ(Goal(), "");
  Put("Flag", x += 2);
  EXPECT_EQ(Goal(), "Flag 3");
  // Whoever moves the last one puts it elsewhere.
  const auto put = [&](int place) {
    Editor().SpawnInstance(Editor().library->entities.GetByGuid(coin), Vector3(float(place) + 0.5f, 0, 0.5f));
  };
  put(-4);
  EXPECT_EQ(Goal(), "");
  Erase(-4);
  EXPECT_EQ(Goal(), "Flag 3");
  OpenAgain();
  put(-2);
  EXPECT_EQ(Goal(), "");
  // What the maker chose himself stays.
  Choose(Game().All("Flag").at(0)->GetEntity().guid);
  Erase(-2);
  put(-4);
  EXPECT_EQ(Goal(), "Flag 3");
}

// Else nobody could win any more.
TEST_F(GoalTest, IsAFlagThatStands) {
  Put("Flag", 2);
  Put("Flag", 4);
  ASSERT_EQ(Goal(), "Flag");
  for (int visit = 0; visit < 2; ++visit) {
    SCOPED_TRACE(visit);
    Erase(2);
    EXPECT_EQ(Goal(), "Flag 2");
    Game().TapButton("Bring it back");
    EXPECT_EQ(Goal(), "Flag");
    OpenAgain();
  }
  Erase(2);
  Erase(4);
  EXPECT_EQ(Goal(), "");

  // With its world.
  auto& grid = *Game().app.scenes.FindFirst<WorldGrid>();
  grid.AddWorld({1, 0}, *Game().app.assets.Get<WorldTemplateCollection>()->templates.front());
  grid.ChangeToWorld({1, 0});
  Put("Flag", 2);
  EXPECT_EQ(Goal(), "Flag 3");
  grid.RemoveWorld({1, 0});
  EXPECT_EQ(Goal(), "");
  EXPECT_EQ(Game().Complaints(), "");
}

// Older games may name one that went with its world.
TEST_F(GoalTest, IsNoFlagThatIsGone) {
  Put("Flag", 2);
  Choose(Take("Flag")->guid);
  Put("Flag", 4);
  EXPECT_EQ(Goal(), "Flag 3");
}

TEST(ShelfTest, EachNewDoorWaitsForTheKeyThatWasMadeLast) {
  Play play(grounds[0]);
  EntityPtr keys[2], doors[2];
  for (int i = 0; i < 2; ++i) {
    keys[i] = play.Take("Key");
    doors[i] = play.Take("Door");
  }
  play.game.TapButton("Things");
  play.editor.SpawnInstance(doors[1], play.middle + Vector3(3, 0, 0));
  play.game.Selection().SetInstance(*play.game.All("Door").at(0), true);
  play.game.Run(0.3f);
  play.game.TapButton(EntitySettings::FindKind("SetActiveAfter")->Title());
  play.game.Run(0.5f);
  play.game.TakePicture("door-settings");
  play.game.TapButton("close");
  play.game.Run(0.5f);
  play.game.TapButton("Done");
  play.editor.DeleteInstance(*play.game.All("Door").at(0));

  play.Begin();
  const auto opens = [&](const EntityPtr& door, const EntityPtr& otherKey) {
    play.Place(otherKey, -6);  // lies there all the time
    const It it = &play.Place(door);
    play.Wait(0.3f);
    play.Touch(*it);
    const bool isOpen = !it->Object().IsActive();
    play.CleanUp();
    return isOpen;
  };
  for (int i = 0; i < 2; ++i) {
    SCOPED_TRACE(i);
    EXPECT_TRUE(opens(doors[i], keys[1 - i]));
    EXPECT_FALSE(opens(doors[i], keys[i]));
  }
}

// Nobody could collect another one, so the door would be open from the start.
TEST(ShelfTest, ANewDoorWaitsForAKeyThatStands) {
  Maker maker;
  const std::string key = maker.Put(maker.Take("Key"), {-4, 0, 0});
  maker.Take("Key");
  const std::string door = maker.Put(maker.Take("Door"), {4, 0, 0});
  maker.TryAndPublish([&] {
    maker.Wait(0.3f);
    const auto touch = [&](const std::string& thing) {
      Controller().GetGame().Player()->SetPosition(PlaceOf(Find(thing)));
      maker.Wait(0.2f);
    };
    touch(door);
    EXPECT_TRUE(Find(door)->Object().IsActive());
    touch(key);
    touch(door);
    EXPECT_FALSE(Find(door)->Object().IsActive());
  });
}

TEST(ShelfTest, ABlasterHurtsTheSameThingsInBoth) {
  Maker maker;
  const std::string blaster = maker.Put(maker.TakeWith("Scenery", {"WeaponRanged"}), {-3, 0, 0});
  const EntityPtr first = maker.Take("Ghost"), second = maker.TakeKit("Sleepy ghost");
  for (const EntityPtr& ghost : {first, second}) Apply({{"RelativeMovement.distance", 0}}, *ghost);
  const std::string ghosts[] = {maker.Put(first, {3, 0, 3}), maker.Put(second, {6, 0, 3})};
  std::vector<std::vector<bool>> hurt;
  maker.TryAndPublish([&] {
    Instance& hero = *Controller().GetGame().Player();
    hero.SetPosition(PlaceOf(Find(blaster)));
    maker.Wait(0.3f);
    hurt.emplace_back();
    for (const std::string& guid : ghosts) {
      const It ghost = Find(guid);
      const float before = Play::HealthOf(*ghost);
      hero.SetPosition(PlaceOf(ghost) - hero.GetTransform().Forward() * 2.5f);
      maker.Wait(0.5f);
      maker.Press(Engine::Key::E);
      maker.Wait(0.5f);
      hurt.back().push_back(!ghost || Play::HealthOf(*ghost) < before);
    }
  });
  ASSERT_EQ(hurt.size(), 2u);
  EXPECT_TRUE(hurt[0][0]);
  EXPECT_EQ(hurt[0], hurt[1]);
}

TEST(ShelfTest, LastWordsAreSaid) {
  Maker maker;
  const EntityPtr game = maker.editor.library->entities.GetFirstWithProperty<PropertyTagGame>();
  game->AddProperty(EntitySettings::FindKind("GameEndText"));
  Apply({{"GameEndText.text", "See you soon!"}}, *game);
  int run = 0;
  maker.TryAndPublish([&] {
    Controller().GetGame().WinGame();
    maker.Wait(2);
    maker.game.TakePicture("last-words-" + std::to_string(++run));
    EXPECT_TRUE(std::ranges::any_of(maker.game.app.scenes.FindAll<Engine::Label>(),
                                    [](const auto* label) { return label->Text() == "See you soon!"; }));
  });
}

// Null where he shows none in his hand.
const Engine::MeshRenderer* FindSword(const Instance& hero) {
  const auto slots = hero.Object().AllInChildren<InstancePropSlot>();
  const auto hand = std::ranges::find(slots, PropSlotType::WeaponMelee, &InstancePropSlot::type);
  if (hand == slots.end() || !(*hand)->Prop()) return nullptr;
  const auto* sword = (*hand)->Prop()->GetInChildren<Engine::MeshRenderer>();
  return sword && sword->IsEnabled() ? sword : nullptr;
}

void ExpectStroke(Maker& maker, const Instance& hero, const Engine::MeshRenderer& sword,
                  const std::string& picture) {
  const Vector3 before = sword.GetTransform().Forward();
  float swing = 0;
  hero.GetProperty<InstancePropertyWield>()->TryAttack(Controller().GetGame());
  for (int i = 0; i < 15; ++i) {
    maker.Wait(0.04f);
    swing = std::max(swing, Vector3::Angle(before, sword.GetTransform().Forward()));
    if (i == 5) maker.game.TakePicture(picture + "-strikes");
  }
  EXPECT_GT(swing, 30);
}

TEST(ShelfTest, APaintedHeroLooksWhereHeGoesAndShowsHisSword) {
  Maker maker;
  maker.Teach(maker.Hero(), "SkinSprite");
  const std::string sword = maker.Put(maker.TakeWith("Scenery", {"WeaponMelee"}), {-3, 0, 0});
  int run = 0;
  maker.TryAndPublish([&] {
    const It hero = Controller().GetGame().Player();
    hero->SetPosition(PlaceOf(Find(sword)));
    maker.Wait(0.4f);
    const Engine::MeshRenderer* held = FindSword(*hero);
    ASSERT_TRUE(held);
    const auto& eye = Engine::Camera::Main()->GetTransform();
    ++run;
    for (const bool goesLeft : {true, false}) {
      SCOPED_TRACE(goesLeft);
      maker.Press(goesLeft ? Engine::Key::A : Engine::Key::D, 0.5f);
      maker.game.TakePicture("painted-hero-" + std::to_string(run) + (goesLeft ? "-left" : "-right"));
      const auto& picture = *hero->Object().GetInChildren<Engine::SpriteRenderer>();
      EXPECT_EQ(picture.flipX, goesLeft);
      const Vector3 way = eye.InverseTransformDirection(held->WorldBounds().center - PlaceOf(hero));
      EXPECT_GT(goesLeft ? -way.x : way.x, 0.1f) << "it points to where he goes";
      EXPECT_LT(way.z, 0.1f) << "it is not behind him";
    }
    ExpectStroke(maker, *hero, *held, "painted-hero-" + std::to_string(run));
  });
}

TEST(ShelfTest, WhateverAHeroLooksLikeShowsHisSword) {
  Maker maker;
  const EntityPtr hero = maker.Hero(), sword = maker.TakeWith("Scenery", {"WeaponMelee"});
  Apply({{"SkinSimple.skinData", ModelSkin("sword")}}, *sword);
  const std::string place = maker.Put(sword, {-3, 0, 0});
  for (const ToyCharacter& look : DescribeToyCharacters()) {
    SCOPED_TRACE(look.key);
    Apply({{"SkinCharacter.skinData", CharacterSkin(look.key)}}, *hero);
    maker.game.TapButton("Try it");
    ASSERT_TRUE(maker.game.RunUntil([] { return Controller().IsRunning(); }));
    const It player = Controller().GetGame().Player();
    player->SetPosition(PlaceOf(Find(place)));
    maker.Wait(0.4f);
    maker.Press(Engine::Key::D, 0.5f);
    if (const Engine::MeshRenderer* held = FindSword(*player)) {
      maker.game.TakePicture("sword-" + look.key);
      ExpectStroke(maker, *player, *held, "sword-" + look.key);
    } else {
      ADD_FAILURE() << "no sword";
    }
    maker.game.TapButton("edit");
    maker.Wait(0.3f);
  }
}

// How a run sounds and ends is the same in both, too.
class EndsTest : public testing::Test {
 protected:
  static bool IsRunning() { return Controller().GetState() == RunState::Running; }
  const Engine::SceneObject* Says(std::string_view text) {
    for (const auto* label : maker.game.app.scenes.FindAll<Engine::Label>())
      if (label->IsLive() && label->Text() == text) return &label->Object();
    return nullptr;
  }
  template <class T>
  size_t CountLive() {
    const auto all = maker.game.app.scenes.FindAll<T>();
    return size_t(std::ranges::count_if(all, [](const T* each) { return each->IsLive(); }));
  }
  // While the hero talks and his thumb is on the stick.
  void End(Result result, const char* words, const char* jingle) {
    SCOPED_TRACE(words);
    Game& run = Controller().GetGame();
    ASSERT_TRUE(maker.game.RunUntil([] { return IsRunning(); }));
    EXPECT_GT(CountLive<GameJoystick>() + CountLive<ViewUIButton>(), 1u);
    run.ShowDialogue(*run.Player(), "This is a story that is long enough to stand out behind a card.", 9);
    maker.Wait(0.2f);
    Controller().EndGame(result);
    maker.Wait(0.5f);
    EXPECT_EQ(maker.game.CountSounds(jingle), 1);
    EXPECT_EQ(CountLive<GameJoystick>() + CountLive<ViewUIButton>(), 0u) << "nobody can play on";
    ASSERT_TRUE(Says(words));
    const Engine::SceneObject& speech = *Controller().stage->dialogueRoot;
    ASSERT_FALSE(speech.Children().empty());
    const auto edge = [](const Engine::SceneObject& element, int corner) {
      return Engine::RectTransform::Of(element)->WorldCorners()[size_t(corner)].y;
    };
    EXPECT_TRUE(speech.Require<Engine::OpacityGroup>().alpha == 0 ||
                edge(*speech.Children().back(), 0) > edge(*Says(words), 1));
  }
  Maker maker;
};

TEST_F(EndsTest, AreSeenAndHeardAlike) {
  maker.TryAndPublish([&] {
    End(Result::Win, "You did it!", "Win");
    Controller().StartAgain();
    maker.Wait(0.3f);
    EXPECT_FALSE(Says("You did it!"));
    End(Result::Lose, "Oh no!", "Lose");
    // What goes on behind it has had its say.
    maker.Wait(4);
    Controller().GetGame().Audio()->PlayClip(maker.game.app.assets.Get<Engine::AudioClip>("Chest"));
    maker.Wait(0.1f);
    EXPECT_EQ(maker.game.CountSounds("Chest"), 0);
  });
}

// Whatever goes on behind the card.
TEST_F(EndsTest, WhoHasLostIsLeftAloneAndGainsNothing) {
  const EntityPtr coin = maker.Take("Coin"), ghost = maker.Take("Ghost"), passer = maker.Take("Friend");
  maker.Teach(passer, "MoveForward");
  maker.TryAndPublish([&] {
    Game& run = Controller().GetGame();
    const It hero = run.Player();
    Controller().EndGame(Result::Lose);
    const Vector3 place = PlaceOf(hero);
    for (const float side : {2.0f, 3.2f, 4.4f, 5.6f})
      run.Spawn(run.Entities().GetByGuid(ghost->guid), place + Vector3(side, 0, 0));
    run.Spawn(run.Entities().GetByGuid(passer->guid), place + Vector3(0, 0, -2));
    maker.Wait(5);
    ASSERT_TRUE(hero);
    EXPECT_LT((PlaceOf(hero) - place).Length(), 0.2f)
        << "pushed on to " << PlaceOf(hero).x - place.x << ", " << PlaceOf(hero).y - place.y << ", "
        << PlaceOf(hero).z - place.z;
    const It beside = &run.Spawn(run.Entities().GetByGuid(coin->guid), PlaceOf(hero));
    maker.Wait(0.5f);
    EXPECT_TRUE(beside);
    EXPECT_EQ(run.score, 0);
  });
}

TEST_F(EndsTest, ATestThatCannotStartLeadsBack) {
  struct Broken final : IRuleProcessor {
    void Initialize(RuntimeLibrary&) override {}
    void ProcessRules(RuntimeLibrary&) override { throw Engine::Error("no room"); }
  };
  auto& rules = maker.editor.library->ruleProcessor;
  const auto working = std::exchange(rules, std::make_shared<Broken>());
  maker.game.TapButton("Try it");
  maker.Wait(0.5f);
  EXPECT_TRUE(Says("This game could not start."));
  maker.game.TakePicture("test-cannot-start");
  rules = working;
  maker.game.TapButton("edit");
  maker.Wait(0.3f);
  EXPECT_FALSE(Says("This game could not start."));
  maker.game.TapButton("Try it");
  EXPECT_TRUE(maker.game.RunUntil([] { return IsRunning(); }, 3));
}

TEST_F(EndsTest, EscapeLeavesATestThatIsOver) {
  maker.game.TapButton("Try it");
  End(Result::Win, "You did it!", "Win");
  maker.Press(Engine::Key::Escape);
  EXPECT_FALSE(Controller().IsGameInProgress());
  EXPECT_FALSE(Says("You did it!"));
}

TEST(ShelfTest, PortalsAreHeardInBoth) {
  Maker maker;
  auto& grid = *maker.game.app.scenes.FindFirst<WorldGrid>(true);
  const auto& kinds = maker.game.app.assets.Get<WorldTemplateCollection>()->templates;
  ASSERT_TRUE(grid.AddWorld(Engine::Vector2Int(1, 0), *kinds.front()));
  grid.ChangeToWorld(Engine::Vector2Int(0, 0));
  maker.game.Run(0.3f);
  const std::string portal = maker.game.All("Portal").at(0)->Guid();
  maker.TryAndPublish([&] {
    maker.Wait(1.2f);  // it opens a second after the start
    EXPECT_EQ(maker.game.CountSounds("Portal"), 0);
    Controller().GetGame().Player()->SetPosition(PlaceOf(Find(portal)));
    ASSERT_TRUE(maker.game.RunUntil([&] { return !Find(portal); }, 3));
    maker.Wait(0.05f);
    EXPECT_EQ(maker.game.CountSounds("Portal"), 1);
  });
}

TEST(ShelfTest, WhoComesBackOnATeleporterStaysThere) {
  Maker maker;
  const EntityPtr pad = maker.TakeWith("Scenery", {"Teleport"});
  Apply({{"Teleport.teleportTo", pad->guid}, {"Collisions.isTrigger", true}}, *pad);
  const Vector3 from(-4, 0, 0), to(4, 0, 0);
  for (const Vector3& place : {from, to}) maker.Put(pad, place);
  maker.Put(maker.Take("Checkpoint"), to);
  maker.TryAndPublish([&] {
    const auto hero = [] { return It(Controller().GetGame().Player()); };
    const auto expectAt = [&](Vector3 place, const char* why) {
      maker.Wait(0.8f);
      EXPECT_NEAR(PlaceOf(hero()).x, maker.middle.x + place.x, 0.5f) << why;
    };
    hero()->SetPosition(maker.middle + from);
    expectAt(to, "he was sent");
    hero()->SetPosition(maker.middle);
    maker.Wait(3);
    hero()->GetProperty<InstancePropertyHealth>()->SetHealth(0);
    ASSERT_TRUE(maker.game.RunUntil([] { return Controller().HasLoadedCheckpoint(); }, 5));
    expectAt(to, "he is back at the checkpoint");
    hero()->SetPosition(maker.middle + from);
    expectAt(to, "the pads still work");
  });
}

TEST(ShelfTest, EyesAreWhereAThingHasThem) {
  Play play(grounds[0]);
  const auto& world = play.game.Rooms().CurrentWorld();
  Apply({{"CameraConfig.type", "FirstPerson"}, {"CameraConfig.damping", 0}}, *world->CameraEntity());
  std::map<const char*, EntityPtr> things{{"Hero", play.Hero()}};
  for (const char* thing : {"Friend", "Crate", "Painting"}) things[thing] = play.Take(thing);
  play.Begin();
  Instance& camera = *play.Run().GetStage()->FindFirst(*world->CameraEntity());
  const auto& follow = EntitySettings::FindKind("CameraFollow");
  for (const auto& [name, entity] : things) {
    SCOPED_TRACE(name);
    const Instance& it = entity == play.Hero() ? play.Player() : play.Place(entity);
    for (const auto& property : camera.Properties())
      if (property->Guid() == follow->guid)
        property->SetParameter(EntitySettings::FindType("CameraFollow.followTarget")->guid,
                               RuleValue(Engine::Ref<Entity>(entity.get())));
    play.Wait(0.3f);
    play.game.TakePicture(std::string("eyes-of-") + name);
    const Vector3 eyes = camera.GetTransform().Position() - it.GetTransform().Position();
    EXPECT_GT(eyes.y, 0.6f);
    EXPECT_LT(eyes.y, 1.6f);
    EXPECT_NEAR(eyes.x, 0, 0.05f);
    EXPECT_TRUE(std::ranges::none_of(it.Object().AllInChildren<Engine::MeshRenderer>(), [](const auto* part) {
      return part->IsEnabled();
    })) << "nobody sees himself from inside";
  }
}

TEST(ShelfTest, TownsThatAreOlderThanTheirDiceCanBeBuiltAnew) {
  EditorGame game({}, "d2c70b5e-3a86-4f19-8e24-7b95c1f6e804");
  const auto& world = game.Rooms().CurrentWorld();
  const int& seed = dynamic_cast<const ILevelWithSeed&>(*world->Level()).seed;
  EXPECT_EQ(seed, 7) << "it stays as it is stored";
  game.TapButton("cloud");
  game.Run(0.5f);
  game.TakePicture("town-settings");
  const auto kind = EntitySettings::FindKind("WorldSeed");
  EXPECT_TRUE(std::ranges::any_of(game.Selection().Abilities(),
                                  [&](const auto& rule) { return rule->Title() == kind->Title(); }));
  PropertyState& dice = *world->WorldEntity()->GetPropertyState(*kind);
  dice.GetParameter(*EntitySettings::FindType("WorldSeed.seed"))->SetValue(RuleValue::Create(Number(5)));
  kind->UpdateInstance(*game.Selection().GetInstance(), dice);
  EXPECT_EQ(seed, 5);
  game.TakePicture("town-anew");
}

// On a phone that is held upright there is the least room.
TEST(ShelfTest, NewThingsOfTheScreenLeaveTheControlsFree) {
  EditorGame game;
  Engine::RenderWorld::Get().screenSize = {390, 844};
  game.Run(0.3f);
  game.TapButton("Screen");
  GameEditor& editor = *game.app.scenes.FindFirst<GameEditor>();
  const auto areaOf = [](const Instance& element) {
    const auto corners = Engine::RectTransform::Of(element.Object())->WorldCorners();
    return Engine::Rect::FromMinMax(corners[0].XY(), corners[2].XY());
  };
  for (const auto& prototype : editor.library->prototypes) {
    if (!prototype->HasProperty<PropertyTagUI>()) continue;
    SCOPED_TRACE(prototype->entityName);
    Instance& made = editor.SpawnInstance(editor.CreateEntity(*prototype), {});
    game.Run(0.1f);
    game.TakePicture("new-" + prototype->entityName);
    for (const char* control : {"Joystick", "Jump button", "Health bar"})
      EXPECT_FALSE(areaOf(made).Overlaps(areaOf(*game.All(control).at(0)))) << control;
    editor.DeleteViewInstance(made);
  }
}

TEST(ShelfTest, NewThingsOfTheScreenHideNoOthers) {
  EditorGame game;
  game.TapButton("Screen");
  const char* names[] = {"Score", "Clock", "Number", "Coins left"};
  for (const std::string_view name : names) {
    game.TapButton("More");
    if (name == "Coins left") {
      game.TapButton("From others");
      game.Run(1);
      game.TakePicture("screen-kits");
    }
    game.TapButton(name);
    game.Run(0.5f);
    game.TapButton("Done");
  }
  game.TakePicture("screen-counters");
  const auto heightOf = [&](const char* name) {
    return Engine::RectTransform::Of(game.All(name).at(0)->Object())->ScreenCenter().y;
  };
  for (size_t i = 1; i < std::size(names); ++i)
    EXPECT_GT(heightOf(names[i - 1]) - heightOf(names[i]), 38) << names[i];
}

}  // namespace
}  // namespace Kelbo
