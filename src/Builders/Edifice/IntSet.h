#pragma once

#include <array>
#include <bit>
#include <cstdint>
#include <functional>
#include <initializer_list>
#include <span>
#include <string>

namespace Kelbo::EdificeLevelEditor {

// A set of module ids. There is one in each slot of a building, so it stays small and
// needs no memory of its own.
class IntSet {
 public:
  static constexpr int capacity = 256;  // from 0 on

  IntSet() = default;
  // Throw an IndexError for what does not fit in.
  explicit IntSet(std::span<const int> values) {
    for (int value : values) Add(value);
  }
  IntSet(std::initializer_list<int> values) : IntSet(std::span(values.begin(), values.size())) {}
  void Add(int value);

  void Add(const IntSet& other) {
    for (size_t i = 0; i < _words.size(); ++i) _words[i] |= other._words[i];
  }
  // Keeps what both hold; true if something was lost.
  bool Intersect(const IntSet& other) {
    uint64_t lost = 0;
    for (size_t i = 0; i < _words.size(); ++i) {
      lost |= _words[i] & ~other._words[i];
      _words[i] &= other._words[i];
    }
    return lost != 0;
  }
  bool Contains(int value) const;
  bool Any() const {
    uint64_t all = 0;
    for (uint64_t word : _words) all |= word;
    return all != 0;
  }
  int Count() const;

  // In ascending order.
  template <class Action>
  void ForEach(Action action) const {
    for (size_t i = 0; i < _words.size(); ++i)
      for (uint64_t word = _words[i]; word; word &= word - 1)
        action(int(i) * bitsPerEntry + std::countr_zero(word));
  }
  // "(3, 17)"
  std::string ToString() const;

  bool operator==(const IntSet& other) const {
    uint64_t difference = 0;
    for (size_t i = 0; i < _words.size(); ++i) difference |= _words[i] ^ other._words[i];
    return difference == 0;
  }
  size_t Hash() const;

 private:
  static constexpr int bitsPerEntry = 64;
  std::array<uint64_t, capacity / bitsPerEntry> _words{};
};

}  // namespace Kelbo::EdificeLevelEditor

template <>
struct std::hash<Kelbo::EdificeLevelEditor::IntSet> {
  size_t operator()(const Kelbo::EdificeLevelEditor::IntSet& set) const { return set.Hash(); }
};
