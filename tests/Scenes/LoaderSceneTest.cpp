#include <gtest/gtest.h>

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Loader.h"
#include "Foundation/Scenes.h"
#include "Main/LaunchProfile.h"
#include "Scenes/Catalogue.h"

namespace Kelbo {
namespace {

// The map of games may still be empty on the first launch.
TEST(LoaderSceneTest, EveryKindOfAppGoesToItsHome) {
  for (auto target : {KelboBuildTarget::Player, KelboBuildTarget::Single, KelboBuildTarget::Currency}) {
    Engine::App app;
    app.assets.Get<SelectedBuildTarget>()->target = target;
    app.scenes.SetBuildIndices(LaunchProfile::Named("creator").scenes);
    Scenes::DeclareAll(app);
    app.scenes.Load(0);
    app.RunFrame();
    EXPECT_EQ(app.scenes.Active().Path(), Scenes::Loader);
    app.RunFrame();
    EXPECT_EQ(app.scenes.Active().Path(), Scenes::Title);
  }
}

}  // namespace
}  // namespace Kelbo
