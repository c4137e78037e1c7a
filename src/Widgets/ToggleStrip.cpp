#include "Widgets/ToggleStrip.h"

#include "Engine/Core/Log.h"
#include "Engine/Interface/Build.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Widgets/ZuboButton.h"

namespace Kelbo {

using Engine::RectTransform;

namespace {

ZuboButtonBase& ButtonAt(const std::vector<Engine::Ref<ZuboButtonBase>>& buttons, int index) {
  if (index < 0 || index >= int(buttons.size()))
    throw Engine::IndexError("The strip has no button " + std::to_string(index) + ".");
  return *buttons[size_t(index)];
}

template <class Strip>
Strip& AddStrip(const Engine::Ui& owner, const Engine::Ui& content, std::shared_ptr<Engine::Template> item,
                StripChoice choice) {
  Strip& strip = owner.Get<Strip>();
  strip.prefab = std::move(item);
  strip.content = &content.Element();
  if (choice == StripChoice::Any) return strip;
  auto& group = owner.Get<Engine::ToggleGroup>();
  group.allowsAllOff = choice == StripChoice::OneOrNone;
  strip.toggleGroup = &group;
  return strip;
}

template <class Strip>
Strip& AddScrolling(const Engine::Ui& row, std::shared_ptr<Engine::Template> item, StripChoice choice) {
  const Engine::Ui content = row.AddScrollRow().Spacing(8);
  Engine::ScrollView& view = content.GetScrollView();
  Engine::Ui(view).Height(RectTransform::Of(item->Model())->Height());
  Strip& strip = AddStrip<Strip>(row, content, std::move(item), choice);
  strip.scrollRect = &view;
  return strip;
}

}  // namespace

ToggleStrip& ToggleStrip::AddTo(const Engine::Ui& parent, std::shared_ptr<Engine::Template> item,
                                StripChoice choice) {
  return AddScrolling<ToggleStrip>(parent.AddRow().Named("Strip"), std::move(item), choice);
}

ToggleStrip& ToggleStrip::In(const Engine::Ui& container, std::shared_ptr<Engine::Template> item,
                             StripChoice choice) {
  return AddStrip<ToggleStrip>(container, container, std::move(item), choice);
}

void ToggleStrip::Fill(const Items& items) {
  Clear();
  for (const IDataProvider* item : items) AddButton(*prefab, *item);
  Engine::InterfaceSystem::RebuildLayout(content->Object());
}

void ToggleStrip::AddButton(const Engine::Template& item, const IDataProvider& data) {
  auto& button = item.Instantiate<ZuboButtonBase>(&content->Object());
  button.Init(int(_buttons.size()), data, *this);
  _buttons.push_back(&button);
  _titles.push_back(data.Title());
}

// Lists are made anew, and others may have put something in before it.
std::optional<std::string> ToggleStrip::ChosenTitle() const {
  return size_t(_currentSelection) < _titles.size() ? std::optional(_titles[size_t(_currentSelection)])
                                                    : std::nullopt;
}

void ToggleStrip::Refill(const Items& items, int chosen, std::string subject) {
  const auto before = ChosenTitle();
  const int seen = IsChosenSeen() ? _currentSelection : -1;
  Fill(items);
  if (chosen >= 0 && chosen < int(items.size())) Select(chosen);
  const bool isOther = _subject != subject;
  _subject = std::move(subject);
  const bool isChosenAnew = _currentSelection >= 0 && ChosenTitle() != before;
  if (scrollRect && (isOther || isChosenAnew))
    MoveAfterLayout(std::max(_currentSelection, 0)).Detach();
  else if (seen >= 0 && _currentSelection >= 0 && _currentSelection != seen)
    scrollRect->ScrollTo(ChosenPlace());
}

const RectTransform& ToggleStrip::ChosenPlace() const {
  return *RectTransform::Of(ButtonAt(_buttons, _currentSelection).Object());
}

bool ToggleStrip::IsChosenSeen() const {
  return scrollRect && size_t(_currentSelection) < _buttons.size() &&
         RectTransform::Of(scrollRect->Object())->ContainsScreenPoint(ChosenPlace().ScreenCenter());
}

Engine::Task<> ToggleStrip::MoveAfterLayout(int childIndex) {
  co_await Engine::Wait::EndOfFrame();
  MoveTo(childIndex);
}

void ToggleStrip::Clear() {
  for (const auto& button : _buttons)
    if (button) button->Object().Destroy();
  _buttons.clear();
  _titles.clear();
  _currentSelection = -1;
}

void ToggleStrip::Select(int index) {
  ZuboButtonBase& button = ButtonAt(_buttons, index);
  _currentSelection = index;
  button.Select();
}

void ToggleStrip::ClearSelection() {
  if (toggleGroup && !toggleGroup->allowsAllOff)
    return Engine::Log::Warning("Toggle group does not allow clearing selection", this);
  const int before = std::exchange(_currentSelection, -1);
  if (before >= 0) ButtonAt(_buttons, before).Deselect();
}

void ToggleStrip::MoveTo(int childIndex) {
  int last = -1;
  for (const Engine::SceneObject* child : content->Object().Children()) last += !child->IsDying();
  const float step = last > 0 ? 1 / float(last) : 0;
  scrollRect->SetHorizontalPosition(step * float(Engine::Clamp(childIndex, 0, std::max(last, 0))));
}

// The template decides for the whole strip.
bool ToggleStrip::IsReselectable() const {
  return prefab->Model().Require<ZuboButtonBase>().IsReselectable();
}

void ToggleStrip::OnToggleSelected(int index) {
  if (index == _currentSelection && toggleGroup && !IsReselectable()) return;
  _currentSelection = index;
  onSelectionChanged(index);
}

void ToggleStrip::OnToggleDeselected(int index) {
  if (index != _currentSelection && toggleGroup) return;
  // Listeners still see what was chosen, and may choose something else.
  const int before = _currentSelection;
  onToggleDeselected(index);
  if (_currentSelection == before) _currentSelection = -1;
}

// ---- With one that stays

AnchoredToggleStrip& AnchoredToggleStrip::AddTo(const Engine::Ui& parent,
                                                std::shared_ptr<Engine::Template> item, StripChoice choice) {
  const Engine::Ui row = parent.AddRow().Spacing(8).Named("Strip");
  const Engine::Vector2 size = RectTransform::Of(item->Model())->Size();
  const Engine::Ui first = row.AddPanel("First").Size(size.x, size.y);
  auto& strip = AddScrolling<AnchoredToggleStrip>(row, std::move(item), choice);
  strip.anchoredContainer = &first.Element();
  return strip;
}

void AnchoredToggleStrip::Fill(const Items& items) {
  ToggleStrip::Fill(items);
  if (items.empty()) throw Engine::ArgumentError("This strip needs an item that stays.");
  Engine::SceneObject& first = Buttons().front()->Object();
  first.SetParent(&anchoredContainer->Object());
  Engine::Ui(first).At({0.5f, 0.5f});
  Engine::InterfaceSystem::RebuildLayout(content->Object());
}

// ---- Words

void TokenToggleStrip::Fill(const Items& items) {
  Clear();
  for (const IDataProvider* item : items) {
    const auto* token = dynamic_cast<const ITokenItem*>(item);
    if (!token) throw Engine::CastError("\"" + item->Title() + "\" is no token.");
    const auto own = token->ButtonTemplate();
    AddButton(own ? *own : *prefab, *item);
  }
}

void TokenToggleStrip::SetOutlineColor(const Engine::Color& color) {
  for (const auto& button : Buttons()) {
    auto* toggle = dynamic_cast<ZuboToggle*>(button.Get());
    if (!toggle) throw Engine::CastError("A button of the strip has no outline.");
    toggle->SetOutlineColor(color);
  }
}

// ---- Fixed ones

void SimpleToggleStrip::Add(ZuboButtonBase& button) {
  button.SetIndex(int(toggles.size()));
  button.onSelected.Add(*this, [this](int index) { OnToggleSelected(index); });
  toggles.push_back(&button);
}

void SimpleToggleStrip::Select(int index) {
  ZuboButtonBase& button = ButtonAt(toggles, index);
  _currentSelection = index;
  button.Select();
}

void SimpleToggleStrip::OnToggleSelected(int index) {
  if (index == _currentSelection) return;
  // Before the event: a listener may choose another.
  _currentSelection = index;
  onToggleSelected(index);
}

}  // namespace Kelbo
