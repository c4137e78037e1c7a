/*
 * Finds where a ray enters a box by cutting the ray down, axis by axis, to the stretch between two
 * faces.
 */
#include "Engine/Math/Bounds.h"

#include <limits>
#include <utility>

namespace Engine {

std::optional<float> Bounds::Intersect(const Ray& ray) const {
  const Vector3 min = Min(), max = Max();
  float enter = 0, leave = std::numeric_limits<float>::infinity();
  for (int i = 0; i < 3; ++i) {
    const float start = ray.origin[i], step = ray.direction[i];
    // Parallel to these faces: it lies between them all along or never, and a division by 0 must
    // not happen.
    if (step == 0) {
      if (start < min[i] || start > max[i]) return std::nullopt;
      continue;
    }
    float first = (min[i] - start) / step, last = (max[i] - start) / step;
    if (first > last) std::swap(first, last);
    // Origin 0, step 2 and faces at 1 and 3 leave 0.5 to 1.5.
    enter = std::fmax(enter, first);
    leave = std::fmin(leave, last);
  }
  return enter <= leave ? std::optional(enter) : std::nullopt;
}

}  // namespace Engine
