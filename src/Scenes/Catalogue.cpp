#include "Scenes/Catalogue.h"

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
  app.scenes.Declare(Play, BuildPlay);
  app.scenes.Declare(PlayLevel, BuildPlay);
  app.scenes.Declare(Title, BuildHome);
  app.scenes.Declare(Reset, BuildReset);
  app.scenes.Declare(EditorTitle, BuildHome);
  app.scenes.Declare(Edit, BuildEditor);
  app.scenes.Declare(BlockCreator, BuildBlockCreator);
  app.scenes.Declare(SpriteCreator, BuildSpriteCreator);
  app.scenes.Declare(Gallery, BuildGallery);
  app.scenes.Declare(Workshop, BuildWorkshop);
}

}  // namespace Kelbo::Scenes
