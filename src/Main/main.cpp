#include <cstdio>

#include "Main/Notice.h"
#include "Main/Program.h"

int main(int count, char** arguments) {
  Kelbo::CommandLine line;
  try {
    line = Kelbo::CommandLine::Parse({arguments + 1, size_t(count - 1)});
  } catch (const Engine::ArgumentError& error) {
    std::fprintf(stderr, "%s\n%s", error.what(), Kelbo::CommandLine::Usage());
    return 2;
  }
  if (line.help) return std::fputs(Kelbo::CommandLine::Usage(), stdout) < 0;
  if (line.version) return std::puts("kelbo " KELBO_VERSION) < 0;
  try {
    Kelbo::RunProgram(line);
    return 0;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "kelbo: %s\n", error.what());
    // Who starts it from an icon sees no other text.
    if (!line.headless) Kelbo::ShowNotice(error.what());
    return 1;
  }
}
