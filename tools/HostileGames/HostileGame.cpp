#include "tools/HostileGames/HostileGame.h"

#include <algorithm>

#include "Database/CurrentGame.h"
#include "Database/CurrentUser.h"
#include "Database/GameDataLoader.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Files.h"
#include "Engine/Core/Json.h"
#include "Engine/Input/Input.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Rendering/Renderer.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Scenes.h"
#include "Main/Platform.h"
#include "Main/StartRuntime.h"
#include "Runtime/Bootstrapper.h"
#include "Runtime/GameController.h"
#include "Runtime/GameLibrary.h"
#include "Runtime/Instance.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/SaveManager.h"
#include "Runtime/Stage.h"
#include "Scenes/PlayScene.h"
#include "Services/Accounts.h"
#include "Services/ServiceHost.h"
#include "Storage/GameData.h"

namespace Kelbo {

using Engine::Vector2;

namespace {

constexpr float frameSeconds = 1 / 30.0f;

}  // namespace

HostileGame::HostileGame(Engine::App& app, std::string folder, uint64_t seed, std::atomic<uint32_t>& frames)
    : _app(app),
      _folder(std::move(folder)),
      _seed(seed),
      _random(seed),
      _frames(frames),
      _games(app.assets.Get<GameLibrary>()) {
  _games->folder = _folder + "/games";
  for (size_t phase = 0; phase < _phases.size(); ++phase)
    _app.frame.Add(Engine::FramePhase(phase), [this, phase] {
      const double now = _app.clock.WorkedSeconds();
      _phases[phase] += float(now - std::exchange(_phaseStart, now));
    });
}

void HostileGame::Prepare(Engine::App& app) {
  AddPlatform(app, true);
  StartRuntime(app);
  app.scenes.Declare(Scenes::PlayLevel, Scenes::BuildPlay);
  app.scheduler.waitsForResults = true;
}

GameController& HostileGame::Controller() const {
  return *_app.assets.Get<GameControllerReference>()->Reference();
}

bool HostileGame::Run(Engine::Value game, const Engine::Value& content) {
  const std::string guid = game.Find("guid")->AsText();
  Engine::Files::WriteText(_games->folder + "/GameData/" + guid + ".txt", Engine::Json::Write(game));
  Engine::Files::WriteText(_games->folder + "/GameDataStore/" + guid + ".txt", Engine::Json::Write(content));
  // Drawing takes longer than all the rest, and how long is up to the device.
  auto& renderer = _app.System<Engine::Renderer>();
  renderer.drawEvery = 0;
  if (!Open(guid)) return false;
  PlayFrames(40);
  Answer([this] { Controller().SetPaused(true); });
  Controller().SetPaused(false);
  if (_seed % 8 == 0) {
    renderer.drawEvery = 1;
    renderer.Capture();
    renderer.drawEvery = 0;
  }
  Restart();
  Travel();
  Answer([this] { Controller().ToggleGame(false); });
  Save();
  if (_seed % 3 == 0) Publish();
  return true;
}

bool HostileGame::Open(const std::string& guid) {
  _app.assets.Get<CurrentGame>()->Open({guid, "public"});
  _app.scenes.Load(Scenes::PlayLevel).Detach();
  _isOpening = true;
  for (int frame = 0; frame < 20 && _isOpening; ++frame) {
    RunFrame();
    _isOpening = !Controller().IsRunning();
  }
  return !_isOpening;
}

void HostileGame::RunFrame() {
  _phaseStart = 0;
  if (!_isAnswering) _phases = {};
  _app.RunFrame(frameSeconds);
  const double seconds = _app.clock.WorkedSeconds();
  _secondsPlayed += seconds;
  // While a game opens or is published, the player sees that it does.
  if (!_isOpening && Controller().GetState() != RunState::Idle) Note(seconds);
  ++_frames;
}

// The touch comes just as a frame has begun. The next one hears it, and shows the answer.
void HostileGame::Answer(const std::function<void()>& wish) {
  RunFrame();
  wish();
  const double before = _app.clock.WorkedSeconds();
  _isAnswering = true;
  RunFrame();
  _isAnswering = false;
  Note(before + _app.clock.WorkedSeconds());
}

// Any frame may be the one that a touch waits for.
void HostileGame::Note(double seconds) {
  if (float(seconds) > _longestWait.seconds)
    _longestWait = {float(seconds), _frames,
                    Engine::FramePhase(std::ranges::max_element(_phases) - _phases.begin())};
}

void HostileGame::PlayFrames(int count) {
  // One in which a thousand things crawl is still a game, but there are others to play.
  constexpr double longest = 10;
  for (; count > 0 && _secondsPlayed < longest; --count) {
    if (_random.Range(0, 3) == 0) Touch();
    RunFrame();
  }
}

// Mostly what the game shows on the screen.
void HostileGame::Touch() {
  using Engine::PointerPhase;
  Vector2 point(_random.Range(0.0f, 1280.0f), _random.Range(0.0f, 720.0f));
  const Stage::InstanceList& instances = Controller().stage->Instances();
  for (int tries = 0; tries < 20 && !instances.empty(); ++tries) {
    const auto& instance = instances[size_t(_random.Range(0, int(instances.size())))];
    const auto* element = instance ? Engine::RectTransform::Of(instance->Object()) : nullptr;
    if (!element) continue;
    point = element->ScreenCenter();
    break;
  }
  auto& input = _app.System<Engine::Input>();
  const int64_t finger = _random.Range(1, 3);
  input.Push(Engine::PointerEvent{finger, PointerPhase::Down, point});
  input.Push(Engine::PointerEvent{finger, PointerPhase::Move, point + _random.InsideUnitCircle() * 80},
             frameSeconds);
  if (_random.Range(0, 2))
    input.Push(Engine::PointerEvent{finger, PointerPhase::Up, point}, 2 * frameSeconds);
}

void HostileGame::Restart() {
  for (const auto action :
       {EndOfFrameAction::Restart, EndOfFrameAction::SaveCheckpoint, EndOfFrameAction::LoadCheckpoint}) {
    Controller().SetEndOfFrameAction(action);
    PlayFrames(8);
  }
}

void HostileGame::Travel() {
  constexpr size_t most = 3;
  const RoomManager::Worlds worlds = Controller().roomManager->GetWorlds();
  for (size_t i = 0; i < std::min(worlds.size(), most); ++i) {
    Controller().SetNextWorld(worlds[i]->Guid(), {});
    PlayFrames(10);
  }
}

std::string HostileGame::Store(const GameDataStore& content) {
  const auto game = _app.assets.Get<CurrentGame>()->GetGameData();
  _games->Write({game, std::make_shared<GameDataStore>(content)});
  return Engine::Files::ReadText(_games->folder + "/GameDataStore/" + game->guid + ".txt");
}

// As the editor does: what is saved, opened and saved again stays the same.
void HostileGame::Save() {
  const auto library = _app.assets.Get<RuntimeLibrary>();
  const auto current = _app.assets.Get<CurrentGame>();
  RoomManager& rooms = *Controller().roomManager;
  const std::string first = Store(SaveManager::CopyContent(*library, rooms));
  const auto content = _games->GetGameDataStore(current->GetGameData()->guid);
  GameDataProcessor::ProcessGameData(*content, *library, rooms, *current);
  const std::string second = Store(SaveManager::CopyContent(*library, rooms));
  if (first != second) {
    Engine::Files::WriteText(_folder + "/first.txt", first);
    Engine::Files::WriteText(_folder + "/second.txt", second);
    throw Engine::Error("Saving and opening the game changes it.");
  }
  if (Open(current->Guid())) PlayFrames(10);
}

void HostileGame::Publish() {
  auto& host = Services::ServiceHost::AddTo(_app, {_folder + "/cloud"});
  const auto wait = [&]<class T>(Engine::Task<T> task) {
    while (!task.IsDone()) RunFrame();
    return task.Result();
  };
  UserData user;
  user.guid = wait(host.accounts.SignInAnonymously()).id;
  _app.assets.Get<CurrentUser>()->Initialize(user, true);
  Controller().ToggleGame(false);
  const auto draft = std::make_shared<GameData>(*_app.assets.Get<CurrentGame>()->GetGameData());
  draft->guid = "published";
  draft->userId = user.guid;
  wait(SaveManager::PublishGame(draft, std::make_shared<GameDataStore>(SaveManager::CopyContent(
                                           *_app.assets.Get<RuntimeLibrary>(), *Controller().roomManager))));
  if (Open(draft->guid)) PlayFrames(5);
}

}  // namespace Kelbo
