#include "Behaviours/CameraProperties.h"
#include "Behaviours/InstanceSkin.h"
#include "Engine/Animation/CameraRig.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Scene/Template.h"
#include "Runtime/CameraManager.h"
#include "tests/Behaviours/OutcomeGame.h"

namespace Kelbo {
namespace {

class HeroSkin final : public InstanceSkin {
 public:
  std::string SkinPrefabAddress() const override { return "Head"; }
  bool IsSeen() const { return CurrentSkinInstance()->Require<Engine::MeshRenderer>().IsEnabled(); }
};
class HeroSkinProperty final : public PropertyFor<HeroSkin, SkinProperty, SkinSettings> {
 public:
  HeroSkinProperty() : PropertyFor("a2000000-0000-4000-8000-000000000003", "") {}
};

class CameraTest : public OutcomeGame {
 protected:
  CameraTest() {
    RegisterCameraProperties(app.assets);
    app.assets.Declare<HeroSkinProperty>("HeroSkin");
    app.assets.Declare<Engine::Template>("Head", [](auto& made) {
      made.builder = [](Engine::SceneObject& object) {
        object.AddComponent<Engine::MeshRenderer>().mesh = Engine::Mesh::Box();
      };
    });
    eye = AddEntity<PropertyTagCamera>("Eye");
  }
  Instance& AddEye() {
    Instance& instance = GetStage().CreateInstance(eye, Engine::Vector3());
    instance.StartInstance(Controller().GetGame());
    return instance;
  }
  static constexpr float headHeight = 0.5f;
  const CameraPreset& Preset() { return play.cameras->GetPreset(); }
  const Engine::Transform& Lens() { return play.cameras->cameraMain->GetTransform(); }
  Engine::SceneObject* Followed() { return play.cameras->GetCurrentCamera()->follow.Get(); }

  std::shared_ptr<Entity> eye;
};

TEST_F(CameraTest, SettingsStandOnTopOfThoseOfTheView) {
  const auto kind = app.assets.Get<PropertyCameraConfig>();
  Give<PropertyCameraConfig>(*eye, {{"type", RuleValue::Create(CameraType::TopDown)}, {"pitch", Of(10)}});
  Start();
  Instance& instance = AddEye();
  EXPECT_EQ(Preset().type, CameraType::TopDown);
  EXPECT_EQ(Preset().pitch, 10 + float(kind->defaultPitches.At(CameraType::TopDown)));
  EXPECT_TRUE(Preset().perspective);

  auto& component = *instance.GetProperty<InstancePropertyCameraConfig>();
  component.SetParameter(Guids::DeriveGuid(kind->guid, "yaw"), Number(45));
  component.SetParameter(Guids::DeriveGuid(kind->guid, "orthographic"), true);
  EXPECT_EQ(Preset().yaw, 45);
  EXPECT_TRUE(play.cameras->cameraMain->orthographic);
}

TEST_F(CameraTest, FollowsWhoIsThere) {
  Give<HeroSkinProperty>(*coin);
  Give<PropertyCameraFollow>(*eye, {{"followTarget", Of(coin)}});
  Start();
  AddEye();
  Frame();
  EXPECT_EQ(Followed(), &Find("coin 1").Object());
  GetStage().Destroy(Find("coin 1"));
  Frame();
  Frame();
  EXPECT_EQ(Followed(), &Find("coin 2").Object());
  GetStage().Destroy(Find("coin 2"));
  Frame();
  Frame();
  EXPECT_EQ(Followed(), play.cameras->roomTarget.Get());
}

TEST_F(CameraTest, NobodySeesTheirOwnHeadFromInside) {
  Give<HeroSkinProperty>(*hero);
  Give<PropertyCameraConfig>(*eye, {{"type", RuleValue::Create(CameraType::FirstPerson)}});
  Give<PropertyCameraFollow>(*eye, {{"followTarget", Of(hero)}});
  Start();
  Instance& instance = AddEye();
  Frame();
  Instance& it = Find("hero");
  const HeroSkin& skin = *it.GetProperty<HeroSkin>();
  EXPECT_FALSE(skin.IsSeen());
  // Not even after a rest, or on somebody's back.
  it.SetInstanceEnabled(false);
  it.SetInstanceEnabled(true);
  EXPECT_FALSE(skin.IsSeen());
  it.SetParent(&Find("coin 1"));
  EXPECT_FALSE(skin.IsSeen());
  instance.GetProperty<InstancePropertyCameraFollow>()->SetParameter(
      Guids::DeriveGuid(app.assets.Get<PropertyCameraFollow>()->guid, "followTarget"), Of(coin));
  Frame();
  EXPECT_TRUE(skin.IsSeen());

  // The next world has another camera.
  Instance& other = AddEye();
  Frame();
  EXPECT_FALSE(skin.IsSeen());
  GetStage().Destroy(other);
  Frame();
  EXPECT_TRUE(skin.IsSeen());
}

// Whatever rules reckon, it sees again when they come to their senses.
TEST_F(CameraTest, NoNumberBlindsItForGood) {
  Give<PropertyCameraConfig>(*eye);
  Give<PropertyCameraFollow>(*eye, {{"followTarget", Of(hero)}});
  Start();
  auto& type =
      app.assets.Get<PropertyCameraConfig>()->type.In(*eye->GetPropertyState<PropertyCameraConfig>());
  for (const CameraType view : {CameraType::ThirdPerson, CameraType::TopDown, CameraType::TwoHalfD,
                                CameraType::FirstPerson, CameraType::SideScrolling}) {
    type.SetValue(RuleValue::Create(view));
    Instance& instance = AddEye();
    for (int i = 0; i < 3; ++i) Frame();
    const Engine::Vector3 place = Lens().Position(), way = Lens().Forward();
    for (const auto& property : instance.Properties())
      for (const auto& [guid, value] : InstanceProperty::Parameters(property->GetParameters())) {
        const RuleValue before = value->Value();
        const bool isVector = dynamic_cast<const VectorParameterType*>(value->Type().get());
        if (!isVector && !dynamic_cast<const NumberParameterType*>(value->Type().get())) continue;
        SCOPED_TRACE(value->Type()->displayName + " in view " + std::to_string(int(view)));
        const float none = std::nanf("");
        property->SetParameter(guid, isVector ? RuleValue::Create(Engine::Vector3(none, 0, 0)) : Of(none));
        for (int i = 0; i < 3; ++i) Frame();
        EXPECT_LT(Engine::Vector3::Distance(Lens().Position(), place), 1e-3f) << "it rests meanwhile";
        property->SetParameter(guid, before);
        for (int i = 0; i < 3; ++i) Frame();
        EXPECT_LT(Engine::Vector3::Distance(Lens().Position(), place), 1e-3f);
        EXPECT_GT(Engine::Vector3::Dot(Lens().Forward(), way), 0.999f);
      }
    GetStage().Destroy(instance);
    Frame();
  }
}

// From the first picture of a world on, and while he runs.
TEST_F(CameraTest, TheHeroSeesWithHisOwnEyes) {
  Give<HeroSkinProperty>(*hero);
  Give<PropertyCameraConfig>(*eye);
  Give<PropertyCameraFollow>(*eye, {{"followTarget", Of(hero)}});
  const auto eyes = AddEntity<PropertyTagCamera>("Eyes");
  Give<PropertyCameraConfig>(*eyes, {{"type", RuleValue::Create(CameraType::FirstPerson)}});
  Give<PropertyCameraFollow>(*eyes, {{"followTarget", Of(hero)}});
  play.rooms->GetWorld("cave")->AddOrUpdateInfo(GetStage().CreateInstance(eyes, Engine::Vector3()));
  Start();
  AddEye();
  Frame();
  // Seen from outside before, then from inside.
  for (Engine::Vector3 place : {Engine::Vector3(30, 4, 0), {-5, 2, 9}}) {
    Controller().SetNextWorld("cave", place);
    for (int frame = 0; frame < 10; ++frame) {
      Frame();
      const Engine::Vector3 eyesAt = place + Engine::Vector3::Up * headHeight;
      EXPECT_LT(Engine::Vector3::Distance(Lens().Position(), eyesAt), 1e-3f) << frame;
      EXPECT_FALSE(Find("hero").GetProperty<HeroSkin>()->IsSeen()) << frame;
      place.x += 0.1f;
      Find("hero").SetPosition(place);
    }
  }
}

// Helpers show only while the game is made.
TEST_F(CameraTest, WhoseLookIsPutAwayHasNoEyes) {
  Give<HeroSkinProperty>(*hero);
  Give<PropertyCameraConfig>(*eye, {{"type", RuleValue::Create(CameraType::FirstPerson)}});
  Give<PropertyCameraFollow>(*eye, {{"followTarget", Of(hero)}});
  Start();
  Engine::SceneObject& look = *Find("hero").GetProperty<HeroSkin>()->CurrentSkinInstance();
  look.SetActive(false);
  AddEye();
  for (int i = 0; i < 3; ++i) Frame();
  EXPECT_EQ(Followed(), &Find("hero").Object());
  EXPECT_TRUE(look.Children().empty());
}

TEST_F(CameraTest, OldCamerasRememberAPresetEach) {
  Give<LegacyPropertyCamera>(*eye, {{"type", RuleValue::Create(CameraType::TopDown)}});
  Start();
  auto& first = *AddEye().GetProperty<LegacyInstancePropertyCamera>();
  EXPECT_EQ(Preset().pitch, 90);
  first.SetType(CameraType::FirstPerson);
  first.SetZoom(5);
  first.GetInstance().StopInstance();
  AddEye();
  EXPECT_EQ(Preset().type, CameraType::TopDown) << "it has one of its own";
  first.StartProperty(Controller().GetGame());
  EXPECT_EQ(Preset().type, CameraType::FirstPerson);
  EXPECT_EQ(Preset().pitch, 0);
  EXPECT_EQ(Preset().zoom, 5);
}

}  // namespace
}  // namespace Kelbo
