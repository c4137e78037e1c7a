/*
 * Checks events, weak references and class information, which share one idea: a Trackable object
 * can be deleted while others still point at it. An event drops the listeners of a deleted owner,
 * and a Ref to such an object reads as empty. Listeners may add, remove and delete while the event
 * is being raised. The last test makes such changes at random and compares the event with a plain
 * list after each raise.
 */
#include <gtest/gtest.h>

#include <random>

#include "Engine/Core/Class.h"
#include "Engine/Core/Errors.h"
#include "Engine/Core/Event.h"
#include "Engine/Core/Ref.h"

namespace Engine {
namespace {

struct Owner : Trackable {};

TEST(EventTest, CallsTheListenersItHadWhenRaisedExceptThoseOfGoneOwners) {
  Event<int> event;
  std::string calls;
  auto first = std::make_unique<Owner>();
  auto second = std::make_unique<Owner>();
  Subscription removed = 0;
  event.Add(*first, [&](int) {
    calls += "a";
    second.reset();
    event.Remove(removed);
    event.Add([&](int) { calls += "new"; });
  });
  event.Add(*second, [&](int) { calls += "b"; });
  removed = event.Add([&](int value) { calls += std::to_string(value); });
  event(7);
  // The first listener deletes the owner of "b", so "b" is skipped. The one removed by
  // subscription is still called in this raise, and the one just added has to wait for the next.
  EXPECT_EQ(calls, "a7");
  first.reset();
  event(8);
  EXPECT_EQ(calls, "a7new");
  EXPECT_EQ(event.Count(), 1u);
}

TEST(EventTest, AnExceptionStopsTheRaiseAndReachesTheRaiser) {
  Event<> event;
  bool called = false;
  event.Add([] { throw IndexError("no"); });
  event.Add([&] { called = true; });
  EXPECT_THROW(event(), IndexError);
  EXPECT_FALSE(called);
}

struct Shape {
  virtual ~Shape() = default;
  virtual int Sides() = 0;
};
// Shape is not Trackable itself and is the second base, so a Ref<Shape> must find out through the
// whole object that it is gone.
struct Square : Owner, Shape {
  int Sides() override { return 4; }
};

TEST(RefTest, InterfacesReadAbsentWithTheObjectBehindThem) {
  auto square = std::make_unique<Square>();
  Ref<Shape> shape = square.get();
  Ref<Owner> owner = Ref<Square>(square.get());
  EXPECT_EQ(shape->Sides(), 4);
  square.reset();
  EXPECT_FALSE(shape);
  EXPECT_TRUE(owner == nullptr);
  // A reference whose object is gone equals one that was never set, but using it throws.
  EXPECT_EQ(shape, Ref<Shape>());
  EXPECT_THROW(shape->Sides(), MissingObjectError);
}

TEST(ClassTest, KnowsNamesAndBases) {
  Square square;
  const Owner& seen = square;
  // Of looks at the object itself and not at the declared type, so a Square seen as an Owner is
  // still a Square.
  EXPECT_EQ(Class::Of(seen), Class::Of<Square>());
  EXPECT_EQ(Class::Of(seen).Name(), "Square");
  EXPECT_EQ(Class::Of<IndexError>().FullName(), "Engine.IndexError");
  EXPECT_TRUE(Class::Of(seen).IsA<Shape>());
  EXPECT_TRUE(Class::Of(seen).IsA<Trackable>());
  EXPECT_FALSE(Class::Of<Owner>().IsA<Square>());
}

// Listeners that come and go, also while they are called, against a plain list.
TEST(EventTest, RandomSubscriptionsAgreeWithAPlainList) {
  struct Known {
    int name;
    Subscription subscription;
    int owner;  // -1: none
  };
  // The fixed seed repeats the same changes on each run, so a failing step number can be reached
  // again.
  std::mt19937 random(1);
  auto pick = [&](int count) { return int(random() % unsigned(count)); };
  Event<> event;
  std::vector<Known> known;
  std::vector<std::unique_ptr<Owner>> owners(5);
  std::vector<int> heard;
  int last = 0;
  std::function<void()> change = [&] {
    const int owner = pick(5), action = pick(4);
    if (!owners[size_t(owner)]) owners[size_t(owner)] = std::make_unique<Owner>();
    // Two of four draws add a listener, one removes one, and one deletes an owner. With nothing to
    // remove, an owner is deleted instead.
    if (action < 2) {
      const int name = ++last;
      auto listener = [&, name] {
        heard.push_back(name);
        // Every fifth listener changes the event from within its own call. The limit of 30 keeps
        // the list from growing without end.
        if (name % 5 == 0 && known.size() < 30) change();
      };
      const bool isOwned = pick(2);
      known.push_back({name, isOwned ? event.Add(*owners[size_t(owner)], listener) : event.Add(listener),
                       isOwned ? owner : -1});
    } else if (action == 2 && !known.empty()) {
      const auto gone = known.begin() + pick(int(known.size()));
      event.Remove(gone->subscription);
      known.erase(gone);
    } else {
      owners[size_t(owner)] = nullptr;
      // Mirrors in the list what the event has to do on its own when the owner dies. Listeners
      // without an owner hold -1 and stay.
      std::erase_if(known, [&](const Known& each) { return each.owner == owner; });
    }
  };
  for (int step = 0; step < 1000; ++step) {
    change();
    // Whoever is there from before to after is called, once and in order; new ones are not.
    const std::vector<Known> before = known;
    // Names only rise, so a name above this one was added during the raise and must not be heard
    // in it.
    const int newest = last;
    heard.clear();
    event();
    ASSERT_TRUE(std::ranges::is_sorted(heard) && std::ranges::adjacent_find(heard) == heard.end()) << step;
    ASSERT_TRUE(heard.empty() || heard.back() <= newest) << step;
    for (const Known& each : before) {
      // Listeners that went during the raise may have been called or not, so they are not checked.
      const bool isStill = std::ranges::find(known, each.name, &Known::name) != known.end();
      ASSERT_TRUE(!isStill || std::ranges::count(heard, each.name) == 1) << step;
    }
    ASSERT_EQ(event.Count(), known.size()) << step;
  }
}

}  // namespace
}  // namespace Engine
