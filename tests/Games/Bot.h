#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Core/TemporaryFolder.h"
#include "Engine/Math/Vector3.h"
#include "Runtime/PlayObjects.h"

namespace Kelbo {

class Instance;

// Plays one of the games that come with the app as a player does: it looks at the
// scene, but acts only through touches.
class Bot {
 public:
  // The library is a folder of the app's data. Without a world it begins with the game's first.
  Bot(const std::string& gameGuid, const std::string& name, const char* library = "GameLibrary",
      const std::string& worldGuid = "");
  // For a game that runs already.
  explicit Bot(Engine::App& running) : app(running) {}

  // Asks `think` some times a second, until the game is decided or the time is up.
  void Play(float seconds, const std::function<void()>& think, int framesPerThought = 2);
  // Tries again some times where it lost, as players do.
  void PlayToWin(float seconds, const std::function<void()>& think, int framesPerThought = 2);
  void Wait(float seconds);
  void StartAgain();
  bool HasWon() const;
  bool HasLost() const;
  // What went wrong behind the scenes.
  const std::string& Complaints() const { return _complaints; }

  // ---- What it sees
  // Those that can be seen, by the name of their entity.
  std::vector<Instance*> All(std::string_view entity) const;
  // Null if there is none.
  Instance* Nearest(std::string_view entity) const;
  Engine::Vector3 Place() const;
  bool IsFalling() const;
  bool IsSeenFromSide() const;
  static Engine::Vector3 PlaceOf(const Instance& instance);
  // The top of the solid blocks below or above a point, if there are any.
  std::optional<int> GroundAt(Engine::Vector3 point) const;

  // Of the cell around a point, at the point's height.
  Engine::Vector3 MiddleOfCell(Engine::Vector3 point) const;
  // What fills the cell around a point, 0 for nothing.
  int PieceAt(Engine::Vector3 point) const;

  // ---- What it does
  // Pushes the joystick: x to the right, z away from the player.
  void Walk(Engine::Vector3 direction);
  // Does nothing in the air.
  void Jump();
  // A button of the game.
  void Press(std::string_view element);
  // Finds a way over the blocks and walks along it, around what is solid and away
  // from what hurts.
  void WalkTo(Engine::Vector3 goal, const std::vector<std::string>& dangers = {});
  // A button of the panel that shows. A card that was won covers it until one taps.
  void Tap(std::string_view text);

  // ---- What no player can do, for tests of something else
  // In a side view on the line on which the hero stands already.
  void Put(Engine::Vector3 place);
  void Heal();

  // Into the folder that KELBO_SCREENSHOTS names; without it nothing happens.
  void TakePicture(const std::string& moment);

 private:
  Engine::TemporaryFolder _folder;
  std::unique_ptr<Engine::App> _ownApp;

 public:
  Engine::App& app;

 private:
  using Column = std::pair<int, int>;  // x, z
  Engine::Vector2 PlaceOnScreen(std::string_view element) const;
  // Tiles lie around whole numbers, blocks between them.
  float TileOffset() const;
  Column ColumnOf(Engine::Vector3 point) const;
  std::optional<int> GroundAt(Column column) const;

  std::string _name;
  std::string _complaints;
  bool _isSteering = false;
  std::shared_ptr<void> _listener = Engine::Log::Listen([this](const Engine::LogLine& line) {
    if (line.level != Engine::LogLevel::Info) _complaints += line.text + "\n";
  });
  // Of each level, by column.
  mutable std::map<std::string, std::map<Column, int>> _tops;
};

}  // namespace Kelbo
