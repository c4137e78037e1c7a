#pragma once

#include <vector>

#include "Engine/Math/Color.h"

namespace Kelbo {

// Steps of a painter, each with the whole bitmap before and after it.
class PaintHistory {
 public:
  using Bitmap = std::vector<Engine::Color>;

  // From here on there is nothing to redo.
  void StoreState(Bitmap before, Bitmap after) {
    _redoStack.clear();
    _undoStack.push_back({std::move(before), std::move(after)});
  }
  // What to show now; null where there is no step. Good until the next call.
  const Bitmap* TryUndo() { return Move(_undoStack, _redoStack) ? &_redoStack.back().before : nullptr; }
  const Bitmap* TryRedo() { return Move(_redoStack, _undoStack) ? &_undoStack.back().after : nullptr; }
  bool CanUndo() const { return !_undoStack.empty(); }
  bool CanRedo() const { return !_redoStack.empty(); }
  void Clear() {
    _undoStack.clear();
    _redoStack.clear();
  }

 private:
  struct ColorState {
    Bitmap before, after;
  };
  using Stack = std::vector<ColorState>;
  static bool Move(Stack& from, Stack& to) {
    if (from.empty()) return false;
    to.push_back(std::move(from.back()));
    from.pop_back();
    return true;
  }
  Stack _undoStack, _redoStack;
};

}  // namespace Kelbo
