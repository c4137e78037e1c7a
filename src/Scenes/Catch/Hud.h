#pragma once

namespace Engine {
class Ui;
}

// What shows over the catch world while the player walks about in it.
namespace Kelbo::Scenes {

void AddPlayerBar(const Engine::Ui& hud);
void AddQuestCard(const Engine::Ui& hud);

}  // namespace Kelbo::Scenes
