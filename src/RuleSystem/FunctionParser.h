#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Engine/Math/Color.h"
#include "RuleSystem/Function.h"
#include "Storage/RuleData.h"

namespace Kelbo {

class FunctionParser;

// Makes segments of one kind. The editor offers the kinds and colours them.
class SegmentFactory : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<SegmentFactory>& f);
  std::string displayName;
  Engine::Color addButtonColor, segmentBackgroundColor, tokenOutlineColor;

  virtual SegmentPtr CreateNew() const = 0;
  // Whether a stored segment that starts with this token is of the kind.
  virtual bool CanParse(const TokenData& first) const = 0;
  virtual SegmentPtr Parse(FunctionParser& parser) const = 0;
};

class LineSegmentFactory final : public SegmentFactory {
 public:
  SegmentPtr CreateNew() const override;
  bool CanParse(const TokenData&) const override { return true; }
  SegmentPtr Parse(FunctionParser& parser) const override;
};
class ConditionSegmentFactory final : public SegmentFactory {
 public:
  std::shared_ptr<IfTokenDefinition> ifToken;
  std::shared_ptr<ConsumableTokenDefinition> elseToken, endToken;
  SegmentPtr CreateNew() const override;
  bool CanParse(const TokenData& first) const override;
  SegmentPtr Parse(FunctionParser& parser) const override;
};
class WhileSegmentFactory final : public SegmentFactory {
 public:
  std::shared_ptr<WhileTokenDefinition> whileToken;
  std::shared_ptr<ConsumableTokenDefinition> endToken;
  SegmentPtr CreateNew() const override;
  bool CanParse(const TokenData& first) const override;
  SegmentPtr Parse(FunctionParser& parser) const override;
};

// Rebuilds the segments of a page from its stored lines, in which blocks are marked
// by lines of their own.
class FunctionParser final : public Engine::Asset {
 public:
  using StartsEmpty = void;
  static void Describe(Engine::Fields<FunctionParser>& f);
  std::vector<std::shared_ptr<SegmentFactory>> segmentFactories;  // the first that can parse does

  std::vector<SegmentPtr> Parse(const FunctionData& data, RuntimeLibrary& library);
  SegmentPtr CloneSegment(const Segment& segment, RuntimeLibrary& library);

  // ---- For the factories
  SegmentPtr ParseNext();
  bool IsAtEnd() const;
  bool CheckAhead(const TokenDefinition& definition) const;
  const ExpressionData& ConsumeExpression();
  void ConsumeToken(const TokenDefinition& definition);
  RuntimeLibrary& Library() const { return *_library; }

 private:
  const FunctionData* _data = nullptr;
  RuntimeLibrary* _library = nullptr;
  size_t _next = 0;
  int _depth = 0;
};

// Turns old statements, conditions before actions, into pages.
class StatementCompatibilityProcessor final : public Engine::Asset {
 public:
  using StartsEmpty = void;
  static void Describe(Engine::Fields<StatementCompatibilityProcessor>& f);
  // Whose tokens it looks for and writes.
  struct Words {
    std::shared_ptr<TokenDefinition> boolean, ifToken, elseToken, endToken, breakToken, andToken, notToken,
        getActionResult, breakWithResult;
  };
  Words words;

  FunctionData ConvertStatementDataToFunctionData(const StatementData& statement) const;

 private:
  void AddCondition(std::vector<ExpressionData>& lines, const ExpressionData& condition) const;
  void AddLine(std::vector<ExpressionData>& lines, const ExpressionData& line, int resultOffset) const;
};

}  // namespace Kelbo
