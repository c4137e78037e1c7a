#pragma once

#include "Engine/Math/Color.h"
#include "Engine/Scene/Component.h"

namespace Engine {

class RenderWorld;

// A sun that shines along its object's forward axis. The first live one counts.
class Light : public Component {
 public:
  Light();
  ~Light() override;

  Color color{1, 0.96f, 0.88f};
  float intensity = 1;
  bool castsShadows = true;

 private:
  RenderWorld* _world;
};

}  // namespace Engine
