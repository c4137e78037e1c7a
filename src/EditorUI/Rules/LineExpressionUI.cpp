#include "EditorUI/Rules/LineExpressionUI.h"

#include "EditorUI/Rules/DraggableRuleLine.h"
#include "EditorUI/Rules/FunctionUI.h"
#include "EditorUI/Rules/RuleEditing.h"
#include "Engine/Interface/Build.h"
#include "Engine/Interface/PressEffect.h"
#include "Engine/Rendering/QuadBatch.h"
#include "RuleSystem/ControlTokens.h"

namespace Kelbo {
namespace {

using Engine::Color;
using Engine::Image;
using Engine::Rect;
using Engine::RectTransform;
using Engine::Ui;

constexpr float HandleWidth = 44;
// Around the words, and of the sentence below them.
constexpr float Margin = 6, FaultHeight = 22;

RectTransform& AddPart(Engine::SceneObject& parent, const char* name, const Rect& place) {
  auto& part = parent.AddChild(name).AddComponent<RectTransform>();
  part.SetInset(0, place.x, place.width);
  part.SetInset(1, place.y, place.height);
  return part;
}

}  // namespace

// ---- Rows

void PageRow::Show() {
  if (_isBuilt) return;
  _isBuilt = true;
  Build();
}

void PageRow::SetHeight(float height) const { Ui(*this).Height(height); }

void DottedEdge::Draw(Engine::QuadBatch& batch, const Rect& rect, const Engine::QuadColors& colors) {
  constexpr float dash = 6, step = 11, width = 2, corner = 8;
  for (float x = rect.x + corner; x + dash < rect.Max().x; x += step) {
    batch.AddRect({x, rect.y, dash, width}, colors);
    batch.AddRect({x, rect.Max().y - width, dash, width}, colors);
  }
  for (float y = rect.y + corner; y + dash < rect.Max().y; y += step) {
    batch.AddRect({rect.x, y, width, dash}, colors);
    batch.AddRect({rect.Max().x - width, y, width, dash}, colors);
  }
}

// ---- What the line shows

void LineExpressionUI::Load(const SegmentPtr& segment, Kind kind, float width) {
  _segment = segment;
  _kind = kind;
  _width = width;
  Expression* expression = segment->Condition();
  if (!expression) expression = &dynamic_cast<LineSegment&>(*segment).expression;
  _expression = std::shared_ptr<Expression>(segment, expression);
  Redraw();
}

std::vector<TokenUIData> LineExpressionUI::MakeItems() const {
  std::vector<TokenUIData> items;
  for (const auto& token : GetTokens()) items.emplace_back(*token, TokenUIData::Place::Line);
  for (size_t i = items.size(); i-- > 1;) items[i].TellApartFrom(items[i - 1]);
  for (size_t i = _fault.firstWord; i < std::min(_fault.endWord, items.size()); ++i) items[i].Mark();
  const Color& color = Engine::InterfaceTheme::Get().accent;
  if (!GetTokens().empty())
    items.push_back(TokenUIData("", "plus", color).Quiet(_fault.text.empty()));
  else
    items.emplace_back(_kind == Kind::Condition ? "What has to be true?" : "What happens?", "plus", color);
  return items;
}

LineFault LineExpressionUI::FindFault() const {
  RuleEditing& editing = page->Editing();
  const auto isBreak = [](const auto& token) { return dynamic_cast<const BreakLoopToken*>(token.get()); };
  if (std::ranges::any_of(GetTokens(), isBreak) && !editing.IsInLoop(*_segment))
    return {"There is no “while” to leave here."};
  const LineFault fault = LineCheck(editing).Find(GetTokens(), RuleEditing::GoalOf(*_segment));
  if (!fault.text.empty() || _kind == Kind::Condition || !LineCheck::DoesNothing(GetTokens())) return fault;
  return page->IsUsed(*_segment) ? fault : LineFault{"This line does nothing yet."};
}

float LineExpressionUI::CaptionWidth() const { return _kind == Kind::Condition ? 74 : 0; }
float LineExpressionUI::WordsWidth() const { return _width - HandleWidth - 2 * Margin; }

void LineExpressionUI::Redraw() {
  _selectedTokenIndex = -1;
  _fault = FindFault();
  const auto items = MakeItems();
  WordFlow flow(WordsWidth(), CaptionWidth());
  for (const TokenUIData& item : items) flow.Add(item);
  SetHeight(flow.Height() + 2 * Margin + (_fault.text.empty() ? 0 : FaultHeight));
  if (!IsBuilt()) return;
  FillWords(items);
  ShowState();
}

void LineExpressionUI::Recheck() {
  if (_selectedTokenIndex < 0 && FindFault() != _fault) Redraw();
}

void LineExpressionUI::FillWords(const std::vector<TokenUIData>& items) {
  WordFlow(WordsWidth(), CaptionWidth()).Show(*_strip, items);
  if (_kind == Kind::Return) _strip->Buttons()[0]->SetDisabled();
}

void LineExpressionUI::Build() {
  const Ui row(*this);
  row.Background(Engine::InterfaceTheme::Get().surface, Engine::InterfaceTheme::Get().radius);
  _dots = &row.Get<DottedEdge>();
  row.Get<ExpressionEditActions>().line = this;
  AddHandle();
  auto& words =
      AddPart(Object(), "Words", {HandleWidth + Margin, Margin, WordsWidth(), WordButton::height}).Object();
  auto& strip = words.AddComponent<TokenToggleStrip>();
  strip.prefab = page->WordTemplate();
  strip.content = RectTransform::Of(words);
  auto& group = words.AddComponent<Engine::ToggleGroup>();
  group.allowsAllOff = true;
  strip.toggleGroup = &group;
  strip.onSelectionChanged.Add(*this, [this](int index) { OnToggleElementSelected(index); });
  strip.onToggleDeselected.Add(*this, [this](int index) { OnToggleElementDeselected(index); });
  _strip = &strip;
  if (_kind == Kind::Condition) AddCaption();

  auto& place = AddPart(Object(), "What is missing", {});
  place.SetAnchors({0, 0}, {1, 0});
  place.SetPivot({0, 0});
  place.SetOffsets({HandleWidth + Margin, 4}, {-Margin, 4 + FaultHeight});
  auto& text = place.Object().AddComponent<Engine::Label>();
  Engine::LabelStyle style;
  style.size = Engine::InterfaceTheme::Get().smallText;
  style.maxLines = 1;
  text.SetStyle(style);
  text.color = Engine::InterfaceTheme::Get().warning;
  _faultText = &text;
  FillWords(MakeItems());
  ShowState();
}

// The number by which other lines refer to this one. It opens what can be done with the
// line, and moves it.
void LineExpressionUI::AddHandle() {
  if (_kind == Kind::Return) return;
  Engine::SceneObject& handle =
      AddPart(Object(), "Handle", {2, Margin, HandleWidth, WordButton::height}).Object();
  const Ui grip = Ui(handle).Background(Color::Clear, 10);
  auto& number = AddPart(handle, "Number", {0, 3, HandleWidth, 18}).Object().AddComponent<Engine::Label>();
  number.SetSize(Engine::InterfaceTheme::Get().smallText);
  number.SetAlign(Engine::TextAlign::Center);
  number.SetText(std::to_string(_segment->index + 1));
  auto& sign = AddPart(handle, "Sign", {13, 22, 18, 18}).Object().AddComponent<Engine::Icon>();
  sign.Show("drag");
  sign.size = 18;
  number.color = sign.color = Engine::InterfaceTheme::Get().mutedText;
  grip.Get<Engine::Button>().onClick.Add(*this, [this] { page->onMenu(*this); });
  grip.Get<DraggableRuleLine>().line = this;
}

// Folds the block away.
void LineExpressionUI::AddCaption() {
  const bool isWhile = dynamic_cast<const WhileSegment*>(_segment.get());
  Engine::SceneObject& caption =
      AddPart(*_strip->Object().Parent(), "Fold",
              {HandleWidth + Margin, Margin, CaptionWidth() - 8, WordButton::height})
          .Object();
  const Ui face = Ui(caption).Background(Engine::InterfaceTheme::Get().flowWord, 10);
  face.Get<Engine::PressEffect>();
  face.Get<Engine::Button>().onClick.Add(*this, [this] {
    _segment->isCollapsed = !_segment->isCollapsed;
    page->Reload();
  });
  auto& text = AddPart(caption, "Title", {6, 0, CaptionWidth() - 32, WordButton::height})
                   .Object()
                   .AddComponent<Engine::Label>();
  text.SetText(isWhile ? "while" : "if");
  text.SetBold(true);
  text.SetAlign(Engine::TextAlign::Center);
  auto& sign =
      AddPart(caption, "Sign", {CaptionWidth() - 25, 15, 14, 14}).Object().AddComponent<Engine::Icon>();
  sign.Show(_segment->isCollapsed ? "forward" : "down");
  sign.size = 14;
  text.color = sign.color = Engine::InterfaceTheme::Get().text;
}

void LineExpressionUI::ShowState() const {
  const Engine::InterfaceTheme& look = Engine::InterfaceTheme::Get();
  auto& ground = Object().Require<Image>();
  const bool isLit = _selectedTokenIndex >= 0;
  ground.color = _isHighlighted ? Color::Lerp(look.surface, look.accent, 0.16f) : Color(look.surface);
  ground.borderWidth = isLit ? 2 : 0;
  ground.borderColor = look.accent;
  _dots->color = _fault.text.empty() || isLit ? Color::Clear : Color(look.warning);
  _faultText->SetText(_fault.text);
}

void LineExpressionUI::ToggleHighlight(bool on) {
  _isHighlighted = on;
  if (IsBuilt()) ShowState();
}

// ---- Choosing

void LineExpressionUI::SelectToken(int index) {
  Show();
  _strip->Select(index);
  OnToggleElementSelected(index);
}

void LineExpressionUI::OnToggleElementSelected(int index) {
  _selectedTokenIndex = index;
  _before = GetTokens();
  _wasMarked = _fault.endWord == size_t(index) + 1;
  RuleEditing& editing = page->Editing();
  editing.factory.SetCurrentExpression(SegmentList::group, _segment->resultBaseIndex, *editing.parser,
                                       GetSelectedSubExpression());
  ShowState();
  page->onSelected(*this);
}

void LineExpressionUI::OnToggleElementDeselected(int index) {
  if (index != _selectedTokenIndex) return;
  _selectedTokenIndex = -1;
  ShowState();
  page->onDeselected(*this);
}

void LineExpressionUI::ClearSelection() {
  _selectedTokenIndex = -1;
  if (!IsBuilt()) return;
  _strip->ClearSelection();
  ShowState();
}

Tokens LineExpressionUI::GetSelectedSubExpression() const {
  if (_selectedTokenIndex < 0) return {};
  return {GetTokens().begin(), GetTokens().begin() + _selectedTokenIndex};
}

// ---- Writing

Tokens LineExpressionUI::LineWith(const std::shared_ptr<Token>& token) const {
  const auto place = _before.begin() + _selectedTokenIndex;
  const Tokens tokens =
      page->Editing().autocompleter.Append({_before.begin(), place}, RuleEditing::GoalOf(*_segment), token);
  if (place == _before.end()) return tokens;
  const auto followedBy = [&](Tokens::const_iterator rest) {
    Tokens line = tokens;
    line.insert(line.end(), rest, _before.end());
    return line;
  };
  const auto isDone = [&](const Tokens& line) {
    return page->Editing().autocompleter.IsFinished(line, RuleEditing::GoalOf(*_segment));
  };
  // Some words go before what is there, such as "not". In the place of a marked word they stand alone.
  const Tokens withOld = followedBy(place), line = followedBy(place + 1);
  return !_wasMarked && !isDone(line) && isDone(withOld) ? withOld : line;
}

void LineExpressionUI::ReplaceToken(const std::shared_ptr<Token>& token) {
  const size_t next = size_t(_selectedTokenIndex) + 1;
  if (next > _before.size()) return GoOnWriting(LineWith(token));
  ChangeTokens(LineWith(token));
  if (next == _before.size() && !_fault.text.empty()) return SelectToken(int(GetTokens().size()));
  page->onTokenUpdated();
}

void LineExpressionUI::TryToken(const std::shared_ptr<Token>& token) {
  const int place = _selectedTokenIndex;
  ChangeTokens(token ? LineWith(token) : _before);
  _selectedTokenIndex = place;
  _strip->Select(place);
  ShowState();
}

void LineExpressionUI::DeleteFromSelectedToken() {
  Tokens tokens = GetTokens();
  tokens.resize(size_t(_selectedTokenIndex));
  GoOnWriting(std::move(tokens));
}

void LineExpressionUI::ChangeTokens(Tokens tokens) {
  _expression->tokens = std::move(tokens);
  page->Editing().factory.EvaluateTypes();
  Redraw();
  page->RecheckLines();
}

void LineExpressionUI::GoOnWriting(Tokens tokens) {
  ChangeTokens(std::move(tokens));
  SelectToken(int(GetTokens().size()));
}

}  // namespace Kelbo
