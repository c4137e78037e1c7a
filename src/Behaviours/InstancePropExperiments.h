#pragma once

#include "Engine/Core/Ref.h"
#include "Engine/Scene/Component.h"

namespace Kelbo {

class InstanceProps;

// For developers who fit a model or a slot: puts models into somebody's hands. Left and right choose the
// model, up and down the slot; space loads it, C clears the slot, A all of them.
class InstancePropExperiments final : public Engine::Component {
 public:
  Engine::Ref<InstanceProps> props;  // without any it takes the player's

  void OnUpdate() override;

 private:
  int _model = 0, _slot = 0;
};

}  // namespace Kelbo
