#pragma once

#include <functional>
#include <string>

#include "Engine/Core/Task.h"

namespace Engine {
class Component;
}

namespace Kelbo {

struct GameData;

// How a player gives something to friends. On Linux it is copied, to be pasted wherever
// they talk.
namespace ShareSheet {
enum class Result { Unknown, Shared, NotShared };
using OnFinished = std::function<void(Result result, const std::string& target)>;

void Share(const Engine::Component& asker, const std::string& subject, const std::string& text,
           const OnFinished& onFinished);
}  // namespace ShareSheet

}  // namespace Kelbo
