#pragma once

#include <memory>
#include <type_traits>
#include <vector>

#include "Runtime/Property.h"
#include "Runtime/Setting.h"

namespace Kelbo {

// Makers see these settings of a kind only while another one passes the test: else they do nothing.
// Not for what rules switch while the game runs, such as a trail, nor for sliders: what they hide
// would come and go under the finger.
template <class... Shown>
void ShowIf(Property& kind, const std::shared_ptr<const PropertyConditionComparer>& test,
            const auto& deciding, const Shown&... shown) {
  const auto typeOf = [](const auto& setting) {
    return std::static_pointer_cast<ParameterType>(setting.Type().shared_from_this());
  };
  (kind.conditions.push_back({typeOf(shown), typeOf(deciding), test}), ...);
}

// The same while it has such a value.
template <class T, class... Shown>
void ShowWhile(Property& kind, const TypedSetting<T>& deciding, const std::vector<T>& values,
               const Shown&... shown) {
  if constexpr (std::is_same_v<T, bool>) {
    ShowIf(kind, std::make_shared<BoolPropertyConditionComparer>(values.front()), deciding, shown...);
  } else {
    std::vector<std::shared_ptr<EnumObject>> choices;
    for (const T value : values) choices.push_back(deciding.Type().FindValue(int64_t(value)));
    ShowIf(kind, std::make_shared<EnumPropertyConditionComparer>(std::move(choices)), deciding, shown...);
  }
}

}  // namespace Kelbo
