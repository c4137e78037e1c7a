#include "Editor/JoinedOrder.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

namespace Kelbo {

using Names = std::vector<std::string>;

// As few as can be: the others are still sorted as before.
static std::unordered_set<std::string> FindMoved(const Names& before, const Names& here) {
  std::unordered_map<std::string, size_t> places;
  for (const std::string& name : before) places.emplace(name, places.size());
  Names known;
  std::ranges::copy_if(here, std::back_inserter(known),
                       [&](const std::string& name) { return places.contains(name); });
  // Where the rows of one, two, three … sorted names begin, and how each goes on.
  std::vector<size_t> starts, next(known.size(), known.size());
  for (size_t i = known.size(); i-- > 0;) {
    const auto longer = std::ranges::partition_point(
        starts, [&](size_t start) { return places[known[start]] > places[known[i]]; });
    if (longer != starts.begin()) next[i] = longer[-1];
    if (longer == starts.end())
      starts.push_back(i);
    else
      *longer = i;
  }
  std::unordered_set<std::string> moved(known.begin(), known.end());
  for (size_t i = starts.empty() ? known.size() : starts.back(); i < known.size(); i = next[i])
    moved.erase(known[i]);
  return moved;
}

Names JoinOrders(const Names& before, const Names& here, const Names& stored) {
  const auto moved = FindMoved(before, here), movedThere = FindMoved(before, stored);
  const std::unordered_set<std::string> there(stored.begin(), stored.end());
  std::unordered_map<std::string, Names> followers;
  Names all;
  Names* last = &all;
  for (const std::string& name : here)
    if (moved.contains(name) || !there.contains(name))
      last->push_back(name);
    else if (!movedThere.contains(name))
      last = &followers[name];
  for (const std::string& name : stored) {
    if (moved.contains(name)) continue;
    all.push_back(name);
    if (const auto found = followers.find(name); found != followers.end())
      all.insert(all.end(), found->second.begin(), found->second.end());
  }
  return all;
}

}  // namespace Kelbo
