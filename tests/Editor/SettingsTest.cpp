/*
 * Runs a game with test things placed in it and turns what happens to them into numbers, so that a
 * setting's effect can be compared. For each row of a table, one test makes a plain and a changed
 * entity, starts the run once all of them exist, then measures the plain one and the changed one
 * in turn and clears up after each. Another test compares pictures, movement, solid width and the
 * game's result while the editor would show a setting and while it would hide it. The last one
 * matches the table against the registered properties, so a visible setting without a row fails.
 */
#include <cstring>
#include <map>

#include "Behaviours/ControllableProperty.h"
#include "Behaviours/GameControls.h"
#include "Behaviours/InstanceSkin.h"
#include "Behaviours/NavigationProperties.h"
#include "Content/CustomSprite.h"
#include "Engine/Audio/Audio.h"
#include "Engine/Core/Json.h"
#include "Engine/Interface/Label.h"
#include "Engine/Physics/Collider.h"
#include "Engine/Physics/RigidBody.h"
#include "Engine/Rendering/LineRenderer.h"
#include "Engine/Rendering/PreviewRenderer.h"
#include "Engine/Rendering/Renderer.h"
#include "Engine/Rendering/SpriteRenderer.h"
#include "Engine/Rendering/Texture.h"
#include "Engine/Scene/Template.h"
#include "Foundation/ObjectID.h"
#include "Foundation/ScriptableReference.h"
#include "Runtime/EffectsPool.h"
#include "Runtime/Inventory.h"
#include "Runtime/TagRegistry.h"
#include "Tables/EffectsLibrary.h"
#include "Tables/MaterialData.h"
#include "tests/Editor/AbilityPlay.h"

// Each setting of each ability changes in the game what its label says: the same thing is
// played with and without the change. Whoever adds a setting adds a line to the table.
namespace Kelbo {
namespace {

using namespace EntitySettings;
using Engine::Value;

// What players would notice, as a number. It places the thing.
using Measure = std::function<double(Play&, const EntityPtr&)>;

// ---- Where it is

float Height(const Play& play, const Instance& it) { return it.GetTransform().Position().y - play.middle.y; }

// The largest of what is measured during these seconds; nothing once it is gone.
template <class Look>
double Largest(Play& play, float seconds, const It& it, Look look) {
  // Starting from 0 means that a thing which stays below zero, such as one that sinks, reports 0.
  // It is sampled before each wait, so 0.7 s gives about 14 samples, 0.05 s apart. If the thing
  // disappears halfway, the largest value so far is kept.
  double largest = 0;
  for (float time = 0; time < seconds && it; time += 0.05f) {
    largest = std::max(largest, double(look(*it)));
    play.Wait(0.05f);
  }
  return largest;
}

// How far it gets from where it begins, along these axes.
Measure Way(float seconds, Vector3 axes = Vector3::One, Vector3 place = {3, 0, 0}) {
  // Captures by value, because the measure is stored in the table and runs long after the
  // arguments of this call are gone.
  return [=](Play& play, const EntityPtr& entity) {
    const It it = &play.Run().Spawn(entity, play.middle + place);
    // Taken right after spawning, without a wait, so a drop to the ground counts as way too unless
    // the axes leave out y.
    const Vector3 start = it->GetTransform().Position();
    return Largest(play, seconds, it, [&](const Instance& each) {
      const Vector3 way = each.GetTransform().Position() - start;
      // The axes work as a mask: a way of (3, 4, 0) counts as 5 with all axes, but as 3 with only
      // x.
      return Vector3(way.x * axes.x, way.y * axes.y, way.z * axes.z).Length();
    });
  };
}
// Masks for Way and Thrown, which let a row watch a single direction and ignore drift or falling
// in the others.
constexpr Vector3 alongX(1, 0, 0), alongY(0, 1, 0), alongZ(0, 0, 1);

// After it was thrown.
Measure Thrown(Vector3 velocity, Vector3 axes, float seconds = 0.8f) {
  // Unlike Way, this lets the thing settle for 0.2 s before its start is noted, so the landing
  // does not count as distance thrown. The velocity is set directly on the body, so both entities
  // leave equally fast whatever their mass.
  return [=](Play& play, const EntityPtr& entity) {
    const It it = &play.Place(entity);
    play.Wait(0.2f);
    const Vector3 start = it->GetTransform().Position();
    it->Object().Require<Engine::RigidBody>().SetVelocity(velocity);
    return Largest(play, seconds, it, [&](const Instance& each) {
      const Vector3 way = each.GetTransform().Position() - start;
      return Vector3(way.x * axes.x, way.y * axes.y, way.z * axes.z).Length();
    });
  };
}
// Whether it flies through a wall, thrown fast.
double FliesThrough(Play& play, const EntityPtr& entity) {
  // The wall is 0.2 thick and stands at 6, the thing starts at 3. At 200 units a second a physics
  // step of 0.02 s would cover 4 units, far more than the wall's thickness, so without continuous
  // checks it can pass between two steps.
  const EntityPtr wall = play.editor.library->entities.GetByPrototypeGuid(Guid("Picture"));
  Instance& it = play.Place(entity, 3);
  play.Place(wall, 6).SetSize({0.2f, 3, 6});
  play.Wait(0.2f);
  it.Object().Require<Engine::RigidBody>().SetVelocity({200, 0, 0});
  play.Wait(0.1f);
  // Yes or no becomes 1 or 0, a difference well above the margin the test asks for.
  return it.GetTransform().Position().x > play.middle.x + 6;
}

// ---- What comes of a touch

template <class Result>
Measure Touched(Result result, float wait = 0.1f) {
  // Holds the thing by a handle and not by a reference, because a touch may remove it. Results
  // passed in here must therefore check the handle before they look at the thing; those about the
  // hero, sounds or effects ignore it.
  return [=](Play& play, const EntityPtr& entity) {
    const It it = &play.Place(entity);
    play.Wait(0.2f);
    play.Touch(*it);
    play.Wait(wait);
    return double(result(play, it));
  };
}
double HeroHealth(Play& play, const It&) { return Play::HealthOf(play.Player()); }
// Measured along x from the middle, the direction in which Switches puts its other thing, so a
// hero sent to that thing gets a large number and one who stays gets a small one.
double HeroWay(Play& play, const It&) { return play.Player().GetTransform().Position().x - play.middle.x; }
// Covers three ways of being away: destroyed, switched off in the scene, or disabled as an
// instance. The handle has to be tested first, since the other two look through it.
bool IsThere(const It& it) { return it && it->Object().IsActiveInHierarchy() && it->IsInstanceEnabled(); }

// Finds the effect by comparing names of the pool's children with the name of the effect's
// template. Children that are not active don't count, so an effect waiting in the pool is not
// taken for one that is playing.
bool Shows(std::string_view effect) {
  auto& assets = Engine::App::Current().assets;
  const std::string name = assets.Get<EffectAsset>(effect)->effectTemplate->name;
  const auto pool = assets.Get<EffectsPoolReference>()->Reference();
  return std::ranges::any_of(pool->Object().Children(),
                             [&](const auto* each) { return each->IsActive() && each->name == name; });
}
// Sounds and effects are asked of the game and not of the thing, so these two still work after the
// thing was collected or blown up.
const auto soundsOther = [](Play& p, const It&) { return p.game.CountSounds("Chest"); };
const auto showsOther = [](Play&, const It&) { return Shows("coins"); };

// ---- How it looks

// Nothing for the plain one, which comes first, and for the other one how much its picture
// differs from that.
double Looks(Play& play, const EntityPtr& entity) {
  // Keeps the plain picture between two calls. Calls must come in pairs, plain first and changed
  // next, with no other use in between; the test keeps to this by measuring both entities of a row
  // one after the other.
  static std::shared_ptr<Engine::Texture> plain;
  Instance& it = play.Place(entity);
  play.Wait(0.1f);
  const auto picture = Engine::PreviewRenderer::Get().Render(it.Object(), 48);
  if (!plain) {
    plain = picture;
    return 0;
  }
  // Empties the static while taking the picture out, so the next row begins with a plain one again
  // instead of being compared with this row's.
  const auto first = std::exchange(plain, nullptr);
  // Adds up the differences of all four channels and divides by the number of pixels, so both
  // pictures must have the same size. With four pixels, one of which differs by 2 in a single
  // channel, the result is 0.5. Alpha is included, so a thing turned invisible differs as well.
  const auto before = first->Pixels(), now = picture->Pixels();
  double sum = 0;
  for (size_t i = 0; i < now.size(); ++i)
    sum += std::abs(before[i].r - now[i].r) + std::abs(before[i].g - now[i].g) +
           std::abs(before[i].b - now[i].b) + std::abs(before[i].a - now[i].a);
  return sum / double(now.size());
}
template <class Get>
Measure OfSkin(Get get) {
  // Reads a value from the skin's object as it stands after 0.1 s, so there must be a current skin
  // by then. This suits settings whose effect is a plain number and needs no picture.
  return [=](Play& play, const EntityPtr& entity) {
    const Instance& it = play.Place(entity);
    play.Wait(0.1f);
    return double(get(*it.GetProperty<InstanceSkin>()->CurrentSkinInstance()));
  };
}
template <class Get>
Measure OfTrail(Get get) {
  // Waits longer than OfSkin, since some rows read the number of points or the bounds, and a trail
  // needs time and movement to get them.
  return [=](Play& play, const EntityPtr& entity) {
    const Instance& it = play.Place(entity);
    play.Wait(0.4f);
    return double(get(*it.Object().GetInChildren<Engine::TrailRenderer>()));
  };
}

// ---- The table

enum class Change { More, Less, Other };
// A row of the table. The name has the form ability.parameter, and the part before the dot decides
// which ability is taught. The direction is that from plain to changed, so a row with Less fails
// if the measure grows.
struct TriedSetting {
  const char* name;
  Value value;
  Change change;
  Measure measure;
  // The prototype from which both entities are made. Another one is named where the row needs an
  // ability or a body that this one lacks.
  const char* learner = "Scenery";
  // Applied in order and before the row's own value, which therefore wins if both name the same
  // parameter. An entry without a dot teaches the ability and sets nothing.
  Settings with = {};  // of both
};

Value Of(const char* prototype) { return Guid(prototype); }

// Gives IsThere the signature that Alone, Touched and Switches expect. A thing that goes away
// changes the measure from 1 to 0.
double Exists(Play&, const It& it) { return IsThere(it); }

// For abilities that work without the hero's help: the thing is placed, time passes, and the
// result is read once at the end. Here too the handle may be empty by then.
Measure Alone(float seconds, std::function<double(Play&, const It&)> result) {
  return [=](Play& play, const EntityPtr& entity) {
    const It it = &play.Place(entity);
    play.Wait(seconds);
    return result(play, it);
  };
}
Measure Counts(const char* thing, float seconds) {
  // Counts at the end of the time, so things that have gone again by then are not included.
  return Alone(seconds, [=](Play& play, const It&) { return play.Count(thing); });
}
// With something else of this kind six steps away, to which the switch may do something.
Measure Switches(std::function<double(Play&, const It&)> result, const char* thing = "Crate") {
  return [=](Play& play, const EntityPtr& entity) {
    // The result gets this other thing, not the one that was touched. That is how a row sees
    // whether the touch replaced, hid or spared it.
    const It other = &play.Place(play.editor.library->entities.GetByPrototypeGuid(Guid(thing)), 6);
    const It it = &play.Place(entity);
    play.Wait(0.2f);
    play.Touch(*it);
    play.Wait(0.1f);
    return result(play, other);
  };
}
// What the weapon does to a victim, with the attack key held down.
Measure Attacks(std::function<double(Play&, const It&)> result, float seconds = 0.4f) {
  return [=](Play& play, const EntityPtr& weapon) {
    // The touch is what hands the weapon to the hero. He is then put back in the middle, so that
    // the victim, 1.5 in front of him, is at the same distance in both measurements.
    play.Touch(play.Place(weapon));
    play.PutHero(play.middle);
    const EntityPtr slime = play.editor.library->entities.GetByPrototypeGuid(Guid("Slime"));
    const It victim = &play.Run().Spawn(slime, play.middle + play.Player().GetTransform().Forward() * 1.5f);
    // The key is pressed once for every 0.3 s begun: at 0 and 0.3 for the usual 0.4 s, which is
    // twice, and five times for 1.3 s, the last at 1.2. Rows about attack rates need the longer
    // time, or a slow weapon would strike as often as a fast one.
    for (float time = 0; time < seconds; time += 0.3f) play.Press(Engine::Key::E);
    return result(play, victim);
  };
}

// For what the player must do with a crate first.
double Waits(Play& play, const EntityPtr& entity) {
  // The crate stays as it is: nobody collects, defeats or reaches it. A thing that waits for one
  // of these is therefore still away after 0.2 s and gives 0, while the plain one gives 1.
  play.Place(play.editor.library->entities.GetByPrototypeGuid(Guid("Crate")), 6);
  const It it = &play.Place(entity);
  play.Wait(0.2f);
  return IsThere(it);
}
double SolidWidth(Play& play, const EntityPtr& entity) {
  const Instance& it = play.Place(entity);
  play.Wait(0.2f);
  // This is the world x of the rightmost edge of the enabled colliders, not a true width. So it
  // grows with a larger box and also with a box moved to the right, which lets the size and offset
  // rows share it. Without an enabled collider it stays 0.
  double right = 0;
  for (auto* collider : it.Object().AllInChildren<Engine::Collider>())
    if (collider->IsEnabled()) right = std::max<double>(right, collider->WorldBounds().Max().x);
  return right;
}
// Rows use it with the skin's local place, turn and scale, so where the entity itself stands makes
// no difference.
Measure SkinPlace(std::function<double(const Engine::Transform&)> get) {
  return OfSkin([=](const Engine::SceneObject& skin) { return get(skin.transform); });
}

// Both the measuring test and the one that looks for missing rows call this, so a row added here
// serves both. Measures that answer yes or no give 1 or 0 and fit the same comparison.
std::vector<TriedSetting> Table() {
  using enum Change;
  // With these a touch turns the crate into a friend, so the plain run finds no crate. The rows
  // then name another toucher or another target, the crate survives, and the measure goes up from
  // 0 to 1.
  const Settings swaps = {{"SwapEntitiesOnCollision.targetEntity", Of("Crate")},
                          {"SwapEntitiesOnCollision.replaceWithEntity", Of("Friend")}};
  // Works like the swaps: the plain touch hides the crate, and naming another toucher or target
  // leaves it visible. In the row with TurnOff, both entities start from TurnOn and the changed
  // value replaces it.
  const Settings hides = {{"SetVisibilityOnCollision.targetEntity", Of("Crate")}};
  // The plain hero lands at the crate, 6 along x. With another target, of which none is placed, he
  // stays near the middle, so the measure drops.
  const Settings sends = {{"Teleport.teleportTo", Of("Crate")}};
  // Controllable does not set a thing moving by itself, so the constraint rows add a chase. They
  // start at (3, 0, 3), off both axes, so that a chase towards the middle has a part along x and a
  // part along z to hold back.
  const Settings chases = {{"RelativeMovement", {}}, {"RelativeMovement.speed", 4}};
  // A victim that is gone counts as having no health, so a weapon strong enough to kill still
  // gives the lowest number instead of reading through an empty handle.
  const auto victimHealth = [](Play&, const It& victim) { return victim ? Play::HealthOf(*victim) : 0.0; };
  return {
      {"Controllable.constrainX", true, Less, Way(0.7f, alongX, {3, 0, 3}), "Scenery", chases},
      {"Controllable.constrainZ", true, Less, Way(0.7f, alongZ, {3, 0, 3}), "Scenery", chases},
      {"Controllable.constrainY", true, Less,
       [](Play& play, const EntityPtr& entity) {
         // The jump is asked for in code and not with a key, since the thing need not have an
         // ability that listens to the keyboard. The largest height is used because by the end of
         // the 0.7 s it may have landed again.
         const It it = &play.Place(entity);
         play.Wait(0.3f);
         it->GetProperty<InstancePropertyControllable>()->Jump(2);
         return Largest(play, 0.7f, it, [&](const Instance& each) { return Height(play, each); });
       }},
      {"Controllable.useContinuousPhysics", true, Less, FliesThrough},
      {"Wander.speed", 6, More, Way(0.7f)},
      {"Wander.style", "Stationary", Less, Way(0.7f)},
      {"Wander.style", "Random", More, Way(2.5f, alongX)},
      {"RelativeMovement.speed", 8, More, Way(0.4f)},
      {"RelativeMovement.style", "Flee", More,
       Alone(0.8f,
             [](Play& play, const It& it) {
               // Distance from the middle tells fleeing from following. The length of the way
               // would not, as both of them move.
               return Vector3::Distance(it->GetTransform().Position(), play.middle);
             })},
      {"RelativeMovement.distance", 1, Less, Way(0.7f)},
      {"RelativeMovement.entity", Of("Crate"), Less, Way(0.7f)},
      {"Dash.targetEntity", Of("Crate"), Less, Way(3.5f)},
      {"Dash.triggerDistanceThreshold", 1, Less,
       [](Play& play, const EntityPtr& entity) { return Way(3.5f)(play, entity) > 0.5; }},
      {"Dash.dashSpeed", 3, Less, Way(3.3f)},
      {"Dash.dashDuration", 0.1f, Less, Way(3.6f)},
      {"Dash.triggerCooldownDuration", 1, More, Way(1.5f)},
      {"Jump.height", 4, More,
       [](Play& play, const EntityPtr& entity) {
         // It must stand on the ground before the key is pressed, hence the wait. The peak is
         // compared, not the final height.
         const It it = &play.Place(entity);
         play.Wait(0.5f);
         Engine::ScriptedInput(play.game.app.System<Engine::Input>()).Press(Engine::Key::Space).Finish();
         return Largest(play, 0.7f, it, [&](const Instance& each) { return Height(play, each); });
       }},
      {"Control.speed", 2, Less,
       [](Play& play, const EntityPtr& entity) {
         // The world x is enough here and in the similar rows: both entities start from the same
         // place, so the start cancels out of the comparison.
         const Instance& it = play.Place(entity);
         play.Wait(0.3f);
         play.Press(Engine::Key::D, 0.5f);
         return it.GetTransform().Position().x;
       }},
      {"Pushable.mass", 50, Less,
       [](Play& play, const EntityPtr& entity) {
         // The hero walks right into the thing, which stands 2 away, and pushes it on. What is
         // measured is where the thing ends up, and a heavy one is moved less.
         const Instance& it = play.Place(entity, 2);
         play.Wait(0.3f);
         play.Press(Engine::Key::D, 0.6f);
         return it.GetTransform().Position().x;
       }},
      {"Pushable.useGravity", false, Less, Way(0.7f, alongY, {3, 3, 0})},
      {"Pushable.useContinuousPhysics", true, Less, FliesThrough},
      {"Pushable.direction", "SideToSide", Less, Thrown({4, 0, 4}, alongZ)},
      {"Pushable.direction", "ForwardBack", Less, Thrown({4, 0, 4}, alongX)},
      {"Pushable.direction", "Ball", Other,
       [](Play& play, const EntityPtr& entity) {
         // Tilt is what tells rolling from sliding: a ball turns its up axis over, a thing kept
         // upright does not. The largest angle is used since a rolling thing may happen to be
         // upright again at the end.
         const It it = &play.Place(entity);
         play.Wait(0.2f);
         it->Object().Require<Engine::RigidBody>().SetVelocity({6, 3, 0});
         return Largest(play, 1, it, [](const Instance& each) {
           return Vector3::Angle(each.GetTransform().Up(), Vector3::Up);
         });
       }},
      {"Pushable.bounciness", 1, More,
       [](Play& play, const EntityPtr& entity) {
         // Falling 3 at 9.81 would take about 0.78 s, so the wait of 0.9 s lets the first drop
         // end. Without it the starting height would be the largest for both entities and hide the
         // bounce.
         const It it = &play.Run().Spawn(entity, play.middle + Vector3(3, 3, 0));
         play.Wait(0.9f);
         return Largest(play, 0.8f, it, [&](const Instance& each) { return Height(play, each); });
       }},
      {"Pushable.friction", 0, More, Thrown({5, 0, 0}, alongX, 1)},
      {"MoveForward.speed", 10, More, Way(0.5f)},
      {"Yoyo.speed", 6, More, Way(0.5f)},
      {"Yoyo.range", 0.5f, Less, Way(1.5f)},
      {"Yoyo.delayAtEnds",
       5,
       Less,
       [](Play& play, const EntityPtr& entity) {
         // Measures how far it has come down 1.2 s after its height was noted. If it pauses at the
         // top for 5 s it is still there and the drop is about 0, whereas the plain one is on its
         // way back.
         const Instance& it = play.Place(entity);
         play.Wait(0.9f);
         const float top = Height(play, it);
         play.Wait(1.2f);
         return top - Height(play, it);
       },
       "Scenery",
       {{"Yoyo.speed", 3}}},
      {"Yoyo.pushPlayer", false, Less,
       [](Play& play, const EntityPtr& entity) {
         // The hero's height is measured, not that of the thing. It is made 3 wide so that the
         // hero, dropped from 3 above, lands on it and is either carried or not.
         Instance& it = play.Place(entity);
         it.SetSize({3, 1, 3});
         play.PutHero(it.GetTransform().Position() + Vector3(0, 3, 0));
         play.Wait(1.8f);
         return Height(play, play.Player());
       },
       "Crate"},
      {"Rotate.speed", 300, More,
       Alone(0.3f,
             [](Play&, const It& it) {
               // The angle between two directions is at most 180, so the turn has to stay below
               // half a circle to be comparable. At 300 degrees a second, 0.3 s makes 90.
               return Vector3::Angle(it->GetTransform().Forward(), Vector3::Forward);
             })},
      {"Navigation.speed", 8, More,
       [](Play& play, const EntityPtr& entity) {
         // The target is far enough not to be reached: at speed 8, 0.6 s covers at most 4.8 of the
         // 10. If both walkers arrived, their places would be equal and the speed would not show.
         const Instance& it = play.Place(entity);
         play.Wait(0.3f);
         it.GetProperty<InstancePropertyNavigation>()->SetDestination(play.middle + Vector3(10, 0, 0));
         play.Wait(0.6f);
         return it.GetTransform().Position().x;
       }},
      {"NavigationObstacle.forceNotObstacle", true, Less,
       [](Play& play, const EntityPtr& entity) {
         // The thing under test stands in the way of another walker, going from 3 to 8 along x. It
         // is 3 deep along z, so walking round it takes about 1.5 to the side, while a walker that
         // ignores it stays near 0. The ghost can only walk because the test taught it Navigation
         // beforehand.
         play.Place(entity, 5).SetSize({1, 2, 3});
         const EntityPtr walker = play.editor.library->entities.GetByPrototypeGuid(Guid("Ghost"));
         const It it = &play.Place(walker, 3);
         play.Wait(0.3f);
         it->GetProperty<InstancePropertyNavigation>()->SetDestination(play.middle + Vector3(8, 0, 0));
         return Largest(play, 1.5f, it, [&](const Instance& each) {
           return std::abs(each.GetTransform().Position().z - play.middle.z);
         });
       },
       "Crate"},
      {"Health.healthPoints", 7, More, Alone(0.1f, [](Play&, const It& it) { return Play::HealthOf(*it); })},
      {"Health.deathEffect", EntitySettings::Effect("coins"), More,
       Alone(0.1f,
             [](Play& play, const It& it) {
               // Death is brought about directly, so the effect shows whatever the entity's health
               // was. The short wait gives the effect time to start.
               it->GetProperty<InstancePropertyHealth>()->SetHealth(0);
               play.Wait(0.1f);
               return Shows("coins");
             })},
      {"Damager.canDamage", Of("Crate"), More, Touched(HeroHealth)},
      {"Damager.damage", 2, Less, Touched(HeroHealth)},
      {"Damager.sound", "Chest", More, Touched(soundsOther)},
      {"Damager.effect", EntitySettings::Effect("coins"), More, Touched(showsOther)},
      {"Healer.amount", 2, More,
       [](Play& play, const EntityPtr& entity) {
         // Lowered first, so that there is room for more healing to make a difference. The hero
         // keeps his state between things, so this has to happen in both measurements.
         play.Player().GetProperty<InstancePropertyHealth>()->SetHealth(1);
         play.Touch(play.Place(entity));
         return Play::HealthOf(play.Player());
       }},
      {"Healer.sound", "Chest", More, Touched(soundsOther)},
      {"Healer.effect", EntitySettings::Effect("coins"), More, Touched(showsOther)},
      {"Explode.sound", "Chest", More, Touched(soundsOther), "Crate"},
      {"Explode.effect", EntitySettings::Effect("coins"), More, Touched(showsOther), "Crate"},
      {"Turret.projectile", Of("Heart"), More, Counts("Heart", 2.2f)},
      {"Turret.rate", 4, More, Counts("Ball", 1)},
      {"Turret.projectileSize", 3, More,
       Alone(2.3f,
             [](Play& play, const It&) {
               // Looks up a ball on the stage and reads its scale, so at least one must have been
               // shot by then. That is why this row waits 2.3 s.
               const auto ball = play.editor.library->entities.GetByPrototypeGuid(Guid("Ball"));
               return play.Run().GetStage()->FindFirst(*ball)->GetTransform().LocalScale().x;
             })},
      {"HealthTimer.amount",
       -2,
       Less,
       Alone(1.2f, [](Play&, const It& it) { return Play::HealthOf(*it); }),
       "Scenery",
       {{"HealthTimer.interval", 1}}},
      {"HealthTimer.interval",
       1,
       Less,
       Alone(1.2f, [](Play&, const It& it) { return Play::HealthOf(*it); }),
       "Scenery",
       {{"HealthTimer.amount", -1}}},
      {"Drown.damage", 2, Less,
       [](Play& play, const EntityPtr& entity) {
         // Moved to 3 below the middle after placing, since the ability acts on depth. The time
         // must be long enough for damage to be dealt.
         Instance& it = play.Place(entity);
         it.SetPosition(play.middle + Vector3(3, -3, 0));
         play.Wait(1.2f);
         return Play::HealthOf(it);
       }},
      {"Fall.height", 5, Less, Alone(0.2f, Exists)},
      {"Lifetime.time", 0.5f, Less, Alone(0.8f, Exists)},
      {"Collectable.score", 7, More,
       [](Play& play, const EntityPtr& entity) {
         // Only the gain counts, so points left over from earlier rows do not matter.
         const int before = play.Run().score;
         play.Touch(play.Place(entity));
         return play.Run().score - before;
       }},
      {"Collectable.sound", "Chest", More, Touched(soundsOther)},
      {"Collectable.effect", EntitySettings::Effect("coins"), More, Touched(showsOther)},
      {"WeaponMelee.weaponDamage", 2, Less, Attacks(victimHealth)},
      {"WeaponMelee.attacksPerSecond", 0.5f, More, Attacks(victimHealth, 1.3f)},
      {"WeaponMelee.attackSound", "Chest", More, Attacks(soundsOther)},
      {"WeaponRanged.projectile", Of("Heart"), More,
       Attacks([](Play& play, const It&) { return play.Count("Heart"); })},
      {"WeaponRanged.attacksPerSecond",
       0.5f,
       Less,
       Attacks([](Play& play, const It&) { return play.Count("Heart"); }, 1.3f),
       "Scenery",
       {{"WeaponRanged.projectile", Of("Heart")}}},
      {"WeaponRanged.attackSound", "Chest", More, Attacks(soundsOther)},
      {"WeaponRanged.weaponAim", "ManualAim", Less,
       [](Play& play, const EntityPtr& weapon) {
         // The target stands 3 ahead and 2 to the side: for a hero facing (0, 0, 1) the sideways
         // vector is (1, 0, 0), so it is at (2, 0, 3), about 34 degrees off. Aiming by itself
         // turns the hero towards it, while manual aim leaves the angle near 0.
         play.Touch(play.Place(weapon));
         play.PutHero(play.middle);
         const Vector3 ahead = play.Player().GetTransform().Forward();
         const EntityPtr target = play.editor.library->entities.GetByPrototypeGuid(Guid("Slime"));
         play.Run().Spawn(target, play.middle + ahead * 3 + Vector3(ahead.z, 0, -ahead.x) * 2);
         play.Press(Engine::Key::E);
         return Vector3::Angle(play.Player().GetTransform().Forward(), ahead);
       }},
      {"Checkpoint.trigger", Of("Crate"), Less,
       Touched([](Play& play, const It&) { return play.controller.checkpoint->HasCheckpoint(); })},
      {"Checkpoint.disableOnStore", true, Less, Touched(Exists)},
      {"Dialogue.text", "A much longer text than it had before", Other, Touched([](Play& play, const It&) {
         // Takes the newest bubble and counts its characters; no bubble at all gives 0. The row
         // asks for Other, so it holds whether the new text is longer or shorter than the usual
         // one.
         const auto& bubbles = play.Run().GetStage()->dialogueRoot->Children();
         return bubbles.empty() ? 0 : bubbles.back()->Require<Dialogue>().text->Text().size();
       })},
      {"Spawn.entity", Of("Heart"), More, Counts("Heart", 3.3f)},
      {"Spawn.interval", 1, More, Counts("Coin", 2.2f)},
      {"Spawn.spawnPositionStrategy",
       "AroundSpawner",
       More,
       Alone(1.2f,
             [](Play& play, const It& it) {
               // Reads the last coin without checking that there is one, so one must have been
               // spawned. The interval of 1 s, given to both entities, makes sure of that within
               // 1.2 s.
               const auto coin = play.editor.library->entities.GetByPrototypeGuid(Guid("Coin"));
               return Vector3::Distance(
                   play.Run().GetStage()->GetInstances(*coin).back()->GetTransform().Position(),
                   it->GetTransform().Position());
             }),
       "Scenery",
       {{"Spawn.interval", 1}}},
      {"SwapEntitiesOnCollision.collideWithEntity", Of("Slime"), More, Switches(Exists), "Scenery", swaps},
      {"SwapEntitiesOnCollision.targetEntity", Of("Heart"), More, Switches(Exists), "Scenery", swaps},
      {"SwapEntitiesOnCollision.replaceWithEntity", Of("Heart"), More,
       Switches([](Play& play, const It&) { return play.Count("Heart"); }), "Scenery", swaps},
      {"SetVisibilityOnCollision.collideWithEntity", Of("Slime"), More, Switches(Exists), "Scenery", hides},
      {"SetVisibilityOnCollision.targetEntity", Of("Heart"), More, Switches(Exists), "Scenery", hides},
      {"SetVisibilityOnCollision.visibilityControl", "TurnOn", More, Switches(Exists), "Scenery", hides},
      {"SetVisibilityOnCollision.visibilityControl",
       "TurnOff",
       Less,
       Switches(Exists),
       "Scenery",
       {{"SetVisibilityOnCollision.targetEntity", Of("Crate")},
        {"SetVisibilityOnCollision.visibilityControl", "TurnOn"}}},
      {"SetVisibilityOnCollision.isInvisible", true, More, Looks},
      {"SetActiveAfter.shouldSetActive", false, Less, Alone(0.2f, Exists)},
      {"SetActiveAfter.collectTargets", Of("Crate"), Less, Waits},
      {"SetActiveAfter.defeatTargets", Of("Crate"), Less, Waits},
      {"SetActiveAfter.reachTarget", Of("Crate"), Less, Waits},
      {"Teleport.entityToTeleport", Of("Slime"), Less, Switches(HeroWay), "Scenery", sends},
      {"Teleport.teleportTo", Of("Heart"), Less, Switches(HeroWay), "Scenery", sends},
      {"Teleport.effect", EntitySettings::Effect("coins"), More, Switches(showsOther), "Scenery", sends},
      {"SkinSimple.skinData", ModelSkin("chest"), More, Looks},
      {"SkinSimple.overrideColor", Color("blue"), More, Looks},
      {"SkinSimple.isVisible", false, More, Looks},
      {"SkinCharacter.skinData", CharacterSkin("robot"), More, Looks},
      {"SkinCharacter.isVisible", false, More, Looks},
      {"SkinParticle.skinData", ModelSkin("chest"), More, Looks},
      {"SkinParticle.overrideColor", Color("blue"), More, Looks},
      {"SkinParticle.particleColor", Color("blue"), More, Looks},
      {"SkinParticle.isVisible", false, More, Looks},
      {"SkinSprite.sprite", "Sun", More, Looks},
      {"SkinSprite.anim", "Sets", More, Looks, "Scenery", {{"SkinSprite.sprite", "Sun"}}},
      {"SkinSprite.tint", Color("blue"), More, Looks, "Scenery", {{"SkinSprite.sprite", "Sun"}}},
      {"SkinSprite.speed",
       0,
       More,
       Looks,
       "Scenery",
       {{"SkinSprite.sprite", "Sun"}, {"SkinSprite.anim", "Sets"}}},
      {"SkinSprite.order", 5, More, OfSkin([](const Engine::SceneObject& skin) {
         return skin.GetInChildren<Engine::SpriteRenderer>()->sortingOrder;
       })},
      {"SkinSprite.bounds", "None", Less, SolidWidth, "Scenery", {{"SkinSprite.sprite", "Sun"}}},
      {"SkinSprite.overrideBoundsSize",
       Vector(3, 3, 3),
       More,
       SolidWidth,
       "Scenery",
       {{"SkinSprite.sprite", "Sun"}, {"SkinSprite.bounds", "BoxOverride"}}},
      {"SkinSprite.overrideBoundsOffset",
       Vector(2, 0, 0),
       More,
       SolidWidth,
       "Scenery",
       {{"SkinSprite.sprite", "Sun"}, {"SkinSprite.bounds", "BoxOverride"}}},
      {"SkinSprite.isVisible", false, More, Looks, "Scenery", {{"SkinSprite.sprite", "Sun"}}},
      {"TrailRenderer.startColor", Color("blue"), More, OfTrail([](auto& it) { return it.startColor.b; })},
      {"TrailRenderer.endColor", Color("blue"), More, OfTrail([](auto& it) { return it.endColor.b; })},
      {"TrailRenderer.startWidth", 2, More, OfTrail([](auto& it) { return it.startWidth; })},
      {"TrailRenderer.endWidth", 2, More, OfTrail([](auto& it) { return it.endWidth; })},
      {"TrailRenderer.lifetime",
       0.1f,
       Less,
       OfTrail([](auto& it) { return it.PointCount(); }),
       "Scenery",
       {{"MoveForward.speed", 4}}},
      {"TrailRenderer.offset", Vector(0, 2), More,
       OfTrail([](auto& it) { return it.WorldBounds().center.y; })},
      {"TrailRenderer.isEmitting", false, Less, OfTrail([](auto& it) { return it.PointCount(); })},
      {"PerAxisOffset.x", 1, More, SkinPlace([](auto& it) { return it.LocalPosition().x; })},
      {"PerAxisOffset.y", 1, More, SkinPlace([](auto& it) { return it.LocalPosition().y; })},
      {"PerAxisOffset.z", 1, More, SkinPlace([](auto& it) { return it.LocalPosition().z; })},
      {"PerAxisRotation.x", 40, More, SkinPlace([](auto& it) { return it.LocalEuler().x; })},
      {"PerAxisRotation.y", 40, More, SkinPlace([](auto& it) { return it.LocalEuler().y; })},
      {"PerAxisRotation.z", 40, More, SkinPlace([](auto& it) { return it.LocalEuler().z; })},
      {"PerAxisScale.x", 2, More, SkinPlace([](auto& it) { return it.LocalScale().x; })},
      {"PerAxisScale.y", 2, More, SkinPlace([](auto& it) { return it.LocalScale().y; })},
      {"PerAxisScale.z", 2, More, SkinPlace([](auto& it) { return it.LocalScale().z; })},
      {"Collisions.isTrigger", true, More,
       [](Play& play, const EntityPtr& entity) {
         // A solid thing 2 away stops the hero who walks right, while a trigger lets him through,
         // so he gets further.
         play.Place(entity, 2);
         play.Wait(0.1f);
         play.Press(Engine::Key::D, 0.8f);
         return play.Player().GetTransform().Position().x;
       }},
      {"Tags.tags", "cherry", More,
       Alone(0.1f,
             [](Play& play, const It&) {
               // The tag is one the plain entity is not given here, so the number of tagged
               // instances rises once the changed one is placed.
               return play.game.app.assets.Get<TagRegistry>()->GetAllTaggedInstances(Tags({"cherry"})).size();
             })},
  };
}

// They have tests of their own: the order of turns shows only in what others do meanwhile.
const std::set<std::string> triedElsewhere = {"InstanceMetadata.timeStarted", "ExecutionOrder.order"};

// Something to look like, with an animation.
void PaintSun(Play& play) {
  // Has to run before any entity is given this sprite by name. The two frames are of one plain
  // colour each, yellow and red, so which of them is showing can be told from a picture. At 20
  // frames a second each lasts 0.05 s.
  const auto sun = CustomSprite::Create(16);
  sun->SetMetadata("Sun", "Sky");
  sun->AddFrame();
  const std::vector<Engine::Color32> yellow(16 * 16, {255, 220, 0, 255}), red(16 * 16, {255, 0, 0, 255});
  sun->SetFrame(0, Engine::Texture(16, 16, yellow));
  sun->SetFrame(1, Engine::Texture(16, 16, red));
  // Filled in through the reference while the sprite is still being put together, before its data
  // is handed to the library.
  SpriteAnimData& sets = sun->AddAnim();
  sets.name = "Sets";
  sets.fps = 20;
  sets.frames = {0, 1};
  play.game.app.assets.Get<CustomSpriteLibrary>()->AddLocalSprite(sun->data, sun->spriteSheet);
}

// Uses one game for all rows, which is why each measurement clears up and why the rows must not
// end the game.
TEST(SettingsTest, EachChangesWhatItsLabelSays) {
  Play play(grounds[0]);
  PaintSun(play);
  // Rows look these up by prototype while playing, so they must be in the library before the first
  // measurement.
  for (const char* other : {"Slime", "Crate", "Heart", "Friend", "Picture"}) play.Take(other);
  const EntityPtr walker = play.Take("Ghost");
  // The obstacle row sets a destination for the ghost and needs this ability on it. With a
  // distance of 0 it should not go after the hero instead.
  play.Teach(walker, "Navigation");
  Apply({{"RelativeMovement.distance", 0}}, *walker);

  const std::vector<TriedSetting> table = Table();
  // Both entities of a row go through the same steps and differ in the last one alone, so any
  // difference measured comes from the setting.
  const auto make = [&](const TriedSetting& setting, bool isChanged) {
    // Copies up to the dot, so "Yoyo.speed" gives "Yoyo". A row's name must contain a dot, as
    // there would be no end to copy up to otherwise.
    const std::string ability(setting.name, std::strchr(setting.name, '.'));
    const EntityPtr entity = play.Take(setting.learner);
    if (!entity->HasProperty(*FindKind(ability))) play.Teach(entity, ability.c_str());
    for (const EntitySetting& each : setting.with) {
      // Without a dot the search finds nothing and the whole name is taken, so the name equals the
      // ability. The check below then skips applying a value.
      const std::string other = each.name.substr(0, each.name.find('.'));
      if (!entity->HasProperty(*FindKind(other))) play.Teach(entity, other.c_str());
      if (each.name != other) Apply({each}, *entity);
    }
    if (isChanged) Apply({{setting.name, setting.value}}, *entity);
    return entity;
  };
  // All entities are made before the run begins, and their order is that of the table, since the
  // loop below finds them by the same index.
  std::vector<std::pair<EntityPtr, EntityPtr>> pairs;
  for (const TriedSetting& setting : table) {
    SCOPED_TRACE(setting.name);
    pairs.emplace_back(make(setting, false), make(setting, true));
  }
  play.Begin();
  for (size_t i = 0; i < table.size(); ++i) {
    SCOPED_TRACE(std::string(table[i].name) + " = " + Engine::Json::Write(table[i].value));
    // An engine error in one row is recorded as a failure and gives 0, so the remaining rows are
    // still tried. Clearing up comes after the catch, so that things of a failed row do not
    // disturb the next.
    const auto measure = [&](const EntityPtr& entity) {
      double measured = 0;
      try {
        measured = table[i].measure(play, entity);
      } catch (const Engine::Error& error) {
        ADD_FAILURE() << error.what();
      }
      play.CleanUp();
      return measured;
    };
    // Plain has to be measured first: Looks keeps its picture and compares the next one with it.
    // Within one declaration the variables are initialised from left to right, so this order is
    // certain.
    const double plain = measure(pairs[i].first), changed = measure(pairs[i].second);
    SCOPED_TRACE(std::to_string(plain) + " became " + std::to_string(changed));
    // Differences up to this size count as noise of the simulation. A way that grows from 3.00 to
    // 3.04 is not enough for More, while 0 to 1 is.
    constexpr double least = 0.05;
    if (table[i].change == Change::More) {
      EXPECT_GT(changed, plain + least);
    } else if (table[i].change == Change::Less) {
      EXPECT_LT(changed, plain - least);
    } else {
      EXPECT_GT(std::abs(changed - plain), least);
    }
    // Stops the whole test, unlike the checks above: once the game is won or lost, the measures of
    // later rows mean nothing.
    ASSERT_EQ(play.controller.GetResult(), Result::InProgress);
  }
}

// ---- What the editor hides

// Settings that show only while another one has a certain value, with a value that then makes a
// difference. Those of the world, its camera and the game are there already.
struct Hidden {
  const char* name;
  Value value;
  // Without a learner the setting belongs to something the game already has, and the first entity
  // with that ability is used.
  const char* learner = nullptr;
  Settings with = {};
};
const std::vector<Hidden>& HiddenSettings() {
  // Static, so that both loops of the test go through the same rows and the references they take
  // stay valid.
  static const std::vector<Hidden> table = {
      {"CameraConfig.fov", 100},
      {"CameraConfig.distance", 30},
      {"CameraConfig.damping", 5},
      {"WorldFilter.filter", Filter("cold")},
      {"WorldFilter.postExposure", 3},
      {"WorldFilter.contrast", -100},
      {"WorldFilter.color", Color("red")},
      {"WorldFilter.hue", 120},
      {"WorldFilter.saturation", -100},
      {"WorldHorizon.height", 5},
      {"WorldSky.sky", Sky("night")},
      {"WorldSky.colorTop", Color("red")},
      {"WorldSky.colorBottom", Color("red")},
      {"GameTimer.interval", 1},
      {"GameTimer.winOnTimerFinished", true},
      {"UIButtonSkin.backgroundColor", Color("blue"), "Jump button"},
      {"UIButtonSkin.backgroundAlpha", 0, "Jump button"},
      {"UIButtonSkin.borderColor", Color("blue"), "Jump button"},
      {"UIButtonSkin.borderWidth", 10, "Jump button"},
      {"Wander.speed", 8, "Scenery"},
      {"SkinSprite.overrideBoundsSize", Vector(3, 3, 3), "Scenery", {{"SkinSprite.sprite", "Sun"}}},
      {"SkinSprite.overrideBoundsOffset", Vector(2, 0, 0), "Scenery", {{"SkinSprite.sprite", "Sun"}}},
      {"Model.overrideBoundsSize", Vector(3, 3, 3), "Scenery"},
      {"Model.overrideBoundsOffset", Vector(2, 0, 0), "Scenery"},
  };
  return table;
}

// What players would notice within a moment.
struct Impression {
  std::shared_ptr<Engine::Texture> picture;
  double way = 0, width = 0;
  Result result;

  // Joins everything into one number. Way and width weigh ten times, so being 0.02 apart already
  // adds 0.2, twice the 0.1 the test allows; another result of the game adds 100. The picture
  // counts as the average difference per pixel in red, green and blue, so both must be of the same
  // size.
  double DifferenceTo(const Impression& other) const {
    const auto mine = picture->Pixels(), theirs = other.picture->Pixels();
    double sum = 0;
    for (size_t i = 0; i < mine.size(); ++i)
      sum += std::abs(mine[i].r - theirs[i].r) + std::abs(mine[i].g - theirs[i].g) +
             std::abs(mine[i].b - theirs[i].b);
    return sum / double(mine.size()) + 10 * std::abs(way - other.way) + 10 * std::abs(width - other.width) +
           100 * (result != other.result);
  }
};

// The values of a switch or a list.
std::vector<RuleValue> ChoicesOf(const ParameterType& type) {
  // Materials are tried first, then the values of a list. A type that is neither is taken for a
  // switch with yes and no.
  std::vector<RuleValue> values;
  if (const auto* looks = dynamic_cast<const MaterialParameterType*>(&type))
    for (const auto& each : looks->materials) values.push_back(RuleValue::Create(each));
  if (!values.empty()) return values;
  const auto* list = dynamic_cast<const EnumParameterType*>(&type);
  if (!list) return {true, false};
  for (const auto& each : list->possibleValues) values.push_back(RuleValue::Create(each));
  return values;
}

// Every such setting is tried in both situations: while shown it must make a difference, or the
// comparison would prove nothing, and while hidden it must make next to none.
TEST(SettingsTest, WhatTheEditorHidesChangesNothing) {
  Play play(grounds[0]);
  PaintSun(play);
  const EntityLibrary& entities = play.editor.library->entities;
  // Once its time is over, no button shows any more.
  const EntityPtr game = entities.GetFirstWithProperty<PropertyTagGame>();
  // Added here because the timer rows name no learner and need an entity that has this ability.
  game->AddProperty(FindKind("GameTimer"));
  Apply({{"GameTimer.interval", 1000}}, *game);
  std::set<const ParameterType*> tried;
  std::vector<EntityPtr> owners;
  for (const Hidden& each : HiddenSettings()) {
    SCOPED_TRACE(each.name);
    const std::string ability(each.name, std::strchr(each.name, '.'));
    const auto kind = FindKind(ability);
    // Remembered by type and not by name, to be compared with the conditions of all properties at
    // the end.
    tried.insert(FindType(each.name).get());
    // Several rows can share an owner: all those of the camera get the same entity. That is why
    // each row puts back what it changed. A missing owner throws here instead of being passed
    // over.
    owners.push_back(each.learner ? play.Take(each.learner) : entities.GetByProperty(*kind).at(0));
    if (!owners.back()->HasProperty(*kind)) play.Teach(owners.back(), ability.c_str());
    Apply(each.with, *owners.back());
  }
  play.Begin();
  for (size_t i = 0; i < owners.size(); ++i) {
    const Hidden& setting = HiddenSettings()[i];
    SCOPED_TRACE(setting.name);
    const auto type = FindType(setting.name);
    const auto kind = FindKind(std::string(setting.name, std::strchr(setting.name, '.')));
    // Finds the condition under which this setting is shown. The row does not name the deciding
    // setting; it comes from here. The assertion must follow at once, as the condition is read
    // below.
    const auto condition = std::ranges::find(kind->conditions, type, &PropertyCondition::dynamicParameter);
    ASSERT_NE(condition, kind->conditions.end());
    PropertyState& state = *owners[i]->GetPropertyState(*kind);
    IParameter& deciding = *state.GetParameter(*condition->conditionalParameter);
    // Copies of both values, needed to undo the changes after the row.
    const RuleValue usual = deciding.Value(), plain = state.GetParameter(*type)->Value();
    const auto look = [&](bool isChanged) {
      // Begins from the plain value each time, so a look does not depend on whether the one before
      // it was changed.
      state.GetParameter(*type)->SetValue(plain);
      if (isChanged) Apply({{setting.name, setting.value}}, *owners[i]);
      // The world, camera and game are on the stage already and are used as they stand. Others are
      // not, and are placed anew for every look, since the last one was cleared away.
      Instance* there = play.Run().GetStage()->FindFirst(*owners[i]);
      Instance& it = there ? *there : play.Place(owners[i]);
      // The state was changed while the game runs, so the instance has to be told of it.
      kind->UpdateInstance(it, state);
      play.Wait(0.1f);
      const Vector3 start = it.GetTransform().Position();
      play.Wait(0.5f);
      // Only who moves can be left behind.
      if (type == FindType("CameraConfig.damping")) play.PutHero(play.middle + Vector3::Right);
      // Taken directly after the hero was moved, while a camera with damping is still behind.
      // Waiting here would let it catch up and hide the difference.
      Impression seen{play.game.app.System<Engine::Renderer>().Capture(),
                      Vector3::Distance(start, it.GetTransform().Position())};
      // Edges are taken relative to where the thing stood, so the place it was put does not count.
      // Those of all enabled colliders are added up.
      for (auto* collider : it.Object().AllInChildren<Engine::Collider>())
        if (collider->IsEnabled()) seen.width += collider->WorldBounds().Max().x - start.x;
      seen.result = play.controller.GetResult();
      play.CleanUp();
      return seen;
    };
    // That would be the end of the game, and there is no model yet.
    const bool isSeen = kind != FindKind("GameTimer") && kind != FindKind("Model");
    std::map<bool, double> differences;  // while it is shown or not
    for (const RuleValue& choice : ChoicesOf(*condition->conditionalParameter)) {
      // The condition itself tells whether the editor shows the setting for this choice. One
      // choice of each kind is enough, so further ones are skipped, and so are those that show a
      // setting whose effect cannot be seen here.
      const bool isShown = condition->comparer->TestCondition(choice);
      if (differences.contains(isShown) || (isShown && !isSeen)) continue;
      deciding.SetValue(choice);
      look(false);  // the choice itself may take a moment
      differences[isShown] = look(false).DifferenceTo(look(true));
    }
    // If the shown case was skipped there is no entry, and asking for it gives 0. That is not
    // above 0.1, which agrees with a setting not expected to be seen.
    EXPECT_EQ(differences[true] > 0.1, isSeen);
    // The picture is not quite the same twice, so a hundredth of the shown difference is allowed:
    // with 40 that is 0.4, with 5 it stays at 0.1.
    EXPECT_LT(differences[false], std::max(0.1, differences[true] / 100));
    // Both go back to what they were, because the next row may use the same owner and expects its
    // usual state.
    deciding.SetValue(usual);
    state.GetParameter(*type)->SetValue(plain);
  }
  // Makes the list above complete: a property that gains a conditional setting fails here until a
  // row for it is added.
  for (const auto& kind : play.editor.library->GetRuntimes<Property>())
    for (const PropertyCondition& condition : kind->conditions)
      EXPECT_TRUE(tried.contains(condition.dynamicParameter.get()))
          << kind->handlerName << ": " << condition.dynamicParameter->displayName;
}

TEST(SettingsTest, EachHasALine) {
  EditorGame game;
  // Holds pointers to the types, so this relies on FindType and the properties handing out the
  // same objects.
  std::set<const ParameterType*> tried;
  for (const TriedSetting& setting : Table()) tried.insert(FindType(setting.name).get());
  for (const std::string& name : triedElsewhere) tried.insert(FindType(name).get());
  // The settings of these three count as covered as a whole, without rows in the table.
  for (const char* ofTheGame : {"Goal", "GameTimer", "GameEndText"})
    for (const auto& type : FindKind(ofTheGame)->ParameterTypes()) tried.insert(type.get());
  // Looks at what players can choose: properties with a category that are not hidden. The category
  // must be checked for first, since its name is read through it in the same condition.
  for (const auto& property : game.app.assets.Get<RuntimeLibrary>()->GetRuntimes<Property>())
    if (property->HasCategory() && !property->IsHidden() &&
        property->categoryID->displayName != "Your own rules")
      for (const auto& type : property->ParameterTypes())
        if (!type->IsHidden()) {
          // Expects and goes on, so a single run names all settings that still lack a row.
          EXPECT_TRUE(tried.contains(type.get())) << property->handlerName << ": " << type->displayName;
        }
}

}  // namespace
}  // namespace Kelbo
