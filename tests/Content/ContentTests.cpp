/*
 * Goes through the registered toys, moves, effects and pictures and checks that they are well
 * formed, then tries a few characters and a chest to see that animation, skins and props work. One
 * app with the whole content is shared by the tests of a suite, so tests destroy the objects they
 * make, or later ones would find them in the scene. Tests that draw are skipped where the renderer
 * cannot; the pages they put together are written to disk on request.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <set>

#include "Content/CharacterAnimation.h"
#include "Content/Content.h"
#include "Content/InstancePropSlot.h"
#include "Content/SimpleSkinController.h"
#include "Content/ToyMoves.h"
#include "Engine/Animation/ClipPlayer.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Core/TemporaryFolder.h"
#include "Engine/Rendering/ImageFile.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Rendering/ParticleSystem.h"
#include "Engine/Rendering/PreviewRenderer.h"
#include "Engine/Rendering/Renderer.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/Template.h"
#include "Tables/ColorLibrary.h"
#include "Tables/IconLibrary.h"

namespace Kelbo {
namespace {

using Engine::SceneObject;
using Engine::Template;
using Engine::Vector3;

// Registered once: the sounds take a while under the sanitizers.
class Content : public testing::Test {
 protected:
  // Runs once for Content and again for Walking, which inherits it. The static folder is kept for
  // both and outlives the app that stores its data there.
  static void SetUpTestSuite() {
    static const Engine::TemporaryFolder folder;
    app = new Engine::App({.dataFolder = folder.path, .randomSeed = 1});
    app->AddSystem<Engine::Renderer>(Engine::RendererOptions{.size = {64, 64}});
    RegisterContent(*app);
  }
  static void TearDownTestSuite() { delete std::exchange(app, nullptr); }

  static SceneObject& Make(std::string_view address) {
    return app->assets.Get<Template>(address)->Instantiate();
  }

  static inline Engine::App* app = nullptr;
};

TEST_F(Content, EveryModelAndCharacterIsSound) {
  std::set<std::string> guids;
  const auto items = app->assets.All<ToyItem>();
  EXPECT_GE(items.size(), 60u);
  for (const auto& item : items) {
    SCOPED_TRACE(item->name);
    EXPECT_TRUE(guids.insert(item->guid).second);
    SceneObject& object = item->skin->Instantiate();
    std::optional<Engine::Bounds> bounds;
    size_t triangles = 0;
    for (const auto* renderer : object.AllInChildren<Engine::MeshRenderer>()) {
      EXPECT_EQ(renderer->materials.size(), renderer->mesh->subMeshes.size());
      for (const auto& part : renderer->mesh->subMeshes) {
        EXPECT_FALSE(part.indices.empty()) << "a paint that paints nothing";
        triangles += part.indices.size() / 3;
      }
      // The first renderer sets the box. Starting from an empty box at the origin would stretch it
      // to the ground and hide that a toy floats.
      if (!bounds) bounds = renderer->WorldBounds();
      bounds->Encapsulate(renderer->WorldBounds());
    }
    EXPECT_LE(triangles, item->isCharacter ? 2300u : 800u);
    // Bee and bird hover, so their lowest point may be farther from the ground, 0.4 instead of
    // 0.16.
    EXPECT_NEAR(bounds->Min().y, 0,
                item->name == "character/bee" || item->name == "character/bird" ? 0.4f : 0.16f)
        << "stands on the ground";
    EXPECT_LT(bounds->Size().Length(), 5);
    object.DestroyNow();
  }
  // The guid is computed from the name, so a change in how that is done shows here.
  EXPECT_EQ(ContentGuid("model/coin"), "ee1b17cf-109c-5b19-9324-4c797b1aafef") << "stored games name it";
}

TEST_F(Content, MovesFitTheirCharacters) {
  std::vector<std::string> warnings;
  // Log lines are collected from here on, also while a character is made, and a single one fails
  // the test.
  const auto listening =
      Engine::Log::Listen([&](const Engine::LogLine& line) { warnings.push_back(line.text); });
  for (const auto& [character, gait] :
       {std::pair("robot", "Walker"), {"slime", "Hopper"}, {"ghost", "Floater"}, {"bird", "Flapper"}}) {
    auto& player = Make(std::string("character/") + character).Require<Engine::ClipPlayer>();
    const auto moves = app->assets.Get<ToyMoves>(gait);
    EXPECT_EQ(moves->clips.Size(), 15u);
    for (const auto& [name, clip] : moves->clips) player.Play(clip, 0, 0);
    player.Object().DestroyNow();
  }
  EXPECT_THAT(warnings, testing::IsEmpty());
}

class Walking : public Content {
 protected:
  // How far the leg swings within a second.
  float Swing() {
    float least = 180, most = -180;
    for (int frame = 0; frame < 60; ++frame) {
      app->RunFrame();
      // Turns 350 degrees into -10. Without it a leg that swings from 10 through 0 to 350 would
      // seem to swing by 340 degrees instead of 20.
      const float angle = Engine::DeltaAngle(0, leg.LocalEuler().x);
      least = std::min(least, angle), most = std::max(most, angle);
    }
    return most - least;
  }

  void TearDown() override { hero.DestroyNow(); }

  // Made first, since the two references below point into it and members are set up in the order
  // they are declared.
  SceneObject& hero = Make("character/hero-blue");
  CharacterAnimation& animation = hero.Require<CharacterAnimation>();
  Engine::Transform& leg = hero.FindChild("Rig/LegR")->transform;
};

TEST_F(Walking, StepsFollowTheSpeed) {
  EXPECT_LT(Swing(), 1);
  animation.MoveSpeed = 0.3f;
  // The first second after a change of speed is thrown away, as it still holds the passage from
  // the old gait to the new one.
  Swing();
  const float walk = Swing();
  EXPECT_NEAR(walk, 68, 8);
  animation.MoveSpeed = 1;
  Swing();
  EXPECT_NEAR(Swing(), 116, 12);
}

TEST_F(Walking, AnActOfTheUpperBodyLetsTheLegsWalkOn) {
  animation.MoveSpeed = 0.3f;
  Swing();
  animation.PlayClip(AnimationClipType::Shoot);
  // The same width as in plain walking: the shot takes over the arm and leaves the legs alone.
  EXPECT_NEAR(Swing(), 68, 8);
  EXPECT_EQ(animation.currentOverride, AnimationClipType::Shoot) << "goes on aiming";
  EXPECT_NEAR(Engine::DeltaAngle(0, hero.FindChild("Rig/Body/ArmR")->transform.LocalEuler().x), -88, 3);
}

TEST_F(Walking, StepsGoOnAfterAnActOfTheWholeBody) {
  animation.MoveSpeed = 0.3f;
  Swing();
  animation.PlayClip(AnimationClipType::PlantExplosive);
  app->RunFrames(10);
  EXPECT_EQ(animation.currentOverride, AnimationClipType::PlantExplosive);
  // After 70 frames in all the act is over and clears the override by itself, unlike Shoot, which
  // stays.
  app->RunFrames(60);
  EXPECT_EQ(animation.currentOverride, AnimationClipType::None);
  EXPECT_NEAR(Swing(), 68, 8);
}

TEST_F(Content, PartsTakeTheColoursOfTheirChoices) {
  SceneObject& chest = Make("model/chest");
  auto& skin = chest.Require<SimpleSkinController>();
  const auto colors = app->assets.Get<ColorLibrary>();
  const Submesh& wood = skin.submeshes->at(0);
  const auto before = skin.renderer->materials;
  const SubmeshMaterial& painted = wood.availableMaterials[1];
  // One choice that fits, one with a material that does not exist, one for a part that does not
  // exist. The first colours part 0, the second leaves part 1 its material, and the third is
  // passed over.
  skin.ApplySubmeshValues({{wood.guid, {painted.name, painted.guid, ContentGuid("color/blue")}},
                           {skin.submeshes->at(1).guid, {"", "unknown", ""}},
                           {"unknown", {"", painted.guid, ""}}},
                          *colors);
  EXPECT_EQ(skin.renderer->materials[0]->color, colors->GetColorData(ContentGuid("color/blue"))->color);
  EXPECT_EQ(skin.renderer->materials[1], before[1]);
  // The skin must put a new material in the slot. Painting the old one in place would turn
  // `before[0]` blue as well, since both would be the same object.
  EXPECT_NE(before[0]->color, skin.renderer->materials[0]->color) << "other chests stay as they are";
  skin.OverrideColor(ColorData(Engine::Color::Red));
  EXPECT_EQ(skin.renderer->overrides.GetColor("_BaseColor"), Engine::Color::Red);
  chest.DestroyNow();
}

TEST_F(Content, HandsTakeAndDropThings) {
  SceneObject& knight = Make("character/knight");
  auto& hand = knight.FindChild("Rig/Body/ArmR")->GetInChildren<InstancePropSlot>()[0];
  ASSERT_TRUE(hand.Prop());
  EXPECT_EQ(hand.Prop()->name, "model/sword");
  hand.LoadProp("model/axe");
  // A failed load must leave the axe in the hand, as the checks below show.
  EXPECT_THROW(hand.LoadProp("model/none"), Engine::MissingKeyError);
  // A prop that was replaced may stay among the children until the frame ends, so they are counted
  // after it.
  app->RunFrame();
  ASSERT_EQ(hand.Object().Children().size(), 1u);
  EXPECT_EQ(hand.Object().Children()[0]->name, "model/axe");
  hand.Clear();
  app->RunFrame();
  EXPECT_TRUE(hand.Object().Children().empty());
  knight.DestroyNow();
}

TEST_F(Content, EffectsShowWhereTheyArePutAndEndInTime) {
  const auto library = app->assets.Get<EffectsLibrary>();
  EXPECT_GE(library->effects.size(), 15u);
  for (const auto& effect : library->effects) {
    SCOPED_TRACE(effect->title);
    SceneObject& object = effect->effectTemplate->Instantiate();
    // Far from the origin, so that particles left behind in the middle of the world would be
    // noticed: their box would begin below 15.
    object.transform.SetPosition({20, 0, 0});
    app->RunFrames(3);
    const auto systems = object.AllInChildren<Engine::ParticleSystem>();
    for (const auto* system : systems) EXPECT_GT(system->WorldBounds().Min().x, 15);
    // The lifetime is in seconds of 60 frames, with a few frames to spare: 1.5 seconds make 93
    // frames.
    app->RunFrames(int(effect->lifetime * 60) + 3);
    for (const auto* system : systems) EXPECT_FALSE(system->IsAlive());
    object.DestroyNow();
  }
}

// Many pictures on one page, kept for people to look at.
void SavePage(const std::string& name, int columns,
              const std::vector<std::shared_ptr<Engine::Texture>>& pictures) {
  // Rounds up, so a row that is not full counts too: 40 pictures in 16 columns give (40 + 15) / 16
  // = 3 rows. The first picture sets the size for the whole page, and the others must be squares
  // just as large.
  const int size = pictures.at(0)->Width(), rows = (int(pictures.size()) + columns - 1) / columns;
  Engine::Texture page(columns * size, rows * size);
  // Rows are filled from the highest down: of those 40 pictures, number 17 goes to column 1 and
  // row 3 - 1 - 1 = 1.
  for (int i = 0; i < int(pictures.size()); ++i)
    page.SetPixels(i % columns * size, (rows - 1 - i / columns) * size, size, size,
                   pictures[size_t(i)]->Pixels());
  if (const char* folder = std::getenv("KELBO_SCREENSHOTS"))
    Engine::ImageFile::SavePng(page, std::string(folder) + "/" + name + ".png");
}

TEST_F(Content, LibrariesShowPictures) {
  if (!app->System<Engine::Renderer>().CanDraw())
    GTEST_SKIP() << "OpenGL ES 3 is missing: nothing can be drawn here.";
  std::vector<std::shared_ptr<Engine::Texture>> pictures;
  const auto add = [&](const IDataProvider& item) {
    const auto picture = item.Icon().sprite->texture;
    // A picture that came out blank would have a single colour.
    std::set<uint32_t> colors;
    for (const Engine::Color32& pixel : picture->Pixels())
      colors.insert(uint32_t(pixel.a << 24 | pixel.r << 16 | pixel.g << 8 | pixel.b));
    EXPECT_GT(colors.size(), 4u) << item.Title();
    pictures.push_back(picture);
  };
  for (const auto& icon : app->assets.Get<IconLibrary>()->icons) add(*icon);
  // `exchange` empties the list, so the next page begins without the icons.
  SavePage("icons", 12, std::exchange(pictures, {}));
  EXPECT_FALSE(app->assets.Get<IconLibrary>()->GetIcon("unknown"));
  // Making a picture may put an object in the scene; the count shows that it is taken away again.
  const size_t before = app->scenes.Active().Roots().size();
  for (const auto& item : app->assets.All<ToyItem>()) add(*item);
  for (const auto& effect : app->assets.Get<EffectsLibrary>()->effects) add(*effect);
  EXPECT_EQ(app->scenes.Active().Roots().size(), before) << "nothing stays behind";
  SavePage("content", 12, pictures);
}

TEST_F(Content, MovesCanBeLookedAt) {
  if (!app->System<Engine::Renderer>().CanDraw())
    GTEST_SKIP() << "OpenGL ES 3 is missing: nothing can be drawn here.";
  Engine::PreviewRenderer camera;
  camera.background = {0.74f, 0.88f, 0.95f};
  camera.direction = {-0.8f, -0.25f, 0.4f};
  std::vector<std::shared_ptr<Engine::Texture>> pictures;
  SceneObject& hero = Make("character/hero-red");
  for (const auto& [name, clip] : app->assets.Get<ToyMoves>("Walker")->clips) {
    auto& player = hero.Require<Engine::ClipPlayer>();
    const auto state = player.Play(clip, 0, 0);
    for (int i = 0; i < 8; ++i) {
      // Eight moments from 0 to 0.875. OnAnimate(0) then poses the hero for the moment without
      // letting time run on.
      state->SetNormalizedTime(float(i) / 8);
      player.OnAnimate(0);
      pictures.push_back(camera.Render(hero, 96));
    }
  }
  hero.DestroyNow();
  // Two moves fill a row: 15 moves of 8 pictures make 120, in 8 rows.
  SavePage("moves", 16, pictures);
}

}  // namespace
}  // namespace Kelbo
