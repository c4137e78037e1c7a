/*
 * Builds the popup in which the player picks one of two saves, and declares it as a template.
 * BuildSaveConflict adds one column for each save through AddSave, which also puts a
 * SaveConflictSummary there and points it at the labels. Those labels hold placeholders until the
 * summary's Init writes the metadata.
 */
#include "Catch/CatchScreens.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Interface/CatchKit.h"
#include "Catch/Interface/CatchPopup.h"
#include "Catch/Interface/CostUI.h"
#include "Catch/Start/SaveConflictPopup.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Scene/Template.h"

namespace Kelbo::Scenes {
namespace {

using Engine::InterfaceTheme;
using Engine::Ui;

// Returns the summary so that the caller can hang it into the popup as local or cloud. The title
// also names the objects: "Here" gives a column "Here" and a button "Keep Here".
SaveConflictSummary& AddSave(const Ui& row, const char* icon, const char* title, Ui::Action choose) {
  const Ui side = row.AddColumn().Padding(12).Spacing(6).Background(InterfaceTheme::Get().field,
                                                                    InterfaceTheme::Get().radius);
  side.Grow().Named(title);
  auto& summary = side.Get<SaveConflictSummary>();
  const Ui head = side.AddRow().Spacing(6);
  head.AddIcon(icon).color = InterfaceTheme::Get().gold;
  head.AddText(title).SetBold(true);
  summary.timestamp = &side.AddSmallText("");
  const Ui level = side.AddRow().Spacing(6);
  level.AddIcon("star").size = 18;
  summary.level = &level.AddText("0");
  const auto bank = StateOf<Bank>();
  // The amount 0 is only a placeholder: the summary keeps the label, and Init sets its text. The
  // inner row hides the parameter of that name.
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
  // The buttons hold the view by reference, so it must live as long as they do.
  view.local = &AddSave(row, "controller", "Here", [&view] { view.ChooseLocal(); });
  view.cloud = &AddSave(row, "cloud", "Cloud", [&view] { view.ChooseCloud(); });
}

}  // namespace

void DeclareSaveChoice(Engine::AssetStore& assets) {
  assets.Declare<Engine::Template>("Catch two saves",
                                   [](Engine::Template& made) { made.builder = BuildSaveConflict; });
}

}  // namespace Kelbo::Scenes
