#include "Behaviours/InstanceSkin.h"
#include "Database/CurrentGame.h"
#include "Editor/OpenGame.h"
#include "Editor/PaletteData.h"
#include "Editor/SelectedInstanceData.h"
#include "Engine/Interface/Label.h"
#include "Runtime/RuleBase.h"
#include "Runtime/WorldTemplate.h"
#include "Storage/GameData.h"
#include "tests/Editor/AbilityPlay.h"

// Makers get to everything that they placed, and what they make never depends on which world is open.
namespace Kelbo {
namespace {

class Reach : public Play {
 public:
  Reach() : Play(grounds[0]) { game.TapButton("Things"); }

  // Everything in the library, and each kind of look.
  std::vector<EntityPtr> TakeAll() {
    std::vector<EntityPtr> things;
    for (const auto& prototype : editor.library->prototypes)
      if (prototype->categoryID && !prototype->HasProperty<PropertyTagUI>())
        things.push_back(editor.CreateEntity(*prototype));
    for (const auto& look : editor.library->GetRuntimes<SkinProperty>()) {
      if (look->DependsOn(*game.app.assets.Get<PropertyTagUI>())) continue;
      things.push_back(Take("Crate"));
      things.back()->entityName = look->Title();
      const auto learning = editor.Teach(things.back(), look);
      game.RunUntil([&] { return learning.IsDone(); });
    }
    return things;
  }
  void ForgetAll(const EntityPtr& thing) {
    for (const auto& ability : thing->GetRules())
      if (ability->CanDelete() && thing->HasProperty(*ability->State()->GetProperty()))
        editor.ForgetAbility(thing, ability->State());
  }
  // As it is when the game was opened again.
  It PutAnew(const EntityPtr& thing) {
    Instance& first = editor.SpawnInstance(thing, middle + Vector3(2, 0, 0));
    const InstanceDescriptor descriptor = editor.GetDescriptorForInstance(first);
    editor.stage->DestroyImmediate(first);
    Instance& placed = editor.stage->CreateInstance(thing, descriptor);
    editor.tooltipManager->AddTooltip(placed, false);
    game.Run(0.2f);
    return &placed;
  }
};

TEST(ReachTest, AllThatWasPlacedCanBeOpenedAndErased) {
  Reach reach;
  EditorGame& game = reach.game;
  const std::vector<EntityPtr> things = reach.TakeAll();
  EXPECT_GT(things.size(), 20u);
  for (const EntityPtr& thing : things)
    for (const bool isBare : {false, true}) {
      SCOPED_TRACE(thing->Title() + (isBare ? " without abilities" : ""));
      if (isBare) reach.ForgetAll(thing);
      const It it = reach.PutAnew(thing);
      const Vector3 body = it->GetTransform().Position() + Vector3::Up * 0.4f;
      game.Hold(body, 0.6f);
      EXPECT_EQ(game.Selection().GetInstance(), it.Get());
      if (game.Selection().GetInstance()) game.TapButton("Done");
      game.app.assets.Get<EntityPaletteData>()->SelectEntity(0);  // the eraser
      game.Tap(body);
      EXPECT_FALSE(it);
      if (it) reach.editor.DeleteInstance(*it);
    }
  EXPECT_EQ(game.Complaints(), "");
}

TEST(ReachTest, AWeaponWorksInWhicheverWorldItWasMade) {
  Play play(grounds[0]);
  EditorGame& game = play.game;
  auto& grid = *game.app.scenes.FindFirst<WorldGrid>(true);
  grid.AddWorld({1, 0}, *game.app.assets.Get<WorldTemplateCollection>()->templates.front());
  grid.ChangeToWorld({1, 0});
  game.Run(0.1f);
  ASSERT_TRUE(game.All("Hero").empty());
  const EntityPtr sword = play.Take("Scenery"), slime = play.Take("Slime");
  play.Teach(sword, "WeaponMelee");
  EXPECT_EQ(game.All("Attack button").size(), 1u);
  game.TapButton("Try it");
  ASSERT_TRUE(game.RunUntil([&] { return play.controller.IsRunning(); }));
  game.Run(0.5f);
  play.Touch(play.Place(sword));
  play.PutHero(play.middle);
  Instance& victim = play.Run().Spawn(slime, play.middle + play.Player().GetTransform().Forward() * 1.5f);
  const It hit = &victim;
  const float before = Play::HealthOf(victim);
  play.Press(Engine::Key::E);
  play.Wait(0.4f);
  EXPECT_TRUE(!hit || Play::HealthOf(*hit) < before);
  EXPECT_EQ(game.Complaints(), "");
}

// Where it had been made in another world than the hero's, he never learned to use it.
TEST(ReachTest, WeaponsOfOlderDraftsGetTheirButtonOnce) {
  const Engine::TemporaryFolder folder;
  std::string guid;
  const auto wield = [] { return EntitySettings::FindKind("Wield"); };
  const auto heroOf = [](const EditorGame& game) {
    return game.app.assets.Get<RuntimeLibrary>()->entities.GetFirstWithProperty<PropertyTagPlayer>();
  };
  const auto save = [](EditorGame& game) {
    const auto saving = game.app.assets.Get<OpenGame>()->Save();
    ASSERT_TRUE(game.RunUntil([&] { return saving.IsDone(); }));
  };
  {
    EditorGame game(folder.path);
    guid = StateOf<CurrentGame>()->Guid();
    const auto sword =
        game.app.scenes.FindFirst<GameEditor>()->AddEntity(*game.app.assets.Get<Entity>("Scenery"));
    sword->AddProperty(EntitySettings::FindKind("WeaponMelee"));
    StateOf<CurrentGame>()->GetGameData()->isMended = false;  // which they did not know
    save(game);
  }
  {
    EditorGame game(folder.path, guid, "drafts");
    EXPECT_EQ(game.All("Attack button").size(), 1u);
    const EntityPtr hero = heroOf(game);
    ASSERT_TRUE(hero->HasProperty(*wield()));
    EXPECT_EQ(game.Complaints(), "");
    hero->RemoveProperty(*wield());
    save(game);
  }
  EXPECT_FALSE(heroOf(EditorGame(folder.path, guid, "drafts"))->HasProperty(*wield()))
      << "its maker wants it so";
}

// Of those that one does not see, too, wherever one looks from.
TEST(ReachTest, WhoWaitsForAllReadsThatSomeAreInOtherWorlds) {
  Play play(grounds[0]);
  EditorGame& game = play.game;
  const EntityPtr coin = play.Take("Coin"), door = play.Take("Door");
  play.editor.SpawnInstance(coin, play.middle + Vector3(-3, 0, 0));
  auto& grid = *game.app.scenes.FindFirst<WorldGrid>(true);
  grid.AddWorld({1, 0}, *game.app.assets.Get<WorldTemplateCollection>()->templates.front());
  grid.ChangeToWorld({1, 0});
  Instance& placed = play.editor.SpawnInstance(door, play.middle + Vector3(3, 0, 0));
  game.TapButton("Things");
  game.Selection().SetInstance(placed, true);
  game.Run(0.3f);
  game.TapButton(EntitySettings::FindKind("SetActiveAfter")->Title());
  game.Run(0.5f);
  const auto reads = [&](std::string_view text) {
    return std::ranges::any_of(game.app.scenes.FindAll<Engine::Label>(),
                               [&](const auto* label) { return label->IsLive() && label->Text() == text; });
  };
  constexpr auto hint = "One of them is in another world.";
  game.TapButton(EntitySettings::FindType("SetActiveAfter.collectTargets")->displayName);
  game.Run(0.3f);
  EXPECT_FALSE(reads(hint));
  game.TapButton("Coin");
  game.Run(0.3f);
  game.TakePicture("waits-for-all");
  EXPECT_TRUE(reads(hint));
  game.TapButton("Coin");
  EXPECT_FALSE(reads(hint)) << "it is no longer chosen";
}

}  // namespace
}  // namespace Kelbo
