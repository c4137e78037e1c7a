#pragma once

namespace Engine {
class AssetStore;
class Ui;
}  // namespace Engine

namespace Kelbo {
class ClaimReward;
}

// The catching game's screens, each shown in its state.
namespace Kelbo::Scenes {

void AddCatchSettings(const Engine::Ui& canvas);
void AddCatchChest(const Engine::Ui& canvas);
// The same for a screen of its own.
ClaimReward& AddRewardChest(const Engine::Ui& content);
// Where somebody in the world offers quests.
void AddSideQuestPanels(const Engine::Ui& canvas);
// How chests move.
void DeclareCatchChest(Engine::AssetStore& assets);

}  // namespace Kelbo::Scenes
