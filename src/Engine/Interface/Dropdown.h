#pragma once

#include <string>
#include <vector>

#include "Engine/Interface/Control.h"

namespace Engine {

class Label;

// One of several texts. A tap opens the list over everything else.
class Dropdown final : public Control, public ClickHandler {
 public:
  Ref<Label> label;
  // Shown while nothing is chosen.
  std::string emptyText;

  const std::vector<std::string>& Options() const { return _options; }
  // Silent; a choice that is no longer there becomes -1.
  void SetOptions(std::vector<std::string> options);

  // -1: nothing.
  int Index() const { return _index; }
  void SetIndex(int index) { Set(index, true); }
  void SetIndexSilently(int index) { Set(index, false); }
  Event<int> onChanged;

  void Open();
  void Close();
  bool IsOpen() const { return bool(_list); }

  void OnPointerClick(const Pointer&) override;
  void OnCreated() override { ShowValue(); }
  void OnDisabled() override;

 private:
  void Set(int index, bool loud);
  void ShowValue();

  std::vector<std::string> _options;
  int _index = -1;
  Ref<SceneObject> _list;
};

}  // namespace Engine
