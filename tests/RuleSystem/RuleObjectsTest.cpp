/*
 * Covers the small value objects that rules work with: tag queries, numbers that move over time,
 * the library of eases and typed lists. Each is built directly, without a running rule. The tests
 * fix the text form of tags and their meaning as a query, the timing of queued animations, and
 * what happens with unknown eases and with indices out of range.
 */
#include <gmock/gmock.h>

#include "Engine/Core/Log.h"
#include "RuleSystem/AniNumber.h"
#include "RuleSystem/EasingData.h"
#include "RuleSystem/RuleLists.h"
#include "RuleSystem/Tags.h"

namespace Kelbo {
namespace {

using testing::ElementsAre;
using Texts = std::vector<std::string>;

std::shared_ptr<EasingData> Ease(float from, float to) {
  auto ease = std::make_shared<EasingData>();
  ease->curve = Engine::Curve::Linear(0, from, 1, to);
  return ease;
}

TEST(Tags, AreReadAndWrittenAsText) {
  // A leading "&" asks for all tags instead of one, and "!" marks a tag as excluded. Spaces are
  // cut at the ends of the whole text only, so the one after a comma stays part of its tag, and an
  // empty tag between two commas is kept.
  const struct {
    std::string text;
    Texts tags, excluded;
    Tags::Selector selector;
    std::string written;
  } cases[] = {
      {"", {}, {}, Tags::Selector::Or, ""},
      {"&", {}, {}, Tags::Selector::And, "&"},
      {"&a,!b", {"a", "b"}, {"b"}, Tags::Selector::And, "&a,!b"},
      {" a, b ", {"a", " b"}, {}, Tags::Selector::Or, "a, b"},
      {"b,,a", {"b", "", "a"}, {}, Tags::Selector::Or, "b,,a"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.text);
    const auto tags = Tags::Parse(c.text);
    EXPECT_EQ(tags->GetTags(), c.tags);
    // Works because no case excludes more than one tag.
    for (const std::string& tag : c.tags) EXPECT_EQ(tags->IsExcluded(tag), c.excluded == Texts{tag});
    EXPECT_EQ(tags->GetSelector(), c.selector);
    EXPECT_EQ(tags->ToText(), c.written);
  }
}

TEST(Tags, MeanInstancesByTheirTags) {
  // An excluded tag is met when the instance lacks it. With "a,!b" one met tag is enough, so an
  // instance with neither fits and one with both fits through a. A query without tags fits nothing
  // with Or and everything with And.
  const struct {
    std::string query;
    Texts tags;
    bool meant;
  } cases[] = {
      {"a,!b", {"a"}, true},      {"a,!b", {"b"}, false},      {"a,!b", {}, true},
      {"a,!b", {"a", "b"}, true}, {"&a,!b", {"a"}, true},      {"&a,!b", {"a", "b"}, false},
      {"&a,!b", {}, false},       {"&a,b", {"b", "c"}, false}, {"&a,b", {"b", "c", "a"}, true},
      {"", {"a"}, false},         {"&", {"a"}, true},          {"&", {}, true},
  };
  for (const auto& c : cases)
    EXPECT_EQ(Tags::Parse(c.query)->Evaluate(c.tags), c.meant)
        << c.query << " for " << Engine::Class::Of(c).Name();
}

TEST(Tags, StaySortedWhileEdited) {
  Tags tags({"cherry"});
  tags.AddTag("Banana");
  tags.AddTag("apple", true);
  tags.AddTag("apple");
  // The order ignores case, as "Banana" would otherwise come first. Adding "apple" a second time
  // neither doubles it nor lifts its exclusion.
  EXPECT_THAT(tags.GetTags(), ElementsAre("apple", "Banana", "cherry"));
  EXPECT_TRUE(tags.IsExcluded("apple"));
  tags.RemoveTag(tags.GetTags().front());
  EXPECT_EQ(tags.ToText(), "Banana,cherry");
  EXPECT_FALSE(tags.IsExcluded("apple"));
}

TEST(AniNumber, PlaysItsAnimationsOneAfterTheOther) {
  AniNumber number(0);
  const auto ease = Ease(0, 1);
  // Each call gives the present time, the target, the duration and the ease. The second animation
  // is added at 1 but waits for the first, so it runs from 2 to 6.
  number.EnqueueAnimation(0, 10, 2, ease);
  number.EnqueueAnimation(1, 20, 4, ease);
  EXPECT_EQ(number.GetValue(1), 5);
  EXPECT_EQ(number.GetTimeRemaining(1), 5);
  EXPECT_EQ(number.GetFinalValue(1), 20);
  // Takes no time: it gives the target of the last animation that GetValue has found finished. It
  // turns to 10 only after the value at 3 was read, so the order of these lines matters.
  EXPECT_EQ(number.GetSettledValue(), 0);
  // One of the four seconds has passed, a quarter of the way from 10 to 20.
  EXPECT_EQ(number.GetValue(3), 12.5f);
  EXPECT_EQ(number.GetSettledValue(), 10);
  EXPECT_TRUE(number.IsAnimating(6));
  EXPECT_EQ(number.GetValue(7), 20);
  EXPECT_FALSE(number.IsAnimating(7));
  EXPECT_EQ(number.GetTimeRemaining(7), 0);
}

TEST(AniNumber, EndsWhereItsEaseEnds) {
  AniNumber number(0);
  number.EnqueueAnimation(0, 10, 1, Ease(0, 0.5f));
  number.EnqueueAnimation(0, 10, 0, Ease(1, 0));  // takes no time, so only the start counts
  EXPECT_EQ(number.GetFinalValue(0.5f), 10);
  // The ease ends at 0.5, so the number stops halfway to 10.
  EXPECT_EQ(number.GetValue(1), 5);
  EXPECT_EQ(number.GetValue(2), 10);
}

TEST(AniNumber, KeepsTheReachedValueWhenCleared) {
  AniNumber number(4);
  number.EnqueueAnimation(10, 8, 4, Ease(0, 1));
  const auto copy = std::static_pointer_cast<AniNumber>(number.Clone());
  // At 11 a quarter of the way from 4 to 8 is done, so the number stays at 5. The copy was made
  // before and still runs to 8.
  number.ClearAnimations(11);
  EXPECT_EQ(number.GetValue(20), 5);
  EXPECT_EQ(copy->GetValue(20), 8);
  EXPECT_THROW(number.EnqueueAnimation(0, 1, 1, nullptr), Engine::MissingObjectError);
}

TEST(EasingLibrary, LogsWhatItLacks) {
  EasingLibrary library;
  library.eases = {Ease(0, 1)};
  library.eases[0]->guid = "linear";
  std::string logged;
  const auto listener = Engine::Log::Listen([&](const Engine::LogLine& line) { logged = line.text; });
  EXPECT_EQ(library.GetEase("linear"), library.eases[0]);
  EXPECT_EQ(logged, "");
  // A missing ease is no exception: the caller gets null and has to cope with it.
  EXPECT_EQ(library.GetEase("bouncy"), nullptr);
  EXPECT_EQ(logged, "Missing ease in EasingLibrary, guid: bouncy");
}

class EventList final : public ListGeneric<EventList, RuleEvent> {
 public:
  using ListGeneric::ListGeneric;
};

TEST(RuleLists, CanBeEditedWhateverTheyHold) {
  TextList list({"a", "b"});
  // Index 2 is the count here, so this appends; inserting "c" at the same place then pushes "d"
  // back.
  list.InsertAt(2, "d");
  list.InsertAt(2, "c");
  list.RemoveAt(0);
  EXPECT_EQ(list.Join("-"), "b-c-d");
  EXPECT_EQ(list.IndexOf("d"), 2);
  EXPECT_EQ(list.IndexOf("a"), -1);
  EXPECT_EQ(list.GetValue(1).GetValue<std::string>(), "c");
  // Appending a list to itself has to stop at the three texts it held at the start.
  list.Append(list);
  EXPECT_EQ(list.Count(), 6);
  for (int index : {-1, 6}) {
    EXPECT_THROW(list.GetValue(index), Engine::IndexError);
    EXPECT_THROW(list.RemoveAt(index), Engine::IndexError);
  }
  EXPECT_THROW(list.InsertAt(7, "x"), Engine::IndexError);
  // A list takes only the entries of a list with the same element type.
  EXPECT_THROW(list.Append(EventList({{"go"}})), Engine::ArgumentError);
}

}  // namespace
}  // namespace Kelbo
