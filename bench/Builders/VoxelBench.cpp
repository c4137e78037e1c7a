#include <benchmark/benchmark.h>

#include <cmath>

#include "Builders/Voxel/DefaultPieceSets.h"
#include "Builders/Voxel/LevelMesher.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/Mesh.h"

namespace Kelbo::VoxelLevelEditor {
namespace {

// Hills of 64 x 64 x 8 cells.
void FillHills(IGrid3& grid) {
  for (int x = 0; x < 64; ++x)
    for (int z = 0; z < 64; ++z) {
      const int top = int(3.5f + 2 * std::sin(float(x) * 0.2f) + 2 * std::cos(float(z) * 0.17f));
      for (int y = 0; y <= top; ++y) grid.Set({x, y, z}, y == top ? 1 : 3);
    }
}

void BuildMeshes(benchmark::State& state) {
  Engine::App app;
  RegisterPieceSets(app.assets);
  const Palette palette = app.assets.Get<PieceSetCollection>()->defaultPieceSets;
  VoxelGrid grid;
  FillHills(grid);
  size_t vertices = 0;
  for (auto _ : state) {
    vertices = 0;
    for (const auto& [id, meshes] : LevelMesher(palette).Build(grid))
      for (const auto& [type, mesh] : meshes) vertices += mesh->positions.size();
  }
  state.counters["cells"] = double(grid.GetCells().size());
  state.counters["vertices"] = double(vertices);
}
BENCHMARK(BuildMeshes)->Unit(benchmark::kMillisecond);

void Register(benchmark::State& state) {
  for (auto _ : state) {
    Engine::App app;
    RegisterPieceSets(app.assets);
  }
}
BENCHMARK(Register)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Kelbo::VoxelLevelEditor
