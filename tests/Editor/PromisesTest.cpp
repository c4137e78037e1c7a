/*
 * Holds tables that pair ready-made abilities, things and kits with a check of what they promise,
 * and plays them through on each kind of ground. A test takes and teaches everything in the editor
 * first, then calls `Begin`, and runs one check after another in the same game with `CleanUp` in
 * between. The checks place their own instances and must leave the game undecided, or the rest
 * could not run. Further tests compare the stage before and after a change of world and a loaded
 * checkpoint, and make sure that the tables leave nothing out.
 */
#include "Behaviours/AttackProperties.h"
#include "Behaviours/InstanceSkin.h"
#include "Behaviours/NavigationProperties.h"
#include "Database/KitsDB.h"
#include "Editor/Kits/KitManager.h"
#include "Engine/Rendering/Visual.h"
#include "Foundation/ObjectID.h"
#include "Runtime/Inventory.h"
#include "tests/Editor/AbilityPlay.h"

// Everything ready-made does what its own text says, fresh from the library and in all
// kinds of levels. Whoever adds an ability or a thing adds a line to the tables.
namespace Kelbo {
namespace {

// ---- The promises

struct Promise {
  // Names the kind for both `Play::Teach` and `EntitySettings::FindKind`, so it has to be the name
  // the library knows.
  const char* ability;
  const char* thing;  // that learns it
  // Called in the running game with the entity that has learned the ability. It places the
  // instances it needs itself.
  std::function<void(Play&, const std::shared_ptr<Entity>&)> keep;
  // Applied after teaching, since these are parameters of the ability just learned. Left empty,
  // the ability keeps the values it came with.
  EntitySettings::Settings settings = {};
};

// Neither through the floor nor into the air.
void StaysOnGround(Play& play, const EntityPtr& entity) {
  // A `Ref` turns empty when its instance is destroyed, so the assertion below catches a thing
  // that vanished before its position is read.
  const Engine::Ref<Instance> it = &play.Place(entity);
  play.Wait(1);
  ASSERT_TRUE(it);
  EXPECT_NEAR(it->GetTransform().Position().y, play.middle.y, 0.6f);
}
void FallsToGround(Play& play, const EntityPtr& entity) {
  const Engine::Ref<Instance> it = &play.Run().Spawn(entity, play.middle + Vector3(3, 2, 0));
  play.Wait(1.5f);
  ASSERT_TRUE(it);
  EXPECT_NEAR(it->GetTransform().Position().y, play.middle.y, 0.6f);
}
// Builds a check that keeps the greatest distance from the start, not the last one. A lift that
// goes out by 2 and comes back has still moved by 2. Sampling ends early if the thing destroys
// itself; what it covered until then counts.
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
// Expects nothing itself. The calling test looks at the game's complaints afterwards, so it is of
// use only where that happens.
void RunsWithoutComplaint(Play& play, const EntityPtr& entity) {
  play.Place(entity);
  play.Wait(0.2f);
}
// Whoever needs the hero's touch gets it.
template <class Check>
auto WhenTouched(Check check) {
  // The wait before the touch makes sure that it is the touch that does it: a thing that goes by
  // itself within 0.4 seconds fails. `check` may receive an empty reference, as many things are
  // gone after the touch.
  return [=](Play& play, const EntityPtr& entity) {
    const Engine::Ref<Instance> it = &play.Place(entity);
    play.Wait(0.4f);
    ASSERT_TRUE(it) << "it went by itself";
    play.Touch(*it);
    check(play, it);
  };
}

std::vector<Promise> Promises() {
  // Shared by both weapons. The hero picks the weapon up by touching it, returns to the middle and
  // strikes a slime 1.5 units ahead, in the direction the hero faces.
  const auto strikes = [](Play& play, const EntityPtr& weapon) {
    play.Touch(play.Place(weapon));
    EXPECT_TRUE(play.game.app.assets.Get<Inventory>()->IsArmed());
    play.PutHero(play.middle);
    // Found by its prototype, so a test using this table has to take a slime, a crate and a heart
    // before the game begins.
    Instance& victim = play.Run().Spawn(play.editor.library->entities.GetByPrototypeGuid(Guid("Slime")),
                                        play.middle + play.Player().GetTransform().Forward() * 1.5f);
    const It hit = &victim;
    const float before = Play::HealthOf(victim);
    play.Press(Engine::Key::E);
    play.Wait(0.4f);
    // A slime that died from the blow is an empty reference, and that counts as a hit.
    EXPECT_TRUE(!hit || Play::HealthOf(*hit) < before);
  };
  const auto visible = [](const Instance& it) {
    return it.Object().IsActiveInHierarchy() && it.IsInstanceEnabled();
  };
  return {
      {"Controllable", "Coin", FallsToGround},
      {"Wander", "Coin", MovesBy(0.5f, 2)},
      {"RelativeMovement", "Coin", MovesBy(1, 1)},
      {"Dash", "Coin", MovesBy(1, 4)},
      {"Jump", "Friend",
       [](Play& play, const EntityPtr& entity) {
         const Instance& it = play.Place(entity);
         play.Wait(0.5f);
         Engine::ScriptedInput(play.game.app.System<Engine::Input>()).Press(Engine::Key::Space).Finish();
         float top = 0;
         // The wait is part of the loop's step, so ten heights are read over half a second and the
         // highest is kept. A single reading could miss the top of the jump.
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
      {"Pushable", "Coin", FallsToGround},
      {"Movable", "Scenery", RunsWithoutComplaint},
      {"MoveForward", "Coin", MovesBy(1, 0.6f)},
      {"Yoyo", "Scenery",
       [](Play& play, const EntityPtr& entity) {
         const Instance& it = play.Place(entity);
         // The limits start beyond any expected height, so the first reading replaces both. Thirty
         // readings cover three seconds, in which it has to rise above 1.5 without sinking more
         // than 0.2 into the ground.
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
         // Lowered first, since the gain would not show on a hero with full health.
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
         // The interval is 1 second and the amount -1: after 0.6 seconds the health is still 3,
         // after 1.2 seconds one interval has passed and it is 2.
         play.Wait(0.6f);
         EXPECT_EQ(Play::HealthOf(it), 3) << "its time is not over yet";
         play.Wait(0.6f);
         EXPECT_EQ(Play::HealthOf(it), 2);
       },
       {{"HealthTimer.amount", -1}, {"HealthTimer.interval", 1}}},
      {"Drown", "Scenery",
       [](Play& play, const EntityPtr& entity) {
         Instance& it = play.Place(entity);
         // Three units below the ground. The exact 2 asks for one loss within 1.3 seconds, neither
         // none nor two.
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
         // With a lifetime of 1 second it is still there at 0.7 and gone at 1.2.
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
         // The hero has to leave first, or the next touch would be no new collision. The first one
         // shows the hidden heart, the second hides it again.
         play.PutHero(play.middle);
         play.Touch(it);
         EXPECT_FALSE(visible(secret));
       },
       {{"SetVisibilityOnCollision.targetEntity", Guid("Heart")}}},
      {"SetActiveAfter",
       "Scenery",
       [visible](Play& play, const EntityPtr& entity) {
         // The crate is on the stage before the thing, so there is a target left to defeat and the
         // thing stays hidden. Destroying the crate stands for its defeat.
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
         // The heart stands at 8. Anything beyond 6 counts as arrived, because the hero need not
         // land exactly on it.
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
      {"InstanceMetadata", "Scenery", RunsWithoutComplaint},
      {"ExecutionOrder", "Scenery", RunsWithoutComplaint},
  };
}

// They are about the whole game, and have tests of their own.
const std::set<std::string> ofTheGame = {"Goal", "GameTimer", "GameEndText"};

// Each test of this suite runs once for each entry of `grounds`, with a new `Play` every time.
class PromisesTest : public testing::TestWithParam<Ground> {};

TEST_P(PromisesTest, AbilitiesDoWhatTheySay) {
  Play play(GetParam());
  const auto hero = play.Hero();
  for (const char* other : {"Slime", "Crate", "Heart"}) play.Take(other);
  const std::vector<Promise> promises = Promises();
  // Runs parallel to `promises`: `learned[i]` is the entity that was taught `promises[i]`.
  std::vector<EntityPtr> learned;
  for (const Promise& promise : promises) {
    SCOPED_TRACE(promise.ability);
    // Each row takes a new entity, so abilities do not mix; only the hero's rows share one. The
    // `string_view` is needed because comparing two `const char*` would compare addresses.
    learned.push_back(promise.thing == std::string_view("Hero") ? hero : play.Take(promise.thing));
    play.Teach(learned.back(), promise.ability);
    EntitySettings::Apply(promise.settings, *learned.back());
  }
  // Checked before the game begins, so that trouble from teaching is not blamed on the first
  // ability played.
  EXPECT_EQ(play.game.Complaints(), "");
  play.Begin();
  play.game.TakePicture(std::string("promises-") + GetParam().kind);
  for (size_t i = 0; i < promises.size(); ++i) {
    SCOPED_TRACE(promises[i].ability);
    // Complaints pile up in one text. Remembering its length lets the comparison below see only
    // what this row added.
    const size_t complaints = play.game.Complaints().size();
    promises[i].keep(play, learned[i]);
    // A game won or lost by one row would make all later rows fail for no reason of their own, so
    // the test stops here.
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
      {"Flag", RunsWithoutComplaint},  // whoever touches it wins: see ShelfTest
      {"Checkpoint",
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
         // Two doors from one entity and one key, on the other side of the hero. Touching without
         // the key opens nothing, taking the key alone opens nothing, and touching again opens
         // only the door that was touched.
         const It first = &p.Place(door, 3), second = &p.Place(door, 7);
         const Instance& key = p.Place(p.editor.library->entities.GetByPrototypeGuid(Guid("Key")), -3);
         p.Wait(0.3f);
         p.Touch(*first);
         EXPECT_TRUE(visible(first) && visible(second)) << "it wants its key";
         p.Touch(key);
         EXPECT_TRUE(visible(first) && visible(second));
         p.Touch(*first);
         EXPECT_TRUE(!visible(first) && visible(second)) << "each opens for itself";
       }},
      {"Spikes", WhenTouched([](Play& p, const It&) { EXPECT_LT(Play::HealthOf(p.Player()), 3); })},
      {"Ball",
       [](Play& p, const EntityPtr& ball) {
         // Starts 3 units to the side at half a unit's height, turned so that it flies back to the
         // hero. It has to hurt the hero and be gone within 0.8 seconds.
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
      {"Marker",
       [](Play& p, const EntityPtr& marker) {
         EXPECT_TRUE(p.Place(marker).Object().AllInChildren<Engine::Visual>().empty())
             << "players see nothing";
       }},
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
  // The table is checked against the library: each prototype with a category needs a line, except
  // those tagged for the interface.
  for (const auto& prototype : play.editor.library->prototypes)
    if (prototype->categoryID && !prototype->HasProperty<PropertyTagUI>()) {
      EXPECT_TRUE(promises.contains(prototype->entityName)) << prototype->entityName << " promises nothing";
    }
}

TEST_P(PromisesTest, KitsDoWhatTheySay) {
  Play play(GetParam());
  // Only starts the reading. The half second run next lets it finish before `Result` is asked for.
  const auto reading = KitsDB::GetPublicKits();
  play.game.Run(0.5f);
  // Reads the number that an interface element shows: it searches the element's properties for the
  // one with the parameter `UINumber.number`. If none has it, the text is "nothing", on which the
  // stopwatch's `std::stof` throws.
  const auto numberOn = [](Play& p, const EntityPtr& element) {
    const std::string number = EntitySettings::FindType("UINumber.number")->guid;
    for (const auto& property : p.Run().GetStage()->FindFirst(*element)->Properties())
      if (property->GetParameters().Contains(number)) return property->GetParameter(number).ToText();
    return std::string("nothing");
  };
  const std::map<std::string, std::function<void(Play&, const EntityPtr&)>> promises = {
      {"Squashy slime",
       [](Play& p, const EntityPtr& slime) {
         const It it = &p.Place(slime);
         p.Wait(0.3f);
         ASSERT_TRUE(it);
         // Dropped from 1.5 units above, so the hero lands on the slime instead of running into
         // it. The health must stay at 3, as a jump is not to hurt the hero.
         p.PutHero(it->GetTransform().Position() + Vector3(0, 1.5f, 0));
         p.Wait(0.6f);
         EXPECT_FALSE(it) << "it was jumped on";
         EXPECT_EQ(Play::HealthOf(p.Player()), 3);
       }},
      {"Sleepy ghost",
       [](Play& p, const EntityPtr& ghost) {
         // Seven units away the ghost has to stay put. Then the hero comes as near as three units,
         // and the ghost must have come more than one unit closer after 0.6 seconds.
         const It it = &p.Place(ghost, 7);
         p.Wait(0.8f);
         EXPECT_NEAR(it->GetTransform().Position().x, p.middle.x + 7, 0.5f) << "it sleeps";
         p.PutHero(p.middle + Vector3(4, 0, 0));
         p.Wait(0.6f);
         EXPECT_LT(it->GetTransform().Position().x, p.middle.x + 6);
       }},
      {"Campfire",
       [](Play& p, const EntityPtr& fire) {
         // Placed beside the hero without a touch: being near the fire has to be enough to heal.
         p.Place(fire, 1.2f);
         p.Player().GetProperty<InstancePropertyHealth>()->SetHealth(1);
         p.Wait(1.3f);
         EXPECT_GT(Play::HealthOf(p.Player()), 1);
       }},
      {"Trampoline",
       [](Play& p, const EntityPtr& trampoline) {
         p.Touch(p.Place(trampoline));
         p.Wait(0.3f);
         EXPECT_GT(p.Player().GetTransform().Position().y, p.middle.y + 1.5f);
         // Time for the hero to come down again before the next kit has its turn.
         p.Wait(2);
       }},
      {"Chatty robot", WhenTouched([](Play& p, const It&) {
         EXPECT_FALSE(p.Run().GetStage()->dialogueRoot->Children().empty());
       })},
      {"Treasure chest", WhenTouched([](Play& p, const It& it) {
         EXPECT_FALSE(it);
         EXPECT_GE(p.Run().score, 50);
       })},
      {"Snowman", StaysOnGround},
      {"Rocket", StaysOnGround},
      {"Stopwatch",
       [&](Play& p, const EntityPtr& watch) {
         p.Wait(1);
         // A display may round: 12 shown at 12.4 seconds passes, a clock that stands still at 0
         // does not.
         EXPECT_NEAR(std::stof(numberOn(p, watch)), p.Run().elapsedTime, 0.6f);
       }},
      {"Coins left",
       [&](Play& p, const EntityPtr& counter) {
         // The coins came into the game after it.
         const EntityPtr coin = p.editor.library->entities.GetByPrototypeGuid(Guid("Coin"));
         for (const float x : {6.0f, 7.0f, 8.0f}) p.Place(coin, x);
         p.Wait(0.3f);
         EXPECT_EQ(numberOn(p, counter), "3");
       }},
  };
  std::map<std::string, EntityPtr> made;
  for (const KitData& kit : reading.Result()) {
    // Applying takes frames, too. The result carries the GUID of the entity that was made, by
    // which the library finds it.
    const auto applying = play.game.app.scenes.FindFirst<KitManager>()->ApplyKit(kit.guid);
    play.game.Run(0.5f);
    made[kit.name] = play.editor.library->entities.GetByGuid(applying.Result().guid);
    if (made[kit.name]->HasProperty<PropertyTagUI>()) play.game.TapButton("Done");
  }
  // The "Coins left" check looks the coin up in the library, so it has to be there before the game
  // begins.
  play.Take("Coin");
  play.Begin();
  for (const auto& [name, entity] : made) {
    SCOPED_TRACE(name);
    const auto promise = promises.find(name);
    ASSERT_NE(promise, promises.end()) << "it promises nothing";
    promise->second(play, entity);
    ASSERT_EQ(play.controller.GetResult(), Result::InProgress);
    play.CleanUp();
  }
  // The loop has shown that each kit made has a promise. Equal sizes show the reverse, that each
  // promise has its kit.
  EXPECT_EQ(made.size(), promises.size());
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
  // The hero is made passable as well, and its height is checked at the end, after all the others
  // had their turn.
  EntitySettings::Apply({{"Collisions.isTrigger", true}}, *play.Hero());
  play.Begin();
  for (const EntityPtr& thing : things) {
    SCOPED_TRACE(thing->entityName);
    StaysOnGround(play, thing);
    play.CleanUp();
  }
  EXPECT_NEAR(play.Player().GetTransform().Position().y, play.middle.y, 0.5f);
}

// What players would see of everything on the stage, by its GUID.
std::map<std::string, std::string> WhatIsThere(Play& play) {
  // Two such maps can be compared text by text, so a difference in name, visibility, place, size,
  // properties or any parameter's value shows up.
  std::map<std::string, std::string> seen;
  for (const auto& each : play.Run().GetStage()->Instances()) {
    // Destroyed instances can still be in the list, and players no longer see them.
    if (!each || play.Run().GetStage()->IsDestroyed(each.Get())) continue;
    std::ostringstream text;
    // One decimal hides small moves: 2.41 and 2.44 both read 2.4.
    text << std::fixed << std::setprecision(1);  // lifts go on
    const Engine::Transform& place = each->GetTransform();
    text << each->Name() << (each->Object().IsActive() ? "" : " hidden")
         << (each->IsInstanceEnabled() ? "" : " disabled") << " at " << place.Position().x << " "
         << place.Position().y << " " << place.Position().z << " size " << place.LocalScale().x << " with";
    for (const auto& property : each->Properties()) {
      text << " " << Engine::Class::Of(*property).Name();
      for (const auto& [guid, value] : property->GetParameters()) text << " " << value->Value().ToText();
    }
    seen[each->Guid()] = text.str();
  }
  return seen;
}

// Whatever the abilities did lasts on the way to another world and back, and in a checkpoint.
TEST(LastingTest, WhatHappenedStaysSo) {
  Play play(grounds[0]);
  for (const char* other : {"Slime", "Crate", "Heart"}) play.Take(other);
  const auto& world = play.game.Rooms().CurrentWorld();
  const std::string here = world->Guid(),
                    there = play.CopyWorld(Engine::Vector2Int(7, 7), world->Level()->guid)->Guid();
  std::vector<EntityPtr> things = {play.Take("Door"), play.Take("Platform"), play.Take("Ball")};
  for (const Promise& promise : Promises()) {
    // These rows teach the hero, so there is no separate thing to put on the stage.
    if (promise.thing == std::string_view("Hero")) continue;
    SCOPED_TRACE(promise.ability);
    things.push_back(play.Take(promise.thing));
    play.Teach(things.back(), promise.ability);
    EntitySettings::Apply(promise.settings, *things.back());
  }
  play.Begin();
  int place = 0;
  std::vector<It> placed;
  for (const EntityPtr& thing : things) {
    // Lays the things out in rows of eight, two units apart. Number 11 is the fourth in the second
    // row: x is 3 * 2 - 8 = -2 and z is 1 * 2 - 6 = -4.
    placed.push_back(&play.Run().Spawn(
        thing, play.middle + Vector3(float(place % 8) * 2 - 8, 0, float(place / 8) * 2 - 6)));
    ++place;
  }
  play.Wait(0.3f);
  for (const It& it : placed) {
    // Refilled before each touch, so that the harmful things together do not defeat the hero.
    play.Player().GetProperty<InstancePropertyHealth>()->SetHealth(3);
    // Earlier touches may have removed this one already.
    if (it) play.Touch(*it);
  }
  // One unit in front of the first row, so that the hero no longer stands on the last thing
  // touched while the stage is recorded.
  play.PutHero(play.middle + Vector3(0, 0, -7));
  const auto countSpawned = [&] {
    return std::ranges::count_if(play.Run().GetStage()->Instances(),
                                 [](const It& it) { return it->isSpawned; });
  };
  // Counted apart, since the texts of `WhatIsThere` do not tell whether an instance was spawned.
  const auto spawned = countSpawned();
  const auto before = WhatIsThere(play);
  // Guards the comparison itself: two nearly empty stages would match without proving anything.
  EXPECT_GT(before.size(), 30u);
  // Looks up everything from before by its GUID. The sizes are compared as well, because the loop
  // alone would not notice something that was added.
  const auto compare = [&](const char* after) {
    SCOPED_TRACE(after);
    const auto now = WhatIsThere(play);
    for (const auto& [guid, text] : before) {
      const auto same = now.find(guid);
      EXPECT_EQ(same == now.end() ? "is gone" : same->second, text);
    }
    EXPECT_EQ(now.size(), before.size());
    EXPECT_EQ(countSpawned(), spawned);
  };
  play.controller.checkpoint->Store(play.Run());
  const Vector3 hero = play.Player().GetTransform().Position();
  // Has to come before the change of world, as the way back restores what was saved here. The
  // hero's position is handed over on return, so that it stands where it stood.
  play.controller.SaveCurrentWorld();
  play.controller.SetWorld(there, {});
  play.controller.SetWorld(here, hero);
  compare("a trip");
  // A second of play moves things on, so loading the checkpoint has something to undo.
  play.Wait(1);
  play.controller.checkpoint->Load(play.Run());
  compare("a loaded checkpoint");
}

// The kind becomes part of the test's name. GoogleTest wants such names to be unique and made of
// letters, digits and underscores only.
INSTANTIATE_TEST_SUITE_P(Levels, PromisesTest, testing::ValuesIn(grounds),
                         [](const auto& info) { return std::string(info.param.kind); });

// On a shelf, in a ready-made thing or in a world. Whoever adds a kind gives it such a place.
TEST(PromisesTableTest, MakersGetToEveryKind) {
  const Play play(grounds[3]);  // towns have a kind of their own
  const RuntimeLibrary& library = *play.editor.library;
  std::set<std::shared_ptr<Property>> found = {
      EntitySettings::FindKind("SkinEditor")};  // whoever takes a thing's looks away gets it
  const auto add = [&](const EntityPtr& entity) {
    // Collects the kind behind each state, so a kind counts as found however many things have it.
    for (const auto& state : entity->Properties()) found.insert(state->GetProperty());
  };
  std::ranges::for_each(library.prototypes, add);
  std::ranges::for_each(library.defaultUIPrototypes, add);
  add(play.game.Rooms().CurrentWorld()->WorldEntity());
  // A kind that is not hidden has to be reachable: through its category on a shelf, or because a
  // prototype, an interface prototype or the world already has it.
  for (const auto& property : library.GetRuntimes<Property>())
    if (!property->IsHidden()) {
      EXPECT_TRUE(property->HasCategory() || found.contains(property)) << property->handlerName;
    }
}

TEST(PromisesTableTest, EveryAbilityHasALine) {
  EditorGame game;
  std::set<std::shared_ptr<Property>> promised;
  // Names are turned into the library's own property objects, so the comparison below is by object
  // and not by spelling.
  for (const Promise& promise : Promises()) promised.insert(EntitySettings::FindKind(promise.ability));
  for (const std::string& kind : ofTheGame) promised.insert(EntitySettings::FindKind(kind));
  // Left out are hidden kinds, kinds without a category and those that makers write themselves,
  // for which no table could have a line.
  for (const auto& property : game.app.assets.Get<RuntimeLibrary>()->GetRuntimes<Property>())
    if (property->HasCategory() && !property->IsHidden() &&
        property->categoryID->displayName != "Your own rules") {
      EXPECT_TRUE(promised.contains(property)) << property->handlerName << " promises nothing";
    }
}

}  // namespace
}  // namespace Kelbo
