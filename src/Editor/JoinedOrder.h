#pragma once

#include <string>
#include <vector>

namespace Kelbo {

// All names of two lists. They are sorted as the others have stored them; what is new here or was moved
// here stands behind the same name as here.
std::vector<std::string> JoinOrders(const std::vector<std::string>& before,
                                    const std::vector<std::string>& here,
                                    const std::vector<std::string>& stored);

}  // namespace Kelbo
