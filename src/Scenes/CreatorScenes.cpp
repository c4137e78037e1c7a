#include "Scenes/CreatorScenes.h"

#include "EditorUI/Creators/BlockCreator.h"
#include "EditorUI/Creators/SpriteCreator.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Scene/Scene.h"

namespace Kelbo::Scenes {

static Engine::Ui AddScreen(Engine::Scene& scene, const char* name) {
  auto& camera = scene.Create("Camera").AddComponent<Engine::Camera>();
  camera.clear = Engine::Camera::Clear::Color;
  camera.cullingMask = 0;
  return Engine::Ui::Screen(scene, name);
}

void BuildBlockCreator(Engine::Scene& scene) { BlockCreator::AddTo(AddScreen(scene, "Block creator")); }

void BuildSpriteCreator(Engine::Scene& scene) { SpriteCreator::AddTo(AddScreen(scene, "Sprite creator")); }

}  // namespace Kelbo::Scenes
