#include "RuleSystem/Tags.h"

#include <algorithm>

#include "Engine/Text/Compare.h"
#include "Engine/Text/Strings.h"

namespace Kelbo {
namespace {

constexpr char all = '&';
constexpr char exclusion = '!';

bool Has(std::span<const std::string> tags, std::string_view tag) {
  return std::find(tags.begin(), tags.end(), tag) != tags.end();
}

}  // namespace

Tags::Tags(std::vector<std::string> tags, Selector selector, std::vector<std::string> excluded)
    : _tags(std::move(tags)), _selector(selector), _excluded(std::move(excluded)) {}

std::shared_ptr<Tags> Tags::Parse(std::string_view text) {
  auto tags = std::make_shared<Tags>();
  std::string list = Engine::Trim(text);
  if (list.starts_with(all)) {
    list.erase(0, 1);
    tags->_selector = Selector::And;
  }
  if (list.empty()) return tags;
  for (std::string& tag : Engine::Split(list, ",")) {
    if (tag.starts_with(exclusion)) {
      tag.erase(0, 1);
      tags->_excluded.push_back(tag);
    }
    tags->_tags.push_back(std::move(tag));
  }
  return tags;
}

void Tags::AddTag(const std::string& tag, bool isExcluded) {
  if (!Contains(tag)) _tags.push_back(tag);
  std::stable_sort(_tags.begin(), _tags.end(), Engine::AlphabeticalLess());
  if (isExcluded && !IsExcluded(tag)) _excluded.push_back(tag);
}

void Tags::RemoveTag(std::string_view tag) {
  const std::string removed(tag);  // it may be one of ours
  std::erase(_tags, removed);
  std::erase(_excluded, removed);
}

bool Tags::Contains(std::string_view tag) const { return Has(_tags, tag); }
bool Tags::IsExcluded(std::string_view tag) const { return Has(_excluded, tag); }

bool Tags::Evaluate(std::span<const std::string> tags) const {
  const auto holds = [&](const std::string& tag) { return Has(tags, tag) != IsExcluded(tag); };
  return _selector == Selector::And ? std::all_of(_tags.begin(), _tags.end(), holds)
                                    : std::any_of(_tags.begin(), _tags.end(), holds);
}

std::string Tags::ToText() const {
  std::string text;
  for (const std::string& tag : _tags) {
    if (&tag != &_tags.front()) text += ',';
    if (IsExcluded(tag)) text += exclusion;
    text += tag;
  }
  return _selector == Selector::And ? all + text : text;
}

std::shared_ptr<RuleObject> Tags::Clone() const { return std::make_shared<Tags>(*this); }

}  // namespace Kelbo
