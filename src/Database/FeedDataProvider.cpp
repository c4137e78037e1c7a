/*
 * Fills windows of a game feed from the document store. The base class owns the window and calls
 * the virtual GetSnapshots functions, which differ in where documents come from: a query for each
 * window, or a list that is kept whole and cut by WindowFrom. Load then turns the documents into
 * elements and raises onDataLoaded. The home feed asks three other providers for documents without
 * loading their windows, and joins the answers into its own list. Lists and windows change after
 * waits, so the order of waiting and writing matters throughout.
 */
#include "Database/FeedDataProvider.h"

#include <algorithm>

#include "Database/CurrentGameQueue.h"
#include "Database/DatabaseInternal.h"
#include "Database/GameDataDbCommon.h"
#include "Database/ThumbnailUtils.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Foundation/Collections.h"
#include "Foundation/Events/Events.h"
#include "Foundation/SubtractiveRandom.h"
#include "Storage/GameData.h"

namespace Kelbo {

using Engine::Task;
using Services::DocumentSnapshot;
using Services::Query;

namespace {

// Moves within a kept list end as late as if they were read.
constexpr double moveSeconds = 0.1;

Query SupportedGames(const std::string& collection) {
  Query query{Services::StorePath{collection}};
  return GameDataDbCommon::OnlySupported(query);
}

// Takes the shared pointer by value, so the game stays alive until its address is found, even if
// the window has moved on.
Task<> FindThumbnail(std::shared_ptr<GameData> game) {
  auto finding = ThumbnailUtils::GetUrl(ThumbnailType::Game, game->guid, game->guid);
  std::string url = co_await finding;
  game->thumbnailUrl = url;
}

// Returns without waiting for the thumbnail, so thumbnailUrl may be filled in later than
// onDataLoaded.
std::shared_ptr<GameData> ReadGame(const DocumentSnapshot& snapshot) {
  auto game = std::make_shared<GameData>(GameData::ReadSound(snapshot.Data(), snapshot.Id()));
  TrafficStats::RecordDocumentRead(snapshot);
  FindThumbnail(game).Detach();
  return game;
}

// Takes the local date, so that the day changes at local midnight, and counts from 1970, whose
// first day is 0.
int LocalDay() {
  const auto today = Engine::DateTime::FromParts(Engine::DateTime::UtcNow().LocalParts());
  return today.DayNumber() - Engine::DateTime::FromUnixSeconds(0).DayNumber();
}

}  // namespace

// ---- The window

void FeedDataProviderBase::Describe(Engine::Fields<FeedDataProviderBase>& f) {
  f.Field("capacity", &FeedDataProviderBase::capacity);
}

const GameDataFeedElement& FeedDataProviderBase::operator[](int place) const { return At(_elements, place); }

// With a capacity of 10, the window before element 25 starts at 15; before element 4 it starts at
// 0 and not at -6.
int FeedDataProviderBase::StartBefore(const GameDataFeedElement& before) const {
  return std::max(0, before.index - capacity);
}

Task<> FeedDataProviderBase::LoadAfterAsync(GameDataFeedElement after) {
  return Load(after.index + 1, GetSnapshotsAfter(after));
}

Task<> FeedDataProviderBase::LoadBeforeAsync(GameDataFeedElement before) {
  return Load(StartBefore(before), GetSnapshotsBefore(before));
}

// Empties the window at once and fills it when the documents arrive. Each load takes a number, and
// one that finds a newer number after its wait leaves without touching anything, so a slow early
// answer cannot overwrite a later one. The documents must not outnumber the capacity, since the
// window has just that many places.
Task<> FeedDataProviderBase::Load(int startIndex, Task<Snapshots> reading) {
  const int load = ++_lastLoad;
  _elements.assign(size_t(capacity), {});
  _startIndex = startIndex;
  _isLoading = true;
  const Snapshots snapshots = co_await reading;
  if (load != _lastLoad) co_return;
  _count = 0;
  for (const DocumentSnapshot& snapshot : snapshots) {
    At(_elements, _count) = {snapshot, ReadGame(snapshot), _startIndex + _count};
    ++_count;
  }
  _isLoading = false;
  // Raised last, so that listeners find a filled window that is no longer loading and may start
  // the next load.
  onDataLoaded();
}

// ---- One collection

void CollectionFeedDataProvider::Describe(Engine::Fields<CollectionFeedDataProvider>& f) {
  f.Base<FeedDataProviderBase>()
      .Field("collectionName", &CollectionFeedDataProvider::collectionName)
      .Field("sortFieldName", &CollectionFeedDataProvider::sortFieldName)
      .Field("publishedOnly", &CollectionFeedDataProvider::publishedOnly);
}

// The first, next and previous windows all build on this query. Filters and order must be the same
// for them, or games would be skipped or repeated between windows.
Query CollectionFeedDataProvider::MakeQuery() const {
  Query query = SupportedGames(collectionName);
  if (publishedOnly) query.Where("isPublished", true);
  // Only times: whatever else a strange client stored there would come before them all.
  if (sortFieldName == GameData::publishedAtFieldName)
    query.Where(sortFieldName, Query::Test::GreaterOrEqual, Engine::DateTime());
  return query.OrderBy(sortFieldName, true).Limit(capacity);
}

Task<FeedDataProviderBase::Snapshots> CollectionFeedDataProvider::GetInitialSnapshots() {
  return DatabaseInternal::Store().Get(MakeQuery());
}

Task<FeedDataProviderBase::Snapshots> CollectionFeedDataProvider::GetSnapshotsAfter(
    GameDataFeedElement after) {
  // The document itself marks the place, not its index, so games published in the meantime do not
  // shift the next window.
  return DatabaseInternal::Store().Get(MakeQuery().StartAfter(after.snapshot));
}

Task<FeedDataProviderBase::Snapshots> CollectionFeedDataProvider::GetSnapshotsBefore(
    GameDataFeedElement before) {
  // At the start, the games before the element might not fill the window, which
  // would look like the end of the feed.
  if (StartBefore(before) == 0) return GetInitialSnapshots();
  // LimitToLast takes the games right before the element: with a capacity of 10 and element 25,
  // those at 15 to 24. Counting from the front would give the start of the feed instead.
  return DatabaseInternal::Store().Get(MakeQuery().EndBefore(before.snapshot).LimitToLast(capacity));
}

// ---- Kept lists

FeedDataProviderBase::Snapshots ListFeedDataProvider::WindowFrom(int start) const {
  const int size = int(_snapshots.size());
  // Start is held to the size, so a window past the end is empty. Of 23 documents with a capacity
  // of 10, start 20 gives three and start 30 gives none.
  const auto first = _snapshots.begin() + std::min(start, size);
  return {first, first + std::min<std::ptrdiff_t>(capacity, _snapshots.end() - first)};
}

Task<FeedDataProviderBase::Snapshots> ListFeedDataProvider::GetSnapshotsAfter(GameDataFeedElement after) {
  co_await Engine::Wait::RealSeconds(moveSeconds);
  // Cut after the wait, from the list as it is by then.
  co_return WindowFrom(after.index + 1);
}

Task<FeedDataProviderBase::Snapshots> ListFeedDataProvider::GetSnapshotsBefore(GameDataFeedElement before) {
  co_await Engine::Wait::RealSeconds(moveSeconds);
  co_return WindowFrom(StartBefore(before));
}

// Seeds the generator with the day, draws one number for each pick and sorts by the numbers. The
// same picks arriving in the same order therefore give the same result all day.
FeedDataProviderBase::Snapshots CuratedDataProvider::InDailyOrder(Snapshots picks, int day) {
  SubtractiveRandom random(day);
  std::vector<std::pair<int, DocumentSnapshot>> drawn;
  for (DocumentSnapshot& pick : picks) drawn.emplace_back(random.Next(), std::move(pick));
  // Stable, so that picks with equal numbers keep the order they came in.
  std::stable_sort(drawn.begin(), drawn.end(),
                   [](const auto& a, const auto& b) { return a.first < b.first; });
  for (size_t i = 0; i < drawn.size(); ++i) picks[i] = std::move(drawn[i].second);
  return picks;
}

Task<FeedDataProviderBase::Snapshots> CuratedDataProvider::GetInitialSnapshots() {
  auto reading = DatabaseInternal::Store().Get(SupportedGames("public").Where("isEditorPick", true));
  Snapshots picks = co_await reading;
  // Set at the first load and then kept, so that loading again after midnight does not reshuffle
  // the feed.
  if (!_day) _day = LocalDay();
  _snapshots = InDailyOrder(std::move(picks), *_day);
  co_return WindowFrom(0);
}

void GameQueueDataProvider::OnLoaded() {
  const auto queue = StateOf<CurrentGameQueue>();
  queue->gameQueueChangedEvent->AddListener(*this, [this] { LoadInitial(); });
}

Task<FeedDataProviderBase::Snapshots> GameQueueDataProvider::GetInitialSnapshots() {
  const auto queue = StateOf<CurrentGameQueue>();
  auto loading = queue->Loaded();
  co_await loading;
  // A copy, so a queue that changes during the read does not disturb the loop below.
  const std::vector<std::string> guids = queue->Queue();
  auto reading = DatabaseInternal::GetByGuids("public", guids);
  const Snapshots games = co_await reading;

  Snapshots found;
  // GetByGuids answers in no order, so going through the guids restores that of the queue. A
  // missing game is logged and left out, and the later ones move up.
  for (const std::string& guid : guids) {
    const auto game = std::find_if(games.begin(), games.end(), [&](const auto& g) { return g.Id() == guid; });
    if (game != games.end())
      found.push_back(*game);
    else
      Engine::Log::Error("Element in queue is missing in db " + guid);
  }
  _snapshots = std::move(found);
  co_return WindowFrom(0);
}

// ---- The home screen

void HomeFeedDataProvider::OnLoaded() {
  _queue = Assets().Get<GameQueueDataProvider>();
  _picks = Assets().Get<CuratedDataProvider>();
  _newest = Assets().Get<CollectionFeedDataProvider>();
  StateOf<CurrentGameQueue>()->gameQueueChangedEvent->AddListener(*this, [this] { LoadInitial(); });
}

// The first source to bring a game decides its place; a later one with the same id is dropped.
void HomeFeedDataProvider::Add(const Snapshots& games) {
  for (const DocumentSnapshot& game : games)
    if (std::ranges::find(_snapshots, game.Id(), &DocumentSnapshot::Id) == _snapshots.end())
      _snapshots.push_back(game);
}

void HomeFeedDataProvider::AddNewest(const Snapshots& games) {
  Add(games);
  // A short page means that the collection has ended: with a capacity of 10, seven games complete
  // it, while exactly ten lead to one more read.
  _isComplete = int(games.size()) < _newest->capacity;
  // The last game read, even if Add dropped it as a duplicate, because the next read must go on
  // behind it. An empty page keeps the former one.
  if (!games.empty()) _oldest = games.back();
}

Task<FeedDataProviderBase::Snapshots> HomeFeedDataProvider::GetInitialSnapshots() {
  // All three are asked for before the first wait, so that the reads need not follow one another.
  const auto queue = _queue->GetInitialSnapshots(), picks = _picks->GetInitialSnapshots(),
             newest = _newest->GetInitialSnapshots();
  co_await queue;
  const Snapshots picked = co_await picks;
  const Snapshots first = co_await newest;
  // Cleared after the last wait, so the old list stays whole until all three answers are there, or
  // if one of them fails.
  _snapshots.clear();
  // The whole queue, not the window that GetInitialSnapshots returned, which may be shorter.
  Add(_queue->Games());
  Add(picked);
  AddNewest(first);
  co_return WindowFrom(0);
}

Task<FeedDataProviderBase::Snapshots> HomeFeedDataProvider::GetSnapshotsAfter(GameDataFeedElement after) {
  // Whoever asks must not hear of it before the call has ended.
  co_await Engine::Wait::Frame();
  // After element 9 with a capacity of 10, places 10 to 19 are wanted, so it reads until there are
  // 20 games. One page may not be enough, since Add drops games that the queue or the picks
  // already brought.
  while (!_isComplete && int(_snapshots.size()) <= after.index + capacity) {
    // An element with nothing but its document will do, because the collection's provider looks at
    // nothing else in it. An empty first page sets _isComplete, so _oldest holds a game here.
    const auto reading = _newest->GetSnapshotsAfter({_oldest});
    const Snapshots games = co_await reading;
    AddNewest(games);
  }
  co_return WindowFrom(after.index + 1);
}

}  // namespace Kelbo
