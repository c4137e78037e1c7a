#pragma once

#include <memory>
#include <string>
#include <unordered_set>
#include <vector>

#include "Engine/Core/Event.h"
#include "Engine/Core/Task.h"
#include "Engine/Scene/Component.h"
#include "Foundation/ScriptableReference.h"
#include "Runtime/ExecutionOrderProvider.h"

namespace Kelbo {

class BatchedLineRenderer;
class GameAudio;
class Inventory;
class RandomNumberGenerator;
class RoomManager;
class RuleEventBus;
class RuleSystemLog;
class RuntimeLibrary;
class ScriptableCheckpoint;
class TagRegistry;

enum class Result { InProgress, Win, Lose, None };
// What there is to play now. Once a game is decided its instances go on, but its
// clock stands still.
enum class RunState { Idle, Starting, Running, Paused, Ended };
enum class EndOfFrameAction { None, SaveCheckpoint, LoadCheckpoint, Restart };

// Told of each win; the catching game's handler is one, if it is there.
class IGameWonHandler {
 public:
  virtual ~IGameWonHandler() = default;
  virtual void OnGameWon() = 0;
};

// Plays the loaded game: starts it, runs its instances in every frame, and does at
// the frame's end what they asked for. Behaviours and rules see it through `Game`.
class GameController final : public Engine::Component {
 public:
  static constexpr Engine::LateOrder lateOrder = Engine::LateOrder::PlayLoop;
  // Of portals, in seconds of the game.
  static constexpr float initialPortalCooldown = 1;
  static constexpr int updateBatchCountLimit = 1000;

  GameController();
  ~GameController() override;

  // ---- Set by the scene
  Engine::Ref<Stage> stage;
  Engine::Ref<RoomManager> roomManager;
  Engine::Ref<GameAudio> gameAudio;
  Engine::Ref<RuleEventBus> eventBus;
  Engine::Ref<EffectsPool> effectsPool;
  Engine::Ref<BatchedLineRenderer> batchedLineRenderer;

  Engine::Event<> onGameWon;
  Engine::Event<> onGameLost;
  // For the player.
  Engine::Event<const std::string&> onMessage;
  // For the maker who tests it.
  Engine::Event<const std::string&> onLimitReached;
  // With the world's GUID. What its listeners throw is logged.
  Engine::Event<const std::string&> onChangedWorld;
  // Started or restarted.
  Engine::Event<> onPlay;
  // The game cannot be played; the log says why.
  Engine::Event<> onStartFailed;

  // ---- Shared by the whole app
  const std::shared_ptr<RuntimeLibrary> library;
  const std::shared_ptr<RuleSystemLog> log;
  const std::shared_ptr<ScriptableCheckpoint> checkpoint;
  const std::shared_ptr<ScriptableCheckpoint> replayCheckpoint;

  // ---- The run
  // Starts the loaded game, unless one is running.
  void Play();
  void ToggleGame(bool play);
  // Ends when the game runs.
  Engine::Task<> PlayAsync();
  // Does nothing while paused.
  void Stop();
  RunState GetState() const { return _state; }
  // Updating; false while paused.
  bool IsRunning() const { return _state == RunState::Running || _state == RunState::Ended; }
  // Whether its instances had their turn in this frame. It may be paused since.
  bool HasHadTurn() const { return _hasHadTurn; }
  // Started and not stopped, maybe paused.
  bool IsGameInProgress() const { return IsRunning() || _state == RunState::Paused; }
  Result GetResult() const { return _result; }
  // Before the first run one without a stage.
  Game& GetGame() const { return *_game; }
  float DeltaTime() const;
  // Only this says how fast the engine's clock runs: it follows from all that the game does.
  void UpdateTimeScale();

  // Does nothing without a run.
  void SetPaused(bool pause);
  // Pauses again after the next frame.
  void SetPauseAfterUpdate() { _isPauseAfterUpdate = true; }

  // ---- Its end
  void WinGame() { EndGame(Result::Win); }
  void LoseGameOrLoadCheckpoint();
  // Once in a run.
  void EndGame(Result result);
  // What goes on behind its result for ever is heard only for a while.
  bool IsQuiet() const;
  void ShowMessage(const std::string& message);
  // Of a limit that changes what the game does. Told once in a run, when it runs.
  void TellOfLimit(const std::string& text);
  // While the level comes over several frames the game rests: nobody falls where there will be ground.
  void WaitForLevel();
  // The last one asked for in a frame counts. Without a run, none does.
  void SetEndOfFrameAction(EndOfFrameAction action) {
    if (!_isStartingAgain) _endOfFrameAction = action;
  }
  // The player's wish, from which no rule keeps him.
  void StartAgain() {
    SetEndOfFrameAction(EndOfFrameAction::Restart);
    _isStartingAgain = true;
  }
  // In the frame after that.
  bool HasLoadedCheckpoint() const { return _hasLoadedCheckpoint; }

  // ---- Instances that come while others run
  // For `Instance::SetUpdateBatchIndex`: it runs in the next pass of this frame.
  int GetNextUpdateBatchIndex();

  // ---- Worlds
  void ResetPortalCooldown() { _portalCooldown = initialPortalCooldown; }
  void EnterPortal(const std::string& portalGuid, const Entity& portalEntity);
  void SaveCurrentWorld();
  // At the end of the frame.
  void SetNextWorld(const std::string& worldGuid, Engine::Vector3 targetPlayerPosition);
  // Now.
  void SetWorld(const std::string& worldGuid, Engine::Vector3 targetPlayerPosition);

  void OnCreated() override;
  void OnPhysicsStep() override;
  void OnUpdate() override;
  void OnLateUpdate() override;
  void OnDestroyed() override;

 private:
  struct WorldDestination {
    std::string guid;
    Engine::Vector3 position;
  };

  void SetState(RunState state);
  Engine::Task<> Start();
  void LoadRun();
  void ResetRun();
  void FailStart();
  void EnsurePlayer();
  void AlignPlayer(Instance& player);
  void StartRun();
  void BeginPlay();
  void Clean();
  void StopInstances();
  void TellOfLimits();
  bool IsLevelComing() const;
  void Restart();
  void LoadCheckpoint();
  void RunEndOfFrameAction();
  template <class Call>
  void Attempt(Instance& instance, Call call);
  void RunUpdateBatches();
  void GiveLastTurns();
  void ResetUpdateBatches();

  std::shared_ptr<GameControllerReference> _reference;
  std::shared_ptr<TagRegistry> _tagRegistry;
  std::shared_ptr<RandomNumberGenerator> _randomGenerator;
  std::shared_ptr<Inventory> _inventory;

  std::shared_ptr<Game> _game;
  ExecutionOrderProvider _executionOrder;
  EndOfFrameAction _endOfFrameAction = EndOfFrameAction::None;
  bool _isStartingAgain = false;
  Result _result = Result::InProgress;
  double _endedAt = 0;  // by the unscaled clock
  float _portalCooldown = initialPortalCooldown;
  RunState _state = RunState::Idle;
  bool _hasLoadedCheckpoint = false;
  WorldDestination _nextWorld;
  bool _isNewWorld = false;  // since this frame
  bool _isPauseAfterUpdate = false;
  bool _isWaitingForLevel = false;
  bool _hasHadTurn = false;
  bool _isUpdating = false;
  bool _hasNextUpdateBatch = false;
  int _currentUpdateBatchIndex = 0;
  Engine::Task<> _start;
  // A start that finds another number after a wait was stopped meanwhile.
  int _startNumber = 0;
  // What failed in this run: in every frame it would fill the log.
  std::unordered_set<std::string> _reported;
  std::vector<std::string> _untoldLimits;
};

}  // namespace Kelbo
