/*
 * Plays a small game whose coin carries a skin, and checks how the skin object is placed, replaced
 * and hidden. The fixture declares the ball and cone templates in code and adds one shared
 * property to the coin. The tests edit the address on that property, push it into the running coin
 * with Apply, and look at the skin object that results.
 */
#include "Behaviours/InstanceSkin.h"
#include "Engine/Physics/Collider.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Scene/Template.h"
#include "tests/Behaviours/BodiesGame.h"

namespace Kelbo {
namespace {

using Engine::SceneObject;
using testing::Contains;
using testing::HasSubstr;

struct PlainSkinSettings {
  std::string address = "ball";
};
class InstanceSkinPlain final : public InstanceSkin, public PlainSkinSettings {
 public:
  std::string SkinPrefabAddress() const override { return address; }
  void OnSkinLoaded() override { ++loads; }
  int loads = 0;
};
class PropertyPlainSkin final
    : public PropertyFor<InstanceSkinPlain, SkinProperty, PlainSkinSettings, SkinSettings> {
 public:
  PropertyPlainSkin() : PropertyFor("a2000000-0000-4000-8000-000000000002", "") {}
};

class SkinTest : public BodiesGame {
 protected:
  SkinTest() {
    for (const char* name : {"ball", "cone"})
      app.assets.Declare<Engine::Template>(name, [](Engine::Template& made) {
        // Position 5 and scale 2 differ from the defaults on purpose: the first test can then see
        // that the position is reset to zero and the template's scale is remembered.
        made.builder = [](SceneObject& object) {
          object.transform.SetPosition({5, 5, 5});
          object.transform.SetLocalScale({2, 2, 2});
          object.AddComponent<Engine::MeshRenderer>();
          object.AddComponent<Engine::SphereCollider>();
        };
      });
    coin->AddProperty(kind);
  }
  InstanceSkinPlain& Skin() { return *Find("coin 1").GetProperty<InstanceSkinPlain>(); }
  bool IsShown() { return Skin().CurrentSkinInstance()->GetComponent<Engine::MeshRenderer>()->IsEnabled(); }
  // An edit of kind concerns the shared property; this carries it over to the coin that is already
  // in play.
  void Apply() { kind->UpdateInstance(Find("coin 1"), *coin->GetPropertyState<PropertyPlainSkin>()); }

  // Members are initialised before the constructor's body runs, so the property exists by the time
  // the body adds it to the coin.
  std::shared_ptr<PropertyPlainSkin> kind = app.assets.Declare<PropertyPlainSkin>("PlainSkin");
};

TEST_F(SkinTest, ItStandsInItsInstanceAndIsReplaced) {
  Start();
  const Engine::Ref<SceneObject> ball = Skin().CurrentSkinInstance();
  EXPECT_EQ(ball->name, "ball");
  EXPECT_EQ(ball->transform.LocalPosition(), Engine::Vector3());
  EXPECT_EQ(Skin().initialSkinScale, Engine::Vector3(2, 2, 2));
  EXPECT_EQ(ball->Layer(), Find("coin 1").Object().Layer());
  const int loads = Skin().loads;
  // With the address unchanged the same object stays, yet OnSkinLoaded is called once more.
  Apply();
  EXPECT_EQ(Skin().CurrentSkinInstance(), ball.Get());
  EXPECT_EQ(Skin().loads, loads + 1);

  kind->address = "cone";
  Apply();
  // The reference turns false when its object is destroyed, so the old ball can be asked about
  // without touching it.
  EXPECT_FALSE(ball);
  // What it is made of belongs to the instance.
  const auto* collider = Skin().CurrentSkinInstance()->GetComponent<Engine::Collider>();
  EXPECT_EQ(InstanceCollisionDetector::FindInstance(*collider), &Find("coin 1"));
}

TEST_F(SkinTest, ItShowsWhenThePlayerAndTheRunWantIt) {
  Start();
  EXPECT_TRUE(IsShown());
  Skin().SetParameter(kind->isVisible.Type().guid, false);
  EXPECT_FALSE(IsShown());
  // Two switches have to agree, the parameter and SetVisibility. Turning the parameter back on
  // does not show the skin while the other still says no.
  Skin().SetVisibility(false);
  Skin().SetParameter(kind->isVisible.Type().guid, true);
  EXPECT_FALSE(IsShown());
  // What hides it hides its successor.
  kind->address = "cone";
  Apply();
  EXPECT_FALSE(IsShown());
  // Switching the instance off and on again drops the earlier SetVisibility(false), and the
  // parameter is already true.
  Find("coin 1").SetInstanceEnabled(false);
  Find("coin 1").SetInstanceEnabled(true);
  EXPECT_TRUE(IsShown());
}

TEST_F(SkinTest, AGameStartsWithoutAnUnknownOne) {
  kind->address = "pyramid";
  Controller().Play();
  app.RunFrames(3);
  EXPECT_TRUE(Controller().IsRunning());
  EXPECT_THAT(TakeLog(), Contains(HasSubstr("coin 1: There is no skin \"pyramid\"")));
}

}  // namespace
}  // namespace Kelbo
