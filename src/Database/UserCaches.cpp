#include "Database/UserCaches.h"

#include "Database/CurrentUser.h"
#include "Database/UserDataDb.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Services/PushTopics.h"
#include "Storage/CloudCollections.h"

namespace Kelbo {

using Engine::App;
using Engine::Task;

Task<UserData> UserDataCache::Fetch(std::string userId) { return UserDataDb::GetUserData(std::move(userId)); }

Task<TexturePointer> UserThumbnailCache::Fetch(std::string userId) {
  return UserPictureLoader::GetUserThumbnail(std::move(userId));
}

Task<> NotificationsHelper::UpdateNotificationsToken() {
  const Task<std::string> registration = App::Current().System<Services::PushTopics>().GetToken();
  const std::string token = co_await registration;
  const UserData& user = StateOf<CurrentUser>()->user;
  if (token == user.notificationToken) co_return;
  const Task<UserData> update = UserDataDb::UpdateUserNotificationToken(user.guid, token);
  co_await update;
}

Task<> NotificationsHelper::SubscribeToTopics() {
  return App::Current().System<Services::PushTopics>().Subscribe(std::string(CloudTopics::GameReleaseTopic));
}

}  // namespace Kelbo
