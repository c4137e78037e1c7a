#include <gmock/gmock.h>

#include <string>

#include "Storage/StorageHelper.h"

namespace Kelbo {
namespace {

using testing::ElementsAre;
using Records = std::vector<std::string>;

struct Library {};

// Reads "missing…" and "broken…" with two kinds of failure.
struct Pet {
  std::string name;
  bool isRead = false;
  void Initialize(const std::string& record) { name = record; }
  void ReadFrom(const std::string& record, Library&) {
    if (record.starts_with("missing")) throw MissingRuntimeElementException("no " + record);
    if (record.starts_with("broken")) throw Engine::CastError("bad " + record);
    isRead = true;
  }
  void WriteTo(std::string& record) const { record += name; }
};

class StorageHelperTest : public testing::Test {
 protected:
  Library library;
  Records log;
  std::shared_ptr<void> listener =
      Engine::Log::Listen([this](const Engine::LogLine& line) { log.push_back(line.text); });

  static Records Write(const auto& list) {
    Records records{"old"};
    StorageHelper::WriteToData(list, records);
    return records;
  }
};

TEST_F(StorageHelperTest, DropsWhatItCannotRead) {
  const Records records{"cat", "missing1", "dog", "broken2"};
  std::vector<std::shared_ptr<Pet>> pets(1);
  StorageHelper::Initialize(pets, records);
  ASSERT_EQ(pets.size(), 4u);
  StorageHelper::ReadFromData(pets, records, library);
  EXPECT_THAT(Write(pets), ElementsAre("cat", "dog"));
  EXPECT_THAT(log, ElementsAre(testing::HasSubstr("bad broken2"), testing::HasSubstr("no missing1")));
  EXPECT_TRUE(pets[0]->isRead && pets[1]->isRead);
}

TEST_F(StorageHelperTest, WritesBackWhatItCouldNotRead) {
  const Records records{"missing1", "cat", "broken", "missing2", "dog", "missing3"};
  std::vector<Pet> pets;
  StorageHelper::Unread<std::string> unread;
  StorageHelper::Initialize(pets, records);
  StorageHelper::ReadFromData(pets, records, library, unread);
  ASSERT_EQ(pets.size(), 2u);
  EXPECT_EQ(log.size(), 4u);
  Records written;
  StorageHelper::WriteToData(pets, written, unread);
  EXPECT_EQ(written, records);
  // Their places are kept as well as the edited list allows.
  pets.clear();
  StorageHelper::WriteToData(pets, written, unread);
  EXPECT_THAT(written, ElementsAre("missing1", "broken", "missing2", "missing3"));
}

}  // namespace
}  // namespace Kelbo
