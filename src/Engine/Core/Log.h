#pragma once

#include <exception>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace Engine {

class Trackable;

enum class LogLevel { Info, Warning, Error, Exception };

struct LogLine {
  LogLevel level;
  std::string text;
  // What the line is about, if it is about one object. Only valid during the
  // listener's call.
  const Trackable* context = nullptr;
};

// The one log of the program; any thread may write to it.
class Log {
 public:
  static void Info(std::string_view text, const Trackable* context = nullptr);
  static void Warning(std::string_view text, const Trackable* context = nullptr);
  static void Error(std::string_view text, const Trackable* context = nullptr);
  static void Exception(const std::exception& error, const Trackable* context = nullptr);
  // Logs the exception that is being handled; for `catch (...)`.
  static void CurrentException(const Trackable* context = nullptr);

  // Listeners see every line, but none that is written while they are called.
  // The listener stays until the returned handle is dropped.
  using Listener = std::function<void(const LogLine&)>;
  [[nodiscard]] static std::shared_ptr<void> Listen(Listener listener);

  // Lines below this level do not reach the console; listeners get them all.
  static void SetConsoleLevel(LogLevel level);
};

}  // namespace Engine
