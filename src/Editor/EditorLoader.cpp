#include "Editor/EditorLoader.h"

#include "Engine/Core/App.h"
#include "Engine/Scene/SceneManager.h"

namespace Kelbo {

static Engine::SceneManager& AllScenes() { return Engine::App::Current().scenes; }

Engine::Task<> EditorLoader::LoadSceneAsync(std::string scene) {
  const std::string below = AllScenes().Active().Path();
  const Engine::Task<> loading = AllScenes().LoadAdditive(scene);
  co_await loading;
  // Only now: a scene that cannot be loaded leaves the editor usable.
  SceneState& state = _sceneStack.emplace_back(SceneState{below, {}});
  const std::vector<Engine::SceneObject*> roots = AllScenes().Find(below)->Roots();
  for (Engine::SceneObject* root : roots) {
    if (!root->IsActive()) continue;
    state.disabledRootObjects.emplace_back(root);
    root->SetActive(false);
  }
  AllScenes().SetActive(*AllScenes().Loaded().back());
}

void EditorLoader::UnloadLastScene(std::shared_ptr<EditorLoaderAction> action) {
  _postUnloadAction = std::move(action);
  UnloadLastSceneAsync().Detach();
}

Engine::Task<> EditorLoader::UnloadLastSceneAsync() {
  if (_sceneStack.empty()) throw Engine::MissingObjectError("No scene was opened above another.");
  const std::string top = AllScenes().Active().Path();
  const SceneState state = std::move(_sceneStack.back());
  _sceneStack.pop_back();
  const Engine::Task<> unloading = AllScenes().Unload(top);
  co_await unloading;
  for (const auto& root : state.disabledRootObjects)
    if (root) root->SetActive(true);
  AllScenes().SetActive(*AllScenes().Find(state.scene));
  onSceneUnloaded();
}

}  // namespace Kelbo
