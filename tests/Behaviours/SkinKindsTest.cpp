#include "Behaviours/ContentKinds.h"
#include "Behaviours/InstanceAnimation.h"
#include "Behaviours/InstanceCollisions.h"
#include "Behaviours/InstanceSkinSprite.h"
#include "Behaviours/SkinKinds.h"
#include "Behaviours/SpriteNames.h"
#include "Builders/Meshing/MeshCache.h"
#include "Content/BindBonesAndPoses.h"
#include "Content/CharacterAnimation.h"
#include "Content/SimpleSkinController.h"
#include "Database/CurrentGame.h"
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
#include "RuleSystem/Rule.h"
#include "RuleSystem/RuleProcessor.h"
#include "RuleSystem/TokenFactory.h"
#include "Runtime/EnumParameter.h"
#include "Runtime/InstanceFactory.h"
#include "Runtime/Model.h"
#include "Runtime/ModelFactory.h"
#include "Runtime/RuntimeLibrary.h"
#include "Storage/GameData.h"
#include "Tables/ColorLibrary.h"
#include "Tables/SkinData.h"
#include "Vocabulary/RegisterRuleSystem.h"
#include "tests/Behaviours/TestEntities.h"
#include "tests/Vocabulary/WordRunner.h"

namespace Kelbo {
namespace {

using Engine::MeshRenderer;

class SkinKindsTest : public EntityTest {
 protected:
  static std::shared_ptr<ColorData> Color(const char* key) { return app->assets.Get<ColorData>(key); }
  static std::shared_ptr<Engine::Material> Paint(Instance& instance) {
    return instance.Object().GetInChildren<MeshRenderer>()->materials.at(0);
  }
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
  skin->submeshData[part.guid] = {"Painted", part.availableMaterials[1].guid, Color("mint")->guid};
  skin->submeshData["gone"] = {"Painted", part.availableMaterials[1].guid, Color("red")->guid};
  Set(*entity, "Model", skin);
  Instance& instance = Place(entity);
  EXPECT_EQ(Paint(instance)->color, Color("mint")->color);

  // A colour over all of it, for this instance only.
  Instance& other = Place(entity);
  instance.GetProperty<InstanceSkinSimple>()->overrideColor.SetValue(Color("plum"));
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
  Engine::Ref<Engine::SceneObject> crate = skin->CurrentSkinInstance();
  EXPECT_EQ(crate->name, "model/crate");
  skin->overrideColor.SetValue(Color("plum"));
  auto gem = std::make_shared<SimpleSkinData>();
  gem->prefabAddress = "model/gem";
  Set(*entity, "Model", gem);
  const PropertyState& state = *entity->Properties().front();
  state.GetProperty()->UpdateInstance(instance, state);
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
  const auto listening = Engine::Log::Listen([&](const Engine::LogLine& line) { log += line.text; });
  Instance& instance = Place(entity);
  EXPECT_THAT(log, testing::HasSubstr("character/gone"));
  EXPECT_THAT(Shown(instance), testing::ElementsAre("skin/placeholder"));
  auto knight = std::make_shared<CharacterSkinData>();
  knight->prefabAddress = "character/knight";
  Set(*entity, "Character", knight);
  const PropertyState& state = *entity->Properties().front();
  state.GetProperty()->UpdateInstance(instance, state);
  EXPECT_THAT(Shown(instance), testing::ElementsAre("character/knight"));
}

TEST_F(SkinKindsTest, GlowsTakeAColourAndKeepTheirAlpha) {
  const auto entity = MakeEntity<PropertyParticleSkin>();
  Instance& instance = Place(entity);
  auto* glow = instance.Object().GetInChildren<Engine::ParticleSystem>();
  ASSERT_TRUE(glow);
  glow->startColor.a = 0.5f;
  Set(instance, "Colour of the glow", RuleValue::Create(Color("teal")));
  EXPECT_EQ(glow->startColor, Color("teal")->color.WithAlpha(0.5f));
}

TEST_F(SkinKindsTest, HelpersShowOnlyWhileTheGameIsMade) {
  Instance& helper = Place(MakeEntity<SkinPropertyEditor>());
  Engine::SceneObject& skin = *helper.GetProperty<InstanceSkinEditor>()->CurrentSkinInstance();
  EXPECT_TRUE(skin.IsActive());
  helper.StartInstance(NoGame());
  EXPECT_FALSE(skin.IsActive());
  helper.StopInstance();
  EXPECT_TRUE(skin.IsActive());
}

TEST_F(SkinKindsTest, MarkersSayWhatTheyAreAndGoWhenTheGameStarts) {
  Instance& marker = Place(MakeEntity<SkinPropertyHidden>());
  auto* label = marker.Object().GetInChildren<Engine::WorldText>();
  EXPECT_EQ(label->text, marker.GetEntity().guid.substr(0, 4));
  Set(marker, "Label", RuleValue::Create(std::string("Start")));
  EXPECT_EQ(label->text, "Start");
  marker.StartInstance(NoGame());
  EXPECT_FALSE(marker.GetProperty<InstanceSkinHidden>()->CurrentSkinInstance());
  EXPECT_FALSE(marker.Object().GetInChildren<Engine::Collider>());
}

TEST_F(SkinKindsTest, CharactersMoveAsFastAsTheirInstances) {
  Instance& instance = Place(MakeEntity<SkinPropertyCharacter, AnimationProperty>());
  auto* animation = instance.GetProperty<InstanceAnimation>();
  auto* character = instance.Object().GetInChildren<CharacterAnimation>();
  using State = CharacterAnimation::State;
  const std::tuple<float, bool, State> cases[] = {{0.2f, true, State::Idle},
                                                  {4.9f, true, State::Walk},
                                                  {5, true, State::Run},
                                                  {20, true, State::Run},
                                                  {0, false, State::Fall}};
  for (const auto& [speed, isGrounded, state] : cases) {
    animation->UpdateAnimation(speed, isGrounded);
    app->RunFrame();
    EXPECT_EQ(character->GetNextState(), state) << speed;
  }
  animation->PlayClip(AnimationClipType::MeleeAttack);
  EXPECT_EQ(character->currentOverride, AnimationClipType::MeleeAttack);

  instance.Object().AddComponent<AnimationDisabler>();
  app->RunFrames(2);
  EXPECT_FALSE(instance.Object().GetInChildren<CharacterAnimation>());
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
  EXPECT_GT(box->Size().x, width * 1.9f);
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
  EXPECT_NEAR(renderer->WorldBounds().Size().y, 1, 0.001f);
}

// Four pictures on a sheet of 4 x 4 pixels: red, green, blue, white.
class PaintedTest : public SkinKindsTest {
 protected:
  void SetUp() override {
    const auto sheet = std::make_shared<Engine::Texture>(4, 4);
    sheet->name = "hen";
    const CustomSpriteData hen{
        {},
        "hen",
        "",
        "Hen",
        "",
        4,
        {{{}, "walk", "Walk", true, 10, {0, 1, 2, 3}}, {{}, "jump", "Jump", false, 10, {3, 2}}}};
    app->assets.Get<CustomSpriteLibrary>()->LoadLocalSprites(std::vector{hen}, std::vector{sheet});
  }
  // The picture that shows, by its place on the sheet.
  static Engine::Vector2 Frame(Instance& instance) {
    const auto& rect = instance.Object().GetInChildren<Engine::SpriteRenderer>()->sprite->rect;
    return {rect.x / 2, rect.y / 2};
  }
  std::shared_ptr<Entity> hen = MakeEntity<CollisionsProperty, SkinPropertySprite>();
};

// Another one that is called the same may have come with an earlier game.
TEST_F(PaintedTest, RulesMeanThePaintingsOfTheirGame) {
  app->assets.Get<CustomSpriteLibrary>()->AddLocalSprite({{}, "own", "", "Hen", "", 1}, nullptr);
  const auto game = std::make_shared<GameData>();
  game->sprites = {"own"};
  app->assets.Get<CurrentGame>()->SetGameData(game, {});
  Set(*hen, "Picture", std::string("Hen"));
  EXPECT_EQ(Place(hen).GetProperty<InstanceSkinSprite>()->SpriteData()->data.guid, "own");
}

// What is painted for something else must not change what rules show.
TEST_F(PaintedTest, ANewOneTakesTheTitleOfAStrangersOne) {
  const auto game = std::make_shared<GameData>();
  game->userId = "maker";
  app->assets.Get<CurrentGame>()->SetGameData(game, {});
  const auto sprites = app->assets.Get<CustomSpriteLibrary>();
  const auto paint = [&](const char* guid, const char* author, const char* title) {
    const CustomSpriteData painted{{}, guid, author, title, "", 1};
    GiveTitle(painted);
    sprites->AddOrUpdateLocalSprite(painted, nullptr);
  };
  for (const auto& [author, meant] :
       {std::pair("stranger", "new"), std::pair("maker", "old"), std::pair("friend", "old")}) {
    sprites->LoadLocalSprites({}, {});
    paint("old", author, "Sun");
    game->sprites = {"moon", "old"};
    paint("new", "friend", "Sum");
    EXPECT_THAT(game->sprites, testing::ElementsAre("moon", "old")) << "it is called otherwise";
    paint("new", "friend", "Sun");
    std::string own;
    EXPECT_EQ(FindSprite("Sun", own)->data.guid, meant) << author;
  }
}

TEST_F(PaintedTest, PicturesPlayTheirAnimations) {
  Set(*hen, "Picture", std::string("hen"));
  Set(*hen, "Animation", std::string("walk"));
  Instance& instance = Place(hen);
  auto* skin = instance.GetProperty<InstanceSkinSprite>();
  EXPECT_EQ(skin->SpriteData()->Title(), "Hen");
  std::vector<Engine::Vector2> shown;
  for (int i = 0; i < 5; ++i, app->RunFrame(0.11f)) shown.push_back(Frame(instance));
  EXPECT_THAT(shown, testing::ElementsAre(Engine::Vector2(0, 0), Engine::Vector2(1, 0), Engine::Vector2(0, 1),
                                          Engine::Vector2(1, 1), Engine::Vector2(0, 0)));
  skin->SetAnimTime(0.5f);
  EXPECT_EQ(Frame(instance), Engine::Vector2(0, 1));
  EXPECT_EQ(skin->GetAnimTime(), 0.5f);

  // One that ends stays at its last picture, and can start again.
  Set(instance, "Animation", RuleValue::Create(std::string("jump")));
  app->RunFrame(0.11f);
  app->RunFrame(0.11f);
  EXPECT_EQ(Frame(instance), Engine::Vector2(0, 1));
  EXPECT_EQ(skin->GetAnimTime(), 0);
  EXPECT_FALSE(skin->Player()->TryPlayAnim("fly"));
  EXPECT_TRUE(skin->Player()->TryPlayAnim("jump"));
  EXPECT_EQ(Frame(instance), Engine::Vector2(1, 1));
  EXPECT_FALSE(skin->Player()->TryPlayAnim("jump"));

  // What a rule plays goes on when something else changes.
  skin->Player()->TryPlayAnim("walk");
  app->RunFrame(0.11f);
  Set(instance, "Tint", RuleValue::Create(Color("mint")));
  EXPECT_EQ(Frame(instance), Engine::Vector2(1, 0));
}

TEST_F(PaintedTest, RulesPlayTheirAnimations) {
  RegisterRuleSystem(app->assets);
  app->assets.Link();
  app->assets.Get<RuntimeLibrary>()->Initialize();
  Set(*hen, "Picture", std::string("hen"));
  Instance& instance = Place(hen);
  const RuleValue skin = RuleValue(Engine::Ref<InstanceProperty>(instance.GetProperty<InstanceSkinSprite>()));
  WordRunner words(*app);
  const auto time = [&] {
    const auto player = words.Run("Sprite3DGetPlayerFunctionDefinition", {skin}, NoGame());
    return words.Run("SpriteAnimGetTimeFunctionDefinition", {*player}, NoGame())->ToText();
  };
  const auto play = [&](const char* name) {
    words.Run("Sprite3DAnimPlayByName", {skin, RuleValue::Create(std::string(name))}, NoGame());
  };
  play("walk");
  app->RunFrame(0.11f);
  EXPECT_EQ(Frame(instance), Engine::Vector2(0, 0)) << "letters count as they are written";
  play("Walk");
  app->RunFrame(0.11f);
  EXPECT_EQ(time(), "0.25");
  const auto player = *words.Run("Sprite3DGetPlayerFunctionDefinition", {skin}, NoGame());
  words.Run("SpriteAnimSetTimeActionDefinition", {player, RuleValue(Number(1))}, NoGame());
  EXPECT_EQ(Frame(instance), Engine::Vector2(1, 1));

  // The editor offers those that the sprite has; the stored word keeps its name.
  const auto library = app->assets.Get<RuntimeLibrary>();
  const auto word = app->assets.Get<TokenDefinition>("Sprite3DAnimPlayFunction");
  TokenFactory place(std::dynamic_pointer_cast<Rule>(library->rulePrototype->Clone()),
                     *app->assets.Get<RuleProcessor>(), &instance);
  EXPECT_TRUE(word->CreatePossibleTokens(place).empty());
  place.currentExpressionType = RuleType::PropertyType(*app->assets.Get<SkinPropertySprite>());
  const auto offered = word->CreatePossibleTokens(place);
  ASSERT_EQ(offered.size(), 2u);
  TokenData stored;
  std::static_pointer_cast<Token>(offered[1])->WriteTo(stored);
  const auto read = std::static_pointer_cast<Token>(word->CreateToken());
  read->ReadFrom(stored, *library);
  EXPECT_EQ(read->Name(), "Jump");
  words.Run(read, {skin}, NoGame());
  EXPECT_EQ(Frame(instance), Engine::Vector2(1, 1));
  app->RunFrame(0.11f);
  EXPECT_EQ(Frame(instance), Engine::Vector2(0, 1));
  const TokenData jump = stored;
  stored.value = "Jump";
  read->ReadFrom(stored, *library);
  EXPECT_EQ(read->Name(), "");

  // Rules of older games play it again and again, too.
  for (int time = 0; time < 2; ++time) {
    for (int i = 0; i < 3; ++i) app->RunFrame(0.11f);
    EXPECT_EQ(Frame(instance), Engine::Vector2(0, 1)) << "it has ended";
    words.Run("LegacySpriteAnimPlayByName", {skin, RuleValue::Create(std::string("Jump"))}, NoGame());
    EXPECT_EQ(Frame(instance), Engine::Vector2(1, 1)) << time;
  }

  // In a copy, that one has another GUID.
  const auto sprites = app->assets.Get<CustomSpriteLibrary>();
  const auto copy = sprites->GetCustomSprite("hen")->Clone();
  sprites->AddLocalSprite(copy->data, copy->spriteSheet);
  for (const char* entry : {"Sprite3DAnimPlayFunction", "LegacySpriteAnimPlayFunction"}) {
    Set(instance, "Picture", RuleValue::Create(std::string("hen")));
    Set(instance, "Picture", RuleValue::Create(copy->data.guid));
    const auto chosen =
        std::static_pointer_cast<Token>(app->assets.Get<TokenDefinition>(entry)->CreateToken());
    chosen->ReadFrom(jump, *library);
    words.Run(chosen, {skin}, NoGame());
    EXPECT_EQ(Frame(instance), Engine::Vector2(1, 1)) << entry;
  }
  // Both have one title. By that a thing means its own.
  for (const std::string& own : {copy->data.guid, std::string("hen")}) {
    Set(instance, "Picture", RuleValue::Create(own));
    Set(instance, "Picture", RuleValue::Create(copy->Title()));
    EXPECT_EQ(instance.GetProperty<InstanceSkinSprite>()->SpriteData()->data.guid, own);
  }
  // Also where it alone wears that, and its world comes back or a checkpoint is loaded.
  Set(instance, "Picture", RuleValue::Create(copy->data.guid));
  instance.StartInstance(NoGame());
  Set(instance, "Picture", RuleValue::Create(copy->Title()));
  InstanceFactory& factory = app->scenes.Active().Create("Factory").AddComponent<InstanceFactory>();
  Instance& again =
      factory.CreateInstanceFromDescriptor(hen, instance.ToRuntimeDescriptor(), factory.Object());
  again.StartInstance(NoGame());
  EXPECT_EQ(again.GetProperty<InstanceSkinSprite>()->SpriteData()->data.guid, copy->data.guid);
}

TEST_F(PaintedTest, TheyGetTheColliderThatWasChosen) {
  const auto choice = [&](DynamicBounds bounds) {
    auto& setting = dynamic_cast<EnumParameter&>(Setting(*hen, "Solid part"));
    EXPECT_TRUE(setting.TrySetEnum(int64_t(bounds)));
  };
  Set(*hen, "Its size", Engine::Vector3(0.5f, 2, 0));
  Set(*hen, "Its middle", Engine::Vector3(0, 1, 0));
  choice(DynamicBounds::CapsuleOverride);
  Instance& instance = Place(hen);
  instance.StartInstance(NoGame());
  const auto colliders = instance.Object().AllInChildren<Engine::Collider>();
  ASSERT_EQ(colliders.size(), 1u);
  const auto& capsule = dynamic_cast<Engine::CapsuleCollider&>(*colliders[0]);
  EXPECT_EQ(capsule.Height(), 2);
  EXPECT_EQ(capsule.Radius(), 0.5f);
  EXPECT_EQ(InstanceCollisionDetector::FindInstance(capsule), &instance);

  choice(DynamicBounds::None);
  Instance& ghost = Place(hen);
  ghost.StartInstance(NoGame());
  EXPECT_FALSE(ghost.Object().GetInChildren<Engine::Collider>());
}

// Models of plain boxes.
class WorkshopTest : public SkinKindsTest {
 protected:
  struct Box final : Engine::Component, IResizable {
    void SetSize(Engine::Vector3 size, Engine::Vector3, const std::string&) override {
      GetTransform().SetLocalScale(size);
    }
  };
  static std::shared_ptr<Model> MakeModel(int shapes) {
    static const auto type = [] {
      auto made = std::make_shared<ShapeType>();
      made->model = std::make_shared<Engine::Template>("box", [](Engine::SceneObject& object) {
        object.AddComponent<Box>();
        auto& renderer = object.AddComponent<MeshRenderer>();
        renderer.mesh = Engine::Mesh::Box();
        renderer.materials = {std::make_shared<Engine::Material>()};
        object.AddComponent<Engine::SphereCollider>();
      });
      return made;
    }();
    auto model = std::make_shared<Model>();
    model->guid = Engine::NewGuid();
    for (int i = 0; i < shapes; ++i) {
      auto shape = std::make_shared<Shape>();
      shape->shapeType = type;
      shape->color = Color("yellow");
      shape->position = {float(i), 0.5f, 0};
      shape->size = Engine::Vector3::One;
      model->AddShape(shape);
    }
    app->assets.Get<RuntimeLibrary>()->AddCustomRuntime(model);
    return model;
  }
};

TEST_F(WorkshopTest, ModelsStandInTheirInstanceWithOneBoxAround) {
  const auto entity = MakeEntity<CollisionsProperty, SkinPropertyModel, PropertyModel>();
  const auto three = MakeModel(3);
  Set(*entity, "Model", three->guid);
  Set(*entity, "Tint", Color("red"));
  Instance& instance = Place(entity);
  const auto colliders = [&] { return instance.Object().AllInChildren<Engine::Collider>(); };
  ASSERT_EQ(colliders().size(), 1u);
  EXPECT_EQ(dynamic_cast<Engine::BoxCollider&>(*colliders()[0]).Size(), Engine::Vector3(3, 1, 1));
  EXPECT_EQ(instance.Object().AllInChildren<MeshRenderer>().size(), 3u);

  // Further changes do not pile up boxes, and a changed model is built anew.
  Set(instance, "Tint", RuleValue::Create(Color("blue")));
  three->RemoveShape(*three->Shapes().back());
  instance.GetProperty<InstancePropertyModel>()->OnModelUpdated();
  ASSERT_EQ(colliders().size(), 1u);
  EXPECT_EQ(dynamic_cast<Engine::BoxCollider&>(*colliders()[0]).Size(), Engine::Vector3(2, 1, 1));

  // One without shapes, or that is gone, shows that there is something to build.
  for (const std::string& guid : {MakeModel(0)->guid, std::string("gone")}) {
    Set(instance, "Model", RuleValue::Create(guid));
    const auto shown = instance.Object().AllInChildren<MeshRenderer>();
    ASSERT_EQ(shown.size(), 1u);
    EXPECT_EQ(shown[0]->Object().Parent()->name, "Placeholder");
  }
}

TEST_F(SkinKindsTest, ClothesFollowTheSkeletonOfWhoWearsThem) {
  Engine::SceneObject& character = app->scenes.Active().Create("character");
  Engine::SceneObject& arm = character.AddChild("arm");
  auto& body = character.AddComponent<Engine::SkinnedMeshRenderer>();
  body.bones = {&character, &arm};
  Engine::SceneObject& sleeve = character.AddChild("sleeve");
  sleeve.transform.SetLocalPosition({0, 1, 0});
  auto& clothes = sleeve.AddComponent<Engine::SkinnedMeshRenderer>();
  clothes.mesh = Engine::Mesh::Box();
  clothes.mesh->boneWeights.resize(clothes.mesh->positions.size(), {{1}});
  sleeve.AddComponent<BindBonesAndPoses>().rootBoneName = "arm";
  app->RunFrame();
  EXPECT_EQ(clothes.rootBone, &arm);
  const Engine::Vector3 before = clothes.WorldBounds().center;
  EXPECT_EQ(before, Engine::Vector3(0, 1, 0));
  arm.transform.SetLocalPosition({2, 0, 0});
  EXPECT_EQ(clothes.WorldBounds().center, before + Engine::Vector3(2, 0, 0));
  character.DestroyNow();
}

TEST(MeshCache, TheMeshThatCameFirstGoes) {
  MeshCache cache;
  cache.maxCount = 2;
  const auto first = Engine::Mesh::Box();
  for (const char* key : {"a", "b", "c", "a"}) cache.CacheData(key, first);
  EXPECT_FALSE(cache.GetData("b"));
  EXPECT_TRUE(cache.GetData("c"));
  cache.InvalidateData("c");
  EXPECT_FALSE(cache.GetData("c"));
  EXPECT_EQ(cache.GetData("a"), first);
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
  Set(*gone, "Character", std::make_shared<CharacterSkinData>());
  const auto hen = MakeEntity<SkinPropertySprite>();
  Set(*hen, "Picture", std::string("hen"));
  const auto sheet = std::make_shared<Engine::Texture>(8, 8, Engine::Color32{240, 90, 90, 255});
  for (int x = 2; x < 6; ++x) sheet->SetPixel(x, 2, {255, 255, 255, 255});
  sheet->SetPixel(2, 5, {}), sheet->SetPixel(5, 5, {});
  sheet->name = "hen";
  app->assets.Get<CustomSpriteLibrary>()->LoadLocalSprites(
      std::vector{CustomSpriteData{{}, "hen", "", "Hen", "", 1}}, std::vector{sheet});
  const auto built = MakeEntity<SkinPropertyModel, PropertyModel>();
  Engine::SceneObject& root = app->scenes.Active().Create("all");
  float x = 0;
  for (const auto& entity : {MakeEntity<SkinPropertySimple>(), MakeEntity<PropertyParticleSkin>(),
                             MakeEntity<SkinPropertyCharacter>(), gone, picture, hen, built,
                             MakeEntity<SkinPropertyText, PropertyText>(), MakeEntity<SkinPropertyEditor>(),
                             MakeEntity<SkinPropertyHidden>()})
    Place(entity, {x += 1.6f, 0, 0}).Object().SetParent(&root);
  root.AddChild("Sun").AddComponent<Engine::Light>().GetTransform().SetEuler({50, -35, 0});
  app->RunFrames(20);
  Engine::PreviewRenderer camera;
  camera.direction = {0.1f, -0.3f, 1};
  camera.background = {0.5f, 0.7f, 0.9f};
  const auto photo = camera.Render(root, 1024);
  Engine::ImageFile::SavePng(*photo, std::string(folder) + "/skins.png");
}

}  // namespace
}  // namespace Kelbo
