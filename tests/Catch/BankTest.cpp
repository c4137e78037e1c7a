#include <gmock/gmock.h>

#include "Catch/Buildings/Building.h"
#include "Catch/Buildings/BuildingSave.h"
#include "Catch/Currency/CurrencyGenerator.h"
#include "Catch/Currency/CurrencyParticleInfo.h"
#include "Catch/Currency/CurrencySave.h"
#include "Catch/Events/CatchChannels.h"
#include "Catch/Events/CatchEvents.h"
#include "Catch/Interface/CurrencyBar.h"
#include "Catch/Interface/CurrencyButton.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"
#include "Engine/Rendering/ParticleSystem.h"
#include "Engine/Scene/Template.h"
#include "Foundation/Events/Events.h"
#include "Widgets/ParticleAttractor.h"
#include "tests/Catch/CatchGame.h"

namespace Kelbo {
namespace {

struct BankTest : testing::Test, CatchGame {
  BankTest() { Load(); }
};

TEST_F(BankTest, TellsOfEveryChange) {
  std::vector<std::string> told;
  app.assets.Get<VoidEvent>(CatchChannels::CurrencyChanged)->AddListener(*bank, [&] {
    told.push_back("change");
  });
  bank->AddListener(coin, *gem, [&](const auto& currency, const IdleNum& difference, const IdleNum& balance) {
    told.push_back(currency->title + " " + difference.ToString() + " " + balance.ToString());
  });
  bank->Add(coin, 5);
  bank->Spend(coin, 7);
  bank->Spend(CostIdleNum(nullptr, 7));
  bank->Add(gem, 1);
  EXPECT_THAT(told, testing::ElementsAre("change", "coin 5 5", "change", "coin -7 -2", "change"));
  bank->ClearSave();
  EXPECT_EQ(told[5], "coin 0 0");
  EXPECT_EQ(bank->Get(gem), 0);
}

TEST_F(BankTest, AListIsBookedEntryByEntry) {
  std::vector<int> seen;
  bank->AddListener(coin, *gem, [&](const auto&, const IdleNum&, const IdleNum& balance) {
    seen.push_back(balance.ToInt());
  });
  const std::vector<CostIdleNum> list{{coin, 1}, {coin, 2}};
  bank->Add(list);
  bank->Add(std::vector<Cost>{{coin, 1}, {coin, 2}});
  bank->Spend(list);
  EXPECT_THAT(seen, testing::ElementsAre(1, 3, 4, 6, 5, 3));
}

TEST_F(BankTest, PricesAreMetEachByItselfUnlessMerged) {
  bank->Add(coin, 100);
  const std::vector<CostIdleNum> costs{{coin, 60}, {gem, 0}, {coin, 60}};
  EXPECT_TRUE(bank->CanSpend(costs));
  const auto merged = CostIdleNum::MergeCosts(costs);
  ASSERT_EQ(merged.size(), 2u);
  EXPECT_EQ(merged[0].amount, 120);
  EXPECT_FALSE(bank->CanSpend(merged));
  EXPECT_TRUE(bank->CanSpend(std::vector<CostIdleNum>()));
}

TEST_F(BankTest, ALargeBalancePaysNothingThatIsNotThere) {
  const auto balance = SaveLoadController::Get<CurrencySave>()->Get(*coin);
  balance->Edit()->amount = {1, 12};
  // Nearly the same counts as enough, and leaves nothing.
  const CostIdleNum price(coin, {1.0000009, 12});
  EXPECT_TRUE(bank->CanSpend(price));
  bank->Spend(price);
  EXPECT_EQ(balance->amount.Mantissa(), 0);
  balance->Edit()->amount = {-900, 3};
  EXPECT_FALSE(bank->CanSpend({coin, 5}));
}

TEST_F(BankTest, EndingAWaitCostsWholeTens) {
  bank->skipCostHCPerSecond = 1;
  const std::pair<double, int> cases[] = {{0, 10},  {44.9, 40},         {45, 50}, {1'000'000, 1'000'000},
                                          {-5, 10}, {1e300, 2147483640}};
  for (const auto& [seconds, price] : cases)
    EXPECT_EQ(bank->GetTimerSkipCost(seconds).amount, price) << seconds;
}

TEST_F(BankTest, TimeGoesOnWhereTheClockWasSetBack) {
  const double before = TimeUtility::GetTime();
  Pass(-3600);
  EXPECT_EQ(TimeUtility::GetTime(), before);
  Pass(5);
  EXPECT_NEAR(TimeUtility::GetTime(), before + 5, 0.01);
}

TEST_F(BankTest, SomeCurrenciesFillByThemselvesUpToALimit) {
  gem->isGenerated = true;
  gem->generationInterval = 600;
  gem->maxGenerated = 5;
  auto& generator = AddManager<CurrencyGenerator>();
  const auto balance = SaveLoadController::Get<CurrencySave>()->Get(*gem);
  app.RunFrame();
  EXPECT_EQ(balance->amount, 5) << "full at the first start";
  // Time that it is full does not count.
  Pass(5000);
  app.RunFrame();
  bank->Spend(gem, 4);
  EXPECT_FLOAT_EQ(generator.GetTimeUntilCurrencyGeneration(gem), 600);
  Pass(1900);
  app.RunFrame();
  EXPECT_EQ(balance->amount, 4);
  EXPECT_FLOAT_EQ(generator.GetTimeUntilCurrencyGeneration(gem), 600) << "the rest is lost";
  Pass(36000);
  app.RunFrame();
  EXPECT_EQ(balance->amount, 5);
  EXPECT_EQ(generator.GetTimeUntilCurrencyGeneration(gem), 0);
  // The clock was ahead.
  bank->Spend(gem, 4);
  SetClockBack(1e8);
  app.RunFrame();
  EXPECT_FLOAT_EQ(generator.GetTimeUntilCurrencyGeneration(gem), 600);
}

TEST_F(BankTest, ABarShowsItsBalanceAndWhatFliesToIt) {
  Engine::SceneObject& object = app.scenes.Active().Create("bar");
  object.SetActive(false);
  auto& bar = object.AddComponent<CurrencyBar>();
  bar.countText = &object.AddComponent<Engine::Label>();
  bar.icon = &object.AddComponent<Engine::Image>();
  bar.particleMover = &object.AddComponent<ParticleMover>();
  bar.SetCurrency(gem);
  gem->isGenerated = true;
  gem->maxGenerated = 5;
  gem->particlePrefab = std::make_shared<Engine::Template>("Gems", [](Engine::SceneObject& made) {
    made.AddComponent<ParticleAttractor>().particleSystem = &made.AddComponent<Engine::ParticleSystem>();
  });
  object.SetActive(true);
  EXPECT_EQ(bar.countText->Text(), "0/5");
  bank->Add(gem, 3);
  EXPECT_EQ(bar.countText->Text(), "3/5");

  const auto flying = app.assets.Get<CurrencyParticleEvent>();
  flying->Invoke({gem, 250, 600, &object, true});
  flying->Invoke({coin, 250, 600, &object, true});
  EXPECT_EQ(object.Children().size(), 1u);
  object.SetActive(false);
  bank->Add(gem, 1);
  flying->Invoke({gem, 7, 600, &object, false});
  EXPECT_EQ(bar.countText->Text(), "3/5");
  EXPECT_EQ(object.Children().size(), 1u);
}

TEST_F(BankTest, AButtonCallsOnlyWhoCanPay) {
  Engine::SceneObject& object = app.scenes.Active().Create("button");
  auto& button = object.AddComponent<CurrencyButton>();
  button.countText = &object.AddComponent<Engine::Label>();
  button.background = &object.AddComponent<Engine::Image>();
  button.currencyIcon = &object.AddChild("icon").AddComponent<Engine::Image>();
  int bought = 0;
  button.SetData({coin, 1500}, true, [&] { ++bought; });
  EXPECT_EQ(button.countText->Text(), "1.5K");
  EXPECT_FALSE(button.currencyIcon->Object().IsActive());
  button.Click();
  bank->Add(coin, 1500);
  button.Click();
  EXPECT_EQ(bought, 1);
  button.SetData({coin, 0}, false, [&] { ++bought; });
  EXPECT_EQ(button.countText->Text(), "coin");
  button.Click();
  EXPECT_EQ(bought, 1);
}

TEST_F(BankTest, ABuildingRemembersWhatWasPaid) {
  struct House : Building {
    CatchState destinationState() const override { return CatchState::Hub; }
  } house;
  house.constructionCosts = {{coin, 100}, {gem, 5}};
  const auto save = SaveLoadController::Get<BuildingDataStore>()->GetData("slot", house);
  bank->Add(coin, 30);
  EXPECT_EQ(house.GetCanSpendAmount(*save, *bank)[0].amount, 30);
  save->Edit()->Spend({{coin, 30}, {coin, 50}, {gem, 9}});
  EXPECT_EQ(house.GetRemainingCosts(*save)[0].amount, 20);
  EXPECT_EQ(house.GetRemainingCosts(*save)[1].amount, 0);
  EXPECT_EQ(SaveLoadController::Get<BuildingDataStore>()->GetData("slot", house), save);
}

}  // namespace
}  // namespace Kelbo
