/*
 * Creates a uniquely named folder on construction and deletes it with its contents on destruction.
 */
#include "Engine/Core/TemporaryFolder.h"

#include <cstdlib>
#include <string>

#include "Engine/Core/Errors.h"

namespace Engine {
namespace {

std::string CreateUniqueFolder() {
  std::string name = std::filesystem::temp_directory_path() / "kelbo-XXXXXX";
  // `mkdtemp` replaces the X's within `name` itself.
  if (!mkdtemp(name.data())) throw FileError("Cannot create the temporary folder " + name + ".");
  return name;
}

}  // namespace

TemporaryFolder::TemporaryFolder() : path(CreateUniqueFolder()) {}

TemporaryFolder::~TemporaryFolder() {
  // With an error code `remove_all` reports failure without throwing out of the destructor.
  std::error_code ignored;
  std::filesystem::remove_all(path, ignored);
}

}  // namespace Engine
