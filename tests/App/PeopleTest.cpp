#include <gmock/gmock.h>

#include "App/Account/SignIn.h"
#include "App/Comments/CommentsUI.h"
#include "App/Comments/Mentions.h"
#include "App/GamePlayUI.h"
#include "App/Home/HomeWidgets.h"
#include "App/Home/VerticalPageScroll.h"
#include "App/LevelMenu.h"
#include "Database/Auth.h"
#include "Database/CommentsDb.h"
#include "Database/CurrentGame.h"
#include "Database/CurrentUser.h"
#include "Database/FeedbackForm.h"
#include "Database/GameDataDbCommon.h"
#include "Database/Loader.h"
#include "Database/PlayedGames.h"
#include "Database/UserCaches.h"
#include "Engine/Core/Files.h"
#include "Engine/Core/Log.h"
#include "Engine/Interface/OpacityGroup.h"
#include "Engine/Interface/TextField.h"
#include "Engine/Rendering/Renderer.h"
#include "Engine/Rendering/Texture.h"
#include "Foundation/OpenPanels.h"
#include "Runtime/Game.h"
#include "Runtime/GameController.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/Stage.h"
#include "Services/Accounts.h"
#include "Services/DocumentStore.h"
#include "Services/PushTopics.h"
#include "Storage/GameData.h"
#include "Widgets/HomeState.h"
#include "tests/App/HomeApp.h"
#include "tests/App/Person.h"
#include "tests/Widgets/ScreenCheck.h"

namespace Kelbo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class PeopleTest : public HomeTest {
 protected:
  HomeApp home{folder.string()};

  void Check(const std::string& name) {
    EXPECT_THAT(ScreenCheck(home.app, name).InAllShapes(), IsEmpty());
    Engine::RenderWorld::Get().screenSize = {390, 844};
    home.Run(0.5f);
  }
  std::shared_ptr<CurrentUser> Player() { return home.app.assets.Get<CurrentUser>(); }
  CommentsInput& Input() { return *home.app.scenes.FindFirst<CommentsInput>(); }
};

TEST_F(PeopleTest, ANameIsAskedForAndKept) {
  home.Tap("Me", 1);
  Check("home-me");
  const auto askWhatIsForgotten = [&](const char* answer) {
    const auto scrollTo = [&](float place) {
      home.app.scenes.FindFirst<Engine::ScrollView>()->SetVerticalPosition(place);
      home.Run(0.1f);
    };
    scrollTo(0);
    home.Tap("Forget me on this device");
    EXPECT_TRUE(home.Shows(answer));
    EXPECT_TRUE(home.IsInSight("Forget me"));
    home.Tap("No");
    scrollTo(1);
  };
  askWhatIsForgotten("Games that you have not shared, and your coins, are lost.");
  home.Tap("Get a name", 1);
  ASSERT_TRUE(home.IsAt(Scenes::EmailLogin));
  Check("account-signup");
  auto& page = *home.app.scenes.FindFirst<SignupUI>();
  struct Case {
    const char *name, *email, *password, *error;
    bool isValid;
  };
  for (const Case& test : {
           Case{"an", "a@b.de", "secret12", "", false},
           Case{" Admin ", "a@b.de", "secret12", "This username is reserved", false},
           Case{"an-na", "a@b.de", "secret12",
                "Username can only contain letters, numbers, underscore and period", false},
           Case{"Anna", "a@b.d", "secret12", "", false},
           Case{"Anna", "a@b.de", "      ", "", false},
           Case{"Anna", "a@b.de", "secret12", "", true},
       }) {
    page.HideError();
    page.username->SetText(test.name);
    page.email->SetText(test.email);
    page.password->SetText(test.password);
    EXPECT_EQ(page.loginBtn->IsInteractable(), test.isValid) << test.name;
    EXPECT_EQ(page.errorText->Object().IsActive() ? page.errorText->Text() : "", test.error);
  }
  page.email->SetText("anna");
  EXPECT_TRUE(home.Shows("An e-mail address has an @ and a dot."));
  Check("account-signup-hint");
  page.email->SetText("a@b.de");
  home.Run(0.1f);
  home.Tap("That's me!", 1);
  ASSERT_TRUE(home.IsAt(Scenes::Title));
  EXPECT_EQ(Player()->user.username, "anna");
  EXPECT_FALSE(Player()->isAnonymous);
  EXPECT_TRUE(home.Shows("anna"));
  Check("home-me-named");
  askWhatIsForgotten(
      "With your name you find your games again. Your coins and your way on the map are lost.");

  // Out, and in again; a wrong password says so.
  home.Tap("Leave my account");
  home.Tap("Leave", 1.5f);
  EXPECT_TRUE(Player()->isAnonymous);
  home.Tap("Get a name", 1);
  home.Tap("I was here before");
  Check("account-login");
  auto& login = *home.app.scenes.FindFirst<LoginUI>();
  login.email->SetText("a@b.de");
  login.password->SetText("wrong one");
  home.Tap("Come in", 1);
  Check("account-wrong-password");
  EXPECT_TRUE(login.errorText->Object().IsActive());
  EXPECT_TRUE(login.loginBtn->IsInteractable());
  login.password->SetText("secret12");
  home.Tap("Come in", 1);
  EXPECT_EQ(Player()->user.username, "anna");

  home.app.scenes.Load(Scenes::EmailLogin).Detach();
  home.Run(0.5f);
  home.Tap("I was here before");
  home.Tap("I forgot my password");
  auto& request = *home.app.scenes.FindFirst<ForgotPassUI>();
  const std::string letter = home.Cloud().accounts.LetterTo("a@b.de");
  for (const char* email : {"a@b.de", "nobody@b.de", "a@b.de"}) {
    request.email->SetText(email);
    home.Tap("Send it", 1);
    const bool isKnown = email != std::string("nobody@b.de");
    EXPECT_EQ(home.Shows(letter), isKnown);
    EXPECT_EQ(home.Find("Send it") == nullptr, isKnown) << "the letter is the next step";
    EXPECT_EQ(home.Shows("User not found"), !isKnown) << "one answer at a time";
  }
  const std::string text = Engine::Files::ReadText(letter);
  auto& answer = *home.app.scenes.FindFirst<NewPasswordUI>();
  answer.code->SetText("0123456789");
  answer.password->SetText("secret34");
  home.Tap("Take it", 1);
  Check("account-forgotten");
  EXPECT_TRUE(home.Shows("This code is wrong or too old"));
  answer.code->SetText(text.substr(text.rfind("\n\n")));
  home.Tap("Take it", 1);
  ASSERT_TRUE(home.IsAt(Scenes::Title));
  EXPECT_EQ(Player()->user.username, "anna");
}

TEST_F(PeopleTest, WhoIsForgottenWasToldWhatIsLost) {
  SignUp(home, "anna");
  const auto played = home.app.assets.Get<PlayedGames>();
  const int coinsAtFirst = played->GetCurrency();
  played->SetCurrency(coinsAtFirst + 77);
  played->AdvanceNode();
  home.Tap("Me", 1);
  const auto goDown = [&] {
    home.app.scenes.FindFirst<Engine::ScrollView>()->SetVerticalPosition(0);
    home.Run(0.1f);
  };
  goDown();
  home.Tap("Forget me on this device");
  EXPECT_TRUE(
      home.Shows("With your name you find your games again. Your coins and your way on the map are lost."));
  Check("home-forget");
  goDown();
  home.Tap("Forget me", 2);
  const auto entering = home.app.assets.Get<Auth>()->LoginAsync("anna@home.test", "secret anna");
  home.Run(2);
  EXPECT_EQ(Player()->user.username, "anna");
  EXPECT_EQ(played->GetCurrency(), coinsAtFirst);
  EXPECT_EQ(played->CurrentNodeIndex(), 0);
}

TEST_F(PeopleTest, WhatPlayersSendArrivesOrIsNotThankedFor) {
  home.Tap("Me", 1);
  const auto sendOpinion = [&] {
    home.app.scenes.FindFirst<FeedbackForm>()->feedback->SetText("More stars!");
    home.Tap("Send", 1);
  };
  const auto sendAddress = [&] {
    auto& contact = *home.app.scenes.FindFirst<StoreUserContact>();
    contact.inputField->SetText("a@b.de");
    contact.OnSubmitTapped();
    home.Run(0.5f);
  };
  home.Cloud().SetOffline(true);
  sendOpinion();
  ASSERT_TRUE(home.Shows("That did not get through. Try again!"));
  home.Cloud().SetOffline(false);
  for (int request = 1; request <= 2; ++request) {
    home.Cloud().RefuseRequest(request);
    sendAddress();
    ASSERT_FALSE(home.Shows("Thank you! You will hear from us.")) << request;
  }
  Check("home-me-refused");
  sendOpinion();
  sendAddress();
  EXPECT_TRUE(home.Shows("Thank you! You will hear from us."));
  EXPECT_THAT(Engine::Files::ReadText((folder / "cloud/forms.log").string()),
              testing::HasSubstr("More stars!"));
  const auto stored = home.Cloud().documents.Get(Services::StorePath{"emails", Player()->user.guid});
  home.Run(0.1f);
  EXPECT_EQ(*stored.Result().Find("email"), Engine::Value("a@b.de"));
}

// Which has no home screens.
TEST_F(PeopleTest, AnAppAboutOneGameSendsNobodyHome) {
  const auto hint = [&] {
    home.app.scenes.Load(Scenes::Play).Detach();
    home.Run(0.5f);
    return home.app.scenes.FindFirst<CommentsUI>(true)->signInHint->Require<Engine::Label>().Text();
  };
  EXPECT_THAT(hint(), testing::HasSubstr("Me"));
  home.app.assets.Get<SelectedBuildTarget>()->target = KelboBuildTarget::Single;
  EXPECT_EQ(hint(), "Players with a name can write here.");
}

TEST_F(PeopleTest, TwoPlayersTalkAboutAGame) {
  home.Tap("Talk", 1);
  Check("comments-anonymous");
  EXPECT_TRUE(home.Shows("Nobody has said anything yet. Be the first!"));
  home.app.scenes.FindFirst<CommentsUI>()->Hide();
  home.Run(0.5f);
  SignUp(home, "anna");
  home.Tap("Play", 1);
  home.Tap("Talk", 1);
  home.Tap("Say something nice");
  home.player->Type("So many stars!").Finish();
  home.Run(0.2f);
  for (const char* text : {"Nobody has said anything yet. Be the first!", "Comments"}) {
    home.TapAt(text);
    ASSERT_TRUE(home.Shows("Comments")) << text;
    EXPECT_EQ(Input().textInput->Text(), "So many stars!") << text;
  }
  home.player->Tap({195, 780}).Finish();
  home.Run(0.5f);
  ASSERT_FALSE(home.Shows("Comments")) << "a tap beside them";
  home.Tap("Talk", 1);
  EXPECT_EQ(Input().textInput->Text(), "So many stars!");
  home.Cloud().SetOffline(true);
  Input().Send();
  home.Run(0.5f);
  EXPECT_TRUE(home.Shows("Your comment could not be sent. Are you offline, or is the game gone?"));
  EXPECT_TRUE(home.Shows("Nobody has said anything yet. Be the first!"));
  Check("comments-not-sent");
  home.Cloud().SetOffline(false);
  Input().Send();  // it stands there still
  home.Run(0.5f);
  EXPECT_FALSE(home.Shows("Your comment could not be sent. Are you offline, or is the game gone?"));
  EXPECT_FALSE(home.Shows("Nobody has said anything yet. Be the first!"));
  Check("comments-one");
  home.app.scenes.FindFirst<CommentsUI>()->Hide();
  home.app.scenes.FindFirst<NotificationPermissionRequest>(true)->TryRequestPermission();
  home.Run(0.5f);
  home.Tap("Yes, tell me");

  // Somebody else, on another device with the same cloud.
  {
    HomeApp other((folder / "other").string(), (folder / "cloud").string(), "second");
    EXPECT_TRUE(other.Find("1")) << "the page counts them";
    SignUp(other, "bob");
    other.Tap("Play", 1);
    other.Tap("1", 1);
    EXPECT_TRUE(other.Shows("So many stars!"));
    other.Tap("Say something nice");
    other.player->Type("Yes @an").Finish();
    other.Run(0.2f);
    const auto& offer = other.app.scenes.FindFirst<MentionsElement>()->Object();
    other.player->Tap(Engine::RectTransform::Of(offer)->ScreenCenter()).Finish();
    other.player->Type("and a gate").Finish();
    other.Run(0.2f);
    EXPECT_EQ(other.app.scenes.FindFirst<CommentsInput>()->textInput->Text(), "Yes @anna and a gate");
    EXPECT_THAT(other.app.scenes.FindFirst<CommentsInput>()->mentions->GetMentionedUserIds(),
                ElementsAre(Player()->user.guid));
    other.app.scenes.FindFirst<CommentsInput>()->Send();
    other.Run(0.5f);

    GameData game = GameDataDbCommon::CreateGameDraft(other.app.assets.Get<CurrentUser>()->user.guid, "");
    game.title = "Bob's game";
    game.isPublished = true;
    game.publishedAt = Engine::DateTime::UtcNow();
    WriteOnlyTransaction batch;
    GameDataDbCommon::SaveGameDataToDb(batch, game, "public");
    batch.CommitAsync().Detach();
    other.Run(0.2f);
  }
  // Wherever the other one is.
  home.app.scenes.Load(Scenes::EmailLogin).Detach();
  const auto hasHeard = [this] {
    return std::ranges::any_of(home.app.scenes.FindAll<Engine::Label>(), [](const Engine::Label* label) {
      return label->Text().starts_with("bob wrote to you about");
    });
  };
  for (int i = 0; i < 100 && !hasHeard(); ++i) {
    usleep(20'000);
    home.Run(0.05f);
  }
  EXPECT_TRUE(hasHeard());
  Check("mentioned");
  home.app.scenes.Load(Scenes::Title).Detach();
  home.Run(1);
  EXPECT_TRUE(home.Shows("Bob's game")) << "the newest one comes first";
  home.player->Drag({195, 300}, {195, 620}, 0.15f).Finish();
  home.Run(0.6f);
  home.Tap("2", 1);
  EXPECT_TRUE(home.Shows("Yes @anna and a gate"));
  home.Tap("@bob", 1);
  EXPECT_FALSE(home.Shows("Yes @anna and a gate"));
  OpenPanels::Get().Back();
  home.Run(1);
  EXPECT_TRUE(home.Shows("Yes @anna and a gate")) << "back from his page";
}

TEST_F(PeopleTest, SeveralMessagesAreToldOneAfterTheOther) {
  const std::string game = home.app.scenes.FindFirst<VerticalPageScroll>()->ActiveGameData()->guid;
  for (const char* name : {"bob", "carl"})
    home.app.System<Services::PushTopics>().received(
        Engine::Value::Map({{"mentionedBy", name}, {"gameId", game}}));
  for (const char* name : {"bob", "carl"}) {
    home.Run(1);
    EXPECT_TRUE(home.Shows(std::string(name) + " wrote to you about \"Star Garden\""));
    home.Run(5.5f);
  }
}

TEST_F(PeopleTest, NamesAreOfferedWhileTheyAreTyped) {
  SignUp(home, "anna");
  home.Tap("Play", 1);
  home.Tap("Talk", 1);
  auto user = [](const char* name) {
    UserData data;
    data.guid = data.username = name;
    return data;
  };
  auto& input = Input();
  input.SetMentionsPool(
      {user("Bob"), user("Alice"), user("alan"), user("Alice"), user(""), user("mira"), user("mira.")});
  struct Case {
    const char* text;
    int caret;
    std::vector<std::string> offered;
  };
  for (const Case& test : {Case{"hi @al", 6, {"@alan", "@Alice"}}, Case{"@al more", 8, {}},
                           Case{"@al @bo", 7, {}}, Case{"@al", 0, {"@alan", "@Alice"}}, Case{"al", 2, {}}}) {
    input.mentions->HandleTextUpdate(test.text, test.caret);
    std::vector<std::string> offered;
    for (auto* row : input.mentions->Object().AllInChildren<MentionsElement>())
      offered.push_back(row->textfield->Text());
    EXPECT_EQ(offered, test.offered) << test.text;
  }
  input.mentions->HandleTextUpdate("hi @al", 6);
  Check("comments-mention");
  input.mentions->HandleTextUpdate("@ALICE and @alice, @nobody, bravo @bob!", 0);
  EXPECT_THAT(input.mentions->GetMentionedUserIds(), ElementsAre("Alice", "Bob"));
  for (const auto& [text, name] : {std::pair("@mira.", "mira."), {"@mira", "mira"}, {"@mira.)", "mira."}}) {
    input.mentions->HandleTextUpdate(text, 0);
    EXPECT_THAT(input.mentions->GetMentionedUserIds(), ElementsAre(name));
  }
}

TEST_F(PeopleTest, ACommentBringsAPictureOfTheGame) {
  SignUp(home, "anna");
  home.Tap("Play", 1);
  home.player->Tap({195, 500}).Finish();
  home.Run(1);
  auto& panels = *home.app.scenes.FindFirst<GamePlayUI>();
  auto& controller = *home.app.scenes.FindFirst<GameController>();
  panels.endGamePanel->Show();
  home.Run(0.3f);
  Check("play-paused");
  home.Tap("Talk about it", 1);
  EXPECT_EQ(controller.GetState(), RunState::Paused);
  Check("comments-in-game");
  ASSERT_TRUE(home.app.scenes.FindFirst<CommentsScreenshotUI>());
  home.Tap("Say something nice");
  home.player->Press(Engine::Key::Enter).Finish();
  home.Run(0.5f);
  ASSERT_TRUE(home.app.scenes.FindFirst<CommentsScreenshotUI>()) << "there was nothing to send";
  home.Tap("Say something nice");
  home.player->Type("Look!").Press(Engine::Key::Enter).Finish();
  home.Run(0.5f);
  EXPECT_FALSE(home.app.scenes.FindFirst<CommentsScreenshotUI>()) << "the next comment has none";
  Check("comments-with-picture");
  home.player->Press(Engine::Key::Escape).Finish();
  home.Run(0.5f);
  EXPECT_TRUE(home.Find("Continue"));
  const auto read = CommentsDb::GetComments(home.app.assets.Get<CurrentGame>()->Guid(),
                                            home.app.assets.Get<UserDataCache>());
  home.Run(0.2f);
  ASSERT_EQ(read.Result().size(), 1u);
  EXPECT_TRUE(read.Result()[0].hasScreenshot);

  // Straight from the running game, which goes on afterwards.
  home.Tap("Continue");
  Check("play-running");
  auto* button = panels.endGamePanel->directCommentsButton.Get();
  home.player->Tap(Engine::RectTransform::Of(*button)->ScreenCenter()).Finish();
  home.Run(1);
  EXPECT_TRUE(home.Shows("Look!"));
  EXPECT_TRUE(home.app.scenes.FindFirst<CommentsScreenshotUI>());
  EXPECT_EQ(controller.GetState(), RunState::Paused);
  home.player->Press(Engine::Key::Escape).Finish();
  home.Run(0.5f);
  EXPECT_TRUE(controller.IsRunning());
  EXPECT_TRUE(panels.buttons->IsActive());
}

TEST_F(PeopleTest, ThePictureOfACommentShowsNothingButTheGame) {
  SignUp(home, "anna");
  home.Tap("Play", 1);
  home.player->Tap({195, 500}).Finish();
  home.Run(7);  // it has said what it wants
  auto& panels = *home.app.scenes.FindFirst<GamePlayUI>();
  auto& renderer = *home.app.FindSystem<Engine::Renderer>();
  const auto check = [&](const char* from) {
    const auto picture = home.app.scenes.FindFirst<CommentsScreenshotUI>()->Screenshot();
    auto& own = panels.Object().GetOrAdd<Engine::OpacityGroup>();
    own.alpha = 0;
    const auto game = renderer.Capture();
    own.alpha = 1;
    int others = 0;
    for (int y = 0; y < game->Height(); ++y)
      for (int x = 0; x < game->Width(); ++x) {
        const Engine::Color32 a = game->GetPixel(x, y), b = picture->GetPixel(x, y);
        others += std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b) > 60;
      }
    // The game may have gone on for a frame since, in which its stars turn.
    EXPECT_LT(others, 500) << from;
    home.player->Press(Engine::Key::Escape).Finish();
    home.Run(0.5f);
  };
  for (const Engine::Vector2Int size : {Engine::Vector2Int(390, 844), {844, 390}}) {
    Engine::RenderWorld::Get().screenSize = size;
    home.Run(0.5f);
    const auto& button = panels.endGamePanel->directCommentsButton;
    home.player->Tap(Engine::RectTransform::Of(*button)->ScreenCenter()).Finish();
    home.Run(1);
    check("game");
    panels.endGamePanel->Show();
    home.Run(0.5f);
    home.Tap("Talk about it", 1);
    check("pause");
    home.Tap("Continue");
  }
  home.app.scenes.FindFirst<GameController>()->WinGame();
  home.Run(3);
  home.Tap("Talk about it", 1);
  check("end");
}

TEST_F(PeopleTest, NoPanelCutsInTwoWhatAGameSaysAtItsEnd) {
  home.player->Tap({195, 500}).Finish();
  home.Run(1);
  auto& controller = *home.app.scenes.FindFirst<GameController>();
  controller.EndGame(Result::Lose);
  home.Run(1.5f);
  const auto card = home.app.scenes.FindFirst<GamePlayUI>()->endGamePanel->card;
  const auto edge = [](const Engine::SceneObject& element, int corner) {
    return Engine::RectTransform::Of(element)->WorldCorners()[size_t(corner)].y;
  };
  for (const Engine::Vector2Int& size : ScreenCheck::Shapes) {
    ScreenCheck(home.app, "play-last-words").In(size, [&] {
      Game& game = controller.GetGame();
      game.ShowDialogue(*game.GetStage()->Instances()[0], "No hearts left!", 3);
    });
    const Engine::SceneObject& speech = *controller.stage->dialogueRoot;
    const auto* group = speech.GetComponent<Engine::OpacityGroup>();
    const bool isSeen = speech.IsActive() && (!group || group->alpha > 0);
    ASSERT_FALSE(speech.Children().empty());
    EXPECT_EQ(isSeen, edge(*speech.Children()[0], 0) >= edge(*card, 1)) << size.x;
  }
}

TEST_F(PeopleTest, LevelsLeadToEachOther) {
  home.app.scenes.FindFirst<Home>()->PlayGame([] {
    GameData game;
    game.guid = "a4f0c9f7-5f0f-4b56-8d0e-2f61a2b7c803";
    return game;
  }());
  home.Run(1.5f);
  // The longest pause that there is.
  home.app.assets.Get<CurrentGame>()->GetGameData()->menuButtons = {"menu-hint", "menu-shop", "menu-stuck"};
  auto& panel = *home.app.scenes.FindFirst<GamePlayUI>()->endGamePanel;
  panel.Show();
  home.Run(0.4f);
  EXPECT_TRUE(home.Shows("Level 1"));
  home.app.scenes.FindFirst<LevelMenu>()->ShowAllLevels();
  Check("play-levels");
  home.Tap("Next", 1.5f);
  auto& rooms = *home.app.scenes.FindFirst<RoomManager>();
  EXPECT_EQ(rooms.CurrentWorld()->Position().x, 1);
  EXPECT_TRUE(home.app.scenes.FindFirst<GameController>()->IsRunning());
  EXPECT_EQ(home.app.clock.timeScale, 1);
  home.app.scenes.FindFirst<GamePlayUI>()->endGamePanel->Show();
  home.Run(0.4f);
  EXPECT_FALSE(home.Find("Next")) << "there is none";
}

TEST_F(PeopleTest, WorldsBesideTheLevelsAreReachedFromThePause) {
  GameData game;
  game.guid = "a4f0c9f7-5f0f-4b56-8d0e-2f61a2b7c803";
  home.app.scenes.FindFirst<Home>()->PlayGame(game);
  home.Run(1.5f);
  auto& rooms = *home.app.scenes.FindFirst<RoomManager>();
  const auto worlds = rooms.GetWorlds();
  const auto pause = [&] {
    home.player->Press(Engine::Key::Escape).Finish();
    home.Run(0.4f);
  };
  worlds[1]->MoveTo({4, -1});
  pause();
  EXPECT_FALSE(home.Shows("World 0, 0")) << "nobody walks to one that stands apart";
  pause();
  worlds[1]->MoveTo({0, 1});
  pause();
  Check("play-worlds");
  home.Tap("World 0, 1", 1.5f);
  EXPECT_EQ(home.app.scenes.FindFirst<RoomManager>()->CurrentWorld()->Guid(), worlds[1]->Guid());
  EXPECT_TRUE(home.app.scenes.FindFirst<GameController>()->IsRunning());
}

TEST_F(PeopleTest, WhoSignsInToShareAGameGoesOnWithIt) {
  SignUp(home, "anna");
  const std::string anna = Player()->user.guid;
  home.Tap("Leave my account");
  home.Tap("Leave", 1.5f);
  home.Tap("Make", 1);
  home.Tap("Start with this", 1);
  const std::string draft = home.app.assets.Get<CurrentGame>()->Guid();
  home.app.assets.Get<SharingData>()->gameGuid = draft;
  home.app.scenes.Load(Scenes::EmailLogin).Detach();
  home.Run(0.5f);
  home.Tap("I was here before");
  auto& login = *home.app.scenes.FindFirst<LoginUI>();
  login.email->SetText("anna@home.test");
  login.password->SetText("secret anna");
  home.Tap("Come in", 1.5f);
  ASSERT_TRUE(home.IsAt(Scenes::Edit));
  EXPECT_EQ(home.app.assets.Get<CurrentGame>()->Guid(), draft);
  ASSERT_TRUE(home.app.assets.Get<CurrentGame>()->IsLoaded());
  EXPECT_EQ(home.app.assets.Get<CurrentGame>()->GetGameData()->userId, anna);
}

TEST_F(PeopleTest, AuthorsHavePages) {
  home.Tap("Kelbo", 1);
  Check("home-profile");
  EXPECT_TRUE(home.Shows("Castle Town"));
}

TEST_F(HomeTest, WhoLosesTheirAccountIsAskedBack) {
  const auto isAsked = [](HomeApp& home) { return home.Find("Go back in") != nullptr; };
  {
    HomeApp first(folder.string());
    EXPECT_FALSE(isAsked(first));
    SignUp(first, "anna");
    EXPECT_FALSE(isAsked(first));
  }
  // As after a new password on another device.
  for (const auto& file : std::filesystem::recursive_directory_iterator(folder))
    if (file.path().extension() == ".session") std::filesystem::remove(file.path());
  HomeApp second(folder.string());
  EXPECT_THAT(ScreenCheck(second.app, "home-come-back").InAllShapes(), IsEmpty());
  Engine::RenderWorld::Get().screenSize = {390, 844};
  second.Run(0.5f);
  second.Tap("Go back in", 1);
  EXPECT_TRUE(second.IsAt(Scenes::EmailLogin));
}

// Somebody else may hold the device now.
TEST_F(PeopleTest, WhoLeavesWithoutAConnectionIsGoneAllTheSame) {
  SignUp(home, "anna");
  home.Tap("Me", 1);
  home.Cloud().SetOffline(true);
  home.Tap("Leave my account");
  home.Tap("Leave", 8);
  home.Tap("Me", 1);
  EXPECT_TRUE(home.Shows("Get a name"));
  EXPECT_FALSE(home.Shows("anna"));
  home.Cloud().SetOffline(false);
  home.Run(6);
  EXPECT_TRUE(home.Shows("anonymous"));
  EXPECT_TRUE(home.Shows("Get a name"));
}

}  // namespace
}  // namespace Kelbo
