#pragma once

#include <algorithm>
#include <cstdint>
#include <functional>
#include <initializer_list>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

namespace Engine {

[[noreturn]] void ThrowMissingKey(std::string_view key);

// A map that is enumerated in the order of insertion. Entries lie side by side
// in memory, so inserting and erasing invalidates pointers to other entries.
// Text keys can be looked up by string_view. Nearly all of our maps are the few
// fields of a document: `tsl::ordered_map`, which always hashes, takes three
// times as long to fill those, and a third more memory for all documents.
template <class K, class V>
class OrderedMap {
  static constexpr bool textKeys = std::is_same_v<K, std::string>;

 public:
  using Key = std::conditional_t<textKeys, std::string_view, K>;
  using Entry = std::pair<K, V>;

  OrderedMap() = default;
  OrderedMap(std::initializer_list<Entry> entries) {
    for (const Entry& entry : entries) Insert(entry.first, entry.second);
  }

  const V* Find(const Key& key) const {
    size_t at = Locate(key);
    return at == none ? nullptr : &_entries[at].second;
  }
  V* Find(const Key& key) { return const_cast<V*>(std::as_const(*this).Find(key)); }
  bool Contains(const Key& key) const { return Locate(key) != none; }

  // Throws MissingKeyError.
  const V& At(const Key& key) const {
    if (const V* value = Find(key)) return *value;
    if constexpr (textKeys)
      ThrowMissingKey(key);
    else if constexpr (std::is_integral_v<K>)
      ThrowMissingKey(std::to_string(key));
    else
      ThrowMissingKey("");
  }
  V& At(const Key& key) { return const_cast<V&>(std::as_const(*this).At(key)); }

  V& operator[](const Key& key) {
    if (V* value = Find(key)) return *value;
    return Append(K(key), V());
  }

  // An entry that is already there stays as it is; says whether it was inserted.
  bool Insert(K key, V value) {
    if (Contains(key)) return false;
    Append(std::move(key), std::move(value));
    return true;
  }
  // A replaced entry keeps its place.
  void Set(K key, V value) {
    if (V* old = Find(key))
      *old = std::move(value);
    else
      Append(std::move(key), std::move(value));
  }
  bool Erase(const Key& key) {
    size_t at = Locate(key);
    if (at == none) return false;
    _entries.erase(_entries.begin() + at);
    Unindex(at);
    return true;
  }
  void Clear() {
    _entries.clear();
    _slots.clear();
  }
  void Reserve(size_t count) { _entries.reserve(count); }

  size_t Size() const { return _entries.size(); }
  bool IsEmpty() const { return _entries.empty(); }

  // Entries in order. Values may be changed through them, keys must not.
  auto begin() { return _entries.begin(); }
  auto end() { return _entries.end(); }
  auto begin() const { return _entries.begin(); }
  auto end() const { return _entries.end(); }

  // The order counts.
  bool operator==(const OrderedMap& other) const { return _entries == other._entries; }

 private:
  static constexpr size_t none = size_t(-1);
  // Up to here a linear search is as fast as hashing.
  static constexpr size_t linear = 12;

  struct Slot {
    uint32_t hash = 0;
    uint32_t place = 0;  // position + 1; 0 is free
  };

  static uint32_t Hash(const Key& key) {
    uint64_t hash = uint64_t(std::hash<Key>()(key)) * 0x9E3779B97F4A7C15u;
    return uint32_t(hash >> 32);
  }

  size_t Locate(const Key& key) const {
    if (_slots.empty()) {
      for (size_t i = 0; i < _entries.size(); ++i)
        if (_entries[i].first == key) return i;
      return none;
    }
    uint32_t hash = Hash(key);
    size_t mask = _slots.size() - 1;
    for (size_t i = hash & mask; _slots[i].place; i = (i + 1) & mask)
      if (_slots[i].hash == hash && _entries[_slots[i].place - 1].first == key) return _slots[i].place - 1;
    return none;
  }

  V& Append(K key, V value) {
    _entries.emplace_back(std::move(key), std::move(value));
    // Once there are slots they are used until Clear, however few entries are left.
    if (!_slots.empty() || _entries.size() > linear) {
      if (_entries.size() * 2 > _slots.size())
        Reindex();
      else
        Place({Hash(_entries.back().first), uint32_t(_entries.size())});
    }
    return _entries.back().second;
  }

  void Place(Slot slot) {
    size_t mask = _slots.size() - 1;
    size_t i = slot.hash & mask;
    while (_slots[i].place) i = (i + 1) & mask;
    _slots[i] = slot;
  }

  void Reindex() {
    _slots.assign(std::max<size_t>(64, _slots.size() * 2), Slot());
    for (size_t i = 0; i < _entries.size(); ++i) Place({Hash(_entries[i].first), uint32_t(i + 1)});
  }

  void Unindex(size_t erased) {
    if (_slots.empty()) return;
    std::vector<Slot> old(_slots.size());
    old.swap(_slots);
    for (Slot slot : old) {
      if (slot.place == 0 || slot.place == erased + 1) continue;
      if (slot.place > erased) --slot.place;
      Place(slot);
    }
  }

  std::vector<Entry> _entries;
  std::vector<Slot> _slots;
};

}  // namespace Engine
