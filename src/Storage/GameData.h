#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "Storage/VersionedData.h"

namespace Kelbo {

// The game document: "drafts" holds the editable copy, "public" the published one.
struct GameData {
  static constexpr int currentVersion = 15;
  // Lists and feeds show only games of these versions.
  static constexpr int supportedVersions[] = {14, 15};
  static constexpr std::string_view createdAtFieldName = "createdAt";
  static constexpr std::string_view publishedAtFieldName = "publishedAt";
  static constexpr std::string_view sharesCountFieldName = "shareCount";
  static constexpr std::string_view userIdFieldName = "userId";

  static void Describe(Engine::Fields<GameData>& f);
  // A field that cannot be read is logged and keeps its default, so that the game opens all the same.
  static GameData ReadSound(const Engine::Value& document, std::string_view guid);

  int version = currentVersion;
  std::string guid;
  std::string originGuid;
  std::string userId;
  std::string title;
  std::string description;
  std::string teaser;
  Engine::DateTime createdAt;
  Engine::DateTime publishedAt;
  bool isPublished = false;
  bool isBanned = false;
  bool isShared = false;
  bool isEditorPick = false;
  int commentsCount = 0;
  int replayCount = 0;
  int64_t shareCount = 0;
  int64_t playCount = 0;
  std::vector<std::string> blocks;
  std::vector<std::string> sprites;
  std::vector<std::string> menuButtons;
  std::string color;
  // Whether the editor has put right what its older versions did wrong in drafts. What is so from
  // then on was chosen by the maker.
  bool isMended = false;
  std::string thumbnailUrl;  // only in memory

  // Takes over how the other game presents itself, not what it is.
  void ReadFrom(const GameData& other);
};

}  // namespace Kelbo
