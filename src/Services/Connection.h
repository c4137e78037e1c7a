#pragma once

#include <atomic>

#include "Services/ServiceError.h"

namespace Services {

// Whether the services can be reached; what tests switch off, or let fail once.
struct Connection {
  std::atomic<bool> offline = false;
  // Of the requests that are counted below, the one with this number fails.
  std::atomic<int> refused = 0;
  mutable std::atomic<int> requests = 0;

  // Each request asks once, when it is made.
  bool Reaches() const { return ++requests != refused && !offline; }
  [[noreturn]] static void Fail() {
    throw ServiceError(ServiceError::Kind::Unavailable, "There is no connection.");
  }
};

}  // namespace Services
