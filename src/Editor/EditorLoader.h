#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "Engine/Core/Event.h"
#include "Engine/Core/Task.h"
#include "Engine/Scene/SceneObject.h"
#include "Foundation/StatefulObject.h"

namespace Kelbo {

class EditorLoaderActionHandler;

// Brings into the editor what another scene made.
class EditorLoaderAction : public StatefulObject {
 public:
  virtual void Run(EditorLoaderActionHandler& context) = 0;
};

// Opens the workshops above the editor. The scene below is switched off meanwhile,
// so the edited game stays open; its components see a disable and an enable.
//
//   loader->LoadScene(Scenes::BlockCreator);
//   loader->UnloadLastScene(action);  // or null, where nothing was made
class EditorLoader final : public StatefulObject {
 public:
  // The scene below is on again.
  Engine::Event<> onSceneUnloaded;

  // One at a time: while another one opens or is open, this does nothing.
  void LoadScene(std::string scene) { LoadSceneAsync(std::move(scene)).Detach(); }
  Engine::Task<> LoadSceneAsync(std::string scene);
  void UnloadLastScene(std::shared_ptr<EditorLoaderAction> action);
  // Fails where no scene was opened.
  Engine::Task<> UnloadLastSceneAsync();

  // Null for none.
  const std::shared_ptr<EditorLoaderAction>& PostUnloadAction() const { return _postUnloadAction; }
  void ClearPostActions() { _postUnloadAction = nullptr; }

 private:
  Engine::Task<> Open(std::string scene);

  struct OpenScene {
    std::string path;
    std::string below;  // the path of the one that it covers
    std::vector<Engine::Ref<Engine::SceneObject>> disabledRootObjects;
  };
  std::optional<OpenScene> _open;
  Engine::Task<> _opening;
  std::shared_ptr<EditorLoaderAction> _postUnloadAction;
};

}  // namespace Kelbo
