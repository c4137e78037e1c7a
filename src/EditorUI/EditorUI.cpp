#include "EditorUI/EditorUI.h"

#include <algorithm>

#include "EditorUI/EditorPanel.h"
#include "Engine/Core/Errors.h"
#include "Foundation/ObjectID.h"

namespace Kelbo {

void EditorUI::ShowPage(const ObjectID& pageId) {
  EditorPanel* panel = GetPanel(pageId);
  if (panel && panel != _currentPanel.Get()) {
    const auto last = std::find_if(_panelStack.rbegin(), _panelStack.rend(),
                                   [&](const PanelStackElement& element) { return element.panel == panel; });
    if (last != _panelStack.rend())
      _panelStack.erase(last.base() - 1, _panelStack.end());
    else if (_currentPanel)
      _panelStack.push_back({_currentPanel, CurrentPageId()});
  }
  ShowPageDirect(pageId);
}

void EditorUI::ShowPageDirect(const ObjectID& pageId) {
  EditorPanel* panel = GetPanel(pageId);
  if (!panel) throw Engine::MissingKeyError("The editor has no page \"" + pageId.displayName + "\".");
  if (panel != _currentPanel.Get()) {
    if (_currentPanel) _currentPanel->HideImmediately();
    _currentPanel = panel;
  }
  panel->ShowPage(pageId);
  onPageChanged();
}

void EditorUI::Back() {
  if (_panelStack.empty()) return;
  const auto target = _panelStack.back().pageId;
  _panelStack.pop_back();
  if (target) ShowPageDirect(*target);
}

EditorPanel* EditorUI::GetPanel(const ObjectID& pageId) const {
  for (const auto& panel : panels)
    if (panel->HasPage(pageId)) return panel.Get();
  return nullptr;
}

EditorPage* EditorUI::GetPage(const ObjectID& pageId) const {
  const EditorPanel* panel = GetPanel(pageId);
  return panel ? panel->GetPage(pageId) : nullptr;
}

std::shared_ptr<ObjectID> EditorUI::CurrentPageId() const {
  const EditorPage* page = _currentPanel ? _currentPanel->CurrentPage() : nullptr;
  return page ? page->id : nullptr;
}

void EditorUI::RefreshNavigation(const ObjectID* pageId) {
  if (_currentPanel) _currentPanel->RefreshNavigation(pageId);
}

void EditorUI::Clear() {
  for (const auto& panel : panels) panel->HideImmediately();
  _currentPanel = nullptr;
}

}  // namespace Kelbo
