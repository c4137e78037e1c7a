#pragma once

#include <memory>

#include "RuleSystem/EvaluationContext.h"

namespace Kelbo {

// For words that make a list of things, hits or tags: as long as a rule holds it, it counts like
// a text of its size. There may be many lists of many things.
template <class T>
std::shared_ptr<T> Held(std::shared_ptr<T> list, size_t bytes) {
  if (bytes < BoxedTexts::least) return list;
  if (BoxedTexts::size + bytes > RuleLimits::allTextsSize)
    throw RuleLimitError("The rules hold too many lists.");
  BoxedTexts::size += bytes;
  return {list.get(), [list, bytes](T*) { BoxedTexts::size -= bytes; }};
}

template <class T>
std::shared_ptr<T> Held(std::shared_ptr<T> list) {
  return Held(list, list->items.size() * sizeof(list->items[0]));
}

}  // namespace Kelbo
