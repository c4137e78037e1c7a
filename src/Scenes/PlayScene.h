#pragma once

namespace Engine {
class Scene;
}

namespace Kelbo {
struct PlayObjects;
}

namespace Kelbo::Scenes {

// One for each kind of level, for whoever shows games.
void AddLevelBuilders(Engine::Scene& scene, const PlayObjects& play);

// Plays the current game.
void BuildPlay(Engine::Scene& scene);
// The same as a part of another game, which has its own quests and rewards.
void BuildPlayWithoutCard(Engine::Scene& scene);
// The same, with something for the player's hands: see `InstancePropExperiments`.
void BuildPropBench(Engine::Scene& scene);
// The same as a stop on the map, if it was opened from there.
void BuildMapPlay(Engine::Scene& scene);

}  // namespace Kelbo::Scenes
