#pragma once

#include <vector>

#include "Engine/Interface/Control.h"

namespace Engine {

class ToggleGroup;

// On or off. Some of its looks show only while it is on.
class Toggle final : public Control, public ClickHandler {
 public:
  bool IsOn() const { return _isOn; }
  // Nothing happens if the value is the same. In a group that needs one on, the
  // last one stays on, and says so again: that is how a chosen item is chosen
  // once more.
  void SetOn(bool on) { Set(on, true); }
  // The same without any event, of others in the group as well.
  void SetOnSilently(bool on) { Set(on, false); }
  Event<bool> onChanged;

  ToggleGroup* Group() const { return _group.Get(); }
  // If it is on, the others go off.
  void SetGroup(ToggleGroup* group);

  // Shown while it is on, and while it is off.
  Ref<SceneObject> onLook, offLook;
  void ShowValue();

  void OnPointerClick(const Pointer&) override;
  void OnCreated() override { ShowValue(); }
  void OnEnabled() override;

 private:
  friend class ToggleGroup;
  void Set(bool on, bool loud);

  Ref<ToggleGroup> _group;
  bool _isOn = false;
};

// At most one of its toggles is on. Toggles that are hidden or being destroyed
// don't belong to it.
class ToggleGroup final : public Component {
 public:
  // Off: a toggle that is on can't be tapped off.
  bool allowsAllOff = false;

  std::vector<Toggle*> Toggles() const;
  // Null if all are off.
  Toggle* Current() const;

 private:
  friend class Toggle;
  void SetOthersOff(const Toggle& toggle, bool loud);

  std::vector<Ref<Toggle>> _toggles;
};

}  // namespace Engine
