#pragma once

#include <string>
#include <vector>

#include "Engine/Core/Ref.h"
#include "Engine/Math/Color.h"
#include "Engine/Math/Vector3.h"
#include "Engine/Scene/Component.h"
#include "Storage/ParameterEnums.h"

namespace Kelbo {

class IColliderProvider;

// Stands on the template of model skins and builds the shapes of a player's model.
class ModelEntityController : public Engine::Component {
 public:
  Engine::Ref<Engine::SceneObject> placeholder;  // while there are no shapes
  Engine::Ref<Engine::SceneObject> shapeContainer;

  // Empty for none.
  const std::string& ModelGuid() const { return _modelGuid; }
  // The placeholder stands for an unknown one: its instance keeps its other settings.
  void ShowModel(const std::string& guid);
  // Forgets which model it shows, so that it can be built anew.
  void Clear() { _modelGuid.clear(); }
  // Over the shapes' own colours.
  void SetTint(const Engine::Color& tint);
  // False if all colliders stay.
  bool UpdateBounds(DynamicBounds bounds, Engine::Vector3 size, Engine::Vector3 offset,
                    IColliderProvider* provider);

 private:
  std::string _modelGuid;
  std::vector<Engine::Ref<Engine::SceneObject>> _shapeInstances;
  Engine::Color _tint = Engine::Color::White;  // as the shapes show it
};

}  // namespace Kelbo
