#include "RuleSystem/FunctionParser.h"

#include "Engine/Core/Fields.h"
#include "Engine/Core/Log.h"
#include "RuleSystem/ControlTokens.h"
#include "RuleSystem/EvaluationContext.h"

namespace Kelbo {
namespace {

SegmentList OneEmptyLine() {
  SegmentList segments;
  segments.AddNewExpression();
  return segments;
}

void ParseLine(FunctionParser& parser, Expression& line) {
  line.ReadFrom(parser.ConsumeExpression(), parser.Library());
}

// Up to one of the markers, or to the end of a page whose last blocks are not closed.
SegmentList ParseBranch(FunctionParser& parser, const TokenDefinition& end,
                        const TokenDefinition* otherEnd = nullptr) {
  SegmentList branch;
  while (!parser.IsAtEnd() && !parser.CheckAhead(end) && !(otherEnd && parser.CheckAhead(*otherEnd)))
    branch.AddSegment(parser.ParseNext());
  return branch;
}

}  // namespace

// ---- Kinds of segments

void SegmentFactory::Describe(Engine::Fields<SegmentFactory>& f) {
  f.Base<Engine::Asset>()
      .Field("displayName", &SegmentFactory::displayName)
      .Field("addButtonColor", &SegmentFactory::addButtonColor)
      .Field("segmentBackgroundColor", &SegmentFactory::segmentBackgroundColor)
      .Field("tokenOutlineColor", &SegmentFactory::tokenOutlineColor);
}

SegmentPtr LineSegmentFactory::CreateNew() const { return std::make_shared<LineSegment>(); }

SegmentPtr LineSegmentFactory::Parse(FunctionParser& parser) const {
  auto segment = std::make_shared<LineSegment>();
  ParseLine(parser, segment->expression);
  return segment;
}

SegmentPtr ConditionSegmentFactory::CreateNew() const {
  return std::make_shared<ConditionSegment>(*ifToken, *elseToken, *endToken, Tokens(), OneEmptyLine());
}

bool ConditionSegmentFactory::CanParse(const TokenData& first) const { return first.guid == ifToken->guid; }

SegmentPtr ConditionSegmentFactory::Parse(FunctionParser& parser) const {
  auto segment = std::make_shared<ConditionSegment>(*ifToken, *elseToken, *endToken);
  parser.ConsumeToken(*ifToken);
  ParseLine(parser, segment->condition);
  segment->thenBranch = ParseBranch(parser, *endToken, elseToken.get());
  if (parser.CheckAhead(*elseToken)) {
    parser.ConsumeToken(*elseToken);
    segment->elseBranch = ParseBranch(parser, *endToken);
  }
  parser.ConsumeToken(*endToken);
  return segment;
}

SegmentPtr WhileSegmentFactory::CreateNew() const {
  return std::make_shared<WhileSegment>(*whileToken, *endToken, Tokens(), OneEmptyLine());
}

bool WhileSegmentFactory::CanParse(const TokenData& first) const { return first.guid == whileToken->guid; }

SegmentPtr WhileSegmentFactory::Parse(FunctionParser& parser) const {
  auto segment = std::make_shared<WhileSegment>(*whileToken, *endToken);
  parser.ConsumeToken(*whileToken);
  ParseLine(parser, segment->condition);
  segment->doBranch = ParseBranch(parser, *endToken);
  parser.ConsumeToken(*endToken);
  return segment;
}

// ---- Stored pages

void FunctionParser::Describe(Engine::Fields<FunctionParser>& f) {
  f.Base<Engine::Asset>().CopyOnly("segmentFactories", &FunctionParser::segmentFactories);
}

std::vector<SegmentPtr> FunctionParser::Parse(const FunctionData& data, RuntimeLibrary& library) {
  _data = &data;
  _library = &library;
  _next = 0;
  _depth = 0;
  std::vector<SegmentPtr> segments;
  while (!IsAtEnd()) segments.push_back(ParseNext());
  return segments;
}

SegmentPtr FunctionParser::CloneSegment(const Segment& segment, RuntimeLibrary& library) {
  FunctionData data;
  for (const Expression& line : segment.Serialize()) {
    line.WriteTo(data.expressions.emplace_back());
    data.expressions.back().id.clear();  // the copy has its own
  }
  return Parse(data, library).at(0);
}

// Where blocks nest too deeply, the markers of the next ones are read as lines, which
// do not compile but are stored again as they were.
SegmentPtr FunctionParser::ParseNext() {
  const std::vector<TokenData>& line = _data->expressions[_next].tokens;
  const TokenData first = line.empty() ? TokenData() : line.front();
  if (_depth == RuleLimits::nesting) return LineSegmentFactory().Parse(*this);
  for (const auto& factory : segmentFactories)
    if (factory->CanParse(first)) {
      ++_depth;
      SegmentPtr segment = factory->Parse(*this);
      --_depth;
      return segment;
    }
  throw Engine::FormatError("SegmentFactory parser not found for token " + first.guid + ".");
}

bool FunctionParser::IsAtEnd() const { return _next == _data->expressions.size(); }

bool FunctionParser::CheckAhead(const TokenDefinition& definition) const {
  if (IsAtEnd()) return false;
  const std::vector<TokenData>& line = _data->expressions[_next].tokens;
  return !line.empty() && line.front().guid == definition.guid;
}

const ExpressionData& FunctionParser::ConsumeExpression() {
  static const ExpressionData none;
  return IsAtEnd() ? none : _data->expressions[_next++];
}

void FunctionParser::ConsumeToken(const TokenDefinition& definition) {
  if (!CheckAhead(definition)) Engine::Log::Error(definition.name + " expected.");
  if (ConsumeExpression().tokens.size() > 1)
    Engine::Log::Error(definition.name + " contains unexpected tokens.");
}

}  // namespace Kelbo
