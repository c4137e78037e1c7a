#pragma once

#include <memory>

#include "Engine/Core/Event.h"
#include "Engine/Core/OrderedMap.h"
#include "Engine/Interface/Pointer.h"
#include "Engine/Math/Color.h"
#include "Foundation/IDataProvider.h"

namespace Engine {
class Button;
class Image;
class Label;
class RectTransform;
class RichLabel;
class ScrollView;
class Toggle;
}  // namespace Engine

// The buttons of item strips. They show an item's title and picture, know nothing
// of what it is, and report their place in the strip.
namespace Kelbo {

class Thumbnail;
class ToggleStrip;
class WorldRaycaster;

class ZuboButtonBase : public Engine::Component {
 public:
  // Both optional.
  Engine::Ref<Engine::Label> text;
  Engine::Ref<Thumbnail> thumbnail;
  Engine::Event<int> onSelected, onDeselected, onLongPress;

  int Index() const { return _index; }
  // For buttons that stand in no `ToggleStrip`.
  void SetIndex(int index) { _index = index; }
  // Whether choosing the chosen one again counts.
  virtual bool IsReselectable() const = 0;
  virtual void Init(int index, const IDataProvider& data, ToggleStrip& strip);
  virtual void UpdateContents(const IDataProvider& data);
  virtual void Select() { onSelected(_index); }
  virtual void Deselect() {}
  virtual void LongPress();
  virtual void SetDisabled() {}

 protected:
  int _index = -1;
};

class ZuboButton : public ZuboButtonBase {
 public:
  bool IsReselectable() const override { return true; }
};

// Has a bin where the item can be deleted.
class ZuboButtonDeletable final : public ZuboButton {
 public:
  Engine::Ref<Engine::Button> deleteButton;
  Engine::Event<int> onDeleted;

  void Init(int index, const IDataProvider& data, ToggleStrip& strip) override;
  void Delete() { onDeleted(_index); }
};

// Says what the item does.
class ButtonDescription final : public ZuboButton {
 public:
  Engine::Ref<Engine::Label> description;
  void Init(int index, const IDataProvider& data, ToggleStrip& strip) override;
};

// Stays on while its item is chosen.
class ZuboToggle : public ZuboButtonBase {
 public:
  Engine::Ref<Engine::Toggle> toggle;
  Engine::Ref<Engine::Image> outline;
  bool isReselectable = false;

  bool IsReselectable() const override { return isReselectable; }
  void Init(int index, const IDataProvider& data, ToggleStrip& strip) override;
  void Select() override;
  void Deselect() override;
  void SetDisabled() override;
  // The toggle has changed.
  void SelectToggle(bool select);
  void SetOutlineColor(const Engine::Color& color);
};

class ZuboColorToggle final : public ZuboToggle {
 public:
  Engine::Ref<Engine::Image> color;
  void Init(int index, const IDataProvider& data, ToggleStrip& strip) override;
};

// Strikes out what is overridden.
class OverridableToggle final : public ZuboToggle {
 public:
  bool IsReselectable() const override { return true; }
  void UpdateContents(const IDataProvider& data) override;
};

// Wanted, unwanted, or neither.
class ThreeStateToggle final : public ZuboButtonBase {
 public:
  enum class State { Deselected, Selected, Excluded };

  Engine::OrderedMap<State, Engine::Ref<Engine::SceneObject>> states;  // what shows in each

  State GetState() const { return _state; }
  void SetState(State state);
  void OnClicked();

  bool IsReselectable() const override { return true; }
  void Init(int index, const IDataProvider& data, ToggleStrip& strip) override;
  void Select() override;
  void Deselect() override { SetState(State::Deselected); }

 private:
  State _state = State::Deselected;
};

// Its picture can be dragged onto the level, which selects it there. Drags along the
// strip scroll it.
class ZuboDragButton final : public ZuboButton, public Engine::DragHandler {
 public:
  std::shared_ptr<WorldRaycaster> raycaster;
  float minDragDistance = 60;  // pixels, along the finger's way

  void Init(int index, const IDataProvider& data, ToggleStrip& strip) override;

  void OnBeforeDrag(const Engine::Pointer& pointer) override;
  void OnDragBegin(const Engine::Pointer& pointer) override;
  void OnDrag(const Engine::Pointer& pointer) override;
  void OnDragEnd(const Engine::Pointer& pointer) override;
  void OnDisabled() override { PutBack(); }

 private:
  void PutBack();

  Engine::Ref<Engine::RectTransform> _thumbnailTransform, _strip;
  Engine::Ref<Engine::SceneObject> _thumbnailParent;
  Engine::Ref<Engine::ScrollView> _scrolled;  // it has this drag
  bool _selected = false;
  float _dragDistance = 0;
};

}  // namespace Kelbo
