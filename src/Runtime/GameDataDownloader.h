#pragma once

#include <string>

#include "Engine/Core/Task.h"
#include "Runtime/GameLibrary.h"

namespace Kelbo {

// For those who fill the built-in library: fetches a published game with all that
// it needs. Pictures that are missing are left out, with a line in the log.
namespace GameDataDownloader {
Engine::Task<PackedGame> Download(std::string gameGuid);
}

}  // namespace Kelbo
