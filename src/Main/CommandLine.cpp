#include "Main/CommandLine.h"

#include <charconv>
#include <functional>
#include <map>

namespace Kelbo {
namespace {

int ParseFrames(const std::string& text) {
  int frames = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), frames);
  if (error != std::errc() || end != text.data() + text.size() || frames < 1)
    throw Engine::ArgumentError("--frames takes a whole number from 1 on, not \"" + text + "\".");
  return frames;
}

std::string ParseProfile(const std::string& text) {
  if (text != "creator" && text != "catching")
    throw Engine::ArgumentError("--profile is \"creator\" or \"catching\", not \"" + text + "\".");
  return text;
}

// A web address, or the seven letters and digits of an invitation.
bool IsShared(const std::string& text) {
  const bool isCode = text.size() == 7 &&
                      std::all_of(text.begin(), text.end(), [](char c) { return std::isalnum(uint8_t(c)); });
  return isCode || text.starts_with("https://") || text.starts_with("http://");
}

const std::map<std::string, bool CommandLine::*> switches = {
    {"--headless", &CommandLine::headless},
    {"--fixed-step", &CommandLine::fixedStep},
    {"--help", &CommandLine::help},
    {"--version", &CommandLine::version},
};

const std::map<std::string, std::function<void(CommandLine&, const std::string&)>> settings = {
    {"--profile", [](CommandLine& line, const std::string& text) { line.profile = ParseProfile(text); }},
    {"--frames", [](CommandLine& line, const std::string& text) { line.frames = ParseFrames(text); }},
    {"--scene", [](CommandLine& line, const std::string& text) { line.scene = text; }},
    {"--game", [](CommandLine& line, const std::string& text) { line.game = text; }},
    {"--data", [](CommandLine& line, const std::string& text) { line.data = text; }},
    {"--cloud", [](CommandLine& line, const std::string& text) { line.cloud = text; }},
    {"--screenshot", [](CommandLine& line, const std::string& text) { line.screenshot = text; }},
};

}  // namespace

CommandLine CommandLine::Parse(std::span<const char* const> arguments) {
  CommandLine line;
  for (size_t i = 0; i < arguments.size(); ++i) {
    std::string option = arguments[i];
    if (auto found = switches.find(option); found != switches.end()) {
      line.*found->second = true;
    } else if (auto setting = settings.find(option); setting != settings.end()) {
      // An empty one is a variable that a script forgot to set.
      if (++i == arguments.size() || !*arguments[i]) throw Engine::ArgumentError(option + " needs a value.");
      setting->second(line, arguments[i]);
    } else if (IsShared(option)) {
      line.shared = option;
    } else {
      throw Engine::ArgumentError("\"" + option + "\" is no option, no whole link and no code of a friend.");
    }
  }
  return line;
}

const char* CommandLine::Usage() {
  return "kelbo [options] [whole LINK or CODE that a friend shared]\n"
         "  --profile NAME     creator (make and play games) or catching (the catching game)\n"
         "  --scene PATH       open this scene first\n"
         "  --game GUID        open this game\n"
         "  --data DIR         keep the player's data there\n"
         "  --cloud DIR        keep accounts and shared games there, for all on this machine who name the\n"
         "                     same folder; on a network drive it would be damaged\n"
         "  --headless         run without a window\n"
         "  --frames N         stop after N frames\n"
         "  --fixed-step       every frame takes the same time, so that a run repeats exactly\n"
         "  --screenshot FILE  write the last frame as a PNG picture\n"
         "  --help, --version\n";
}

}  // namespace Kelbo
