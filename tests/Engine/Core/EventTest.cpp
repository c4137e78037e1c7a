#include <gtest/gtest.h>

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
  EXPECT_EQ(shape, Ref<Shape>());
  EXPECT_THROW(shape->Sides(), MissingObjectError);
}

TEST(ClassTest, KnowsNamesAndBases) {
  Square square;
  const Owner& seen = square;
  EXPECT_EQ(Class::Of(seen), Class::Of<Square>());
  EXPECT_EQ(Class::Of(seen).Name(), "Square");
  EXPECT_EQ(Class::Of<IndexError>().FullName(), "Engine.IndexError");
  EXPECT_TRUE(Class::Of(seen).IsA<Shape>());
  EXPECT_TRUE(Class::Of(seen).IsA<Trackable>());
  EXPECT_FALSE(Class::Of<Owner>().IsA<Square>());
}

}  // namespace
}  // namespace Engine
