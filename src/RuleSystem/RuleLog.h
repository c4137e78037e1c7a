#pragma once

#include <exception>
#include <memory>
#include <string>
#include <vector>

#include "Engine/Core/Event.h"
#include "Engine/Math/Color.h"
#include "Foundation/RuntimeBase.h"
#include "Foundation/StatefulObject.h"
#include "RuleSystem/Instructions.h"

namespace Kelbo {

class Rule;

// Groups entries of the log.
class LogChannelData final : public RuntimeBase {
 public:
  static void Describe(Engine::Fields<LogChannelData>& f);
  std::string displayName;
  Engine::Color color;
  std::shared_ptr<Engine::Sprite> icon;
};

// A line of the console that the editor shows while a game is tested.
class ILogItem {
 public:
  virtual ~ILogItem() = default;
  virtual std::string Text() const = 0;
  virtual std::string Details() const = 0;
  virtual std::shared_ptr<Engine::Sprite> Icon() const = 0;
  virtual bool IsError() const = 0;
  std::shared_ptr<LogChannelData> channel;
  int duplicates = 0;  // equal entries that came later
};

// A rule that failed.
class ErrorData final : public ILogItem {
 public:
  enum class ExceptionType { Unknown, Generic, MissingObject, ParsingError, NaN, DivideByZero };

  std::shared_ptr<const Rule> rule;
  InstructionPosition instructionPosition;
  std::string instanceName;      // of run-time errors
  std::shared_ptr<Token> token;  // of run-time errors
  ExceptionType exceptionType = ExceptionType::Unknown;
  std::string message;  // shown for parsing errors and exceeded limits

  static ExceptionType GetExceptionType(const std::exception* error);
  std::string Text() const override;
  std::string Details() const override;
  std::shared_ptr<Engine::Sprite> Icon() const override;
  bool IsError() const override { return true; }
};

// What a rule printed.
class PrintData final : public ILogItem {
 public:
  PrintData(std::string text, std::string details, std::shared_ptr<Engine::Sprite> icon,
            std::shared_ptr<LogChannelData> printChannel)
      : _text(std::move(text)), _details(std::move(details)), _icon(std::move(icon)) {
    channel = std::move(printChannel);
  }
  std::string Text() const override { return _text; }
  std::string Details() const override { return _details; }
  std::shared_ptr<Engine::Sprite> Icon() const override { return _icon; }
  bool IsError() const override { return false; }

 private:
  std::string _text, _details;
  std::shared_ptr<Engine::Sprite> _icon;
};

// Records only while a game is tested in the editor.
class RuleSystemLog final : public StatefulObject {
 public:
  static void Describe(Engine::Fields<RuleSystemLog>& f);
  std::shared_ptr<LogChannelData> errorChannel;
  Engine::Event<const std::shared_ptr<ILogItem>&> onLogItem;
  Engine::Event<const std::shared_ptr<ILogItem>&> onLogItemDuplicate;

  const std::vector<std::shared_ptr<ILogItem>>& Items() const { return _items; }
  // Whether it was new; an equal entry is only counted.
  bool LogItem(std::shared_ptr<ILogItem> entry);
  // A new entry is written to the engine's log too.
  void LogException(std::shared_ptr<ErrorData> entry, const std::exception& error);
  // The same on the error channel.
  void LogError(std::shared_ptr<ErrorData> entry, const std::exception& error);
  static bool IsLogItemDuplicate(const ILogItem& a, const ILogItem& b);
  bool IsRunning() const { return _isRunning; }
  void OnPlaytest(bool isRunning) { _isRunning = isRunning; }
  void Clear() {
    _items.clear();
    _hashes.clear();
  }

 private:
  std::vector<std::shared_ptr<ILogItem>> _items;
  std::vector<size_t> _hashes;  // of their texts: a rule may fail in each frame
  bool _isRunning = false;
};

}  // namespace Kelbo
