/*
 * Slides a sheet with tabs and rows in from the lower edge and takes it away after a choice.
 * ShowMenu stores the tabs and fills the tab bar, whose selection event leads to OnTabSelected,
 * which builds the rows of that tab. A clicked row goes through OnElementClicked to the listeners
 * and then to Hide. _menuShown changes when a movement starts, not when it ends, so it is already
 * false while the sheet slides out. Since Hide drops the listeners, they have to be added anew for
 * each opening.
 */
#include "Widgets/SlideMenu.h"

#include <set>

#include "Engine/Core/Fields.h"
#include "Engine/Interface/Build.h"
#include "Engine/Scene/Template.h"
#include "Foundation/InterfaceUtils.h"
#include "Foundation/OpenPanels.h"
#include "Widgets/ScrollTabBar.h"

namespace Kelbo {
namespace {

constexpr float MostWidth = 480, MostHeight = 560;
// So that what lies behind stays in sight.
constexpr float ShareOfHeight = 0.85f;
// Also the depth by which the open panel sits below the edge, which is why it returns in the
// height, the lower padding and the resting position.
constexpr float Radius = 20;

// Makes the empty row that the template copies; SetData fills in its texts and color later.
void BuildRow(Engine::SceneObject& object) {
  const Engine::Ui row(object);
  row.Element();
  row.Get<Engine::RowLayout>();
  row.Background(Engine::Color::Clear, 12).Padding({8, 8}).Spacing(12);
  auto& element = row.Get<SlideMenuElement>();
  element.button = &row.Get<Engine::Button>();

  const Engine::Ui badge = row.AddPanel("Icon").Background(Engine::Color::White, 14).Size(48, 48);
  Engine::Label& icon = badge.AddTitle("");
  icon.SetAlign(Engine::TextAlign::Center);
  icon.color = Engine::Color::White;
  const Engine::Ui words = row.AddColumn().Spacing(2).Aligned(Engine::Align::Center).Grow();
  Engine::Label& title = words.AddText("");
  title.SetBold(true);
  element.iconBackground = &badge.Get<Engine::Image>();
  element.iconText = &icon;
  element.titleText = &title;
  element.descriptionText = &words.AddSmallText("");
}

}  // namespace

// ---- Rows

void SlideMenuElement::SetData(const SlideMenu::SlideMenuElementData& data) {
  iconText->SetText(data.iconText);
  iconBackground->color = data.iconBackgroundColor;
  titleText->SetText(data.title);
  descriptionText->SetText(data.description);
}

// Adds to the button's listeners and replaces none, so a second call on the same row would make
// both actions run.
void SlideMenuElement::SetAction(std::function<void()> action) { button->onClick.Add(std::move(action)); }

SlideMenuElement& SlideMenu::CreateElement(const SlideMenuElementData& data) {
  auto& element = elementTemplate->Instantiate<SlideMenuElement>(&scrollRect->content->Object());
  element.GetTransform().SetLocalScale(Engine::Vector3::One);
  element.SetData(data);
  // The action keeps its own copy of the data, so it does not depend on _tabData staying as it is.
  element.SetAction([this, data] { OnElementClicked(data); });
  return element;
}

// The loop ends only because DestroyNow takes the child out of the list at once.
void SlideMenu::ClearElements() {
  const Engine::SceneObject& list = scrollRect->content->Object();
  while (!list.Children().empty()) list.Children().front()->DestroyNow();
}

// ---- Opening

// A movement ends with its screen; what it was about to do is done when that returns.
void SlideMenu::OnEnabled() {
  // An opening that was cut off jumps to its resting place. A closing that was cut off only
  // switches the root off; its rows stay until the next ShowMenu clears them.
  if (_menuShown)
    selfRectTransform->SetAnchoredPosition({0, -Radius});
  else
    rootObject->Object().SetActive(false);
}

void SlideMenu::OnCreated() {
  rootObject->onResized.Add(*this, [this] { FitScreen(); });
  // Emptied first, so that selecting a tab reaches this menu alone.
  tabBar->onElementSelectedEvent.Clear();
  tabBar->onElementSelectedEvent.Add(*this, [this](int index, const std::string&) { OnTabSelected(index); });
}

void SlideMenu::ShowMenu(std::vector<TabData> tabs) {
  _tabData = std::move(tabs);
  ClearElements();
  // Tabs take their sizes from what is laid out, which hidden ones are not.
  rootObject->Object().SetActive(true);
  tabBar->Clear();
  std::vector<std::string> labels;
  // Labels keep the order of _tabData, because OnTabSelected uses the tab's index to find its
  // rows.
  for (const TabData& tab : _tabData) labels.push_back(tab.label);
  // This selects the first tab, which shows its rows.
  tabBar->Populate(labels, true);
  Show();
}

// The set sorts the categories and drops duplicates: elements of categories 3, 1, 0 and 3 give the
// common tab with all four, then tab 1 with one and tab 3 with two.
void SlideMenu::ShowMenu(const CategorizedData& data) {
  std::vector<TabData> tabs{{data.commonLabel, data.elements}};
  std::set<int> categories;
  for (const SlideMenuElementData& element : data.elements)
    if (element.categoryIndex != 0) categories.insert(element.categoryIndex);
  for (const int category : categories) {
    // The category itself is the index, so category 3 needs at least four labels. Otherwise at()
    // throws, before the menu has changed.
    TabData& tab = tabs.emplace_back(TabData{data.categoryLabels.at(size_t(category)), {}});
    for (const SlideMenuElementData& element : data.elements)
      if (element.categoryIndex == category) tab.elements.push_back(element);
  }
  ShowMenu(std::move(tabs));
}

void SlideMenu::OnTabSelected(int index) {
  ClearElements();
  // An index without a tab leaves the list empty.
  if (index < 0 || index >= int(_tabData.size())) return;
  for (const SlideMenuElementData& data : _tabData[size_t(index)].elements) CreateElement(data);
  scrollRect->SetVerticalPosition(1);
}

void SlideMenu::OnElementClicked(const SlideMenuElementData& data) {
  // Rows can still be touched while the sheet slides out; such clicks do not count.
  if (!_menuShown) return;
  // The row that holds the data may go with a listener's next menu.
  const SlideMenuElementData chosen = data;
  // A listener may also destroy the menu, and then there is nothing left to hide.
  const Engine::Ref<SlideMenu> self = this;
  onElementClickedEvent(chosen);
  if (self) Hide();
}

Engine::Vector2 SlideMenu::HidePosition() const { return {0, -selfRectTransform->Height()}; }

// Its lower corners lie below the edge.
void SlideMenu::FitScreen() {
  // A root 600 high gives 510 + 20 = 530, one 1000 high gives the limit of 560 + 20 = 580. The
  // extra 20 stay below the edge.
  const float height = std::min(rootObject->Height() * ShareOfHeight, MostHeight) + Radius;
  selfRectTransform->SetSize({std::min(rootObject->Width(), MostWidth), height});
}

void SlideMenu::Show() {
  _menuShown = true;
  // Reopened while it closes, it stays.
  _movement.Stop();
  // Must come before HidePosition, which reads the panel's height.
  FitScreen();
  // Without a live object no movement starts; OnEnabled puts the panel in place later.
  if (!IsLive()) return;
  selfRectTransform->SetAnchoredPosition(HidePosition());
  _movement = StartRoutine(
      MoveCoroutine::Start(selfRectTransform, HidePosition(), {0, -Radius}, animTime, showCurve));
}

void SlideMenu::Hide() {
  if (!_menuShown) return;
  _menuShown = false;
  _movement.Stop();
  // Whoever adds a listener from now on means the next opening.
  onElementClickedEvent.Clear();
  // Nothing can move here, so the end of the closing is done at once.
  if (!IsLive()) return OnMenuHidden();
  // Starts from where the panel is now, so closing in the middle of an opening does not make it
  // jump.
  _movement =
      StartRoutine(MoveCoroutine::Start(selfRectTransform, selfRectTransform->AnchoredPosition(),
                                        HidePosition(), animTime, hideCurve, [this] { OnMenuHidden(); }));
}

void SlideMenu::OnMenuHidden() {
  rootObject->Object().SetActive(false);
  ClearElements();
}

// The component sits on the outer object, which stays active when the menu closes; only the root
// inside is switched. On the root itself, closing would disable the component too.
SlideMenu& SlideMenu::AddTo(const Engine::Ui& screen) {
  const Engine::InterfaceTheme& look = Engine::InterfaceTheme::Get();
  const Engine::Ui whole = screen.AddPanel("Slide menu").Fill();
  const Engine::Ui root = whole.AddPanel("Root").Hidden();
  const Engine::Ui shade = root.AddPanel("Shade").Background(look.shade);
  const Engine::Ui panel = root.AddColumn().Spacing(8).Padding({12, 12 + Radius, 12, 12}).Named("Panel");
  panel.Background(look.surface, Radius).Floating(24).At({0.5f, 0});

  return whole.Object().AddComponentWith<SlideMenu>([&](SlideMenu& menu) {
    // OnCreated uses rootObject and tabBar, so they are set in this setup function and not after
    // it.
    menu.rootObject = &root.Element();
    menu.selfRectTransform = &panel.Element();
    menu.tabBar = &TextScrollTabBar::AddTo(panel);
    menu.scrollRect = &panel.AddScrollColumn().Spacing(4).GetScrollView();
    menu.elementTemplate = std::make_shared<Engine::Template>("Entry", BuildRow);
    shade.Get<Engine::Button>().onClick.Add([&menu] { menu.Hide(); });
    Cover::AddTo(root, [&menu] { menu.Hide(); });
  });
}

void SlideMenu::SlideMenuElementData::Describe(Engine::Fields<SlideMenuElementData>& f) {
  f.Field("iconBackgroundColor", &SlideMenuElementData::iconBackgroundColor)
      .Field("title", &SlideMenuElementData::title)
      .Field("description", &SlideMenuElementData::description)
      .Field("iconText", &SlideMenuElementData::iconText)
      .Field("index", &SlideMenuElementData::index)
      .Field("categoryIndex", &SlideMenuElementData::categoryIndex);
}

void TextActionsSO::Describe(Engine::Fields<TextActionsSO>& f) {
  f.Field("TextActions", &TextActionsSO::textActions);
}

}  // namespace Kelbo
