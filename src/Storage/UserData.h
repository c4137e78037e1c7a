/*
 * Plain records for users, their comments and invites, and for games and quests with a player's
 * progress in them. Each has a static Describe that lists its fields to Engine::Fields, and member
 * defaults that give a new record its starting state. Users and games are referred to by string
 * ids; only a comment can also hold a copy of its user. Records that need a version either derive
 * from VersionedData or declare their own.
 */
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "Storage/VersionedData.h"

namespace Kelbo {

// Has to stay above CommentData, which holds one by value in a std::optional and so needs the
// complete type.
struct UserData {
  static constexpr std::string_view usernameFieldName = "username";
  static constexpr std::string_view anonymousUserName = "anonymous";
  static void Describe(Engine::Fields<UserData>& f);

  int version = 1;
  std::string username;
  std::string guid;
  std::string notificationToken;
  bool isBanned = false;
  bool isAdmin = false;
  int playCount = 0;
  std::vector<std::string> gameQueue;
  Engine::DateTime registeredAt;
};

// What the app asks before it starts; only read.
struct AppData {
  static void Describe(Engine::Fields<AppData>& f);
  // Starts at 0, unlike the 1 of a new versioned document.
  int version = 0;
  bool isBlocked = false;
  std::string iosLink;
  std::string androidLink;
};

struct UserContactData {
  static void Describe(Engine::Fields<UserContactData>& f);
  std::string email;
  std::string guid;
  Engine::DateTime createdAt;
};

// userId is the link to the author; userData stays empty until someone fills it in.
struct CommentData {
  static constexpr std::string_view PublishedAtFieldName = "publishedAt";
  static constexpr std::string_view IsBannedFieldName = "isBanned";
  static void Describe(Engine::Fields<CommentData>& f);

  std::string guid;
  Engine::DateTime publishedAt;
  std::string userId;
  std::string text;
  bool hasScreenshot = false;
  bool isBanned = false;
  std::optional<UserData> userData;  // only in memory
};

struct InviteData {
  static void Describe(Engine::Fields<InviteData>& f);
  std::string id;  // the document's id, never stored in it: the invite code
  std::string gameGuid;
  std::string userName;
  Engine::DateTime expires;
  std::vector<std::string> accountAddresses;
  bool isPublished = false;  // only in memory: the game is out, and the code opens nothing any more
};

// The games that everybody is offered.
struct GameQueue : VersionedData {
  static void Describe(Engine::Fields<GameQueue>& f);
  int index = 0;
  std::vector<std::string> list;
  std::string releaseTimeUTC;
};

struct QuestProgressData : VersionedData {
  static void Describe(Engine::Fields<QuestProgressData>& f);
  std::string guid;
  float progress = 0;
  // A flag of its own: changing progress does not set it.
  bool completed = false;
};

struct PlayedGameData : VersionedData {
  static void Describe(Engine::Fields<PlayedGameData>& f);
  std::string guid;
  std::string tier;
  Engine::DateTime collectedOn;
  std::vector<QuestProgressData> progress;
};

// The order fixes the numbers, Low being 0 and High 2, so a name put in between shifts those after
// it.
enum class QuestDifficulty { Low, Medium, High };
enum class QuestCondition { LessThanOrEqual, GreaterThanOrEqual, Equal };

struct QuestData : VersionedData {
  static void Describe(Engine::Fields<QuestData>& f);
  std::string guid;
  std::string name;
  std::string icon;
  float target = 0;
  std::string flavour;
  QuestDifficulty difficulty = QuestDifficulty::Low;
  bool isCumulative = false;
  bool isFlash = false;
  std::string suffix;
  std::string prefix;
  QuestCondition condition = QuestCondition::LessThanOrEqual;
};

}  // namespace Kelbo
