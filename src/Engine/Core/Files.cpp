/*
 * Reads, replaces, lists and removes files, and throws a FileError naming the path when a read, a
 * replacement, a move or a deletion fails. Both readers share one template, and both writers go
 * through Replace, which fills a temporary neighbour and renames it over the target. The prefix of
 * that temporary name ties three parts together: Replace makes such names, List leaves them out
 * and DeleteUnfinished clears away old ones. Nothing is remembered between calls.
 */
#include "Engine/Core/Files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <cstring>
#include <filesystem>

#include "Engine/Core/Errors.h"

namespace Engine {
namespace {

namespace fs = std::filesystem;

// What is being written has such a name until it is whole.
constexpr std::string_view unfinished = ".new-";

// No file of ours is larger; a damaged one must not take all the memory.
constexpr size_t mostBytes = 256u << 20;
// Old enough that no other copy of the program is still writing it.
constexpr std::chrono::hours unfinishedFor{1};

[[noreturn]] void Fail(const std::string& what, const std::string& path, const std::string& reason) {
  throw FileError("Cannot " + what + " " + path + ": " + reason);
}

struct Descriptor {
  int number;
  ~Descriptor() {
    if (number >= 0) close(number);
  }
};

template <class Buffer>
Buffer ReadAll(const std::string& path) {
  // Takes its reason from errno, so it must be called right after the system call that failed.
  auto fail = [&] { Fail("read", path, std::strerror(errno)); };
  Descriptor file{open(path.c_str(), O_RDONLY | O_CLOEXEC)};
  struct stat info {};
  // A failed open skips fstat, which keeps the errno of the open.
  if (file.number < 0 || fstat(file.number, &info) != 0) fail();
  auto check = [&](size_t size) {
    if (size > mostBytes) throw FormatError("Cannot read " + path + ": it is too large");
  };
  // Must come before the memory is taken. The same check in the loop catches a file that grows
  // past its reported size.
  check(size_t(info.st_size));
  Buffer content;
  // The reported size is only a first guess. With 10 bytes, the first read fills 10, the next has
  // room up to 4106 and returns 0, and the end cuts the content back to 10.
  content.resize(size_t(info.st_size));
  size_t have = 0;
  while (true) {
    // One byte more than expected tells whether the file has grown.
    if (have == content.size()) content.resize(have + 4096);
    ssize_t count = read(file.number, content.data() + have, content.size() - have);
    if (count < 0 && errno == EINTR) continue;
    if (count < 0) fail();
    if (count == 0) break;
    have += size_t(count);
    check(have);
  }
  content.resize(have);
  return content;
}

// One write may take only a part, so the loop goes on behind what was taken. After false, errno
// still tells the reason. The fsync belongs to success: without it the new name could outlive a
// power cut and its content not.
bool WriteWhole(int file, const char* data, size_t size) {
  while (size > 0) {
    ssize_t count = write(file, data, size);
    if (count < 0 && errno == EINTR) continue;
    if (count < 0) return false;
    data += count;
    size -= size_t(count);
  }
  return fsync(file) == 0;
}

void Replace(const std::string& path, const char* data, size_t size) {
  std::string folder = fs::path(path).parent_path().string();
  if (folder.empty()) folder = ".";
  Files::CreateFolder(folder);
  // In the target's own folder, as rename cannot cross file systems.
  std::string temporary = folder + "/" + std::string(unfinished) + "XXXXXX";
  // Nobody else can read what this makes.
  Descriptor file{mkostemp(temporary.data(), O_CLOEXEC)};
  if (file.number < 0) Fail("write", path, std::strerror(errno));
  if (!WriteWhole(file.number, data, size) || rename(temporary.c_str(), path.c_str()) != 0) {
    // Kept before unlink, which may overwrite errno.
    std::string reason = std::strerror(errno);
    unlink(temporary.c_str());
    Fail("write", path, reason);
  }
  // Makes the new name last through a power cut.
  Descriptor opened{open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)};
  // Its result is not reported: the new file already stands under its name.
  if (opened.number >= 0) fsync(opened.number);
}

template <class Iterator>
void Collect(const std::string& folder, std::string_view ending, std::vector<std::string>& found) {
  // The iterator type decides whether folders below are entered. Its errors are thrown, and List
  // turns them into a FileError.
  for (const fs::directory_entry& entry : Iterator(folder)) {
    std::string name = entry.path().filename().string();
    if (entry.is_regular_file() && name.ends_with(ending) && !name.starts_with(unfinished))
      found.push_back(entry.path().string());
  }
}

}  // namespace

std::string Files::ReadText(const std::string& path) { return ReadAll<std::string>(path); }
std::vector<uint8_t> Files::ReadBytes(const std::string& path) { return ReadAll<std::vector<uint8_t>>(path); }

void Files::WriteText(const std::string& path, std::string_view text) {
  Replace(path, text.data(), text.size());
}
void Files::WriteBytes(const std::string& path, const std::vector<uint8_t>& bytes) {
  Replace(path, reinterpret_cast<const char*>(bytes.data()), bytes.size());
}

bool Files::Exists(const std::string& path) {
  // With an error code nothing is thrown: a path that cannot be looked up counts as absent.
  std::error_code fault;
  return fs::exists(path, fault);
}
bool Files::IsFolder(const std::string& path) {
  std::error_code fault;
  return fs::is_directory(path, fault);
}

void Files::CreateFolder(const std::string& path) {
  std::error_code fault;
  fs::create_directories(path, fault);
  if (fault) Fail("create folder", path, fault.message());
}

void Files::RequireWritableFolder(const std::string& path) {
  CreateFolder(path);
  // Without X_OK the entries of a folder cannot be reached, even if it is writable.
  if (access(path.c_str(), R_OK | W_OK | X_OK) != 0) Fail("write into folder", path, std::strerror(errno));
}

void Files::Move(const std::string& from, const std::string& to) {
  std::error_code fault;
  fs::rename(from, to, fault);
  if (fault) Fail("move", from, fault.message());
}

void Files::Delete(const std::string& path) {
  std::error_code fault;
  fs::remove_all(path, fault);
  if (fault) Fail("delete", path, fault.message());
}

void Files::DeleteUnfinished(const std::string& folder) {
  const auto limit = fs::file_time_type::clock::now() - unfinishedFor;
  std::error_code fault;
  fs::recursive_directory_iterator entry(folder, fs::directory_options::skip_permission_denied, fault), end;
  for (; !fault && entry != end; entry.increment(fault)) {
    // Apart from fault, so that one file that cannot be removed does not end the walk.
    std::error_code own;
    if (entry->path().filename().string().starts_with(unfinished) && entry->last_write_time(own) < limit)
      fs::remove(entry->path(), own);
  }
}

std::vector<std::string> Files::List(const std::string& folder, std::string_view ending, bool below) {
  std::vector<std::string> found;
  if (!IsFolder(folder)) return found;
  try {
    if (below)
      Collect<fs::recursive_directory_iterator>(folder, ending, found);
    else
      Collect<fs::directory_iterator>(folder, ending, found);
  } catch (const fs::filesystem_error& error) {
    Fail("list", folder, error.code().message());
  }
  // The system gives entries in no particular order.
  std::sort(found.begin(), found.end());
  return found;
}

const std::string& Files::SafeName(const std::string& name) {
  // Unsigned, so that the bytes of UTF-8 letters, 128 and up, do not count as control characters.
  bool safe = !name.empty() && name != "." && name != ".." &&
              std::none_of(name.begin(), name.end(),
                           [](unsigned char c) { return c < ' ' || c == 127 || c == '/' || c == '\\'; });
  if (!safe) throw ArgumentError("\"" + name + "\" cannot name a file.");
  return name;
}

}  // namespace Engine
