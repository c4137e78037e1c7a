#pragma once

#include <functional>

#include "Engine/Interface/Build.h"

namespace Kelbo::Scenes {

// Strips, panels, pictures and the loading overlay, each on a new card.
void ShowKitCore(const Engine::Ui& screen, const std::function<Engine::Ui()>& card);

}  // namespace Kelbo::Scenes
