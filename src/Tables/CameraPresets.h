#pragma once

#include <string>

#include "Engine/Core/OrderedMap.h"
#include "Foundation/RuleObject.h"
#include "Storage/WorldData.h"

namespace Kelbo {

// How a camera stands to what it shows; stored as it is.
using CameraPreset = CameraData;

// What each instance of an old camera entity has set for itself, by its GUID.
class CameraPresets final : public RuleObject {
 public:
  Engine::OrderedMap<std::string, CameraPreset> presets;

  std::shared_ptr<RuleObject> Clone() const override { return std::make_shared<CameraPresets>(*this); }
};

}  // namespace Kelbo
