#include "Editor/EditorLoader.h"

#include "Engine/Core/App.h"
#include "Engine/Scene/SceneManager.h"

namespace Kelbo {

static Engine::SceneManager& AllScenes() { return Engine::App::Current().scenes; }

Engine::Task<> EditorLoader::LoadSceneAsync(std::string scene) {
  if (_opening.IsSet() && !_opening.IsDone()) return _opening;
  if (AllScenes().Loaded().size() > 1) return Engine::FinishedTask();
  _opening = Open(std::move(scene));
  return _opening;
}

Engine::Task<> EditorLoader::Open(std::string scene) {
  const std::string below = AllScenes().Active().Path();
  const Engine::Task<> loading = AllScenes().LoadAdditive(scene);
  co_await loading;
  // Only now: a scene that cannot be loaded leaves the editor usable.
  _open = OpenScene{scene, below, {}};
  const std::vector<Engine::SceneObject*> roots = AllScenes().Find(below)->Roots();
  for (Engine::SceneObject* root : roots) {
    if (!root->IsActive()) continue;
    _open->disabledRootObjects.emplace_back(root);
    root->SetActive(false);
  }
  AllScenes().SetActive(*AllScenes().Loaded().back());
}

void EditorLoader::UnloadLastScene(std::shared_ptr<EditorLoaderAction> action) {
  _postUnloadAction = std::move(action);
  UnloadLastSceneAsync().Detach();
}

Engine::Task<> EditorLoader::UnloadLastSceneAsync() {
  if (!_open) throw Engine::MissingObjectError("No scene was opened above another.");
  const OpenScene closed = *std::exchange(_open, std::nullopt);
  const Engine::Task<> unloading = AllScenes().Unload(closed.path);
  co_await unloading;
  for (const auto& root : closed.disabledRootObjects)
    if (root) root->SetActive(true);
  AllScenes().SetActive(*AllScenes().Find(closed.below));
  onSceneUnloaded();
}

}  // namespace Kelbo
