#pragma once

#include <algorithm>
#include <array>
#include <iterator>
#include <limits>
#include <span>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

#include "Engine/Core/Errors.h"
#include "Engine/Core/OrderedMap.h"

// Small operations on lists, other ranges and maps that the language and the
// engine do not have. A bad index throws an IndexError.
namespace Kelbo {

template <class Items>
using ElementOf = std::remove_cvref_t<decltype(*std::begin(std::declval<const Items&>()))>;

// ---- Any range.

template <class Items>
ElementOf<Items> FirstOrDefault(const Items& items, std::type_identity_t<ElementOf<Items>> fallbackValue) {
  return std::begin(items) == std::end(items) ? fallbackValue : *std::begin(items);
}
template <class Items, class Predicate>
ElementOf<Items> FirstOrDefault(const Items& items, Predicate predicate,
                                std::type_identity_t<ElementOf<Items>> fallbackValue) {
  for (const auto& item : items)
    if (predicate(item)) return item;
  return fallbackValue;
}
template <class Items, class Predicate>
ElementOf<Items> Find(const Items& items, Predicate match) {
  return FirstOrDefault(items, match, ElementOf<Items>());
}

// -1 where there is none.
template <class Items, class Predicate>
int FindIndex(const Items& items, Predicate predicate) {
  int index = 0;
  for (const auto& item : items) {
    if (predicate(item)) return index;
    ++index;
  }
  return -1;
}
template <class Items>
int IndexOf(const Items& items, const std::type_identity_t<ElementOf<Items>>& value) {
  return FindIndex(items, [&](const auto& item) { return item == value; });
}
template <class Items>
bool Contains(const Items& items, const std::type_identity_t<ElementOf<Items>>& value) {
  return IndexOf(items, value) >= 0;
}

// The element with the largest key, the first of several. The comparer gives a
// value above 0 if its first key is larger.
template <class Items, class Selector, class Comparer>
ElementOf<Items> ArgMax(const Items& items, Selector selector, Comparer comparer) {
  auto item = std::begin(items);
  if (item == std::end(items)) throw Engine::Error("items contains no elements");
  auto best = item;
  auto bestKey = selector(*best);
  while (++item != std::end(items)) {
    auto key = selector(*item);
    if (comparer(key, bestKey) <= 0) continue;
    best = item;
    bestKey = std::move(key);
  }
  return *best;
}
template <class Items, class Selector>
ElementOf<Items> ArgMax(const Items& items, Selector selector) {
  return ArgMax(items, selector, [](const auto& a, const auto& b) { return b < a ? 1 : 0; });
}

// The first element with the smallest score; the first one of all if no score is a
// number below infinity. Throws an IndexError if there is none.
template <class Items, class Evaluate>
ElementOf<Items> FindMin(const Items& items, Evaluate evaluate) {
  auto best = std::begin(items);
  if (best == std::end(items)) throw Engine::IndexError("There is nothing to choose from.");
  float bestScore = std::numeric_limits<float>::infinity();
  for (auto item = std::begin(items); item != std::end(items); ++item) {
    const float score = evaluate(*item);
    if (!(score < bestScore)) continue;
    best = item;
    bestScore = score;
  }
  return *best;
}

// For what takes a range and gets one thing.
template <class T>
std::array<T, 1> ToEnumerable(T item) {
  return {std::move(item)};
}

template <class Items, class Action>
void ForEach(const Items& items, Action action) {
  for (const auto& item : items) action(item);
}

// In pieces of `chunkSize`; the last one holds the rest.
template <class Items>
std::vector<std::vector<ElementOf<Items>>> Partition(const Items& values, int chunkSize) {
  if (chunkSize < 1) throw Engine::ArgumentError("A chunk needs room for one element.");
  std::vector<std::vector<ElementOf<Items>>> chunks;
  for (const auto& value : values) {
    if (chunks.empty() || int(chunks.back().size()) == chunkSize) chunks.emplace_back();
    chunks.back().push_back(value);
  }
  return chunks;
}

// ---- Lists.

template <class T>
bool HasIndex(const std::vector<T>& list, int index) {
  return index >= 0 && size_t(index) < list.size();
}
// For a table of equally long rows.
template <class T>
bool HasIndex(const std::vector<std::vector<T>>& rows, int i, int j) {
  return HasIndex(rows, i) && HasIndex(rows[0], j);
}
template <class List>
auto& At(List& list, int index) {
  if (!HasIndex(list, index))
    throw Engine::IndexError("There is no element " + std::to_string(index) + " among " +
                             std::to_string(list.size()) + ".");
  return list[size_t(index)];
}
template <class List>
auto& First(List& list) {
  return At(list, 0);
}
template <class List>
auto& Last(List& list) {
  return At(list, int(list.size()) - 1);
}
// The nearest element that there is; a default value for an empty list.
template <class T>
T GetClamped(const std::vector<T>& list, int i) {
  return list.empty() ? T() : list[size_t(std::clamp(i, 0, int(list.size()) - 1))];
}
// Goes on at the other end.
template <class T>
int WrapIndex(const std::vector<T>& list, int i, int offset) {
  const int64_t count = int64_t(list.size());
  return count ? int(((int64_t(i) + offset) % count + count) % count) : 0;
}

// In constant time: the last element takes the free place.
template <class T>
T UnorderedRemoveAt(std::vector<T>& list, int index) {
  T removed = std::exchange(At(list, index), std::move(list.back()));
  list.pop_back();
  return removed;
}
template <class T>
void RemoveFirst(std::vector<T>& list) {
  First(list);
  list.erase(list.begin());
}
template <class T>
void RemoveLast(std::vector<T>& list) {
  Last(list);
  list.pop_back();
}
// The list stays the same object.
template <class T, class Items>
void Replace(std::vector<T>& list, const Items& elements) {
  list = std::vector<T>(std::begin(elements), std::end(elements));
}
template <class T, class Predicate>
bool TryGetValue(const std::vector<T>& list, Predicate predicate, T& value) {
  const int index = FindIndex(list, predicate);
  value = index < 0 ? T() : list[size_t(index)];
  return index >= 0;
}
template <class T>
bool AddUnique(std::vector<T>& list, std::type_identity_t<T> item) {
  if (Contains(list, item)) return false;
  list.push_back(std::move(item));
  return true;
}
template <class T, class Items>
void AddRangeUnique(std::vector<T>& list, const Items& otherList) {
  for (const auto& item : otherList) AddUnique(list, item);
}
template <class T>
std::vector<T> JoinedWith(std::vector<T> list, const std::vector<T>& other) {
  list.insert(list.end(), other.begin(), other.end());
  return list;
}
template <class T>
void Merge(std::vector<T>& list, const std::vector<T>& other) {
  const std::vector<T> added = other;  // which may be the list itself
  list.insert(list.end(), added.begin(), added.end());
}
// Nothing happens where there is no other list.
template <class T>
void TryMerge(std::vector<T>& list, const std::vector<T>* other) {
  if (other) Merge(list, *other);
}
// Of a cell in a table of equally long rows: right, down, left, up.
template <class T>
std::vector<T> GetFourNeighbours(const std::vector<std::vector<T>>& rows, int x, int y) {
  std::vector<T> neighbours;
  for (auto [i, j] : {std::pair(x + 1, y), {x, y - 1}, {x - 1, y}, {x, y + 1}})
    if (HasIndex(rows, i, j)) neighbours.push_back(rows[size_t(i)][size_t(j)]);
  return neighbours;
}

// ---- Maps.

template <class K, class V>
V GetOrDefault(const Engine::OrderedMap<K, V>& map, const typename Engine::OrderedMap<K, V>::Key& key,
               std::type_identity_t<V> defaultValue = V()) {
  const V* value = map.Find(key);
  return value ? *value : defaultValue;
}
// Takes an entry out and says whether it was there.
template <class K, class V>
bool Remove(Engine::OrderedMap<K, V>& map, const typename Engine::OrderedMap<K, V>::Key& key, V& value) {
  value = GetOrDefault(map, key);
  return map.Erase(key);
}

namespace DictionaryUtils {
// The same entries in any order.
template <class K, class V>
bool Equals(const Engine::OrderedMap<K, V>& lhs, const Engine::OrderedMap<K, V>& rhs) {
  return lhs.Size() == rhs.Size() && std::all_of(lhs.begin(), lhs.end(), [&](const auto& entry) {
           const V* other = rhs.Find(entry.first);
           return other && entry.second == *other;
         });
}
}  // namespace DictionaryUtils

}  // namespace Kelbo
