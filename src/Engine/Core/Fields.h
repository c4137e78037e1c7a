#pragma once

#include <bit>
#include <limits>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>
#include <vector>

#include "Engine/Core/Errors.h"
#include "Engine/Core/Value.h"

// One description of a class's fields serves documents, data files, saves and
// copies. A class gives it in its .cpp file:
//
//   void Quest::Describe(Engine::Fields<Quest>& f) {
//     f.Base<VersionedData>().Field("title", &Quest::title).Field("price", &Quest::price);
//   }
//
// A class without a `Describe` of its own has the fields of its base.

namespace Engine {

class Asset;
class FieldTable;
class Trackable;
template <class T>
class Ref;
template <class T>
class Fields;

// What reading needs beside the stored value. The store of assets is one.
class FieldContext {
 public:
  virtual ~FieldContext() = default;
  // Throws a FormatError for an unknown reference, and here for every one.
  virtual std::shared_ptr<Asset> FindAsset(std::string_view reference) const;
};

// A stored value that does not fit its field; the text starts with the field's
// path: "quests[3].price: …".
class FieldError : public FormatError {
 public:
  FieldError(const std::string& path, const std::string& reason, const Value& value)
      : FormatError(path + ": " + reason), path(path), reason(reason), value(&value) {}
  std::string path;
  std::string reason;
  const Value* value;  // only to find its place, while the read value exists
};

enum class FieldMark {
  Stored,
  ServerTime,  // stored, and filled by the server where unset
  CopyOnly,    // copied, never stored
  Require,     // a sibling component; its handler becomes a dependency
  IfPresent,   // a sibling component, if there is one
};

// What can be done with members of one type; null where it cannot.
struct FieldType {
  const std::type_info* type;
  void (*copy)(void* to, const void* from) = nullptr;
  Value (*write)(const void* member) = nullptr;
  void (*read)(void* member, const Value& value, const FieldContext& context) = nullptr;
  // For members that point to an object: the declared class of that object, the
  // object itself, and (for siblings) setting it. `join` refuses an object of
  // another class; null clears the member.
  const std::type_info* target = nullptr;
  Trackable* (*object)(const void* member) = nullptr;
  bool (*join)(void* member, Trackable* object) = nullptr;
};

struct FieldEntry {
  std::string name;
  FieldMark mark;
  std::ptrdiff_t offset;
  const FieldType* type;
  const std::type_info* handler = nullptr;               // of Require and IfPresent
  std::vector<std::pair<std::string, int64_t>> options;  // of an enum stored as text

  bool IsStored() const { return mark == FieldMark::Stored || mark == FieldMark::ServerTime; }
  void* In(void* object) const { return static_cast<char*>(object) + offset; }
  const void* In(const void* object) const { return static_cast<const char*>(object) + offset; }

  Value Write(const void* object) const;
  // Throws FieldError.
  void Read(void* object, const Value& value, const FieldContext& context) const;
};

// The fields of one class, bases first; needs no object. Objects go in by the
// address at which they are of exactly that class.
class FieldTable {
 public:
  template <class T>
  static const FieldTable& Of();

  const std::vector<FieldEntry>& Entries() const { return _entries; }
  const FieldEntry* Find(std::string_view name) const;

  Value Write(const void* object) const;
  void Read(void* object, const Value& value, const FieldContext& context) const;
  void Copy(const void* from, void* to) const;

  // For `Fields`.
  FieldEntry& Add(std::string_view name, FieldMark mark, std::ptrdiff_t offset, const FieldType& type);
  void AddBase(const FieldTable& base, std::ptrdiff_t offset);

 private:
  std::vector<FieldEntry> _entries;
};

// All stored fields as an ordered map.
template <class T>
Value ToValue(const T& object) {
  return FieldTable::Of<T>().Write(std::addressof(object));
}
// Absent fields keep what they hold, unknown ones are ignored; throws FieldError.
template <class T>
void FromValue(T& object, const Value& value, const FieldContext& context = FieldContext()) {
  FieldTable::Of<T>().Read(std::addressof(object), value, context);
}
// Every described field but sibling components. Records inside are copied,
// assets are shared.
template <class T>
void CopyFields(const T& from, T& to) {
  FieldTable::Of<T>().Copy(std::addressof(from), std::addressof(to));
}

// ---- How values of one type are stored. Specialise it for types of your own
// that are no described records: Write, Read and, if assigning is not enough, Copy.

template <class T>
struct FieldCodec {
  static Value Write(const T& value);
  static void Read(T& target, const Value& value, const FieldContext& context);
};

// Stands for the fields of whichever base has the `Describe` that T inherits.
template <class T>
class InheritedFields {
 public:
  explicit InheritedFields(FieldTable& table) : _table(table) {}
  template <class B>
  operator Fields<B>&();

 private:
  FieldTable& _table;
  std::shared_ptr<void> _used;
};

template <class T>
concept Described = std::is_class_v<T> && requires(InheritedFields<T>& fields) {
  T::Describe(fields);
};

// Types for which assigning would share or leave out something.
template <class T>
concept DeepCopied = requires(T& to, const T& from) {
  FieldCodec<T>::Copy(to, from);
};

template <class M>
void CopyField(M& to, const M& from) {
  if constexpr (DeepCopied<M>)
    FieldCodec<M>::Copy(to, from);
  else
    to = from;
}

int64_t ReadInteger(const Value& value, int64_t min, int64_t max);
Value WriteReference(const Asset* asset);
std::shared_ptr<Asset> ReadReference(const Value& value, const FieldContext& context);
[[noreturn]] void ThrowWrongAsset(const Value& reference, const std::type_info& wanted);
// Inside a catch block: throws the failure on, with the place added to its path.
[[noreturn]] void RethrowInside(const std::string& place, const Value& value);
int64_t KeyToInteger(std::string_view key, int64_t min, int64_t max);

template <class T>
requires(std::is_integral_v<T> && !std::is_same_v<T, bool>) || std::is_enum_v<T> struct FieldCodec<T> {
  static constexpr auto Limits() {
    if constexpr (std::is_enum_v<T>)
      return std::numeric_limits<std::underlying_type_t<T>>();
    else
      return std::numeric_limits<T>();
  }
  // 64 unsigned bits travel as the signed number with the same bits.
  static constexpr bool wide = sizeof(T) == 8;
  static constexpr int64_t min = wide ? std::numeric_limits<int64_t>::min() : int64_t(Limits().min());
  static constexpr int64_t max = wide ? std::numeric_limits<int64_t>::max() : int64_t(Limits().max());

  static Value Write(const T& value) { return int64_t(value); }
  static void Read(T& target, const Value& value, const FieldContext&) {
    target = T(ReadInteger(value, min, max));
  }
};

template <Described T>
struct FieldCodec<T> {
  static Value Write(const T& value) { return ToValue(value); }
  static void Read(T& target, const Value& value, const FieldContext& context) {
    FromValue(target, value, context);
  }
  static void Copy(T& to, const T& from) { CopyFields(from, to); }
};

template <class T>
struct FieldCodec<std::vector<T>> {
  static Value Write(const std::vector<T>& items) {
    Value::List list;
    list.reserve(items.size());
    for (const T& item : items) list.push_back(FieldCodec<T>::Write(item));
    return list;
  }
  static void Read(std::vector<T>& target, const Value& value, const FieldContext& context) {
    const Value::List& list = value.AsList();
    std::vector<T> items;
    items.reserve(list.size());
    try {
      for (const Value& stored : list) {
        T item{};
        FieldCodec<T>::Read(item, stored, context);
        items.push_back(std::move(item));
      }
    } catch (const Error&) {
      RethrowInside("[" + std::to_string(items.size()) + "]", list[items.size()]);
    }
    target = std::move(items);
  }
  static void Copy(std::vector<T>& to, const std::vector<T>& from) requires DeepCopied<T> {
    std::vector<T> items;
    items.reserve(from.size());
    for (const T& old : from) {
      T item{};
      CopyField(item, old);
      items.push_back(std::move(item));
    }
    to = std::move(items);
  }
};

template <class K, class T>
struct FieldCodec<OrderedMap<K, T>> {
  static Value Write(const OrderedMap<K, T>& entries) {
    Value::Map map;
    map.Reserve(entries.Size());
    for (const auto& [key, item] : entries) {
      if constexpr (std::is_same_v<K, std::string>)
        map.Set(key, FieldCodec<T>::Write(item));
      else
        map.Set(std::to_string(int64_t(key)), FieldCodec<T>::Write(item));
    }
    return map;
  }
  static void Read(OrderedMap<K, T>& target, const Value& value, const FieldContext& context) {
    OrderedMap<K, T> entries;
    entries.Reserve(value.AsMap().Size());
    for (const auto& [key, stored] : value.AsMap()) try {
        T item{};
        FieldCodec<T>::Read(item, stored, context);
        if constexpr (std::is_same_v<K, std::string>)
          entries.Set(key, std::move(item));
        else
          entries.Set(K(KeyToInteger(key, FieldCodec<K>::min, FieldCodec<K>::max)), std::move(item));
      } catch (const Error&) {
        RethrowInside(key, stored);
      }
    target = std::move(entries);
  }
  static void Copy(OrderedMap<K, T>& to, const OrderedMap<K, T>& from) requires DeepCopied<T> {
    OrderedMap<K, T> entries;
    entries.Reserve(from.Size());
    for (const auto& [key, old] : from) {
      T item{};
      CopyField(item, old);
      entries.Set(key, std::move(item));
    }
    to = std::move(entries);
  }
};

// Optional values and owned records: nothing is stored as null.
template <class P, class T, class Make>
struct NullableCodec {
  static Value Write(const P& item) { return item ? FieldCodec<T>::Write(*item) : Value(); }
  static void Read(P& target, const Value& value, const FieldContext& context) {
    P item{};
    if (!value.IsNull()) {
      item = Make()();
      FieldCodec<T>::Read(*item, value, context);
    }
    target = std::move(item);
  }
  static void Copy(P& to, const P& from) requires DeepCopied<T> {
    P item{};
    if (from) {
      item = Make()();
      CopyField(*item, *from);
    }
    to = std::move(item);
  }
};
template <class T>
struct MakeItem {
  T operator()() const { return T{}; }
};
template <class T>
struct MakeOwned {
  std::unique_ptr<T> operator()() const { return std::make_unique<T>(); }
};

template <class T>
struct FieldCodec<std::optional<T>> : NullableCodec<std::optional<T>, T, MakeItem<T>> {};
template <Described T>
struct FieldCodec<std::unique_ptr<T>> : NullableCodec<std::unique_ptr<T>, T, MakeOwned<T>> {};
template <Described T>
requires(!std::is_base_of_v<Asset, T>) struct FieldCodec<std::shared_ptr<T>>
    : NullableCodec<std::shared_ptr<T>, T, MakeOwned<T>> {
};

// Assets are stored as a reference, "Kind/name", and stay the same object.
template <class T>
requires std::is_base_of_v<Asset, T>
struct FieldCodec<std::shared_ptr<T>> {
  static Value Write(const std::shared_ptr<T>& asset) { return WriteReference(asset.get()); }
  static void Read(std::shared_ptr<T>& target, const Value& value, const FieldContext& context) {
    auto asset = ReadReference(value, context);
    auto found = std::dynamic_pointer_cast<T>(asset);
    if (asset && !found) ThrowWrongAsset(value, typeid(T));
    target = std::move(found);
  }
};

// ---- The description itself.

template <class M>
struct PointedTo {
  using Type = void;
};
template <class T>
struct PointedTo<T*> {
  using Type = T;
};
template <class T>
struct PointedTo<Ref<T>> {
  using Type = T;
};
template <class T>
struct PointedTo<std::shared_ptr<T>> {
  using Type = T;
};

template <class M, bool stored>
const FieldType& FieldTypeOf() {
  static const FieldType type = [] {
    FieldType t{&typeid(M)};
    if constexpr (stored || std::is_copy_assignable_v<M>)
      t.copy = [](void* to, const void* from) {
        CopyField(*static_cast<M*>(to), *static_cast<const M*>(from));
      };
    if constexpr (stored) {
      t.write = [](const void* member) { return FieldCodec<M>::Write(*static_cast<const M*>(member)); };
      t.read = [](void* member, const Value& value, const FieldContext& context) {
        FieldCodec<M>::Read(*static_cast<M*>(member), value, context);
      };
    }
    using T = typename PointedTo<M>::Type;
    if constexpr (!stored && std::is_base_of_v<Trackable, T>) {
      t.target = &typeid(T);
      t.object = [](const void* member) -> Trackable* {
        const M& pointer = *static_cast<const M*>(member);
        return pointer ? const_cast<std::remove_const_t<T>*>(&*pointer) : nullptr;
      };
      if constexpr (std::is_constructible_v<M, T*> && !std::is_same_v<M, std::shared_ptr<T>>)
        t.join = [](void* member, Trackable* object) {
          T* fitting = dynamic_cast<T*>(object);
          if (object && !fitting) return false;
          *static_cast<M*>(member) = M(fitting);
          return true;
        };
    }
    return t;
  }();
  return type;
}

template <class T>
class Fields {
 public:
  explicit Fields(FieldTable& table) : _table(table) {}

  // The fields of a base class, before one's own.
  template <class B>
  Fields& Base() {
    // Any address will do to learn where the base lies; nothing is read from it.
    T* object = reinterpret_cast<T*>(std::uintptr_t(1) << 16);
    _table.AddBase(FieldTable::Of<B>(),
                   reinterpret_cast<char*>(static_cast<B*>(object)) - reinterpret_cast<char*>(object));
    return *this;
  }
  // An enum is stored as its number.
  template <class M, class C>
  Fields& Field(std::string_view name, M C::*member) {
    return Add<true>(name, FieldMark::Stored, member);
  }
  // An enum stored as text.
  template <class E, class C>
  Fields& Enum(std::string_view name, E C::*member,
               std::initializer_list<std::pair<const char*, std::type_identity_t<E>>> options) {
    Field(name, member);
    for (const auto& [text, value] : options) _last->options.emplace_back(text, int64_t(value));
    return *this;
  }
  template <class C>
  Fields& ServerTime(std::string_view name, DateTime C::*member) {
    return Add<true>(name, FieldMark::ServerTime, member);
  }
  template <class M, class C>
  Fields& CopyOnly(std::string_view name, M C::*member) {
    static_assert(std::is_copy_assignable_v<M>);
    return Add<false>(name, FieldMark::CopyOnly, member);
  }
  template <class Handler, class M, class C>
  Fields& Require(M C::*member) {
    return Sibling<Handler>(FieldMark::Require, member);
  }
  template <class Handler, class M, class C>
  Fields& IfPresent(M C::*member) {
    return Sibling<Handler>(FieldMark::IfPresent, member);
  }

 private:
  template <bool stored, class M, class C>
  Fields& Add(std::string_view name, FieldMark mark, M C::*member) {
    // A pointer to a data member is the member's offset on every platform that we build for.
    M T::*own = member;
    _last = &_table.Add(name, mark, std::bit_cast<std::ptrdiff_t>(own), FieldTypeOf<M, stored>());
    return *this;
  }
  template <class Handler, class M, class C>
  Fields& Sibling(FieldMark mark, M C::*member) {
    Add<false>("", mark, member);
    _last->handler = &typeid(Handler);
    return *this;
  }

  FieldTable& _table;
  FieldEntry* _last = nullptr;
};

template <class T>
template <class B>
InheritedFields<T>::operator Fields<B>&() {
  // The base's table is taken over as it is, so what `Describe` adds now is dropped.
  Fields<T>(_table).template Base<B>();
  auto unused = std::make_shared<std::pair<FieldTable, std::optional<Fields<B>>>>();
  unused->second.emplace(unused->first);
  _used = unused;
  return *unused->second;
}

template <class T>
const FieldTable& FieldTable::Of() {
  static const FieldTable table = [] {
    FieldTable made;
    if constexpr (requires(Fields<T> & fields) { T::Describe(fields); }) {
      Fields<T> fields(made);
      T::Describe(fields);
    } else {
      InheritedFields<T> fields(made);
      T::Describe(fields);
    }
    return made;
  }();
  return table;
}

}  // namespace Engine
