/*
 * Runs the cleaner over a store with games, users and entities, and compares what is left of each
 * document with the expected JSON. A host with the server's rights prepares and cleans the data in
 * the first test; the second shows that a player's rights aren't enough.
 */
#include "Database/DocumentFieldCleaner.h"
#include "Engine/Core/Json.h"
#include "tests/Services/TestHost.h"

namespace Kelbo {
namespace {

using Services::Map;
using Services::StorePath;

class DocumentFieldCleanerTest : public Services::ServiceTest {};

TEST_F(DocumentFieldCleanerTest, RemovesObsoleteFieldsAndNothingElse) {
  // Path, content before, content after. Where a field stands decides whether it goes: "type" is
  // removed from entities but stays in levels and users, and "Thumbnail" goes from drafts but
  // stays in templates. A field holding null is removed too.
  const std::tuple<const char*, Engine::Value, const char*> documents[] = {
      {"users/u1", Map({{"name", "a"}, {"username", "bob"}, {"avatarData", 1}}), R"({"username":"bob"})"},
      {"users/u2", Map({{"type", "x"}, {"Thumbnail", "y"}}), R"({"type":"x","Thumbnail":"y"})"},
      {"drafts/g1", Map({{"Thumbnail", 1}, {"name", "n"}}), R"({"name":"n"})"},
      {"public/g1", Map({{"Thumbnail", nullptr}, {"title", "t"}}), R"({"title":"t"})"},
      {"templates/g1", Map({{"Thumbnail", 1}}), R"({"Thumbnail":1})"},
      {"old/x/gameData/g", Map({{"Thumbnail", 1}, {"type", 2}}), R"({"type":2})"},
      {"public/g1/entities/e1", Map({{"type", 1}, {"guid", "e1"}}), R"({"guid":"e1"})"},
      {"kits/k1/entities/e2", Map({{"type", 1}}), "{}"},
      {"drafts/g1/levels/l1", Map({{"type", 1}}), R"({"type":1})"},
  };
  auto server = Open("tool", true);
  Services::WriteBatch batch;
  for (const auto& [path, before, after] : documents) batch.Set(StorePath::Parse(path), before);
  // More than are changed at the same time.
  for (int i = 0; i < 45; ++i) batch.Set({"drafts", "many" + std::to_string(i)}, Map({{"Thumbnail", i}}));
  Wait(server->documents.Commit(std::move(batch)));

  auto run = DocumentFieldCleaner::Run(server->documents);
  ASSERT_TRUE(RunUntil([&] { return run.IsDone(); }));
  // Throws if the run ended in an error, so a failed run isn't taken for a finished one.
  run.Result();
  for (const auto& [path, before, after] : documents)
    EXPECT_EQ(Engine::Json::Write(Wait(server->documents.Get(StorePath::Parse(path))).Data()), after) << path;
  for (const auto& game : Wait(server->documents.Get(Services::Query{{"drafts"}})))
    EXPECT_FALSE(game.Find("Thumbnail")) << game.Id();
}

TEST_F(DocumentFieldCleanerTest, FailsWithoutTheRightToChangeDocuments) {
  // There has to be something to clean, so that the player's run comes to an actual change.
  Wait(Open("tool", true)->documents.Set({"users", "u1"}, Map({{"name", "a"}})));
  auto player = OpenSignedIn("phone");
  EXPECT_EQ(FailureOf(DocumentFieldCleaner::Run(player->documents)), Services::ServiceError::Kind::Denied);
}

}  // namespace
}  // namespace Kelbo
