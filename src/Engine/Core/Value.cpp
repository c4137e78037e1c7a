/*
 * Reads, compares and measures the variant inside a value. The typed readers end in `Get`, which
 * returns what is stored or throws with both kinds; the two number readers try the other number
 * type first. `FitsIn` and `CountBytes` share `Spend`, which walks nested lists and maps and draws
 * each part from one budget.
 */
#include "Engine/Core/Value.h"

#include <cmath>
#include <limits>

#include "Engine/Core/Errors.h"

namespace Engine {
namespace {

[[noreturn]] void ThrowKind(Value::Kind wanted, Value::Kind found) {
  throw CastError(std::string("expected ") + Value::NameOf(wanted) + ", found " + Value::NameOf(found));
}

// Takes the size of the value off what is left; false once nothing is.
bool Spend(const Value& value, size_t& left) {
  auto spend = [&](size_t size) {
    // A part that is too large takes all that is left, so the budget stops at 0 instead of
    // wrapping round.
    bool enough = size <= left;
    left -= enough ? size : left;
    return enough;
  };
  switch (value.GetKind()) {
    case Value::Kind::Text:
      return spend(value.AsText().size() + 1);
    case Value::Kind::List:
      if (!spend(1)) return false;
      for (const Value& item : value.AsList())
        if (!Spend(item, left)) return false;
      return true;
    // {"a": 5} costs 1 for the map, 2 for the key and 8 for the number, 11 in all; with 10 bytes
    // the number no longer fits.
    case Value::Kind::Map:
      if (!spend(1)) return false;
      for (const auto& [key, item] : value.AsMap())
        if (!spend(key.size() + 1) || !Spend(item, left)) return false;
      return true;
    case Value::Kind::Null:
    case Value::Kind::Bool:
      return spend(1);
    default:
      return spend(8);
  }
}

}  // namespace

void ThrowMissingKey(std::string_view key) {
  throw MissingKeyError("There is no entry \"" + std::string(key) + "\".");
}

const char* Value::NameOf(Kind kind) {
  // Follows the order of `Kind`, which in turn has to match the variant's alternatives, as
  // `GetKind` casts their index.
  static constexpr const char* names[] = {"null", "bool", "integer", "number", "text", "time", "list", "map"};
  return names[int(kind)];
}

template <class T>
const T& Value::Get(Kind wanted) const {
  if (const T* found = std::get_if<T>(&_data)) return *found;
  ThrowKind(wanted, GetKind());
}

bool Value::AsBool() const { return Get<bool>(Kind::Bool); }

// 3.0 gives 3, while 3.5 throws. NaN throws too, because it differs from its own truncation.
int64_t Value::AsInt() const {
  const double* number = std::get_if<double>(&_data);
  if (!number) return Get<int64_t>(Kind::Int);
  // 2^63 itself no longer fits.
  if (*number != std::trunc(*number) || *number < -0x1p63 || *number >= 0x1p63)
    ThrowKind(Kind::Int, Kind::Double);
  return int64_t(*number);
}

// Integers beyond 2^53 may be rounded here.
double Value::AsDouble() const {
  const int64_t* number = std::get_if<int64_t>(&_data);
  return number ? double(*number) : Get<double>(Kind::Double);
}

const std::string& Value::AsText() const { return Get<std::string>(Kind::Text); }
DateTime Value::AsTime() const { return Get<DateTime>(Kind::Time); }
const Value::List& Value::AsList() const { return Get<List>(Kind::List); }
Value::List& Value::AsList() { return const_cast<List&>(std::as_const(*this).AsList()); }
const Value::Map& Value::AsMap() const { return Get<Map>(Kind::Map); }
Value::Map& Value::AsMap() { return const_cast<Map&>(std::as_const(*this).AsMap()); }

const Value* Value::Find(std::string_view key) const {
  const Map* map = std::get_if<Map>(&_data);
  return map ? map->Find(key) : nullptr;
}

Value& Value::operator[](std::string_view key) {
  // Only null turns into a map; any other kind that is not a map throws in `AsMap`.
  if (IsNull()) _data = Map();
  return AsMap()[key];
}

bool Value::operator==(const Value& other) const { return _data == other._data; }

bool Value::FitsIn(size_t bytes) const { return Spend(*this, bytes); }

size_t Value::CountBytes() const {
  constexpr size_t most = std::numeric_limits<size_t>::max();
  // Starting from the largest size, what is missing afterwards is the sum.
  size_t left = most;
  Spend(*this, left);
  return most - left;
}

}  // namespace Engine
