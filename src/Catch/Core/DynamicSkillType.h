#pragma once

namespace Kelbo {

// Skills that start anew in each world.
enum class DynamicSkillType { Invalid = -1, Damage, Health, Capacity };

}  // namespace Kelbo
