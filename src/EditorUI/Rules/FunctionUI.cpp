#include "EditorUI/Rules/FunctionUI.h"

#include "EditorUI/Rules/RuleEditing.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "RuleSystem/Rule.h"
#include "Runtime/ParameterType.h"
#include "Widgets/Kit.h"

namespace Kelbo {
namespace {

using Engine::RectTransform;
using Engine::Ui;

constexpr float SideMargin = 8;

// Each line has a value that later ones can use; a condition has none of its own.
int AssignResultOrder(const SegmentList& segments, int base) {
  for (const auto& segment : segments.list) {
    segment->resultBaseIndex = base;
    if (!segment->Condition()) ++base;
    for (const SegmentList* branch : segment->Blocks()) base = AssignResultOrder(*branch, base);
  }
  return base;
}

}  // namespace

FunctionUI& FunctionUI::AddTo(const Ui& parent) {
  const Ui whole = parent.AddPanel("Lines");
  const Ui content = whole.AddScrollColumn().Padding({SideMargin, 8, SideMargin, 8}).Spacing(6);
  auto& made = whole.Get<FunctionUI>();
  made._scroll = &content.GetScrollView();
  made._content = &content.Object();
  made._scroll->onScrolled.Add(made, [&made](const Engine::Vector2&) { made.ShowSeenRows(); });
  const Ui sign =
      Kit::AddEmpty(whole, "magic", "Nothing happens here yet. A rule runs again and again while you play.",
                    "Write the first line", [&made] { made.onFirstLine(false); });
  sign.AddButton("Begin with “if”", [&made] { made.onFirstLine(true); });
  made._emptySign = &sign.Object();
  RectTransform::Of(whole)->onResized.Add(made, [&made] {
    if (made._function && made._width != RectTransform::Of(made.Object())->Width())
      made.Reload();
    else
      made.ShowSeenRows();
  });
  return made;
}

void FunctionUI::LoadPage(std::shared_ptr<Function> function, RuleEditing& editing) {
  _function = std::move(function);
  _editing = &editing;
  Reload();
}

void FunctionUI::Clear() {
  _function = nullptr;
  _rows.clear();
  _content->DestroyChildren();
  _emptySign->SetActive(true);
}

void FunctionUI::Reload() {
  if (!_function) return;
  _rows.clear();
  _content->DestroyChildren();
  // What calls a function may be a copy, and the function may give something else now.
  _editing->rule->UpdateReferencedTypes();
  _editing->factory.EvaluateTypes();
  AssignResultOrder(_function->segments, 0);
  _width = Ui(*this).Element().Width();
  const float width = _width - 2 * SideMargin;
  const auto* callable = dynamic_cast<const Callable*>(_function.get());

  const Ui content(*_content);
  auto& list = content.AddColumn().Spacing(6).Named("Page").Get<MultiExpressionsUI>();
  list.page = this;
  list.LoadExpressions(_function->segments, width, callable);
  _emptySign->SetActive(list.Count() == 0 && !callable);
  if (!_emptySign->IsActive()) {
    auto& add = AddRow<AddSegmentUI>(content);
    add.expressions = &list;
    add.Load();
  }
  if (callable && !_function->segments.list.empty()) {
    const std::string what = callable->returnType ? callable->returnType->displayName : "something";
    content.AddSmallText("At the end it gives back: " + what);
    auto& last = AddRow<LineExpressionUI>(content);
    last.list = &list;
    last.Load(_function->segments.list.back(), LineExpressionUI::Kind::Return, width);
  }
  Engine::InterfaceSystem::RebuildLayout(*_content);
  ShowSeenRows();
  onReloaded();
}

Engine::SceneObject& FunctionUI::AddRowObject(const Ui& container) {
  return container.AddPanel("Line").Object();
}

// With some room to spare, for fast fingers.
void FunctionUI::ShowSeenRows() const {
  const RectTransform& window = *RectTransform::Of(_scroll->Object());
  const float top = window.WorldCorners()[1].y, bottom = window.WorldCorners()[0].y;
  const float spare = (top - bottom) / 4;
  const auto rows = _rows;
  for (const auto& row : rows) {
    if (!row) continue;
    const auto corners = RectTransform::Of(row->Object())->WorldCorners();
    if (corners[0].y < top + spare && corners[1].y > bottom - spare) row->Show();
  }
}

void FunctionUI::UpdateLineOrder(const std::function<void()>& operation) {
  ExpressionUtils::ChangeExpressionsOrder([this] { return _function->GetResults(); },
                                          [this] { return _function->GetLines(); }, operation);
}

void FunctionUI::Write(const Segment& segment) {
  for (const auto& row : std::vector(_rows)) {
    auto* line = dynamic_cast<LineExpressionUI*>(row.Get());
    if (line && line->GetSegment().get() == &segment) return line->SelectToken(int(line->GetTokens().size()));
  }
}

void FunctionUI::ScrollTo(const Engine::SceneObject& part) const {
  Engine::InterfaceSystem::RebuildLayout(*_content);
  _scroll->ScrollTo(*RectTransform::Of(part));
  ShowSeenRows();
}

void FunctionUI::RecheckLines() const {
  for (const auto& row : _rows)
    if (auto* line = dynamic_cast<LineExpressionUI*>(row.Get())) line->Recheck();
}

bool FunctionUI::IsUsed(const Segment& line) const {
  return std::ranges::any_of(_function->GetAllTokens(), [&](const auto& token) {
    const auto* result = dynamic_cast<const GetActionResultToken*>(token.get());
    return result && result->actionIndex == line.resultBaseIndex;
  });
}

std::vector<MultiExpressionsUI*> FunctionUI::Lists() const {
  std::vector<MultiExpressionsUI*> lists;
  const std::function<void(const Engine::SceneObject&)> find = [&](const Engine::SceneObject& object) {
    if (auto* list = object.GetComponent<MultiExpressionsUI>(); list && list->IsLive()) lists.push_back(list);
    for (const Engine::SceneObject* child : object.Children())
      if (!child->IsDying()) find(*child);
  };
  find(*_content);
  return lists;
}

}  // namespace Kelbo
