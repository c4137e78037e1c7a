#pragma once

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

namespace Kelbo {

// For a program of its own that plays and writes a byte once something earned is shown:
// kills it a while later, when all is written on a slow disk as well.
inline void KillOnceShown(pid_t program, const int (&news)[2], int round) {
  close(news[1]);
  char shown;
  EXPECT_EQ(read(news[0], &shown, 1), 1);
  close(news[0]);
  usleep(useconds_t(1'500'000 + round * 7'000));
  kill(program, SIGKILL);
  waitpid(program, nullptr, 0);
}

}  // namespace Kelbo
