#include "EditorUI/EditorPanel.h"

#include <algorithm>

#include "Engine/Core/Errors.h"
#include "Engine/Scene/SceneObject.h"
#include "Foundation/ObjectID.h"
#include "Widgets/UiAnimation.h"

namespace Kelbo {
namespace {

int IndexOf(const std::vector<Engine::Ref<EditorPage>>& pages, const ObjectID* id) {
  const auto found = std::ranges::find_if(pages, [&](const auto& page) { return page->id.get() == id; });
  return id && found != pages.end() ? int(found - pages.begin()) : -1;
}

}  // namespace

EditorPage* EditorPanel::GetPage(const ObjectID& id) const {
  const int index = IndexOf(pages, &id);
  return index < 0 ? nullptr : pages[size_t(index)].Get();
}

void EditorPanel::ShowPage(const ObjectID& id, const ToggleStrip::Items* uiData, int initialSelection) {
  EditorPage* page = GetPage(id);
  if (!page) throw Engine::MissingKeyError("This panel has no page \"" + id.displayName + "\".");
  Clear();
  if (!Object().IsActive() || (uiAnimation && uiAnimation->IsHiding())) Show();
  _currentPage = page;
  page->ShowPage(uiData, initialSelection);
  // What the page selects while it loads is no choice of the player.
  if (page->strip) Listen(*page->strip);
  if (!navigation) return;
  const int tab = IndexOf(navigationPages, &id);
  navigation->Object().SetActive(tab >= 0);
  if (tab >= 0) navigation->Select(tab);
}

void EditorPanel::Listen(ToggleStrip& strip) {
  strip.onSelectionChanged.Add(*this, [this](int index) { onPageSelectionChanged(index); });
  strip.onToggleDeselected.Add(*this, [this](int index) { onPageDeselected(index); });
  strip.onToggleDeleted.Add(*this, [this](int index) { onPageElementDeleted(index); });
}

void EditorPanel::Clear() {
  if (!_currentPage) return;
  if (ToggleStrip* strip = _currentPage->strip.Get()) {
    strip->onSelectionChanged.Remove(*this);
    strip->onToggleDeselected.Remove(*this);
    strip->onToggleDeleted.Remove(*this);
  }
  _currentPage->Hide();
}

void EditorPanel::Show() {
  RefreshNavigation(nullptr);
  Object().SetActive(true);
  if (uiAnimation) uiAnimation->Show();
}

void EditorPanel::Hide() {
  if (!uiAnimation) return HideImmediately();
  uiAnimation->Hide([this] { HideImmediately(); });
}

void EditorPanel::HideImmediately() {
  Clear();
  for (const auto& page : pages) page->Hide();
  Object().SetActive(false);
}

void EditorPanel::RefreshNavigation(const ObjectID* id) {
  if (!navigation) return;
  std::vector<PageData> tabs(navigationPages.size());
  ToggleStrip::Items items;
  for (size_t i = 0; i < tabs.size(); ++i) {
    tabs[i].title = navigationPages[i]->id->displayName;
    tabs[i].icon = ThumbnailData(navigationPages[i]->icon);
    items.push_back(&tabs[i]);
  }
  navigation->Init(items);
  if (!tabs.empty()) navigation->Select(std::max(IndexOf(navigationPages, id), 0));
}

void EditorPanel::OnNavigationChanged(int index) { onPageSelected(*navigationPages.at(size_t(index))); }

}  // namespace Kelbo
