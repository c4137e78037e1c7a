#pragma once

#include <string>

#include "Engine/Core/Event.h"
#include "Engine/Core/Task.h"
#include "Engine/Core/Value.h"

namespace Services {

class PushTopics {
 public:
  virtual ~PushTopics() = default;
  // Names this device to those who send messages.
  virtual Engine::Task<std::string> GetToken() = 0;
  // Whether it was named, so that its players want to be told.
  virtual bool HasToken() const = 0;
  virtual Engine::Task<> Subscribe(std::string topic) = 0;

  // A message to this device; each comes once.
  Engine::Event<const Engine::Value&> received;
};

}  // namespace Services
