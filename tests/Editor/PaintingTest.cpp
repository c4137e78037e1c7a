#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <set>

#include "Behaviours/EntitySettings.h"
#include "Behaviours/InstanceSkinSprite.h"
#include "Builders/CustomPieceLibrary.h"
#include "Builders/PaintedContentLoader.h"
#include "Builders/Voxel/PieceSet.h"
#include "Content/CustomSprite.h"
#include "Database/AssetDocuments.h"
#include "Database/CloneUtils.h"
#include "Database/CurrentGame.h"
#include "Database/CurrentUser.h"
#include "Database/KitsDB.h"
#include "Database/StartCloud.h"
#include "Editor/GameEditor.h"
#include "Editor/Kits/KitManager.h"
#include "Editor/OpenGame.h"
#include "Editor/PaletteData.h"
#include "Editor/SelectedInstanceData.h"
#include "EditorUI/Creators/BlockCreator.h"
#include "EditorUI/Creators/GridPainter.h"
#include "EditorUI/Creators/SpriteCreator.h"
#include "EditorUI/EditorScreen.h"
#include "EditorUI/EditorUI.h"
#include "EditorUI/EditorUIEvents.h"
#include "EditorUI/Libraries/LibraryUI.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/Guid.h"
#include "Engine/Core/TemporaryFolder.h"
#include "Engine/Input/Input.h"
#include "Engine/Rendering/Material.h"
#include "Engine/Rendering/Renderer.h"
#include "Engine/Rendering/SpriteRenderer.h"
#include "Engine/Rendering/Texture.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/CreationState.h"
#include "Foundation/Scenes.h"
#include "Main/Platform.h"
#include "Main/StartRuntime.h"
#include "Runtime/Entity.h"
#include "Runtime/Instance.h"
#include "Runtime/LevelBase.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/ParameterKinds.h"
#include "Runtime/PropertyState.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuleBase.h"
#include "Runtime/RuntimeLibrary.h"
#include "Scenes/Catalogue.h"
#include "Services/Functions.h"
#include "Services/InviteCode.h"
#include "Services/ServiceHost.h"
#include "Storage/GameData.h"
#include "Widgets/Thumbnail.h"
#include "Widgets/ZuboButton.h"
#include "tests/Editor/EditorGame.h"
#include "tests/RuleSystem/RuleRunner.h"
#include "tests/Widgets/ScreenCheck.h"

namespace Kelbo {
namespace {

using Engine::Vector3;

// The workshops above the editor.
class PaintingTest : public testing::Test {
 protected:
  template <class Creator>
  void Open() {
    if (std::is_same_v<Creator, BlockCreator>) {
      game.TapButton("plus");
      game.TapButton("New");
    } else {
      game.app.assets.Get<EditorUIEvents>()->onGoToSpriteCreator();
    }
    ASSERT_TRUE(game.RunUntil([&] { return IsOpen<Creator>(); }));
    game.Run(0.2f);
  }
  template <class Creator>
  bool IsOpen() const {
    return game.app.scenes.FindFirst<Creator>() != nullptr;
  }
  void Fill(int color) {
    auto& painter = *game.app.scenes.FindFirst<GridPainter>();
    painter.OnColorSelected(color);
    painter.paintTools.at(PaintMode::Fill)->SetOn(true);
    game.Tap(Engine::RectTransform::Of(painter.Object())->ScreenCenter());
  }
  template <class Creator>
  void Save(const std::string& name) {
    game.TapButton("Save");
    for (Engine::TextField* field : game.app.scenes.FindAll<Engine::TextField>()) {
      game.Tap(Engine::RectTransform::Of(field->Object())->ScreenCenter());
      break;
    }
    Engine::ScriptedInput(game.app.System<Engine::Input>()).Type(name).Finish();
    game.TapButton("Save and use it");
    ASSERT_TRUE(game.RunUntil([&] { return !IsOpen<Creator>(); }));
    game.Run(0.2f);
  }

  std::shared_ptr<CustomSprite> Find(const std::string& name) const {
    // Beside those of the games that come with the app.
    for (const auto& [guid, sprite] : game.app.assets.Get<CustomSpriteLibrary>()->CustomSprites())
      if (sprite->Title() == name) return sprite;
    throw Engine::MissingObjectError(name);
  }
  std::shared_ptr<CustomBlock> FindBlock(const std::string& name) const {
    for (const auto& [guid, block] : game.app.assets.Get<CustomPieceLibrary>()->GetCustomBlocks())
      if (block->title == name) return block;
    throw Engine::MissingObjectError(name);
  }
  // Into the frame that stands in the world.
  void Hang(const std::string& sprite) {
    Instance& painting = *game.All("Painting").at(0);
    const PropertyState& skin = *painting.GetEntity().GetPropertyState<SkinPropertySprite>();
    for (const auto& value : skin.ParametersValues())
      if (value->Name() == "Picture") value->SetValue(RuleValue::Create(sprite));
    skin.GetProperty()->UpdateInstance(painting, skin);
  }

  EditorGame game;
};

TEST_F(PaintingTest, APaintedBlockIsBuiltWithAtOnce) {
  Open<BlockCreator>();
  game.TapButton("back");
  EXPECT_TRUE(game.RunUntil([&] { return !IsOpen<BlockCreator>(); })) << "there was nothing to lose";
  game.Run(0.2f);
  game.TapButton("back");
  Open<BlockCreator>();
  Fill(2);
  Save<BlockCreator>("Ruby");
  EXPECT_TRUE(game.app.assets.Get<WorldPaletteData>()->IsPieceSelected());
  game.Tap(Vector3(2.5f, 0, 2.5f));
  EXPECT_EQ(game.BlockAt(2, 0, 2), "Ruby");
  game.TakePicture("painted-block");
  // Its level changes with it; a copy is another block.
  const auto color = [&](const char* name) {
    for (const auto& [guid, block] : game.app.assets.Get<CustomPieceLibrary>()->GetCustomBlocks())
      if (block->title == name) return block->blockTexture->GetPixel(3, 20);
    return Engine::Color32();
  };
  const Engine::Color32 ruby = color("Ruby");
  game.TapButton("copy");
  ASSERT_TRUE(game.RunUntil([&] { return IsOpen<BlockCreator>(); }));
  game.Run(0.2f);
  Fill(11);
  Save<BlockCreator>(" II");
  EXPECT_EQ(color("Ruby"), ruby);
  EXPECT_NE(color("Ruby II"), ruby);
  game.Tap(Vector3(4.5f, 0, 2.5f));
  EXPECT_EQ(game.BlockAt(4, 0, 2), "Ruby II");
  EXPECT_EQ(game.BlockAt(2, 0, 2), "Ruby");
  EXPECT_EQ(game.Complaints(), "");
}

TEST_F(PaintingTest, PicturesInTheWorldChangeWithTheirSprite) {
  game.TapButton("Things");
  Open<SpriteCreator>();
  Fill(2);
  Save<SpriteCreator>("Flame");
  const std::string guid = Find("Flame")->data.guid;
  game.TakeNew("Painting");
  game.Tap(Vector3(2.5f, 0, 0.5f));
  ASSERT_EQ(game.All("Painting").size(), 1u);
  const auto& renderer = *game.All("Painting")[0]->Object().GetInChildren<Engine::SpriteRenderer>();
  EXPECT_TRUE(renderer.sprite) << "shows something before a picture is chosen";
  Hang(guid);
  game.TakePicture("painted-picture");
  const auto pixel = [&] { return renderer.sprite->texture->GetPixel(3, 3); };
  const Engine::Color32 before = pixel();

  game.app.assets.Get<CurrentCustomSprite>()->currentSpriteGuid = guid;
  Open<SpriteCreator>();
  Fill(11);
  game.TapButton("New");
  Save<SpriteCreator>("Leaf");
  EXPECT_NE(pixel(), before);
  EXPECT_EQ(renderer.sprite->rect.width, 16) << "one of the two pictures";
  EXPECT_EQ(game.Complaints(), "");
}

TEST_F(PaintingTest, ANameMeansAnOwnPaintingOnceThereIsOne) {
  game.TapButton("Things");
  game.TakeNew("Painting");
  game.Tap(Vector3(2.5f, 0, 0.5f));
  const auto rule =
      RuleWriter(game.app.assets)
          .NewRule("( this property:" + EntitySettings::FindKind("SkinSprite")->guid +
                   " ) change_setting:" + EntitySettings::FindType("SkinSprite.sprite")->guid + " 'Cat'");
  const auto library = game.app.assets.Get<RuntimeLibrary>();
  library->AddCustomRuntime(rule);
  library->entities.GetByGuid(game.All("Painting").at(0)->GetEntity().guid)->AddProperty(rule);
  const auto known = game.app.assets.Get<CustomSpriteLibrary>();
  const auto listed = [&] {
    const auto saving = game.app.assets.Get<OpenGame>()->Save();
    EXPECT_TRUE(game.RunUntil([&] { return saving.IsDone(); }));
    return game.app.assets.Get<CurrentGame>()->GetGameData()->sprites;
  };
  CustomSpriteData theirs;
  theirs.guid = Engine::NewGuid();
  theirs.title = "Cat";
  known->AddLocalSprite(theirs, nullptr);
  EXPECT_THAT(listed(), testing::ElementsAre(theirs.guid));
  std::string own;
  // A second one is for something else.
  for (int color : {2, 3}) {
    Open<SpriteCreator>();
    Fill(color);
    Save<SpriteCreator>("Cat");
    if (own.empty()) own = std::prev(known->CustomSprites().end())->first;
    EXPECT_THAT(listed(), testing::ElementsAre(own));
  }
}

// By a friend, or by the same player in another window.
TEST_F(PaintingTest, WhatIsPaintedAgainElsewhereShowsHere) {
  Open<BlockCreator>();
  Fill(2);
  Save<BlockCreator>("Ruby");
  game.Tap(Vector3(2.5f, 0, 2.5f));
  game.TapButton("Things");
  Open<SpriteCreator>();
  Fill(2);
  Save<SpriteCreator>("Flame");
  game.TakeNew("Painting");
  game.Tap(Vector3(2.5f, 0, 0.5f));
  CustomSpriteData sprite = Find("Flame")->data;
  Hang(sprite.guid);
  CustomBlockData block;
  for (const auto& [guid, each] : game.app.assets.Get<CustomPieceLibrary>()->GetCustomBlocks())
    if (each->title == "Ruby") each->WriteTo(block);
  block.author = sprite.author;

  const auto paintElsewhere = [&](Engine::Color32 color, int frames) {
    const int side = frames > 1 ? 2 : 1;
    sprite.frameCount = frames;
    sprite.paintedAt = block.paintedAt = Engine::DateTime::UtcNow();
    const auto uploads = Engine::WhenAll(
        CustomTextureUtils::Upload(std::make_shared<Engine::Texture>(16 * side, 16 * side, color),
                                   sprite.guid, CustomTextureType::Sprite),
        CustomTextureUtils::Upload(std::make_shared<Engine::Texture>(32, 32, color), block.guid,
                                   CustomTextureType::Block));
    ASSERT_TRUE(game.RunUntil([&] { return uploads.IsDone(); }));
    SpriteDB::CreateOrUpdateSpriteData(sprite).Detach();
    BlocksDB::CreateOrUpdateBlockData(block).Detach();
  };
  const auto shows = [&](Engine::Color32 color) {
    const auto hangs = [&](const Engine::SpriteRenderer* each) {
      return each->sprite && each->sprite->texture->GetPixel(3, 3) == color && each->sprite->rect.width == 16;
    };
    const auto& blocks = game.Rooms().CurrentBuilder()->GetPieceSets();
    const auto built = std::ranges::find(blocks, "Ruby", &IPieceSet::Title);
    const auto& faces = dynamic_cast<const VoxelLevelEditor::PieceSet&>(**built).materials.at(0)->mainTexture;
    return faces->GetPixel(3, 3) == color &&
           std::ranges::any_of(game.app.scenes.FindAll<Engine::SpriteRenderer>(), hangs);
  };
  constexpr Engine::Color32 blue{30, 40, 200, 255}, green{30, 200, 40, 255}, red{200, 30, 40, 255},
      grey{99, 99, 99, 255};
  // The game is opened anew, by a program that knows none of it yet.
  const auto opened = game.app.assets.Get<OpenGame>();
  const auto saving = opened->Save();
  ASSERT_TRUE(game.RunUntil([&] { return saving.IsDone(); }));
  game.app.assets.Get<CustomPieceLibrary>()->LoadBlocks({}).Detach();
  const auto current = game.app.assets.Get<CurrentGame>();
  current->Open({current->Guid(), "drafts"});
  game.app.scenes.Load(Scenes::Edit).Detach();
  game.Run(0.1f);
  ASSERT_TRUE(game.RunUntil([&] { return opened->IsOpen(); }));
  game.Run(0.5f);
  game.TapButton("Things");
  paintElsewhere(blue, 4);
  EXPECT_TRUE(game.RunUntil([&] { return shows(blue); }, 5));
  game.TakePicture("painted-elsewhere");
  paintElsewhere(green, 1);
  EXPECT_TRUE(game.RunUntil([&] { return shows(green); }, 5)) << "with fewer pictures";

  game.TapButton("Try it");
  game.Run(1);
  paintElsewhere(red, 4);
  game.Run(1);
  EXPECT_TRUE(shows(green)) << "a test goes on with what it has";
  game.TapButton("edit");
  EXPECT_TRUE(game.RunUntil([&] { return shows(red); }, 5));

  Open<SpriteCreator>();
  paintElsewhere(grey, 1);
  game.Run(1);
  game.TapButton("back");
  EXPECT_TRUE(game.RunUntil([&] { return shows(grey); }, 5)) << "after painting something else";
  EXPECT_EQ(game.Complaints(), "");
}

// His account has them from then on.
TEST_F(PaintingTest, WhatAGuestHasPaintedStaysHisWhenHeSignsIn) {
  Open<BlockCreator>();
  Fill(2);
  Save<BlockCreator>("Ruby");
  Open<SpriteCreator>();
  Fill(2);
  Save<SpriteCreator>("Flame");
  Services::ServiceHost server(game.app.scheduler,
                               {(game.app.options.dataFolder / "cloud").string(), "server", true});
  Services::WriteBatch signIn;
  signIn.Merge({"sprites", Find("Flame")->data.guid}, Engine::Value::Map({{"author", "account"}}));
  signIn.Merge({"blocks", FindBlock("Ruby")->guid}, Engine::Value::Map({{"author", "account"}}));
  server.documents.Commit(signIn).Detach();
  game.Run(0.2f);
  const auto loading = Engine::WhenAll(LoadBlocksOfAll(), LoadSpritesOfAll());
  ASSERT_TRUE(game.RunUntil([&] { return loading.IsDone(); }));
  EXPECT_EQ(Find("Flame")->data.author, "account");
  EXPECT_EQ(FindBlock("Ruby")->author, "account");
}

// Where looks are chosen, one can be painted.
TEST_F(PaintingTest, AHeroWearsWhatHisMakerPaints) {
  Instance& hero = *game.All("Hero").at(0);
  const std::string before = game.Content();
  game.Selection().SetInstance(hero, true);
  game.Run(0.5f);
  game.TapButton("Character");
  game.Run(0.3f);
  game.TakePicture("looks");
  game.TapButton("Painting");
  game.TapButton("back");
  EXPECT_EQ(game.Content(), before) << "nothing was chosen";
  game.TapButton("Painting");
  game.TapButton("New");
  ASSERT_TRUE(game.RunUntil([&] { return IsOpen<SpriteCreator>(); }));
  game.Run(0.2f);
  Fill(2);
  Save<SpriteCreator>("Me");
  game.Run(0.5f);
  game.TakePicture("painted-hero");
  const auto* worn = hero.GetProperty<InstanceSkinSprite>();
  ASSERT_TRUE(worn && worn->SpriteData());
  EXPECT_EQ(worn->SpriteData()->Title(), "Me");
  EXPECT_EQ(game.Selection().SelectedAbility()->Title(), "Painting") << "which can be set now";
  game.TapButton("Bring it back");
  game.Run(0.5f);
  EXPECT_EQ(game.Content(), before);
  EXPECT_EQ(game.Complaints(), "");
}

// A library of hundreds opens at once; what is on the screen gets its pictures first.
TEST_F(PaintingTest, ManyBlocksAreShownBitByBit) {
  if (!game.app.System<Engine::Renderer>().CanDraw()) GTEST_SKIP() << "OpenGL ES 3 is missing.";
  const auto library = game.app.assets.Get<CustomPieceLibrary>();
  constexpr int count = 60;
  for (int i = 0; i < count; ++i) {
    CustomBlockData data;
    data.guid = data.title = "block " + std::to_string(i);
    data.category = std::to_string(i / 10);
    library->AddOrUpdateLocalBlock(
        data, std::make_shared<Engine::Texture>(32, 32, Engine::Color32{9, 9, 200, 255}));
  }
  const auto pictures = [&] {
    int shown = 0;
    for (const auto* tile : game.app.scenes.FindAll<Thumbnail>())
      shown += tile->Texture() && tile->Object().GetInParents<LibraryRow>();
    return shown - 1;  // "New" has one, too
  };
  game.app.scenes.FindFirst<EditorUI>()->ShowPage(*Scenes::EditorPageId(Scenes::PageName::BlockLibrary));
  EXPECT_EQ(pictures(), 0) << "the page is there at once";
  ASSERT_TRUE(game.RunUntil([&] { return pictures() == count; }));
  game.Run(0.3f);
  game.TakePicture("many-blocks");
}

// One request that failed hides nothing for good.
TEST_F(PaintingTest, WhatDidNotComeIsAskedForAgain) {
  Open<BlockCreator>();
  Fill(2);
  Save<BlockCreator>("Ruby");
  Open<SpriteCreator>();
  Fill(2);
  Save<SpriteCreator>("Flame");
  // As if this were another game, for which they had not come.
  game.app.assets.Get<CurrentGame>()->GetGameData()->blocks.clear();
  game.app.assets.Get<CustomPieceLibrary>()->LoadBlocks({}).Detach();
  game.app.assets.Get<CustomSpriteLibrary>()->LoadLocalSprites({}, {});
  const auto offers = [&](const char* name) {
    const auto tiles = game.app.scenes.FindAll<ZuboButtonBase>();
    return std::ranges::any_of(tiles, [&](const ZuboButtonBase* tile) {
      return tile->text && tile->text->Text() == name && tile->Object().GetInParents<LibraryRow>();
    });
  };
  auto& cloud = game.app.System<Services::ServiceHost>();
  for (const auto& [page, name] :
       {std::pair(Scenes::PageName::BlockLibrary, "Ruby"), {Scenes::PageName::SpriteLibrary, "Flame"}}) {
    cloud.SetOffline(true);
    game.app.scenes.FindFirst<EditorUI>()->ShowPage(*Scenes::EditorPageId(page));
    game.Run(1);
    EXPECT_FALSE(offers(name));
    EXPECT_THAT(ScreenCheck(game.app, std::string("library-offline-") + name).InAllShapes(),
                testing::IsEmpty());
    cloud.SetOffline(false);
    game.TapButton("Try again");
    EXPECT_TRUE(game.RunUntil([&] { return offers(name); }, 5)) << name;
    game.Run(0.2f);
    game.TakePicture(std::string("library-") + name);
    game.TapButton("back");
  }
}

// A short outage while the game was opened must not cost a maker what he painted.
TEST_F(PaintingTest, WhatDidNotComeIsNotPaintedOver) {
  Open<BlockCreator>();
  Fill(2);
  Save<BlockCreator>("Ruby");
  const auto library = game.app.assets.Get<CustomPieceLibrary>();
  const Engine::Color32 ruby = FindBlock("Ruby")->blockTexture->GetPixel(3, 20);
  CustomBlockData data;
  FindBlock("Ruby")->WriteTo(data);
  data.author = FindBlock("Ruby")->author;
  library->AddOrUpdateLocalBlock(data, nullptr);  // as if it had not come
  EXPECT_NE(FindBlock("Ruby")->blockTexture->GetPixel(3, 20), ruby);
  auto& cloud = game.app.System<Services::ServiceHost>();
  cloud.SetOffline(true);
  game.TapButton("edit");
  game.Run(1);
  EXPECT_FALSE(IsOpen<BlockCreator>());
  cloud.SetOffline(false);
  game.TapButton("edit");
  ASSERT_TRUE(game.RunUntil([&] { return IsOpen<BlockCreator>(); }));
  EXPECT_EQ(FindBlock("Ruby")->blockTexture->GetPixel(3, 20), ruby);
}

// ---- Rules name paintings by their titles

// The name stands in the line, or is a value of the rule: by default, for a kind or for one thing.
struct NamedPainting {
  const char *inLine, *byDefault = "", *ofKind = "", *ofThing = "";
};

class Painter : public EditorGame {
 public:
  using EditorGame::EditorGame;

  template <class T>
  T Wait(Engine::Task<T> task) {
    EXPECT_TRUE(RunUntil([&] { return task.IsDone(); }));
    return task.Result();
  }
  // All of it is red, more or less.
  void Paint(const char* title, uint8_t red) {
    CustomSpriteData sprite;
    sprite.guid = Engine::NewGuid();
    sprite.author = StateOf<CurrentUser>()->user.guid;
    sprite.title = title;
    sprite.frameCount = 1;
    const auto sheet = std::make_shared<Engine::Texture>(16, 16, Engine::Color32{red, 0, 0, 255});
    Wait(CustomTextureUtils::Upload(sheet, sprite.guid, CustomTextureType::Sprite));
    Wait(SpriteDB::CreateOrUpdateSpriteData(sprite));
    StateOf<CustomSpriteLibrary>()->AddLocalSprite(sprite, sheet);
  }
  // Shows that one as soon as its rule runs.
  Instance& Place(const NamedPainting& painting) {
    GameEditor& editor = Editor();
    std::shared_ptr<StringParameterType> name;
    for (const auto& kind : editor.library->parameterTypePrototypes)
      if (std::dynamic_pointer_cast<StringParameterType>(kind))
        name = std::dynamic_pointer_cast<StringParameterType>(kind->Clone());
    name->defaultValue = painting.byDefault;
    editor.library->AddCustomRuntime(name);
    const auto rule =
        _rules.NewRule("( this property:" + EntitySettings::FindKind("SkinSprite")->guid +
                       " ) change_setting:" + EntitySettings::FindType("SkinSprite.sprite")->guid + " " +
                       (*painting.inLine ? painting.inLine : "own_setting:" + name->guid));
    rule->PushParameterType(name);
    editor.library->AddCustomRuntime(rule);
    const auto thing = editor.CreateEntity(*app.assets.Get<Entity>("Painting"));
    IParameter& setting = *thing->AddProperty(rule).GetParameter(*name);
    const auto set = [](IParameter& value, const char* text) {
      if (*text) value.SetValue(RuleValue::Create(std::string(text)));
    };
    set(setting, painting.ofKind);
    Instance& placed = editor.SpawnInstance(thing, {2.5f, 0, 0.5f});
    if (!*painting.ofThing) return placed;
    InstanceDescriptor descriptor = editor.GetDescriptorForInstance(placed);
    auto own = ParameterUtils::Clone(setting);
    set(*own, painting.ofThing);
    descriptor.overrides.emplace_back(rule->guid, std::move(own));
    editor.ListFor(*thing).AddOrUpdateInstance(descriptor);
    return placed;
  }
  GameEditor& Editor() const { return *app.scenes.FindFirst<GameEditor>(); }
  void Edit(const std::string& draft) {
    StateOf<CurrentGame>()->Open({draft, "drafts"});
    app.scenes.Load(Scenes::Edit).Detach();
    Run(0.1f);
    WaitForEditor();
  }
  void WaitForEditor() {
    ASSERT_TRUE(RunUntil([] { return StateOf<OpenGame>()->IsOpen(); }));
    Run(0.1f);
  }
  std::string Share() {
    Wait(StateOf<OpenGame>()->Publish());
    EXPECT_EQ(Complaints(), "");
    return StateOf<CurrentGame>()->Guid();
  }

 private:
  RuleWriter _rules{app.assets};
};

// The editor has the paintings of everybody, players those that the game lists. So all is looked at on
// devices that know nothing else.
class NamedPaintingsTest : public testing::Test {
 protected:
  using Seen = std::multiset<std::string>;  // titles and colours

  static Seen Look() {
    Seen seen;
    for (const Instance* thing : Engine::App::Current().scenes.FindAll<Instance>()) {
      const auto* skin = thing->isStarted ? thing->GetProperty<InstanceSkinSprite>() : nullptr;
      const auto shown = skin ? skin->SpriteData() : nullptr;
      if (shown && shown->spriteSheet)
        seen.insert(shown->Title() + " " + std::to_string(shown->spriteSheet->GetPixel(3, 3).r));
      else if (skin)
        seen.insert("nothing");
    }
    return seen;
  }
  Seen LookAsStranger(const std::string& game) const {
    Engine::App app({.dataFolder = folder.path / game, .randomSeed = 1});
    app.scheduler.waitsForResults = true;
    AddPlatform(app, true);
    StartRuntime(app);
    StartCloud(app, (folder.path / "cloud").string(), "stranger");
    Scenes::DeclareAll(app);
    app.assets.Get<CurrentGame>()->Open({game, "public"});
    app.scenes.Load(Scenes::PlayLevel).Detach();
    for (int i = 0; i < 1000 && Look().empty(); ++i) app.RunFrame(1 / 30.0f);
    app.RunFrames(10, 1 / 30.0f);
    return Look();
  }

  const Engine::TemporaryFolder folder;
  const Seen all{"Leaf 10", "Face2 20", "Moon 30", "Star 40", "Sun 50", "7 60"};
  std::string draft;

  // A game of these and a kit of each kind, which a friend may change, too.
  void MakeGame() {
    Painter game(folder.path, "", "", "maker");
    Services::ServiceHost server(game.app.scheduler, {(folder.path / "cloud").string(), "server", true});
    game.Wait(server.documents.Update({"users", StateOf<CurrentUser>()->user.guid},
                                      Engine::Value::Map({{"isAdmin", true}})));
    uint8_t red = 0;
    for (const char* title : {"Leaf", "Face2", "Moon", "Star", "Sun", "7", "Unused"})
      game.Paint(title, red += 10);
    for (const NamedPainting& painting : {NamedPainting{"'Leaf'"},
                                          {"( 'Face' + 2 )"},
                                          {"", "Moon"},
                                          {"", "", "Star"},
                                          {"", "", "", "Sun"},
                                          {"( to_text 7 )"}}) {
      Instance& thing = game.Place(painting);
      // What is set for one thing stays with it.
      if (!*painting.ofThing)
        game.Wait(game.app.scenes.FindFirst<KitManager>(true)->CreateKit(&thing, "Kit", "", "", true));
    }
    game.TapButton("Try it");
    game.Run(1);
    EXPECT_EQ(Look(), all);
    game.TapButton("edit");
    game.Run(0.5f);
    game.Wait(StateOf<OpenGame>()->Save());
    EXPECT_EQ(StateOf<CurrentGame>()->GetGameData()->sprites.size(), all.size()) << "and no others";
    draft = StateOf<CurrentGame>()->Guid();
    Services::WriteBatch sharing;
    const Engine::Value code = Services::InviteCodeOf(draft);
    sharing.Set({"invites", code.AsText()}, Engine::Value::Map({{"gameGuid", draft}}));
    sharing.Merge({"drafts", draft}, Engine::Value::Map({{"isShared", true}}));
    game.Wait(server.documents.Commit(sharing));
  }
};

TEST_F(NamedPaintingsTest, AreSeenByAllWhoPlay) {
  MakeGame();
  std::string withKits, remix;
  {
    Painter game(folder.path, "", "", "friend");
    // As if the kits were newer than this visit.
    StateOf<CustomSpriteLibrary>()->LoadLocalSprites({}, {});
    game.Paint("Leaf", 90);
    for (const KitData& kit : game.Wait(KitsDB::GetPublicKits())) {
      const auto made = game.Wait(game.app.scenes.FindFirst<KitManager>(true)->ApplyKit(kit.guid));
      const auto thing = StateOf<RuntimeLibrary>()->entities.GetByGuid(made.guid);
      game.Editor().SpawnInstance(thing, {2.5f, 0, 0.5f});
    }
    withKits = game.Share();
    game.Wait(game.app.System<Services::ServiceHost>().functions.Call(
        "openInvite", Engine::Value::Map({{"code", Services::InviteCodeOf(draft)}})));
    game.Edit(draft);
    game.Paint("Tree", 100);
    game.Place({"'Tree'"});
    game.Wait(StateOf<OpenGame>()->Save());
  }
  EXPECT_EQ(LookAsStranger(withKits), (Seen{"Leaf 10", "Face2 20", "Moon 30", "Star 40", "7 60"}));
  Seen withFriend = all;
  withFriend.insert("Tree 100");
  Painter(folder.path, draft, "drafts", "maker").Share();
  EXPECT_EQ(LookAsStranger(draft), withFriend);
  {
    Painter game(folder.path, "", "", "friend");
    const auto shared = game.Wait(GameDataLoader::RetrieveGameData(draft, "public"));
    game.Wait(CloneUtils::CloneAsync(StateOf<CurrentUser>()->user.guid, draft, "public",
                                     game.app.assets.Get<LevelTypeCollection>(), StateOf<CurrentGame>(),
                                     *shared));
    game.WaitForEditor();
    // A kit brings along what somebody else has painted.
    const auto kits = game.app.scenes.FindFirst<KitManager>(true);
    for (Instance* thing : game.All("Painting")) game.Wait(kits->CreateKit(thing, "Kit", "", "", false));
    std::set<std::string> painted;
    for (const KitData& kit : game.Wait(KitsDB::GetPersonalKits(StateOf<CurrentUser>()->user)))
      painted.insert(kit.sprites.begin(), kit.sprites.end());
    EXPECT_EQ(painted.size(), withFriend.size() - 1) << "all but what is set for one thing";
    remix = game.Share();
  }
  EXPECT_EQ(LookAsStranger(remix), withFriend);
}

}  // namespace
}  // namespace Kelbo
