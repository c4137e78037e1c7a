#include <gtest/gtest.h>

#include "Behaviours/EntitySettings.h"
#include "Behaviours/SpriteNames.h"
#include "Builders/CustomPieceLibrary.h"
#include "Builders/Voxel/PieceSet.h"
#include "Database/CurrentGame.h"
#include "Editor/EditorParts.h"
#include "Editor/EditorStateController.h"
#include "Editor/GameCopy.h"
#include "Editor/GameEditor.h"
#include "Editor/OpenGame.h"
#include "Editor/PaintModeController.h"
#include "Editor/PaletteData.h"
#include "Editor/ParameterController.h"
#include "Editor/PlayController.h"
#include "Editor/SelectedInstanceData.h"
#include "Editor/TakeIn.h"
#include "Editor/ViewControllers.h"
#include "Editor/WorldGrid.h"
#include "Editor/WorldGridUI.h"
#include "EditorUI/BringBack.h"
#include "EditorUI/EditorUI.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/Guid.h"
#include "Engine/Core/Json.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Interface/ScrollView.h"
#include "Engine/Interface/TextField.h"
#include "Engine/Rendering/Light.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Engine/Rendering/Renderer.h"
#include "Engine/Rendering/Texture.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/ObjectID.h"
#include "RuleSystem/Rule.h"
#include "Runtime/Bootstrapper.h"
#include "Runtime/Instance.h"
#include "Runtime/LayerData.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/Model.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuleBase.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/SaveManager.h"
#include "Runtime/WorldTemplate.h"
#include "Tables/ColorLibrary.h"
#include "Widgets/ToggleStrip.h"
#include "tests/Editor/EditorGame.h"

// What others built comes into the open game, and goes again.
namespace Kelbo {
namespace {

using Engine::Value;
using Engine::Vector3;

void FindDifferences(const Value& one, const Value& other, const std::string& path, std::string& found) {
  if (one == other || found.size() > 2000) return;
  const auto tell = [&](const std::string& what) { found += path + ": " + what + "\n"; };
  using Kind = Value::Kind;
  if (one.GetKind() == Kind::Map && other.GetKind() == Kind::Map) {
    for (const auto& [key, value] : one.AsMap())
      if (const Value* same = other.Find(key))
        FindDifferences(value, *same, path + "/" + key, found);
      else
        tell("lacks " + key);
    for (const auto& [key, value] : other.AsMap())
      if (!one.Find(key)) tell("has " + key);
  } else if (one.GetKind() == Kind::List && other.GetKind() == Kind::List &&
             one.AsList().size() == other.AsList().size()) {
    for (size_t i = 0; i < one.AsList().size(); ++i)
      FindDifferences(one.AsList()[i], other.AsList()[i], path + "/" + std::to_string(i), found);
  } else {
    tell(Engine::Json::Write(other).substr(0, 300) + " instead of " +
         Engine::Json::Write(one).substr(0, 300));
  }
}

Value All(const GameCopy& copy) {
  Value all = Value::Map();
  all["words"] = copy.words;
  for (const auto& [key, document] : copy.documents) all[key.first + " " + key.second] = document;
  Value levels = Value::List();
  for (const auto& level : copy.content.levels) levels.AsList().push_back(level->ToDocument());
  all["levels"] = levels;
  return all;
}

// What the second one has otherwise.
std::string Compare(const GameCopy& wanted, const GameCopy& copy) {
  std::string found;
  FindDifferences(All(wanted), All(copy), "", found);
  EXPECT_EQ(found.empty(), copy.IsSame(wanted));
  return found;
}

struct Maker {
  EditorGame game;
  GameEditor& editor = *game.app.scenes.FindFirst<GameEditor>();

  Scenes::EditorObjects Objects() const {
    Scenes::EditorObjects objects;
    const auto& scenes = game.app.scenes;
    objects.play.rooms = &game.Rooms();
    objects.stage = &game.Edited();
    objects.editor = &editor;
    objects.states = scenes.FindFirst<EditorStateController>();
    objects.playtest = scenes.FindFirst<PlayController>(true);
    objects.worldGrid = scenes.FindFirst<WorldGridUI>(true);
    objects.loader = scenes.FindFirst<Bootstrapper>();
    return objects;
  }
  GameCopy Copy() const {
    GameData& data = *StateOf<CurrentGame>()->GetGameData();
    const GameDataStore content = SaveManager::CopyContent(*editor.library, game.Rooms());
    data.sprites = ListSprites(content, data.sprites);
    return {data, content};
  }
  std::string Take(const GameCopy& here, const GameCopy& joined) {
    Scenes::TakeIn(Objects(), here, joined);
    const std::string differences = Compare(joined, Copy());
    game.Run(0.2f);
    EXPECT_EQ(Compare(joined, Copy()), differences) << "afterwards";
    return differences;
  }
  void ExpectComesAndGoes(const char* name, const std::function<void()>& change) {
    SCOPED_TRACE(name);
    const GameCopy before = Copy();
    change();
    game.Run(0.2f);
    const GameCopy after = Copy();
    EXPECT_FALSE(after.IsSame(before));
    EXPECT_EQ(Take(after, before), "") << "goes";
    game.TakePicture("take-in-without-" + std::string(name));
    EXPECT_EQ(Take(before, after), "") << "comes";
    game.TakePicture("take-in-with-" + std::string(name));
    EXPECT_EQ(game.Complaints(), "");
  }

  // A friend has painted one. Each cell names its block by its place in the list.
  static GameCopy WithAnotherBlock(GameCopy copy) {
    CustomBlockData moss;
    moss.guid = Engine::NewGuid();
    moss.title = "Moss";
    StateOf<CustomPieceLibrary>()->AddOrUpdateLocalBlock(
        moss, std::make_shared<Engine::Texture>(64, 64, Engine::Color32{40, 90, 30, 255}));
    copy.game.blocks.insert(copy.game.blocks.begin() + 1, moss.guid);
    for (const auto& level : copy.content.levels)
      for (VoxelData& cell : dynamic_cast<VoxelLevelData&>(*level).voxels.voxels)
        if (cell.type > 0) ++cell.type;
    return {copy.game, copy.content};
  }

  Instance& Spawn(const char* prototype, Vector3 place) {
    return editor.SpawnInstance(editor.CreateEntity(*game.app.assets.Get<Entity>(prototype)), place);
  }
};

struct TakeInTest : testing::Test, Maker {};

TEST_F(TakeInTest, BlocksAndThingsComeAndGo) {
  Instance* crate = nullptr;
  ExpectComesAndGoes("blocks", [&] {
    for (int x = 0; x < 4; ++x) editor.Builder()->SetPiece({float(x) + 0.5f, 0.5f, -2.5f}, 2);
    editor.Builder()->SetPiece({-2.5f, -0.5f, 2.5f}, 0);
  });
  ExpectComesAndGoes("thing", [&] { crate = &Spawn("Crate", {2.5f, 0, 0.5f}); });
  crate = game.All("Crate").at(0);
  ExpectComesAndGoes("place", [&] {
    crate->SetPosition({-2.5f, 1, 0.5f});
    crate->SetRotation({0, 45, 0});
    crate->SetSize(2);
    game.Rooms().CurrentWorld()->AddOrUpdateInfo(*crate);
  });
  EXPECT_EQ(game.All("Crate").at(0), crate);
  EXPECT_EQ(crate->GetTransform().Position(), Vector3(-2.5f, 1, 0.5f));
  ExpectComesAndGoes("nothing", [&] { editor.DeleteInstance(*crate); });
}

TEST_F(TakeInTest, AbilitiesSettingsAndRulesComeAndGo) {
  Instance& crate = Spawn("Crate", {2.5f, 0, 0.5f});
  const auto kind = editor.library->entities.GetByGuid(crate.GetEntity().guid);
  const auto property = [](const char* name) { return EntitySettings::FindKind(name); };
  const auto set = [&](Entity& entity, const char* setting, const Value& value) {
    EntitySettings::Apply({{setting, value}}, entity);
    for (const auto& instance : game.Edited().GetInstances(entity))
      for (const auto& state : entity.Properties())
        if (state->GetProperty()->HasProperty(*instance))
          state->GetProperty()->UpdateInstance(*instance, *state);
  };
  ExpectComesAndGoes("ability", [&] { editor.Teach(kind, property("Health")).Detach(); });
  EXPECT_TRUE(property("Health")->HasProperty(crate));
  ExpectComesAndGoes("setting", [&] { set(*kind, "Health.healthPoints", 7); });
  ExpectComesAndGoes("own-setting", [&] {
    InstanceDescriptor descriptor = editor.GetDescriptorForInstance(crate);
    const auto own =
        ParameterUtils::Clone(*kind->GetPropertyState(*property("Health"))
                                   ->GetParameter(*EntitySettings::FindType("Health.healthPoints")));
    own->SetValue(RuleValue(Number(3)));
    descriptor.overrides.emplace_back(property("Health")->guid, own);
    crate.SetOverrides(descriptor.overrides);
    game.Rooms().CurrentWorld()->AddOrUpdateInstance(descriptor);
  });
  std::shared_ptr<Rule> rule;
  ExpectComesAndGoes("rule", [&] {
    rule = editor.library->rulePrototype->Clone();
    rule->handlerName = "Glow";
    rule->AddCallable();
    const auto type = editor.library->parameterTypePrototypes.at(0)->Clone();
    type->displayName = "How much";
    editor.library->AddCustomRuntime(type);
    rule->PushParameterType(type);
    editor.Teach(kind, rule).Detach();
  });
  rule = editor.library->GetRuntime<Rule>(rule->guid);
  ExpectComesAndGoes("page", [&] {
    rule->AddFunction();
    rule->handlerName = "Shine";
  });
  ExpectComesAndGoes("forgotten", [&] {
    const Entity::States states = kind->Properties();
    for (const auto& state : states)
      if (state->GetProperty() == property("Health") || state->GetProperty() == rule)
        editor.ForgetAbility(kind, state);
  });
  const auto& world = game.Rooms().CurrentWorld();
  ExpectComesAndGoes("sky", [&] {
    set(*world->WorldEntity(), "WorldSky.sky", EntitySettings::Sky("night"));
    set(*world->WorldEntity(), "WorldWalls.wallsEnabled", false);
    set(*world->WorldEntity(), "WorldAudio.volume", 0.25f);
  });
  ExpectComesAndGoes("camera", [&] { set(*world->CameraEntity(), "CameraConfig.distance", 9); });
  ExpectComesAndGoes("element", [&] { Spawn("Score", {}); });
  ExpectComesAndGoes("words", [&] {
    GameData& data = *StateOf<CurrentGame>()->GetGameData();
    data.title = "Another title";
    data.color = "blue";
  });
}

TEST_F(TakeInTest, WorldsOfAllKindsComeAndGo) {
  WorldGrid& grid = *game.app.scenes.FindFirst<WorldGrid>();
  int x = 0;
  std::set<std::shared_ptr<LevelType>> kinds;
  for (const auto& first : game.app.assets.Get<WorldTemplateCollection>()->templates) {
    SCOPED_TRACE(first->title);
    if (!kinds.insert(first->levels.at(0)->type).second) continue;
    ExpectComesAndGoes("world", [&] { ASSERT_TRUE(grid.AddWorld({++x, 0}, *first)); });
    ExpectComesAndGoes("open-world", [&] {
      grid.ChangeToWorld({x, 0});
      Spawn("Crate", {6.5f, 0, 0.5f});
    });
    ExpectComesAndGoes("cells", [&] {
      for (const float place : {0.0f, 6.0f, 12.0f}) editor.Builder()->SetPiece({place, 0, place}, 1);
      editor.Builder()->SetPiece({6, 0, 6}, 2);
    });
  }
  ExpectComesAndGoes("moved", [&] { ASSERT_TRUE(grid.MoveWorld({x, 0}, {1, 1}, false)); });
  ExpectComesAndGoes("deleted", [&] { ASSERT_TRUE(grid.RemoveWorld({1, 1})); });
}

// What the maker has in hand, selected, open or half typed stays so, whatever others build.
TEST_F(TakeInTest, NothingIsTakenOutOfOnesHands) {
  const auto& scenes = game.app.scenes;
  Instance& sign = Spawn("Sign", {2.5f, 0, 0.5f});
  const auto kind = editor.library->entities.GetByGuid(sign.GetEntity().guid);
  editor.Teach(kind, EntitySettings::FindKind("Health")).Detach();
  const auto coin = editor.CreateEntity(*game.app.assets.Get<Entity>("Coin"));
  game.Run(0.5f);

  const GameCopy before = Copy();
  GameData& data = *StateOf<CurrentGame>()->GetGameData();
  const auto stones =
      std::ranges::find(data.blocks, game.app.assets.Get<VoxelLevelEditor::PieceSet>("Stone")->guid) -
      data.blocks.begin();
  for (const float x : {4.5f, 5.5f}) editor.Builder()->SetPiece({x, 0.5f, -2.5f}, int(stones));
  Spawn("Crate", {-2.5f, 0, 0.5f});
  Spawn("Clock", {});
  EntitySettings::Apply(
      {{"Health.healthPoints", 9}, {"Text.color", EntitySettings::Color("red")}, {"Jump", {}}}, *kind);
  sign.SetPosition({3.5f, 0, 0.5f});
  game.Rooms().CurrentWorld()->AddOrUpdateInfo(sign);
  const GameCopy after = WithAnotherBlock(Copy());
  EXPECT_EQ(Take(Copy(), before), "");

  const auto tell = [&] {
    std::string hands = scenes.FindFirst<EditorUI>()->CurrentPageId()->displayName;
    const auto add = [&](const std::string& more) { hands += ", " + more; };
    if (const Instance* selected = game.Selection().GetInstance()) add(selected->GetEntity().Title());
    const auto& settings = *scenes.FindFirst<ParameterController>(true);
    if (settings.IsLive())
      add(game.Selection().SelectedAbility()->Title() + ": " + settings.CurrentParameter()->Name());
    const auto palette = StateOf<EntityPaletteData>();
    if (palette->SelectedEntityIndex() >= 0) add(palette->SelectedEntity()->Title());
    const LevelBuilderBase& builder = *editor.Builder();
    const int piece = builder.SelectedPieceIndex();
    if (piece >= 0) add(builder.GetPieceSets().at(size_t(piece))->Title());
    if (scenes.FindFirst<PaintModeController>()->IsPaintModeActive()) add("painting");
    if (const auto* field = Engine::InterfaceSystem::Get().Focused()) add(field->Text());
    add("screen " + std::to_string(scenes.FindFirst<ViewSelectionController>(true)->CurrentView()));
    if (scenes.FindFirst<WorldGridUI>(true)->Object().IsActive()) add("map");
    return hands;
  };
  const auto expectStays = [&](const std::string& hands) {
    game.Run(0.5f);
    EXPECT_EQ(tell(), hands);
    const Engine::Vector2 view = game.OnScreen({});
    EXPECT_EQ(Take(before, after), "");
    game.Run(0.5f);
    game.TakePicture("take-in-hands-" + hands);
    EXPECT_EQ(tell(), hands) << "when it comes";
    EXPECT_EQ(Take(after, before), "");
    game.Run(0.5f);
    EXPECT_EQ(tell(), hands) << "when it goes";
    EXPECT_LT((game.OnScreen({}) - view).Length(), 0.1f);
  };
  game.TapButton("Stone");
  game.TapButton("paint");
  expectStays("Ground, Stone, painting, screen 0");
  game.TapButton("Empty");
  expectStays("Ground, Empty, painting, screen 0");
  game.TapButton("Screen");
  game.TapButton("forward");
  expectStays("Screen, Empty, screen 1");
  game.TapButton("Things");
  StateOf<EntityPaletteData>()->SelectEntity(*coin);
  expectStays("Things, Coin, Empty, screen 1");
  game.Selection().SetInstance(*game.All("Sign").at(0), true);
  expectStays("Abilities, Sign, Coin, Empty, screen 1");
  game.TapButton("Health");
  expectStays("Settings, Sign, Health: Health, Coin, Empty, screen 1");
  game.TapButton("Text");
  game.Write("Write something", " Go!");
  expectStays("Settings, Sign, Text: Text, Coin, Empty, Hello! Go!, screen 1");
  EXPECT_EQ(game.Complaints(), "");
}

// Whoever looks for something in a row goes on where he was.
TEST_F(TakeInTest, RowsStayWhereTheyAre) {
  Engine::RenderWorld::Get().screenSize = {390, 844};
  const auto hero = editor.library->entities.GetByGuid(game.All("Hero").at(0)->GetEntity().guid);
  for (const char* thing : {"Sign", "Coin", "Ghost", "Flag", "Heart"})
    editor.CreateEntity(*game.app.assets.Get<Entity>(thing));
  const GameCopy before = Copy();
  Spawn("Crate", {-2.5f, 0, 0.5f});
  EntitySettings::Apply({{"Health.healthPoints", 9}, {"TrailRenderer", {}}}, *hero);
  const GameCopy after = WithAnotherBlock(Copy());
  EXPECT_EQ(Take(Copy(), before), "");

  const auto places = [&] {
    std::string found;
    for (const auto* strip : game.app.scenes.FindAll<ToggleStrip>())
      if (const auto view = strip->IsLive() ? strip->scrollRect : nullptr;
          view && view->NormalizedPosition().x > 0)
        found += std::to_string(std::lround(view->content->AnchoredPosition().x)) + " ";
    return found;
  };
  const auto expectStay = [&](const char* page, size_t rows) {
    SCOPED_TRACE(page);
    game.Run(0.5f);
    for (const auto* strip : game.app.scenes.FindAll<ToggleStrip>())
      if (strip->IsLive() && strip->scrollRect) strip->scrollRect->SetHorizontalPosition(0.6f);
    game.Run(0.5f);
    const std::string were = places();
    EXPECT_EQ(size_t(std::ranges::count(were, ' ')), rows);
    EXPECT_EQ(Take(before, after), "");
    game.Run(0.5f);
    EXPECT_EQ(places(), were) << "when it comes";
    EXPECT_EQ(Take(after, before), "");
    game.Run(0.5f);
    EXPECT_EQ(places(), were) << "when it goes";
  };
  expectStay("blocks", 1);
  game.TapButton("Grass");
  expectStay("blocks, one chosen", 1);
  game.TapButton("Things");
  expectStay("things", 1);
  game.Selection().SetInstance(*game.All("Hero").at(0), true);
  expectStay("abilities", 1);
  game.Selection().SelectRule(5, true);
  expectStay("settings", 2);
  game.TapButton("close");
  expectStay("abilities, one opened", 1);
  EXPECT_EQ(game.Complaints(), "");
}

// Beside a chosen thing, on its page, and while all of its kind are set.
TEST_F(TakeInTest, WhatComesLooksLikeTheRestOfItsKind) {
  const auto layers = [&] {
    std::vector<int> found;
    for (const char* kind : {"Coin", "Crate"})
      for (const Instance* each : game.All(kind)) found.push_back(each->Object().Layer());
    return found;
  };
  Instance& coin = Spawn("Coin", {2.5f, 0, 0.5f});
  const auto kind = editor.library->entities.GetByGuid(coin.GetEntity().guid);
  editor.SpawnInstance(kind, {4.5f, 0, 0.5f});
  Spawn("Crate", {-2.5f, 0, 0.5f});
  const GameCopy before = Copy();
  editor.SpawnInstance(kind, {6.5f, 0, 0.5f});
  const GameCopy after = Copy();
  const auto expectAlike = [&](std::vector<int> expected) {
    EXPECT_EQ(layers(), expected);
    EXPECT_EQ(Take(after, before), "");
    EXPECT_EQ(Take(before, after), "");
    EXPECT_EQ(layers(), expected) << "when it comes";
  };
  constexpr int plain = LayerData::Instances, outlined = LayerData::Outline, faded = LayerData::Blockout;
  game.Selection().SetInstance(coin, true);
  game.Run(0.5f);
  expectAlike({outlined, plain, plain, faded});
  game.TapButton("Collectable");
  game.TakePicture("take-in-outlines");
  expectAlike({outlined, outlined, outlined, faded});
}

// What was deleted comes back once; what was built goes again, but for what others have made of it.
TEST_F(TakeInTest, WhatComesBackFitsWhatOthersBuiltSince) {
  const auto crates = [&] { return game.All("Crate").size(); };
  Spawn("Crate", {2.5f, 0, 0.5f});
  game.Run(0.2f);
  const GameCopy whole = Copy();
  editor.DeleteInstance(*game.All("Crate").at(0));
  const auto offer = game.app.scenes.FindFirst<BringBack>(true)->Object().FindChild("Deleted");
  EXPECT_TRUE(offer->IsActive());
  EXPECT_EQ(Take(Copy(), whole), "");  // a friend has moved it meanwhile
  StateOf<OpenGame>()->onNewsShown();
  EXPECT_FALSE(offer->IsActive());
  EXPECT_EQ(crates(), 1u);

  const std::string kind = game.All("Crate").at(0)->GetEntity().guid;
  const auto rule = editor.library->rulePrototype->Clone();
  editor.Teach(editor.library->entities.GetByGuid(kind), rule).Detach();
  GameCopy without = Copy();
  std::erase_if(without.content.rules, [&](const auto& each) { return each.guid == rule->guid; });
  std::erase_if(without.content.entities, [&](const auto& each) { return each.guid == kind; });
  for (WorldData& world : without.content.worlds)
    std::erase_if(world.instances, [&](const auto& each) { return each.entityGuid == kind; });
  editor.DeleteInstance(*game.All("Crate").at(0));
  EXPECT_EQ(Take(Copy(), {without.game, without.content}), "");
  EXPECT_FALSE(editor.library->entities.GetByGuid(kind));
  game.TapButton("Bring it back");
  EXPECT_EQ(crates(), 1u);
  EXPECT_TRUE(editor.library->entities.GetByGuid(kind));
  EXPECT_TRUE(editor.library->ContainsRuntime(rule->guid));

  const auto blocks = [&] {
    std::string found;
    for (int x = 0; x < 4; ++x) found += game.BlockAt(x, 0, -3) + " ";
    return found;
  };
  game.TapButton("Stone");
  game.TapButton("paint");
  game.Drag({0.5f, 0, -2.5f}, {2.5f, 0, -2.5f});
  ASSERT_EQ(blocks(), "Stone Stone Stone Empty ");
  const GameCopy here = Copy();
  editor.Builder()->SetPiece({1.5f, 0.5f, -2.5f}, 1);
  editor.Builder()->SetPiece({3.5f, 0.5f, -2.5f}, 1);
  const GameCopy joined = WithAnotherBlock(Copy());
  EXPECT_EQ(Take(Copy(), here), "");
  EXPECT_EQ(Take(here, joined), "");
  game.TapButton("Take it back");
  EXPECT_EQ(blocks(), "Empty Grass Empty Grass ");
  EXPECT_EQ(game.Complaints(), "");
}

// His next tap was meant for what is gone.
TEST_F(TakeInTest, WhoLosesWhatHeHasOpenReadsSoAndBuildsNothing) {
  const auto expectTold = [&](const char* sentence, const GameCopy& joined) {
    EXPECT_EQ(Take(Copy(), joined), "");
    const auto labels = game.app.scenes.FindAll<Engine::Label>();
    EXPECT_TRUE(std::ranges::any_of(labels, [&](const auto* label) { return label->Text() == sentence; }))
        << sentence;
    game.TakePicture("take-in-lost-" + std::string(sentence));
    game.Tap(Vector3(-2.5f, 0, 0.5f));
    EXPECT_EQ(Compare(joined, Copy()), "") << sentence;
  };
  const GameCopy empty = Copy();
  Instance& sign = Spawn("Sign", {2.5f, 0, 0.5f});
  const GameCopy withSign = Copy();
  editor.Teach(editor.library->entities.GetByGuid(sign.GetEntity().guid), EntitySettings::FindKind("Health"))
      .Detach();
  game.Run(0.5f);
  game.TapButton("Stone");
  game.Selection().SetInstance(sign, true);
  game.Run(0.5f);
  game.TapButton("Health");
  game.Run(0.5f);
  expectTold("A friend has taken “Health” away.", withSign);
  game.TapButton("Stone");
  game.Selection().SetInstance(sign, true);
  game.Run(0.5f);
  expectTold("A friend has deleted “Sign”.", empty);
  WorldGrid& grid = *game.app.scenes.FindFirst<WorldGrid>();
  grid.AddWorld({1, 0}, *game.app.assets.Get<WorldTemplateCollection>()->templates.at(0));
  grid.ChangeToWorld({1, 0});
  game.TapButton("Stone");
  game.Selection().SetInstance(Spawn("Sign", {2.5f, 0, 0.5f}), true);  // back from it leads to the ground
  game.Run(0.5f);
  expectTold("A friend has deleted this world.", empty);
  EXPECT_EQ(game.Complaints(), "");
}

// Others of its kind still have it.
TEST_F(TakeInTest, ARuleStaysOpenThoughAFriendDeletesTheThingBehindIt) {
  Instance& sign = Spawn("Sign", {2.5f, 0, 0.5f});
  const auto kind = editor.library->entities.GetByGuid(sign.GetEntity().guid);
  const auto rule = editor.library->rulePrototype->Clone();
  rule->AddFunction();
  editor.Teach(kind, rule).Detach();
  editor.SpawnInstance(kind, {-2.5f, 0, 0.5f});
  GameCopy without = Copy();
  for (WorldData& world : without.content.worlds)
    std::erase_if(world.instances, [&](const auto& each) { return each.guid == sign.Guid(); });
  without = {without.game, without.content};
  game.Selection().SetInstance(sign, true);
  game.Run(0.5f);
  game.TapButton(rule->Title());
  game.Run(0.5f);
  game.TapButton("Write the rule");
  game.Run(0.5f);
  const auto& pages = *game.app.scenes.FindFirst<EditorUI>();
  const auto page = pages.CurrentPageId();
  Scenes::TakeIn(Objects(), Copy(), without);
  game.Run(0.5f);
  EXPECT_EQ(pages.CurrentPageId(), page);
  game.TapButton("back");
  game.Run(0.5f);
  EXPECT_EQ(Take(Copy(), without), "") << "once it is closed";
  EXPECT_EQ(game.All("Sign").size(), 1u);
  EXPECT_EQ(game.Complaints(), "");
}

TEST_F(TakeInTest, AThingHasThePictureOfItsModelAsAFriendHasChangedIt) {
  if (!game.app.System<Engine::Renderer>().CanDraw()) GTEST_SKIP() << "OpenGL ES 3 is missing.";
  const auto model = std::make_shared<Model>();
  model->guid = Engine::NewGuid();
  Shape box;
  box.shapeType = game.app.assets.Get<ShapeType>("Box");
  box.color = std::make_shared<ColorData>();
  box.size = box.scale = Vector3::One;
  model->AddShape(box.Clone());
  editor.library->AddCustomRuntime(model);
  const auto kind = editor.CreateEntity(*game.app.assets.Get<Entity>("My model"));
  EntitySettings::Apply({{"Model.model", model->guid}}, *kind);
  editor.SpawnInstance(kind, {2.5f, 0, 0.5f});
  game.Run(0.5f);
  const GameCopy before = Copy();
  box.position.y = 1;
  model->AddShape(box.Clone());
  const GameCopy after = Copy();
  EXPECT_EQ(Take(after, before), "");
  game.Run(0.5f);
  const auto picture = kind->GetIcon();
  EXPECT_EQ(Take(before, after), "");
  game.Run(0.5f);
  EXPECT_NE(kind->GetIcon(), picture);
  EXPECT_EQ(game.Complaints(), "");
}

// The first friend brings the settings of the world.
TEST_F(TakeInTest, TheEditorGoesOnWithoutShadows) {
  const GameCopy whole = Copy();
  GameCopy without = whole;
  for (WorldData& world : without.content.worlds)
    std::erase_if(world.instances, [&](const auto& each) { return each.entityGuid == world.entityGuid; });
  without = {without.game, without.content};
  EXPECT_EQ(Take(whole, without), "");
  EXPECT_EQ(Take(without, whole), "");
  EXPECT_FALSE(game.Rooms().directionalLight->castsShadows);
}

// A friend who deletes their world would find it changed.
TEST_F(TakeInTest, ThingsThatLoseAnAbilityStayInTheirOrder) {
  const auto crate = editor.library->entities.GetByGuid(Spawn("Crate", {2.5f, 0, 0.5f}).GetEntity().guid);
  Spawn("Coin", {-2.5f, 0, 0.5f});
  const GameCopy before = Copy();
  editor.ForgetAbility(crate, crate->Properties().back());
  EXPECT_EQ(before.FindDifferences(Copy()), (GameCopy::Keys{{"entities", crate->guid}}));
}

// Nothing is left of the one that was open, and all of the other is there: worlds, rules, pictures.
TEST(TakeInGamesTest, AGameBecomesAnyOther) {
  std::vector<GameCopy> games;
  for (const auto& file : std::filesystem::directory_iterator("data/GameLibrary/GameData"))
    games.push_back(Maker{EditorGame({}, file.path().stem())}.Copy());
  Maker maker;
  for (GameCopy& next : games) {
    SCOPED_TRACE(next.game.title);
    const GameCopy here = maker.Copy();
    next.game.guid = here.game.guid;
    next.game.userId = here.game.userId;
    const GameCopy joined(next.game, next.content);
    const std::string differences = maker.Take(here, joined);
    // Its pictures may have come first.
    EXPECT_EQ(differences.empty() ? "" : maker.Take(maker.Copy(), joined), "");
    maker.game.TakePicture("take-in-" + next.game.title);
  }
  EXPECT_EQ(maker.game.Complaints(), "");
}

}  // namespace
}  // namespace Kelbo
