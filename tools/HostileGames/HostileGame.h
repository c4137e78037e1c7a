#pragma once

#include <array>
#include <atomic>
#include <functional>
#include <memory>
#include <string>

#include "Engine/Core/Frame.h"
#include "Engine/Core/Value.h"
#include "Engine/Math/Random.h"

namespace Engine {
class App;
}

namespace Kelbo {

class GameController;
class GameLibrary;
struct GameDataStore;

// Does with a stored game all that players and makers do with one. Throws where the
// game is damaged by that.
class HostileGame {
 public:
  // What it writes goes into the folder. It counts its frames for who watches.
  HostileGame(Engine::App& app, std::string folder, uint64_t seed, std::atomic<uint32_t>& frames);

  // Before any game: the scene and the platform.
  static void Prepare(Engine::App& app);

  // False: it does not open, as is right for some.
  bool Run(Engine::Value game, const Engine::Value& content);

  // Of a player who wants to pause or to leave.
  struct Wait {
    float seconds = 0;  // of the processor's time
    uint32_t frame = 0;
    Engine::FramePhase longestPhase{};
  };
  const Wait& LongestWait() const { return _longestWait; }

 private:
  bool Open(const std::string& guid);
  void RunFrame();
  void Answer(const std::function<void()>& wish);
  void Note(double seconds);
  void PlayFrames(int count);
  void Touch();
  void Restart();
  void Travel();
  void Save();
  void Publish();
  std::string Store(const GameDataStore& content);
  GameController& Controller() const;

  Engine::App& _app;
  const std::string _folder;
  const uint64_t _seed;
  Engine::Random _random;
  std::atomic<uint32_t>& _frames;
  std::shared_ptr<GameLibrary> _games;
  bool _isOpening = false;
  bool _isAnswering = false;
  double _secondsPlayed = 0;
  Wait _longestWait;
  std::array<float, size_t(Engine::FramePhase::Count)> _phases{};  // seconds of this wait
  double _phaseStart = 0;
};

}  // namespace Kelbo
