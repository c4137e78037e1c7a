/*
 * Moves objects to and from stored values by walking a table of their fields. FieldTable goes
 * through its entries; each FieldEntry finds the member by its offset and calls the functions of
 * its type, which end in a FieldCodec. For the simple and mathematical types that codec is defined
 * here and hands over to the Store and Restore overloads. Failures travel back up through
 * RethrowInside, which puts one more piece of the path in front at each level.
 */
#include "Engine/Core/Fields.h"

#include <charconv>
#include <cmath>

#include "Engine/Assets/Asset.h"
#include "Engine/Core/Class.h"
#include "Engine/Math/Bounds.h"
#include "Engine/Math/Color.h"
#include "Engine/Math/Curve.h"
#include "Engine/Math/Gradient.h"
#include "Engine/Math/Quaternion.h"
#include "Engine/Math/Rect.h"
#include "Engine/Math/Vector2Int.h"
#include "Engine/Math/Vector3Int.h"
#include "Engine/Math/Vector4.h"

namespace Engine {

std::shared_ptr<Asset> FieldContext::FindAsset(std::string_view reference) const {
  throw FormatError("unknown asset " + std::string(reference));
}

// The bare `throw` needs a failure that is being handled, so this works only inside a catch block.
// FieldError is caught first because it is an Error too. The innermost reason and value are kept
// while the path grows: "price" inside "[3]" becomes "[3].price", and inside "quests" it becomes
// "quests[3].price".
void RethrowInside(const std::string& place, const Value& value) {
  try {
    throw;
  } catch (const FieldError& inner) {
    const char* joint = inner.path.starts_with('[') ? "" : ".";
    throw FieldError(place + joint + inner.path, inner.reason, *inner.value);
  } catch (const Error& error) {
    throw FieldError(place, error.what(), value);
  }
}

// ---- Entries and tables

Value FieldEntry::Write(const void* object) const {
  // With options, the codec's number is only a step on the way to its text. If two texts share a
  // number, the first one is written, though Read accepts both.
  Value value = type->write(In(object));
  if (options.empty()) return value;
  for (const auto& [text, number] : options)
    if (number == value.AsInt()) return text;
  throw FormatError(name + ": there is no text for " + std::to_string(value.AsInt()));
}

void FieldEntry::Read(void* object, const Value& value, const FieldContext& context) const {
  try {
    if (options.empty()) return type->read(In(object), value, context);
    std::string known;
    for (const auto& [text, number] : options) {
      // The codec is given the number in place of the text, so it reads an enum the same way with
      // or without options.
      if (text == value.AsText()) return type->read(In(object), number, context);
      known += (known.empty() ? "" : ", ") + text;
    }
    throw FormatError("\"" + value.AsText() + "\" is none of " + known);
  } catch (const Error&) {
    RethrowInside(name, value);
  }
}

const FieldEntry* FieldTable::Find(std::string_view name) const {
  for (const FieldEntry& entry : _entries)
    if (entry.name == name) return &entry;
  return nullptr;
}

Value FieldTable::Write(const void* object) const {
  Value::Map map;
  map.Reserve(_entries.size());
  // Add has refused repeated names, so each stored name goes in once.
  for (const FieldEntry& entry : _entries)
    if (entry.IsStored()) map.Insert(entry.name, entry.Write(object));
  return map;
}

// Not all or nothing: when a field fails, those before it in the table already have their new
// values.
void FieldTable::Read(void* object, const Value& value, const FieldContext& context) const {
  const Value::Map& map = value.AsMap();
  // Stored fields mostly stand in the order of the table, which saves looking them up.
  auto next = map.begin();
  // `next` moves on only when it matches. With fields a, b, c and stored a, c, it waits at c while
  // b is looked up in vain, then matches c. An unknown stored name holds it in place, and the
  // later fields are found by lookup.
  for (const FieldEntry& entry : _entries) {
    if (!entry.IsStored()) continue;
    if (next != map.end() && next->first == entry.name)
      entry.Read(object, next++->second, context);
    else if (const Value* stored = map.Find(entry.name))
      entry.Read(object, *stored, context);
  }
}

// Entries with a handler point to siblings of the source object, so they are left out. Types
// without a copy function are passed over as well.
void FieldTable::Copy(const void* from, void* to) const {
  for (const FieldEntry& entry : _entries)
    if (!entry.handler && entry.type->copy) entry.type->copy(entry.In(to), entry.In(from));
}

// The table keeps the address of `type`, which must outlive it. The returned reference holds only
// until the next Add, which may move the entries.
FieldEntry& FieldTable::Add(std::string_view name, FieldMark mark, std::ptrdiff_t offset,
                            const FieldType& type) {
  // Sibling components are added with an empty name, so several of those may stand side by side.
  if (!name.empty() && Find(name)) throw ArgumentError("Field " + std::string(name) + " is described twice.");
  return _entries.emplace_back(FieldEntry{std::string(name), mark, offset, &type});
}

// Offsets in the base's table count from the base. For a base that lies 16 bytes into the object,
// its field at 8 is entered at 24. A name that the table already has makes Add throw.
void FieldTable::AddBase(const FieldTable& base, std::ptrdiff_t offset) {
  for (const FieldEntry& entry : base._entries) {
    FieldEntry& added = Add(entry.name, entry.mark, entry.offset + offset, *entry.type);
    added.handler = entry.handler;
    added.options = entry.options;
  }
}

// ---- Integers and references

int64_t ReadInteger(const Value& value, int64_t min, int64_t max) {
  // Both limits are allowed values. Callers cast the result to their narrower type, so this check
  // is what keeps it from wrapping: 200 for a signed 8-bit field is refused.
  int64_t number = value.AsInt();
  if (number < min || number > max) throw FormatError(std::to_string(number) + " is out of range");
  return number;
}

// Maps with integer keys store them as text. The whole key has to be a number: "12a", " 12", "+12"
// and the empty key all fail, as does one too large for 64 bits. The range of the key type is
// checked last.
int64_t KeyToInteger(std::string_view key, int64_t min, int64_t max) {
  int64_t number = 0;
  auto [end, fault] = std::from_chars(key.data(), key.data() + key.size(), number);
  if (fault != std::errc() || end != key.data() + key.size())
    throw FormatError("\"" + std::string(key) + "\" is no integer");
  return ReadInteger(number, min, max);
}

// No asset becomes null, which ReadReference turns back into no asset without asking the context.
Value WriteReference(const Asset* asset) {
  if (!asset) return nullptr;
  if (asset->Reference().empty())
    throw FormatError("\"" + asset->name + "\" is no entry of the asset store, so nothing can refer to it");
  return asset->Reference();
}

std::shared_ptr<Asset> ReadReference(const Value& value, const FieldContext& context) {
  return value.IsNull() ? nullptr : context.FindAsset(value.AsText());
}

void ThrowWrongAsset(const Value& reference, const std::type_info& wanted) {
  throw FormatError(reference.AsText() + " is no " + Class(wanted).Name());
}

// ---- Simple types

namespace {

// The parts of a mathematical type, stored as a small map.
template <class T>
void DescribeParts(Fields<T>& f) {
  // A type takes every line whose members it has, and the order of the lines is the order of the
  // stored parts. Only the first member of a line is tested; the others must then exist, or the
  // code does not compile.
  if constexpr (requires { &T::x; }) f.Field("x", &T::x).Field("y", &T::y);
  if constexpr (requires { &T::z; }) f.Field("z", &T::z);
  if constexpr (requires { &T::w; }) f.Field("w", &T::w);
  if constexpr (requires { &T::width; }) f.Field("width", &T::width).Field("height", &T::height);
  if constexpr (requires { &T::r; })
    f.Field("r", &T::r).Field("g", &T::g).Field("b", &T::b).Field("a", &T::a);
  if constexpr (requires { &T::extents; }) f.Field("center", &T::center).Field("extents", &T::extents);
}

// Does for these types what FieldTable::Of does for classes with a `Describe`, which they need not
// have. The table is built on first use and shared from then on.
template <class T>
const FieldTable& PartsOf() {
  static const FieldTable table = [] {
    FieldTable made;
    Fields<T> fields(made);
    DescribeParts(fields);
    return made;
  }();
  return table;
}

// A tangent that is absent from the stored key keeps its 0 and is flat, while one stored as null
// is read as infinite.
struct StoredCurveKey {
  float time = 0, value = 0;
  // An infinite slope has no number; it is stored as null.
  std::optional<float> inTangent = 0, outTangent = 0;

  static void Describe(Fields<StoredCurveKey>& f) {
    f.Field("time", &StoredCurveKey::time).Field("value", &StoredCurveKey::value);
    f.Field("inTangent", &StoredCurveKey::inTangent).Field("outTangent", &StoredCurveKey::outTangent);
  }
};

// The key types derive from those of Gradient only to give them a `Describe`; they add no data, so
// keys convert both ways without loss.
struct StoredGradient {
  struct ColorKey : Gradient::ColorKey {
    static void Describe(Fields<ColorKey>& f) {
      f.Field("color", &ColorKey::color).Field("time", &ColorKey::time);
    }
  };
  struct AlphaKey : Gradient::AlphaKey {
    static void Describe(Fields<AlphaKey>& f) {
      f.Field("alpha", &AlphaKey::alpha).Field("time", &AlphaKey::time);
    }
  };
  std::vector<ColorKey> colors;
  std::vector<AlphaKey> alphas;

  static void Describe(Fields<StoredGradient>& f) {
    f.Field("colors", &StoredGradient::colors).Field("alphas", &StoredGradient::alphas);
  }
};

// Takes the types without an overload of their own below, as the plain functions win where both
// fit. A new type that is not made of parts therefore needs its own Store and Restore.
template <class T>
Value Store(const T& value) {
  return PartsOf<T>().Write(&value);
}
Value Store(bool value) { return value; }
Value Store(float value) { return value; }
Value Store(double value) { return value; }
Value Store(const std::string& value) { return value; }
Value Store(const DateTime& value) { return value; }
Value Store(const Value& value) { return value; }
Value Store(const Curve& curve) {
  // JSON-like numbers cannot be infinite, so such a slope becomes an empty optional, which its
  // codec writes as null.
  auto finite = [](float slope) { return std::isfinite(slope) ? std::optional(slope) : std::nullopt; };
  std::vector<StoredCurveKey> keys;
  for (const CurveKey& key : curve.Keys())
    keys.push_back({key.time, key.value, finite(key.inTangent), finite(key.outTangent)});
  return FieldCodec<std::vector<StoredCurveKey>>::Write(keys);
}
Value Store(const Gradient& gradient) {
  StoredGradient stored;
  for (const auto& key : gradient.Colors()) stored.colors.push_back({key});
  for (const auto& key : gradient.Alphas()) stored.alphas.push_back({key});
  return ToValue(stored);
}

// Parts that are absent keep their value: reading only x = 1 into (5, 7) gives (1, 7).
template <class T>
void Restore(T& target, const Value& value, const FieldContext& context) {
  PartsOf<T>().Read(&target, value, context);
}
void Restore(bool& target, const Value& value, const FieldContext&) { target = value.AsBool(); }
// Documents of other players may hold anything; one such number spoils all that it touches.
template <std::floating_point T>
void Restore(T& target, const Value& value, const FieldContext&) {
  // Converted before it is tested, because 1e39 is finite as a double but not as a float. The
  // target changes only after the test.
  const T number = T(value.AsDouble());
  if (!std::isfinite(number)) throw FormatError("the number is too large");
  target = number;
}
// Other writers store null where nothing is set.
void Restore(std::string& target, const Value& value, const FieldContext&) {
  target = value.IsNull() ? "" : value.AsText();
}
void Restore(DateTime& target, const Value& value, const FieldContext&) { target = value.AsTime(); }
void Restore(Value& target, const Value& value, const FieldContext&) { target = value; }
void Restore(Curve& target, const Value& value, const FieldContext& context) {
  // The keys are read into a list of their own, so the curve stays as it was if one of them fails.
  std::vector<StoredCurveKey> stored;
  FieldCodec<std::vector<StoredCurveKey>>::Read(stored, value, context);
  std::vector<CurveKey> keys;
  for (const StoredCurveKey& key : stored)
    keys.push_back(
        {key.time, key.value, key.inTangent.value_or(INFINITY), key.outTangent.value_or(INFINITY)});
  target = Curve(std::move(keys));
}
void Restore(Gradient& target, const Value& value, const FieldContext& context) {
  StoredGradient stored;
  FromValue(stored, value, context);
  // Building the lists from iterators cuts each key back to its Gradient base. A list that was not
  // stored is passed on empty.
  target =
      Gradient({stored.colors.begin(), stored.colors.end()}, {stored.alphas.begin(), stored.alphas.end()});
}

}  // namespace

// The bodies stand here and not in the header, so other files can use this general codec only for
// the types listed at the end.
template <class T>
Value FieldCodec<T>::Write(const T& value) {
  return Store(value);
}
template <class T>
void FieldCodec<T>::Read(T& target, const Value& value, const FieldContext& context) {
  Restore(target, value, context);
}

// A type that uses the general codec needs a line here, or its users do not link. Integers, enums,
// containers, assets and described records have codecs in the header and need none.
template struct FieldCodec<bool>;
template struct FieldCodec<float>;
template struct FieldCodec<double>;
template struct FieldCodec<std::string>;
template struct FieldCodec<DateTime>;
template struct FieldCodec<Value>;
template struct FieldCodec<Vector2>;
template struct FieldCodec<Vector3>;
template struct FieldCodec<Vector4>;
template struct FieldCodec<Vector2Int>;
template struct FieldCodec<Vector3Int>;
template struct FieldCodec<Quaternion>;
template struct FieldCodec<Color>;
template struct FieldCodec<Color32>;
template struct FieldCodec<Rect>;
template struct FieldCodec<Bounds>;
template struct FieldCodec<Curve>;
template struct FieldCodec<Gradient>;

}  // namespace Engine
