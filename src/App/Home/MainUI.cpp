#include "App/Home/MainUI.h"

#include "Database/CurrentUser.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Interface/Graphic.h"
#include "Engine/Scene/SceneObject.h"
#include "Foundation/ObjectID.h"
#include "Widgets/HomeState.h"
#include "Widgets/ToggleStrip.h"
#include "Widgets/UiAnimation.h"

namespace Kelbo {

// ---- A page

void MainUIPage::SetVisibility(bool visible) {
  if (Object().IsActive() == visible) {
    // It may be on its way out.
    if (visible && animation && animation->IsHiding()) animation->Show();
    return;
  }
  if (visible)
    Show();
  else
    Hide();
}

void MainUIPage::Show() {
  if (Object().IsActive()) return;
  Object().SetActive(true);
  if (animation) animation->Show();
}

void MainUIPage::Hide() {
  if (!Object().IsActive()) return;
  if (animation)
    animation->Hide([this] { Object().SetActive(false); });
  else
    Object().SetActive(false);
}

void MainUIPage::SetVisibilityImmediate(bool visible) {
  if (Object().IsActive() != visible) Object().SetActive(visible);
}

void MainTabBarColorControl::SetColorIndex(int index) {
  for (const auto& graphic : graphics) graphic->color = colors.at(size_t(index));
}

// ---- The main pages

void MainUI::OnStart() { ShowRemembered().Detach(); }

Engine::Task<> MainUI::ShowRemembered() {
  const Engine::Task<> signedIn = _currentUser->SignedIn();
  co_await signedIn;
  ShowPage(_data->GetPageForPanel(pageId, startIndex));
}

void MainUI::ShowPage(int index) {
  for (size_t i = 0; i < pages.size(); ++i) pages[i]->SetVisibility(int(i) == index);
  navigation->Select(index);
  colorControl->SetColorIndex(index);
  _data->SetPageForPanel(pageId, index);
}

// ---- Pages within a page

void MainUIPanel::OnStart() {
  if (navigation) {
    std::vector<ToggleData> titles;
    for (const auto& page : pages) titles.emplace_back(page->id->displayName);
    std::vector<const ToggleData*> items;
    for (const ToggleData& title : titles) items.push_back(&title);
    navigation->Init(items);
    navigation->onSelectionChanged.Add(*this, [this](int index) { ShowPage(index); });
  }
  ShowPageImmediate(data ? data->GetPageForPanel(panelPage->id, startIndex) : 0);
}

void MainUIPanel::ShowPage(int index, bool immediate) {
  for (size_t i = 0; i < pages.size(); ++i)
    if (immediate)
      pages[i]->SetVisibilityImmediate(int(i) == index);
    else
      pages[i]->SetVisibility(int(i) == index);
  if (data) data->SetPageForPanel(panelPage->id, index);
  if (index >= 0 && navigation && navigation->CurrentSelection() != index) navigation->Select(index);
}

void MainUIPanel::ShowPage(const std::shared_ptr<ObjectID>& id) {
  for (size_t i = 0; i < pages.size(); ++i)
    if (pages[i]->id == id) return ShowPage(int(i));
  Engine::Log::Error("Attempting to show an missing page " + id->displayName, this);
}

}  // namespace Kelbo
