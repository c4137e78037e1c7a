/*
 * Builds object trees with a builder function and keeps them inert while it and the optional
 * prepare step fill them, so callbacks wait for the complete tree; the model stays inert.
 */
#include "Engine/Scene/Template.h"

#include "Engine/Core/App.h"
#include "Engine/Scene/SceneManager.h"

namespace Engine {

Template::Template(std::string templateName, Builder templateBuilder) : builder(std::move(templateBuilder)) {
  name = std::move(templateName);
}

SceneObject& Template::Instantiate(SceneObject* parent, const Builder& prepare) const {
  SceneObject& object = SceneObject::Make(App::Current().scenes.Active(), parent, name, true);
  builder(object);
  if (prepare) prepare(object);
  object.SetInert(false);
  return object;
}

SceneObject& Template::InstantiateAt(const Vector3& position, const Quaternion& rotation,
                                     SceneObject* parent) const {
  // Set through prepare, so the first callbacks already find the object in its place.
  return Instantiate(parent, [&](SceneObject& object) { object.transform.SetPose(position, rotation); });
}

const SceneObject& Template::Model() const {
  // Built on first use, and again if the Ref has become empty.
  if (!_model) {
    SceneObject& model = SceneObject::Make(*App::Current().scenes._models, nullptr, name, true);
    builder(model);
    _model = &model;
  }
  return *_model;
}

}  // namespace Engine
