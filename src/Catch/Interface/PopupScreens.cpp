/*
 * Declares the templates of the popups and builds the layer that holds them. Each builder adds a
 * view to the object, makes the card around it and stores the labels in the view. PopupHandler
 * runs a builder by instantiating its template, and the popup's data fills those labels
 * afterwards. The wildcard popup is the exception and writes its own texts.
 */
#include "Catch/CatchScreens.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Features/FeatureController.h"
#include "Catch/Interface/CatchKit.h"
#include "Catch/Interface/CatchPopup.h"
#include "Catch/Interface/CostUI.h"
#include "Catch/Interface/CurrencyBar.h"
#include "Catch/Interface/PopupHandler.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/Template.h"

namespace Kelbo::Scenes {
namespace {

using Engine::InterfaceTheme;
using Engine::Ui;

void BuildSimple(Engine::SceneObject& object) {
  const auto popup = CatchKit::AddPopup<SimplePopup>(object);
  CatchKit::AddConfirm(popup.card, popup.view);
}

void BuildCancellable(Engine::SceneObject& object) {
  const auto popup = CatchKit::AddPopup<CancellablePopup>(object);
  const Ui row = popup.card.AddRow();
  // Cancel is added before confirm, which sets their order in the row.
  CatchKit::AddCancel(row, popup.view);
  CatchKit::AddConfirm(row, popup.view);
}

// Has three ways out: "No" cancels, confirm agrees, and the icon in the corner dismisses without
// choosing either.
void BuildYesNo(Engine::SceneObject& object) {
  const auto popup = CatchKit::AddPopup<YesNoPopup>(object);
  YesNoPopup& view = popup.view;
  const Ui row = popup.card.AddRow();
  Engine::Button& no = row.AddButton("No", [&view] { view.Cancel(); });
  Ui(no).Grow().Named("Cancel");
  // Kept so that YesNoPopup::Init can replace the "No".
  view.cancelText = no.Object().GetInChildren<Engine::Label>(true);
  CatchKit::AddConfirm(row, view);
  Ui(popup.card.AddIconButton("close", [&view] { view.Dismiss(); })).At({1, 1}, {-6, -6}).Named("Dismiss");
}

// ---- Currencies

Engine::Ref<Engine::Label> AddFact(const Ui& card, const char* title, Engine::Ref<Engine::Label>& heading) {
  // Returns the label for the text and hands back the heading through the reference, because the
  // view recolours the headings later.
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

// Its data only calls ShowBalances, so the header, body and button text have to be complete here.
void BuildWildcardInfo(Engine::SceneObject& object) {
  const auto popup = CatchKit::AddPopup<WildcardInfoPopup>(object);
  popup.view.header->SetText("Wildcards");
  std::string use = "Heroes level up with cards. A wildcard stands in for any card that you still lack.";
  // Checked each time the popup is built, so the hint is gone from the next popup after the heroes
  // open.
  if (!FeatureController::IsOpen(Feature::Heroes))
    use += " Heroes join you once the bridge to the shore stands.";
  popup.view.body->SetText(std::move(use));
  const auto wildcard = StateOf<Bank>()->wildWildcardCurrency;
  // Without a wildcard currency the list stays empty, and ShowBalances hides every row.
  if (wildcard) popup.view.currencies = {wildcard};
  const Ui rows = popup.card.AddRow().Aligned(Engine::Align::Center).Named("Balances");
  CatchKit::AddCosts(rows, 4);
  CatchKit::AddConfirm(popup.card, popup.view);
  // AddConfirm sets confirmButtonText, so this has to follow it.
  popup.view.confirmButtonText->SetText("Got it");
}

}  // namespace

// The names are how data finds a template, so renaming one here means changing the data that
// refers to it.
void DeclareCatchPopups(Engine::AssetStore& assets) {
  const auto declare = [&](const char* name, void (*build)(Engine::SceneObject&)) {
    assets.Declare<Engine::Template>(name, [&](Engine::Template& made) { made.builder = build; });
  };
  declare("Catch message", BuildSimple);
  declare("Catch question", BuildCancellable);
  declare("Catch yes or no", BuildYesNo);
  declare("Catch currency", BuildCurrencyInfo);
  declare("Catch wildcards", BuildWildcardInfo);
}

void AddCatchPopupLayer(Engine::Scene& scene) {
  const Ui layer = Ui::Screen(scene, "Popups", 100);
  // The handler's Initialize uses both content and currencyRoot, so both have to be set before it
  // runs.
  auto& handler = layer.Object().AddComponent<PopupHandler>();
  handler.content = &layer.AddPanel("Content").Object();
  // Not where the screen below has its way out.
  const Ui balances =
      layer.AddRow().Spacing(8).FitContents(true, true).At({0, 1}, {12, -12}).Named("Balances");
  // ShowAll deals currencies out to these bars, so a popup can show at most four; a fifth would be
  // left out.
  for (int i = 0; i < 4; ++i) CatchKit::AddCurrencyBar(balances);
  handler.currencyRoot = &balances.Object();
}

}  // namespace Kelbo::Scenes
