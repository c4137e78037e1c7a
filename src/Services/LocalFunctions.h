/*
 * Declares calls by name that give their result as a task, over a document store held by
 * reference, which must outlive this object.
 */
#pragma once

#include "Services/Functions.h"

namespace Services {

class LocalDocumentStore;

class LocalFunctions : public Functions {
 public:
  // Accounts lie in that folder.
  LocalFunctions(LocalDocumentStore& documents, std::string folder)
      : _documents(documents), _folder(std::move(folder)) {}
  Engine::Task<Engine::Value> Call(std::string name, Engine::Value parameters) override;

 private:
  LocalDocumentStore& _documents;
  std::string _folder;
};

}  // namespace Services
