/*
 * Plays the screens of the whole game by touch and checks what they show, what they change and
 * whether their layout holds in different screen shapes. The fixture starts a ScreenGame on a
 * temporary folder; tests swap in FakePlayer and FakeQuests, or declare their own quests, heroes,
 * dialogues and chests as assets, and then tap elements by name. Some screens take their content
 * from shared assets such as PendingChest and CurrentBuilding, which must be filled before the
 * state that shows them is entered. Many taps are doubled, to see that a hasty second touch does
 * nothing twice.
 */
#include <gmock/gmock.h>

#include "Catch/Characters/EnemyData.h"
#include "Catch/Chests/Chest.h"
#include "Catch/Chests/PendingChest.h"
#include "Catch/Currency/FlyToBar.h"
#include "Catch/Dialogue/DialogueController.h"
#include "Catch/Dialogue/DialogueData.h"
#include "Catch/Features/FeatureController.h"
#include "Catch/Heroes/HeroCollection.h"
#include "Catch/Heroes/HeroData.h"
#include "Catch/Interface/CatchKit.h"
#include "Catch/Interface/CostUI.h"
#include "Catch/Interface/CurrencyButton.h"
#include "Catch/Interface/SmallPieces.h"
#include "Catch/Level/LevelManager.h"
#include "Catch/Player/PlayerBar.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/Quests/CatchQuestUI.h"
#include "Catch/Quests/InWorldQuestNode.h"
#include "Catch/Quests/MeasuringConditions.h"
#include "Catch/Region/AreaData.h"
#include "Catch/Region/CatchWorldData.h"
#include "Catch/Ship/CatchBase.h"
#include "Database/FeedbackForm.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/Canvas.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/ScrollView.h"
#include "Engine/Interface/TextField.h"
#include "Engine/Rendering/Camera.h"
#include "Scenes/Catch/Pictures.h"
#include "Widgets/ParticleAttractor.h"
#include "tests/Catch/ScreenGame.h"
#include "tests/Database/SentForms.h"
#include "tests/Widgets/ScreenCheck.h"

namespace Kelbo {
namespace {

using testing::IsEmpty;

struct ScreensTest : testing::Test {
  Engine::TemporaryFolder folder;
  // Declared after the folder and so destroyed before it: the game can still write its files while
  // it ends.
  ScreenGame game{folder.path};

  void SetUp() override { game.Start(); }
  template <class T>
  T& Add() {
    return game.app.scenes.Active().Create("Stand-in").AddComponent<T>();
  }
  // In place of the one who walks in the world.
  FakePlayer& AddPlayer() {
    // The real player's objects are switched off before the fake one is added, or the loop would
    // find that one as well. IPlayerStatus and Component are separate bases, hence the
    // dynamic_cast across from one to the other; as a cast to a reference it throws if the object
    // is no component.
    for (auto* other : game.app.scenes.FindAll<IPlayerStatus>())
      dynamic_cast<Engine::Component&>(*other).Object().SetActive(false);
    auto& player = Add<FakePlayer>();
    game.app.scenes.FindFirst<PlayerBar>()->player = &player;
    return player;
  }
  std::shared_ptr<CatchQuest> MakeQuest() {
    return game.app.assets.Declare<CatchQuest>("quest", [&](CatchQuest& quest) {
      quest.descriptionOverride = "Catch five slimes in the meadow";
      quest.threshold = 5;
      quest.rewards = {{game.bank->softCurrency, 25}, {game.bank->hardCurrency, 2}};
      quest.mainColor = Engine::Color(0.36f, 0.3f, 0.62f);
      quest.chest =
          game.app.assets.Declare<Chest>("quest", [](Chest& made) { made.quality = Quality::Epic; });
    });
  }
  void Give(std::shared_ptr<Chest> chest, std::vector<CostIdleNum> rewards = {}) {
    // Go comes last, as the chest's screen works with what is pending when it opens. The callback
    // adds to completed, which lets tests tell a chest finished once from one finished twice.
    const auto pending = game.app.assets.Get<PendingChest>();
    pending->chest = std::move(chest);
    pending->hardCodedRewards = std::move(rewards);
    pending->onComplete = [this] { ++completed; };
    game.Go(CatchState::Chest);
  }
  int completed = 0;
};

TEST_F(ScreensTest, TheHubShowsPlayerAndQuest) {
  auto& player = AddPlayer();
  auto& quests = Add<FakeQuests>();
  const auto slime = game.app.assets.Declare<EnemyData>("test slime", [&](EnemyData& enemy) {
    enemy.guid = "test-slime";
    enemy.icon = game.app.assets.Find<Engine::Sprite>("icon/heart");
    enemy.stats = game.app.assets.Declare<EnemyTemplate>("test slime");
    enemy.stats->collectionRewards = {{game.bank->softCurrency, 5}};
  });
  quests.quest = MakeQuest();
  // Shown as "2/5": progress is cut off to whole numbers, not rounded to 3.
  quests.done = 2.7f;
  player.hp = 4;
  player.weight = 25;
  player.isFull = true;
  player.cargo.Set("test-slime", 3);
  player.cargo.Set(game.bank->softCurrency->guid, 10);
  // As full as it gets.
  for (const auto& feature : game.app.assets.All<FeatureData>()) feature->requiredArea->Unlock();
  for (const char* name : {"wood", "shipPart", "stone", "crystal"}) {
    const auto stock = game.app.assets.Get<Currency>(name);
    game.bank->Add(stock, 12500);
    player.cargo.Set(stock->guid, 12);
  }
  game.bank->Add(game.app.assets.Get<Currency>("lantern"), 1);
  game.app.RunFrames(2);
  const auto& part = *game.app.scenes.FindFirst<PlayerBar>()->shipPart;
  const auto& place = part.Object().Require<Engine::RectTransform>();
  EXPECT_TRUE(part.Object().IsActive() && game.Find("Stock")->ContainsScreenPoint(place.ScreenCenter()))
      << "it does not look like one that lies in the grass";
  EXPECT_TRUE(game.ShowsText("2/5"));
  // Once single requirements are listed, the card shows one number for each of them in place of
  // the total.
  quests.remaining = {{"test-slime", 5}};
  game.app.RunFrames(30);
  for (const auto* label : game.app.scenes.FindAll<Engine::Label>()) {
    if (label->Text() != "12.5K") continue;
    EXPECT_LT(label->TextBounds().height, 24) << "a number stays on one line";
  }
  // The loop above would also pass if no such label existed; this line rules that out.
  EXPECT_TRUE(game.ShowsText("12.5K"));
  EXPECT_FALSE(game.ShowsText("2/5")) << "each creature has a number of its own";
  // Weight 25 of a capacity of 200 is 12.5 percent.
  EXPECT_TRUE(game.ShowsText("12%"));  // halves go to the even neighbour
  EXPECT_TRUE(game.ShowsText("25"));   // 3 x 5 and the 10 that lie there as coins
  EXPECT_TRUE(game.ShowsText("No room for this: empty your basket"));
  EXPECT_THAT(ScreenCheck(game.app, "catch-hub-busy").InAllShapes(), IsEmpty());

  // Both warnings now apply, and only the one about the weight may be shown.
  player.isTooHeavy = true;
  game.app.RunFrames(1);
  EXPECT_FALSE(game.ShowsText("No room for this: empty your basket"));
  EXPECT_TRUE(game.ShowsText("Too heavy for you"));

  quests.questState = ICatchQuests::QuestState::Complete;
  game.app.RunFrames(2);
  EXPECT_THAT(ScreenCheck(game.app, "catch-quest-done").InAllShapes(), IsEmpty());
  game.Tap("Claim quest", 2);
  EXPECT_EQ(quests.claimed, 1);
  // Both rewards fly to their balances, and end there.
  EXPECT_EQ(game.app.scenes.FindAll<ParticleAttractor>().size(), 2u);
  game.app.RunFrames(240);
  EXPECT_EQ(game.app.scenes.FindAll<ParticleAttractor>().size(), 0u);
}

TEST_F(ScreensTest, AllThatIsEarnedFliesToItsBar) {
  auto& player = AddPlayer();
  for (const char* name : {"coin", "gem", "xp", "wood", "shipPart", "stone", "crystal"}) {
    const auto currency = game.app.assets.Get<Currency>(name);
    game.bank->Add(currency, currency->isHidden ? 1 : 144500);  // too many stars are a new level
    game.app.RunFrames(2);
    FlyToBar({currency, 3}, player.Object());
    const auto flights = game.app.scenes.FindAll<ParticleAttractor>();
    EXPECT_GE(flights.size(), 1u) << name;
    for (const auto* flight : flights) {
      // The flight's position is on a canvas and the player's is in the world, so both are turned
      // into screen points before they are compared.
      const Engine::Vector3 begin = flight->GetTransform().Position();
      const auto seen = flight->Object().GetInParents<Engine::Canvas>()->WorldToScreen(begin);
      const auto place = Engine::Camera::Main()->WorldToScreen(player.GetTransform().Position()).XY();
      EXPECT_LT(Engine::Vector2::Distance(seen, place), 1) << name << " does not come out of its place";
    }
    // Lets these flights end, or the next round would find them among its own.
    game.app.RunFrames(240);
  }
  FlyToBar({game.bank->softCurrency, 3}, player.Object());
  // Leaves while the coins are still in the air: the flight must be gone, not wait in a hidden
  // Hub.
  game.Go(CatchState::Settings);
  EXPECT_THAT(game.app.scenes.FindAll<ParticleAttractor>(true), IsEmpty())
      << "it would freeze, and fly on later";
  game.Go(CatchState::Hub);
  player.cargo.Set(game.bank->softCurrency->guid, 144500);
  game.app.RunFrames(2);
  for (const auto* label : game.app.scenes.FindFirst<PlayerBar>()->Object().AllInChildren<Engine::Label>())
    EXPECT_LT(label->TextBounds().height, 24) << "a number stays on one line: " << label->Text();
  EXPECT_FALSE(AreaOnScreen(*game.Find("144.55K")->Object().Parent())
                   .Overlaps(AreaOnScreen(game.Find("Player bar")->Object())));
  EXPECT_THAT(ScreenCheck(game.app, "catch-hub-rich").InAllShapes(), IsEmpty());
}

TEST_F(ScreensTest, TheCardOfAShipsQuestPointsAtTheShipsButton) {
  auto& quests = Add<FakeQuests>();
  quests.quest = MakeQuest();
  quests.quest->condition = game.app.assets.All<UpgradeShipQuestCondition>()[0];
  quests.place = &game.app.scenes.FindFirst<CatchBase>()->Object();
  game.app.RunFrames(2);
  game.Tap("In progress");
  EXPECT_EQ(CatchFSM::currentState(), CatchState::QuestPreview) << "first one sees her";
  // Waits for the preview to end by itself, for at most 20 x 30 = 600 frames, so a preview that
  // never ends fails the test instead of hanging it.
  for (int i = 0; i < 20 && CatchFSM::currentState() != CatchState::Hub; ++i) game.app.RunFrames(30);
  game.app.RunFrames(2);
  // The pointer is looked for under the CatchQuestUITarget around the ship's button, which shows
  // that the quest's place in the world was matched to a button.
  const auto* way = game.Find("Your ship")->Object().GetInParents<CatchQuestUITarget>();
  EXPECT_TRUE(way->Object().FindChild("Catch pointer"));
}

TEST_F(ScreensTest, AChainIsGivenUpOnlyOnceConfirmed) {
  auto& quests = Add<FakeQuests>();
  quests.quest = MakeQuest();
  quests.chain = game.app.assets.Declare<CatchQuestChain>("chain", [&](CatchQuestChain& chain) {
    chain.title = "The lost bell";
    chain.quests = {quests.quest};
  });
  game.app.RunFrames(2);
  EXPECT_TRUE(game.ShowsText("The lost bell 1/1"));
  game.Tap("Cancel chain");
  EXPECT_TRUE(game.ShowsText("You can begin \"The lost bell\" again later."));
  // "Cancel" is the question's own button and turns it down, while "Cancel chain" only asks the
  // question.
  game.Tap("Cancel");
  EXPECT_EQ(quests.cancelled, 0);
  game.Tap("Cancel chain");
  game.Tap("Confirm", 2);
  EXPECT_EQ(quests.cancelled, 1);
  EXPECT_FALSE(game.Shows("Content"));
}

TEST_F(ScreensTest, SettingsHelpThoseWhoAreStuck) {
  auto& player = AddPlayer();
  auto& quests = Add<FakeQuests>();
  quests.quest = MakeQuest();
  game.Tap("Settings");
  EXPECT_FALSE(game.Shows("Do all quests")) << "that is for developers";
  EXPECT_THAT(ScreenCheck(game.app, "catch-settings").InAllShapes(), IsEmpty());
  game.Tap("Free me");
  game.Tap("Cancel");
  EXPECT_EQ(player.unstuck, 0);
  game.Tap("Free me");
  EXPECT_THAT(ScreenCheck(game.app, "catch-question").InAllShapes(), IsEmpty());
  game.Tap("Confirm", 2);
  EXPECT_EQ(player.unstuck, 1);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Hub);
  game.Tap("Settings");
  game.Tap("Skip quest");
  game.Tap("Confirm");
  EXPECT_EQ(quests.skipped, 1);
  // With no current quest the settings say so and offer nothing to skip.
  quests.quest = nullptr;
  game.Tap("Settings");
  EXPECT_TRUE(game.ShowsText("All quests are done"));
  EXPECT_THAT(ScreenCheck(game.app, "catch-settings-done").InAllShapes(), IsEmpty());
  EXPECT_FALSE(game.Shows("Skip quest"));
}

TEST_F(ScreensTest, AnAddressForNewsIsSentOnceAndLeadsBackToTheHub) {
  const auto web = std::make_shared<SentForms>();
  game.app.AddSystem(std::shared_ptr<Services::WebRequests>(web));
  const auto open = [&] {
    game.Tap("Settings");
    game.ScrollTo("Ask for it");
    game.Tap("Ask for it");
    EXPECT_EQ(CatchFSM::currentState(), CatchState::Email);
    return game.app.scenes.FindFirst<EmailForm>();
  };
  auto* form = open();
  EXPECT_THAT(ScreenCheck(game.app, "catch-email").InAllShapes(), IsEmpty());
  form->feedback->SetText("pip@kelbo.example");
  // The title's left edge in world coordinates. It is measured before sending and again while the
  // thanks are shown, to see that the other text does not move the title.
  const auto left = [&] {
    return form->title->Object().Require<Engine::RectTransform>().WorldCorners()[0].x;
  };
  const float before = left();
  // Without an @ and a dot the address is refused, and no form is sent.
  form->feedback->SetText("pip");
  game.Tap("Send address");
  EXPECT_TRUE(game.ShowsText("It needs an @ and a dot") && web->sent.empty());
  EXPECT_THAT(ScreenCheck(game.app, "catch-email-fault").InAllShapes(), IsEmpty());
  form->feedback->SetText("pip@kelbo.example");
  game.Tap("Send address", 2);
  ASSERT_EQ(web->sent.size(), 1u);
  EXPECT_EQ(web->sent[0].form[0].second, "pip@kelbo.example");
  game.app.RunFrames(30);
  EXPECT_TRUE(game.ShowsText("Thank you!"));
  EXPECT_NEAR(left(), before, 0.1f) << "it would cover the icon";
  game.Tap("Close");  // before the thanks have been said
  // Closed while the thanks were still shown, the form must open with its first title and a button
  // that works.
  form = open();
  EXPECT_TRUE(game.ShowsText("News by e-mail") && form->submitButton->IsInteractable());
  form->feedback->SetText("pip@kelbo.example");
  game.Tap("Send address");
  // This time nobody closes it: once the thanks have stood for a while, the form goes back to the
  // Hub by itself.
  game.app.RunFrames(100);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Hub);
}

// At once: who closes the game before it is open could not come again.
TEST_F(ScreensTest, ListsThatChangeOpenAtTheirTop) {
  for (const CatchState state : {CatchState::ShipUpgrade, CatchState::PlayerSkills}) {
    game.Go(state);
    auto* list = game.app.scenes.FindFirst<Engine::ScrollView>();
    // 0 is the bottom of the list and 1 its top. The ASSERT below makes sure that the list can
    // scroll at all; in one too short for that, the last check would prove nothing.
    list->SetVerticalPosition(0);
    game.app.RunFrame();
    ASSERT_LT(list->NormalizedPosition().y, 0.5f);
    game.Go(CatchState::Hub);
    game.Go(state);
    EXPECT_FLOAT_EQ(list->NormalizedPosition().y, 1);
    game.Go(CatchState::Hub);
  }
}

// On a low screen, too, one sees more than one thing at a time.
TEST_F(ScreensTest, SidewaysAListFillsMostOfItsPanel) {
  // Set before the screens open, so that they are laid out for a phone held sideways.
  Engine::RenderWorld::Get().screenSize = {844, 390};
  for (const CatchState state : {CatchState::ShipUpgrade, CatchState::PlayerSkills, CatchState::Shop,
                                 CatchState::Settings, CatchState::DailyQuests, CatchState::WorldSelect}) {
    game.Go(state);
    game.app.RunFrames(3);
    const auto* list = game.app.scenes.FindFirst<Engine::ScrollView>();
    EXPECT_GT(list->Object().Require<Engine::RectTransform>().Height(), 200) << int(state);
  }
}

// He may speak to somebody who walks on.
TEST_F(ScreensTest, WhoeverSpeaksInTheWorldLeavesTheControlsFree) {
  const auto words = game.app.assets.Declare<DialogueData>("hello", [](DialogueData& data) {
    data.entries = {
        {"captain", "happy",
         "There you are! The woods are full of ghosts. Stay close to the ship, and bring what you catch."}};
  });
  auto& speaker = *DialogueController::Instance();
  // StartRoutine does not wait for the words to end; the frames run below carry them on.
  speaker.StartRoutine(speaker.RunDialogue(words));
  game.app.RunFrames(200);
  EXPECT_TRUE(game.Shows("Speech"));
  ScreenCheck speech(game.app, "catch-hub-speech");
  EXPECT_THAT(speech.InAllShapes(), IsEmpty());
  // The first size names its type because the list's element type is deduced from it; bare braces
  // have none.
  for (const Engine::Vector2Int& other :
       {Engine::Vector2Int(800, 600), {768, 1024}, {820, 1180}, {320, 568}}) {
    EXPECT_THAT(speech.In(other), IsEmpty());
    // A point one unit above the player's position, about where the face is; the speech must leave
    // it free in each of these sizes.
    const Engine::Vector3 face =
        PlayerController::Instance()->GetTransform().Position() + Engine::Vector3(0, 1, 0);
    EXPECT_FALSE(Engine::RectTransform::Of(*speaker.root)
                     ->ContainsScreenPoint(Engine::Camera::Main()->WorldToScreen(face).XY()))
        << "the player is covered at " << other.x;
  }
}

TEST_F(ScreensTest, WhatWasEarnedIsPaidOnceBeforeItsChestIsOpen) {
  // Taken before Give, as the rewards are paid when the chest's screen opens. Opening and claiming
  // it later must add nothing to that.
  const IdleNum before = game.Coins();
  Give(nullptr, {{game.bank->softCurrency, 30},
                 {game.bank->hardCurrency, 3},
                 {game.bank->wildWildcardCurrency, 3},
                 {game.app.assets.Get<Currency>("cardUncommon"), 1}});
  EXPECT_THAT(ScreenCheck(game.app, "catch-chest").InAllShapes(), IsEmpty());
  EXPECT_EQ(game.Coins(), before + 30);
  EXPECT_FALSE(game.Shows("Claim"));
  game.Tap("Open");
  game.Tap("Chest");  // hurries it
  game.app.RunFrames(30);
  EXPECT_THAT(ScreenCheck(game.app, "catch-chest-open").InAllShapes(), IsEmpty());
  game.TapNth("Reward", 2);
  EXPECT_TRUE(game.ShowsText("Got it")) << "what wildcards are for";
  game.Tap("Confirm");
  // Tapped twice, the claim must still finish the chest only once.
  game.Tap("Claim", 2);
  EXPECT_EQ(game.Coins(), before + 30);
  EXPECT_EQ(completed, 1);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Hub);
}

TEST_F(ScreensTest, HeroesAreThereAsSoonAsTheirChestShows) {
  const auto hero = game.app.assets.Declare<HeroData>("hero", [&](HeroData& made) {
    made.guid = "hero";
    made.heroName = "Milo";
    made.icon = game.app.assets.Find<Engine::Sprite>("icon/player");
    made.quality = Quality::Epic;
    made.effectPrefab = game.app.assets.Get<Engine::Template>("Catch ability cheer");
  });
  const auto chest = game.app.assets.Declare<Chest>("heroes", [&](Chest& made) {
    made.type = ChestType::Heroes;
    made.quality = Quality::Epic;
    made.table = game.app.assets.Declare<DropTable>("heroes", [&](DropTable& table) {
      Drop drop;
      drop.object = hero;
      drop.ranges = {{1, 3, 3}};
      table.drops = {drop};
    });
  });
  Give(chest);
  // Checked before Open is tapped: the hero is already owned and two cards are saved with him.
  EXPECT_TRUE(hero->GetSave()->owned);
  EXPECT_EQ(hero->GetSave()->cards, 2);
  game.Tap("Open");
  game.app.RunFrames(90);
  EXPECT_THAT(ScreenCheck(game.app, "catch-chest-heroes").InAllShapes(), IsEmpty());
  game.Tap("Claim");
  EXPECT_EQ(completed, 1);
}

TEST_F(ScreensTest, ADoneChestMayAskForTheNextOne) {
  Give(nullptr, {{game.bank->softCurrency, 1}});
  const auto pending = game.app.assets.Get<PendingChest>();
  // Set after Give, which puts in a callback of its own. When the first chest is claimed, this one
  // asks for the second; that call to Give replaces it by the counting one, so the chain ends
  // after two.
  pending->onComplete = [&] { Give(nullptr, {{game.bank->softCurrency, 2}}); };
  // Holds the first coin already, so the second chest's 2 coins are all that may be added.
  const IdleNum before = game.Coins();  // with the first one
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(CatchFSM::currentState(), CatchState::Chest);
    game.Tap("Open");
    game.app.RunFrames(90);
    game.Tap("Claim");
  }
  EXPECT_EQ(game.Coins(), before + 2);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Hub);
}

TEST_F(ScreensTest, SideQuestsBeginAndEndWithWords) {
  auto& quests = Add<FakeQuests>();
  auto& assets = game.app.assets;
  const auto say = [&](const char* name, std::vector<DialogueEntry> entries) {
    return assets.Declare<DialogueData>(name, [&](DialogueData& data) { data.entries = std::move(entries); });
  };
  const auto chain = assets.Declare<CatchQuestChain>("bell", [&](CatchQuestChain& made) {
    made.title = "The lost bell";
    made.acceptText = "I will find it";
    made.preQuestDialogue =
        say("before", {{"gardener", "sad", "My bell is gone! Somebody took it into the woods."},
                       {"", "", "Will you look for it?"}});
    made.postQuestDialogue = say("after", {{"gardener", "happy", "There it is!"}});
  });
  const auto node = assets.Declare<InWorldQuestNode>("node");
  node->questChain = chain;
  // The offer's screen finds its quest through this shared asset, so it must be set before the
  // state changes.
  assets.Get<CurrentBuilding>()->data = node;

  // The words stop where the player has heard enough.
  game.Go(node->destinationState());
  game.app.RunFrames(30);
  game.Tap("Speech");  // shows the whole line
  EXPECT_THAT(ScreenCheck(game.app, "catch-quest-offer").InAllShapes(), IsEmpty());
  game.Tap("Speech");
  EXPECT_TRUE(game.ShowsText("Will you look for it?"));
  // Turning the offer down in the middle of the dialogue stops the words and begins no chain.
  game.Tap("Not now");
  EXPECT_FALSE(game.Shows("Speech"));
  EXPECT_EQ(quests.chain, nullptr);

  game.Go(node->destinationState());
  game.Tap("Accept", 2);
  EXPECT_EQ(quests.chain, chain);
  EXPECT_FALSE(game.Shows("Speech"));
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Hub);
  // While the chain runs, the node leads to the Hub instead of offering it again.
  EXPECT_EQ(node->destinationState(), CatchState::Hub);

  quests.ended = chain;
  game.Go(CatchState::InWorldQuestEnd);
  game.app.RunFrames(60);
  // The chain is marked as completed only after the last words have been tapped away; waiting
  // alone does not do it.
  EXPECT_THAT(quests.completed, IsEmpty());
  game.Tap("Speech");
  EXPECT_THAT(quests.completed, testing::ElementsAre(chain));
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Hub);

  // Nobody remembers which: the game goes on.
  quests.ended = nullptr;
  game.Go(CatchState::InWorldQuestEnd);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Hub);
}

TEST_F(ScreensTest, WhatCostsTooMuchIsNotBought) {
  game.Go(CatchState::Heroes);
  const Engine::Ui shop(*game.Find("Heroes"));
  int bought = 0;
  const auto& coin = game.bank->softCurrency;
  auto& price = CatchKit::AddPriceButton(shop, 2);
  // Offers a price in two currencies and taps it twice. The callback takes only the coins, so the
  // check of the balance at the end is about them alone.
  const auto sell = [&](const IdleNum& coins, bool isAvailable) {
    price.SetData({{coin, coins}, {game.bank->hardCurrency, 1}}, isAvailable, [&] {
      game.bank->Spend(coin, coins);
      ++bought;
    });
    game.app.RunFrames(2);
    game.Tap("Price", 2);
  };
  // One coin too many: a popup tells how to earn more, and nothing is bought.
  sell(game.Coins() + 1, true);
  EXPECT_TRUE(game.ShowsText("Bring what you catch to the ship."));
  game.Tap("Confirm");
  sell(1, false);
  EXPECT_EQ(bought, 0);
  // Costs all the coins there are, which is still enough. After the first tap the balance is 0, so
  // the second cannot buy.
  sell(game.Coins(), true);
  EXPECT_EQ(bought, 1);
  EXPECT_EQ(game.Coins(), 0);
}

TEST_F(ScreensTest, CostRowsTellWhatIsMissing) {
  const Engine::Ui canvas = Engine::Ui::Screen(game.app.scenes.Active(), "Costs");
  CostUI& row = CatchKit::AddCost(canvas);
  row.showCompleteState = row.countUp = true;
  const auto& coin = game.bank->softCurrency;
  // A negative amount is shown as a question mark instead of a number.
  row.SetReward({coin, -1});
  EXPECT_EQ(row.text->Text(), "?");
  // The amount is what is still missing: 12 of 30 to go makes 30 - 12 = 18, shown as 18/30. With 0
  // to go the mark for complete appears and the text stays.
  row.SetReward({coin, 12}, 30);
  EXPECT_EQ(row.text->Text(), "18/30");
  EXPECT_FALSE(row.complete->IsActive());
  row.SetReward({coin, 0}, 30);
  EXPECT_TRUE(row.complete->IsActive() && row.text->Object().IsActive());
  row.SetCost({coin, game.Coins() + 1});
  EXPECT_EQ(row.text->color, row.insufficientColor);
  EXPECT_TRUE(row.complete->IsActive());
}

TEST_F(ScreensTest, SmallPiecesFollowWhatTheyShow) {
  const Engine::Ui screen = Engine::Ui::Screen(game.app.scenes.Active(), "Pieces").AddColumn();
  const auto add = [&](const char* text) { return &screen.AddText(text); };

  auto& levels = screen.AddRow().Get<LevelToLevel>();
  levels.locked = &add("locked")->Object();
  levels.levelOneText = add("one");
  levels.levelOne = &levels.levelOneText->Object();
  levels.levelTwoText = add("two");
  levels.SetLevels(0, 1);
  EXPECT_TRUE(levels.locked->IsActive() && !levels.levelOne->IsActive());
  levels.SetLevels(3, 4);
  EXPECT_TRUE(!levels.locked->IsActive() && levels.levelOne->IsActive());
  EXPECT_EQ(levels.levelTwoText->Text(), "4");

  const auto& coin = game.bank->softCurrency;
  auto& balance =
      screen.AddRow().Object().AddComponentWith<CurrencyBarShow>([&](auto& made) { made.currency = coin; });
  // An ignored LayoutElement takes no room in its row or column. The checks run no frame in
  // between, so the bar has to follow the balance at once.
  const auto takesRoom = [&] {
    return !balance.Object().template Require<Engine::LayoutElement>().IsIgnored();
  };
  EXPECT_TRUE(takesRoom());
  game.bank->Spend(coin, game.Coins());
  EXPECT_FALSE(takesRoom());
  game.bank->Add(coin, 1);
  EXPECT_TRUE(takesRoom());

  // Stays hidden until its data and labels are set, as it fills them when it is switched on. For
  // the same reason it is switched off and on again to show another world.
  auto& world = screen.AddRow().Hidden().Get<WorldItem>();
  world.data =
      game.app.assets.Declare<CatchWorldData>("far away", [](CatchWorldData& data) { data.index = 1; });
  world.icon = &screen.AddImage(nullptr, {20, 20});
  world.title = add("");
  world.locked = &add("locked")->Object();
  world.here = &add("You are here")->Object();
  world.Object().SetActive(true);
  // The world with index 1 is still locked in a new game; the one with index 0, set below, is
  // where the player stands.
  EXPECT_TRUE(world.locked->IsActive() && !world.here->IsActive());
  world.Object().SetActive(false);
  world.data = CatchWorldData::WithIndex(0);
  world.Object().SetActive(true);
  EXPECT_TRUE(!world.locked->IsActive() && world.here->IsActive());
  EXPECT_EQ(world.title->Text(), "Meadow Isles");
}

TEST_F(ScreensTest, APictureThatFailsLeavesTheOthers) {
  int tried = 0;
  const auto broken = std::make_shared<Engine::Template>("broken", [&](Engine::SceneObject&) {
    ++tried;
    throw Engine::Error("It is broken.");
  });
  Scenes::CatchPictureBook book;
  // The same broken template is listed twice, so a count of 2 shows that the error of the first
  // did not stop the second.
  book.pictures.assign(2, {std::make_shared<Engine::Sprite>(), broken});
  book.TakeAll();
  EXPECT_EQ(tried, 2);
}

}  // namespace
}  // namespace Kelbo
