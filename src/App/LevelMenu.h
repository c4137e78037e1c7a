#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Engine/Math/Vector2Int.h"
#include "Engine/Scene/Component.h"
#include "Foundation/ScriptableReference.h"
#include "Foundation/StatefulObject.h"

namespace Engine {
class Label;
class Template;
}  // namespace Engine

// Ways from one world of a game to another.
namespace Kelbo {

class CurrentGame;
class World;

// A game's levels are its worlds in row 0 of the grid, numbered by their places there.
class LevelMenu final : public Engine::Component {
 public:
  using Levels = std::vector<std::shared_ptr<World>>;

  Engine::Ref<Engine::SceneObject> buttonNextLevel, buttonAllLevels;
  Engine::Ref<Engine::Label> currentLevelText;
  std::string captionTextFormat = "Level {0}";
  Engine::Ref<Engine::SceneObject> list, container;  // the container may lie deeper in the list
  std::shared_ptr<Engine::Template> item;

  // Not where the game has only one level.
  void Show();
  void Hide();
  void ShowAllLevels();
  void NextLevel();
  void LoadLevel(const std::string& worldGuid);
  void UpdateLevelList();

  void OnStart() override;

 private:
  std::string Caption(int position) const;
  int CurrentPosition() const;

  SharedState<RoomManagerReference> _roomManagerRef;
  SharedState<GameControllerReference> _gameController;
  SharedState<CurrentGame> _currentGame;
  Levels _levels;
};

// All worlds, by their places in the grid: some games have more than levels. It is a way of its own,
// also to those that no portal leads to.
class WorldMenu final : public Engine::Component {
 public:
  std::shared_ptr<Engine::Template> item;
  Engine::Ref<Engine::SceneObject> container;
  std::string captionTextFormat = "World {0}, {1}";
  Engine::Ref<Engine::Label> currentWorldText;

  void LoadWorld(const std::string& worldGuid);
  void OnEnabled() override;
  void OnStart() override;

 private:
  std::string Caption(Engine::Vector2Int position) const;

  SharedState<RoomManagerReference> _roomManagerRef;
  SharedState<CurrentGame> _currentGame;
};

}  // namespace Kelbo
