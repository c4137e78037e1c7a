/*
 * Lets a row of tabs scroll freely and selects the one that is tapped, without moving the content
 * for a tap. Taps and calls of SelectElementAt both end in Choose, which sets the index and, for a
 * loud selection, calls the deselected and then the selected hook. The text version turns those
 * hooks into events that carry the title, and then changes the tab's look.
 */
#include "Widgets/ScrollTabBar.h"

#include "Engine/Interface/Build.h"
#include "Engine/Math/Functions.h"
#include "Engine/Scene/Template.h"

namespace Kelbo {
namespace {

// Behind the last element, so that the indicator hides none.
constexpr float IndicatorRoom = 45;

}  // namespace

// Stretched over the full height, so RecalculateLayout takes the content's height for the tabs and
// ignores the preferred one.
void ScrollTabBar::PlaceAnchors(Engine::RectTransform& element) const { element.SetAnchors({0, 0}, {0, 1}); }

void ScrollTabBar::UpdateMovementLimits() {
  const bool fits = content->Width() < viewport->Width();
  // With a viewport of 300 and a content of 500 the limit is 300 - 500 - 45 = -245. Content that
  // fits has both limits at 0 and so returns to its start.
  _leftMovementLimit = fits ? 0 : viewport->Width() - content->Width() - IndicatorRoom;
  _rightMovementLimit = 0;
  if (scrollIndicator) scrollIndicator->SetActive(!fits);
}

void ScrollTabBar::Settle(float seconds) {
  // No snap follows: once slow, the content stays where it is and OnLateUpdate has nothing more to
  // do.
  if (std::abs(_velocity) > 1)
    Coast(seconds);
  else
    _editRequired = false;
}

void ScrollTabBar::Choose(int index, bool isLoud) {
  _prevSelectedElementIndex = std::exchange(_selectedElementIndex, index);
  // A quiet choice leaves _anyElementSelected alone, so after a quiet first choice a loud one of
  // the same tab is still news.
  if (!isLoud) return;
  if (_anyElementSelected) FireOnElementDeselected(_prevSelectedElementIndex);
  FireOnElementSelected(index);
  _anyElementSelected = true;
}

void ScrollTabBar::OnElementClicked(int index) {
  if (index != _selectedElementIndex || !_anyElementSelected) Choose(index, true);
}

void ScrollTabBar::SelectElementAt(int index, bool fireEvents, bool moveContentToElement, bool forceSelect) {
  if (_elements.empty()) return;
  const int chosen = ClampIndex(index, false);
  const bool isNews = chosen != _selectedElementIndex || !_anyElementSelected;
  Choose(chosen, (isNews || forceSelect) && fireEvents);
  const SelectableBarElement* element = At(chosen);
  if (!moveContentToElement || !element) return;
  const float x = viewport->Width() / 2 - element->LocalCenterPosition();
  // Tabs near an end can't reach the middle: a centre at 400 in a viewport of 300 asks for -250
  // and gets the limit, say -245.
  SetContentX(Engine::Clamp(x, _leftMovementLimit, _rightMovementLimit));
}

// ---- Words

void ScrollTabBarTextElement::Show(const Engine::Color& color, bool hasLine) {
  elementText->color = color;
  if (selectionLine) selectionLine->SetActive(hasLine);
}

const std::string& ScrollTabBarTextElement::Title() const { return elementText->Text(); }
void ScrollTabBarTextElement::SetTitle(const std::string& title) { elementText->SetText(title); }

Engine::Vector2 ScrollTabBarTextElement::PreferredSize() const {
  // A text 60 wide with an offset of 32 gives 92; one only 8 wide stays at the 44 the template
  // sets.
  return {std::max(Width(), elementText->PreferredWidth() + elementSizeOffset.x), 0};
}

ScrollTabBarTextElement* TextScrollTabBar::TextAt(int index) const {
  return dynamic_cast<ScrollTabBarTextElement*>(At(index));
}

ScrollTabBarTextElement& TextScrollTabBar::CreateScrollElement(const std::string& title) {
  auto& created = element->Instantiate<ScrollTabBarTextElement>(&content->Object());
  created.Object().SetActive(true);
  created.SetTitle(title);
  return created;
}

void TextScrollTabBar::Populate(const std::vector<std::string>& titles, bool fireEvents) {
  for (const std::string& title : titles) AddElement(CreateScrollElement(title), false);
  RecalculateLayout(0);
  if (fireEvents) SelectElementAt(0, true, true, false);
  MoveContentToStart();
}

void TextScrollTabBar::FireOnElementSelected(int index) {
  ScrollTabBarTextElement* chosen = TextAt(index);
  if (!chosen) return;
  // The title goes out as a copy, as Title returns a reference and a listener may retitle the tab.
  onElementSelectedEvent(index, std::string(chosen->Title()));
  chosen->OnSelected();
}

void TextScrollTabBar::FireOnElementDeselected(int index) {
  ScrollTabBarTextElement* left = TextAt(index);
  if (!left) return;
  onElementDeselectedEvent(index, std::string(left->Title()));
  left->OnDeselected();
}

TextScrollTabBar& TextScrollTabBar::AddTo(const Engine::Ui& parent) {
  const Engine::Ui bar = AddFrame(parent, "Tabs", 48);
  const Engine::InterfaceTheme& look = Engine::InterfaceTheme::Get();
  const Engine::Ui more = bar.AddPanel("More").Background(look.surface, 16).Floating(6);
  more.Get<Engine::Image>().catchesPointers = false;
  more.At({1, 0.5f}, {-4, 0}).Size(32, 32);
  more.AddIcon("forward").color = look.mutedText;

  return bar.Object().AddComponentWith<TextScrollTabBar>([&](TextScrollTabBar& tabs) {
    tabs.JoinFrame(bar);
    tabs.spacing = 4;
    tabs.scrollIndicator = &more.Object();
    tabs.element = std::make_shared<Engine::Template>("Tab", [](Engine::SceneObject& object) {
      const Engine::InterfaceTheme& look = Engine::InterfaceTheme::Get();
      const Engine::Ui tab(object);
      tab.Element().SetSize({44, 48});
      // Made before the text, and so lies behind it.
      const Engine::Ui line = tab.AddPanel("Line").Background(look.paleAccent, 22);
      line.Fill({0, 2}).Get<Engine::Image>().catchesPointers = false;
      Engine::Label& text = tab.AddText("");
      text.SetAlign(Engine::TextAlign::Center);
      text.SetBold(true);
      auto& element = tab.Get<ScrollTabBarTextElement>();
      element.elementText = &text;
      element.selectionLine = &line.Object();
      element.elementSizeOffset = {32, 0};
      element.selectedColor = look.accent;
      element.deselectedColor = look.mutedText;
    });
  });
}

}  // namespace Kelbo
