/*
 * Keeps whole games as files in the data folder, with a subfolder for each sort of content and the
 * game's guid as the name below it. Records are JSON texts and pictures are PNG files. Write
 * replaces all that is kept of a game, and the getters each load one part of it by guid. Single
 * files that are absent give null. Both directions build their paths with the same helpers, so a
 * change to a folder name or an ending must reach both.
 */
#include "Storage/GameLibrary.h"

#include "Database/GameDataLoader.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Files.h"
#include "Engine/Core/Json.h"
#include "Engine/Core/Paths.h"
#include "Engine/Rendering/ImageFile.h"
#include "Runtime/LevelBase.h"
#include "Storage/GameData.h"

namespace Kelbo {

using Engine::Files;
using Engine::Value;

namespace {

// The ending is also the filter when a folder is listed, so files with another ending are passed
// over.
constexpr const char* DocumentEnding = ".txt";
constexpr const char* PictureEnding = ".png";

// What belongs to one game has a folder of its own in each of these.
constexpr const char* GamesOwnFolders[] = {"Quests", "Blocks", "Sprites", "SpriteTextures"};

// Names come from links and stored games.
std::string PathOf(const std::string& root, const char* folder, const std::string& name) {
  // Reading and writing both come through here, so a guid that SafeName alters still leads to the
  // same file.
  return root + "/" + folder + "/" + Files::SafeName(name);
}

Value ReadDocument(const std::string& path) { return Engine::Json::Parse(Files::ReadText(path)); }
void WriteDocument(const std::string& path, const Value& document, bool isIndented = true) {
  Files::WriteText(path + DocumentEnding, Engine::Json::Write(document, isIndented) + "\n");
}

// Nothing is caught here: a record that throws ends the reading of the whole list.
template <class T>
std::vector<T> ReadAll(const std::string& folder) {
  std::vector<T> records;
  for (const std::string& path : Files::List(folder, DocumentEnding))
    Engine::FromValue(records.emplace_back(), ReadDocument(path));
  return records;
}
// The file is named by the record's guid, so records of one folder need guids that differ.
template <class T>
void WriteAll(const std::string& folder, const std::vector<T>& records) {
  for (const T& record : records)
    WriteDocument(folder + "/" + Files::SafeName(record.guid), Engine::ToValue(record));
}

// A picture file has no field for a name, so the texture is named after the file:
// "/a/Blocks/wall.png" gives "wall". A name that SafeName changed on saving therefore comes back
// changed.
std::shared_ptr<Engine::Texture> LoadTexture(const std::string& path) {
  auto texture = Engine::ImageFile::Load(path);
  const size_t start = path.rfind('/') + 1;
  texture->name = path.substr(start, path.rfind('.') - start);
  return texture;
}
GameLibrary::Textures LoadTextures(const std::string& folder) {
  GameLibrary::Textures textures;
  for (const std::string& path : Files::List(folder, PictureEnding)) textures.push_back(LoadTexture(path));
  return textures;
}
void SaveTextures(const std::string& folder, const GameLibrary::Textures& textures) {
  for (const auto& texture : textures)
    Engine::ImageFile::SavePng(*texture, folder + "/" + Files::SafeName(texture->name) + PictureEnding);
}

}  // namespace

// Needs a current App, whose assets supply the level types that GetGameDataStore converts levels
// with.
GameLibrary::GameLibrary()
    : folder(Engine::Paths::DataFolder() + "/GameLibrary"),
      _levelTypes(Engine::App::Current().assets.Get<LevelTypeCollection>()) {}

std::shared_ptr<GameData> GameLibrary::GetGameData(const std::string& gameGuid) const {
  const std::string path = PathOf(folder, "GameData", gameGuid) + DocumentEnding;
  if (!Files::Exists(path)) return nullptr;
  auto game = std::make_shared<GameData>();
  Engine::FromValue(*game, ReadDocument(path));
  return game;
}

std::shared_ptr<const GameDataStore> GameLibrary::GetGameDataStore(const std::string& gameGuid) const {
  const std::string path = PathOf(folder, "GameDataStore", gameGuid) + DocumentEnding;
  if (!Files::Exists(path)) return nullptr;
  // Has to stay a named variable, because levels below points into it.
  const Value document = ReadDocument(path);
  auto content = std::make_shared<GameDataStore>();
  Engine::FromValue(*content, document);
  // Each kind of level has a record of its own.
  if (const Value* levels = document.Find("levels"))
    for (auto& level : ConvertLevels(levels->AsList(), *_levelTypes))
      content->levels.push_back(std::move(level));
  return content;
}

std::shared_ptr<Engine::Texture> GameLibrary::GetBoxArt(const std::string& gameGuid) const {
  const std::string path = PathOf(folder, "BoxArt", gameGuid) + PictureEnding;
  return Files::Exists(path) ? LoadTexture(path) : nullptr;
}

std::vector<QuestData> GameLibrary::GetQuests(const std::string& gameGuid) const {
  return ReadAll<QuestData>(PathOf(folder, "Quests", gameGuid));
}
GameLibrary::Textures GameLibrary::GetBlocks(const std::string& gameGuid) const {
  return LoadTextures(PathOf(folder, "Blocks", gameGuid));
}
std::vector<CustomSpriteData> GameLibrary::GetSprites(const std::string& gameGuid) const {
  return ReadAll<CustomSpriteData>(PathOf(folder, "Sprites", gameGuid));
}
GameLibrary::Textures GameLibrary::GetSpriteTextures(const std::string& gameGuid) const {
  return LoadTextures(PathOf(folder, "SpriteTextures", gameGuid));
}

// The game and its content must be set, as both are used without a check; only the box art may be
// null.
void GameLibrary::Write(const PackedGame& packed) const {
  const std::string& guid = packed.game->guid;
  // Lists are read back by listing their folders, so a quest or block that the new version of the
  // game dropped would reappear if its file stayed.
  for (const char* own : GamesOwnFolders) Files::Delete(PathOf(folder, own, guid));
  WriteAll(PathOf(folder, "Quests", guid), packed.quests);
  SaveTextures(PathOf(folder, "Blocks", guid), packed.blocks);
  WriteAll(PathOf(folder, "Sprites", guid), packed.sprites);
  SaveTextures(PathOf(folder, "SpriteTextures", guid), packed.spriteTextures);

  const std::string boxArt = PathOf(folder, "BoxArt", guid) + PictureEnding;
  // A game without box art must not go on showing the picture of an earlier write.
  if (packed.boxArt)
    Engine::ImageFile::SavePng(*packed.boxArt, boxArt);
  else
    Files::Delete(boxArt);

  Value content = Engine::ToValue(*packed.content);
  Value::List levels;
  // Each level writes itself, so that the fields of its own kind are kept; GetGameDataStore turns
  // them back with ConvertLevels.
  for (const auto& level : packed.content->levels) levels.push_back(level->ToDocument());
  // Set after ToValue, so that this list is the one stored under the key.
  content["levels"] = std::move(levels);
  // Levels have thousands of blocks.
  WriteDocument(PathOf(folder, "GameDataStore", guid), content, false);
  // Last: a game counts as there when it has this.
  WriteDocument(PathOf(folder, "GameData", guid), Engine::ToValue(*packed.game));
}

}  // namespace Kelbo
