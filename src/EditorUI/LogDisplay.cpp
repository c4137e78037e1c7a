/*
 * Shows the log of the rules during a test, as a button in the corner that opens a panel with
 * tabs. The log itself holds the entries; the rows are only a view of it, rebuilt from the log
 * whenever a tab is displayed. While the panel is closed, new entries change just the button, and
 * opening it catches up. While it is open, each new entry refreshes the counts and gets a row if
 * the current tab holds its channel. StartListening and StopListening frame a test and leave the
 * panel closed.
 */
#include "EditorUI/LogDisplay.h"

#include <algorithm>

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "RuleSystem/RuleLog.h"
#include "Runtime/RuntimeLibrary.h"
#include "Widgets/Kit.h"
#include "Widgets/StripItems.h"
#include "Widgets/ZuboButton.h"

namespace Kelbo {

using Engine::Ui;

// ---- Entries

LogDisplayElement& LogDisplayElement::AddTo(const Ui& list) {
  const Engine::InterfaceTheme& look = Engine::InterfaceTheme::Get();
  const Ui row = list.AddRow().Padding({12, 8}).Background(look.field, look.radius).Named("Entry");
  auto& made = row.Get<LogDisplayElement>();
  made._channelIcon = &row.AddImage(nullptr, {20, 20});
  row.Get<Engine::LayoutElement>().min.y = look.controlHeight;
  // Asks for the opposite of the present state, but SetExpanded refuses to expand a text that is
  // short anyway.
  row.Get<Engine::Button>().onClick.Add([&made] { made.SetExpanded(!made._isExpanded); });
  const Ui column = row.AddColumn().Spacing(2).Grow().Aligned(Engine::Align::Center, Engine::Align::Start);
  made._text = &column.AddText("");
  made._details = &column.AddSmallText("");
  made._duplicateCount = &row.AddText("");
  made._duplicateCount->SetBold(true);
  made._moreIcon = &row.AddIcon("down").Object();
  return made;
}

static std::string DetailsOf(const ILogItem& item) {
  // The cast gives null for entries that aren't errors, and they keep their plain details.
  const auto* error = dynamic_cast<const ErrorData*>(&item);
  const bool isResting = error && error->exceptionType == ErrorData::ExceptionType::ParsingError;
  return item.Details() + (isResting ? " The whole rule rests until that is mended." : "");
}

void LogDisplayElement::Init(std::shared_ptr<ILogItem> item) {
  _data = std::move(item);
  // Before a rule runs, nobody in particular has it.
  std::string text = _data->Text();
  // " > Door opens" becomes "Door opens"; the three characters go only if they lead the text.
  if (text.starts_with(" > ")) text.erase(0, 3);
  _text->SetText(std::move(text));
  _text->color = _data->channel->color;
  _channelIcon->sprite = _data->channel->icon;
  const std::string details = DetailsOf(*_data);
  _details->SetText(details);
  _details->Object().SetActive(!details.empty());
  UpdateDuplicateCount();
  // Comes last because it measures the text set above.
  SetExpanded(false);
}

void LogDisplayElement::UpdateDuplicateCount() {
  _duplicateCount->Object().SetActive(_data->duplicates > 0);
  // `duplicates` leaves out the first occurrence: 2 duplicates show as "3", and with none the
  // number is hidden.
  _duplicateCount->SetText(std::to_string(_data->duplicates + 1));
}

// Whether a text is long can only be told from all its lines, so the limit is lifted (0 means
// none), the layout rebuilt and the lines counted, and only then is the limit put back. A text of
// 5 lines collapses to 2 and shows the arrow; one of 2 lines is never marked expanded, whatever
// was asked.
void LogDisplayElement::SetExpanded(bool expand) {
  constexpr int ShortLines = 2;
  Engine::LabelStyle style = _text->Style();
  style.maxLines = 0;
  _text->SetStyle(style);
  Engine::InterfaceSystem::RebuildLayout(Object());
  const bool isLong = int(_text->GetLayout().Lines().size()) > ShortLines;
  _isExpanded = expand && isLong;
  if (!_isExpanded) style.maxLines = ShortLines;
  _text->SetStyle(style);
  _moreIcon->SetActive(isLong && !_isExpanded);
}

void LogDisplayElement::OnUpdate() {
  const float width = Ui(*this).Element().Width();
  // The width starts at 0, so the first real width triggers a new measurement, as does each later
  // change. An expanded text that now fits in two lines loses its expanded state here.
  if (std::exchange(_width, width) != width) SetExpanded(_isExpanded);
}

// ---- Tabs

bool LogDisplay::Tab::Holds(const ILogItem& item) const {
  // Compares pointers: a channel matches only if it is the very same object.
  return std::ranges::find(channels, item.channel) != channels.end();
}

void LogDisplay::Tab::UpdateCount(const RuleSystemLog& log) {
  _count = int(std::ranges::count_if(log.Items(), [this](const auto& item) { return Holds(*item); }));
}

void LogDisplay::UpdateHeader() {
  const auto channels = StateOf<RuntimeLibrary>()->GetRuntimes<LogChannelData>();
  // "All" has to stay first, since opening the panel goes to tab 0.
  _tabs = {std::make_shared<Tab>("All", channels)};
  for (const auto& channel : channels)
    _tabs.push_back(std::make_shared<Tab>(channel->displayName, std::vector{channel}));
  // Counts come before Init because Title() has the number in it.
  for (const auto& tab : _tabs) tab->UpdateCount(*_log);
  _headerStrip->Init(_tabs);
}

void LogDisplay::RefreshCounts() {
  for (size_t i = 0; i < _tabs.size(); ++i) {
    _tabs[i]->UpdateCount(*_log);
    // Relies on the strip having its buttons in the order of `_tabs`.
    _headerStrip->Buttons()[i]->UpdateContents(*_tabs[i]);
  }
}

void LogDisplay::DisplayTab(int index) {
  _currentTabIndex = index;
  // A newly shown tab counts as scrolled to the end, so OnUpdate brings its newest entry into
  // sight once the rows have their height.
  _isAtEnd = true;
  ClearContents();
  std::vector<std::shared_ptr<ILogItem>> shown;
  for (const auto& item : _log->Items())
    if (_tabs.at(size_t(index))->Holds(*item)) shown.push_back(item);
  // Of 120 matching entries the first 70 are skipped and the newest 50 shown. The comparison also
  // keeps the unsigned subtraction from wrapping on short lists.
  const size_t first = shown.size() > size_t(maxElements) ? shown.size() - maxElements : 0;
  for (size_t i = first; i < shown.size(); ++i) ShowLogItem(shown[i]);
}

// ---- The console

LogDisplay& LogDisplay::AddTo(const Ui& screen) {
  const Engine::InterfaceTheme& look = Engine::InterfaceTheme::Get();
  const Ui whole = screen.AddPanel("Console");
  auto& made = whole.Get<LogDisplay>();
  made._log = StateOf<RuleSystemLog>();
  made._logIcon = &Kit::AddGlassButton(whole, "comment", [&made] { made.SetDetailsVisible(true); });
  // Below what most games show in the corner.
  Ui(*made._logIcon).At({0, 1}, {16, -52}).Hidden();
  const Ui panel =
      whole.AddColumn().Padding(12).Spacing(8).Background(look.surface, look.surfaceRadius).Named("Details");
  panel.Floating().Hidden().Element().SetAnchors({0, 0}, {1, 0.5f});
  made._detailsPanel = &panel.Object();
  const Ui head = panel.AddRow().Spacing(8);
  made._headerStrip = &ToggleStrip::AddTo(head, StripItems::Tab());
  Ui(*made._headerStrip).Grow();
  made._headerStrip->onSelectionChanged.Add(made, [&made](int index) { made.DisplayTab(index); });
  head.AddIconButton("close", [&made] { made.SetDetailsVisible(false); });
  made._container = &panel.AddScrollColumn().Spacing(6).Object();
  return made;
}

void LogDisplay::StartListening() {
  // Stopping first removes earlier listeners, so starting twice doesn't show entries twice.
  StopListening();
  ClearContents();
  _log->onLogItem.Add(*this, [this](const std::shared_ptr<ILogItem>& item) { OnLogItem(item); });
  _log->onLogItemDuplicate.Add(*this,
                               [this](const std::shared_ptr<ILogItem>& item) { OnLogItemDuplicate(item); });
}

void LogDisplay::StopListening() {
  _detailsVisible = false;
  UpdateIcon();
  _log->onLogItem.Remove(*this);
  _log->onLogItemDuplicate.Remove(*this);
}

void LogDisplay::SetDetailsVisible(bool visible) {
  _detailsVisible = visible;
  UpdateIcon();
  if (!visible) return;
  // Tabs and counts are built anew at each opening, since nothing updates them while the panel is
  // closed.
  UpdateHeader();
  _headerStrip->Select(0);
  DisplayTab(0);
}

void LogDisplay::OnLogItem(const std::shared_ptr<ILogItem>& item) {
  if (_detailsVisible) {
    RefreshCounts();
    if (_tabs.at(size_t(_currentTabIndex))->Holds(*item)) ShowLogItem(item);
  }
  UpdateIcon();
}

void LogDisplay::OnLogItemDuplicate(const std::shared_ptr<ILogItem>& item) {
  const auto row = std::ranges::find_if(_elements, [&](const auto& each) { return each->Data() == item; });
  // No row is found if the entry belongs to another tab or its row has been removed; the log still
  // has the count for later.
  if (row != _elements.end()) (*row)->UpdateDuplicateCount();
}

void LogDisplay::ShowLogItem(const std::shared_ptr<ILogItem>& item) {
  if (int(_elements.size()) > maxElements) {
    // Rows are appended, so the front one is the oldest.
    _elements.front()->Object().Destroy();
    _elements.erase(_elements.begin());
  }
  auto& row = LogDisplayElement::AddTo(Ui(*_container));
  _elements.emplace_back(&row);
  row.Init(item);
}

// Rows have their height a frame after they came.
void LogDisplay::OnUpdate() {
  if (!_detailsVisible) return;
  Engine::ScrollView& view = Ui(*_container).GetScrollView();
  const float height = view.content->Height();
  // Uses `_isAtEnd` from the frame before: once the list has grown, the old position no longer
  // counts as the end.
  const bool follows = _isAtEnd && !view.IsDragged();
  // The exchange stands first so that the height is stored even when the view doesn't follow.
  if (std::exchange(_height, height) != height && follows) view.SetVerticalPosition(0);
  const float hidden = height - Ui(view).Element().Height();
  // With 600 hidden, position 0.001 is 0.6 from the bottom and counts as the end, while 0.5 is 300
  // away. A list shorter than the view gives a value of 0 or less, which counts too.
  _isAtEnd = hidden * view.NormalizedPosition().y < 1;
}

void LogDisplay::UpdateIcon() const {
  const auto& items = _log->Items();
  // Panel and button are never shown together, and with an empty log neither is.
  _detailsPanel->SetActive(!items.empty() && _detailsVisible);
  _logIcon->Object().SetActive(!items.empty() && !_detailsVisible);
  // Looks through the whole log, so the warning stays as long as any error is in it.
  const bool hasError = std::ranges::any_of(items, [](const auto& item) { return item->IsError(); });
  auto& icon = *_logIcon->Object().GetInChildren<Engine::Icon>(true);
  icon.Show(hasError ? "warning" : "comment");
  Ui(*_logIcon).Get<Engine::Image>().color =
      hasError ? Engine::InterfaceTheme::Get().danger : Engine::InterfaceTheme::Get().glass;
}

void LogDisplay::ClearContents() {
  for (const auto& row : _elements)
    if (row) row->Object().Destroy();
  _elements.clear();
}

}  // namespace Kelbo
