/*
 * Applies writes to a document's values, turns values into stored bytes and back, and builds keys
 * whose byte order is the order of the values. Server times, increments and deletions travel as
 * specially marked maps until Assign replaces them; ResolveSet, ApplyMerge and ApplyUpdate all go
 * through it, and it calls the first two again for nested data. PackInto and Unpacker mirror each
 * other, so a change to one needs the same change in the other. Sort keys are a separate form that
 * is not read back here.
 */
#include "Services/DocumentValues.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "Engine/Core/Errors.h"
#include "Services/DocumentStore.h"

namespace Services {

using Engine::ArgumentError;
using Engine::DateTime;
using Engine::FormatError;
using Kind = Value::Kind;

namespace {

// The one key of a map that stands for a value of the service's own. No field
// that people name can begin with this character.
constexpr std::string_view mark = "\x01service";
// The outermost value is at depth 0, so depth 100 still passes and 101 does not. IsTooDeep,
// PackInto and Unpacker count alike, so what one accepts does not fail in another.
constexpr int maxDepth = 100;

Value Marked(std::string_view what, Value amount = nullptr) {
  Value::Map map;
  map.Set(std::string(mark), Value::List{what, std::move(amount)});
  return map;
}

// What stands behind a marked value: its name and amount; else null.
const Value::List* FindMark(const Value& value) {
  // Asks for the exact shape that Marked makes, one key and a list of two, so that Assign can read
  // both entries without checking.
  const Value* found = value.GetKind() == Kind::Map && value.AsMap().Size() == 1 ? value.Find(mark) : nullptr;
  return found && found->GetKind() == Kind::List && found->AsList().size() == 2 ? &found->AsList() : nullptr;
}

// An old value that is absent or no number counts as 0, which leaves the amount itself. One double
// makes the sum a double: 1 and 0.5 give 1.5.
Value Add(const Value* old, const Value& amount) {
  bool isNumber = old && (old->GetKind() == Kind::Int || old->GetKind() == Kind::Double);
  if (!isNumber) return amount;
  if (old->GetKind() == Kind::Double || amount.GetKind() == Kind::Double)
    return old->AsDouble() + amount.AsDouble();
  int64_t sum;
  // Two integers overflow only when their signs agree, so the sign of the amount tells at which
  // end to stop. The largest integer plus 1 stays the largest.
  if (__builtin_add_overflow(old->AsInt(), amount.AsInt(), &sum))
    sum = amount.AsInt() < 0 ? std::numeric_limits<int64_t>::min() : std::numeric_limits<int64_t>::max();
  return sum;
}

void Assign(Value::Map& map, std::string_view key, const Value& value, bool merging) {
  // Must come before the merging of maps, since a mark is a map itself and would be merged as
  // ordinary data.
  if (const Value::List* marked = FindMark(value)) {
    const std::string& what = (*marked)[0].AsText();
    if (what == "time")
      map.Set(std::string(key), DateTime::UtcNow());
    else if (what == "increment")
      map.Set(std::string(key), Add(map.Find(key), (*marked)[1]));
    else if (what == "delete")
      map.Erase(key);
    return;
  }
  if (value.GetKind() == Kind::Map && merging) {
    Value& target = map[key];
    // Anything but a map gives way: merging {a: {b: 1}} into {a: 5} leaves {a: {b: 1}}. If a map
    // is there already, its other keys stay.
    if (target.GetKind() != Kind::Map) target = Value::Map();
    ApplyMerge(target, value);
    return;
  }
  Value copy = value;
  ResolveSet(copy);
  map.Set(std::string(key), std::move(copy));
}

// Lets ResolveSet leave data without marks as it is instead of rebuilding it.
bool HoldsMark(const Value& value) {
  if (FindMark(value)) return true;
  if (value.GetKind() == Kind::Map)
    for (const auto& [key, inner] : value.AsMap())
      if (HoldsMark(inner)) return true;
  if (value.GetKind() == Kind::List)
    for (const Value& inner : value.AsList())
      if (HoldsMark(inner)) return true;
  return false;
}

}  // namespace

Value ServerTime() { return Marked("time"); }
Value Increment(Value amount) {
  // Checked here because Add relies on the amount being a number.
  if (amount.GetKind() != Kind::Int && amount.GetKind() != Kind::Double)
    throw ArgumentError("Only numbers can be added.");
  return Marked("increment", std::move(amount));
}
Value DeletedField() { return Marked("delete"); }

const Value* FindField(const Value& data, std::string_view path) {
  const Value* value = &data;
  while (value) {
    size_t dot = path.find('.');
    // Without a dot, substr takes all that is left, which is the last name.
    value = value->Find(path.substr(0, dot));
    if (dot == std::string_view::npos) break;
    path.remove_prefix(dot + 1);
  }
  return value;
}

void ResolveSet(Value& data) {
  // What gets past this line is a list or a map, because nothing else can hold a mark. The AsMap
  // call below depends on that.
  if (!HoldsMark(data)) return;
  if (data.GetKind() == Kind::List) {
    // An element has no name that could be written on its own.
    for (Value& element : data.AsList()) {
      // A fresh map for each element means that an increment finds no old value and becomes its
      // amount. A deletion leaves the map empty and the element becomes null, so the list keeps
      // its length.
      Value::Map holder;
      Assign(holder, "", element, false);
      element = holder.IsEmpty() ? Value() : holder.At("");
    }
    return;
  }
  Value::Map resolved;
  // Starts from an empty map, not from the stored document: increments become their amounts and
  // deleted fields are left out.
  for (const auto& [key, value] : data.AsMap()) Assign(resolved, key, value, false);
  data = std::move(resolved);
}

void ApplyMerge(Value& target, const Value& data) {
  for (const auto& [key, value] : data.AsMap()) Assign(target.AsMap(), key, value, true);
}

// Walks to the map that holds the last name, making maps on the way, and replaces only that field.
// {"a.b": {c: 1}} keeps the other fields of a, but replaces b as a whole where a merge would keep
// b's other fields.
void ApplyUpdate(Value& target, const Value& fields) {
  for (const auto& [path, value] : fields.AsMap()) {
    Value* map = &target;
    std::string_view rest = path;
    for (size_t dot; (dot = rest.find('.')) != std::string_view::npos; rest.remove_prefix(dot + 1)) {
      // Catches empty names before a dot, as in ".a" or "a..b"; the check after the loop catches
      // "a." and an empty path.
      if (dot == 0) throw ArgumentError("'" + path + "' is no field path.");
      Value& inner = (*map)[rest.substr(0, dot)];
      if (inner.GetKind() != Kind::Map) inner = Value::Map();
      map = &inner;
    }
    if (rest.empty()) throw ArgumentError("'" + path + "' is no field path.");
    Assign(map->AsMap(), rest, value, false);
  }
}

// ---- Stored form

namespace {

bool IsDeeperThan(const Value& value, int levels) {
  // Also ends the recursion, so a value nested far too deeply is not followed to its bottom.
  if (levels < 0) return true;
  const auto isDeeper = [&](const Value& inner) { return IsDeeperThan(inner, levels - 1); };
  if (value.GetKind() == Kind::List) return std::ranges::any_of(value.AsList(), isDeeper);
  if (value.GetKind() != Kind::Map) return false;
  return std::ranges::any_of(value.AsMap(), [&](const auto& entry) { return isDeeper(entry.second); });
}

void PackNumber(std::string& out, uint64_t number) {
  // Lowest byte first, by shifting, so the byte order of the machine does not matter.
  for (int shift = 0; shift < 64; shift += 8) out += char(number >> shift);
}

// Seven bits a byte, since most lengths are short.
void PackSize(std::string& out, size_t size) {
  // The top bit says that more bytes follow. 300 becomes AC 02: its low seven bits, 2C, with the
  // top bit set, then 300 >> 7 = 2.
  for (; size >= 0x80; size >>= 7) out += char(size | 0x80);
  out += char(size);
}

void PackText(std::string& out, std::string_view text) {
  PackSize(out, text.size());
  out += text;
}

void PackInto(std::string& out, const Value& value, int depth) {
  if (depth > maxDepth) throw ArgumentError("The document is nested too deeply.");
  // The numeric values of Value::Kind are part of the stored form, so renumbering them would make
  // stored documents unreadable or wrong.
  out += char(value.GetKind());
  switch (value.GetKind()) {
    case Kind::Null:
      break;
    case Kind::Bool:
      out += char(value.AsBool());
      break;
    case Kind::Int:
      PackNumber(out, uint64_t(value.AsInt()));
      break;
    case Kind::Double:
      PackNumber(out, std::bit_cast<uint64_t>(value.AsDouble()));
      break;
    case Kind::Text:
      PackText(out, value.AsText());
      break;
    case Kind::Time:
      PackNumber(out, uint64_t(value.AsTime().ticks));
      break;
    case Kind::List:
      PackSize(out, value.AsList().size());
      for (const Value& element : value.AsList()) PackInto(out, element, depth + 1);
      break;
    case Kind::Map:
      PackSize(out, value.AsMap().Size());
      for (const auto& [key, element] : value.AsMap()) {
        PackText(out, key);
        PackInto(out, element, depth + 1);
      }
      break;
  }
}

// Reads what PackInto wrote, in the same order. Bytes are consumed through Take alone, which
// checks the length first. It holds only a view, so the bytes must outlive it.
class Unpacker {
 public:
  explicit Unpacker(std::string_view bytes) : _rest(bytes) {}
  bool IsAtEnd() const { return _rest.empty(); }

  Value Read(int depth = 0) {
    if (depth > maxDepth) Fail();
    switch (Kind(Take(1)[0])) {
      case Kind::Null:
        return nullptr;
      case Kind::Bool:
        return Take(1)[0] != 0;
      case Kind::Int:
        return int64_t(Number());
      case Kind::Double:
        return std::bit_cast<double>(Number());
      case Kind::Text:
        return Take(Size());
      case Kind::Time:
        return DateTime{int64_t(Number())};
      case Kind::List: {
        Value::List list(CheckCount(Size()));
        for (Value& element : list) element = Read(depth + 1);
        return list;
      }
      case Kind::Map: {
        Value::Map map;
        size_t count = CheckCount(Size());
        map.Reserve(count);
        for (; count; --count) {
          // The key is read in a statement of its own, because the order in which a call's
          // arguments are evaluated is not fixed.
          std::string key(Take(Size()));
          map.Insert(std::move(key), Read(depth + 1));
        }
        return map;
      }
    }
    // Reached when the first byte is none of the kinds.
    Fail();
  }

 private:
  [[noreturn]] static void Fail() { throw FormatError("A stored document is damaged."); }

  std::string_view Take(size_t size) {
    if (size > _rest.size()) Fail();
    std::string_view taken = _rest.substr(0, size);
    _rest.remove_prefix(size);
    return taken;
  }
  uint64_t Number() {
    uint64_t number = 0;
    std::string_view bytes = Take(8);
    // The cast keeps a byte of 0x80 or more from being widened as a negative number, which would
    // set all the higher bits.
    for (int i = 7; i >= 0; --i) number = number << 8 | uint8_t(bytes[i]);
    return number;
  }
  size_t Size() {
    size_t size = 0;
    // Five bytes at most, so 35 bits; a fifth byte that still announces another one counts as
    // damage.
    for (int shift = 0; shift < 35; shift += 7) {
      uint8_t byte = uint8_t(Take(1)[0]);
      size |= size_t(byte & 0x7f) << shift;
      if (byte < 0x80) return size;
    }
    Fail();
  }
  // Each element takes a byte at least; no memory for counts that cannot be true.
  size_t CheckCount(size_t count) const {
    if (count > _rest.size()) Fail();
    return count;
  }

  std::string_view _rest;
};

}  // namespace

bool IsTooDeep(const Value& value) { return IsDeeperThan(value, maxDepth); }

std::string Pack(const Value& value) {
  std::string out;
  PackInto(out, value, 0);
  return out;
}

Value Unpack(std::string_view bytes) {
  Unpacker unpacker(bytes);
  Value value = unpacker.Read();
  // Bytes left over after a complete value are damage too.
  if (!unpacker.IsAtEnd()) throw FormatError("A stored document is damaged.");
  return value;
}

// ---- Sort keys

namespace {

// The order of the tags is the order of the kinds. End is below them all, so a list that stops
// sorts before one that goes on: [1] before [1, 2].
enum Tag : char { End = 0, NullTag, BoolTag, NumberTag, TimeTag, TextTag, ListTag, MapTag };

void AppendSorted(std::string& key, uint64_t number, int bytes = 8) {
  // Highest byte first, so that comparing bytes from the left compares the numbers.
  for (int shift = (bytes - 1) * 8; shift >= 0; shift -= 8) key += char(number >> shift);
}

constexpr uint64_t signBit = uint64_t(1) << 63;

void AppendDouble(std::string& key, double number) {
  // Negative zero equals 0 and is replaced by it, so both get the same key.
  uint64_t bits = std::bit_cast<uint64_t>(number == 0 ? 0.0 : number);
  if (std::isnan(number)) bits = ~uint64_t(0);  // before all others
  // Negative numbers have all bits flipped, so that a larger magnitude sorts lower; the others get
  // the sign bit set and land above them. -2 begins with 3F, -1 with 40 and 1 with BF.
  AppendSorted(key, bits & signBit ? ~bits : bits | signBit);
}

// An integer beyond 53 bits is told from its neighbours by what the double
// nearest to it leaves over.
void AppendNumber(std::string& key, const Value& value) {
  AppendDouble(key, value.AsDouble());
  int64_t rest = 0;
  // 2^53 + 1 has 2^53 as its nearest double and leaves 1. The largest integer rounds up to 2^63,
  // which only the wider type can hold, and leaves -1.
  if (value.GetKind() == Kind::Int) rest = int64_t(__int128(value.AsInt()) - __int128(value.AsDouble()));
  // The offset keeps negative rests below positive ones: -1 becomes 7FFF, 0 becomes 8000. Rests
  // stay within 512 either way, so two bytes are enough.
  AppendSorted(key, uint64_t(rest + 0x8000), 2);
}

}  // namespace

void AppendKey(std::string& key, std::string_view text) {
  key += TextTag;
  for (char c : text) {
    key += c;
    // A zero inside the text becomes 00 FF while the end is 00 00, so the two cannot be confused
    // and "a" sorts before any longer text that begins with it.
    if (c == 0) key += char(0xff);
  }
  key += char(0);
  key += char(0);
}

void AppendKey(std::string& key, const Value& value) {
  switch (value.GetKind()) {
    case Kind::Null:
      key += NullTag;
      break;
    case Kind::Bool:
      key += BoolTag;
      key += char(value.AsBool());
      break;
    case Kind::Int:
    case Kind::Double:
      key += NumberTag;
      AppendNumber(key, value);
      break;
    case Kind::Time:
      key += TimeTag;
      // Flipping the sign bit puts negative ticks below positive ones.
      AppendSorted(key, uint64_t(value.AsTime().ticks) ^ signBit);
      break;
    case Kind::Text:
      // The conversion picks the overload for texts, which adds the tag itself.
      AppendKey(key, std::string_view(value.AsText()));
      break;
    case Kind::List:
      key += ListTag;
      for (const Value& element : value.AsList()) AppendKey(key, element);
      key += End;
      break;
    case Kind::Map:
      key += MapTag;
      for (const auto& [name, element] : value.AsMap()) {
        AppendKey(key, std::string_view(name));
        AppendKey(key, element);
      }
      key += End;
      break;
  }
}

void AppendDescendingKey(std::string& key, const Value& value) {
  size_t start = key.size();
  AppendKey(key, value);
  // Flips only what was just appended, so fields already in the key keep their order. This
  // reverses the order only because no key begins another one; a shorter beginning would sort
  // first either way.
  for (size_t i = start; i < key.size(); ++i) key[i] = char(~key[i]);
}

}  // namespace Services
