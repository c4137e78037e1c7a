#include "Catch/AI/Behaviours/Attacks.h"
#include "Catch/AI/EnemyAI.h"
#include "Catch/Characters/CatchProjectile.h"
#include "Catch/Characters/EnemyController.h"
#include "Catch/Characters/EnemyData.h"
#include "Catch/Characters/SuckHandler.h"
#include "Catch/Characters/SuckableDisplays.h"
#include "Catch/Util/WorldComponents.h"
#include "Catch/Weather/WeatherData.h"
#include "Engine/Animation/StateMachine.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Physics2D/Collider2D.h"
#include "Engine/Physics2D/RigidBody2D.h"
#include "Engine/Rendering/LineRenderer.h"
#include "Engine/Rendering/ParticleSystem.h"
#include "Engine/Rendering/SpriteRenderer.h"
#include "Engine/Rendering/WorldText.h"
#include "Scenes/Catch/Moments.h"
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
using Engine::Vector3;

struct Kind {
  const char* name;      // of its data
  const char* pictures;  // and of its behaviours
  float scale;
  float height;  // of its middle above the ground
  float stepSeconds;
  const char* weather = nullptr;  // in which its own weapon counts
  Color tint = Color::White;
};
constexpr Color CaveLight{0.8f, 0.72f, 1};
constexpr Kind kinds[] = {{"slime", "slime", 0.85f, 0.3f, 0.6f},
                          {"bee", "bee", 0.85f, 0.7f, 0.24f},
                          {"bird", "bird", 0.85f, 0.6f, 0.36f},
                          {"ghost", "ghost", 0.95f, 0.6f, 1},
                          {"drip", "drip", 0.9f, 0.3f, 0.5f, "rain"},
                          {"king", "king", 1.35f, 1, 0.8f},
                          {"crab", "crab", 0.85f, 0.4f, 0.3f},
                          {"prickle", "prickle", 0.85f, 0.7f, 0.7f},
                          {"turtle", "turtle", 1, 0.5f, 0.9f},
                          {"puff", "puff", 0.95f, 0.7f, 1},
                          {"penguin", "penguin", 0.8f, 0.6f, 0.4f},
                          {"snowman", "snowman", 0.9f, 0.8f, 0.7f},
                          {"moth", "moth", 0.85f, 0.7f, 0.3f},
                          {"ember", "ember", 0.85f, 0.6f, 0.4f},
                          {"crystal", "crystal", 0.9f, 0.7f, 1.2f},
                          {"yeti", "yeti", 1.15f, 1, 0.8f},
                          {"flake", "flake", 0.85f, 0.7f, 1, "snowstorm"},
                          {"cave-slime", "slime", 0.85f, 0.3f, 0.6f, nullptr, CaveLight},
                          {"cave-bee", "bee", 0.85f, 0.7f, 0.24f, nullptr, CaveLight},
                          {"cave-bird", "bird", 0.85f, 0.6f, 0.36f, nullptr, CaveLight},
                          {"cave-ghost", "ghost", 0.95f, 0.6f, 1, nullptr, CaveLight}};

// On the part that faces where it goes; the picture lies in "Body".
std::shared_ptr<AnimationController> MovesOf(const Kind& kind) {
  const std::string sprite = std::string("catch/") + kind.pictures;
  const auto idle = std::make_shared<Clip>(1.4f, true);
  idle->Steps("Body", &SpriteRenderer::sprite, {{0, Assets().Get<Engine::Sprite>(sprite)}});
  idle->Scale("Body", {{0, Vector3::One * kind.scale},
                       {0.7f, Vector3(1.05f, 0.95f, 1) * kind.scale},
                       {1.4f, Vector3::One * kind.scale}});
  const auto caught = std::make_shared<Clip>(0.24f, true);
  caught->Rotation("Body", {{0, {0, 0, -7}}, {0.12f, {0, 0, 7}}, {0.24f, {0, 0, -7}}});
  auto moves = std::make_shared<AnimationController>();
  moves->Add({"Idle", idle}).Add({"Move", WalkClip(sprite, kind.stepSeconds)}).Add({"Hook", caught});
  moves->Add({"", "Hook", {AnimationCondition::Is("hook")}});
  moves->Add({"", "Move", {AnimationCondition::Is("move")}});
  moves->Add({"", "Idle", {AnimationCondition::Is("idle")}});
  return moves;
}

// What its catch was worth rises from where it was.
void AddGain(SceneObject& object, EnemyController& creature) {
  SceneObject& gain = object.AddChild("Gain");
  gain.SetActive(false);
  auto& lifetime = gain.AddComponent<Lifetime>();
  lifetime.ticking = false;
  SceneObject& row = gain.AddChild("Row");
  creature.xpImage = &AddIcon(row, "star", Color::White, {-0.25f, 1.2f, -0.5f}, 0.32f, 8);
  SceneObject& text = row.AddChild("Text");
  text.transform.SetLocalPosition({0.2f, 1.2f, -0.5f});
  auto& label = text.AddComponent<Engine::WorldText>();
  label.size = 0.34f;
  label.style.bold = true;
  label.color = {1, 0.88f, 0.4f};
  label.sortingOrder = 8;
  creature.xpText = &label;
  const auto rise = std::make_shared<Clip>(1.0f);
  rise->Position("Row", {{0, {}}, {1, {0, 0.9f, 0}}}, Engine::Ease::OutSine);
  auto rising = std::make_shared<AnimationController>();
  rising->Add({"Rise", rise});
  gain.AddComponent<Engine::StateMachine>(rising);
  object.Require<SuckHandler>().xpDisplay = &gain;
}

// What it brings at the ship, beside its health.
void AddReward(EnemyController& creature) {
  SceneObject& row = creature.hpBar->details->AddChild("Reward");
  row.transform.SetLocalPosition({0, 0.48f, 0});
  // White words would be lost on snow.
  SpriteRenderer& ground = AddPicture(row, "catch/bar", {-0.38f, 0, 0}, 1, 7);
  ground.GetTransform().SetLocalScale({0.86f / ground.sprite->Size().x, 0.3f / ground.sprite->Size().y, 1});
  ground.color = {0.2f, 0.14f, 0.24f, 0.7f};
  SceneObject& text = row.AddChild("Text");
  text.transform.SetLocalPosition({0.13f, 0, 0});
  auto& amount = text.AddComponent<Engine::WorldText>();
  amount.size = 0.26f;
  amount.style.bold = true;
  amount.sortingOrder = 8;
  creature.collectionRewardRows = {
      {&row, &AddIcon(row, "coin", Color::White, {-0.24f, 0, 0}, 0.24f, 8), &amount}};
}

void BuildCreature(SceneObject& object, const Kind& kind, const std::shared_ptr<AnimationController>& moves) {
  MakeCatchable(object, 0.4f, 0.3f);
  object.AddComponent<Engine::RigidBody2D>().isKinematic = true;
  SceneObject& look = AddLook(object);
  AddShadow(look, 0.9f * kind.scale);
  SceneObject& facing = look.AddChild("Facing");
  SpriteRenderer& body = AddPicture(facing, std::string("catch/") + kind.pictures, {}, kind.scale);
  body.Object().name = "Body";
  body.color = kind.tint;

  auto& creature = object.AddComponent<EnemyController>();
  creature.data = Assets().Get<EnemyData>(kind.name);
  if (kind.weather) creature.weatherOverride = Assets().Get<WeatherData>(kind.weather);
  creature.sprite = &facing;
  creature.animator = &facing.AddComponent<Engine::StateMachine>(moves);
  creature.sortingGroup = look.GetComponent<Engine::SortingGroup>();
  creature.hpBar = &AddHealthBar(object, kind.height + 0.85f);
  AddReward(creature);
  AddCatchFeedback(object, body, kind.height * 2);
  object.Require<SuckHandler>().spriteContainer = &facing;
  AddGain(object, creature);
  object.AddComponent<EnemyAI>().aiProfile = Assets().Get<EnemyAIProfile>(kind.pictures);
}

// ---- What their behaviours show

std::shared_ptr<const AnimationController> Growing() {
  const auto grow = std::make_shared<Clip>(1.0f);
  grow->Field("", &Engine::LineRenderer::widthMultiplier, {{0, 0.2f}, {1, 1}});
  auto growing = std::make_shared<AnimationController>();
  growing->Add({"Grow", grow});
  return growing;
}

void BuildDashLine(SceneObject& object, const std::shared_ptr<const AnimationController>& growing) {
  auto& line = object.AddComponent<Engine::LineRenderer>();
  line.SetWidth(0.5f);
  line.startColor = {1, 0.35f, 0.35f, 0.15f};
  line.endColor = {1, 0.35f, 0.35f, 0.7f};
  line.sortingOrder = -3;
  auto& dash = object.AddComponent<DashLine>();
  dash.line = &line;
  dash.animator = &object.AddComponent<Engine::StateMachine>(growing);
}

void BuildDust(SceneObject& object) {
  auto& dust = object.AddComponent<Engine::ParticleSystem>();
  dust.loops = false;
  dust.duration = 0.3f;
  dust.rateOverTime = 50;
  dust.startLifetime = {0.3f, 0.6f};
  dust.startSpeed = {0.2f, 0.6f};
  dust.startSize = {0.15f, 0.35f};
  dust.startColor = {1, 0.97f, 0.86f, 0.7f};
  dust.shape = Engine::ParticleShape::Circle;
  dust.sortingOrder = -2;
  AddSound(object, "Dash");
}

void BuildShot(SceneObject& object, const Color& color, const Color& light) {
  object.AddComponent<Engine::RigidBody2D>().isKinematic = true;
  auto& collider = object.AddComponent<Engine::CircleCollider2D>();
  collider.SetTrigger(true);
  collider.radius = 0.15f;
  AddPicture(object, "catch/dot", {}, 0.35f, 3).color = color;
  AddPicture(object, "catch/dot", {-0.02f, 0.03f, 0}, 0.2f, 4).color = light;
  object.AddComponent<CatchProjectile>();
  AddSound(object, "Bow");
}

// A shadow grows, and at the end of the second a stone lands on it.
void BuildFallingStone(SceneObject& object) {
  constexpr float landing = 1, seconds = 1.5f;
  SpriteRenderer& shadow = AddPicture(object, "catch/dot", {}, 1, -3);
  shadow.Object().name = "Shadow";
  shadow.color = {0.55f, 0.1f, 0.1f, 0.4f};
  AddPicture(object, "catch/stone", {}, 0.9f, 3).Object().name = "Stone";
  const auto fall = std::make_shared<Clip>(seconds);
  const float size = 1.4f / shadow.sprite->Size().x;
  fall->Scale("Shadow",
              {{0, Vector3::Zero}, {landing, Vector3(1, 0.6f, 1) * size}, {seconds, Vector3::Zero}});
  fall->Position("Stone", {{0, {0, 9, 0}}, {landing - 0.3f, {0, 9, 0}}, {landing, {}}, {seconds, {}}},
                 Engine::Ease::Linear);
  fall->Scale("Stone", {{0, Vector3::One}, {landing + 0.2f, Vector3::One}, {seconds, Vector3::Zero}});
  auto falling = std::make_shared<AnimationController>();
  falling->Add({"Fall", fall});
  object.AddComponent<Engine::StateMachine>(falling);
  object.AddComponent<Lifetime>().lifetime = seconds;
  AddSound(object, "Swoosh");
}

void BuildBlast(SceneObject& object) {
  auto& blast = object.AddComponent<Engine::ParticleSystem>();
  blast.loops = false;
  blast.duration = 0.2f;
  blast.rateOverTime = 0;
  blast.bursts = {{0, 40}};
  blast.startLifetime = {0.3f, 0.7f};
  blast.startSpeed = {1, 4};
  blast.startSize = {0.2f, 0.6f};
  blast.startColor = {1, 0.6f, 0.2f, 0.9f};
  blast.drag = 3;
  blast.shape = Engine::ParticleShape::Circle;
  blast.sortingOrder = 6;
  object.AddComponent<Lifetime>().lifetime = 1;
  AddSound(object, "Explosion");
}

// Blows to its right.
void BuildWind(SceneObject& object) {
  SceneObject& source = object.AddChild("Source");
  source.transform.SetLocalPosition({-2.5f, 0, -0.5f});
  source.transform.SetLocalEuler({0, 90, 0});
  auto& wind = source.AddComponent<Engine::ParticleSystem>();
  wind.rateOverTime = 40;
  wind.startLifetime = {0.5f, 0.9f};
  wind.startSpeed = {5, 8};
  wind.startSize = {0.08f, 0.2f};
  wind.startColor = {1, 1, 1, 0.75f};
  wind.radius = 1.2f;
  wind.angle = 4;
  wind.sortingOrder = 6;
  AddSound(object, "Swoosh");
  auto& lifetime = object.AddComponent<Lifetime>();
  lifetime.lifetime = 1;
  lifetime.ticking = false;
}

}  // namespace

std::shared_ptr<Clip> WalkClip(const std::string& sprite, float seconds) {
  Engine::ClipKeys<std::shared_ptr<Engine::Sprite>> steps;
  for (int i = 0; i < StepPictures; ++i)
    steps.push_back(
        {seconds * float(i) / StepPictures, Assets().Get<Engine::Sprite>(sprite + "/" + std::to_string(i))});
  auto walk = std::make_shared<Clip>(seconds, true);
  walk->Steps("Body", &SpriteRenderer::sprite, steps);
  return walk;
}

void DeclareCatchCreatures(Engine::AssetStore& assets) {
  const auto declare = [&](const std::string& name, Engine::Template::Builder builder) {
    assets.Declare<Engine::Template>("Catch " + name,
                                     [&](Engine::Template& made) { made.builder = std::move(builder); });
  };
  for (const Kind& kind : kinds)
    declare(kind.name,
            [&kind, moves = MovesOf(kind)](SceneObject& object) { BuildCreature(object, kind, moves); });
  declare("dash line", [growing = Growing()](SceneObject& object) { BuildDashLine(object, growing); });
  declare("dust", BuildDust);
  declare("seed", [](SceneObject& object) { BuildShot(object, {0.96f, 0.55f, 0.2f}, {1, 0.85f, 0.45f}); });
  declare("snowball", [](SceneObject& object) { BuildShot(object, {0.72f, 0.84f, 0.95f}, Color::White); });
  declare("falling stone", BuildFallingStone);
  declare("blast", BuildBlast);
  declare("wind", BuildWind);
}

}  // namespace Kelbo::Scenes
