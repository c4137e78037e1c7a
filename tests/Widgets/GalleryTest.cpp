#include "Engine/Core/App.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Scenes.h"
#include "Main/StartRuntime.h"
#include "Scenes/Catalogue.h"
#include "tests/Widgets/ScreenCheck.h"

namespace Kelbo {
namespace {

TEST(GalleryTest, EveryPieceFitsInEachShape) {
  Engine::App app;
  StartRuntime(app);
  Scenes::DeclareAll(app);
  app.scenes.Load(Scenes::Gallery);
  EXPECT_THAT(ScreenCheck(app, "gallery").InAllShapes(), testing::IsEmpty());
}

}  // namespace
}  // namespace Kelbo
