#pragma once

#include <functional>

#include "Engine/Interface/Build.h"

namespace Kelbo::Scenes {

// What shows waiting and change, each on a new card.
void ShowKitEffects(const Engine::Ui& screen, const std::function<Engine::Ui()>& card);

}  // namespace Kelbo::Scenes
