#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "Database/QueryObject.h"
#include "Engine/Core/Task.h"
#include "Engine/Scene/Component.h"
#include "Foundation/StatefulObject.h"

namespace Engine {
class Button;
class Label;
class ScrollView;
class Template;
}  // namespace Engine

// Games as rows, a page at a time.
namespace Kelbo {

class CollabButton;
class CurrentUser;
class FeedPageElement;
class Thumbnail;
class UserProfileData;

class GameListElement final : public Engine::Component {
 public:
  using Game = std::shared_ptr<GameData>;
  using Action = std::function<void(const Game&)>;
  struct Actions {
    Action play, edit, remove, comments;
  };

  Engine::Ref<Thumbnail> thumbnail;
  Engine::Ref<Engine::Label> createdText, titleText, descriptionText;
  Engine::Ref<Engine::SceneObject> confirmationBox;
  std::vector<Engine::Ref<FeedPageElement>> buttons;
  Engine::Ref<CollabButton> collabButton;  // of drafts
  std::vector<Engine::Ref<Engine::SceneObject>> draftOnly, publishedOnly, ownOnly;

  void Initialize(Game game, Actions actions);
  const Game& GetGame() const { return _gameData; }
  // What one most likely wants with it.
  void OnTapped() const;
  void OnEditClicked() const { Call(_actions.edit); }
  void OnDeleteClicked() const { Call(_actions.remove); }
  void OnPlayClicked() const { Call(_actions.play); }
  void OnCommentsClicked() const { Call(_actions.comments); }

  void OnEnabled() override;

 private:
  void Call(const Action& action) const;
  Game _gameData;
  Actions _actions;
};

class PaginationControl final : public Engine::Component {
 public:
  Engine::Ref<Engine::Button> nextButton, prevButton;

  void Initialize(std::function<void()> onNextClicked, std::function<void()> onPrevClicked);
  void HideNextButton() { Show(false, true); }
  void HidePrevButton() { Show(true, false); }
  void OnNextClicked() const;
  void OnPrevClicked() const;

 private:
  void Show(bool next, bool previous);
  std::function<void()> _onNextClicked, _onPrevClicked;
};

// The player's own games.
class GameList : public Engine::Component {
 public:
  std::shared_ptr<Engine::Template> row, paginationElement;
  std::shared_ptr<QueryObject> query;
  Engine::Ref<Engine::SceneObject> content;
  Engine::Ref<Engine::ScrollView> scrollRect;
  Engine::Ref<Engine::SceneObject> emptyPanel, failedPanel;
  std::string loadHintText = "Getting your games", deleteHintText = "Deleting";
  int queryLimit = 11;  // one more than a page shows

  void Next() { LoadAfter(_lastDocument).Detach(); }
  void Previous() { LoadBefore(_firstDocument).Detach(); }
  void Reload() { LoadForUser().Detach(); }
  Engine::Task<> LoadInitial();
  Engine::Task<> LoadAfter(Services::DocumentSnapshot document);
  Engine::Task<> LoadBefore(Services::DocumentSnapshot document);

  virtual void OnGamePlay(const GameData& game);

  // Each time: games are made and published elsewhere.
  void OnEnabled() override;

 protected:
  virtual std::string UserId() const;

 private:
  enum class Place { First, Later, Earlier };
  Engine::Task<> Load(Engine::Task<PaginatedGames> reading, Place place);
  void ClearList();
  void PopulateList(const PaginatedGames& page);
  void AddPaginationElement(bool hasNext, bool hasPrevious);
  Engine::Task<> LoadForUser();
  Engine::Task<> WaitForPlayer();
  Engine::Task<> DeleteGameAsync(std::shared_ptr<GameData> game);
  Engine::Task<> ReloadWithout(std::string guid);

  SharedState<CurrentUser> _currentUser;
  Services::DocumentSnapshot _firstDocument, _lastDocument;
  std::vector<std::shared_ptr<GameData>> _games;  // those that show
  bool _isFirstPage = true;
  int _loads = 0;  // counts them: a late answer must not replace the next one
};

// Those of the player whose profile shows. They load anew only for another one.
class UserProfileGameList final : public GameList {
 public:
  void OnEnabled() override;

 protected:
  std::string UserId() const override { return _userId; }

 private:
  SharedState<UserProfileData> _user;
  std::string _userId;
};

}  // namespace Kelbo
