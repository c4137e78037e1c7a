#pragma once

#include <cstdint>
#include <utility>

namespace Engine {

class Trackable;

// Says whether an object still exists; outlives it for as long as anyone asks.
// Main thread only, so the count is a plain number.
class Life {
 public:
  Life() = default;
  Life(const Life& other) : _record(other._record) {
    if (_record) ++_record->users;
  }
  Life(Life&& other) noexcept : _record(std::exchange(other._record, nullptr)) {}
  Life& operator=(Life other) noexcept {
    std::swap(_record, other._record);
    return *this;
  }
  ~Life() { Release(); }

  bool IsAlive() const { return _record && _record->alive; }
  // True where a reference was set once, even if its object is gone now.
  bool IsSet() const { return _record != nullptr; }
  bool operator==(const Life& other) const { return _record == other._record; }
  const void* Key() const { return _record; }

 private:
  friend class Trackable;
  struct Record {
    uint32_t users = 1;
    bool alive = true;
  };

  void Release() {
    if (_record && --_record->users == 0) delete _record;
    _record = nullptr;
  }

  Record* _record = nullptr;
};

// Base of everything that a `Ref` can point to and that can own subscriptions,
// tasks and tweens: scene objects, components, assets.
class Trackable {
 public:
  Trackable() { _life._record = new Life::Record; }
  Trackable(const Trackable&) : Trackable() {}
  Trackable& operator=(const Trackable&) { return *this; }
  virtual ~Trackable() { EndLife(); }

  const Life& GetLife() const { return _life; }

 protected:
  // From here on every `Ref` to this object reads absent.
  void EndLife() { _life._record->alive = false; }

 private:
  Life _life;
};

}  // namespace Engine
