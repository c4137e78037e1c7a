#include "Runtime/GameLibrary.h"

#include <functional>
#include <unordered_set>

#include "Database/FirstGames.h"
#include "Database/GameDataLoader.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Clock.h"
#include "Engine/Core/Files.h"
#include "Engine/Core/Json.h"
#include "Engine/Core/Log.h"
#include "Engine/Core/Paths.h"
#include "Engine/Rendering/ImageFile.h"
#include "Runtime/LevelBase.h"
#include "Storage/CloudCollections.h"
#include "Storage/GameData.h"

namespace Kelbo {

using Engine::Files;
using Engine::Value;

namespace {

constexpr const char* DocumentEnding = ".txt";
constexpr const char* PictureEnding = ".png";

// What belongs to one game has a folder of its own in each of these.
constexpr const char* GamesOwnFolders[] = {"Quests", "Blocks", "Sprites", "SpriteTextures"};

// Names come from links and stored games.
std::string PathOf(const std::string& root, const char* folder, const std::string& name) {
  return root + "/" + folder + "/" + Files::SafeName(name);
}

Value ReadDocument(const std::string& path) { return Engine::Json::Parse(Files::ReadText(path)); }
void WriteDocument(const std::string& path, const Value& document, bool isIndented = true) {
  Files::WriteText(path + DocumentEnding, Engine::Json::Write(document, isIndented) + "\n");
}

// One file that cannot be read is left out: the game opens without its quest or picture.
template <class Read>
void ForEachFile(const std::string& folder, const char* ending, Read read) {
  for (const std::string& path : Files::List(folder, ending)) try {
      read(path);
    } catch (const Engine::Error& error) {
      Engine::Log::Error(path + ": " + error.what());
    }
}

template <class T>
std::vector<T> ReadAll(const std::string& folder) {
  std::vector<T> records;
  ForEachFile(folder, DocumentEnding, [&](const std::string& path) {
    T record;
    Engine::FromValue(record, ReadDocument(path));
    records.push_back(std::move(record));
  });
  return records;
}
template <class T>
void WriteAll(const std::string& folder, const std::vector<T>& records) {
  for (const T& record : records)
    WriteDocument(folder + "/" + Files::SafeName(record.guid), Engine::ToValue(record));
}

// The fields of a stored game's content, and the collections that hold the same in the cloud.
constexpr struct {
  const char* field;
  std::string_view collection;
} Parts[] = {{"rules", CloudCollections::RulesCollection},
             {"entities", CloudCollections::EntityCollection},
             {"models", CloudCollections::ModelsCollection},
             {"worlds", CloudCollections::RoomCollection},
             {"paramTypes", CloudCollections::ParameterTypeCollection},
             {"levels", CloudCollections::LevelCollection},
             {"view", CloudCollections::ViewCollection}};

// Record by record: one that cannot be read is kept, and the others are there. Of several
// with the same GUID the first counts, or a damaged game has the same world a thousand times.
class ContentReader {
 public:
  explicit ContentReader(const Value& document) : _document(document) {}

  template <class T>
  void Read(size_t part, std::vector<T>& records) {
    ForEach(part, [&](const Value& stored) {
      T record;
      Engine::FromValue(record, stored);
      records.push_back(std::move(record));
      return true;
    });
  }
  void ForEach(size_t part, const std::function<bool(const Value&)>& read) {
    const Value* stored = _document.Find(Parts[part].field);
    if (!stored || stored->IsNull()) return;
    const bool isList = stored->GetKind() == Value::Kind::List;
    std::unordered_set<std::string> known;
    for (const Value& record : isList ? stored->AsList() : Value::List{*stored}) try {
        const std::string guid = GuidOf(record);
        if (!guid.empty() && !known.insert(guid).second) continue;
        if (!read(record)) Keep(part, record);
      } catch (const Engine::Error& error) {
        Engine::Log::Exception(error);
        Keep(part, record);
      }
  }

  UnreadRecords unread;

 private:
  // Empty where there is none.
  static std::string GuidOf(const Value& record) {
    const Value* stored = record.Find("guid");
    return stored && stored->GetKind() == Value::Kind::Text ? stored->AsText() : "";
  }
  void Keep(size_t part, const Value& record) {
    const std::string_view collection = Parts[part].collection;
    std::string guid = GuidOf(record);
    if (collection == CloudCollections::ViewCollection) guid = CloudCollections::ViewGuid;
    unread.push_back({std::string(collection), std::move(guid), record});
  }

  const Value& _document;
};

GameDataStore ReadContent(const Value& document, const ILevelDocumentConverterProvider& levelTypes) {
  GameDataStore content;
  ContentReader reader(document);
  reader.Read(0, content.rules);
  reader.Read(1, content.entities);
  reader.Read(2, content.models);
  reader.Read(3, content.worlds);
  reader.Read(4, content.paramTypes);
  // Each kind of level has a record of its own.
  reader.ForEach(5, [&](const Value& stored) {
    std::shared_ptr<LevelData> level = ConvertLevel(stored, levelTypes);
    if (level) content.levels.push_back(level);
    return level != nullptr;
  });
  std::vector<ViewData> views;
  reader.Read(6, views);
  if (!views.empty()) content.view = views[0];
  content.unread = std::move(reader.unread);
  return content;
}

Value WriteContent(const GameDataStore& content) {
  Value document = Engine::ToValue(content);
  Value::List levels;
  for (const auto& level : content.levels) levels.push_back(level->ToDocument());
  document["levels"] = std::move(levels);
  for (const UnreadRecord& record : content.unread)
    for (const auto& part : Parts) {
      if (part.collection != record.part) continue;
      Value& stored = document[part.field];
      if (stored.GetKind() == Value::Kind::List)
        stored.AsList().push_back(record.document);
      else if (!content.view || content.view->instances.empty())
        stored = record.document;
    }
  return document;
}

std::shared_ptr<Engine::Texture> LoadTexture(const std::string& path) {
  auto texture = Engine::ImageFile::Load(path);
  const size_t start = path.rfind('/') + 1;
  texture->name = path.substr(start, path.rfind('.') - start);
  return texture;
}
GameLibrary::Textures LoadTextures(const std::string& folder) {
  GameLibrary::Textures textures;
  ForEachFile(folder, PictureEnding, [&](const std::string& path) { textures.push_back(LoadTexture(path)); });
  return textures;
}
void SaveTextures(const std::string& folder, const GameLibrary::Textures& textures) {
  for (const auto& texture : textures)
    Engine::ImageFile::SavePng(*texture, folder + "/" + Files::SafeName(texture->name) + PictureEnding);
}

}  // namespace

GameLibrary::GameLibrary()
    : folder(Engine::Paths::DataFolder() + "/GameLibrary"),
      _levelTypes(Engine::App::Current().assets.Get<LevelTypeCollection>()) {}

std::shared_ptr<GameData> GameLibrary::GetGameData(const std::string& gameGuid) const {
  const std::string path = PathOf(folder, "GameData", gameGuid) + DocumentEnding;
  if (!Files::Exists(path)) return nullptr;
  return std::make_shared<GameData>(GameData::ReadSound(ReadDocument(path), gameGuid));
}

// The services begin with two equal times; whoever shares the game moves one of them. Anybody can
// share a game under an id that the services lack, so the author counts, too.
Engine::Task<std::shared_ptr<const GameData>> GameLibrary::FindSharedSince(std::string gameGuid,
                                                                           std::string collection) const {
  constexpr double patience = 0.5;
  if (!GetGameData(gameGuid)) co_return nullptr;
  const auto reading = GameDataLoader::RetrieveGameData(gameGuid, collection);
  const Engine::Clock& clock = Engine::App::Current().clock;
  const auto isOver = Engine::Wait::Until([reading, &clock, end = clock.UnscaledTime() + patience] {
    return reading.IsDone() || clock.UnscaledTime() > end;
  });
  co_await isOver;
  if (!reading.IsDone() || reading.HasFailed()) co_return nullptr;
  const std::optional<GameData> shared = reading.Result();
  if (!shared || shared->userId != FirstGames::Author) co_return nullptr;
  if (shared->publishedAt == shared->createdAt) co_return nullptr;
  co_return std::make_shared<const GameData>(*shared);
}

std::shared_ptr<const GameDataStore> GameLibrary::GetGameDataStore(const std::string& gameGuid) const {
  const std::string path = PathOf(folder, "GameDataStore", gameGuid) + DocumentEnding;
  if (!Files::Exists(path)) return nullptr;
  return std::make_shared<const GameDataStore>(ReadContent(ReadDocument(path), *_levelTypes));
}

std::shared_ptr<Engine::Texture> GameLibrary::GetBoxArt(const std::string& gameGuid) const {
  const std::string path = PathOf(folder, "BoxArt", gameGuid) + PictureEnding;
  return Files::Exists(path) ? LoadTexture(path) : nullptr;
}

std::shared_ptr<Engine::Texture> GameLibrary::GetPicture(const std::string& gameGuid) const {
  const std::string path = PathOf(folder, "Pictures", gameGuid) + ".jpg";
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

void GameLibrary::Write(const PackedGame& packed) const {
  const std::string& guid = packed.game->guid;
  for (const char* own : GamesOwnFolders) Files::Delete(PathOf(folder, own, guid));
  WriteAll(PathOf(folder, "Quests", guid), packed.quests);
  SaveTextures(PathOf(folder, "Blocks", guid), packed.blocks);
  WriteAll(PathOf(folder, "Sprites", guid), packed.sprites);
  SaveTextures(PathOf(folder, "SpriteTextures", guid), packed.spriteTextures);

  const std::string boxArt = PathOf(folder, "BoxArt", guid) + PictureEnding;
  if (packed.boxArt)
    Engine::ImageFile::SavePng(*packed.boxArt, boxArt);
  else
    Files::Delete(boxArt);

  // Levels have thousands of blocks.
  WriteDocument(PathOf(folder, "GameDataStore", guid), WriteContent(*packed.content), false);
  // Last: a game counts as there when it has this.
  WriteDocument(PathOf(folder, "GameData", guid), Engine::ToValue(*packed.game));
}

}  // namespace Kelbo
