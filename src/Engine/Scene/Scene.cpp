/*
 * Makes new roots for a scene and deletes those still listed at its end.
 */
#include "Engine/Scene/Scene.h"

namespace Engine {

Scene::~Scene() {
  for (SceneObject* root : _roots) delete root;
}

SceneObject& Scene::Create(std::string name) {
  return SceneObject::Make(*this, nullptr, std::move(name), false);
}

}  // namespace Engine
