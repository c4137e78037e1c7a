#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <map>
#include <set>

#include "Behaviours/ContentKinds.h"
#include "Behaviours/EntitySettings.h"
#include "Behaviours/InstanceSkin.h"
#include "Behaviours/InstanceSkinUI.h"
#include "Database/CurrentGame.h"
#include "Database/CurrentUser.h"
#include "Editor/GameEditor.h"
#include "Editor/Kits/KitEditing.h"
#include "Editor/Kits/KitManager.h"
#include "Editor/SelectedInstanceData.h"
#include "EditorUI/Creators/BlockCreator.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/Guid.h"
#include "Engine/Core/TemporaryFolder.h"
#include "Engine/Interface/Build.h"
#include "Engine/Scene/SceneManager.h"
#include "Main/StartRuntime.h"
#include "RuleSystem/InstanceRule.h"
#include "RuleSystem/Rule.h"
#include "Runtime/Instance.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/Model.h"
#include "Runtime/ParameterKinds.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/Stage.h"
#include "Runtime/TagProperties.h"
#include "Services/DocumentStore.h"
#include "Services/ServiceHost.h"
#include "Storage/GameData.h"
#include "tests/Editor/EditorGame.h"
#include "tests/RuleSystem/RuleRunner.h"
#include "tests/Widgets/ScreenCheck.h"

namespace Kelbo {
namespace {

constexpr auto SkyRoad = "a4f0c9f7-5f0f-4b56-8d0e-2f61a2b7c803";
constexpr auto StarGarden = "6f1d2c1e-7f1b-4f7e-9a53-0d6f6b1c9a01";

// Two games of one player.
class KitsTest : public testing::Test {
 protected:
  const Engine::TemporaryFolder temporary;
  const std::filesystem::path folder = temporary.path;

  void MayShareKits(EditorGame& game) {
    UserData& user = game.app.assets.Get<CurrentUser>()->user;
    user.isAdmin = true;
    Services::ServiceHost server(game.app.scheduler, {(folder / "cloud").string(), "server", true});
    server.documents.Update({"users", user.guid}, Engine::Value::Map({{"isAdmin", true}})).Detach();
  }
};

void PackSelected(EditorGame& game, const char* name, const char* category, bool isPublic = false) {
  game.TapButton("gift");
  game.Run(0.5f);
  game.Write("What is it called?", name);
  game.Write("What kind is it? A car, a monster ...", category);
  game.Write("What does it do?", "It can do a lot.");
  // From then on it stays so.
  if (isPublic) game.TapButton("For everybody");
  game.TapButton("Pack it");
  game.Run(1);
}

void Pack(EditorGame& game, Instance& thing, const char* name, const char* category, bool isPublic = false) {
  game.Selection().SetInstance(thing, true);
  game.Run(0.5f);
  PackSelected(game, name, category, isPublic);
}

void OpenOwnKits(EditorGame& game, const char* page) {
  game.TapButton(page);
  game.TapButton("More");
  game.TapButton("My kits");
  game.Run(1);
}

TEST_F(KitsTest, AThingIsTakenToAnotherGame) {
  std::string prototype, rule;
  {
    EditorGame first(folder, SkyRoad);
    Instance& thing = *first.All("Slime").at(0);
    prototype = thing.GetEntity().Prototype()->guid;
    rule = thing.GetEntity().GetProperty<Rule>()->guid;
    Pack(first, thing, "Clever one", "Monsters");
    EXPECT_EQ(first.Complaints(), "");
  }
  EditorGame second(folder);
  const auto library = second.app.assets.Get<RuntimeLibrary>();
  const size_t before = library->entities.Size();
  ASSERT_FALSE(library->ContainsRuntime(rule));
  OpenOwnKits(second, "Things");
  EXPECT_THAT(ScreenCheck(second.app, "kits-own").InAllShapes(), testing::IsEmpty());
  second.TapButton("Clever one");
  second.Run(1);
  ASSERT_EQ(library->entities.Size(), before + 1);
  // It is in the player's hand.
  second.Tap(Engine::Vector3(2.5f, 0, 0.5f));
  const Engine::Ref<Instance> placed = second.Edited().Instances().back();
  EXPECT_EQ(placed->GetEntity().Prototype()->guid, prototype);
  EXPECT_EQ(placed->GetEntity().GetProperty<Rule>()->guid, rule);
  second.TapButton("Try it");
  second.Run(3);
  second.TapButton("edit");
  second.Run(0.5f);
  EXPECT_THAT(second.Content(), testing::HasSubstr(rule));

  // Nobody else sees it, and once it is deleted, nor does its maker.
  OpenOwnKits(second, "Things");
  second.TapButton("trash");
  second.TapButton("Yes, delete");
  second.Run(1);
  EXPECT_THROW(second.TapButton("Clever one"), Engine::MissingObjectError);
  second.TapButton("From others");
  second.Run(1);
  second.TapButton("My kits");
  second.Run(1);
  EXPECT_THROW(second.TapButton("Clever one"), Engine::MissingObjectError);
  EXPECT_EQ(second.Complaints(), "");
}

TEST_F(KitsTest, EverybodyFindsWhatAnAdministratorShares) {
  {
    EditorGame first(folder, SkyRoad);
    MayShareKits(first);
    first.Selection().SetInstance(*first.All("Coin").at(0), true);
    first.Run(0.5f);
    first.TapButton("gift");
    first.Run(0.5f);
    EXPECT_THAT(ScreenCheck(first.app, "kits-pack").InAllShapes(), testing::IsEmpty());
    first.TapButton("close");
    first.Run(0.5f);
    Pack(first, *first.All("Slime").at(0), "Clever one", "Monsters", true);
    Pack(first, *first.All("Coin").at(0), "Gold", "Treasures");
    Pack(first, *first.All("Slime").at(1), "Clever too", "Monsters");
    EXPECT_EQ(first.Complaints(), "");
  }
  EditorGame second(folder, "", "", "another");
  OpenOwnKits(second, "Things");
  EXPECT_THROW(second.TapButton("Gold"), Engine::MissingObjectError);
  second.TapButton("From others");
  second.Run(1);
  EXPECT_THAT(ScreenCheck(second.app, "kits-shared").InAllShapes(), testing::IsEmpty());
  EXPECT_THROW(second.TapButton("trash"), Engine::MissingObjectError) << "it is not theirs";
  second.TapButton("Monsters");
  EXPECT_THROW(second.TapButton("Clever one"), Engine::MissingObjectError) << "folded";
  second.TapButton("Gold");
  second.Run(1);
  second.Tap(Engine::Vector3(2.5f, 0, 0.5f));
  EXPECT_EQ(second.All("Coin").size(), 1u);
  EXPECT_EQ(second.Complaints(), "");
}

TEST_F(KitsTest, AnElementStandsInTheViewThatOneSees) {
  {
    EditorGame first(folder, StarGarden);
    Pack(first, *first.All("Stars left").at(0), "Counter", "Numbers");
  }
  EditorGame second(folder);
  second.TapButton("Screen");
  second.TapButton("forward");
  OpenOwnKits(second, "Screen");
  second.TapButton("Counter");
  second.Run(1);
  const Instance* made = second.Selection().GetInstance();
  ASSERT_TRUE(made);
  EXPECT_EQ(int(float(made->GetProperty<InstanceSkinUI>()->viewIndex.Value())), 1);
  second.TakePicture("kit-element");
  second.TapButton("Done");
  EXPECT_TRUE(made->Object().IsActiveInHierarchy());
  EXPECT_EQ(second.Complaints(), "");
}

// A model, and a rule with a setting that means the thing itself.
TEST_F(KitsTest, AThingBringsWhatItNeeds) {
  std::string thing;
  {
    EditorGame first(folder);
    const auto library = first.app.assets.Get<RuntimeLibrary>();
    auto& editor = *first.app.scenes.FindFirst<GameEditor>();
    const auto entity = editor.CreateEntity(*first.app.assets.Get<Entity>("My model"));
    thing = entity->guid;
    const auto model = std::make_shared<Model>();
    model->guid = "tower";
    library->AddCustomRuntime(model);
    const PropertyState& shown = *entity->GetPropertyState<PropertyModel>();
    shown.GetParameter(*EntitySettings::FindType("Model.model"))->SetValue(RuleValue::Create(model->guid));
    std::shared_ptr<EntityParameterType> type;
    for (const auto& kind : library->parameterTypePrototypes)
      if (std::dynamic_pointer_cast<EntityParameterType>(kind))
        type = std::dynamic_pointer_cast<EntityParameterType>(kind->Clone());
    type->defaultValue = entity.get();
    library->AddCustomRuntime(type);
    const auto rule = library->rulePrototype->Clone();
    rule->PushParameterType(type);
    Instance& placed = editor.SpawnInstance(entity, Engine::Vector3(2.5f, 0, 0.5f));
    editor.AddProperty(rule, &placed).Detach();
    first.Run(0.5f);
    Pack(first, placed, "Tower", "Houses");
    EXPECT_EQ(first.Complaints(), "");
  }
  EditorGame second(folder);
  OpenOwnKits(second, "Things");
  second.TapButton("Tower");
  second.Run(1);
  const auto library = second.app.assets.Get<RuntimeLibrary>();
  EXPECT_TRUE(library->ContainsRuntime("tower"));
  const auto entity = library->entities.GetByPrototype(*second.app.assets.Get<Entity>("My model")).at(0);
  EXPECT_NE(entity->guid, thing);
  const auto types = entity->GetProperty<Rule>()->PublicParameterTypes();
  ASSERT_EQ(types.size(), 1u);
  EXPECT_EQ(dynamic_cast<EntityParameterType&>(*types[0]).defaultValue.Get(), entity.get());
  EXPECT_EQ(entity->GetPropertyState<Rule>()->GetParameter(*types[0])->Get<Engine::Ref<Entity>>().Get(),
            entity.get());
  EXPECT_EQ(second.Complaints(), "");
}

// As where it is learned: the hero can use a weapon at once, and there is a button for it.
TEST_F(KitsTest, AThingBringsItsButton) {
  const struct {
    const char *ability, *ofHero, *button;
  } cases[] = {{"WeaponMelee", "Wield", "Attack button"},
               {"WeaponRanged", "ShootProjectile", "Attack button"},
               {"Jump", "Jump", "Jump button"},
               {"Control", "Control", "Joystick"}};
  {
    EditorGame first(folder);
    auto& editor = *first.app.scenes.FindFirst<GameEditor>();
    float x = -4.5f;
    for (const auto& each : cases) {
      const bool isOfHero = each.ability == std::string_view(each.ofHero);
      Instance& thing =
          isOfHero ? *first.Edited().player
                   : editor.SpawnInstance(editor.CreateEntity(*first.app.assets.Get<Entity>("Scenery")),
                                          Engine::Vector3(x += 2, 0, 2.5f));
      if (!isOfHero) editor.AddProperty(EntitySettings::FindKind(each.ability), &thing).Detach();
      first.Run(0.5f);
      Pack(first, thing, each.ability, "Things");
    }
    EXPECT_EQ(first.Complaints(), "");
  }
  for (const auto& each : cases) {
    SCOPED_TRACE(each.ability);
    EditorGame second(folder);
    auto& editor = *second.app.scenes.FindFirst<GameEditor>();
    for (const char* old : {"Jump button", "Joystick"}) editor.DeleteViewInstance(*second.All(old).at(0));
    OpenOwnKits(second, "Things");
    second.TapButton(each.ability);
    second.Run(1);
    if (each.ability == std::string_view(each.ofHero)) second.TapButton("Take this one");
    second.Run(1);
    EXPECT_TRUE(second.Edited().player->GetEntity().HasProperty(*EntitySettings::FindKind(each.ofHero)));
    EXPECT_EQ(second.All(each.button).size(), 1u);
    EXPECT_EQ(second.Complaints(), "");
  }
}

// What his maker has taken off the screen stays away.
TEST_F(KitsTest, WhoLearnsGetsOnlyNewButtons) {
  {
    EditorGame first(folder);
    Instance& hero = *first.Edited().player;
    first.app.scenes.FindFirst<GameEditor>()->AddProperty(EntitySettings::FindKind("Wield"), &hero).Detach();
    first.Run(0.5f);
    Pack(first, hero, "Fighter", "Players");
  }
  EditorGame second(folder);
  auto& editor = *second.app.scenes.FindFirst<GameEditor>();
  for (const char* old : {"Jump button", "Joystick"}) editor.DeleteViewInstance(*second.All(old).at(0));
  OpenOwnKits(second, "Things");
  second.TapButton("Fighter");
  second.Run(1);
  second.TapButton("Mine learns it");
  second.Run(1);
  EXPECT_EQ(second.All("Attack button").size(), 1u);
  EXPECT_EQ(second.All("Jump button").size(), 0u);
  EXPECT_EQ(second.All("Joystick").size(), 0u);
  EXPECT_EQ(second.Complaints(), "");
}

// A game has one player: the kit's changes that one.
TEST_F(KitsTest, ThePlayerLearnsOrIsReplaced) {
  std::string rule;
  {
    EditorGame first(folder, SkyRoad);
    Instance& player = *first.Edited().player;
    rule = player.GetEntity().GetProperty<Rule>()->guid;
    Pack(first, player, "Hero", "Players");
  }
  for (const char* choice : {"Mine learns it", "Take this one"}) {
    EditorGame second(folder);
    const auto library = second.app.assets.Get<RuntimeLibrary>();
    const auto own = library->entities.GetFirstWithProperty<PropertyTagPlayer>();
    const std::string name = own->entityName;
    const size_t before = library->entities.Size();
    const Engine::Vector3 place = second.Edited().player->GetTransform().Position();
    OpenOwnKits(second, "Things");
    second.TapButton("Hero");
    second.Run(1);
    EXPECT_THAT(ScreenCheck(second.app, "kits-question").InAllShapes(), testing::IsEmpty());
    const std::string content = second.Content();
    second.TapButton("Leave mine as it is");
    second.Run(0.5f);
    EXPECT_EQ(second.Content(), content);
    second.TapButton("Hero");
    second.Run(1);
    second.TapButton(choice);
    second.Run(1);
    EXPECT_EQ(library->entities.Size(), before) << choice;
    EXPECT_EQ(library->entities.GetFirstWithProperty<PropertyTagPlayer>(), own) << choice;
    ASSERT_TRUE(own->HasProperty<Rule>()) << choice << second.Complaints();
    EXPECT_EQ(own->GetProperty<Rule>()->guid, rule) << choice;
    // The one in the world changes at once.
    ASSERT_TRUE(second.Edited().player);
    EXPECT_TRUE(second.Edited().player->GetProperty<InstanceRule>()) << choice;
    EXPECT_EQ(second.Edited().player->GetTransform().Position(), place) << choice;
    second.TapButton("Try it");
    second.Run(2);
    second.TapButton("edit");
    EXPECT_EQ(second.Complaints(), "") << choice;
  }
}

// Whoever improves a thing and packs it again gets the new one.
TEST_F(KitsTest, AnImprovedRuleComesBesideTheOldOne) {
  EditorGame game(folder);
  const auto library = game.app.assets.Get<RuntimeLibrary>();
  auto& editor = *game.app.scenes.FindFirst<GameEditor>();
  auto& manager = *game.app.scenes.FindFirst<KitManager>();
  const auto entity = editor.CreateEntity(*game.app.assets.Get<Entity>("Crate"));
  Instance& crate = editor.SpawnInstance(entity, Engine::Vector3(2.5f, 0, 0.5f));
  const auto rule = library->rulePrototype->Clone();
  rule->handlerName = "old";
  rule->AddFunction(std::make_shared<Function>());
  SegmentList& lines = rule->Functions()[0]->segments;
  lines.AddNewExpression();
  editor.AddProperty(rule, &crate).Detach();
  game.Run(0.5f);
  Pack(game, crate, "Old crate", "Crates");
  rule->handlerName = "new";
  PackSelected(game, "New crate", "Crates");
  lines.RemoveAt(0);
  lines.AddNewExpression();  // which reads as the old one did
  const auto unpack = [&](const char* name) {
    const auto reading = KitsDB::GetPersonalKits(game.app.assets.Get<CurrentUser>()->user);
    game.Run(0.3f);
    std::string guid;
    for (const KitData& kit : reading.Result())
      if (kit.name == name) guid = kit.guid;
    const auto applying = manager.ApplyKit(guid);
    game.Run(0.5f);
    return library->entities.GetByGuid(applying.Result().guid)->GetProperty<Rule>();
  };
  EXPECT_EQ(unpack("New crate"), rule) << "it is the same";
  const auto old = unpack("Old crate");
  EXPECT_NE(old, rule);
  EXPECT_EQ(old->handlerName, "old");
  EXPECT_EQ(rule->handlerName, "new");
  EXPECT_EQ(game.Complaints(), "");
}

// Rules name blocks by their places in the list of their game.
TEST_F(KitsTest, ARuleSetsTheSameBlocksInAnotherGame) {
  std::string kit, usual;
  {
    EditorGame first(folder);
    MayShareKits(first);
    first.TapButton("plus");
    first.TapButton("New");
    ASSERT_TRUE(first.RunUntil([&] { return first.app.scenes.FindFirst<BlockCreator>() != nullptr; }));
    first.Run(0.5f);
    first.TapButton("Save");
    first.Write("Its name", "Ruby");
    first.TapButton("Save and use it");
    ASSERT_TRUE(first.RunUntil([&] { return !first.app.scenes.FindFirst<BlockCreator>(); }));
    const auto& blocks = first.Rooms().CurrentBuilder()->GetPieceSets();
    ASSERT_EQ(blocks.back()->Title(), "Ruby");
    usual = blocks[1]->Title();
    const std::string page =
        "game set_block_at vector:2.5,0.5,2.5 block_type:1 \n game set_block_at vector:4.5,0.5,2.5 "
        "block_type:" +
        std::to_string(blocks.size() - 1);
    auto& editor = *first.app.scenes.FindFirst<GameEditor>();
    Instance& crate = editor.SpawnInstance(editor.CreateEntity(*first.app.assets.Get<Entity>("Crate")),
                                           Engine::Vector3(-2.5f, 0, 0.5f));
    editor.AddProperty(RuleWriter(first.app.assets).NewRule(page), &crate).Detach();
    first.Run(0.5f);
    const auto packing =
        first.app.scenes.FindFirst<KitManager>()->CreateKit(&crate, "Builder", "", "Crates", true);
    first.Run(0.5f);
    ASSERT_TRUE(packing.IsDone());
    const auto reading = KitsDB::GetPersonalKits(first.app.assets.Get<CurrentUser>()->user);
    first.Run(0.5f);
    kit = reading.Result().at(0).guid;
    EXPECT_EQ(first.Complaints(), "");
  }
  EditorGame second(folder, "", "", "another");
  auto& blocks = second.app.assets.Get<CurrentGame>()->GetGameData()->blocks;
  std::ranges::reverse(blocks.begin() + 1, blocks.end());
  second.Rooms().CurrentBuilder()->UpdateCustomPieceSets();
  const auto applying = second.app.scenes.FindFirst<KitManager>()->ApplyKit(kit);
  second.Run(1);
  const auto entity = second.app.assets.Get<RuntimeLibrary>()->entities.GetByGuid(applying.Result().guid);
  second.app.scenes.FindFirst<GameEditor>()->SpawnInstance(entity, Engine::Vector3(-2.5f, 0, 0.5f));
  second.TapButton("Try it");
  second.Run(1);
  EXPECT_EQ(second.BlockAt(2, 0, 2), usual);
  EXPECT_EQ(second.BlockAt(4, 0, 2), "Ruby");
  second.TakePicture("kit-sets-own-block");
  EXPECT_EQ(second.Complaints(), "");
}

// So do a game, its worlds and their cameras, which nobody can touch.
TEST_F(KitsTest, GamesWorldsAndCamerasLearnToo) {
  const char* const roles[] = {"Game", "World", "Camera"};
  std::map<std::string, std::string> rules;
  {
    EditorGame first(folder);
    auto& editor = *first.app.scenes.FindFirst<GameEditor>();
    for (const std::string role : roles) {
      if (role == "Game") first.TapButton("trophy");
      if (role == "World") first.TapButton("cloud");
      if (role == "Camera") first.TapButton("camera");
      first.Run(0.5f);
      const auto rule = first.app.assets.Get<RuntimeLibrary>()->rulePrototype->Clone();
      rules[role] = rule->guid;
      editor.AddProperty(rule, first.Selection().GetInstance()).Detach();
      first.Run(0.5f);
      PackSelected(first, ("My " + role).c_str(), "Large");
      first.TakePicture("kit-of-" + role);
      first.TapButton("Done");
    }
    EXPECT_EQ(first.Complaints(), "");
  }
  for (const char* choice : {"Mine learns it", "Take this one"}) {
    EditorGame second(folder);
    const auto library = second.app.assets.Get<RuntimeLibrary>();
    const World& world = *second.Rooms().CurrentWorld();
    const std::map<std::string, std::shared_ptr<Entity>> own{
        {"Game", library->entities.GetFirstWithProperty<PropertyTagGame>()},
        {"World", world.WorldEntity()},
        {"Camera", world.CameraEntity()}};
    const size_t before = library->entities.Size();
    for (const std::string role : roles) {
      OpenOwnKits(second, "Things");
      second.TapButton("My " + role);
      second.Run(1);
      second.TapButton(choice);
      second.Run(1);
      ASSERT_TRUE(own.at(role)->HasProperty<Rule>()) << role << choice << second.Complaints();
      EXPECT_EQ(own.at(role)->GetProperty<Rule>()->guid, rules[role]) << role << choice;
    }
    EXPECT_EQ(library->entities.Size(), before) << choice;
    second.TapButton("Try it");
    second.Run(2);
    second.TapButton("edit");
    EXPECT_EQ(second.Complaints(), "") << choice;
  }
}

TEST_F(KitsTest, WithoutAConnectionItSaysSo) {
  EditorGame game(folder, SkyRoad);
  auto& cloud = game.app.System<Services::ServiceHost>();
  const auto says = [&](const char* sentence) {
    for (auto* label : game.app.scenes.FindAll<Engine::Label>())
      if (label->Text() == sentence && label->IsLive()) return true;
    return false;
  };
  cloud.SetOffline(true);
  Pack(game, *game.All("Slime").at(0), "Clever one", "Monsters");
  EXPECT_TRUE(says("It is not packed yet. Is there a connection? Try again."));
  game.TakePicture("kit-not-packed");
  cloud.SetOffline(false);
  game.TapButton("Pack it");
  game.Run(1);
  game.TapButton("Done");
  OpenOwnKits(game, "Things");
  cloud.SetOffline(true);
  game.TapButton("Clever one");
  game.Run(1);
  EXPECT_TRUE(says("The kit did not come. Is there a connection? Try again."));
  game.TapButton("From others");
  game.Run(1);
  EXPECT_TRUE(says("The kits did not come. Is there a connection?"));
  game.TapButton("My kits");
  cloud.SetOffline(false);
}

TEST_F(KitsTest, ReadyMadeThingsWorkAtOnce) {
  EditorGame game(folder);
  const auto reading = KitsDB::GetPublicKits();
  game.Run(0.5f);
  const std::vector<KitData> kits = reading.Result();
  EXPECT_GE(kits.size(), 10u);
  auto& manager = *game.app.scenes.FindFirst<KitManager>();
  auto& editor = *game.app.scenes.FindFirst<GameEditor>();
  const auto library = game.app.assets.Get<RuntimeLibrary>();
  float x = -4.5f;
  for (const KitData& kit : kits) {
    const auto applying = manager.ApplyKit(kit.guid);
    game.Run(0.5f);
    ASSERT_TRUE(applying.IsDone()) << kit.name;
    if (kit.isUI) continue;
    editor.SpawnInstance(library->entities.GetByGuid(applying.Result().guid), Engine::Vector3(x, 0, 2.5f));
    x += 1.5f;
  }
  game.TapButton("Done");  // with the element that came last
  game.TakePicture("kits-used");
  game.Run(0.5f);
  game.TapButton("Try it");
  game.Run(3);
  game.TakePicture("kits-played");
  game.TapButton("edit");
  OpenOwnKits(game, "Things");
  game.TapButton("From others");
  game.Run(1);
  EXPECT_THAT(ScreenCheck(game.app, "kits-ready-made").InAllShapes(), testing::IsEmpty());
  EXPECT_EQ(game.Complaints(), "");
}

// Also if some of its words have another name by now.
TEST_F(KitsTest, AReadyMadeThingBringsItsRuleOnce) {
  EditorGame game(folder);
  const auto reading = KitsDB::GetPublicKits();
  game.Run(0.5f);
  const auto library = game.app.assets.Get<RuntimeLibrary>();
  const auto rulesAfterAll = [&] {
    for (const KitData& kit : reading.Result()) {
      const auto applying = game.app.scenes.FindFirst<KitManager>()->ApplyKit(kit.guid);
      game.Run(0.5f);
      EXPECT_TRUE(applying.IsDone()) << kit.name;
    }
    return library->GetRuntimes<Rule>().size();
  };
  const size_t before = library->GetRuntimes<Rule>().size(), once = rulesAfterAll();
  EXPECT_GT(once, before);
  EXPECT_EQ(rulesAfterAll(), once);
  for (const auto& word : library->GetRuntimes<TokenDefinition>()) word->displayName += "!";
  EXPECT_EQ(rulesAfterAll(), once);
  std::set<std::string> names;
  for (const auto& [guid, kind] : library->entities)
    EXPECT_TRUE(names.insert(kind->Title()).second) << "Which " << kind->Title() << " does a rule mean?";
}

TEST(KitEditingTest, ReferencesFollowTheThing) {
  Engine::App app;
  StartRuntime(app);
  const RuntimeLibrary& library = *app.assets.Get<RuntimeLibrary>();
  const auto coin = app.assets.Get<Entity>("Coin")->Clone();
  app.assets.Get<RuntimeLibrary>()->entities.AddEntity(coin);
  const std::string prototype = coin->Prototype()->guid;
  const std::pair<Engine::Value, Engine::Value> cases[] = {
      {"old", "new"},
      {coin->guid, prototype},
      {prototype, prototype},
      {"old|" + coin->guid + "|other", "new|" + prototype + "|other"},
      {"", ""},
      {5, 5},
      {nullptr, nullptr}};
  const std::string entityType = EntitySettings::FindType("CameraFollow.followTarget")->guid;
  for (const auto& [before, after] : cases) {
    KitContents kit;
    kit.entities.emplace_back().guid = "old";
    auto& values = kit.entities[0].properties.emplace_back().parameters;
    values = {{}, {}, {}};
    values[0].guid = entityType;
    // Of a type that only the kit has, and of one that means no entity.
    values[1].guid = kit.customParameters.emplace_back().guid = "own type";
    kit.customParameters[0].prototypeGuid = entityType;
    for (ParameterData& value : values) value.value = before;
    kit.customRules.emplace_back()
        .functions.emplace_back()
        .expressions.emplace_back()
        .tokens.emplace_back()
        .value = before;
    KitEditing::ReplaceReferences(kit, "old", "new", library);
    EXPECT_EQ(values[0].value, after);
    EXPECT_EQ(values[1].value, after);
    EXPECT_EQ(values[2].value, before);
    EXPECT_EQ(kit.customRules[0].functions[0].expressions[0].tokens[0].value, after);
  }
}

}  // namespace
}  // namespace Kelbo
