/*
 * Builds the settings and chest panels, and declares the chest's sprite and animation. For each
 * panel, AddStatePanel gives a behaviour and an element for its content; the code then fills the
 * content, stores the widgets' addresses in the behaviour and gives the buttons handlers that call
 * it. Widgets and behaviours therefore point at each other and have to live equally long. The
 * chest panel holds two views of the same build, one for rewards and one for heroes.
 */
#include "Scenes/CatchPanels.h"

#include "Catch/Currency/Bank.h"
#include "Catch/Interface/CatchKit.h"
#include "Catch/Interface/ChestPanel.h"
#include "Catch/Interface/CostUI.h"
#include "Catch/Interface/HeroCards.h"
#include "Catch/Interface/PopupData.h"
#include "Catch/Interface/SettingsPanel.h"
#include "Content/ToyPicture.h"
#include "Engine/Animation/Clip.h"
#include "Engine/Animation/StateMachine.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/Sprite.h"
#include "Widgets/Kit.h"
#include "Widgets/SmallWidgets.h"

namespace Kelbo::Scenes {
namespace {

using Engine::ButtonLook;
using Engine::Theme;
using Engine::Ui;
using Engine::Vector3;

// ---- Settings

void AddAccount(const Ui& list, SettingsPanel& panel) {
  // The signed-out and signed-in parts are both built here and neither is hidden. The panel gets
  // them as loginRoot and logoutRoot, and the choice between them is its own.
  const Ui signedOut =
      CatchKit::AddItem(list, "cloud", "Keep your progress", "It will wait for you on other devices, too.");
  Ui(signedOut.AddButton(
         "Sign in", [&panel] { panel.Login(); }, ButtonLook::Primary))
      .Named("Sign in");
  panel.loginRoot = &signedOut.Object();

  const Ui signedIn = list.AddColumn().Spacing(8).Named("Signed in");
  const Ui account = CatchKit::AddItem(signedIn, "user", "Signed in", " ");
  // Index 1 is the label made from the item's second text; the first holds the title. This rests
  // on the order in which AddItem makes its labels, so a label added before them there would put
  // the user's ID in the wrong place.
  panel.userID = account.Object().AllInChildren<Engine::Label>(true)[1];
  Ui(account.AddIconButton("copy", [&panel] { panel.CopyUIDToClipboard(); })).Named("Copy");
  const Ui buttons = signedIn.AddRow();
  Ui(buttons.AddButton("upload", "Save now", [&panel] { panel.CloudSave(); })).Grow().Named("Save now");
  Ui(buttons.AddButton("leave", "Sign out", [&panel] { panel.Logout(); })).Grow().Named("Sign out");
  panel.logoutRoot = &signedIn.Object();
}

}  // namespace

void AddCatchSettings(const Ui& canvas) {
  const auto [panel, content] =
      CatchKit::AddStatePanel<SettingsPanel>(canvas, {CatchState::Settings, "settings", "Settings", {}});
  Engine::AssetStore& assets = Engine::App::Current().assets;
  // The popups are looked up by key while the panel is built, so they have to be declared before
  // that.
  panel.unstuckPopupData = assets.Get<CancellablePopupData>("unstuck");
  panel.skipQuestPopupData = assets.Get<CancellablePopupData>("skipQuest");
  panel.logoutConfirm = assets.Get<CancellablePopupData>("logout");
  // C++17 doesn't let a lambda capture a structured binding, so the handlers capture this plain
  // reference instead of panel.
  SettingsPanel& settings = panel;

  const Ui list = content.AddScrollColumn().Spacing(10);
  AddAccount(list, settings);
  const Ui stuck = CatchKit::AddItem(list, "pin", "Stuck somewhere?", "Go back to the ship.");
  Ui(stuck.AddButton("Free me", [&settings] { settings.RequestUnstuck(); })).Named("Free me");
  const Ui quest = CatchKit::AddItem(list, "forward", "No way on?", "Leave out this quest.");
  Ui(quest.AddButton("Skip", [&settings] { settings.RequestSkipQuest(); })).Named("Skip quest");
  panel.message = &list.AddSmallText("");
  panel.message->SetAlign(Engine::TextAlign::Center);

  // A child of the panel itself, not of the scrolling list, so it doesn't move with the items. It
  // starts hidden, and the panel holds it as waitingBlocker.
  const Ui blocker =
      Ui(settings).AddPanel("Waiting").Background(Theme::Get().shade, Theme::Get().surfaceRadius);
  Engine::Icon& wheel = blocker.AddIcon("refresh");
  wheel.size = 36;
  wheel.color = Theme::Get().gold;
  Ui(wheel).Size(36, 36).At({0.5f, 0.5f}).Get<Spinner>();
  panel.waitingBlocker = &blocker.Hidden().Object();
}

// ---- The chest

namespace {

// The chest on top, what was in it below, and one button for the next step.
void AddChestView(const Ui& face, ClaimView& view) {
  face.Background(Engine::Color::Clear).Get<ClickableElement>().onClick.Add([&view] { view.Skip(); });
  Engine::Image& chest = face.AddImage(nullptr, {104, 104});
  // Lets a click on the chest through to the face behind it, whose click means Skip.
  chest.catchesPointers = false;
  Ui(chest).At({0.5f, 1}, {0, -8}).Named("Chest");
  view.chest = &chest;
  view.chestAnim = &Ui(chest).Get<Engine::StateMachine>();
  Engine::Button& open = Kit::AddNextStep(
      face, "unlock", "Open it", [&view] { view.OpenChest(); }, ButtonLook::Primary);
  // Open and Claim have the same width and the same place at the bottom, so only one of them
  // should show at a time. The view gets both objects for that.
  view.openButton = &Ui(open).Width(200).At({0.5f, 0}).Named("Open").Object();
  Engine::Button& claim = CatchKit::AddClaimButton(face, "Take it", [&view] { view.ClaimRewards(); });
  view.claimButton = &Ui(claim).Width(200).At({0.5f, 0}).Named("Claim").Object();
}

Ui AddRewards(const Ui& face, ClaimView& view, const Engine::Vector2& cell, int columns, float height) {
  const Ui grid = face.AddGrid(cell, columns).Spacing(6).Named("Rewards");
  grid.Get<Engine::GridLayout>().align = Engine::Align::Center;
  // The width is the cells plus the gaps of 6 between them, and must follow the spacing above: 3
  // cells of 100 give 312, and 4 of 78 give 330. The grid stands 64 above the bottom to leave room
  // for the button.
  grid.Size(cell.x * float(columns) + 6 * float(columns - 1), height).At({0.5f, 0}, {0, 64});
  view.rewardUIRoot = &grid.Object();
  return grid;
}

SummonHeroItem& AddHeroCard(const Ui& parent) {
  const Ui card =
      parent.AddColumn().Padding(6).Spacing(2).Background(Theme::Get().surface, Theme::Get().radius);
  auto& item = card.Get<SummonHeroItem>();
  // The frame is the card's own image, not a child. Like the icon, it lets pointers through, so a
  // card doesn't keep clicks from the face.
  item.frame = &card.Get<Engine::Image>();
  item.frame->borderWidth = 2;
  item.frame->catchesPointers = false;
  item.icon = &card.AddImage(nullptr, {36, 36});
  item.icon->catchesPointers = false;
  item.heroName = &card.AddSmallText("");
  item.heroQuantity = &card.AddSmallText("");
  item.heroName->SetAlign(Engine::TextAlign::Center);
  item.heroQuantity->SetAlign(Engine::TextAlign::Center);
  return item;
}

}  // namespace

// White, for the colour of its quality.
static void PaintChest(Engine::Sprite& sprite) {
  // The upper part spans .02 to .38 and the lower one -.39 to .01, which leaves a thin line
  // between lid and box. The circles sit across that line as the lock.
  const std::vector<ToyStamp> stamps = {{SquareOutline(0.16f, 0.4f), {0, 0.2f}, {0.92f, 0.36f}},
                                        {SquareOutline(0.06f, 0.1f), {0, -0.19f}, {0.92f, 0.4f}},
                                        {CircleOutline(24), {0, 0}, {0.28f, 0.28f}, 0, true},
                                        {CircleOutline(24), {0, 0}, {0.19f, 0.19f}}};
  const auto picture = PaintToyPicture(stamps, 128);
  // Only the texture and the rectangle are taken over into the declared sprite.
  sprite.texture = picture->texture;
  sprite.rect = picture->rect;
}

void DeclareCatchChest(Engine::AssetStore& assets) {
  assets.Declare<Engine::Sprite>("catch/chest", PaintChest);
  // Rests for 1.2 of its 1.6 seconds, then rocks by 6, -6 and 3 degrees. It ends in the pose it
  // starts with, so the loop doesn't jump.
  const auto waiting = std::make_shared<Engine::Clip>(1.6f, true);
  waiting->Rotation(
      "", {{0, {}}, {1.2f, {}}, {1.3f, {0, 0, 6}}, {1.4f, {0, 0, -6}}, {1.5f, {0, 0, 3}}, {1.6f, {}}});
  const auto opening = std::make_shared<Engine::Clip>(0.6f);
  opening->Scale(
      "", {{0, Vector3::One}, {0.2f, {1.15f, 0.8f, 1}}, {0.4f, {0.9f, 1.25f, 1}}, {0.6f, Vector3::One}});
  assets.Declare<Engine::AnimationController>("Catch chest", [&](Engine::AnimationController& chest) {
    chest.Add({"closed", waiting}).Add({"opened", opening});
    // The two states follow the "open" parameter both ways, so clearing it closes the chest again
    // for the next use.
    chest.Add({"closed", "opened", {Engine::AnimationCondition::Is("open")}});
    chest.Add({"opened", "closed", {Engine::AnimationCondition::IsNot("open")}});
  });
}

void AddCatchChest(const Ui& canvas) {
  const auto [panel, content] =
      CatchKit::AddStatePanel<ChestPanel>(canvas, {CatchState::Chest, "gift", "This is yours", {}, false});
  const Ui rewards = content.AddPanel("Reward chest").Grow();
  panel.claimReward = &rewards.Get<ClaimReward>();
  AddChestView(rewards, *panel.claimReward);
  const Ui costs = AddRewards(rewards, *panel.claimReward, {100, 30}, 3, 66);
  // Six costs in three columns make two rows: 30 + 6 + 30 is the grid's height of 66.
  CatchKit::AddCosts(costs, 6);

  const Ui heroes = content.AddPanel("Hero chest").Grow();
  panel.claimHero = &heroes.Get<ClaimHero>();
  AddChestView(heroes, *panel.claimHero);
  const Ui cards = AddRewards(heroes, *panel.claimHero, {78, 86}, 4, 86);
  // Made ahead and hidden. Four fill the one row that the grid's height of 86 has room for, so
  // more cards need a higher grid too.
  for (int i = 0; i < 4; ++i) Ui(AddHeroCard(cards)).Hidden();
}

}  // namespace Kelbo::Scenes
