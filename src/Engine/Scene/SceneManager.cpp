/*
 * Opens and closes scenes and ends objects and components in stages. Load and unload requests wait
 * in a queue until RunLoads works through them in order and settles their tasks. Whatever ends
 * gets its callbacks first, then loses its life, so that references read absent, and is freed only
 * in FreeEnded. The active scene is one of the open ones, so whatever takes that one out of the
 * list has to name another.
 */
#include "Engine/Scene/SceneManager.h"

#include <algorithm>
#include <unordered_set>

#include "Engine/Core/Log.h"

namespace Engine {
namespace {

// Destroy callbacks that keep making and destroying objects go on next frame.
constexpr int mostDestructionRounds = 100;

SceneInfo InfoOf(const Scene& scene) { return {scene.Path(), scene.BuildIndex()}; }

}  // namespace

SceneManager::SceneManager() : _survivors(new Scene("Survivors", -1)), _models(new Scene("Models", -1)) {
  _survivors->_running = true;
  // An empty scene is open from the start, so that there is an active one before the first load.
  _active = &Add("");
  _active->_running = true;
}

SceneManager::~SceneManager() = default;

void SceneManager::Declare(std::string path, SceneBuilder builder) {
  _catalogue.Set(std::move(path), std::move(builder));
}

bool SceneManager::IsDeclared(std::string_view path) const { return _catalogue.Contains(path); }

void SceneManager::SetBuildIndices(std::vector<std::string> paths) { _buildIndices = std::move(paths); }

Task<> SceneManager::Enqueue(Request::Kind kind, std::string path) {
  Request request{kind, std::move(path), {}};
  // An undeclared scene fails here at once, without waiting for RunLoads. An unload is not
  // checked, since it may give a mere name, or a scene that an earlier request in the queue has
  // yet to open.
  if (kind != Request::Kind::Unload && !IsDeclared(request.path))
    request.done.Fail(MissingKeyError("There is no scene \"" + request.path + "\"."));
  else
    _requests.push_back(request);
  return request.done.GetTask();
}

Task<> SceneManager::Load(std::string path) { return Enqueue(Request::Kind::Alone, std::move(path)); }

Task<> SceneManager::Load(int buildIndex) {
  bool known = buildIndex >= 0 && buildIndex < int(_buildIndices.size());
  // An unknown index becomes a path such as "build index 7", which then fails like any other
  // undeclared path and shows the number in the message.
  return Load(known ? _buildIndices[size_t(buildIndex)] : "build index " + std::to_string(buildIndex));
}

Task<> SceneManager::LoadAdditive(std::string path) {
  return Enqueue(Request::Kind::Beside, std::move(path));
}

Task<> SceneManager::Unload(std::string scene) { return Enqueue(Request::Kind::Unload, std::move(scene)); }

// A load asked for by what these loads wake up belongs to the next frame.
void SceneManager::RunLoads() {
  for (const Request& request : std::exchange(_requests, {})) {
    try {
      Run(request);
      request.done.Set();
    } catch (const std::exception& error) {
      Log::Error("Scene \"" + request.path + "\": " + error.what());
      request.done.Fail(std::current_exception());
    }
  }
}

void SceneManager::Run(const Request& request) {
  switch (request.kind) {
    case Request::Kind::Alone:
      return OpenAlone(request.path);
    case Request::Kind::Beside:
      return OpenBeside(request.path);
    case Request::Kind::Unload:
      return Close(request.path);
  }
}

Scene& SceneManager::Add(const std::string& path) {
  // The index is the place in the list: the third path gets 2, one that is not listed gets -1.
  auto place = std::find(_buildIndices.begin(), _buildIndices.end(), path);
  int index = place == _buildIndices.end() ? -1 : int(place - _buildIndices.begin());
  _scenes.emplace_back(new Scene(path, index));
  return *_scenes.back();
}

void SceneManager::OpenAlone(const std::string& path) {
  // Taken while the old scene still exists; it is gone by the time of the announcement.
  SceneInfo previous = InfoOf(*_active);
  // The list is emptied before the callbacks run, so that Find no longer yields a scene that is
  // ending.
  EndScenes(std::exchange(_scenes, {}));
  _active = &Add(path);
  Fill(*_active);
  Announce(previous);
}

void SceneManager::OpenBeside(const std::string& path) { Fill(Add(path)); }

void SceneManager::Fill(Scene& scene) {
  std::exception_ptr failure;
  try {
    _catalogue.At(scene.Path())(scene);
  } catch (...) {
    // Half a scene is of no use to anybody.
    failure = std::current_exception();
    for (SceneObject* root : scene._roots) root->MarkDying();
    // A copy, since EndObjects takes the roots out of the scene's own list.
    EndObjects(std::vector(scene._roots));
  }
  scene._running = true;
  // Objects wake only when the whole scene stands, so that their callbacks can find the rest of
  // it. The copy keeps the loop steady if callbacks add or remove roots.
  for (SceneObject* root : std::vector(scene._roots)) root->RefreshActivity();
  for (SceneObject* root : std::vector(_survivors->_roots)) root->SetInert(false);
  // Held back until now, so that the steps above are also done after a failure.
  if (failure) std::rethrow_exception(failure);
}

void SceneManager::Close(std::string_view pathOrName) {
  Scene* scene = Find(pathOrName);
  if (!scene) throw MissingKeyError("It is not open.");
  SceneInfo previous = InfoOf(*scene);
  bool wasActive = scene == _active;
  auto place = std::find_if(_scenes.begin(), _scenes.end(), [&](auto& each) { return each.get() == scene; });
  std::vector<std::unique_ptr<Scene>> closing;
  closing.push_back(std::move(*place));
  _scenes.erase(place);
  // The successor is chosen before the old scene ends, so that callbacks already see it as active.
  // It is the earliest opened of those left, or a new empty one if none is.
  if (wasActive) {
    if (_scenes.empty()) Add("")._running = true;
    _active = _scenes.front().get();
  }
  EndScenes(std::move(closing));
  if (wasActive) Announce(previous);
}

void SceneManager::EndScenes(std::vector<std::unique_ptr<Scene>> scenes) {
  std::vector<SceneObject*> roots;
  for (auto& scene : scenes) {
    scene->_running = false;
    for (SceneObject* root : scene->_roots) {
      root->MarkDying();
      roots.push_back(root);
    }
  }
  EndObjects(roots);
  // Callbacks may have queued more objects of these scenes. They have to be ended and freed now,
  // because the scenes themselves go when this returns.
  RunDestructions();
}

// A listener's error is logged and goes no further, so that it cannot make a finished load count
// as failed.
void SceneManager::Announce(const SceneInfo& previous) {
  try {
    onActiveSceneChanged(previous, InfoOf(*_active));
  } catch (...) {
    Log::CurrentException();
  }
}

void SceneManager::SetActive(Scene& scene) {
  if (&scene == _active) return;
  SceneInfo previous = InfoOf(*_active);
  _active = &scene;
  Announce(previous);
}

// Where several scenes match, the earliest opened wins; a matching path has no precedence over a
// matching name.
Scene* SceneManager::Find(std::string_view pathOrName) const {
  for (const auto& scene : _scenes)
    if (scene->Path() == pathOrName || scene->Name() == pathOrName) return scene.get();
  return nullptr;
}

std::vector<Scene*> SceneManager::Loaded() const {
  std::vector<Scene*> loaded;
  for (const auto& scene : _scenes) loaded.push_back(scene.get());
  return loaded;
}

// Survivors are searched last, after the open scenes; models are left out.
std::vector<const Scene*> SceneManager::Searched() const {
  std::vector<const Scene*> searched;
  for (const auto& scene : _scenes) searched.push_back(scene.get());
  searched.push_back(_survivors.get());
  return searched;
}

// Everyone gets both callbacks while all the others can still be read; only
// then do the references to them read absent.
void SceneManager::EndObjects(const std::vector<SceneObject*>& objects) {
  std::vector<SceneObject*> ending;
  auto gather = [&](auto& self, SceneObject* object) -> void {
    // The walk goes on below objects that were gathered before, since a callback may have put new
    // children there.
    if (!object->_ended) {
      object->_ended = true;
      ending.push_back(object);
    }
    for (SceneObject* child : object->_children) self(self, child);
  };
  // Callbacks may put more objects under the dying ones.
  for (size_t done = 0;;) {
    for (SceneObject* object : objects) gather(gather, object);
    size_t end = ending.size();
    if (done == end) break;
    // Calls only what this round added. If the first round gathers three objects and their
    // callbacks add a fourth, the second round calls just the one at index 3, and the third finds
    // nothing new and stops. Components are counted anew at each step, as callbacks may add some.
    auto each = [&](auto call) {
      for (size_t i = done; i < end; ++i)
        for (size_t c = 0; c < ending[i]->_components.size(); ++c) call(*ending[i]->_components[c]);
    };
    each([](Component& component) { component.SwitchOff(); });
    each([](Component& component) { component.CallDestroyed(); });
    done = end;
  }
  for (SceneObject* object : ending) {
    object->EndLife();
    for (auto& component : object->_components) component->EndLife();
  }
  // List by list, since whole crowds of siblings often go together. What stands
  // under an ended parent is freed with it; a callback may have moved some away.
  std::unordered_set<std::vector<SceneObject*>*> lists;
  for (SceneObject* object : ending)
    if (!object->_parent || !object->_parent->_ended) lists.insert(&object->Siblings());
  for (auto* list : lists)
    std::erase_if(*list, [&](SceneObject* object) {
      // The object passes from its siblings' list to the ended ones in one go; erase_if asks once
      // for each element, so none is entered twice.
      if (object->_ended) _endedObjects.emplace_back(object);
      return object->_ended;
    });
}

void SceneManager::EndComponent(Component& component) {
  // One that has already ended, perhaps along with its object, is not called or listed again.
  if (!component.GetLife().IsAlive()) return;
  component._dying = true;
  component.SwitchOff();
  component.CallDestroyed();
  component.EndLife();
  // Its object still owns it. It is not freed here, because one of its own callbacks may have
  // asked for this and still be running.
  _endedComponents.push_back(&component);
}

void SceneManager::RunDestructions() {
  for (int round = 0; round < mostDestructionRounds; ++round) {
    if (_dyingObjects.empty() && _dyingComponents.empty()) break;
    // References to what has ended meanwhile read absent and are skipped.
    for (auto& component : std::exchange(_dyingComponents, {}))
      if (component) EndComponent(*component);
    std::vector<SceneObject*> objects;
    for (auto& object : std::exchange(_dyingObjects, {}))
      if (object) objects.push_back(object.Get());
    EndObjects(objects);
  }
  // Memory goes once, after the last round. What is still queued after 100 rounds waits for the
  // next call.
  FreeEnded();
}

void SceneManager::FreeEnded() {
  if (_endedObjects.empty() && _endedComponents.empty()) return;
  // Has to come first, since Sweep asks the listed components themselves whether they are alive.
  _runner.Sweep();
  // Object by object, since the thousands of boxes of a level go together.
  const std::unordered_set<const Component*> ended(_endedComponents.begin(), _endedComponents.end());
  // Each owner is noted once, so that its list is swept once however many components it lost. This
  // comes before objects are freed, because an owner may be among them.
  std::vector<SceneObject*> owners;
  std::unordered_set<const SceneObject*> known;
  for (Component* component : std::exchange(_endedComponents, {}))
    if (known.insert(&component->Object()).second) owners.push_back(&component->Object());
  for (SceneObject* owner : owners)
    std::erase_if(owner->_components, [&](auto& each) { return ended.contains(each.get()); });
  // The newest first: lists of what is in the world end with it.
  while (!_endedObjects.empty()) _endedObjects.pop_back();
}

void SceneManager::Shutdown() {
  for (auto& request : std::exchange(_requests, {})) request.done.Fail(CancelledError());
  // Survivors end together with the open scenes. An empty scene takes their place first, and
  // another becomes active, so that callbacks which search during the end still find valid scenes.
  _scenes.push_back(std::move(_survivors));
  _survivors.reset(new Scene("Survivors", -1));
  auto scenes = std::exchange(_scenes, {});
  _active = &Add("");
  EndScenes(std::move(scenes));
  // They, too, belong to systems that end next.
  _models.reset(new Scene("Models", -1));
}

}  // namespace Engine
