/*
 * Places entities with the various skin kinds in a scene and checks what appears: models and their
 * colours, placeholders, glows, helpers, markers, characters, texts and pictures. A test makes an
 * entity, sets values on it, places it and then looks at the components below the instance. Values
 * set on the entity before placing shape the new instance; later changes go through the instance
 * or through UpdateInstance of the kind. The app is shared between the tests, so the instances are
 * destroyed after each one.
 */
#include "Builders/Content/CharacterAnimation.h"
#include "Builders/Content/SimpleSkinController.h"
#include "Engine/Core/Log.h"
#include "Engine/Physics/Collider.h"
#include "Engine/Rendering/ImageFile.h"
#include "Engine/Rendering/Light.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Rendering/ParticleSystem.h"
#include "Engine/Rendering/PreviewRenderer.h"
#include "Engine/Rendering/SpriteRenderer.h"
#include "Engine/Rendering/WorldText.h"
#include "Engine/Scene/Template.h"
#include "Entity/ColorLibrary.h"
#include "Entity/ContentKinds.h"
#include "Entity/InstanceAnimation.h"
#include "Entity/SkinData.h"
#include "Entity/SkinKinds.h"
#include "tests/Entity/TestEntities.h"

namespace Kelbo {
namespace {

using Engine::MeshRenderer;

class SkinKindsTest : public EntityTest {
 protected:
  static std::shared_ptr<ColorData> Color(const char* key) { return app->assets.Get<ColorData>(key); }
  // Takes the first renderer found below the instance, and throws if that has no material.
  static std::shared_ptr<Engine::Material> Paint(Instance& instance) {
    return instance.Object().GetInChildren<MeshRenderer>()->materials.at(0);
  }
  // Direct children only, in order, so a comparison also shows that nothing else is left.
  static std::vector<std::string> Shown(const Instance& instance) {
    std::vector<std::string> names;
    for (const auto* child : instance.Object().Children()) names.push_back(child->name);
    return names;
  }
  void TearDown() override {
    for (auto* instance : app->scenes.Active().FindAll<Instance>()) instance->Object().DestroyNow();
    app->RunFrame();
  }
};

TEST_F(SkinKindsTest, PartsWearWhatTheEntityChose) {
  const auto entity = MakeEntity<SkinPropertySimple>();
  auto skin = std::make_shared<SimpleSkinData>();
  skin->prefabAddress = "model/chest";
  const Submesh part = app->assets.Get<Engine::Template>("model/chest")
                           ->Model()
                           .Require<SimpleSkinController>()
                           .submeshes->at(0);
  // The choice is filed under the guid of the part and names a material and a colour, both by
  // guid.
  skin->submeshData[part.guid] = {"Painted", part.availableMaterials[1].guid, Color("mint")->guid};
  // No part has this guid. The entry must be passed over, and its red must not end up on the real
  // part.
  skin->submeshData["gone"] = {"Painted", part.availableMaterials[1].guid, Color("red")->guid};
  Set(*entity, "Model", skin);
  Instance& instance = Place(entity);
  EXPECT_EQ(Paint(instance)->color, Color("mint")->color);

  // A colour over all of it, for this instance only.
  Instance& other = Place(entity);
  // The override sits on the renderer, not in the material, which is how the second instance of
  // the same entity stays untinted and reads white.
  instance.GetProperty<InstanceSkinSimple>()->OverrideColor(Color("plum"));
  const auto override = [](Instance& each) {
    return each.Object().GetInChildren<MeshRenderer>()->overrides.GetColor("_BaseColor");
  };
  EXPECT_EQ(override(instance), Color("plum")->color);
  EXPECT_EQ(override(other), Engine::Color::White);
}

TEST_F(SkinKindsTest, AnotherModelTakesThePlaceOfTheOldOne) {
  const auto entity = MakeEntity<SkinPropertySimple>();
  Instance& instance = Place(entity);
  auto* skin = instance.GetProperty<InstanceSkinSimple>();
  // A Ref turns empty when its object is destroyed, so it can tell below whether the crate is
  // gone; a plain pointer could not.
  Engine::Ref<Engine::SceneObject> crate = skin->CurrentSkinInstance();
  EXPECT_EQ(crate->name, "model/crate");
  skin->OverrideColor(Color("plum"));
  auto gem = std::make_shared<SimpleSkinData>();
  gem->prefabAddress = "model/gem";
  Set(*entity, "Model", gem);
  const PropertyState& state = *entity->Properties().front();
  // Hands the new value to the instance that already stands in the scene. The skin is expected to
  // be the first property of the entity.
  state.GetProperty()->UpdateInstance(instance, state);
  // No frame runs in between: the old model must be gone as soon as the update returns, or its
  // renderer would be counted below as a second one.
  EXPECT_FALSE(crate);
  EXPECT_EQ(skin->CurrentSkinInstance()->name, "model/gem");
  EXPECT_EQ(instance.Object().AllInChildren<MeshRenderer>().size(), 1u);
}

TEST_F(SkinKindsTest, AnUnknownSkinShowsAPlaceholderUntilThereIsOne) {
  const auto entity = MakeEntity<SkinPropertyCharacter>();
  auto gone = std::make_shared<CharacterSkinData>();
  gone->prefabAddress = "character/gone";
  Set(*entity, "Character", gone);
  std::string log;
  // Listening has to begin before placing, since that is when the missing address is reported.
  const auto listening = Engine::Log::Listen([&](const Engine::LogLine& line) { log += line.text; });
  Instance& instance = Place(entity);
  EXPECT_THAT(log, testing::HasSubstr("character/gone"));
  EXPECT_THAT(Shown(instance), testing::ElementsAre("skin/placeholder"));
  auto knight = std::make_shared<CharacterSkinData>();
  knight->prefabAddress = "character/knight";
  Set(*entity, "Character", knight);
  const PropertyState& state = *entity->Properties().front();
  state.GetProperty()->UpdateInstance(instance, state);
  // The exact list also proves that the placeholder went away when the knight came.
  EXPECT_THAT(Shown(instance), testing::ElementsAre("character/knight"));
}

TEST_F(SkinKindsTest, GlowsTakeAColourAndKeepTheirAlpha) {
  const auto entity = MakeEntity<PropertyParticleSkin>();
  Instance& instance = Place(entity);
  auto* glow = instance.Object().GetInChildren<Engine::ParticleSystem>();
  ASSERT_TRUE(glow);
  // Teal brings its red, green and blue; the 0.5 set here by hand has to survive the change.
  glow->startColor.a = 0.5f;
  Set(instance, "Colour of the glow", RuleValue::Create(Color("teal")));
  EXPECT_EQ(glow->startColor, Color("teal")->color.WithAlpha(0.5f));
}

TEST_F(SkinKindsTest, HelpersShowOnlyWhileTheGameIsMade) {
  Instance& helper = Place(MakeEntity<SkinPropertyEditor>());
  Engine::SceneObject& skin = *helper.GetProperty<InstanceSkinEditor>()->CurrentSkinInstance();
  EXPECT_TRUE(skin.IsActive());
  helper.StartInstance(NoGame());
  // The skin is switched off and not destroyed, which is why the same reference can be asked again
  // after the stop.
  EXPECT_FALSE(skin.IsActive());
  helper.StopInstance();
  EXPECT_TRUE(skin.IsActive());
}

TEST_F(SkinKindsTest, MarkersSayWhatTheyAreAndGoWhenTheGameStarts) {
  Instance& marker = Place(MakeEntity<SkinPropertyHidden>());
  auto* label = marker.Object().GetInChildren<Engine::WorldText>();
  // Without a label the marker shows the first four characters of the guid of its entity.
  EXPECT_EQ(label->text, marker.GetEntity().guid.substr(0, 4));
  Set(marker, "Label", RuleValue::Create(std::string("Start")));
  EXPECT_EQ(label->text, "Start");
  marker.StartInstance(NoGame());
  // Unlike a helper, a marker loses its skin and its collider altogether when it starts.
  EXPECT_FALSE(marker.GetProperty<InstanceSkinHidden>()->CurrentSkinInstance());
  EXPECT_FALSE(marker.Object().GetInChildren<Engine::Collider>());
}

TEST_F(SkinKindsTest, CharactersMoveAsFastAsTheirInstances) {
  Instance& instance = Place(MakeEntity<SkinPropertyCharacter, AnimationProperty>());
  auto* animation = instance.GetProperty<InstanceAnimation>();
  auto* character = instance.Object().GetInChildren<CharacterAnimation>();
  using State = CharacterAnimation::State;
  // Running begins at exactly 5, so 4.9 still walks, and 0.2 is too slow to count as walking. Off
  // the ground the character falls, even at speed 0.
  const std::tuple<float, bool, State> cases[] = {{0.2f, true, State::Idle},
                                                  {4.9f, true, State::Walk},
                                                  {5, true, State::Run},
                                                  {20, true, State::Run},
                                                  {0, false, State::Fall}};
  for (const auto& [speed, isGrounded, state] : cases) {
    animation->UpdateAnimation(speed, isGrounded);
    // The character picks up the new speed in its own update, so a frame has to pass before the
    // state is read.
    app->RunFrame();
    EXPECT_EQ(character->GetNextState(), state) << speed;
  }
  animation->PlayClip(AnimationClipType::MeleeAttack);
  EXPECT_EQ(character->currentOverride, AnimationClipType::MeleeAttack);

  instance.Object().AddComponent<AnimationDisabler>();
  // From here on the character pointer must not be used, because its component is removed during
  // these frames.
  app->RunFrames(2);
  EXPECT_FALSE(instance.Object().GetInChildren<CharacterAnimation>());
  // Nothing is expected afterwards: the call must simply cope with the animation being gone.
  animation->UpdateAnimation(3, true);
}

TEST_F(SkinKindsTest, TextsCanBeTouchedWhereTheyStand) {
  const auto entity = MakeEntity<SkinPropertyText, PropertyText>();
  Instance& sign = Place(entity);
  auto* text = sign.Object().GetInChildren<Engine::WorldText>();
  auto* box = sign.Object().GetInChildren<Engine::BoxCollider>();
  EXPECT_EQ(text->text, "Hello!");
  const float width = box->Size().x;
  Set(sign, "Text", RuleValue::Create(std::string("Hello! Hello!")));
  // The new text is the old one twice with a space between, so the box should grow to about
  // double. The factor 1.9 leaves some room for how the letters are laid out.
  EXPECT_GT(box->Size().x, width * 1.9f);
  // Exactly equal, because the box has to follow the measured layout and not an estimate.
  EXPECT_EQ(box->Size().x, text->Layout().Size().x);
}

TEST_F(SkinKindsTest, PicturesOfEntitiesAreEquallyHigh) {
  const auto coin = MakeEntity();
  coin->SetIcon(app->assets.Get<Engine::Sprite>("icon/heart"));
  app->assets.Get<RuntimeLibrary>()->entities.AddEntity(coin);
  const auto entity = MakeEntity<SkinPropertyImage, PropertyImage>();
  Set(*entity, "Picture of", Engine::Ref<Entity>(coin.get()));
  Instance& board = Place(entity);
  auto* renderer = board.Object().GetInChildren<Engine::SpriteRenderer>();
  EXPECT_EQ(renderer->sprite, coin->GetIcon());
  // The picture is scaled to a height of one unit in the world, whatever size the sprite has.
  EXPECT_NEAR(renderer->WorldBounds().Size().y, 1, 0.001f);
}

// `KELBO_PICTURES=folder` writes it to look at.
TEST_F(SkinKindsTest, AllOfThemShow) {
  const char* folder = std::getenv("KELBO_PICTURES");
  if (!folder) GTEST_SKIP() << "only to look at";
  const auto coin = MakeEntity();
  coin->SetIcon(app->assets.Get<Engine::Sprite>("icon/heart"));
  app->assets.Get<RuntimeLibrary>()->entities.AddEntity(coin);
  const auto picture = MakeEntity<SkinPropertyImage, PropertyImage>();
  Set(*picture, "Picture of", Engine::Ref<Entity>(coin.get()));
  const auto gone = MakeEntity<SkinPropertyCharacter>();
  // Skin data without a chosen address, to get the case of a missing character into the picture.
  Set(*gone, "Character", std::make_shared<CharacterSkinData>());
  Engine::SceneObject& root = app->scenes.Active().Create("all");
  float x = 0;
  // The step is added before x is used, so the eight entities stand from 1.6 to 12.8. They become
  // children of one root because the camera renders that object with what is below it.
  for (const auto& entity :
       {MakeEntity<SkinPropertySimple>(), MakeEntity<PropertyParticleSkin>(),
        MakeEntity<SkinPropertyCharacter>(), gone, picture, MakeEntity<SkinPropertyText, PropertyText>(),
        MakeEntity<SkinPropertyEditor>(), MakeEntity<SkinPropertyHidden>()})
    Place(entity, {x += 1.6f, 0, 0}).Object().SetParent(&root);
  root.AddChild("Sun").AddComponent<Engine::Light>().GetTransform().SetEuler({50, -35, 0});
  // Gives particles and animations time to get going before the picture is taken.
  app->RunFrames(20);
  Engine::PreviewRenderer camera;
  camera.direction = {0.1f, -0.3f, 1};
  camera.background = {0.5f, 0.7f, 0.9f};
  const auto photo = camera.Render(root, 1024);
  Engine::ImageFile::SavePng(*photo, std::string(folder) + "/skins.png");
}

}  // namespace
}  // namespace Kelbo
