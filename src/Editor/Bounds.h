#pragma once

#include <memory>
#include <vector>

#include "Engine/Math/Vector3.h"
#include "Engine/Scene/Component.h"
#include "Storage/ParameterEnums.h"

namespace Engine {
class Material;
}

namespace Kelbo {

class IBoundsProvider;
class Instance;
class Property;
class SelectedInstanceData;

// Draws what an instance collides with, where a player has chosen its size.
class BoundsRenderer final : public Engine::Component {
 public:
  // ---- Set by the scene
  Engine::Ref<Engine::SceneObject> container;
  std::shared_ptr<Engine::Material> material;

  // Removes what was drawn before, also where there is nothing to draw.
  void RenderBounds(const IBoundsProvider& provider, const Instance& instance);
  void Clear();

  // How large the shape is, with the scale of the skin.
  static Engine::Vector3 GetSize(DynamicBounds type, Engine::Vector3 boundsSize, Engine::Vector3 scale);
};

// Shows them while their settings are open.
class BoundsSelectionListener final : public Engine::Component {
 public:
  BoundsSelectionListener();

  // ---- Set by the scene
  Engine::Ref<BoundsRenderer> boundsRenderer;
  std::vector<std::shared_ptr<Property>> allowedRules;

  void Show();
  void Clear() { boundsRenderer->Clear(); }
  // Null for no instance, and for one without.
  static const IBoundsProvider* GetBoundsProvider(const Instance* instance);

 private:
  std::shared_ptr<SelectedInstanceData> _selectedInstance;
};

}  // namespace Kelbo
