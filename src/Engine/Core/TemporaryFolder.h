#pragma once

#include <filesystem>

namespace Engine {

// A new, empty folder below TMPDIR for one test, benchmark or tool. It goes with all
// that it holds when this does: declare it before whatever writes into it.
class TemporaryFolder {
 public:
  TemporaryFolder();
  TemporaryFolder(const TemporaryFolder&) = delete;
  ~TemporaryFolder();

  const std::filesystem::path path;
};

}  // namespace Engine
