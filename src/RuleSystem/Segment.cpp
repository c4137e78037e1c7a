#include "RuleSystem/Segment.h"

#include "Engine/Core/Guid.h"
#include "RuleSystem/ControlTokens.h"
#include "Runtime/RuntimeLibrary.h"
#include "Storage/StorageHelper.h"

namespace Kelbo {
namespace {

std::shared_ptr<Token> MakeToken(const TokenDefinition& definition) {
  return std::static_pointer_cast<Token>(definition.CreateToken());
}

void Append(Expressions& lines, const SegmentList& segments) {
  for (const auto& segment : segments.list) {
    Expressions added = segment->Serialize();
    lines.insert(lines.end(), added.begin(), added.end());
  }
}

}  // namespace

// ---- Lines

void Expression::ReadFrom(const ExpressionData& data, RuntimeLibrary& library) {
  if (!data.id.empty()) id = data.id;
  tokens.clear();
  _unread.clear();
  try {
    for (const TokenData& record : data.tokens) {
      tokens.push_back(std::static_pointer_cast<Token>(library.CreateToken(record.guid)));
      tokens.back()->Initialize(record);
    }
    StorageHelper::ReadFromData(tokens, data.tokens, library, _unread);
  } catch (const Engine::Error& error) {
    Engine::Log::Exception(error);
    tokens.clear();
    for (const TokenData& record : data.tokens) _unread.emplace_back(_unread.size(), record);
  }
  if (!_unread.empty()) _read = tokens;
}

void Expression::WriteTo(ExpressionData& data) const {
  data.id = id;
  StorageHelper::WriteToData(tokens, data.tokens);
  if (tokens == _read) StorageHelper::Restore(data.tokens, _unread);
}

LineSegment::LineSegment(Tokens tokens) : expression(std::move(tokens)) { expression.id = Engine::NewGuid(); }

// ---- Lists of segments

void SegmentList::AddNewExpression() { AddSegment(std::make_shared<LineSegment>()); }

void SegmentList::InsertAt(int index, SegmentPtr segment) {
  list.insert(list.begin() + index, std::move(segment));
}

void SegmentList::RemoveAt(int index) { list.erase(list.begin() + index); }

void SegmentList::Reorder(int startIndex, int moveToIndex) {
  SegmentPtr moved = list.at(size_t(startIndex));
  RemoveAt(startIndex);
  InsertAt(moveToIndex, std::move(moved));
}

std::vector<IExpression*> SegmentList::Get() const {
  std::vector<IExpression*> expressions;
  for (const auto& segment : list) expressions.push_back(&segment->GetExpression());
  return expressions;
}

int SegmentList::AssignIndex(int index) const {
  for (const auto& segment : list) index = segment->AssignIndex(index);
  return index;
}

// ---- Blocks

BlockSegment::BlockSegment() { condition.id = Engine::NewGuid(); }

const Tokens& BlockSegment::GetTokens() const {
  static const Tokens none;
  return none;
}

void BlockSegment::Slice(int) { throw Engine::Error("A block cannot be cut."); }

std::vector<LineSegment*> BlockSegment::GetResults() {
  std::vector<LineSegment*> results;
  for (SegmentList* block : Blocks())
    for (const auto& segment : block->list)
      for (LineSegment* line : segment->GetResults()) results.push_back(line);
  return results;
}

std::vector<IExpression*> BlockSegment::GetLines() {
  std::vector<IExpression*> lines{&condition};
  for (SegmentList* block : Blocks())
    for (const auto& segment : block->list)
      for (IExpression* line : segment->GetLines()) lines.push_back(line);
  return lines;
}

int BlockSegment::AssignIndex(int indexBase) {
  index = indexBase++;
  for (SegmentList* block : Blocks()) indexBase = block->AssignIndex(indexBase);
  return indexBase;
}

ConditionSegment::ConditionSegment(const IfTokenDefinition& ifDefinition,
                                   const ConsumableTokenDefinition& elseDefinition,
                                   const ConsumableTokenDefinition& endDefinition, Tokens conditionTokens,
                                   SegmentList thenSegments, SegmentList elseSegments)
    : thenBranch(std::move(thenSegments)),
      elseBranch(std::move(elseSegments)),
      _ifDefinition(ifDefinition),
      _ifToken(MakeToken(ifDefinition)),
      _elseToken(MakeToken(elseDefinition)),
      _endToken(MakeToken(endDefinition)) {
  condition.tokens = std::move(conditionTokens);
}

Expressions ConditionSegment::GetTokens(bool includeCondition, bool includeControl) const {
  Expressions lines;
  if (includeControl) lines.emplace_back(Tokens{_ifToken});
  if (includeCondition) lines.push_back(condition);
  Append(lines, thenBranch);
  if (includeControl && !elseBranch.list.empty()) lines.emplace_back(Tokens{_elseToken});
  Append(lines, elseBranch);
  if (includeControl) lines.emplace_back(Tokens{_endToken});
  return lines;
}

WhileSegment::WhileSegment(const WhileTokenDefinition& whileDefinition,
                           const ConsumableTokenDefinition& endDefinition, Tokens conditionTokens,
                           SegmentList segments)
    : doBranch(std::move(segments)),
      _whileDefinition(whileDefinition),
      _whileToken(MakeToken(whileDefinition)),
      _endToken(MakeToken(endDefinition)) {
  condition.tokens = std::move(conditionTokens);
}

Expressions WhileSegment::GetTokens(bool includeCondition, bool includeControl) const {
  Expressions lines;
  if (includeControl) lines.emplace_back(Tokens{_whileToken});
  if (includeCondition) lines.push_back(condition);
  Append(lines, doBranch);
  if (includeControl) lines.emplace_back(Tokens{_endToken});
  return lines;
}

}  // namespace Kelbo
