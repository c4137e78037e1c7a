#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "Engine/Core/Event.h"
#include "Engine/Core/Task.h"
#include "Engine/Math/Color.h"
#include "Engine/Scene/Component.h"
#include "Engine/Scene/Template.h"
#include "Foundation/IDataProvider.h"

namespace Engine {
class RectTransform;
class ScrollView;
class ToggleGroup;
class Ui;
}  // namespace Engine

namespace Kelbo {

class ZuboButtonBase;

// How many items of a strip can be chosen at a time.
enum class StripChoice { One, OneOrNone, Any };

// Makes a button for each item, and tells which of them is chosen, given up, deleted
// or held, by its index:
//
//   ToggleStrip& strip = ToggleStrip::AddTo(page, StripItems::Tile(), StripChoice::One);
//   strip.onSelectionChanged.Add(*this, [this](int index) { Pick(index); });
//   strip.Init(entities);
class ToggleStrip : public Engine::Component {
 public:
  using Items = std::vector<const IDataProvider*>;

  // A row that scrolls sideways, as high as its items.
  static ToggleStrip& AddTo(const Engine::Ui& parent, std::shared_ptr<Engine::Template> item,
                            StripChoice choice = StripChoice::One);

  // In any container that lays out its children: a grid, a column.
  static ToggleStrip& In(const Engine::Ui& container, std::shared_ptr<Engine::Template> item,
                         StripChoice choice = StripChoice::One);

  // ---- Set by the scene
  std::shared_ptr<Engine::Template> prefab;
  Engine::Ref<Engine::ToggleGroup> toggleGroup;  // absent: any number can be on
  Engine::Ref<Engine::RectTransform> content;
  Engine::Ref<Engine::ScrollView> scrollRect;  // for `MoveTo`

  Engine::Event<int> onSelectionChanged, onToggleDeselected, onToggleDeleted, onLongPress;

  // Takes any list of pointers to items; they are read now and not kept.
  template <class List>
  void Init(const List& list) {
    Items items;
    for (const auto& item : list) items.push_back(&*item);
    Fill(items);
  }
  // For a row that is filled again and again, and scrolls. It stays where it is, unless something else
  // is chosen in it (-1: nothing), or it tells of another subject: then it begins there. What is
  // chosen when it opens is in sight, too, and stays there when others come before it.
  void Refill(const Items& items, int chosen, std::string subject = "");
  void Clear();

  const std::vector<Engine::Ref<ZuboButtonBase>>& Buttons() const { return _buttons; }
  int CurrentSelection() const { return _currentSelection; }
  // Throws for an index without a button.
  void Select(int index);
  // Forgets the selection; the buttons stay as they are.
  void Deselect() { _currentSelection = -1; }
  // Takes it back on the button as well, where all may be off.
  void ClearSelection();
  // Scrolls to this child.
  virtual void MoveTo(int childIndex);

  // ---- For the buttons
  void OnToggleSelected(int index);
  void OnToggleDeselected(int index);
  void OnToggleDeleted(int index) { onToggleDeleted(index); }
  void OnLongPress(int index) { onLongPress(index); }

  void OnDisabled() override { _titles.clear(); }

 protected:
  virtual void Fill(const Items& items);
  void AddButton(const Engine::Template& item, const IDataProvider& data);

 private:
  bool IsReselectable() const;
  // None where nothing is chosen, or the strip was closed.
  std::optional<std::string> ChosenTitle() const;
  const Engine::RectTransform& ChosenPlace() const;
  bool IsChosenSeen() const;
  Engine::Task<> MoveAfterLayout(int childIndex);

  std::vector<Engine::Ref<ZuboButtonBase>> _buttons;
  std::vector<std::string> _titles;  // of the buttons, since the strip opened
  std::optional<std::string> _subject;
  int _currentSelection = -1;
};

// Its first item stands beside what scrolls.
class AnchoredToggleStrip final : public ToggleStrip {
 public:
  static AnchoredToggleStrip& AddTo(const Engine::Ui& parent, std::shared_ptr<Engine::Template> item,
                                    StripChoice choice = StripChoice::OneOrNone);

  Engine::Ref<Engine::RectTransform> anchoredContainer;

  void MoveTo(int childIndex) override { ToggleStrip::MoveTo(childIndex - 1); }

 protected:
  void Fill(const Items& items) override;
};

// An item that may bring a button of its own; null: the strip's.
class ITokenItem {
 public:
  virtual ~ITokenItem() = default;
  virtual std::shared_ptr<Engine::Template> ButtonTemplate() const = 0;
};

// Each of its items must be an `ITokenItem`.
class TokenToggleStrip final : public ToggleStrip {
 public:
  void SetOutlineColor(const Engine::Color& color);

 protected:
  void Fill(const Items& items) override;
};

// A fixed row of buttons, one of which is chosen: a tab bar.
class SimpleToggleStrip final : public Engine::Component {
 public:
  std::vector<Engine::Ref<ZuboButtonBase>> toggles;
  Engine::Ref<Engine::ToggleGroup> toggleGroup;
  Engine::Ref<Engine::RectTransform> content;
  Engine::Event<int> onToggleSelected;

  // Behind the others; from here on it reports to this.
  void Add(ZuboButtonBase& button);

  int CurrentSelection() const { return _currentSelection; }
  // Silent.
  void Select(int index);
  void OnToggleSelected(int index);

 private:
  int _currentSelection = -1;
};

// ---- Items for what has no class of its own

class ToggleData final : public IDataProvider {
 public:
  explicit ToggleData(std::string title) : _title(std::move(title)) {}
  ToggleData(std::string title, std::shared_ptr<Engine::Sprite> sprite)
      : _title(std::move(title)), _icon(std::move(sprite)) {}
  ToggleData(std::string title, std::string assetGuid, std::string gameGuid, ThumbnailType type)
      : _title(std::move(title)), _icon(std::move(assetGuid), std::move(gameGuid), type) {}

  std::string Title() const override { return _title; }
  ThumbnailData Icon() const override { return _icon; }

 private:
  std::string _title;
  ThumbnailData _icon;
};

class ColorDataProvider final : public IDataProvider, public IColorDataProvider {
 public:
  ColorDataProvider() = default;
  ColorDataProvider(std::string itemTitle, const Engine::Color& itemColor)
      : title(std::move(itemTitle)), color(itemColor) {}

  std::string title;
  Engine::Color color;

  std::string Title() const override { return title; }
  Engine::Color ItemColor() const override { return color; }
};

}  // namespace Kelbo
