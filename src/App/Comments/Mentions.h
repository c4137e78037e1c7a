#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Scene/Component.h"
#include "Storage/UserData.h"

namespace Engine {
class Button;
class Label;
class Template;
class TextField;
}  // namespace Engine

// Writing a comment that speaks to others: "@name" tells them.
namespace Kelbo {

class MentionsElement final : public Engine::Component {
 public:
  Engine::Ref<Engine::Label> textfield;

  void Initialize(std::string username, std::function<void(const std::string&)> onClicked);
  void OnClicked() const { _onClickedCallback(_text); }

 private:
  std::string _text;
  std::function<void(const std::string&)> _onClickedCallback;
};

// Offers names while one is typed.
class MentionsUI final : public Engine::Component {
 public:
  // The text with the chosen name, and where one goes on to write.
  using Replaced = std::function<void(const std::string& text, int end)>;

  std::shared_ptr<Engine::Template> prefab;
  Engine::Ref<Engine::SceneObject> container;

  void Initialize(Replaced onReplaced) { _onMentionReplacedCallback = std::move(onReplaced); }
  // Each user once; those without a name cannot be spoken to.
  void SetMentionsPool(const std::vector<UserData>& users);
  void HandleTextUpdate(std::string text, int caret);
  // Whoever the text speaks to, each once.
  std::vector<std::string> GetMentionedUserIds() const;
  void Show(const std::vector<std::string>& names);
  void Hide();
  void OnMentionClicked(const std::string& name);

 private:
  // In bytes, with the at sign.
  struct Mention {
    size_t start = 0, size = 0;
  };
  static Mention FindMention(std::string_view text, size_t from);
  const UserData* FindUser(std::string name) const;  // null where nobody has it

  std::vector<Engine::Ref<MentionsElement>> _mentions;
  Mention _currentMention;
  std::vector<UserData> _allMentions;
  Replaced _onMentionReplacedCallback;
  std::string _currentText;
};

class CommentsInput final : public Engine::Component {
 public:
  using Submitted = std::function<void(const std::string& text, const std::vector<std::string>& mentioned)>;

  Engine::Ref<MentionsUI> mentions;
  Engine::Ref<Engine::TextField> textInput;
  Engine::Ref<Engine::Button> sendButton;

  void Initialize(Submitted onSubmitted);
  void SetMentionsPool(const std::vector<UserData>& users) { mentions->SetMentionsPool(users); }
  void Clear();
  // What was sent but did not arrive, before what was written since.
  void PutBack(const std::string& text);
  void Send();

 private:
  void OnInputTextChanged(const std::string& text);
  Submitted _onSubmittedCallback;
};

}  // namespace Kelbo
