#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "Engine/Core/Trackable.h"

namespace Engine {

// Names one subscription, to end it before its owner does.
using Subscription = uint64_t;

// Calls its listeners in the order in which they subscribed. A raise walks the
// list as it was when raised, skips listeners whose owner is gone, and lets an
// exception stop the raise and reach the raiser.
template <class... Args>
class Event {
 public:
  using Listener = std::function<void(Args...)>;

  // The subscription ends with its owner.
  Subscription Add(const Trackable& owner, Listener listener) {
    return Insert({++_last, owner.GetLife(), true, std::move(listener)});
  }
  // For listeners that live as long as the event itself.
  Subscription Add(Listener listener) { return Insert({++_last, {}, false, std::move(listener)}); }

  void Remove(Subscription subscription) {
    Filter([&](const Entry& entry) { return entry.id != subscription; });
  }
  void Remove(const Trackable& owner) {
    Filter([&](const Entry& entry) { return !(entry.owner == owner.GetLife()); });
  }
  void Clear() { _entries = nullptr; }

  void Raise(Args... args) const {
    auto entries = _entries;
    if (!entries) return;
    for (const Entry& entry : *entries)
      if (entry.IsLive()) entry.listener(args...);
  }
  void operator()(Args... args) const { Raise(args...); }

  size_t Count() const {
    size_t count = 0;
    if (_entries)
      for (const Entry& entry : *_entries) count += entry.IsLive();
    return count;
  }

 private:
  struct Entry {
    Subscription id;
    Life owner;
    bool owned;
    Listener listener;
    bool IsLive() const { return !owned || owner.IsAlive(); }
  };
  using Entries = std::vector<Entry>;

  Subscription Insert(Entry entry) {
    Filter([](const Entry&) { return true; });
    if (!_entries) _entries = std::make_shared<Entries>();
    _entries->push_back(std::move(entry));
    return _last;
  }

  // Never changes a list that a raise may be walking.
  template <class Keep>
  void Filter(Keep keep) {
    if (!_entries) return;
    auto kept = std::make_shared<Entries>();
    for (const Entry& entry : *_entries)
      if (entry.IsLive() && keep(entry)) kept->push_back(entry);
    _entries = std::move(kept);
  }

  std::shared_ptr<Entries> _entries;
  Subscription _last = 0;
};

}  // namespace Engine
