#include "Widgets/UserPictures.h"

#include "Database/UserDataDb.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"
#include "Engine/Rendering/Sprite.h"
#include "Storage/GameData.h"
#include "Widgets/HomeState.h"
#include "Widgets/LoadingUI.h"
#include "Widgets/Thumbnail.h"

namespace Kelbo {

using Engine::Task;

void GameThumbnail::Initialize(std::shared_ptr<GameData> game, ClickAction clickAction) {
  _gameData = std::move(game);
  _clickAction = std::move(clickAction);
  thumbnail->SetData(ThumbnailType::Game, *_gameData);
}

void GameThumbnail::OnClicked() const {
  if (_clickAction) _clickAction(_gameData);
}

// ---- The profile's picture

void UserProfileImage::OnEnabled() {
  if (_userID != profileData->UserId()) LoadImage(profileData->UserId()).Detach();
}

Task<> UserProfileImage::LoadImage(std::string userId) {
  const LoadingBlock block = loadingUI->CreateLoadingBlock("Loading");
  _userID = userId;
  image->texture = defaultProfileSprite ? defaultProfileSprite->texture : nullptr;
  const Task<TexturePointer> search = UserPictureLoader::GetUserImage(userId);
  const TexturePointer texture = co_await search;
  if (!texture || userId != _userID) co_return;
  image->texture = texture;
  image->CropToFill();  // photographs are seldom square
}

// ---- Authors

std::shared_ptr<Engine::Sprite> UserProfileThumbnail::GetSprite() const { return image->sprite; }

void UserProfileThumbnail::SetData(std::shared_ptr<GameData> game) {
  _gameData = std::move(game);
  Load(_gameData->userId).Detach();
}

void UserProfileThumbnail::Clear() {
  image->sprite = defaultProfileSprite;
  usernameText->SetText("");
}

Task<> UserProfileThumbnail::Load(std::string authorId) {
  Clear();
  const Task<UserData> search = userDataCache->GetData(authorId);
  const Task<TexturePointer> picture = userThumbnailCache->GetData(authorId);
  const UserData user = co_await search;
  const TexturePointer texture = co_await picture;
  if (_gameData->userId != user.guid) co_return;
  DisplayUsername(user.username);
  if (Engine::Shown(texture)) image->sprite = std::make_shared<Engine::Sprite>(texture);
}

void UserProfileThumbnail::OnClicked() const {
  if (_gameData) userProfileData->SetUserID(_gameData->userId);
}

void UserProfileThumbnail::DisplayUsername(const std::string& username) {
  usernameText->SetText(TruncateWalletAddress(username));
}

std::string UserProfileThumbnail::TruncateWalletAddress(const std::string& name) {
  if (name.size() != 42 || !name.starts_with("0x")) return name;
  return name.substr(0, 6) + ".." + name.substr(38);
}

// ---- Names

void UserProfileUsername::OnEnabled() {
  if (_userId != profileData->UserId()) Load(profileData->UserId()).Detach();
}

Task<> UserProfileUsername::Load(std::string userId) {
  _userId = userId;
  usernameText->SetText("");
  const auto search = UserDataDb::GetUserData(userId);
  const UserData user = co_await search;
  if (userId != _userId) co_return;
  usernameText->SetText(user.username);
  if (user.guid.empty()) _userId.clear();  // maybe the next time
}

}  // namespace Kelbo
