/*
 * Builds the panels for heroes, summoning and looks out of widgets, and hands each widget to the
 * field through which its panel fills, shows or hides it later. DeclareHeroLooks declares the
 * templates for cards, rows and the popup under names; AddHeroPanels puts the three panels on the
 * canvas, and these ask for the templates by the same names, so both sides have to agree. Button
 * actions hold their panel or item by reference, so it has to live as long as its buttons. Texts
 * mostly start empty, since the panels write them when they are shown.
 */
#include "Catch/CatchScreens.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Heroes/EnhanceAllSummaryPopup.h"
#include "Catch/Heroes/HeroCards.h"
#include "Catch/Heroes/HeroPanels.h"
#include "Catch/Heroes/SummonPanel.h"
#include "Catch/Interface/CatchKit.h"
#include "Catch/Interface/CatchPopup.h"
#include "Catch/Interface/CostUI.h"
#include "Catch/Interface/CurrencyButton.h"
#include "Catch/Interface/SmallPieces.h"
#include "Catch/Skins/SkinHandler.h"
#include "Catch/Skins/SkinPanel.h"
#include "Engine/Animation/Clip.h"
#include "Engine/Animation/StateMachine.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/Template.h"
#include "Widgets/Kit.h"

namespace Kelbo::Scenes {
namespace {

using Engine::InterfaceTheme;
using Engine::Label;
using Engine::Ui;

// Each of the three panels calls this with its own state. The first two tabs hang on the same
// feature, the looks on another.
void AddHeroTabs(const Ui& content, CatchState own) {
  CatchKit::AddTabs(content, own,
                    {{CatchState::Heroes, Feature::Heroes, "Heroes"},
                     {CatchState::Summon, Feature::Heroes, "Summon"},
                     {CatchState::Skins, Feature::Skin, "Looks"}});
}

// A picture in a frame that has the colour of how rare it is.
void AddPortrait(const Ui& parent, float size, Engine::Ref<Engine::Image>& frame,
                 Engine::Ref<Engine::Image>& icon) {
  const Ui holder =
      parent.AddPanel("Portrait").Background(InterfaceTheme::Get().field, InterfaceTheme::Get().radius);
  holder.Size(size, size);
  // The frame is the image of the holder itself, the icon a child of it: what is added to the
  // frame later lies within the portrait.
  frame = &holder.Get<Engine::Image>();
  frame->borderWidth = 2;
  // Neither image takes a tap, so it reaches the button that fills the card beneath.
  frame->catchesPointers = false;
  // A little smaller than the frame, so the border stays free: 56 gives about 48.
  icon = &holder.AddImage(nullptr, Engine::Vector2::One * (size * 0.86f));
  icon->keepsAspect = true;
  icon->catchesPointers = false;
  Ui(*icon).At({0.5f, 0.5f});
}

// It breathes, as in the world.
void Enliven(const Engine::Ref<Engine::Image>& icon) {
  // The name has to be the one under which DeclareHeroLooks declares the animation.
  Ui(*icon).Get<Engine::StateMachine>().SetController(
      Assets().Get<Engine::AnimationController>("Catch portrait"));
}

// In a corner of its portrait.
HeroAttributeUI& AddAttribute(const Engine::Ref<Engine::Image>& frame, float size) {
  Engine::Icon& icon = Ui(*frame).AddIcon("bolt");
  icon.size = size;
  icon.color = InterfaceTheme::Get().gold;
  auto& attribute = Ui(icon).At({1, 0}, {-3, 3}).Get<HeroAttributeUI>();
  attribute.icon = &icon;
  return attribute;
}

// For lines that stand alone in a column, such as the hint above the cards.
Label& AddCentred(const Ui& parent, const char* text = "") {
  Label& label = parent.AddText(text);
  label.SetAlign(Engine::TextAlign::Center);
  return label;
}

// A cell that can be tapped, with a column on it.
template <class Item>
Ui AddCard(Engine::SceneObject& object, Item& item) {
  // The item needs an OnClick and has to sit on the same object, as the button keeps a reference
  // to it. The button fills the cell, and the column returned lies over it, so a tap anywhere on
  // the card counts.
  const Ui cell(object);
  cell.Element();
  cell.AddRowButton([&item] { item.OnClick(); })
      .Background(InterfaceTheme::Get().surface, InterfaceTheme::Get().radius)
      .Fill();
  return cell.AddColumn().Padding({6, 8}).Spacing(3).Aligned(Engine::Align::Center).Fill();
}

// ---- Heroes

void BuildHero(Engine::SceneObject& object) {
  // The item comes first because the button in AddCard calls it. All below only sets its
  // references; HeroItem::Init writes the hero into them.
  auto& item = object.AddComponent<HeroItem>();
  const Ui card = AddCard(object, item);
  AddPortrait(card, 56, item.frame, item.icon);
  item.attribute = &AddAttribute(item.frame, 14);
  const Ui level = card.AddRow().Spacing(4).Aligned(Engine::Align::Center);
  // The whole row is switched with owning the hero, so star, number and arrow vanish together for
  // one who is not there yet.
  item.unlocked = &level.Object();
  Engine::Icon& star = level.AddIcon("star");
  star.size = 14;
  star.color = InterfaceTheme::Get().gold;
  item.levelIndicator = &level.AddSmallText("1");
  Engine::Icon& up = level.AddIcon("up");
  up.size = 14;
  up.color = InterfaceTheme::Get().success;
  // Lies within that row and has a switch of its own: it shows only when the hero is owned and has
  // the cards for a level.
  item.upgradeable = &up.Object();
  item.levelBarFill = &CatchKit::AddBar(card);
  item.levelProgressText = &card.AddSmallText("");
  item.levelProgressText->SetAlign(Engine::TextAlign::Center);
}

HeroSlot& AddSlot(const Ui& row, HeroPanel& panel, int index, Feature requirement) {
  // Names count from 1, the index from 0: slot 0 is "Squad 1".
  const Ui cell = row.AddPanel("Squad " + std::to_string(index + 1)).Grow().Height(84);
  // The index is copied, as the loop that calls this moves on; the panel outlasts the call and is
  // held by reference.
  cell.AddRowButton([&panel, index] { panel.SlotClicked(index); })
      .Background(InterfaceTheme::Get().surface, InterfaceTheme::Get().radius)
      .Fill();
  auto& slot = cell.Get<HeroSlot>();
  slot.index = index;
  slot.unlockRequirement = requirement;
  const Ui face = cell.AddColumn().Padding(6).Aligned(Engine::Align::Center).Fill();
  AddPortrait(face, 68, slot.frame, slot.icon);
  // Plus and lock both lie on the frame, over the icon. HeroSlot::Refresh leaves one of the three
  // in sight.
  const Ui frame(*slot.frame);
  Engine::Icon& plus = frame.AddIcon("plus");
  slot.empty = &Ui(plus).At({0.5f, 0.5f}).Object();
  const Ui locked = frame.AddColumn().Spacing(0).Aligned(Engine::Align::Center).Fill();
  locked.AddIcon("lock");
  slot.unlockText = &locked.AddSmallText("");
  slot.unlockText->SetAlign(Engine::TextAlign::Center);
  // Switches the icon and the text below it together. HeroSlot::isLocked reads this very object.
  slot.locked = &locked.Object();
  return slot;
}

// At the head of the squad.
void AddPlayer(const Ui& row) {
  // Looks like a slot but is none: it is not in the list of the panel, so the slots still count
  // from 0.
  const Ui cell = row.AddPanel("You").Grow().Height(84);
  const Ui change = cell.AddRowButton()
                        .Background(InterfaceTheme::Get().surface, InterfaceTheme::Get().radius)
                        .Fill()
                        .Named("Your look");
  CatchKit::LeadTo(change.Get<Engine::Button>(), CatchState::Skins);
  const Ui face = cell.AddColumn().Padding(6).Aligned(Engine::Align::Center).Fill();
  // Local, since no panel changes them; the fetcher below keeps the icon.
  Engine::Ref<Engine::Image> frame, icon;
  AddPortrait(face, 68, frame, icon);
  frame->borderColor = InterfaceTheme::Get().gold;
  face.Object().AddComponent<SkinIconFetcher>().player = icon;
}

void AddHeroFacts(const Ui& page, HeroPanel& panel) {
  const Ui head = page.AddRow().Spacing(12);
  Ui(head.AddIconButton("back", [&panel] { panel.ShowMain(); })).Named("All heroes");
  // The same widgets serve every hero: ShowHero fills them anew for the one that is inspected.
  AddPortrait(head, 84, panel.heroFrame, panel.heroIcon);
  Enliven(panel.heroIcon);
  panel.attribute = &AddAttribute(panel.heroFrame, 20);
  const Ui texts = head.AddColumn().Spacing(2).Grow();
  panel.heroName = &texts.AddTitle("");
  panel.heroRarity = &texts.AddSmallText("");
  panel.heroValue = &texts.AddText("");
  panel.heroValue->color = InterfaceTheme::Get().success;
  panel.heroCooldown = &texts.AddSmallText("");
  panel.heroPowerDescription = &page.AddText("");
  panel.heroOwnedEffect = &page.AddSmallText("");
  // The call sets the three references of the panel. The row it returns is hidden for a hero that
  // is not owned, and with it the level and the bar.
  const Ui bar = CatchKit::AddLevelRow(page, "Level", panel.heroLevelIndicator, panel.heroLevelBarFill,
                                       panel.heroLevelProgressText);
  panel.heroLevelBar = &bar.Object();
}

void AddHeroPage(const Ui& content, HeroPanel& panel) {
  const Ui page = content.AddScrollColumn().Spacing(8).Padding({0, 0, 10, 0});
  // The page is the scroll view around the column, so that both are switched together.
  panel.inspect = &page.GetScrollView().Object();
  AddHeroFacts(page, panel);
  panel.levelUpTip = &page.AddSmallText("");
  panel.levelUpTip->SetAlign(Engine::TextAlign::Center);
  // Each keeps its place: a second tap must not meet another one.
  const Ui row = page.AddRow().Spacing(8);
  // Hidden as a whole when neither button in it is shown, so no empty strip is left.
  panel.buttons = &row.Object();
  // The button fills a panel of its own. The panel stays when the button is switched off, and the
  // neighbour keeps its width and position.
  const auto addPlace = [&] {
    return row.AddPanel("Place").Grow().Height(InterfaceTheme::Get().largeControlHeight);
  };
  Engine::Button& join = addPlace().AddButton("people", "Take along", [&panel] { panel.AddToSquad(); });
  panel.addToSquadButton = &Ui(join).Fill().Named("Take along").Object();
  // Hangs on the button and so goes away with it, whatever its own switch says.
  panel.addToSquadPointer = &CatchKit::AddDot(Ui(join)).Object();
  Engine::Button& grow = Kit::AddNextStep(addPlace(), "up", "Level up", [&panel] { panel.OnLevelUp(); });
  panel.levelUpButton = &Ui(grow).Fill().Named("Level up hero").Object();
  // Stands below the row and not in it. ShowOwned shows it in place of the plain button when cards
  // are missing, and its price can have two parts: wildcards of the hero's quality and those for
  // everybody.
  panel.levelUpButtonWildcard = &CatchKit::AddPriceButton(page, 2);
  const Ui price = Ui(*panel.levelUpButtonWildcard).Named("Level up with wildcards");
  // Added last but moved to the front, so the words come before the price.
  price.AddText("Level up").Object().SetSiblingIndex(0);
}

void AddHeroes(const Ui& canvas) {
  const auto bank = StateOf<Bank>();
  // Starts with the currencies of the list; HeroPanel::Refresh changes them when a hero is
  // inspected.
  const auto [component, content] = CatchKit::AddStatePanel<HeroPanel>(
      canvas, {CatchState::Heroes, "user", "Heroes", {bank->softCurrency, bank->hardCurrency}});
  HeroPanel& panel = component;
  AddHeroTabs(content, CatchState::Heroes);
  const Ui squad = content.AddRow().Spacing(8);
  panel.squad = &squad.Object();
  AddPlayer(squad);
  // The first place needs nothing, the other two open one by one. The entries, the loop and the
  // squad size of HeroCollection all are 3 and have to change together: a fourth turn of the loop
  // would read past the end here.
  constexpr Feature needs[] = {Feature::None, Feature::HeroSlot2, Feature::HeroSlot3};
  // Added in order, because SlotClicked finds a slot by its index in this list.
  for (int i = 0; i < 3; ++i) panel.slots.push_back(&AddSlot(squad, panel, i, needs[size_t(i)]));

  const Ui main = content.AddScrollColumn().Spacing(8).Padding({0, 0, 10, 0});
  panel.main = &main.GetScrollView().Object();
  Engine::Button& all = main.AddButton("up", "Level up everybody", [&panel] { panel.EnhanceAll(); });
  // Shown only if some owned hero has the cards for a level and the feature is open.
  panel.enhanceAllButton = &Ui(all).Named("Level up everybody").Object();
  // Made without an action, as LeadTo gives it the panel it opens.
  Engine::Button& summon = main.AddButton("magic", "Summon your first hero", {});
  CatchKit::LeadTo(summon, CatchState::Summon);
  // The button is its own pointer: it is there only until the first hero is owned.
  panel.summonPointer = &summon.Object();
  Label& results = AddCentred(main, "Tap a hero and take it along!");
  results.color = InterfaceTheme::Get().gold;
  // Takes the place of that button once there is a hero, and goes when the first slot is filled.
  panel.heroResultsPointer = &results.Object();
  panel.heroItemRoot = &CatchKit::AddCards(main, {76, 128}).Object();
  // Refresh makes one of these for each hero beneath the root above, and empties the root before.
  panel.heroItemPrefab = Assets().Get<Engine::Template>("Catch hero card");

  AddHeroPage(content, panel);
  // Has no slots of its own. The squad row stays in sight above this page, and a tap there chooses
  // the place.
  const Ui choose = content.AddColumn().Spacing(12);
  panel.addToSlot = &choose.Object();
  const Ui newcomer = choose.AddRow().Spacing(12).Aligned(Engine::Align::Center);
  AddPortrait(newcomer, 84, panel.newcomerFrame, panel.newcomerIcon);
  newcomer.AddText("Whose place shall it be?");
  // Leads back to the hero and leaves the squad as it was.
  Ui(choose.AddButton("Nobody's", [&panel] { panel.HideAddToSlot(); })).Named("Keep squad");
}

// ---- Summoning

void BuildSummoned(Engine::SceneObject& object) {
  // The object itself is the card here, without a button, as there is nothing to tap. Its image
  // lets touches through to what lies behind.
  const Ui card = Ui(object).Background(InterfaceTheme::Get().surface, InterfaceTheme::Get().radius);
  card.Get<Engine::ColumnLayout>();
  card.Padding(8).Spacing(4).Get<Engine::Image>().catchesPointers = false;
  auto& item = object.AddComponent<SummonHeroItem>();
  const Ui head = card.AddRow().Spacing(8);
  AddPortrait(head, 40, item.frame, item.icon);
  item.attribute = &AddAttribute(item.frame, 14);
  const Ui texts = head.AddColumn().Spacing(0).Grow();
  item.heroName = &texts.AddSmallText("");
  item.heroName->color = InterfaceTheme::Get().text;
  item.heroQuantity = &texts.AddText("");
  item.heroQuantity->SetBold(true);
  item.heroDescription = &card.AddSmallText("");
}

// "Call 10" and its price.
CurrencyButton& AddCall(const Ui& list, const char* text) {
  // The text grows and so pushes the price to the edge; with the fixed width of the button the
  // prices of both calls stand in line.
  const Ui row =
      list.AddRow().Padding({12, 8}).Background(InterfaceTheme::Get().surface, InterfaceTheme::Get().radius);
  row.AddIcon("magic").color = InterfaceTheme::Get().gold;
  Ui(row.AddText(text)).Grow();
  CurrencyButton& price = CatchKit::AddPriceButton(row);
  // Named after the call, since the button itself shows just a price.
  Ui(price).Width(104).Named(text);
  return price;
}

void AddSummonMain(const Ui& content, SummonPanel& panel) {
  const Ui main = content.AddScrollColumn().Spacing(8).Padding({0, 0, 10, 0});
  panel.mainPage = &main.GetScrollView().Object();
  // The level row is the one from the hero page with another label; here it gets a button at its
  // end as well.
  const Ui level =
      CatchKit::AddLevelRow(main, "Luck", panel.levelIndicator, panel.levelBarFill, panel.levelProgressText);
  Ui(level.AddIconButton("info", [&panel] { panel.ToggleDropRates(); })).Named("Chances");
  panel.dropRateInfoText = &main.AddRichText("");
  // Both fields lead to one widget: the first to its words, the second to the object that holds
  // them.
  panel.dropRateInfo = &panel.dropRateInfoText->Object();
  panel.smallButton = &AddCall(main, "Call one hero");
  panel.mediumButton = &AddCall(main, "Call ten heroes");
  // A child of the small button, so it moves and vanishes with it.
  panel.summonBtnPointer =
      &Assets().Get<Engine::Template>("Catch pointer")->Instantiate(&panel.smallButton->Object());
  // Built like the rows of AddCall, but with a plain button, since an ad has no price. The text
  // between holds how many are left.
  const Ui free =
      main.AddRow().Padding({12, 8}).Background(InterfaceTheme::Get().surface, InterfaceTheme::Get().radius);
  free.AddIcon("video").color = InterfaceTheme::Get().gold;
  Ui(free.AddText("For an ad")).Grow();
  panel.adsRemaining = &free.AddSmallText("");
  panel.adButton = &free.AddButton("Free", [&panel] { panel.TrySummonAd(); });
  Ui(*panel.adButton).Width(104).Named("Call for an ad");
}

void AddSummon(const Ui& canvas) {
  const auto bank = StateOf<Bank>();
  const auto [component, content] = CatchKit::AddStatePanel<SummonPanel>(
      canvas, {CatchState::Summon, "magic", "Summon", {bank->softCurrency, bank->hardCurrency}});
  SummonPanel& panel = component;
  AddHeroTabs(content, CatchState::Summon);
  AddSummonMain(content, panel);
  // Grows to the full height, so that the list within can scroll while the button beneath it
  // stays.
  const Ui results = content.AddColumn().Spacing(10).Grow();
  panel.resultsPage = &results.Object();
  const Ui cards = results.AddScrollColumn().Padding({0, 0, 10, 0});
  // Two things belong together here: the grid that takes the results, and the template for each of
  // them.
  panel.resultRoot = &cards.AddGrid({162, 94}).Spacing(8).Object();
  panel.resultPrefab = Assets().Get<Engine::Template>("Catch summoned hero");
  // Always in sight, however many there are.
  panel.doneButton = &Kit::AddNextStep(results, "check", "Great", [&panel] { panel.ShowMain(); }).Object();
}

// ---- Looks

void BuildSkin(Engine::SceneObject& object) {
  // Goes the same way as BuildHero: item first, then the card whose button calls it.
  auto& item = object.AddComponent<SkinItem>();
  const Ui card = AddCard(object, item);
  AddPortrait(card, 72, item.frame, item.icon);
  // Added to the frame and not to the card, so it stays in the corner of the portrait whatever
  // lines follow below.
  Engine::Icon& lock = Ui(*item.frame).AddIcon("lock");
  item.locked = &Ui(lock).At({1, 0}, {-4, 4}).Object();
  item.cost = &CatchKit::AddCost(card);
  Ui(*item.cost).Aligned(Engine::Align::Center);
  item.levelLocked = &card.AddSmallText("");
  item.levelLocked->SetAlign(Engine::TextAlign::Center);
}

void AddSkinPage(const Ui& content, SkinPanel& panel) {
  const Ui page = content.AddScrollColumn().Spacing(10).Padding({0, 0, 10, 0});
  panel.inspect = &page.GetScrollView().Object();
  const Ui head = page.AddRow().Spacing(12).Aligned(Engine::Align::Center);
  // Has to remain the first child of the head: the numbers in the layout below count on it.
  Ui(head.AddIconButton("back", [&panel] { panel.ShowMain(); })).Named("All looks");
  AddPortrait(head, 110, panel.skinFrame, panel.skinIcon);
  Enliven(panel.skinIcon);
  const Ui texts = head.AddColumn().Spacing(4).Grow();
  panel.skinName = &texts.AddTitle("");
  panel.skinRarity = &texts.AddSmallText("");
  panel.skinEffect = &texts.AddSmallText("");
  panel.unlockHint = &texts.AddText("");
  // Not where the next step will be, and it keeps its place.
  const Ui place = texts.AddPanel("Place").Height(InterfaceTheme::Get().controlHeight);
  panel.buyButton = &CatchKit::AddPriceButton(place);
  Ui(*panel.buyButton).Fill().Named("Buy look");
  Engine::Button& wear = Kit::AddNextStep(page, "check", "Put it on", [&panel] { panel.Equip(); });
  panel.equipButton = &Ui(wear).Named("Put it on").Object();
  // Page, head and texts are copied into the action, as they are locals that end with this
  // function while the action may run later.
  Kit::OnShape(page, [&panel, page, head, texts](ScreenShape shape) {
    // Sideways there is the least height, so the picture is smallest. Upright its 150 gives an
    // icon of 129, the same share as in AddPortrait.
    const float size = shape == ScreenShape::Sideways ? 110 : shape == ScreenShape::Upright ? 150 : 200;
    Ui(*panel.skinFrame).Size(size, size);
    Ui(*panel.skinIcon).Size(size * 0.86f, size * 0.86f);
    const bool isBelow = shape == ScreenShape::Upright;
    // Upright the texts leave the head and go beneath it: place 1 of the page, right after the
    // head at 0. In the other shapes they return to place 2 of the head, after the back button and
    // the portrait.
    texts.Object().SetParent(isBelow ? &page.Object() : &head.Object(), false);
    texts.Object().SetSiblingIndex(isBelow ? 1 : 2);
  });
}

void AddSkins(const Ui& canvas) {
  const auto bank = StateOf<Bank>();
  const auto [component, content] = CatchKit::AddStatePanel<SkinPanel>(
      canvas, {CatchState::Skins, "user", "Your looks", {bank->softCurrency, bank->hardCurrency}});
  SkinPanel& panel = component;
  AddHeroTabs(content, CatchState::Skins);
  const Ui main = content.AddScrollColumn().Padding({0, 0, 10, 0});
  panel.main = &main.GetScrollView().Object();
  panel.skinItemRoot = &CatchKit::AddCards(main, {100, 122}).Object();
  // The name is that of the template made by BuildSkin.
  panel.skinItemPrefab = Assets().Get<Engine::Template>("Catch skin card");

  AddSkinPage(content, panel);
}

// ---- How all have grown

void BuildHeroGrowth(Engine::SceneObject& object) {
  const Ui card = Ui(object);
  card.Get<Engine::RowLayout>();
  card.Spacing(10).Padding({12, 8}).Background(InterfaceTheme::Get().field, InterfaceTheme::Get().radius);
  auto& summary = card.Get<HeroEnhanceSummary>();
  summary.icon = &CatchKit::AddPicture(card);
  // AddPicture returns only the inner image, so the frame is fetched from its parent.
  summary.frame = &summary.icon->Object().Parent()->Require<Engine::Image>();
  summary.frame->borderWidth = 2;
  summary.heroName = &card.AddText("");
  Ui(*summary.heroName).Grow();
  // Sits on the same object as the summary, which keeps a pointer to it. The numbers 1 and 2 in
  // its texts only hold the place.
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
  // The popup comes with a text of its own; the list stands in for it.
  Ui(*popup.view.body).Hidden();
  const Ui list = popup.card.AddScrollColumn().Spacing(8);
  // A fixed height: with many heroes the list scrolls and the popup does not grow.
  Ui(list.GetScrollView()).Height(160);
  popup.view.root = &list.Object();
  popup.view.prefab = Engine::App::Current().assets.Get<Engine::Template>("Catch hero growth");
  // Added after the list and outside it, so the button stays in sight while one scrolls.
  CatchKit::AddConfirm(popup.card, popup.view);
}

}  // namespace

void DeclareHeroLooks(Engine::AssetStore& assets) {
  // A builder is a plain function that gets an object and fills it, so one line for each template
  // is enough.
  const auto declare = [&](const char* name, void (*build)(Engine::SceneObject&)) {
    assets.Declare<Engine::Template>(name, [&](Engine::Template& made) { made.builder = build; });
  };
  const auto breath = std::make_shared<Engine::Clip>(1.2f, true);
  // Begins and ends at full size, so a repeat shows no jump. Halfway, at 0.6, the picture is 4%
  // wider and 5% lower.
  breath->Scale("", {{0, Engine::Vector3::One}, {0.6f, {1.04f, 0.95f, 1}}, {1.2f, Engine::Vector3::One}});
  // One animation for both large portraits, the hero's and the look's; Enliven asks for it by this
  // name.
  assets.Declare<Engine::AnimationController>("Catch portrait", [&](Engine::AnimationController& portrait) {
    portrait.Add({"rest", breath});
  });
  declare("Catch hero card", BuildHero);
  declare("Catch summoned hero", BuildSummoned);
  declare("Catch skin card", BuildSkin);
  declare("Catch hero growth", BuildHeroGrowth);
  // The popup itself is a template too. Its rows are the one declared just above.
  declare("Catch heroes grown", BuildEnhanceAll);
}

// Each call makes a whole panel with the same row of tabs, so the player gets from any of them to
// the others.
void AddHeroPanels(const Ui& canvas) {
  AddHeroes(canvas);
  AddSummon(canvas);
  AddSkins(canvas);
}

}  // namespace Kelbo::Scenes
