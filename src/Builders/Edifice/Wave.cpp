/*
 * Narrows the set of possible modules in each slot until one is left. Constrain cuts a slot's set
 * down and queues the slot; Process empties that queue and constrains the neighbours to what
 * FactsOf says still fits. Collapse keeps taking the undecided slot of least entropy, picks a
 * module by weight and the noise of its position, and runs Process before it asks for the next. A
 * slot's listIndex is both its place in _undecided and its leaf in the tournament, so the two must
 * change together.
 */
#include "Builders/Edifice/Wave.h"

#include <cmath>
#include <limits>

#include "Engine/Core/Log.h"
#include "Foundation/Collections.h"
#include "Foundation/Squirrel3.h"

namespace Kelbo::EdificeLevelEditor {

static std::string ToText(Vector3Int v) {
  return "(" + std::to_string(v.x) + ", " + std::to_string(v.y) + ", " + std::to_string(v.z) + ")";
}

// Scales a 64-bit hash by 2^-64. Hashes close to 2^64 round up to it as a double, which is how
// exactly 1 can come out.
float NoiseFunction::Compute(Vector3Int position) const {
  return float(double(Squirrel3::ComputeHash(position.x, position.y, position.z, _seed)) * 0x1p-64);
}

// ---- Tournament

Tournament::Tournament(const std::vector<float>& values) : _values(values) {
  // The leaves are filled up to a power of two: 5 values give half = 8, with leaves 8 to 12 in use
  // and 13 to 15 at -1.
  const size_t half = std::bit_ceil(std::max<size_t>(values.size(), 1));
  _winners.assign(half * 2, -1);
  for (size_t i = 0; i < values.size(); ++i) _winners[half + i] = std::isnan(values[i]) ? -1 : int(i);
  // Runs backwards, since a node needs its children done first.
  for (size_t node = half - 1; node > 0; --node) _winners[node] = _winners[Better(node)];
}

size_t Tournament::Better(size_t node) const {
  const int left = _winners[node * 2], right = _winners[node * 2 + 1];
  const bool isRight = right >= 0 && (left < 0 || _values[size_t(right)] < _values[size_t(left)]);
  return node * 2 + isRight;
}

void Tournament::Set(int index, float value) {
  _values[size_t(index)] = value;
  size_t node = _winners.size() / 2 + size_t(index);
  _winners[node] = std::isnan(value) ? -1 : index;
  while (node /= 2) _winners[node] = _winners[Better(node)];
}

int Tournament::Winner() const { return _winners[1]; }

// ---- Wave

Wave::Wave(LevelStructure& level) : _level(level) {
  for (const Module& module : level.Modules()) {
    Cube<IntSet>& sides = _compatibleNeighbors.emplace_back();
    for (size_t side = 0; side < sides.size(); ++side) sides[side] = IntSet(module.neighbors[side]);
  }
}

void Wave::Reset() {
  _wave.Clear();
  _undecided.clear();
  _entropies.reset();
}

const Wave::Facts& Wave::FactsOf(const IntSet& moduleIds) {
  const auto [found, isNew] = _facts.try_emplace(moduleIds);
  Facts& facts = found->second;
  if (!isNew) return facts;
  float weight = 0, sum = 0;
  moduleIds.ForEach([&](int id) {
    for (size_t side = 0; side < directionCount; ++side)
      facts.neighbors[side].Add(_compatibleNeighbors[size_t(id)][side]);
    const float own = _level.Modules()[size_t(id)].weight;
    weight += own;
    // In double precision, so that the last digit is the same on every machine.
    sum += own * float(std::log(double(own)));
  });
  // The logarithm of the total less the weighted mean of the single logarithms: weights 1 and 1
  // give 0.69, weights 3 and 1 only 0.56.
  facts.entropy = float(std::log(double(weight))) - sum / weight;
  return facts;
}

bool Wave::Constrain(size_t index, const IntSet& moduleIds) {
  Slot& slot = _level.Slots()[index];
  if (slot.compatibleModuleIds.Intersect(moduleIds)) {
    // A slot that still waits is not queued twice. Process clears isMarked when it takes the slot
    // out, so later changes queue it anew.
    if (!std::exchange(slot.isMarked, true)) _wave.Enqueue(int(index), slot.priority);
    if (slot.listIndex >= 0) _entropies->Set(slot.listIndex, FactsOf(slot.compatibleModuleIds).entropy);
  }
  return slot.compatibleModuleIds.Any();
}

bool Wave::Process() {
  int next = 0, priority = 0;
  while (_wave.TryDequeue(next, priority)) {
    Slot& slot = _level.Slots()[size_t(next)];
    slot.isMarked = false;
    // The reference stays valid while Constrain adds entries to _facts, because an unordered_map
    // does not move its elements when it grows.
    const Facts& facts = FactsOf(slot.compatibleModuleIds);
    const Vector3Int position = _level.PositionOf(size_t(next));
    for (int direction = 0; direction < directionCount; ++direction) {
      const Vector3Int neighbor = position + directionOffsets[size_t(direction)];
      if (!Vector3IntUtils::IsInRange(_level.Size(), neighbor)) continue;
      // Facts are kept by the module's own sides, so the level's direction is turned by the slot's
      // rotation first.
      const IntSet& fitting = facts.neighbors[ToModuleSide(slot.rotation, direction)];
      if (Constrain(neighbor, fitting)) continue;
      Engine::Log::Error("Failed to process slot " + ToText(neighbor) + " down to " + fitting.ToString() +
                         " (from " + ToText(position) + ")");
      return false;
    }
  }
  return true;
}

void Wave::ListUndecided() {
  _undecided.clear();
  std::vector<float> entropies;
  for (size_t i = 0; i < _level.Slots().size(); ++i) {
    Slot& slot = _level.Slots()[i];
    if (slot.compatibleModuleIds.Count() == 1)
      slot.compatibleModuleIds.ForEach([&](int id) { slot.Collapse(id); });
    if (slot.collapsedModuleId >= 0) continue;
    slot.listIndex = int(_undecided.size());
    _undecided.push_back(i);
    entropies.push_back(FactsOf(slot.compatibleModuleIds).entropy);
  }
  _entropies = std::make_unique<Tournament>(entropies);
}

// The last one takes its place, which also decides who comes first of equal ones.
void Wave::RemoveFromList(int listIndex) {
  const int last = int(_undecided.size()) - 1;
  _level.Slots()[UnorderedRemoveAt(_undecided, listIndex)].listIndex = -1;
  // The last leaf is emptied first, then its slot gets the freed one: taking index 1 out of 5
  // clears leaf 4 and moves that slot to 1. If the last itself went, there is nothing to move.
  _entropies->Set(last, std::numeric_limits<float>::quiet_NaN());
  if (listIndex == last) return;
  Slot& moved = _level.Slots()[_undecided[size_t(listIndex)]];
  moved.listIndex = listIndex;
  _entropies->Set(listIndex, FactsOf(moved.compatibleModuleIds).entropy);
}

int Wave::ChooseRandom(const IntSet& moduleIds, float random) const {
  float weight = 0, sum = 0;
  moduleIds.ForEach([&](int id) { weight += _level.Modules()[size_t(id)].weight; });
  int chosen = -1;
  moduleIds.ForEach([&](int id) {
    if (chosen >= 0) return;
    sum += _level.Modules()[size_t(id)].weight;
    // Weights 1, 2, 1 and random 0.5 make the goal 2; the sums run 1, 3, so the second is taken.
    // Both passes add in the same order, so random = 1 still finds one. An empty set gives -1.
    if (sum >= weight * random) chosen = id;
  });
  return chosen;
}

bool Wave::Collapse(const NoiseFunction& noise) {
  ListUndecided();
  for (int next = _entropies->Winner(); next >= 0; next = _entropies->Winner()) {
    const size_t index = _undecided[size_t(next)];
    RemoveFromList(next);
    Slot& slot = _level.Slots()[index];
    const Vector3Int position = _level.PositionOf(index);
    slot.Collapse(ChooseRandom(slot.compatibleModuleIds, noise.Compute(position)));
    _wave.Enqueue(int(index), 0);
    if (Process()) continue;
    Engine::Log::Error("Failed to collapse slot " + ToText(position) + " to " +
                       std::to_string(slot.collapsedModuleId));
    return false;
  }
  return true;
}

}  // namespace Kelbo::EdificeLevelEditor
