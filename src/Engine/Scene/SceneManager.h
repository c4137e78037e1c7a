#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "Engine/Core/Event.h"
#include "Engine/Core/OrderedMap.h"
#include "Engine/Core/Task.h"
#include "Engine/Scene/ComponentRunner.h"
#include "Engine/Scene/Scene.h"

namespace Engine {

// Fills an empty scene with inert objects; their callbacks run after it returns.
using SceneBuilder = std::function<void(Scene&)>;

// Names a scene in notices, also one that is gone.
struct SceneInfo {
  std::string path;
  int buildIndex = -1;
};

// The catalogue of scenes, those that are loaded, and the destruction of their
// objects.
class SceneManager {
 public:
  SceneManager();
  SceneManager(const SceneManager&) = delete;
  ~SceneManager();

  void Declare(std::string path, SceneBuilder builder);
  bool IsDeclared(std::string_view path) const;
  // The launch profile's table: which path stands under which build index.
  void SetBuildIndices(std::vector<std::string> paths);

  // In place of all open scenes, between this frame and the next.
  Task<> Load(std::string path);
  Task<> Load(int buildIndex);
  // Beside the open ones.
  Task<> LoadAdditive(std::string path);
  // By path or name.
  Task<> Unload(std::string scene);

  // New roots go into the active scene.
  Scene& Active() const { return *_active; }
  void SetActive(Scene& scene);
  Scene* Find(std::string_view pathOrName) const;
  // In the order in which they were loaded.
  std::vector<Scene*> Loaded() const;
  // Holds what survives loads.
  Scene& Survivors() const { return *_survivors; }

  // Previous and next. All objects of the next scene are enabled by then, and
  // none has started.
  Event<const SceneInfo&, const SceneInfo&> onActiveSceneChanged;

  // Over all open scenes and the survivors.
  template <class T>
  T* FindFirst(bool withInactive = false) const {
    for (const Scene* scene : Searched())
      if (T* found = scene->Find<T>(withInactive)) return found;
    return nullptr;
  }
  template <class T>
  std::vector<T*> FindAll(bool withInactive = false) const {
    std::vector<T*> found;
    for (const Scene* scene : Searched())
      for (SceneObject* root : scene->Roots()) root->Collect(found, withInactive);
    return found;
  }

  ComponentRunner& Runner() { return _runner; }

  // The frame's last phase: what was destroyed goes, then requested scenes load.
  void RunDestructions();
  void RunLoads();
  // Ends all scenes, when the run ends.
  void Shutdown();

 private:
  friend class Component;
  friend class SceneObject;
  friend class Template;
  struct Request {
    enum class Kind { Alone, Beside, Unload };
    Kind kind;
    std::string path;
    CompletionSource<> done;
  };

  Task<> Enqueue(Request::Kind kind, std::string path);
  void Run(const Request& request);
  void OpenAlone(const std::string& path);
  void OpenBeside(const std::string& path);
  void Close(std::string_view pathOrName);
  // An empty scene that does not run yet.
  Scene& Add(const std::string& path);
  void Fill(Scene& scene);
  void EndScenes(std::vector<std::unique_ptr<Scene>> scenes);
  void Announce(const SceneInfo& previous);
  std::vector<const Scene*> Searched() const;

  void QueueDestruction(SceneObject& object) { _dyingObjects.push_back(&object); }
  void QueueDestruction(Component& component) { _dyingComponents.push_back(&component); }
  void EndObjects(const std::vector<SceneObject*>& objects);
  void EndComponent(Component& component);
  void FreeEnded();

  OrderedMap<std::string, SceneBuilder> _catalogue;
  std::vector<std::string> _buildIndices;
  ComponentRunner _runner;
  std::vector<std::unique_ptr<Scene>> _scenes;
  std::unique_ptr<Scene> _survivors;
  // Holds the inert originals of templates.
  std::unique_ptr<Scene> _models;
  Scene* _active = nullptr;
  std::vector<Request> _requests;

  std::vector<Ref<SceneObject>> _dyingObjects;
  std::vector<Ref<Component>> _dyingComponents;
  // Ended, but in memory until the end of the frame.
  std::vector<std::unique_ptr<SceneObject>> _endedObjects;
  std::vector<Component*> _endedComponents;
};

}  // namespace Engine
