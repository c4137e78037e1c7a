#pragma once

#include <string>

#include "Engine/Scene/Component.h"

namespace Kelbo {

// Stands on the mesh of clothes and lets it follow the skeleton of the character
// above it.
class BindBonesAndPoses : public Engine::Component {
 public:
  std::string rootBoneName;  // an unknown one: the character's own
  void OnStart() override;
};

}  // namespace Kelbo
