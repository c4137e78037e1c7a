#pragma once

namespace Engine {
class AssetStore;
class Scene;
class Ui;
}  // namespace Engine

// The map of games: its page at home, and the scenes of those who make it.
namespace Kelbo::Scenes {

// Its nodes, prices and groups, from data/Map.product. Again: nothing happens.
void LoadMapData(Engine::AssetStore& assets);

// Other looks of the same map: games side by side, games with prices, one path.
void BuildMapList(Engine::Scene& scene);
void BuildMapGames(Engine::Scene& scene);
void BuildMapPath(Engine::Scene& scene);
// For trying them out: chosen games, the stops of the map, and what the cloud does.
void BuildPlaytests(Engine::Scene& scene);
void BuildPlaytestNodes(Engine::Scene& scene);
void BuildDiagnostics(Engine::Scene& scene);
// For trying out the parser of rules on a typed program.
void BuildRuleBench(Engine::Scene& scene);
// Where its nodes are arranged: `kelbo --scene Scenes/MapEditor`.
void BuildMapEditor(Engine::Scene& scene);

}  // namespace Kelbo::Scenes
