#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "Engine/Core/Event.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class TextField;
class Ui;
}  // namespace Engine

namespace Kelbo {

class RuntimeLibrary;
class Tags;
class ToggleStrip;

// Edits a tag query with a button for each tag that the game knows. The value is
// its owner's: the input asks for a copy and hands changed ones back.
class TagsInput final : public Engine::Component {
 public:
  using Value = std::shared_ptr<Tags>;

  std::shared_ptr<RuntimeLibrary> runtimeLibrary;
  Engine::Ref<ToggleStrip> strip;
  Engine::Ref<Engine::SceneObject> inputObject;  // holds the field for a new tag
  Engine::Ref<Engine::TextField> inputText;
  std::string newEventIDLabel = "+ new";  // the last button, which opens it
  bool isExclusionAllowed = true;         // by a second tap
  Engine::Event<const Value&> onValuesUpdated;

  static TagsInput& AddTo(const Engine::Ui& parent, bool isExclusionAllowed = true);

  void Initialize(std::function<Value()> getValuesCallback);
  void RefreshTagsList();
  // Of all rules and entities, each once.
  std::vector<std::string> FetchAllTags() const;
  void SelectItem(int index);
  void DeselectItem(int index);
  void OnNewTagValueSet(const std::string& value) { _newTagValue = value; }
  void AddNewTag();

 private:
  void ToggleNewTag();
  bool IsLast(int index) const { return index + 1 == int(_tags.size()); }

  std::vector<std::string> _tags;
  std::string _newTagValue;
  std::function<Value()> _getValuesCallback;
  // What the list itself chooses is no news.
  bool _isRefreshing = false;
};

}  // namespace Kelbo
