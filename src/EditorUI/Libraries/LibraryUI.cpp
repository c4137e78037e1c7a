/*
 * Builds the scrolling library pages: rows of tiles or cards, each row under a title.
 * LibraryUI::AddTo makes the page and picks the item template, and AddRow then instantiates one
 * row per call. A tap travels from the strip's selection event to its LibraryRow, which adds its
 * row number, and on to LibraryUI, which raises onLibraryElementSelected with row and element.
 * Rows live in `content` alone, so they can be cleared without touching the placeholders. The
 * paged kind shows one page at a time behind a strip of tabs.
 */
#include "EditorUI/Libraries/LibraryUI.h"

#include <algorithm>

#include "Database/ThumbnailCache.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Engine/Interface/PressEffect.h"
#include "Engine/Scene/Template.h"
#include "Widgets/Kit.h"
#include "Widgets/StripItems.h"
#include "Widgets/Thumbnail.h"
#include "Widgets/ZuboButton.h"

namespace Kelbo {

using Engine::Ui;

namespace {

// Picture and title, and below them what it does.
std::shared_ptr<Engine::Template> Card() {
  return std::make_shared<Engine::Template>("Card", [](Engine::SceneObject& object) {
    const auto& look = Engine::InterfaceTheme::Get();
    const Ui item = Ui(object).Size(264, 100).Background(look.surface, look.radius);
    auto& made = item.Get<ButtonDescription>();
    item.Get<Engine::PressEffect>();
    item.Get<Engine::Button>().onClick.Add([&made] { made.Select(); });
    Thumbnail& picture = Thumbnail::AddTo(item, {44, 44}, 10);
    Ui(picture).At({0, 0.5f}, {10, 0});
    made.thumbnail = &picture;
    // Works on a copy of the label's style, so the copy has to be set back before it counts.
    const auto add = [&](Engine::Label& label, int lines, const Engine::Margins& place) {
      Engine::LabelStyle style = label.Style();
      style.maxLines = lines;
      style.align = Engine::TextAlign::Left;
      style.verticalAlign = Engine::VerticalAlign::Top;
      label.SetStyle(style);
      Ui(label).Fill(place);
      return &label;
    };
    Engine::Label& title = item.AddText("");
    title.SetBold(true);
    // Both texts start at 64: 10 of margin, 44 of picture and 10 of gap. In a card 100 high the
    // title gets 100 - 68 - 8 = 24 and the description 100 - 8 - 34 = 58.
    made.text = add(title, 1, {64, 68, 8, 8});
    Engine::Label& description = item.AddSmallText("");
    description.color = look.mutedText;
    made.description = add(description, 3, {64, 8, 8, 34});
  });
}

// Items that end just at the edge look like all there are, so beside them stands the way to
// the others. It stays there at their end: else the last one would slide under the finger.
class MoreButton final : public Engine::Component {
 public:
  Engine::Ref<Engine::ScrollView> view;
  Engine::Ref<Engine::Button> button;

  // Needs strip.scrollRect to be set already. The button starts hidden, and OnLateUpdate shows it
  // once the widths call for it.
  static void AddTo(ToggleStrip& strip) {
    auto& made = strip.Object().AddComponent<MoreButton>();
    made.view = strip.scrollRect;
    made.button = &Ui(strip).AddIconButton(
        "forward", [&made] { made.ShowMore(); }, Engine::ButtonLook::Normal);
    Ui(*made.button).Hidden();
  }

  // With content 900 wide in a room of 600, `more` is 300 and the button shows. Scrolled to x =
  // -295, only 5 are left, which is within the 8 that don't count, so it stays but can't be
  // pressed. State is set only when it differs, as this runs again and again.
  void OnLateUpdate() override {
    constexpr float hidden = 8;
    const Engine::RectTransform& content = *view->content;
    const float more = content.Width() - Room();
    const bool isLong = more > hidden;
    if (button->Object().IsActive() != isLong) button->Object().SetActive(isLong);
    const bool isMore = content.AnchoredPosition().x + more > hidden;
    if (button->IsInteractable() != isMore) button->SetInteractable(isMore);
  }

 private:
  void ShowMore() const {
    // Scroll positions go from 0 to 1 over the hidden width, so a step of three quarters of the
    // room is divided by it: content 1600 in a room of 400 gives 300 / 1200 = 0.25. The floor of 1
    // keeps the division from zero when everything fits.
    const float way = std::max(view->content->Width() - Room(), 1.0f);
    view->SetHorizontalPosition(std::min(view->NormalizedPosition().x + Room() * 0.75f / way, 1.0f));
  }
  float Room() const { return Engine::RectTransform::Of(view->Object())->Width(); }
};

}  // namespace

std::shared_ptr<Engine::Template> LibraryRow::MakeTemplate(std::shared_ptr<Engine::Template> item) {
  // The item template is captured by value, so it lives as long as the row template that uses it.
  return std::make_shared<Engine::Template>("Library row", [item](Engine::SceneObject& object) {
    const Ui root(object);
    root.Get<Engine::ColumnLayout>();
    root.Spacing(8);
    auto& row = root.Get<LibraryRow>();
    row.title = &root.AddText("");
    row.title->SetBold(true);
    row.strip = &ToggleStrip::AddTo(root, item, StripChoice::Any);
    MoreButton::AddTo(*row.strip);
  });
}

void LibraryRow::Init(const std::string& header, const ToggleStrip::Items& data, int index) {
  title->SetText(header);
  strip->Init(data);
  // The index is fixed here: the event reports the number given to Init, not the row's place among
  // its siblings.
  strip->onSelectionChanged.Add(*this,
                                [this, index](int element) { onRowElementSelectionChanged(index, element); });
}

LibraryUI& LibraryUI::AddTo(const Ui& page, bool descriptions) {
  auto& library = page.Get<LibraryUI>();
  const auto item = descriptions
                        ? Card()
                        : StripItems::Wide(StripItems::Tile({.isReselectable = true, .isOnPage = true}), 112);
  library.nestedScrollRect = LibraryRow::MakeTemplate(item);
  const Ui list = page.AddScrollColumn().Padding({16, 16, 16, 8}).Spacing(20);
  library.content = &list.AddColumn().Spacing(20).Object();
  // A sibling of `content`, not a child, so Clear leaves the placeholders alone.
  const Ui loading = list.AddColumn().Spacing(20).Named("Loading").Hidden();
  for (int row = 0; row < 2; ++row) Kit::AddPlaceholder(loading, 112);
  library.loadingPanel = &loading.Object();
  return library;
}

void LibraryUI::Clear() {
  content->DestroyChildren();
  // AddTo sets no sign, so it may be missing.
  if (emptySign) emptySign->SetActive(true);
}

// The caller's rowIndex comes back unchanged in onLibraryElementSelected. A row hides the empty
// sign even if its data is empty.
LibraryRow& LibraryUI::AddRow(const std::string& header, const ToggleStrip::Items& data, int rowIndex) {
  auto& row = nestedScrollRect->Instantiate<LibraryRow>(content.Get());
  row.Init(header, data, rowIndex);
  row.onRowElementSelectionChanged.Add(
      *this, [this](int rowAt, int element) { onLibraryElementSelected(rowAt, element); });
  if (emptySign) emptySign->SetActive(false);
  return row;
}

void LibraryUIPaged::OnStart() {
  ToggleStrip::Items tabs;
  // These point into `pages`, so fill it before the start: growing it later can move its elements
  // and leave such pointers dangling.
  for (const Page& page : pages) tabs.push_back(&page);
  toggleStrip->Init(tabs);
  toggleStrip->onSelectionChanged.Add(*this, [this](int index) { OnPageSelectionChanged(index); });
}

void LibraryUIPaged::SetPagingVisible(bool visible) {
  toggleStrip->Object().SetActive(visible);
  // A selection below 0 falls back to the first page, so one page is shown even before a tab is
  // chosen.
  OnPageSelectionChanged(visible ? std::max(toggleStrip->CurrentSelection(), 0) : 0);
}

void LibraryUIPaged::OnPageSelectionChanged(int index) {
  for (size_t i = 0; i < pages.size(); ++i) pages[i].page->SetActive(int(i) == index);
}

}  // namespace Kelbo
