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

// What was placed: the GUIDs, and of which time each one is.
constexpr const char* placedId = "library";
constexpr const char* placedField = "games";
constexpr const char* timesField = "times";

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
  const Source* source;
  std::string guid;
  Engine::DateTime time;  // of its last change
  StorePath path;
  std::vector<WriteBatch::Write> writes;
  std::vector<StorePath> old;  // what an older one holds
  std::vector<StorePath> oldDraft;
};
using Games = std::vector<std::shared_ptr<FirstGame>>;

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

Value ReadGame(const Source& source, const std::string& guid) {
  return ReadDocument(FolderOf(source) + "/GameData/" + guid + ".txt");
}

Engine::DateTime TimeOf(const Value& document, std::string_view field) {
  const Value* time = document.Find(field);
  return time && time->GetKind() == Value::Kind::Time ? time->AsTime() : Engine::DateTime();
}
Engine::DateTime TimeOf(const Value& game) { return TimeOf(game, GameData::publishedAtFieldName); }

// What an earlier start or version has placed.
class Placed {
 public:
  explicit Placed(const Services::DocumentSnapshot& document) {
    const Value* games = document.Exists() ? document.Find(placedField) : nullptr;
    const Value* times = document.Exists() ? document.Find(timesField) : nullptr;
    if (games) _games = games->AsList();
    if (times) _times = *times;
  }

  bool Knows(const std::string& guid) const {
    return std::find(_games.begin(), _games.end(), Value(guid)) != _games.end();
  }
  bool HasNewest(const std::string& guid, Engine::DateTime time) const {
    return Knows(guid) && _times.Find(guid) && TimeOf(_times, guid) >= time;
  }
  void Add(const FirstGame& game) {
    if (!Knows(game.guid)) _games.push_back(game.guid);
    _times[game.guid] = game.time;
  }
  Value Document() const { return Value::Map({{placedField, _games}, {timesField, _times}}); }

 private:
  Value::List _games;
  Value _times = Value::Map();
};

// The library keeps a game's documents as the cloud does, but those below it in one file.
FirstGame Read(const Source& source, const std::string& guid, int age) {
  FirstGame first{&source, guid, {}, StorePath{source.collection, guid}, {}, {}, {}};
  const auto set = [&](StorePath path, Value data) {
    first.writes.push_back({WriteBatch::Kind::Set, std::move(path), std::move(data)});
  };
  const std::string folder = FolderOf(source);
  Value game = ReadGame(source, guid);
  first.time = TimeOf(game);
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

// Those that the services lack, or have as they were before an update.
Games ReadMissing(const Placed& placed) {
  Games games;
  int age = 0;
  for (const Source& source : sources)
    for (const std::string& guid : GuidsIn(source)) {
      if (!placed.HasNewest(guid, TimeOf(ReadGame(source, guid))))
        games.push_back(std::make_shared<FirstGame>(Read(source, guid, age)));
      ++age;
    }
  return games;
}

void AddIfMissing(DocumentTransaction& transaction, const StorePath& path, Value data) {
  if (!transaction.Get(path).Exists()) transaction.Set(path, std::move(data));
}

// Whoever shares a game anew moves one of its times.
bool IsUntouched(const Services::DocumentSnapshot& game) {
  return game.Exists() && TimeOf(game.Data()) == TimeOf(game.Data(), GameData::createdAtFieldName);
}

// What players and editors gave it, and its place in the lists.
Value WithHistoryOf(const Value& old, Value game) {
  for (const std::string_view field : {"createdAt", "publishedAt", "isBanned", "isEditorPick", "isPublic",
                                       "commentsCount", "replayCount", "shareCount", "playCount", "numUses"})
    if (const Value* kept = old.Find(field)) game[field] = *kept;
  return game;
}

void Write(DocumentTransaction& transaction, const FirstGame& game, bool isKnown) {
  const Services::DocumentSnapshot old = transaction.Get(game.path);
  // Editors may have taken it away, or made it better.
  if (old.Exists() ? !isKnown || !IsUntouched(old) : isKnown) return;
  for (const StorePath& part : game.old) transaction.Delete(part);
  // The next editor who wants to change it gets a copy of the new one.
  if (!game.oldDraft.empty() && IsUntouched(transaction.Get(game.oldDraft[0])))
    for (const StorePath& part : game.oldDraft) transaction.Delete(part);
  for (const WriteBatch::Write& write : game.writes)
    transaction.Set(write.path, old.Exists() && write.path == game.path
                                    ? WithHistoryOf(old.Data(), write.data)
                                    : write.data);
}

// Runs on the service's side.
void Write(DocumentTransaction& transaction, const Games& games) {
  const StorePath placedPath{AppCollection, placedId};
  Placed placed(transaction.Get(placedPath));
  for (const auto& game : games) {
    if (placed.HasNewest(game->guid, game->time)) continue;  // another program was faster
    Write(transaction, *game, placed.Knows(game->guid));
    placed.Add(*game);
  }
  transaction.Set(placedPath, placed.Document());
  AddIfMissing(transaction, {AppCollection, "app"}, Engine::ToValue(AppData()));
  AddIfMissing(transaction, {AppCollection, "gameQueue"}, Engine::ToValue(GameQueue()));
  UserData author;
  author.guid = FirstGames::Author;
  author.username = "Kelbo";
  AddIfMissing(transaction, {UserCollection, author.guid}, Engine::ToValue(author));
}

Task<> Upload(Services::FileStore& files, std::string path, const std::string& file) {
  return Files::Exists(file) ? files.Upload(std::move(path), Files::ReadBytes(file)) : Engine::FinishedTask();
}

std::vector<Task<>> UploadPictures(Services::FileStore& files, const FirstGame& game) {
  std::vector<Task<>> uploads;
  const std::string folder = FolderOf(*game.source);
  const std::string place(CloudStoragePaths::GetThumbnailStorageUrl(game.source->pictures));
  // Things have nothing around them.
  for (const char* ending : {".png", ".jpg"})
    uploads.push_back(Upload(files, place + game.guid + "/" + ThumbnailUtils::GetImageName(game.guid),
                             folder + "/Pictures/" + game.guid + ending));
  for (const std::string& painted : Files::List(folder + "/SpriteTextures/" + game.guid, ".png"))
    uploads.push_back(Upload(
        files,
        std::string(CloudStoragePaths::SpriteTextureUrl) + std::filesystem::path(painted).filename().string(),
        painted));
  return uploads;
}

std::vector<Task<>> UploadAuthor(Services::FileStore& files) {
  const std::string id = FirstGames::Author, picture = FolderOf(sources[0]) + "/Pictures/author.png";
  return {Upload(files, "thumbnails/users/" + id + ".png", picture),
          Upload(files, "images/users/" + id + ".jpg", picture)};
}

// The game as it was placed, with all its parts; nothing where somebody has touched it since.
Task<std::vector<StorePath>> FindUntouched(std::shared_ptr<Services::ServiceHost> server, StorePath game) {
  const Task<Services::DocumentSnapshot> search = server->documents.Get(game);
  const Services::DocumentSnapshot known = co_await search;
  std::vector<StorePath> found;
  if (!IsUntouched(known)) co_return found;
  found.push_back(game);
  for (const std::string_view part :
       {LevelCollection, RoomCollection, EntityCollection, RulesCollection, ModelsCollection,
        ParameterTypeCollection, ViewCollection, QuestsCollection}) {
    const auto reading = server->documents.Get(Services::Query(game / part));
    const auto documents = co_await reading;
    for (const auto& document : documents) found.push_back(document.Path());
  }
  co_return found;
}

Task<> Prepare(std::shared_ptr<Services::ServiceHost> server, std::shared_ptr<FirstGame> game) {
  const auto search = FindUntouched(server, game->path);
  game->old = co_await search;
  const auto draftSearch = FindUntouched(server, {DraftCollection, game->guid});
  game->oldDraft = co_await draftSearch;
  const Task<Services::DocumentSnapshot> reading = server->documents.Get(game->path);
  const Services::DocumentSnapshot known = co_await reading;
  if (known.Exists() && game->old.empty()) co_return;
  // Whoever sees a game can load its picture.
  const Task<> uploads = Engine::WhenAll(UploadPictures(server->files, *game));
  co_await uploads;
}

}  // namespace

bool FirstGames::AreMissing(const Services::DocumentStore::Documents& app) {
  const auto found =
      std::find_if(app.begin(), app.end(), [](const auto& document) { return document.Id() == placedId; });
  if (found == app.end()) return true;
  const Placed placed(*found);
  return std::ranges::any_of(sources, [&](const Source& source) {
    return std::ranges::any_of(GuidsIn(source), [&](const std::string& guid) {
      return !placed.HasNewest(guid, TimeOf(ReadGame(source, guid)));
    });
  });
}

Task<> FirstGames::Place(std::shared_ptr<Services::ServiceHost> server) {
  const Task<Services::DocumentSnapshot> search = server->documents.Get({AppCollection, placedId});
  const Services::DocumentSnapshot placed = co_await search;
  const Games games = ReadMissing(Placed(placed));
  std::vector<Task<>> preparing = UploadAuthor(server->files);
  for (const auto& game : games) preparing.push_back(Prepare(server, game));
  const Task<> all = Engine::WhenAll(preparing);
  co_await all;
  const Task<bool> writing = server->documents.Transact([games](DocumentTransaction& transaction) {
    Write(transaction, games);
    return true;
  });
  co_await writing;
}

}  // namespace Kelbo
