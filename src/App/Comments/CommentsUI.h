#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "Engine/Core/Event.h"
#include "Engine/Core/Task.h"
#include "Engine/Scene/Component.h"
#include "Foundation/StatefulObject.h"
#include "Storage/UserData.h"

namespace Engine {
class Button;
class Label;
class RawImage;
class Template;
class Texture;
}  // namespace Engine

// What players say about a game, with pictures of it.
namespace Kelbo {

class CommentsInput;
class CurrentUser;
class LoadingUI;
class SidePanel;
class Thumbnail;
class ThumbnailCache;
class UserDataCache;
class UserProfileData;
struct GameData;

class CommentElement final : public Engine::Component {
 public:
  using UserAction = std::function<void(const UserData&)>;
  using PictureAction = std::function<void(std::shared_ptr<Engine::Texture>)>;

  // One of them shows.
  Engine::Ref<Engine::Label> username, usernameClickable;
  Engine::Ref<Engine::SceneObject> usernameButton;  // holds the clickable one
  Engine::Ref<Engine::Label> text;
  Engine::Ref<Thumbnail> thumbnail;

  // Without an action, the name leads nowhere.
  void Init(const std::string& gameGuid, const CommentData& comment, UserAction onUsernameClicked,
            PictureAction onScreenshotClicked);
  void OnUsernameClicked() const { _onUsernameClicked(_userData); }

 private:
  UserAction _onUsernameClicked;
  UserData _userData;
};

// The picture that goes with the next comment.
class CommentsScreenshotUI final : public Engine::Component {
 public:
  Engine::Ref<Engine::RawImage> preview;

  std::shared_ptr<Engine::Texture> Screenshot() const;
  bool HasScreenshot() const { return Screenshot() != nullptr; }
  void SetTexture(std::shared_ptr<Engine::Texture> texture);
  void Clear();
};

class ScreenshotViewer final : public Engine::Component {
 public:
  Engine::Ref<Engine::RawImage> screenshot;

  void Show(std::shared_ptr<Engine::Texture> texture);
  void Hide();
};

class CommentsUI final : public Engine::Component {
 public:
  // ---- Set by the scene
  std::shared_ptr<Engine::Template> commentPrefab;
  Engine::Ref<Engine::SceneObject> container, noCommentsLabel;
  Engine::Ref<Engine::SceneObject> failedPanel;  // leads to `TryAgain`
  Engine::Ref<Engine::SceneObject> signInHint;   // in place of the input
  Engine::Ref<Engine::SceneObject> notSentHint;
  Engine::Ref<SidePanel> panel;
  Engine::Ref<LoadingUI> loadingUI;
  Engine::Ref<CommentsInput> input;
  Engine::Ref<CommentsScreenshotUI> screenshot;
  Engine::Ref<ScreenshotViewer> screenshotViewer;
  // In the comments of this game; `UserProfileData` says who.
  Engine::Event<const std::shared_ptr<GameData>&> onUserClicked;
  Engine::Event<bool> onSubmitted;  // with or without a picture

  // With `captureScreenshot`, what shows now can go with the first comment.
  void Show(std::shared_ptr<GameData> game, bool areUsernamesClickable, std::function<void()> onHide = {},
            bool captureScreenshot = false);
  void Hide();
  // For the panel, once it is gone.
  void OnHidden();
  Engine::Task<> Reload();
  void TryAgain() { Load().Detach(); }
  void OnInputSubmitted(const std::string& text, const std::vector<std::string>& mentionedUserIds);
  // It did not arrive: the player can send it again, also after closing the panel.
  void TakeBack(const std::string& gameGuid, const CommentData& comment,
                std::shared_ptr<Engine::Texture> picture);

 private:
  Engine::Task<> Open(bool captureScreenshot);
  Engine::Task<> Load();
  // A comment that did not arrive, or was not finished.
  struct Unsent {
    std::string gameGuid, text;
    std::shared_ptr<Engine::Texture> picture;
    bool hasFailed = false;
  };
  void ShowUnsent();
  CommentElement& AddRow(const CommentData& comment, bool onTop);
  void FinishRendering();
  void OnUsernameClicked(const UserData& user);

  SharedState<CurrentUser> _currentUser;
  SharedState<UserDataCache> _userDataCache;
  SharedState<UserProfileData> _userProfileData;
  SharedState<ThumbnailCache> _thumbnailCache;
  std::vector<CommentData> _commentData;
  std::shared_ptr<GameData> _gameData;
  std::optional<Unsent> _unsent;
  std::function<void()> _onHideCallback;
  bool _areUsernamesClickable = false;
  int _opening = 0;  // counts them: a slow one must not fill the next
};

}  // namespace Kelbo
