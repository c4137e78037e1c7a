#pragma once

#include <functional>
#include <memory>
#include <string>

#include "Database/UserCaches.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class Image;
class Label;
class RawImage;
class Sprite;
}  // namespace Engine

// The pictures of games and players on cards and profiles.
namespace Kelbo {

class LoadingUI;
class Thumbnail;
class UserProfileData;
struct GameData;

class GameThumbnail final : public Engine::Component {
 public:
  using ClickAction = std::function<void(const std::shared_ptr<GameData>&)>;
  Engine::Ref<Thumbnail> thumbnail;

  void Initialize(std::shared_ptr<GameData> game, ClickAction clickAction);
  void OnClicked() const;

 private:
  std::shared_ptr<GameData> _gameData;
  ClickAction _clickAction;
};

// The large picture of the player whose profile is shown.
class UserProfileImage final : public Engine::Component {
 public:
  std::shared_ptr<UserProfileData> profileData;
  Engine::Ref<LoadingUI> loadingUI;
  Engine::Ref<Engine::RawImage> image;
  std::shared_ptr<Engine::Sprite> defaultProfileSprite;

  void OnEnabled() override;

 private:
  Engine::Task<> LoadImage(std::string userId);
  std::string _userID;
};

// The small picture and the name of a game's author.
class UserProfileThumbnail final : public Engine::Component {
 public:
  std::shared_ptr<UserProfileData> userProfileData;
  Engine::Ref<Engine::Image> image;
  Engine::Ref<Engine::Label> usernameText;
  std::shared_ptr<Engine::Sprite> defaultProfileSprite;
  std::shared_ptr<UserDataCache> userDataCache;
  std::shared_ptr<UserThumbnailCache> userThumbnailCache;

  std::shared_ptr<Engine::Sprite> GetSprite() const;
  void SetData(std::shared_ptr<GameData> game);
  void Clear();
  // Its profile is to be shown.
  void OnClicked() const;

  void DisplayUsername(const std::string& username);
  // The first and last letters of a wallet's address; other names as they are.
  static std::string TruncateWalletAddress(const std::string& name);

 private:
  Engine::Task<> Load(std::string authorId);
  std::shared_ptr<GameData> _gameData;
};

class UserProfileUsername final : public Engine::Component {
 public:
  std::shared_ptr<UserProfileData> profileData;
  Engine::Ref<Engine::Label> usernameText;

  void OnEnabled() override;

 private:
  Engine::Task<> Load(std::string userId);
  std::string _userId;
};

}  // namespace Kelbo
