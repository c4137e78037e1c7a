#pragma once

#include <span>

#include "Engine/Core/App.h"
#include "Foundation/Collections.h"

// Chance, drawn from the app's one random stream.
namespace Kelbo {

template <class T>
const T& Random(const std::vector<T>& list) {
  First(list);
  return list[size_t(Engine::App::Current().random.Range(0, int(list.size())))];
}

// So many elements from different places, in the order drawn; all if there are fewer.
template <class T>
std::vector<T> Pick(std::vector<T> list, int count) {
  std::vector<T> picked;
  while (int(picked.size()) < count && !list.empty()) {
    const int index = Engine::App::Current().random.Range(0, int(list.size()));
    picked.push_back(std::move(list[size_t(index)]));
    list.erase(list.begin() + index);
  }
  return picked;
}

namespace Utils {
// A new list in random order.
template <class T>
std::vector<T> Shuffle(const std::vector<T>& input) {
  return Pick(input, int(input.size()));
}
}  // namespace Utils

// Which of `count` elements a draw by weight chooses; -1, with an error in the log,
// if it chooses none. A draw on a boundary goes to the earlier element.
int SampleIndex(std::span<const float> weights, size_t count);

template <class T>
T SampleWeighted(const std::vector<T>& list, const std::vector<float>& weights) {
  const int index = SampleIndex(weights, list.size());
  return index < 0 ? T() : list[size_t(index)];
}

class IWeighted {
 public:
  virtual ~IWeighted() = default;
  virtual float GetWeight() const = 0;
};

// For pointers to things that know their weight.
template <class Pointer>
Pointer Sample(const std::vector<Pointer>& list) {
  std::vector<float> weights;
  for (const Pointer& item : list) weights.push_back(item->GetWeight());
  return SampleWeighted(list, weights);
}

template <class T>
struct WeightedElement {
  T element;
  float weight;
};

template <class T>
class WeightedList {
 public:
  WeightedList() = default;
  explicit WeightedList(std::vector<WeightedElement<T>> elements) : list(std::move(elements)) {}
  WeightedList(const std::vector<T>& values, const std::vector<float>& weights);

  std::vector<WeightedElement<T>> list;

  void Add(T item, float weight) { list.push_back({std::move(item), weight}); }
  T Sample() const {
    std::vector<float> weights;
    for (const auto& item : list) weights.push_back(item.weight);
    const int index = SampleIndex(weights, list.size());
    return index < 0 ? T() : list[size_t(index)].element;
  }
};

void LogWeightCount(size_t values, size_t weights);

template <class T>
WeightedList<T>::WeightedList(const std::vector<T>& values, const std::vector<float>& weights) {
  if (values.size() != weights.size()) LogWeightCount(values.size(), weights.size());
  for (size_t i = 0; i < values.size(); ++i) Add(values[i], At(weights, int(i)));
}

}  // namespace Kelbo
