#include "Runtime/EntitySpriteGenerator.h"

#include <algorithm>

#include "Behaviours/InstanceSkin.h"
#include "Behaviours/InstanceSkinUI.h"
#include "Engine/Interface/Canvas.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Interface/OpacityGroup.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Rendering/PreviewRenderer.h"
#include "Engine/Rendering/QuadBatch.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Rendering/SpriteRenderer.h"
#include "Engine/Rendering/Visual.h"
#include "Runtime/Entity.h"
#include "Runtime/Instance.h"
#include "Runtime/InstanceFactory.h"

namespace Kelbo {

using Engine::Task;
using Engine::Vector3;

namespace {

// An instance that poses for its picture and then goes, even if that fails.
class Sitter {
 public:
  Sitter(InstanceFactory& factory, std::shared_ptr<Entity> entity, Engine::SceneObject& studio)
      : instance(&factory.CreateInstance(std::move(entity), {}, studio)), _factory(&factory) {
    instance->Object().SetActive(false);
  }
  Sitter(const Sitter&) = delete;
  ~Sitter() {
    if (_factory) _factory->DestroyInstance(instance.Get());
  }

  const Engine::Ref<Instance> instance;

 private:
  Engine::Ref<InstanceFactory> _factory;
};

// Shows an element although its screen is hidden at the moment.
class Unveiled {
 public:
  explicit Unveiled(const Engine::SceneObject& element) {
    for (Engine::SceneObject* parent = element.Parent(); parent; parent = parent->Parent())
      if (auto* group = parent->GetComponent<Engine::OpacityGroup>())
        _groups.emplace_back(group, std::exchange(group->alpha, 1.0f));
  }
  Unveiled(const Unveiled&) = delete;
  ~Unveiled() {
    for (const auto& [group, alpha] : _groups) group->alpha = alpha;
  }

 private:
  std::vector<std::pair<Engine::OpacityGroup*, float>> _groups;
};

}  // namespace

Task<> EntitySpriteGenerator::GenerateEntitySprites(std::vector<std::shared_ptr<Entity>> entities) {
  std::vector<Task<>> pictures;
  for (const auto& entity : entities) pictures.push_back(GenerateEntitySprite(entity));
  return Engine::WhenAll(pictures);
}

Task<> EntitySpriteGenerator::GenerateEntitySprite(std::shared_ptr<Entity> entity) {
  const Sitter sitter(*instanceFactory, entity, Object());
  const auto* skin = sitter.instance->GetProperty<InstanceSkin>();
  if (!skin) co_return;
  const Task<> loading = skin->ReloadTask();
  if (loading.IsSet()) co_await loading;
  sitter.instance->Object().SetActive(true);
  GenerateEntitySprite(*sitter.instance);
}

void EntitySpriteGenerator::GenerateEntitySprite(Instance& instance) {
  Entity& entity = instance.GetEntity();
  if (entity.Prototype() && entity.Prototype()->suppressIconGeneration) return;
  // Of one that alone is invisible, the picture of all would be empty.
  const auto visuals = instance.Object().AllInChildren<Engine::Visual>();
  if (!visuals.empty() && std::ranges::none_of(visuals, &Engine::Visual::IsEnabled)) return;
  Engine::Transform& transform = instance.Object().transform;
  const Vector3 scale = transform.LocalScale();
  const Engine::Quaternion rotation = transform.LocalRotation();
  transform.SetLocalScale(Vector3::One);
  // Whoever has a face shows it.
  const auto* skin = instance.GetProperty<InstanceSkin>();
  if (skin && skin->SkinPrefabAddress().starts_with("character/")) transform.SetEuler({0, 155, 0});
  // Flat ones are seen from the front, as they were painted.
  Engine::PreviewRenderer camera = Engine::PreviewRenderer::Get();
  const Engine::SceneObject* look = skin ? skin->CurrentSkinInstance() : nullptr;
  auto* flat = look ? look->GetInChildren<Engine::SpriteRenderer>() : nullptr;
  const bool isMirrored = flat && std::exchange(flat->flipX, false);
  if (flat) {
    transform.SetRotation(flat->GetTransform().Rotation().Inverse() * transform.Rotation());
    camera.direction = Vector3::Forward;
  }
  const auto picture = camera.Render(instance.Object(), spriteDimension);
  if (flat) flat->flipX = isMirrored;
  transform.SetLocalScale(scale);
  transform.SetLocalRotation(rotation);
  entity.UpdateGeneratedIcon(std::make_shared<Engine::Sprite>(picture));
}

void UIEntitySpriteGenerator::GenerateForInstance(Instance& instance) {
  const auto* skin = instance.GetProperty<InstanceSkinUI>();
  Engine::SceneObject* element = skin ? skin->CurrentSkinInstance() : nullptr;
  if (!element) throw Engine::MissingObjectError("There is nothing to show of " + instance.Name());
  Engine::InterfaceSystem::RebuildLayout(*element);
  const auto corners = Engine::RectTransform::GetOrAdd(*element).WorldCorners();
  Engine::Vector2 low = corners[0].XY(), high = low;
  for (const Vector3& corner : corners) {
    low = {std::min(low.x, corner.x), std::min(low.y, corner.y)};
    high = {std::max(high.x, corner.x), std::max(high.y, corner.y)};
  }
  const Engine::Vector2 room(padding, padding);

  // A canvas of its own draws nothing else.
  const Unveiled unveiled(*element);
  auto& canvas = element->AddComponent<Engine::Canvas>();
  canvas.ownOrder = true;
  const auto picture =
      Engine::PreviewRenderer::Get().Render([&](Engine::QuadBatch& batch) { canvas.Draw(batch); },
                                            {low - room, high - low + room * 2}, spriteDimension);
  canvas.DestroyNow();
  instance.GetEntity().UpdateGeneratedIcon(std::make_shared<Engine::Sprite>(picture));
}

}  // namespace Kelbo
