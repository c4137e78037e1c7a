#include "Database/FirstGames.h"

#include <algorithm>
#include <filesystem>
#include <sstream>

#include "Database/ThumbnailUtils.h"
#include "Engine/Core/Fields.h"
#include "Engine/Core/Files.h"
#include "Engine/Core/Json.h"
#include "Engine/Core/Paths.h"
#include "Engine/Core/Value.h"
#include "Services/FileStore.h"
#include "Services/ServiceHost.h"
#include "Storage/CloudCollections.h"
#include "Storage/GameData.h"
#include "Storage/UserData.h"

namespace Kelbo {

using Engine::Files;
using Engine::Task;
using Engine::Value;
using Services::DocumentTransaction;
using Services::StorePath;
using Services::WriteBatch;
using namespace CloudCollections;

namespace {

constexpr const char* placedId = "library";
constexpr const char* placedField = "games";

// A library of games and the collection that starts with them.
struct Source {
  const char* folder;
  std::string_view collection;
  ThumbnailType pictures;
};
constexpr Source sources[] = {{"/GameLibrary", PublicCollection, ThumbnailType::Game},
                              {"/TemplateLibrary", TemplateCollection, ThumbnailType::Draft},
                              // A kit is laid out as a game is.
                              {"/KitLibrary", KitsCollection, ThumbnailType::Entity}};

struct FirstGame {
  std::string guid;
  StorePath path;
  std::vector<WriteBatch::Write> writes;
};

std::string FolderOf(const Source& source) { return Engine::Paths::DataFolder() + source.folder; }

// Those that its list names come first.
std::vector<std::string> GuidsIn(const Source& source) {
  std::vector<std::string> guids;
  const std::string list = FolderOf(source) + "/Order.txt";
  if (Files::Exists(list)) {
    std::istringstream lines(Files::ReadText(list));
    for (std::string guid; std::getline(lines, guid);) guids.push_back(guid);
  }
  for (const std::string& path : Files::List(FolderOf(source) + "/GameData", ".txt")) {
    const std::string guid = std::filesystem::path(path).stem().string();
    if (std::find(guids.begin(), guids.end(), guid) == guids.end()) guids.push_back(guid);
  }
  return guids;
}

Value ReadDocument(const std::string& path) { return Engine::Json::Parse(Files::ReadText(path)); }

// The library keeps a game's documents as the cloud does, but those below it in one file.
FirstGame Read(const Source& source, const std::string& guid, int age) {
  FirstGame first{guid, StorePath{source.collection, guid}, {}};
  const auto set = [&](StorePath path, Value data) {
    first.writes.push_back({WriteBatch::Kind::Set, std::move(path), std::move(data)});
  };
  const std::string folder = FolderOf(source);
  Value game = ReadDocument(folder + "/GameData/" + guid + ".txt");
  game[std::string(GameData::userIdFieldName)] = FirstGames::Author;
  game["isPublished"] = source.collection == PublicCollection;
  // In the order of the library, the first one on top.
  const auto time = Engine::DateTime::FromUnixSeconds(Engine::DateTime::UtcNow().ToUnixSeconds() - age * 60);
  game[std::string(GameData::createdAtFieldName)] = game[std::string(GameData::publishedAtFieldName)] = time;
  set(first.path, std::move(game));

  static constexpr std::pair<const char*, std::string_view> parts[] = {
      {"levels", LevelCollection}, {"worlds", RoomCollection},   {"entities", EntityCollection},
      {"rules", RulesCollection},  {"models", ModelsCollection}, {"paramTypes", ParameterTypeCollection}};
  const Value content = ReadDocument(folder + "/GameDataStore/" + guid + ".txt");
  for (const auto& [field, collection] : parts)
    if (const Value* records = content.Find(field))
      for (const Value& record : records->AsList())
        set(first.path / collection / record.Find("guid")->AsText(), record);
  if (const Value* view = content.Find("view"); view && !view->IsNull())
    set(first.path / ViewCollection / ViewGuid, *view);
  const auto setAll = [&](const std::string& records, const StorePath& collection) {
    for (const std::string& file : Files::List(folder + records + guid, ".txt")) {
      Value record = ReadDocument(file);
      const std::string id = record.Find("guid")->AsText();
      set(collection / id, std::move(record));
    }
  };
  setAll("/Quests/", first.path / QuestsCollection);
  // What is painted belongs to all games.
  setAll("/Sprites/", StorePath{SpritesCollection});
  return first;
}

std::vector<FirstGame> ReadAll() {
  std::vector<FirstGame> games;
  for (const Source& source : sources)
    for (const std::string& guid : GuidsIn(source)) games.push_back(Read(source, guid, int(games.size())));
  return games;
}

void AddIfMissing(DocumentTransaction& transaction, const StorePath& path, Value data) {
  if (!transaction.Get(path).Exists()) transaction.Set(path, std::move(data));
}

// Runs on the service's side.
void Write(DocumentTransaction& transaction, const std::vector<FirstGame>& games) {
  const StorePath placedPath{AppCollection, placedId};
  const Services::DocumentSnapshot placed = transaction.Get(placedPath);
  const Value* list = placed.Exists() ? placed.Find(placedField) : nullptr;
  Value::List known = list ? list->AsList() : Value::List();
  for (const FirstGame& game : games) {
    if (std::find(known.begin(), known.end(), Value(game.guid)) != known.end()) continue;
    known.push_back(game.guid);
    if (transaction.Get(game.path).Exists()) continue;
    for (const WriteBatch::Write& write : game.writes) transaction.Set(write.path, write.data);
  }
  transaction.Set(placedPath, Value::Map({{placedField, std::move(known)}}));
  AddIfMissing(transaction, {AppCollection, "app"}, Engine::ToValue(AppData()));
  AddIfMissing(transaction, {AppCollection, "gameQueue"}, Engine::ToValue(GameQueue()));
  UserData author;
  author.guid = FirstGames::Author;
  author.username = "Kelbo";
  AddIfMissing(transaction, {UserCollection, author.guid}, Engine::ToValue(author));
}

std::vector<Task<>> UploadPictures(Services::FileStore& files) {
  std::vector<Task<>> uploads;
  const std::string author = FolderOf(sources[0]) + "/Pictures/author.png";
  if (Files::Exists(author)) {
    const std::string id = FirstGames::Author;
    for (const std::string& path : {"thumbnails/users/" + id + ".png", "images/users/" + id + ".jpg"})
      uploads.push_back(files.Upload(path, Files::ReadBytes(author)));
  }
  for (const Source& source : sources)
    for (const std::string& guid : GuidsIn(source)) {
      std::string picture = FolderOf(source) + "/Pictures/" + guid + ".jpg";
      // Things have nothing around them.
      if (!Files::Exists(picture)) picture = FolderOf(source) + "/Pictures/" + guid + ".png";
      const std::string folder(CloudStoragePaths::GetThumbnailStorageUrl(source.pictures));
      if (Files::Exists(picture))
        uploads.push_back(files.Upload(folder + guid + "/" + ThumbnailUtils::GetImageName(guid),
                                       Files::ReadBytes(picture)));
      for (const std::string& painted : Files::List(FolderOf(source) + "/SpriteTextures/" + guid, ".png"))
        uploads.push_back(files.Upload(std::string(CloudStoragePaths::SpriteTextureUrl) +
                                           std::filesystem::path(painted).filename().string(),
                                       Files::ReadBytes(painted)));
    }
  return uploads;
}

}  // namespace

bool FirstGames::AreMissing(const Services::DocumentStore::Documents& app) {
  const auto placed =
      std::find_if(app.begin(), app.end(), [](const auto& document) { return document.Id() == placedId; });
  const Value* list = placed == app.end() ? nullptr : placed->Find(placedField);
  if (!list) return true;
  const Value::List& known = list->AsList();
  for (const Source& source : sources)
    for (const std::string& guid : GuidsIn(source))
      if (std::find(known.begin(), known.end(), Value(guid)) == known.end()) return true;
  return false;
}

Task<> FirstGames::Place(std::shared_ptr<Services::ServiceHost> server) {
  // Pictures first: whoever sees a game can load its picture.
  const Task<> uploads = Engine::WhenAll(UploadPictures(server->files));
  co_await uploads;
  const auto games = std::make_shared<const std::vector<FirstGame>>(ReadAll());
  const Task<bool> writing = server->documents.Transact([games](DocumentTransaction& transaction) {
    Write(transaction, *games);
    return true;
  });
  co_await writing;
}

}  // namespace Kelbo
