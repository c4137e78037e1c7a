#include "Scenes/CreatorScenes.h"

#include "Editor/EditorLoaderActions.h"
#include "EditorUI/Creators/BlockCreator.h"
#include "EditorUI/Creators/SpriteCreator.h"
#include "EditorUI/EditorUIEvents.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Scene/Scene.h"

namespace Kelbo::Scenes {

static Engine::Ui AddScreen(Engine::Scene& scene, const char* name) {
  auto& camera = scene.Create("Camera").AddComponent<Engine::Camera>();
  camera.clear = Engine::Camera::Clear::Color;
  camera.cullingMask = 0;
  return Engine::Ui::Screen(scene, name);
}

void BuildBlockCreator(Engine::Scene& scene) {
  auto& creator = BlockCreator::AddTo(AddScreen(scene, "Block creator"));
  const auto loader = StateOf<EditorLoader>();
  const auto update = StateOf<UpdateBlocksEditorAction>();
  creator.onLeft.Add([loader] { loader->UnloadLastScene(nullptr); });
  creator.onPublished.Add([loader, update](const auto&, const auto&) { loader->UnloadLastScene(update); });
}

void BuildSpriteCreator(Engine::Scene& scene) {
  auto& creator = SpriteCreator::AddTo(AddScreen(scene, "Sprite creator"));
  const auto loader = StateOf<EditorLoader>();
  const auto update = StateOf<UpdateSpriteInstancesEditorAction>();
  creator.onLeft.Add([loader] { loader->UnloadLastScene(nullptr); });
  creator.onPublished.Add([loader, update](const auto& data, const auto& sheet) {
    update->SetUpdatedSprite(data.guid, data, sheet);
    StateOf<EditorUIEvents>()->onSpritePainted(data.guid);
    loader->UnloadLastScene(update);
  });
}

}  // namespace Kelbo::Scenes
