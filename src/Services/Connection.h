#pragma once

#include <atomic>

#include "Services/ServiceError.h"

namespace Services {

// Whether the services can be reached; what tests switch off.
struct Connection {
  std::atomic<bool> offline = false;

  void Check() const {
    if (offline) throw ServiceError(ServiceError::Kind::Unavailable, "There is no connection.");
  }
};

}  // namespace Services
