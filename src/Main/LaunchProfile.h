#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Kelbo {

// The two products in this program. A profile fixes which scene stands under
// which build index; the first is where it starts. All scenes exist in both.
struct LaunchProfile {
  std::string name;
  std::vector<std::string> scenes;
  // Ends where the hosted data cannot be read; otherwise the game goes on without.
  bool needsCloud = false;
  // Its scenes need what the first one has loaded.
  bool startsFirst = false;

  // Also where another scene was asked for.
  bool NeedsStart(const std::string& scene) const;

  static const LaunchProfile& Named(std::string_view name);
};

}  // namespace Kelbo
