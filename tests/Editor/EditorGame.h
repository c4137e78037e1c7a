#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Core/TemporaryFolder.h"
#include "Engine/Input/ScriptedInput.h"
#include "Engine/Math/Vector3.h"
#include "Scenes/EditorScene.h"

namespace Kelbo {

class Instance;
class RoomManager;
class SelectedInstanceData;
class Stage;

// The editor as players use it: it looks at the scene, but acts through touches.
class EditorGame {
 public:
  // Without a folder it has one of its own, which goes with it. Without a game it
  // makes a new one; one that comes with the app is edited as a copy. Each device has a
  // player of its own.
  explicit EditorGame(std::filesystem::path folder = {}, const std::string& game = "",
                      const std::string& collection = "public", const std::string& device = "test");

  void Run(float seconds);
  bool RunUntil(const std::function<bool()>& condition, float seconds = 20);

  // ---- Touches
  void Tap(Engine::Vector2 point);
  void Tap(Engine::Vector3 place) { Tap(OnScreen(place)); }
  void Hold(Engine::Vector3 place, float seconds = 0.8f);
  void Drag(Engine::Vector3 from, Engine::Vector3 to);
  // A button, tab or tile by its text or, without one, by its icon.
  void TapButton(std::string_view text);
  // Into the field that asks for it.
  void Write(std::string_view question, std::string_view text);
  // Something new from the library, on the page of things; the next tap places it.
  void TakeNew(std::string_view thing);
  Engine::Vector2 OnScreen(Engine::Vector3 place) const;

  // ---- What is there
  Stage& Edited() const;
  RoomManager& Rooms() const;
  SelectedInstanceData& Selection() const;
  std::vector<Instance*> All(std::string_view entity) const;
  // The block in this cell, by its name.
  std::string BlockAt(int x, int y, int z) const;
  // The whole game as it would be stored.
  std::string Content() const;
  const std::string& Complaints() const { return _complaints; }
  // Of the last sounds, how many are this and still play.
  int CountSounds(std::string_view clip) const;
  void TakePicture(const std::string& moment) const;

 private:
  std::optional<Engine::TemporaryFolder> _ownFolder;

 public:
  Engine::App app;

 private:
  std::string _complaints;
  std::shared_ptr<void> _listener = Engine::Log::Listen([this](const Engine::LogLine& line) {
    if (line.level != Engine::LogLevel::Info) _complaints += line.text + "\n";
  });
};

}  // namespace Kelbo
