#include "Services/FileStore.h"
#include "Services/Functions.h"
#include "tests/Services/TestHost.h"

namespace Services {
namespace {

using Kind = ServiceError::Kind;

class AccessTest : public ServiceTest {
 protected:
  std::string IdOf(ServiceHost& host) { return host.accounts.Current()->id; }
  bool Can(Task<> task) {
    try {
      Wait(task);
      return true;
    } catch (const ServiceError& error) {
      EXPECT_EQ(error.kind, Kind::Denied) << error.what();
      return false;
    }
  }

  std::unique_ptr<ServiceHost> server = Open("server", true);
  std::unique_ptr<ServiceHost> annHost = OpenSignedIn("ann");
  std::unique_ptr<ServiceHost> bobHost = OpenSignedIn("bob");
  DocumentStore& ann = annHost->documents;
  DocumentStore& bob = bobHost->documents;
  const std::string annId = IdOf(*annHost);
  const std::string bobId = IdOf(*bobHost);
  const StorePath draft{"drafts", "g"};
  const StorePath game{"public", "g"};
  const Value annsGame = Map({{"userId", annId}, {"title", "t"}});
};

TEST_F(AccessTest, GamesBelongToTheirAuthor) {
  EXPECT_FALSE(Can(bob.Set(draft, annsGame)));
  EXPECT_FALSE(Can(ann.Set(draft / "levels" / "l", Map({}))));
  WriteBatch whole;
  whole.Set(draft / "levels" / "l", Map({}));
  whole.Set(draft, annsGame);
  whole.Set(game, annsGame);
  EXPECT_TRUE(Can(ann.Commit(whole)));

  EXPECT_FALSE(Can(bob.Update(draft, Map({{"title", "mine"}}))));
  EXPECT_FALSE(Can(bob.Set(draft, Map({{"userId", bobId}}))));
  EXPECT_FALSE(Can(bob.Delete(draft)));
  EXPECT_FALSE(Can(bob.Delete(draft / "levels" / "l")));
  EXPECT_FALSE(Can(bob.Set({"invites", "CODE"}, Map({{"gameGuid", "g"}}))));
  EXPECT_FALSE(Can(bob.Set({"templates", "g"}, Map({{"userId", bobId}}))));
  EXPECT_FALSE(Can(ann.Set({"app", "gameQueue"}, Map({}))));
  // One denied write stops its whole batch.
  WriteBatch mixed;
  mixed.Set({"drafts", "own"}, Map({{"userId", bobId}}));
  mixed.Delete(game);
  EXPECT_FALSE(Can(bob.Commit(mixed)));
  EXPECT_FALSE(Wait(bob.Get({"drafts", "own"})).Exists());
}

TEST_F(AccessTest, ASharedDraftIsEditedTogetherButNotTakenAway) {
  WriteBatch share;
  share.Set({"invites", "CODE"}, Map({{"gameGuid", "g"}}));
  share.Set(draft, Map({{"userId", annId}, {"isShared", true}}));
  EXPECT_TRUE(Can(ann.Commit(share)));
  EXPECT_TRUE(Can(bob.Update(draft, Map({{"title", "better"}}))));
  EXPECT_TRUE(Can(bob.Set(draft / "levels" / "l", Map({}))));
  EXPECT_TRUE(Can(bob.Set(game, annsGame)));
  EXPECT_FALSE(Can(bob.Update(draft, Map({{"userId", bobId}}))));
  EXPECT_FALSE(Can(bob.Delete(draft)));
  Wait(ann.Update(draft, Map({{"isShared", false}})));
  EXPECT_FALSE(Can(bob.Update(draft, Map({{"title", "again"}}))));
}

TEST_F(AccessTest, CountersAndModerationBelongToTheService) {
  Wait(ann.Set(game, Map({{"userId", annId}, {"isEditorPick", true}, {"shareCount", 0}})));
  EXPECT_FALSE(Wait(ann.Get(game)).Find("isEditorPick")->AsBool());
  EXPECT_TRUE(Can(bob.Update(game, Map({{"shareCount", Increment(1)}}))));
  EXPECT_FALSE(Can(bob.Update(game, Map({{"shareCount", Increment(100)}}))));
  EXPECT_FALSE(Can(ann.Update(game, Map({{"isEditorPick", true}}))));
  // The author saves what was read before somebody shared the game.
  Wait(server->documents.Update(game, Map({{"isEditorPick", true}})));
  Wait(ann.Set(game, Map({{"userId", annId}, {"isEditorPick", false}, {"shareCount", 0}, {"title", "new"}})));
  EXPECT_EQ(Wait(ann.Get(game)).Data(),
            Map({{"userId", annId}, {"isEditorPick", true}, {"shareCount", 1}, {"title", "new"}}));
}

TEST_F(AccessTest, UsersWriteTheirOwnDocumentsAndNobodyMakesHimselfAdmin) {
  const StorePath annPath{"users", annId};
  WriteBatch batch;
  batch.Merge({"users", bobId}, Map({{"isAdmin", true}}));
  batch.Set({"app", "app"}, Map({{"isBlocked", true}}));
  EXPECT_FALSE(Can(bob.Commit(batch)));
  Wait(bob.Set({"users", bobId}, Map({{"isAdmin", true}})));
  EXPECT_FALSE(Wait(bob.Get({"users", bobId})).Find("isAdmin")->AsBool());
  EXPECT_FALSE(Can(bob.Update({"users", bobId}, Map({{"isAdmin", true}}))));
  EXPECT_FALSE(Can(bob.Set(annPath, Map({}))));
  EXPECT_TRUE(Can(ann.Set(annPath / "games" / "g", Map({}))));
  EXPECT_TRUE(Can(ann.Set({"emails", annId}, Map({{"email", "ann@example.org"}}))));
  EXPECT_EQ(FailureOf(bob.Get({"emails", annId})), Kind::Denied);
  EXPECT_EQ(FailureOf(bob.Get(Query({"emails"}))), Kind::Denied);
  EXPECT_EQ(FailureOf(bob.Get(Query::Group("messages"))), Kind::Denied);

  Wait(server->documents.Update({"users", bobId}, Map({{"isAdmin", true}})));
  EXPECT_TRUE(Can(bob.Set({"app", "app"}, Map({{"isBlocked", false}}))));
  Wait(ann.Set(game, annsGame));
  EXPECT_TRUE(Can(bob.Update(game, Map({{"isEditorPick", true}}))));
}

TEST_F(AccessTest, WorksWithoutANamedAuthorBelongToWhoMadeThem) {
  for (StorePath path : {StorePath{"models", "m"}, StorePath{"kits", "k"}, StorePath{"blocks", "b"}}) {
    EXPECT_TRUE(Can(ann.Set(path, Map({{"userId", nullptr}}))));
    EXPECT_FALSE(Can(bob.Set(path, Map({{"userId", nullptr}}))));
    EXPECT_FALSE(Can(bob.Delete(path)));
    EXPECT_TRUE(Can(ann.Set(path, Map({{"userId", nullptr}, {"n", 2}}))));
  }
  auto nobody = Open("nobody");
  EXPECT_FALSE(Can(nobody->documents.Set({"models", "n"}, Map({}))));
}

TEST_F(AccessTest, WhatBelongsToAGameGoesWithIt) {
  auto has = [&](const std::string& file) {
    try {
      return Wait(annHost->files.Download("thumbnails/" + file)).size() == 1;
    } catch (const ServiceError&) {
      return false;
    }
  };
  WriteBatch both;
  both.Set(draft, annsGame);
  both.Set(game, annsGame);
  both.Set({"comments", "g", "comments", "c"}, Map({{"userId", annId}}));
  both.Set({"invites", "CODE"}, Map({{"gameGuid", "g"}}));
  Wait(ann.Commit(both));
  for (std::string file : {"drafts/g/g", "games/g/g", "entities/g/e", "entities/gg/e", "comments/g/c"})
    Wait(annHost->files.Upload("thumbnails/" + file, {1}));
  auto remove = [&](ServiceHost& host, const std::string& collection) {
    Wait(host.functions.Call("deleteGame", Map({{"collection", collection}, {"gameId", "g"}})));
  };

  remove(*annHost, "public");
  EXPECT_TRUE(Wait(ann.Get(Query({"comments", "g", "comments"}))).empty());
  EXPECT_FALSE(has("games/g/g") || has("comments/g/c"));
  // There is nothing in "public" now, which gives nobody a right to the rest.
  remove(*bobHost, "public");
  EXPECT_TRUE(has("drafts/g/g") && has("entities/g/e"));
  EXPECT_TRUE(Wait(ann.Get({"invites", "CODE"})).Exists());
  remove(*annHost, "drafts");
  EXPECT_FALSE(Wait(ann.Get({"invites", "CODE"})).Exists());
  EXPECT_FALSE(has("drafts/g/g") || has("entities/g/e"));
  EXPECT_TRUE(has("entities/gg/e"));
}

TEST_F(AccessTest, DeletingAGameTakesAllOfItAndOnlyForItsOwner) {
  WriteBatch whole;
  whole.Set(draft, annsGame);
  whole.Set(draft / "levels" / "l", Map({}));
  whole.Set({"drafts", "g2"}, annsGame);
  whole.Set(game, annsGame);
  Wait(ann.Commit(whole));
  Value call = Map({{"collection", "drafts"}, {"gameId", "g"}});
  EXPECT_EQ(FailureOf(bobHost->functions.Call("deleteGame", call)), Kind::Denied);
  EXPECT_TRUE(Wait(ann.Get(draft)).Exists());
  Wait(annHost->functions.Call("deleteGame", call));
  EXPECT_FALSE(Wait(ann.Get(draft)).Exists());
  EXPECT_TRUE(Wait(ann.Get(Query(draft / "levels"))).empty());
  EXPECT_TRUE(Wait(ann.Get({"drafts", "g2"})).Exists());
  EXPECT_TRUE(Wait(ann.Get(game)).Exists());
  EXPECT_EQ(
      FailureOf(annHost->functions.Call("deleteGame", Map({{"collection", "users"}, {"gameId", annId}}))),
      Kind::Denied);
  EXPECT_EQ(FailureOf(annHost->functions.Call("deleteAll", Map({}))), Kind::NotFound);
}

}  // namespace
}  // namespace Services
