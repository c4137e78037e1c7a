#include "RuleSystem/RuleLog.h"

#include <algorithm>

#include "Engine/Core/Fields.h"
#include "Engine/Core/Log.h"
#include "Engine/Rendering/Sprite.h"
#include "RuleSystem/EvaluationContext.h"
#include "RuleSystem/Rule.h"
#include "Storage/RuntimeErrors.h"

namespace Kelbo {

// A rule can print something else in each frame; the newest are worth keeping.
static constexpr size_t maxItems = 1000;

std::string InstructionPosition::ToText() const {
  return " statement: " + std::to_string(statementIndex) +
         ", expression: " + std::to_string(expressionIndex) + ", token " + std::to_string(tokenIndex);
}

void LogChannelData::Describe(Engine::Fields<LogChannelData>& f) {
  f.Base<RuntimeBase>()
      .Field("displayName", &LogChannelData::displayName)
      .Field("color", &LogChannelData::color)
      .Field("icon", &LogChannelData::icon);
}

// ---- Errors

ErrorData::ExceptionType ErrorData::GetExceptionType(const std::exception* error) {
  if (dynamic_cast<const Engine::MissingObjectError*>(error)) return ExceptionType::MissingObject;
  if (dynamic_cast<const NotFiniteError*>(error)) return ExceptionType::NaN;
  if (dynamic_cast<const DivideByZeroError*>(error)) return ExceptionType::DivideByZero;
  return ExceptionType::Generic;
}

// Players count from 1.
std::string ErrorData::Text() const {
  return instanceName + " > " + rule->handlerName + " > " + rule->PageName(instructionPosition.pageIndex) +
         " > " + std::to_string(instructionPosition.expressionIndex + 1);
}

std::string ErrorData::Details() const {
  switch (exceptionType) {
    case ExceptionType::MissingObject:
      return "Missing object!";
    case ExceptionType::ParsingError:
      return message;
    case ExceptionType::NaN:
      return "Not a number!";
    case ExceptionType::DivideByZero:
      return "Divide by zero!";
    default:
      return message.empty() ? "Error!" : message;
  }
}

std::shared_ptr<Engine::Sprite> ErrorData::Icon() const { return token ? token->Icon() : nullptr; }

// ---- The log

void RuleSystemLog::Describe(Engine::Fields<RuleSystemLog>& f) {
  f.Field("errorChannel", &RuleSystemLog::errorChannel);
}

bool RuleSystemLog::IsLogItemDuplicate(const ILogItem& a, const ILogItem& b) {
  return a.IsError() == b.IsError() && a.channel == b.channel && a.Text() == b.Text() &&
         a.Details() == b.Details();
}

bool RuleSystemLog::LogItem(std::shared_ptr<ILogItem> entry) {
  if (!_isRunning) return false;
  const size_t hash = std::hash<std::string>()(entry->Text() + "\n" + entry->Details());
  for (size_t i = 0; i < _items.size(); ++i) {
    if (_hashes[i] != hash || !IsLogItemDuplicate(*_items[i], *entry)) continue;
    const std::shared_ptr<ILogItem> item = _items[i];
    ++item->duplicates;
    onLogItemDuplicate.Raise(item);
    return false;
  }
  if (_items.size() == maxItems) {
    _items.erase(_items.begin());
    _hashes.erase(_hashes.begin());
  }
  _items.push_back(entry);
  _hashes.push_back(hash);
  onLogItem.Raise(entry);
  return true;
}

void RuleSystemLog::LogException(std::shared_ptr<ErrorData> entry, const std::exception& error) {
  if (!LogItem(entry)) return;
  Engine::Log::Error("Error at " + entry->instructionPosition.ToText() + " " + entry->instanceName + " " +
                     entry->rule->handlerName);
  Engine::Log::Exception(RuleSystemException("RuleSystem Error: " + std::string(error.what())));
}

void RuleSystemLog::LogError(std::shared_ptr<ErrorData> entry, const std::exception& error) {
  entry->channel = errorChannel;
  LogException(std::move(entry), error);
}

}  // namespace Kelbo
