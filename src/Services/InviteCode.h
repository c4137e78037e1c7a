#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Services {

// The code under which friends find a shared draft. Each device computes the same one for a
// game, so the rule must never change.
std::string InviteCodeOf(std::string_view game);

// All codes that look like the one that was typed, which comes first: O is read as 0, and 1, I and L
// as each other. None for what is no code.
std::vector<std::string> CodesThatLookLike(std::string typed);

}  // namespace Services
