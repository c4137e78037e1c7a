/*
 * Checks that several processes can write to one database at once and that a killed one leaves
 * whole batches behind. WritersTest starts this same program again with a filter for one
 * WriterProgram test and passes the folder and a name through the environment. The tests then
 * compare what the writers left with what complete batches must give.
 */
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>

#include <cstdlib>
#include <fstream>

#include "tests/Services/TestHost.h"

namespace Services {
namespace {

constexpr int writers = 20;
constexpr int rounds = 15;
constexpr int batchSize = 500;

// The programs that the tests below start: this one again, with one test that
// does nothing but write.
class WriterProgram : public ServiceTest {
 protected:
  void SetUp() override {
    const char* shared = getenv("KELBO_TEST_FOLDER");
    if (!shared) GTEST_SKIP() << "Only runs as a part of other tests.";
    // Replaces the fixture's own temporary folder before any host is opened, so this process works
    // on the database of the one that started it.
    folder = shared;
    name = getenv("KELBO_TEST_NAME");
  }
  std::string name;
};

TEST_F(WriterProgram, DISABLED_CountsAndAdds) {
  auto host = OpenSignedIn(name);
  for (int i = 0; i < rounds; ++i) {
    WriteBatch batch;
    // All writers count on the same document, while the models carry the writer's name and cannot
    // overwrite each other. A lost update lowers the count, a lost document the number of models.
    batch.Update({"public", "shared"}, Map({{"shareCount", Increment(1)}}));
    batch.Set({"models", name + "-" + std::to_string(i)}, Map({{"n", i}}));
    Wait(host->documents.Commit(batch));
  }
}

TEST_F(WriterProgram, DISABLED_WritesLargeBatchesForEver) {
  auto host = OpenSignedIn(name);
  for (int round = 0;; ++round) {
    WriteBatch batch;
    for (int i = 0; i < batchSize; ++i)
      batch.Set({"models", std::to_string(i)}, Map({{"round", round}, {"text", std::string(2000, 'x')}}));
    auto writing = host->documents.Commit(batch);
    // Written between the start of a commit and its end, so a number above 0 proves that at least
    // the batch of round 0 is complete.
    std::ofstream(folder / "started") << round;
    Wait(writing);
  }
}

class WritersTest : public ServiceTest {
 protected:
  pid_t Start(const std::string& test, const std::string& name) {
    std::string filter = "--gtest_filter=WriterProgram.DISABLED_" + test;
    std::string sharedFolder = "KELBO_TEST_FOLDER=" + folder.string();
    std::string ownName = "KELBO_TEST_NAME=" + name;
    // One that is killed cannot take its own folder away.
    std::string below = "TMPDIR=" + folder.string();
    std::string any = "--gtest_also_run_disabled_tests";
    std::string brief = "--gtest_brief=1";
    // posix_spawn takes pointers to writable text, so every argument is kept in a string that
    // outlives the call.
    std::string program = "writer";
    char* arguments[] = {program.data(), filter.data(), any.data(), brief.data(), nullptr};
    // This is the whole environment of the child; it inherits no other variables.
    char* environment[] = {sharedFolder.data(), ownName.data(), below.data(), nullptr};
    pid_t child = 0;
    if (posix_spawn(&child, "/proc/self/exe", nullptr, nullptr, arguments, environment) != 0)
      throw std::runtime_error("Cannot start a writer.");
    return child;
  }
};

TEST_F(WritersTest, TwentyProgramsWriteAtOnceAndNothingIsLost) {
  auto host = Open("server", true);
  Wait(host->documents.Set({"public", "shared"}, Map({{"shareCount", 0}})));
  Query byNumber({"models"});
  byNumber.OrderBy("n");
  Wait(host->documents.Get(byNumber));

  std::vector<pid_t> children;
  for (int i = 0; i < writers; ++i) children.push_back(Start("CountsAndAdds", "writer" + std::to_string(i)));
  for (pid_t child : children) {
    int status = 0;
    waitpid(child, &status, 0);
    EXPECT_TRUE(WIFEXITED(status) && WEXITSTATUS(status) == 0);
  }
  // 20 writers with 15 rounds each make 300, for the counter as well as for the models.
  EXPECT_EQ(Wait(host->documents.Get({"public", "shared"})).Find("shareCount")->AsInt(), writers * rounds);
  EXPECT_EQ(Wait(host->documents.Get(byNumber)).size(), size_t(writers * rounds));
}

TEST_F(WritersTest, AKilledWriterLeavesNoHalfBatch) {
  for (int attempt = 0; attempt < 4; ++attempt) {
    pid_t child = Start("WritesLargeBatchesForEver", "writer");
    std::string started;
    ASSERT_TRUE(RunUntil([&] {
      std::ifstream(folder / "started") >> started;
      return !started.empty() && started != "0";
    }));
    // Waits 0, 7, 14 and 21 milliseconds, so that the kill hits different moments of a batch.
    std::this_thread::sleep_for(std::chrono::milliseconds(7 * attempt));
    kill(child, SIGKILL);
    waitpid(child, nullptr, 0);
    // Otherwise the next attempt would read the old number and not wait for its own writer.
    std::filesystem::remove(folder / "started");

    auto host = Open("server", true);
    auto documents = Wait(host->documents.Get(Query({"models"})));
    ASSERT_EQ(documents.size(), size_t(batchSize));
    // Each batch overwrites the same 500 documents with its round, so two different rounds would
    // mean a batch written in part.
    for (const auto& document : documents) EXPECT_EQ(*document.Find("round"), *documents[0].Find("round"));
    // Nobody is kept waiting by the dead one.
    Wait(host->documents.Set({"models", "0"}, documents[0].Data()));
  }
}

}  // namespace
}  // namespace Services
