/*
 * Turns JSON text into a Value tree and back. Builder receives the parser's events and puts each
 * value straight into its place in the tree, with a stack of the open lists and maps, while Cursor
 * reports how far the text is read, for error places and line numbers. Writer walks the tree
 * recursively and appends to one string. The two must agree on how times and marked keys are
 * stored and on the depth limit. JsonDocument also walks the finished tree to give each value its
 * line.
 */
#include "Engine/Core/Json.h"

#include <charconv>
#include <cmath>
#include <nlohmann/json.hpp>
namespace Engine {
namespace {

// A time is a map with this one key. A map of a game that happens to use the
// same key gets another $ in front while it is stored.
constexpr std::string_view timeKey = "$time";

// True for one or more $ followed by "time". Writer puts a $ in front of such a key and Builder
// takes one off, so "$time" is stored as "$$time" and comes back as it was.
bool IsMarkedKey(std::string_view key) {
  return key.ends_with(timeKey) && key.find_first_not_of('$') == key.size() - 4;
}

// Tells how far the parser has read, which it does not say itself.
struct Cursor {
  using iterator_category = std::input_iterator_tag;
  using value_type = char;
  using difference_type = std::ptrdiff_t;
  using pointer = const char*;
  using reference = const char&;

  const char* at;
  const char** reached = nullptr;

  const char& operator*() const { return *at; }
  Cursor& operator++() {
    ++at;
    // The parser works on copies of the cursor, so the position goes out through a shared pointer.
    // It stands one behind the last character read.
    if (reached) *reached = at;
    return *this;
  }
  Cursor operator++(int) {
    Cursor old = *this;
    ++*this;
    return old;
  }
  bool operator==(const Cursor& other) const { return at == other.at; }
  bool operator!=(const Cursor& other) const { return at != other.at; }
};

class Builder : public nlohmann::json_sax<nlohmann::json> {
 public:
  Builder(std::string_view text, Value& root, std::vector<const char*>* places)
      : _text(text), _reached(text.data()), _root(root), _places(places) {}

  void Parse() {
    const char* end = _text.data() + _text.size();
    // The result is not needed: a syntax error ends in parse_error, which throws.
    nlohmann::json::sax_parse(Cursor{_text.data(), &_reached}, Cursor{end}, this);
  }

  bool null() override { return Add(nullptr); }
  bool boolean(bool value) override { return Add(value); }
  bool number_integer(int64_t value) override { return AddNumber(value); }
  bool number_unsigned(uint64_t value) override {
    // Integers above INT64_MAX become doubles: 9223372036854775808 is the first that does.
    return value > uint64_t(INT64_MAX) ? AddNumber(double(value)) : AddNumber(int64_t(value));
  }
  bool number_float(double value, const std::string&) override { return AddNumber(value); }
  bool string(std::string& value) override { return Add(std::move(value)); }
  bool binary(binary_t&) override { return false; }

  bool start_object(size_t) override { return Open(Value::Map()); }
  bool start_array(size_t) override { return Open(Value::List()); }
  bool end_array() override { return Close(); }
  bool end_object() override {
    Level& level = _open.back();
    if (level.isTime) {
      const Value* text = level.value->Find(timeKey);
      // The key was put in by key(), so Find has a result here.
      if (level.value->AsMap().Size() != 1 || text->GetKind() != Value::Kind::Text) Fail("malformed time");
      try {
        *level.value = DateTime::FromIso(text->AsText());
      } catch (const FormatError& error) {
        Fail(error.what());
      }
      // The time replaces both the map and the text in it, but each had noted a place. The text's
      // goes, or later values would get the wrong lines.
      if (_places) _places->pop_back();
    }
    return Close();
  }

  bool key(std::string& value) override {
    Level& level = _open.back();
    // The exact key must be tested first, as IsMarkedKey holds for it too and would cut it to
    // "time".
    if (value == timeKey)
      level.isTime = true;
    else if (IsMarkedKey(value))
      value.erase(0, 1);
    Value::Map& map = level.value->AsMap();
    size_t before = map.Size();
    level.next = &map[value];
    // An unchanged size means that the key was there before.
    if (map.Size() == before) Fail("key \"" + value + "\" stands there twice");
    return true;
  }

  bool parse_error(size_t, const std::string&, const nlohmann::json::exception& error) override {
    // Only what is wrong: the rest of the message repeats the place.
    std::string text = error.what();
    // Keeps what follows the first ": ", or else what follows the bracket with the error's name.
    size_t start = text.find(": ");
    if (start == std::string::npos) start = text.find("] ");
    Fail(start == std::string::npos ? text : text.substr(start + 2));
  }

 private:
  struct Level {
    // Stays valid while the level is open, because only the innermost open list or map grows.
    Value* value;
    Value* next = nullptr;  // where the value of the last key goes
    bool isTime = false;
  };

  // The first value becomes the root, one after a key goes where next points, and any other joins
  // the open list. The place is noted before the contents of a list or map, an order VisitAll
  // relies on.
  Value& Place(Value value, const char* place) {
    if (_places) _places->push_back(place);
    if (_open.empty()) return _root = std::move(value);
    Level& level = _open.back();
    if (level.next) return *std::exchange(level.next, nullptr) = std::move(value);
    return level.value->AsList().emplace_back(std::move(value));
  }
  bool Add(Value value) {
    Place(std::move(value), _reached - 1);
    return true;
  }
  // The parser sees a number's end only by reading on.
  bool AddNumber(Value value) {
    // In "[12]" the bracket is already read when 12 arrives, so two back is the 2. For the whole
    // text "7" nothing follows, and two back would lie before the text.
    Place(std::move(value), std::max(_reached - 2, _text.data()));
    return true;
  }
  bool Open(Value value) {
    // One more than may be written, as a time takes a level of its own.
    if (_open.size() > Json::maxDepth) Fail("nested too deep");
    Value& placed = Place(std::move(value), _reached - 1);
    _open.push_back({&placed});
    return true;
  }
  bool Close() {
    _open.pop_back();
    return true;
  }

  [[noreturn]] void Fail(const std::string& reason) {
    std::string_view read(_text.data(), std::max<ptrdiff_t>(_reached - _text.data() - 1, 0));
    size_t line = 1 + std::count(read.begin(), read.end(), '\n');
    size_t column = read.size() - (read.rfind('\n') + 1) + 1;
    throw JsonError(int(line), int(column), reason);
  }

  std::string_view _text;
  const char* _reached;
  Value& _root;
  std::vector<const char*>* _places;  // where each value stands, in order
  std::vector<Level> _open;
};

class Writer {
 public:
  Writer(std::string& text, bool indented) : _text(text), _indented(indented) {}

  void Write(const Value& value) {
    switch (value.GetKind()) {
      case Value::Kind::Null:
        _text += "null";
        break;
      case Value::Kind::Bool:
        _text += value.AsBool() ? "true" : "false";
        break;
      case Value::Kind::Int:
        WriteNumber(value.AsInt());
        break;
      case Value::Kind::Double:
        WriteDouble(value.AsDouble());
        break;
      case Value::Kind::Text:
        WriteText(value.AsText());
        break;
      case Value::Kind::Time:
        // Written without WriteAll, so a time adds no depth here and stays on one line even in
        // indented text.
        _text += "{\"$time\":\"" + value.AsTime().ToIso() + "\"}";
        break;
      case Value::Kind::List:
        WriteAll('[', ']', value.AsList(), [&](const Value& item) { Write(item); });
        break;
      case Value::Kind::Map:
        WriteAll('{', '}', value.AsMap(), [&](const auto& entry) {
          WriteText(IsMarkedKey(entry.first) ? "$" + entry.first : entry.first);
          _text += _indented ? ": " : ":";
          Write(entry.second);
        });
        break;
    }
  }

 private:
  template <class Number>
  std::string_view WriteNumber(Number number) {
    char digits[32];
    auto end = std::to_chars(digits, digits + sizeof digits, number).ptr;
    size_t start = _text.size();
    _text.append(digits, end);
    // The view shows just the new digits and holds only until _text grows again.
    return std::string_view(_text).substr(start);
  }

  void WriteDouble(double number) {
    if (!std::isfinite(number)) throw FormatError("A number that is not finite cannot be stored.");
    // Without a point it would come back as an integer.
    if (WriteNumber(number).find_first_of(".e") == std::string_view::npos) _text += ".0";
  }

  void WriteText(const std::string& text) {
    // Bytes from 128 up fail one of the two bounds whether char is signed or not, and so take the
    // slower way.
    bool plain = std::all_of(text.begin(), text.end(),
                             [](char c) { return c >= ' ' && c < 127 && c != '"' && c != '\\'; });
    if (plain)
      _text.append(1, '"').append(text).append(1, '"');
    else  // broken UTF-8 is replaced, or the file could never be read again
      _text += nlohmann::json(text).dump(-1, ' ', false, nlohmann::json::error_handler_t::replace);
  }

  template <class Items, class WriteItem>
  void WriteAll(char open, char close, const Items& items, WriteItem writeItem) {
    if (++_depth > Json::maxDepth) throw FormatError("Values nested too deep cannot be stored.");
    _text += open;
    bool first = true;
    for (const auto& item : items) {
      if (!std::exchange(first, false)) _text += ',';
      BreakLine();
      writeItem(item);
    }
    // Lowered before the last line break, so that the closing bracket lines up with the line that
    // opened it. An empty list or map stays "[]" or "{}".
    --_depth;
    if (!first) BreakLine();
    _text += close;
  }

  void BreakLine() {
    if (_indented) _text.append(1, '\n').append(_depth * 2, ' ');
  }

  std::string& _text;
  bool _indented;
  int _depth = 0;
};

// The order is the one in which the values were read.
template <class Visit>
void VisitAll(const Value& value, const Visit& visit) {
  // Before the contents, as Builder notes a list or map when it opens.
  visit(value);
  if (value.GetKind() == Value::Kind::List)
    for (const Value& item : value.AsList()) VisitAll(item, visit);
  if (value.GetKind() == Value::Kind::Map)
    for (const auto& entry : value.AsMap()) VisitAll(entry.second, visit);
}

}  // namespace

Value Json::Parse(std::string_view text, size_t limit) {
  // Checked before anything is parsed or stored.
  if (text.size() > limit) throw FormatError("The text is longer than " + std::to_string(limit) + " bytes.");
  Value root;
  Builder(text, root, nullptr).Parse();
  return root;
}

std::string Json::Write(const Value& value, bool indented) {
  std::string text;
  Writer(text, indented).Write(value);
  return text;
}

JsonDocument::JsonDocument(std::string_view text) {
  std::vector<const char*> places;
  Builder(text, _root, &places).Parse();
  const char* counted = text.data();
  int line = 1;
  auto place = places.begin();
  VisitAll(_root, [&](const Value& value) {
    // Counts only the line breaks since the previous value, so the text is gone through once. This
    // needs one place for each visited value, in the order of the text.
    line += std::count(counted, *place, '\n');
    counted = *place++;
    _lines[&value] = line;
  });
}

// Values are known by address: only a reference into this document's own tree finds its line, and
// a copy gets 1.
int JsonDocument::LineOf(const Value& value) const {
  auto found = _lines.find(&value);
  return found == _lines.end() ? 1 : found->second;
}

}  // namespace Engine
