/*
 * Builds paths from parts that are checked one at a time. Constructor, parser and operator/ all go
 * through Add, so no path holds an unchecked part.
 */
#include "Services/StorePath.h"

#include "Engine/Core/Errors.h"

namespace Services {

using Engine::ArgumentError;

StorePath::StorePath(std::initializer_list<std::string_view> parts) {
  for (std::string_view part : parts) Add(part);
}

// Empty parts are refused, not skipped: "a//b", "a/" and an empty text all throw.
StorePath StorePath::Parse(std::string_view text) {
  StorePath path;
  for (size_t start = 0; start <= text.size();) {
    size_t end = std::min(text.find('/', start), text.size());
    path.Add(text.substr(start, end - start));
    start = end + 1;
  }
  return path;
}

void StorePath::Add(std::string_view part) {
  bool valid = !part.empty() && part.size() <= maxIdBytes && part != "." && part != "..";
  // Without the cast, bytes of UTF-8 letters could be negative where char is signed, and would be
  // refused as control characters.
  for (char c : part) valid = valid && c != '/' && uint8_t(c) >= 0x20 && c != 0x7f;
  if (!valid)
    throw ArgumentError("This cannot be the id of a document: '" + std::string(part.substr(0, 60)) + "'.");
  if (_parts.size() == maxParts) throw ArgumentError("The document path is too long.");
  _parts.emplace_back(part);
}

StorePath StorePath::operator/(std::string_view part) const {
  StorePath path = *this;
  path.Add(part);
  return path;
}

StorePath StorePath::Parent() const {
  StorePath path = *this;
  if (!path._parts.empty()) path._parts.pop_back();
  return path;
}

std::string StorePath::Text() const {
  std::string text;
  for (const std::string& part : _parts) text += (text.empty() ? "" : "/") + part;
  return text;
}

}  // namespace Services
