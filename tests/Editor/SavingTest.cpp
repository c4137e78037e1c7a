#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/resource.h>
#include <unistd.h>

#include <chrono>
#include <map>
#include <set>
#include <sstream>
#include <thread>

#include "Behaviours/EntitySettings.h"
#include "Database/CurrentGame.h"
#include "Database/CurrentUser.h"
#include "Database/ThumbnailUtils.h"
#include "Editor/Autosave.h"
#include "Editor/EditorEvents.h"
#include "Editor/ExitEditor.h"
#include "Editor/GameEditor.h"
#include "Editor/OpenGame.h"
#include "Editor/PaletteData.h"
#include "Editor/ViewControllers.h"
#include "Editor/WorldGrid.h"
#include "EditorUI/Creators/BlockCreator.h"
#include "EditorUI/EditorPages.h"
#include "EditorUI/EditorUI.h"
#include "EditorUI/Parameters/ParameterTypeList.h"
#include "EditorUI/Workshop/WorkshopStage.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/Guid.h"
#include "Engine/Core/Json.h"
#include "Engine/Core/TemporaryFolder.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/Control.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/ObjectID.h"
#include "Foundation/OpenPanels.h"
#include "Foundation/Scenes.h"
#include "Runtime/Instance.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/Model.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/Shape.h"
#include "Runtime/TagProperties.h"
#include "Runtime/WorldTemplate.h"
#include "Services/Accounts.h"
#include "Services/DocumentDatabase.h"
#include "Services/DocumentStore.h"
#include "Services/Functions.h"
#include "Services/InviteCode.h"
#include "Services/ServiceHost.h"
#include "Storage/GameData.h"
#include "Widgets/Effects.h"
#include "Widgets/ZuboButton.h"
#include "tests/Editor/EditorGame.h"
#include "tests/RuleSystem/RuleRunner.h"
#include "tests/Widgets/ScreenCheck.h"

namespace Kelbo {
namespace {

using Engine::Vector3;

// What another program opens beside the test's own.
constexpr const char* otherDraft = "KELBO_TEST_DRAFT";

class SavingTest : public testing::Test {
 protected:
  SavingTest() {
    if (!getenv(sharedFolder)) setenv(sharedFolder, _own.emplace().path.c_str(), true);
    folder = getenv(sharedFolder);
  }
  ~SavingTest() override {
    if (_own) unsetenv(sharedFolder);
  }
  std::filesystem::path folder;

 private:
  // A process that the test starts works in the test's folder and has none of its own.
  static constexpr const char* sharedFolder = "KELBO_TEST_FOLDER";
  std::optional<Engine::TemporaryFolder> _own;
};

void PlaceStone(EditorGame& game, int x) {
  game.TapButton("Stone");
  game.Tap(Vector3(float(x) + 0.5f, 0, -2.5f));
}

TEST_F(SavingTest, TheDraftIsThereAgainHoweverTheEditorWasLeft) {
  std::string guid, content;
  {
    EditorGame game(folder);
    guid = game.app.assets.Get<CurrentGame>()->Guid();
    PlaceStone(game, 1);
    game.TapButton("back");
    ASSERT_TRUE(game.RunUntil([&] { return game.app.scenes.Active().Path() != Scenes::Edit; }));
  }
  {
    EditorGame game(folder, guid, "drafts");
    EXPECT_EQ(game.BlockAt(1, 0, -3), "Stone");
    PlaceStone(game, 2);
    // Opened anew, without a word.
    game.app.scenes.Load(Scenes::Edit).Detach();
    game.Run(0.1f);
    ASSERT_TRUE(game.RunUntil([&] { return game.app.assets.Get<OpenGame>()->IsOpen(); }));
    game.Run(0.2f);
    EXPECT_EQ(game.BlockAt(2, 0, -3), "Stone");
    PlaceStone(game, 3);
    content = game.Content();
    // The window is closed.
  }
  EditorGame game(folder, guid, "drafts");
  EXPECT_EQ(game.BlockAt(3, 0, -3), "Stone");
  EXPECT_EQ(game.Content(), content);
  EXPECT_EQ(game.Complaints(), "");
}

// Whoever is named in the settings of others is still meant when the game is opened anew.
TEST_F(SavingTest, WhoLosesHisLooksIsStillMeantByOthers) {
  // A game that was opened has its things in another order.
  const auto sorted = [](const EditorGame& game) {
    std::istringstream content(game.Content());
    std::multiset<std::string> lines;
    for (std::string line; std::getline(content, line);) lines.insert(line);
    return lines;
  };
  std::string guid;
  std::multiset<std::string> content;
  {
    EditorGame game(folder);
    guid = game.app.assets.Get<CurrentGame>()->Guid();
    game.TapButton("Things");
    float x = 2.5f;
    for (const char* thing : {"Crate", "Slime", "Door"}) {
      game.TakeNew(thing);
      game.Tap(Vector3(x, 0, 0.5f));
      x += 3;
    }
    const Engine::Ref<Entity> crate = &game.All("Crate").at(0)->GetEntity();
    for (const auto& [thing, kind, setting] :
         {std::tuple("Slime", "RelativeMovement", "RelativeMovement.entity"),
          {"Door", "SetActiveAfter", "SetActiveAfter.reachTarget"}})
      game.All(thing)
          .at(0)
          ->GetEntity()
          .GetPropertyState(*EntitySettings::FindKind(kind))
          ->GetParameter(*EntitySettings::FindType(setting))
          ->SetValue(RuleValue(crate));
    game.Hold(Vector3(2.5f, 0.4f, 0.5f));
    game.Run(0.3f);
    ASSERT_EQ(game.Selection().GetInstance(), game.All("Crate").at(0));
    for (const auto* row : game.app.scenes.FindAll<ZuboButtonDeletable>())
      if (row->text->Text() == "Model") {
        game.Tap(Engine::RectTransform::Of(row->deleteButton->Object())->ScreenCenter());
        break;
      }
    game.Run(0.3f);
    EXPECT_FALSE(crate->HasProperty(*EntitySettings::FindKind("SkinSimple")));
    content = sorted(game);
    EXPECT_EQ(game.Complaints(), "");
  }
  EditorGame game(folder, guid, "drafts");
  EXPECT_EQ(sorted(game), content);
}

// Each save begins while the one before is on its way.
TEST_F(SavingTest, WhatWasDeletedStaysAwayAlsoIfASaveFailsMeanwhile) {
  std::string guid;
  {
    EditorGame game(folder);
    const auto open = game.app.assets.Get<OpenGame>();
    guid = game.app.assets.Get<CurrentGame>()->Guid();
    game.Run(4);
    auto& editor = *game.app.scenes.FindFirst<GameEditor>();
    const auto coin = editor.CreateEntity(*game.app.assets.Get<Entity>("Coin"));
    open->Save().Detach();
    game.app.assets.Get<CurrentGame>()->GetGameData()->teaser = "Climb!";
    game.app.System<Services::ServiceHost>().RefuseRequest(1);
    open->Save().Detach();
    editor.library->entities.Remove(*coin);
    const Engine::Task<> saving = open->Save();
    EXPECT_TRUE(game.RunUntil([&] { return saving.IsDone(); }));
    open->Close();
  }
  EditorGame game(folder, guid, "drafts");
  const auto& entities = game.app.assets.Get<RuntimeLibrary>()->entities;
  EXPECT_TRUE(entities.GetByPrototype(*game.app.assets.Get<Entity>("Coin")).empty());
}

TEST_F(SavingTest, WhoseWindowClosesInATestLosesNothingThatCouldNotBeSavedBefore) {
  std::string guid;
  {
    EditorGame game(folder);
    auto& services = game.app.System<Services::ServiceHost>();
    guid = game.app.assets.Get<CurrentGame>()->Guid();
    game.Run(4);
    services.SetOffline(true);
    PlaceStone(game, 1);
    game.TapButton("Try it");
    game.Run(1);
    services.SetOffline(false);
  }
  EXPECT_EQ(EditorGame(folder, guid, "drafts").BlockAt(1, 0, -3), "Stone");
}

// What was deleted goes with the save that no longer speaks of it, from the published
// game as well.
TEST_F(SavingTest, ADeletedWorldIsThereOrGoneAltogether) {
  constexpr const char* guid = "9d1f7c3e-0000-4000-8000-000000000004";
  const auto grid = [](EditorGame& game) -> WorldGrid& { return *game.app.scenes.FindFirst<WorldGrid>(); };
  const auto open = [&](const char* collection, size_t worlds) {
    EditorGame game(folder, guid, collection);
    EXPECT_EQ(game.Rooms().GetWorlds().size(), worlds) << collection;
    EXPECT_EQ(grid(game).GetPortalLinks().links.size(), worlds - 1);
    EXPECT_EQ(game.All("Portal").size(), worlds - 1);
    EXPECT_EQ(game.Complaints(), "");
    game.app.assets.Get<OpenGame>()->Close();
  };
  const auto publish = [](EditorGame& game) {
    const auto saving = game.app.assets.Get<OpenGame>()->Publish();
    EXPECT_TRUE(game.RunUntil([&] { return saving.IsDone(); }));
    EXPECT_FALSE(saving.HasFailed());
  };
  {
    EditorGame game(folder, guid, "drafts");
    grid(game).AddWorld({1, 0}, *game.app.assets.Get<WorldTemplateCollection>()->templates[1]);
    publish(game);
    EXPECT_TRUE(grid(game).RemoveWorld({1, 0}));
    game.app.assets.Get<OpenGame>()->Close();  // as if the program had been killed
  }
  open("drafts", 2);
  open("public", 2);
  {
    EditorGame game(folder, guid, "drafts");
    EXPECT_TRUE(grid(game).RemoveWorld({1, 0}));
    publish(game);
  }
  open("drafts", 1);
  open("public", 1);
}

// When the stored draft was saved last.
Engine::DateTime SavedAt(EditorGame& game) {
  auto& store = game.app.System<Services::DocumentStore>();
  const auto reading = store.Get({"drafts", game.app.assets.Get<CurrentGame>()->Guid()});
  EXPECT_TRUE(game.RunUntil([&] { return reading.IsDone(); }));
  return reading.Result().Find("publishedAt")->AsTime();
}

TEST_F(SavingTest, SavesSoonAfterAChangeAndNothingElse) {
  std::string guid;
  {
    EditorGame game(folder);
    guid = game.app.assets.Get<CurrentGame>()->Guid();
    game.Run(4);
  }
  EditorGame game(folder, guid, "drafts");
  const auto opened = SavedAt(game);
  // Only looking, also at a test.
  game.TapButton("Things");
  game.Selection().SetInstance(*game.All("Hero").at(0), true);
  game.Run(0.5f);
  game.TapButton("Done");
  game.TapButton("Try it");
  game.Run(5);
  game.TapButton("edit");
  game.Run(5);
  EXPECT_EQ(SavedAt(game), opened);
  game.TapButton("Ground");
  PlaceStone(game, 1);
  game.Run(4);
  const auto saved = SavedAt(game);
  EXPECT_GT(saved, opened);
  game.Run(7);
  EXPECT_EQ(SavedAt(game), saved);
  EXPECT_EQ(game.Complaints(), "");
}

void OpenPainter(EditorGame& game) {
  game.TapButton("Ground");
  game.TapButton("plus");
  game.TapButton("New");
  ASSERT_TRUE(game.RunUntil([&] { return game.app.scenes.FindFirst<BlockCreator>() != nullptr; }));
  game.Run(0.5f);
}
void SaveBlock(EditorGame& game, const char* name) {
  game.TapButton("Save");
  game.Write("Its name", name);
  game.TapButton("Save and use it");
  ASSERT_TRUE(game.RunUntil([&] { return !game.app.scenes.FindFirst<BlockCreator>(); }));
}

// The player's other window, or a friend's: a program of its own, which opens the draft, builds a
// stone, or a block that it paints, and is closed.
void OtherBuilds(const std::string& guid, int x, const char* device = "test", const char* block = "") {
  setenv("KELBO_TEST_BLOCK", block, true);
  setenv(otherDraft, guid.c_str(), true);
  setenv("KELBO_TEST_DEVICE", device, true);
  setenv("KELBO_TEST_PLACE", std::to_string(x).c_str(), true);
  const std::string program = std::filesystem::read_symlink("/proc/self/exe");
  const std::string filter = " --gtest_filter=SavingTest.AnotherProgramBuilds";
  // Else it might leave that one to another part of the tests.
  const std::string alone = "env -u GTEST_TOTAL_SHARDS -u GTEST_SHARD_INDEX ";
  EXPECT_EQ(std::system((alone + "'" + program + "'" + filter + " > /dev/null").c_str()), 0);
  unsetenv(otherDraft);
}

TEST_F(SavingTest, AnotherProgramBuilds) {
  if (!getenv(otherDraft)) GTEST_SKIP() << "only beside another one";
  EditorGame game(folder, getenv(otherDraft), "drafts", getenv("KELBO_TEST_DEVICE"));
  const int x = std::atoi(getenv("KELBO_TEST_PLACE"));
  const char* painted = getenv("KELBO_TEST_BLOCK");
  if (!*painted) return PlaceStone(game, x);
  OpenPainter(game);
  SaveBlock(game, painted);
  game.Run(0.5f);
  game.Tap(Vector3(float(x) + 0.5f, 0, -2.5f));
}

// A draft of the player "test" that the player "friend" may change, too.
class SharedDraftTest : public SavingTest {
 protected:
  using Stones = std::vector<int>;
  static constexpr int places = 4;  // on both sides of the middle

  SharedDraftTest() {
    EditorGame game(folder);
    PlaceStone(game, -places);
    game.Run(4);
    guid = game.app.assets.Get<CurrentGame>()->Guid();
    const Engine::Value code = Services::InviteCodeOf(guid);
    Services::WriteBatch sharing;
    sharing.Set({"invites", code.AsText()}, Engine::Value::Map({{"gameGuid", guid}}));
    sharing.Merge({"drafts", guid}, Engine::Value::Map({{"isShared", true}, {"title", "Stones"}}));
    Wait(game, game.app.System<Services::DocumentStore>().Commit(sharing));
    const auto invited = Enter(game, "friend");
    Wait(game, invited->functions.Call("openInvite", Engine::Value::Map({{"code", code}})));
    game.app.assets.Get<OpenGame>()->Close();
  }

  template <class T>
  T Wait(EditorGame& game, Engine::Task<T> task) {
    EXPECT_TRUE(Becomes(game, [&] { return task.IsDone(); }));
    return task.Result();
  }
  // Other programs are heard of after some real time.
  bool Becomes(EditorGame& game, const std::function<bool()>& condition) {
    return game.RunUntil(
        [&] {
          usleep(2'000);
          return condition();
        },
        200);
  }
  std::unique_ptr<Services::ServiceHost> Enter(EditorGame& game, const char* device) {
    auto host = std::make_unique<Services::ServiceHost>(
        game.app.scheduler, Services::ServiceOptions{(folder / "cloud").string(), device});
    Wait(game, host->accounts.SignInAnonymously());
    return host;
  }

  static Stones StonesOf(const EditorGame& game) {
    Stones found;
    for (int x = -places; x <= places; ++x)
      if (game.BlockAt(x, 0, -3) == "Stone") found.push_back(x);
    return found;
  }
  // The drafts in the player's own list, by their titles.
  std::map<std::string, Stones> DraftsOf(const char* device) {
    std::map<std::string, std::string> guids;
    {
      Engine::App app;
      Services::ServiceHost host(app.scheduler, {(folder / "cloud").string(), device});
      const auto wait = [&](auto task) {
        for (; !task.IsDone(); usleep(2'000)) app.RunFrame();
        return task.Result();
      };
      const std::string player = wait(host.accounts.SignInAnonymously()).id;
      for (const auto& draft : wait(host.documents.Get(Services::Query({"drafts"}).Where("userId", player))))
        guids[draft.Find("title")->AsText()] = draft.Id();
    }
    std::map<std::string, Stones> found;
    for (const auto& [title, draft] : guids)
      found[title] = StonesOf(EditorGame(folder, draft, "drafts", device));
    return found;
  }

  std::string guid;
};

TEST_F(SharedDraftTest, WhoTakesTurnsSeesWhatTheOtherBuiltAndIsNeverAsked) {
  EditorGame game(folder, guid, "drafts");
  game.TapButton("Things");
  game.Drag(Vector3(0.5f, 0, 0.5f), Vector3(3.5f, 0, 0.5f));
  const auto view = game.OnScreen({});
  for (const int turn : {0, 1}) {
    OtherBuilds(guid, -3 + turn, "friend");
    EXPECT_TRUE(Becomes(game, [&] {
      return game.app.assets.Get<OpenGame>()->IsOpen() && game.BlockAt(-3 + turn, 0, -3) == "Stone";
    })) << turn;
    game.Run(0.5f);
    EXPECT_LT((game.OnScreen({}) - view).Length(), 1);
    game.TapButton("Ground");
    if (turn == 0) game.TapButton("Stone");  // which then stay chosen
    game.Tap(Vector3(1.5f + float(turn), 0, -2.5f));
    game.Run(4);
    game.TapButton("Things");
  }
  EXPECT_TRUE(OpenPanels::Get().IsEmpty());
  EXPECT_THAT(StonesOf(game), testing::ElementsAre(-4, -3, -2, 1, 2));
  EXPECT_EQ(game.Complaints(), "");
  game.app.assets.Get<OpenGame>()->Close();
  EXPECT_EQ(DraftsOf("test"), (std::map<std::string, Stones>{{"Stones", {-4, -3, -2, 1, 2}}}));
}

TEST_F(SharedDraftTest, AFriendWhoSavesTakesNothingOutOfOnesHands) {
  EditorGame game(folder, guid, "drafts", "friend");
  int x = 0;
  const auto makerBuilds = [&] {
    OtherBuilds(guid, --x);
    EXPECT_TRUE(Becomes(game, [&] { return game.BlockAt(x, 0, -3) == "Stone"; }));
  };
  const auto titleOfOpen = [&] {
    return game.Selection().GetInstance() ? game.Selection().GetEntity().Title() : "";
  };
  const auto pageOf = [&] { return game.app.scenes.FindFirst<EditorUI>()->CurrentPageId()->displayName; };
  const auto paint = [&] { game.Drag(Vector3(1.5f, 0, -2.5f), Vector3(3.5f, 0, -2.5f)); };

  // What stands nowhere stays open, and behind it is the page from which it was opened.
  game.TapButton("Screen");
  game.TapButton("forward");
  game.TapButton("Ground");
  game.TapButton("trophy");
  game.Run(0.5f);
  ASSERT_EQ(titleOfOpen(), "Game");
  makerBuilds();
  EXPECT_EQ(titleOfOpen(), "Game");
  EXPECT_EQ(pageOf(), "Abilities");
  game.TapButton("Done");
  game.TapButton("Stone");
  game.TapButton("paint");
  makerBuilds();
  paint();
  EXPECT_EQ(StonesOf(game), (Stones{-4, -2, -1, 1, 2, 3}));
  game.Run(4);
  game.TapButton("Empty");
  makerBuilds();
  paint();
  EXPECT_EQ(StonesOf(game), (Stones{-4, -3, -2, -1}));
  game.Run(4);
  game.TapButton("Screen");
  makerBuilds();
  const auto& views = *game.app.scenes.FindFirst<ViewSelectionController>();
  EXPECT_EQ(views.CurrentView(), 1);
  EXPECT_EQ(views.viewIndicator->Text(), "1");
  EXPECT_EQ(game.Complaints(), "");
}

// Cells name their blocks by places in a list.
TEST_F(SharedDraftTest, BlocksThatBothPaintBothStay) {
  const auto expectBoth = [](const EditorGame& game) {
    EXPECT_EQ(game.BlockAt(1, 0, -3), "Moss");
    EXPECT_EQ(game.BlockAt(2, 0, -3), "Ruby");
    EXPECT_EQ(game.BlockAt(-places, 0, -3), "Stone");
  };
  {
    EditorGame game(folder, guid, "drafts");
    OpenPainter(game);
    OtherBuilds(guid, 1, "friend", "Moss");
    SaveBlock(game, "Ruby");
    EXPECT_TRUE(Becomes(
        game, [&] { return game.app.assets.Get<OpenGame>()->IsOpen() && game.BlockAt(1, 0, -3) == "Moss"; }));
    game.Run(0.5f);
    game.Tap(Vector3(2.5f, 0, -2.5f));  // the new block is still in hand
    game.Run(4);
    EXPECT_TRUE(OpenPanels::Get().IsEmpty());
    expectBoth(game);
    EXPECT_EQ(game.Complaints(), "");
  }
  {
    // A friend paints one, too, between a block of his own and the moment at which he shares the game.
    EditorGame game(folder, guid, "drafts");
    expectBoth(game);
    game.app.assets.Get<CurrentUser>()->isAnonymous = false;
    game.app.assets.Get<AutosaveData>()->autosavePeriodSeconds = 100;
    OpenPainter(game);
    SaveBlock(game, "Pearl");
    game.Run(0.5f);
    game.TapButton("share");
    game.Run(1.5f);
    game.Write("Jump over the spikes and ...", "Climb");
    OtherBuilds(guid, 3, "friend", "Fern");
    game.TapButton("Share it");
    EXPECT_TRUE(Becomes(game, [&] { return game.app.scenes.Active().Path() != Scenes::Edit; }));
  }
  for (const char* collection : {"drafts", "public"}) {
    const EditorGame game(folder, guid, collection);
    expectBoth(game);
    EXPECT_EQ(game.BlockAt(3, 0, -3), "Fern") << collection;
    EXPECT_EQ(game.Rooms().CurrentBuilder()->GetPieceSets().back()->Title(), "Pearl");
  }
}

TEST_F(SharedDraftTest, WhatWasDeletedComesBackAlsoToWhatAFriendHasBuiltSince) {
  EditorGame game(folder, guid, "drafts");
  auto& editor = *game.app.scenes.FindFirst<GameEditor>();
  const auto crate = editor.CreateEntity(*game.app.assets.Get<Entity>("Crate"));
  for (const float x : {1.5f, 3.5f}) editor.SpawnInstance(crate, {x, 0, 0.5f});
  game.Run(0.2f);
  const auto looks = EntitySettings::FindKind("SkinSimple");
  const auto& all = crate->Properties();
  // In one stroke.
  editor.ForgetAbility(
      crate, *std::ranges::find_if(all, [&](const auto& each) { return each->GetProperty() == looks; }));
  editor.DeleteInstance(*game.All("Crate").at(1));
  game.Run(4);
  OtherBuilds(guid, -3, "friend");
  EXPECT_TRUE(Becomes(
      game, [&] { return game.app.assets.Get<OpenGame>()->IsOpen() && game.BlockAt(-3, 0, -3) == "Stone"; }));
  game.Run(0.5f);
  EXPECT_EQ(game.All("Crate").size(), 1u);
  game.TapButton("Bring it back");
  game.Run(0.5f);
  ASSERT_EQ(game.All("Crate").size(), 2u);
  for (const Instance* each : game.All("Crate")) EXPECT_TRUE(each->GetEntity().HasProperty(*looks));
  EXPECT_EQ(game.Complaints(), "");
}

TEST_F(SharedDraftTest, WhatTwoBuildAtTheSameTimeIsInOneGame) {
  {
    EditorGame game(folder, guid, "drafts", "friend");
    game.app.assets.Get<AutosaveData>()->autosavePeriodSeconds = 100;
    PlaceStone(game, 4);
    OtherBuilds(guid, -3);
    EXPECT_TRUE(Becomes(game, [&] { return game.BlockAt(-3, 0, -3) == "Stone"; }));
    EXPECT_EQ(StonesOf(game), (Stones{-4, -3, 4}));
    game.Tap(Vector3(3.5f, 0, -2.5f));  // stones are still chosen
    OtherBuilds(guid, -2);
    EXPECT_TRUE(OpenPanels::Get().IsEmpty());
    EXPECT_EQ(game.Complaints(), "");
    // The window is closed at that moment.
  }
  EXPECT_EQ(DraftsOf("friend"), (std::map<std::string, Stones>()));
  EXPECT_EQ(DraftsOf("test"), (std::map<std::string, Stones>{{"Stones", {-4, -3, -2, 3, 4}}}));
}

TEST_F(SharedDraftTest, WhoIsInvitedNoLongerKeepsWhatHeMade) {
  const std::map<std::string, std::string> names{
      {"deleted", "Stones by me"}, {"published", "Stones by me 2"}, {"unshared", "Stones by me 3"}};
  for (const auto& [event, name] : names) {
    SCOPED_TRACE(event);
    EditorGame game(folder, guid, "drafts", "friend");
    PlaceStone(game, 4);
    const auto maker = Enter(game, "test");
    const Services::StorePath draft{"drafts", guid};
    const Services::DocumentSnapshot stored = Wait(game, maker->documents.Get(draft));
    if (event == "deleted")
      Wait(game, maker->documents.Delete(draft));
    else
      Wait(game,
           maker->documents.Merge(
               draft, Engine::Value::Map({{event[0] == 'p' ? "isPublished" : "isShared", event[0] == 'p'}})));
    game.Run(4);
    game.TakePicture("draft-" + event);
    const auto labels = game.app.scenes.FindAll<Engine::Label>();
    EXPECT_TRUE(std::ranges::any_of(labels, [&](const auto* label) {
      return label->Text() ==
             "Its maker has shared it with everybody, deleted it, or makes it alone now. What you made is a "
             "game of your own: \"" +
                 name + "\".";
    }));
    game.TapButton("Go on with mine");
    game.Tap(Vector3(3.5f, 0, -2.5f));  // stones are still chosen
    game.Run(4);
    EXPECT_EQ(game.app.assets.Get<OpenGame>()->Problem(), "");
    EXPECT_EQ(game.app.assets.Get<CurrentGame>()->GetGameData()->title, name);
    Wait(game, maker->documents.Set(draft, stored.Data()));
  }
  const Stones made{-4, 3, 4};
  EXPECT_EQ(DraftsOf("friend"),
            (std::map<std::string, Stones>{
                {"Stones by me", made}, {"Stones by me 2", made}, {"Stones by me 3", made}}));
}

TEST_F(SharedDraftTest, WhoIsShutOutDuringASaveKeepsWhatHeChangesMeanwhile) {
  EditorGame game(folder, guid, "drafts", "friend");
  const auto maker = Enter(game, "test");
  Wait(game, maker->documents.Merge({"drafts", guid}, Engine::Value::Map({{"isShared", false}})));
  const auto current = game.app.assets.Get<CurrentGame>();
  current->GetGameData()->title = "Tower";
  game.app.assets.Get<OpenGame>()->Save().Detach();
  current->GetGameData()->teaser = "Climb!";
  EXPECT_TRUE(Becomes(game, [&] { return current->Guid() != guid; }));
  EXPECT_EQ(current->GetGameData()->title, "Tower by me");
  EXPECT_EQ(current->GetGameData()->teaser, "Climb!");
}

TEST_F(SharedDraftTest, OfTwoNamesTheLaterOneStands) {
  EditorGame game(folder, guid, "drafts", "friend");
  const auto maker = Enter(game, "test");
  const auto name = [&](const char* title) {
    const auto words = Engine::Value::Map({{"title", title}, {"publishedAt", Engine::DateTime::UtcNow()}});
    Wait(game, maker->documents.Merge({"drafts", guid}, words));
  };
  const auto open = game.app.assets.Get<OpenGame>();
  const auto known = [&] { return game.app.assets.Get<CurrentGame>()->GetGameData(); };
  // Different words go together.
  known()->teaser = "Climb!";
  name("Tower");
  EXPECT_TRUE(Becomes(game, [&] { return open->IsOpen() && known()->title == "Tower"; }));
  EXPECT_EQ(known()->teaser, "Climb!");
  known()->title = "Castle";
  name("Lighthouse");
  const auto titleOfDraft = [&] {
    return Wait(game, maker->documents.Get(Services::StorePath{"drafts", guid})).Find("title")->AsText();
  };
  EXPECT_TRUE(Becomes(game, [&] { return titleOfDraft() == "Castle"; }));
  EXPECT_EQ(known()->title, "Castle");
  open->Close();
  EXPECT_EQ(DraftsOf("friend"), (std::map<std::string, Stones>()));
}

// The page that shares a game shows what it was when it opened.
TEST_F(SharedDraftTest, WhoOnlyLooksAtTheNamesKeepsThoseOfAFriend) {
  EditorGame game(folder, guid, "drafts", "friend");
  const auto maker = Enter(game, "test");
  const auto known = [&] { return game.app.assets.Get<CurrentGame>()->GetGameData(); };
  game.TapButton("share");
  game.Run(2);
  game.Write("Jump over the spikes and ...", "Climb!");
  const auto words = Engine::Value::Map({{"title", "Tower"}, {"publishedAt", Engine::DateTime::UtcNow()}});
  Wait(game, maker->documents.Merge({"drafts", guid}, words));
  EXPECT_TRUE(Becomes(game, [&] { return known()->title == "Tower"; }));
  game.TapButton("back");
  game.Run(4);
  EXPECT_EQ(known()->title, "Tower");
  EXPECT_EQ(known()->description, "Climb!");
}

// The hero has a rule, which a friend changes in the store.
class SharedRuleTest : public SharedDraftTest {
 protected:
  SharedRuleTest() {
    library->AddCustomRuntime(rule);
    hero->AddProperty(rule);
    Save();
    open->onNewsShown.Add([this] { ++news; });
  }
  void Save() { Wait(game, open->Save()); }
  void Write(const char* line) {
    rule->Functions()[0]->segments.AddSegment(std::make_shared<LineSegment>(writer.Line(line)));
  }

  Engine::Value InStore(const char* part, const std::string& record) {
    return Wait(game, maker->documents.Get(Services::StorePath{"drafts", guid, part, record})).Data();
  }
  bool HeroHasRuleInStore() {
    const Engine::Value record = InStore("entities", hero->guid);
    return std::ranges::any_of(record.Find("properties")->AsList(), hasRule);
  }
  std::string RuleInStore() { return Engine::Json::Write(InStore("rules", rule->guid)); }

  void FriendStores(Services::WriteBatch batch) {
    batch.Merge({"drafts", guid}, Engine::Value::Map({{"publishedAt", Engine::DateTime::UtcNow()}}));
    Wait(game, maker->documents.Commit(batch));
    EXPECT_TRUE(Becomes(game, [&] { return open->IsOutdated(); }));
    EXPECT_TRUE(Becomes(game, [&] { return !open->IsOutdated() && !open->IsSaving(); }));
    game.Run(1);
  }
  void FriendWrites(const Engine::Value& record) {
    Services::WriteBatch batch;
    batch.Set({"drafts", guid, "rules", rule->guid}, record);
    FriendStores(batch);
  }
  void FriendThrowsRuleAway(bool isDeleted) {
    Engine::Value without = InStore("entities", hero->guid);
    EXPECT_EQ(std::erase_if(without["properties"].AsList(), hasRule), 1u);
    Services::WriteBatch batch;
    if (isDeleted) batch.Delete({"drafts", guid, "rules", rule->guid});
    batch.Set({"drafts", guid, "entities", hero->guid}, without);
    FriendStores(batch);
  }

  EditorGame game{folder, guid, "drafts", "friend"};
  const std::unique_ptr<Services::ServiceHost> maker = Enter(game, "test");
  const std::shared_ptr<OpenGame> open = StateOf<OpenGame>();
  const std::shared_ptr<RuntimeLibrary> library = StateOf<RuntimeLibrary>();
  const std::shared_ptr<Entity> hero = library->entities.GetFirstWithProperty<PropertyTagPlayer>();
  RuleWriter writer{game.app.assets};
  const std::shared_ptr<Rule> rule = writer.NewRule("if true \n set note 'one' \n end \n set word 'two'");
  const std::function<bool(const Engine::Value&)> hasRule = [this](const Engine::Value& ability) {
    return ability.Find("guid")->AsText() == rule->guid;
  };
  int news = 0;
};

TEST_F(SharedRuleTest, ARuleThatOneWritesStaysWhereAFriendThrowsItAway) {
  StateOf<SelectedCustomRule>()->SelectRule(rule);
  for (const bool isDeleted : {true, false}) {
    FriendThrowsRuleAway(isDeleted);
    EXPECT_TRUE(hero->HasProperty(*rule));
    rule->AddFunction(std::make_shared<Function>(writer.Segments("set note 'two'")));
    Save();
    EXPECT_TRUE(HeroHasRuleInStore()) << isDeleted;
  }
  // Who doesn't write loses nothing.
  StateOf<SelectedCustomRule>()->Deselect();
  FriendThrowsRuleAway(false);
  EXPECT_FALSE(hero->HasProperty(*rule));
  EXPECT_EQ(game.Complaints(), "");
}

TEST_F(SharedRuleTest, ARuleOnWhichTwoHaveWrittenCanBeTakenAway) {
  StateOf<SelectedCustomRule>()->SelectRule(rule);
  Write("set mine 1");
  Engine::Value record = InStore("rules", rule->guid);
  Engine::Value& lines = *record["functions"].AsList()[0].Find("expressions");
  lines.AsList().back()["tokens"].AsList().back()["value"] = "theirs";
  FriendWrites(record);
  EXPECT_THAT(RuleInStore(), testing::AllOf(testing::HasSubstr("mine"), testing::HasSubstr("theirs")));
  StateOf<SelectedCustomRule>()->Deselect();
  game.Run(5);
  Write("set more 1");
  Save();
  const int told = news;
  hero->RemoveProperty(*rule);
  Save();
  game.Run(3);
  EXPECT_FALSE(hero->HasProperty(*rule));
  EXPECT_FALSE(HeroHasRuleInStore());
  EXPECT_EQ(news, told);
  EXPECT_EQ(game.Complaints(), "");
}

TEST_F(SharedRuleTest, WhoWritesInARuleMendsWhatAFriendHasDamaged) {
  Engine::Value record = InStore("rules", rule->guid);
  record["category"] = Engine::Value::List();
  FriendWrites(record);
  const int told = news;
  game.Run(3);
  EXPECT_EQ(news, told);
  Write("set mine 1");
  Save();
  EXPECT_THAT(RuleInStore(), testing::HasSubstr("mine"));
}

TEST_F(SharedRuleTest, AValueThatAFriendGivesToAnOpenRuleIsNotLeftOver) {
  StateOf<SelectedCustomRule>()->SelectRule(rule);
  ParameterTypeData value;
  library->parameterTypePrototypes.at(0)->Clone()->WriteTo(value);
  Engine::Value record = InStore("rules", rule->guid);
  record["parameterTypes"].AsList().push_back(value.guid);
  Services::WriteBatch batch;
  batch.Set({"drafts", guid, "parameterTypes", value.guid}, Engine::ToValue(value));
  batch.Set({"drafts", guid, "rules", rule->guid}, record);
  FriendStores(batch);
  ASSERT_TRUE(library->ContainsRuntime(value.guid));
  const auto& leftOver = *game.app.scenes.FindFirst<ParameterTypeCleanerUI>(true);
  EXPECT_EQ(leftOver.GetUnusedParameters().size(), 0u);
  StateOf<SelectedCustomRule>()->Deselect();
  game.Run(5);
  EXPECT_TRUE(rule->HasPublicParameterType(value.guid));
  EXPECT_EQ(leftOver.GetUnusedParameters().size(), 0u);
}

// Else an old name that was seen late counts as one's own.
TEST_F(SharedDraftTest, WhatAFriendChangesDuringASaveStays) {
  EditorGame game(folder, guid, "drafts", "friend");
  const auto maker = Enter(game, "test");
  const auto open = game.app.assets.Get<OpenGame>();
  const auto known = [&] { return game.app.assets.Get<CurrentGame>()->GetGameData(); };
  const auto name = [&](const char* title) {
    const auto words = Engine::Value::Map({{"title", title}, {"publishedAt", Engine::DateTime::UtcNow()}});
    Wait(game, maker->documents.Merge({"drafts", guid}, words));
    EXPECT_TRUE(Becomes(game, [&] { return open->IsOutdated(); }));
  };
  Engine::ScriptedInput touch(game.app.System<Engine::Input>());
  touch.Down(1, {400, 300});
  name("Tower");
  Wait(game, open->Save());
  EXPECT_EQ(known()->title, "Stones") << "a finger is on the screen";
  name("Castle");
  touch.Up(1).Finish();
  game.app.RunFrame();
  const Engine::Task<> saving = open->Save();
  open->ShowNews();
  Wait(game, saving);
  game.Run(4);
  EXPECT_EQ(known()->title, "Castle");
  EXPECT_EQ(Wait(game, maker->documents.Get(Services::StorePath{"drafts", guid})).Find("title")->AsText(),
            "Castle");
}

TEST_F(SharedDraftTest, WhoComesTooLateReadsWhatHappened) {
  EditorGame game(folder, guid, "drafts", "friend");
  const auto maker = Enter(game, "test");
  Wait(game, maker->documents.Merge({"drafts", guid}, Engine::Value::Map({{"isShared", false}})));
  game.app.scenes.Load(Scenes::Edit).Detach();
  EXPECT_TRUE(game.RunUntil([&] {
    return std::ranges::any_of(game.app.scenes.FindAll<Engine::Label>(), [](const auto* label) {
      return label->Text() == "Its maker has shared it with everybody, or makes it alone now.";
    });
  }));
  game.TakePicture("draft-withdrawn");
}

// Older programs would leave out what they don't know.
TEST_F(SharedDraftTest, AnOlderGameIsANewerOneOnceItsMakerHasChangedIt) {
  const auto version = [&](const char* builder, int x) {
    EditorGame game(folder, guid, "drafts", builder);
    PlaceStone(game, x);
    game.Run(4);
    const auto reading = game.app.System<Services::DocumentStore>().Get({"drafts", guid});
    EXPECT_EQ(game.app.assets.Get<OpenGame>()->Problem(), "");
    return int(Wait(game, reading).Find("version")->AsInt());
  };
  {
    EditorGame game(folder, guid, "drafts");
    Wait(game, game.app.System<Services::DocumentStore>().Merge({"drafts", guid},
                                                                Engine::Value::Map({{"version", 14}})));
  }
  EXPECT_EQ(version("friend", 1), 14) << "its maker may have an older program";
  EXPECT_EQ(version("test", 2), GameData::currentVersion);
}

// He looks for a title while they go on building.
TEST_F(SharedDraftTest, WhoSharesWithAllSharesWhatHisFriendsBuiltLast) {
  {
    EditorGame game(folder, guid, "drafts");
    game.app.assets.Get<CurrentUser>()->isAnonymous = false;
    game.TapButton("share");
    game.Run(1.5f);
    game.Write("What is it called?", "Golden stones");
    game.Write("Jump over the spikes and ...", "Climb");
    OtherBuilds(guid, 2, "friend");
    game.TapButton("Share it");
    EXPECT_TRUE(Becomes(game, [&] { return game.app.scenes.Active().Path() != Scenes::Edit; }));
  }
  for (const char* collection : {"drafts", "public"}) {
    const EditorGame game(folder, guid, collection);
    EXPECT_EQ(StonesOf(game), (Stones{-4, 2})) << collection;
    EXPECT_EQ(game.app.assets.Get<CurrentGame>()->GetGameData()->title, "Golden stones");
  }
}

// One of the requests fails, each in its turn, and a friend builds meanwhile.
TEST_F(SharedDraftTest, WhatFriendsBuildOutlivesASharingThatFails) {
  using Engine::Value;
  EditorGame game(folder, guid, "drafts");
  auto& services = game.app.System<Services::ServiceHost>();
  const auto visitor = Enter(game, "friend");
  const auto current = game.app.assets.Get<CurrentGame>();
  const auto levelOf = [&](const char* collection) {
    return Wait(game, services.documents.Get(Services::Query({collection, guid, "levels"}))).at(0);
  };
  const auto cellsOf = [&](const char* collection) {
    return levelOf(collection).Data().Find("voxels")->Find("voxels")->AsList();
  };
  // As his editor would save it.
  const auto friendBuilds = [&](int x) {
    const Services::DocumentSnapshot level = levelOf("drafts");
    Value changed = level.Data();
    Value stone = cellsOf("drafts").back();
    stone["position"] = Value::Map({{"x", x}, {"y", 3}, {"z", 0}});
    changed["voxels"]["voxels"].AsList().push_back(stone);
    Services::WriteBatch save;
    save.Set(level.Path(), changed);
    save.Merge({"drafts", guid}, Value::Map({{"publishedAt", Engine::DateTime::UtcNow()}}));
    Wait(game, visitor->documents.Commit(save));
    return stone;
  };
  const auto isHome = [&] { return game.app.scenes.Active().Path() != Scenes::Edit; };
  int failures = 0;
  // After those that it needs come those of the home screen.
  for (int number = 1, harmless = 0; harmless < 2; ++number) {
    SCOPED_TRACE(number);
    game.app.assets.Get<CurrentUser>()->isAnonymous = false;
    game.TapButton("share");
    game.Run(1.5f);
    game.Write("What is it called?", "!");
    game.Write("Jump over the spikes and ...", "!");
    const Value stone = friendBuilds(number - 12);
    services.RefuseRequest(number);
    game.TapButton("Share it");
    ++harmless;
    if (!game.RunUntil(isHome, 2)) {
      harmless = 0;
      ++failures;
      game.TapButton("Share it");
      ASSERT_TRUE(game.RunUntil(isHome));
    }
    services.RefuseRequest(0);
    for (const char* collection : {"drafts", "public"})
      EXPECT_THAT(cellsOf(collection), testing::Contains(stone)) << collection;
    const auto drafts = Services::Query({"drafts"}).Where("userId", current->GetGameData()->userId);
    ASSERT_EQ(Wait(game, services.documents.Get(drafts)).size(), 1u);
    // Once more from the start.
    Wait(game,
         services.functions.Call("deleteGame", Value::Map({{"collection", "public"}, {"gameId", guid}})));
    Wait(game, services.documents.Merge({"drafts", guid}, Value::Map({{"isShared", true}})));
    current->Open({guid, "drafts"});
    game.app.scenes.Load(Scenes::Edit).Detach();
    game.Run(0.1f);
    ASSERT_TRUE(game.RunUntil([&] { return game.app.assets.Get<OpenGame>()->IsOpen(); }));
    game.Run(0.1f);
  }
  EXPECT_GT(failures, 0);
}

// In another window. Lists go by what a draft says of itself.
TEST_F(SavingTest, WhoGoesOnWithAGameThatHeDeletedFindsItAgain) {
  EditorGame game(folder);
  const auto open = game.app.assets.Get<OpenGame>();
  const auto current = game.app.assets.Get<CurrentGame>();
  auto& services = game.app.System<Services::ServiceHost>();
  const auto wait = [&](auto task) {
    EXPECT_TRUE(game.RunUntil([&] { return task.IsDone(); }));
    return task.Result();
  };
  game.TapButton("Stone");
  float x = 1.5f;
  for (const std::vector<std::string>& deleted :
       {std::vector<std::string>{"public"}, {"drafts"}, {"public", "drafts"}}) {
    SCOPED_TRACE(deleted.front() + " " + deleted.back());
    wait(open->Publish());
    for (const std::string& collection : deleted)
      wait(services.functions.Call(
          "deleteGame", Engine::Value::Map({{"collection", collection}, {"gameId", current->Guid()}})));
    game.Tap(Vector3(x++, 0, -2.5f));
    game.Run(4);
    const bool isOut = wait(services.documents.Get({"public", current->Guid()})).Exists();
    EXPECT_EQ(isOut, deleted.front() == "drafts");
    EXPECT_EQ(*wait(services.documents.Get({"drafts", current->Guid()})).Find("isPublished"),
              Engine::Value(isOut));
    EXPECT_EQ(current->GetGameData()->isPublished, isOut) << "by which it is told what to do next";
  }
}

TEST_F(SavingTest, AGuestWhoSignsInWithAnotherWindowGoesOnMaking) {
  EditorGame game(folder);
  const std::string guid = game.app.assets.Get<CurrentGame>()->Guid();
  PlaceStone(game, 1);
  game.Run(4);
  const auto open = [&](const char* device) {
    auto window = std::make_unique<Services::ServiceHost>(
        game.app.scheduler, Services::ServiceOptions{(folder / "cloud").string(), device});
    window->accounts.SignInAnonymously().Detach();
    game.Run(0.2f);
    return window;
  };
  open("phone")->accounts.LinkEmail("ann@home.test", "secret-1").Detach();
  const auto window = open("test");
  const auto signingIn = window->accounts.SignIn("ann@home.test", "secret-1");
  game.Run(0.2f);
  window->functions.Call("bringGuests", Engine::Value::Map()).Detach();
  const auto player = game.app.assets.Get<CurrentUser>();
  EXPECT_TRUE(game.RunUntil([&] {
    usleep(2'000);
    return player->user.guid == signingIn.Result().id;
  }));
  game.Tap(Vector3(2.5f, 0, -2.5f));
  game.Run(4);
  EXPECT_EQ(game.app.assets.Get<OpenGame>()->Problem(), "");
  EXPECT_EQ(EditorGame(folder, guid, "drafts").BlockAt(2, 0, -3), "Stone");
}

TEST_F(SavingTest, NoSaveDuringTheSharingIsTakenForSomebodyElses) {
  EditorGame game(folder);
  game.app.assets.Get<AutosaveData>()->autosavePeriodSeconds = 0;
  const auto open = game.app.assets.Get<OpenGame>();
  const auto sharing = open->Publish();
  for (int frame = 0; frame < 60; ++frame) {
    game.app.assets.Get<CurrentGame>()->GetGameData()->description += "x";
    game.app.RunFrame();
  }
  EXPECT_NO_THROW(sharing.Result());
  EXPECT_EQ(game.app.assets.Get<CurrentGame>()->GetGameData()->title, "");
}

TEST_F(SavingTest, WhatPlayersSeeChangesWhenAGameIsSharedAndNotBefore) {
  const auto openDialog = [](EditorGame& game) {
    game.app.assets.Get<CurrentUser>()->isAnonymous = false;
    game.TapButton("share");
    game.Run(1.5f);
  };
  const auto hasPicture = [](EditorGame& game, const std::string& guid) {
    const auto search = ThumbnailUtils::GetUrl(ThumbnailType::Game, guid, guid);
    EXPECT_TRUE(game.RunUntil([&] { return search.IsDone(); }));
    return !search.Result().empty();
  };
  const auto isHome = [](EditorGame& game) {
    return game.RunUntil([&] { return game.app.scenes.Active().Path() != Scenes::Edit; });
  };
  std::string guid;
  {
    EditorGame game(folder);
    GameData& data = *game.app.assets.Get<CurrentGame>()->GetGameData();
    guid = data.guid;
    data.title = data.description = "Stones";
    openDialog(game);
    Engine::ScriptedInput(game.app.System<Engine::Input>()).Press(Engine::Key::Escape).Finish();
    game.Run(1);
    EXPECT_FALSE(hasPicture(game, guid));
    openDialog(game);
    game.TapButton("Share it");
    EXPECT_TRUE(isHome(game));
    ASSERT_TRUE(data.isPublished);
    EXPECT_TRUE(hasPicture(game, guid));
  }
  {
    EditorGame game(folder, guid, "drafts");
    PlaceStone(game, 1);
    game.TapButton("back");
    EXPECT_TRUE(isHome(game));
    game.Run(0.5f);
    const auto labels = game.app.scenes.FindAll<Engine::Label>();
    EXPECT_TRUE(std::ranges::any_of(labels, [](const auto* label) {
      return label->Text() == "Only you see what you changed. Share the game again!";
    }));
  }
  // The second time the draft knows its picture, too.
  EditorGame game(folder, guid, "drafts");
  openDialog(game);
  game.TapButton("Share it again");
  EXPECT_TRUE(isHome(game));
}

TEST_F(SavingTest, AWorldThatIsTooLargeIsToldUntilItIsSmaller) {
  EditorGame game(folder);
  game.Run(4);
  const auto& open = *game.app.assets.Get<OpenGame>();
  World& world = *game.Rooms().CurrentWorld();
  // One long name weighs as much as some hundred thousand blocks.
  InstanceDescriptor hero = *world.TryGetInstance(game.All("Hero").at(0)->Guid());
  hero.info.name = std::string(Services::DocumentDatabase::maxDocumentBytes, 'x');
  world.AddOrUpdateInstance(hero);
  ASSERT_TRUE(game.RunUntil([&] { return !open.Problem().empty(); }, 200));
  EXPECT_EQ(open.Problem(), "A world is too large. Take some of it away.");
  game.Run(0.1f);
  const auto coversNothing = [&] {
    game.app.assets.Get<EditorEvents>()->onHint("This moves the view. To draw, tap the palette first.");
    game.Run(0.1f);
    const auto areaOf = [](const Engine::SceneObject& element) {
      const auto corners = Engine::RectTransform::Of(element)->WorldCorners();
      return Engine::Rect::FromMinMax(corners[0].XY(), corners[2].XY());
    };
    const Engine::Rect notice =
        areaOf(*game.app.scenes.FindFirst<AutosaveHandler>()->problem->Object().Parent());
    for (const auto* control : game.app.scenes.FindAll<Engine::Control>())
      EXPECT_FALSE(notice.Overlaps(areaOf(control->Object()))) << control->Object().name;
    for (const auto* message : game.app.scenes.FindAll<FlashText>())
      EXPECT_FALSE(message->panel->IsActive() && notice.Overlaps(areaOf(*message->panel)));
  };
  EXPECT_THAT(ScreenCheck(game.app, "editor-too-large").InAllShapes(coversNothing), testing::IsEmpty());
  hero.info.name = "Hero";
  world.AddOrUpdateInstance(hero);
  EXPECT_TRUE(game.RunUntil([&] { return open.Problem().empty(); }, 200));
}

// No file can grow any more.
class FullDisk {
 public:
  FullDisk() {
    signal(SIGXFSZ, SIG_IGN);
    getrlimit(RLIMIT_FSIZE, &_before);
    const rlimit none{1, _before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &none);
  }
  FullDisk(const FullDisk&) = delete;
  ~FullDisk() { setrlimit(RLIMIT_FSIZE, &_before); }

 private:
  rlimit _before{};
};

TEST_F(SavingTest, AFullDiskIsToldUntilThereIsRoom) {
  EditorGame game(folder);
  const std::string guid = game.app.assets.Get<CurrentGame>()->Guid();
  game.Run(4);
  const auto isTold = [&] {
    const auto labels = game.app.scenes.FindAll<Engine::Label>();
    return std::ranges::any_of(labels, [](const auto* label) {
      return label->Text() == "Not saved! Is there room on this device?";
    });
  };
  {
    game.app.assets.Get<AutosaveData>()->OnSaved();  // the next save is a whole period away
    const FullDisk disk;
    PlaceStone(game, 1);
    EXPECT_FALSE(isTold());
    EXPECT_TRUE(game.RunUntil(isTold));
    game.Run(4);
    EXPECT_TRUE(isTold());
  }
  game.TakePicture("full-disk");
  EXPECT_TRUE(game.RunUntil([&] { return !isTold(); }));
  game.app.assets.Get<OpenGame>()->Close();  // nor does the end save
  EXPECT_EQ(EditorGame(folder, guid, "drafts").BlockAt(1, 0, -3), "Stone");
}

TEST_F(SavingTest, AGameThatDoesNotOpenSaysSo) {
  EditorGame game(folder);
  const auto press = [&] {
    Engine::ScriptedInput(game.app.System<Engine::Input>()).Press(Engine::Key::Escape).Finish();
    game.Run(1);
  };
  auto& services = game.app.System<Services::ServiceHost>();
  game.Run(4);
  services.SetOffline(true);
  game.app.scenes.Load(Scenes::Edit).Detach();
  game.Run(1);
  game.TakePicture("not-opened");
  game.TapButton("Try again");
  game.Run(1);
  services.SetOffline(false);
  game.TapButton("Try again");
  EXPECT_TRUE(game.RunUntil([&] { return game.app.assets.Get<OpenGame>()->IsOpen(); }));
  services.SetOffline(true);
  game.app.scenes.Load(Scenes::Edit).Detach();
  game.Run(1);
  press();
  EXPECT_NE(game.app.scenes.Active().Path(), Scenes::Edit);
}

TEST_F(SavingTest, NobodyLeavesWithAnUnsavedGameUnasked) {
  EditorGame game(folder);
  game.app.System<Services::ServiceHost>().SetOffline(true);
  game.TapButton("back");
  game.Run(1);
  ASSERT_EQ(game.app.scenes.Active().Path(), Scenes::Edit);
  game.TakePicture("not-saved");
  game.TapButton("Keep editing");
  PlaceStone(game, 1);
  EXPECT_EQ(game.BlockAt(1, 0, -3), "Stone");
  game.app.scenes.FindFirst<ExitEditor>()->GoToEmailLogin();
  game.Run(1);
  game.TapButton("Try again");
  game.Run(1);
  game.TapButton("Leave without saving");
  game.Run(0.5f);
  EXPECT_EQ(game.app.scenes.Active().Path(), Scenes::EmailLogin) << "where the player was going";
}

// Puts a coin and a stone into the game, always both, and saves, for ever: until its
// own end comes from another thread, in the middle of whatever goes on.
[[noreturn]] void EditUntilKilled(EditorGame& game, int milliseconds) {
  GameEditor& editor = *game.app.scenes.FindFirst<GameEditor>();
  const auto coin = editor.CreateEntity(*game.app.assets.Get<Entity>("Coin"));
  std::thread killer;
  for (int i = 0;; ++i) {
    editor.SpawnInstance(coin, Vector3(float(i % 25) - 12, 0, float(i / 25) - 12));
    editor.Builder()->SetPiece(Vector3(float(i % 25) - 11.5f, 5, float(i / 25) - 11.5f), 3);
    game.app.assets.Get<OpenGame>()->Save().Detach();
    game.app.RunFrame();
    if (i == 2)
      killer = std::thread([milliseconds] {
        std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
        kill(getpid(), SIGKILL);
      });
  }
}

TEST_F(SavingTest, WhatWasBuiltSecondsBeforeTheEndIsThere) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  const std::string guid = "9d1f7c3e-0000-4000-8000-000000000005";
  const std::string model = "9d1f7c3e-0000-4000-8000-000000000006";
  EXPECT_EXIT(
      {
        EditorGame game(folder, guid, "drafts");
        PlaceStone(game, 1);
        game.Run(4);
        // A model is part of its game, also while its workshop covers the editor.
        OpenWorkshop(model);
        game.RunUntil([&] { return game.app.scenes.FindFirst<WorkshopStage>() != nullptr; });
        game.Run(0.2f);
        auto& stage = *game.app.scenes.FindFirst<WorkshopStage>();
        stage.CreateShape(game.app.assets.Get<ShapeType>("Box")->guid, {});
        game.Run(4);
        kill(getpid(), SIGKILL);
      },
      testing::KilledBySignal(SIGKILL), "");
  const EditorGame game(folder, guid, "drafts");
  EXPECT_EQ(game.BlockAt(1, 0, -3), "Stone");
  EXPECT_EQ(game.app.assets.Get<RuntimeLibrary>()->GetRuntime<Model>(model)->Shapes().size(), 1u);
}

TEST_F(SavingTest, AKilledProgramLeavesAWholeGame) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  const std::string guids[] = {"9d1f7c3e-0000-4000-8000-000000000001", "9d1f7c3e-0000-4000-8000-000000000002",
                               "9d1f7c3e-0000-4000-8000-000000000003"};
  for (int run = 0; run < 3; ++run)
    EXPECT_EXIT(
        {
          EditorGame game(folder, guids[run], "drafts");
          EditUntilKilled(game, 30 + 37 * run);
        },
        testing::KilledBySignal(SIGKILL), "");
  for (const std::string& guid : guids) {
    EditorGame game(folder, guid, "drafts");
    EXPECT_EQ(game.Complaints(), "");
    int stones = 0;
    for (int x = -12; x < 13; ++x)
      for (int z = -12; z < 13; ++z) stones += game.BlockAt(x, 5, z) == "Stone";
    EXPECT_GE(stones, 2);
    EXPECT_EQ(int(game.All("Coin").size()), stones);
  }
}

}  // namespace
}  // namespace Kelbo
