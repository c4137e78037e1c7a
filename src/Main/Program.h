#pragma once

#include "Main/CommandLine.h"

namespace Kelbo {

// Runs until the player closes it or the asked number of frames is done.
void RunProgram(const CommandLine& line);

}  // namespace Kelbo
