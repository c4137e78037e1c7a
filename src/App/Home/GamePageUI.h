#pragma once

#include <optional>
#include <string>

#include "Engine/Core/Event.h"
#include "Engine/Core/Task.h"
#include "Engine/Scene/Component.h"
#include "Storage/GameData.h"

namespace Engine {
class Label;
}

namespace Kelbo {

class Thumbnail;

// One game with its picture and text. Until one is found it is empty, and a tap does nothing.
class GamePageUI : public Engine::Component {
 public:
  Engine::Ref<Thumbnail> thumbnail;
  Engine::Ref<Engine::Label> description;
  std::string collection = "public";
  // With its collection.
  Engine::Event<const GameData&, const std::string&> onGameSelected;

  void SetData(const GameData& game);
  void OnTapped() const;
  void OnStart() override { Load().Detach(); }

 protected:
  virtual Engine::Task<std::optional<GameData>> Find() const = 0;

 private:
  Engine::Task<> Load();
  std::optional<GameData> _gameData;
};

// The newest of a collection.
class LatestGamePageUI final : public GamePageUI {
 protected:
  Engine::Task<std::optional<GameData>> Find() const override;
};

class SingleGamePageUI final : public GamePageUI {
 public:
  std::string gameGuid;

 protected:
  Engine::Task<std::optional<GameData>> Find() const override;
};

}  // namespace Kelbo
