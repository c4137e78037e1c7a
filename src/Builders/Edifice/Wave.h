#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "Builders/Edifice/LevelStructure.h"
#include "Foundation/AsyncUtils.h"

namespace Kelbo::EdificeLevelEditor {

// The chance of each place, without a running generator: a level grows the same
// building each time.
class NoiseFunction {
 public:
  explicit NoiseFunction(int seed) : _seed(seed) {}
  // 0 to 1, both included.
  float Compute(Vector3Int position) const;

 private:
  int _seed;
};

// Finds the smallest of many numbers that change: a tree in which the smaller one of
// each pair wins, and of equal ones the first.
class Tournament {
 public:
  explicit Tournament(const std::vector<float>& values);
  // What is not a number never wins.
  void Set(int index, float value);
  // -1 if none is left.
  int Winner() const;

 private:
  size_t Better(size_t node) const;
  std::vector<float> _values;
  std::vector<int> _winners;  // node n has the children 2n and 2n + 1; the first leaf is at half
};

// Fills the slots of a level so that all neighbours fit: what is decided in one slot
// narrows those around it, and where nothing follows any more, chance decides.
class Wave {
 public:
  explicit Wave(LevelStructure& level);
  void Reset();

  // Only these are possible there. False if nothing is left.
  bool Constrain(Vector3Int position, const IntSet& moduleIds) {
    return Constrain(_level.IndexOf(position), moduleIds);
  }
  // Until nothing changes any more. False, with a line in the log, where nothing fits.
  bool Process();
  // Decides all slots, those with the least choice first. Stops where nothing fits.
  bool Collapse(const NoiseFunction& noise);

 private:
  // What follows from a set of modules. Few different sets occur, so all are kept.
  struct Facts {
    Cube<IntSet> neighbors;  // by the modules' sides
    float entropy;
  };
  const Facts& FactsOf(const IntSet& moduleIds);
  bool Constrain(size_t index, const IntSet& moduleIds);
  int ChooseRandom(const IntSet& moduleIds, float random) const;
  void ListUndecided();
  void RemoveFromList(int listIndex);

  LevelStructure& _level;
  std::vector<Cube<IntSet>> _compatibleNeighbors;  // by module
  LimitedPriorityQueue<int> _wave{4};              // slots whose neighbours may have to change
  std::unordered_map<IntSet, Facts> _facts;
  std::vector<size_t> _undecided;
  std::unique_ptr<Tournament> _entropies;  // of the undecided slots
};

}  // namespace Kelbo::EdificeLevelEditor
