#include "Engine/Interface/Toggle.h"

#include <algorithm>

#include "Engine/Core/App.h"
#include "Engine/Interface/ButtonTaps.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {

void Toggle::Set(bool on, bool loud) {
  if (on == _isOn) return;
  _isOn = on;
  Ref<Toggle> self = this;
  if (ToggleGroup* group = Group(); group && !IsDying()) {
    if (!on && IsLive() && !group->allowsAllOff && !group->Current()) _isOn = true;
    if (_isOn) group->SetOthersOff(*this, loud);
  }
  // A listener of the others may have ended this one.
  if (!self) return;
  ShowValue();
  if (loud && !IsDying()) onChanged(_isOn);
}

void Toggle::ShowValue() {
  if (onLook) onLook->SetActive(_isOn);
  if (offLook) offLook->SetActive(!_isOn);
}

void Toggle::SetGroup(ToggleGroup* group) {
  if (_group) std::erase_if(_group->_toggles, [&](const Ref<Toggle>& each) { return !each || each == this; });
  _group = group;
  if (!group) return;
  group->_toggles.push_back(this);
  if (_isOn && IsLive()) group->SetOthersOff(*this, true);
}

void Toggle::OnPointerClick(const Pointer&) {
  if (!IsInteractable()) return;
  if (const auto* taps = App::Current().FindSystem<ButtonTaps>(); taps && onChanged.Count() > 0)
    taps->onTap();
  SetOn(!_isOn);
}

void Toggle::OnEnabled() {
  Control::OnEnabled();
  // Another one may have been switched on while this one was hidden.
  if (_isOn && _group) _group->SetOthersOff(*this, true);
}

std::vector<Toggle*> ToggleGroup::Toggles() const {
  std::vector<Toggle*> toggles;
  for (const auto& toggle : _toggles)
    if (toggle && toggle->IsLive()) toggles.push_back(toggle.Get());
  return toggles;
}

Toggle* ToggleGroup::Current() const {
  for (Toggle* toggle : Toggles())
    if (toggle->IsOn()) return toggle;
  return nullptr;
}

// Hidden toggles are a group of their own: when their page comes back, only the last
// choice is on.
void ToggleGroup::SetOthersOff(const Toggle& chosen, bool loud) {
  std::vector<Ref<Toggle>> toggles(_toggles);
  for (const auto& toggle : toggles)
    if (toggle && toggle != &chosen && !toggle->IsDying() && toggle->IsLive() == chosen.IsLive())
      toggle->Set(false, loud);
}

}  // namespace Engine
