#include "Builders/Workshop/ScaleConstraints.h"

#include <algorithm>

namespace Kelbo {

void AspectLimitScale::Validate(Shape& shape, int edited) const {
  Engine::Vector3& size = shape.size;
  float factor = 1;
  for (int i = 0; i < 3; ++i) {
    if (aspect[i] <= 0) continue;
    const float least = aspect[i] * size[baseAxisIndex];
    if (i == edited && size[i] < least)
      factor = size[i] / least;
    else
      size[i] = std::max(size[i], least);
  }
  if (factor == 1) return;
  for (int i = 0; i < 3; ++i)
    if (aspect[i] == 0) size[i] *= factor;
}

bool UniformScale::IsAxisUniform(int axis) const {
  return (axis == 0 && isUniformX) || (axis == 1 && isUniformY) || (axis == 2 && isUniformZ);
}

void UniformScale::Validate(Shape& shape, int edited) const {
  if (!IsAxisUniform(edited)) return;
  for (int i = 0; i < 3; ++i)
    if (IsAxisUniform(i)) shape.size[i] = shape.size[edited];
}

}  // namespace Kelbo
