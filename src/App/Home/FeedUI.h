#pragma once

#include <memory>
#include <string>

#include "Engine/Core/Task.h"
#include "Engine/Scene/Component.h"
#include "Foundation/StatefulObject.h"

namespace Kelbo {

class CurrentUser;
class FeedDataProviderBase;
class FeedUIData;
class VerticalPageScroll;
struct GameData;

// The feed: one game a page, from wherever the player left it.
class FeedUI final : public Engine::Component {
 public:
  using Game = std::shared_ptr<GameData>;
  // A new window of games shares so many with the old one.
  static constexpr int LOAD_OFFSET = 2;

  Engine::Ref<VerticalPageScroll> scroll;
  Engine::Ref<Engine::SceneObject> loadingPanel;
  Engine::Ref<Engine::SceneObject> helperText;   // only over the first page
  Engine::Ref<Engine::SceneObject> failedPanel;  // no games came; leads to `Reload`
  std::shared_ptr<FeedDataProviderBase> provider;

  // Null where there is no such page, or not yet.
  Game GetElementData(int index);
  Game ActiveGameData() const;
  void PlayGame(const Game& game, const std::string& collection);
  void Reload();

  void OnEnabled() override;
  void OnStart() override;
  void OnDisabled() override;

 private:
  void OnDataLoaded();
  void Load(Engine::Task<> load) { Watch(std::move(load)).Detach(); }
  Engine::Task<> Watch(Engine::Task<> load);
  Engine::Task<> Begin();
  Engine::Task<> WaitForPlayer();
  Engine::Task<> LookForNews();
  bool IsFeedShorterThan(int index) const;
  bool FollowGame();
  void Remember(int index, const Game& game);
  void OnPageShown(int index);

  SharedState<CurrentUser> _currentUser;
  SharedState<FeedUIData> _feedUIData;
  bool _isWaitingForPlayer = false, _hasStarted = false;
};

}  // namespace Kelbo
