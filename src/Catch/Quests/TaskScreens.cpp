/*
 * Builds the interface for the day's quests, the badges and the creature collection, and ties it
 * to the panel classes. The Add functions lay out rows, bars and pages and store the created
 * labels, images and buttons in the panels' fields, so the panels can fill them later without
 * searching. Taps go back through lambdas that call the panel or row concerned. Badge and creature
 * cards come from templates instead: DeclareTaskLooks registers their builders by name, and the
 * panels get the templates by the same names. The news checks serve both the tabs and HasTaskNews.
 */
#include <algorithm>

#include "Catch/CatchScreens.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Features/FeatureController.h"
#include "Catch/Interface/CatchKit.h"
#include "Catch/Interface/CostUI.h"
#include "Catch/Interface/HubButtons.h"
#include "Catch/Quests/BadgeQuestManager.h"
#include "Catch/Quests/DailyQuestManager.h"
#include "Catch/Quests/TaskPanels.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/Template.h"
#include "Widgets/Kit.h"

namespace Kelbo::Scenes {
namespace {

using Engine::InterfaceTheme;
using Engine::Label;
using Engine::Ui;

bool HasDailyNews() {
  const auto* manager = DailyQuestManager::Instance();
  // The manager may not be there; then there is no news.
  return manager && manager->ShouldNotify();
}
bool HasBadgeNews() {
  const auto* manager = BadgeQuestManager::Instance();
  return manager && manager->ShouldNotify();
}

// In all three, so that the tabs stay where they are.
std::shared_ptr<Currency> Gems() { return Engine::App::Current().assets.Get<Currency>("gem"); }

void AddTaskTabs(const Ui& content, CatchState own) {
  CatchKit::AddTabs(content, own,
                    {{CatchState::DailyQuests, Feature::DailyQuests, "Today", HasDailyNews},
                     {CatchState::Badges, Feature::Badges, "Badges", HasBadgeNews},
                     {CatchState::CreatureCollection, Feature::Collection, "Creatures"}});
}

Engine::SceneObject& AddSmallClaim(const Ui& row, const char* name, Ui::Action onClick) {
  // As wide as the disabled button in AddDailyQuest, so the row keeps its shape when one takes the
  // other's place.
  return Ui(CatchKit::AddClaimButton(row, "Take", std::move(onClick))).Padding({6, 0}).Width(96).Named(name);
}

// ---- The day

void AddDailyQuest(const Ui& list) {
  const Ui row =
      list.AddRow().Padding({12, 8}).Background(InterfaceTheme::Get().surface, InterfaceTheme::Get().radius);
  auto& quest = row.Get<DailyQuestItem>();
  quest.icon = &CatchKit::AddPicture(row, 40);
  const Ui texts = row.AddColumn().Spacing(2).Grow();
  quest.description = &texts.AddText("");
  quest.description->SetSize(14);
  quest.description->SetBold(true);
  const Ui facts = texts.AddRow().Spacing(10);
  quest.progress = &facts.AddSmallText("");
  quest.reward = &CatchKit::AddCost(facts);
  Engine::Button& later = row.AddButton("Take");
  // Holds the place of the claim button and never reacts; Refresh swaps the two when the quest is
  // met.
  later.SetInteractable(false);
  quest.incompleteButton = &Ui(later).Padding({6, 0}).Width(96).Object();
  quest.claimButton = &AddSmallClaim(row, "Claim quest of the day", [&quest] { quest.Claim(); });
  Engine::Icon& done = row.AddIcon("check");
  done.color = InterfaceTheme::Get().success;
  quest.complete = &done.Object();
}

void AddChestBar(const Ui& list, const char* title, DailiesPanel::ChestBar& bar, const char* name,
                 Ui::Action onClaim) {
  const Ui row =
      list.AddRow().Padding({12, 8}).Background(InterfaceTheme::Get().surface, InterfaceTheme::Get().radius);
  row.AddIcon("gift").color = InterfaceTheme::Get().gold;
  const Ui texts = row.AddColumn().Spacing(4).Grow();
  const Ui head = texts.AddRow();
  Ui(head.AddText(title)).Grow();
  bar.progress = &head.AddSmallText("");
  bar.fill = &CatchKit::AddBar(texts);
  bar.claimButton = &AddSmallClaim(row, name, std::move(onClaim));
}

void AddDailies(const Ui& canvas) {
  const auto [panel, content] =
      CatchKit::AddStatePanel<DailiesPanel>(canvas, {CatchState::DailyQuests, "check", "Today", {Gems()}});
  DailiesPanel& dailies = panel;
  AddTaskTabs(content, CatchState::DailyQuests);
  const Ui list = content.AddScrollColumn().Spacing(8).Padding({0, 0, 10, 0});
  const Ui head = list.AddRow();
  Ui(head.AddSmallText("New ones in")).Grow();
  head.AddIcon("clock").size = 18;
  dailies.timeRemaining = &head.AddSmallText("");
  // The rows are made once and empty; DailiesPanel::Refresh fills them with the day's valid
  // quests.
  for (int i = 0; i < DailyQuestManager::quests_per_day; ++i) AddDailyQuest(list);
  AddChestBar(list, "All of today", dailies.daily, "Claim daily chest",
              [&dailies] { dailies.ClaimDailyChest(); });
  // Put in the row of the daily claim button, found through its parent, so AddChestBar has to come
  // first.
  Engine::Icon& claimed = Ui(*dailies.daily.claimButton->Parent()).AddIcon("check");
  claimed.color = InterfaceTheme::Get().success;
  dailies.dailyClaimedIcon = &claimed.Object();
  // These words are fixed, while the bar counts up to quests_per_mega_chest: changing that number
  // needs a new title here.
  AddChestBar(list, "Fifteen quests", dailies.mega, "Claim mega chest",
              [&dailies] { dailies.ClaimMegaChest(); });
}

// ---- Badges

Engine::Image& AddBadgePicture(const Ui& face, float size) {
  Engine::Image& picture = face.AddImage(nullptr, {size, size});
  // Lets a tap through to what lies behind, such as the button that covers a badge card.
  picture.catchesPointers = false;
  return picture;
}

// Builds one badge card in layers: the tap area, the face over it, then the claim button over
// both. What is added later lies over what came earlier, so the order of these calls matters.
void BuildBadge(Engine::SceneObject& object) {
  const Ui cell(object);
  cell.Element();
  auto& badge = object.AddComponent<BadgeItem>();
  cell.Background(InterfaceTheme::Get().surface, InterfaceTheme::Get().radius);
  badge.background = &cell.Get<Engine::Image>();
  badge.background->borderWidth = 2;
  // Above the place where it is claimed.
  cell.AddRowButton([&badge] { badge.Click(); }).Fill({0, 52, 0, 0}).Named("Badge");
  const Ui face = cell.AddColumn().Padding({6, 8}).Spacing(4).Fill();
  const Ui frame = face.AddPanel("Picture").Size(44, 44);
  // The grey picture comes first and the coloured one over it; at a fill of 0.5 the upper half
  // still shows grey.
  badge.greyIcon = &AddBadgePicture(frame, 44);
  badge.greyIcon->color = InterfaceTheme::Get().line;
  badge.icon = &AddBadgePicture(frame, 44);
  badge.icon->kind = Engine::ImageKind::Filled;
  badge.icon->fillMethod = Engine::FillMethod::BottomToTop;
  for (const auto& picture : {badge.greyIcon, badge.icon}) Ui(*picture).At({0.5f, 0.5f});
  badge.title = &face.AddSmallText("");
  badge.title->SetAlign(Engine::TextAlign::Center);
  badge.title->color = InterfaceTheme::Get().text;

  const Ui open = face.AddColumn().Spacing(2);
  // Holds both the progress and the check mark, so hiding it for a locked badge hides them
  // together.
  badge.unlocked = &open.Object();
  const Ui progress = open.AddColumn().Spacing(2);
  badge.inProgress = &progress.Object();
  const Ui numbers = progress.AddRow().Spacing(10).Aligned(Engine::Align::Center);
  badge.reward = &CatchKit::AddCost(numbers);
  badge.progress = &numbers.AddSmallText("");
  badge.fill = &CatchKit::AddBar(progress);
  Engine::Icon& taken = open.AddIcon("check");
  taken.color = InterfaceTheme::Get().success;
  badge.taken = &taken.Object();
  badge.lockedText = &face.AddSmallText("");
  badge.lockedText->SetAlign(Engine::TextAlign::Center);
  // The label's own object, beside the unlocked part and not in it, so it can show while that is
  // hidden.
  badge.locked = &badge.lockedText->Object();
  Engine::Button& claim = cell.AddButton("Take", [&badge] { badge.Claim(); });
  Ui(claim).Get<Engine::Image>().color = InterfaceTheme::Get().gold;
  claim.Object().GetInChildren<Label>(true)->color = Engine::Color(0.23f, 0.13f, 0.06f);
  // 44 high and 6 above the lower edge, it ends at 50 and stays within the 52 that the tap area
  // leaves free, so a claim does not open the badge's page.
  badge.claim = &Ui(claim).Size(88, 44).At({0.5f, 0}, {0, 6}).Named("Claim badge").Object();
}

void AddBadgeQuest(const Ui& list) {
  const Ui row =
      list.AddRow().Padding({12, 8}).Background(InterfaceTheme::Get().surface, InterfaceTheme::Get().radius);
  auto& quest = row.Get<BadgeQuestItem>();
  quest.icon = &row.AddImage(nullptr, {24, 24});
  quest.icon->catchesPointers = false;
  quest.description = &row.AddText("");
  Ui(*quest.description).Grow();
  quest.progress = &row.AddSmallText("");
  Engine::Icon& done = row.AddIcon("check");
  done.color = InterfaceTheme::Get().success;
  quest.complete = &done.Object();
}

void AddBadgePage(const Ui& content, BadgesPanel& panel) {
  const Ui page = content.AddScrollColumn().Spacing(8).Padding({0, 0, 10, 0});
  // The whole scroll view and not only its content, so that hiding the page also hides what
  // scrolls it.
  panel.badgePage = &page.GetScrollView().Object();
  const Ui head = page.AddRow().Spacing(12);
  Ui(head.AddIconButton("back", [&panel] { panel.ShowCollection(); })).Named("All badges");
  panel.badgeIcon = &AddBadgePicture(head, 44);
  const Ui texts = head.AddColumn().Spacing(4).Grow();
  panel.badgeTitle = &texts.AddText("");
  panel.badgeTitle->SetBold(true);
  panel.progressBarFill = &CatchKit::AddBar(texts);
  panel.progressBarText = &head.AddText("");
  panel.reward = &CatchKit::AddCost(head);
  // Made once for all badges; SelectBadge fills them from the badge chosen.
  for (int i = 0; i < 6; ++i) AddBadgeQuest(page);
  panel.claimButton = &Ui(CatchKit::AddClaimButton(page, "Take it", [&panel] { panel.ClaimSelected(); }))
                           .Named("Claim")
                           .Object();
}

void AddBadges(const Ui& canvas) {
  const auto [panel, content] =
      CatchKit::AddStatePanel<BadgesPanel>(canvas, {CatchState::Badges, "star", "Badges", {Gems()}});
  Ui(*panel.currencyRoot).Height(InterfaceTheme::Get().controlHeight);  // also while nothing can be claimed
  BadgesPanel& badges = panel;
  AddTaskTabs(content, CatchState::Badges);
  const Ui list = content.AddScrollColumn().Padding({0, 0, 10, 0});
  badges.collectionPage = &list.GetScrollView().Object();
  badges.badgeItemRoot = &CatchKit::AddCards(list, {104, 168}).Object();
  // The name must be the one DeclareTaskLooks uses; ShowCollection makes a card from it for each
  // badge.
  badges.badgeItemPrefab = Engine::App::Current().assets.Get<Engine::Template>("Catch badge");
  // Both pages share the content; ShowCollection and SelectBadge show one and hide the other.
  AddBadgePage(content, badges);
}

// ---- Creatures

void BuildCreature(Engine::SceneObject& object) {
  const Ui cell = Ui(object).Background(InterfaceTheme::Get().surface, InterfaceTheme::Get().radius);
  cell.Get<Engine::ColumnLayout>();
  cell.Padding({6, 8}).Spacing(2).Aligned(Engine::Align::Center);
  auto& creature = object.AddComponent<CreatureCollectionItem>();
  creature.background = &cell.Get<Engine::Image>();
  creature.background->borderWidth = 2;
  creature.icon = &AddBadgePicture(cell, 56);
  // Without this a picture that is not square would be stretched to 56 by 56.
  creature.icon->keepsAspect = true;
  creature.title = &cell.AddSmallText("");
  creature.title->SetAlign(Engine::TextAlign::Center);
  creature.totalText = &cell.AddText("");
  creature.totalText->SetBold(true);
  creature.totalText->SetAlign(Engine::TextAlign::Center);
}

void AddCreatures(const Ui& canvas) {
  const auto [panel, content] = CatchKit::AddStatePanel<CreatureCollectionPanel>(
      canvas, {CatchState::CreatureCollection, "bookmark", "Creatures", {Gems()}});
  AddTaskTabs(content, CatchState::CreatureCollection);
  panel.creatureItemRoot =
      &CatchKit::AddCards(content.AddScrollColumn().Padding({0, 0, 10, 0}), {104, 116}).Object();
  // Only the template is set here; the cards are made when the panel is enabled.
  panel.creatureItemPrefab = Engine::App::Current().assets.Get<Engine::Template>("Catch creature card");
}

}  // namespace

void DeclareTaskLooks(Engine::AssetStore& assets) {
  // The builder adds the parts to the object it is given; texts and sprites stay blank until Init.
  assets.Declare<Engine::Template>("Catch badge", [](Engine::Template& made) { made.builder = BuildBadge; });
  assets.Declare<Engine::Template>("Catch creature card",
                                   [](Engine::Template& made) { made.builder = BuildCreature; });
}

void AddTaskPanels(const Ui& canvas) {
  AddDailies(canvas);
  AddBadges(canvas);
  AddCreatures(canvas);
}

// True if either has news; the creature collection has no check of its own.
bool HasTaskNews() { return HasDailyNews() || HasBadgeNews(); }

}  // namespace Kelbo::Scenes
