#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Engine/Core/Ref.h"
#include "Engine/Core/Trackable.h"
#include "Engine/Math/Vector3.h"

namespace Engine {
class SceneObject;
}

namespace Kelbo {

class Entity;
class EntityLibrary;
class GameAudio;
class GameController;
class Instance;
class LevelBuilderBase;
class RuleSystemLog;
class RuntimeEvaluator;
class Stage;
class World;
enum class Result;

// One run of a game, as behaviours and rules see it. Without a controller, as in
// tests and previews, requests do nothing.
class Game : public Engine::Trackable {
 public:
  static constexpr int maxScore = 100000;

  Game(Engine::Ref<Stage> stage, Engine::Ref<GameController> controller);
  ~Game() override;

  float elapsedTime = 0;          // seconds since the start, until the game is decided
  float unscaledElapsedTime = 0;  // real seconds
  float secondsSinceEnd = 0;
  float timeScale = 1;
  int score = 0;

  void AddScore(float amount);
  void SetScore(int amount) { score = amount; }
  void AddTime(float seconds, float unscaledSeconds) {
    elapsedTime += seconds;
    unscaledElapsedTime += unscaledSeconds;
  }
  void SetElapsedTime(float checkpointTime, float unscaledCheckpointTime);
  // For what comes to its end even if the game has come to its own.
  float Now() const { return elapsedTime + secondsSinceEnd; }
  void SetTimeScale(float scale);
  // What a timer shows: whole seconds up or down.
  float GetTimer() const;

  Instance* Player() const;
  bool IsLocalPlayer(const Instance& instance) const;
  // 0 without a player who has health.
  float PlayerHealth() const;
  float PlayerHealthNormalized() const;
  RuleSystemLog* Log() const;
  RuntimeEvaluator& Evaluator() const { return *_runtimeEvaluator; }
  GameAudio* Audio() const;
  Stage* GetStage() const { return _stage.Get(); }
  GameController* Controller() const { return _controller.Get(); }
  EntityLibrary& Entities() const;
  const std::vector<std::shared_ptr<World>>& Worlds() const;
  std::shared_ptr<World> CurrentWorld() const;
  LevelBuilderBase* LevelBuilder() const;
  // On the stage and in all other worlds.
  int GetInstanceCount(const Entity& entity) const;
  int GetInstanceCount(const std::vector<Engine::Ref<Entity>>& entities) const;

  // This frame has made so much that whoever makes instances must wait for the next.
  bool IsCrowded() const;
  // A new instance that runs in this very frame, after those that run now.
  Instance& Spawn(std::shared_ptr<Entity> entity, Engine::Vector3 position);
  Instance& Spawn(Entity& entity, Engine::Vector3 position);
  // It faces its way, in degrees, before it starts.
  Instance& Spawn(Entity& entity, Engine::Vector3 position, Engine::Vector3 rotation);
  // Speech, for so many seconds. It appears at the end of the frame's rules.
  void ShowDialogue(const Instance& speaker, const std::string& text, float seconds);
  void ShowNewBubbles();

  Result GetResult() const;
  // Won or lost.
  bool IsOver() const;
  void WinGame();
  void LoseGameOrLoadCheckpoint();
  void EndGameWithResult(Result result);
  void ShowMessage(const std::string& objectiveMessage);
  void TellOfLimit(const std::string& text) const;
  void EnterPortal(const std::string& portalGuid, const Entity& portalEntity);
  void SaveCurrentWorld();
  void SetNextWorld(const std::string& worldGuid, Engine::Vector3 position);

 private:
  struct Speech {
    Engine::Ref<const Instance> speaker;
    std::string text;
    float seconds;
    Engine::Ref<Engine::SceneObject> bubble;  // once it shows
  };
  static bool IsRepeated(const Speech& old, const Speech& speech) {
    return old.speaker == speech.speaker && old.text == speech.text;
  }
  Instance& StartSpawned(Instance& instance);

  Engine::Ref<Stage> _stage;
  Engine::Ref<GameController> _controller;
  std::unique_ptr<RuntimeEvaluator> _runtimeEvaluator;
  std::vector<Speech> _newSpeech, _shownSpeech;
};

}  // namespace Kelbo
