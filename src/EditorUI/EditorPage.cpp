#include "EditorUI/EditorPage.h"

#include "Engine/Interface/RectTransform.h"
#include "Engine/Interface/ScrollView.h"
#include "Engine/Scene/SceneObject.h"
#include "Widgets/ZuboButton.h"

namespace Kelbo {

void EditorPage::ShowPage(const ToggleStrip::Items* uiData, int initialSelection) {
  Object().SetActive(true);
  if (uiData) LoadData(*uiData, initialSelection);
}

Engine::Routine EditorPage::ScrollToSelection() {
  co_await Engine::Wait::Frame();
  co_await Engine::Wait::EndOfFrame();
  const int index = strip->CurrentSelection();
  if (index >= 0)
    strip->scrollRect->ScrollTo(*Engine::RectTransform::Of(strip->Buttons().at(size_t(index))->Object()));
}

void EditorPage::Hide() { Object().SetActive(false); }

}  // namespace Kelbo
