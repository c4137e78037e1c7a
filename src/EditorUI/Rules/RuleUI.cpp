#include "EditorUI/Rules/RuleUI.h"

#include <algorithm>

#include "EditorUI/Parameters/ParameterTypeList.h"
#include "EditorUI/Rules/PossibleTokensUI.h"
#include "EditorUI/Rules/RuleEditing.h"
#include "EditorUI/Rules/RulePages.h"
#include "Engine/Interface/Build.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Foundation/OpenPanels.h"
#include "RuleSystem/FunctionParser.h"
#include "RuleSystem/Rule.h"
#include "Runtime/Instance.h"
#include "Runtime/PropertyState.h"
#include "Runtime/RuntimeLibrary.h"
#include "Widgets/IconNames.h"
#include "Widgets/Kit.h"
#include "Widgets/SidePanel.h"

namespace Kelbo {

using Engine::ButtonLook;
using Engine::Ui;

// ---- The menu of a line

RuleLineContextMenu& RuleLineContextMenu::AddTo(const Ui& parent) {
  const Ui whole = parent.AddColumn().Padding(12).Spacing(8).Named("Line menu").Hidden();
  auto& made = whole.Get<RuleLineContextMenu>();
  const Ui head = whole.AddRow();
  made._title = &head.AddTitle("");
  Ui(*made._title).Grow();
  head.AddIconButton("close", [&made] { made.onClosed(); });
  made._buttons = &whole.AddScrollColumn().Spacing(8).Object();
  return made;
}

void RuleLineContextMenu::Show(LineExpressionUI& line) {
  Hide();
  Object().SetActive(true);
  const SegmentPtr segment = line.GetSegment();
  MultiExpressionsUI& list = *line.list;
  const int index = list.IndexOf(*segment);
  const bool isBlock = segment->Condition();
  _title->SetText((isBlock ? "Block " : "Line ") + std::to_string(segment->index + 1));
  const Ui row = Ui(*_buttons).AddRow().Spacing(8);
  Ui(row.AddButton("copy", "Copy", [&list, index] { list.CloneBelowExpression(index); })).Grow();
  const auto remove = [this, &line, &list, index, isBlock] {
    const char* question = isBlock ? "Delete this block with all its lines?" : "Delete this line?";
    Ask(question, line, *list.Rows().at(size_t(index)), [&list, index] { list.RemoveExpression(index); });
  };
  Ui(row.AddButton("trash", "Delete", remove, ButtonLook::Danger)).Grow();
  if (const auto branches = segment->Blocks(); branches.size() > 1 && !branches[1]->list.empty())
    AddDeleteElse(line, *branches[1], index);
  AddLineButtons(list, index);
}

void RuleLineContextMenu::AddDeleteElse(LineExpressionUI& line, const SegmentList& lines, int index) {
  const auto remove = [this, &line, &lines, index] {
    MultiExpressionsUI& list = *line.list;
    const auto shown = line.page->Lists();
    const auto found = std::ranges::find(shown, &lines, [](const auto* each) { return &each->Segments(); });
    // Folded away, it is part of the one row of its block.
    Engine::SceneObject& lost = found == shown.end() ? *list.Rows().at(size_t(index)) : (*found)->Object();
    Ask("Delete “else” with all its lines?", line, lost, [&list, index] { list.DeleteElse(index); });
  };
  Ui(*_buttons).AddButton("trash", "Delete “else”", remove, ButtonLook::Danger);
}

// Lines may look alike, so what would go is marked until the answer.
void RuleLineContextMenu::Ask(const char* question, LineExpressionUI& line, Engine::SceneObject& lost,
                              std::function<void()> action) {
  const Engine::InterfaceTheme& look = Engine::InterfaceTheme::Get();
  const Ui mark = Ui(lost).AddPanel("Lost").Fill().Background(look.danger, look.radius);
  auto& image = mark.Get<Engine::Image>();
  image.color.a = 0.25f;
  image.borderWidth = 2;
  image.borderColor = look.danger;
  image.catchesPointers = false;
  _deleteHighlight = &mark.Object();
  line.page->ScrollTo(lost);

  _buttons->DestroyChildren();
  const Ui answers = Ui(*_buttons).AddColumn().Spacing(8);
  const auto keep = [this, &line] { Show(line); };
  Cover::AddTo(answers, keep);
  answers.AddText(question);
  answers.AddButton("Keep it", keep);
  answers.AddButton("Yes, delete", std::move(action), ButtonLook::Danger);
}

void RuleLineContextMenu::AddLineButtons(MultiExpressionsUI& list, int index) {
  const Engine::InterfaceTheme& look = Engine::InterfaceTheme::Get();
  Ui(*_buttons).AddSmallText("Put in below");
  const Ui row = Ui(*_buttons).AddRow().Spacing(8);
  for (const auto& factory : list.page->Editing().SegmentKinds()) {
    const auto add = [&list, index, factory] { list.AddSegmentAt(factory->CreateNew(), index + 1); };
    Ui(row.AddButton("+ " + factory->displayName, add))
        .Grow()
        .Background(factory->addButtonColor, look.radius);
  }
}

void RuleLineContextMenu::Hide() {
  Object().SetActive(false);
  _buttons->DestroyChildren();
  if (const auto mark = std::exchange(_deleteHighlight, nullptr)) mark->Destroy();
}

// ---- The screen

RuleUI::~RuleUI() = default;

RuleUI& RuleUI::AddTo(const Ui& parent, std::function<void()> onBack) {
  const Engine::InterfaceTheme& look = Engine::InterfaceTheme::Get();
  const Ui whole = parent.AddColumn().Spacing(0).Named("Rule").Background(look.background);
  RuleUI& made = whole.Get<RuleUI>();
  const Ui bar = Kit::AddTopBar(whole, "", std::move(onBack));
  made._title = bar.Object().GetInChildren<Engine::Label>(true);
  Engine::LabelStyle style = made._title->Style();
  style.maxLines = 2;
  style.size = look.bodyText;
  made._title->SetStyle(style);
  made._statementSelectUI = &RuleStatementSelectUI::AddTo(bar);
  const auto open = [&made](Engine::Ref<SidePanel> RuleUI::*panel) {
    return [&made, panel] {
      made.ClearSelection();
      (made.*panel)->Show();
    };
  };
  Engine::Button& values =
      bar.AddButton("bookmark", "Values", open(&RuleUI::_values), Engine::ButtonLook::Quiet);
  Ui(values).Padding({8, 0}).Get<Engine::LayoutElement>().min.x = look.controlHeight;
  IconName::Set(values, "Values of this rule");
  made._valuesText = &values.Object().GetInChildren<Engine::Label>(true)->Object();
  bar.AddIconButton("more", open(&RuleUI::_statementList));

  const Ui body = whole.AddPanel("Body").Grow();
  made._function = &FunctionUI::AddTo(body);
  made.AddDock(body);
  Kit::OnShape(body, [&made](ScreenShape shape) {
    made._isUpright = shape == ScreenShape::Upright;
    made.Place();
  });

  made.AddPanels(parent);
  made.AddQuestion(parent);

  RuleStatementSelectUI& pages = *made._statementSelectUI;
  pages.onStatementSelected.Add(made, [&made](int index) { made.LoadStatement(index); });
  pages.onRuleChanged.Add(made, [&made, &pages] {
    made._title->SetText(pages.GetRule()->handlerName);
    made.Place();
  });
  FunctionUI& lines = *made._function;
  lines.onSelected.Add(made, [&made](LineExpressionUI& line) { made.ShowExpressionInfo(line); });
  lines.onDeselected.Add(made, [&made](LineExpressionUI& line) { made.HideExpressionInfo(line); });
  lines.onTokenUpdated.Add(made, [&made] { made.ClearSelection(); });
  lines.onMenu.Add(made, [&made](LineExpressionUI& line) { made.ShowMenu(line); });
  lines.onFirstLine.Add(made, [&made](bool isBlock) { made.WriteFirstLine(isBlock); });
  lines.onReloaded.Add(made, [&made] { made.ClearSelection(); });
  return made;
}

void RuleUI::AddPanels(const Ui& parent) {
  const auto ask = [this](std::string question, std::function<void()> action) {
    Ask(std::move(question), std::move(action));
  };
  _statementList = &SidePanel::AddTo(parent, "This rule");
  StatementListUI::AddTo(_statementList->Content(), *_statementSelectUI).ask = ask;
  _values = &SidePanel::AddTo(parent, "Values of this rule");
  _values->Content().AddSmallText("Each thing that has the rule remembers its own.");
  _parameterTypeList = &ParameterTypeListUI::AddTo(_values->Content());
  _parameterTypeList->ask = ask;
  for (const auto& panel : {_statementList, _values}) {
    panel->heightShare = 0.75f;
    // Lines may use what was changed there, and call what has another name now.
    panel->onHidden.Add(*this, [this] { LoadStatement(_statementSelectUI->StatementIndex()); });
  }
}

void RuleUI::AddDock(const Ui& body) {
  const Engine::InterfaceTheme& look = Engine::InterfaceTheme::Get();
  const Ui dock = body.AddPanel("Dock").Background(look.surface).Floating(12);
  _dock = &dock.Object();
  const Ui hint = dock.AddColumn().Padding(24).Aligned(Engine::Align::Center);
  Engine::Label& text = hint.AddText("Tap a word to change it, or a “+” to write on.");
  text.SetAlign(Engine::TextAlign::Center);
  text.color = look.mutedText;
  _hint = &hint.Object();
  UserValueUI& values = UserValueUI::AddTo(dock);
  values.onChanged.Add(*this, [this](const std::shared_ptr<Token>& token) {
    if (_currentExpression) _currentExpression->TryToken(token);
  });
  _possibleTokensUI = &PossibleTokensUI::AddTo(dock, values);
  _possibleTokensUI->onTokenSelected.Add(*this, [this](const std::shared_ptr<Token>& token) {
    if (_currentExpression) _currentExpression->ReplaceToken(token);
  });
  _possibleTokensUI->onTokenDeleted.Add(*this, [this] {
    if (_currentExpression) _currentExpression->DeleteFromSelectedToken();
  });
  _menu = &RuleLineContextMenu::AddTo(dock);
  _menu->onClosed.Add(*this, [this] { ClearSelection(); });
}

// From below where the screen is high; else there is always room for it at the right.
void RuleUI::Place() {
  constexpr float width = 340, share = 0.48f;
  Engine::RectTransform &dock = *Engine::RectTransform::Of(*_dock), &page = Ui(*_function).Element();
  // The name of a rule needs the room beside the way to its other pages.
  _valuesText->SetActive(!_isUpright || !_statementSelectUI->Object().IsActive());
  _dock->SetActive(!_isUpright || _isDockShown);
  _hint->SetActive(!_isDockShown);
  if (_isUpright) {
    dock.SetAnchors({0, 0}, {1, share});
    dock.SetOffsets({}, {});
    page.SetAnchors({0, _isDockShown ? share : 0}, {1, 1});
    page.SetOffsets({}, {});
  } else {
    dock.SetAnchors({1, 0}, {1, 1});
    dock.SetOffsets({-width, 0}, {});
    page.SetAnchors({0, 0}, {1, 1});
    page.SetOffsets({}, {-width, 0});
  }
}

void RuleUI::ShowDock(bool isShown) {
  if (_isDockShown == isShown) return;
  _isDockShown = isShown;
  Place();
}

// ---- Rules and pages

void RuleUI::LoadRule(std::shared_ptr<Rule> rule, Engine::Ref<Instance> instance,
                      std::shared_ptr<PropertyState> state, bool isOverrideAllowed) {
  _function->Clear();
  ClearSelection();
  _editing = std::make_unique<RuleEditing>(rule, instance);
  _parameterTypeList->LoadRule(rule, isOverrideAllowed, std::move(state));
  _statementSelectUI->LoadRule(std::move(rule));
}

void RuleUI::LoadStatement(int statementIndex) {
  if (statementIndex < 0) return _function->Clear();
  const auto& page = _editing->rule->Functions().at(size_t(statementIndex));
  _editing->factory.SelectPage(statementIndex);
  _function->LoadPage(page, *_editing);
}

void RuleUI::WriteFirstLine(bool isBlock) {
  if (_statementSelectUI->StatementIndex() < 0) _statementSelectUI->AddFunction();
  _function->Lists().front()->AddSegment(_editing->SegmentKinds().at(isBlock)->CreateNew());
}

// The next rule opens without what was open beside this one.
void RuleUI::OnDisabled() {
  ClearSelection();
  for (const auto& object :
       {Engine::Ref(&_statementList->Object()), Engine::Ref(&_values->Object()), _question})
    object->SetActive(false);
}

// ---- The chosen place

void RuleUI::ShowExpressionInfo(LineExpressionUI& line) {
  _menu->Hide();
  if (_currentExpression && _currentExpression != &line) _currentExpression->ClearSelection();
  _currentExpression = &line;
  ShowDock(true);
  const Tokens partial = line.GetSelectedSubExpression();
  const Tokens fitting = _editing->Offer(partial, *line.GetSegment());
  const size_t index = size_t(line.TokenIndex());
  const auto original = index < line.GetTokens().size() ? line.GetTokens()[index] : nullptr;
  const Tokens ends =
      LineCheck(*_editing).FindEnds(partial, fitting, RuleEditing::GoalOf(*line.GetSegment()));
  _possibleTokensUI->Show(fitting, ends, partial, original, _editing->factory);
  _function->ScrollTo(line.Object());
}

void RuleUI::HideExpressionInfo(const LineExpressionUI& line) {
  if (_currentExpression == &line) ClearSelection();
}

void RuleUI::ClearSelection() {
  const auto line = std::exchange(_currentExpression, nullptr);
  if (line) line->ClearSelection();
  _possibleTokensUI->Hide();
  _menu->Hide();
  ShowDock(false);
}

void RuleUI::ShowMenu(LineExpressionUI& line) {
  ClearSelection();
  ShowDock(true);
  _menu->Show(line);
  _function->ScrollTo(line.Object());
}

// ---- Before something is lost

void RuleUI::AddQuestion(const Ui& parent) {
  const Ui card = parent.AddDialog();
  _question = card.Object().Parent();
  _question->SetActive(false);
  Cover::AddTo(*_question, [this] { _question->SetActive(false); });
  _questionText = &card.AddTitle("");
  card.AddButton("Keep it", [this] { _question->SetActive(false); });
  card.AddButton(
      "Yes, delete",
      [this] {
        _question->SetActive(false);
        if (const auto answer = std::exchange(_answer, nullptr)) answer();
      },
      ButtonLook::Danger);
}

void RuleUI::Ask(std::string question, std::function<void()> action) {
  _questionText->SetText(std::move(question));
  _answer = std::move(action);
  _question->SetActive(true);
}

}  // namespace Kelbo
