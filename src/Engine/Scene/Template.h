#pragma once

#include <functional>
#include <memory>
#include <string>

#include "Engine/Assets/Asset.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {

// An object tree that is built anew each time it is needed.
class Template : public Asset {
 public:
  using Builder = std::function<void(SceneObject&)>;

  Template() = default;
  Template(std::string templateName, Builder templateBuilder);

  Builder builder;

  // A new object, named like the template. It is active, with all callbacks
  // run, before this returns; `prepare` comes before them.
  SceneObject& Instantiate(SceneObject* parent = nullptr, const Builder& prepare = {}) const;
  SceneObject& InstantiateAt(const Vector3& position, const Quaternion& rotation,
                             SceneObject* parent = nullptr) const;
  template <class T>
  T& Instantiate(SceneObject* parent = nullptr, const Builder& prepare = {}) const {
    return Instantiate(parent, prepare).Require<T>();
  }

  // One inert result, for reading what instances will be like.
  const SceneObject& Model() const;

 private:
  mutable Ref<SceneObject> _model;
};

}  // namespace Engine
