#include "Editor/LibraryCopyStrategy.h"

#include "Behaviours/InstanceSkin.h"
#include "Database/CurrentGame.h"
#include "Database/CurrentUser.h"
#include "Database/PlayedGame.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/Guid.h"
#include "Runtime/EntitySpriteGenerator.h"
#include "Runtime/GameLibrary.h"
#include "Runtime/RuntimeLibrary.h"
#include "Storage/GameData.h"

namespace Kelbo {

LibraryCopyStrategy::LibraryCopyStrategy()
    : _gameLibrary(Assets().Get<GameLibrary>()),
      _localStrategy(Assets().Get<LocalLoadStrategy>()),
      _currentUser(StateOf<CurrentUser>()) {}

Engine::Task<bool> LibraryCopyStrategy::LoadData(Helpers helpers) {
  const std::string source = _currentGame->Guid();
  if (_currentGame->Collection() == "drafts" || !_gameLibrary->GetGameData(source)) co_return false;
  const Engine::Task<> signedIn = _currentUser->SignedIn();
  co_await signedIn;
  const Engine::Task<bool> loading = _localStrategy->LoadData(helpers);
  const bool isLoaded = co_await loading;
  if (!isLoaded) co_return false;
  auto copy = std::make_shared<GameData>(*_currentGame->GetGameData());
  copy->guid = Engine::NewGuid();
  copy->originGuid = source;
  copy->userId = _currentUser->user.guid;
  copy->createdAt = Engine::DateTime::UtcNow();
  copy->isPublished = copy->isShared = copy->isEditorPick = false;
  copy->commentsCount = copy->replayCount = 0;
  copy->playCount = copy->shareCount = 0;
  const auto quests = _currentGame->Quests();
  _currentGame->Open({copy->guid, "drafts"});
  _currentGame->SetGameData(copy, quests);
  if (helpers.spriteGenerator) {
    const Engine::Task<> icons =
        helpers.spriteGenerator->GenerateEntitySprites(_runtimeLibrary->entities.Where(
            [](const Entity& entity) { return !entity.IsHidden() && entity.HasProperty<SkinProperty>(); }));
    icons.Detach();
    const Engine::TaskEnd end{icons.State()};
    co_await end;
  }
  co_return true;
}

}  // namespace Kelbo
