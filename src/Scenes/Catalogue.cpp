#include "Scenes/Catalogue.h"

#include "Engine/Core/App.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Scenes.h"
#include "Scenes/LoaderScene.h"

namespace Kelbo::Scenes {

void DeclareAll(Engine::App& app) {
  app.scenes.Declare(Loader, BuildLoader);
  app.scenes.Declare(Title, [](Engine::Scene&) {});
  app.scenes.Declare(CatchLoader, [](Engine::Scene&) {});
}

}  // namespace Kelbo::Scenes
