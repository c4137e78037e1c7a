#pragma once

#include <string>
#include <vector>

#include "Engine/Core/Task.h"
#include "Engine/Core/Value.h"

namespace Kelbo {

// The hosted store that keeps a copy of each signed-in player's progress. An app
// system; without one nobody is signed in. Every task ends, offline with a failure.
class PlayerCloudSave {
 public:
  virtual ~PlayerCloudSave() = default;
  virtual bool IsSignedIn() const = 0;
  virtual Engine::Task<std::vector<std::string>> ListKeys() = 0;
  // Only the keys that are there.
  virtual Engine::Task<Engine::Value::Map> Load(std::vector<std::string> keys) = 0;
  // All or none.
  virtual Engine::Task<> Save(Engine::Value::Map entries) = 0;
  virtual Engine::Task<> Delete(std::vector<std::string> keys) = 0;
};

}  // namespace Kelbo
