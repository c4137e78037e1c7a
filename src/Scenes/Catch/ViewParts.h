#pragma once

namespace Engine {
class Scene;
class Ui;
}  // namespace Engine

// What `AddCatchView` puts over the world, a file each.
namespace Kelbo::Scenes {

void AddLevelBar(const Engine::Ui& canvas);
void AddDeadPanel(const Engine::Ui& canvas);
void AddAreaUnlockPanel(const Engine::Ui& canvas);
// Celebrates levels, of the player and of the ship.
void AddLevelUp(Engine::Scene& scene, const Engine::Ui& canvas);

}  // namespace Kelbo::Scenes
