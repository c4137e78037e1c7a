#pragma once

#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "Engine/Core/DateTime.h"
#include "Engine/Core/OrderedMap.h"

namespace Engine {

// What travels between objects, documents and files.
class Value {
 public:
  enum class Kind { Null, Bool, Int, Double, Text, Time, List, Map };
  using List = std::vector<Value>;
  using Map = OrderedMap<std::string, Value>;

  Value() = default;
  Value(std::nullptr_t) {}
  Value(std::same_as<bool> auto value) : _data(value) {}
  template <std::integral T>
  requires(!std::same_as<T, bool>) Value(T value) : _data(int64_t(value)) {}
  Value(std::floating_point auto value) : _data(double(value)) {}
  Value(const char* text) : _data(std::string(text)) {}
  Value(std::string_view text) : _data(std::string(text)) {}
  Value(std::string text) : _data(std::move(text)) {}
  Value(DateTime time) : _data(time) {}
  Value(List list) : _data(std::move(list)) {}
  Value(Map map) : _data(std::move(map)) {}

  Kind GetKind() const { return Kind(_data.index()); }
  bool IsNull() const { return GetKind() == Kind::Null; }
  // "text", "list", … for messages
  static const char* NameOf(Kind kind);

  // Each throws a CastError that names both kinds where the value is another one.
  bool AsBool() const;
  int64_t AsInt() const;    // also a double without a fraction
  double AsDouble() const;  // also an integer
  const std::string& AsText() const;
  DateTime AsTime() const;
  const List& AsList() const;
  List& AsList();
  const Map& AsMap() const;
  Map& AsMap();

  // The entry of a map; null where there is none or this is no map.
  const Value* Find(std::string_view key) const;
  Value* Find(std::string_view key) { return const_cast<Value*>(std::as_const(*this).Find(key)); }
  // Makes a map out of null, and the entry if there is none.
  Value& operator[](std::string_view key);

  // 5 and 5.0 differ, and so do maps in another order.
  bool operator==(const Value& other) const;

  // True if the texts, keys and numbers inside take at most so many bytes; stops
  // counting where the answer is clear.
  bool FitsIn(size_t bytes) const;
  size_t CountBytes() const;

 private:
  template <class T>
  const T& Get(Kind wanted) const;

  std::variant<std::monostate, bool, int64_t, double, std::string, DateTime, List, Map> _data;
};

}  // namespace Engine
