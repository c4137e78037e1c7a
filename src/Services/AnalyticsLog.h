#pragma once

#include <string>

#include "Engine/Core/Value.h"

namespace Services {

// Takes events and returns at once; nobody hears of a failure.
class AnalyticsLog {
 public:
  virtual ~AnalyticsLog() = default;
  // Events are dropped while collecting is off, as it is at first.
  virtual void SetCollecting(bool collecting) = 0;
  // Parameters are texts, integers and doubles, in sending order.
  virtual void LogEvent(std::string name, Engine::Value::Map parameters) = 0;
  virtual void SetUserProperty(std::string name, std::string value) = 0;
};

}  // namespace Services
