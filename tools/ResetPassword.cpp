#include <termios.h>
#include <unistd.h>

#include <cstdio>
#include <iostream>

#include "Engine/Core/Files.h"
#include "Services/AccountDatabase.h"

// What is typed stays invisible.
static std::string Ask(const char* question) {
  std::fputs(question, stderr);
  termios shown;
  const bool isTerminal = tcgetattr(STDIN_FILENO, &shown) == 0;
  termios hidden = shown;
  hidden.c_lflag &= ~tcflag_t(ECHO);
  if (isTerminal) tcsetattr(STDIN_FILENO, TCSAFLUSH, &hidden);
  std::string answer;
  std::getline(std::cin, answer);
  if (isTerminal) tcsetattr(STDIN_FILENO, TCSAFLUSH, &shown);
  std::fputc('\n', stderr);
  return answer;
}

// Finishes what "forgot my password" has begun, with the code from the letter.
int main(int count, char** arguments) {
  const std::string file = count == 2 ? std::string(arguments[1]) + "/accounts.db" : "";
  if (count != 2 || !Engine::Files::Exists(file)) {
    std::fputs("kelbo-reset-password FOLDER\nThe folder is the one that holds \"accounts.db\".\n", stderr);
    return 2;
  }
  try {
    const std::string code = Ask("Code: ");
    Services::AccountDatabase(file).FinishReset(code, Ask("New password: "));
    return 0;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "kelbo-reset-password: %s\n", error.what());
    return 1;
  }
}
