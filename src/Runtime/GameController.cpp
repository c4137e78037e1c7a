#include "Runtime/GameController.h"

#include <algorithm>

#include "Database/Analytics.h"
#include "Database/CurrentGame.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Navigation/NavigationSurface.h"
#include "Engine/Navigation/NavigationWorld.h"
#include "Engine/Physics/PhysicsWorld.h"
#include "Engine/Physics/RigidBody.h"
#include "Engine/Scene/SceneManager.h"
#include "RuleSystem/InstanceRule.h"
#include "RuleSystem/RuleEventBus.h"
#include "RuleSystem/RuleLog.h"
#include "RuleSystem/RuleProcessor.h"
#include "Runtime/Arrival.h"
#include "Runtime/EffectsPool.h"
#include "Runtime/Game.h"
#include "Runtime/InstanceInterfaces.h"
#include "Runtime/InstanceTransform.h"
#include "Runtime/Inventory.h"
#include "Runtime/LayerData.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/PortalLinks.h"
#include "Runtime/RandomNumberGenerator.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/ScreenEffects.h"
#include "Runtime/ScriptableCheckpoint.h"
#include "Runtime/TagProperties.h"
#include "Runtime/TagRegistry.h"
#include "Runtime/UIContainer.h"
#include "Runtime/WorldRaycaster.h"
#include "Storage/GameValues.h"

namespace Kelbo {
namespace {

Engine::Clock& Clock() { return Engine::App::Current().clock; }
std::string& WhyLost() { return StateOf<GameEndText>()->whyLost; }

// Stays in the console of a test, to be read again.
class LimitNote final : public ILogItem {
 public:
  LimitNote(std::string text, std::shared_ptr<LogChannelData> errors) : _text(std::move(text)) {
    channel = std::move(errors);
  }
  std::string Text() const override { return _text; }
  std::string Details() const override { return ""; }
  std::shared_ptr<Engine::Sprite> Icon() const override { return nullptr; }
  bool IsError() const override { return true; }

 private:
  std::string _text;
};

}  // namespace

GameController::GameController()
    : library(StateOf<RuntimeLibrary>()),
      log(StateOf<RuleSystemLog>()),
      checkpoint(Assets().Get<ScriptableCheckpoint>("Rule")),
      replayCheckpoint(Assets().Get<ScriptableCheckpoint>("Replay")),
      _reference(StateOf<GameControllerReference>()),
      _tagRegistry(StateOf<TagRegistry>()),
      _randomGenerator(StateOf<RandomNumberGenerator>()),
      _inventory(StateOf<Inventory>()),
      _game(std::make_shared<Game>(nullptr, nullptr)) {}
GameController::~GameController() = default;

void GameController::OnCreated() { _reference->Initialize(this); }

void GameController::OnDestroyed() {
  ToggleGame(false);
  _reference->Clear();
}

// ---- Starting

void GameController::Play() {
  if (!IsRunning() && _state != RunState::Starting) PlayAsync().Detach();
}

void GameController::ToggleGame(bool play) {
  if (play) return Play();
  if (_state == RunState::Paused) SetPaused(false);
  Stop();
}

Engine::Task<> GameController::PlayAsync() {
  if (_state != RunState::Starting) _start = Start();
  return _start;
}

// Whatever cannot load is left out: one bad look must not keep a game closed.
Engine::Task<> GameController::Start() {
  const int number = ++_startNumber;
  SetState(RunState::Starting);
  try {
    LoadRun();
  } catch (...) {
    FailStart();
    throw;
  }
  const Engine::Task<> loading = stage->WaitForAssetsToLoad();
  co_await loading;
  if (number != _startNumber) co_return;
  try {
    StartRun();
  } catch (...) {
    FailStart();
    throw;
  }
  BeginPlay();
}

static void ForgetStates(RuntimeLibrary& library) {
  if (auto* rules = dynamic_cast<RuleProcessor*>(library.ruleProcessor.get())) rules->Clear(library);
}

void GameController::FailStart() {
  SetState(RunState::Idle);
  ForgetStates(*library);
  onStartFailed();
}

void GameController::LoadRun() {
  StateOf<GameValues>()->BeginRun(StateOf<CurrentGame>()->Guid());
  if (library->ruleProcessor) library->ruleProcessor->ProcessRules(*library);
  const std::shared_ptr<World> world = roomManager->CurrentWorld();
  if (!world) throw Engine::MissingObjectError("The game has no world to start in.");
  roomManager->RenderWorld(world);

  stage->onLimitReached.Remove(*this);
  stage->onLimitReached.Add(*this, [this](const std::string& text) { TellOfLimit(text); });
  // An earlier start may have failed halfway.
  stage->Clear();
  ResetRun();
  stage->LoadWorld(*world, roomManager->GetView(), library->entities);
  _game = std::make_shared<Game>(stage, this);
  _inventory->Clear();
  EnsurePlayer();
  WaitForLevel();
}

// All that belongs to one run and that no checkpoint brings back.
void GameController::ResetRun() {
  WhyLost().clear();
  _result = Result::InProgress;
  _endOfFrameAction = EndOfFrameAction::None;
  _isStartingAgain = false;
  _nextWorld = {};
  _reported.clear();
  _untoldLimits.clear();
  ResetPortalCooldown();
  checkpoint->Clear();
  if (stage->uiContainer) stage->uiContainer->ResetView();
  if (effectsPool) effectsPool->Clear();
  if (roomManager->screenEffects) roomManager->screenEffects->Clear();
  if (roomManager->audio) roomManager->audio->Resume();
  _tagRegistry->Clear();
  _randomGenerator->Reset();
}

void GameController::EnsurePlayer() {
  stage->EnsureInstanceByTag<PropertyTagGame>(library->entities, {});
  const auto portal = std::ranges::find_if(stage->Instances(), [](const auto& each) {
    return each && each->GetEntity().template HasProperty<PropertyTagPortal>();
  });
  const Engine::Vector3 spawnPoint =
      portal != stage->Instances().end()
          ? Arrival::Beside(**portal, *roomManager)
          : Arrival::Beside(stage->FindPlayerSpawnPoint(), Engine::Vector3::Back);
  Instance* player = stage->EnsureInstanceByTag<PropertyTagPlayer>(library->entities, spawnPoint);
  if (player) AlignPlayer(*player);
}

// A player who stands in another world says whether players are enabled at first.
void GameController::AlignPlayer(Instance& player) {
  for (const auto& world : roomManager->GetWorlds()) {
    const InstanceDescriptor* stored = world->GetFirstInstance(player.GetEntity());
    if (stored && stored->Guid() != player.Guid()) return player.SetInstanceEnabled(stored->info.isEnabled);
  }
}

void GameController::StartRun() {
  replayCheckpoint->Store(*_game);
  stage->StartInstances(*_game, ExecutionState::Started);
  _executionOrder.UpdateExecutionOrderList(library->entities);
  if (auto* analytics = Analytics::Instance()) analytics->EventGameStarted();
}

void GameController::BeginPlay() {
  SetState(RunState::Running);
  onPlay();
}

// ---- Stopping and pausing

void GameController::Stop() {
  if (!IsRunning() && _state != RunState::Starting) return;
  ++_startNumber;
  _start = {};
  Clean();
  ForgetStates(*library);
}

void GameController::Clean() {
  StopInstances();
  SetState(RunState::Idle);
  if (roomManager && roomManager->screenEffects) roomManager->screenEffects->Clear();
  if (stage) stage->Clear();
  _tagRegistry->Clear();
  _randomGenerator->Reset();
}

void GameController::StopInstances() {
  if (!stage) return;
  const Stage::InstanceList instances = stage->Instances();
  for (const auto& instance : instances)
    if (instance && instance->isStarted) instance->StopInstance();
}

void GameController::SetPaused(bool pause) {
  if (!IsGameInProgress()) return;
  // The step before a pause may last: the level is still coming.
  if (!pause && _state != RunState::Paused) _isPauseAfterUpdate = false;
  SetState(pause ? RunState::Paused : _result == Result::InProgress ? RunState::Running : RunState::Ended);
}

void GameController::SetState(RunState state) {
  _state = state;
  if (state == RunState::Idle) _isWaitingForLevel = false;
  UpdateTimeScale();
}

void GameController::UpdateTimeScale() {
  const bool standsStill = _state == RunState::Paused || _isWaitingForLevel;
  Clock().timeScale = standsStill ? 0 : IsRunning() ? _game->timeScale : 1;
}

// A single step lasts as long as the frame does, whatever the time scale.
float GameController::DeltaTime() const {
  return _isPauseAfterUpdate ? Clock().UnscaledDeltaTime() : Clock().DeltaTime();
}

// ---- Frames

// What fails ends this part of the frame for its own instance only.
template <class Call>
void GameController::Attempt(Instance& instance, Call call) {
  constexpr size_t mostReports = 1000;
  try {
    call();
  } catch (const std::exception& error) {
    if (_reported.size() < mostReports && _reported.insert(instance.GetEntity().guid + error.what()).second)
      Engine::Log::Error(instance.Name() + ": " + error.what(), &instance);
  }
}

void GameController::OnPhysicsStep() {
  if (!IsRunning()) return;
  const Stage::InstanceList& instances = stage->Instances();
  for (size_t i = 0; i < instances.size(); ++i)
    if (Instance* instance = instances[i].Get())
      Attempt(*instance, [&] { instance->FixedUpdateInstance(*_game); });
}

void GameController::OnUpdate() {
  _hasHadTurn = IsRunning() && !_isWaitingForLevel;
  if (_isWaitingForLevel) return;
  if (_hasHadTurn) {
    if (_result == Result::InProgress)
      _game->AddTime(DeltaTime(), Clock().UnscaledDeltaTime());
    else
      _game->secondsSinceEnd += DeltaTime();
    RunUpdateBatches();
    _game->ShowNewBubbles();
    TellOfLimits();
  }
  if (std::exchange(_isPauseAfterUpdate, false)) SetPaused(true);
}

void GameController::RunUpdateBatches() {
  _isUpdating = true;
  const std::shared_ptr<Game> game = _game;
  _currentUpdateBatchIndex = 0;
  do {
    _hasNextUpdateBatch = false;
    _executionOrder.ForEach(*stage, _currentUpdateBatchIndex, [&](Instance& instance) {
      if (instance.IsInstanceEnabled()) Attempt(instance, [&] { instance.UpdateInstance(*game); });
      instance.SetUpdateBatchIndex(0);
    });
    ++_currentUpdateBatchIndex;
  } while (_hasNextUpdateBatch && _currentUpdateBatchIndex <= updateBatchCountLimit);
  if (_currentUpdateBatchIndex > updateBatchCountLimit) {
    Engine::Log::Error("Update batches exceeded " + std::to_string(updateBatchCountLimit) + ".", this);
    ResetUpdateBatches();
  }
  GiveLastTurns();
  // What comes from now on runs in the next frame.
  _isUpdating = false;
  _executionOrder.ForEach(*stage, 0, [](Instance& instance) {
    if (instance.IsInstanceEnabled()) instance.PostUpdate();
  });
}

// The rules of whoever was destroyed after its turn hear of it, too. They may destroy others.
void GameController::GiveLastTurns() {
  for (size_t i = 0; i < stage->Destroyed().size(); ++i)
    if (Instance* instance = stage->Destroyed()[i].Get(); instance && instance->IsInstanceEnabled()) {
      const bool hasHadTurn = instance->HasHadTurn();
      // Who was switched on after its turn has a whole one, without the touches that may have counted.
      if (auto* touched = hasHadTurn ? nullptr : instance->GetProperty<IColliderProvider>())
        touched->Forget();
      for (InstanceRule* rule : instance->GetProperties<InstanceRule>())
        Attempt(*instance, [&] { hasHadTurn ? rule->TellOfEnd(*_game) : rule->UpdateProperty(*_game); });
    }
}

void GameController::ResetUpdateBatches() {
  for (const auto& instance : stage->Instances())
    if (instance) instance->SetUpdateBatchIndex(0);
}

int GameController::GetNextUpdateBatchIndex() {
  if (!_isUpdating) return 0;
  _hasNextUpdateBatch = true;
  return _currentUpdateBatchIndex + 1;
}

void GameController::OnLateUpdate() {
  if (!_isWaitingForLevel) _hasLoadedCheckpoint = false;
  if (_isWaitingForLevel && !IsLevelComing()) {
    _isWaitingForLevel = false;
    UpdateTimeScale();
  }
  // There may be no run: the checkpoints hold the game played before.
  if (IsGameInProgress()) RunEndOfFrameAction();
  _endOfFrameAction = EndOfFrameAction::None;
  _isStartingAgain = false;
  if (const WorldDestination next = std::exchange(_nextWorld, {}); !next.guid.empty() && IsGameInProgress())
    SetWorld(next.guid, next.position);
  // The first picture comes before the next physics step, which would take the player there.
  if (std::exchange(_isNewWorld, false) && stage->player)
    stage->player->GetTransform().SetPosition(stage->player->GetInstanceTransform().Position());
}

void GameController::RunEndOfFrameAction() {
  switch (std::exchange(_endOfFrameAction, EndOfFrameAction::None)) {
    case EndOfFrameAction::Restart:
      return Restart();
    case EndOfFrameAction::LoadCheckpoint:
      return LoadCheckpoint();
    case EndOfFrameAction::SaveCheckpoint:
      return checkpoint->Store(*_game);
    case EndOfFrameAction::None:
      break;
  }
}

void GameController::Restart() try {
  if (auto* analytics = Analytics::Instance()) analytics->EventGameRestarted(_game->unscaledElapsedTime);
  Clean();
  ResetRun();
  replayCheckpoint->Load(*_game);
  _game->SetTimeScale(1);
  BeginPlay();
} catch (...) {
  FailStart();
  throw;
}

void GameController::LoadCheckpoint() {
  if (!checkpoint->HasCheckpoint()) return;
  _nextWorld = {};
  WhyLost().clear();
  StopInstances();
  _hasLoadedCheckpoint = true;
  checkpoint->Load(*_game);
}

// ---- The end

void GameController::LoseGameOrLoadCheckpoint() {
  if (checkpoint->HasCheckpoint())
    SetEndOfFrameAction(EndOfFrameAction::LoadCheckpoint);
  else
    EndGame(Result::Lose);
}

void GameController::EndGame(Result result) {
  if (!IsRunning()) return;
  if (_result != Result::InProgress) {
    constexpr const char* names[] = {"InProgress", "Win", "Lose", "None"};
    const std::string message = "Game result: " + std::string(names[size_t(result)]) + " already called";
    // Rules that run in every frame say it in every frame.
    if (_reported.insert(message).second) Engine::Log::Warning(message, this);
    return;
  }
  _result = result;
  _endedAt = Clock().UnscaledTime();
  SetState(RunState::Ended);
  if (result == Result::Lose) onGameLost();
  if (result != Result::Win) return;
  onGameWon();
  if (auto* handler = Engine::App::Current().scenes.FindFirst<IGameWonHandler>()) handler->OnGameWon();
}

bool GameController::IsQuiet() const {
  constexpr double heard = 3;
  const bool isDecided = _result == Result::Win || _result == Result::Lose;
  return _state == RunState::Ended && isDecided && Clock().UnscaledTime() > _endedAt + heard;
}

void GameController::ShowMessage(const std::string& message) {
  if (IsRunning()) onMessage(message);
}

// ---- Limits

void GameController::TellOfLimit(const std::string& text) {
  if (_reported.insert(text).second) _untoldLimits.push_back(text);
}

void GameController::TellOfLimits() {
  const auto* physics = Engine::App::Current().FindSystem<Engine::PhysicsWorld>();
  if (physics && physics->IsOverfull())
    TellOfLimit("Too many things are in one place. Some pass through each other.");
  if (const LevelBuilderBase* level = roomManager->CurrentBuilder(); level && level->IsCutShort())
    TellOfLimit("This level has too many corners. Parts of it are left out.");
  const auto* ways = Engine::App::Current().FindSystem<Engine::NavigationWorld>();
  if (ways && std::ranges::any_of(ways->surfaces, &Engine::NavigationSurface::IsOverfull))
    TellOfLimit("This level has too many corners. Nobody finds a way in it.");
  if (_untoldLimits.empty()) return;
  const std::vector<std::string> texts = std::exchange(_untoldLimits, {});
  for (const std::string& text : texts) {
    Engine::Log::Warning(text, this);
    log->LogItem(std::make_shared<LimitNote>(text, log->errorChannel));
  }
  onLimitReached(texts.front());
}

bool GameController::IsLevelComing() const {
  const LevelBuilderBase* level = roomManager->CurrentBuilder();
  return level && level->IsComing();
}

void GameController::WaitForLevel() {
  if (_state == RunState::Idle || !IsLevelComing()) return;
  _isWaitingForLevel = true;
  UpdateTimeScale();
}

// ---- Worlds

void GameController::EnterPortal(const std::string& portalGuid, const Entity& portalEntity) {
  // Whoever died on the way has lost here, not in the other world.
  if (_game->elapsedTime < _portalCooldown || _result != Result::InProgress) return;
  const auto links = PortalLinks::Of(portalEntity);
  if (!links || !links->Get(portalGuid))
    return Engine::Log::Warning("Could not find link for portal '" + portalGuid + "'", this);
  const auto [worldGuid, exitGuid] = links->OtherEnd(portalGuid);
  const auto world = roomManager->GetWorld(worldGuid);
  if (!world) return Engine::Log::Warning("Could not find exit world '" + worldGuid + "'", this);
  const auto exit = world->TryGetInstance(exitGuid);
  if (!exit) return Engine::Log::Warning("Could not find exit portal data '" + exitGuid + "'", this);
  _portalCooldown = _game->elapsedTime + 1;
  SaveCurrentWorld();
  SetWorld(worldGuid, stage->GetTransform().TransformPoint(exit->info.position));
  const Instance* portal = stage->GetInstanceByGuid(exitGuid);
  if (!stage->player || !portal) return;
  stage->player->SetPosition(Arrival::Beside(*portal, *roomManager));
  // He would slide on, out of the line or back into the portal.
  if (auto* body = stage->player->Object().GetComponent<Engine::RigidBody>()) body->SetVelocity({});
}

void GameController::SaveCurrentWorld() {
  stage->SaveInstances(*roomManager->CurrentWorld(), roomManager->GetView(), true);
}

void GameController::SetNextWorld(const std::string& worldGuid, Engine::Vector3 targetPlayerPosition) {
  _nextWorld = {worldGuid, targetPlayerPosition};
}

void GameController::SetWorld(const std::string& worldGuid, Engine::Vector3 targetPlayerPosition) {
  const auto world = roomManager->GetWorld(worldGuid);
  if (!world) return;
  roomManager->ChangeWorld(world);
  stage->ChangeWorld(*_game, *world, roomManager->GetView(), library->entities, targetPlayerPosition);
  _isNewWorld = true;
  try {
    onChangedWorld(worldGuid);
  } catch (...) {
    Engine::Log::CurrentException(this);
  }
}

}  // namespace Kelbo
