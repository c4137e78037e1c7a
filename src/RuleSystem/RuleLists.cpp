#include "RuleSystem/RuleLists.h"

#include <algorithm>

namespace Kelbo {

static size_t SizeOf(const std::string& text) { return sizeof(text) + text.size(); }

TextList::TextList(std::vector<std::string> texts) : ListGeneric(std::move(texts)) {
  size_t size = 0;
  for (const std::string& text : items) size += SizeOf(text);
  Hold(size);
}

void TextList::Hold(size_t size) {
  BoxedTexts::size += size - _held;
  _held = size;
}

void TextList::Set(int index, std::string text) {
  std::string& old = At(index);
  Hold(_held - SizeOf(old) + SizeOf(text));
  old = std::move(text);
}

void TextList::InsertAt(int index, std::string text) {
  const size_t size = SizeOf(text);
  ListGeneric::InsertAt(index, std::move(text));
  Hold(_held + size);
}

void TextList::RemoveAt(int index) {
  const size_t size = SizeOf(At(index));
  ListGeneric::RemoveAt(index);
  Hold(_held - size);
}

void TextList::Append(const ListBase& other) {
  const size_t size = other.TextSize();
  ListGeneric::Append(other);
  Hold(_held + size);
}

int TextList::IndexOf(std::string_view text) const {
  const auto found = std::find(items.begin(), items.end(), text);
  return found == items.end() ? -1 : int(found - items.begin());
}

}  // namespace Kelbo
