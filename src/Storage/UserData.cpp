#include "Storage/UserData.h"

namespace Kelbo {

void UserData::Describe(Engine::Fields<UserData>& f) {
  f.Field("version", &UserData::version)
      .Field("username", &UserData::username)
      .Field("guid", &UserData::guid)
      .Field("notificationToken", &UserData::notificationToken)
      .Field("isBanned", &UserData::isBanned)
      .Field("isAdmin", &UserData::isAdmin)
      .Field("playCount", &UserData::playCount)
      .Field("gameQueue", &UserData::gameQueue)
      .ServerTime("registeredAt", &UserData::registeredAt);
}

void AppData::Describe(Engine::Fields<AppData>& f) {
  f.Field("version", &AppData::version)
      .Field("isBlocked", &AppData::isBlocked)
      .Field("iosLink", &AppData::iosLink)
      .Field("androidLink", &AppData::androidLink);
}

void UserContactData::Describe(Engine::Fields<UserContactData>& f) {
  f.Field("email", &UserContactData::email)
      .Field("guid", &UserContactData::guid)
      .ServerTime("createdAt", &UserContactData::createdAt);
}

void CommentData::Describe(Engine::Fields<CommentData>& f) {
  f.Field("guid", &CommentData::guid)
      .ServerTime("publishedAt", &CommentData::publishedAt)
      .Field("userId", &CommentData::userId)
      .Field("text", &CommentData::text)
      .Field("hasScreenshot", &CommentData::hasScreenshot)
      .Field("isBanned", &CommentData::isBanned)
      .CopyOnly("userData", &CommentData::userData);
}

void InviteData::Describe(Engine::Fields<InviteData>& f) {
  f.CopyOnly("id", &InviteData::id)
      .Field("gameGuid", &InviteData::gameGuid)
      .Field("userName", &InviteData::userName)
      .Field("expires", &InviteData::expires)
      .Field("accountAddresses", &InviteData::accountAddresses)
      .CopyOnly("isPublished", &InviteData::isPublished);
}

void GameQueue::Describe(Engine::Fields<GameQueue>& f) {
  f.Base<VersionedData>()
      .Field("index", &GameQueue::index)
      .Field("list", &GameQueue::list)
      .Field("releaseTimeUTC", &GameQueue::releaseTimeUTC);
}

void QuestProgressData::Describe(Engine::Fields<QuestProgressData>& f) {
  f.Base<VersionedData>()
      .Field("guid", &QuestProgressData::guid)
      .Field("progress", &QuestProgressData::progress)
      .Field("completed", &QuestProgressData::completed);
}

void PlayedGameData::Describe(Engine::Fields<PlayedGameData>& f) {
  f.Base<VersionedData>()
      .Field("guid", &PlayedGameData::guid)
      .Field("tier", &PlayedGameData::tier)
      .Field("collectedOn", &PlayedGameData::collectedOn)
      .Field("progress", &PlayedGameData::progress);
}

void QuestData::Describe(Engine::Fields<QuestData>& f) {
  f.Base<VersionedData>()
      .Field("guid", &QuestData::guid)
      .Field("name", &QuestData::name)
      .Field("icon", &QuestData::icon)
      .Field("target", &QuestData::target)
      .Field("flavour", &QuestData::flavour)
      .Field("difficulty", &QuestData::difficulty)
      .Field("isCumulative", &QuestData::isCumulative)
      .Field("isFlash", &QuestData::isFlash)
      .Field("suffix", &QuestData::suffix)
      .Field("prefix", &QuestData::prefix)
      .Field("condition", &QuestData::condition);
}

}  // namespace Kelbo
