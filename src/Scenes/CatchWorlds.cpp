#include "Scenes/CatchWorlds.h"

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Math/Random.h"
#include "Engine/Rendering/SpriteRenderer.h"
#include "Engine/Scene/Template.h"

namespace Kelbo::Scenes {
namespace {

constexpr float meadowSize = 40;

void AddPicture(Engine::SceneObject& world, const char* icon, const Engine::Color& color,
                const Engine::Vector2& place, float size) {
  Engine::SceneObject& object = world.AddChild(icon);
  object.transform.SetLocalPosition(Engine::Vector3(place));
  auto& picture = object.AddComponent<Engine::SpriteRenderer>();
  picture.sprite = Engine::App::Current().assets.Get<Engine::Sprite>(std::string("icon/") + icon);
  picture.color = color;
  object.transform.SetLocalScale(Engine::Vector3::One * (size / picture.sprite->Size().y));
}

void BuildMeadow(Engine::SceneObject& world) {
  auto& ground = world.AddChild("Ground").AddComponent<Engine::SpriteRenderer>();
  ground.sprite = std::make_shared<Engine::Sprite>(std::make_shared<Engine::Texture>(4, 4), 4 / meadowSize);
  ground.color = {0.36f, 0.55f, 0.34f};
  ground.sortingOrder = -10;

  Engine::Random random(7);
  const auto place = [&] {
    const float edge = meadowSize / 2 - 1;
    return Engine::Vector2(random.Range(-edge, edge), random.Range(-edge, edge));
  };
  for (int i = 0; i < 220; ++i) AddPicture(world, "leaf", {0.3f, 0.48f, 0.3f}, place(), 0.35f);
  for (int i = 0; i < 90; ++i)
    AddPicture(world, "flower", i % 2 ? Engine::Color(1, 0.84f, 0.4f) : Engine::Color(0.95f, 0.7f, 0.78f),
               place(), 0.3f);
}

}  // namespace

void DeclareCatchWorlds(Engine::AssetStore& assets) {
  assets.Declare<Engine::Template>("Catch meadow",
                                   [](Engine::Template& world) { world.builder = BuildMeadow; });
}

}  // namespace Kelbo::Scenes
