/*
 * Draws whole scenes and checks single pixels of the result. A shared fixture sets up the app and
 * an offscreen renderer, and can fill a toy world with meshes, a sprite, a line, sparks, a text
 * and a walking figure; a second one adds a flat camera for exact pixel sums. Tests change the
 * scene, draw through RunFrame, Show or Capture, and read colours at places found with the
 * camera's own projection. Pixel rows count from the bottom. Where no drawing is possible, the
 * fixture's tests are skipped.
 */
#include <gtest/gtest.h>

#include "Engine/Animation/ClipPlayer.h"
#include "Engine/Core/App.h"
#include "Engine/Core/TemporaryFolder.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Rendering/ImageFile.h"
#include "Engine/Rendering/Light.h"
#include "Engine/Rendering/LineRenderer.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Rendering/ParticleSystem.h"
#include "Engine/Rendering/PreviewRenderer.h"
#include "Engine/Rendering/PreviewTags.h"
#include "Engine/Rendering/RenderTarget.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Engine/Rendering/Renderer.h"
#include "Engine/Rendering/SpriteRenderer.h"
#include "Engine/Rendering/TextLayout.h"
#include "Engine/Rendering/WorldText.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {
namespace {

// Writes a picture when KELBO_SCREENSHOTS names a folder and does nothing otherwise, so it has no
// say in whether a test passes. The brackets make a std::string of the slash and the name before
// the plain char pointer is added.
void KeepToLookAt(const Texture& picture, const std::string& name) {
  if (const char* folder = std::getenv("KELBO_SCREENSHOTS"))
    ImageFile::SavePng(picture, folder + ("/" + name));
}

class Playground : public testing::Test {
 protected:
  // A skip during SetUp keeps the body of the test from running.
  void SetUp() override {
    if (!renderer.CanDraw()) GTEST_SKIP() << "OpenGL ES 3 is missing: nothing can be drawn here.";
  }

  SceneObject& Add(const char* name, const Vector3& position = {}) {
    SceneObject& object = app.scenes.Active().Create(name);
    object.transform.SetPosition(position);
    return object;
  }
  MeshRenderer& AddMesh(const std::shared_ptr<Mesh>& mesh, const Color& color, const Vector3& position,
                        const Vector3& scale = Vector3::One) {
    SceneObject& object = Add("Mesh", position);
    object.transform.SetLocalScale(scale);
    auto& shown = object.AddComponent<MeshRenderer>();
    shown.mesh = mesh;
    // Each mesh gets a material of its own, so a test can recolour one without touching the
    // others.
    shown.materials = {std::make_shared<Material>(color)};
    return shown;
  }
  // The order of the meshes matters, because tests pick them by their place in FindAll: 0 is the
  // ground, 1 to 4 are the boxes, 5 is the ball, 6 the trunk and 7 the crown of the tree. New
  // meshes belong after these.
  void FillToyWorld() {
    auto& camera = Add("Camera", {0, 4.2f, -9});
    camera.transform.SetEuler({20, 0, 0});
    camera.AddComponent<Camera>();
    auto& sun = Add("Sun");
    sun.transform.SetEuler({50, -35, 0});
    sun.AddComponent<Light>();

    // One unit thick with its middle at -0.5, so the top of the ground is at height 0.
    AddMesh(Mesh::Box(), {0.55f, 0.8f, 0.42f}, {0, -0.5f, 12}, {60, 1, 60});
    const auto box = Mesh::RoundedBox(Vector3::One, 0.12f);
    const Color colors[] = {
        {0.95f, 0.36f, 0.34f}, {0.99f, 0.76f, 0.25f}, {0.3f, 0.62f, 0.95f}, {0.62f, 0.45f, 0.9f}};
    // The boxes stand at x = -3.4, -1.8, -0.2 and 1.4, each 0.8 further back and turned 20 degrees
    // more. Half their size of 1.2 is their height above the ground, so they rest on it.
    for (int i = 0; i < 4; ++i)
      AddMesh(box, colors[i], {i * 1.6f - 3.4f, 0.6f, i * 0.8f}, Vector3::One * 1.2f)
          .Object()
          .transform.SetEuler({0, i * 20.0f, 0});
    AddMesh(Mesh::Sphere(), {0.98f, 0.55f, 0.75f}, {2.9f, 0.8f, -1.2f}, Vector3::One * 1.6f);
    AddMesh(Mesh::Cylinder(), {0.5f, 0.36f, 0.26f}, {-5.5f, 1, 6}, {0.7f, 2, 0.7f});
    AddMesh(Mesh::Sphere(), {0.36f, 0.7f, 0.36f}, {-5.5f, 3, 6}, {3, 2.6f, 3});

    auto face = std::make_shared<Texture>(8, 8, Color32{255, 240, 120, 255});
    face->filter = TextureFilter::Point;
    // Two eyes in row 5 and a mouth whose corners are one row above its middle: a smile, as rows
    // count upwards.
    for (auto [x, y] : {std::pair(2, 5), {5, 5}, {2, 2}, {3, 1}, {4, 1}, {5, 2}})
      face->SetPixel(x, y, {70, 50, 40, 255});
    face->Apply();
    auto& sprite = Add("Sprite", {-1.8f, 1.2f, -2.5f}).AddComponent<SpriteRenderer>();
    sprite.sprite = std::make_shared<Sprite>(face, 8);

    auto& line = Add("Line").AddComponent<LineRenderer>();
    // 41 points run from x = -4 to 4 in steps of 0.2.
    for (int i = 0; i <= 40; ++i) line.points.push_back({i * 0.2f - 4, 3.2f + std::sin(i * 0.4f) * 0.35f, 1});
    line.SetWidth(0.12f);
    line.startColor = {1, 0.4f, 0.5f};
    line.endColor = {0.3f, 0.6f, 1};

    auto& sparks = Add("Sparks", {4.6f, 0, 2}).AddComponentWith<ParticleSystem>([](ParticleSystem& p) {
      p.rateOverTime = 60;
      p.startSpeed = {3, 5};
      p.startSize = {0.15f, 0.4f};
      p.startLifetime = {0.8f, 1.4f};
      p.gravity = 0.4f;
      p.colorOverLife = Gradient({{{1, 0.95f, 0.5f}, 0}, {{1, 0.4f, 0.3f}, 1}}, {{1, 0}, {1, 0.6f}, {0, 1}});
    });
    // Turns the forward axis straight up.
    sparks.GetTransform().SetEuler({-90, 0, 0});

    auto& text = Add("Text", {0, 5, 3}).AddComponent<WorldText>();
    text.text = "Hello, toy world! ÄÖÜ ∕ 123";
    text.size = 0.8f;
    text.style.bold = true;
    AddWalker();
  }

  // Swings its arms and legs while it crosses the meadow.
  void AddWalker() {
    SceneObject& walker = Add("Walker");
    const auto box = Mesh::RoundedBox(Vector3::One, 0.2f);
    // Makes a joint and hangs the mesh below it, moved by middle. Turning the joint then swings
    // the limb about its upper end: a leg's joint is at 0.7 and its mesh reaches from there down
    // to 0.
    const auto addPart = [&](const char* joint, const Vector3& at, const Vector3& middle, const Vector3& size,
                             const Color& color) {
      SceneObject& part = walker.AddChild(joint);
      part.transform.SetLocalPosition(at);
      MeshRenderer& shown = AddMesh(box, color, {}, size);
      shown.Object().SetParent(&part, false);
      shown.GetTransform().SetLocalPosition(middle);
    };
    const Color shirt(0.2f, 0.65f, 0.6f), skin(0.98f, 0.8f, 0.65f), trousers(0.25f, 0.3f, 0.5f);
    addPart("Body", {0, 1, 0}, {}, {0.4f, 0.6f, 0.6f}, shirt);
    addPart("Head", {0, 1.6f, 0}, {}, Vector3::One * 0.55f, skin);
    // Kept in a member and built up while the limbs are made, since it addresses them by the same
    // names.
    Clip& walk = *(_walk = std::make_shared<Clip>(1.0f, true));
    for (int side : {-1, 1}) {
      const std::string name = side < 0 ? "Left" : "Right";
      addPart((name + " leg").c_str(), {0, 0.7f, side * 0.16f}, {0, -0.35f, 0}, {0.26f, 0.7f, 0.26f},
              trousers);
      addPart((name + " arm").c_str(), {0, 1.25f, side * 0.4f}, {0, -0.25f, 0}, {0.18f, 0.55f, 0.18f}, skin);
      // The walker moves along x, so turning about z swings a limb forwards and back. The sign
      // differs between the sides, and the arm goes against the leg of its own side, as in a real
      // walk.
      const Vector3 swing(0, 0, side * 35.0f);
      walk.Rotation(name + " leg", {{0, swing}, {0.5f, -swing}, {1, swing}});
      walk.Rotation(name + " arm", {{0, -swing}, {0.5f, swing}, {1, -swing}});
    }
    _way = std::make_shared<Clip>(4.0f);
    // The empty name stands for the walker itself. Linear easing gives a steady 6 units in 4
    // seconds, which makes its place at a given time easy to foretell.
    _way->Position("", {{0, {-3, 0, -3.6f}}, {4, {3, 0, -3.6f}}}, Ease::Linear);
    ClipPlayer& player = walker.AddComponent<ClipPlayer>();
    // Both clips run together without getting in each other's way: one turns the joints, the other
    // moves the walker.
    player.Play(_walk);
    player.Play(_way, 1, 0);
  }

  // The order of these members matters: the app needs the folder's path and the renderer lives in
  // the app. They are taken down in reverse, so the folder outlasts both.
  TemporaryFolder folder;
  // A fixed seed makes chance fall the same way in each run.
  App app{{.dataFolder = folder.path, .randomSeed = 1}};
  // Set KELBO_WINDOW to see it all in a window.
  Renderer& renderer = app.AddSystem<Renderer>(
      RendererOptions{.size = {960, 540}, .hasWindow = std::getenv("KELBO_WINDOW") != nullptr});

 private:
  std::shared_ptr<Clip> _walk, _way;
};

TEST_F(Playground, ShowsEverythingOfAToyWorld) {
  FillToyWorld();
  app.RunFrames(90);
  SaveScreenshot(folder.path / "toy-world.png");
  const auto picture = ImageFile::Load(folder.path / "toy-world.png");
  KeepToLookAt(*picture, "toy-world.png");
  ASSERT_EQ(picture->Width(), 960);
  // Finds the pixel that shows a point of the world, through the main camera as it stands now.
  const auto at = [&](const Vector3& point) {
    const Vector3 pixel = Camera::Main()->WorldToScreen(point);
    return picture->GetPixel(int(pixel.x), int(pixel.y));
  };
  // The sky is read near the upper left corner, as row 535 of 540 is close to the top.
  const Color32 sky = picture->GetPixel(5, 535), grass = at({2, 0, -4});
  EXPECT_GT(sky.b, sky.r + 50);
  EXPECT_GT(grass.g, grass.r + 30);
  // Behind the ball as the sun sees it.
  const Vector3 sun = app.scenes.Active().Find<Light>()->GetTransform().Forward();
  // Follows the sunlight from the ball's middle at height 0.8 down to the ground. With the sun at
  // 50 degrees its direction has y = -0.77, so that takes about 1.04 units.
  const Color32 shade = at(Vector3(2.9f, 0.8f, -1.2f) + sun * (0.8f / -sun.y));
  EXPECT_LT(shade.g, grass.g - 25) << "the ball throws a shadow";
  const SceneObject& walker = app.scenes.Active().Find<ClipPlayer>()->Object();
  // 90 frames are 1.5 seconds: -3 + 6 * 1.5 / 4 = -0.75.
  EXPECT_NEAR(walker.transform.Position().x, -0.75f, 0.05f) << "after a second and a half";
  const Color32 face = at(walker.transform.Position() + Vector3::Up * 1.6f);
  EXPECT_GT(face.r, face.g + 15);
  EXPECT_NEAR(at({3.9f, 3.2f + std::sin(7.9f) * 0.35f, 1}).b, 255, 40) << "the line's blue end";
}

TEST_F(Playground, ShadowsGoWithWhatThrowsThem) {
  auto& camera = Add("Camera", {0, 8, -8});
  camera.transform.SetEuler({45, 0, 0});
  camera.AddComponent<Camera>();
  auto& sun = Add("Sun");
  // The sun shines straight down, so a shadow lies right below what throws it and has the same x.
  sun.transform.SetEuler({90, 0, 0});
  sun.AddComponent<Light>();
  AddMesh(Mesh::Box(), Color::White, {0, -0.5f, 0}, {20, 1, 20});
  AddMesh(Mesh::Box(), Color::White, {4, 3, 0});
  SceneObject& ball = AddMesh(Mesh::Sphere(), Color::White, {-2, 3, 0}).Object();
  // Runs a frame and then looks at the white ground at x. Lit ground is brighter than 200, so
  // anything below counts as shadow.
  const auto isDark = [&](float x) {
    app.RunFrame();
    const Vector3 pixel = Camera::Main()->WorldToScreen({x, 0, 0});
    return renderer.Capture()->GetPixel(int(pixel.x), int(pixel.y)).r < 200;
  };
  // Long enough to count as standing still.
  for (int i = 0; i < 40; ++i) ASSERT_TRUE(isDark(-2)) << i;
  EXPECT_FALSE(isDark(1));
  // The move has to show in the very next frame, after the long rest as well: a shadow at the new
  // place and none left at the old one.
  for (float x : {1.0f, 2.0f, -1.0f}) {
    ball.transform.SetPosition({x, 3, 0});
    EXPECT_TRUE(isDark(x)) << x;
    EXPECT_FALSE(isDark(-2)) << x;
  }
  // One unit higher and one further back, the view at 45 degrees still meets the ground at z = 0.
  // The ball was left at x = -1 by the loop.
  camera.transform.SetPosition({1, 9, -9});
  EXPECT_TRUE(isDark(-1) && isDark(4) && !isDark(1)) << "seen from elsewhere";
  ball.DestroyNow();
  EXPECT_FALSE(isDark(-1));
  EXPECT_TRUE(isDark(4)) << "the other one stays";
}

TEST_F(Playground, PicturesOfModelsFillTheirSquare) {
  FillToyWorld();
  // The crown of the tree, the eighth mesh that FillToyWorld adds.
  const auto tree = app.scenes.Active().FindAll<MeshRenderer>()[7];
  const auto picture = PreviewRenderer::Get().Render(tree->Object(), 128);
  KeepToLookAt(*picture, "preview.png");
  // Narrowed to the outermost columns that hold a visible pixel. In an empty picture left stays at
  // 128 and the first check fails.
  int left = 128, right = 0;
  for (int x = 0; x < 128; ++x)
    for (int y = 0; y < 128; ++y)
      if (picture->GetPixel(x, y).a > 0) left = std::min(left, x), right = std::max(right, x);
  EXPECT_LT(left, 32);
  // Compares the free columns on both sides: the model has to be in the middle.
  EXPECT_NEAR(left, 127 - right, 3);
}

TEST_F(Playground, ShowsEditorLooksAndEffects) {
  FillToyWorld();
  RenderWorld& world = RenderWorld::Get();
  auto boxes = app.scenes.Active().FindAll<MeshRenderer>();
  // The looks are chosen by layer, so each object gets a layer of its own that matches one bit in
  // the masks below.
  boxes[1]->Object().SetLayer(5);
  boxes[2]->Object().SetLayer(6);
  boxes[5]->Object().SetLayer(7);
  world.outlineLayers = 1 << 5;
  world.blockoutLayers = 1 << 6;
  world.instanceGreyscale = {1 << 7, true};
  auto ghost = std::make_shared<ExtraPass>();
  ghost->material = std::make_shared<Material>(Color(0.2f, 1, 1, 0.5f), Shader::Unlit);
  ghost->material->blend = BlendMode::Alpha;
  // The pass draws this box once more with the half-clear material, on top of its normal look.
  ghost->visuals = {boxes[3]};
  world.extraPasses.push_back(ghost);
  world.FindScreenPass("AnimeSpeedLines")->enabled = true;
  app.RunFrames(30);
  const auto before = renderer.Capture();
  KeepToLookAt(*before, "looks.png");
  const auto at = [&](const Texture& picture, const Vector3& point) {
    const Vector3 pixel = Camera::Main()->WorldToScreen(point);
    return picture.GetPixel(int(pixel.x), int(pixel.y));
  };
  const Color32 ball = at(*before, {2.9f, 0.8f, -1.2f});
  // Layer 7 belongs to the ball, which is pink in its own material.
  EXPECT_EQ(ball.r, ball.g) << "grey";

  world.grading.adjusts = true;
  world.grading.saturation = -100;
  const auto after = renderer.Capture();
  const Color32 grass = at(*after, {2, 0, -4});
  // Full desaturation reaches the whole picture, so even the green ground turns grey; 2 is left
  // for rounding.
  EXPECT_NEAR(grass.r, grass.g, 2);
}

// Over the finished picture, in screen pixels.
class Plate : public QuadVisual {
 public:
  Rect rect;
  Color color = Color::Red;
  std::shared_ptr<Texture> texture;
  bool IsOverlay() const override { return true; }
  // Empty, because the plate's place is given in screen pixels by rect and not by the world.
  Bounds WorldBounds() const override { return {}; }
  void Draw(QuadBatch& batch) override {
    texture ? batch.AddImage(rect, texture, color) : batch.AddRounded(rect, 8, color);
  }
};

TEST_F(Playground, DrawsAgainWhateverChanges) {
  FillToyWorld();
  RenderWorld& world = RenderWorld::Get();
  world.screenSize = {320, 200};
  auto addPlate = [&](const Rect& rect) -> Plate& {
    Plate& plate = Add("Plate").AddComponent<Plate>();
    plate.rect = rect;
    return plate;
  };
  // Low and middle overlap, so a change to one also touches the other's pixels, while high lies
  // apart. The fractions put edges between two pixels.
  Plate& low = addPlate({20, 20, 90, 30});
  Plate& middle = addPlate({60, 30.5f, 40, 40.2f});
  Plate& high = addPlate({200, 120, 60, 60});
  // Half clear, so what lies behind must be drawn correctly too.
  const auto pattern = std::make_shared<Texture>(8, 8, Color32{0, 200, 0, 128});
  high.texture = pattern;
  const auto boxes = app.scenes.Active().FindAll<MeshRenderer>();
  Material& material = *boxes[1]->materials[0];
  Camera& camera = *Camera::Main();
  Light& sun = *app.scenes.Active().FindAll<Light>()[0];
  const auto mesh = Mesh::Box();
  auto& monitor = Add("Monitor", {0, 2, -3}).AddComponent<Camera>();
  monitor.target = std::make_shared<RenderTarget>(32, 32);

  // Shows the same scene until three frames in a row count as still. After 20 tries it gives up,
  // so something that keeps changing fails the test and does not hang it. The app runs no frames
  // here, so the walker and the sparks stand still.
  const auto settle = [&] {
    for (int i = 0; i < 20 && renderer.StillFrames() < 3; ++i) renderer.Show();
    return renderer.StillFrames() >= 3;
  };
  // What the screen shows, possibly put together from kept parts, must equal a fresh capture down
  // to the last pixel.
  const auto compare = [&](const char* name) {
    const auto shown = renderer.Shown();
    EXPECT_TRUE(std::ranges::equal(shown->Pixels(), renderer.Capture()->Pixels())) << name;
  };
  // The changes pile up and their order counts: the pattern's pixels, place and filter matter to
  // the box once the material uses it, the corners once the mesh is in place, and the second
  // camera's view once a plate shows its target.
  const std::pair<const char*, std::function<void()>> changes[] = {
      {"a place",
       [&] {
         boxes[1]->GetTransform().SetPosition({1, 1, 0});
       }},
      {"a material's colour", [&] { material.color = Color::Green; }},
      {"a texture", [&] { material.mainTexture = pattern; }},
      {"its pixels",
       [&] {
         pattern->SetPixel(3, 3, {255, 0, 0, 255}), pattern->Apply();
       }},
      {"its place",
       [&] {
         material.textureScale = {3, 3};
       }},
      {"its filter", [&] { pattern->filter = TextureFilter::Point; }},
      {"a renderer's own colour", [&] { boxes[2]->overrides.Set("_BaseColor", Color::Yellow); }},
      {"a mesh", [&] { boxes[3]->mesh = mesh; }},
      {"its corners", [&] { mesh->positions[0] *= 2, mesh->Apply(); }},
      {"the camera", [&] { camera.fieldOfView = 50; }},
      {"the sun",
       [&] {
         sun.GetTransform().SetEuler({70, 10, 0});
       }},
      {"the light", [&] { world.environment.ambientSky = Color::Red; }},
      {"grey layers",
       [&] {
         world.worldGreyscale = {~0u, true};
       }},
      {"an outline", [&] { boxes[4]->Object().SetLayer(5), world.outlineLayers = 1 << 5; }},
      {"all colours", [&] { world.grading.adjusts = true, world.grading.contrast = 30; }},
      {"a plate's colour", [&] { middle.color = Color::Blue; }},
      {"a plate's place", [&] { middle.rect.x += 30.7f; }},
      {"a plate that goes", [&] { low.Object().SetActive(false); }},
      {"plates at opposite ends", [&] { low.Object().SetActive(true), high.color = Color::Gray; }},
      {"a picture in a plate", [&] { high.texture = monitor.target; }},
      {"what a camera draws into it", [&] { monitor.fieldOfView = 20; }},
      {"a picture drawn between frames", [&] { monitor.background = Color::Red, monitor.Render(); }},
      {"the size",
       [&] {
         world.screenSize = {300, 220};
       }},
  };
  // Starts from rest, so that a count of 0 after a change can come from that change alone.
  ASSERT_TRUE(settle());
  for (const auto& [name, change] : changes) {
    change();
    renderer.Show();
    // One single Show has to notice the change; a later one would already have left an old picture
    // on the screen.
    EXPECT_EQ(renderer.StillFrames(), 0) << name;
    EXPECT_TRUE(settle()) << name;
    compare(name);
    // Capturing drew the world; the next change meets a picture that is kept.
    high.rect.y += 1;
    // Moved by one pixel, shown, moved back and shown again: the plate must leave no trace at the
    // place it came from.
    renderer.Show();
    high.rect.y -= 1;
    renderer.Show();
    compare(name);
    settle();
  }
}

// Where the processor draws, and is too slow for all pixels.
TEST_F(Playground, AMovingWorldHasFewerPixelsButAllPlacesAndTexts) {
  FillToyWorld();
  Plate& plate = Add("Plate").AddComponent<Plate>();
  plate.rect = {700, 40.3f, 200, 30};
  // Judge gets a fixed 0.1 in place of a measured time, so the loss of sharpness does not depend
  // on the machine that runs the test.
  const auto runFrames = [&](int count) {
    for (int i = 0; i < count; ++i) {
      app.RunFrame();
      renderer.Show();
      renderer.sharpness.Judge(0.1f);
    }
  };
  // Gives the share of pixels in the area whose red, green and blue differ by more than 60 in sum.
  // The comparison is worked out before +=, so a pixel adds 0 or 1.
  const auto differences = [&](const Rect& area) {
    const auto shown = renderer.Shown(), sharp = renderer.Capture();
    int count = 0;
    for (int x = int(area.x); x < int(area.Max().x); ++x)
      for (int y = int(area.y); y < int(area.Max().y); ++y) {
        const Color32 a = shown->GetPixel(x, y), b = sharp->GetPixel(x, y);
        count += std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b) > 60;
      }
    return float(count) / (area.width * area.height);
  };
  const Rect all(0, 0, 960, 540);
  // Two slow frames are not enough to lower the sharpness, so the picture still equals the
  // capture.
  runFrames(2);
  EXPECT_EQ(differences(all), 0);
  runFrames(60);
  ASSERT_LE(renderer.sharpness.Scale(), 0.5f);
  KeepToLookAt(*renderer.Shown(), "toy-world-in-motion.png");
  const float changed = differences(all);
  // More than 0 proves that the world really was drawn with fewer pixels. The upper limit of 2
  // percent is about 10,000 of the 518,400 pixels.
  EXPECT_GT(changed, 0) << "only edges have other colours";
  EXPECT_LT(changed, 0.02f);
  EXPECT_EQ(differences(plate.rect), 0);
  const Vector3 text = Camera::Main()->WorldToScreen({0, 5, 3});
  // The world's text keeps its full sharpness, as the plate does, though both are shown over a
  // coarser world.
  EXPECT_EQ(differences({text.x - 200, text.y - 20, 400, 40}), 0);

  Camera& map = Add("Map", {0, 20, 0}).AddComponent<Camera>();
  map.GetTransform().SetEuler({90, 0, 0});
  map.isMain = false;
  map.order = 1;
  // The upper right part of the screen, from x = 672 and y = 324. The main camera fills the whole
  // screen beneath, and order 1 puts the map after it.
  map.viewport = {0.7f, 0.6f, 0.3f, 0.4f};
  runFrames(1);
  EXPECT_LT(differences(all), 0.03f) << "two cameras";
  RenderWorld::Get().screenSize = {433, 770};
  runFrames(1);
  EXPECT_LT(differences({0, 0, 433, 770}), 0.05f) << "an upright window";
  RenderWorld::Get().screenSize = {960, 540};

  // With the clock stopped nothing moves, so full sharpness must return although the frames are
  // still reported as slow.
  app.clock.timeScale = 0;
  runFrames(20);
  EXPECT_EQ(differences(all), 0) << "at rest";
  EXPECT_GT(renderer.StillFrames(), 5);
}

// To look at.
TEST_F(Playground, WritesTheLanguagesOfTheWorld) {
  class Page : public Plate {
   public:
    void Draw(QuadBatch& batch) override {
      // Nine lines go down from 590 in steps of 62, the last one at 94, which just fits the height
      // of 600.
      float top = 590;
      for (const char* line :
           {"Latin: Größe, naïve, Łódź", "עברית: שלום עולם! (123) Kelbo",
            "العربية: السلام عليكم، اللعبة رقم ٣", "हिन्दी: नमस्ते दुनिया, क्षत्रिय", "ไทย: สวัสดีที่นี่ น้ำ ผู้เล่น",
            "日本語: こんにちは、世界", "한국어: 안녕하세요",
            "Emoji: 😀 👩‍🚀 👩‍👩‍👧 👍🏽 🇩🇪🇯🇵 1️⃣ ❤️",
            "Mixed: Hi שלום 42 नमस्ते ไทย 日本 مرحبا 👨‍👩‍👦!"}) {
        batch.AddText(TextLayout(line, 34), {20, top}, Color::Black);
        top -= 62;
      }
    }
  };
  RenderWorld::Get().screenSize = {800, 600};
  auto& camera = Add("Camera").AddComponent<Camera>();
  camera.clear = Camera::Clear::Color;
  camera.background = Color::White;
  Add("Page").AddComponent<Page>();
  const auto picture = renderer.Capture();
  KeepToLookAt(*picture, "languages.png");
  // The text is black on white, where red and blue are equal up to smoothing, so a strongly warm
  // pixel can only come from a coloured emoji.
  EXPECT_TRUE(std::ranges::any_of(picture->Pixels(), [](Color32 c) { return c.r > c.b + 100; })) << "emoji";
}

TEST(WindowTest, ShowsWhatAPictureShows) {
  // A window that nobody sees, unless another kind was asked for.
  setenv("SDL_VIDEODRIVER", "offscreen", 0);
  App app;
  // SDL reads the name of the driver when its video starts, so the variable has to be set before
  // this.
  Renderer& renderer = app.AddSystem<Renderer>(RendererOptions{.size = {320, 200}, .hasWindow = true});
  auto& camera = app.scenes.Active().Create("Camera").AddComponent<Camera>();
  camera.clear = Camera::Clear::Color;
  camera.background = Color::Red;
  app.RunFrames(3);
  EXPECT_EQ(Color(renderer.Capture()->GetPixel(100, 100)), Color::Red);
}

// A flat stage: one unit is ten pixels, and (48, 27) is the middle.
class FlatStage : public Playground {
 protected:
  void SetUp() override {
    // A skip in there returns from the base alone, so the lines below still run; the test body
    // does not.
    Playground::SetUp();
    auto& camera = Add("Camera", {0, 0, -10}).AddComponent<Camera>();
    camera.orthographic = true;
    // Half the visible height: 54 units on 540 pixels make ten pixels for a unit.
    camera.orthographicSize = 27;
    camera.clear = Camera::Clear::Color;
    camera.background = Color::Black;
  }
  SpriteRenderer& AddSquare(const Color& color, float x, float z, SceneObject* parent = nullptr) {
    SceneObject& object = parent ? parent->AddChild("Square") : Add("Square");
    // Set in world space, so a square under a parent still lands at x and z of the stage.
    object.transform.SetPosition({x, 0, z});
    auto& shown = object.AddComponent<SpriteRenderer>();
    shown.sprite = square;
    shown.color = color;
    return shown;
  }
  // Where all squares overlap.
  Color Middle() { return renderer.Capture()->GetPixel(480, 270); }

  // At one texture pixel per unit a square is 8 units or 80 screen pixels wide. All squares share
  // this sprite, so a change to its texture shows in each of them.
  std::shared_ptr<Sprite> square = std::make_shared<Sprite>(std::make_shared<Texture>(8, 8), 1);
};

TEST_F(FlatStage, SortsSpritesByLayerOrderAndDistance) {
  // The camera is at z = -10, so red is 11 units away and green 12. After that the order outweighs
  // the distance, and the layer outweighs the order.
  auto& red = AddSquare(Color::Red, 0, 1);
  auto& green = AddSquare(Color::Green, 1, 2);
  EXPECT_EQ(Middle(), Color::Red) << "nearer";
  green.sortingOrder = 1;
  EXPECT_EQ(Middle(), Color::Green);
  red.sortingLayer = 1;
  EXPECT_EQ(Middle(), Color::Red);

  // Both sort as one with their group, whatever their own values.
  SceneObject& hero = Add("Hero", {0, 0, 5});
  auto& blue = AddSquare(Color::Blue, 0, 5, &hero);
  auto& white = AddSquare(Color::White, 0, 5, &hero);
  white.sortingOrder = -1;
  // Layer 9 counts inside the group alone. The group itself is still on layer 0, below red on
  // layer 1, until it gets layer 2.
  blue.sortingLayer = 9;
  hero.AddComponent<SortingGroup>();
  EXPECT_EQ(Middle(), Color::Red);
  hero.GetComponent<SortingGroup>()->sortingLayer = 2;
  EXPECT_EQ(Middle(), Color::Blue);
  blue.SetEnabled(false);
  EXPECT_EQ(Middle(), Color::White);
  // No frame runs between this and the next capture, so the mark alone must keep the squares from
  // being drawn.
  hero.Destroy();
  EXPECT_EQ(Middle(), Color::Red) << "what was destroyed is not drawn";
  // Leaves out layer 0, on which the remaining squares are.
  Camera::Main()->cullingMask = ~1u;
  EXPECT_EQ(Middle(), Color::Black);
}

TEST_F(FlatStage, ShowsTexturesUprightAndLive) {
  auto& shown = AddSquare(Color::White, 0, 0);
  const auto texture = square->texture;
  texture->SetPixels(0, 0, 8, 4, std::vector<Color32>(32, {255, 0, 0, 255}));
  // Reads 25 pixels below and above the middle, which falls into the lower and the upper half of
  // the square.
  const auto column = [&] {
    const auto picture = renderer.Capture();
    return std::pair(Color(picture->GetPixel(480, 245)), Color(picture->GetPixel(480, 295)));
  };
  texture->Apply();
  EXPECT_EQ(column(), std::pair(Color::Red, Color::White)) << "row 0 is the bottom row";
  shown.flipY = true;
  EXPECT_EQ(column(), std::pair(Color::White, Color::Red));
  // The sprite still holds the texture, but a destroyed one is not drawn, and the black background
  // shows.
  texture->Destroy();
  EXPECT_EQ(column(), std::pair(Color::Black, Color::Black));
}

TEST_F(FlatStage, PreviewShowsOneObjectAndLeavesTheFrameAlone) {
  AddSquare(Color::Red, 0, 0);
  SceneObject& model = Add("Model", {1, 0, 3});
  // Lies behind the red square for the main camera, yet the preview must show it, as red does not
  // belong to the model.
  auto& blue = AddSquare(Color::Blue, 2, 3, &model);
  const auto before = renderer.Capture();

  PreviewRenderer preview;
  preview.direction = Vector3::Forward;
  preview.margin = 0.1f;
  const auto picture = preview.Render(model, 40);
  // The picture's middle and a place near its corner are both blue, so the square fills the
  // picture up to the margin.
  EXPECT_EQ(Color(picture->GetPixel(20, 20)), Color::Blue);
  EXPECT_EQ(Color(picture->GetPixel(5, 35)), Color::Blue);
  EXPECT_EQ(picture->GetPixel(1, 38).a, 0) << "free room around it";
  const auto after = renderer.Capture();
  EXPECT_TRUE(std::equal(before->Pixels().begin(), before->Pixels().end(), after->Pixels().begin()));
  // The square shows its edge to the viewer.
  auto& pose = model.AddComponent<RuntimePreviewRotationOverride>();
  // Turned by 80 degrees the flat square is cos 80 = 0.17 times as wide, so column 5 of 40 is left
  // clear.
  pose.euler = {0, 80, 0};
  EXPECT_EQ(preview.Render(model, 40)->GetPixel(5, 20).a, 0);
  pose.DestroyNow();
  // The tag takes the object out of previews while it is there; without it the square comes back.
  auto& tag = blue.Object().AddComponent<IgnoreRuntimePreviewGeneratorTag>();
  EXPECT_EQ(preview.Render(model, 8)->GetPixel(4, 4).a, 0);
  tag.DestroyNow();
  EXPECT_GT(preview.Render(model, 8)->GetPixel(4, 4).a, 0);
  blue.SetEnabled(false);
  EXPECT_EQ(preview.Render(model, 8)->GetPixel(4, 4).a, 0);
}

TEST_F(FlatStage, CamerasDrawIntoTargetsThatSpritesShow) {
  // Layer 3 is seen by the second camera alone, so green can reach the screen just by way of its
  // target.
  AddSquare(Color::Green, 0, 0).Object().SetLayer(3);
  auto& second = Add("Second", {0, 0, -10}).AddComponent<Camera>();
  second.target = std::make_shared<RenderTarget>(16, 16);
  second.orthographic = true;
  second.orthographicSize = 2;
  second.clear = Camera::Clear::Color;
  second.cullingMask = 1 << 3;
  Camera::Main()->cullingMask = 1;
  EXPECT_EQ(Middle(), Color::Black);

  auto& screen = AddSquare(Color::White, 0, 0);
  screen.sprite = std::make_shared<Sprite>(second.target, 1);
  EXPECT_EQ(Middle(), Color::Green);
  second.background = Color::Red;
  // Sees no layer at all, so the target holds nothing but the background.
  second.cullingMask = 0;
  second.Render();
  // Brings the drawn pixels back to where GetPixel reads them, so it has to follow Render.
  second.target->Read();
  EXPECT_EQ(Color(second.target->GetPixel(3, 3)), Color::Red);
}

// Buttons, texts and frames as the interface draws them.
class Panel : public QuadVisual {
 public:
  Bounds WorldBounds() const override { return {}; }
  bool IsOverlay() const override { return true; }
  void Draw(QuadBatch& batch) override {
    batch.AddRounded({40, 40, 420, 460}, 24, QuadColors::Vertical({1, 1, 1}, {0.9f, 0.94f, 1}));
    batch.AddRoundedFrame({40, 40, 420, 460}, 24, 3, {0.35f, 0.55f, 0.95f});
    float y = 480;
    // Each line goes down by 1.35 times its own size, so the large sizes do not run into the next
    // line.
    for (int size : {11, 13, 16, 22, 34, 60}) {
      batch.AddText(TextLayout("Ready, set, go! 0123", float(size)), {64, y}, {0.15f, 0.18f, 0.3f});
      y -= size * 1.35f;
    }
    const std::vector<TextRun> runs{{"Plain, ", 18},
                                    {"bold, ", 18, {.bold = true}},
                                    {"leaning, ", 18, {.italic = true}},
                                    {"mono, ", 18, {.mono = true}},
                                    {"gone", 18, {}, {1, 0.3f, 0.3f}, true}};
    batch.AddText(TextLayout(runs, {.width = 240}), {64, y - 10}, {0.2f, 0.2f, 0.2f});
    // A radius of 22 is half the height of 44, which gives fully round ends. The test asks for a
    // picture of this same rectangle, so the two must change together.
    batch.AddRounded({300, 60, 130, 44}, 22, Color(0.25f, 0.75f, 0.45f));
    batch.AddText(TextLayout("Play", 20, {.width = 130, .align = TextAlign::Center}, {.bold = true}),
                  {300, 94}, Color::White);
  }
};

TEST_F(FlatStage, OverlaysUseScreenPixels) {
  auto& panel = Add("Panel").AddComponent<Panel>();
  AddSquare(Color::Red, 0, 0);
  const auto picture = renderer.Capture();
  KeepToLookAt(*picture, "panel.png");
  // The corner's circle has its middle at (64, 64) and radius 24, while this pixel is 32.5 away
  // from it.
  EXPECT_EQ(picture->GetPixel(41, 41), (Color32{0, 0, 0, 255})) << "outside the round corner";
  EXPECT_GT(picture->GetPixel(450, 250).r, 230);
  // Calls Draw directly and keeps what falls into the button's rectangle. The pixel read below
  // lies to the left of the centred word, on plain green.
  const auto small =
      PreviewRenderer::Get().Render([&](QuadBatch& batch) { panel.Draw(batch); }, {300, 60, 130, 44}, 64);
  EXPECT_GT(small->GetPixel(10, 32).g, small->GetPixel(10, 32).r + 50) << "only the button";
  panel.Object().SetActive(false);
  EXPECT_EQ(Middle(), Color::Red);
}

}  // namespace
}  // namespace Engine
