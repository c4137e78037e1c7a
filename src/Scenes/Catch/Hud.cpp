/*
 * Lays out the player's meters, basket and stock at the top left, and the quest card at the top.
 * The parts are handed to PlayerBar and CatchQuestUI, so most labels start empty and many rows
 * start hidden until those components have something to show. Stock is the exception: it reads the
 * bank on each update and decides for itself whether its part is seen. Both pieces are placed anew
 * through Kit::OnShape when the shape of the screen asks for it. Pictures and bars that are not
 * buttons let pointers through to what lies behind them.
 */
#include "Scenes/Catch/Hud.h"

#include <algorithm>

#include "Catch/Characters/CatchCollections.h"
#include "Catch/Chests/QualityConfig.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Events/CatchEvents.h"
#include "Catch/Interface/CatchKit.h"
#include "Catch/Interface/CostUI.h"
#include "Catch/Interface/CurrencyBar.h"
#include "Catch/Interface/PopupData.h"
#include "Catch/Interface/SmallPieces.h"
#include "Catch/Player/PlayerBar.h"
#include "Catch/Quests/CatchQuestUI.h"
#include "Catch/Tutorial/Tutorial.h"
#include "Engine/Animation/Tween.h"
#include "Engine/Interface/OpacityGroup.h"
#include "Engine/Rendering/Sprite.h"
#include "Foundation/ObjectID.h"
#include "Scenes/Catch/View.h"
#include "Widgets/Kit.h"
#include "Widgets/SmallWidgets.h"

namespace Kelbo::Scenes {
namespace {

using Engine::Color;
using Engine::InterfaceTheme;
using Engine::Ui;

void Pop(Engine::SceneObject& object) {
  Engine::Tween::CompleteAll(object);  // one that began before has changed the size
  Engine::Tween::PunchScale(object, {0.12f, 0.12f, 0}, 0.35f, 4);
}

class PopsWhenShown final : public Engine::Component {
 public:
  // Runs each time the object is switched on, not just the first time.
  void OnEnabled() override { Pop(Object()); }
};

// A bar that fills, with a picture before it.
Ui AddMeter(const Ui& parent, const char* icon, const Color& color, Engine::Ref<Engine::Image>& fill) {
  // The caller gets the row, to add more to it, and through the last parameter the image that
  // fills, which starts at 0.
  const Ui row =
      parent.AddRow().Padding({8, 4}).Spacing(6).Background(InterfaceTheme::Get().glass, 14).Height(28);
  row.Get<Engine::Image>().catchesPointers = false;
  Engine::Icon& picture = row.AddIcon(icon);
  picture.size = 18;
  picture.color = color;
  fill = &row.AddProgress(0);
  fill->color = color;
  fill->catchesPointers = false;
  // The parent of the fill is the bar's track. It takes the width that the picture and any later
  // label leave over.
  Ui(*fill->Object().Parent()).Grow().Get<Engine::Image>().catchesPointers = false;
  return row;
}

Engine::Ref<Engine::SceneObject> AddWarning(const Ui& parent, const char* text) {
  // Starts hidden; whoever holds the returned object decides when it shows.
  const Ui warning = parent.AddRow().Padding({10, 4}).Background(InterfaceTheme::Get().danger, 12).Hidden();
  warning.Get<Engine::Image>().catchesPointers = false;
  Engine::Label& label = warning.AddSmallText(text);
  label.color = InterfaceTheme::Get().onAccent;
  label.SetBold(true);
  return &warning.Object();
}

// However much it is: "144.5K".
void KeepOnOneLine(Engine::Label& amount) {
  // This is a copy, so nothing changes on the label until SetStyle.
  Engine::LabelStyle style = amount.Style();
  style.wraps = false;
  style.smallestSize = 13;
  amount.SetStyle(style);
}

// Two of them stand side by side, beside the quest of an upright screen: "12.5K", too.
void FitIntoHalf(const Engine::Ref<Engine::Label>& count) {
  // The parent of the count is the currency's bar. Its own background goes, since the card behind
  // it has one, and the narrower padding leaves room for the number.
  Ui(*count->Object().Parent()).Padding({0, 4, 4, 4}).Spacing(4).Background(Color::Clear);
  KeepOnOneLine(*count);
}

// What was brought home, once there is any.
class Stock final : public Engine::Component {
 public:
  std::vector<std::shared_ptr<Currency>> currencies;

  void OnStart() override { _bank = StateOf<Bank>(); }
  void OnUpdate() override {
    // One currency above zero is enough. With an empty list the answer is no, and the part stays
    // hidden.
    const bool isShown = std::ranges::any_of(
        currencies, [this](const auto& currency) { return _bank->Get(currency) > IdleNum::zero; });
    // Made transparent and not switched off, because a component on an inactive object would get
    // no more updates and could not bring itself back.
    Object().GetOrAdd<Engine::OpacityGroup>().alpha = isShown;
    auto& room = Object().GetOrAdd<Engine::LayoutElement>();
    // The two are equal just when the layout is out of step: shown but ignored, or hidden but
    // still taking room. Otherwise the layout is left alone and need not be done again on every
    // update.
    if (room.IsIgnored() == isShown) room.SetIgnored(!isShown);
  }

 private:
  std::shared_ptr<Bank> _bank;
};

}  // namespace

void AddPlayerBar(const Ui& hud) {
  const Ui column = hud.AddColumn().Spacing(6).FitContents(false, true).Named("Player bar");
  column.Width(148).At({0, 1}, {12, -18});
  auto& bar = column.Get<PlayerBar>();
  const Color health = Color::Lerp(InterfaceTheme::Get().play, Color::White, 0.3f);
  // AddMeter also sets playerHPFill, through the reference passed to it.
  bar.playerHPBar = &AddMeter(column, "heart", InterfaceTheme::Get().danger, bar.playerHPFill).Object();
  // Danger up to a fifth of the health, gold at half, and the light green of play at full. At
  // 0.35, midway between the first two stops, danger and gold mix evenly.
  bar.playerHPGradient = Engine::Gradient(
      {{InterfaceTheme::Get().danger, 0.2f}, {InterfaceTheme::Get().gold, 0.5f}, {health, 1}});

  const Ui cargo = AddMeter(column, "basket", InterfaceTheme::Get().gold, bar.playerCargoFill);
  // The lambda keeps the scene object and not the local Ui, which is gone by the time something is
  // caught.
  Assets().Get<AddToCargoEvent>()->AddListener(cargo.Object(),
                                               [&object = cargo.Object()](const auto&) { Pop(object); });
  bar.playerCargoAmount = &cargo.AddSmallText("0%");
  bar.playerCargoAmount->color = InterfaceTheme::Get().onGlass;
  // A fixed width, so that the bar beside it keeps its length as "0%" grows to "100%".
  Ui(*bar.playerCargoAmount).Width(36);
  bar.playerCargoAmount->SetAlign(Engine::TextAlign::Right);

  // What is in the basket stands below it, with its colour around.
  const Ui rows = column.AddGrid({72, 26}, 2).Spacing(4).Named("Cargo");
  for (int i = 0; i < 8; ++i) {
    const CostUI& cost = CatchKit::AddCost(rows);
    KeepOnOneLine(*cost.text);
    const Ui row = Ui(cost).Padding({4, 2}).Background(InterfaceTheme::Get().glass, 13).Hidden();
    row.Get<Engine::Image>().catchesPointers = false;
    row.Get<Engine::Image>().borderWidth = 1.5f;
    row.Get<Engine::Image>().borderColor = InterfaceTheme::Get().gold;
  }
  bar.cargoRewardsRoot = &rows.Object();

  // Below that, or on a low screen beside it: there the thumb lies below.
  const Ui rest = column.AddColumn().Spacing(6).Named("Rest");
  // When low, this part leaves the column's layout and must fit its own height; otherwise the
  // column does that. It then starts at 152, which is the column's 148 and a gap of 4.
  Kit::OnShape(column, [rest](ScreenShape shape) {
    const bool isLow = shape == ScreenShape::Sideways;
    rest.Get<Engine::LayoutElement>().SetIgnored(isLow);
    rest.FitContents(false, isLow);
    if (isLow) rest.Width(148).At({0, 1}, {152, 6});
  });
  const Ui warnings = rest.AddColumn().Spacing(0).Named("Warnings");
  // One opacity for both warnings, while each can be shown or hidden by itself.
  bar.notEnoughSpace = &warnings.Get<Engine::OpacityGroup>();
  bar.notEnoughSpaceFull = AddWarning(warnings, "No room for this: empty your basket");
  bar.notEnoughSpaceInsufficientCapacity = AddWarning(warnings, "Too heavy for you");

  // One card, through which no sign of the world shows.
  const Ui stock = rest.AddColumn()
                       .Padding({10, 0, 6, 5})
                       .Spacing(-6)
                       .Background(InterfaceTheme::Get().background, 14)
                       .Named("Stock");
  stock.Get<Engine::Image>().catchesPointers = false;
  const Ui head = stock.AddRow().Spacing(0).Height(24);  // it may stand alone
  Engine::Label& title = head.AddSmallText("In the ship");
  title.color = InterfaceTheme::Get().onGlass;
  Ui(title).Grow();
  bar.shipPart = &head.AddImage(nullptr, {20, 20});
  bar.shipPart->catchesPointers = false;
  Ui(*bar.shipPart).Hidden();
  // Three Stocks lie within each other: the card, its two rows together, and the second row. With
  // wood alone, the card and the first row show. With stone alone, both rows do. With nothing but
  // a lantern, the rows vanish and the heading stands alone.
  auto& shown = stock.Get<Stock>();
  const Ui rowsOfStock = stock.AddColumn().Spacing(0);
  const Ui first = rowsOfStock.AddRow().Spacing(0), second = rowsOfStock.AddRow().Spacing(0);
  auto &rowsShown = rowsOfStock.Get<Stock>(), &secondShown = second.Get<Stock>();
  for (const char* name : {"wood", "shipPart", "stone", "crystal"}) {
    const auto currency = Assets().Get<Currency>(name);
    // Asked before the currency is added: wood and shipPart find 0 and 1 in the list and go to the
    // first row, stone and crystal find 2 and 3 and go to the second.
    const bool isFirst = shown.currencies.size() < 2;
    const Ui& chips = isFirst ? first : second;
    shown.currencies.push_back(currency);
    rowsShown.currencies.push_back(currency);
    if (!isFirst) secondShown.currencies.push_back(currency);
    // Within this loop, bar means the currency's bar and not the player's.
    const CurrencyBar& bar = CatchKit::AddCurrencyBar(chips, currency);
    FitIntoHalf(bar.countText);
    const Ui balance = Ui(bar).Grow();
    balance.Object().AddComponentWith<CurrencyBarShow>([&](auto& shown) { shown.currency = currency; });
  }

  // Parts that have no currency among the assets are passed over. They get no balance of their
  // own, but owning one keeps the card visible. This must follow the loop above, which counts the
  // same list to choose a row.
  for (const char* part : {"lantern", "runner", "starKey"})
    if (const auto currency = Assets().Find<Currency>(part)) {
      bar.shipPartCurrencies.push_back(currency);
      shown.currencies.push_back(currency);
    }
}

// ---- The quest

namespace {

// A picture, the task, and how far it is.
Ui AddQuestFace(const Ui& card, Engine::Ref<Engine::Label>& text, Engine::Ref<Engine::Label>& progress) {
  const Ui row = card.AddRow().Spacing(8);
  const Ui texts = row.AddColumn().Spacing(0).Grow();
  text = &texts.AddText("");
  text->SetSize(14);
  text->SetBold(true);
  // Has a row of its own, so that AddProgressFace can put another label beside it by way of its
  // parent.
  progress = &texts.AddRow().Spacing(6).AddSmallText("");
  progress->color = InterfaceTheme::Get().text;
  return row;
}

void AddRequirement(const Ui& row) {
  // Hidden until the quest has a requirement for it.
  const Ui need = row.AddRow().Spacing(2).Hidden();
  auto& shown = need.Get<QuestSubRequirementUI>();
  shown.icon = &need.AddImage(nullptr, {20, 20});
  shown.icon->catchesPointers = false;
  shown.quantity = &need.AddSmallText("0");
  shown.quantity->color = InterfaceTheme::Get().text;
  Engine::Icon& done = need.AddIcon("check");
  done.size = 16;
  done.color = InterfaceTheme::Get().success;
  shown.complete = &done.Object();
}

void AddProgressFace(const Ui& card, CatchQuestUI& quest) {
  // The clear background is unseen but gives the face an image to catch the click.
  const Ui face = card.AddColumn().Spacing(6).Padding(10).Background(Color::Clear).Named("In progress");
  // The quest sits on the holder, above this face in the tree, so the reference holds as long as
  // the face does.
  face.Get<ClickableElement>().onClick.Add([&quest] { quest.OnClickInProgress(); });
  quest.inProgress = &face.Object();
  const Ui row = AddQuestFace(face, quest.description, quest.progress);
  Engine::Label& usedUp = Ui(*quest.progress->Object().Parent()).AddSmallText("More comes soon");
  usedUp.color = InterfaceTheme::Get().text;
  // Stands in the same row as the progress and starts hidden.
  quest.usedUp = &Ui(usedUp).Hidden().Object();
  quest.icon = &row.AddImage(nullptr, {28, 28});
  quest.icon->catchesPointers = false;
  // Added after the texts, then moved in front of them. The chest of the complete face is left
  // behind its texts.
  quest.icon->Object().SetSiblingIndex(0);
  const Ui needs = face.AddRow().Spacing(8);
  for (int i = 0; i < 4; ++i) AddRequirement(needs);
}

void AddCompleteFace(const Ui& card, CatchQuestUI& quest) {
  const Ui face = card.AddColumn().Spacing(6).Padding(10).Named("Complete");
  quest.complete = &face.Object();
  // The face pops whenever the quest switches it on.
  face.Object().AddComponent<PopsWhenShown>();
  const Ui row = AddQuestFace(face, quest.completeStateDescription, quest.completeStateProgress);
  quest.chestIcon = &row.AddImage(nullptr, {32, 32});
  quest.chestIcon->catchesPointers = false;
  const Ui rewards = face.AddRow().Spacing(8);
  // Three places for rewards, kept in the order in which they stand.
  for (int i = 0; i < 3; ++i) quest.rewards.push_back(&CatchKit::AddCost(rewards));
  Ui(CatchKit::AddClaimButton(face, "Take it", [&quest] { quest.Claim(); })).Height(44).Named("Claim quest");
}

void AddChain(const Ui& card, CatchQuestUI& quest) {
  const Ui chain = card.AddRow().Padding({10, 0, 0, 0}).Named("Chain");
  quest.questChainText = &chain.AddSmallText("");
  quest.questChainText->color = InterfaceTheme::Get().text;
  // Takes the free width and so pushes the cancel button to the right end.
  Ui(*quest.questChainText).Grow();
  Engine::Button& cancel = chain.AddIconButton("close", [&quest] { quest.TryCancelQuestChain(); });
  quest.cancelButton = &Ui(cancel).Named("Cancel chain").Object();
  quest.questChainHeader = &chain.Object();
}

}  // namespace

void AddQuestCard(const Ui& hud) {
  const Ui holder = hud.AddPanel("Quest");
  holder.Object().AddComponentWith<TutorialKeyItem>(
      [](TutorialKeyItem& card) { card.id = Assets().Get<ObjectID>("Quest card"); });
  // The quest sits on the holder while its root is the card, so hiding the card does not stop the
  // component.
  auto& quest = holder.Get<CatchQuestUI>();
  const Ui card =
      holder.AddColumn().Spacing(0).FitContents(false, true).Background(InterfaceTheme::Get().surface, 14);
  card.Floating(6).Named("Card").Width(206).At({1, 1});
  Kit::OnShape(card, [card](ScreenShape shape) {
    // On low screens the buttons of the hub need all of the edge, and what lies beside the player's
    // bar nearly reaches the middle.
    const Engine::RectTransform& screen = Ui(*card.Object().Parent()).Element();
    // Low means not upright and under 660 high. The buttons take 46 and stand 12 from the edge, so
    // 66 clears them by 8. At 800 by 600 the card therefore moves in to 66; sideways at 900 by 600
    // it goes to the top middle instead; upright it stays at 12.
    const bool isLow = shape != ScreenShape::Upright && screen.Height() < 660;
    if (shape == ScreenShape::Sideways && screen.Width() > 840)
      card.At({0.5f, 1}, {0, -12});
    else
      card.At({1, 1}, {isLow ? -66.0f : -12.0f, -64});
  });
  KeepViewFreeOf(card);
  quest.root = &card.Object();
  quest.bg = &card.Get<Engine::Image>();
  quest.bgShadow = &card.Get<Engine::Shadow>();
  // The order of these calls is the order from top to bottom: the chain stands above whichever
  // face is shown.
  AddChain(card, quest);
  AddProgressFace(card, quest);
  AddCompleteFace(card, quest);
  const auto chests = Assets().Get<QualityConfig>();
  // The quality itself is dropped, so a sprite is known just by its place, which follows the order
  // of chestSprites.
  for (const auto& [quality, sprite] : chests->chestSprites) quest.chestIconsByQuality.push_back(sprite);
  quest.cancelPopupData = Assets().Get<CancellablePopupData>("cancelChain");
  // The reward waits for the "Take it" button, which calls Claim.
  quest.autoClaim = false;
}

}  // namespace Kelbo::Scenes
