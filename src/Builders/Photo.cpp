#include "Builders/Photo.h"

#include "Engine/Core/App.h"
#include "Engine/Rendering/Light.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Rendering/PreviewRenderer.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/SceneManager.h"

namespace Kelbo {

std::shared_ptr<Engine::Sprite> TakePhoto(const std::vector<std::shared_ptr<Engine::Mesh>>& meshes,
                                          const std::vector<std::shared_ptr<Engine::Material>>& materials,
                                          const PhotoOptions& options) {
  Engine::SceneObject& object = Engine::App::Current().scenes.Active().Create("Piece");
  for (const auto& mesh : meshes) {
    auto& renderer = object.AddComponent<Engine::MeshRenderer>();
    renderer.mesh = mesh;
    renderer.materials = materials;
  }
  // Only counts where there is no sun yet.
  Engine::SceneObject& lamp = object.AddChild("Light");
  lamp.transform.SetEuler({50, -35, 0});
  lamp.AddComponent<Engine::Light>().castsShadows = false;
  Engine::PreviewRenderer camera;
  camera.direction = options.direction;
  auto photo = std::make_shared<Engine::Sprite>(camera.Render(object, options.size));
  object.DestroyNow();
  return photo;
}

}  // namespace Kelbo
