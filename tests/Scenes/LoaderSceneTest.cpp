#include <gtest/gtest.h>

#include "Engine/Core/App.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Scenes.h"
#include "Main/LaunchProfile.h"
#include "Scenes/Catalogue.h"

namespace Kelbo {
namespace {

TEST(LoaderSceneTest, TheCreationAppGoesToItsHome) {
  Engine::App app;
  app.scenes.SetBuildIndices(LaunchProfile::Named("creator").scenes);
  Scenes::DeclareAll(app);
  app.scenes.Load(0);
  app.RunFrame();
  EXPECT_EQ(app.scenes.Active().Path(), Scenes::Loader);
  app.RunFrame();
  EXPECT_EQ(app.scenes.Active().Path(), Scenes::Title);
}

}  // namespace
}  // namespace Kelbo
