#include "Behaviours/AttackProperties.h"
#include "Behaviours/ControllableProperty.h"
#include "Behaviours/InstanceAnimation.h"
#include "Behaviours/MovementKinds.h"
#include "tests/Behaviours/OutcomeGame.h"

namespace Kelbo {
namespace {

using testing::IsEmpty;

class AttackTest : public OutcomeGame {
 protected:
  AttackTest() {
    app.assets.Declare<AnimationProperty>("Animation");
    RegisterMovementKinds(app.assets);
    RegisterAttackProperties(app.assets);
    Give<PropertyControllable>(*hero);
    Give<AnimationProperty>(*hero);
    Give<PropertyHealth>(*coin, {{"healthPoints", Of(10)}});
  }
  void Arm(WeaponType type) {
    Weapon weapon;
    weapon.entityGuid = "weapon";
    weapon.weaponType = type;
    weapon.damage = 3;
    weapon.attacksPerSecond = 2;
    weapon.aimType = WeaponAim::AutoAim;
    weapon.projectile = gate;
    app.assets.Get<Inventory>()->PickUpWeapon(weapon);
  }
  void Attack() {
    Find("hero").GetProperty<InstancePropertyAttack>()->TryAttack(Controller().GetGame());
    RunSeconds(0.25f);
  }
};

TEST_F(AttackTest, ASwordStrikesWhatStandsBeforeItAtItsRate) {
  Give<PropertyWield>(*hero);
  Start();
  RunSeconds(1);
  Find("hero").SetPosition({});
  Find("coin 1").SetPosition({0.5f, 0, 1.5f});
  Find("coin 2").SetPosition({0, 0, -1.5f});
  Attack();
  EXPECT_EQ(HealthOf("coin 1").Health(), 10) << "without a weapon";
  Arm(WeaponType::Gun);
  Attack();
  EXPECT_EQ(HealthOf("coin 1").Health(), 10) << "with the wrong one";
  Arm(WeaponType::Melee);
  Attack();
  EXPECT_EQ(HealthOf("coin 1").Health(), 7);
  Attack();
  EXPECT_EQ(HealthOf("coin 1").Health(), 7) << "too early";
  RunSeconds(0.1f);
  Attack();
  EXPECT_EQ(HealthOf("coin 1").Health(), 4);
  EXPECT_EQ(HealthOf("coin 2").Health(), 10);
  Find("coin 1").SetPosition({0, 0, 4});
  RunSeconds(0.5f);
  Attack();
  EXPECT_EQ(HealthOf("coin 1").Health(), 4) << "too far";
  EXPECT_THAT(TakeLog(), IsEmpty());
}

TEST_F(AttackTest, ATargetThatGoesAwayIsNotStruck) {
  Give<PropertyWield>(*hero);
  Start();
  RunSeconds(1);
  Find("hero").SetPosition({});
  Find("coin 1").SetPosition({0, 0, 1.5f});
  Arm(WeaponType::Melee);
  Find("hero").GetProperty<InstancePropertyAttack>()->TryAttack(Controller().GetGame());
  GetStage().Destroy(Find("coin 1"));
  RunSeconds(0.5f);
  EXPECT_THAT(TakeLog(), IsEmpty());
}

TEST_F(AttackTest, AShotLeavesTowardsTheNearestTarget) {
  Give<PropertyShootProjectile>(*hero);
  Start();
  RunSeconds(1);
  Find("hero").SetPosition({});
  Find("coin 1").SetPosition({5, 0, 1});
  Find("coin 2").SetPosition({0, 0, 8});
  Frame();
  Arm(WeaponType::Gun);
  Attack();
  ASSERT_EQ(GetStage().GetInstanceCount(*gate), 2);
  const Instance& shot = *GetStage().GetInstances(*gate).back();
  const Engine::Vector3 way = Find("coin 1").GetTransform().Position() - Engine::Vector3();
  EXPECT_LT(Engine::Vector3::Angle(shot.GetTransform().Forward(), way), 1);
  EXPECT_GT(shot.GetTransform().Position().x, 0.7f);
  EXPECT_THAT(TakeLog(), IsEmpty());
}

}  // namespace
}  // namespace Kelbo
