/*
 * Builds what lies along the walk and out at sea: lost ship parts, thorns, lookouts and the
 * currents between shores. DeclareCatchSights registers templates, whose builders put an object
 * together, and two sprites painted in code. AddLookout, AddCurrent and LetBreathe instead work
 * straight on a scene that is being laid out. AddCurrent fetches the two painted sprites by name,
 * so they have to be declared before it is called.
 */
#include "Scenes/Catch/Sights.h"

#include "Catch/Chests/LootController.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Dialogue/WorldTalk.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/Region/CatchCamera.h"
#include "Catch/Ship/ShipConfig.h"
#include "Catch/Util/WorldComponents.h"
#include "Engine/Animation/StateMachine.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Physics2D/Collider2D.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Rendering/SpriteRenderer.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/Template.h"
#include "Foundation/VectorUtils.h"
#include "Scenes/Catch/Ground.h"
#include "Scenes/Catch/Things.h"
#include "Scenes/Catch/View.h"

namespace Kelbo::Scenes {
namespace {

using Engine::Clip;
using Engine::Color;
using Engine::SceneObject;
using Engine::Vector2;
using Engine::Vector3;

// Moves for ever, and begins anywhere: several of them never do the same.
void LetMove(SceneObject& object, const std::shared_ptr<const Clip>& clip) {
  // One state and no transitions, so a clip given here has to loop by itself. Its paths start at
  // this object: "Arm" is a child, an empty path is the object.
  auto moves = std::make_shared<Engine::AnimationController>();
  moves->Add({"Move", clip});
  object.AddComponent<Engine::StateMachine>(moves);
  object.AddComponent<AnimatorControl>();
}

// ---- What the ship has lost

// Lies there until it is found, and never again.
class LostPart final : public Engine::Component {
 public:
  std::shared_ptr<CharacterChatData> chat;  // what the player says to it

  void OnStart() override {
    // The reward tells which part this is, so the LootController must be there already.
    const auto part = Object().Require<LootController>().reward.currency;
    const auto isInstalled = [&](const auto& component) {
      return component->unlockRequirement == part && component->IsUnlocked();
    };
    // The balance alone isn't enough: it may be zero again while a ship component that asked for
    // this part is unlocked.
    const auto bank = StateOf<Bank>();
    if (bank->Get(part) > 0 || std::ranges::any_of(Assets().All<ShipComponent>(), isInstalled))
      return Object().Destroy();
    // Reached only while the part is still missing. The player is looked up when the balance
    // changes, and without one nothing is said.
    bank->AddListener(part, *this, [this](const auto&, const auto&, const auto&) {
      if (auto* player = Engine::App::Current().scenes.FindFirst<PlayerController>())
        player->ShowChatBubble(chat);
    });
  }
};

// One word picks everything: "lantern" gives the sprite "catch/lantern", the currency "lantern"
// and the chat "found-lantern". BuildLoot goes first because it adds the LootController.
void BuildLostPart(SceneObject& object, const std::string& part) {
  BuildLoot(object, "catch/" + part, part, 1);
  // It counts at once, and can't be lost again on the way home.
  object.Require<LootController>().autoProcessed = true;
  object.AddComponent<LostPart>().chat = Assets().Get<CharacterChatData>("found-" + part);
}

// ---- What hurts

void BuildThorns(SceneObject& object) {
  constexpr float damage = 12;
  auto& touch = object.AddComponent<Engine::CircleCollider2D>();
  // A trigger notices a touch without blocking the way.
  touch.SetTrigger(true);
  touch.radius = 0.35f;
  object.AddComponent<CatchDamager>().damage = damage;
  SceneObject& look = AddLook(object);
  AddShadow(look, 1);
  AddPicture(look, "catch/thorns", {}, 0.8f);
}

// ---- Out at sea

void AddTentacle(SceneObject& monster, const Vector2& place, float scale) {
  SceneObject& arm = monster.AddChild("Tentacle");
  // A smaller depth is nearer, so the arm lower on the screen covers those behind it: y -0.4 gives
  // -0.004, y 0.5 gives 0.005.
  arm.transform.SetLocalPosition(Vector3(place, place.y * 0.01f));
  AddShadow(arm, 1.8f * scale);
  SceneObject& turning = arm.AddChild("Arm");
  AddPicture(turning, "catch/tentacle", {}, scale, 1);
  // Only the child "Arm" turns, so the shadow beside it lies still. The last key equals the first,
  // or the loop would jump.
  const auto sway = std::make_shared<Clip>(2.6f, true);
  sway->Rotation("Arm", {{0, {0, 0, -7}}, {1.3f, {0, 0, 8}}, {2.6f, {0, 0, -7}}});
  LetMove(arm, sway);
}

// Stays inactive until the lookout's CameraZone, which lists it in setActiveOnEnter, switches it
// on.
SceneObject& AddMonster(SceneObject& parent) {
  SceneObject& monster = parent.AddChild("Monster");
  monster.SetActive(false);
  AddTentacle(monster, {-1.5f, 0.5f}, 0.8f);
  AddTentacle(monster, {0.1f, -0.4f}, 1.1f);
  AddTentacle(monster, {1.7f, 0.3f}, 0.7f);
  return monster;
}

// Light streaks, which go on where the picture begins again.
std::shared_ptr<Engine::Texture> PaintCurrent() {
  constexpr int width = 128, height = 64, streaks = 7;
  std::vector<Engine::Color32> pixels;
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) {
      // One full turn across the width. The sines below take it times 1 or 2, whole numbers, so
      // the left and right edges meet without a seam.
      const float along = float(x) / width * 2 * Engine::Pi;
      float light = 0;
      for (int i = 0; i < streaks; ++i) {
        // Seven rows about 9.1 pixels apart, the first around 4.6, each waving up and down by 2.5.
        const float line = (float(i) + 0.5f) / streaks * height + 2.5f * std::sin(along + float(i) * 2.1f);
        const float gap = std::sin(along * float(1 + i % 2) + float(i) * 1.7f);  // no streak is endless
        // Full light within 0.6 pixels of the line and none beyond 1.6. Where gap is negative the
        // streak breaks off.
        light = std::max(light, Engine::Clamp01(1.6f - std::abs(float(y) - line)) * Engine::Clamp01(gap * 2));
      }
      const float side = std::sin((float(y) + 0.5f) / height * Engine::Pi);  // calm along the shores
      pixels.push_back(Color(1, 1, 1, light * std::min(side * 2, 1.0f)).ToColor32());
    }
  auto current = std::make_shared<Engine::Texture>(width, height, std::move(pixels));
  current->wrap = Engine::TextureWrap::Repeat;
  return current;
}

// From nothing to white.
std::shared_ptr<Engine::Texture> PaintFade() {
  // Divided by width - 1, so that column 0 is fully clear and column 31 fully opaque.
  constexpr int width = 32;
  std::vector<Engine::Color32> pixels;
  for (int x = 0; x < width; ++x) pixels.push_back(Color(1, 1, 1, float(x) / (width - 1)).ToColor32());
  return std::make_shared<Engine::Texture>(width, 1, std::move(pixels));
}

}  // namespace

void DeclareCatchSights(Engine::AssetStore& assets) {
  // The pointer is captured by value and points to a literal, so it still holds when the builder
  // runs after the loop.
  for (const char* part : {"lantern", "runner"})
    assets.Declare<Engine::Template>(std::string("Catch lost ") + part, [part](Engine::Template& made) {
      made.builder = [part](SceneObject& object) { BuildLostPart(object, part); };
    });
  assets.Declare<Engine::Template>("Catch thorns",
                                   [](Engine::Template& made) { made.builder = BuildThorns; });
  constexpr float tiles = 3.5f;
  assets.Declare<Engine::Sprite>("catch/current", [](Engine::Sprite& sprite) {
    sprite.texture = PaintCurrent();
    // 448 by 64 pixels make 14 by 2 units. The rect is 3.5 times as wide as the texture and relies
    // on its Repeat wrap.
    sprite.rect = {0, 0, 128 * tiles, 64};
    sprite.pixelsPerUnit = 32;
  });
  assets.Declare<Engine::Sprite>("catch/fade", [](Engine::Sprite& sprite) {
    sprite.texture = PaintFade();
    sprite.rect = {0, 0, 32, 1};
    sprite.pixelsPerUnit = 32;
  });
}

void AddLookout(SceneObject& world, const Vector2& place, const Vector2& shown) {
  AddPlant(world, {"spyglass", 1, 0.9f, 0.25f}, place, false);
  SceneObject& object = AddZone(world, "Lookout", place - Vector2(0, 0.4f), 1);
  auto& view = object.AddComponent<CameraZone>();
  SceneObject& monster = AddMonster(object);
  // The monster is a child of the zone, so the zone's place is taken off. With the zone at (2,
  // 2.6) and shown at (2, 9) it gets (0, 6.4).
  monster.transform.SetLocalPosition(Vector3(shown - object.transform.LocalPosition().XY()));
  view.targetTransform = &monster;
  view.setActiveOnEnter = {&monster};
}

void AddCurrent(SceneObject& world, const Vector2& from, const Vector2& to) {
  constexpr float pace = 0.12f, fadeLength = 4;
  SceneObject& strait = world.AddChild("Current");
  strait.transform.SetLocalPosition(Vector3((from + to) / 2));
  strait.transform.SetLocalEuler({0, 0, MirtVector2Utils::GetAngle(from, to) + 90});
  Engine::SpriteRenderer& water = AddPicture(strait, "catch/current", {}, 1, -33);
  const Vector2 size = water.sprite->Size();
  const float width = Vector2::Distance(from, to);
  // Only the height is stretched, from 2 units to the distance between the shores; the length of
  // 14 along the flow stays.
  water.GetTransform().SetLocalScale({1, width / size.y, 1});
  water.color = Color::White.WithAlpha(0.4f);
  water.Object().AddComponent<HorzSpriteScroll>().speed = pace;
  // It loses itself in the open sea.
  for (const float side : {-1.0f, 1.0f}) {
    Engine::SpriteRenderer& sea =
        AddPicture(strait, "catch/fade", {side * (size.x - fadeLength) / 2, 0, 0}, 1, -32);
    // The sprite is 1 unit wide and 1/32 high, hence the 32. A negative side mirrors it, so that
    // both ends are opaque on the outside and clear towards the middle.
    sea.GetTransform().SetLocalScale({side * fadeLength, width * 32, 1});
    sea.color = CatchSea;
  }
}

void LetBreathe(Engine::SpriteRenderer& picture) {
  // Taken as the resting size, so set the picture's scale before calling this. A scale of 0.8
  // swells to 0.824 across while it sinks to 0.768 in height.
  const Vector3 size = picture.GetTransform().LocalScale();
  const auto breath = std::make_shared<Clip>(1.8f, true);
  breath->Scale("", {{0, size}, {0.9f, Vector3::Scale(size, {1.03f, 0.96f, 1})}, {1.8f, size}});
  LetMove(picture.Object(), breath);
}

}  // namespace Kelbo::Scenes
