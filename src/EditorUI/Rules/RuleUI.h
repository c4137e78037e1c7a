#pragma once

#include <functional>
#include <memory>
#include <string>
#include <unordered_set>

#include "EditorUI/EditorPages.h"
#include "EditorUI/Rules/FunctionUI.h"

namespace Kelbo {

class ParameterTypeListUI;
class PossibleTokensUI;
class RuleStatementSelectUI;
class SidePanel;
struct RuleEditing;

// What can be done with a whole line or block.
class RuleLineContextMenu final : public Engine::Component {
 public:
  static RuleLineContextMenu& AddTo(const Engine::Ui& parent);

  Engine::Event<> onClosed;

  void Show(LineExpressionUI& line);
  void Hide();

 private:
  void AddDeleteElse(LineExpressionUI& line, const SegmentList& lines, int index);
  void AddLineButtons(MultiExpressionsUI& list, int index);
  // In place of the buttons.
  void Ask(const char* question, LineExpressionUI& line, Engine::SceneObject& lost,
           std::function<void()> action);

  Engine::Ref<Engine::Label> _title;
  Engine::Ref<Engine::SceneObject> _buttons, _deleteHighlight;
};

// Writes a rule by touches: its page above, and below, or beside it, what fits into the
// chosen place.
class RuleUI final : public Engine::Component, public IRuleUI {
 public:
  static RuleUI& AddTo(const Engine::Ui& parent, std::function<void()> onBack);
  ~RuleUI() override;

  void LoadRule(std::shared_ptr<Rule> rule, Engine::Ref<Instance> instance,
                std::shared_ptr<PropertyState> state, bool isOverrideAllowed) override;
  void LoadStatement(int statementIndex);
  // The place that is chosen in this line gets the words that fit.
  void ShowExpressionInfo(LineExpressionUI& line);
  void HideExpressionInfo(const LineExpressionUI& line);
  void ClearSelection();

  void OnDisabled() override;

 private:
  void AddDock(const Engine::Ui& body);
  void AddPanels(const Engine::Ui& parent);
  void AddQuestion(const Engine::Ui& parent);
  void Place();
  void ShowDock(bool isShown);
  void ShowMenu(LineExpressionUI& line);
  void Ask(std::string question, std::function<void()> action);
  void WriteFirstLine(bool isBlock);

  std::unique_ptr<RuleEditing> _editing;
  Engine::Ref<LineExpressionUI> _currentExpression;

  Engine::Ref<FunctionUI> _function;
  Engine::Ref<PossibleTokensUI> _possibleTokensUI;
  Engine::Ref<RuleLineContextMenu> _menu;
  Engine::Ref<RuleStatementSelectUI> _statementSelectUI;
  Engine::Ref<SidePanel> _statementList, _values;
  Engine::Ref<ParameterTypeListUI> _parameterTypeList;
  Engine::Ref<Engine::Label> _title;
  Engine::Ref<Engine::SceneObject> _dock, _hint, _valuesText;
  Engine::Ref<Engine::SceneObject> _question;
  Engine::Ref<Engine::Label> _questionText;
  std::function<void()> _answer;
  bool _isUpright = true;
  bool _isDockShown = false;
};

}  // namespace Kelbo
