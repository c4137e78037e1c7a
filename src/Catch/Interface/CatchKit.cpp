/*
 * Builds the pieces of which the catching game's screens are made: panel frames, tabs, buttons,
 * pictures, rows and prices. Each function adds objects below a given parent, takes colours from
 * the interface theme, and wires up the components that later fill or switch them. Many pieces
 * start with placeholder texts or empty images and hand back a reference through which the caller
 * sets the real content. Layouts that depend on the screen's shape register a handler with
 * Kit::OnShape. The theme has to be set before building and click sounds added after it, since
 * both work on what is there at that moment.
 */
#include "Catch/Interface/CatchKit.h"

#include <algorithm>

#include "Catch/Core/Audio/AudioManager.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Core/State/StateObjects.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Features/FeatureController.h"
#include "Catch/Interface/CostUI.h"
#include "Catch/Interface/CurrencyBar.h"
#include "Catch/Interface/CurrencyButton.h"
#include "Catch/Interface/HubButtons.h"
#include "Catch/Interface/SmallPieces.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Mask.h"
#include "Foundation/OpenPanels.h"
#include "Widgets/Kit.h"
#include "Widgets/ParticleAttractor.h"

namespace Kelbo {

using Engine::Color;
using Engine::InterfaceTheme;
using Engine::Ui;

// Overwrites the fields of the default theme with those of the catching one, instead of exchanging
// the object. The builders below copy colours into their widgets at once, so this has to run
// before they do.
void CatchKit::UseLook(Engine::App& app) {
  InterfaceTheme::Get();
  Engine::CopyFields(*app.assets.Get<InterfaceTheme>("catching"), *app.assets.Get<InterfaceTheme>("default"));
}

// ---- Screens

// Hidden from the start: what a screen does on being shown must not happen while the
// scene is made.
void CatchKit::ShowIn(Engine::SceneObject& object, CatchState state) {
  object.SetActive(false);
  object.AddComponent<StateObject>().state = state;
}

// Anchors are fractions of the parent, offsets are distances from them. Upright, the panel spans
// the full width from the bottom up to the given height; otherwise it hangs on the right edge at
// full height. A margin of 8 stays on every side.
static void PlacePanel(Engine::RectTransform& element, ScreenShape shape, float height) {
  const bool isWide = shape != ScreenShape::Upright;
  // Half of the screen. Of a small phone all that the ads leave, or texts would be cut; of a large
  // window more would be empty.
  const float half = Ui(*element.Object().Parent()).Element().Width() / 2 - 16;
  // A parent 800 wide gives 384, which is kept. One of 700 gives 334, raised to 364, and one of
  // 1000 gives 484, lowered to 420.
  const float width = Engine::Clamp(half, 364, 420);
  element.SetAnchors({isWide ? 1.0f : 0, 0}, {1, isWide ? 1 : height});
  element.SetOffsets({isWide ? -8 - width : 8, 8}, {-8, -8});
}

// Returns the inner column, not the panel. AddStatePanel gets from it to the panel through its
// parent, so the column must stay a direct child.
Ui CatchKit::AddPanelFrame(const Ui& canvas, const PanelLook& look) {
  const Ui panel = canvas.AddPanel(look.title)
                       .Background(InterfaceTheme::Get().background, InterfaceTheme::Get().surfaceRadius);
  panel.Floating(24);
  ShowIn(panel, look.state);
  Engine::RectTransform& place = panel.Element();
  Kit::OnShape(panel, [&place, height = look.isLow ? 0.55f : 0.66f](ScreenShape shape) {
    PlacePanel(place, shape, height);
  });

  const Ui column = panel.AddColumn().Padding({16, 16, 16, 10}).Spacing(10).Fill();
  const Ui head = column.AddRow().Spacing(10).Height(InterfaceTheme::Get().controlHeight).Named("Head");
  Engine::Icon& picture = head.AddIcon(look.icon);
  picture.color = InterfaceTheme::Get().gold;
  Ui(head.AddTitle(look.title)).Grow();
  const auto close = [] { CatchFSM::ChangeState(CatchState::Hub); };
  if (look.canClose) Ui(head.AddIconButton("close", close)).Named("Close");
  // The cover gets an empty action where the panel may not be closed, so that it offers no way out
  // that the missing close button denies.
  Cover::AddTo(panel, look.canClose ? close : Action());
  if (look.currencies.empty()) return column;
  // AddStatePanel finds this row by the path "Column/Balances", so the name must not change alone.
  const Ui balances = column.AddRow().Spacing(8).Named("Balances");
  // Only the number of currencies counts here. The bars are made without one and stay hidden until
  // they are given theirs; AddStatePanel passes the list to the panel's component.
  for (size_t i = 0; i < look.currencies.size(); ++i) AddCurrencyBar(balances);
  // A low screen has no room for a row of its own.
  Kit::OnShape(balances, [balances, &picture, isShort = look.currencies.size() < 3](ScreenShape shape) {
    const bool isLow = shape == ScreenShape::Sideways && isShort;
    picture.Object().SetActive(!isLow);  // the title may be long
    balances.Get<Engine::LayoutElement>().SetIgnored(isLow);
    balances.FitContents(isLow, isLow);
    if (isLow) balances.Spacing(4).At({1, 1}, {-60, -16});
  });
  return column;
}

namespace {

// One tab alone leads nowhere.
class TabsWithChoice final : public Engine::Component {
 public:
  Engine::Ref<Engine::SceneObject> row;
  std::vector<Feature> features;

  void OnEnabled() override { OnUpdate(); }
  void OnUpdate() override { row->SetActive(std::ranges::count_if(features, FeatureController::IsOpen) > 1); }
};

}  // namespace

// The tab of the screen itself is listed too and stands out by its paler accent. Each button sits
// in a holder with a HubButtonContainer, which gets the feature, the button, the dot and the news
// check of that tab; the check may be null.
void CatchKit::AddTabs(const Ui& content, CatchState own, std::initializer_list<Tab> tabs) {
  const Ui row = content.AddRow().Spacing(8).Height(44).Named("Tabs");
  auto& choice = content.Object().AddComponent<TabsWithChoice>();
  choice.row = &row.Object();
  for (const Tab& tab : tabs) choice.features.push_back(tab.feature);
  for (const Tab& tab : tabs) {
    const Ui holder = row.AddPanel("Tab").Grow().Height(44);
    Engine::Button& button = holder.AddButton(tab.title);
    LeadTo(button, tab.state);
    const Ui face = Ui(button).Padding({6, 0}).Fill().Named(std::string("Tab ") + tab.title);
    auto& look = face.Get<Engine::Image>();
    look.color = tab.state == own ? InterfaceTheme::Get().paleAccent : InterfaceTheme::Get().surface;
    auto& container = holder.Object().AddComponent<HubButtonContainer>();
    container.requiredFeature = tab.feature;
    container.button = &button.Object();
    container.notification = &AddDot(face).Object();
    container.hasNews = tab.hasNews;
  }
}

// ---- Buttons

void CatchKit::LeadTo(Engine::Button& button, CatchState state) {
  // The changer sits on the button's own object, so the reference held by the click handler lasts
  // as long as the button does.
  auto& changer = button.Object().AddComponent<CatchStateChanger>();
  changer.state = state;
  button.onClick.Add(changer, [&changer] { changer.ChangeState(); });
}

// Recolours a finished next step button instead of building its own, and so relies on that one
// having an image, a shadow, a label and an icon. The shadow is the gold taken 30% of the way to
// black: a channel of 1 becomes 0.7.
Engine::Button& CatchKit::AddClaimButton(const Ui& parent, std::string text, Action onClick) {
  Engine::Button& button =
      Kit::AddNextStep(parent, "gift", std::move(text), std::move(onClick), Engine::ButtonLook::Primary);
  const Color dark(0.23f, 0.13f, 0.06f);
  Ui(button).Get<Engine::Image>().color = InterfaceTheme::Get().gold;
  Ui(button).Get<Engine::Shadow>().color = Color::Lerp(InterfaceTheme::Get().gold, Color::Black, 0.3f);
  button.Object().GetInChildren<Engine::Label>(true)->color = dark;
  button.Object().GetInChildren<Engine::Icon>(true)->color = dark;
  return button;
}

Engine::SceneObject& CatchKit::AddSmallClaim(const Ui& row, const char* text, Action onClick,
                                             const char* icon) {
  const Ui button(AddClaimButton(row, text, std::move(onClick)));
  // AddClaimButton always starts with the gift, which is exchanged here for the wanted icon.
  button.Object().GetInChildren<Engine::Icon>(true)->Show(icon);
  return button.Padding({10, 0}).Width(126).Named(text);
}

// A radius of half the size makes it round. The border in the background's colour sets it off from
// the button, and since it catches no pointers, a tap on it still reaches the button below.
Ui CatchKit::AddDot(const Ui& button) {
  const Ui dot =
      button.AddPanel("Dot").Background(InterfaceTheme::Get().gold, 7).Size(14, 14).At({1, 1}, {1, 1});
  dot.Get<Engine::Image>().catchesPointers = false;
  dot.Get<Engine::Image>().borderWidth = 2;
  dot.Get<Engine::Image>().borderColor = InterfaceTheme::Get().background;
  return dot;
}

void CatchKit::AddWord(const Ui& button, const char* word) {
  const Ui plate =
      button.AddRow().Padding({6, 0}).Background(InterfaceTheme::Get().glass, 9).FitContents(true, true);
  // Hangs from the middle of the button's lower edge, 17 below it, and so takes no room within the
  // button.
  plate.At({0.5f, 0}, {0, -17});
  Engine::Label& text = plate.AddSmallText(word);
  text.SetSize(13);
  text.color = InterfaceTheme::Get().onGlass;
  Kit::OnShape(button, [plate](ScreenShape shape) { plate.Hidden(shape == ScreenShape::Sideways); });
}

// What single and multiple prices have in common. The first pair of colours is for the button's
// ground, the second for the amounts on it.
static CurrencyButton& SetUp(CurrencyButton& price, const Ui& face) {
  price.background = &face.Get<Engine::Image>();
  price.availableColor = InterfaceTheme::Get().play;
  price.unavailableColor = InterfaceTheme::Get().surface;
  price.sufficientColor = InterfaceTheme::Get().text;
  // Danger mixed 45% towards white, to stay readable on the button. AddCost uses the same mix, so
  // change both together.
  price.insufficientColor = Color::Lerp(InterfaceTheme::Get().danger, Color::White, 0.45f);
  face.Get<Engine::Button>().onClick.Add(price, [&price] { price.Click(); });
  return price;
}

// One cost or fewer gives a plain CurrencyButton that reuses the button's own label as its amount.
// More give a MultiCurrencyButton with one AddCost row for each; callers get both as a
// CurrencyButton.
CurrencyButton& CatchKit::AddPriceButton(const Ui& parent, int costs) {
  Engine::Button& button = parent.AddButton("0");
  const Ui face = Ui(button).Named("Price");
  if (costs > 1) {
    // The button comes with a label that has no use here, as each cost brings its own text.
    button.Object().GetInChildren<Engine::Label>(true)->Object().SetActive(false);
    auto& price = face.Object().AddComponent<MultiCurrencyButton>();
    for (int i = 0; i < costs; ++i) price.costsUIs.push_back(&AddCost(face));
    return SetUp(price, face);
  }
  auto& price = face.Object().AddComponent<CurrencyButton>();
  price.countText = face.Object().GetInChildren<Engine::Label>(true);
  price.currencyIcon = &face.AddImage(nullptr, {20, 20});
  price.currencyIcon->catchesPointers = false;
  // The icon was added after the label; this puts it in front.
  price.currencyIcon->Object().SetSiblingIndex(0);
  return SetUp(price, face);
}

// ---- What stands in a panel

static Ui AddRound(const Ui& parent, float size) {
  const Ui frame =
      parent.AddPanel("Picture").Background(InterfaceTheme::Get().field, size / 2).Size(size, size);
  frame.Get<Engine::Image>().catchesPointers = false;
  return frame;
}

Engine::Image& CatchKit::AddPicture(const Ui& parent, float size) {
  // The picture takes 60% of the frame, so 26.4 of the usual 44, which keeps its corners within
  // the circle. It has no image until the caller sets one.
  Engine::Image& picture = AddRound(parent, size).AddImage(nullptr, Engine::Vector2::One * (size * 0.6f));
  picture.catchesPointers = false;
  picture.color = InterfaceTheme::Get().gold;
  Ui(picture).At({0.5f, 0.5f});
  return picture;
}

// The image is larger than its frame and hangs from the top, so that the mask cuts off the sides
// and the lower part and leaves the head. With a size of 100 the image is 130 wide and starts 6
// below the upper edge. The inset of 2 leaves a thin rim of the light ground.
Engine::Image& CatchKit::AddFace(const Ui& parent, float size) {
  const Ui frame = parent.AddPanel("Face").Background({1, 0.93f, 0.8f}, size / 4).Size(size, size);
  frame.Get<Engine::Image>().catchesPointers = false;
  frame.Get<Engine::Mask>().inset = 2;
  Engine::Image& face = frame.AddImage(nullptr, Engine::Vector2::One * (size * 1.3f));
  face.catchesPointers = false;
  Ui(face).At({0.5f, 1}, {0, -size * 0.06f});
  return face;
}

Ui CatchKit::AddItem(const Ui& parent, std::string_view icon, std::string title, std::string text) {
  const Ui row = parent.AddRow()
                     .Padding(12)
                     .Background(InterfaceTheme::Get().surface, InterfaceTheme::Get().radius)
                     .Named(title);
  Engine::Icon& picture = AddRound(row, 44).AddIcon(icon);
  picture.color = InterfaceTheme::Get().gold;
  Ui(picture).At({0.5f, 0.5f});
  // Grows to take the free width, which pushes buttons added later to the end of the row.
  const Ui texts = row.AddColumn().Spacing(2).Grow();
  texts.AddText(std::move(title)).SetBold(true);
  if (!text.empty()) texts.AddSmallText(std::move(text));
  return row;
}

Engine::Image& CatchKit::AddBar(const Ui& parent) {
  Engine::Image& fill = parent.AddProgress(0);
  fill.color = InterfaceTheme::Get().gold;
  // The fill's parent is the track of the bar. Both let pointers through, or the track would still
  // catch touches meant for what lies behind.
  fill.catchesPointers = fill.Object().Parent()->Require<Engine::Image>().catchesPointers = false;
  return fill;
}

Ui CatchKit::AddCards(const Ui& list, const Engine::Vector2& size) {
  const Ui grid = list.AddGrid(size).Spacing(8);
  // Lets the cards grow beyond the given size to use up what is left of the width.
  grid.Get<Engine::GridLayout>().stretches = true;
  return grid;
}

// Writes the two labels and the fill into the caller's references, which are usually fields of a
// panel that updates them later. The texts set here are only placeholders.
Ui CatchKit::AddLevelRow(const Ui& parent, const char* word, Engine::Ref<Engine::Label>& level,
                         Engine::Ref<Engine::Image>& fill, Engine::Ref<Engine::Label>& progress) {
  const Ui row = parent.AddRow().Spacing(8);
  row.AddText(word);
  level = &row.AddText("1");
  level->SetBold(true);
  fill = &AddBar(row);
  // The track has to grow, not the fill: the fill lies inside it and shows the progress.
  Ui(*fill->Object().Parent()).Grow();
  progress = &row.AddSmallText("");
  return row;
}

LevelToLevel& CatchKit::AddLevelToLevel(const Ui& parent) {
  const Ui row = parent.AddRow().Spacing(6).Aligned(Engine::Align::Center).Height(26);
  auto& levels = row.Get<LevelToLevel>();
  Engine::Icon& lock = row.AddIcon("lock");
  lock.size = 18;
  levels.locked = &lock.Object();
  // The first level gets a row of its own, so that it can be switched as a whole through levelOne,
  // apart from its text.
  const Ui first = row.AddRow().FitContents(true, true);
  levels.levelOne = &first.Object();
  levels.levelOneText = &first.AddText("0");
  Engine::Icon& arrow = row.AddIcon("forward");
  arrow.size = 16;
  levels.levelTwoText = &row.AddText("1");
  levels.levelTwoText->SetBold(true);
  levels.levelTwoText->color = InterfaceTheme::Get().gold;
  return levels;
}

// A clickable row with a smaller pill inside. The pill and the icon catch no pointers, so a tap
// anywhere on the row goes to its button and on to the bar's OnClick.
CurrencyBar& CatchKit::AddCurrencyBar(const Ui& parent, const std::shared_ptr<Currency>& currency) {
  // The whole height can be tapped; what shows is lower.
  const Ui bar = parent.AddRowButton().Padding(0).Named("Balance").Hidden(!currency);
  const Ui pill =
      bar.AddRow().Padding({10, 4}).Spacing(6).Background(InterfaceTheme::Get().glass, 16).Height(32);
  pill.Get<Engine::Image>().catchesPointers = false;
  auto& shown = bar.Get<CurrencyBar>();
  shown.icon = &pill.AddImage(nullptr, {20, 20});
  shown.icon->catchesPointers = false;
  Engine::Label& count = pill.AddText("0");
  count.color = InterfaceTheme::Get().onGlass;
  count.SetBold(true);
  shown.countText = &count;
  shown.particleMover = &bar.Get<ParticleMover>();
  // Comes after the icon, the text and the particle mover are set, so that the bar has all its
  // parts when it gets its currency.
  shown.SetCurrency(currency);
  bar.Get<Engine::Button>().onClick.Add(shown, [&shown] { shown.OnClick(); });
  return shown;
}

// Builds the icon, the amount and a check mark that stays hidden until the cost is marked
// complete. Icon and amount are placeholders until the CostUI is filled.
CostUI& CatchKit::AddCost(const Ui& parent) {
  const Ui row = parent.AddRow().Spacing(4).Named("Cost");
  auto& cost = row.Get<CostUI>();
  cost.icon = &row.AddImage(nullptr, {20, 20});
  cost.icon->catchesPointers = false;
  Engine::Label& text = row.AddText("0");
  text.SetBold(true);
  cost.text = &text;
  Engine::Icon& done = row.AddIcon("check");
  done.color = InterfaceTheme::Get().success;
  Ui(done).Hidden();
  cost.complete = &done.Object();
  cost.sufficientColor = InterfaceTheme::Get().text;
  cost.insufficientColor = Color::Lerp(InterfaceTheme::Get().danger, Color::White, 0.45f);
  return cost;
}

// The caller gets no references; the costs are found again by their order below the parent. A
// count of zero adds nothing.
void CatchKit::AddCosts(const Ui& parent, int count) {
  for (int i = 0; i < count; ++i) Ui(AddCost(parent)).Hidden();
}

// Gives every button found below the root a sound component of its own. Buttons made afterwards
// stay silent, and a second call on the same root would add a second sound to each, so call it
// once, after building.
void CatchKit::AddClickSounds(const Engine::SceneObject& root) {
  for (Engine::Button* button : root.AllInChildren<Engine::Button>(true)) {
    auto& sound = button->Object().AddComponent<AudioPlayOneShot>();
    sound.sfx = SFX::OnButtonClick;
    button->onClick.Add(sound, [&sound] { sound.PlaySound(); });
  }
}

}  // namespace Kelbo
