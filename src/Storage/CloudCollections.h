#pragma once

#include <string_view>

#include "Foundation/IDataProvider.h"

// Where everything lies in the document database and in the file store, but for the progress of
// the catching game (`Catch/SaveLoad/HostedPlayerSave.cpp`).
namespace Kelbo {

namespace CloudCollections {
using Name = std::string_view;

inline constexpr Name UserCollection = "users";
inline constexpr Name PlayedGamesCollection = "games";  // below a user
inline constexpr Name ContactsCollection = "emails";
inline constexpr Name InviteCollection = "invites";
inline constexpr Name AppCollection = "app";

// Games: what players edit, what they published, and what new games start from.
inline constexpr Name DraftCollection = "drafts";
inline constexpr Name PublicCollection = "public";
inline constexpr Name TemplateCollection = "templates";

// Below a game; entities, rules, parameter types and models also below a kit.
inline constexpr Name EntityCollection = "entities";
inline constexpr Name RoomCollection = "rooms";
inline constexpr Name LevelCollection = "levels";
inline constexpr Name ViewCollection = "views";
inline constexpr Name ViewGuid = "View";  // the only document there
inline constexpr Name RulesCollection = "rules";
inline constexpr Name ParameterTypeCollection = "parameterTypes";
inline constexpr Name ModelsCollection = "models";  // also the library of all players' models
inline constexpr Name QuestsCollection = "quests";

inline constexpr Name KitsCollection = "kits";
inline constexpr Name BlocksCollection = "blocks";
inline constexpr Name SpritesCollection = "sprites";
inline constexpr Name CommentsCollection = "comments";      // a document for each game
inline constexpr Name GameCommentsCollection = "comments";  // below it

// Left over from older versions; only maintenance visits them.
inline constexpr Name GameDataCollection = "gameData";
inline constexpr Name HashtagCollection = "hashtags";
}  // namespace CloudCollections

// Folders of the file store, below its root.
namespace CloudStoragePaths {
using Path = std::string_view;

inline constexpr Path EntityThumbnailEntityUrl = "thumbnails/entities/";
inline constexpr Path EntityThumbnailRoomUrl = "thumbnails/rooms/";
inline constexpr Path EntityThumbnailGameUrl = "thumbnails/games/";
inline constexpr Path EntityThumbnailDraftUrl = "thumbnails/drafts/";
inline constexpr Path EntityThumbnailCommentUrl = "thumbnails/comments/";
inline constexpr Path EntityThumbnailModelUrl = "thumbnails/models/";
inline constexpr Path GameBoxArtUrl = "thumbnails/boxart/";
inline constexpr Path UserProfileUrl = "images/user_profiles/";
inline constexpr Path BlockTextureUrl = "blocktextures/";
inline constexpr Path SpriteTextureUrl = "sprites/";

// Throws ArgumentError for a kind that has no folder.
Path GetThumbnailStorageUrl(ThumbnailType type);
}  // namespace CloudStoragePaths

namespace CloudTopics {
inline constexpr std::string_view GameReleaseTopic = "gameRelease";
}

}  // namespace Kelbo
