#include <gtest/gtest.h>

#include "Behaviours/SkinKinds.h"
#include "Database/CurrentGame.h"
#include "Editor/GameEditor.h"
#include "Editor/OpenGame.h"
#include "Editor/PaletteData.h"
#include "Editor/SelectedInstanceData.h"
#include "Editor/WorldGrid.h"
#include "EditorUI/InstanceTooltips.h"
#include "EditorUI/Workshop/WorkshopStage.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Audio/AudioSource.h"
#include "Engine/Input/ScriptedInput.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Scenes.h"
#include "Runtime/GameController.h"
#include "Runtime/Instance.h"
#include "Runtime/NavigationRebuilder.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuleBase.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/WorldRaycaster.h"
#include "Runtime/WorldTemplate.h"
#include "Storage/GameData.h"
#include "tests/Editor/EditorGame.h"

// What one place leaves behind for the next.
namespace Kelbo {
namespace {

using Engine::Vector3;

constexpr auto GhostNight = "3b8e7a52-94d1-4c0d-bf1a-7d5e90c46a02";

void OpenAnew(EditorGame& game, const char* guid) {
  game.app.assets.Get<CurrentGame>()->Open({guid, "drafts"});
  game.app.scenes.Load(Scenes::Edit).Detach();
  game.Run(0.1f);
  ASSERT_TRUE(game.RunUntil([&] { return !game.Rooms().GetWorlds().empty(); }));
  game.Run(0.3f);
}

TEST(VisitsTest, NightEndsWithItsGame) {
  EditorGame game({}, GhostNight);
  const auto& world = Engine::RenderWorld::Get();
  const Engine::Color day = Engine::Environment().ambientSky;
  game.Rooms().SetAmbientLightIntensity(0.25f);
  // Models are built by daylight.
  OpenWorkshop("");
  ASSERT_TRUE(game.RunUntil([&] { return game.app.scenes.FindFirst<WorkshopStage>() != nullptr; }));
  EXPECT_EQ(world.environment.ambientSky, day);
  game.app.scenes.FindFirst<WorkshopStage>()->ExitWithoutSaving();
  game.Run(0.5f);
  EXPECT_LT(world.environment.ambientSky.r, day.r / 2);
  OpenAnew(game, "9d1f7c3e-0000-4000-8000-000000000007");
  EXPECT_EQ(world.environment.ambientSky, day);
}

TEST(VisitsTest, ALockedPlaneLooksLocked) {
  EditorGame game;
  const auto plane = game.app.assets.Get<PaintPlaneState>();
  game.TapButton("paint");
  game.TapButton("unlock");
  EXPECT_TRUE(plane->IsLocked());
  OpenAnew(game, "9d1f7c3e-0000-4000-8000-000000000008");
  game.TapButton("paint");
  game.TapButton("lock");
  EXPECT_FALSE(plane->IsLocked());
}

TEST(VisitsTest, TheWorldSoundsOnlyWhileItsSoundIsSet) {
  EditorGame game;
  const auto plays = [&] {
    const auto& audio = game.Rooms().audio;
    return audio->soundMusic->IsPlaying() || audio->soundAmbience->IsPlaying();
  };
  EXPECT_FALSE(plays());
  game.TapButton("cloud");
  game.Run(0.3f);
  const auto& abilities = game.Selection().Abilities();
  const auto sound =
      std::ranges::find(abilities, "World sound", [](const auto& ability) { return ability->Title(); });
  ASSERT_NE(sound, abilities.end());
  game.Selection().SelectRule(int(sound - abilities.begin()), true);
  game.Run(0.5f);
  EXPECT_TRUE(plays());
  game.TakePicture("world-sound");
  // Another piece takes the place of the first, and is no louder.
  const auto& music = game.Rooms().audio->soundMusic;
  const auto clips = game.app.assets.Get<AudioLibrary>()->GetClips(AudioLibrary::AssetType::Music);
  const auto other = std::ranges::find_if(clips, [&](const auto& clip) { return clip != music->clip; });
  game.TapButton("Music");
  game.Run(0.3f);
  game.TapButton((*other)->name);
  game.Run(0.5f);
  EXPECT_EQ(music->clip, *other);
  EXPECT_EQ(game.CountSounds((*other)->name), 1);
  Engine::ScriptedInput(game.app.System<Engine::Input>()).Press(Engine::Key::Escape).Finish();
  game.Run(0.5f);
  EXPECT_FALSE(plays());
}

TEST(VisitsTest, WaysAreMadeForTestsOnly) {
  EditorGame game;
  int rebuilds = 0;
  game.app.assets.Get<NavigationRebuilderReference>()->Reference()->onRebuild.Add([&] { ++rebuilds; });
  game.TapButton("Stone");
  game.Tap(Vector3(2.5f, 0, 2.5f));
  EXPECT_EQ(rebuilds, 0);
  game.TapButton("Try it");
  ASSERT_TRUE(game.RunUntil([&] { return rebuilds > 0; }));
  game.TapButton("edit");
  rebuilds = 0;
  game.TapButton("Stone");
  game.Tap(Vector3(3.5f, 0, 2.5f));
  EXPECT_EQ(rebuilds, 0);
}

// Held in the palette, a thing can be changed although none of it stands in the world.
TEST(VisitsTest, WhatStandsInForAThingShowsItsChanges) {
  EditorGame game;
  GameEditor& editor = *game.app.scenes.FindFirst<GameEditor>();
  game.TapButton("Things");
  const auto tree = editor.CreateEntity(*game.app.assets.Get<Entity>("Scenery"));
  const auto palette = game.app.assets.Get<EntityPaletteData>();
  palette->EditEntity(palette->SelectedEntityIndex());
  ASSERT_TRUE(game.RunUntil([&] { return game.Selection().GetInstance() != nullptr; }));
  game.Run(0.5f);
  game.TakePicture("stand-in");
  const Engine::Ref<Instance> shown = game.Selection().GetInstance();
  EXPECT_TRUE(tree->spawnClip);
  const auto before = tree->GetIcon();
  // Another look.
  const auto text = game.app.assets.Get<SkinProperty>("SkinText");
  const auto adding = editor.AddProperty(text, shown);
  ASSERT_TRUE(game.RunUntil([&] { return adding.IsDone(); }));
  EXPECT_FALSE(adding.HasFailed());
  ASSERT_TRUE(shown);
  EXPECT_TRUE(text->GetInstanceProperty(*shown));
  game.Selection().Reload(true, false);
  game.Run(0.5f);
  game.TakePicture("stand-in-text");
  // After a test it is still the same thing.
  auto& controller = *game.app.assets.Get<GameControllerReference>()->Reference();
  game.TapButton("Try it");
  ASSERT_TRUE(game.RunUntil([&] { return controller.IsRunning(); }));
  game.TapButton("edit");
  game.Run(0.5f);
  ASSERT_TRUE(game.Selection().GetInstance());
  EXPECT_EQ(game.Selection().GetEntity().guid, tree->guid) << game.Selection().GetEntity().entityName;
  game.TapButton("Done");
  game.Run(0.5f);
  game.TakePicture("stand-in-done");
  EXPECT_NE(tree->GetIcon(), before);
  EXPECT_EQ(game.Complaints(), "");
}

TEST(VisitsTest, ThingsOfEachWorldHaveSigns) {
  EditorGame game;
  auto& grid = *game.app.scenes.FindFirst<WorldGrid>();
  grid.AddWorld({1, 0}, *game.app.assets.Get<WorldTemplateCollection>()->templates.front());
  game.TapButton("Things");
  grid.ChangeToWorld({1, 0});
  game.Run(0.2f);
  EXPECT_EQ(game.All("Portal").size(), 1u);
  EXPECT_EQ(game.app.scenes.FindAll<InstanceTooltip>(true).size(), 1u);
}

TEST(VisitsTest, PicturesOfSingleThingsComeAlong) {
  EditorGame game;
  GameEditor& editor = *game.app.scenes.FindFirst<GameEditor>();
  const auto painting = editor.CreateEntity(*game.app.assets.Get<Entity>("Painting"));
  editor.SpawnInstance(painting, {2, 0, 2});
  Instance& other = editor.SpawnInstance(painting, {4, 0, 2});
  InstanceDescriptor descriptor = editor.GetDescriptorForInstance(other);
  const auto kind = game.app.assets.Get<Property>("SkinSprite");
  auto own = ParameterUtils::Clone(*painting->GetPropertyState(*kind)->ParametersValues().front());
  own->SetValue(RuleValue::Create(std::string("a-sprite")));
  descriptor.overrides.emplace_back(kind->guid, std::move(own));
  editor.ListFor(*painting).AddOrUpdateInstance(descriptor);
  const auto saving = game.app.assets.Get<OpenGame>()->Save();
  ASSERT_TRUE(game.RunUntil([&] { return saving.IsDone(); }));
  EXPECT_EQ(game.app.assets.Get<CurrentGame>()->GetGameData()->sprites, std::vector<std::string>{"a-sprite"});
}

}  // namespace
}  // namespace Kelbo
