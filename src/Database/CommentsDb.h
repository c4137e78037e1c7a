#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "Database/ThumbnailUtils.h"
#include "Engine/Core/Value.h"
#include "Storage/UserData.h"

namespace Kelbo {

struct GameData;
class ThumbnailCache;
class UserDataCache;
class WriteOnlyTransaction;

// What only the cloud itself may do. A failure is logged and gives null, but that of
// deleting a game fails the task.
namespace Functions {
Engine::Task<> DeleteGame(std::string collection, std::string guid);
Engine::Task<> DeleteKit(std::string guid);
Engine::Task<> NotifyMention(GameData game, UserData mentionedByUser, std::string mentioneeUserId);
Engine::Task<Engine::Value> CallFunction(Engine::Value parameters, std::string name);
}  // namespace Functions

namespace CommentsDb {
// Newest first, each with its author; without banned ones.
Engine::Task<std::vector<CommentData>> GetComments(std::string gameGuid,
                                                   std::shared_ptr<UserDataCache> userDataCache);
Engine::Task<> AddComment(std::string gameGuid, CommentData commentData);
// The picture can be seen at once.
Engine::Task<> UploadScreenshot(std::string gameGuid, std::string commentGuid, TexturePointer texture,
                                std::shared_ptr<ThumbnailCache> thumbnailCache);
Engine::Task<> SendMentionNotifications(const GameData& game, const UserData& mentionedByUser,
                                        const std::vector<std::string>& mentionedUserIds);
}  // namespace CommentsDb

// Invites open a shared draft to whoever types their code.
namespace InviteDatabase {
InviteData CreateInvite(std::string gameGuid);
void SaveInvite(WriteOnlyTransaction& transaction, const InviteData& inviteData, const std::string& id);
void DeleteInvite(WriteOnlyTransaction& transaction, const std::string& inviteCode);
// None for a code that leads nowhere, whatever was typed.
Engine::Task<std::optional<InviteData>> RetrieveInviteData(std::string inviteCode);
}  // namespace InviteDatabase

}  // namespace Kelbo
