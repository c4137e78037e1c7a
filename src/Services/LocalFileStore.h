#pragma once

#include "Services/FileStore.h"

namespace Services {

class LocalDocumentStore;

// Keeps the files beside the documents, whose rights also say who may change them.
class LocalFileStore : public FileStore {
 public:
  explicit LocalFileStore(LocalDocumentStore& documents) : _documents(documents) {}

  const std::string& Root() const override;
  Task<> Upload(std::string path, Bytes bytes, std::string contentType) override;
  Task<Bytes> Download(std::string path, size_t maxBytes) override;
  Task<std::string> GetUrl(std::string path) override;
  Task<FileMetadata> GetMetadata(std::string path) override;
  Task<> Delete(std::string path) override;

 private:
  LocalDocumentStore& _documents;
};

}  // namespace Services
