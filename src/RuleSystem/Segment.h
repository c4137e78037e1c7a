#pragma once

#include <memory>
#include <vector>

#include "RuleSystem/Instructions.h"
#include "RuleSystem/RuleTokens.h"
#include "Storage/RuleData.h"

namespace Kelbo {

class ConsumableTokenDefinition;
class IfTokenDefinition;
class LineSegment;
class Parser;
class SegmentList;
class WhileTokenDefinition;

using Tokens = std::vector<std::shared_ptr<Token>>;

// What the editor treats as a line: a line, a block's condition, or a block.
class IExpression {
 public:
  virtual ~IExpression() = default;
  virtual const Tokens& GetTokens() const = 0;
  // Keeps the first so many tokens.
  virtual void Slice(int tokenCount) = 0;
};

// One line of tokens.
class Expression final : public IExpression {
 public:
  Expression() = default;
  explicit Expression(Tokens lineTokens) : tokens(std::move(lineTokens)) {}
  Tokens tokens;
  // By which a line is known among those of its page, wherever it is moved to.
  std::string id;

  const Tokens& GetTokens() const override { return tokens; }
  void Slice(int tokenCount) override { tokens.resize(size_t(tokenCount)); }
  bool IsEmpty() const { return tokens.empty(); }

  // Tokens that name something unknown are logged and left out; a line with an unknown
  // entry stays empty. Until the line is edited, all that was left out is written back.
  void ReadFrom(const ExpressionData& data, RuntimeLibrary& library);
  void WriteTo(ExpressionData& data) const;

 private:
  std::vector<std::pair<size_t, TokenData>> _unread;
  Tokens _read;
};
using Expressions = std::vector<Expression>;

// What the segments of a page need to compile.
struct SegmentCompiler {
  Parser& parser;                 // closes each line
  InstructionPosition& position;  // of what is being compiled, for errors
};
using InstructionList = std::vector<Instruction>;

// A part of a page: a line, or a block that holds further segments. The editor
// moves segments about, so each is an object of its own.
class Segment : public std::enable_shared_from_this<Segment> {
 public:
  virtual ~Segment() = default;

  bool isCollapsed = false;
  int resultBaseIndex = 0;  // of the first line result inside; the editor keeps it
  int index = 0;            // the line's number in its page, from 0

  virtual IExpression& GetExpression() = 0;
  // Of a block; null for a line.
  virtual Expression* Condition() { return nullptr; }
  virtual std::vector<SegmentList*> Blocks() { return {}; }
  const std::vector<SegmentList*> Blocks() const { return const_cast<Segment*>(this)->Blocks(); }

  // The lines as they are stored, block markers included.
  virtual Expressions Serialize() const = 0;
  // The lines whose values later lines can use, in order.
  virtual std::vector<LineSegment*> GetResults() = 0;
  virtual std::vector<IExpression*> GetLines() = 0;
  // Numbers itself and what it holds; gives the next free number.
  virtual int AssignIndex(int indexBase) = 0;
  virtual void AppendInstructions(SegmentCompiler& compiler, InstructionList& code) = 0;
};
using SegmentPtr = std::shared_ptr<Segment>;

// The segments of a page or of a branch.
class SegmentList {
 public:
  SegmentList() = default;
  explicit SegmentList(std::vector<SegmentPtr> segments) : list(std::move(segments)) {}
  static constexpr ExpressionGroup group = ExpressionGroup::Action;
  std::vector<SegmentPtr> list;

  void AddNewExpression();
  void AddSegment(SegmentPtr segment) { list.push_back(std::move(segment)); }
  void InsertAt(int index, SegmentPtr segment);
  void AddSegmentAt(SegmentPtr segment, int index) { list.at(size_t(index)) = std::move(segment); }
  void RemoveAt(int index);
  // The second index counts after the segment was taken out.
  void Reorder(int startIndex, int moveToIndex);
  std::vector<IExpression*> Get() const;
  int AssignIndex(int index) const;
  void AppendInstructions(SegmentCompiler& compiler, InstructionList& code) const;
};

class LineSegment final : public Segment {
 public:
  explicit LineSegment(Tokens tokens = {});
  Expression expression;

  IExpression& GetExpression() override { return expression; }
  Expressions Serialize() const override { return {expression}; }
  std::vector<LineSegment*> GetResults() override { return {this}; }
  std::vector<IExpression*> GetLines() override { return {&expression}; }
  int AssignIndex(int indexBase) override {
    index = indexBase;
    return indexBase + 1;
  }
  void AppendInstructions(SegmentCompiler& compiler, InstructionList& code) override;
};

// What the two blocks share. As a line of its own a block has no tokens.
class BlockSegment : public Segment, public IExpression {
 public:
  BlockSegment();
  Expression condition;

  IExpression& GetExpression() override { return *this; }
  Expression* Condition() override { return &condition; }
  const Tokens& GetTokens() const override;
  void Slice(int tokenCount) override;
  Expressions Serialize() const override { return GetTokens(true, true); }
  // With or without the condition's line and the markers' lines.
  virtual Expressions GetTokens(bool includeCondition, bool includeControl) const = 0;
  std::vector<LineSegment*> GetResults() override;
  std::vector<IExpression*> GetLines() override;
  int AssignIndex(int indexBase) override;
};

class ConditionSegment final : public BlockSegment {
 public:
  ConditionSegment(const IfTokenDefinition& ifDefinition, const ConsumableTokenDefinition& elseDefinition,
                   const ConsumableTokenDefinition& endDefinition, Tokens conditionTokens = {},
                   SegmentList thenSegments = {}, SegmentList elseSegments = {});
  SegmentList thenBranch;
  SegmentList elseBranch;

  std::vector<SegmentList*> Blocks() override { return {&thenBranch, &elseBranch}; }
  using BlockSegment::GetTokens;
  Expressions GetTokens(bool includeCondition, bool includeControl) const override;
  void AppendInstructions(SegmentCompiler& compiler, InstructionList& code) override;

 private:
  const IfTokenDefinition& _ifDefinition;
  std::shared_ptr<Token> _ifToken, _elseToken, _endToken;
};

class WhileSegment final : public BlockSegment {
 public:
  WhileSegment(const WhileTokenDefinition& whileDefinition, const ConsumableTokenDefinition& endDefinition,
               Tokens conditionTokens = {}, SegmentList segments = {});
  SegmentList doBranch;

  std::vector<SegmentList*> Blocks() override { return {&doBranch}; }
  using BlockSegment::GetTokens;
  Expressions GetTokens(bool includeCondition, bool includeControl) const override;
  void AppendInstructions(SegmentCompiler& compiler, InstructionList& code) override;

 private:
  const WhileTokenDefinition& _whileDefinition;
  std::shared_ptr<Token> _whileToken, _endToken;
};

}  // namespace Kelbo
