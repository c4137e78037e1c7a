#include "Content/SkinTemplates.h"

#include "Content/CustomSprite.h"
#include "Content/Cutout.h"
#include "Content/ModelEntityController.h"
#include "Content/SpritePlayer.h"
#include "Content/TextEntityController.h"
#include "Content/ToyShape.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Physics/Collider.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Rendering/SpriteRenderer.h"
#include "Engine/Rendering/Texture.h"
#include "Engine/Rendering/WorldText.h"
#include "Engine/Scene/Template.h"

namespace Kelbo {
namespace {

using Engine::SceneObject;
using Engine::Vector3;

constexpr auto helperColor = "#B98CFF", markerColor = "#FF8A5C", paper = "#FFFAF0";

// It can be touched, but stops nobody.
Engine::BoxCollider& AddTouchArea(SceneObject& object, Vector3 center, Vector3 size) {
  auto& box = object.AddComponent<Engine::BoxCollider>();
  box.SetCenter(center);
  box.SetSize(size);
  box.SetTrigger(true);
  return box;
}

Engine::WorldText& AddText(SceneObject& object, Vector3 place, float size, const std::string& text = "") {
  SceneObject& child = object.AddChild("Text");
  child.transform.SetLocalPosition(place);
  auto& label = child.AddComponent<Engine::WorldText>();
  label.text = text;
  label.size = size;
  label.style.bold = true;
  return label;
}

// Made with the first copy, as all copies share it.
Engine::Template::Builder Shapes(std::vector<ToyShape> shapes) {
  struct Parts {
    std::shared_ptr<Engine::Mesh> mesh;
    std::shared_ptr<Engine::Material> material = std::make_shared<Engine::Material>(Engine::Color::White);
  };
  return [=, parts = std::make_shared<Parts>()](SceneObject& object) {
    if (!parts->mesh) parts->mesh = BuildPaintedMesh(shapes, {});
    auto& renderer = object.AddChild("Shape").AddComponent<Engine::MeshRenderer>();
    renderer.mesh = parts->mesh;
    renderer.materials = {parts->material};
  };
}

// A pin in a ring on the ground.
Engine::Template::Builder Pin(const char* color) {
  const auto shapes = Shapes({Hoop(color, {0, .05f, 0}, {.8f, .1f, .8f}),
                              Tube(color, {0, .35f, 0}, {.3f, .6f, .3f}, .02f).Turn(180, 0, 0).Top(.1f),
                              Ball(color, {0, .75f, 0}, {.55f, .55f, .55f}, 16),
                              Ball(paper, {0, .75f, -.2f}, {.26f, .26f, .2f})});
  return [shapes](SceneObject& object) {
    shapes(object);
    AddTouchArea(object, {0, .5f, 0}, {.8f, 1, .8f});
  };
}

void BuildImage(SceneObject& object) {
  constexpr float bottom = 0.1f;
  SceneObject& picture = object.AddChild("Picture");
  picture.transform.SetLocalPosition({0, 0.5f + bottom, 0});
  picture.AddComponent<Engine::SpriteRenderer>();
  AddTouchArea(object, {0, 0.5f + bottom, 0}, {1, 1, 0.2f});
}

void BuildText(SceneObject& object) {
  auto& label = AddText(object, {0, 0.6f, 0}, 0.7f);
  auto& controller = object.AddComponent<TextEntityController>();
  controller.text = &label;
  controller.collider = &AddTouchArea(label.Object(), {}, Vector3::One);
}

void BuildSprite(SceneObject& object) {
  auto& picture = object.AddChild("Picture").AddComponent<Engine::SpriteRenderer>();
  auto& cutout = object.AddComponent<Cutout>();
  cutout.picture = &picture;
  cutout.side = &object.AddChild("Side");
  auto& player = object.AddComponent<SpritePlayer3D>();
  player.renderer = &picture;
  player.internalData = Engine::App::Current().assets.Find<SerializedSpriteData>("sprite/unpainted");
  auto& box = object.AddComponent<Engine::BoxCollider>();
  box.SetCenter({0, 0.5f, 0});
  box.SetSize({0.8f, 1, 0.8f});
}

// Stands where a player has yet to choose a picture.
void DeclareUnpaintedSprite(Engine::AssetStore& assets) {
  static constexpr std::string_view rows[] = {
      "................", "......####......", "....##oooo##....", "...#oooooooo#...",
      "..#oooooooooo#..", "..#oooooooooo#..", ".#ooo#oooo#ooo#.", ".#ooo#oooo#ooo#.",
      ".#oooooooooooo#.", ".#o--oo##oo--o#.", ".#oooooooooooo#.", "..#oooooooooo#..",
      "..#oooooooooo#..", "...##oooooo##...", ".....######.....", "................"};
  constexpr int size = 16;
  auto sheet = std::make_shared<Engine::Texture>(size, size, Engine::Color32{0, 0, 0, 0});
  sheet->filter = Engine::TextureFilter::Point;
  for (int y = 0; y < size; ++y)
    for (int x = 0; x < size; ++x) {
      const char dot = rows[y][size_t(x)];
      if (dot == '#') sheet->SetPixel(x, size - 1 - y, {67, 48, 122, 255});
      if (dot == 'o') sheet->SetPixel(x, size - 1 - y, {176, 156, 255, 255});
      if (dot == '-') sheet->SetPixel(x, size - 1 - y, {255, 150, 190, 255});
    }
  assets.Declare<SerializedSpriteData>("sprite/unpainted", [&](auto& made) { made.spriteSheet = sheet; });
}

}  // namespace

void DeclareSkinTemplates(Engine::AssetStore& assets) {
  DeclareUnpaintedSprite(assets);
  const auto declare = [&](const char* address, Engine::Template::Builder builder) {
    assets.Declare<Engine::Template>(address, [&](auto& made) { made.builder = std::move(builder); });
  };
  declare("skin/image", BuildImage);
  declare("skin/text", BuildText);
  declare("skin/helper", Pin(helperColor));
  declare("skin/marker", [pin = Pin(markerColor)](SceneObject& object) {
    pin(object);
    AddText(object, {0, 1.3f, 0}, 0.35f).facesViewer = true;
  });
  declare("skin/sprite", BuildSprite);
  const Engine::Template::Builder placeholder =
      [box = Shapes({Box("#AEB6CC", {0, .4f, 0}, {.8f, .8f, .8f}, .14f)})](SceneObject& object) {
        box(object);
        AddText(object, {0, 0.4f, -0.42f}, 0.6f, "?");
        AddTouchArea(object, {0, 0.4f, 0}, Vector3::One * 0.8f);
      };
  declare("skin/placeholder", placeholder);
  declare("skin/model", [placeholder](SceneObject& object) {
    auto& controller = object.AddComponent<ModelEntityController>();
    controller.placeholder = &object.AddChild("Placeholder");
    controller.shapeContainer = &object.AddChild("Shapes");
    placeholder(*controller.placeholder);
  });
}

}  // namespace Kelbo
