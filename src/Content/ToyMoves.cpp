/*
 * Writes the clips that toy characters move by, one set for each gait. Fill first adds the steps
 * that differ by gait, then the acts that all share, and at last names the clips. Move builds one
 * clip in a chain of calls that each add keys for a joint, until End hands it out. Repeated motion
 * is sampled from sine waves, so different joints can run at their own pace and still close the
 * loop together; single gestures are keyed by hand. Joints are found by path, so these have to
 * match the ones characters describe.
 */
#include "Content/ToyMoves.h"

#include "Engine/Animation/Clip.h"

namespace Kelbo {
namespace {

using Engine::Clip;
using Engine::ClipKeys;
using Engine::Ease;
using Engine::Vector3;
using Gait = ToyCharacter::Gait;

constexpr auto Rig = "Rig", Body = "Rig/Body", Head = "Rig/Body/Head", Eyes = "Rig/Body/Head/Eyes",
               ArmL = "Rig/Body/ArmL", ArmR = "Rig/Body/ArmR", LegL = "Rig/LegL", LegR = "Rig/LegR";

// Writes one clip. What a gait has no joint for is left out, so that all gaits
// can share their moves. Arms that hang turn forward and up with negative x.
class Move {
 public:
  Move(Gait gait, float seconds, bool loops) : _gait(gait), _clip(std::make_shared<Clip>(seconds, loops)) {}

  Move& Turn(const char* joint, ClipKeys<Vector3> keys, Ease ease = Ease::InOutSine) {
    if (Has(joint)) _clip->Rotation(joint, std::move(keys), ease);
    return *this;
  }
  // The same for the right arm and, mirrored, for the left one.
  Move& Arms(const ClipKeys<Vector3>& keys, Ease ease = Ease::InOutSine) {
    ClipKeys<Vector3> left = keys;
    // In a mirror a turn about x stays, while those about y and z change sign: (-4, 0, 15) on the
    // right becomes (-4, 0, -15) on the left, and both arms spread outwards.
    for (auto& key : left) key.value = {key.value.x, -key.value.y, -key.value.z};
    return Turn(ArmR, keys, ease).Turn(ArmL, std::move(left), ease);
  }
  Move& Legs(const ClipKeys<Vector3>& keys) { return Turn(LegR, keys).Turn(LegL, keys); }
  // Height 1 is at rest; the width makes up for it, like a rubber ball's.
  Move& Squash(const ClipKeys<float>& heights, Ease ease = Ease::InOutSine) {
    // Width and depth are both 1 / sqrt(height), so the volume stays: at height 0.72 they are
    // about 1.18, and 0.72 * 1.18 * 1.18 is about 1. Heights have to be above 0.
    ClipKeys<Vector3> keys;
    for (const auto& key : heights) {
      const float width = 1 / std::sqrt(key.value);
      keys.push_back({key.time, {width, key.value, width}});
    }
    _clip->Scale(Rig, std::move(keys), ease);
    return *this;
  }
  Move& Hop(const ClipKeys<float>& heights, Ease ease = Ease::InOutSine) {
    ClipKeys<Vector3> keys;
    for (const auto& key : heights) keys.push_back({key.time, {0, key.value, 0}});
    _clip->Position(Rig, std::move(keys), ease);
    return *this;
  }
  Move& Blink(float at) {
    // `at` + 0.14 has to come before the clip's end, or the keys are out of order: the walker's
    // 2.1 + 0.14 = 2.24 fits into 2.8.
    return Lids({{0, 1}, {at, 1}, {at + 0.06f, 0.08f}, {at + 0.14f, 1}, {_clip->seconds, 1}});
  }
  // 0: shut.
  Move& Lids(const ClipKeys<float>& openings) {
    ClipKeys<Vector3> keys;
    for (const auto& key : openings) keys.push_back({key.time, {1, key.value, 1}});
    _clip->Scale(Eyes, std::move(keys));
    return *this;
  }
  // Sways around `middle`, so often in each round; it runs `lag` of a swing behind.
  Move& Swing(const char* joint, Vector3 reach, float lag = 0, int times = 1, Vector3 middle = {}) {
    // The samples follow the sine already, so the way between them is straight; easing each short
    // piece would make the joint stutter. With a negative lag the joint reaches its ends later
    // than one with 0.
    return Turn(joint, Wave<Vector3>(times, lag, [&](float wave) { return middle + reach * wave; }),
                Ease::Linear);
  }
  // Squashes and hops like that: lowest and widest at the start of each swing.
  Move& Bounce(float height, float squash, int times) {
    // Turns a wave's 1 into 0 and its -1 into 1. The hop starts at the wave's top, so on the
    // ground, and is at full height halfway through each swing.
    const auto up = [](float wave) { return (1 - wave) / 2; };
    Hop(Wave<float>(times, 0.25f, [&](float wave) { return height * up(wave); }), Ease::Linear);
    // The height runs between 1 - squash and 1 + squash, 0.94 to 1.06 for the run. As 0.33 is 0.08
    // more than the hop's 0.25, the flattest moment comes slightly before the lowest one.
    return Squash(Wave<float>(times, 0.33f, [&](float wave) { return 1 + squash * (2 * up(wave) - 1); }),
                  Ease::Linear);
  }

  std::shared_ptr<Clip> End() { return _clip; }

 private:
  // Legs are all that a gait may lack here. Other joints are written for every gait, which is why
  // even the slime describes arms.
  bool Has(const char* joint) const { return (joint != LegL && joint != LegR) || _gait == Gait::Walker; }
  // A sine wave; `lag` 0.25 starts at its top.
  template <class T, class Value>
  ClipKeys<T> Wave(int times, float lag, Value value) const {
    // Twelve steps for each swing, and one more key to close it. That key equals the first, whole
    // swings later, so a loop does not jump. Two swings in 0.72 s give 25 keys, 0.03 s apart.
    // `times` has to be at least 1, as the count divides.
    const int count = 12 * times;
    ClipKeys<T> keys;
    for (int i = 0; i <= count; ++i)
      keys.push_back({_clip->seconds * float(i) / float(count),
                      value(std::sin((float(i) / 12 + lag) * 2 * Engine::Pi))});
    return keys;
  }

  Gait _gait;
  std::shared_ptr<Clip> _clip;
};

using Clips = Engine::OrderedMap<std::string, std::shared_ptr<Clip>>;

// Each gait fills the same four names: "Idle", "Walk", "Run" and "Fall". As they loop, keys
// written by hand end on the value they start with.
void AddWalkerSteps(Clips& clips) {
  const auto move = [](float seconds) { return Move(Gait::Walker, seconds, true); };
  clips["Idle"] = move(2.8f)
                      .Squash({{0, 1}, {1.4f, 1.035f}, {2.8f, 1}})
                      .Arms({{0, {0, 0, 8}}, {1.5f, {-4, 0, 15}}, {2.8f, {0, 0, 8}}})
                      .Swing(Head, {1.5f, 0, 3}, -0.1f)
                      .Blink(2.1f)
                      .End();
  // At 0.18 s, a quarter through, the right leg is at 34 and the left at -34. Each arm goes
  // against the leg on its side and trails it by 0.05 of the round, 0.036 s. Two bounces a round
  // give one to each step, highest when the legs are furthest apart.
  clips["Walk"] = move(0.72f)
                      .Swing(LegR, {34, 0, 0})
                      .Swing(LegL, {-34, 0, 0})
                      .Swing(ArmR, {-32, 0, 0}, -0.05f, 1, {0, 0, 10})
                      .Swing(ArmL, {32, 0, 0}, -0.05f, 1, {0, 0, -10})
                      .Swing(Body, {0, 7, 4}, 0, 1, {4, 0, 0})
                      .Swing(Head, {0, -5, -4}, -0.08f)
                      .Bounce(0.05f, 0.025f, 2)
                      .End();
  // The body leans forward by 14, and the head, which hangs on it, takes 8 of that back to keep
  // looking ahead.
  clips["Run"] = move(0.5f)
                     .Swing(LegR, {58, 0, 0})
                     .Swing(LegL, {-58, 0, 0})
                     .Swing(ArmR, {-62, 0, 0}, -0.05f, 1, {-10, 0, 22})
                     .Swing(ArmL, {62, 0, 0}, -0.05f, 1, {-10, 0, -22})
                     .Swing(Body, {0, 11, 5}, 0, 1, {14, 0, 0})
                     .Swing(Head, {0, -8, -5}, -0.1f, 1, {-8, 0, 0})
                     .Bounce(0.13f, 0.06f, 2)
                     .End();
  // Goes on from the end of "Jump": squash 1.05, right arm at (-20, 0, 125), legs at (-12, 0, 8)
  // and (-12, 0, -8). The left arm is 0.3 of a swing off, so that the arms do not flail in step.
  clips["Fall"] = move(0.5f)
                      .Swing(ArmR, {18, 0, 14}, 0, 1, {-20, 0, 125})
                      .Swing(ArmL, {18, 0, 14}, 0.3f, 1, {-20, 0, -125})
                      .Swing(LegR, {22, 0, 0}, 0, 1, {-12, 0, 8})
                      .Swing(LegL, {-22, 0, 0}, 0, 1, {-12, 0, -8})
                      .Swing(Head, {3, 0, 4}, 0, 1, {10, 0, 0})
                      .Squash({{0, 1.05f}, {0.25f, 1.07f}, {0.5f, 1.05f}})
                      .End();
}

void AddHopperSteps(Clips& clips) {
  const auto move = [](float seconds) { return Move(Gait::Hopper, seconds, true); };
  clips["Idle"] = move(1.8f)
                      .Squash({{0, 1}, {0.5f, 0.93f}, {1.1f, 1.07f}, {1.8f, 1}})
                      .Swing(Head, {3, 3, 0})
                      .Blink(1.2f)
                      .End();
  // Times are shares of the length, so walk and run have one shape. In 0.75 s it crouches until
  // 0.09, leaves the ground at 0.165, is highest at 0.41 and lands at 0.66. It is stretched on the
  // way up and again just before landing.
  const auto hops = [&](float seconds, float height) {
    return move(seconds)
        .Hop({{0, 0}, {seconds * 0.22f, 0}, {seconds * 0.55f, height}, {seconds * 0.88f, 0}, {seconds, 0}})
        .Squash({{0, 0.78f},
                 {seconds * 0.12f, 0.72f},
                 {seconds * 0.35f, 1.25f},
                 {seconds * 0.58f, 0.98f},
                 {seconds * 0.84f, 1.18f},
                 {seconds, 0.78f}})
        .Turn(Body, {{0, {0, 0, 0}},
                     {seconds * 0.35f, {-8, 0, 0}},
                     {seconds * 0.8f, {9, 0, 0}},
                     {seconds, {0, 0, 0}}})
        .End();
  };
  clips["Walk"] = hops(0.75f, 0.28f);
  clips["Run"] = hops(0.55f, 0.42f);
  clips["Fall"] = move(0.4f).Squash({{0, 1.14f}, {0.2f, 1.2f}, {0.4f, 1.14f}}).Swing(Body, {0, 0, 5}).End();
}

// Ghosts drift with trailing arms, birds and bees beat their wings.
void AddFlyerSteps(Clips& clips, Gait gait) {
  const bool flaps = gait == Gait::Flapper;
  // `lean` tilts the body forward, or back if negative. The head takes back half: at 24 it still
  // looks down by 12.
  const auto fly = [&](float seconds, int beats, float lean, float height) {
    Move move(gait, seconds, true);
    move.Hop({{0, 0}, {seconds / 2, height}, {seconds, 0}})
        .Swing(Body, {2, 0, 4}, 0, 1, {lean, 0, 0})
        .Swing(Head, {2, 0, -3}, -0.12f, 1, {-lean / 2, 0, 0});
    // `beats` is a whole number, so the wings end a round where they began. Idling, 12 beats in
    // 1.6 s are 7.5 a second; running, 7 in 0.6 s are about 11.7.
    if (flaps)
      move.Swing(ArmR, {0, 0, 38}, 0, beats, {0, 0, 8}).Swing(ArmL, {0, 0, -38}, 0, beats, {0, 0, -8});
    else
      move.Swing(ArmR, {16, 0, 12}, -0.1f, 1, {lean * 2, 0, 20})
          .Swing(ArmL, {16, 0, -12}, 0.1f, 1, {lean * 2, 0, -20})
          .Squash({{0, 1}, {seconds / 2, 1.05f}, {seconds, 1}});
    return move;
  };
  clips["Idle"] = fly(1.6f, 12, 0, 0.14f).Blink(1.1f).End();
  clips["Walk"] = fly(0.9f, 8, 12, 0.1f).End();
  clips["Run"] = fly(0.6f, 7, 24, 0.08f).End();
  clips["Fall"] = fly(0.6f, 7, -10, 0.05f).End();
}

// What all do alike, as far as their joints go.
void AddActs(Clips& clips, Gait gait) {
  const auto once = [&](float seconds) { return Move(gait, seconds, false); };
  const auto loop = [&](float seconds) { return Move(gait, seconds, true); };

  // Starts right in the crouch, at 0.72, so that the jump shows at once.
  clips["Jump"] = once(0.42f)
                      .Squash({{0, 0.72f}, {0.1f, 1.24f}, {0.28f, 1.06f}, {0.42f, 1.05f}})
                      .Arms({{0, {35, 0, 20}}, {0.14f, {-20, 0, 150}}, {0.42f, {-20, 0, 125}}})
                      .Turn(LegR, {{0, {0, 0, 0}}, {0.16f, {-50, 0, 0}}, {0.42f, {-12, 0, 8}}})
                      .Turn(LegL, {{0, {0, 0, 0}}, {0.16f, {25, 0, 0}}, {0.42f, {-12, 0, -8}}})
                      .Turn(Head, {{0, {14, 0, 0}}, {0.14f, {-14, 0, 0}}, {0.42f, {8, 0, 0}}})
                      .End();
  clips["Land"] =
      once(0.34f)
          .Squash({{0, 1.05f}, {0.07f, 0.68f}, {0.2f, 1.1f}, {0.34f, 1}})
          .Arms({{0, {-20, 0, 110}}, {0.1f, {10, 0, 55}}, {0.34f, {0, 0, 8}}})
          .Turn(Head, {{0, {0, 0, 0}}, {0.1f, {18, 0, 0}}, {0.24f, {-5, 0, 0}}, {0.34f, {0, 0, 0}}})
          .Legs({{0, {0, 0, 0}}, {0.34f, {0, 0, 0}}})
          .End();
  // Draws back, strikes past the target, and swings home.
  clips["Attack"] =
      once(0.46f)
          .Turn(ArmR, {{0, {0, 0, 10}},
                       {0.13f, {-195, 25, 10}},
                       {0.23f, {-40, -35, 0}},
                       {0.3f, {-20, -45, -8}},
                       {0.46f, {0, 0, 10}}})
          .Turn(ArmL, {{0, {0, 0, -10}}, {0.13f, {-50, 0, -20}}, {0.23f, {45, 0, -30}}, {0.46f, {0, 0, -10}}})
          .Turn(Body, {{0, {0, 0, 0}},
                       {0.13f, {-10, 30, 0}},
                       {0.23f, {16, -34, 0}},
                       {0.32f, {12, -38, 0}},
                       {0.46f, {0, 0, 0}}})
          .Turn(Head, {{0, {0, 0, 0}}, {0.13f, {-4, -22, 0}}, {0.25f, {-6, 28, 0}}, {0.46f, {0, 0, 0}}})
          .End();
  // With both arms from above, and a jump into it.
  clips["Slam"] =
      once(0.7f)
          .Hop({{0, 0}, {0.1f, 0}, {0.3f, 0.35f}, {0.42f, 0}, {0.7f, 0}})
          .Squash({{0, 1},
                   {0.1f, 0.78f},
                   {0.26f, 1.2f},
                   {0.42f, 1.05f},
                   {0.48f, 0.66f},
                   {0.6f, 1.08f},
                   {0.7f, 1}})
          .Arms({{0, {0, 0, 10}},
                 {0.26f, {-190, 0, 15}},
                 {0.34f, {-190, 0, 15}},
                 {0.44f, {-45, 0, 0}},
                 {0.54f, {-40, 0, 0}},
                 {0.7f, {0, 0, 10}}})
          .Turn(Body, {{0, {0, 0, 0}}, {0.3f, {-16, 0, 0}}, {0.45f, {28, 0, 0}}, {0.7f, {0, 0, 0}}})
          .End();
  // Ends aiming, ready for the next shot.
  clips["Shoot"] =
      once(0.3f)
          .Turn(ArmR, {{0, {-85, 0, 0}}, {0.06f, {-125, 0, 5}}, {0.18f, {-82, 0, 0}}, {0.3f, {-88, 0, 0}}})
          .Turn(ArmL, {{0, {-60, 25, 0}}, {0.06f, {-70, 25, 0}}, {0.3f, {-62, 25, 0}}})
          .Turn(Body, {{0, {0, 0, 0}}, {0.06f, {-10, 0, 0}}, {0.3f, {0, 0, 0}}})
          .End();
  // The bend is held from 0.25 to 0.45 s, while the arms ease from -80 to -66 to put something
  // down.
  clips["Plant"] =
      once(0.7f)
          .Squash({{0, 1}, {0.25f, 0.8f}, {0.45f, 0.8f}, {0.58f, 1.06f}, {0.7f, 1}})
          .Turn(Body, {{0, {0, 0, 0}}, {0.25f, {34, 0, 0}}, {0.45f, {34, 0, 0}}, {0.7f, {0, 0, 0}}})
          .Arms({{0, {0, 0, 8}}, {0.25f, {-80, 0, -6}}, {0.45f, {-66, 0, 4}}, {0.7f, {0, 0, 8}}})
          .End();
  // The body swings back and forth ever less: -26, 12, -4, 0. The eyes are nearly shut from 0.04
  // to 0.3 s.
  clips["Hit"] =
      once(0.45f)
          .Squash({{0, 1}, {0.06f, 0.76f}, {0.18f, 1.12f}, {0.32f, 0.97f}, {0.45f, 1}})
          .Turn(Body, {{0, {0, 0, 0}},
                       {0.08f, {-26, 0, 8}},
                       {0.22f, {12, 0, -5}},
                       {0.34f, {-4, 0, 2}},
                       {0.45f, {0, 0, 0}}})
          .Turn(Head, {{0, {0, 0, 0}}, {0.1f, {-18, 0, -12}}, {0.26f, {12, 0, 8}}, {0.45f, {0, 0, 0}}})
          .Arms({{0, {0, 0, 10}}, {0.1f, {-30, 0, 85}}, {0.45f, {0, 0, 10}}})
          .Lids({{0, 1}, {0.04f, 0.1f}, {0.3f, 0.1f}, {0.42f, 1}})
          .End();
  // Topples over backwards, bounces once and lies.
  clips["Die"] = once(1.1f)
                     .Turn(Rig, {{0, {0, 0, 0}},
                                 {0.15f, {12, 0, 0}},
                                 {0.5f, {-88, 0, 0}},
                                 {0.62f, {-74, 0, 0}},
                                 {0.76f, {-88, 0, 0}},
                                 {1.1f, {-88, 0, 0}}})
                     .Hop({{0, 0}, {0.25f, 0.35f}, {0.5f, 0.3f}, {0.62f, 0.4f}, {0.76f, 0.3f}, {1.1f, 0.3f}})
                     .Arms({{0, {0, 0, 10}}, {0.3f, {-40, 0, 130}}, {0.6f, {10, 0, 80}}, {1.1f, {10, 0, 75}}})
                     .Legs({{0, {0, 0, 0}}, {0.4f, {-40, 0, 0}}, {0.7f, {0, 0, 0}}})
                     .Lids({{0, 1}, {0.12f, 0.1f}, {1.1f, 0.08f}})
                     .End();
  // 4 bounces, 2 sways and 1 turn fill the round, all whole, so the loop closes. The arms have
  // mirrored middles but the same reach, so both swing to the same side.
  clips["Dance"] = loop(1.6f)
                       .Bounce(0.09f, 0.07f, 4)
                       .Swing(Rig, {0, 22, 0})
                       .Swing(Body, {0, 0, 13}, 0, 2)
                       .Swing(Head, {0, 0, -16}, -0.1f, 2)
                       .Swing(ArmR, {0, 0, 55}, 0, 2, {-25, 0, 95})
                       .Swing(ArmL, {0, 0, 55}, 0, 2, {-25, 0, -95})
                       .Swing(LegR, {-22, 0, 6}, 0, 2)
                       .Swing(LegL, {22, 0, 6}, 0, 2)
                       .End();
  // Off the ground from 0.12 to 0.6 s and highest at 0.36, when the legs are furthest back.
  clips["Cheer"] =
      loop(0.7f)
          .Hop({{0, 0}, {0.12f, 0}, {0.36f, 0.38f}, {0.6f, 0}, {0.7f, 0}})
          .Squash({{0, 0.86f}, {0.09f, 0.78f}, {0.24f, 1.16f}, {0.4f, 1}, {0.58f, 1.08f}, {0.7f, 0.86f}})
          .Arms({{0, {-20, 0, 120}}, {0.25f, {-15, 0, 165}}, {0.5f, {-20, 0, 140}}, {0.7f, {-20, 0, 120}}})
          .Turn(Head, {{0, {6, 0, 0}}, {0.3f, {-14, 0, 0}}, {0.7f, {6, 0, 0}}})
          .Legs({{0, {0, 0, 0}}, {0.36f, {28, 0, 0}}, {0.6f, {0, 0, 0}}})
          .End();
  // The head tilts by 9 against the body's -6, so it stays nearly upright.
  clips["Wave"] = once(1.5f)
                      .Turn(ArmR, {{0, {0, 0, 10}},
                                   {0.25f, {-10, 0, 150}},
                                   {0.45f, {-10, 0, 115}},
                                   {0.65f, {-10, 0, 155}},
                                   {0.85f, {-10, 0, 115}},
                                   {1.05f, {-10, 0, 155}},
                                   {1.5f, {0, 0, 10}}})
                      .Turn(Body, {{0, {0, 0, 0}}, {0.3f, {0, 0, -6}}, {1.1f, {0, 0, -6}}, {1.5f, {0, 0, 0}}})
                      .Turn(Head, {{0, {0, 0, 0}}, {0.3f, {0, 0, 9}}, {1.1f, {0, 0, 9}}, {1.5f, {0, 0, 0}}})
                      .Squash({{0, 1}, {0.2f, 1.05f}, {0.4f, 1}, {1.5f, 1}})
                      .End();
}

}  // namespace

void ToyMoves::Fill(Gait gait) {
  // Names only the body: arms, head and eyes have their paths below it, while the Rig and the legs
  // lie outside.
  upperBody = std::make_shared<Engine::ClipMask>(std::vector<std::string>{Body});
  if (gait == Gait::Walker)
    AddWalkerSteps(clips);
  else if (gait == Gait::Hopper)
    AddHopperSteps(clips);
  else
    AddFlyerSteps(clips, gait);
  // The acts use other names than the steps, so neither replaces the other.
  AddActs(clips, gait);
  // Names are taken from the keys, so this has to come after all clips are added.
  for (auto& [clipName, clip] : clips) clip->name = clipName;
}

}  // namespace Kelbo
