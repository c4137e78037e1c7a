#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "Foundation/RuleObject.h"

namespace Kelbo {

// A tag query: "&enemy,!boss" asks for all of its conditions, without "&" for any.
class Tags final : public RuleObject {
 public:
  enum class Selector : int32_t { Or, And };

  Tags() = default;
  explicit Tags(std::vector<std::string> tags, Selector selector = Selector::Or,
                std::vector<std::string> excluded = {});
  static std::shared_ptr<Tags> Parse(std::string_view text);

  const std::vector<std::string>& GetTags() const { return _tags; }
  const std::vector<std::string>& GetExcluded() const { return _excluded; }
  Selector GetSelector() const { return _selector; }
  void SetSelector(Selector selector) { _selector = selector; }

  // Keeps the tags in alphabetical order.
  void AddTag(const std::string& tag, bool isExcluded = false);
  void RemoveTag(std::string_view tag);
  bool Contains(std::string_view tag) const;
  bool IsExcluded(std::string_view tag) const;

  // Whether an instance with these tags is meant.
  bool Evaluate(std::span<const std::string> tags) const;

  std::string ToText() const override;
  std::shared_ptr<RuleObject> Clone() const override;

 private:
  std::vector<std::string> _tags;
  Selector _selector = Selector::Or;
  std::vector<std::string> _excluded;
};

}  // namespace Kelbo
