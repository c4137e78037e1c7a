#include "Content/InstancePropSlot.h"

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Physics/Collider.h"
#include "Engine/Scene/Template.h"

namespace Kelbo {

void InstancePropSlot::LoadProp(std::string_view address) {
  const auto model = Engine::App::Current().assets.Get<Engine::Template>(address);
  Clear();
  _prop = &model->Instantiate(&Object(), [](Engine::SceneObject& prop) {
    // What is carried must not push its carrier.
    for (auto* collider : prop.AllInChildren<Engine::Collider>(true)) collider->SetEnabled(false);
  });
}

void InstancePropSlot::Clear() {
  if (_prop) _prop->Destroy();
  _prop = nullptr;
}

}  // namespace Kelbo
