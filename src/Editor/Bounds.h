#pragma once

#include <memory>
#include <vector>

#include "Engine/Math/Vector3.h"
#include "Engine/Scene/Component.h"
#include "Foundation/StatefulObject.h"
#include "Storage/ParameterEnums.h"

namespace Engine {
class Template;
}

namespace Kelbo {

class IBoundsProvider;
class Instance;
class Property;
class SelectedInstanceData;

// Draws what an instance collides with, where a player has chosen its size.
class BoundsRenderer final : public Engine::Component {
 public:
  struct BoundsData {
    DynamicBounds boundsType;
    std::shared_ptr<Engine::Template> shape;  // can be resized
  };

  // ---- Set by the scene
  Engine::Ref<Engine::SceneObject> container;
  std::vector<BoundsData> boundsData;  // what is not in it does not show

  // Removes what was drawn before, also where there is nothing to draw.
  void RenderBounds(const IBoundsProvider& provider, const Instance& instance);
  void Clear();

  struct Measures {
    Engine::Vector3 size, scale;
  };
  // Of the shape, from those of the bounds and of the skin.
  static Measures Measure(DynamicBounds type, Engine::Vector3 size, Engine::Vector3 scale);
};

// Shows them while their settings are open.
class BoundsSelectionListener final : public Engine::Component {
 public:
  // ---- Set by the scene
  Engine::Ref<BoundsRenderer> boundsRenderer;
  std::vector<std::shared_ptr<Property>> allowedAbilities;

  void Show();
  void Clear() { boundsRenderer->Clear(); }
  // Null for no instance, and for one without.
  static const IBoundsProvider* GetBoundsProvider(const Instance* instance);

 private:
  SharedState<SelectedInstanceData> _selectedInstance;
};

}  // namespace Kelbo
