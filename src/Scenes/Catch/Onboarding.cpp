/*
 * Builds two stretches of play from scene objects, clips and channels. The first is a scene with
 * four tentacles around an island: one channel tells that the player is down and ends the long
 * reach and the camera's following, another tells that the fight is over and wakes a transition
 * built beforehand. The second is added to an existing scene: a landing sequence, and a tutorial
 * that begins on a channel the landing also holds, or by itself in another state. Handlers keep
 * references to components, so these are created first and must live on in the scene.
 */
#include "Scenes/Catch/Onboarding.h"

#include <algorithm>

#include "Behaviours/GameControls.h"
#include "Catch/Characters/CatchCollections.h"
#include "Catch/Characters/EnemyData.h"
#include "Catch/Core/Audio/CatchMixers.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Core/State/StateObjects.h"
#include "Catch/Dialogue/DialogueData.h"
#include "Catch/Dialogue/WorldTalk.h"
#include "Catch/Events/CatchChannels.h"
#include "Catch/Events/CatchEvents.h"
#include "Catch/Interface/CatchKit.h"
#include "Catch/Onboarding/InitialTutorialSequence.h"
#include "Catch/Onboarding/OnboardingBoss.h"
#include "Catch/Onboarding/OnboardingSceneTransition.h"
#include "Catch/Quests/WaySign.h"
#include "Catch/Region/AreaData.h"
#include "Catch/Region/CatchArea.h"
#include "Catch/Region/CatchCamera.h"
#include "Catch/Start/InitialSave.h"
#include "Catch/Tutorial/TutorialHighlights.h"
#include "Catch/Tutorial/TutorialItems.h"
#include "Engine/Animation/CameraRig.h"
#include "Engine/Animation/StateMachine.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Audio/AudioClip.h"
#include "Engine/Audio/AudioSource.h"
#include "Engine/Core/App.h"
#include "Engine/Physics2D/Collider2D.h"
#include "Engine/Rendering/ParticleSystem.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Rendering/SpriteRenderer.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/Template.h"
#include "Foundation/Events/Events.h"
#include "Foundation/ObjectID.h"
#include "Foundation/SceneObjectUtils.h"
#include "Scenes/Catch/Ground.h"
#include "Scenes/Catch/Hub.h"
#include "Scenes/Catch/Things.h"
#include "Scenes/Catch/View.h"
#include "Widgets/Kit.h"
#include "Widgets/SmallWidgets.h"

namespace Kelbo::Scenes {
namespace {

using Engine::Clip;
using Engine::Color;
using Engine::InterfaceTheme;
using Engine::SceneObject;
using Engine::Ui;
using Engine::Vector2;
using Engine::Vector3;

std::shared_ptr<VoidEvent> Channel(const char* name) { return Assets().Get<VoidEvent>(name); }

// The response moves into a responder on the object. Whatever it captures by reference has to live
// as long as that responder.
void On(SceneObject& object, const char* channel, std::function<void()> response) {
  object.AddComponentWith<VoidEventResponder>([&](VoidEventResponder& responder) {
    responder.event = Channel(channel);
    responder.response.Add(std::move(response));
  });
}

// Whoever has keys may use them.
std::string WaysToWalk(ScreenShape shape, const char* end) {
  // The end must bring its own full stop, as a second sentence may follow: "to walk." becomes
  // "Push the stick to walk. Or hold W, A, S or D." in a window, and only the first sentence on
  // other shapes.
  return std::string("Push the stick ") + end +
         (shape == ScreenShape::Window ? " Or hold W, A, S or D." : "");
}

// ---- The monster

std::shared_ptr<const Engine::AnimationController> TentacleMoves() {
  // The first and the last key are both -5 degrees, so the loop closes without a jump.
  const auto sway = std::make_shared<Clip>(2.2f, true);
  sway->Rotation("Arm", {{0, {0, 0, -5}}, {1.1f, {0, 0, 6}}, {2.2f, {0, 0, -5}}});
  // Leaves from the angle where the sway begins, draws back to -28 degrees by 0.12 seconds and is
  // down at 78 by 0.25. The longer rest brings the arm to 0, which lies inside the sway's range of
  // -5 to 6.
  const auto attack = std::make_shared<Clip>(0.9f);
  attack->Rotation("Arm", {{0, {0, 0, -5}}, {0.12f, {0, 0, -28}}, {0.25f, {0, 0, 78}}, {0.9f, {0, 0, 0}}});
  // It reaches the player only in this move.
  const auto fling = std::make_shared<Clip>(0.7f);
  fling->Rotation("Arm", {{0, {0, 0, 0}}, {0.15f, {0, 0, -40}}, {0.3f, {0, 0, 95}}, {0.7f, {0, 0, 60}}});
  // The catcher's object is built inactive, so the search has to find it in that condition. It
  // wakes at 0.1 seconds, while the arm still draws back, and is ready for the whole swing from
  // -40 to 95 degrees.
  fling->At(0.1f, [](SceneObject& object) {
    object.GetInChildren<TentaclePlayerCatcher>(true)->Object().SetActive(true);
  });
  auto moves = std::make_shared<Engine::AnimationController>();
  moves->Add({"Sway", sway}).Add({"Attack", attack}).Add({"Throw", fling});
  // The two triggered ways name no state that they come from. Attack goes back to Sway without a
  // trigger, but Throw has no such way: its clip ends with the arm still stretched out at 60
  // degrees.
  moves->Add({"", "Attack", {Engine::AnimationCondition::Triggered("attack")}});
  moves->Add({"", "Throw", {Engine::AnimationCondition::Triggered("throw")}});
  moves->Add({"Attack", "Sway", {}, true});
  return moves;
}

struct Arm {
  Vector2 place, target;  // where it stands, and where it strikes
  // Handed to the tentacle as they are. No two arms of the table share a time: put together they
  // run 3, 4.2, 5.2, 5.8, 6.5, 7.4, 8, 8.6, so the strikes come from one arm after the other.
  std::vector<float> attackTimes;
};
// Near enough to be seen on an upright screen. The first ones strike where the player
// stands at the beginning.
const Arm arms[] = {{{4.1f, 3}, {1.3f, 0.6f}, {3, 6.5f}},
                    {{-4.1f, 3.2f}, {-1.2f, 0.9f}, {4.2f, 7.4f}},
                    {{4, -2.6f}, {1.4f, -1.9f}, {5.2f, 8}},
                    {{-4, -2.4f}, {-1.5f, -1.6f}, {5.8f, 8.6f}}};

// Its object is where it strikes.
Tentacle& AddArm(SceneObject& world, const Arm& arm,
                 const std::shared_ptr<const Engine::AnimationController>& moves) {
  // With the object on the target, the trigger, the warning picture and the particles all lie
  // around the place of the strike without offsets of their own. Only the body is moved away from
  // it.
  SceneObject& object = world.AddChild("Tentacle");
  object.transform.SetLocalPosition(Vector3(arm.target));
  auto& reach = object.AddComponent<Engine::CircleCollider2D>();
  reach.SetTrigger(true);
  reach.radius = 1.5f;
  auto& tentacle = object.AddComponent<Tentacle>();
  tentacle.attackTimes = arm.attackTimes;
  tentacle.preAttackAlpha = Engine::Curve::EaseInOut(0, 0, 1.1f, 0.7f);
  tentacle.cameraShakeEvent = Channel(CatchChannels::CameraShake);
  tentacle.indicator = &AddPicture(object, "catch/dot", {}, 1, -6);
  // Makes the warning 3 units wide, the diameter of the trigger with its radius of 1.5, whatever
  // the size of the sprite: one that is 0.5 wide gets a scale of 6. Change the two together, or
  // the picture no longer shows the reach. The factor 0.7 below flattens it like a spot on the
  // ground.
  const float size = 3 / tentacle.indicator->sprite->Size().x;
  tentacle.indicator->GetTransform().SetLocalScale({size, size * 0.7f, 1});
  // Alpha is 0 here, so the warning is unseen until something raises it. The curve for that is
  // preAttackAlpha above.
  tentacle.indicator->color = {0.95f, 0.25f, 0.3f, 0};
  tentacle.hitParticles = &object.AddComponent<Engine::ParticleSystem>();
  // The system is prepared but gives off nothing by itself.
  tentacle.hitParticles->emits = false;
  tentacle.hitParticles->shape = Engine::ParticleShape::Circle;
  tentacle.hitParticles->startColor = {0.85f, 0.95f, 1, 0.9f};
  tentacle.hitParticles->startLifetime = {0.4f, 0.8f};
  tentacle.hitParticles->startSpeed = {1, 3};

  SceneObject& body = object.AddChild("Body");
  // The body is a child of the target, so this difference puts it back where the arm stands. For
  // the first arm it is (4.1, 3) - (1.3, 0.6) = (2.8, 2.4). The depth comes from the standing
  // place and not from the difference: 0.03 at y = 3 and -0.026 at y = -2.6, which orders the arms
  // by height on the screen.
  const Vector2 way = arm.place - arm.target;
  body.transform.SetLocalPosition(Vector3(way, arm.place.y * 0.01f));
  // Its picture bends to the left.
  body.transform.SetLocalScale({way.x < 0 ? -1.0f : 1.0f, 1, 1});
  // The clips turn this child by its name, seen from the body that carries the state machine. As
  // the mirroring is done on the body, it also mirrors the swing: 78 degrees lean left for an arm
  // on the right and right for an arm on the left, towards the target both times. A new name here
  // has to go into the clips too.
  SceneObject& turning = body.AddChild("Arm");
  AddPicture(turning, "catch/tentacle", {}, 1.5f, 2);
  // Hangs on the turning part, 3.6 units along it, so the catching circle travels with the end of
  // the arm.
  SceneObject& tip = turning.AddChild("Tip");
  tip.transform.SetLocalPosition({0, 3.6f, 0});
  // Inactive until the throw wakes it. Otherwise the arm could catch the player during a sway or
  // an ordinary attack.
  tip.SetActive(false);
  auto& hold = tip.AddComponent<Engine::CircleCollider2D>();
  hold.SetTrigger(true);
  hold.radius = 1.2f;
  tip.AddComponent<TentaclePlayerCatcher>();
  tentacle.animator = &body.AddComponent<Engine::StateMachine>(moves);
  return tentacle;
}

OnboardingBoss& AddMonster(SceneObject& world) {
  auto& boss = world.AddChild("Monster").AddComponent<OnboardingBoss>();
  // The four arms share one controller, while each has a state machine of its own on its body.
  const auto moves = TentacleMoves();
  for (const Arm& arm : arms) boss.tentacles.push_back(&AddArm(world, arm, moves));
  boss.onBossFightPlayerDown = Channel(CatchChannels::OnboardingPlayerDown);
  boss.onBossFightEnd = Channel(CatchChannels::OnboardingFightEnd);
  boss.characterChatOnBattleBegin = Assets().Get<CharacterChatData>("sea-monster");
  return boss;
}

// ---- The way out

// The player turns over and over, and grows or shrinks with the distance.
Ui AddStory(const Ui& screen, const char* name, const Vector2& sizes, const char* text) {
  constexpr float seconds = 3;
  const Ui whole = screen.AddPanel(name).Background(CatchNight);
  const Ui middle = whole.AddColumn().Spacing(14).Width(300).FitContents().At({0.5f, 0.5f});
  const Ui sky = middle.AddPanel("Sky").Height(190);
  Engine::Image& player = sky.AddImage(Assets().Get<Engine::Sprite>("catch/hero"), {150, 150});
  Ui(player).At({0.5f, 0.5f});
  const auto tumble = std::make_shared<Clip>(seconds);
  // -900 degrees are two and a half turns, and linear easing keeps the spin steady from start to
  // end.
  tumble->Rotation("", {{0, {}}, {seconds, {0, 0, -900}}}, Engine::Ease::Linear);
  // Here x is the scale at the start and y the one at the end, not a width and a height.
  tumble->Scale("", {{0, Vector3::One * sizes.x}, {seconds, Vector3::One * sizes.y}});
  auto flight = std::make_shared<Engine::AnimationController>();
  flight->Add({"Tumble", tumble});
  player.Object().AddComponent<Engine::StateMachine>(flight);
  Engine::Label& words = middle.AddTitle(text);
  words.SetAlign(Engine::TextAlign::Center);
  return whole;
}

SceneObject& AddTransition(Engine::Scene& scene) {
  SceneObject& object = scene.Create("Transition");
  // Stays inactive until the end of the fight, so neither story is seen before that.
  object.SetActive(false);
  auto& transition = object.AddComponent<OnboardingSceneTransition>();
  const Ui screen = Ui::Screen(object, "Story", 300);
  screen.AddPanel("Night").Background(CatchNight);  // between the two
  // The farewell shrinks from 1 to 0.3 and the fall grows from 0.3 to 1. The second picture thus
  // takes over at the size that the first one ends with.
  const Ui bye = AddStory(screen, "Farewell", {1, 0.3f}, "It threw you far, far away ...");
  const Ui loading =
      AddStory(screen, "Falling", {0.3f, 1}, "... towards an island that nobody knows.").Hidden();
  transition.byeSequence = &bye.Object();
  transition.byeSequenceCanvas = &bye.Get<Engine::OpacityGroup>();
  transition.loadingSequence = &loading.Object();
  transition.loadingSequenceCanvas = &loading.Get<Engine::OpacityGroup>();
  return object;
}

// The fight begins when everything is there. For its time the hooks fly far.
class OnboardingStart final : public Engine::Component {
 public:
  // Both have to be set before OnStart, which uses them straight away. The builder of the scene
  // does so right after it adds this component.
  Engine::Ref<OnboardingBoss> boss;
  Engine::Ref<OnboardingEffectModifier> reach;

  void OnStart() override {
    // The range grows before the fight begins, so the hooks reach far from its first moment. The
    // handler for the fallen player takes the range back.
    reach->IncreaseRange();
    boss->BeginBossFight();
  }
};

void AddSea(SceneObject& world) {
  const Island island{{0, 0}, {3.7f, 4.8f}, 2.4f};
  AddNavigation(world, {0, 0}, {16, 14});
  AddIsland(world, island, {0.78f, 0.76f, 0.52f});
  AddCoastWalls(world, island);
  Garden garden(world, island, 3);
  // Comes before the planting, which has to know the free circle. The four targets of the arms lie
  // within 2.4 units of the middle and so inside this radius of 3.4, as does the spawner's centre
  // at (0.5, 2.4).
  garden.KeepFree({0, 0}, 3.4f);
  garden.Plant(small, 40, 0.2f, 0.9f, 0.2f);
  AddSpawner(AddArea(world, "landing").Object(), "slime", {0.5f, 2.4f}, 1.6f, 3, 4);
}

}  // namespace

void BuildCatchOnboarding(Engine::Scene& scene) {
  SceneObject& world = scene.Create("World");
  AddSea(world);
  CatchTemplate("player")->builder(scene.Create("Player"));
  AddWorldCamera(scene, {0.2f, 0.42f, 0.6f});
  AddWorldMusic(scene, "Boss fight");
  const Ui screen = Ui::Screen(scene, "Controls", -1);
  AddWorldStick(screen, CatchState::Hub);
  const Ui hint = screen.AddPanel("Hint");
  CatchKit::ShowIn(hint, CatchState::Hub);
  const Ui card =
      hint.AddRow().Padding({16, 10}).Background(InterfaceTheme::Get().glass, 20).FitContents(true, true);
  // Empty for now, as the words depend on the shape of the screen. The callback below sets words
  // and place together.
  Engine::Label& words = card.AddText("");
  words.color = InterfaceTheme::Get().onGlass;
  Kit::OnShape(hint, [card, &words](ScreenShape shape) {
    words.SetText(WaysToWalk(shape, "to get away!"));
    // On a low screen it would hide what the hook has caught.
    const bool isUpright = shape == ScreenShape::Upright;
    // The first pair is the corner or edge to hold on to, the second the distance from it: 60
    // below the top on an upright screen, 16 above the bottom on others.
    card.At({0.5f, isUpright ? 1.0f : 0.0f}, {0, isUpright ? -60.0f : 16.0f});
  });

  OnboardingBoss& boss = AddMonster(world);
  SceneObject& events = scene.Create("Events");
  auto& reach = events.AddComponent<OnboardingEffectModifier>();
  reach.guid = "onboarding";
  // The start component gets its two references in the next lines, after both of the things they
  // point to have been made.
  auto& start = events.AddComponent<OnboardingStart>();
  start.boss = &boss;
  start.reach = &reach;
  // The view stays behind.
  On(events, CatchChannels::OnboardingPlayerDown, [&reach, &camera = *scene.Find<CatchCamera>(true)] {
    // The camera was looked up once, when this handler was made, so a CatchCamera has to be in the
    // scene by then. That is why the world camera is added further up.
    reach.RemoveRange();
    camera.playerCam->follow = nullptr;
  });
  // The transition is built while the handler is being made, not when the fight ends. The event
  // only has to activate it.
  On(events, CatchChannels::OnboardingFightEnd,
     [transition = Engine::Ref<SceneObject>(&AddTransition(scene))] { transition->SetActive(true); });
  scene.Create("States").AddComponent<CatchStateObjectHandler>();
}

// ---- The landing

namespace {

// A flame with sparks behind it.
void AddFire(SceneObject& object, float size) {
  // The bright inner flame has 0.6 of the size and sits lower by 0.12 of it: for a size of 1.6 it
  // measures 0.96 and lies 0.192 down. Orders 12 and 13 put it over the outer flame, and 11 puts
  // the sparks behind both.
  AddIcon(object, "flame", {1, 0.55f, 0.2f}, {}, size, 12);
  AddIcon(object, "flame", {1, 0.88f, 0.4f}, {0, -size * 0.12f, -0.01f}, size * 0.6f, 13);
  auto& sparks = object.AddComponent<Engine::ParticleSystem>();
  // With lifetimes of 0.3 to 0.7 seconds, 40 a second come to about 20 sparks in the air at once.
  sparks.rateOverTime = 40;
  sparks.shape = Engine::ParticleShape::Circle;
  sparks.startSpeed = {0.5f, 1.5f};
  sparks.startSize = {0.12f, 0.3f};
  sparks.startLifetime = {0.3f, 0.7f};
  sparks.startColor = {1, 0.7f, 0.3f, 0.8f};
  sparks.sortingOrder = 11;
}

SceneObject& AddFallingFire(SceneObject& parent, InitialTutorialSequence& landing) {
  // One second away from where the player lands.
  const Vector3 way(-5, -9, 0);
  SceneObject& fire = parent.AddChild("Fireball");
  fire.SetActive(false);
  // Starts at (5, 9) from the landing's origin, so that the move by (-5, -9) ends exactly there.
  // Both use the same vector, and a change to it keeps the place of impact.
  fire.transform.SetLocalPosition(-way);
  AddFire(fire, 1.6f);
  fire.AddComponent<Translate>().Init(&fire, 1, way);
  // A clip without keys. It only gives the state machine something to stay in until "land" is
  // triggered.
  const auto rest = std::make_shared<Clip>(1.0f, true);
  const auto burst = std::make_shared<Clip>(0.25f);
  // Flattens on impact to 1.7 wide and 0.6 high, then shrinks almost to nothing at a quarter of a
  // second.
  burst->Scale("", {{0, Vector3::One}, {0.1f, {1.7f, 0.6f, 1}}, {0.25f, {0.1f, 0.1f, 1}}});
  auto moves = std::make_shared<Engine::AnimationController>();
  moves->Add({"Fall", rest}).Add({"Land", burst});
  moves->Add({"Fall", "Land", {Engine::AnimationCondition::Triggered("land")}, false, 0});
  landing.inWorldFireballAnimator = &fire.AddComponent<Engine::StateMachine>(moves);
  return fire;
}

SceneObject& AddExplosion(SceneObject& parent) {
  SceneObject& object = parent.AddChild("Explosion");
  object.SetActive(false);
  auto& burst = object.AddComponent<Engine::ParticleSystem>();
  // No loop, no steady rate and one burst at time 0 make a single puff of 60. The last of them
  // live 1.2 seconds, longer than the duration of 0.5, so the object has to stay active for that
  // long to let them fade.
  burst.loops = false;
  burst.duration = 0.5f;
  burst.rateOverTime = 0;
  burst.bursts = {{0, 60}};
  burst.shape = Engine::ParticleShape::Circle;
  burst.startSpeed = {1, 6};
  burst.drag = 2;
  burst.startSize = {0.2f, 0.7f};
  burst.startLifetime = {0.5f, 1.2f};
  burst.startColor = {1, 0.85f, 0.6f, 0.9f};
  burst.sortingOrder = 14;
  return object;
}

SceneObject& AddDarkness(SceneObject& parent) {
  const Ui whole = Ui::Screen(parent, "Darkness", 150).AddPanel("Whole").Background({0.05f, 0.03f, 0.1f});
  // The three layers share this panel, so one clip on it makes them flicker together.
  const Ui fire = whole.AddPanel("Fire").Size(150, 150).At({0.5f, 0.5f});
  for (const auto& [size, color] : {std::pair(150.0f, Color(1, 0.45f, 0.15f, 0.25f)),
                                    {110, Color(1, 0.5f, 0.2f)},
                                    {62, Color(1, 0.86f, 0.4f)}}) {
    // The size also tells the layers apart: 110 is the flame, 150 the faint glow behind it and 62
    // the bright core, which is moved down by 14. Another size in the list needs the same change
    // in these comparisons.
    const auto picture = Assets().Get<Engine::Sprite>(size == 110 ? "icon/flame" : "icon/drop");
    Engine::Image& layer = fire.AddImage(picture, {size, size});
    layer.color = color;
    Ui(layer).At({0.5f, 0.5f}, {0, size == 62 ? -14.0f : 0.0f});
  }
  const auto flicker = std::make_shared<Clip>(0.3f, true);
  flicker->Scale("", {{0, Vector3::One}, {0.15f, {0.9f, 1.15f, 1}}, {0.3f, Vector3::One}});
  auto moves = std::make_shared<Engine::AnimationController>();
  moves->Add({"Flicker", flicker});
  fire.Object().AddComponent<Engine::StateMachine>(moves);
  // Gives back the screen, not the panel inside it, so that whoever switches it off takes the
  // whole darkness away.
  return *whole.Object().Parent();
}

}  // namespace

void AddLanding(Engine::Scene& scene) {
  SceneObject& object = scene.Create("Landing");
  CatchKit::ShowIn(object, CatchState::InitialTutorial);
  auto& landing = object.AddComponent<InitialTutorialSequence>();
  landing.playerChat = Assets().Get<CharacterChatData>("landed");
  landing.robotDialogue = Assets().Get<DialogueData>("welcome");
  landing.beginTutorialEvent = Channel(CatchChannels::BeginTutorial);
  landing.cameraShakeEvent = Channel(CatchChannels::CameraShake);
  landing.area0 = Assets().Get<AreaData>("landing");
  landing.area1 = Assets().Get<AreaData>("woods");
  landing.fireballInDarkness = &AddDarkness(object);
  // Also sets the animator of the fireball in the sequence, which is why the sequence is passed
  // along.
  landing.inWorldFireball = &AddFallingFire(object, landing);
  landing.landingExplosion = &AddExplosion(object);
  auto& wind = object.AddChild("Wind").AddComponent<Engine::AudioSource>();
  wind.clip = Assets().Get<Engine::AudioClip>("Sea");
  wind.loop = true;
  wind.group = CatchMixers::Sounds();
  // The source sits on a child of the landing's object, so the captured reference lives as long as
  // the sequence that calls it.
  landing.bgmEnable.Add([&wind] { wind.Play(); });
  landing.bgmDisable.Add([&wind] { wind.Stop(); });
}

// ---- The first steps

namespace {

// Tells when the player has walked for a moment.
class WalkWatcher final : public Engine::Component {
 public:
  // Called again in each update once the time is reached, as the sum is not reset. Listeners have
  // to bear that, and one that begins to wait late still hears it.
  Engine::Event<> onWalked;

  void OnUpdate() override {
    const Engine::App& app = Engine::App::Current();
    // Pushes of up to 0.3 do not count. The time adds up over pauses: two walks of 0.4 seconds are
    // enough, and the event comes during the second.
    if (StateOf<CurrentInput>()->input.Length() > 0.3f) _seconds += app.clock.DeltaTime();
    if (_seconds > 0.6f) onWalked();
  }

 private:
  float _seconds = 0;
};

Engine::Ref<SceneObject> AddSpeaker(const Ui& parent, bool isLeft, Engine::Ref<Engine::Label>& text) {
  const Ui card =
      parent.AddRow().Padding({12, 10}).Spacing(10).Background(InterfaceTheme::Get().background, 18);
  card.Floating(10).FitContents().Width(280).At({0.5f, 1});
  card.Named(isLeft ? "Captain left" : "Captain right").Hidden();
  // On a low screen the card starts 50 left of the middle, but not before 326: a width of 800
  // gives 350, and a width of 700 would give 300 and so becomes 326. The width is read when the
  // callback runs.
  Kit::OnShape(card, [card, &whole = parent.Element()](ScreenShape shape) {
    // On a low screen it would hide the player, or the ship that it speaks of.
    if (shape == ScreenShape::Upright)
      card.At({0.5f, 1}, {0, -196});
    else
      card.At({0, 0}, {std::max(whole.Width() / 2 - 50, 326.0f), 14});  // beside the player's level
  });
  KeepViewFreeOf(card);
  text = &card.AddText("");
  Ui(*text).Grow();
  Engine::Image& captain = CatchKit::AddFace(card, 60);
  captain.sprite = Assets().Get<Engine::Sprite>("catch/hero-yellow");
  // The face is added after the text and so stands on the right. For the left speaker its frame
  // moves to the front of the row.
  if (isLeft) captain.Object().Parent()->SetSiblingIndex(0);
  return &card.Object();
}

TutorialBackdrop& AddBackdrop(const Ui& canvas) {
  const Ui whole = canvas.AddPanel("First steps");
  CatchKit::ShowIn(whole, CatchState::Hub);
  auto& backdrop = whole.Object().AddComponent<TutorialBackdrop>();
  backdrop.bgColor = InterfaceTheme::Get().shade;
  backdrop.transparentColor = Color::Clear;
  // Comes before the two cards, so that it lies behind them. A later step waits for a tap on the
  // right card while the blocker is shown.
  backdrop.tapBlocker = &whole.AddPanel("Blocker").Background(backdrop.bgColor).Hidden().Get<Engine::Image>();
  backdrop.characterLeft = AddSpeaker(whole, true, backdrop.textLeft);
  backdrop.characterRight = AddSpeaker(whole, false, backdrop.textRight);
  return backdrop;
}

// Hops above the stick.
SceneObject& AddStickSign(const Ui& canvas) {
  const Ui place = canvas.AddPanel("Stick sign").Size(48, 48).At({0, 0}, {59, 176}).Hidden();
  Engine::Image& arrow = place.AddImage(Assets().Get<Engine::Sprite>("icon/down"), {44, 44});
  arrow.color = InterfaceTheme::Get().gold;
  // The sign must not take presses away from what lies beneath it.
  arrow.catchesPointers = false;
  Ui(arrow).At({0.5f, 0.5f}).Named("Arrow");
  const auto hop = std::make_shared<Clip>(0.8f, true);
  hop->Scale("Arrow", {{0, Vector3::One}, {0.4f, Vector3::One * 1.3f}, {0.8f, Vector3::One}});
  auto moves = std::make_shared<Engine::AnimationController>();
  moves->Add({"Hop", hop});
  place.Object().AddComponent<Engine::StateMachine>(moves);
  return place;
}

// A hand that nods at what to tap.
void BuildPointer(SceneObject& object) {
  const Ui place = Ui(object).Size(40, 40);
  Engine::Image& hand = place.AddImage(Assets().Get<Engine::Sprite>("icon/right"), {36, 36});
  hand.color = InterfaceTheme::Get().gold;
  // The hand lies close to what is to be tapped and must not catch the tap itself.
  hand.catchesPointers = false;
  const auto nod = std::make_shared<Clip>(0.8f, true);
  // Only the hand is scaled, which leaves the outer object to whoever places the pointer.
  nod->Scale("", {{0, Vector3::One}, {0.4f, Vector3::One * 1.25f}, {0.8f, Vector3::One}});
  auto moves = std::make_shared<Engine::AnimationController>();
  moves->Add({"Nod", nod});
  hand.Object().AddComponent<Engine::StateMachine>(moves);
}

// The hook also takes planks, by itself.
bool IsCreature(const std::string& guid) {
  // What is not in the enemies' collection counts as no creature, so a plank gives false.
  return std::ranges::any_of(CatchCollections::Get<EnemyData>(),
                             [&](const auto& enemy) { return enemy->guid == guid; });
}

class Steps {
 public:
  // Both are kept by reference and must outlive this helper.
  Steps(SceneObject& object, Tutorial& tutorial) : _object(object), _tutorial(tutorial) {}

  template <class T>
  T& Add() {
    return Add<T>(_object);
  }
  // One that shows, hides or lights up the object on which it stands.
  template <class T>
  T& Add(SceneObject& own) {
    // The order of these calls is the order of the steps in the tutorial, also for steps that
    // stand on other objects.
    T& step = own.AddComponent<T>();
    _tutorial.tutorialItems.push_back(&step);
    return step;
  }
  void Do(std::function<void()> action) { Add<TutorialItemEvent>().event.Add(std::move(action)); }

 private:
  SceneObject& _object;
  Tutorial& _tutorial;
};

}  // namespace

void AddFirstSteps(const Ui& canvas) {
  const TutorialBackdrop& backdrop = AddBackdrop(canvas);
  SceneObject& object = canvas.Object().GetScene().Create("Tutorial");
  auto& tutorial = object.AddComponent<Tutorial>();
  tutorial.guid = Assets().Get<InitialSave>()->initialTutorialGuid;
  // Who has left in the middle, for a game or a fight, goes on where he comes back.
  tutorial.autoStart = CatchFSM::currentState() != CatchState::InitialTutorial;
  // The counterpart of autoStart: in the state of the landing the tutorial waits for this channel,
  // in any other state it begins on its own.
  On(object, CatchChannels::BeginTutorial, [&tutorial] { tutorial.StartTutorial(); });

  Steps steps(object, tutorial);
  // Hidden by the first step and shown again by the last. Both need the same ID, or the card would
  // stay away.
  const auto questCard = Assets().Get<ObjectID>("Quest card");
  SceneObject& stickSign = AddStickSign(Ui(backdrop));
  // One thing at a time.
  steps.Add<TutorialItemRemoteHide>().objectID = questCard;
  // The shape is read when the step runs, so the words fit the screen at that moment and not at
  // the time of building.
  steps.Do([&backdrop] {
    backdrop.ShowLeftCharacter(WaysToWalk(Kit::ShapeOf(Ui(backdrop).Element().Size()), "to walk."));
  });
  steps.Add<TutorialItemShow>(stickSign);
  auto& walked = steps.Add<TutorialItemWaitForEvent>();
  // The watcher runs from the start, not from this step on. It repeats its call, so walking done
  // earlier is still reported once the step waits.
  object.AddComponent<WalkWatcher>().onWalked.Add([&walked] { walked.OnReceivedEvent(); });
  steps.Add<TutorialItemHide>(stickSign);
  steps.Do([&backdrop] { backdrop.ShowLeftCharacter("That's it!"); });
  steps.Add<TutorialItemWait>().waitSeconds = 1;
  steps.Do([&backdrop] {
    backdrop.ShowLeftCharacter("Now follow a creature. Stay close until your hook has caught it!");
  });
  auto& caught = steps.Add<TutorialItemWaitForEvent>();
  // Hears of all that goes into the cargo, but lets only creatures end the wait.
  Assets().Get<AddToCargoEvent>()->AddListener(object, [&caught](const AddToCargoInfo& thing) {
    if (IsCreature(thing.guid)) caught.OnReceivedEvent();
  });
  // Asks for the sign at each call, as there may be none, and then does nothing. The step after
  // the catch switches it on and the one after the deposit off again.
  const auto leadHome = [](bool isFirst) {
    if (auto* sign = WaySign::Instance()) sign->leadsHome = isFirst;
  };
  steps.Do([&backdrop, leadHome] {
    backdrop.ShowRightCharacter("Well done! Now follow the yellow arrow, right into the ship.");
    leadHome(true);
  });
  steps.Add<TutorialItemVoidEventResponder>().event = Channel(CatchChannels::Deposit);
  steps.Do([&backdrop, leadHome] {
    leadHome(false);
    backdrop.ShowRightCharacter("The ship has paid you! She does so for all that you bring.");
    // Stays on through the next two waits, for the tap on the card and for the upgrades, until the
    // step that hides the characters lifts it.
    backdrop.ShowTapBlocker(true);
  });
  const auto pointer = std::make_shared<Engine::Template>("Pointer", BuildPointer);
  // This step stands on the card itself, not on the tutorial's object. The click has to be passed
  // on to it by hand, just below.
  auto& read = steps.Add<TutorialItemTapLock>(*backdrop.characterRight);
  read.pointerPrefab = pointer;  // at the end of the words
  Ui(*backdrop.characterRight).Get<ClickableElement>().onClick.Add([&read] { read.OnTapped(); });
  steps.Do([&backdrop] {
    backdrop.ShowRightCharacter("With coins you get stronger. Tap the round arrow button!");
  });
  auto& upgrades = steps.Add<TutorialItemFindWithTag>();
  upgrades.tag = "upgrades";
  upgrades.pointerPrefab = pointer;
  // The hand points to the right, so it goes 52 to the left of the button.
  upgrades.pointerOffset = {-52, 0};
  steps.Do([&backdrop] {
    backdrop.HideCharacters();
    backdrop.ShowTapBlocker(false);
  });
  steps.Add<TutorialItemRemoteShow>().objectID = questCard;
}

}  // namespace Kelbo::Scenes
