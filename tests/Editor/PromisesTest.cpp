#include <gtest/gtest.h>

#include <set>

#include "Database/KitsDB.h"
#include "Editor/GameEditor.h"
#include "Editor/Kits/KitManager.h"
#include "Editor/SelectedInstanceData.h"
#include "Editor/WorldGrid.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/Guid.h"
#include "Engine/Scene/SceneManager.h"
#include "Entity/AttackProperties.h"
#include "Entity/EntitySettings.h"
#include "Entity/HealthProperties.h"
#include "Entity/InstanceSkin.h"
#include "Entity/NavigationProperties.h"
#include "Foundation/ObjectID.h"
#include "Runtime/Game.h"
#include "Runtime/GameController.h"
#include "Runtime/Inventory.h"
#include "Runtime/LevelBase.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/ScriptableCheckpoint.h"
#include "Runtime/Stage.h"
#include "Runtime/TagProperties.h"
#include "Storage/LevelData.h"
#include "tests/Editor/EditorGame.h"

// Everything ready-made does what its own text says, fresh from the library and in all
// kinds of levels. Whoever adds an ability or a thing adds a line to the tables.
namespace Kelbo {
namespace {

using Engine::Vector3;

// A flat level of each kind.
struct Ground {
  const char* kind;
  Vector3 middle;
};
const Ground grounds[] = {{"Voxel", {0.5f, 0, 0.5f}},
                          {"TopDown", {0, 0, 0}},
                          {"SideScrolling", {0, 0, 0}},
                          {"Edifice", {17, 0, 17}}};

std::unique_ptr<LevelData> MakeLevel(std::string_view kind) {
  constexpr int reach = 16;
  if (kind == "TopDown") {
    auto level = std::make_unique<TopDownLevelData>();
    for (int x = -reach; x <= reach; ++x)
      for (int z = -reach; z <= reach; ++z) level->tiles.tiles.push_back({Engine::Vector2Int(x, z), 1});
    return level;
  }
  if (kind == "SideScrolling") {
    auto level = std::make_unique<SideScrollingLevelData>();
    for (int x = -reach; x <= reach; ++x) level->tiles.tiles.push_back({Engine::Vector2Int(x, -1), 1});
    return level;
  }
  auto level = std::make_unique<EdificeLevelData>();
  level->size = Engine::Vector2Int(reach / 2, reach / 2);
  return level;
}

// What is learned in the editor is tried in one test play, one after the other: each thing
// comes when it is its turn, three steps beside the hero.
class Play {
 public:
  explicit Play(const Ground& ground) : middle(ground.middle) {
    if (ground.kind != std::string_view("Voxel")) Open(ground.kind);
  }

  // ---- In the editor
  std::shared_ptr<Entity> Take(const char* thing) {
    return editor.CreateEntity(*game.app.assets.Get<Entity>(thing));
  }
  void Teach(const std::shared_ptr<Entity>& entity, const char* ability) {
    const bool isHero = entity->HasProperty<PropertyTagPlayer>();
    Instance& learner =
        isHero ? *game.Edited().FindFirst(*entity) : editor.SpawnInstance(entity, middle + Vector3(3, 0, 0));
    const auto learning = editor.AddProperty(EntitySettings::FindKind(ability), &learner);
    ASSERT_TRUE(game.RunUntil([&] { return learning.IsDone(); }, 5));
    EXPECT_FALSE(learning.HasFailed());
    if (!isHero) editor.DeleteInstance(learner);
  }
  void Begin() {
    game.Edited().FindFirst(*Hero())->SetPosition(middle);
    game.Rooms().CurrentWorld()->AddOrUpdateInfo(*game.Edited().FindFirst(*Hero()));
    game.TapButton("Try it");
    ASSERT_TRUE(game.RunUntil([this] { return controller.IsRunning(); }));
    game.Run(0.5f);
    for (const auto& each : Run().GetStage()->Instances()) _first.insert(each.Get());
    CleanUp();
  }
  std::shared_ptr<Entity> Hero() const {
    return editor.library->entities.GetFirstWithProperty<PropertyTagPlayer>();
  }

  // ---- In the test
  Game& Run() { return controller.GetGame(); }
  Instance& Player() { return *Run().Player(); }
  Instance& Place(const std::shared_ptr<Entity>& entity, float x = 3) {
    return Run().Spawn(entity, middle + Vector3(x, 0, 0));
  }
  void Wait(float seconds) { game.Run(seconds); }
  void PutHero(Vector3 place) {
    Player().SetPosition(place);
    Wait(0.15f);
  }
  void Touch(const Instance& it) { PutHero(it.GetTransform().Position()); }
  void Press(Engine::Key key, float seconds = 0.1f) {
    Engine::ScriptedInput(game.app.System<Engine::Input>()).Press(key, seconds).Finish();
    Wait(0.2f);
  }
  static float HealthOf(const Instance& instance) {
    const auto* health = instance.GetProperty<InstancePropertyHealth>();
    return health ? health->Health() : 0;
  }
  int Count(const char* thing) {
    int count = 0;
    for (const auto& each : Run().GetStage()->Instances())
      count += each && !Run().GetStage()->IsDestroyed(each.Get()) &&
               each->GetEntity().Prototype() == game.app.assets.Get<Entity>(thing);
    return count;
  }
  // For the next one.
  void CleanUp() {
    const Stage::InstanceList all = Run().GetStage()->Instances();
    for (const auto& each : all)
      if (each && !_first.contains(each.Get())) Run().GetStage()->Destroy(*each);
    controller.checkpoint->Clear();
    Player().SetPosition(middle);
    Player().GetProperty<InstancePropertyHealth>()->SetHealth(3);
    Wait(0.3f);
  }
  EditorGame game;
  GameEditor& editor = *game.app.scenes.FindFirst<GameEditor>();
  GameController& controller = *game.app.assets.Get<GameControllerReference>()->Reference();
  const Vector3 middle;

 private:
  std::set<const Instance*> _first;  // what the game itself consists of

  void Open(const char* kind) {
    const auto library = game.app.assets.Get<RuntimeLibrary>();
    const auto level = MakeLevel(kind);
    level->guid = Engine::NewGuid();
    level->typeGuid = game.app.assets.Get<LevelType>(kind)->guid;
    library->AddCustomRuntime(game.Rooms().CreateLevel(*level, *library));
    WorldData data;
    game.Rooms().CurrentWorld()->WriteTo(data);
    for (InstanceData& instance : data.instances) instance.guid = Engine::NewGuid();
    data.guid = Engine::NewGuid();
    data.levelGuid = level->guid;
    data.position = Engine::Vector2Int(5, 5);
    const auto world = std::make_shared<World>();
    world->Initialize(data);
    world->ReadFrom(data, *library);
    if (kind == std::string_view("SideScrolling"))
      EntitySettings::Apply({{"CameraConfig.type", "SideScrolling"}}, *world->CameraEntity());
    game.Rooms().CurrentWorld()->RemoveInstances(*Hero());
    game.Rooms().AddWorld(world);
    game.app.scenes.FindFirst<WorldGrid>(true)->ChangeToWorld(Engine::Vector2Int(5, 5));
    game.Run(0.1f);
  }
};

// ---- The promises

struct Promise {
  const char* ability;
  const char* thing;  // that learns it
  std::function<void(Play&, const std::shared_ptr<Entity>&)> keep;
  EntitySettings::Settings settings = {};
};

using EntityPtr = std::shared_ptr<Entity>;

std::string Guid(const char* prototype) { return Engine::App::Current().assets.Get<Entity>(prototype)->guid; }

// Neither through the floor nor into the air.
void StaysOnGround(Play& play, const EntityPtr& entity) {
  const Engine::Ref<Instance> it = &play.Place(entity);
  play.Wait(1);
  ASSERT_TRUE(it);
  EXPECT_NEAR(it->GetTransform().Position().y, play.middle.y, 0.6f);
}
auto MovesBy(float least, float seconds) {
  return [=](Play& play, const EntityPtr& entity) {
    const Engine::Ref<Instance> it = &play.Place(entity);
    const Vector3 start = it->GetTransform().Position();
    float way = 0;
    for (float time = 0; time < seconds && it; time += 0.1f) {
      play.Wait(0.1f);
      if (it) way = std::max(way, Vector3::Distance(it->GetTransform().Position(), start));
    }
    EXPECT_GT(way, least);
    EXPECT_TRUE(!it || it->GetTransform().Position().y > play.middle.y - 0.6f);
  };
}
void RunsWithoutComplaint(Play& play, const EntityPtr& entity) {
  play.Place(entity);
  play.Wait(0.2f);
}
// Whoever needs the hero's touch gets it.
template <class Check>
auto WhenTouched(Check check) {
  return [=](Play& play, const EntityPtr& entity) {
    const Engine::Ref<Instance> it = &play.Place(entity);
    play.Wait(0.4f);
    ASSERT_TRUE(it) << "it went by itself";
    play.Touch(*it);
    check(play, it);
  };
}
using It = Engine::Ref<Instance>;

std::vector<Promise> Promises() {
  const auto strikes = [](Play& play, const EntityPtr& weapon) {
    play.Touch(play.Place(weapon));
    EXPECT_TRUE(play.game.app.assets.Get<Inventory>()->IsArmed());
    play.PutHero(play.middle);
    Instance& victim = play.Run().Spawn(play.editor.library->entities.GetByPrototypeGuid(Guid("Slime")),
                                        play.middle + play.Player().GetTransform().Forward() * 1.5f);
    const It hit = &victim;
    const float before = Play::HealthOf(victim);
    play.Press(Engine::Key::E);
    play.Wait(0.4f);
    EXPECT_TRUE(!hit || Play::HealthOf(*hit) < before);
  };
  const auto visible = [](const Instance& it) {
    return it.Object().IsActiveInHierarchy() && it.IsInstanceEnabled();
  };
  return {
      {"Controllable", "Coin", StaysOnGround},
      {"Wander", "Coin", MovesBy(0.5f, 2)},
      {"RelativeMovement", "Coin", MovesBy(1, 1)},
      {"Dash", "Coin", MovesBy(1, 4)},
      {"Jump", "Friend",
       [](Play& play, const EntityPtr& entity) {
         const Instance& it = play.Place(entity);
         play.Wait(0.5f);
         Engine::ScriptedInput(play.game.app.System<Engine::Input>()).Press(Engine::Key::Space).Finish();
         float top = 0;
         for (int i = 0; i < 10; ++i, play.Wait(0.05f)) top = std::max(top, it.GetTransform().Position().y);
         EXPECT_GT(top, play.middle.y + 0.5f);
       }},
      {"Control", "Friend",
       [](Play& play, const EntityPtr& entity) {
         const Instance& it = play.Place(entity);
         play.Wait(0.3f);
         play.Press(Engine::Key::D, 0.5f);
         EXPECT_GT(it.GetTransform().Position().x, play.middle.x + 3.5f);
       }},
      {"Pushable", "Coin", StaysOnGround},
      {"Movable", "Scenery", RunsWithoutComplaint},
      {"MoveForward", "Coin", MovesBy(1, 0.6f)},
      {"Yoyo", "Scenery",
       [](Play& play, const EntityPtr& entity) {
         const Instance& it = play.Place(entity);
         float lowest = 10, highest = -10;
         for (int i = 0; i < 30; ++i, play.Wait(0.1f)) {
           lowest = std::min(lowest, it.GetTransform().Position().y - play.middle.y);
           highest = std::max(highest, it.GetTransform().Position().y - play.middle.y);
         }
         EXPECT_GT(lowest, -0.2f);
         EXPECT_GT(highest, 1.5f);
       }},
      {"Rotate", "Scenery",
       [](Play& play, const EntityPtr& entity) {
         const Instance& it = play.Place(entity);
         const Vector3 before = it.GetTransform().Forward();
         play.Wait(0.5f);
         EXPECT_GT(Vector3::Angle(before, it.GetTransform().Forward()), 20);
       }},
      {"Navigation", "Friend",
       [](Play& play, const EntityPtr& entity) {
         Instance& it = play.Place(entity);
         play.Wait(0.3f);
         const Vector3 goal = play.middle + Vector3(6, 0, 0);
         it.GetProperty<InstancePropertyNavigation>()->SetDestination(goal);
         play.Wait(1.5f);
         EXPECT_LT(Vector3::Distance(it.GetTransform().Position(), goal), 1);
       }},
      {"NavigationObstacle", "Scenery", RunsWithoutComplaint},
      {"Health", "Scenery",
       [](Play& play, const EntityPtr& entity) {
         const It it = &play.Place(entity);
         it->GetProperty<InstancePropertyHealth>()->SetHealth(0);
         play.Wait(0.1f);
         EXPECT_FALSE(it);
       }},
      {"Damager", "Scenery",
       WhenTouched([](Play& play, const It&) { EXPECT_LT(Play::HealthOf(play.Player()), 3); })},
      {"Healer", "Scenery",
       [](Play& play, const EntityPtr& entity) {
         play.Player().GetProperty<InstancePropertyHealth>()->SetHealth(1);
         play.Touch(play.Place(entity));
         EXPECT_GT(Play::HealthOf(play.Player()), 1);
       }},
      {"Explode", "Crate", WhenTouched([](Play&, const It& it) { EXPECT_FALSE(it); })},
      {"Wield", "Hero",
       [](Play& play, const EntityPtr&) { EXPECT_TRUE(play.Player().GetProperty<InstancePropertyWield>()); }},
      {"ShootProjectile", "Hero",
       [](Play& play, const EntityPtr&) {
         EXPECT_TRUE(play.Player().GetProperty<InstancePropertyShootProjectile>());
       }},
      {"Turret", "Scenery",
       [](Play& play, const EntityPtr& entity) {
         play.Place(entity);
         play.Wait(2.2f);
         EXPECT_GT(play.Count("Ball"), 0);
       }},
      {"HealthTimer",
       "Scenery",
       [](Play& play, const EntityPtr& entity) {
         const Instance& it = play.Place(entity);
         play.Wait(0.6f);
         EXPECT_EQ(Play::HealthOf(it), 3) << "its time is not over yet";
         play.Wait(0.6f);
         EXPECT_EQ(Play::HealthOf(it), 2);
       },
       {{"HealthTimer.amount", -1}, {"HealthTimer.interval", 1}}},
      {"Drown", "Scenery",
       [](Play& play, const EntityPtr& entity) {
         Instance& it = play.Place(entity);
         it.SetPosition(play.middle + Vector3(3, -3, 0));
         play.Wait(1.3f);
         EXPECT_EQ(Play::HealthOf(it), 2);
       }},
      {"Fall", "Scenery",
       [](Play& play, const EntityPtr& entity) {
         const It it = &play.Place(entity);
         it->SetPosition(play.middle + Vector3(3, -12, 0));
         play.Wait(0.2f);
         EXPECT_FALSE(it);
       }},
      {"Lifetime",
       "Scenery",
       [](Play& play, const EntityPtr& entity) {
         const It it = &play.Place(entity);
         play.Wait(0.7f);
         EXPECT_TRUE(it);
         play.Wait(0.5f);
         EXPECT_FALSE(it);
       },
       {{"Lifetime.time", 1}}},
      {"Collectable", "Scenery", WhenTouched([](Play& play, const It& it) {
         EXPECT_FALSE(it);
         EXPECT_GT(play.Run().score, 0);
       })},
      {"WeaponMelee", "Scenery", strikes},
      {"WeaponRanged", "Scenery", strikes},
      {"Checkpoint", "Scenery",
       WhenTouched([](Play& play, const It&) { EXPECT_TRUE(play.controller.checkpoint->HasCheckpoint()); })},
      {"Dialogue", "Scenery", WhenTouched([](Play& play, const It&) {
         EXPECT_FALSE(play.Run().GetStage()->dialogueRoot->Children().empty());
       })},
      {"Spawn", "Scenery",
       [](Play& play, const EntityPtr& entity) {
         play.Place(entity);
         play.Wait(3.3f);
         EXPECT_GT(play.Count("Coin"), 0);
       }},
      {"SwapEntitiesOnCollision",
       "Scenery",
       [](Play& play, const EntityPtr& entity) {
         const Instance& it = play.Place(entity);
         play.Place(play.editor.library->entities.GetByPrototypeGuid(Guid("Crate")), 6);
         play.Touch(it);
         EXPECT_EQ(play.Count("Crate"), 0);
         EXPECT_GT(play.Count("Heart"), 0);
       },
       {{"SwapEntitiesOnCollision.targetEntity", Guid("Crate")},
        {"SwapEntitiesOnCollision.replaceWithEntity", Guid("Heart")}}},
      {"SetVisibilityOnCollision",
       "Scenery",
       [visible](Play& play, const EntityPtr& entity) {
         const Instance& it = play.Place(entity);
         Instance& secret = play.Place(play.editor.library->entities.GetByPrototypeGuid(Guid("Heart")), 6);
         secret.SetInstanceEnabled(false);  // as by the editor's eye
         play.Touch(it);
         EXPECT_TRUE(visible(secret));
         play.PutHero(play.middle);
         play.Touch(it);
         EXPECT_FALSE(visible(secret));
       },
       {{"SetVisibilityOnCollision.targetEntity", Guid("Heart")}}},
      {"SetActiveAfter",
       "Scenery",
       [visible](Play& play, const EntityPtr& entity) {
         Instance& crate = play.Place(play.editor.library->entities.GetByPrototypeGuid(Guid("Crate")), 6);
         const Instance& it = play.Place(entity);
         play.Wait(0.2f);
         EXPECT_FALSE(visible(it));
         play.Run().GetStage()->Destroy(crate);
         play.Wait(0.2f);
         EXPECT_TRUE(visible(it));
       },
       {{"SetActiveAfter.defeatTargets", Guid("Crate")}}},
      {"Teleport",
       "Scenery",
       [](Play& play, const EntityPtr& entity) {
         const Instance& it = play.Place(entity);
         play.Place(play.editor.library->entities.GetByPrototypeGuid(Guid("Heart")), 8);
         play.Touch(it);
         EXPECT_GT(play.Player().GetTransform().Position().x, play.middle.x + 6);
       },
       {{"Teleport.teleportTo", Guid("Heart")}}},
      {"SkinSimple", "Friend", RunsWithoutComplaint},
      {"SkinCharacter", "Crate", RunsWithoutComplaint},
      {"SkinParticle", "Coin", RunsWithoutComplaint},
      {"SkinSprite", "Coin", RunsWithoutComplaint},
      {"TrailRenderer", "Coin", RunsWithoutComplaint},
      {"Effects", "Scenery", RunsWithoutComplaint},
      {"Audio", "Scenery", RunsWithoutComplaint},
      {"Animation", "Scenery", RunsWithoutComplaint},
      {"Props", "Friend", RunsWithoutComplaint},
      {"PerAxisOffset", "Coin", RunsWithoutComplaint},
      {"PerAxisRotation", "Coin", RunsWithoutComplaint},
      {"PerAxisScale", "Coin", RunsWithoutComplaint},
      {"Collisions", "Scenery", RunsWithoutComplaint},
      {"Tags", "Scenery", RunsWithoutComplaint},
      {"ExecutionOrder", "Scenery", RunsWithoutComplaint},
  };
}

// They are about the whole game, and have tests of their own.
const std::set<std::string> ofTheGame = {"Goal", "GameTimer", "GameEndText"};

class PromisesTest : public testing::TestWithParam<Ground> {};

TEST_P(PromisesTest, AbilitiesDoWhatTheySay) {
  Play play(GetParam());
  const auto hero = play.Hero();
  for (const char* other : {"Slime", "Crate", "Heart"}) play.Take(other);
  const std::vector<Promise> promises = Promises();
  std::vector<EntityPtr> learned;
  for (const Promise& promise : promises) {
    SCOPED_TRACE(promise.ability);
    learned.push_back(promise.thing == std::string_view("Hero") ? hero : play.Take(promise.thing));
    play.Teach(learned.back(), promise.ability);
    EntitySettings::Apply(promise.settings, *learned.back());
  }
  EXPECT_EQ(play.game.Complaints(), "");
  play.Begin();
  play.game.TakePicture(std::string("promises-") + GetParam().kind);
  for (size_t i = 0; i < promises.size(); ++i) {
    SCOPED_TRACE(promises[i].ability);
    const size_t complaints = play.game.Complaints().size();
    promises[i].keep(play, learned[i]);
    ASSERT_EQ(play.controller.GetResult(), Result::InProgress);
    play.CleanUp();
    EXPECT_EQ(play.game.Complaints().substr(complaints), "");
  }
}

TEST_P(PromisesTest, ThingsDoWhatTheySay) {
  Play play(GetParam());
  const auto visible = [](const It& it) { return it && it->Object().IsActiveInHierarchy(); };
  const std::map<std::string, std::function<void(Play&, const EntityPtr&)>> promises = {
      {"Coin", WhenTouched([](Play& p, const It& it) { EXPECT_TRUE(!it && p.Run().score > 0); })},
      {"Key", WhenTouched([](Play&, const It& it) { EXPECT_FALSE(it); })},
      {"Heart", WhenTouched([](Play&, const It& it) { EXPECT_FALSE(it); })},
      {"Flag",
       WhenTouched([](Play& p, const It&) { EXPECT_TRUE(p.controller.checkpoint->HasCheckpoint()); })},
      {"Slime", MovesBy(0.3f, 1)},
      {"Ghost", MovesBy(1, 1)},
      {"Friend", WhenTouched([](Play& p, const It&) {
         EXPECT_FALSE(p.Run().GetStage()->dialogueRoot->Children().empty());
       })},
      {"Platform", MovesBy(1, 1.5f)},
      {"Crate", StaysOnGround},
      {"Door",
       [&](Play& p, const EntityPtr& door) {
         const It first = &p.Place(door, 3), second = &p.Place(door, 7);
         p.Wait(0.3f);
         EXPECT_TRUE(visible(first) && visible(second));
         p.Touch(*first);
         EXPECT_TRUE(!visible(first) && visible(second)) << "each opens for itself";
       }},
      {"Spikes", WhenTouched([](Play& p, const It&) { EXPECT_LT(Play::HealthOf(p.Player()), 3); })},
      {"Ball",
       [](Play& p, const EntityPtr& ball) {
         const It it = &p.Run().Spawn(*ball, p.middle + Vector3(3, 0.5f, 0), Vector3(0, 270, 0));
         p.Wait(0.8f);
         EXPECT_FALSE(it);
         EXPECT_LT(Play::HealthOf(p.Player()), 3);
       }},
      {"Scenery", RunsWithoutComplaint},
      {"Painting", RunsWithoutComplaint},
      {"My model", RunsWithoutComplaint},
      {"Sign", RunsWithoutComplaint},
      {"Picture", RunsWithoutComplaint},
  };
  // A second one of each: it must mean itself, not the first.
  std::map<std::string, EntityPtr> things;
  for (const auto& [name, keep] : promises)
    for (int i = 0; i < 2; ++i) things[name] = play.Take(name.c_str());
  play.Begin();
  for (const auto& [name, keep] : promises) {
    SCOPED_TRACE(name);
    keep(play, things[name]);
    ASSERT_EQ(play.controller.GetResult(), Result::InProgress);
    play.CleanUp();
  }
  EXPECT_EQ(play.game.Complaints(), "");
  for (const auto& prototype : play.editor.library->prototypes)
    if (prototype->categoryID && !prototype->HasProperty<PropertyTagUI>()) {
      EXPECT_TRUE(promises.contains(prototype->entityName)) << prototype->entityName << " promises nothing";
    }
}

TEST_P(PromisesTest, KitsDoWhatTheySay) {
  Play play(GetParam());
  const auto reading = KitsDB::GetPublicKits();
  play.game.Run(0.5f);
  const auto use = [&](std::string_view name) {
    for (const KitData& kit : reading.Result()) {
      if (kit.name != name) continue;
      const auto applying = play.game.app.scenes.FindFirst<KitManager>()->ApplyKit(kit.guid);
      play.game.Run(0.5f);
      return play.editor.library->entities.GetByGuid(applying.Result().guid);
    }
    throw Engine::MissingObjectError("There is no such kit.");
  };
  const EntityPtr slime = use("Squashy slime");
  const EntityPtr counter = use("Coins left");
  play.game.TapButton("Done");  // with the counter
  // The coins come later.
  const EntityPtr coin = play.Take("Coin");
  play.Begin();
  for (const float x : {6.0f, 7.0f, 8.0f}) play.Place(coin, x);
  play.Wait(0.3f);
  const std::string number = EntitySettings::FindType("UINumber.number")->guid;
  std::string shown;
  for (const auto& property : play.Run().GetStage()->FindFirst(*counter)->Properties())
    if (property->GetParameters().Contains(number)) shown = property->GetParameter(number).ToText();
  EXPECT_EQ(shown, "3");

  const It it = &play.Place(slime);
  play.Wait(0.3f);
  ASSERT_TRUE(it);
  play.PutHero(it->GetTransform().Position() + Vector3(0, 1.5f, 0));
  play.Wait(0.6f);
  EXPECT_FALSE(it) << "it was jumped on";
  EXPECT_EQ(Play::HealthOf(play.Player()), 3);
  EXPECT_EQ(play.game.Complaints(), "");
}

// What can be walked through stands on the ground, also where it walks or can be pushed.
TEST_P(PromisesTest, WhatCanBeWalkedThroughStaysOnTheGround) {
  Play play(GetParam());
  std::vector<EntityPtr> things;
  for (const char* thing : {"Slime", "Ghost", "Friend", "Crate"}) {
    things.push_back(play.Take(thing));
    EntitySettings::Apply({{"Collisions.isTrigger", true}}, *things.back());
  }
  EntitySettings::Apply({{"Collisions.isTrigger", true}}, *play.Hero());
  play.Begin();
  for (const EntityPtr& thing : things) {
    SCOPED_TRACE(thing->entityName);
    StaysOnGround(play, thing);
    play.CleanUp();
  }
  EXPECT_NEAR(play.Player().GetTransform().Position().y, play.middle.y, 0.5f);
}

INSTANTIATE_TEST_SUITE_P(Levels, PromisesTest, testing::ValuesIn(grounds),
                         [](const auto& info) { return std::string(info.param.kind); });

TEST(PromisesTableTest, EveryAbilityHasALine) {
  EditorGame game;
  std::set<std::shared_ptr<Property>> promised;
  for (const Promise& promise : Promises()) promised.insert(EntitySettings::FindKind(promise.ability));
  for (const std::string& kind : ofTheGame) promised.insert(EntitySettings::FindKind(kind));
  for (const auto& property : game.app.assets.Get<RuntimeLibrary>()->GetRuntimes<Property>())
    if (property->HasCategory() && !property->IsHidden() &&
        property->categoryID->displayName != "Your own rules") {
      EXPECT_TRUE(promised.contains(property)) << property->handlerName << " promises nothing";
    }
}

}  // namespace
}  // namespace Kelbo
