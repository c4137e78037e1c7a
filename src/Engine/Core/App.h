#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "Engine/Core/Clock.h"
#include "Engine/Core/Errors.h"
#include "Engine/Core/Frame.h"
#include "Engine/Core/Scheduler.h"
#include "Engine/Math/Random.h"

namespace Engine {

class AssetStore;
class Preferences;
class SceneManager;

struct AppOptions {
  // Each launch profile has preferences of its own.
  std::string profile = "creator";
  // The player's data; nothing is written there before it is needed.
  std::filesystem::path dataFolder;
  uint64_t randomSeed = 0;  // 0: from the system
};

// Owns everything that lives for one run. Each test makes a new one.
class App {
 public:
  explicit App(AppOptions options = {});
  App(const App&) = delete;
  ~App();

  // The one that runs now; throws where there is none.
  static App& Current();

  const AppOptions options;
  Clock clock;
  Random random;
  Frame frame;
  Scheduler scheduler;
  Preferences& preferences;
  AssetStore& assets;
  SceneManager& scenes;

  // A part of the platform or an app-wide service, one for each class; found
  // by the class it was added as, and destroyed in reverse order, after all
  // scene objects.
  template <class T, class... Args>
  T& AddSystem(Args&&... args) {
    auto system = std::make_shared<T>(std::forward<Args>(args)...);
    T& result = *system;
    KeepSystem(typeid(T), system, &result);
    return result;
  }
  // Makes an implementation known under its interface.
  template <class Interface>
  void AddSystem(std::shared_ptr<Interface> system) {
    Interface* pointer = system.get();
    KeepSystem(typeid(Interface), std::move(system), pointer);
  }
  template <class T>
  T* FindSystem() const {
    auto found = _systemsByType.find(typeid(T));
    return found == _systemsByType.end() ? nullptr : static_cast<T*>(found->second);
  }
  template <class T>
  T& System() const {
    if (T* system = FindSystem<T>()) return *system;
    ThrowNoSystem(typeid(T));
  }

  // One frame that follows the last by so many seconds.
  void RunFrame(float seconds = 1.0f / 60);
  void RunFrames(int count, float seconds = 1.0f / 60);

  // Asks the main loop to end after this frame.
  void Quit() { _quitting = true; }
  bool IsQuitting() const { return _quitting; }

 private:
  struct Parts;
  App(AppOptions options, std::unique_ptr<Parts> parts);
  void KeepSystem(std::type_index type, std::shared_ptr<void> system, void* pointer);
  [[noreturn]] static void ThrowNoSystem(const std::type_info& type);

  std::unique_ptr<Parts> _parts;
  std::vector<std::shared_ptr<void>> _systems;
  std::unordered_map<std::type_index, void*> _systemsByType;
  App* _previous;
  bool _quitting = false;
};

}  // namespace Engine
