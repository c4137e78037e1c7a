#pragma once

#include <string>
#include <string_view>

namespace Services {

// The code under which friends find a shared draft. Each device computes the same one for a
// game, so the rule must never change.
std::string InviteCodeOf(std::string_view game);

}  // namespace Services
