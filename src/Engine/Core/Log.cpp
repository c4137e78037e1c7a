/*
 * Sends each log line to stderr and then to the registered listeners. The public functions pack
 * their text into a LogLine for one shared function, which holds the sink's mutex until the last
 * listener has returned, so lines from several threads do not mix. The sink is made on first use.
 */
#include "Engine/Core/Log.h"

#include <atomic>
#include <cstdio>
#include <mutex>

#include "Engine/Core/Class.h"

namespace Engine {
namespace {

// Rules may print every frame: the console gets at most this many lines a second.
constexpr int consoleLinesPerSecond = 200;

struct Sink {
  std::recursive_mutex mutex;
  std::vector<std::weak_ptr<Log::Listener>> listeners;
  std::atomic<LogLevel> consoleLevel = LogLevel::Info;
  bool calling = false;
  std::time_t second = 0;
  int lines = 0;
};

Sink& TheSink() {
  static Sink sink;
  return sink;
}

void Print(Sink& sink, const LogLine& line) {
  if (line.level < sink.consoleLevel) return;
  std::time_t now = std::time(nullptr);
  // The first printed line of another second reports what was dropped before: after 250 lines in
  // one second it says that 50 were left out.
  if (now != sink.second) {
    if (sink.lines > consoleLinesPerSecond)
      std::fprintf(stderr, "(%d lines left out)\n", sink.lines - consoleLinesPerSecond);
    sink.second = now;
    sink.lines = 0;
  }
  if (++sink.lines > consoleLinesPerSecond) return;
  static constexpr const char* marks[] = {"", "Warning: ", "Error: ", "Exception: "};
  std::fprintf(stderr, "%s%s\n", marks[int(line.level)], line.text.c_str());
}

void Write(LogLine line) {
  Sink& sink = TheSink();
  std::lock_guard lock(sink.mutex);
  Print(sink, line);
  // A listener that logs gets here again on the same thread, which the recursive mutex allows. Its
  // line is printed but not handed on, or it could call itself without end.
  if (sink.calling) return;
  sink.calling = true;
  // A copy, because a listener may call Listen, which changes the vector.
  auto listeners = sink.listeners;
  for (auto& weak : listeners) {
    auto listener = weak.lock();
    if (!listener) continue;
    try {
      (*listener)(line);
    } catch (const std::exception& error) {
      std::fprintf(stderr, "A log listener failed: %s\n", error.what());
    }
  }
  sink.calling = false;
}

}  // namespace

void Log::Info(std::string_view text, const Trackable* context) {
  Write({LogLevel::Info, std::string(text), context});
}
void Log::Warning(std::string_view text, const Trackable* context) {
  Write({LogLevel::Warning, std::string(text), context});
}
void Log::Error(std::string_view text, const Trackable* context) {
  Write({LogLevel::Error, std::string(text), context});
}
void Log::Exception(const std::exception& error, const Trackable* context) {
  Write({LogLevel::Exception, Class::Of(error).Name() + ": " + error.what(), context});
}

void Log::CurrentException(const Trackable* context) {
  try {
    // Rethrows to learn the type; outside of a catch block this would end the program.
    throw;
  } catch (const std::exception& error) {
    Exception(error, context);
  } catch (...) {
    Write({LogLevel::Exception, "Unknown exception", context});
  }
}

std::shared_ptr<void> Log::Listen(Listener listener) {
  Sink& sink = TheSink();
  std::lock_guard lock(sink.mutex);
  // Only the caller's handle keeps a listener alive, so dropped ones are swept out here.
  std::erase_if(sink.listeners, [](auto& weak) { return weak.expired(); });
  auto kept = std::make_shared<Listener>(std::move(listener));
  sink.listeners.push_back(kept);
  return kept;
}

void Log::SetConsoleLevel(LogLevel level) { TheSink().consoleLevel = level; }

}  // namespace Engine
