#include "EditorUI/Rules/PossibleTokensUI.h"

#include <algorithm>
#include <ranges>
#include <unordered_set>

#include "Editor/RuleEditorLists.h"
#include "EditorUI/Rules/TokenInputs.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Input/Input.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Scene/Template.h"
#include "Foundation/ObjectID.h"
#include "RuleSystem/Entry.h"
#include "Widgets/Kit.h"
#include "Widgets/StripItems.h"

namespace Kelbo {
namespace {

using Engine::RectTransform;
using Engine::Ui;

struct TokenHash {
  size_t operator()(const std::shared_ptr<Token>& token) const { return token->Hash(); }
};
struct SameToken {
  bool operator()(const std::shared_ptr<Token>& a, const std::shared_ptr<Token>& b) const {
    return a->Equals(*b);
  }
};
using TokenSet = std::unordered_set<std::shared_ptr<Token>, TokenHash, SameToken>;

int PriorityOf(const std::shared_ptr<Token>& token) {
  const auto& category = token->Definition().categoryId;
  return category ? category->priority : -1;
}

bool IsPlainValue(const Token& token) {
  const WordFamily family = WordLook::Of(token.Definition()).family;
  return dynamic_cast<const UserValueTokenBase*>(&token) &&
         (family == WordFamily::Values || family == WordFamily::Notes);
}

// Two things may share a name, but not this.
Engine::Value StoredValue(const Token& token) {
  TokenData data;
  token.WriteTo(data);
  return std::move(data.value);
}

constexpr WordFamily Families[] = {WordFamily::Things,    WordFamily::Actions, WordFamily::Settings,
                                   WordFamily::Questions, WordFamily::Values,  WordFamily::Flow,
                                   WordFamily::Notes};

}  // namespace

// ---- Order

Tokens TokenOrder::FilterAndOrderTokensBySet(const Tokens& tokens, const TokenOrderSet& set) {
  const auto place = [&](const std::shared_ptr<Token>& token) {
    return std::ranges::find(set.tokens, &token->Definition(), &std::shared_ptr<TokenDefinition>::get);
  };
  Tokens found;
  std::ranges::copy_if(tokens, std::back_inserter(found),
                       [&](const auto& token) { return place(token) != set.tokens.end(); });
  std::ranges::stable_sort(found, {}, place);
  return found;
}

Tokens TokenOrder::Sort(const Tokens& tokens) const {
  Tokens sorted = FilterAndOrderTokensBySet(tokens, *first);
  const Tokens end = FilterAndOrderTokensBySet(tokens, *last);
  TokenSet seen(sorted.begin(), sorted.end());
  seen.insert(end.begin(), end.end());
  for (const auto& token : tokens)
    if (seen.insert(token).second) sorted.push_back(token);
  sorted.insert(sorted.end(), end.begin(), end.end());
  return sorted;
}

// ---- Values

UserValueUI& UserValueUI::AddTo(const Ui& parent) {
  const Ui whole = parent.AddColumn().Padding({12, 12, 12, 8}).Spacing(8).Named("Value").Hidden();
  auto& made = whole.Get<UserValueUI>();
  const Ui head = whole.AddRow().Spacing(4);
  head.AddIconButton("back", [&made] { made.Drop(); });
  made._title = &head.AddTitle("");
  Ui(*made._title).Grow();
  made._done = &head.AddButton(
      "Done", [&made] { made.SetValue(); }, Engine::ButtonLook::Primary);
  made._userValueParent = &whole.AddScrollColumn().Object();
  return made;
}

void UserValueUI::ShowUserValueToken(Value token, bool isNew, const Tokens& currentSubExpression,
                                     TokenFactory& factory, std::function<void(const Value&)> onValueSet) {
  _userValueParent->DestroyChildren();
  _onValueSet = std::move(onValueSet);
  _token = std::move(token);
  const auto* literal = dynamic_cast<const LiteralTokenDefinition*>(&_token->Definition());
  if (!literal || !literal->inputView) return SetValue();
  Object().SetActive(true);
  const std::string& name = literal->displayName;
  _title->SetText(char(std::toupper(name.front())) + name.substr(1));
  auto& input = literal->inputView->Instantiate<TokenInputUIBase>(_userValueParent.Get());
  input.tokenFactory = &factory;
  input.Initialize(_token, currentSubExpression);
  _input = &input;
  _before = _told = isNew ? Engine::Value("") : StoredValue(*_token);
  OnUpdate();
}

// What was never chosen is no value.
void UserValueUI::OnUpdate() {
  if (!_input) return;
  _done->SetInteractable(_input->IsSet());
  TellChange();
  const auto& keys = Engine::App::Current().System<Engine::Input>();
  if (_input->IsOneText() && _input->IsSet() && keys.WasPressed(Engine::Key::Enter)) SetValue();
}

void UserValueUI::TellChange() {
  Engine::Value now = StoredValue(*_token);
  if (now == _told) return;
  _told = std::move(now);
  onChanged(_input->IsSet() && _told != _before ? _token : nullptr);
}

void UserValueUI::Drop() {
  if (_told != _before) onChanged(nullptr);
  Hide();
}

void UserValueUI::SetValue() {
  const auto tell = std::exchange(_onValueSet, nullptr);
  const Value token = _token;
  Hide();
  if (tell && token) tell(token);
}

void UserValueUI::Hide() {
  _userValueParent->DestroyChildren();
  _onValueSet = nullptr;
  if (!Object().IsActive()) return;
  Object().SetActive(false);
  onHidden();
}

// ---- Words

PossibleTokensUI& PossibleTokensUI::AddTo(const Ui& parent, UserValueUI& values) {
  const Ui whole = parent.AddColumn().Padding({12, 8}).Spacing(8).Named("Words").Hidden();
  auto& made = whole.Get<PossibleTokensUI>();
  made._userValueUI = &values;
  Engine::AssetStore& assets = Engine::App::Current().assets;
  made._tokenOrder = {assets.Get<TokenOrderSet>("Words/first"), assets.Get<TokenOrderSet>("Words/last")};
  made._categoryStrip = &ToggleStrip::AddTo(whole, StripItems::Tab());
  made._categoryStrip->onSelectionChanged.Add(made, [&made](int index) { made.SelectCategory(index); });

  const Ui words = whole.AddScrollColumn().Padding({0, 0, 8, 0}).AddPanel("Words");  // beside the bar
  auto& grid = words.Get<TokenToggleStrip>();
  grid.prefab = WordButton::Make();
  grid.content = &words.Element();
  auto& group = words.Get<Engine::ToggleGroup>();
  group.allowsAllOff = true;
  grid.toggleGroup = &group;
  grid.onSelectionChanged.Add(made, [&made](int index) { made.SelectToken(index); });
  made._tokenGrid = &grid;
  values.onHidden.Add(made, [&made] {
    if (!made._categories.empty()) made.Object().SetActive(true);
    made._tokenGrid->ClearSelection();
  });
  return made;
}

void PossibleTokensUI::Show(const Tokens& tokens, const Tokens& ends, Tokens subExpression,
                            std::shared_ptr<Token> original, TokenFactory& factory) {
  _currentSubExpression = std::move(subExpression);
  _originalToken = std::move(original);
  _tokenFactory = &factory;
  Sort(tokens, ends);
  _userValueUI->Hide();
  Object().SetActive(true);
  Engine::InterfaceSystem::RebuildLayout(Object());
  std::vector<std::shared_ptr<ToggleData>> tabs;
  for (const Category& category : _categories) tabs.push_back(std::make_shared<ToggleData>(category.title));
  _categoryStrip->Init(tabs);
  _categoryStrip->Select(0);
  SelectCategory(0);
}

void PossibleTokensUI::Sort(const Tokens& tokens, const Tokens& ends) {
  Tokens shown;
  std::ranges::copy_if(tokens, std::back_inserter(shown),
                       [](const auto& token) { return !token->Definition().IsHidden(); });
  std::ranges::stable_sort(shown, std::greater(), PriorityOf);
  _categories = {{"All", _tokenOrder.Sort(shown)}};
  std::ranges::stable_partition(
      _categories[0].tokens, [&](const auto& token) { return std::ranges::find(ends, token) != ends.end(); });
  // A line that begins with a plain value hardly ever does something.
  if (_currentSubExpression.empty()) {
    const size_t likely = TokenOrder::FilterAndOrderTokensBySet(shown, *_tokenOrder.first).size();
    std::ranges::stable_partition(_categories[0].tokens | std::views::take(likely),
                                  [](const auto& token) { return !IsPlainValue(*token); });
  }
  // Who taps a value mostly wants to change it.
  if (dynamic_cast<const UserValueTokenBase*>(_originalToken.get()))
    std::ranges::stable_partition(_categories[0].tokens, [&](const auto& token) {
      return &token->Definition() == &_originalToken->Definition();
    });
  for (const WordFamily family : Families) {
    Category category{WordLook::TitleOf(family), {}};
    for (const auto& token : _categories[0].tokens)
      if (WordLook::Of(token->Definition()).family == family) category.tokens.push_back(token);
    if (!category.tokens.empty()) _categories.push_back(std::move(category));
  }
  // Of one family alone there is nothing to choose.
  if (_categories.size() == 2) _categories.pop_back();
}

// It gets its width when it first shows, and another when the screen is turned.
void PossibleTokensUI::OnUpdate() {
  if (!_categories.empty() && _tokenGrid->content->Width() != _flowWidth) SelectCategory(_currentCategory);
}

void PossibleTokensUI::SelectCategory(int index) {
  _currentCategory = index;
  _flowWidth = _tokenGrid->content->Width();
  std::vector<TokenUIData> items;
  if (_originalToken) items.emplace_back("Take away", "trash", Engine::InterfaceTheme::Get().danger);
  for (const auto& token : Shown()) items.emplace_back(*token, TokenUIData::Place::Library);
  Ui(*_tokenGrid).Height(WordFlow(_flowWidth).Show(*_tokenGrid, items));
  Ui(*_tokenGrid).GetScrollView().SetVerticalPosition(1);
}

void PossibleTokensUI::SelectToken(int index) {
  if (_originalToken && index == 0) return onTokenDeleted();
  const std::shared_ptr<Token> chosen = Shown().at(size_t(index - (_originalToken != nullptr)));
  const auto literal = std::dynamic_pointer_cast<UserValueTokenBase>(chosen);
  if (!literal) return onTokenSelected(chosen);
  const auto* before = dynamic_cast<const UserValueTokenBase*>(_originalToken.get());
  if (before && &before->Definition() == &literal->Definition()) literal->CopyValueFrom(*before);
  Object().SetActive(false);
  _userValueUI->ShowUserValueToken(literal, !_originalToken, _currentSubExpression, *_tokenFactory,
                                   [this](const auto& token) { onTokenSelected(token); });
}

void PossibleTokensUI::Hide() {
  _categories.clear();
  _userValueUI->Hide();
  Object().SetActive(false);
  _categoryStrip->Clear();
  _tokenGrid->Clear();
}

}  // namespace Kelbo
