#pragma once

#include <memory>
#include <string>

#include "Engine/Assets/Asset.h"
#include "Engine/Core/Task.h"

namespace Kelbo {

class CurrentGame;
class INodeProvider;
class SingleGameGuid;

// How an app leaves its boot scene.
class LoaderStrategyBase : public Engine::Asset {
 public:
  // Ends when the next scene is there.
  virtual Engine::Task<> Load(int sceneIndex) = 0;
};

class SimpleLoaderStrategy : public LoaderStrategyBase {
 public:
  using StartsEmpty = void;
  Engine::Task<> Load(int sceneIndex) override;
};

// Opens the one game that the app is about.
class SingleLoaderStrategy : public LoaderStrategyBase {
 public:
  using StartsEmpty = void;
  static void Describe(Engine::Fields<SingleLoaderStrategy>& f);
  std::shared_ptr<SingleGameGuid> singleGameGuid;
  std::shared_ptr<CurrentGame> currentGame;
  Engine::Task<> Load(int sceneIndex) override;
};

// On its first launch on a device, the first game of the map.
class AdvancedLoaderStrategy : public LoaderStrategyBase {
 public:
  using StartsEmpty = void;
  static void Describe(Engine::Fields<AdvancedLoaderStrategy>& f);
  std::shared_ptr<INodeProvider> provider;
  std::shared_ptr<CurrentGame> currentGame;
  std::string hasPlayedKey = "has_played";
  Engine::Task<> Load(int sceneIndex) override;
};

}  // namespace Kelbo
