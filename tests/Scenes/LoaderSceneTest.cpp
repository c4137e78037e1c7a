#include <gtest/gtest.h>

#include "Database/Loader.h"
#include "Database/RegisterDatabase.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Scenes.h"
#include "Main/LaunchProfile.h"
#include "Scenes/Catalogue.h"

namespace Kelbo {
namespace {

TEST(LoaderSceneTest, EveryKindOfAppGoesToItsHome) {
  // An app about the map starts with its first game.
  for (const auto& [target, first] : {std::pair(KelboBuildTarget::Player, Scenes::Title),
                                      std::pair(KelboBuildTarget::Single, Scenes::PlayLevel),
                                      std::pair(KelboBuildTarget::Currency, Scenes::Play)}) {
    Engine::App app;
    RegisterDatabase(app.assets);  // the map names some of its kinds
    app.assets.Get<SelectedBuildTarget>()->target = target;
    app.scenes.SetBuildIndices(LaunchProfile::Named("creator").scenes);
    Scenes::DeclareAll(app);
    app.scenes.Load(0);
    app.RunFrame();
    EXPECT_EQ(app.scenes.Active().Path(), Scenes::Loader);
    app.RunFrame();
    EXPECT_EQ(app.scenes.Active().Path(), first);
  }
}

}  // namespace
}  // namespace Kelbo
