#include "Services/DocumentDatabase.h"
#include "Services/FileStore.h"
#include "Services/Functions.h"
#include "Services/InviteCode.h"
#include "Services/Sqlite.h"
#include "Services/WebRequests.h"
#include "tests/Services/TestHost.h"

namespace Services {
namespace {

using Kind = ServiceError::Kind;

class AccessTest : public ServiceTest {
 protected:
  std::string IdOf(ServiceHost& host) { return host.accounts.Current()->id; }
  template <class T>
  bool Can(Task<T> task) {
    try {
      Wait(task);
      return true;
    } catch (const ServiceError& error) {
      EXPECT_EQ(error.kind, Kind::Denied) << error.what();
      return false;
    }
  }

  Value OpenAsBob(const std::string& typed) {
    return Wait(bobHost->functions.Call("openInvite", Map({{"code", typed}})));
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
  const std::string code = "0TG7J4C";  // follows from the id "g"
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
  EXPECT_FALSE(Can(bob.Set({"invites", code}, Map({{"gameGuid", "g"}}))));
  EXPECT_FALSE(Can(bob.Set({"templates", "g"}, Map({{"userId", bobId}}))));
  EXPECT_FALSE(Can(ann.Set({"app", "gameQueue"}, Map({}))));
  // One denied write stops its whole batch.
  WriteBatch mixed;
  mixed.Set({"drafts", "own"}, Map({{"userId", bobId}}));
  mixed.Delete(game);
  EXPECT_FALSE(Can(bob.Commit(mixed)));
  EXPECT_FALSE(Wait(bob.Get({"drafts", "own"})).Exists());
}

TEST_F(AccessTest, ASharedDraftIsEditedByThoseWhoTypedItsCode) {
  const StorePath invite{"invites", code}, level = draft / "levels" / "l";
  WriteBatch share;
  share.Set(invite, Map({{"gameGuid", "g"}}));
  share.Set(draft, Map({{"userId", annId}, {"isShared", true}}));
  share.Set(level, Map({}));
  EXPECT_TRUE(Can(ann.Commit(share)));

  // Who was told nothing finds neither the code nor the draft, and changes nothing.
  EXPECT_EQ(FailureOf(bob.Get(Query({"invites"}))), Kind::Denied);
  EXPECT_EQ(FailureOf(bob.Get(invite)), Kind::Denied);
  EXPECT_EQ(FailureOf(bob.Get(Query({"drafts"}).Where("isShared", true))), Kind::Denied);
  EXPECT_EQ(FailureOf(bob.Get(Query({"drafts"}).Where("userId", annId))), Kind::Denied);
  EXPECT_EQ(Wait(ann.Get(Query({"drafts"}).Where("userId", annId))).size(), 1u);
  EXPECT_EQ(FailureOf(bob.Get(Query({"drafts"}).Where("guid", "g"))), Kind::Denied);
  EXPECT_EQ(FailureOf(bob.Get(draft)), Kind::Denied);
  EXPECT_EQ(FailureOf(bob.Get(level)), Kind::Denied);
  EXPECT_EQ(FailureOf(bob.Get(Query(draft / "levels"))), Kind::Denied);
  EXPECT_FALSE(Can(bob.Update(draft, Map({{"title", "better"}}))));
  EXPECT_FALSE(Can(bob.Delete(level)));
  EXPECT_FALSE(Can(bob.Set(draft / "editors" / bobId, Map({{"code", code}}))));

  EXPECT_TRUE(OpenAsBob("ELSE").IsNull());
  EXPECT_FALSE(Can(bob.Update(draft, Map({{"title", "better"}}))));
  EXPECT_EQ(OpenAsBob(code), Map({{"gameGuid", "g"}}));
  EXPECT_EQ(Wait(bob.Get(Query(draft / "levels"))).size(), 1u);
  EXPECT_TRUE(Can(bob.Update(draft, Map({{"title", "better"}}))));
  EXPECT_TRUE(Can(bob.Set(level, Map({}))));
  EXPECT_FALSE(Can(bob.Update(draft, Map({{"userId", bobId}}))));
  EXPECT_FALSE(Can(bob.Update(draft, Map({{"isShared", false}}))));
  EXPECT_FALSE(Can(bob.Delete(invite)));
  EXPECT_FALSE(Can(bob.Delete(draft)));
  // Only its author shows it to everybody.
  EXPECT_FALSE(Can(bob.Update(draft, Map({{"isPublished", true}}))));
  EXPECT_FALSE(Can(bob.Set(game, annsGame)));
  WriteBatch publish;
  publish.Merge(draft, Map({{"isPublished", true}}));
  publish.Set(game, annsGame);
  publish.Set(game / "levels" / "l", Map({}));
  EXPECT_FALSE(Can(bob.Commit(publish)));
  EXPECT_TRUE(Can(ann.Commit(publish)));
}

TEST_F(AccessTest, AFriendCannotHideADraftFromItsAuthor) {
  const auto now = Engine::DateTime::UtcNow();
  const auto draftWith = [&](const char* title) {
    return Map({{"userId", annId},
                {"title", title},
                {"version", 15},
                {"isPublished", false},
                {"isShared", true},
                {"publishedAt", now}});
  };
  WriteBatch share;
  share.Set({"invites", code}, Map({{"gameGuid", "g"}}));
  share.Set(draft, draftWith("t"));
  Wait(ann.Commit(share));
  OpenAsBob(code);
  for (const char* field : {"userId", "version", "isPublished", "publishedAt"})
    for (const Value& odd : {DeletedField(), Value(nullptr), Value(99), Value("x"), Value(bobId)})
      EXPECT_FALSE(Can(bob.Update(draft, Map({{field, odd}})))) << field;
  EXPECT_TRUE(Can(bob.Set(draft, draftWith("better"))));
  EXPECT_TRUE(Can(bob.Update(draft, Map({{"publishedAt", ServerTime()}}))));
  Query asTheListDoes({"drafts"});
  asTheListDoes.Where("userId", annId).Where("isPublished", false).WhereIn("version", {14, 15});
  EXPECT_EQ(Wait(ann.Get(asTheListDoes.OrderBy("publishedAt", true))).size(), 1u);
}

// The code follows from the game's id, which everybody sees once the game is out.
TEST_F(AccessTest, ACodeOpensOnlyWhatItsAuthorSharesNow) {
  const std::tuple<const char*, std::function<void()>, Value> ends[] = {
      {"the sharing is over",
       [&] {
         Wait(ann.Update(draft, Map({{"isShared", false}})));
       },
       nullptr},
      {"the draft says that it is out",
       [&] {
         Wait(ann.Update(draft, Map({{"isPublished", true}})));
       },
       nullptr},
      {"the game is out", [&] { Wait(ann.Set(game, annsGame)); }, Map({{"isPublished", true}})},
  };
  for (const bool wasInvited : {false, true})
    for (const auto& [name, end, answer] : ends) {
      SCOPED_TRACE(name);
      WriteBatch share;
      share.Set({"invites", code}, Map({{"gameGuid", "g"}}));
      share.Set(draft, Map({{"userId", annId}, {"isShared", true}}));
      share.Delete(game);
      EXPECT_TRUE(Can(ann.Commit(share)));
      EXPECT_NE(wasInvited && OpenAsBob(code).IsNull(), true);
      end();
      EXPECT_EQ(OpenAsBob(code), answer);
      EXPECT_EQ(FailureOf(bob.Get(draft)), Kind::Denied);
      EXPECT_FALSE(Can(bob.Update(draft, Map({{"title", "mine"}}))));
      EXPECT_FALSE(Can(bob.Set(game, annsGame)));
      EXPECT_FALSE(Can(bob.Set(game / "levels" / "l", Map({}))));
    }
}

TEST_F(AccessTest, OfCodesThatLookAlikeTheOneThatExistsOpens) {
  // Their codes are 4KNPBIL and 4KNPBI1.
  const char *castle = "game535", *island = "game218724";
  const auto share = [&](const char* id, bool isShared) {
    WriteBatch batch;
    batch.Set({"invites", InviteCodeOf(id)}, Map({{"gameGuid", id}}));
    batch.Set({"drafts", id}, Map({{"userId", annId}, {"isShared", isShared}}));
    Wait(ann.Commit(batch));
  };
  const auto opens = [&](const char* typed, const char* id) {
    SCOPED_TRACE(typed);
    EXPECT_EQ(OpenAsBob(typed), id ? Map({{"gameGuid", id}}) : Value());
    EXPECT_TRUE(!id || Can(bob.Get({"drafts", id})));
  };
  share(castle, true);
  for (const char* typed : {"4KNPBIL", "4KNPBI1", "4KNPB1L", "4KNPBLI"}) opens(typed, castle);
  for (const char* typed :
       {"4KNPBIT", "4KNPBI", "4KNPBIL1", "4KNPBI/", "", "1111111111111111111111111111111"})
    opens(typed, nullptr);
  share(island, true);
  opens("4KNPBIL", castle);
  opens("4KNPBI1", island);
  share(castle, false);
  opens("4KNPBIL", island);
}

TEST_F(AccessTest, NobodyOccupiesTheCodeOfAnothersGame) {
  const StorePath invite{"invites", code};
  const Value bobs = Map({{"gameGuid", "own"}});
  Wait(bob.Set({"drafts", "own"}, Map({{"userId", bobId}, {"isShared", true}})));
  EXPECT_FALSE(Can(bob.Set(invite, bobs)));
  // Older services took it. It leads nobody to the wrong game, and is not in the way.
  Wait(server->documents.Set(invite, bobs));
  EXPECT_TRUE(Wait(annHost->functions.Call("openInvite", Map({{"code", code}}))).IsNull());
  WriteBatch share;
  share.Set(invite, Map({{"gameGuid", "g"}}));
  share.Set(draft, Map({{"userId", annId}, {"isShared", true}}));
  EXPECT_TRUE(Can(ann.Commit(share)));
  EXPECT_FALSE(Can(bob.Set(invite, bobs)));
  EXPECT_FALSE(Can(bob.Delete(invite)));
}

TEST_F(AccessTest, PersonalKitsAreSeenByTheirOwner) {
  const StorePath kit{"kits", "k"};
  const std::string picture = "thumbnails/entities/k/k.png";
  WriteBatch batch;
  batch.Set(kit, Map({{"userId", annId}, {"isPublic", false}, {"numUses", 0}}));
  batch.Set(kit / "entities" / "e", Map({}));
  Wait(ann.Commit(batch));
  Wait(annHost->files.Upload(picture, {1}));
  const Query kits({"kits"});
  for (const bool isPublic : {false, true}) {
    Wait(server->documents.Update(kit, Map({{"isPublic", isPublic}})));
    for (const auto& host : {annHost.get(), bobHost.get()}) {
      const bool maySee = isPublic || host == annHost.get();
      EXPECT_EQ(Can(host->documents.Get(kit)), maySee);
      EXPECT_EQ(Can(host->documents.Get(kit / "entities" / "e")), maySee);
      EXPECT_EQ(Can(host->documents.Get(Query(kit / "entities"))), maySee);
      EXPECT_EQ(Can(host->files.Download(picture)), maySee);
      EXPECT_EQ(Can(host->documents.Update(kit, Map({{"numUses", Increment(1)}}))), maySee);
      EXPECT_FALSE(Can(host->documents.Get(kits)));
      EXPECT_EQ(Can(host->documents.Get(Query(kits).Where("userId", annId))), host == annHost.get());
      EXPECT_EQ(Wait(host->documents.Get(Query(kits).Where("isPublic", true))).size(), size_t(isPublic));
    }
  }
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

TEST_F(AccessTest, NobodySpoilsACounter) {
  Wait(ann.Set(game, Map({{"userId", annId}, {"replayCount", 1'000'000}})));
  EXPECT_EQ(Wait(ann.Get(game)).Find("replayCount")->AsInt(), 0) << "a new game was never played";
  for (Value value :
       {Value("boo"), Value(1e30), Value(1.0), Value(-1), Value(Value::List{1}), Value(nullptr)}) {
    EXPECT_FALSE(Can(bob.Update(game, Map({{"replayCount", value}}))));
    EXPECT_FALSE(Can(bob.Update(game, Map({{"playCount", value}}))));
  }
  // What got there in another way is mended by the author's next save.
  Wait(server->documents.Update(game, Map({{"replayCount", "boo"}})));
  Wait(ann.Set(game, Map({{"userId", annId}, {"replayCount", 0}})));
  EXPECT_EQ(*Wait(ann.Get(game)).Find("replayCount"), Value(0));
}

TEST_F(AccessTest, ABanOutlivesItsDocument) {
  for (auto [path, mine] : {std::pair(game, annsGame), std::pair(StorePath{"users", annId}, Map({}))}) {
    Wait(ann.Set(path, mine));
    Wait(server->documents.Update(path, Map({{"isBanned", true}})));
    Wait(ann.Delete(path));
    EXPECT_FALSE(Can(ann.Merge(path, mine)));
    Wait(ann.Set(path, mine));
    EXPECT_TRUE(Wait(ann.Get(path)).Find("isBanned")->AsBool());
  }
}

TEST_F(AccessTest, PicturesBelongToWhoeverMadeWhatTheyShow) {
  WriteBatch things;
  things.Set(game, annsGame);
  things.Set({"models", "m"}, Map({{"userId", annId}}));
  things.Set({"blocks", "b"}, Map({{"author", annId}}));
  things.Set({"comments", "g", "comments", "c"}, Map({{"userId", annId}}));
  const std::string files[] = {"thumbnails/boxart/g.png", "thumbnails/games/g/g.png",
                               "thumbnails/models/m.png", "thumbnails/comments/g/c.png",
                               "blocktextures/b.png"};
  // Bob comes first, before there is anything to ask for.
  for (const std::string& file : files) EXPECT_TRUE(Can(bobHost->files.Upload(file, {1}))) << file;
  Wait(ann.Commit(things));
  for (const std::string& file : files) {
    EXPECT_FALSE(Can(bobHost->files.Upload(file, {1}))) << file;
    EXPECT_TRUE(Can(annHost->files.Upload(file, {2}))) << file;
  }
}

TEST_F(AccessTest, PicturesOfTemplatesAndKitsStay) {
  const struct {
    const char *collection, *id, *file;
  } shipped[] = {{"templates", "t", "thumbnails/drafts/t/t.png"},
                 {"kits", "k", "thumbnails/entities/k/k.png"}};
  for (const auto& [collection, id, file] : shipped) {
    SCOPED_TRACE(collection);
    Wait(server->documents.Set({collection, id}, Map({{"userId", "kelbo"}, {"isPublic", true}})));
    Wait(server->files.Upload(file, {1}));
    EXPECT_FALSE(Can(bobHost->files.Upload(file, {2})));
    // Nor does a draft of the same name help.
    Wait(bob.Set({"drafts", id}, Map({{"userId", bobId}})));
    EXPECT_TRUE(Can(annHost->files.Download(file)));
    EXPECT_FALSE(Can(bobHost->files.Upload(file, {2})));
    EXPECT_FALSE(Can(bobHost->files.Delete(file)));
    Wait(server->files.Upload(file, {1}));
    Wait(bobHost->functions.Call("deleteGame", Map({{"collection", "drafts"}, {"gameId", id}})));
    EXPECT_NO_THROW(EXPECT_EQ(Wait(annHost->files.Download(file)), Bytes{1}));
  }
  // A kit's picture is its maker's, and no kit takes over those of somebody's game.
  Wait(bob.Set({"kits", "own"}, Map({{"userId", bobId}})));
  EXPECT_FALSE(Can(annHost->files.Upload("thumbnails/entities/own/own.png", {2})));
  EXPECT_TRUE(Can(bobHost->files.Upload("thumbnails/entities/own/own.png", {2})));
  Wait(ann.Set(draft, annsGame));
  EXPECT_FALSE(Can(bob.Set({"kits", "g"}, Map({{"userId", bobId}}))));
}

TEST_F(AccessTest, AGuestTakesAnInvitationAlong) {
  WriteBatch share;
  share.Set({"invites", code}, Map({{"gameGuid", "g"}}));
  share.Set(draft, Map({{"userId", annId}, {"isShared", true}}));
  Wait(ann.Commit(share));
  Wait(bobHost->accounts.LinkEmail("bob@kelbo.test", "secret-1"));
  for (const bool isInvited : {false, true}) {
    const auto guest = OpenSignedIn(isInvited ? "invited" : "other"), third = OpenSignedIn("third");
    Wait((isInvited ? guest : third)->functions.Call("openInvite", Map({{"code", code}})));
    Wait(guest->accounts.SignIn("bob@kelbo.test", "secret-1"));
    Wait(guest->functions.Call("bringGuests", Map({})));
    EXPECT_EQ(Can(guest->documents.Update(draft, Map({{"title", "better"}}))), isInvited);
  }
}

TEST_F(AccessTest, WhoMayNotSeeADraftSeesNoPictureOfIt) {
  const std::string cover = "thumbnails/drafts/g/g.png", world = "thumbnails/rooms/g/w.png",
                    example = "thumbnails/drafts/t/t.png";
  WriteBatch share;
  share.Set({"invites", code}, Map({{"gameGuid", "g"}}));
  share.Set(draft, Map({{"userId", annId}, {"isShared", true}}));
  Wait(ann.Commit(share));
  Wait(server->documents.Set({"templates", "t"}, Map({{"userId", annId}})));
  for (const std::string& file : {cover, world, example}) Wait(server->files.Upload(file, {1}));

  const auto sees = [&](ServiceHost& host, const std::string& file) {
    const bool isSeen = Can(host.files.Download(file));
    WebRequest request;
    request.url = host.files.Root() + file;
    EXPECT_EQ(Can(host.web.Send(request)), isSeen) << file;
    EXPECT_EQ(Can(host.files.GetUrl(file)), isSeen) << file;
    EXPECT_EQ(Can(host.files.GetMetadata(file)), isSeen) << file;
    return isSeen;
  };
  const auto nobody = Open("nobody");
  EXPECT_TRUE(sees(*annHost, cover) && sees(*annHost, world));
  for (ServiceHost* other : {bobHost.get(), nobody.get()}) {
    EXPECT_FALSE(sees(*other, cover) || sees(*other, world));
    EXPECT_TRUE(sees(*other, example)) << "whoever begins a game chooses among these";
  }
  Wait(bobHost->functions.Call("openInvite", Map({{"code", code}})));
  EXPECT_TRUE(sees(*bobHost, cover) && sees(*bobHost, world));
  Wait(ann.Update(draft, Map({{"isShared", false}})));
  EXPECT_FALSE(sees(*bobHost, cover) || sees(*bobHost, world));
  Wait(ann.Set(game, annsGame));
  EXPECT_TRUE(sees(*bobHost, world)) << "a remix shows it, too";
  EXPECT_FALSE(sees(*bobHost, cover));
}

TEST_F(AccessTest, NobodyForgesDatesAuthorsNamesOrDevices) {
  // Lists and queues look for games by the name that these give themselves.
  Wait(bob.Set({"drafts", "own"}, Map({{"userId", bobId}, {"guid", "own"}})));
  for (const Value& name : {Value("g"), Value(""), Value(5)}) {
    EXPECT_FALSE(Can(bob.Set({"public", "own"}, Map({{"userId", bobId}, {"guid", name}}))));
    EXPECT_FALSE(Can(bob.Update({"drafts", "own"}, Map({{"guid", name}}))));
  }
  Wait(ann.Set(game, annsGame));
  const StorePath comment{"comments", "g", "comments", "c"};
  Wait(bob.Set(comment, Map({{"userId", bobId}, {"publishedAt", Engine::DateTime::FromUnixSeconds(9e9)}})));
  EXPECT_LE(Wait(bob.Get(comment)).Find("publishedAt")->AsTime(), Engine::DateTime::UtcNow());
  EXPECT_FALSE(Can(bob.Set({"blocks", "b"}, Map({{"userId", bobId}, {"author", annId}}))));

  Wait(ann.Set({"users", annId}, Map({{"username", "ann"}, {"notificationToken", "t"}})));
  EXPECT_TRUE(Wait(ann.Get({"users", annId})).Find("notificationToken"));
  EXPECT_FALSE(Wait(bob.Get({"users", annId})).Find("notificationToken"));
  const auto found = Wait(bob.Get(Query({"users"}).Where("username", "ann")));
  ASSERT_EQ(found.size(), 1u);
  EXPECT_FALSE(found[0].Find("notificationToken"));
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
  EXPECT_TRUE(Can(ann.Get(Query(annPath / "games"))));
  EXPECT_FALSE(Can(bob.Get(annPath / "games" / "g"))) << "what somebody plays is their business";
  EXPECT_FALSE(Can(bob.Get(Query(annPath / "games"))));
  EXPECT_TRUE(Can(ann.Set({"emails", annId}, Map({{"email", "ann@example.org"}}))));
  EXPECT_EQ(FailureOf(bob.Get({"emails", annId})), Kind::Denied);
  EXPECT_EQ(FailureOf(bob.Get(Query({"emails"}))), Kind::Denied);
  EXPECT_EQ(FailureOf(bob.Get(Query::Group("messages"))), Kind::Denied);

  Wait(server->documents.Update({"users", bobId}, Map({{"isAdmin", true}})));
  EXPECT_TRUE(Can(bob.Set({"app", "app"}, Map({{"isBlocked", false}}))));
  Wait(ann.Set(game, annsGame));
  EXPECT_TRUE(Can(bob.Update(game, Map({{"isEditorPick", true}}))));
}

TEST_F(AccessTest, NobodySpeaksInAnothersName) {
  const auto call = [](DocumentStore& player, const std::string& id, const char* name) {
    return player.Merge({"users", id}, Map({{"username", name}}));
  };
  Wait(call(server->documents, "kelbo", "Kelbo"));
  EXPECT_TRUE(Can(call(ann, annId, "ann")));
  EXPECT_TRUE(Can(call(ann, annId, "ann")));
  for (const char* taken : {"ann", "ANN", "kelbo", "\u0430nn", "ann ", "a\nnn"})
    EXPECT_FALSE(Can(call(bob, bobId, taken))) << taken;
  for (const auto& host : {annHost.get(), bobHost.get()})
    EXPECT_TRUE(Can(call(host->documents, IdOf(*host), "anonymous")));
  EXPECT_TRUE(Can(call(bob, bobId, "ann"))) << "she has given it back";
}

TEST_F(AccessTest, PlayersFromBeforeNamesWereClaimedKeepTheirs) {
  const auto named = [](const char* name) { return Map({{"username", name}}); };
  Wait(ann.Set({"users", annId}, named("Ann")));
  Wait(bob.Set({"users", bobId}, named("bob")));
  {
    Sqlite old((folder / "documents.db").string(), "");
    old.Run("DELETE FROM documents WHERE name='names'");
    old.Run("PRAGMA user_version=0");
  }
  const auto carl = OpenSignedIn("carl");
  const StorePath user{"users", IdOf(*carl)};
  for (const char* taken : {"ann", "bob"}) EXPECT_FALSE(Can(carl->documents.Set(user, named(taken))));
  EXPECT_TRUE(Can(carl->documents.Set(user, named("carl"))));
  EXPECT_TRUE(Can(ann.Set({"users", annId}, named("anna"))));
  EXPECT_TRUE(Can(carl->documents.Set(user, named("ann"))));
}

// Their games were deleted, but had been seen, and with them the codes of their drafts.
TEST_F(AccessTest, DraftsThatAnOlderVersionHidAreListedAgainForTheirAuthorAlone) {
  const auto draftIs = [&](bool isPublished) {
    Wait(ann.Set(draft, Map({{"userId", annId}, {"isPublished", isPublished}, {"isShared", true}})));
  };
  const auto update = [&](const char* from) {
    Sqlite((folder / "documents.db").string(), "").Run(from);
    const auto next = Open("next", true);
    return *Wait(next->documents.Get(draft)).Find("isPublished") == Value(true);
  };
  const auto canBobChangeIt = [&] {
    OpenAsBob(code);
    return Can(bob.Update(draft, Map({{"title", "mine"}})));
  };
  draftIs(false);
  Wait(ann.Set({"invites", code}, Map({{"gameGuid", "g"}})));
  EXPECT_FALSE(update("PRAGMA user_version=1"));
  EXPECT_TRUE(canBobChangeIt()) << "a friend, of whose draft there was no game";
  draftIs(true);
  EXPECT_FALSE(update("PRAGMA user_version=1"));
  EXPECT_FALSE(canBobChangeIt());
  draftIs(true);
  Wait(ann.Set(game, annsGame));
  EXPECT_TRUE(update("PRAGMA user_version=1")) << "it is out";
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
  both.Set(draft, Map({{"userId", annId}, {"isPublished", true}, {"isShared", true}}));
  both.Set(game, annsGame);
  both.Set({"comments", "g", "comments", "c"}, Map({{"userId", annId}}));
  both.Set({"invites", code}, Map({{"gameGuid", "g"}}));
  Wait(ann.Commit(both));
  for (std::string file : {"drafts/g/g", "games/g/g", "entities/g/e", "entities/gg/e", "comments/g/c"})
    Wait(annHost->files.Upload("thumbnails/" + file, {1}));
  auto remove = [&](ServiceHost& host, const std::string& collection) {
    Wait(host.functions.Call("deleteGame", Map({{"collection", collection}, {"gameId", "g"}})));
  };

  remove(*annHost, "public");
  EXPECT_TRUE(Wait(ann.Get(Query({"comments", "g", "comments"}))).empty());
  EXPECT_FALSE(Can(bob.Set({"comments", "g", "comments", "late"}, Map({{"userId", bobId}}))))
      << "it would stand below the next game that Ann shares there";
  EXPECT_FALSE(has("games/g/g") || has("comments/g/c"));
  EXPECT_EQ(Wait(ann.Get(draft)).Data(),
            Map({{"userId", annId}, {"isPublished", false}, {"isShared", false}}));
  // There is nothing in "public" now, which gives nobody a right to the rest.
  remove(*bobHost, "public");
  EXPECT_TRUE(has("drafts/g/g") && has("entities/g/e"));
  EXPECT_TRUE(Wait(server->documents.Get({"invites", code})).Exists());
  remove(*annHost, "drafts");
  EXPECT_FALSE(Wait(server->documents.Get({"invites", code})).Exists());
  EXPECT_FALSE(has("drafts/g/g") || has("entities/g/e"));
  EXPECT_TRUE(has("entities/gg/e"));
}

// A draft that calls itself published while there is no such game stands in no list.
TEST_F(AccessTest, AGameGoesOnlyTogetherWithWhatItsDraftSaysOfIt) {
  Value full = Map({{"userId", annId}, {"isPublished", true}, {"text", ""}});
  full["text"] = std::string(DocumentDatabase::maxDocumentBytes - full.CountBytes(), 'x');
  Wait(ann.Set(draft, full));
  Wait(ann.Set(game, annsGame));
  const Value call = Map({{"collection", "public"}, {"gameId", "g"}});
  EXPECT_EQ(FailureOf(annHost->functions.Call("deleteGame", call)), Kind::TooLarge);
  EXPECT_TRUE(Wait(ann.Get(game)).Exists());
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

TEST_F(AccessTest, NobodyFloodsOrLeadsListsOrSearchesByWhatIsHidden) {
  for (Value date : {Value("zzz"), Value(Value::List{}), Map({}), Value(1)}) {
    EXPECT_FALSE(Can(ann.Set(game, Map({{"userId", annId}, {"publishedAt", date}}))));
  }
  EXPECT_TRUE(Can(ann.Set(game, Map({{"userId", annId}, {"publishedAt", ServerTime()}}))));

  const StorePath comment{"comments", "g", "comments", "c"}, user{"users", annId};
  auto say = [&](size_t letters) {
    return ann.Set(comment, Map({{"userId", annId}, {"text", std::string(letters, 'x')}}));
  };
  EXPECT_TRUE(Can(say(500)));
  EXPECT_FALSE(Can(say(501)));
  EXPECT_FALSE(Can(ann.Set(comment, Map({{"userId", annId}, {"text", std::string(100, '\n')}}))));
  EXPECT_FALSE(Can(ann.Set(user, Map({{"username", std::string(51, 'x')}}))));
  for (const char* field : {"title", "teaser", "description"})
    EXPECT_FALSE(Can(ann.Set(game, Map({{"userId", annId}, {field, std::string(5000, 'x')}})))) << field;
  EXPECT_FALSE(Can(ann.Set({"kits", "k"}, Map({{"userId", annId}, {"name", std::string(101, 'x')}}))));
  EXPECT_TRUE(Can(ann.Set(user, Map({{"username", "Ann"}, {"notificationToken", "secret"}}))));

  // Nor by what no screen shows: whoever opens a list loads all of it.
  const auto put = [&](const StorePath& path, Value ballast) {
    return Can(ann.Set(path, Map({{"userId", annId}, {"ballast", std::move(ballast)}})));
  };
  for (const StorePath& path : {comment, user, game, StorePath{"kits", "k"}, StorePath{"models", "m"},
                                StorePath{"blocks", "b"}, StorePath{"sprites", "s"}}) {
    EXPECT_FALSE(put(path, std::string(2 << 20, 'x'))) << path.Text();
    const int known = path == comment ? 10 : 3000;
    EXPECT_TRUE(put(path, Value::List(size_t(known), Engine::NewGuid()))) << path.Text();
  }
  EXPECT_FALSE(put(comment, Value::List(10'000, Value::List())));
  EXPECT_TRUE(put(game / "quests" / "q", std::string(1000, 'x')));
  EXPECT_FALSE(put(game / "quests" / "q", std::string(5000, 'x')));
  EXPECT_TRUE(put(game / "levels" / "l", std::string(10 << 20, 'x'))) << "only who plays it loads that";
  Wait(ann.Set(user, Map({{"username", "Ann"}, {"notificationToken", "secret"}})));

  const Query users(StorePath{"users"});
  auto search = [&](Query query) { return FailureOf(bob.Get(std::move(query))); };
  EXPECT_EQ(search(Query(users).Where("notificationToken", "secret")), Kind::Denied);
  EXPECT_EQ(search(Query(users).Where("notificationToken", Query::Test::Greater, "s")), Kind::Denied);
  EXPECT_EQ(search(Query(users).OrderBy("notificationToken")), Kind::Denied);
  EXPECT_EQ(Wait(bob.Get(Query(users).Where("username", "Ann"))).size(), 1u);
}

}  // namespace
}  // namespace Services
