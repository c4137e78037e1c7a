/*
 * Handles comments, invites and calls to cloud functions. Comments are read from and written to
 * the document store, while deletions, mention notices and the opening of invites go through
 * Services::Functions. CallFunction turns a failure into a logged null; Delete and
 * RetrieveInviteData call the service themselves, so that a failure reaches whoever awaits them.
 * Saving or deleting an invite only adds to the caller's transaction.
 */
#include "Database/CommentsDb.h"

#include "Database/DatabaseInternal.h"
#include "Database/ThumbnailCache.h"
#include "Database/UserCaches.h"
#include "Database/WriteOnlyTransaction.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Foundation/TextUtils.h"
#include "Services/Functions.h"
#include "Storage/CloudCollections.h"
#include "Storage/GameData.h"

namespace Kelbo {

using Engine::Task;
using Engine::Value;
using Services::StorePath;

// Both the start of the call and the wait lie within the try, so either failure leaves the answer
// null. A caller cannot tell that from a function that returned null.
Task<Value> Functions::CallFunction(Value parameters, std::string name) {
  Value answer;
  try {
    const Task<Value> call =
        Engine::App::Current().System<Services::Functions>().Call(std::move(name), std::move(parameters));
    answer = co_await call;
  } catch (const Engine::Error& error) {
    Engine::Log::Exception(error);
  }
  co_return answer;
}

// What follows a deletion must not happen after a failure.
static Task<> Delete(Value::Map parameters, std::string name) {
  const Task<Value> call =
      Engine::App::Current().System<Services::Functions>().Call(std::move(name), std::move(parameters));
  co_await call;
}

Task<> Functions::DeleteGame(std::string collection, std::string guid) {
  return Delete(Value::Map({{"collection", std::move(collection)}, {"gameId", std::move(guid)}}),
                "deleteGame");
}

Task<> Functions::DeleteKit(std::string guid) {
  return Delete(Value::Map({{"collection", CloudCollections::KitsCollection}, {"kitId", std::move(guid)}}),
                "deleteKit");
}

Task<> Functions::NotifyMention(GameData game, UserData mentionedByUser, std::string mentioneeUserId) {
  const Task<Value> call = CallFunction(Value::Map({{"userId", std::move(mentioneeUserId)},
                                                    {"gameId", game.guid},
                                                    {"gameDescription", game.description},
                                                    {"mentionedBy", mentionedByUser.username}}),
                                        "notifyMention");
  co_await call;
}

// Collection, game document, collection below it: each game keeps its comments apart. Adding a
// comment's guid gives the path of that one comment.
static StorePath CommentsOf(const std::string& gameGuid) {
  return {CloudCollections::CommentsCollection, gameGuid, CloudCollections::GameCommentsCollection};
}

// The newest ones; nobody reads on for so long.
constexpr int MostComments = 500;

Task<std::vector<CommentData>> CommentsDb::GetComments(std::string gameGuid,
                                                       std::shared_ptr<UserDataCache> userDataCache) {
  Services::Query query(CommentsOf(gameGuid));
  // The query itself leaves out banned comments, so they do not use up the limit.
  query.Where(std::string(CommentData::IsBannedFieldName), false)
      .OrderBy(std::string(CommentData::PublishedAtFieldName), true)
      .Limit(MostComments);
  const auto read = DatabaseInternal::Store().Get(std::move(query));
  const auto documents = co_await read;
  auto comments = TrafficStats::ConvertAndRecord<CommentData>(documents);
  std::vector<Task<UserData>> authors;
  // All authors are asked for before the first wait, so the lookups can overlap. authors[i]
  // belongs to comments[i], so neither list may be reordered before the results are copied.
  for (const CommentData& comment : comments) authors.push_back(userDataCache->GetData(comment.userId));
  const Task<> all = Engine::WhenAll(authors);
  co_await all;
  for (size_t i = 0; i < comments.size(); ++i) comments[i].userData = authors[i].Result();
  co_return comments;
}

// The comment's own guid names the document, so storing the same comment again writes to the same
// place instead of adding a second one.
Task<> CommentsDb::AddComment(std::string gameGuid, CommentData commentData) {
  const Task<> write =
      TrafficStats::SetAsyncAndRecord(CommentsOf(gameGuid) / commentData.guid, ToDocument(commentData));
  co_await write;
}

Task<> CommentsDb::UploadScreenshot(std::string gameGuid, std::string commentGuid, TexturePointer texture,
                                    std::shared_ptr<ThumbnailCache> thumbnailCache) {
  // Has to come before the upload call, which moves commentGuid away.
  thumbnailCache->CacheThumbnail(commentGuid, texture);
  return ThumbnailUtils::Upload(texture, ThumbnailType::Comment, std::move(gameGuid), std::move(commentGuid));
}

// Starts one call per entry, so an ID listed twice is notified twice. The references are needed
// only until this returns, as NotifyMention takes copies. Errors are logged in CallFunction, so
// one failed notice does not fail the rest.
Task<> CommentsDb::SendMentionNotifications(const GameData& game, const UserData& mentionedByUser,
                                            const std::vector<std::string>& mentionedUserIds) {
  std::vector<Task<>> calls;
  for (const std::string& id : mentionedUserIds)
    calls.push_back(Functions::NotifyMention(game, mentionedByUser, id));
  return Engine::WhenAll(calls);
}

InviteData InviteDatabase::CreateInvite(std::string gameGuid) {
  InviteData invite;
  invite.gameGuid = std::move(gameGuid);
  return invite;
}

void InviteDatabase::SaveInvite(WriteOnlyTransaction& transaction, const InviteData& inviteData,
                                const std::string& id) {
  transaction.Set({CloudCollections::InviteCollection, id}, inviteData);
}

void InviteDatabase::DeleteInvite(WriteOnlyTransaction& transaction, const std::string& inviteCode) {
  transaction.Delete({CloudCollections::InviteCollection, inviteCode});
}

Task<std::optional<InviteData>> InviteDatabase::RetrieveInviteData(std::string inviteCode) {
  StorePath path;
  try {
    // Typed text may not form a valid path; that is answered like an unknown code, before the
    // service is called.
    path = StorePath{CloudCollections::InviteCollection, inviteCode};
  } catch (const Engine::ArgumentError&) {
    co_return std::nullopt;
  }
  // Not read directly: the service notes who knows the code, and lets them edit the draft.
  Value parameters = Value::Map({{"code", inviteCode}});
  const Task<Value> opening =
      Engine::App::Current().System<Services::Functions>().Call("openInvite", std::move(parameters));
  const Value answer = co_await opening;
  if (answer.IsNull()) co_return std::nullopt;
  // Wrapped as a snapshot, the answer is converted and counted like a document that was read.
  const Services::DocumentSnapshot document(path, std::make_shared<const Value>(answer));
  auto invite = TrafficStats::ConvertAndRecord<InviteData>(document);
  if (invite) {
    // Worked out from the game's guid, not taken from what was typed.
    invite->id = CodeGenerator::GenerateInviteCode(invite->gameGuid);
    invite->isPublished = answer.Find("isPublished") != nullptr;
  }
  co_return invite;
}

}  // namespace Kelbo
