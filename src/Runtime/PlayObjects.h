#pragma once

#include <string>

#include "Engine/Core/Ref.h"

namespace Engine {
class Canvas;
class Scene;
class SceneObject;
}  // namespace Engine

namespace Kelbo {

class CameraManager;
class GameController;
class LevelBuilderBase;
class NavigationRebuilder;
class RoomManager;
class Stage;

// The objects by which a scene plays a game, made and joined with each other. What
// a scene has beside them (level builders, panels, a loader) it adds itself.
struct PlayObjects {
  Engine::Ref<GameController> controller;
  Engine::Ref<Stage> stage;
  Engine::Ref<RoomManager> rooms;
  Engine::Ref<CameraManager> cameras;
  Engine::Ref<NavigationRebuilder> navigation;
  // Before the game's own interface, which `stage->canvas` shows; touches go through.
  Engine::Ref<Engine::SceneObject> overlays;

  static PlayObjects Add(Engine::Scene& scene);
  // The editor has one more, for what is edited.
  static Stage& AddStage(Engine::Scene& scene, const std::string& name);
  // One for each kind of level; the first also serves kinds without one.
  void AddLevelBuilder(LevelBuilderBase& builder) const;
};

}  // namespace Kelbo
