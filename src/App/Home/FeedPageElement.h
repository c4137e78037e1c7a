#pragma once

#include <memory>
#include <string>

#include "Engine/Core/Task.h"
#include "Engine/Scene/Component.h"
#include "Foundation/StatefulObject.h"

namespace Engine {
class Label;
class Toggle;
}  // namespace Engine

// What a player can do with one game, on its page of the feed and in lists.
namespace Kelbo {

class CurrentUser;
class ToggleImageEffect;
struct GameData;

// Gets the game of its page or row.
class FeedPageElement : public Engine::Component {
 public:
  void SetData(std::shared_ptr<GameData> data);
  // Null until there was one.
  const std::shared_ptr<GameData>& Game() const { return _gameData; }

 protected:
  virtual void OnDataSet() {}

 private:
  std::shared_ptr<GameData> _gameData;
};

// How often it was played.
class PlayButton final : public FeedPageElement {
 public:
  Engine::Ref<Engine::Label> title;
  std::string defaultText = "New";

 protected:
  void OnDataSet() override;
};

class CommentButton final : public FeedPageElement {
 public:
  Engine::Ref<Engine::Label> title;
  std::string defaultText = "Talk";

 protected:
  void OnDataSet() override;
};

// Gives the player a link to the game for others.
class ShareButton final : public FeedPageElement {
 public:
  void OnShareDeepLink();

 private:
  Engine::Task<> OnShareDeepLinkAsync();
  SharedState<CurrentUser> _currentUser;
};

// Copies the game into a draft of the player's own and opens the editor.
class CloneButton final : public FeedPageElement {
 public:
  std::string loadingHintText = "Making it yours";

  void OnClone();
  static std::string GetCollection(bool isPublished) { return isPublished ? "public" : "drafts"; }
};

// Lets friends edit a draft: whoever types its code opens it.
class CollabButton final : public Engine::Component {
 public:
  Engine::Ref<Engine::Toggle> toggle;
  Engine::Ref<ToggleImageEffect> toggleIcon;  // optional
  Engine::Ref<Engine::SceneObject> inviteCodePanel;
  Engine::Ref<Engine::Label> inviteCodeText;

  void SetData(std::shared_ptr<GameData> game);
  void OnShareGame(bool isOn);

 private:
  void SetToggleState(bool isOn);
  void ShowInviteCode();
  void HideInviteCode();
  void Store(bool isShared);

  std::shared_ptr<GameData> _gameData;
  std::string _inviteCode;
};

}  // namespace Kelbo
