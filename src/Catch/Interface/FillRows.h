#pragma once

#include <vector>

#include "Engine/Scene/SceneObject.h"

namespace Kelbo {

// Shows so many of the rows below an object, as far as there are any, and lets `fill`
// say what is in them.
template <class Row, class Fill>
void FillRows(const Engine::SceneObject& root, size_t count, Fill fill) {
  const std::vector<Row*> rows = root.AllInChildren<Row>(true);
  for (size_t i = 0; i < rows.size(); ++i) {
    rows[i]->Object().SetActive(i < count);
    if (i < count) fill(*rows[i], i);
  }
}

}  // namespace Kelbo
