#include "Scenes/Catalogue.h"

#include "Engine/Core/App.h"
#include "Engine/Scene/SceneManager.h"

namespace Kelbo::Scenes {

void DeclareAll(Engine::App& app) {
  app.scenes.Declare("Scenes/Main/Loader", [](Engine::Scene&) {});
  app.scenes.Declare("Scenes/Main/CatchLoader", [](Engine::Scene&) {});
}

}  // namespace Kelbo::Scenes
