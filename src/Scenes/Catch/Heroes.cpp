#include "Catch/AI/CreatureAgent.h"
#include "Catch/Chests/DropTable.h"
#include "Catch/Heroes/Abilities/HeroAbilityActivators.h"
#include "Catch/Heroes/Abilities/HeroAbilityEffects.h"
#include "Catch/Heroes/Abilities/HeroAbilityTargeters.h"
#include "Catch/Heroes/HeroController.h"
#include "Catch/Util/WorldComponents.h"
#include "Engine/Animation/StateMachine.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Rendering/LineRenderer.h"
#include "Engine/Rendering/ParticleSystem.h"
#include "Engine/Rendering/SpriteRenderer.h"
#include "Engine/Rendering/WorldText.h"
#include "Engine/Scene/Template.h"
#include "Foundation/StatefulObject.h"
#include "Scenes/Catch/Things.h"

namespace Kelbo::Scenes {
namespace {

using Engine::AnimationCondition;
using Engine::Clip;
using Engine::Color;
using Engine::SceneObject;
using Engine::Vector3;
using Type = HeroAttributeType;

// ---- Who follows

struct Follower {
  const char* name;  // of its pictures
  float scale;
  float stepSeconds;
};
constexpr Follower followers[] = {{"robot", 0.72f, 0.5f}, {"fairy", 0.62f, 0.24f}, {"knight", 0.72f, 0.5f},
                                  {"wizard", 0.7f, 0.5f}, {"lucky", 0.62f, 0.36f}, {"gummy", 0.55f, 0.5f},
                                  {"lumi", 0.62f, 1}};

std::shared_ptr<const Engine::AnimationController> MovesOf(const Follower& follower) {
  const std::string sprite = std::string("catch/") + follower.name;
  const auto rest = std::make_shared<Clip>(1.2f, true);
  const Vector3 size = Vector3::One * follower.scale;
  rest->Steps("Body", &Engine::SpriteRenderer::sprite, {{0, Assets().Get<Engine::Sprite>(sprite)}});
  rest->Scale("Body", {{0, size}, {0.6f, Vector3(1.03f, 0.96f, 1) * follower.scale}, {1.2f, size}});
  auto moves = std::make_shared<Engine::AnimationController>();
  moves->Add({"Rest", rest}).Add({"Run", WalkClip(sprite, follower.stepSeconds)});
  moves->Add({"Rest", "Run", {AnimationCondition::Is("running")}, false, 0});
  moves->Add({"Run", "Rest", {AnimationCondition::IsNot("running")}, false, 0});
  return moves;
}

void BuildFollower(SceneObject& object, const Follower& follower,
                   const std::shared_ptr<const Engine::AnimationController>& moves) {
  object.AddComponent<CreatureAgent>();
  SceneObject& look = AddLook(object);
  AddShadow(look, 0.9f * follower.scale);
  SceneObject& facing = look.AddChild("Facing");
  AddPicture(facing, std::string("catch/") + follower.name, {}, follower.scale).Object().name = "Body";
  auto& hero = object.AddComponent<HeroController>();
  hero.sprite = &facing;
  hero.heroAnimator = &facing.AddComponent<Engine::StateMachine>(moves);
  SceneObject& text = object.AddChild("Text");
  text.transform.SetLocalPosition({0, 1.5f, -0.5f});
  auto& effect = text.AddComponent<Engine::WorldText>();
  effect.size = 0.24f;
  effect.style.bold = true;
  effect.sortingOrder = 8;
  hero.effectText = &effect;
}

// ---- What abilities look like

// Small pictures that fly up and are gone.
void BuildSparks(SceneObject& object, const char* icon, const Color& color, int count) {
  auto& sparks = object.AddComponent<Engine::ParticleSystem>();
  sparks.loops = false;
  sparks.duration = 0.5f;
  sparks.rateOverTime = 0;
  sparks.bursts = {{0, count}};
  sparks.shape = Engine::ParticleShape::Circle;
  sparks.radius = 0.3f;
  sparks.startSpeed = {0.5f, 1.4f};
  sparks.startSize = {0.18f, 0.32f};
  sparks.startLifetime = {0.4f, 0.8f};
  sparks.gravity = -0.1f;
  sparks.startColor = color;
  sparks.sprite = Assets().Get<Engine::Sprite>(icon);
  sparks.sortingOrder = 9;
}

void BuildCharge(SceneObject& object) {
  auto& charge = object.AddComponent<Engine::ParticleSystem>();
  charge.rateOverTime = 24;
  charge.shape = Engine::ParticleShape::Circle;
  charge.radius = 0.5f;
  charge.startSpeed = {-0.7f, -0.4f};
  charge.startLifetime = 0.6f;
  charge.startSize = {0.1f, 0.2f};
  charge.startColor = {0.75f, 0.6f, 1};
  charge.sortingOrder = 6;
}

void BuildRay(SceneObject& object) {
  auto& ray = object.AddComponent<Engine::LineRenderer>();
  ray.SetWidth(1);
  ray.sortingOrder = 6;
  auto& color = object.AddComponent<LineColor>();
  color.line = &ray;
  const auto glow = std::make_shared<Clip>(0.4f, true);
  glow->Field("", &LineColor::lineColor,
              {{0, {0.7f, 0.5f, 1, 0.9f}}, {0.2f, {0.95f, 0.85f, 1, 1}}, {0.4f, {0.7f, 0.5f, 1, 0.9f}}});
  auto glowing = std::make_shared<Engine::AnimationController>();
  glowing->Add({"Glow", glow});
  object.AddComponent<Engine::StateMachine>(glowing);
}

void BuildRayEnd(SceneObject& object) {
  AddPicture(object, "catch/dot", {}, 0.55f, 7).color = {0.95f, 0.88f, 1};
}

// ---- Abilities

struct Ability {
  Type type;
  const char* description;
  const char* valueFormat;
  bool isPercentage;
  const char* targeter;
};

void Describe(SceneObject& object, const Ability& ability) {
  auto& controller = object.AddComponent<HeroAbilityController>();
  controller.attributeType = ability.type;
  controller.description = ability.description;
  controller.valueFormat = ability.valueFormat;
  controller.isPercentage = ability.isPercentage;
  controller.targeter = std::dynamic_pointer_cast<HeroAbilityTargeter>(Assets().FindAsset(ability.targeter));
}

// Flies to its target as a small picture, and shows sparks there.
void AddThrown(SceneObject& object, const char* icon, const Color& color, const char* sparks) {
  AddIcon(object, icon, color, {0, 0.4f, -0.5f}, 0.4f, 7);
  object.AddComponent<HeroAbilityMoveToTargetActivator>().speed = 7;
  object.AddComponent<HeroAbilitySpawnObjectEffect>().vfx = CatchTemplate(sparks);
}

void BuildBolt(SceneObject& object) {
  Describe(object, {Type::Damage, "Throws a bolt at what you have caught", "{0}% damage", true,
                    "EnemyOrResourceTargeter/any"});
  object.AddComponent<HeroAbilityApplyDamageEffect>();
  AddThrown(object, "bolt", {1, 0.85f, 0.3f}, "sparks");
}

void BuildChew(SceneObject& object) {
  Describe(object, {Type::Resource, "Chews on wood and scrap", "{0}% damage", true, "ResourceTargeter/any"});
  object.AddComponent<HeroAbilityApplyDamageEffect>();
  AddThrown(object, "gear", {1, 0.6f, 0.8f}, "sparks");
}

void BuildCheer(SceneObject& object) {
  Describe(object, {Type::Damage, "Cheers, and your hook pulls harder for a while", "x{0} damage", false,
                    "PlayerTargeter/player"});
  auto& cheer = object.AddComponent<HeroAbilityApplyStatusEffectFixedDuration>();
  cheer.effect = StatusEffect::DamageMultiplier;
  cheer.duration = 5;
  AddThrown(object, "star", {1, 0.9f, 0.5f}, "sparks");
}

void BuildHeal(SceneObject& object) {
  Describe(object, {Type::Health, "Makes you feel better", "{0}% health", true, "PlayerTargeter/player"});
  object.AddComponent<HeroAbilityHealEffect>();
  AddThrown(object, "heart", {1, 0.5f, 0.6f}, "hearts");
}

void BuildStun(SceneObject& object) {
  Describe(object,
           {Type::Damage, "Stuns what you have caught", "{0} s", false, "EnemyOrResourceTargeter/awake"});
  object.AddComponent<HeroAbilityApplyStatusEffectDynamicDuration>().effect = StatusEffect::Stun;
  object.AddComponent<HeroAbilitySpawnObjectEffectLifetime>().vfx = CatchTemplate("dizzy");
  AddThrown(object, "shield", {0.75f, 0.83f, 0.95f}, "sparks");
}

void BuildBeam(SceneObject& object) {
  Describe(object, {Type::Damage, "Burns what your hook holds with a beam", "{0}% damage", true,
                    "EnemyTargeterRemainHooked/held"});
  object.Require<HeroAbilityController>().childToHero = true;
  object.AddComponent<HeroAbilityPersistentActivator>();
  auto& beam = object.AddComponent<HeroAbilitySpawnRayEffect>();
  beam.rayChargePrefab = CatchTemplate("charge");
  beam.rayPrefab = CatchTemplate("ray");
  beam.rayBeginPrefab = beam.rayEndPrefab = CatchTemplate("ray end");
  beam.rayChargeTime = 1;
  beam.rayWidth = 0.22f;
}

void BuildLuck(SceneObject& object) {
  Describe(object, {Type::Resource, "Finds coins or a gem while you walk", "every {0} m", false,
                    "PlayerTargeter/player"});
  object.Require<HeroAbilityController>().childToHero = true;
  object.AddComponent<HeroAbilityPersistentActivator>();
  auto& luck = object.AddComponent<HeroAbilityRewardOnMovementEffect>();
  luck.rewards = Assets().Get<DropTable>("luck");
  luck.vfx = CatchTemplate("coins found");
}

}  // namespace

void DeclareCatchHeroes(Engine::AssetStore& assets) {
  const auto declare = [&](const std::string& name, Engine::Template::Builder builder) {
    assets.Declare<Engine::Template>("Catch " + name,
                                     [&](Engine::Template& made) { made.builder = std::move(builder); });
  };
  const auto declareSparks = [&](const char* name, const char* icon, const Color& color, int count) {
    declare(name, [=](SceneObject& object) {
      BuildSparks(object, icon, color, count);
      object.AddComponent<Lifetime>().lifetime = 1;
    });
  };
  for (const Follower& follower : followers)
    declare(follower.name, [&follower, moves = MovesOf(follower)](SceneObject& object) {
      BuildFollower(object, follower, moves);
    });
  declareSparks("sparks", "icon/star", {1, 0.9f, 0.5f}, 8);
  declareSparks("hearts", "icon/heart", {1, 0.5f, 0.6f}, 6);
  declareSparks("coins found", "icon/coin", {1, 0.8f, 0.25f}, 4);
  declare("dizzy", [](SceneObject& object) {
    SceneObject& ring = object.AddChild("Ring");
    for (const float x : {-0.35f, 0.0f, 0.35f})
      AddIcon(ring, "star", {1, 0.9f, 0.5f}, {x, 1 - x * x, -0.5f}, 0.22f, 8);
  });
  declare("charge", BuildCharge);
  declare("ray", BuildRay);
  declare("ray end", BuildRayEnd);
  declare("ability bolt", BuildBolt);
  declare("ability chew", BuildChew);
  declare("ability cheer", BuildCheer);
  declare("ability heal", BuildHeal);
  declare("ability stun", BuildStun);
  declare("ability beam", BuildBeam);
  declare("ability luck", BuildLuck);
}

}  // namespace Kelbo::Scenes
