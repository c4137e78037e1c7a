#pragma once

#include <filesystem>
#include <span>
#include <string>

#include "Engine/Core/Errors.h"

namespace Kelbo {

// What the program was asked to do.
struct CommandLine {
  std::string profile = "creator";
  // Opens this scene instead of the profile's boot scene.
  std::string scene;
  // Opens this game at once.
  std::string game;
  // What a friend shared: a link, or the code of a draft.
  std::string shared;
  std::filesystem::path data;
  // What all players share; empty: a folder among the player's own data.
  std::filesystem::path cloud;
  std::filesystem::path screenshot;
  int frames = 0;  // 0: until it is closed
  bool headless = false;
  bool fixedStep = false;
  bool help = false;
  bool version = false;

  // Throws ArgumentError where an option is unknown or lacks its value.
  static CommandLine Parse(std::span<const char* const> arguments);
  static const char* Usage();
};

}  // namespace Kelbo
