#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "RuleSystem/Segment.h"

namespace Kelbo {

class ParameterType;
struct FunctionData;
class Callable;
using Callables = std::vector<std::shared_ptr<Callable>>;

// A page of a rule.
class Function {
 public:
  Function() = default;
  explicit Function(SegmentList pageSegments) : segments(std::move(pageSegments)) {}
  virtual ~Function() = default;

  SegmentList segments;
  // By which a page is known among those of its rule, wherever it is moved to.
  std::string id;

  std::vector<LineSegment*> GetResults() const;
  std::vector<IExpression*> GetLines() const;
  // In stored order, block markers included.
  Tokens GetAllTokens() const;
  virtual void AssignIndices() { segments.AssignIndex(0); }
  // Takes names and types from the callables that the page calls.
  void UpdateCallTokens(const Callables& callables);
  // Always a plain page, with tokens of its own.
  std::shared_ptr<Function> Clone(RuntimeLibrary& library) const;

  void Initialize(const FunctionData&) {}
  virtual void ReadFrom(const FunctionData& data, RuntimeLibrary& library);
  virtual void WriteTo(FunctionData& data) const;
};

struct Argument {
  std::string name;
  std::string guid;
  std::shared_ptr<ParameterType> type;
};

// A page that other pages call.
class Callable final : public Function {
 public:
  Callable() = default;
  Callable(std::string callableName, std::string callableGuid, std::shared_ptr<ParameterType> type,
           SegmentList pageSegments, std::vector<Argument> callableArguments = {});

  std::string name;
  std::string guid;
  std::shared_ptr<ParameterType> returnType;  // null where it is no longer known
  std::vector<Argument> arguments;

  void AssignIndices() override;
  // Return tokens have the type of their callable.
  void UpdateReturnTokens();
  void ReadFrom(const FunctionData& data, RuntimeLibrary& library) override;
  void WriteTo(FunctionData& data) const override;

 private:
  std::string _unknownReturnType;  // its GUID, written back while there is no other
};

// Keeps references to line results right while the editor moves, copies or deletes lines.
namespace ExpressionUtils {
void ChangeExpressionsOrder(const std::function<std::vector<LineSegment*>()>& getResultLines,
                            const std::function<std::vector<IExpression*>()>& getLines,
                            const std::function<void()>& operation);
}
namespace SegmentUtils {
// References inside a copy follow it; those to lines outside stay.
void ReassignClonedResults(const Segment& copy, const std::vector<int>& sourceResults, int copyBaseIndex);
}  // namespace SegmentUtils

}  // namespace Kelbo
