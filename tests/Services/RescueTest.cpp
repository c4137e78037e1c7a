/*
 * Spoils a document database on disk in several ways and checks how much of it
 * ServiceHost::RescueData brings back. The fixture fills a fresh database and closes it; a test
 * then damages the raw file, asks for the rescue and counts what a newly opened database still
 * finds. Databases live in short scopes, because the rescue is refused while one has the file
 * open. SmallDisk takes the place of SQLite's default file system to make writes fail for lack of
 * room.
 */
#include <sqlite3.h>

#include <deque>
#include <fstream>

#include "Engine/Core/Files.h"
#include "Services/DocumentDatabase.h"
#include "tests/Services/TestHost.h"

namespace Services {
namespace {

using Engine::Files;
namespace fs = std::filesystem;

const Caller server{"", true};
constexpr size_t drafts = 300;

// While it exists, databases find no more room in a folder than that.
class SmallDisk {
 public:
  // The copy keeps the szOsFile of the usual VFS, so SQLite reserves enough memory for the file
  // object that the usual xOpen fills in.
  SmallDisk(fs::path folder, size_t bytes) : _folder(std::move(folder)), _bytes(bytes), _vfs(*_usual) {
    _current = this;
    _vfs.zName = "small";
    _vfs.xOpen = Open;
    sqlite3_vfs_register(&_vfs, true);
  }
  SmallDisk(const SmallDisk&) = delete;
  ~SmallDisk() {
    // Databases opened meanwhile must be closed by now, since their files point into _methods.
    sqlite3_vfs_register(_usual, true);
    sqlite3_vfs_unregister(&_vfs);
  }

 private:
  // SQLite hands Write nothing but the file, so the pointer to the usual table has to travel
  // inside the table itself.
  struct Methods : sqlite3_io_methods {
    const sqlite3_io_methods* usual;
  };

  static int Open(sqlite3_vfs*, const char* name, sqlite3_file* file, int flags, int* given) {
    const int result = _usual->xOpen(_usual, name, file, flags, given);
    if (result != SQLITE_OK) return result;
    // A deque does not move its elements when it grows at the end, so the tables of files opened
    // earlier stay where their pMethods point.
    Methods& methods = _current->_methods.emplace_back(Methods{*file->pMethods, file->pMethods});
    methods.xWrite = Write;
    file->pMethods = &methods;
    return result;
  }

  static int Write(sqlite3_file* file, const void* data, int count, sqlite3_int64 place) {
    const auto* usual = static_cast<const Methods*>(file->pMethods)->usual;
    sqlite3_int64 size = 0;
    usual->xFileSize(file, &size);
    // Only bytes past the present end need room: 4096 bytes written at 8192 into a file of 8192
    // grow it by 4096, the same write at 4096 by 0.
    const size_t growth = size_t(std::max<sqlite3_int64>(0, place + count - size));
    return growth > _current->Room() ? SQLITE_FULL : usual->xWrite(file, data, count, place);
  }

  size_t Room() const {
    size_t used = 0;
    for (const auto& entry : fs::directory_iterator(_folder)) used += entry.file_size();
    // Files already beyond the limit leave 0, where a plain subtraction would wrap round to a huge
    // number.
    return used < _bytes ? _bytes - used : 0;
  }

  static inline SmallDisk* _current = nullptr;
  static inline sqlite3_vfs* _usual = sqlite3_vfs_find(nullptr);
  fs::path _folder;
  size_t _bytes;
  sqlite3_vfs _vfs;
  std::deque<Methods> _methods;
};

class RescueTest : public ServiceTest {
 protected:
  RescueTest() {
    DocumentDatabase database(path);
    for (size_t i = 0; i < drafts; ++i) Add(database, "d" + std::to_string(i));
  }

  static void Add(DocumentDatabase& database, const std::string& name) {
    WriteBatch batch;
    batch.Set({"drafts", name}, Map({{"n", 1}, {"text", std::string(2000, 'x')}}));
    database.Apply(batch.Writes(), server);
  }

  // Where somebody reads it, it shows; the next start mends it.
  static void ReadAll(DocumentDatabase& database) {
    database.Get(Query(StorePath{"drafts"}).OrderBy("text"), server);
  }

  size_t Count() const {
    DocumentDatabase database(path);
    return database.Get(Query(StorePath{"drafts"}).OrderBy("n"), server).size();
  }

  // Overwrites pages, each at a part of the file's length.
  void Damage(const std::vector<double>& places, size_t pages = 1) const {
    constexpr size_t pageSize = 4096;
    const size_t count = fs::file_size(path) / pageSize;
    std::fstream file(path, std::ios::in | std::ios::out | std::ios::binary);
    for (const double place : places) {
      // The cast cuts down to a whole page: with 200 pages, 0.5 is page 100 at byte 409600. A
      // place must stay below 1, or the write lands behind the end.
      file.seekp(std::streamoff(size_t(double(count) * place) * pageSize));
      file << std::string(pages * pageSize, '?');
    }
  }

  const std::string path = (folder / "documents.db").string();
};

TEST_F(RescueTest, KeepsWhatCanBeRead) {
  const std::string whole = Files::ReadText(path);
  const struct {
    const char* name;
    std::function<void()> damage;
    size_t kept;
  } cases[] = {
      {"none", [] {}, drafts},
      {"cut off", [&] { fs::resize_file(path, whole.size() / 2); }, 100},
      {"head", [&] { Damage({0}, 5); }, 0},
      {"hole", [&] { Damage({0.5}, 5); }, 280},
      {"two pages",
       [&] {
         Damage({0.3, 0.7});
       },
       290},
      {"many pages, and the end",
       [&] {
         Damage({0.1, 0.2, 0.4, 0.5, 0.6, 0.8, 0.98, 0.99});
       },
       270},
  };
  for (const auto& [name, damage, kept] : cases) {
    SCOPED_TRACE(name);
    const bool isDamaged = kept < drafts;
    Files::WriteText(path, whole);
    damage();
    try {
      // The try block closes the file again before the rescue. If it is damaged, either opening or
      // reading has to throw.
      DocumentDatabase database(path);
      ReadAll(database);
      EXPECT_FALSE(isDamaged);
    } catch (const ServiceError&) {
      EXPECT_TRUE(isDamaged);
    }
    EXPECT_EQ(ServiceHost::RescueData(folder.string()), isDamaged);
    EXPECT_FALSE(ServiceHost::RescueData(folder.string()));
    EXPECT_GE(Count(), kept);
    DocumentDatabase database(path);
    EXPECT_NO_THROW(Add(database, "new"));
  }
}

TEST_F(RescueTest, ASpoiltNameCostsOnlyItsOwnDocument) {
  {
    DocumentDatabase database(path);
    WriteBatch batch;
    for (const char* game : {"d1", "d2"}) batch.Set({"drafts", game, "entities", "e"}, Map({}));
    database.Apply(batch.Writes(), server);
    database.Sql().Run("UPDATE documents SET path=path||char(1) WHERE path='drafts/d1/entities/e'");
  }
  Damage({0.5});
  // No read has met the damage yet, so the test itself puts this file beside the database before
  // asking for the rescue.
  Files::WriteText(path + ".check", "");
  ASSERT_TRUE(ServiceHost::RescueData(folder.string()));
  DocumentDatabase database(path);
  EXPECT_EQ(database.Get(Query(StorePath{"drafts", "d2", "entities"}), server).size(), 1u);
  EXPECT_EQ(database.Get(Query(StorePath{"drafts", "d1", "entities"}), server).size(), 0u);
  EXPECT_NO_THROW(database.DeleteTree({"drafts", "d1"}, server));
}

TEST_F(RescueTest, NeedsRoomForOneCopyAndLosesNothingWithout) {
  Damage({0.5});
  const std::string damaged = Files::ReadText(path);
  Files::WriteText(path + ".check", "");
  {
    // The damaged file counts towards the limit. At 1000000 bytes, this limit leaves 500000 free,
    // too little for a copy, and the later one of 5/2 leaves 1500000.
    const SmallDisk disk(folder, damaged.size() * 3 / 2);
    try {
      ServiceHost::RescueData(folder.string());
      ADD_FAILURE() << "There is no room.";
    } catch (const ServiceError& error) {
      EXPECT_EQ(error.kind, ServiceError::Kind::NoRoom) << error.what();
    }
    EXPECT_TRUE(Files::ReadText(path) == damaged);
    EXPECT_FALSE(Files::Exists(path + ".rescued")) << "it takes the last room";
  }
  const SmallDisk disk(folder, damaged.size() * 5 / 2);
  EXPECT_TRUE(ServiceHost::RescueData(folder.string()));
  EXPECT_GE(Count(), drafts - 5);
}

TEST_F(RescueTest, WaitsUntilNobodyHasTheFileOpen) {
  Damage({0.5});
  {
    DocumentDatabase window(path);
    EXPECT_THROW(ReadAll(window), ServiceError);
    EXPECT_FALSE(ServiceHost::RescueData(folder.string()));
    // The open window holds up the rescue but can still write, and what it adds now must survive
    // the rescue that follows.
    Add(window, "late");
  }
  EXPECT_TRUE(ServiceHost::RescueData(folder.string()));
  EXPECT_TRUE(DocumentDatabase(path).Get(StorePath{"drafts", "late"}, server).document.Exists());
}

TEST_F(RescueTest, KeepsTheFirstDamagedFilesAndTheLastOne) {
  for (int i = 0; i < 9; ++i) {
    Files::WriteText(path, std::string(5000, char('0' + i)));
    EXPECT_TRUE(ServiceHost::RescueData(folder.string()));
  }
  std::string kept;
  for (const std::string& file : Files::List(folder.string()))
    if (file.find(".damaged") != std::string::npos) kept += Files::ReadText(file)[0];
  // The digits name the rounds: 0 to 3 stay, 8 is the newest, and 4 to 7 have given way. The order
  // is the one in which List returns the files.
  EXPECT_EQ(kept, "01238");
}

// What an update of the services adds to old data has to wait.
TEST_F(RescueTest, AFullDiskKeepsNobodyFromTheirGames) {
  EXPECT_EQ(Count(), drafts);
  Sqlite(path, "").Run("PRAGMA user_version=0");
  const SmallDisk disk(folder, 0);
  EXPECT_EQ(Count(), drafts);
}

}  // namespace
}  // namespace Services
