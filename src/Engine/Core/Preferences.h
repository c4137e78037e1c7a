#pragma once

#include <array>
#include <chrono>
#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Core/Value.h"

namespace Engine {

// Small settings of one launch profile that survive the run. Never holds
// credentials. Several copies of the program may share them: each writes only its own
// changes, into what the file holds by then.
class Preferences {
 public:
  // Without a folder they last only as long as this object, as tests want it.
  Preferences(const std::string& playerFolder, const std::string& profile);
  ~Preferences();
  Preferences(const Preferences&) = delete;
  Preferences& operator=(const Preferences&) = delete;

  // The fallback also stands for an entry of another type.
  int GetInt(std::string_view key, int fallback = 0) const;
  float GetFloat(std::string_view key, float fallback = 0) const;
  std::string GetText(std::string_view key, std::string_view fallback = "") const;

  void SetInt(std::string_view key, int value) { Set(key, value); }
  void SetFloat(std::string_view key, float value);  // refuses what is not finite
  void SetText(std::string_view key, std::string_view value) { Set(key, value); }
  // For what adds up. Where another copy has written first, the change is made again, to
  // what that one wrote. An empty text deletes the entry.
  void ChangeInt(std::string_view key, int fallback, std::function<int(int)> change);
  void ChangeText(std::string_view key, std::function<std::string(const std::string&)> change);

  bool Has(std::string_view key) const { return _entries.Contains(key); }
  void Delete(std::string_view key);
  void DeleteAll();
  // Takes over what other copies have written. The app calls it before each frame.
  void Follow();
  // Writes the file if anything changed; throws FileError.
  void Flush();
  // The app calls it after each frame: what changed is written within a quarter of a
  // second, on a slow disk within one, and again until there is room.
  void FlushSoon();
  // Whether the last attempt to write failed.
  bool IsUnsaved() const { return _isUnsaved; }

 private:
  // Tells one state of the file from the next.
  using Stamp = std::array<int64_t, 4>;

  Stamp StampOfFile() const;
  void Load();
  void Set(std::string_view key, Value value);
  void Change(std::string_view key, std::function<void()> change);

  std::string _path;
  Value::Map _entries;
  std::map<std::string, std::vector<std::function<void()>>> _changes;  // not written yet, by key
  Stamp _stamp{};
  bool _isUnsaved = false;
  std::chrono::steady_clock::time_point _nextFlush{};
};

}  // namespace Engine
