#include <gtest/gtest.h>

#include <filesystem>

#include "Engine/Core/App.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Rendering/ImageFile.h"
#include "Engine/Rendering/Light.h"
#include "Engine/Rendering/LineRenderer.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Rendering/ParticleSystem.h"
#include "Engine/Rendering/PreviewRenderer.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Engine/Rendering/Renderer.h"
#include "Engine/Rendering/SpriteRenderer.h"
#include "Engine/Rendering/WorldText.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {
namespace {

// Pictures to look at are kept here.
std::string PictureFolder() {
  const auto folder = std::filesystem::temp_directory_path() / "kelbo-test-pictures";
  std::filesystem::create_directories(folder);
  return folder.string() + "/";
}

class Playground : public testing::Test {
 protected:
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
    shown.materials = {std::make_shared<Material>(color)};
    return shown;
  }
  void FillToyWorld() {
    auto& camera = Add("Camera", {0, 4.2f, -9});
    camera.transform.SetEuler({20, 0, 0});
    camera.AddComponent<Camera>();
    auto& sun = Add("Sun");
    sun.transform.SetEuler({50, -35, 0});
    sun.AddComponent<Light>();

    AddMesh(Mesh::Box(), {0.55f, 0.8f, 0.42f}, {0, -0.5f, 12}, {60, 1, 60});
    const auto box = Mesh::RoundedBox(Vector3::One, 0.12f);
    const Color colors[] = {
        {0.95f, 0.36f, 0.34f}, {0.99f, 0.76f, 0.25f}, {0.3f, 0.62f, 0.95f}, {0.62f, 0.45f, 0.9f}};
    for (int i = 0; i < 4; ++i)
      AddMesh(box, colors[i], {i * 1.6f - 3.4f, 0.6f, i * 0.8f}, Vector3::One * 1.2f)
          .Object()
          .transform.SetEuler({0, i * 20.0f, 0});
    AddMesh(Mesh::Sphere(), {0.98f, 0.55f, 0.75f}, {2.9f, 0.8f, -1.2f}, Vector3::One * 1.6f);
    AddMesh(Mesh::Cylinder(), {0.5f, 0.36f, 0.26f}, {-5.5f, 1, 6}, {0.7f, 2, 0.7f});
    AddMesh(Mesh::Sphere(), {0.36f, 0.7f, 0.36f}, {-5.5f, 3, 6}, {3, 2.6f, 3});

    auto face = std::make_shared<Texture>(8, 8, Color32{255, 240, 120, 255});
    face->filter = TextureFilter::Point;
    for (auto [x, y] : {std::pair(2, 5), {5, 5}, {2, 2}, {3, 1}, {4, 1}, {5, 2}})
      face->SetPixel(x, y, {70, 50, 40, 255});
    face->Apply();
    auto& sprite = Add("Sprite", {-1.8f, 1.2f, -2.5f}).AddComponent<SpriteRenderer>();
    sprite.sprite = std::make_shared<Sprite>(face, 8);

    auto& line = Add("Line").AddComponent<LineRenderer>();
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
    sparks.GetTransform().SetEuler({-90, 0, 0});

    auto& text = Add("Text", {0, 5, 3}).AddComponent<WorldText>();
    text.text = "Hello, toy world! ÄÖÜ ∕ 123";
    text.size = 0.8f;
    text.style.bold = true;
  }

  App app{{.dataFolder = std::filesystem::temp_directory_path() / "kelbo-drawing", .randomSeed = 1}};
  Renderer& renderer = app.AddSystem<Renderer>(RendererOptions{.size = {960, 540}});
};

TEST_F(Playground, ShowsEverythingOfAToyWorld) {
  FillToyWorld();
  app.RunFrames(90);
  SaveScreenshot(PictureFolder() + "toy-world.png");
}

}  // namespace
}  // namespace Engine
