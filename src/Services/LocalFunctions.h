#pragma once

#include "Services/Functions.h"

namespace Services {

class LocalDocumentStore;

class LocalFunctions : public Functions {
 public:
  explicit LocalFunctions(LocalDocumentStore& documents) : _documents(documents) {}
  Engine::Task<Engine::Value> Call(std::string name, Engine::Value parameters) override;

 private:
  LocalDocumentStore& _documents;
};

}  // namespace Services
