#pragma once

#include <string_view>

#include "Engine/Core/Class.h"
#include "Engine/Core/Errors.h"

namespace Kelbo {

// A GUID that nothing is registered under.
class MissingRuntimeElementException : public Engine::MissingKeyError {
 public:
  using MissingKeyError::MissingKeyError;
  MissingRuntimeElementException(Engine::Class type, std::string_view guid);
};

// Wraps an error that a rule ran into.
class RuleSystemException : public Engine::Error {
 public:
  using Error::Error;
};

}  // namespace Kelbo
