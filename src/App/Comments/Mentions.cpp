#include "App/Comments/Mentions.h"

#include <algorithm>

#include "Engine/Core/App.h"
#include "Engine/Input/Input.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/TextField.h"
#include "Engine/Scene/SceneObject.h"
#include "Engine/Scene/Template.h"
#include "Engine/Text/Compare.h"
#include "Engine/Text/Strings.h"
#include "Engine/Text/Utf.h"

namespace Kelbo {

void MentionsElement::Initialize(std::string username, std::function<void(const std::string&)> onClicked) {
  textfield->SetText("@" + username);
  _text = std::move(username);
  _onClickedCallback = std::move(onClicked);
}

// ---- Names

void MentionsUI::SetMentionsPool(const std::vector<UserData>& users) {
  _allMentions.clear();
  for (const UserData& user : users)
    if (!user.guid.empty() && !user.username.empty() &&
        std::ranges::find(_allMentions, user.guid, &UserData::guid) == _allMentions.end())
      _allMentions.push_back(user);
  std::ranges::stable_sort(_allMentions, Engine::AlphabeticalLess(), &UserData::username);
}

MentionsUI::Mention MentionsUI::FindMention(std::string_view text, size_t from) {
  for (size_t at = text.find('@', from); at != text.npos; at = text.find('@', at + 1)) {
    const size_t end = std::min(text.find_first_of("@ ", at + 1), text.size());
    if (end > at + 1) return {at, end - at};
  }
  return {};
}

void MentionsUI::HandleTextUpdate(std::string text, int caret) {
  _currentText = std::move(text);
  _currentMention = FindMention(_currentText, 0);
  const auto [start, size] = _currentMention;
  const size_t place = Engine::ByteOfUtf16(_currentText, caret);
  std::vector<std::string> names;
  if (size > 0 && place >= start && place <= start + size)
    for (const UserData& user : _allMentions)
      if (Engine::StartsWith(user.username, _currentText.substr(start + 1, size - 1), Engine::Case::Ignore))
        names.push_back(user.username);
  names.empty() ? Hide() : Show(names);
}

std::vector<std::string> MentionsUI::GetMentionedUserIds() const {
  std::vector<std::string> ids;
  for (Mention found = FindMention(_currentText, 0); found.size > 0;
       found = FindMention(_currentText, found.start + found.size)) {
    const UserData* user = FindUser(_currentText.substr(found.start + 1, found.size - 1));
    if (user && std::ranges::find(ids, user->guid) == ids.end()) ids.push_back(user->guid);
  }
  return ids;
}

// What ends a sentence may belong to the name.
const UserData* MentionsUI::FindUser(std::string name) const {
  constexpr std::string_view ends = ".,:;!?)";
  for (; !name.empty(); name.pop_back()) {
    for (const UserData& user : _allMentions)
      if (Engine::EqualsIgnoreCase(user.username, name)) return &user;
    if (ends.find(name.back()) == ends.npos) break;
  }
  return nullptr;
}

void MentionsUI::Show(const std::vector<std::string>& names) {
  Object().SetActive(true);
  while (_mentions.size() < names.size())
    _mentions.push_back(&prefab->Instantiate<MentionsElement>(container.Get()));
  for (size_t i = 0; i < _mentions.size(); ++i) {
    _mentions[i]->Object().SetActive(i < names.size());
    if (i < names.size())
      _mentions[i]->Initialize(names[i], [this](const std::string& name) { OnMentionClicked(name); });
  }
}

void MentionsUI::Hide() { Object().SetActive(false); }

void MentionsUI::OnMentionClicked(const std::string& name) {
  // The name belongs to the row that is about to go.
  const std::string chosen = "@" + name;
  Hide();
  _currentText.replace(_currentMention.start, _currentMention.size, chosen);
  _currentMention.size = chosen.size();
  // What is typed next is no part of the name.
  const size_t end = _currentMention.start + chosen.size();
  if (!_currentText.substr(end).starts_with(' ')) _currentText.insert(end, " ");
  _onMentionReplacedCallback(_currentText, Engine::Utf16OfByte(_currentText, end + 1));
}

// ---- The field

void CommentsInput::Initialize(Submitted onSubmitted) {
  _onSubmittedCallback = std::move(onSubmitted);
  mentions->Initialize([this](const std::string& text, int end) {
    textInput->SetTextSilently(text);
    textInput->Focus();
    textInput->SetCaret(end);
  });
  textInput->onChanged.Add(*this, [this](const std::string& text) { OnInputTextChanged(text); });
  sendButton->onClick.Add(*this, [this] { Send(); });
  textInput->onEndEdit.Add(*this, [this](const std::string& text) {
    const auto& keys = Engine::App::Current().System<Engine::Input>();
    if (keys.WasPressed(Engine::Key::Enter) && !Engine::IsBlank(text)) Send();
  });
}

void CommentsInput::OnInputTextChanged(const std::string& text) {
  mentions->HandleTextUpdate(text, textInput->Caret());
  sendButton->SetInteractable(!Engine::IsBlank(text));
}

void CommentsInput::Clear() {
  textInput->SetTextSilently("");
  mentions->HandleTextUpdate("", 0);
  sendButton->SetInteractable(false);
}

void CommentsInput::PutBack(const std::string& text) {
  const std::string written = textInput->Text();
  textInput->SetText(written.empty() ? text : text + " " + written);
}

void CommentsInput::Send() {
  const std::string text = textInput->Text();
  const std::vector<std::string> ids = mentions->GetMentionedUserIds();
  Clear();
  _onSubmittedCallback(text, ids);
}

}  // namespace Kelbo
