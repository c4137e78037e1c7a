#pragma once

#include <vector>

#include "Engine/Math/Color.h"

namespace Kelbo {

// Steps of a painter, each with the whole bitmap before and after it.
class PaintHistory {
 public:
  using Bitmap = std::vector<Engine::Color>;

  struct ColorState {
    Bitmap before, after;
    int frame = 0;  // in which it was made
  };

  // From here on there is nothing to redo.
  void StoreState(Bitmap before, Bitmap after, int frame) {
    _redoStack.clear();
    _undoStack.push_back({std::move(before), std::move(after), frame});
  }
  // The step to take back, or to make again; null where there is none. Good until the next call.
  const ColorState* TryUndo() { return Move(_undoStack, _redoStack) ? &_redoStack.back() : nullptr; }
  const ColorState* TryRedo() { return Move(_redoStack, _undoStack) ? &_undoStack.back() : nullptr; }
  bool CanUndo() const { return !_undoStack.empty(); }
  bool CanRedo() const { return !_redoStack.empty(); }
  void Clear() {
    _undoStack.clear();
    _redoStack.clear();
  }

 private:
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
