/*
 * Keeps ids as bits in four 64-bit words: 70 is bit 6 of word 1. Add throws for an id outside 0 to
 * 255, while Contains just says no.
 */
#include "Builders/Edifice/IntSet.h"

#include "Engine/Core/Errors.h"

namespace Kelbo::EdificeLevelEditor {

void IntSet::Add(int value) {
  if (value < 0 || value >= capacity)
    throw Engine::IndexError("A set of modules cannot hold " + std::to_string(value) + ".");
  _words[size_t(value / bitsPerEntry)] |= uint64_t(1) << value % bitsPerEntry;
}

bool IntSet::Contains(int value) const {
  return value >= 0 && value < capacity && _words[size_t(value / bitsPerEntry)] >> value % bitsPerEntry & 1;
}

int IntSet::Count() const {
  int count = 0;
  for (uint64_t word : _words) count += std::popcount(word);
  return count;
}

std::string IntSet::ToString() const {
  std::string text;
  ForEach([&](int value) { text += (text.empty() ? "" : ", ") + std::to_string(value); });
  return "(" + text + ")";
}

size_t IntSet::Hash() const {
  uint64_t hash = 0;
  // The shift brings high bits down, as the multiplication only carries changes upwards.
  for (uint64_t word : _words) hash = (hash ^ word) * 0x9E3779B97F4A7C15u, hash ^= hash >> 32;
  return size_t(hash);
}

}  // namespace Kelbo::EdificeLevelEditor
