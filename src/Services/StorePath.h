#pragma once

#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

namespace Services {

// The place of a collection or document: {"drafts", gameGuid, "levels", id}.
// Each part is checked on its own, so that an id that somebody typed can never
// lead elsewhere; a bad one throws an ArgumentError.
class StorePath {
 public:
  static constexpr size_t maxIdBytes = 200;
  static constexpr size_t maxParts = 8;

  StorePath() = default;
  StorePath(std::initializer_list<std::string_view> parts);
  // Reads "drafts/id/levels/id".
  static StorePath Parse(std::string_view text);

  StorePath operator/(std::string_view part) const;

  bool IsEmpty() const { return _parts.empty(); }
  // Collections and ids take turns.
  bool IsDocument() const { return !_parts.empty() && _parts.size() % 2 == 0; }
  bool IsCollection() const { return _parts.size() % 2 == 1; }
  size_t Size() const { return _parts.size(); }
  const std::string& operator[](size_t index) const { return _parts[index]; }
  // The document's id or the collection's name.
  const std::string& Id() const { return _parts.back(); }
  StorePath Parent() const;
  std::string Text() const;

  bool operator==(const StorePath&) const = default;

 private:
  void Add(std::string_view part);

  std::vector<std::string> _parts;
};

}  // namespace Services
