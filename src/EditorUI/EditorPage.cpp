#include "EditorUI/EditorPage.h"

#include <algorithm>

#include "Engine/Interface/RectTransform.h"
#include "Engine/Interface/ScrollView.h"
#include "Engine/Scene/SceneObject.h"
#include "Widgets/ZuboButton.h"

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

Engine::Routine EditorPage::ScrollToSelection() {
  co_await Engine::Wait::Frame();
  co_await Engine::Wait::EndOfFrame();
  const int index = strip->CurrentSelection();
  if (index >= 0)
    strip->scrollRect->ScrollTo(*Engine::RectTransform::Of(strip->Buttons().at(size_t(index))->Object()));
}

Engine::Routine EditorPage::ScrollBack(float position) {
  co_await Engine::Wait::Frame();
  strip->scrollRect->SetHorizontalPosition(position);
}

void EditorPage::Hide() { Object().SetActive(false); }

}  // namespace Kelbo
