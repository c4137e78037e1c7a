#pragma once

#include <string>

namespace Engine {

// Shows a page of the web in the player's browser. Only addresses of the web open anything:
// they may come from elsewhere. Without a window there is only a line in the log.
void OpenWebPage(const std::string& address);

}  // namespace Engine
