#include "Main/LaunchProfile.h"

#include "Engine/Core/Errors.h"

namespace Kelbo {

bool LaunchProfile::NeedsStart(const std::string& scene) const {
  return startsFirst && std::find(scenes.begin() + 1, scenes.end(), scene) != scenes.end();
}

const LaunchProfile& LaunchProfile::Named(std::string_view name) {
  static const LaunchProfile profiles[] = {
      {"creator", {"Scenes/Main/Loader", "Scenes/Main/Main"}, true},
      {"catching",
       {"Scenes/Main/CatchLoader", "Scenes/Main/Catch", "Scenes/Main/PlayLevel",
        "Scenes/Main/CatchOnBoarding", "Scenes/Main/CatchBoss", "Scenes/Main/CatchRaid",
        "Scenes/Main/CatchReload"},
       false,
       true},
  };
  for (const LaunchProfile& profile : profiles)
    if (profile.name == name) return profile;
  throw Engine::MissingKeyError("There is no launch profile \"" + std::string(name) + "\".");
}

}  // namespace Kelbo
