/*
 * Sets up an app, runs its frames and takes it down. A new app becomes the current one and
 * remembers the one before, which its destructor puts back, so nested apps must end in reverse
 * order. RunFrame moves the clock on, then runs components, routines and frame phases in a fixed
 * order, with destructions and scene loads at the end.
 */
#include "Engine/Core/App.h"

#include <random>

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/Class.h"
#include "Engine/Core/Limits.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Core/StepBudget.h"
#include "Engine/Scene/SceneManager.h"

namespace Engine {
namespace {

App* current = nullptr;

uint64_t SeedFrom(const AppOptions& options) {
  return options.randomSeed ? options.randomSeed : std::random_device()();
}

}  // namespace

struct App::Parts {
  explicit Parts(const AppOptions& options) : preferences(options.dataFolder.string(), options.profile) {}
  Preferences preferences;
  AssetStore assets;
  SceneManager scenes;
};

App& App::Current() {
  if (!current) throw MissingObjectError("No app is running.");
  return *current;
}

App::App(AppOptions appOptions) : App(appOptions, std::make_unique<Parts>(appOptions)) {}

// Members are set in the order of the class: `options` is filled before `random` reads it, and the
// references bind to the parts before `_parts` takes them over.
App::App(AppOptions appOptions, std::unique_ptr<Parts> parts)
    : options(std::move(appOptions)),
      random(SeedFrom(options)),
      scheduler(clock),
      preferences(parts->preferences),
      assets(parts->assets),
      scenes(parts->scenes),
      _parts(std::move(parts)),
      _previous(std::exchange(current, this)) {}

App::~App() {
  // Scenes and routines end while the systems still exist. `current` changes last, so whatever
  // runs during these steps still finds this app.
  scenes.Shutdown();
  scheduler.Shutdown();
  while (!_systems.empty()) _systems.pop_back();
  _parts.reset();
  current = _previous;
}

void App::KeepSystem(std::type_index type, std::shared_ptr<void> system, void* pointer) {
  // `pointer` must have exactly the type it is filed under, since FindSystem casts it straight
  // back from void.
  if (!_systemsByType.emplace(type, pointer).second)
    throw ArgumentError("The app has this system already: " + std::string(type.name()));
  _systems.push_back(std::move(system));
}

void App::ThrowNoSystem(const std::type_info& type) {
  throw MissingObjectError("The app runs without " + Class(type).Name() + ".");
}

void App::RunFrame(float seconds) {
  clock.Advance(seconds);
  preferences.Follow();
  ComponentRunner& components = scenes.Runner();
  frame.Run(FramePhase::Input);
  StepBudget none, *budget = FindSystem<StepBudget>();
  // Without such a system a local budget stands in, to which nothing outside can add work.
  if (!budget) budget = &none;
  budget->work = 0;
  // Steps cut off by the budget are not made up later, because TakePhysicsSteps has already taken
  // them off the clock's debt.
  for (int steps = clock.TakePhysicsSteps(); steps > 0 && budget->work < Limits::stepWork; --steps) {
    components.RunPhysicsStep();
    frame.Run(FramePhase::PhysicsStep);
    frame.Run(FramePhase::Simulate);
  }
  components.RunUpdate();
  frame.Run(FramePhase::Update);
  scheduler.RunDue();
  frame.Run(FramePhase::Routines);
  frame.Run(FramePhase::Animate);
  components.RunLateUpdate();
  frame.Run(FramePhase::LateUpdate);
  frame.Run(FramePhase::Cameras);
  frame.Run(FramePhase::Layout);
  frame.Run(FramePhase::Draw);
  scheduler.RunEndOfFrame();
  frame.Run(FramePhase::EndOfFrame);
  scenes.RunDestructions();
  frame.Run(FramePhase::Destroy);
  scenes.RunLoads();
  preferences.FlushSoon();
}

void App::RunFrames(int count, float seconds) {
  for (int i = 0; i < count; ++i) RunFrame(seconds);
}

}  // namespace Engine
