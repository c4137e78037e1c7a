#include "EditorUI/EditorPage.h"

#include <algorithm>

#include "Engine/Scene/SceneObject.h"

namespace Kelbo {

void EditorPage::ShowPage(const ToggleStrip::Items* uiData, int initialSelection) {
  Object().SetActive(true);
  if (uiData) LoadData(*uiData, initialSelection);
}

void EditorPage::LoadData(const ToggleStrip::Items& uiData, int initialSelection) {
  strip->Init(uiData);
  if (initialSelection >= 0 && initialSelection < int(uiData.size())) strip->Select(initialSelection);
  StartRoutine(ScrollTo(std::max(initialSelection, 0)));
}

Engine::Routine EditorPage::ScrollTo(int index) {
  co_await Engine::Wait::Frame();
  if (strip && strip->scrollRect) strip->MoveTo(index);
}

void EditorPage::Hide() { Object().SetActive(false); }

}  // namespace Kelbo
