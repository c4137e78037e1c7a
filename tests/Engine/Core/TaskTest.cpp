/*
 * Runs coroutine tasks and owner-bound routines frame by frame and compares what they wrote to one
 * shared journal with the order expected. Coroutines write when they get a turn, and Local writes
 * when their frames are destroyed, so a journal shows both progress and cleanup. Time passes only
 * through RunFrame and RunFrames, which lets a test look at the state between two frames. Taking
 * the journal also empties it, so an expectation covers just what happened since the last one.
 */
#include <gmock/gmock.h>

#include <random>
#include <thread>

#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Core/Task.h"
#include "Engine/Scene/SceneManager.h"

namespace Engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

std::vector<std::string> journal;
std::vector<std::string> TakeJournal() { return std::exchange(journal, {}); }

// Notes when a coroutine's locals are cleaned up.
struct Local {
  const char* name;
  ~Local() { journal.push_back(std::string(name) + " cleaned"); }
};

class Worker : public Component {
 public:
  // The input comes by value, so the coroutine's frame holds its own handle while it waits. If the
  // worker goes before the value comes, "got" is not written, but the local is still cleaned up.
  Task<> WorkOn(Task<int> input) {
    Local local{"work"};
    int value = co_await input;
    journal.push_back("got " + std::to_string(value));
  }
  // Each number is written before the wait, so Count(3) writes 1 when started and 2 after one
  // frame.
  Routine Count(int frames) {
    Local local{"count"};
    for (int i = 1; i <= frames; ++i) {
      journal.push_back(std::to_string(i));
      co_await Wait::Frame();
    }
  }
  Routine EndMyself() {
    Local local{"ending"};
    // Switching off the own object does not cut the running code short. The routine goes on to its
    // next co_await and ends there, hence "still here" but not "never".
    Object().SetActive(false);
    journal.push_back("still here");
    co_await Wait::Frame();
    journal.push_back("never");
  }
};

// Can be awaited by a call, as GCC 12 would compile wrongly?
template <class Promise, class T>
concept CanAwait = requires(Promise promise, T&& task) {
  promise.await_transform(std::forward<T>(task));
};
// Forwarding keeps the kind of value: Task<int>& stands for a named task, Task<int> for a
// temporary. Only named ones may be awaited, which is why the tests below first store a task in a
// variable.
static_assert(CanAwait<Task<>::promise_type, Task<int>&> && !CanAwait<Task<>::promise_type, Task<int>>);
static_assert(CanAwait<Routine::promise_type, Task<int>&> && !CanAwait<Routine::promise_type, Task<int>>);

class TaskTest : public testing::Test {
 protected:
  // The journal is global and would otherwise carry entries from one test into the next.
  TaskTest() { journal.clear(); }
  Worker& MakeWorker() { return app.scenes.Active().Create("worker").AddComponent<Worker>(); }
  App app;
};

TEST_F(TaskTest, ManyMayAwaitOneResultAndResumeInOrder) {
  CompletionSource<std::string> source;
  // The lambda captures nothing and takes its data as parameters, because parameters are kept in
  // the coroutine's frame while captures would stay in the lambda object.
  auto reader = [](Task<std::string> text, std::string name) -> Task<int> {
    std::string result = co_await text;
    journal.push_back(name + result);
    co_return int(result.size());
  };
  Task<int> first = reader(source.GetTask(), "a ");
  Task<int> second = reader(source.GetTask(), "b ");
  EXPECT_FALSE(first.IsDone());
  // Both readers continue inside this call, in the order in which they began to wait. Each returns
  // the length of "ready", so the sum is 5 + 5 = 10.
  source.Set("ready");
  EXPECT_THAT(TakeJournal(), ElementsAre("a ready", "b ready")) << "before Set returns";
  EXPECT_EQ(first.Result() + second.Result(), 10);
  reader(source.GetTask(), "late ");
  EXPECT_THAT(TakeJournal(), ElementsAre("late ready")) << "what is finished continues at once";
}

TEST_F(TaskTest, FailuresReachWhoAwaitsAndDetachedOnesTheLog) {
  std::vector<std::string> lines;
  auto listening = Log::Listen([&](const LogLine& line) { lines.push_back(line.text); });
  auto fail = []() -> Task<int> {
    co_await Wait::Frame();
    throw IndexError("broken");
  };
  Task<int> awaited = fail();
  auto outer = [](Task<int> inner) -> Task<> { co_await inner; }(awaited);
  // This is a second, separate failure. The awaited one surfaces through outer and leaves no line,
  // so the log holds exactly one.
  fail().Detach();
  app.RunFrame();
  app.RunFrame();
  EXPECT_THROW(outer.Result(), IndexError);
  EXPECT_THAT(lines, ElementsAre("IndexError: broken"));
}

TEST_F(TaskTest, ATaskOutlivesItsSceneButNotAsItsOwnersWork) {
  app.scenes.Declare("Next", [](Scene&) {});
  CompletionSource<int> source;
  Task<> owned = MakeWorker().WorkOn(source.GetTask());
  Task<> free = [](App& running) -> Task<> {
    auto load = running.scenes.Load("Next");
    co_await load;
    journal.push_back("in " + running.scenes.Active().Path());
  }(app);
  // The load takes the worker away, yet its coroutine stays suspended: "work cleaned" is not in
  // the journal yet. Only when the value arrives is it destroyed instead of resumed, and its task
  // reports CancelledError.
  app.RunFrame();
  EXPECT_THAT(TakeJournal(), ElementsAre("in Next"));
  source.Set(5);
  EXPECT_THAT(TakeJournal(), ElementsAre("work cleaned"));
  EXPECT_THROW(owned.Result(), CancelledError);
}

TEST_F(TaskTest, WaitsForAllAndForAny) {
  auto after = [](double seconds) -> Task<> { co_await Wait::RealSeconds(seconds); };
  Task<> fast = after(0.1), slow = after(0.3);
  CompletionSource<> broken;
  broken.Fail(FormatError("no"));
  Task<> all = WhenAll(fast, slow);
  Task<> failing = WhenAll(broken.GetTask(), slow);
  // The result is the position of the first task to finish. After 0.2 seconds fast (0.1) is done
  // and slow (0.3) is not, so it is 1.
  Task<int> any = WhenAny(slow, fast);
  app.RunFrames(2, 0.1f);
  EXPECT_TRUE(any.IsDone());
  EXPECT_EQ(any.Result(), 1);
  EXPECT_FALSE(all.IsDone());
  EXPECT_FALSE(failing.IsDone()) << "it waits for the others too";
  app.RunFrames(2, 0.1f);
  EXPECT_TRUE(all.IsDone());
  EXPECT_THROW(failing.Result(), FormatError);
}

TEST_F(TaskTest, ResultsOfOtherThreadsArriveOnTheMainThread) {
  CompletionSource<std::thread::id> source;
  // The id is read inside the posted function, so it tells which thread ran that function, not
  // which one posted it.
  std::thread other([&] { app.scheduler.Post([=] { source.Set(std::this_thread::get_id()); }); });
  other.join();
  EXPECT_FALSE(source.IsDone());
  app.RunFrame();
  EXPECT_EQ(source.GetTask().Result(), std::this_thread::get_id());
}

TEST_F(TaskTest, ExactRunsWaitForWorkElsewhere) {
  app.scheduler.waitsForResults = true;
  // Work is announced before the thread starts, so the frame cannot find nothing pending. The
  // thread posts before it calls FinishWork, so the result is queued by the time the wait ends.
  app.scheduler.BeginWork();
  bool arrived = false;
  std::thread slow([&] {
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    app.scheduler.Post([&] { arrived = true; });
    app.scheduler.FinishWork();
  });
  app.RunFrame();
  EXPECT_TRUE(arrived);
  slow.join();
}

TEST_F(TaskTest, UnfinishedTasksAreCleanedUpWhenTheRunEnds) {
  {
    App inner;
    CompletionSource<> never;
    [](CompletionSource<> source) -> Task<> {
      Local local{"task"};
      auto task = source.GetTask();
      co_await task;
    }(never);
    // The returned task was dropped at once, and still the coroutine lives on. It goes when the
    // inner app does.
    EXPECT_THAT(journal, IsEmpty());
  }
  EXPECT_THAT(TakeJournal(), ElementsAre("task cleaned"));
}

TEST_F(TaskTest, ARoutineRunsAtOnceAndEndsWithItsOwner) {
  Worker& worker = MakeWorker();
  Routine routine = worker.StartRoutine(worker.Count(3));
  EXPECT_THAT(TakeJournal(), ElementsAre("1"));
  app.RunFrame();
  EXPECT_THAT(TakeJournal(), ElementsAre("2"));
  // The routine ends within this call, not at the next frame, and switching the object on again
  // does not revive it.
  worker.Object().SetActive(false);
  EXPECT_THAT(TakeJournal(), ElementsAre("count cleaned"));
  EXPECT_TRUE(routine.IsDone());
  worker.Object().SetActive(true);
  app.RunFrames(2);
  EXPECT_THAT(TakeJournal(), IsEmpty());

  worker.StartRoutine(worker.EndMyself());
  EXPECT_THAT(TakeJournal(), ElementsAre("still here", "ending cleaned"));
}

TEST_F(TaskTest, ScaledWaitsStandStillWhileTheGamePauses) {
  Worker& worker = MakeWorker();
  auto wait = [](bool real) -> Routine {
    co_await (real ? Wait::RealSeconds(0.2) : Wait::Seconds(0.2));
    journal.push_back(real ? "real" : "scaled");
    co_await Wait::EndOfFrame();
    journal.push_back("end of frame");
  };
  worker.StartRoutine(wait(false));
  worker.StartRoutine(wait(true));
  app.clock.timeScale = 0;
  // Five frames of 0.1 make 0.5 real seconds, enough for the real wait of 0.2, while scaled time
  // does not move at all.
  app.RunFrames(5, 0.1f);
  EXPECT_THAT(TakeJournal(), ElementsAre("real", "end of frame"));
  app.clock.timeScale = 1;
  app.RunFrames(3, 0.1f);
  EXPECT_THAT(TakeJournal(), ElementsAre("scaled", "end of frame"));
}

TEST_F(TaskTest, ARoutineGetsNoTurnOnceItsOwnerIsGoing) {
  Worker& worker = MakeWorker();
  worker.StartRoutine(worker.Count(9));
  worker.Object().Destroy();
  app.RunFrame();
  EXPECT_THAT(TakeJournal(), ElementsAre("1", "count cleaned"));

  // Not even where what it waits for is there already.
  Worker& other = MakeWorker();
  // Awaiting a finished task would normally continue at once, so this shows that the owner is
  // checked even without a real wait.
  other.StartRoutine([](Component& owner, Task<> finished) -> Routine {
    owner.Object().SetActive(false);
    co_await finished;
    journal.push_back("never");
  }(other, FinishedTask()));
  app.RunFrames(2);
  EXPECT_THAT(TakeJournal(), IsEmpty());
}

// Whoever has waited longest goes on first, however often the others began anew.
TEST_F(TaskTest, RandomWaitsEndInTheOrderInWhichTheyBegan) {
  // A model of one waiter: when its present wait ends, and the index of the wait that follows.
  struct Waiting {
    int who;
    double due;
    size_t next;
  };
  constexpr int frames = 300;
  std::mt19937 random(1);
  std::vector<int> order;
  std::vector<std::vector<double>> waits(12);
  std::vector<Waiting> expected;
  for (int who = 0; who < 12; ++who) {
    // Waits run from 0.01 to 0.36 in steps of 0.05. The extra 0.01 keeps their ends away from the
    // frame times, where rounding could decide. The fixed seed gives the same waits in each run.
    for (int i = 0; i < frames; ++i) waits[who].push_back(random() % 8 * 0.05 + 0.01);
    [](int me, std::vector<double> mine, std::vector<int>* log) -> Task<> {
      for (double seconds : mine) {
        co_await Wait::Seconds(seconds);
        log->push_back(me);
      }
    }(who, waits[who], &order);
    expected.push_back({who, app.clock.Time() + waits[who][0], 1});
  }
  for (int frame = 0; frame < frames; ++frame) {
    app.RunFrame(0.05f);
    std::vector<int> due;
    std::vector<Waiting> later, anew;
    for (const Waiting& each : expected) {
      if (each.due > app.clock.Time()) {
        later.push_back(each);
        continue;
      }
      due.push_back(each.who);
      if (each.next < waits[each.who].size())
        anew.push_back({each.who, app.clock.Time() + waits[each.who][each.next], each.next + 1});
    }
    ASSERT_EQ(std::exchange(order, {}), due) << frame;
    // Those still waiting stay ahead of those that began a new wait in this frame, which keeps the
    // list sorted by when each wait began.
    later.insert(later.end(), anew.begin(), anew.end());
    expected = later;
  }
}

}  // namespace
}  // namespace Engine
