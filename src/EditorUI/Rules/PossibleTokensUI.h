#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "EditorUI/Rules/Words.h"
#include "RuleSystem/RuleTokens.h"
#include "RuleSystem/Segment.h"

namespace Kelbo {

class TokenFactory;
class TokenInputUIBase;
class TokenOrderSet;

// Sorts words as players look for them.
struct TokenOrder {
  std::shared_ptr<TokenOrderSet> first, last;

  Tokens Sort(const Tokens& tokens) const;
  static Tokens FilterAndOrderTokensBySet(const Tokens& tokens, const TokenOrderSet& set);
};

// Where the value of a literal is set. "Done" goes on with the line, and only the way back drops the value.
class UserValueUI final : public Engine::Component {
 public:
  using Value = std::shared_ptr<UserValueTokenBase>;
  static UserValueUI& AddTo(const Engine::Ui& parent);

  Engine::Event<> onHidden;
  // With each change; null once it is again as it was, or is none.
  Engine::Event<const Value&> onChanged;

  // A new one counts from the start, unless it is an empty text.
  void ShowUserValueToken(Value token, bool isNew, const Tokens& currentSubExpression, TokenFactory& factory,
                          std::function<void(const Value&)> onValueSet);
  // Accepts the value as it is.
  void SetValue();
  void Drop();
  void Hide();

  void OnUpdate() override;

 private:
  void TellChange();

  Engine::Ref<Engine::SceneObject> _userValueParent;
  Engine::Ref<TokenInputUIBase> _input;
  Engine::Ref<Engine::Button> _done;
  Engine::Ref<Engine::Label> _title;
  std::function<void(const Value&)> _onValueSet;
  Value _token;
  Engine::Value _before, _told;  // its value when the page opened, and the last one that was told
};

// Offers the words that fit into the chosen place of a line.
class PossibleTokensUI final : public Engine::Component {
 public:
  static PossibleTokensUI& AddTo(const Engine::Ui& parent, UserValueUI& values);

  Engine::Event<const std::shared_ptr<Token>&> onTokenSelected;
  Engine::Event<> onTokenDeleted;

  // The original is the word that stands there now; null for none. Those
  // that end the line come first.
  void Show(const Tokens& tokens, const Tokens& ends, Tokens subExpression, std::shared_ptr<Token> original,
            TokenFactory& factory);
  void SelectCategory(int index);
  void SelectToken(int index);
  void Hide();
  // By the words' order on the screen, without "take it away".
  const Tokens& Shown() const { return _categories.at(size_t(_currentCategory)).tokens; }

  void OnUpdate() override;

 private:
  struct Category {
    const char* title;
    Tokens tokens;
  };
  void Sort(const Tokens& tokens, const Tokens& ends);

  Engine::Ref<ToggleStrip> _categoryStrip;
  Engine::Ref<TokenToggleStrip> _tokenGrid;
  Engine::Ref<UserValueUI> _userValueUI;
  TokenOrder _tokenOrder;
  std::vector<Category> _categories;
  int _currentCategory = 0;
  float _flowWidth = 0;
  Tokens _currentSubExpression;
  std::shared_ptr<Token> _originalToken;
  TokenFactory* _tokenFactory = nullptr;
};

}  // namespace Kelbo
