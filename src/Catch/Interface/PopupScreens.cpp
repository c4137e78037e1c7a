#include "Catch/CatchScreens.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Heroes/HeroCards.h"
#include "Catch/Interface/CatchKit.h"
#include "Catch/Interface/CatchPopup.h"
#include "Catch/Interface/CostUI.h"
#include "Catch/Interface/CurrencyBar.h"
#include "Catch/Interface/CurrencyButton.h"
#include "Catch/Interface/PopupHandler.h"
#include "Catch/Interface/SmallPieces.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/Template.h"

namespace Kelbo::Scenes {
namespace {

using Engine::Theme;
using Engine::Ui;

void BuildSimple(Engine::SceneObject& object) {
  const auto popup = CatchKit::AddPopup<SimplePopup>(object);
  CatchKit::AddConfirm(popup.card, popup.view);
}

void AddCancel(const Ui& row, CancellablePopup& view) {
  Ui(row.AddButton("Cancel", [&view] { view.Cancel(); })).Grow().Named("Cancel");
}

void BuildCancellable(Engine::SceneObject& object) {
  const auto popup = CatchKit::AddPopup<CancellablePopup>(object);
  const Ui row = popup.card.AddRow();
  AddCancel(row, popup.view);
  CatchKit::AddConfirm(row, popup.view);
}

void BuildYesNo(Engine::SceneObject& object) {
  const auto popup = CatchKit::AddPopup<YesNoPopup>(object);
  YesNoPopup& view = popup.view;
  const Ui row = popup.card.AddRow();
  Engine::Button& no = row.AddButton("No", [&view] { view.Cancel(); });
  Ui(no).Grow().Named("Cancel");
  view.cancelText = no.Object().GetInChildren<Engine::Label>(true);
  CatchKit::AddConfirm(row, view);
  Ui(popup.card.AddIconButton("close", [&view] { view.Dismiss(); })).At({1, 1}, {-6, -6}).Named("Dismiss");
}

// ---- Currencies

Engine::Ref<Engine::Label> AddFact(const Ui& card, const char* title, Engine::Ref<Engine::Label>& heading) {
  const Ui fact = card.AddColumn().Spacing(2);
  heading = &fact.AddSmallText(title);
  heading->SetBold(true);
  return &fact.AddText("");
}

void BuildCurrencyInfo(Engine::SceneObject& object) {
  const auto popup = CatchKit::AddPopup<CurrencyInfoPopup>(object);
  popup.view.howToGet = AddFact(popup.card, "How to get it", popup.view.howToGetTitle);
  popup.view.usedFor = AddFact(popup.card, "What it is for", popup.view.usedForTitle);
  CatchKit::AddConfirm(popup.card, popup.view);
}

void BuildWildcardInfo(Engine::SceneObject& object) {
  const auto popup = CatchKit::AddPopup<WildcardInfoPopup>(object);
  popup.view.header->SetText("Wildcards");
  popup.view.body->SetText(
      "Heroes level up with cards. A wildcard stands in for any card that you still lack. "
      "Heroes join you once the bridge to the shore stands.");
  const auto wildcard = StateOf<Bank>()->wildWildcardCurrency;
  if (wildcard) popup.view.currencies = {wildcard};
  const Ui rows = popup.card.AddRow().Aligned(Engine::Align::Center).Named("Balances");
  CatchKit::AddCosts(rows, 4);
  CatchKit::AddConfirm(popup.card, popup.view);
  popup.view.confirmButtonText->SetText("Got it");
}

void BuildPurchase(Engine::SceneObject& object) {
  const auto popup = CatchKit::AddPopup<PurchaseConfirmPopup>(object);
  Engine::Label& quantity = popup.card.AddTitle("x1");
  quantity.SetAlign(Engine::TextAlign::Center);
  popup.view.quantityText = &quantity;
  const Ui row = popup.card.AddRow();
  AddCancel(row, popup.view);
  popup.view.purchaseButton = &CatchKit::AddPriceButton(row);
  popup.view.purchaseButton->availableColor = Theme::Get().accent;
  Ui(*popup.view.purchaseButton).Grow();
}

// ---- Heroes

void BuildHeroGrowth(Engine::SceneObject& object) {
  const Ui card = Ui(object);
  card.Get<Engine::RowLayout>();
  card.Spacing(10).Padding({12, 8}).Background(Theme::Get().field, Theme::Get().radius);
  auto& summary = card.Get<HeroEnhanceSummary>();
  summary.icon = &CatchKit::AddPicture(card);
  summary.heroName = &card.AddText("");
  Ui(*summary.heroName).Grow();
  auto& levels = card.Get<LevelToLevel>();
  summary.levels = &levels;
  levels.locked = &card.AddIcon("lock").Object();
  levels.levelOneText = &card.AddText("1");
  levels.levelOne = &levels.levelOneText->Object();
  card.AddIcon("forward");
  levels.levelTwoText = &card.AddText("2");
  levels.levelTwoText->SetBold(true);
}

void BuildEnhanceAll(Engine::SceneObject& object) {
  const auto popup = CatchKit::AddPopup<EnhanceAllSummaryPopup>(object);
  popup.view.header->SetText("Your heroes have grown");
  Ui(*popup.view.body).Hidden();
  const Ui list = popup.card.AddScrollColumn().Spacing(8);
  Ui(list.GetScrollView()).Height(160);
  popup.view.root = &list.Object();
  popup.view.prefab = Engine::App::Current().assets.Get<Engine::Template>("Catch hero growth");
  CatchKit::AddConfirm(popup.card, popup.view);
}

// ---- Two saves

SaveConflictSummary& AddSave(const Ui& row, const char* icon, const char* title, Ui::Action choose) {
  const Ui side = row.AddColumn().Padding(12).Spacing(6).Background(Theme::Get().field, Theme::Get().radius);
  side.Grow().Named(title);
  auto& summary = side.Get<SaveConflictSummary>();
  const Ui head = side.AddRow().Spacing(6);
  head.AddIcon(icon).color = Theme::Get().gold;
  head.AddText(title).SetBold(true);
  summary.timestamp = &side.AddSmallText("");
  const Ui level = side.AddRow().Spacing(6);
  level.AddIcon("star").size = 18;
  summary.level = &level.AddText("0");
  const auto bank = StateOf<Bank>();
  const auto balance = [&](const std::shared_ptr<Currency>& currency) {
    CostUI& row = CatchKit::AddCost(side);
    row.SetReward({currency, 0});
    return row.text;
  };
  summary.sc = balance(bank->softCurrency);
  summary.hc = balance(bank->hardCurrency);
  Ui(side.AddButton("Keep this", std::move(choose))).Named(std::string("Keep ") + title);
  return summary;
}

void BuildSaveConflict(Engine::SceneObject& object) {
  const auto popup = CatchKit::AddPopup<SaveConflictPopup>(object);
  SaveConflictPopup& view = popup.view;
  const Ui row = popup.card.AddRow();
  view.local = &AddSave(row, "controller", "Here", [&view] { view.ChooseLocal(); });
  view.cloud = &AddSave(row, "cloud", "Cloud", [&view] { view.ChooseCloud(); });
}

}  // namespace

void DeclareCatchPopups(Engine::AssetStore& assets) {
  const auto declare = [&](const char* name, void (*build)(Engine::SceneObject&)) {
    assets.Declare<Engine::Template>(name, [&](Engine::Template& made) { made.builder = build; });
  };
  declare("Catch message", BuildSimple);
  declare("Catch question", BuildCancellable);
  declare("Catch yes or no", BuildYesNo);
  declare("Catch currency", BuildCurrencyInfo);
  declare("Catch wildcards", BuildWildcardInfo);
  declare("Catch purchase", BuildPurchase);
  declare("Catch hero growth", BuildHeroGrowth);
  declare("Catch heroes grown", BuildEnhanceAll);
  declare("Catch two saves", BuildSaveConflict);
}

void AddCatchPopupLayer(Engine::Scene& scene) {
  const Ui layer = Ui::Screen(scene, "Popups", 100);
  auto& handler = layer.Object().AddComponent<PopupHandler>();
  handler.content = &layer.AddPanel("Content").Object();
  // Not where the screen below has its way out.
  const Ui balances =
      layer.AddRow().Spacing(8).FitContents(true, true).At({0, 1}, {12, -12}).Named("Balances");
  for (int i = 0; i < 4; ++i) CatchKit::AddCurrencyBar(balances);
  handler.currencyRoot = &balances.Object();
}

}  // namespace Kelbo::Scenes
