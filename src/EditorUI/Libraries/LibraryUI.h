#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "Engine/Core/Event.h"
#include "Engine/Scene/Component.h"
#include "Foundation/IDataProvider.h"
#include "Widgets/ToggleStrip.h"

namespace Engine {
class Label;
class Ui;
}  // namespace Engine

namespace Kelbo {

// A titled row of items that scrolls sideways.
class LibraryRow final : public Engine::Component {
 public:
  static std::shared_ptr<Engine::Template> MakeTemplate(std::shared_ptr<Engine::Template> item);

  Engine::Ref<Engine::Label> title;
  Engine::Ref<ToggleStrip> strip;
  Engine::Event<int, int> onRowElementSelectionChanged;  // row, element

  void Init(const std::string& header, const ToggleStrip::Items& data, int index);
};

// What a library offers, by category. It knows only rows and places in them.
class LibraryUI : public Engine::Component {
 public:
  // Rows of tiles; with `descriptions` of cards that say what an item does.
  static LibraryUI& AddTo(const Engine::Ui& page, bool descriptions = false);

  // ---- Set by the scene
  std::shared_ptr<Engine::Template> nestedScrollRect;  // a row
  Engine::Ref<Engine::SceneObject> content;
  Engine::Ref<Engine::SceneObject> emptySign;  // shown while there are no rows
  Engine::Ref<Engine::SceneObject> loadingPanel;

  Engine::Event<int, int> onLibraryElementSelected;  // row, element

  void Clear();
  // More rows will come.
  void ShowLoader() const { loadingPanel->SetActive(true); }
  void HideLoader() const { loadingPanel->SetActive(false); }
  LibraryRow& AddRow(const std::string& header, const ToggleStrip::Items& data, int rowIndex);
  template <class List>
  LibraryRow& AddList(const std::string& header, const List& list, int rowIndex) {
    ToggleStrip::Items items;
    for (const auto& item : list) items.push_back(&*item);
    return AddRow(header, items, rowIndex);
  }
};

// A library whose content is split into pages behind tabs.
class LibraryUIPaged final : public LibraryUI {
 public:
  struct Page final : IDataProvider {
    Page(std::string text, Engine::SceneObject& shown) : title(std::move(text)), page(&shown) {}
    std::string title;
    Engine::Ref<Engine::SceneObject> page;
    ThumbnailData icon;

    std::string Title() const override { return title; }
    ThumbnailData Icon() const override { return icon; }
  };

  // ---- Set by the scene
  Engine::Ref<ToggleStrip> toggleStrip;
  std::vector<Page> pages;

  // Without its tabs it shows the first page.
  void SetPagingVisible(bool visible);
  void OnStart() override;

 private:
  void OnPageSelectionChanged(int index);
};

}  // namespace Kelbo
