/*
 * Builds the settings screen and the form for news by e-mail, and wires their widgets to the
 * components that run them. The builders create the labels, toggles and items, and store pointers
 * to them in `SettingsManager`, `SettingsPanel`, `CheatMenu` and `EmailForm`, which later fill,
 * show or hide them. Button actions run long after the builders have returned, so they capture
 * references to components, not to local helpers.
 */
#include "Catch/CatchScreens.h"
#include "Catch/Cheats/CheatMenu.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Interface/CatchKit.h"
#include "Catch/Interface/PopupData.h"
#include "Catch/Quests/CatchQuestManager.h"
#include "Catch/Settings/SettingsManager.h"
#include "Catch/Settings/SettingsPanel.h"
#include "Database/FeedbackForm.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Foundation/OpenPanels.h"
#include "Widgets/Kit.h"
#include "Widgets/SmallWidgets.h"

namespace Kelbo::Scenes {
namespace {

using Engine::ButtonLook;
using Engine::InterfaceTheme;
using Engine::Ui;

void AddSwitches(const Ui& list) {
  const Ui card = list.AddColumn().Padding({12, 4}).Spacing(0).Background(InterfaceTheme::Get().surface,
                                                                          InterfaceTheme::Get().radius);
  // `SettingsManager::OnCreated` uses all three toggles at once, so they are filled in through
  // this callback and not after the component has been added.
  card.Object().AddComponentWith<SettingsManager>([&](SettingsManager& switches) {
    switches.musicToggle = &card.AddSwitch("Music");
    switches.sfxToggle = &card.AddSwitch("Sounds");
    switches.hapticsToggle = &card.AddSwitch("Vibration");
  });
}

void AddAccount(const Ui& list, SettingsPanel& panel) {
  const Ui signedOut = CatchKit::AddItem(list, "cloud", "Keep your progress",
                                         "A copy in the cloud, in case the game here is damaged.");
  Ui(signedOut.AddButton(
         "Sign in", [&panel] { panel.Login(); }, ButtonLook::Primary))
      .Named("Sign in");
  // `UpdateUserInfo` shows either this item or the column "Signed in" below, depending on whether
  // there is a player id.
  panel.loginRoot = &signedOut.Object();

  const Ui signedIn = list.AddColumn().Spacing(8).Named("Signed in");
  const Ui account = CatchKit::AddItem(signedIn, "user", "Signed in", " ");
  // Index 1 is the second label of the item, which starts out blank and takes the player's id.
  // This relies on the order in which `CatchKit::AddItem` makes its labels; another label before
  // it would shift the id to the wrong place.
  panel.userID = account.Object().AllInChildren<Engine::Label>(true)[1];
  // Goes to the parent of the id label, so that the hint stands with the id inside the item and
  // not below it.
  Ui(*panel.userID->Object().Parent())
      .AddSmallText("\"Save now\" and signing out renew the copy in the cloud.");
  Ui(account.AddIconButton("copy", [&panel] { panel.CopyUIDToClipboard(); })).Named("Copy");
  const Ui buttons = signedIn.AddRow();
  // Both buttons grow, so they share the width of the row.
  Ui(buttons.AddButton("upload", "Save now", [&panel] { panel.CloudSave(); })).Grow().Named("Save now");
  Ui(buttons.AddButton("leave", "Sign out", [&panel] { panel.Logout(); })).Grow().Named("Sign out");
  panel.logoutRoot = &signedIn.Object();
}

}  // namespace

void AddCatchSettings(const Ui& canvas) {
  const auto [panel, content] =
      CatchKit::AddStatePanel<SettingsPanel>(canvas, {CatchState::Settings, "settings", "Settings", {}});
  Engine::AssetStore& assets = Engine::App::Current().assets;
  // The popups that `SettingsPanel::Ask` opens; they are fetched once here, by name.
  panel.unstuckPopupData = assets.Get<CancellablePopupData>("unstuck");
  panel.skipQuestPopupData = assets.Get<CancellablePopupData>("skipQuest");
  panel.logoutConfirm = assets.Get<CancellablePopupData>("logout");
  // A plain reference for the actions below: they capture the component itself, which is still
  // there when this function's local names are gone.
  SettingsPanel& settings = panel;

  const Ui list = content.AddScrollColumn().Spacing(10).Padding({0, 0, 10, 0});
  AddSwitches(list);
  AddAccount(list, settings);
  const Ui stuck = CatchKit::AddItem(list, "pin", "Stuck somewhere?", "Go back to the ship.");
  Ui(stuck.AddButton("Free me", [&settings] { settings.RequestUnstuck(); })).Named("Free me");
  const Ui quest = CatchKit::AddItem(list, "forward", "No way on?", "Leave out this quest.");
  Ui(quest.AddButton("Skip", [&settings] { settings.RequestSkipQuest(); })).Named("Skip quest");
  // This item and the next are alternatives: `OnEnabled` shows the first while there is a current
  // quest and the second otherwise, so both are built here.
  panel.skipQuest = &quest.Object();
  panel.questsDone =
      &CatchKit::AddItem(list, "trophy", "All quests are done", "This world has no other one.").Object();
  const Ui news = CatchKit::AddItem(list, "send", "News by e-mail", "When there is a new world to discover.");
  CatchKit::LeadTo(news.AddButton("Ask for it"), CatchState::Email);

  const Ui place = CatchKit::AddItem(list, "world", "Region", " ");
  // The cheat menu sits on the same object as the settings panel. It gets the blank second label
  // of the item to write in, by the same index as the player's id above, and the item as a whole.
  auto& developer = Ui(settings).Get<CheatMenu>();
  developer.region = place.Object().AllInChildren<Engine::Label>(true)[1];
  developer.card = &place.Object();
  Engine::Button& quests = list.AddButton("Do all quests", [] {
    // Looked up at the press, so the manager need not exist while the screen is being built.
    auto* manager = CatchQuestManager::Instance();
    manager->StartRoutine(manager->VerifyQuestChain());
  });
  Ui(quests).Named("Do all quests").Get<CheatButton>();

  // Below the list: an answer must be in sight.
  panel.message = &content.AddSmallText("");
  panel.message->SetAlign(Engine::TextAlign::Center);

  // Belongs to the panel and not to the scrolling list, so it stays in place wherever the list has
  // been scrolled to.
  const Ui blocker = Ui(settings).AddPanel("Waiting").Background(InterfaceTheme::Get().shade,
                                                                 InterfaceTheme::Get().surfaceRadius);
  Engine::Icon& wheel = blocker.AddIcon("refresh");
  // The same 36 as in `Size` below, so that the icon fills its box, which `At` puts in the middle
  // of the blocker.
  wheel.size = 36;
  wheel.color = InterfaceTheme::Get().gold;
  Ui(wheel).Size(36, 36).At({0.5f, 0.5f}).Get<Spinner>();
  Cover::AddTo(blocker);
  // Hidden from the start; `SettingsPanel::Wait` shows it for as long as a task runs.
  panel.waitingBlocker = &blocker.Hidden().Object();
}

void AddEmailForm(const Ui& canvas) {
  const auto panel =
      CatchKit::AddStatePanel(canvas, {CatchState::Email, "send", "News by e-mail", {}, true, true});
  const Ui& content = panel.content;
  auto& form = content.Get<EmailForm>();
  form.form = &panel.component.Object();  // comes again with its state
  // Hiding the form has to change the state as well, or the game would stay in `Email` with
  // nothing to show.
  form.onHide.Add([] { CatchFSM::ChangeState(CatchState::Hub); });
  // Relies on the content having a child named "Head" with a label in it, so the panel must have
  // been built before.
  form.title = content.Object().FindChild("Head")->GetInChildren<Engine::Label>(true);
  // Read from the label and not written out again, so the default cannot differ from the heading
  // given above.
  form.defaultTitleText = form.title->Text();
  content.AddText("Now and then, when there is something new to discover. Ask your parents first.");
  form.feedback = &content.AddInput("E-mail");
  Engine::Button& send = Kit::AddNextStep(content, "send", "Send", [&form] { form.SubmitForm(); });
  // The button exists only after `AddNextStep`, while its action needs the form; so the form comes
  // first and learns of its button here.
  form.submitButton = &send;
  Ui(send).Named("Send address");
}

}  // namespace Kelbo::Scenes
