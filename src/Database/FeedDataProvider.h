#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "Engine/Assets/Asset.h"
#include "Engine/Core/Event.h"
#include "Engine/Core/Task.h"
#include "Services/DocumentStore.h"

namespace Kelbo {

struct GameData;

struct GameDataFeedElement {
  Services::DocumentSnapshot snapshot;
  std::shared_ptr<GameData> data;  // null in an empty element
  int index = 0;                   // counted from the start of the feed
};

// A feed of published games, of which one window is kept at a time.
class FeedDataProviderBase : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<FeedDataProviderBase>& f);

  int capacity = 10;

  // The window covers these places of the feed, also where there are no more games.
  int StartIndex() const { return _startIndex; }
  int EndIndex() const { return _startIndex + capacity; }
  // So many elements of the window hold games; the others are empty.
  int Count() const { return _count; }
  const GameDataFeedElement& operator[](int place) const;

  // Stays true after a failure, until a later load succeeds.
  bool IsLoading() const { return _isLoading; }
  Engine::Event<> onDataLoaded;

  // A load takes the place of one that still runs.
  void LoadInitial() { LoadInitialAsync().Detach(); }
  void LoadAfter(const GameDataFeedElement& after) { LoadAfterAsync(after).Detach(); }
  void LoadBefore(const GameDataFeedElement& before) { LoadBeforeAsync(before).Detach(); }
  Engine::Task<> LoadInitialAsync() { return LoadInitialAsync(GetInitialSnapshots()); }
  Engine::Task<> LoadAfterAsync(GameDataFeedElement after);
  Engine::Task<> LoadBeforeAsync(GameDataFeedElement before);

  // Documents in the order of the feed, as many as the window holds; it stays as it is.
  using Snapshots = std::vector<Services::DocumentSnapshot>;
  virtual Engine::Task<Snapshots> GetSnapshotsAfter(GameDataFeedElement after) = 0;
  virtual Engine::Task<Snapshots> GetSnapshotsBefore(GameDataFeedElement before) = 0;
  virtual Engine::Task<Snapshots> GetInitialSnapshots() = 0;
  // With what was read in this way.
  Engine::Task<> LoadInitialAsync(Engine::Task<Snapshots> reading) { return Load(0, std::move(reading)); }

 protected:
  int StartBefore(const GameDataFeedElement& before) const;

 private:
  Engine::Task<> Load(int startIndex, Engine::Task<Snapshots> reading);

  std::vector<GameDataFeedElement> _elements;
  int _startIndex = 0;
  int _count = 0;
  int _lastLoad = 0;
  bool _isLoading = false;
};

// Reads each window from one collection, highest value of the field first.
class CollectionFeedDataProvider : public FeedDataProviderBase {
 public:
  using StartsEmpty = void;
  static void Describe(Engine::Fields<CollectionFeedDataProvider>& f);

  std::string collectionName = "public";
  std::string sortFieldName = "publishedAt";
  bool publishedOnly = true;

  Engine::Task<Snapshots> GetSnapshotsAfter(GameDataFeedElement after) override;
  Engine::Task<Snapshots> GetSnapshotsBefore(GameDataFeedElement before) override;
  Engine::Task<Snapshots> GetInitialSnapshots() override;

 private:
  Services::Query MakeQuery() const;
};

// Keeps the documents of the whole feed.
class ListFeedDataProvider : public FeedDataProviderBase {
 public:
  using StartsEmpty = void;
  Engine::Task<Snapshots> GetSnapshotsAfter(GameDataFeedElement after) override;
  Engine::Task<Snapshots> GetSnapshotsBefore(GameDataFeedElement before) override;
  const Snapshots& Games() const { return _snapshots; }

 protected:
  Snapshots WindowFrom(int start) const;

  Snapshots _snapshots;
};

// The editors' picks, in an order that changes once a day, but not while the app runs.
class CuratedDataProvider : public ListFeedDataProvider {
 public:
  // The same for everybody; days are counted from 1970 on.
  static Snapshots InDailyOrder(Snapshots picks, int day);

  Engine::Task<Snapshots> GetInitialSnapshots() override;

 private:
  std::optional<int> _day;
};

// The games of the queue; starts again whenever that changes.
class GameQueueDataProvider : public ListFeedDataProvider {
 public:
  void OnLoaded() override;
  Engine::Task<Snapshots> GetInitialSnapshots() override;
};

// What the home screen offers: first the queue, then a window of the day's picks, then all
// games, the newest first. Each comes once.
class HomeFeedDataProvider : public ListFeedDataProvider {
 public:
  void OnLoaded() override;
  Engine::Task<Snapshots> GetInitialSnapshots() override;
  Engine::Task<Snapshots> GetSnapshotsAfter(GameDataFeedElement after) override;

 private:
  void Add(const Snapshots& games);
  void AddNewest(const Snapshots& games);

  std::shared_ptr<GameQueueDataProvider> _queue;
  std::shared_ptr<CuratedDataProvider> _picks;
  std::shared_ptr<CollectionFeedDataProvider> _newest;
  Services::DocumentSnapshot _oldest;  // of the newest that were read
  bool _isComplete = false;
};

}  // namespace Kelbo
