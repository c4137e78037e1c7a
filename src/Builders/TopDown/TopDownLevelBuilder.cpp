/*
 * Shows a level's tiles as chunks of mesh with colliders, puts invisible box colliders around
 * them, and finds the cell that a touch means. Changed cells gather in `_changedCells`;
 * `ShowChanges` takes a share of them, rebuilds the chunks and walls they touch and leaves the
 * rest for a later call. `Rebuild` clears everything and sends all tiles down that same path, up
 * to a limit. `Initialize` has to come first, since chunks need both the level and its theme.
 */
#include "Builders/TopDown/TopDownLevelBuilder.h"

#include <algorithm>
#include <cstdlib>
#include <tuple>
#include <utility>

#include "Builders/TopDown/TopDownLevel.h"
#include "Builders/Voxel/LevelShares.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Physics/Collider.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Scene/SceneObject.h"
#include "Foundation/Collections.h"
#include "Runtime/LayerData.h"
#include "Runtime/TranslationManipulator.h"
#include "Runtime/World.h"
#include "Runtime/WorldRaycaster.h"

namespace Kelbo::TopDownLevelEditor {

using Engine::Vector2;
using Engine::Vector3;

namespace {

constexpr int ChunkSize = 16;  // dual cells

// Rounds down, also below zero: -1 belongs to chunk -1, where a division of integers would give 0
// and make the chunk at the origin twice as wide.
Vector2Int ChunkOf(Vector2Int dual) {
  const auto divide = [](int a) { return Engine::FloorToInt(float(a) / ChunkSize); };
  return {divide(dual.x), divide(dual.y)};
}

// A tile shapes all the dual cells that it is a corner of, so one at the border of a chunk changes
// its neighbours too. The set keeps each chunk once.
void AddChunksAround(Vector2Int cell, std::unordered_set<Vector2Int>& chunks) {
  for (const Vector2Int& offset : GridUtils::dualOffsets) chunks.insert(ChunkOf(cell - offset));
}

const Engine::Plane Ground(Vector3::Up, Vector3());

// The plane on which blocks are painted is none of these levels': it may stand upright.
std::optional<WorldRaycaster::Surface> FindSurface(const Engine::Ray& ray, const WorldRaycaster& raycaster) {
  const auto tile = raycaster.RaycastLevel(ray);
  return tile ? tile : WorldRaycaster::RaycastPlane(ray, Ground);
}

auto CellsAround(Vector2Int cell) {
  return Vector2IntUtils::Range(cell - Vector2Int::One, cell + Vector2Int::One);
}

// Those of tiles take twice the work of a block's.
int EdgesOf(const IGrid2& tiles, Vector2Int cell) {
  // Compares the type with the four direct neighbours. A tile among its like costs nothing, one
  // that ends in a single direction costs 2, and one that ends in both costs twice
  // `edgesOfACorner`. An empty cell is counted in the same way, so erasing has its cost as well.
  const int type = tiles.Get(cell);
  const auto ends = [&](Vector2Int step) {
    return tiles.Get(cell + step) != type || tiles.Get(cell - step) != type;
  };
  const bool endsInX = ends({1, 0}), endsInY = ends({0, 1});
  return 2 * (endsInX && endsInY ? LevelShares::edgesOfACorner : endsInX || endsInY);
}

// Leaves in `now` the tiles that have so many edges together, chunk by chunk from the middle.
std::vector<Vector2Int> Postpone(const IGrid2& tiles, std::vector<Vector2Int>& now, int most) {
  int edges = 0;
  for (const Vector2Int& tile : now) edges += EdgesOf(tiles, tile);
  if (edges <= most) return {};
  std::ranges::sort(now, {}, [](Vector2Int tile) {
    const Vector2Int id = ChunkOf(tile);
    return std::tuple(std::abs(id.x) + std::abs(id.y), id, tile);
  });
  std::vector<Vector2Int> later;
  // Takes from the far end until the rest fits: three tiles of 2 edges each with `most` at 4 lose
  // one. Tiles without edges that lie at the end go along. When `now` runs empty, `edges` is zero,
  // so `most` must not be negative.
  for (; edges > most; now.pop_back()) edges -= EdgesOf(tiles, later.emplace_back(now.back()));
  return later;
}

}  // namespace

TopDownLevelBuilder::TopDownLevelBuilder() {
  Engine::AssetStore& assets = Engine::App::Current().assets;
  levelType = assets.Get<LevelType>("TopDown");
  themes = assets.All<Theme>();
  defaultTheme = FirstOrDefault(themes, nullptr);
}

void TopDownLevelBuilder::OnCreated() {
  _wallsRoot = &Object().AddChild("Walls");
  _wallsRoot->SetLayer(LayerData::Walls);
  const auto isBroken = [](const auto& theme) {
    return std::ranges::count(theme->pieceSetCollection->pieceSets, nullptr) > 0;
  };
  if (std::ranges::any_of(themes, isBroken))
    Engine::Log::Warning("PieceSetCollection is broken. Run top-down slicers first!", this);
}

// ---- The level

void TopDownLevelBuilder::Initialize(World& world) {
  // Another kind of level leaves `_level` null, which `Rebuild` and `Bounds` take as no level at
  // all.
  _level = std::dynamic_pointer_cast<TopDownLevel>(world.Level());
  if (!_level) throw Engine::CastError("The level of " + world.Guid() + " has no tiles on the ground.");
  _theme = Find(themes, [&](const auto& theme) { return theme->identifier == _level->theme; });
  if (!_theme) _theme = defaultTheme;
  Bind(_level->tiles, _theme->pieceSetCollection->pieceSets);
}

void TopDownLevelBuilder::Clear() {
  // The maps are emptied before anything is destroyed, so they hold no dead references meanwhile.
  // A chunk owns its whole object, but walls are components of one shared object, so only the
  // component goes.
  for (const auto& [id, chunk] : std::exchange(_chunks, {})) chunk.renderer->Object().Destroy();
  for (const auto& [cell, wall] : std::exchange(_walls, {})) wall->Destroy();
  _changedCells.clear();
}

void TopDownLevelBuilder::Rebuild() {
  Clear();
  if (!_level) return;
  std::vector<Vector2Int> tiles = _level->tiles.GetCells();
  // What exceeds the limit for a whole level is dropped here, not postponed: it shows up only once
  // its cells, or others of its chunk, change. The tiles nearest to the origin stay.
  _isCutShort = !Postpone(_level->tiles, tiles, LevelShares::mostEdges).empty();
  _changedCells.insert(tiles.begin(), tiles.end());
  // `ShowChanges` returns without a notice when nothing has changed, so an empty level has to give
  // its own.
  if (_changedCells.empty()) return NotifyRebuild();
  ShowChanges();
}

void TopDownLevelBuilder::ShowChanges() {
  if (_changedCells.empty()) return;
  // Forgotten first: what fails once would fail in every frame.
  std::vector<Vector2Int> changed(_changedCells.begin(), _changedCells.end());
  const auto later = Postpone(_level->tiles, changed, LevelShares::edgesAFrame);
  // Tiles over the share of a frame go back into the set and wait for the next call; `_isComing`
  // stays true until none are left.
  _changedCells = Cells(later.begin(), later.end());
  Cells chunks;
  for (const Vector2Int& tile : changed) {
    AddChunksAround(tile, chunks);
    if (_level->wallsEnabled)
      for (const Vector2Int& cell : CellsAround(tile)) RebuildWall(cell);
  }
  for (const Vector2Int& id : chunks) RebuildChunk(id);
  _isComing = !_changedCells.empty();
  NotifyRebuild();
}

void TopDownLevelBuilder::RebuildChunk(Vector2Int id) {
  // Chunk (-1, 0) covers the dual cells from -16 to -1 in x and from 0 to 15 in y, which matches
  // `ChunkOf`.
  const RectInt area{id * ChunkSize, Vector2Int::One * ChunkSize};
  const LevelMeshes built = _theme->pieceSetCollection->Build(_level->tiles, area);
  if (built.mesh->positions.empty()) {
    if (const auto old = _chunks.extract(id)) old.mapped().renderer->Object().Destroy();
    return;
  }
  Chunk& chunk = _chunks[id];
  // A new entry of the map has no renderer yet. Later builds keep the object and only swap its
  // meshes and materials.
  if (!chunk.renderer) {
    Engine::SceneObject& object = Object().AddChild("Tiles");
    object.SetLayer(LayerData::Terrain);
    chunk.renderer = &object.AddComponent<Engine::MeshRenderer>();
    chunk.collider = &object.AddComponent<Engine::MeshCollider>();
  }
  chunk.renderer->mesh = built.mesh;
  chunk.renderer->materials = built.materials;
  // The collider takes one list of triangles, so the parts are joined; their indices all refer to
  // the same positions.
  std::vector<int> indices;
  for (const Engine::SubMesh& part : built.collisionMesh->subMeshes)
    indices.insert(indices.end(), part.indices.begin(), part.indices.end());
  chunk.collider->SetMesh(built.collisionMesh->positions, std::move(indices));
}

// Nobody can know where a level ends by its size alone: two tiles far apart would
// have a million cells between them. So walls stand only next to tiles.
void TopDownLevelBuilder::RebuildWall(Vector2Int cell) {
  bool isNeeded = false;
  for (const Vector2Int& next : CellsAround(cell)) isNeeded |= HasTile(next);
  // The loop above looks at the cell itself too, so a filled cell is ruled out only here. A tile
  // placed on a wall thereby removes it.
  isNeeded &= !HasTile(cell);
  if (!isNeeded) {
    if (const auto wall = _walls.extract(cell)) wall.mapped()->Destroy();
    return;
  }
  // Cells that already have their wall pass even at the limit, or changes near them would report a
  // level cut short.
  if (_walls.size() >= LevelShares::mostWalls && !_walls.contains(cell)) {
    _isCutShort = true;
    return;
  }
  auto& wall = _walls[cell];
  if (wall) return;
  wall = &_wallsRoot->AddComponent<Engine::BoxCollider>();
  wall->SetCenter({float(cell.x), wallHeight / 2, float(cell.y)});
  wall->SetSize({1, wallHeight, 1});
}

bool TopDownLevelBuilder::HasTile(Vector2Int cell) const { return _level->tiles.Get(cell) > 0; }

// The cells at the edge end half a unit behind their middle.
BoundsInt TopDownLevelBuilder::Bounds() const {
  constexpr int lowest = -5, height = 10;
  if (!_level) return {};
  // Cells from -3 to 3 make a size of 7 but reach from -3.5 to 3.5. One more makes 8, which whole
  // numbers can centre on the origin, from -4 to 4.
  const RectInt area = RectInt::CreateCenterSize({}, _level->GetSize() + Vector2Int::One);
  return {CombineY(area.position, lowest), CombineY(area.size, height)};
}

// Cells are centred on whole numbers: x from 2.5 up to but without 3.5 is cell 3. Height plays no
// part, and z becomes the cell's y.
Vector2Int TopDownLevelBuilder::CalculateCell(Vector3 position) const {
  return {Engine::FloorToInt(position.x + 0.5f), Engine::FloorToInt(position.z + 0.5f)};
}

// ---- Where a touch means

std::optional<Vector3> TopDownLevelBuilder::Raycast(Vector2 point, const WorldRaycaster& raycaster) const {
  return raycaster.RaycastFilterLevel(point);
}

std::optional<Vector3> TopDownLevelBuilder::RaycastGrid(Vector2 point,
                                                        const WorldRaycaster& raycaster) const {
  const auto surface = FindSurface(raycaster.GetRay(point), raycaster);
  if (!surface) return std::nullopt;
  // The first ray only tells the cell. A second one falls down through its middle, so the result
  // is centred on the cell and lies on whatever is highest there below `raycastHeight`.
  const Vector3 above(CombineY(CalculateCell(surface->position), raycastHeight));
  const auto ground = FindSurface({above, Vector3::Down}, raycaster);
  return ground ? std::optional(ground->position) : std::nullopt;
}

// Shifts the hit a little along the normal so that `CalculateCell` does not have to decide on a
// border. With a side at x = 2.5 that faces +x, a hit above the ground moves to 2.45 and means
// cell 2; one below it moves to 2.55 and means cell 3.
std::optional<Vector3> TopDownLevelBuilder::RaycastLevel(Vector2 point,
                                                         const WorldRaycaster& raycaster) const {
  // A stroke stays on the ground, wherever the finger goes.
  const auto surface =
      _isPainting ? raycaster.RaycastPlane(point, Ground) : FindSurface(raycaster.GetRay(point), raycaster);
  if (!surface) return std::nullopt;
  // The sides of what stands on the ground belong to it, those below to the hole.
  return surface->position - surface->normal * (surface->position.y >= 0 ? raycastOffset : -raycastOffset);
}

std::unique_ptr<ITranslationManipulator> TopDownLevelBuilder::CreateTranslationManipulator(
    const WorldRaycaster& raycaster, Instance& instance, std::vector<Engine::Ref<Instance>> otherInstances,
    bool modifyAll) {
  return std::make_unique<TranslationManipulator>(raycaster, instance, std::move(otherInstances), modifyAll);
}

// ---- Painting

Engine::Bounds TopDownLevelBuilder::GetFillBounds(Vector3Int begin, Vector3Int end) const {
  // The y of the cells is z in the world. Half a unit on each side takes in the whole of the outer
  // cells: (0, 0) to (2, 1) spans x from -0.5 to 2.5.
  const Vector3 low(float(begin.x), 0, float(begin.y)), high(float(end.x), paintPreviewHeight, float(end.y));
  return Engine::Bounds::FromMinMax(low - Vector3(0.5f, 0, 0.5f), high + Vector3(0.5f, 0, 0.5f));
}

}  // namespace Kelbo::TopDownLevelEditor
