#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Engine/Core/Event.h"
#include "Engine/Interface/Pointer.h"

namespace Engine {
class Button;
class Dropdown;
class Label;
class TextField;
class Ui;
}  // namespace Engine

// Which page of a rule shows, and what can be done with whole pages.
namespace Kelbo {

class Callable;
class Rule;
class StatementListUI;

// Steps through the pages, and changes the rule for the list below.
class RuleStatementSelectUI final : public Engine::Component {
 public:
  static RuleStatementSelectUI& AddTo(const Engine::Ui& bar);

  Engine::Ref<StatementListUI> statementList;
  Engine::Event<int> onStatementSelected;
  // Names and the number of pages may be others now.
  Engine::Event<> onRuleChanged;

  void LoadRule(std::shared_ptr<Rule> rule);
  // -1 while the rule has no page.
  int StatementIndex() const { return _currentPageIndex; }
  const std::shared_ptr<Rule>& GetRule() const { return _rule; }
  // Null for a plain page.
  std::shared_ptr<Callable> CurrentCallable() const;

  void SelectPage(int index);
  void LoadNextPage() { Step(1); }
  void LoadPreviousPage() { Step(-1); }
  void AddFunction();
  void AddCallable();
  void RemovePage(int index);
  void DuplicatePage(int index);
  void ReorderPage(int currentIndex, int moveToIndex);

  void OnTitleSet(const std::string& title);
  void OnCategorySet(const std::string& category);
  void OnCallableNameSet(const std::string& name);

 private:
  int Count() const;
  void Step(int pages);
  void UpdateUI();

  Engine::Ref<Engine::Button> _previousStatementButton, _nextStatementButton;
  Engine::Ref<Engine::Label> _statementIndexText;
  std::shared_ptr<Rule> _rule;
  int _currentPageIndex = -1;
};

// Drags a row to another place among its like.
class ReorderUIItem final : public Engine::Component, public Engine::DragHandler {
 public:
  Engine::Ref<Engine::SceneObject> row;
  Engine::Event<int, int> onReorder;
  void OnDragBegin(const Engine::Pointer&) override {}
  void OnDrag(const Engine::Pointer& pointer) override { Mark(IndexAt(pointer.position.y)); }
  void OnDragEnd(const Engine::Pointer& pointer) override;

 private:
  int IndexAt(float height) const;
  void Mark(int place) const;
};

// What a function gives back.
class CallableEditUI final : public Engine::Component {
 public:
  static CallableEditUI& AddTo(const Engine::Ui& parent, RuleStatementSelectUI& pages);
  // Null hides it.
  void Load(std::shared_ptr<Callable> callable);

 private:
  void OnReturnTypeIndexSelected(int index) const;

  Engine::Ref<Engine::TextField> _callableNameInput;
  Engine::Ref<Engine::Dropdown> _returnTypeDropdown;
  std::shared_ptr<Callable> _callable;
};

// The rule's name, and a row for each of its pages.
class StatementListUI final : public Engine::Component {
 public:
  static StatementListUI& AddTo(const Engine::Ui& parent, RuleStatementSelectUI& pages);

  // Deleting a page takes all of its lines; whoever is asked runs the action, or not.
  std::function<void(std::string question, std::function<void()> action)> ask;

  void LoadStatements();
  void OnEnabled() override { LoadStatements(); }

 private:
  void AddStatement(int index);

  Engine::Ref<RuleStatementSelectUI> _pages;
  Engine::Ref<Engine::TextField> _titleInput, _categoryInput;
  Engine::Ref<Engine::SceneObject> _content;
  Engine::Ref<CallableEditUI> _callableEdit;
};

}  // namespace Kelbo
