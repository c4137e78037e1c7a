#include <gmock/gmock.h>

#include "Behaviours/InstanceSkin.h"
#include "Behaviours/InstanceSkinSprite.h"
#include "Behaviours/InstanceSkinUI.h"
#include "Content/CustomSprite.h"
#include "Content/Cutout.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Audio/Audio.h"
#include "Engine/Core/App.h"
#include "Engine/Input/Input.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/OpacityGroup.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Navigation/NavigationWorld.h"
#include "Engine/Physics/PhysicsWorld.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Rendering/Renderer.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Rendering/SpriteRenderer.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/Template.h"
#include "Main/StartRuntime.h"
#include "Runtime/EntitySpriteGenerator.h"
#include "Runtime/InstanceFactory.h"
#include "Runtime/PaintedTexture.h"
#include "Runtime/PlayObjects.h"
#include "Runtime/Stage.h"
#include "Runtime/TagProperties.h"
#include "Runtime/UIContainer.h"

namespace Kelbo {
namespace {

using Engine::Color;
using testing::ElementsAre;

constexpr Color Red(1, 0, 0), Green(0, 1, 0), Blue(0, 0, 1), White(1, 1, 1);

TEST(PaintedTextureTest, PaintsFromTheTop) {
  PaintedTexture canvas(16, White);
  canvas.SetPoint(0, 0, Red);
  EXPECT_EQ(canvas.Bitmap()[240], Red);
  EXPECT_EQ(canvas.texture->GetPixel(0, 15), Red.ToColor32());
  EXPECT_ANY_THROW(canvas.SetPoint(16, 0, Red));
  canvas.Rotate();
  EXPECT_EQ(canvas.Bitmap()[255], Red);
  for (int i = 0; i < 3; ++i) canvas.Rotate();
  EXPECT_EQ(canvas.Bitmap()[240], Red);
}

TEST(PaintedTextureTest, ChangesItsSizeInPlace) {
  PaintedTexture canvas(2, White);
  const auto texture = canvas.texture;
  const std::vector<Color> colors{Red, Green, Blue, White};
  canvas.ReadBitmap(colors);
  canvas.SizeUp();
  EXPECT_EQ(canvas.Bitmap()[5], Red);
  EXPECT_EQ(texture->GetPixel(1, 3), Blue.ToColor32());
  canvas.SizeDown();
  EXPECT_EQ(canvas.Bitmap(), colors);
  canvas.FlipHorizontal();
  EXPECT_THAT(canvas.Bitmap(), ElementsAre(Green, Red, White, Blue));
  canvas.FlipVertical();
  EXPECT_THAT(canvas.Bitmap(), ElementsAre(White, Blue, Green, Red));

  EXPECT_THROW(canvas.ClearAndSetSize(24), Engine::ArgumentError);
  EXPECT_EQ(canvas.TextureSize(), 2);
  canvas.ClearAndSetSize(32);
  EXPECT_EQ(canvas.Bitmap(), std::vector<Color>(32 * 32, White));
  EXPECT_EQ(texture->Width(), 32);
}

class InstanceBall final : public InstanceSkin {
 public:
  std::string SkinPrefabAddress() const override { return "model/star"; }
};
class PropertyBall final : public PropertyFor<InstanceBall, SkinProperty, SkinSettings> {
 public:
  PropertyBall() : PropertyFor("a2000000-0000-4000-8000-000000000001", "") {}
};

class IconTest : public testing::Test {
 protected:
  IconTest() {
    app.AddSystem<Engine::Input>(app);
    app.AddSystem<Engine::Renderer>(Engine::RendererOptions{});
    app.AddSystem<Engine::Audio>(app, Engine::Audio::Output::None);
    app.AddSystem<Engine::PhysicsWorld>(app);
    app.AddSystem<Engine::NavigationWorld>();
    StartRuntime(app);
    app.scenes.Declare("Play", [this](Engine::Scene& scene) { play = PlayObjects::Add(scene); });
    app.scenes.Load("Play").Detach();
    app.RunFrame();
  }
  std::shared_ptr<Entity> Make(std::shared_ptr<Property> property) {
    auto entity = Entity::Create();
    entity->AddProperty(std::move(property));
    return entity;
  }
  // The share of the picture where something shows.
  static float Filled(const Entity& entity) {
    int count = 0;
    const auto pixels = entity.GetIcon()->texture->Pixels();
    for (const Engine::Color32& pixel : pixels) count += pixel.a > 128;
    return float(count) / float(pixels.size());
  }

  Engine::App app;
  PlayObjects play;
};

TEST_F(IconTest, ShowThingsAtTheirUnitSize) {
  if (!app.System<Engine::Renderer>().CanDraw()) GTEST_SKIP() << "Nothing can be drawn here.";
  auto& generator = app.scenes.Active().Create("Studio").AddComponent<EntitySpriteGenerator>();
  generator.instanceFactory = play.stage->instanceFactory;
  const auto ball = Make(app.assets.Declare<PropertyBall>("Ball"));
  const auto plain = Entity::Create();
  generator.GenerateEntitySprites({ball, plain}).Result();
  app.RunFrame();
  EXPECT_TRUE(generator.Object().Children().empty());
  EXPECT_EQ(plain->GetIcon(), nullptr);
  const float filled = Filled(*ball);
  EXPECT_GT(filled, 0.2f);

  Instance& instance = play.stage->instanceFactory->CreateInstance(ball, {}, *play.stage->instanceRoot);
  instance.Object().transform.SetLocalScale({1, 9, 1});
  generator.GenerateEntitySprite(instance);
  EXPECT_NEAR(Filled(*ball), filled, 0.01f);
  EXPECT_EQ(instance.Object().transform.LocalScale(), Engine::Vector3(1, 9, 1));
}

// Each dot where it was painted, from wherever the game is seen.
TEST_F(IconTest, ShowPaintingsFromTheFront) {
  if (!app.System<Engine::Renderer>().CanDraw()) GTEST_SKIP() << "Nothing can be drawn here.";
  auto& generator = app.scenes.Active().Create("Studio").AddComponent<EntitySpriteGenerator>();
  generator.instanceFactory = play.stage->instanceFactory;
  const auto face = Make(app.assets.Get<SkinPropertySprite>());
  const auto sheet = app.assets.Get<SerializedSpriteData>("sprite/unpainted")->spriteSheet;
  sheet->SetPixel(0, 0, Red.ToColor32());
  sheet->Apply();
  const auto differences = [&] {
    int count = 0;
    for (int i = 0; i < 16 * 16; ++i)
      count += face->GetIcon()->texture->GetPixel(11 + i % 16 * 7, 11 + i / 16 * 7) != sheet->Pixels()[i];
    return count;
  };
  generator.GenerateEntitySprites({face}).Result();
  EXPECT_EQ(differences(), 0);
  Instance& instance = play.stage->instanceFactory->CreateInstance(face, {}, *play.stage->instanceRoot);
  Engine::Camera::Main()->GetTransform().SetEuler({50, 120, 0});
  auto& cutout = *instance.Object().GetInChildren<Cutout>();
  cutout.walks = true;
  cutout.OnLateUpdate();
  ASSERT_TRUE(cutout.picture->flipX);
  face->UpdateGeneratedIcon(nullptr);
  generator.GenerateEntitySprite(instance);
  EXPECT_EQ(differences(), 0);
  EXPECT_TRUE(cutout.picture->flipX);
}

TEST_F(IconTest, ShowElementsOfHiddenScreens) {
  if (!app.System<Engine::Renderer>().CanDraw()) GTEST_SKIP() << "Nothing can be drawn here.";
  const auto square =
      std::make_shared<Engine::Sprite>(std::make_shared<Engine::Texture>(4, 4, Red.ToColor32()));
  app.assets.Get<UILibrary>()->templates = {
      {"flag", std::make_shared<Engine::Template>("Flag", [&](Engine::SceneObject& object) {
         Engine::RectTransform::GetOrAdd(object).SetSize({80, 40});
         object.AddComponent<Engine::Image>().sprite = square;
       })}};
  const auto kind = app.assets.Get<SkinPropertyUI>();
  const auto flag = Make(kind);
  flag->AddProperty(app.assets.Get<PropertyTagUI>());
  const auto& types = kind->ParameterTypes();
  flag->GetPropertyState(*kind)->GetParameter(*types[0])->SetValue(RuleValue::Create(std::string("flag")));
  Instance& instance = play.stage->CreateInstance(flag, Engine::Vector3());
  play.stage->uiContainer->views[0]->canvasGroup->alpha = 0;
  auto& generator = app.scenes.Active().Create("Studio").AddComponent<UIEntitySpriteGenerator>();
  generator.GenerateForInstance(instance);
  // As wide as the picture but for its margin, and half as high.
  EXPECT_NEAR(Filled(*flag), 0.88f * 0.44f, 0.03f);
  EXPECT_EQ(flag->GetIcon()->texture->GetPixel(64, 64), Red.ToColor32());
  EXPECT_EQ(play.stage->uiContainer->views[0]->canvasGroup->alpha, 0);
}

}  // namespace
}  // namespace Kelbo
