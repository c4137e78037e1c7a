#pragma once

#include <memory>
#include <vector>

#include "EditorUI/EditorPage.h"
#include "Engine/Core/Event.h"

namespace Kelbo {

class UiAnimation;

// A frame that shows one of its pages at a time, with tabs for some of them.
class EditorPanel final : public Engine::Component {
 public:
  // A tab.
  class PageData final : public IDataProvider {
   public:
    std::string title;
    ThumbnailData icon;
    std::string Title() const override { return title; }
    ThumbnailData Icon() const override { return icon; }
  };

  // ---- Set by the scene
  Engine::Ref<ToggleStrip> navigation;  // optional
  std::vector<Engine::Ref<EditorPage>> pages;
  std::vector<Engine::Ref<EditorPage>> navigationPages;  // those with a tab, in its order
  Engine::Ref<UiAnimation> uiAnimation;                  // optional

  Engine::Event<EditorPage&> onPageSelected;  // by its tab
  // From the strip of the current page.
  Engine::Event<int> onPageSelectionChanged, onPageDeselected, onPageElementDeleted;

  // Also while the panel is hidden. Null before the first.
  EditorPage* CurrentPage() const { return _currentPage.Get(); }
  bool HasPage(const ObjectID& id) const { return GetPage(id) != nullptr; }
  EditorPage* GetPage(const ObjectID& id) const;

  // A page that is shown already begins anew. Throws for one of another panel.
  void ShowPage(const ObjectID& id, const ToggleStrip::Items* uiData = nullptr, int initialSelection = -1);
  void Show();
  void Hide();
  void HideImmediately();
  // Makes the tabs anew. A page without a tab, or none, lights the first.
  void RefreshNavigation(const ObjectID* id);
  void OnNavigationChanged(int index);

 private:
  void Clear();
  void Listen(ToggleStrip& strip);

  Engine::Ref<EditorPage> _currentPage;
};

}  // namespace Kelbo
