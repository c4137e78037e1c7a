#pragma once

#include "Runtime/Shape.h"

// What a type of shape demands of its sizes. Axes are numbered, x being 0.
namespace Kelbo {

// Some axes are at least so large, compared to the base axis.
class AspectLimitScale final : public ShapeScaleConstraint {
 public:
  int baseAxisIndex = 0;
  // 0 or less: this axis has no limit. Those with 0 shrink where the player makes
  // another one smaller than its limit.
  Engine::Vector3 aspect;

  void Validate(Shape& shape, int editedAxisIndex) const override;
};

// These axes always have the same size.
class UniformScale final : public ShapeScaleConstraint {
 public:
  bool isUniformX = false, isUniformY = false, isUniformZ = false;

  bool IsAxisUniform(int axis) const;
  void Validate(Shape& shape, int editedAxisIndex) const override;
};

}  // namespace Kelbo
