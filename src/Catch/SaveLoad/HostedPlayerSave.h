#pragma once

#include <string>

#include "Catch/SaveLoad/PlayerCloudSave.h"

namespace Services {
class DocumentStore;
class StorePath;
}  // namespace Services

namespace Kelbo {

// Beside the other hosted data: one document for each player, which nobody else can
// read. Its fields are the keys.
class HostedPlayerSave : public PlayerCloudSave {
 public:
  explicit HostedPlayerSave(Services::DocumentStore& documents) : _documents(documents) {}

  bool IsSignedIn() const override;
  Engine::Task<std::vector<std::string>> ListKeys() override;
  Engine::Task<Engine::Value::Map> Load(std::vector<std::string> keys) override;
  Engine::Task<> Save(Engine::Value::Map entries) override;
  Engine::Task<> Delete(std::vector<std::string> keys) override;

 private:
  Engine::Task<Engine::Value::Map> LoadAll();
  // Null values take their keys away.
  Engine::Task<> Write(Engine::Value::Map entries);

  Services::DocumentStore& _documents;
};

}  // namespace Kelbo
