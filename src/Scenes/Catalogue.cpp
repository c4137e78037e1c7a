#include "Scenes/Catalogue.h"

#include "App/AccountScenes.h"
#include "App/MapScenes.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Scenes.h"
#include "Scenes/CreatorScenes.h"
#include "Scenes/EditorScene.h"
#include "Scenes/GalleryScene.h"
#include "Scenes/HomeScene.h"
#include "Scenes/LoaderScene.h"
#include "Scenes/PlayScene.h"
#include "Scenes/WorkshopScene.h"

namespace Kelbo::Scenes {

void DeclareAll(Engine::App& app) {
  app.scenes.Declare(Loader, BuildLoader);
  LoadMapData(app.assets);
  app.scenes.Declare(Play, BuildMapPlay);
  app.scenes.Declare(PlayLevel, BuildPlay);
  app.scenes.Declare(Title, BuildHome);
  app.scenes.Declare(Reset, BuildReset);
  app.scenes.Declare(EditorTitle, BuildHome);
  app.scenes.Declare(Edit, BuildEditor);
  app.scenes.Declare(BlockCreator, BuildBlockCreator);
  app.scenes.Declare(SpriteCreator, BuildSpriteCreator);
  app.scenes.Declare(EmailLogin, BuildEmailLogin);
  app.scenes.Declare("Scenes/MapList", BuildMapList);
  app.scenes.Declare("Scenes/MapGames", BuildMapGames);
  app.scenes.Declare("Scenes/MapPath", BuildMapPath);
  app.scenes.Declare("Scenes/MapEditor", BuildMapEditor);
  app.scenes.Declare("Scenes/Playtests", BuildPlaytests);
  app.scenes.Declare("Scenes/PlaytestNodes", BuildPlaytestNodes);
  app.scenes.Declare("Scenes/Diagnostics", BuildDiagnostics);
  app.scenes.Declare("Scenes/RuleBench", BuildRuleBench);
  app.scenes.Declare("Scenes/PropBench", BuildPropBench);
  app.scenes.Declare(Gallery, BuildGallery);
  app.scenes.Declare(Workshop, BuildWorkshop);
}

}  // namespace Kelbo::Scenes
