#pragma once

#include <memory>

#include "Engine/Assets/Asset.h"
#include "Engine/Core/Event.h"
#include "Engine/Scene/Component.h"

namespace Kelbo {

// Lets objects talk that must not know each other, also across scenes. Everyone
// gets a channel from the app's assets by class and name.
template <class... Payload>
class TypedEventBase : public Engine::Asset {
 public:
  using StartsEmpty = void;
  using Listener = typename Engine::Event<Payload...>::Listener;

  // The subscription ends with its owner.
  Engine::Subscription AddListener(const Engine::Trackable& owner, Listener listener) {
    return _action.Add(owner, std::move(listener));
  }
  void RemoveListener(Engine::Subscription subscription) { _action.Remove(subscription); }
  // An exception of a listener ends the raise and reaches the caller.
  void Invoke(Payload... payload) const { _action.Raise(payload...); }

 private:
  Engine::Event<Payload...> _action;
};

// Passes a channel's events on to its own scene while it is enabled.
template <class Channel, class... Payload>
class TypedEventResponderBase : public Engine::Component {
 public:
  std::shared_ptr<Channel> event;
  Engine::Event<Payload...> response;

  void OnEnabled() override {
    _subscription = event->AddListener(*this, [this](Payload... payload) { OnEventRaised(payload...); });
  }
  void OnDisabled() override { event->RemoveListener(_subscription); }
  virtual void OnEventRaised(Payload... payload) { response.Raise(payload...); }

 private:
  Engine::Subscription _subscription = 0;
};

}  // namespace Kelbo
