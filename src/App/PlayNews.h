#pragma once

#include <memory>

namespace Kelbo {
class GamePlayUI;
class NodeProvider;
}  // namespace Kelbo

// What tells players of their progress while and after they play.
namespace Kelbo::Scenes {

// Quests that are done, and the tiers of the game's card that they open.
void AddAchievements(GamePlayUI& panels);
// Frames a game that is a stop on the map.
void AddQuestGoalPanel(GamePlayUI& panels, std::shared_ptr<NodeProvider> provider);

}  // namespace Kelbo::Scenes
