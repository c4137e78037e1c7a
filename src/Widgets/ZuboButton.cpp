#include "Widgets/ZuboButton.h"

#include "Engine/Interface/Build.h"
#include "Engine/Text/Strings.h"
#include "Runtime/WorldRaycaster.h"
#include "Widgets/Thumbnail.h"
#include "Widgets/ToggleStrip.h"

namespace Kelbo {

using Engine::RectTransform;

namespace {

// An item that a kind of button cannot do without.
template <class T>
const T& Need(const IDataProvider& data, const char* what) {
  if (const T* found = dynamic_cast<const T*>(&data)) return *found;
  throw Engine::CastError("\"" + data.Title() + "\" has no " + what + ".");
}

}  // namespace

void ZuboButtonBase::Init(int index, const IDataProvider& data, ToggleStrip& strip) {
  _index = index;
  onSelected.Add(strip, [&strip](int i) { strip.OnToggleSelected(i); });
  onDeselected.Add(strip, [&strip](int i) { strip.OnToggleDeselected(i); });
  onLongPress.Add(strip, [&strip](int i) { strip.OnLongPress(i); });
  UpdateContents(data);
}

void ZuboButtonBase::UpdateContents(const IDataProvider& data) {
  if (thumbnail) thumbnail->Load(data.Icon());
  if (text) text->SetText(data.Title());
}

void ZuboButtonBase::LongPress() {
  Select();
  onLongPress(_index);
}

void ZuboButtonDeletable::Init(int index, const IDataProvider& data, ToggleStrip& strip) {
  ZuboButton::Init(index, data, strip);
  if (!deleteButton) return;
  const auto* deletable = dynamic_cast<const IDeletableDataProvider*>(&data);
  deleteButton->Object().SetActive(deletable && deletable->CanDelete());
  onDeleted.Add(strip, [&strip](int i) { strip.OnToggleDeleted(i); });
}

void ButtonDescription::Init(int index, const IDataProvider& data, ToggleStrip& strip) {
  ZuboButton::Init(index, data, strip);
  if (description) description->SetText(Need<IDescriptionDataProvider>(data, "description").Description());
}

// ---- Toggles

void ZuboToggle::Init(int index, const IDataProvider& data, ToggleStrip& strip) {
  ZuboButtonBase::Init(index, data, strip);
  toggle->SetGroup(strip.toggleGroup.Get());
}

void ZuboToggle::Select() { toggle->SetOn(true); }
void ZuboToggle::Deselect() { toggle->SetOn(false); }
void ZuboToggle::SetDisabled() { toggle->SetInteractable(false); }

void ZuboToggle::SelectToggle(bool select) {
  if (select) return onSelected(_index);
  const Engine::ToggleGroup* group = toggle->Group();
  if (!group || group->allowsAllOff) onDeselected(_index);
}

void ZuboToggle::SetOutlineColor(const Engine::Color& color) {
  outline->Object().SetActive(true);
  outline->color = color;
}

void ZuboColorToggle::Init(int index, const IDataProvider& data, ToggleStrip& strip) {
  ZuboToggle::Init(index, data, strip);
  const auto* item = dynamic_cast<const IColorDataProvider*>(&data);
  if (color && item) color->color = item->ItemColor();
}

void OverridableToggle::UpdateContents(const IDataProvider& data) {
  ZuboToggle::UpdateContents(data);
  const bool isOverriden = Need<IOverrideDataProvider>(data, "override").IsOverriden();
  // Players write titles: their signs are no tags.
  const std::string title = Engine::EscapeMarkup(data.Title());
  if (text) text->SetText(isOverriden ? "<s>" + title + "</s>" : title);
}

// ---- Three states

void ThreeStateToggle::Init(int index, const IDataProvider& data, ToggleStrip& strip) {
  ZuboButtonBase::Init(index, data, strip);
  SetState(State::Deselected);
}

void ThreeStateToggle::SetState(State state) {
  _state = state;
  for (const auto& [key, look] : states) look->SetActive(key == state);
}

void ThreeStateToggle::Select() { SetState(_state == State::Selected ? State::Excluded : State::Selected); }

void ThreeStateToggle::OnClicked() {
  SetState(State((int(_state) + 1) % 3));
  (_state == State::Deselected ? onDeselected : onSelected)(_index);
}

// ---- Dragging onto the level

void ZuboDragButton::Init(int index, const IDataProvider& data, ToggleStrip& strip) {
  ZuboButton::Init(index, data, strip);
  _thumbnailTransform = RectTransform::Of(thumbnail->Object());
  _strip = RectTransform::Of(strip.Object());
}

void ZuboDragButton::OnBeforeDrag(const Engine::Pointer& pointer) {
  _scrolled = Object().GetInParents<Engine::ScrollView>();
  if (_scrolled) _scrolled->OnBeforeDrag(pointer);
}

void ZuboDragButton::OnDragBegin(const Engine::Pointer& pointer) {
  const Engine::Vector2 way = pointer.position - pointer.pressPosition;
  const bool isSideways = std::abs(way.x) > std::abs(way.y);
  if (_scrolled && (isSideways ? _scrolled->horizontal : _scrolled->vertical))
    return _scrolled->OnDragBegin(pointer);
  _scrolled = nullptr;
  _thumbnailParent = _thumbnailTransform->Object().Parent();
  _thumbnailTransform->Object().SetParent(&_strip->Object());
  _dragDistance = 0;
  _selected = false;
}

void ZuboDragButton::OnDrag(const Engine::Pointer& pointer) {
  if (_scrolled) return _scrolled->OnDrag(pointer);
  if (_selected || !_thumbnailParent) return;
  Engine::Transform& moved = _thumbnailTransform->GetTransform();
  moved.SetPosition(moved.Position() + Engine::Vector3(pointer.delta));
  _dragDistance += pointer.delta.Length();
  if (_dragDistance <= minDragDistance || !raycaster->RaycastLevel(_thumbnailTransform->ScreenCenter()))
    return;
  _selected = true;
  onSelected(_index);
  PutBack();
}

void ZuboDragButton::OnDragEnd(const Engine::Pointer& pointer) {
  if (_scrolled) _scrolled->OnDragEnd(pointer);
  _scrolled = nullptr;
  PutBack();
}

void ZuboDragButton::PutBack() {
  const auto parent = std::exchange(_thumbnailParent, nullptr);
  if (!parent || !_thumbnailTransform) return;
  _thumbnailTransform->Object().SetParent(parent.Get());
  _thumbnailTransform->SetAnchoredPosition({});
}

}  // namespace Kelbo
