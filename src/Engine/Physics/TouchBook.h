#pragma once

#include <algorithm>
#include <memory_resource>
#include <unordered_map>
#include <vector>

#include "Engine/Core/Log.h"
#include "Engine/Physics/Contact.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {

// Keeps which colliders touch, and tells their objects what changes. Serves the
// physics of space and that of the plane.
template <class AnyCollider>
class TouchBook {
 public:
  using Listener = ContactListenerOf<AnyCollider>;

  struct Touch {
    AnyCollider* first;
    AnyCollider* second;
    // Of their creation; the first one's is the smaller.
    std::pair<int64_t, int64_t> serials;
    bool isTrigger;
    std::vector<ContactPoint> points;  // normals towards the first
    bool isTold = false;               // who hears of its end has heard of its start
    bool hasEnded = false;

    bool operator<(const Touch& other) const { return serials < other.serials; }
  };

  // Before a step's touches are gathered: components may have come or gone.
  void Begin() { _hearers.clear(); }
  bool IsHeard(const AnyCollider& collider) { return !HearersOf(collider).empty(); }

  // All that touch now, sorted.
  void Update(const std::vector<Touch>& touches) {
    std::vector<Touch> before = std::move(_before);
    before.swap(_touches);
    std::erase_if(before, [](const Touch& touch) { return touch.hasEnded; });
    _touches = touches;
    _places.clear();
    for (const Touch& touch : touches) {
      Touch* kept = Find(_touches, touch);
      if (!kept) continue;  // a call before this one ended it
      const Touch* old = Find(before, touch);
      const bool stays = old && old->isTold;
      const bool isLive = touch.first->IsLive() && touch.second->IsLive();
      kept->isTold = stays || isLive;
      if (isLive) Tell(touch, stays ? &Listener::OnContactStay : &Listener::OnContactEnter);
    }
    for (const Touch& touch : before)
      if (!std::binary_search(touches.begin(), touches.end(), touch)) TellEnd(touch);
    before.clear();
    _before = std::move(before);
  }

  // The collider is going for good.
  void End(const AnyCollider& collider) {
    // Hundreds may go in one frame, so nothing is searched or moved for each.
    if (_places.empty())
      for (size_t i = 0; i < _touches.size(); ++i)
        for (const AnyCollider* touching : {_touches[i].first, _touches[i].second})
          _places[touching].push_back(i);
    std::vector<Touch> touches;
    if (const auto found = _places.find(&collider); found != _places.end())
      for (size_t place : found->second)
        if (!std::exchange(_touches[place].hasEnded, true)) touches.push_back(_touches[place]);
    if (touches.empty()) return;
    Begin();
    for (const Touch& touch : touches) TellEnd(touch);
  }

 private:
  struct Hearer {
    Component* component;
    Listener* listener;
  };
  using Hearers = std::pmr::vector<Hearer>;
  using Call = void (Listener::*)(const ContactOf<AnyCollider>&);

  // On the collider's object and on its body's object.
  const Hearers& HearersOf(const AnyCollider& collider) {
    auto [place, isNew] = _hearers.try_emplace(&collider.Object());
    if (isNew) {
      AddHearers(collider.Object(), collider, place->second);
      auto* body = collider.Body();
      if (body && &body->Object() != &collider.Object()) AddHearers(body->Object(), collider, place->second);
    }
    return place->second;
  }

  static void AddHearers(const SceneObject& object, const AnyCollider& collider, Hearers& hearers) {
    for (const auto& component : object.Components()) {
      // A level has hundreds of colliders of one class; the search would take long.
      if (typeid(*component) == typeid(collider)) continue;
      if (auto* listener = dynamic_cast<Listener*>(component.get()))
        hearers.push_back({component.get(), listener});
    }
  }

  static Touch* Find(std::vector<Touch>& touches, const Touch& wanted) {
    auto place = std::lower_bound(touches.begin(), touches.end(), wanted);
    return place == touches.end() || wanted < *place || place->hasEnded ? nullptr : &*place;
  }

  void TellEnd(const Touch& touch) {
    if (touch.isTold)
      Tell({touch.first, touch.second, touch.serials, touch.isTrigger, {}}, &Listener::OnContactExit);
  }

  // Both hear it, even if the first makes the second vanish.
  void Tell(const Touch& touch, Call call) {
    TellOne(*touch.first, *touch.second, touch, call);
    Touch turned = touch;
    for (ContactPoint& point : turned.points) point.normal = -point.normal;
    TellOne(*touch.second, *touch.first, turned, call);
  }

  void TellOne(AnyCollider& own, AnyCollider& other, const Touch& touch, Call call) {
    // A copy, since a call may change who hears.
    for (auto [component, listener] : Hearers(HearersOf(own), &_memory)) {
      // Whoever heard it first may have destroyed the others.
      if (!component->IsLive()) continue;
      try {
        (listener->*call)({own, other, touch.isTrigger, touch.points});
      } catch (...) {
        Log::CurrentException(component);
      }
    }
  }

  std::vector<Touch> _touches;
  std::vector<Touch> _before;  // empty; kept for its memory
  // Of each collider's touches in the list; made when one goes.
  std::unordered_map<const AnyCollider*, std::vector<size_t>> _places;
  // Filled anew in each step, from memory of its own.
  std::pmr::unsynchronized_pool_resource _memory;
  std::pmr::unordered_map<const SceneObject*, Hearers> _hearers{&_memory};
};

}  // namespace Engine
