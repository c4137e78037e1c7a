#pragma once

#include "Database/ThumbnailUtils.h"
#include "Foundation/Cache.h"
#include "Storage/UserData.h"

// Other players, whom many screens show again and again.
namespace Kelbo {

class UserDataCache : public ScriptableCache<UserData> {
 protected:
  Engine::Task<UserData> Fetch(std::string userId) override;
};

class UserThumbnailCache : public ScriptableCache<TexturePointer> {
 protected:
  Engine::Task<TexturePointer> Fetch(std::string userId) override;
};

// Once the player allowed notifications.
namespace NotificationsHelper {
// Tells others how to reach this device.
Engine::Task<> UpdateNotificationsToken();
Engine::Task<> SubscribeToTopics();
}  // namespace NotificationsHelper

}  // namespace Kelbo
