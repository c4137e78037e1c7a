#include <gmock/gmock.h>

#include <cstdlib>

#include "Behaviours/ContentKinds.h"
#include "Behaviours/InstanceSkinSprite.h"
#include "Behaviours/SpriteNames.h"
#include "Builders/CustomPieceLibrary.h"
#include "Builders/Voxel/PieceSet.h"
#include "Content/CustomSprite.h"
#include "Content/SpritePlayer.h"
#include "Database/AssetDocuments.h"
#include "Database/CurrentGame.h"
#include "Database/CurrentUser.h"
#include "Database/GameDataLoader.h"
#include "Database/TrafficStats.h"
#include "EditorUI/Creators/BlockCreator.h"
#include "EditorUI/Creators/GridPainter.h"
#include "EditorUI/Creators/SpriteCreator.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/Files.h"
#include "Engine/Core/Json.h"
#include "Engine/Core/Log.h"
#include "Engine/Core/TemporaryFolder.h"
#include "Engine/Input/ScriptedInput.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Engine/Rendering/Renderer.h"
#include "Engine/Rendering/SpriteRenderer.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/CreationState.h"
#include "Foundation/Scenes.h"
#include "Main/Platform.h"
#include "Main/StartRuntime.h"
#include "Runtime/Bootstrapper.h"
#include "Runtime/Entity.h"
#include "Runtime/GameController.h"
#include "Runtime/GameLibrary.h"
#include "Runtime/Instance.h"
#include "Runtime/LevelBase.h"
#include "Runtime/PropertyState.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/SaveManager.h"
#include "Runtime/Shape.h"
#include "Runtime/Stage.h"
#include "Scenes/Catalogue.h"
#include "Storage/EntityData.h"
#include "Storage/GameData.h"
#include "Widgets/ToggleStrip.h"
#include "tests/Services/TestHost.h"
#include "tests/Widgets/ScreenCheck.h"

namespace Kelbo {
namespace {

using Engine::Color32;
using Engine::Vector2;
using Engine::Vector2Int;
using testing::ElementsAre;
using testing::IsEmpty;

constexpr const char* StarGarden = "6f1d2c1e-7f1b-4f7e-9a53-0d6f6b1c9a01";
constexpr Color32 Clear{0, 0, 0, 0};
constexpr const char* Offer = "Go on painting?";

using Documents = std::map<std::string, std::string>;

Documents DocumentsOf(const GameDataStore& content) {
  Documents all;
  for (const auto& each : content.entities) all[each.guid] = Engine::Json::Write(Engine::ToValue(each));
  for (const auto& each : content.models) all[each.guid] = Engine::Json::Write(Engine::ToValue(each));
  for (const auto& each : content.worlds) all[each.guid] = Engine::Json::Write(Engine::ToValue(each));
  for (const auto& each : content.levels) all[each->guid] = Engine::Json::Write(each->ToDocument());
  return all;
}

// They are long: only the start of each difference.
std::string Differences(const Documents& before, const Documents& after) {
  std::string found;
  for (const auto& [guid, text] : before) {
    const std::string& now = after.contains(guid) ? after.at(guid) : "";
    const size_t at = size_t(std::ranges::mismatch(text, now).in1 - text.begin());
    if (text != now)
      found += guid + ": " + text.substr(at, 80) + " | " + now.substr(std::min(at, now.size()), 80) + "\n";
  }
  return found;
}

struct Machine {
  explicit Machine(const std::filesystem::path& folder) : app({.dataFolder = folder}) {
    AddPlatform(app, true);
  }
  Engine::App app;
};

// A program whose player is signed in, and who touches what is to be seen.
class Player : public Machine {
 public:
  Player(const std::filesystem::path& folder, const std::string& device)
      : Machine(folder / device), host(Services::ServiceHost::AddTo(app, {folder.string(), device})) {
    StartRuntime(app);
    Scenes::DeclareAll(app);
    const auto signIn = host.accounts.SignInAnonymously();
    RunUntil([&] { return signIn.IsDone(); });
    UserData user;
    user.guid = signIn.Result().id;
    Get<CurrentUser>().Initialize(user, true);
    Engine::RenderWorld::Get().screenSize = {390, 844};
  }

  template <class T>
  T& Get() {
    return *app.assets.Get<T>();
  }
  template <class T>
  T& Find() {
    return *app.scenes.FindFirst<T>();
  }
  bool RunUntil(const std::function<bool()>& condition) {
    for (int i = 0; i < 4000 && !condition(); ++i) {
      app.RunFrame(1 / 60.0f);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return condition();
  }
  void Open(const char* scene) {
    const auto loading = app.scenes.Load(scene);
    ASSERT_TRUE(RunUntil([&] { return loading.IsDone(); }));
    app.RunFrames(3);
  }
  void Play(const std::string& game, const std::string& collection = "public") {
    Get<CurrentGame>().Open({game, collection});
    app.scenes.Load(Scenes::PlayLevel).Detach();
    app.RunFrame();
    // A run changes the worlds.
    Find<Bootstrapper>().onDataLoaded.Add([this] { opened = DocumentsOfGame(); });
    ASSERT_TRUE(RunUntil([&] { return Controller().IsRunning(); }));
  }
  Documents DocumentsOfGame() {
    return DocumentsOf(
        SaveManager::CopyContent(Get<RuntimeLibrary>(), *Get<RoomManagerReference>().Reference()));
  }
  GameController& Controller() { return *Get<GameControllerReference>().Reference(); }

  // A control by its text or its icon.
  void Tap(const std::string& name, int with = 1) {
    for (Engine::Control* control : app.scenes.FindAll<Engine::Control>()) {
      if (!control->IsLive()) continue;
      const auto* label = control->Object().GetInChildren<Engine::Label>();
      const auto* icon = control->Object().GetInChildren<Engine::Icon>();
      if ((!icon || icon->Name() != name) && (!label || label->Text() != name)) continue;
      const Vector2 place = Engine::RectTransform::Of(control->Object())->ScreenCenter();
      finger.Down(with, place).Wait(0.05f).Up(with).Finish();
      return app.RunFrames(2);
    }
    FAIL() << "There is no control " << name;
  }
  // In a row of a move's pictures.
  void TapPicture(const std::string& row, size_t place) {
    for (auto* each : app.scenes.FindAll<Engine::RectTransform>())
      if (each->Object().name == row) {
        finger.Tap(Engine::RectTransform::Of(*each->Object().Children().at(place))->ScreenCenter()).Finish();
        return app.RunFrames(2);
      }
    FAIL() << "There is no row " << row;
  }
  bool Shows(const std::string& text) {
    return std::ranges::any_of(app.scenes.FindAll<Engine::Label>(),
                               [&](const auto* label) { return label->IsLive() && label->Text() == text; });
  }
  Vector2 PlaceOf(Vector2Int pixel) {
    const auto& painter = Find<GridPainter>();
    const auto corners = Engine::RectTransform::Of(painter.Object())->WorldCorners();
    const float step = (corners[2].x - corners[0].x) / float(painter.Size());
    return {corners[0].x + (float(pixel.x) + 0.5f) * step, corners[1].y - (float(pixel.y) + 0.5f) * step};
  }
  void Dot(Vector2Int pixel) { finger.Tap(PlaceOf(pixel)).Finish(); }
  void Stroke(Vector2Int from, Vector2Int to) { finger.Drag(PlaceOf(from), PlaceOf(to), 0.1f).Finish(); }
  void Pick(int color) { Find<GridPainter>().colorStrip->Select(color); }
  Color32 At(Vector2Int pixel) { return Find<GridPainter>().GetColorAt(pixel).ToColor32(); }
  void TakePicture(const std::string& name) {
    if (const char* pictures = std::getenv("KELBO_SCREENSHOTS"))
      Engine::SaveScreenshot(std::string(pictures) + "/" + name + ".png");
  }

  Services::ServiceHost& host;
  Documents opened;  // of the last game
  Engine::ScriptedInput finger{app.System<Engine::Input>()};
};

class CreatorsTest : public testing::Test {
 protected:
  const Engine::TemporaryFolder temporary;
  const std::filesystem::path folder = temporary.path;
};

TEST_F(CreatorsTest, ToolsPaintAndStepsGoBack) {
  Player maker(folder, "maker");
  maker.Open(Scenes::SpriteCreator);
  auto& painter = maker.Find<GridPainter>();
  const Color32 first = painter.SelectedColor().ToColor32();
  maker.Stroke({1, 1}, {9, 1});
  for (int x = 1; x <= 9; ++x) EXPECT_EQ(maker.At({x, 1}), first) << "a quick finger leaves no gap";
  maker.Pick(5);
  const Color32 second = painter.SelectedColor().ToColor32();
  maker.Tap("stop");
  maker.Stroke({2, 4}, {5, 7});
  EXPECT_EQ(maker.At({3, 6}), second);
  EXPECT_EQ(maker.At({6, 7}), Clear);

  // After picking, the same finger paints nothing, and the earlier tool is back.
  maker.Tap("picker");
  maker.Stroke({1, 1}, {1, 9});
  EXPECT_EQ(painter.SelectedColor().ToColor32(), first);
  EXPECT_EQ(painter.Mode(), PaintMode::Rect);
  EXPECT_EQ(maker.At({1, 9}), Clear);
  EXPECT_EQ(painter.colorStrip->CurrentSelection(), 0);

  // Over what is clear, but not through the line.
  maker.Tap("fill");
  maker.Dot({15, 15});
  EXPECT_EQ(maker.At({0, 0}), first);
  EXPECT_EQ(maker.At({3, 6}), second);
  maker.Tap("eraser");
  maker.Dot({3, 6});
  EXPECT_EQ(maker.At({2, 4}), Clear);
  EXPECT_EQ(maker.At({1, 4}), first);

  maker.Tap("undo");
  maker.Tap("undo");
  EXPECT_EQ(maker.At({0, 0}), Clear);
  EXPECT_EQ(maker.At({3, 6}), second);
  maker.Tap("redo");
  EXPECT_EQ(maker.At({0, 0}), first);
  maker.Tap("undo");
  maker.Tap("undo");
  maker.Tap("undo");
  EXPECT_EQ(maker.At({1, 1}), Clear);
  EXPECT_FALSE(painter.undoButton->IsInteractable());

  // A second finger starts a stroke of its own; both can be undone.
  maker.Tap("eraser");
  maker.Tap("edit");
  const auto at = [&](int x, int y) { return maker.PlaceOf({x, y}); };
  maker.finger.Down(1, at(2, 12)).Wait(0.05f).Down(2, at(13, 12)).Wait(0.05f).Move(1, at(2, 14));
  maker.finger.Wait(0.05f).Move(2, at(13, 14)).Wait(0.05f).Up(1).Wait(0.05f).Up(2).Finish();
  EXPECT_NE(maker.At({13, 13}), Clear);
  EXPECT_EQ(maker.At({8, 13}), Clear) << "nothing between them";
  maker.Tap("undo");
  maker.Tap("undo");
  EXPECT_EQ(maker.At({2, 12}), Clear);
  EXPECT_FALSE(painter.undoButton->IsInteractable());

  // What ends outside is a step like any other.
  maker.finger.Drag(maker.PlaceOf({3, 3}), maker.PlaceOf({3, 30}), 0.1f).Finish();
  EXPECT_NE(maker.At({3, 3}), Clear);
  maker.Tap("undo");
  EXPECT_EQ(maker.At({3, 3}), Clear);
}

TEST_F(CreatorsTest, AWholeSheetTakesThePlaceOfWhatWasPainted) {
  constexpr Color32 red{200, 30, 40, 255};
  Player maker(folder, "maker");
  maker.Open(Scenes::SpriteCreator);
  auto& creator = maker.Find<SpriteCreator>();
  creator.AddFrame(false);
  maker.Stroke({1, 1}, {5, 1});
  const auto other = CustomSprite::Create(8);
  other->AddFrame();
  other->AddFrame();
  const auto picture = other->GetFrame(2);
  picture->SetPixel(3, 4, red);
  other->SetFrame(2, *picture);

  creator.OverrideSpriteSheet(other->spriteSheet, 3);
  EXPECT_EQ(creator.CurrentFrame(), 0);
  EXPECT_EQ(maker.Find<GridPainter>().Size(), 8);
  EXPECT_EQ(maker.At({1, 1}), Clear);
  creator.PrevFrame();
  EXPECT_EQ(maker.At({3, 3}), red) << "the painter counts rows from the top";
}

TEST_F(CreatorsTest, EachStepIsAPictureToReturnTo) {
  Player maker(folder, "maker");
  maker.Open(Scenes::SpriteCreator);
  auto& painter = maker.Find<GridPainter>();
  const auto picture = [&] {
    std::string pixels;
    for (int i = 0; i < 256; ++i) {
      const Color32 color = maker.At({i % 16, i / 16});
      pixels += {char(color.r), char(color.g), char(color.b), char(color.a)};
    }
    return pixels;
  };
  Engine::Random random(1);
  std::vector<std::string> pictures{picture()};
  size_t now = 0;
  const auto anywhere = [&] { return Vector2Int(random.Range(-4, 20), random.Range(-4, 20)); };
  const auto draw = [&] {
    Engine::Pointer pointer{.finger = 1,
                            .position = maker.PlaceOf({random.Range(0, 16), random.Range(0, 16)})};
    painter.SelectMode(random.Range(0, 5) ? PaintMode(random.Range(0, 2)) : PaintMode::Fill);
    painter.OnColorSelected(random.Range(0, 8));
    painter.OnPointerDown(pointer);
    for (int moves = random.Range(0, 4); moves > 0; --moves) {
      pointer.position = maker.PlaceOf(anywhere());
      painter.OnDrag(pointer);
    }
    painter.OnPointerUp(pointer);
  };
  for (int step = 0; step < 400; ++step) {
    const int act = random.Range(0, 10);
    if (act < 3) {
      painter.Undo();
      now -= now > 0;
    } else if (act < 5) {
      painter.Redo();
      now += now + 1 < pictures.size();
    } else {
      if (act == 5)
        painter.RotateTexture();
      else
        draw();
      pictures.resize(++now);
      pictures.push_back(picture());
    }
    ASSERT_EQ(picture(), pictures[now]) << "step " << step;
    ASSERT_EQ(painter.undoButton->IsInteractable(), now > 0);
    ASSERT_EQ(painter.redoButton->IsInteractable(), now + 1 < pictures.size());
  }
}

TEST_F(CreatorsTest, APictureStaysWholeWhenAnotherFingerChangesItMeanwhile) {
  Player maker(folder, "maker");
  for (const std::string change : {"Coarser", "Finer", "New", "Copy", "forward", "Turn", "undo"}) {
    SCOPED_TRACE(change);
    maker.Get<CurrentCustomSprite>().Clear();
    maker.Open(Scenes::SpriteCreator);
    if (maker.Shows(Offer)) maker.Tap("Throw it away");
    auto& painter = maker.Find<GridPainter>();
    const auto picture = [&] {
      const auto pixels = painter.Picture()->Pixels();
      return std::vector<Color32>(pixels.begin(), pixels.end());
    };
    maker.Stroke({0, 0}, {0, 15});
    maker.Tap("Change");
    maker.finger.Down(1, maker.PlaceOf({2, 2})).Wait(0.05f).Move(1, maker.PlaceOf({9, 2})).Finish();
    maker.Tap(change, 2);
    const auto changed = picture();
    maker.finger.Move(1, maker.PlaceOf({3, 3})).Wait(0.05f).Up(1).Finish();
    EXPECT_EQ(picture(), changed) << "its stroke was over";
    int steps = 0;
    for (; painter.undoButton->IsInteractable() && steps < 5; ++steps) maker.Tap("undo");
    for (int i = 0; i < steps; ++i) maker.Tap("redo");
    EXPECT_EQ(picture(), changed);
    const bool isNewPicture = change == "Coarser" || change == "Finer" || change == "New";
    EXPECT_EQ(steps, isNewPicture ? 0 : change == "Turn" ? 3 : change == "undo" ? 1 : 2);
  }
}

TEST_F(CreatorsTest, AStepIsTakenBackInTheFrameWhereItWasMade) {
  Player maker(folder, "maker");
  maker.Open(Scenes::SpriteCreator);
  auto& creator = maker.Find<SpriteCreator>();
  // The dots of the first row, frame by frame; the open frame has a star.
  const auto dots = [&] {
    std::string found;
    for (int frame = 0; frame < creator.Sprite()->TotalFrames(); ++frame) {
      const bool isOpen = frame == creator.CurrentFrame();
      const auto picture = isOpen ? maker.Find<GridPainter>().Picture() : creator.Sprite()->GetFrame(frame);
      for (int x = 0; x < picture->Width(); ++x)
        if (picture->GetPixel(x, picture->Height() - 1).a) found += std::to_string(x);
      found += isOpen ? "*|" : "|";
    }
    return found;
  };
  maker.Dot({0, 0});
  maker.Tap("New");
  maker.Dot({1, 0});
  maker.Tap("forward");
  maker.Dot({2, 0});
  const std::pair<const char*, const char*> steps[] = {
      {"Copy", "02|1|02*|"}, {"undo", "0*|1|02|"},    {"undo", "0|*|02|"},  {"forward", "0||02*|"},
      {"redo", "0|1*|02|"},  {"forward", "0|1|02*|"}, {"redo", "02*|1|02|"}};
  for (const auto& [button, shown] : steps) {
    maker.Tap(button);
    EXPECT_EQ(dots(), shown) << button;
  }
  // The fifth frame needs a larger sheet, in which the others lie elsewhere.
  for (const char* button : {"Copy", "Copy", "undo"}) maker.Tap(button);
  EXPECT_EQ(dots(), "0*|1|02|02|02|");
}

TEST_F(CreatorsTest, FramesKeepTheirPixelsWhereverTheyStand) {
  Player maker(folder, "maker");
  maker.Open(Scenes::SpriteCreator);
  auto& creator = maker.Find<SpriteCreator>();
  // Each has its number as a dot in the first row.
  maker.Dot({0, 0});
  for (int frame = 1; frame < 5; ++frame) {
    maker.Tap("New");
    maker.Dot({frame, 0});
  }
  const auto dots = [&] {
    std::string found;
    for (int frame = 0; frame < creator.Sprite()->TotalFrames(); ++frame) {
      const auto picture = creator.Sprite()->GetFrame(frame);
      for (int x = 0; x < picture->Width(); ++x)
        if (picture->GetPixel(x, picture->Height() - 1).a) found += std::to_string(x) + " ";
    }
    return found;
  };
  maker.Tap("forward");
  EXPECT_EQ(creator.CurrentFrame(), 0) << "after the last comes the first";
  EXPECT_EQ(dots(), "0 1 2 3 4 ");
  EXPECT_EQ(creator.Sprite()->spriteSheet->Width(), 64);
  EXPECT_EQ(creator.Sprite()->spriteSheet->GetPixel(4, 31), creator.Sprite()->GetFrame(4)->GetPixel(4, 15));
  maker.Tap("Change");
  maker.Tap("Finer");
  EXPECT_EQ(dots(), "0 1 2 3 4 5 6 7 8 9 ");
  maker.Tap("Coarser");
  EXPECT_EQ(dots(), "0 1 2 3 4 ");
  maker.Tap("Copy");
  EXPECT_EQ(dots(), "0 1 2 3 4 0 ");
}

TEST_F(CreatorsTest, WhoeverLeavesInTheMiddleHarmsNothing) {
  Player maker(folder, "maker");
  auto& library = maker.Get<CustomSpriteLibrary>();
  const auto sprite = CustomSprite::Create(16);
  sprite->AddAnim().name = "Jump";
  library.AddLocalSprite(sprite->data, sprite->spriteSheet);
  const auto kept = library.GetCustomSprite(sprite->data.guid)->Copy();
  maker.Get<CurrentCustomSprite>().currentSpriteGuid = sprite->data.guid;
  maker.Open(Scenes::SpriteCreator);
  bool hasLeft = false;
  maker.Find<SpriteCreator>().onLeft.Add([&] { hasLeft = true; });
  for (int i = 0; i < 5; ++i) maker.Tap("New");
  maker.Dot({3, 3});
  maker.Tap("Moves");
  maker.Tap("trash");

  // Nor does a save that fails.
  maker.Tap("Save");
  maker.host.SetOffline(true);
  maker.Tap("Save and use it");
  const auto& stored = *library.GetCustomSprite(sprite->data.guid);
  ASSERT_TRUE(
      maker.RunUntil([&] { return maker.Shows("That did not work. Is there a connection? Try again."); }));
  EXPECT_FALSE(hasLeft);
  const std::string begun = folder / "maker" / "begun";
  Engine::Files::Delete(begun);
  Engine::Files::WriteText(begun, "no folder");
  maker.Tap("back");
  EXPECT_FALSE(hasLeft) << "asks where there is no room to keep it";
  maker.Tap("Leave");
  EXPECT_TRUE(hasLeft);
  EXPECT_EQ(Engine::ToValue(stored.data), Engine::ToValue(kept->data));
  EXPECT_TRUE(std::ranges::equal(stored.spriteSheet->Pixels(), kept->spriteSheet->Pixels()));
  EXPECT_EQ(maker.Get<CurrentCustomSprite>().spriteData, nullptr);
}

TEST_F(CreatorsTest, WhatWasBegunIsOfferedAgainWhicheverWayOneLeaves) {
  const std::filesystem::path device = folder / "maker", copy = folder / "killed";
  const struct {
    const char* name;
    std::function<void(Player&)> leave;
  } ways[] = {{"closing the window", [](Player&) {}},
              {"back", [](Player& maker) { maker.Tap("back"); }},
              {"another page", [](Player& maker) { maker.Open(Scenes::Gallery); }},
              // The next run finds what lay on the disk at that moment.
              {"killed", [&](Player& maker) {
                 maker.app.RunFrames(240);
                 std::filesystem::copy(device, copy, std::filesystem::copy_options::recursive);
               }}};
  std::map<std::string, int> dots;
  Color32 color;
  const auto paintOn = [&](Player& maker, const char* scene) {
    maker.Open(scene);
    int& count = dots[scene];
    EXPECT_EQ(maker.Shows(Offer), count > 0);
    if (count > 0) maker.Tap("Go on");
    for (int x = 0; x < count; ++x) EXPECT_EQ(maker.At({x, 3}), color) << scene;
    maker.Pick(5);
    maker.Dot({count++, 3});
    color = maker.At({0, 3});
  };
  for (const auto& way : ways) {
    SCOPED_TRACE(way.name);
    {
      Player maker(folder, "maker");
      paintOn(maker, Scenes::BlockCreator);
      paintOn(maker, Scenes::SpriteCreator);
      way.leave(maker);
    }
    if (!std::filesystem::exists(copy)) continue;
    std::filesystem::remove_all(device);
    std::filesystem::rename(copy, device);
  }
  Player maker(folder, "maker");
  const UserData own = maker.Get<CurrentUser>().user;
  UserData other;
  other.guid = "somebody else";
  for (const char* scene : {Scenes::SpriteCreator, Scenes::BlockCreator}) {
    SCOPED_TRACE(scene);
    maker.Get<CurrentUser>().Initialize(other, true);
    maker.Open(scene);
    EXPECT_FALSE(maker.Shows(Offer)) << "it is not theirs";
    maker.Get<CurrentUser>().Initialize(own, true);
    paintOn(maker, scene);
    const auto count = [&] { return Engine::Files::List((device / "begun").string()).size(); };
    const size_t before = count();
    maker.Tap("Save");
    maker.Tap("Save and use it");
    EXPECT_TRUE(maker.RunUntil([&] { return count() < before; }));
    maker.Open(scene);
    EXPECT_FALSE(maker.Shows(Offer));
  }
}

TEST_F(CreatorsTest, WhatWasUndoneIsNotOfferedAgain) {
  Player maker(folder, "maker");
  for (const char* scene : {Scenes::SpriteCreator, Scenes::BlockCreator}) {
    SCOPED_TRACE(scene);
    maker.Open(scene);
    maker.Pick(5);
    maker.Dot({3, 3});
    maker.app.RunFrames(240);  // it is kept by now
    maker.Tap("undo");
    maker.Tap("back");
    maker.Open(scene);
    EXPECT_FALSE(maker.Shows(Offer));
  }
}

TEST_F(CreatorsTest, EachCopyHasItsOwnBegunPainting) {
  Player maker(folder, "maker");
  auto& sprites = maker.Get<CustomSpriteLibrary>();
  auto& blocks = maker.Get<CustomPieceLibrary>();
  std::vector<std::string> ofBlocks{""}, ofSprites{""};  // originals; none for a new one
  for (int i = 0; i < 2; ++i) {
    const auto sprite = CustomSprite::Create(16);
    sprite->data.author = "somebody else";
    sprites.AddLocalSprite(sprite->data, sprite->spriteSheet);
    CustomBlockData block;
    block.guid = Engine::NewGuid();
    block.author = sprite->data.author;
    blocks.AddOrUpdateLocalBlock(block, std::make_shared<Engine::Texture>(32, 32, Color32(200, 30, 40, 255)));
    ofBlocks.push_back(block.guid);
    ofSprites.push_back(sprite->data.guid);
  }
  const struct {
    const char* scene;
    const std::vector<std::string>& originals;
    std::function<void(const std::string& original)> choose;
  } painters[] = {{Scenes::BlockCreator, ofBlocks,
                   [&](const std::string& guid) {
                     maker.Get<CurrentCustomBlock>().SetCurrentBlockGuid(guid, !guid.empty());
                   }},
                  {Scenes::SpriteCreator, ofSprites, [&](const std::string& guid) {
                     maker.Get<CurrentCustomSprite>().Clear();
                     maker.Get<CurrentCustomSprite>().currentSpriteGuid = guid;
                   }}};
  for (const auto& [scene, originals, choose] : painters) {
    SCOPED_TRACE(scene);
    for (int x = 0; x < 3; ++x) {
      choose(originals.at(size_t(x)));
      maker.Open(scene);
      EXPECT_FALSE(maker.Shows(Offer)) << x;
      maker.Pick(5);
      maker.Dot({x, 3});
      maker.Tap("back");
    }
    const Color32 color = maker.Find<GridPainter>().SelectedColor().ToColor32();
    for (int x = 0; x < 3; ++x) {
      choose(originals.at(size_t(x)));
      maker.Open(scene);
      ASSERT_TRUE(maker.Shows(Offer)) << x;
      maker.Tap("Go on");
      for (int other = 0; other < 3; ++other) EXPECT_EQ(maker.At({other, 3}) == color, other == x);
    }
  }
}

// A sprite and a block that were painted in one colour.
struct Pictures {
  explicit Pictures(Player& painter) : maker(painter) {
    sprite.guid = Engine::NewGuid();
    block.guid = Engine::NewGuid();
    sprite.author = block.author = maker.Get<CurrentUser>().user.guid;
  }
  void Upload(Color32 color, int frames = 1) {
    const auto sheet = std::make_shared<Engine::Texture>(16 * frames, 16 * frames, color);
    const auto faces = std::make_shared<Engine::Texture>(32, 32, color);
    const auto uploads =
        Engine::WhenAll(CustomTextureUtils::Upload(sheet, sprite.guid, CustomTextureType::Sprite),
                        CustomTextureUtils::Upload(faces, block.guid, CustomTextureType::Block));
    ASSERT_TRUE(maker.RunUntil([&] { return uploads.IsDone(); }));
    sprite.frameCount = frames * frames;
  }
  void Load() {
    const auto loading = Engine::WhenAll(maker.Get<CustomSpriteLibrary>().LoadSprites({sprite}),
                                         maker.Get<CustomPieceLibrary>().LoadBlocks({block}));
    ASSERT_TRUE(maker.RunUntil([&] { return loading.IsDone(); }));
  }

  Player& maker;
  CustomSpriteData sprite;
  CustomBlockData block;
};

TEST_F(CreatorsTest, APictureThatDidNotComeIsNotPaintedOver) {
  constexpr Color32 red{200, 30, 40, 255};
  Player maker(folder, "maker");
  Pictures pictures(maker);
  pictures.Upload(red);
  maker.host.SetOffline(true);
  pictures.Load();

  const auto open = [&](const char* scene, const std::function<bool()>& isOpen) {
    maker.host.SetOffline(true);
    maker.Open(scene);
    ASSERT_TRUE(maker.RunUntil([&] { return maker.Shows("Your picture did not come"); }));
    maker.TakePicture("creator-missing");
    EXPECT_FALSE(isOpen());
    maker.host.SetOffline(false);
    maker.Tap("Try again");
    ASSERT_TRUE(maker.RunUntil(isOpen));
    maker.app.RunFrames(2);
    EXPECT_EQ(maker.At({3, 3}), red);
  };
  maker.Get<CurrentCustomSprite>().currentSpriteGuid = pictures.sprite.guid;
  open(Scenes::SpriteCreator, [&] { return maker.Find<SpriteCreator>().Sprite() != nullptr; });
  maker.Get<CurrentCustomBlock>().SetCurrentBlockGuid(pictures.block.guid, false);
  open(Scenes::BlockCreator, [&] { return maker.Find<BlockCreator>().Block() != nullptr; });
}

// A game that opens again and again asks for nothing that it has.
TEST_F(CreatorsTest, APictureIsFetchedAgainWhenItWasPaintedAnew) {
  Player maker(folder, "maker");
  Pictures pictures(maker);
  TrafficStats::Current().track = true;
  const auto paint = [&](Color32 color, int frames) {
    pictures.Upload(color, frames);
    pictures.sprite.paintedAt = pictures.block.paintedAt = Engine::DateTime::UtcNow();
  };
  const auto expectFetches = [&](int count, Color32 color, int frames) {
    const int before = TrafficStats::Current().imagesRead;
    pictures.Load();
    EXPECT_EQ(TrafficStats::Current().imagesRead, before + count);
    const auto loaded = maker.Get<CustomSpriteLibrary>().GetCustomSprite(pictures.sprite.guid);
    EXPECT_EQ(loaded->spriteSheet->GetPixel(0, 0), color);
    EXPECT_EQ(loaded->FrameSize(), 16);
    EXPECT_EQ(loaded->TotalFrames(), frames * frames);
    EXPECT_EQ(
        maker.Get<CustomPieceLibrary>().GetCustomBlock(pictures.block.guid)->blockTexture->GetPixel(0, 0),
        color);
  };
  constexpr Color32 red{200, 30, 40, 255}, blue{30, 40, 200, 255};
  paint(red, 1);
  expectFetches(2, red, 1);
  expectFetches(0, red, 1);
  paint(blue, 2);
  maker.host.SetOffline(true);
  expectFetches(0, red, 1);
  maker.host.SetOffline(false);
  expectFetches(2, blue, 2);
  paint(red, 1);
  expectFetches(2, red, 1);
}

Engine::Vector3 PlaceOfHero(const GameDataStore& content) {
  for (const auto& entity : content.entities)
    for (const auto& instance : content.worlds[0].instances)
      if (entity.name == "Hero" && instance.entityGuid == entity.guid) return instance.position;
  throw Engine::MissingObjectError("There is no hero.");
}

void Put(GameDataStore& content, const Entity& entity, const std::string& name, Engine::Vector3 position) {
  entity.WriteTo(content.entities.emplace_back());
  InstanceData placed;
  placed.guid = placed.name = name;
  placed.entityGuid = entity.guid;
  placed.position = position;
  placed.scale = Engine::Vector3::One;
  placed.isVisible = true;
  content.worlds[0].instances.push_back(placed);
}

void Choose(const PropertyState& state, const std::string& setting, const std::string& text) {
  for (const auto& value : state.ParametersValues())
    if (value->Name() == setting) value->SetValue(RuleValue::Create(text));
}

// Two shapes on each other, one of them turned.
void PutModel(const Engine::AssetStore& assets, GameDataStore& content, Engine::Vector3 position) {
  ModelData& tower = content.models.emplace_back();
  tower.guid = "tower";
  for (const char* type : {"Box", "Cone"}) {
    const float height = float(tower.shapes.size());
    tower.shapes.push_back({{},
                            std::string("tower ") + type,
                            assets.Get<ShapeType>(type)->guid,
                            "#FF8040FF",
                            Engine::Vector3(0, height + 0.5f, 0),
                            Engine::Vector3(1.2f, 1, 1.2f),
                            Engine::Vector3::One,
                            Engine::Vector3(0, 30 * height, 0)});
  }
  const auto entity = assets.Get<Entity>("My model")->Clone("Tower");
  Choose(*entity->GetPropertyState<PropertyModel>(), "Model", tower.guid);
  Put(content, *entity, "tower", position);
}

// Falls, can be pushed and hurts, as things of older games do.
void PutOlderThing(const Engine::AssetStore& assets, GameDataStore& content, Engine::Vector3 position) {
  const auto crate = assets.Get<Entity>("Scenery")->Clone("Older crate");
  for (const char* kind :
       {"Collisions", "Audio", "Effects", "LegacyDynamic", "LegacyPushable", "LegacyDamager"})
    crate->AddProperty(assets.Get<Property>(kind));
  Put(content, *crate, "older", position);
}

// A block and a sprite are painted, stand in a game, and another player finds both there.
TEST_F(CreatorsTest, WhatIsPaintedStandsInTheGameOfAnotherPlayer) {
  std::string blockGuid, spriteGuid;
  Documents saved;
  Color32 sideColor, topColor;
  {
    Player maker(folder, "maker");
    maker.Play(StarGarden);
    const auto game = maker.Get<CurrentGame>().GetGameData();
    auto& library = maker.Get<RuntimeLibrary>();
    GameDataStore content = *maker.Get<GameLibrary>().GetGameDataStore(StarGarden);

    maker.Open(Scenes::BlockCreator);
    maker.Pick(6);
    maker.Tap("fill");
    maker.Dot({2, 2});
    sideColor = maker.At({0, 0});
    maker.Tap("Top");
    EXPECT_EQ(maker.At({0, 0}), Color32(255, 255, 255, 255)) << "begins empty";
    maker.Pick(11);
    maker.Dot({2, 2});
    topColor = maker.At({0, 0});
    maker.Tap("Save");
    maker.Find<BlockCreator>().onPublished.Add([&](const auto& data, const auto&) { blockGuid = data.guid; });
    maker.Tap("Save and use it");
    ASSERT_TRUE(maker.RunUntil([&] { return !blockGuid.empty(); }));
    EXPECT_EQ(game->blocks.back(), blockGuid);
    EXPECT_TRUE(maker.Get<CustomPieceLibrary>().GetPieceSets().Contains(blockGuid));

    maker.Open(Scenes::SpriteCreator);
    for (int frame = 0; frame < 4; ++frame) {
      if (frame) maker.Tap("New");
      maker.Pick(frame * 3);
      maker.Tap("fill");
      maker.Dot({8, 8});
    }
    maker.Tap("Moves");
    maker.Tap("New move");
    const std::string anim = maker.Find<SpriteCreator>().Sprite()->Anims()[0].guid;
    const auto& frames = maker.Find<SpriteCreator>().Sprite()->Anims()[0].frames;
    maker.TapPicture("Order", 1);
    maker.TapPicture("Choice", 1);
    EXPECT_THAT(frames, ElementsAre(0, 2, 3, 1));
    maker.Tap("Watch");
    EXPECT_GE(maker.Find<SpritePlayerUI>().GetAnimTime(), 0);
    maker.Tap("Save");
    maker.Find<SpriteCreator>().onPublished.Add(
        [&](const auto& data, const auto&) { spriteGuid = data.guid; });
    maker.Tap("Save and use it");
    ASSERT_TRUE(maker.RunUntil([&] { return !spriteGuid.empty(); }));

    // Both get a place near the hero.
    const auto painting = maker.app.assets.Get<Entity>("Painting")->Clone("Painting");
    const auto& skin = *painting->GetPropertyState<SkinPropertySprite>();
    Choose(skin, "Picture", spriteGuid);
    Choose(skin, "Animation", anim);
    const Engine::Vector3 hero = PlaceOfHero(content);
    Put(content, *painting, "flag", hero + Engine::Vector3(1, 0, 2));
    // So do a model of shapes and something of an older game.
    PutModel(maker.app.assets, content, hero + Engine::Vector3(2.5f, 0, 2));
    PutOlderThing(maker.app.assets, content, hero + Engine::Vector3(0, 3, 3));
    for (const auto& level : content.levels)
      if (auto* voxels = dynamic_cast<VoxelLevelData*>(level.get()))
        for (int y = 0; y < 2; ++y)
          voxels->voxels.voxels.push_back(
              {Engine::Vector3Int(int(hero.x) - 2, int(hero.y) + y, int(hero.z) + 2),
               int(game->blocks.size()) - 1});
    maker.Open(Scenes::PlayLevel);
    RoomManager& rooms = *maker.Get<RoomManagerReference>().Reference();
    ASSERT_TRUE(maker.RunUntil([&] { return maker.Controller().IsRunning(); }));
    maker.Controller().Stop();
    GameDataProcessor::ProcessGameData(content, library, rooms, maker.Get<CurrentGame>());
    saved = maker.DocumentsOfGame();
    auto draft = std::make_shared<GameData>(*game);
    draft->guid = "painted";
    draft->userId = maker.Get<CurrentUser>().user.guid;
    const auto shared = std::make_shared<GameDataStore>(SaveManager::CopyContent(library, rooms));
    draft->sprites = ListSprites(*shared, {});
    const auto publishing = SaveManager::PublishGame(draft, shared);
    ASSERT_TRUE(maker.RunUntil([&] { return publishing.IsDone(); }));
    publishing.Result();
    EXPECT_THAT(draft->sprites, ElementsAre(spriteGuid));
  }

  Player visitor(folder, "visitor");
  std::string complaints;
  const auto listening = Engine::Log::Listen([&](const Engine::LogLine& line) {
    if (line.level != Engine::LogLevel::Info) complaints += line.text + "\n";
  });
  visitor.Play("painted");
  const auto texture = visitor.Get<CustomPieceLibrary>().GetCustomBlock(blockGuid)->blockTexture;
  EXPECT_EQ(texture->GetPixel(3, 3), topColor);
  EXPECT_EQ(texture->GetPixel(3, 20), sideColor);
  EXPECT_TRUE(std::ranges::any_of(visitor.app.scenes.FindAll<Engine::MeshRenderer>(), [&](auto* renderer) {
    return !renderer->materials.empty() && renderer->materials[0]->mainTexture == texture;
  })) << "the block does not show in the level";

  Instance* flag = visitor.Controller().stage->GetInstanceByGuid("flag");
  ASSERT_TRUE(flag);
  std::set<std::pair<float, float>> shown;
  for (int frame = 0; frame < 90; ++frame) {
    visitor.app.RunFrame(1 / 60.0f);
    const auto& sprite = flag->Object().GetInChildren<Engine::SpriteRenderer>()->sprite;
    ASSERT_TRUE(sprite);
    shown.emplace(sprite->rect.x, sprite->rect.y);
  }
  EXPECT_EQ(shown.size(), 4u);
  const auto& stage = *visitor.Controller().stage;
  EXPECT_EQ(stage.GetInstanceByGuid("tower")->Object().AllInChildren<Engine::MeshRenderer>().size(), 2u);
  const float fallen = stage.GetInstanceByGuid("older")->GetTransform().Position().y;
  EXPECT_LT(fallen, flag->GetTransform().Position().y + 1);
  EXPECT_GT(fallen, flag->GetTransform().Position().y - 1);
  visitor.TakePicture("painted-game");
  EXPECT_THAT(complaints, IsEmpty());
  EXPECT_EQ(Differences(saved, visitor.opened), "");
}

TEST_F(CreatorsTest, EveryPageFitsInEachShape) {
  Player maker(folder, "maker");
  maker.Open(Scenes::BlockCreator);
  const auto show = [&](int page) { return [&maker, page] { maker.Find<CreatorScreen>().ShowPage(page); }; };
  // Something to look at.
  const auto paint = [&](bool isBlock) {
    auto& painter = maker.Find<GridPainter>();
    maker.Pick(isBlock ? 6 : 11);
    if (isBlock) {
      maker.Tap("fill");
      maker.Dot({8, 8});
      maker.Tap("edit");
      maker.Pick(7);
      for (int y = 0; y < 16; y += 4) maker.Stroke({0, y}, {15, y});
      for (int y = 0; y < 16; ++y) maker.Dot({y / 4 % 2 ? 4 : 11, y});
    } else {
      maker.Tap("stop");
      maker.Stroke({4, 4}, {11, 12});
      maker.Stroke({3, 6}, {12, 10});
      painter.OnColorSelected(24);
      maker.Stroke({5, 6}, {6, 7});
      maker.Stroke({9, 6}, {10, 7});
    }
  };
  paint(true);
  EXPECT_THAT(ScreenCheck(maker.app, "block-draw").InAllShapes(show(0)), IsEmpty());
  EXPECT_THAT(ScreenCheck(maker.app, "block-save").InAllShapes(show(1)), IsEmpty());
  Engine::RenderWorld::Get().screenSize = {390, 844};
  maker.Open(Scenes::SpriteCreator);
  paint(false);
  maker.Tap("Copy");
  const auto option = [&](const char* name) {
    return [&maker, name] {
      maker.Find<CreatorScreen>().ShowPage(0);
      maker.Tap(name);
    };
  };
  EXPECT_THAT(ScreenCheck(maker.app, "sprite-mix").InAllShapes(option("Mix")), IsEmpty());
  EXPECT_THAT(ScreenCheck(maker.app, "sprite-change").InAllShapes(option("Change")), IsEmpty());
  EXPECT_THAT(ScreenCheck(maker.app, "sprite-draw").InAllShapes(option("Colours")), IsEmpty());
  EXPECT_THAT(ScreenCheck(maker.app, "sprite-still").InAllShapes(show(2)), IsEmpty());
  maker.Find<CreatorScreen>().ShowPage(1);
  maker.app.RunFrame();
  maker.Tap("New move");
  EXPECT_THAT(ScreenCheck(maker.app, "sprite-moves").InAllShapes(show(1)), IsEmpty());
  EXPECT_THAT(ScreenCheck(maker.app, "sprite-watch").InAllShapes(show(2)), IsEmpty());
  EXPECT_THAT(ScreenCheck(maker.app, "sprite-save").InAllShapes(show(3)), IsEmpty());
  maker.Open(Scenes::SpriteCreator);
  EXPECT_THAT(ScreenCheck(maker.app, "sprite-offer").InAllShapes([] {}), IsEmpty());
}

}  // namespace
}  // namespace Kelbo
