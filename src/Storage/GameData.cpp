/*
 * Describes the stored fields of a game document and offers two ways to fill one: from a document,
 * field by field, and from another game. Both work on single fields, so a new member needs a line
 * in Describe to be stored, and one in ReadFrom if it belongs to how a game presents itself.
 */
#include "Storage/GameData.h"

#include "Engine/Core/Log.h"

namespace Kelbo {

// Raising currentVersion to 16 without adding 16 at the end of supportedVersions stops the build
// here.
static_assert(GameData::supportedVersions[std::size(GameData::supportedVersions) - 1] ==
                  GameData::currentVersion,
              "New games would be in no list.");

void GameData::Describe(Engine::Fields<GameData>& f) {
  f.Field("version", &GameData::version)
      .Field("guid", &GameData::guid)
      .Field("originGuid", &GameData::originGuid)
      .Field("userId", &GameData::userId)
      .Field("title", &GameData::title)
      .Field("description", &GameData::description)
      .Field("teaser", &GameData::teaser)
      .Field("createdAt", &GameData::createdAt)
      .Field("publishedAt", &GameData::publishedAt)
      .Field("isPublished", &GameData::isPublished)
      .Field("isBanned", &GameData::isBanned)
      .Field("isShared", &GameData::isShared)
      .Field("isEditorPick", &GameData::isEditorPick)
      .Field("commentsCount", &GameData::commentsCount)
      .Field("replayCount", &GameData::replayCount)
      .Field("shareCount", &GameData::shareCount)
      .Field("playCount", &GameData::playCount)
      .Field("blocks", &GameData::blocks)
      .Field("sprites", &GameData::sprites)
      .Field("menuButtons", &GameData::menuButtons)
      .Field("color", &GameData::color)
      .Field("isMended", &GameData::isMended)
      .CopyOnly("thumbnailUrl", &GameData::thumbnailUrl);
}

// Walks the field table that Describe fills and reads each entry by itself, so one error costs one
// field. A field the document lacks keeps its default too: without a version the game counts as
// 15.
GameData GameData::ReadSound(const Engine::Value& document, std::string_view guid) {
  GameData game;
  for (const Engine::FieldEntry& field : Engine::FieldTable::Of<GameData>().Entries()) {
    const Engine::Value* stored = field.IsStored() ? document.Find(field.name) : nullptr;
    if (stored) try {
        field.Read(&game, *stored, Engine::FieldContext());
      } catch (const Engine::Error& error) {
        Engine::Log::Exception(error);
      }
  }
  // Comes after the loop so that the caller's guid wins over whatever the document holds.
  game.guid = guid;
  return game;
}

// Identity, owner, version, times, flags such as isPublished, and counters stay those of this
// game.
void GameData::ReadFrom(const GameData& other) {
  title = other.title;
  description = other.description;
  teaser = other.teaser;
  color = other.color;
  blocks = other.blocks;
  sprites = other.sprites;
  menuButtons = other.menuButtons;
  isMended = other.isMended;
}

}  // namespace Kelbo
