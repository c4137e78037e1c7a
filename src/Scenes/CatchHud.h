#pragma once

namespace Engine {
class Ui;
}

// What shows over the catch world while the player walks about in it.
namespace Kelbo::Scenes {

void AddPlayerBar(const Engine::Ui& hud);
void AddQuestCard(const Engine::Ui& hud);
// Stands by itself: it stays in every state in which the player walks.
void AddCatchJoystick(const Engine::Ui& canvas);

}  // namespace Kelbo::Scenes
