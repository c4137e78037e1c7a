#pragma once

#include <string>
#include <vector>

#include "Engine/Core/Trackable.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {

// A set of objects that come and go together. The scene owns its roots.
class Scene : public Trackable {
 public:
  const std::string& Path() const { return _path; }
  // The last part of its path.
  std::string Name() const { return _path.substr(_path.rfind('/') + 1); }
  // -1 where the launch profile gives it none.
  int BuildIndex() const { return _buildIndex; }

  const std::vector<SceneObject*>& Roots() const { return _roots; }
  // A new root. In a running scene it is active at once, and empty.
  SceneObject& Create(std::string name);

  template <class T>
  T* Find(bool withInactive = false) const {
    for (SceneObject* root : _roots)
      if (T* found = root->GetInChildren<T>(withInactive)) return found;
    return nullptr;
  }
  template <class T>
  std::vector<T*> FindAll(bool withInactive = false) const {
    std::vector<T*> found;
    for (SceneObject* root : _roots) root->Collect(found, withInactive);
    return found;
  }

  ~Scene() override;

 private:
  friend class SceneManager;
  friend class SceneObject;

  Scene(std::string path, int buildIndex) : _path(std::move(path)), _buildIndex(buildIndex) {}

  std::string _path;
  int _buildIndex;
  std::vector<SceneObject*> _roots;
  // Off while a builder fills the scene.
  bool _running = false;
};

}  // namespace Engine
