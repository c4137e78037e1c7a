#include <gtest/gtest.h>

#include "Behaviours/InstanceSkin.h"
#include "Database/CurrentGame.h"
#include "Editor/GameEditor.h"
#include "Editor/OpenGame.h"
#include "Editor/PaletteData.h"
#include "Editor/SelectedInstanceData.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/Guid.h"
#include "Engine/Core/TemporaryFolder.h"
#include "Engine/Scene/SceneManager.h"
#include "Runtime/Instance.h"
#include "Runtime/RoomManager.h"
#include "tests/Editor/EditorGame.h"

// One part of the editor changes what another one holds.
namespace Kelbo {
namespace {

using Engine::Vector3;

Vector3 On(int x, int z) { return {float(x) + 0.5f, 0, float(z) + 0.5f}; }

// The game is tried out, its coin is taken, and the window closes after what `happens`.
void ExpectCoinIsKept(const std::function<void(EditorGame&)>& happens) {
  const Engine::TemporaryFolder folder;
  std::string guid;
  {
    EditorGame game(folder.path);
    guid = game.app.assets.Get<CurrentGame>()->Guid();
    game.TapButton("Things");
    game.TakeNew("Coin");
    game.Tap(On(2, 0));
    game.TapButton("Try it");
    game.Run(1);
    game.Rooms().CurrentWorld()->RemoveInstances(game.All("Coin").at(0)->GetEntity());
    happens(game);
  }
  EditorGame game(folder.path, guid, "drafts");
  EXPECT_EQ(game.All("Coin").size(), 1u);
}

TEST(MeanwhileTest, AWindowClosedDuringATestKeepsTheGame) {
  ExpectCoinIsKept([](EditorGame&) {});
}

// Whoever saves during a test saves what was built, not what is played.
TEST(MeanwhileTest, ATestIsNeverSaved) {
  ExpectCoinIsKept([](EditorGame& game) {
    game.app.assets.Get<OpenGame>()->Save().Detach();
    game.Run(1);
  });
}

TEST(MeanwhileTest, TheChosenThingIsNoOtherWhenTheListShrinks) {
  EditorGame game;
  game.TapButton("Things");
  game.TakeNew("Coin");
  game.Tap(On(2, 0));
  game.TakeNew("Spikes");
  const auto palette = game.app.assets.Get<EntityPaletteData>();
  const auto chosen = palette->SelectedEntity();
  // The first in the list loses its looks, and so its place.
  Instance& coin = *game.All("Coin").at(0);
  const std::shared_ptr<Entity> changed = palette->PossibleEntities().at(1);
  ASSERT_EQ(changed.get(), &coin.GetEntity());
  game.Selection().SetInstance(coin, true);
  game.Run(0.2f);
  const Entity::States states = changed->Properties();
  for (const auto& state : states)
    if (std::dynamic_pointer_cast<SkinProperty>(state->GetProperty()))
      game.app.scenes.FindFirst<GameEditor>()->DeleteRule(*changed, state);
  game.TapButton("Done");
  EXPECT_EQ(palette->SelectedEntity(), chosen);
  game.Tap(On(-2, 0));
  EXPECT_EQ(game.All("Spikes").size(), 1u);
}

TEST(MeanwhileTest, AThingThatIsNowhereStaysOpenAfterATest) {
  EditorGame game;
  game.TapButton("Things");
  game.TakeNew("Coin");
  const auto palette = game.app.assets.Get<EntityPaletteData>();
  const auto coin = palette->SelectedEntity();
  palette->EditEntity(palette->SelectedEntityIndex());
  game.Run(0.5f);
  game.TapButton("Try it");
  game.Run(1);
  game.TapButton("edit");
  game.Run(0.5f);
  ASSERT_TRUE(game.Selection().GetInstance());
  EXPECT_EQ(&game.Selection().GetEntity(), coin.get());
}

}  // namespace
}  // namespace Kelbo
