#pragma once

#include <memory>

#include "Editor/GameEditor.h"
#include "Engine/Scene/Component.h"
#include "Foundation/StatefulObject.h"

namespace Kelbo {

class OpenGame;
class UIEntitySpriteGenerator;
class WorldTemplate;

// Shows a game that was just loaded, and gives a new one what it begins with.
class EmptyGameInitializer final : public Engine::Component {
 public:
  // ---- Set by the scene
  Engine::Ref<GameEditor> editor;
  Engine::Ref<UIEntitySpriteGenerator> uiEntitySpriteGenerator;
  std::shared_ptr<WorldTemplate> worldTemplate;  // of a new game's first world

  // When all of the game is there. From now on it can be saved.
  void InitializeIfEmpty();

 private:
  void InjectDefaultUIEntities() const;
  void GenerateUIEntitySprites() const;
  // In some world of the game.
  template <class T>
  void EnsureInstance(Engine::Vector3 position) const;

  SharedState<OpenGame> _game;
};

}  // namespace Kelbo
