#include "EditorUI/Rules/RulePages.h"

#include <algorithm>
#include <cmath>

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Foundation/TextUtils.h"
#include "RuleSystem/Rule.h"
#include "Runtime/ParameterType.h"
#include "Runtime/RuntimeLibrary.h"

namespace Kelbo {

using Engine::ButtonLook;
using Engine::RectTransform;
using Engine::Ui;

// ---- Steps

RuleStatementSelectUI& RuleStatementSelectUI::AddTo(const Ui& bar) {
  const Ui row = bar.AddRow().Spacing(0).Named("Pages");
  auto& made = row.Get<RuleStatementSelectUI>();
  made._previousStatementButton = &row.AddIconButton("back", [&made] { made.LoadPreviousPage(); });
  made._statementIndexText = &row.AddText("");
  made._nextStatementButton = &row.AddIconButton("forward", [&made] { made.LoadNextPage(); });
  return made;
}

int RuleStatementSelectUI::Count() const { return int(_rule->Functions().size()); }

void RuleStatementSelectUI::LoadRule(std::shared_ptr<Rule> rule) {
  _rule = std::move(rule);
  _currentPageIndex = Count() > 0 ? 0 : -1;
  UpdateUI();
  onStatementSelected(_currentPageIndex);
}

void RuleStatementSelectUI::UpdateUI() {
  _statementIndexText->SetText(std::to_string(_currentPageIndex + 1) + " / " + std::to_string(Count()));
  // One page needs no way to another.
  Object().SetActive(Count() > 1);
  if (statementList && statementList->IsLive()) statementList->LoadStatements();
  onRuleChanged();
}

std::shared_ptr<Callable> RuleStatementSelectUI::CurrentCallable() const {
  if (_currentPageIndex < 0) return nullptr;
  return std::dynamic_pointer_cast<Callable>(_rule->Functions()[size_t(_currentPageIndex)]);
}

void RuleStatementSelectUI::SelectPage(int index) {
  _currentPageIndex = index;
  UpdateUI();
  onStatementSelected(index);
}

void RuleStatementSelectUI::Step(int pages) { SelectPage((_currentPageIndex + pages + Count()) % Count()); }

void RuleStatementSelectUI::AddFunction() {
  _rule->AddFunction();
  SelectPage(Count() - 1);
}

void RuleStatementSelectUI::AddCallable() {
  const Callables others = _rule->GetCallables();
  _rule->AddCallable();
  // Its name is the word that calls it.
  std::string& name = _rule->GetCallables().back()->name;
  name = FreeName(name, [&](const std::string& wanted) {
    return std::ranges::find(others, wanted, [](const auto& each) { return each->name; }) != others.end();
  });
  SelectPage(Count() - 1);
}

void RuleStatementSelectUI::RemovePage(int index) {
  _rule->RemovePage(index);
  SelectPage(std::min(index, Count() - 1));
}

void RuleStatementSelectUI::DuplicatePage(int index) {
  _rule->DuplicatePage(index);
  // The copy of a function is a page, which gives nothing back.
  const auto& pages = _rule->Functions();
  auto& lines = pages.back()->segments.list;
  if (dynamic_cast<const Callable*>(pages[size_t(index)].get()) && !lines.empty()) lines.pop_back();
  SelectPage(Count() - 1);
}

void RuleStatementSelectUI::ReorderPage(int currentIndex, int moveToIndex) {
  _rule->ReorderPage(currentIndex, moveToIndex);
  SelectPage(moveToIndex);
}

void RuleStatementSelectUI::OnTitleSet(const std::string& title) {
  _rule->handlerName = title;
  onRuleChanged();
}

void RuleStatementSelectUI::OnCategorySet(const std::string& category) { _rule->category = category; }

void RuleStatementSelectUI::OnCallableNameSet(const std::string& name) {
  const auto callable = CurrentCallable();
  if (!callable || name.empty()) return;  // nobody could call it
  callable->name = name;
  statementList->LoadStatements();
}

// ---- Moving rows

int ReorderUIItem::IndexAt(float height) const {
  const auto& rows = row->Parent()->Children();
  const auto distance = [height](const Engine::SceneObject* each) {
    return std::abs(RectTransform::Of(*each)->WorldCenter().y - height);
  };
  return int(std::ranges::min_element(rows, {}, distance) - rows.begin());
}

void ReorderUIItem::Mark(int place) const {
  const auto& rows = row->Parent()->Children();
  for (size_t i = 0; i < rows.size(); ++i)
    Ui(*rows[i]).Get<Engine::Image>().borderWidth = int(i) == place ? 2 : 0;
}

void ReorderUIItem::OnDragEnd(const Engine::Pointer& pointer) {
  Mark(-1);
  const int from = row->SiblingIndex(), to = IndexAt(pointer.position.y);
  if (from != to) onReorder(from, to);
}

// ---- The list

StatementListUI& StatementListUI::AddTo(const Ui& parent, RuleStatementSelectUI& pages) {
  const Ui column = parent.AddColumn().Named("Pages");
  auto& made = column.Get<StatementListUI>();
  made._pages = &pages;
  pages.statementList = &made;
  column.AddSmallText("Name");
  made._titleInput =
      &column.AddInput("What does it do?", [&pages](const std::string& text) { pages.OnTitleSet(text); });
  column.AddSmallText("Shelf");
  made._categoryInput =
      &column.AddInput("Where to find it", [&pages](const std::string& text) { pages.OnCategorySet(text); });
  made._callableEdit = &CallableEditUI::AddTo(column, pages);
  column.AddSmallText("Pages run side by side");
  made._content = &column.AddColumn().Spacing(8).Named("Rows").Object();
  const Ui buttons = column.AddRow().Spacing(8);
  Ui(buttons.AddButton("plus", "Page", [&pages] { pages.AddFunction(); })).Grow();
  Ui(buttons.AddButton("plus", "Function", [&pages] { pages.AddCallable(); })).Grow();
  return made;
}

void StatementListUI::LoadStatements() {
  const auto& rule = _pages->GetRule();
  if (!rule) return;
  // Nobody types into a field that is filled.
  if (_titleInput->Text() != rule->handlerName) _titleInput->SetTextSilently(rule->handlerName);
  if (_categoryInput->Text() != rule->category) _categoryInput->SetTextSilently(rule->category);
  _callableEdit->Load(_pages->CurrentCallable());
  _content->DestroyChildren();
  for (int i = 0; i < int(rule->Functions().size()); ++i) AddStatement(i);
}

void StatementListUI::AddStatement(int index) {
  const Engine::InterfaceTheme& look = Engine::InterfaceTheme::Get();
  const bool isCurrent = index == _pages->StatementIndex();
  const Ui row = Ui(*_content).AddRow().Spacing(0).Named("Row");
  row.Background(isCurrent ? look.paleAccent : look.field, look.radius);
  row.Get<Engine::Image>().borderColor = look.accent;
  const Ui handle = Ui(row.AddIconButton("drag"));
  auto& moved = handle.Get<ReorderUIItem>();
  moved.row = &row.Object();
  RuleStatementSelectUI& pages = *_pages;
  moved.onReorder.Add(pages, [&pages](int from, int to) { pages.ReorderPage(from, to); });

  const Ui title = row.AddRowButton([&pages, index] { pages.SelectPage(index); }).Grow();
  const std::string name = pages.GetRule()->PageName(index);
  title.AddText(name);
  row.AddIconButton("copy", [&pages, index] { pages.DuplicatePage(index); });
  Engine::Button& bin = row.AddIconButton("trash", [this, index, name] {
    ask("Delete “" + name + "” with all its lines?", [this, index] { _pages->RemovePage(index); });
  });
  bin.Object().GetInChildren<Engine::Icon>(true)->color = look.danger;
}

// ---- Functions

CallableEditUI& CallableEditUI::AddTo(const Ui& parent, RuleStatementSelectUI& pages) {
  const Ui column = parent.AddColumn().Named("Function").Hidden();
  auto& made = column.Get<CallableEditUI>();
  column.AddSmallText("Name of this function");
  made._callableNameInput = &column.AddInput(
      "What does it find out?", [&pages](const std::string& text) { pages.OnCallableNameSet(text); });
  column.AddSmallText("It gives back");
  std::vector<std::string> names;
  for (const auto& type : StateOf<RuntimeLibrary>()->parameterTypePrototypes)
    names.push_back(type->displayName);
  made._returnTypeDropdown = &column.AddDropdown(std::move(names), -1, [&made, &pages](int index) {
    made.OnReturnTypeIndexSelected(index);
    pages.GetRule()->UpdateReferencedTypes();  // of all pages that call it
  });
  return made;
}

void CallableEditUI::Load(std::shared_ptr<Callable> callable) {
  _callable = std::move(callable);
  Object().SetActive(_callable != nullptr);
  if (!_callable) return;
  if (_callableNameInput->Text() != _callable->name) _callableNameInput->SetTextSilently(_callable->name);
  const auto& types = StateOf<RuntimeLibrary>()->parameterTypePrototypes;
  const auto known = std::ranges::find_if(types, [&](const auto& type) {
    return _callable->returnType && type->guid == _callable->returnType->guid;
  });
  _returnTypeDropdown->SetIndexSilently(known == types.end() ? -1 : int(known - types.begin()));
}

void CallableEditUI::OnReturnTypeIndexSelected(int index) const {
  const auto& types = StateOf<RuntimeLibrary>()->parameterTypePrototypes;
  _callable->returnType = types.at(size_t(index));
}

}  // namespace Kelbo
