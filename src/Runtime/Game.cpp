#include "Runtime/Game.h"

#include <algorithm>
#include <cmath>

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/Template.h"
#include "Engine/Text/Letters.h"
#include "Engine/Text/Utf.h"
#include "RuleSystem/RuntimeEvaluator.h"
#include "Runtime/GameController.h"
#include "Runtime/InstanceInterfaces.h"
#include "Runtime/PlayLimits.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"

namespace Kelbo {

Game::Game(Engine::Ref<Stage> stage, Engine::Ref<GameController> controller)
    : _stage(stage), _controller(controller), _runtimeEvaluator(std::make_unique<RuntimeEvaluator>()) {}
Game::~Game() = default;

// ---- Clocks and score

void Game::AddScore(float amount) {
  score = Engine::RoundToInt(std::min(float(score) + amount, float(maxScore)));
}

void Game::SetElapsedTime(float checkpointTime, float unscaledCheckpointTime) {
  if (_controller) _controller->ResetPortalCooldown();
  elapsedTime = checkpointTime;
  unscaledElapsedTime = unscaledCheckpointTime;
  secondsSinceEnd = 0;
}

void Game::SetTimeScale(float scale) {
  timeScale = scale;
  if (_controller) _controller->UpdateTimeScale();
}

float Game::GetTimer() const {
  const IGameTimer* timer = _stage ? _stage->gameTimer.Get() : nullptr;
  if (timer && timer->IsCountDownTimer()) return std::fmax(std::floor(timer->Interval() - elapsedTime), 0.0f);
  return std::floor(elapsedTime);
}

// ---- What there is

Instance* Game::Player() const { return _stage ? _stage->player.Get() : nullptr; }

bool Game::IsLocalPlayer(const Instance& instance) const { return Player() == &instance; }

float Game::PlayerHealth() const {
  const IHealth* health = Player() ? Player()->GetProperty<IHealth>() : nullptr;
  return health ? health->Health() : 0;
}

float Game::PlayerHealthNormalized() const {
  const IHealth* health = Player() ? Player()->GetProperty<IHealth>() : nullptr;
  return health && health->MaxHealth() > 0 ? health->Health() / health->MaxHealth() : 0;
}

RuleSystemLog* Game::Log() const { return _controller ? _controller->log.get() : nullptr; }
GameAudio* Game::Audio() const { return _controller ? _controller->gameAudio.Get() : nullptr; }
EntityLibrary& Game::Entities() const { return _controller->library->entities; }
const std::vector<std::shared_ptr<World>>& Game::Worlds() const {
  return _controller->roomManager->GetWorlds();
}
std::shared_ptr<World> Game::CurrentWorld() const { return _controller->roomManager->CurrentWorld(); }
LevelBuilderBase* Game::LevelBuilder() const { return _controller->roomManager->CurrentBuilder(); }

int Game::GetInstanceCount(const Entity& entity) const {
  int count = _stage->GetInstanceCount(entity);
  for (const auto& world : Worlds())
    if (world != CurrentWorld()) count += world->GetInstanceCount(entity);
  return count;
}

int Game::GetInstanceCount(const std::vector<Engine::Ref<Entity>>& entities) const {
  int count = 0;
  for (const auto& entity : entities)
    if (entity) count += GetInstanceCount(*entity);
  return count;
}

bool Game::IsCrowded() const {
  if (_stage->LoadMadeInFrame() < PlayLimits::madeLoad) return false;
  TellOfLimit("The game makes too many things at once. Some are left out.");
  return true;
}

Instance& Game::Spawn(std::shared_ptr<Entity> entity, Engine::Vector3 position) {
  return StartSpawned(_stage->SpawnInstance(std::move(entity), position));
}
Instance& Game::Spawn(Entity& entity, Engine::Vector3 position) {
  return Spawn(std::static_pointer_cast<Entity>(entity.shared_from_this()), position);
}
Instance& Game::Spawn(Entity& entity, Engine::Vector3 position, Engine::Vector3 rotation) {
  Instance& instance =
      _stage->SpawnInstance(std::static_pointer_cast<Entity>(entity.shared_from_this()), position);
  instance.SetRotation(rotation);
  return StartSpawned(instance);
}

Instance& Game::StartSpawned(Instance& instance) {
  instance.StartInstance(*this);
  if (_controller) instance.SetUpdateBatchIndex(_controller->GetNextUpdateBatchIndex());
  return instance;
}

// As much as fits into a bubble. Looks only at the start: the text may be very long.
static std::string CutToBubble(std::string_view text) {
  constexpr int letters = int(PlayLimits::spokenLetters), mostBytes = 3 * letters;
  const std::string_view start = text.substr(0, mostBytes + 4);
  return Engine::Utf16Length(start) <= letters ? std::string(start) : Engine::Truncate(start, letters) + "…";
}

// Rules may speak in every frame, and thousands of times in one: only what can be read
// costs anything. Who repeats himself keeps his bubble up, in place of one upon the other.
void Game::ShowDialogue(const Instance& speaker, const std::string& text, float seconds) {
  if (text.empty()) return;
  Speech speech{&speaker, CutToBubble(text), seconds, nullptr};
  if (speech.text != text) TellOfLimit("Somebody says more than fits into a bubble.");
  std::erase_if(_newSpeech, [&](const Speech& each) { return IsRepeated(each, speech); });
  if (_newSpeech.size() == PlayLimits::speechBubbles) _newSpeech.erase(_newSpeech.begin());
  _newSpeech.push_back(std::move(speech));
}

void Game::ShowNewBubbles() {
  for (Speech& speech : std::exchange(_newSpeech, {})) {
    std::erase_if(_shownSpeech, [&](const Speech& old) {
      if (old.bubble && IsRepeated(old, speech)) old.bubble->Destroy();
      return !old.bubble || IsRepeated(old, speech);
    });
    if (_shownSpeech.size() == PlayLimits::speechBubbles) {
      _shownSpeech.front().bubble->Destroy();
      _shownSpeech.erase(_shownSpeech.begin());
    }
    Engine::SceneObject& bubble =
        Engine::App::Current().assets.Get<Engine::Template>("Dialogue")->Instantiate(&*_stage->dialogueRoot);
    bubble.Require<IDialogue>().FlashDialogue(speech.text, speech.seconds);
    speech.bubble = &bubble;
    _shownSpeech.push_back(std::move(speech));
  }
}

// ---- Requests

Result Game::GetResult() const { return _controller ? _controller->GetResult() : Result::None; }
bool Game::IsOver() const { return GetResult() != Result::InProgress; }
void Game::WinGame() {
  if (_controller) _controller->WinGame();
}
void Game::LoseGameOrLoadCheckpoint() {
  if (_controller) _controller->LoseGameOrLoadCheckpoint();
}
void Game::EndGameWithResult(Result result) {
  if (_controller) _controller->EndGame(result);
}
void Game::ShowMessage(const std::string& objectiveMessage) {
  if (_controller) _controller->ShowMessage(objectiveMessage);
}
void Game::TellOfLimit(const std::string& text) const {
  if (_controller) _controller->TellOfLimit(text);
}
void Game::EnterPortal(const std::string& portalGuid, const Entity& portalEntity) {
  if (_controller) _controller->EnterPortal(portalGuid, portalEntity);
}
void Game::SaveCurrentWorld() {
  if (_controller) _controller->SaveCurrentWorld();
}
void Game::SetNextWorld(const std::string& worldGuid, Engine::Vector3 position) {
  if (_controller) _controller->SetNextWorld(worldGuid, position);
}

}  // namespace Kelbo
