#include "App/Comments/CommentsUI.h"

#include "App/Comments/Mentions.h"
#include "Database/CommentsDb.h"
#include "Database/CurrentUser.h"
#include "Database/GameDataDbCommon.h"
#include "Database/ThumbnailCache.h"
#include "Database/UserCaches.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Guid.h"
#include "Engine/Core/Log.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/OpacityGroup.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Interface/TextField.h"
#include "Engine/Rendering/Renderer.h"
#include "Engine/Rendering/Texture.h"
#include "Engine/Scene/SceneObject.h"
#include "Engine/Scene/Template.h"
#include "Engine/Text/Strings.h"
#include "Storage/GameData.h"
#include "Widgets/HomeState.h"
#include "Widgets/LoadingUI.h"
#include "Widgets/SidePanel.h"
#include "Widgets/Thumbnail.h"

namespace Kelbo {

using Engine::Task;

// ---- A comment

void CommentElement::Init(const std::string& gameGuid, const CommentData& comment,
                          UserAction onUsernameClicked, PictureAction onScreenshotClicked) {
  _userData = comment.userData.value_or(UserData());
  const std::string name = _userData.username.empty() ? "" : "@" + _userData.username;
  const bool isClickable = onUsernameClicked && !name.empty();
  username->SetText(name);
  usernameClickable->SetText(name);
  username->Object().SetActive(!isClickable && !name.empty());
  usernameButton->SetActive(isClickable);
  _onUsernameClicked = std::move(onUsernameClicked);
  text->SetText(comment.text);
  thumbnail->Object().SetActive(comment.hasScreenshot);
  if (!comment.hasScreenshot) return;
  thumbnail->gameGuid = gameGuid;
  thumbnail->assetGuid = comment.guid;
  thumbnail->onLoadFailed = [this] { thumbnail->Object().SetActive(false); };
  thumbnail->onThumbnailClick = [onScreenshotClicked](Thumbnail& picture) {
    if (picture.Texture()) onScreenshotClicked(picture.Texture());
  };
}

// ---- Its picture

std::shared_ptr<Engine::Texture> CommentsScreenshotUI::Screenshot() const { return preview->texture; }

void CommentsScreenshotUI::SetTexture(std::shared_ptr<Engine::Texture> texture) {
  preview->texture = std::move(texture);
  if (HasScreenshot()) preview->CropToFill();
  Object().SetActive(HasScreenshot());
}

void CommentsScreenshotUI::Clear() { SetTexture(nullptr); }

void ScreenshotViewer::Show(std::shared_ptr<Engine::Texture> texture) {
  // As large as fits.
  const Engine::Vector2 room = Engine::RectTransform::Of(Object())->Size();
  const Engine::Vector2 size(float(texture->Width()), float(texture->Height()));
  const float scale = std::min(room.x / size.x, room.y / size.y);
  auto& frame = *Engine::RectTransform::Of(screenshot->Object());
  frame.SetAnchors({0.5f, 0.5f});
  frame.SetAnchoredPosition({});
  frame.SetSizeDelta(size * scale);
  screenshot->texture = std::move(texture);
  Object().SetActive(true);
}

void ScreenshotViewer::Hide() { Object().SetActive(false); }

// ---- All of them

void CommentsUI::Show(std::shared_ptr<GameData> game, bool areUsernamesClickable,
                      std::function<void()> onHide, bool captureScreenshot) {
  _gameData = std::move(game);
  _areUsernamesClickable = areUsernamesClickable;
  _onHideCallback = std::move(onHide);
  ++_opening;
  Open(captureScreenshot).Detach();
  input->Object().SetActive(!_currentUser->isAnonymous);
  signInHint->SetActive(_currentUser->isAnonymous);
}

Task<> CommentsUI::Open(bool captureScreenshot) {
  const int opening = _opening;
  input->Clear();
  notSentHint->SetActive(false);
  auto* renderer = Engine::App::Current().FindSystem<Engine::Renderer>();
  if (captureScreenshot && renderer) {
    // What made way for the picture is gone by then.
    co_await Engine::Wait::EndOfFrame();
    // It shows the game only, and nothing of what the app has laid over it.
    auto& veil = Object().Root().GetOrAdd<Engine::OpacityGroup>();
    veil.alpha = 0;
    screenshot->SetTexture(renderer->Capture());
    veil.alpha = 1;
  }
  if (opening != _opening) co_return;
  Object().SetActive(true);
  panel->Show();
  ShowUnsent();
  const Task<> loading = Load();
  co_await loading;
}

Task<> CommentsUI::Load() {
  const int opening = _opening;
  const LoadingBlock block = loadingUI->CreateLoadingBlock("Loading");
  try {
    const Task<> loading = Reload();
    co_await loading;
  } catch (const Engine::CancelledError&) {
    throw;
  } catch (const Engine::Error& error) {
    Engine::Log::Exception(error, this);
    if (opening == _opening) failedPanel->SetActive(true);
  }
}

void CommentsUI::Hide() { panel->Hide(); }

void CommentsUI::OnHidden() {
  ++_opening;
  // A tap beside the panel is easily made.
  if (const std::string text = input->textInput->Text(); !Engine::IsBlank(text))
    _unsent = {_gameData->guid, text, nullptr};
  Object().SetActive(false);
  if (const auto callback = std::exchange(_onHideCallback, {})) callback();
}

Task<> CommentsUI::Reload() {
  const int opening = _opening;
  container->DestroyChildren();
  noCommentsLabel->SetActive(false);
  failedPanel->SetActive(false);
  _commentData.clear();
  const bool hasAuthor = !_gameData->userId.empty();
  const Task<UserData> authorSearch =
      hasAuthor ? _userDataCache->GetData(_gameData->userId) : Engine::FinishedTask(UserData());
  const auto reading = CommentsDb::GetComments(_gameData->guid, _userDataCache);
  const std::vector<CommentData> comments = co_await reading;
  const UserData author = co_await authorSearch;
  if (opening != _opening) co_return;
  std::vector<UserData> known;
  for (const CommentData& comment : comments) known.push_back(comment.userData.value_or(UserData()));
  known.push_back(author);
  input->SetMentionsPool(known);
  // One may have been sent meanwhile.
  for (const CommentData& comment : comments) AddRow(comment, false);
  _commentData.insert(_commentData.end(), comments.begin(), comments.end());
  FinishRendering();
}

CommentElement& CommentsUI::AddRow(const CommentData& comment, bool onTop) {
  auto& row = commentPrefab->Instantiate<CommentElement>(container.Get());
  if (onTop) row.Object().SetSiblingIndex(0);
  CommentElement::UserAction onUser;
  if (_areUsernamesClickable) onUser = [this](const UserData& user) { OnUsernameClicked(user); };
  row.Init(_gameData->guid, comment, std::move(onUser),
           [this](auto picture) { screenshotViewer->Show(std::move(picture)); });
  return row;
}

void CommentsUI::FinishRendering() { noCommentsLabel->SetActive(_commentData.empty()); }

// Goes on when the player leaves the scene.
static Task<> Store(Engine::Ref<CommentsUI> panel, Engine::Ref<CommentElement> row,
                    std::shared_ptr<GameData> game, CommentData comment,
                    std::shared_ptr<Engine::Texture> picture, std::vector<std::string> mentionedUserIds) {
  const Task<> writing = CommentsDb::AddComment(game->guid, comment);
  const Engine::TaskEnd end{writing.State()};
  co_await end;
  if (writing.HasFailed()) {
    --game->commentsCount;
    if (row) row->Object().Destroy();
    if (panel) panel->TakeBack(game->guid, comment, picture);
  }
  co_await writing;
  // The game's page shows how many there are.
  GameDataDbCommon::IncrementGameDataIntegerField(game->guid, "public", "commentsCount").Detach();
  if (picture)
    CommentsDb::UploadScreenshot(game->guid, comment.guid, picture, StateOf<ThumbnailCache>()).Detach();
  CommentsDb::SendMentionNotifications(*game, *comment.userData, mentionedUserIds).Detach();
}

void CommentsUI::OnInputSubmitted(const std::string& text, const std::vector<std::string>& mentionedUserIds) {
  CommentData comment;
  comment.guid = Engine::NewGuid();
  comment.userId = _currentUser->user.guid;
  comment.text = text;
  comment.userData = _currentUser->user;
  comment.hasScreenshot = screenshot->HasScreenshot();
  _commentData.push_back(comment);
  ++_gameData->commentsCount;
  const std::shared_ptr<Engine::Texture> picture = screenshot->Screenshot();
  if (picture) _thumbnailCache->CacheThumbnail(comment.guid, picture);
  screenshot->Clear();
  notSentHint->SetActive(false);
  CommentElement& row = AddRow(comment, true);
  FinishRendering();
  onSubmitted(comment.hasScreenshot);
  Store(this, &row, _gameData, comment, picture, mentionedUserIds).Detach();
}

void CommentsUI::TakeBack(const std::string& gameGuid, const CommentData& comment,
                          std::shared_ptr<Engine::Texture> picture) {
  std::erase_if(_commentData, [&](const CommentData& each) { return each.guid == comment.guid; });
  _unsent = {gameGuid, comment.text, std::move(picture), true};
  if (!Object().IsActive()) return;
  FinishRendering();
  ShowUnsent();
}

void CommentsUI::ShowUnsent() {
  if (!_unsent || _unsent->gameGuid != _gameData->guid) return;
  const Unsent unsent = *std::exchange(_unsent, std::nullopt);
  input->PutBack(unsent.text);
  if (unsent.picture) screenshot->SetTexture(unsent.picture);
  notSentHint->SetActive(unsent.hasFailed);
}

void CommentsUI::OnUsernameClicked(const UserData& user) {
  // The row and its data go with the panel.
  const std::string guid = user.guid;
  Hide();
  _userProfileData->SetUserID(guid);
  onUserClicked(_gameData);
}

}  // namespace Kelbo
