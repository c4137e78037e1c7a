#include "EditorUI/Rules/MultiExpressionsUI.h"

#include <algorithm>

#include "EditorUI/Rules/FunctionUI.h"
#include "EditorUI/Rules/RuleEditing.h"
#include "Engine/Interface/Build.h"
#include "RuleSystem/Function.h"
#include "RuleSystem/FunctionParser.h"
#include "Runtime/RuntimeLibrary.h"

namespace Kelbo {
namespace {

using Engine::Color;
using Engine::Ui;

// How far the lines of a branch stand in from its edge, as long as there is room for words.
constexpr float Indent = 12, RightMargin = 4, LeastWidth = 290;

Ui AddList(const Ui& parent, const char* name) { return parent.AddColumn().Spacing(6).Named(name); }

}  // namespace

// ---- Showing

void MultiExpressionsUI::LoadExpressions(SegmentList& segments, float width, bool skipLastLine) {
  _segments = &segments;
  _skipLastLine = skipLastLine;
  for (int i = 0; i < Count(); ++i) _rows.push_back(&CreateExpressionUI(segments.list[size_t(i)], width));
}

Engine::SceneObject& MultiExpressionsUI::CreateExpressionUI(const SegmentPtr& segment, float width) {
  if (segment->Condition()) {
    auto& block = AddList(Ui(*this), "Block").Get<BlockExpressionUI>();
    block.page = page;
    block.list = this;
    block.Load(segment, width);
    return block.Object();
  }
  auto& line = page->AddRow<LineExpressionUI>(Ui(*this));
  line.list = this;
  line.Load(segment, LineExpressionUI::Kind::Line, width);
  return line.Object();
}

int MultiExpressionsUI::IndexOf(const Segment& segment) const {
  const auto found = std::ranges::find(_segments->list, &segment, &SegmentPtr::get);
  return found == _segments->list.end() ? -1 : int(found - _segments->list.begin());
}

void BlockExpressionUI::Load(const SegmentPtr& segment, float width) {
  const bool hasRoom = width > LeastWidth;
  const float indent = hasRoom ? Indent : 0, margin = hasRoom ? RightMargin : 0;
  const Ui block = Ui(*this).Padding({indent, 6, margin, 6});
  const SegmentFactory& kind = RuleEditing::KindOf(*segment);
  block.Background(kind.segmentBackgroundColor, Engine::InterfaceTheme::Get().radius);
  const Ui edge = block.AddPanel("Edge").Fill({0, 0, 0, 0}).Background(kind.tokenOutlineColor, 2);
  edge.Element().SetAnchors({0, 0}, {0, 1});
  edge.Element().SetOffsets({3, 8}, {7, -8});
  edge.Get<Engine::Image>().catchesPointers = false;

  width -= indent + margin;
  auto& condition = page->AddRow<LineExpressionUI>(block);
  condition.list = list;
  condition.Load(segment, LineExpressionUI::Kind::Condition, width);
  if (segment->isCollapsed) return;
  const auto branches = segment->Blocks();
  const bool canHaveElse = branches.size() > 1 && branches[1]->list.empty();
  AddBranch(*branches[0], width, canHaveElse ? branches[1] : nullptr);
  if (branches.size() < 2 || canHaveElse) return;
  Engine::Label& otherwise = block.AddText("else");
  otherwise.SetBold(true);
  Ui(otherwise).Height(28);
  AddBranch(*branches[1], width, nullptr);
}

void BlockExpressionUI::AddBranch(SegmentList& branch, float width, SegmentList* elseBranch) {
  auto& lines = AddList(Ui(*this), "Branch").Get<MultiExpressionsUI>();
  lines.page = page;
  lines.LoadExpressions(branch, width);
  auto& add = page->AddRow<AddSegmentUI>(Ui(*this));
  add.expressions = &lines;
  add.elseBranch = elseBranch;
  add.Load();
}

// ---- Changing

// What this version can't read looks empty, too, but is still there.
static bool IsEmpty(Segment& segment) {
  const auto* line = dynamic_cast<const LineSegment*>(&segment);
  ExpressionData stored;
  if (line) line->expression.WriteTo(stored);
  return line && stored.tokens.empty();
}

void MultiExpressionsUI::AddSegment(SegmentPtr segment) { AddSegmentAt(std::move(segment), Count()); }

void MultiExpressionsUI::AddSegmentAt(SegmentPtr segment, int index) {
  FunctionUI& shown = *page;
  const bool isBlock = !dynamic_cast<const LineSegment*>(segment.get());
  if (isBlock && index > 0 && IsEmpty(*_segments->list.at(size_t(index - 1))))
    shown.UpdateLineOrder([&] { _segments->RemoveAt(--index); });
  shown.UpdateLineOrder([&] { _segments->InsertAt(index, segment); });
  shown.Reload();
  shown.Write(*segment);
}

void MultiExpressionsUI::RemoveExpression(int index) {
  page->UpdateLineOrder([&] { _segments->RemoveAt(index); });
  page->Reload();
}

void MultiExpressionsUI::DeleteElse(int index) {
  page->UpdateLineOrder([&] { _segments->list.at(size_t(index))->Blocks().at(1)->list.clear(); });
  page->Reload();
}

// Empty lines keep the places of the copy's lines, so that what refers to later lines
// moves on first.
void MultiExpressionsUI::CloneBelowExpression(int index) {
  const SegmentPtr source = _segments->list.at(size_t(index));
  std::vector<int> results;
  for (const LineSegment* line : source->GetResults()) results.push_back(line->resultBaseIndex);
  const int count = int(results.size());
  page->UpdateLineOrder([&] {
    for (int i = 0; i < count; ++i) _segments->InsertAt(index + 1, std::make_shared<LineSegment>());
  });
  RuntimeLibrary& library = *page->Editing().library;
  const SegmentPtr copy = library.functionParser->CloneSegment(*source, library);
  if (count > 0) SegmentUtils::ReassignClonedResults(*copy, results, results.front() + count);
  for (int i = 0; i < count; ++i) _segments->RemoveAt(index + 1);
  _segments->InsertAt(index + 1, copy);
  page->Reload();
}

void MultiExpressionsUI::ReorderExpression(int startIndex, int moveToIndex) {
  page->UpdateLineOrder([&] { _segments->Reorder(startIndex, moveToIndex); });
  page->Reload();
}

void MultiExpressionsUI::ChangeParent(int startIndex, MultiExpressionsUI& target, int moveToIndex) {
  page->UpdateLineOrder([&] {
    const SegmentPtr moved = _segments->list.at(size_t(startIndex));
    _segments->RemoveAt(startIndex);
    target._segments->InsertAt(moveToIndex, moved);
  });
  page->Reload();
}

// ---- Adding

void AddSegmentUI::Build() {
  const Ui row = Ui(*this).AddRow().Spacing(6);
  const auto add = [&](const std::string& title, Engine::Ui::Action action) {
    Engine::Button& button = row.AddButton("+ " + title, std::move(action), Engine::ButtonLook::Quiet);
    Ui(button).Padding({10, 0});
  };
  for (const auto& factory : page->Editing().SegmentKinds())
    add(factory->displayName, [this, factory] { expressions->AddSegment(factory->CreateNew()); });
  if (elseBranch) add("Else", [this] { AddElse(); });
}

void AddSegmentUI::AddElse() {
  FunctionUI& shown = *page;
  const auto line = std::make_shared<LineSegment>();
  shown.UpdateLineOrder([&] { elseBranch->AddSegment(line); });
  shown.Reload();
  shown.Write(*line);
}

// ---- The last line

void HighlightExpression::OnEnabled() {
  for (auto* changed : {&page->onReloaded, &page->onTokenUpdated})
    changed->Add(*this, [this] { HighlighLastWhen(); });
}

void HighlightExpression::OnDisabled() {
  if (!page) return;
  page->onReloaded.Remove(*this);
  page->onTokenUpdated.Remove(*this);
}

void HighlightExpression::HighlighLastWhen() const {
  const auto lists = page->Lists();
  if (lists.empty()) return;
  const auto& rows = lists.front()->Rows();
  for (const auto& row : rows)
    if (auto* line = row->GetComponent<LineExpressionUI>()) line->ToggleHighlight(row == rows.back());
}

}  // namespace Kelbo
