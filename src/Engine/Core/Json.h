#pragma once

#include <string>
#include <string_view>
#include <unordered_map>

#include "Engine/Core/Errors.h"
#include "Engine/Core/Value.h"

namespace Engine {

class JsonError : public FormatError {
 public:
  JsonError(int line, int column, const std::string& reason)
      : FormatError("line " + std::to_string(line) + ", column " + std::to_string(column) + ": " + reason),
        line(line),
        reason(reason) {}
  int line;
  std::string reason;
};

// Text form of a Value. Integers and doubles come back exactly, times as times.
class Json {
 public:
  static constexpr int maxDepth = 200;
  static constexpr size_t maxBytes = 256u << 20;

  // Throws a JsonError, also for text that is nested too deep, and a FormatError
  // for one that is longer than the limit.
  static Value Parse(std::string_view text, size_t limit = maxBytes);
  // Throws a FormatError for numbers that are not finite.
  static std::string Write(const Value& value, bool indented = false);
};

// A parsed text that knows on which line each of its values starts.
class JsonDocument {
 public:
  explicit JsonDocument(std::string_view text);

  const Value& Root() const { return _root; }
  // For a value inside of Root(); 1 for any other.
  int LineOf(const Value& value) const;

  JsonDocument(const JsonDocument&) = delete;
  JsonDocument& operator=(const JsonDocument&) = delete;

 private:
  Value _root;
  std::unordered_map<const Value*, int> _lines;
};

}  // namespace Engine
