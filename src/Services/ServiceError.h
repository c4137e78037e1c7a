#pragma once

#include "Engine/Core/Errors.h"

namespace Services {

// Why a hosted service did not do what it was asked. Calls never throw this
// themselves: it is the failure of the task that they return.
class ServiceError : public Engine::Error {
 public:
  enum class Kind {
    Unavailable,    // no connection, or the service itself failed
    NoRoom,         // the device cannot write any more
    NotFound,       // a file, document, link or function that is not there
    Denied,         // the signed-in account may not do this
    TooLarge,       // more than the service takes or was allowed to answer
    NotConfigured,  // the address was never set
  };
  ServiceError(Kind errorKind, const std::string& text) : Engine::Error(text), kind(errorKind) {}
  const Kind kind;
};

}  // namespace Services
