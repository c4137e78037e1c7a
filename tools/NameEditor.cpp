#include <cstdio>
#include <span>
#include <string_view>

#include "Engine/Core/Files.h"
#include "Services/ServiceHost.h"

// Editors choose what everybody is offered, and may change every game. Whoever runs the
// services on this machine says who is one.
int main(int count, char** given) {
  std::span arguments(given + 1, size_t(count - 1));
  const bool isOver = !arguments.empty() && std::string_view(arguments[0]) == "--no-longer";
  if (isOver) arguments = arguments.subspan(1);
  if (arguments.size() != 2 || !Engine::Files::Exists(std::string(arguments[0]) + "/accounts.db")) {
    std::fputs(
        "kelbo-name-editor [--no-longer] FOLDER E-MAIL\n"
        "The folder is the one that --cloud names, by default \"cloud\" in the player's data.\n"
        "The right holds from the next start on.\n",
        stderr);
    return 2;
  }
  try {
    Services::ServiceHost::NameEditor(arguments[0], arguments[1], !isOver);
    return 0;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "kelbo-name-editor: %s\n", error.what());
    return 1;
  }
}
