#pragma once

#include <string>

#include "Engine/Core/Task.h"
#include "Engine/Core/Value.h"

namespace Services {

// Functions that run on the service's side, with the rights of the service; each
// checks what the signed-in account may ask of it.
class Functions {
 public:
  virtual ~Functions() = default;
  virtual Engine::Task<Engine::Value> Call(std::string name, Engine::Value parameters) = 0;
};

}  // namespace Services
