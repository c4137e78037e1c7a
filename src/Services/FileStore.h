#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "Engine/Core/DateTime.h"
#include "Engine/Core/Task.h"

namespace Services {

using Engine::Task;
using Bytes = std::vector<uint8_t>;

struct FileMetadata {
  int64_t size = 0;
  std::string contentType;
  Engine::DateTime updatedAt;
};

// The hosted file store. A file is named by its path ("sprites/ID.png") or by
// its address, which is the root followed by the path. What is not there fails
// with ServiceError::NotFound.
class FileStore {
 public:
  static constexpr size_t maxFileBytes = 32u << 20;

  virtual ~FileStore() = default;
  // Ends in a slash.
  virtual const std::string& Root() const = 0;
  virtual Task<> Upload(std::string path, Bytes bytes, std::string contentType = "") = 0;
  virtual Task<Bytes> Download(std::string path, size_t maxBytes = maxFileBytes) = 0;
  // An address that `WebRequests` can read.
  virtual Task<std::string> GetUrl(std::string path) = 0;
  virtual Task<FileMetadata> GetMetadata(std::string path) = 0;
  virtual Task<> Delete(std::string path) = 0;
};

}  // namespace Services
