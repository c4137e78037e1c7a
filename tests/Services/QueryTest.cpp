/*
 * Checks which documents a Query finds and in which order: against lists written by hand, page by
 * page in both directions, across kinds of values, and against a plain sorted list under random
 * changes. Ids joins the ids of a result with spaces, so one comparison of text covers choice and
 * order. Documents equal in the ordered fields follow by id, in the direction of the order, and
 * the paging and random tests rest on that.
 */
#include <gmock/gmock.h>

#include <random>

#include "Services/DocumentDatabase.h"
#include "tests/Services/TestHost.h"

namespace Services {
namespace {

using By = Query::Test;

class QueryTest : public ServiceTest {
 protected:
  std::string Ids(const DocumentStore::Documents& documents) {
    std::string ids;
    for (const auto& document : documents) ids += (ids.empty() ? "" : " ") + document.Id();
    return ids;
  }
  std::string Ids(const Query& query) { return Ids(Wait(store.Get(query))); }
  void Add(const std::string& id, Value data) { store.Set({"public", id}, std::move(data)); }

  std::unique_ptr<ServiceHost> host = Open("device", true);
  DocumentStore& store = host->documents;
  // Where, OrderBy and the limits change the query they are called on, so tests work on copies of
  // this one.
  const Query all{StorePath{"public"}};
};

TEST_F(QueryTest, FiltersAndOrders) {
  // The gaps matter: c has a text for tags instead of a list, d has no tags, e has no at, and f
  // has null for v and a text for at.
  Add("a", Map({{"v", 14}, {"at", 3}, {"tags", Value::List{"x", "y"}}, {"in", Map({{"n", 1}})}}));
  Add("b", Map({{"v", 15}, {"at", 1}, {"tags", Value::List{"y", "y"}}, {"in", Map({{"n", 2}})}}));
  Add("c", Map({{"v", 15.0}, {"at", 2.5}, {"tags", "x"}}));
  Add("d", Map({{"v", 16}, {"at", 2}}));
  Add("e", Map({{"v", 15}}));
  Add("f", Map({{"v", nullptr}, {"at", "text"}}));
  // Would fit several filters below, but lies in a collection beneath a, so queries on public must
  // not find it.
  store.Set({"public", "a", "levels", "sub"}, Map({{"v", 15}, {"at", 1}}));

  struct Case {
    const char* name;
    std::function<void(Query&)> build;
    const char* ids;
  };
  // Captures copies, for the parameters are gone when the filter is built. A range keeps to its
  // kind of value: above 2.5 there is only a with 3, and not f with its text.
  auto at = [](By test, Value value) { return [=](Query& q) { q.Where("at", test, value); }; };
  for (const Case& one : std::vector<Case>{
           {"everything, by id", [](Query&) {}, "a b c d e f"},
           {"equal across kinds of numbers", [](Query& q) { q.Where("v", 15); }, "b c e"},
           {"null", [](Query& q) { q.Where("v", nullptr); }, "f"},
           {"one of",
            [](Query& q) {
              // 14 is named twice, but a may come only once.
              q.WhereIn("v", {15, 14, 14});
            },
            "a b c e"},
           {"two filters", [](Query& q) { q.Where("v", 15).Where("at", 1); }, "b"},
           {"contradiction", [](Query& q) { q.Where("v", 15).Where("v", 14); }, ""},
           {"element", [](Query& q) { q.Where("tags", By::Contains, "y"); }, "a b"},
           {"inner field", [](Query& q) { q.Where("in.n", 2); }, "b"},
           {"order, without the field never", [](Query& q) { q.OrderBy("at"); }, "b d c a f"},
           {"descending", [](Query& q) { q.OrderBy("at", true); }, "f a c d b"},
           {"two orders", [](Query& q) { q.OrderBy("v", true).OrderBy("at"); }, "d b c a f"},
           {"one of, by another field",
            [](Query& q) {
              // a, b and c have 3, 1 and 2.5; e is left out without the field. Downwards that is a
              // c b, of which the first two stay.
              q.WhereIn("v", {14, 15}).OrderBy("at", true).Limit(2);
            },
            "a c"},
           {"less", at(By::Less, 2.5), "b d"},
           {"less or equal", at(By::LessOrEqual, 2.5), "b d c"},
           {"greater, same kind only", at(By::Greater, 2.5), "a"},
           {"greater or equal", at(By::GreaterOrEqual, 2.5), "c a"},
           {"between",
            [](Query& q) { q.Where("at", By::Greater, 1).Where("at", By::Less, 3).OrderBy("at", true); },
            "c d"},
           {"first", [](Query& q) { q.OrderBy("at").Limit(2); }, "b d"},
           {"last, in order", [](Query& q) { q.OrderBy("at").LimitToLast(2); }, "a f"},
           {"last of one of",
            [](Query& q) {
              // Of a c b the last two stay, in the order of the query and not turned round.
              q.WhereIn("v", {14, 15}).OrderBy("at", true).LimitToLast(2);
            },
            "c b"},
       }) {
    Query query = all;
    one.build(query);
    EXPECT_EQ(Ids(query), one.ids) << one.name;
  }
  EXPECT_EQ(Ids(Query::Group("levels")), "sub");
  EXPECT_EQ(Ids(Query(StorePath{"public", "a", "levels"})), "sub");
  Query wrong = all;
  // A range on one field cannot go with a first order by another.
  wrong.Where("at", By::Less, 1).OrderBy("v");
  EXPECT_THROW(Wait(store.Get(wrong)), Engine::ArgumentError);
}

// Indexes follow documents that change after they were made.
TEST_F(QueryTest, ResultsFollowChanges) {
  Query picks = all;
  picks.Where("pick", true).OrderBy("at", true);
  Add("a", Map({{"pick", true}, {"at", 1}}));
  Add("b", Map({{"pick", false}, {"at", 2}}));
  EXPECT_EQ(Ids(picks), "a");
  auto other = Open("other", true);
  Wait(other->documents.Update({"public", "b"}, Map({{"pick", true}})));
  EXPECT_EQ(Ids(picks), "b a");
  Wait(other->documents.Update({"public", "a"}, Map({{"at", 3}})));
  EXPECT_EQ(Ids(picks), "a b");
  Wait(store.Delete({"public", "a"}));
  EXPECT_EQ(Ids(picks), "b");
}

// Many games share a time, as after an import.
TEST_F(QueryTest, PagesGoForwardAndBackWithoutLossOrRepeat) {
  constexpr int games = 35;
  constexpr int page = 10;
  WriteBatch batch;
  // i / 4 gives the times 0 to 8, with four games each but three at 8. Downwards that makes groups
  // of 3, 4, 4 and so on, so the first page of 10 ends inside the games of time 6.
  for (int i = 0; i < games; ++i)
    batch.Set({"public", "game" + std::to_string(i)}, Map({{"version", 14 + i % 3}, {"publishedAt", i / 4}}));
  Wait(store.Commit(batch));
  Query feed = all;
  feed.WhereIn("version", {14, 15, 16}).OrderBy("publishedAt", true);
  const std::string expected = Ids(feed);

  std::vector<DocumentStore::Documents> pages;
  while (true) {
    Query next = feed;
    next.Limit(page);
    // Starts after a document, not after a time, since the rest of the games with that time would
    // be lost otherwise.
    if (!pages.empty()) next.StartAfter(pages.back().back());
    auto documents = Wait(store.Get(next));
    if (documents.empty()) break;
    pages.push_back(documents);
  }
  ASSERT_EQ(pages.size(), 4u);
  std::string forward;
  for (const auto& documents : pages) forward += (forward.empty() ? "" : " ") + Ids(documents);
  EXPECT_EQ(forward, expected);

  Query backwardFeed = all;
  backwardFeed.WhereIn("version", {14, 15, 16}).OrderBy("publishedAt");
  for (size_t i = pages.size() - 1; i > 0; --i) {
    const DocumentSnapshot first = pages[i].front();
    Query previous = feed;
    // LimitToLast takes the ten next to first. Limit would take the ten at the head of the feed,
    // which is page 0 whatever i is.
    previous.EndBefore(first).LimitToLast(page);
    EXPECT_EQ(Ids(previous), Ids(pages[i - 1]));
    // The same page, read in the other direction.
    Query turned = backwardFeed;
    // Works only because games of one time change their order by id as well when the direction
    // turns.
    turned.StartAfter(first).Limit(page);
    auto documents = Wait(store.Get(turned));
    std::reverse(documents.begin(), documents.end());
    EXPECT_EQ(Ids(documents), Ids(pages[i - 1]));
    Query again = feed;
    again.StartAt(first).EndAt(pages[i].back());
    EXPECT_EQ(Ids(again), Ids(pages[i]));
  }
}

TEST_F(QueryTest, ValuesSortAcrossKinds) {
  // Written in the order expected. As doubles 2^53 and 2^53 + 1 would be equal, so whole numbers
  // have to be compared exactly. Text goes by bytes: B before a, a space before letters, and ä
  // last.
  Value::List sorted{nullptr,
                     false,
                     true,
                     -std::numeric_limits<double>::infinity(),
                     std::numeric_limits<int64_t>::min(),
                     -1.5,
                     0,
                     0.5,
                     (int64_t(1) << 53),
                     (int64_t(1) << 53) + 1,
                     (int64_t(1) << 53) + 2,
                     std::numeric_limits<int64_t>::max() - 1,
                     std::numeric_limits<int64_t>::max(),
                     Engine::DateTime{0},
                     Engine::DateTime{1},
                     "",
                     std::string_view("\0", 1),
                     "B",
                     "a",
                     "a b",
                     "aa",
                     "ä",
                     Value::List{},
                     Value::List{1},
                     Value::List{1, 0},
                     Map({}),
                     Map({{"a", 1}})};
  std::string up;
  std::string down;
  WriteBatch batch;
  for (size_t i = 0; i < sorted.size(); ++i) {
    // Gives distinct ids of three digits whose order is not that of the values: 100, 137 and so
    // on, then 877 for i = 21 and 114 for i = 22. A result sorted by id would show at once.
    std::string id = std::to_string(100 + i * 37 % 800);
    batch.Set({"public", id}, Map({{"v", sorted[i]}, {"one", 1}}));
    up += (up.empty() ? "" : " ") + id;
    down = id + (down.empty() ? "" : " ") + down;
  }
  Wait(store.Commit(batch));
  Query ascending = all;
  Query descending = all;
  Query second = all;
  EXPECT_EQ(Ids(ascending.OrderBy("v")), up);
  EXPECT_EQ(Ids(descending.OrderBy("v", true)), down);
  EXPECT_EQ(Ids(second.OrderBy("one").OrderBy("v", true)), down);
}

// Against a plain list that is filtered and sorted.
TEST_F(QueryTest, RandomQueriesAgreeWithAPlainList) {
  // The seed is fixed and mt19937 gives the same numbers everywhere, so a step that fails does so
  // again in the next run.
  std::mt19937 random(1);
  auto pick = [&](int count) { return int(random() % unsigned(count)); };
  const Caller server{"", true};
  DocumentDatabase database((folder / "random.db").string());
  std::map<std::string, std::pair<int, int>> documents;
  for (int step = 0; step < 400; ++step) {
    // Only 40 ids, so writes often meet a document that exists, and a deletion may meet none.
    const std::string id = "d" + std::to_string(pick(40));
    WriteBatch batch;
    if (pick(4)) {
      documents[id] = {pick(5), pick(9)};
      batch.Set({"things", id}, Map({{"a", documents[id].first}, {"b", documents[id].second}}));
    } else {
      documents.erase(id);
      batch.Delete({"things", id});
    }
    database.Apply(batch.Writes(), server);

    using Test = Query::Test;
    const Test test = std::array{Test::Less, Test::LessOrEqual, Test::Greater, Test::GreaterOrEqual}[pick(4)];
    const int wantedA = pick(5), limitB = pick(9), most = 1 + pick(8);
    const bool filtersA = pick(2), isDescending = pick(2), isFromEnd = pick(2);
    Query query(StorePath{"things"});
    if (filtersA) query.Where("a", wantedA);
    query.Where("b", test, limitB).OrderBy("b", isDescending);
    isFromEnd ? query.LimitToLast(most) : query.Limit(most);

    // Pairs of b and id sort by id where b is equal, as the query does; reversing the whole list
    // turns the ids too.
    std::vector<std::pair<int, std::string>> expected;
    for (const auto& [name, values] : documents) {
      const int b = values.second;
      const bool fits = test == Test::Less          ? b < limitB
                        : test == Test::LessOrEqual ? b <= limitB
                        : test == Test::Greater     ? b > limitB
                                                    : b >= limitB;
      if (fits && (!filtersA || values.first == wantedA)) expected.emplace_back(b, name);
    }
    std::ranges::sort(expected);
    if (isDescending) std::ranges::reverse(expected);
    if (int(expected.size()) > most) {
      // Brings the last entries to the front, where resize keeps them: of 1 2 3 4 5 with most 2 it
      // makes 4 5 1 2 3, then 4 5.
      if (isFromEnd) std::ranges::rotate(expected, expected.end() - most);
      expected.resize(size_t(most));
    }
    std::vector<std::pair<int, std::string>> found;
    for (const auto& each : database.Get(query, server))
      found.emplace_back(int(each.document.Find("b")->AsInt()), each.document.Id());
    ASSERT_EQ(found, expected) << step;
  }
}

}  // namespace
}  // namespace Services
