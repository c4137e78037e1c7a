#pragma once

#include <unordered_set>
#include <vector>

#include "Engine/Core/Ref.h"
#include "Engine/Interface/Layout.h"

namespace Engine {

// Lays out what has changed since it last ran.
class LayoutPass {
 public:
  // Something in the element may need more or less room now.
  void MarkChanged(RectTransform& rect);
  // Everything that was marked.
  void Run();
  // Only the element and what lies below it, at once.
  void Run(RectTransform& rect);

  // What the element would like to have, by its contents.
  LayoutWish Measure(RectTransform& rect, int axis);

 private:
  LayoutNode Collect(RectTransform& rect, int pass);
  void Measure(LayoutNode& node, int axis);
  void Arrange(LayoutNode& node, int axis);
  void RunRoot(RectTransform& rect);
  void RunMarked(RectTransform* below);
  static bool IsWaitingBelow(const RectTransform& rect, const RectTransform& outer);

  std::vector<Ref<RectTransform>> _marked;
  int _lastPass = 0;
  int _running = 0;
};

}  // namespace Engine
