/*
 * Takes DocumentStore through writes, reads, batches, transactions and listeners, and through
 * losing its connection or its program. Documents are named by pairs of collection and id, so a
 * path with one part names a collection. Calls give tasks and take effect in the order they were
 * made, even if nobody waits for them. Listeners are called while frames run, so those tests let
 * frames pass until enough calls have come.
 */
#include <gmock/gmock.h>

#include <limits>

#include "tests/Services/TestHost.h"

namespace Services {
namespace {

using Engine::DateTime;
using testing::ElementsAre;
using Kind = ServiceError::Kind;

class DocumentStoreTest : public ServiceTest {
 protected:
  std::unique_ptr<ServiceHost> host = Open("device", true);
  // Bound to the first host, so host has to be declared before it. A test that ends that host goes
  // on with host->documents, as store refers to an object that is gone.
  DocumentStore& store = host->documents;
  const StorePath path{"drafts", "g1"};
};

TEST_F(DocumentStoreTest, EveryKindOfValueComesBackExactly) {
  // The text is given its length because a C string would end at the zero: a, zero, two bytes of ä
  // and the line end make 5.
  Value data = Map({{"null", nullptr},
                    {"yes", true},
                    {"int", std::numeric_limits<int64_t>::min()},
                    {"whole double", 5.0},
                    {"infinite", std::numeric_limits<double>::infinity()},
                    {"text", std::string("a\0ä\n", 5)},
                    {"unset time", DateTime()},
                    {"list", Value::List{1, "two", Value::List{}}},
                    {"map", Map({{"z", 1}, {"a", Map({})}})}});
  Wait(store.Set(path, data));
  EXPECT_EQ(Wait(store.Get(path)).Data(), data);
  // Also for a program that starts later.
  host = nullptr;
  host = Open();
  EXPECT_EQ(Wait(host->documents.Get(path)).Data(), data);
}

TEST_F(DocumentStoreTest, WritesChangeWhatTheyName) {
  Wait(store.Set(path, Map({{"a", 1}, {"b", Map({{"x", 1}, {"y", 2}})}, {"c", 1.5}})));
  // Merge goes into maps, so b.x stays though only b.y is named.
  Wait(store.Merge(path, Map({{"b", Map({{"y", 3}})}, {"c", DeletedField()}})));
  EXPECT_EQ(Wait(store.Get(path)).Data(), Map({{"a", 1}, {"b", Map({{"x", 1}, {"y", 3}})}}));
  // A dotted name reaches into a map, so b.x becomes 1 + 4 = 5 and b.y stays. Without a dot the
  // whole field is replaced, as a is here, and Increment takes the missing n as 0.
  Wait(store.Update(path, Map({{"b.x", Increment(4)}, {"a", Map({{"new", 1}})}, {"n", Increment(2)}})));
  EXPECT_EQ(Wait(store.Get(path)).Data(),
            Map({{"a", Map({{"new", 1}})}, {"b", Map({{"x", 5}, {"y", 3}})}, {"n", 2}}));

  DateTime before = DateTime::UtcNow();
  Wait(store.Set(path, Map({{"at", ServerTime()}, {"in", Map({{"at", ServerTime()}})}})));
  DocumentSnapshot stored = Wait(store.Get(path));
  EXPECT_GE(stored.Find("at")->AsTime(), before);
  EXPECT_LE(stored.Find("in.at")->AsTime(), DateTime::UtcNow());

  Wait(store.Delete(path));
  EXPECT_FALSE(Wait(store.Get(path)).Exists());
  EXPECT_EQ(FailureOf(store.Update(path, Map({{"a", Increment(1)}}))), Kind::NotFound);
  EXPECT_FALSE(Wait(store.Get(path)).Exists());
}

TEST_F(DocumentStoreTest, ABatchKeepsCopiesAndIsAppliedWholeOrNotAtAll) {
  Value data = Map({{"n", 1}});
  WriteBatch batch;
  batch.Set(path, data);
  data["n"] = 2;
  batch.Set(path / "levels" / "l1", data);
  Wait(store.Commit(batch));
  EXPECT_EQ(Wait(store.Get(path)).Data(), Map({{"n", 1}}));

  batch = WriteBatch();
  // The deletion alone would succeed; the failing update of a missing document after it has to
  // undo it.
  batch.Delete(path);
  batch.Update({"drafts", "missing"}, Map({{"n", 1}}));
  EXPECT_EQ(FailureOf(store.Commit(batch)), Kind::NotFound);
  EXPECT_TRUE(Wait(store.Get(path)).Exists());
}

TEST_F(DocumentStoreTest, ATransactionReadsAndWritesAsOneStep) {
  Wait(store.Set(path, Map({{"n", 1}})));
  auto add = [path = path](DocumentTransaction& transaction) {
    int64_t n = transaction.Get(path).Find("n")->AsInt();
    transaction.Update(path, Map({{"n", n * 2}}));
    return true;
  };
  EXPECT_TRUE(Wait(store.Transact(add)));
  // The return type is written out because a body that only throws would give void. The exception
  // reaches whoever waits, and the deletion before it is taken back, so n is still 2.
  auto fail = [path = path](DocumentTransaction& transaction) -> bool {
    transaction.Delete(path);
    throw Engine::FormatError("no");
  };
  EXPECT_THROW(Wait(store.Transact(fail)), Engine::FormatError);
  EXPECT_EQ(Wait(store.Get(path)).Data(), Map({{"n", 2}}));
}

TEST_F(DocumentStoreTest, ReadsSeeEarlierWritesAndFailuresAreNoAbsence) {
  auto writing = store.Set(path, Map({{"n", 1}}));
  auto reading = store.Get(path);
  EXPECT_TRUE(Wait(reading).Exists());
  EXPECT_TRUE(writing.IsDone());

  host->SetOffline(true);
  EXPECT_EQ(FailureOf(store.Get(path)), Kind::Unavailable);
  EXPECT_EQ(FailureOf(store.Get(Query({"drafts"}))), Kind::Unavailable);
  EXPECT_EQ(FailureOf(store.Set(path, Map({}))), Kind::Unavailable);
  host->SetOffline(false);
  // The Set refused above is not made up for later, or the document would be empty now.
  EXPECT_EQ(Wait(store.Get(path)).Data(), Map({{"n", 1}}));
}

TEST_F(DocumentStoreTest, WhatWasAskedForIsWrittenBeforeTheProgramEnds) {
  // The tasks are dropped at once, which does not cancel the writes; ending the host has to wait
  // for them.
  for (int i = 0; i < 20; ++i) store.Set({"drafts", "g" + std::to_string(i)}, Map({{"n", i}}));
  host = nullptr;
  host = Open("device", true);
  EXPECT_EQ(Wait(host->documents.Get(Query({"drafts"}))).size(), 20u);
}

TEST_F(DocumentStoreTest, StrangePathsAreRefused) {
  for (std::string id : {std::string(), std::string("a/b"), std::string(".."), std::string("."),
                         std::string("a\0b", 3), std::string("a\nb"), std::string(201, 'x')})
    EXPECT_THROW((StorePath{"invites", id}), Engine::ArgumentError) << id;
  EXPECT_THROW(StorePath::Parse("drafts//levels"), Engine::ArgumentError);
  EXPECT_THROW(Wait(store.Get(StorePath{"drafts"})), Engine::ArgumentError);
  // Throws from the call itself, with no task to wait for.
  EXPECT_THROW(store.Set(StorePath{"drafts"}, Map({})), Engine::ArgumentError);
  // An id is only ever a name.
  std::string id = "x' OR 1=1; DROP TABLE documents; --%_*";
  Wait(store.Set({"drafts", id}, Map({{"n", 1}})));
  EXPECT_EQ(Wait(store.Get(Query({"drafts"}))).at(0).Id(), id);
}

TEST_F(DocumentStoreTest, ListenersHearOfEveryChangeUntilTheyStop) {
  auto other = Open("other", true);
  std::vector<std::string> heard;
  auto listener = store.Listen(path, [&](const DocumentSnapshot& document) {
    heard.push_back(document.Exists() ? std::to_string(document.Find("n")->AsInt()) : "none");
  });
  Query newest({"drafts"});
  newest.OrderBy("n", true).Limit(1);
  std::vector<std::string> ids;
  auto queryListener = store.Listen(newest, [&](const DocumentStore::Documents& documents) {
    ids.push_back(documents.empty() ? "none" : documents[0].Id());
  });
  ASSERT_TRUE(RunUntil([&] { return heard.size() == 1 && ids.size() == 1; }));
  Wait(store.Set(path, Map({{"n", 1}})));
  ASSERT_TRUE(RunUntil([&] { return heard.size() == 2 && ids.size() == 2; }));
  // By another program, and of another document.
  Wait(other->documents.Set({"drafts", "g2"}, Map({{"n", 5}})));
  // g2 with 5 passes g1 with 1, so only the query has news; the listener on path stays at two
  // calls.
  ASSERT_TRUE(RunUntil([&] { return ids.size() == 3; }));
  Wait(other->documents.Update(path, Map({{"n", 2}})));
  ASSERT_TRUE(RunUntil([&] { return heard.size() == 3; }));
  listener->Stop();
  Wait(store.Delete(path));
  Wait(store.Delete({"drafts", "g2"}));
  // Looks at the last call and not at their number, since two deletions may be told in one call or
  // more.
  ASSERT_TRUE(RunUntil([&] { return ids.back() == "none"; }));
  EXPECT_THAT(heard, ElementsAre("none", "1", "2"));
  // Outlives the store without harm.
  host = nullptr;
  queryListener->Stop();
}

TEST_F(DocumentStoreTest, AListenerAnswersOfflineAndCatchesUpAfterwards) {
  host->SetOffline(true);
  std::vector<std::pair<bool, bool>> heard;  // exists, from cache
  auto listener = store.Listen(path, [&](const DocumentSnapshot& document) {
    heard.emplace_back(document.Exists(), document.fromCache);
  });
  ASSERT_TRUE(RunUntil([&] { return heard.size() == 1; }));
  Wait(Open("other", true)->documents.Set(path, Map({})));
  // The store is still offline, so a call during these frames would be the second in heard and
  // fail the last check.
  app.RunFrames(3);
  host->SetOffline(false);
  ASSERT_TRUE(RunUntil([&] { return heard.size() == 2; }));
  EXPECT_THAT(heard, ElementsAre(std::pair(false, true), std::pair(true, false)));
}

}  // namespace
}  // namespace Services
