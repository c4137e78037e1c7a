/*
 * Builds the catch player and the hook it fires, as two templates put together in code. Each
 * builder holds its animation controllers and shares them among the objects it builds, so nothing
 * may treat a controller as one object's own. Clips reach their targets by child name ("Jaws",
 * "Body", "Gun"), and the builders name the picture objects to match. BuildPlayer makes the
 * PlayerController early and hands it to the functions that add the gun, eyes and signs; these
 * store pointers to what they make in its fields.
 */
#include "Catch/Interface/SmallPieces.h"
#include "Catch/Player/CatchGun.h"
#include "Catch/Player/CatchHook.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/Player/PlayerDamageReceiver.h"
#include "Catch/Quests/WaySign.h"
#include "Catch/Skins/SpriteLibrary.h"
#include "Catch/Util/WorldComponents.h"
#include "Content/ToyShape.h"
#include "Engine/Animation/StateMachine.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Engine/Physics2D/Collider2D.h"
#include "Engine/Physics2D/RigidBody2D.h"
#include "Engine/Rendering/LineRenderer.h"
#include "Engine/Rendering/SpriteRenderer.h"
#include "Scenes/Catch/Pictures.h"
#include "Scenes/Catch/Things.h"

namespace Kelbo::Scenes {
namespace {

using Engine::AnimationCondition;
using Engine::AnimationController;
using Engine::Clip;
using Engine::Color;
using Engine::SceneObject;
using Engine::SpriteRenderer;
using Engine::Ui;
using Engine::Vector3;

// ---- The hook

// Out, and back from wherever it is.
std::shared_ptr<const AnimationController> Flight() {
  // Drives fireTime evenly between two values. The empty path means the object with the state
  // machine itself, which is where BuildHook puts the CatchHook. Fire, for example, has reached
  // 0.5 after 0.11 of its 0.22 seconds.
  const auto fly = [](float seconds, float from, float to) {
    const auto clip = std::make_shared<Clip>(seconds);
    clip->Field("", &CatchHook::fireTime, {{0, from}, {seconds, to}}, Engine::Ease::Linear);
    return clip;
  };
  auto flight = std::make_shared<AnimationController>();
  // No transitions join these three states, so each change between them has to come from outside
  // the controller.
  flight->Add({"Fire", fly(0.22f, 0, 1)}).Add({"Break", fly(0.25f, 1, 0)}).Add({"Retract", fly(0.4f, 1, 0)});
  return flight;
}

std::shared_ptr<const AnimationController> Jaws() {
  // A single key makes this a pose, not a movement. Open and Closed differ in height alone: 0.72
  // against 0.5.
  const auto hold = [](const Vector3& size) {
    const auto clip = std::make_shared<Clip>(0.1f);
    clip->Scale("Jaws", {{0, size}});
    return clip;
  };
  auto jaws = std::make_shared<AnimationController>();
  jaws->Add({"Open", hold({0.62f, 0.72f, 1})}).Add({"Closed", hold({0.62f, 0.5f, 1})});
  // The two conditions are opposites, so the jaws simply follow the bool "Open". BuildHook sets it
  // to true, and the hook starts with open jaws.
  jaws->Add({"Open", "Closed", {AnimationCondition::IsNot("Open")}});
  jaws->Add({"Closed", "Open", {AnimationCondition::Is("Open")}});
  return jaws;
}

void BuildHook(SceneObject& object, const std::shared_ptr<const AnimationController>& flight,
               const std::shared_ptr<const AnimationController>& jaws) {
  auto& rope = object.AddComponent<Engine::LineRenderer>();
  rope.SetWidth(0.08f);
  rope.startColor = {0.98f, 0.86f, 0.55f};
  rope.endColor = {0.98f, 0.72f, 0.36f};
  rope.sortingOrder = 3;
  SceneObject& head = object.AddChild("Head");
  SpriteRenderer& picture = AddPicture(head, "catch/hook", {-0.05f, -0.15f, 0}, 0.62f, 4);
  // The clips in Jaws() look for a child of this name under the head, where their state machine
  // sits. Under another name the jaws would not move.
  picture.Object().name = "Jaws";

  auto& hook = object.AddComponent<CatchHook>();
  hook.lineRenderer = &rope;
  // One whole wave along the curve: up to 1 at a quarter, through 0 at the half, down to -1 at
  // three quarters. It is 0 at both ends, so the wave adds nothing there.
  hook.ropeAnimationCurve =
      Engine::Curve({{0, 0, 0, 8}, {0.25f, 1, 0, 0}, {0.5f, 0, -8, -8}, {0.75f, -1, 0, 0}, {1, 0, 8, 0}});
  hook.hookHeadContainer = &head;
  hook.hookAnimator = &head.AddComponent<Engine::StateMachine>(jaws);
  hook.hookAnimator->SetBool("Open", true);
  hook.animator = &object.AddComponent<Engine::StateMachine>(flight);
  hook.curviness = 0.5f;
  hook.waveSize = 0.07f;
  hook.suckSize = 0.12f;
  // The size factor falls from 1 to 0 within 0.18, while the strength rises from 0 to 1 at the
  // half and falls back to 0. The interval grows evenly from 0.12 at 0.5 to 0.3 at 10; halfway, at
  // 5.25, it is 0.21.
  hook.suckCurve = Engine::Curve::EaseInOut(0, 1, 0.18f, 0);
  hook.suckStrengthCurve = Engine::Curve({{0, 0, 0, 3}, {0.5f, 1, 0, 0}, {1, 0, -3, 0}});
  // What lasts long is worn down in larger bits.
  hook.suckIntervalCurve = Engine::Curve::Linear(0.5f, 0.12f, 10, 0.3f);
}

// ---- The player

std::shared_ptr<const AnimationController> Legs() {
  // One round of the walk. With six step pictures each is shown for 0.08 seconds: picture 1 from
  // 0, picture 2 from 0.08, and picture 6 from 0.4 until the loop starts again.
  constexpr float seconds = 0.48f;
  const auto rest = std::make_shared<Clip>(1.6f, true);
  // Puts picture 0 back. Without this key the body could rest on whichever step it had reached
  // when the walk stopped.
  rest->Steps("Body", &SpriteResolver::picture, {{0, 0}});
  // A slow breath: a little wider and lower at 0.8 seconds, and back to full size at 1.6, so the
  // loop closes without a jump.
  rest->Scale("Body", {{0, Vector3::One}, {0.8f, {1.02f, 0.97f, 1}}, {1.6f, Vector3::One}});
  const auto walk = std::make_shared<Clip>(seconds, true);
  Engine::ClipKeys<int> steps;
  // Index 0 belongs to the rest, so the steps count from 1 and the sprite library needs
  // StepPictures + 1 entries.
  for (int i = 0; i < StepPictures; ++i) steps.push_back({seconds * float(i) / StepPictures, i + 1});
  walk->Steps("Body", &SpriteResolver::picture, steps);
  auto legs = std::make_shared<AnimationController>();
  legs->Add({"Rest", rest}).Add({"Walk", walk});
  // Zero blend time: pictures can only be switched, and the legs should answer at once when
  // "Moving" changes.
  legs->Add({"Rest", "Walk", {AnimationCondition::Is("Moving")}, false, 0});
  legs->Add({"Walk", "Rest", {AnimationCondition::IsNot("Moving")}, false, 0});
  return legs;
}

// The arm with the gun. Down, all of the player lies on the ground.
std::shared_ptr<const AnimationController> Arm() {
  // Swings the gun from one angle to the other at half time and back, so the loop has no seam. The
  // character's own rotation is keyed to zero as well, which keeps it upright in these states
  // after it has lain down.
  const auto swing = [](float seconds, float from, float to) {
    const auto clip = std::make_shared<Clip>(seconds, true);
    clip->Rotation("", {{0, {}}});
    clip->Rotation("Gun", {{0, {0, 0, from}}, {seconds / 2, {0, 0, to}}, {seconds, {0, 0, from}}});
    return clip;
  };
  // Turns the whole character, and the gun with it as its child. The gun's own angle is keyed to
  // zero, so that none of a swing is left over. The clip holds one angle; the movement comes from
  // the 0.3 seconds of blending on the transitions into "Down" and "Up".
  const auto lean = [](float angle) {
    const auto clip = std::make_shared<Clip>(0.3f);
    clip->Rotation("", {{0, {0, 0, angle}}});
    clip->Rotation("Gun", {{0, {}}});
    return clip;
  };
  auto arm = std::make_shared<AnimationController>();
  // "Moving" lasts as long as the walk in Legs(), 0.48 seconds, so that arm and legs keep the same
  // beat. Change both together.
  arm->Add({"Idle", swing(1.6f, 0, 4)})
      .Add({"Moving", swing(0.48f, -5, 5)})
      .Add({"Reeling", swing(0.16f, 2, 10)});
  arm->Add({"Down", lean(80)}).Add({"Up", lean(0)});
  for (const char* state : {"Down", "Up"})
    arm->Add({"", state, {AnimationCondition::Triggered(state)}, false, 0.3f});
  // Has no condition: it is taken once the clip of "Up" has played out.
  arm->Add({"Up", "Idle", {}, true});
  // Gives each of the three swings a way to the other two, six in all. "Down" is not among the
  // starting states, so these triggers cannot raise a player who lies on the ground; only "Up"
  // leads out of there.
  for (const char* state : {"Reeling", "Moving", "Idle"})
    for (const char* from : {"Idle", "Moving", "Reeling"})
      if (std::string_view(from) != state) arm->Add({from, state, {AnimationCondition::Triggered(state)}});
  return arm;
}

// Keep their place on the head, whatever it does; the glints in them go where the player looks.
class Eyes final : public Engine::Component {
 public:
  Engine::Ref<SpriteRenderer> body;
  Engine::Ref<SceneObject> look;
  std::array<Engine::Ref<SceneObject>, 2> eyes, glints;

  // The eyes move only when the body shows another sprite, the glints on each call. While the
  // pictures are not taken, the check stops before the exchange and _shown stays as it was; the
  // eyes are therefore placed as soon as their positions are known, even if the sprite is still
  // the same. A sprite that the book does not know leaves them where they are.
  void OnLateUpdate() override {
    constexpr float reach = 0.5f;  // of the look, or they would leave the eyes
    const auto book = StateOf<CatchPictureBook>();
    if (book->areTaken && std::exchange(_shown, body->sprite) != body->sprite) {
      const CatchPicture* picture = book->Find(_shown.get());
      for (size_t i = 0; picture && i < eyes.size(); ++i)
        eyes[i]->transform.SetLocalPosition(Vector3(picture->eyes[i]));
    }
    // Half of the look, plus a small shift up and to the right that the glints have at rest. A
    // look of (0.1, 0) puts them at (0.06, 0.03) from the middle of each eye.
    const Vector3 aside = look->transform.LocalPosition() * reach + Vector3(0.01f, 0.03f, 0);
    for (size_t i = 0; i < eyes.size(); ++i)
      glints[i]->transform.SetLocalPosition(eyes[i]->transform.LocalPosition() + aside);
  }

 private:
  std::shared_ptr<Engine::Sprite> _shown;
};

void AddEyes(SceneObject& character, PlayerController& player, SpriteRenderer& body) {
  SceneObject& object = character.AddChild("Eyes");
  object.transform.SetLocalPosition({0, 0, -0.002f});
  // Takes the size in units and divides it by that of the sprite, so the dot comes out the same
  // whatever the sprite measures: 0.105 wide from a sprite of 0.5 needs a scale of 0.21.
  const auto addDot = [&object](const Engine::Vector2& size, const Color& color) {
    SpriteRenderer& dot = AddPicture(object, "catch/dot");
    const Engine::Vector2 full = dot.sprite->Size();
    dot.GetTransform().SetLocalScale({size.x / full.x, size.y / full.y, 1});
    dot.color = color;
    return &dot.Object();
  };
  auto& eyes = object.AddComponent<Eyes>();
  eyes.body = &body;
  // One object serves both: whatever moves the player's eye moves the glints.
  eyes.look = player.eye = &object.AddChild("Look");
  for (auto& eye : eyes.eyes) eye = addDot({0.105f, 0.19f}, ToyColor("#3A3348"));
  for (auto& glint : eyes.glints) glint = addDot({0.045f, 0.06f}, Color::White);
}

// Muzzle, bend and resting hook are children of the picture and follow the arm's swing. The
// launcher hangs on the player object instead, so neither the swing nor the fall of the character
// turns it. The picture has to be called "Gun" and be a direct child of the character, for the
// clips in Arm().
void AddGun(SceneObject& object, SceneObject& character, PlayerController& player) {
  SpriteRenderer& picture = AddPicture(character, "catch/gun", {0.26f, 0.3f, -0.01f}, 0.8f, 1);
  picture.Object().name = "Gun";
  SceneObject& muzzle = picture.Object().AddChild("Muzzle");
  muzzle.transform.SetLocalPosition({0.42f, 0.26f, 0});
  SceneObject& bend = picture.Object().AddChild("Bend");
  bend.transform.SetLocalPosition({0.6f, 0.3f, 0});

  SceneObject& launcher = object.AddChild("Launcher");
  launcher.transform.SetLocalPosition({0, 0.5f, 0});
  auto& gun = launcher.AddComponent<CatchGun>();
  gun.firePoint = &launcher.AddChild("Fire point");
  gun.firePointTarget = &muzzle;
  gun.ropeBiasPoint = &bend;
  gun.hookDisplay = &picture.Object().AddChild("Resting hook");
  AddPicture(*gun.hookDisplay, "catch/hook", {0.5f, 0.12f, 0}, 0.62f, 1);
  gun.grappleRopePrefab = CatchTemplate("hook");
  player.gun = &gun;
}

// What the player says, on a card that stands out from everything behind it.
void AddBubble(SceneObject& object, PlayerController& player) {
  SceneObject& bubble = object.AddChild("Chat");
  bubble.transform.SetLocalPosition({0, 2.2f, -0.5f});
  // Brings interface units down to the world's: the card's width of 180 becomes 3.24.
  bubble.transform.SetLocalScale(Vector3::One * 0.018f);
  bubble.SetActive(false);
  auto& canvas = bubble.AddComponent<Engine::Canvas>();
  canvas.mode = Engine::CanvasMode::World;
  canvas.sortingOrder = 21;  // before what others show above them
  const Engine::InterfaceTheme& theme = Engine::InterfaceTheme::Get();
  const Ui card = Ui(bubble).Size(180, 60).AddColumn().Padding({12, 8}).Background(theme.surface, 14);
  card.Width(180).FitContents().At({0.5f, 0});
  // Lets taps through to the world behind the card.
  card.Get<Engine::Image>().catchesPointers = false;
  bubble.AddComponent<ChatBubble>();
  player.chatBubble = &bubble;
  player.chatText = &card.AddText("");
  player.chatText->SetAlign(Engine::TextAlign::Center);
}

// Comes and goes with the sign that holds it.
class ShowsAlong final : public Engine::Component {
 public:
  // The parent has to carry the SpriteRenderer that is followed. Switching off a renderer does not
  // hide the children of its object, so a child has to copy the state itself. Only the alpha is
  // taken over; the picture keeps its own colour.
  void OnStart() override { _sign = Object().Parent()->GetComponent<SpriteRenderer>(); }
  void OnLateUpdate() override {
    auto& picture = Object().Require<SpriteRenderer>();
    picture.SetEnabled(_sign->IsEnabled());
    picture.color.a = _sign->color.a;
  }

 private:
  Engine::Ref<SpriteRenderer> _sign;
};

// Beside the pointer, upright wherever that points: the flag is the ship's sign in the hub, too.
void AddFlag(SceneObject& pointer) {
  // Undoes the pointer's scale, which must not be zero. At a scale of 0.4 the unit is 2.5: the
  // offset becomes 1.05 in the pointer's space, which is 0.42 in the world again.
  const float unit = 1 / pointer.transform.LocalScale().x;
  SceneObject& flag = AddIcon(pointer, "flag", Color::White, {0, 0.42f * unit, 0}, 0.32f * unit, 8).Object();
  flag.AddComponent<Billboard>();
  flag.AddComponent<ShowsAlong>();
}

void AddSigns(SceneObject& object, PlayerController& player) {
  SceneObject& range = object.AddChild("Range");
  auto& circle = range.AddComponent<Engine::LineRenderer>();
  circle.SetWidth(0.05f);
  circle.SetColor(Color::White.WithAlpha(0.45f));
  circle.sortingOrder = -3;
  player.catchRadiusVisual = &range.AddComponent<CircleRenderer>();
  player.catchRadiusVisual->lineRenderer = &circle;
  player.catchRadiusVisual->target = &object;

  SceneObject& way = object.AddChild("Way");
  way.AddComponent<WaySign>().arrow = &AddIcon(way, "up", {1, 0.8f, 0.25f}, {}, 0.6f, 9);
  // Smaller than that arrow and beyond it, so that both can lead the same way.
  player.shipPointerDistance = 2.3f;
  player.shipPointer = &AddIcon(object, "up", Color::White, {}, 0.4f, 8);
  player.shipPointer->Object().name = "Ship pointer";
  // Only the renderer is off, not the object, so ShowsAlong on the flag goes on running and can
  // follow it.
  player.shipPointer->SetEnabled(false);
  AddFlag(player.shipPointer->Object());
  player.healFX = &AddIcon(object, "heart", {1, 0.5f, 0.6f}, {0.45f, 1.35f, -0.5f}, 0.3f, 6).Object();
  player.healFX->SetActive(false);
  player.lowHealthWarning = &object.AddChild("Low health");
  player.lowHealthWarning->SetActive(false);
  AddIcon(*player.lowHealthWarning, "skull", {0.96f, 0.3f, 0.3f}, {0, 1.6f, -0.5f}, 0.4f, 6);

  AddBubble(object, player);
}

void BuildPlayer(SceneObject& object, const std::shared_ptr<const AnimationController>& legs,
                 const std::shared_ptr<const AnimationController>& arm) {
  auto& body = object.AddComponent<Engine::RigidBody2D>();
  body.isInterpolated = true;
  object.AddComponent<Engine::CircleCollider2D>().radius = 0.3f;
  SceneObject& receiver = object.AddChild("Receiver");
  // Slightly wider than the solid circle of 0.3. Solid things stop the body at that distance, and
  // a trigger of the same size would barely reach them.
  auto& touch = receiver.AddComponent<Engine::CircleCollider2D>();
  touch.SetTrigger(true);
  touch.radius = 0.35f;
  receiver.AddComponent<PlayerDamageReceiver>();

  auto& player = object.AddComponent<PlayerController>();
  SceneObject& look = AddLook(object);
  // Under the look and not under the character, so the shadow stays flat when the character leans
  // over.
  AddShadow(look, 0.9f);
  SceneObject& character = look.AddChild("Character");
  SpriteRenderer& picture = AddPicture(character, "catch/hero");
  picture.Object().name = "Body";
  player.look = &picture.Object().AddComponent<SpriteResolver>();
  player.look->library = Engine::App::Current().assets.Get<SpriteLibrary>("hero");
  AddEyes(character, player, picture);
  AddGun(object, character, player);
  player.character = &character;
  // Two state machines share this object without getting in each other's way: the legs write the
  // picture and scale of "Body", the arm writes the rotation of the character and of "Gun". A clip
  // that keys a track of the other would break this.
  player.legAnimator = &character.AddComponent<Engine::StateMachine>(legs);
  player.upperBodyAnimator = &character.AddComponent<Engine::StateMachine>(arm);
  player.damageSprites = {&picture};
  // Of the distance behind the player, little more than half is kept.
  player.heroOffsets = {{1.7f, 0.35f}, {2.5f, -0.45f}, {3.3f, 0.5f}};
  AddSigns(object, player);
}

}  // namespace

void DeclareCatchPlayer(Engine::AssetStore& assets) {
  assets.Declare<Engine::Template>("Catch hook", [](Engine::Template& made) {
    made.builder = [flight = Flight(), jaws = Jaws()](SceneObject& object) {
      BuildHook(object, flight, jaws);
    };
  });
  assets.Declare<Engine::Template>("Catch player", [](Engine::Template& made) {
    made.builder = [legs = Legs(), arm = Arm()](SceneObject& object) { BuildPlayer(object, legs, arm); };
  });
}

}  // namespace Kelbo::Scenes
