#include "Behaviours/HealthProperties.h"
#include "Behaviours/LegacyCombat.h"
#include "Behaviours/LegacyPhysics.h"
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
