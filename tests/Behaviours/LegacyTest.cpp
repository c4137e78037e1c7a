#include "Behaviours/AttackProperties.h"
#include "Behaviours/HealthProperties.h"
#include "Behaviours/InstanceAnimation.h"
#include "Behaviours/LegacyCombat.h"
#include "Behaviours/LegacyPhysics.h"
#include "Behaviours/SteeringProperties.h"
#include "Engine/Input/ScriptedInput.h"
#include "Engine/Interface/Build.h"
#include "Engine/Interface/Joystick.h"
#include "Runtime/CameraManager.h"
#include "Runtime/PlayLimits.h"
#include "tests/Behaviours/MovementGame.h"

namespace Kelbo {
namespace {

using Engine::Vector3;

TEST(LegacyGravityTest, JumpsReachTheirHeightAndFallFaster) {
  LegacyGravity gravity(-20, 3);
  const float start = gravity.Jump(2);
  EXPECT_NEAR(start, std::sqrt(80.0f), 1e-4f);
  EXPECT_NEAR(gravity.Update(true, start, 0.1f), start - 2, 1e-4f);
  EXPECT_NEAR(gravity.Update(false, -1, 0.1f), -7, 1e-4f);
  EXPECT_NEAR(gravity.Update(true, -7, 0.1f), -0.981f, 1e-4f) << "it stands";
  EXPECT_EQ(LegacyGravity(-20, 3).Jump(-1), 0);
}

class LegacyTest : public MovementGame {
 protected:
  LegacyTest() {
    RegisterHealthProperties(app.assets);
    RegisterLegacyPhysics(app.assets);
    RegisterLegacyCombat(app.assets);
    AddBlocks({-20, -1, -20}, {20, 0, 20});
  }
  template <class... Kinds>
  std::shared_ptr<Entity> Make(const char* name) {
    auto entity = Entity::Create();
    entity->guid = entity->entityName = name;
    Give<PropertyShape, CollisionsProperty, Kinds...>(*entity);
    library.entities.AddEntity(entity);
    return entity;
  }
};

TEST_F(LegacyTest, EachKindMovesInItsWay) {
  const auto loose = Make<LegacyPhysicsPropertyDynamic>("loose");
  const auto moving = Make<LegacyPhysicsPropertyKinematic>("moving");
  const auto fixed = Make<LegacyPhysicsPropertyStatic>("fixed");
  const auto oldest = Make<LegacyLegacyPhysicsPropertyCharacter>("oldest");
  const auto older = Make<LegacyPhysicsPropertyCharacter>("older");
  Begin({-15, 0, -15});
  const auto spawn = [&](const std::shared_ptr<Entity>& entity, Vector3 place) {
    return Spawn(entity, place).GetProperty<LegacyInstancePhysics>();
  };
  auto* falling = spawn(loose, {0, 8, 0});
  Play(0.3f);
  const float fall = falling->Velocity().y;
  EXPECT_LT(fall, -1);
  falling->Move({2, 0, 0});
  EXPECT_EQ(falling->Velocity(), Vector3(2, fall, 0));
  falling->Jump(1);
  EXPECT_NEAR(falling->Velocity().y, fall + std::sqrt(2 * 9.81f), 0.01f);

  auto* lift = spawn(moving, {5, 3, 0});
  lift->Move({0, 50, 0});
  lift->MoveAdditive({50, 0, 0}, *lift);
  lift->MoveAdditive({0, 0, 50}, *player);
  Play(0.2f);
  const Vector3 way = lift->GetTransform().Position() - Vector3(5, 3, 0);
  EXPECT_GT(way.x, 0.5f) << "for one step";
  EXPECT_NEAR(way.x, way.y, 1e-3f);
  EXPECT_NEAR(way.x, way.z, 1e-3f);

  auto* rock = spawn(fixed, {8, 0, 0});
  rock->Move({5, 5, 5});
  EXPECT_TRUE(rock->IsGrounded());
  EXPECT_THROW(rock->MoveAdditive({}, *rock), Engine::Error);

  for (auto* walker : {spawn(oldest, {0, 0.1f, 5}), spawn(older, {0, 0.1f, 9})}) {
    const float start = walker->GetTransform().Position().x;
    Play(1, [&] { walker->Move({3, 0, 0}); });
    EXPECT_GT(walker->GetTransform().Position().x, start + 1);
    EXPECT_TRUE(walker->IsGrounded());
    walker->Jump(1);
    Play(0.2f);
    EXPECT_GT(walker->GetTransform().Position().y, 0.3f);
  }
}

TEST_F(LegacyTest, NewerKindsSteerOlderCharacters) {
  const auto oldest =
      Make<LegacyLegacyPhysicsPropertyCharacter, PropertyAudio, PropertyWander, PropertyJump>("oldest");
  const auto older =
      Make<LegacyPhysicsPropertyCharacter, PropertyAudio, PropertyWander, PropertyJump>("older");
  Begin({-15, 0, -15});
  for (const auto& entity : {oldest, older}) {
    SCOPED_TRACE(entity->guid);
    const Vector3 start(entity == older ? 5 : 0, 0.1f, 0);
    Instance& walker = Spawn(entity, start);
    Play(1);
    EXPECT_GT(Vector3::Distance(PlaceOf(walker), start), 1);
    walker.GetProperty<InstancePropertyJump>()->DoJump();
    Play(0.2f);
    EXPECT_GT(PlaceOf(walker).y, 0.5f);
  }
}

TEST_F(LegacyTest, OlderCharactersTurnToWhatTheyStrike) {
  app.assets.Declare<AnimationProperty>("Animation");
  RegisterAttackProperties(app.assets);
  const auto knight =
      Make<LegacyPhysicsPropertyCharacter, PropertyAudio, AnimationProperty, PropertyWield>("knight");
  const auto victim = Make<PropertyEffects, PropertyAudio, PropertyHealth>("victim");
  Set<PropertyHealth>(*victim, "Health", Number(10));
  Begin({-15, 0, -15});
  Weapon sword;
  sword.entityGuid = "sword";
  sword.weaponType = WeaponType::Melee;
  sword.damage = 3;
  sword.attacksPerSecond = 10;
  StateOf<Inventory>()->PickUpWeapon(sword);
  Instance& striker = Spawn(knight, {0, 0, 0});
  Instance& target = Spawn(victim, {1.2f, 0, 1.2f});
  striker.GetProperty<InstancePropertyAttack>()->TryAttack(Controller().GetGame());
  Play(0.5f);
  EXPECT_EQ(target.GetProperty<InstancePropertyHealth>()->Health(), 7);
  EXPECT_NEAR(striker.GetTransform().Euler().y, 45, 5);
}

TEST_F(LegacyTest, TheOlderStickSteers) {
  const auto older = Make<LegacyPhysicsPropertyCharacter, PropertyControl>("older");
  Begin({-15, 0, -15});
  play.cameras->SetCameraType(CameraType::SideScrolling);
  Instance& walker = Spawn(older, {0, 0.1f, 0});
  Engine::Joystick& shown = Engine::Ui::Screen(app.scenes.Active(), "Older").AddJoystick();
  Engine::Ui(shown).At({0.5f, 0.5f}).Size(140, 140);
  auto& read =
      shown.Object().AddComponentWith<LegacyGameJoystick>([&](auto& made) { made.joystick = &shown; });
  Frame();
  const Engine::Vector2 middle = Engine::Ui(shown).Element().ScreenCenter();
  Engine::ScriptedInput finger(app.System<Engine::Input>());
  finger.Down(1, middle).Wait(0.05f).Move(1, middle + Engine::Vector2(200, 0)).Finish();
  for (const bool isBorrowed : {false, true}) {
    SCOPED_TRACE(isBorrowed);
    read.isBorrowed = isBorrowed;
    const float start = PlaceOf(walker).x;
    Play(0.5f);
    EXPECT_GT(PlaceOf(walker).x, start + 1);
    EXPECT_EQ(Character().Velocity().x > 1, !isBorrowed)
        << "a borrowed one says itself which newer ones it steers";
  }
}

TEST_F(LegacyTest, InstancesHaveTheirOwnValues) {
  const auto thing = Make<LegacyPhysicsPropertyDynamic, LegacyPropertyPushable>("thing");
  Begin({-15, 0, -15});
  Instance& made = Spawn(thing, {0, 1, 0});
  auto& loose = *made.GetProperty<LegacyInstancePhysicsDynamic>();
  auto& pushable = *made.GetProperty<LegacyInstancePropertyPushable>();
  made.StopInstance();
  loose.drag.SetValue(3);
  loose.canFallOver.SetValue(false);
  EXPECT_EQ(loose.Body().drag, 3);
  EXPECT_TRUE(loose.Body().lockRotation.x);
  pushable.SetParameter(pushable.direction.Type().guid, RuleValue::Create(PushDirection::Ball));
  pushable.StartProperty(Controller().GetGame());
  EXPECT_FALSE(loose.Body().lockRotation.x) << "it rolls";
}

TEST_F(LegacyTest, ShotsHurtAndGoWithWhoFiredThem) {
  const auto cannon = Make<LegacyPropertyTurret>("cannon");
  const auto victim = Make<PropertyEffects, PropertyHealth, LegacyPhysicsPropertyDynamic>("victim");
  Set<PropertyHealth>(*victim, "Health", Number(100));
  Begin({-15, 0, -15});
  const auto shots = [&] { return app.scenes.FindAll<LegacyProjectileController>().size(); };
  Instance& target = Spawn(victim, {0, 0, 5});
  Instance& shooter = Spawn(cannon, {0, 0.3f, 0});
  Play(2);
  EXPECT_LT(target.GetProperty<InstancePropertyHealth>()->Health(), 100);
  EXPECT_GT(PlaceOf(target).z, 5) << "it was pushed";
  shooter.SetRotation({0, 180, 0});
  Play(1.2f);
  EXPECT_GT(shots(), 0u);
  LegacyProjectiles volley;
  const auto& shot = *shooter.GetProperty<LegacyInstancePropertyTurret>()->projectilePrefab;
  for (size_t i = 0; i < PlayLimits::olderShots + 5; ++i)
    volley.Fire(shot, shooter.GetTransform(), {float(i), 9, 0}, 1, 1);
  Frame();
  EXPECT_LE(shots(), PlayLimits::olderShots);
  volley.Clear();
  Controller().Stop();
  Frame();
  EXPECT_EQ(shots(), 0u);
}

}  // namespace
}  // namespace Kelbo
