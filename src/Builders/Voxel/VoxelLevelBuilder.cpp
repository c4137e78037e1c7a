/*
 * Shows a voxel level, gives it colliders and walls, and turns touches into cells to paint. Edits
 * go through `SetCell`, which writes to the level's grid by way of `_primal` and only notes the
 * chunks and wall columns that changed; `ShowChanges` later works these off in shares. Touches go
 * through `FindHit`, which follows the level until a stroke begins and then the plane on which
 * `StartPainting` put it. `Initialize` has to come before edits, as it sets the level and its
 * grid.
 */
#include "Builders/Voxel/VoxelLevelBuilder.h"

#include <algorithm>
#include <utility>

#include "Builders/Voxel/GridUtils.h"
#include "Builders/Voxel/LevelShares.h"
#include "Builders/Voxel/PieceSet.h"
#include "Builders/Voxel/VoxelColliderBuilder.h"
#include "Builders/Voxel/VoxelLevel.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Physics/Collider.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Scene/SceneObject.h"
#include "Runtime/LayerData.h"
#include "Runtime/TranslationManipulator.h"
#include "Runtime/World.h"
#include "Runtime/WorldRaycaster.h"

namespace Kelbo::VoxelLevelEditor {

using Engine::Vector2;
using Engine::Vector2Int;
using Engine::Vector3;

namespace {

constexpr Vector2Int NeighborOffsets[] = {{1, 0}, {-1, 0}, {0, 1}, {0, -1}};

}  // namespace

VoxelLevelBuilder::VoxelLevelBuilder() : _paintPlaneState(StateOf<PaintPlaneState>()) {
  levelType = Engine::App::Current().assets.Get<LevelTypeCollection>()->GetLevelType(
      VoxelConversionStatics::VoxelLevelTypeGuid);
}
VoxelLevelBuilder::~VoxelLevelBuilder() = default;

void VoxelLevelBuilder::OnCreated() {
  _view.root = &Object();
  Engine::SceneObject& colliders = Object().AddChild("Colliders");
  // Blocks and walls lie on layers of their own, so that they can be told apart by layer.
  colliders.SetLayer(LayerData::Terrain);
  _colliderBuilder = &colliders.AddComponent<VoxelColliderBuilder>();
  _wallsRoot = &Object().AddChild("Walls");
  _wallsRoot->SetLayer(LayerData::Walls);
  _paintPlaneState->onPlaneUpdated.Add(*this, [this] { RestPaintPlane(); });
}

// ---- The level

void VoxelLevelBuilder::Initialize(World& world) {
  UpdatePalette();
  Clear();
  ForgetRequests();
  // Null if the world has another kind of level. `_primal` then covers no grid, and `SetCell`
  // refuses all edits.
  _level = std::dynamic_pointer_cast<VoxelLevel>(world.Level());
  _primal = VoxelEditorGrid(_level ? &_level->voxels : nullptr);
  _paintPlaneState->UpdatePaintPlaneSettings();
}

void VoxelLevelBuilder::UpdatePalette() {
  _blockPalette.Update();
  const auto& sets = _blockPalette.PieceSets();
  _pieceSets.assign(sets.begin(), sets.end());
  // Solidity goes by the same places as the sets, since a cell's type is a place in that list.
  std::vector<bool> solidity;
  for (const auto& set : sets) solidity.push_back(set->isSolid);
  _colliderBuilder->SetSolidityData(std::move(solidity));
}

void VoxelLevelBuilder::UpdateCustomPieceSets() {
  // Holds on to the old sets, which are needed below to find the selected one's new place and to
  // see which types changed.
  const PieceSets before = _pieceSets;
  UpdatePalette();
  if (_selectedPieceIndex >= 0) _selectedPieceIndex = FindPiece(*before.at(size_t(_selectedPieceIndex)));
  // Compares the objects, not their contents: a type is new if its place now holds another set or
  // is missing in either list.
  const auto looksNew = [&](int type) {
    return size_t(type) >= before.size() || size_t(type) >= _pieceSets.size() ||
           before[size_t(type)] != _pieceSets[size_t(type)];
  };
  for (const int type : _primal.GetTypes())
    if (looksNew(type))
      for (const Vector3Int& cell : _primal.GetCells(type)) _chunksToRebuild.merge(ChunksAround(cell));
}

void VoxelLevelBuilder::Clear() {
  _colliderBuilder->Clear();
  _view.Clear();
  // The map is emptied before its colliders are destroyed, so it never holds one that is gone.
  for (const auto& [column, wall] : std::exchange(_walls, {})) wall->Destroy();
  _chunksToRebuild.clear();
  _wallsToRebuild.clear();
}

void VoxelLevelBuilder::Rebuild() {
  Clear();
  // The level may have got other cells meanwhile.
  _primal = VoxelEditorGrid(_level ? &_level->voxels : nullptr);
  _chunksToRebuild = LevelShares::ChunksToBuild(_primal, _isCutShort);
  if (_chunksToRebuild.empty()) return NotifyRebuild();
  // Emptied columns would be listed as well, but the grid was read anew just now, so these are the
  // filled ones.
  for (const Vector2Int& column : _primal.GetColumns()) _wallsToRebuild.insert(column);
  ShowChanges();
}

void VoxelLevelBuilder::ShowChanges() {
  if (_chunksToRebuild.empty() && _wallsToRebuild.empty()) return;
  // Forgotten first: what fails once would fail in every frame.
  auto chunks = std::exchange(_chunksToRebuild, {});
  auto columns = std::exchange(_wallsToRebuild, {});
  // What `Postpone` gives back waits for a later call.
  _chunksToRebuild = LevelShares::Postpone(_primal, chunks);
  _colliderBuilder->Rebuild(_primal, &chunks);
  _view.Rebuild(_blockPalette.PieceSets(), _primal, &chunks);
  // With walls switched off, the noted columns are dropped rather than kept for later.
  if (!_level->wallsEnabled) columns.clear();
  // Counts the walls that are there, not the columns done, so columns that need no new wall use up
  // nothing. One column may touch five walls, so the last one can go past the limit by up to four.
  for (const size_t most = _walls.size() + LevelShares::wallsAFrame;
       !columns.empty() && _walls.size() < most;)
    RebuildWalls(columns.extract(columns.begin()).value());
  _wallsToRebuild = std::move(columns);
  _isComing = !_chunksToRebuild.empty() || !_wallsToRebuild.empty();
  NotifyRebuild();
}

BoundsInt VoxelLevelBuilder::Bounds() const { return GridUtils::GetBoundary(_primal); }

bool VoxelLevelBuilder::SetCell(Vector3Int cell, int type) {
  const int previous = _primal.Get(cell);
  if (previous == type || type < 0 || !_level || !VoxelEditorGrid::IsInReach(cell)) return false;
  // Only the grid changes here; the view and colliders follow in `ShowChanges`.
  _primal.Set(cell, type);
  _chunksToRebuild.merge(ChunksAround(cell));
  // Walls depend on where columns begin, so swapping one filled type for another leaves them
  // alone.
  if (!previous || !type) _wallsToRebuild.insert(XZ(cell));
  return true;
}

// ---- Walls: where a neighbour reaches lower, nobody shall fall off.

void VoxelLevelBuilder::RebuildWalls(Vector2Int column) {
  // The neighbours measure themselves against this column, so their walls may change with it.
  RebuildWall(column);
  for (const Vector2Int& offset : NeighborOffsets) RebuildWall(column + offset);
}

void VoxelLevelBuilder::RebuildWall(Vector2Int column) {
  // The wall fills the gap from above the lowest neighbour's first block to below this column's.
  // With 5 here and 1 beside it, top is 4 and bottom 1: it is 3 high, from 2 to 5, if
  // `maxWallHeight` allows.
  const int top = _primal.GetMinimum(column) - 1;
  int bottom = top;
  for (const Vector2Int& offset : NeighborOffsets)
    bottom = std::min(bottom, _primal.GetMinimum(column + offset));
  // Also holds where this column and its neighbours are all empty, as each then has the same large
  // minimum.
  if (bottom >= top) {
    if (const auto wall = _walls.extract(column)) wall.mapped()->Destroy();
    return;
  }
  // At the limit, walls that exist are still fitted; only new ones are left out.
  if (_walls.size() >= LevelShares::mostWalls && !_walls.contains(column)) {
    _isCutShort = true;
    return;
  }
  auto& wall = _walls[column];
  if (!wall) wall = &_wallsRoot->AddComponent<Engine::BoxCollider>();
  // The cap matters above all for empty columns, whose minimum is `GridUtils::largeValue`.
  const float height = float(std::min(top - bottom, maxWallHeight));
  wall->SetSize({1, height, 1});
  wall->SetCenter({float(column.x) + 0.5f, float(bottom + 1) + height / 2, float(column.y) + 0.5f});
}

// ---- Where a touch means

std::optional<Vector3> VoxelLevelBuilder::Raycast(Vector2 point, const WorldRaycaster& raycaster) const {
  return raycaster.RaycastFilterLevel(point);
}

std::optional<VoxelLevelBuilder::Hit> VoxelLevelBuilder::FindPaintPlane(
    Vector2 point, const WorldRaycaster& raycaster) const {
  Engine::Plane plane;
  plane.normal = Vector3(_paintPlaneState->PlaneNormal());
  plane.distance = -_touchedDistance;
  const auto surface = raycaster.RaycastPlane(point, plane);
  if (!surface) return std::nullopt;
  // A touched side lies just on the border of two cells; half a cell along its normal leads to the
  // middle of the right one. Along the plane's axis, the middle of the stroke's layer counts,
  // whatever was hit.
  Vector3 position = surface->position + _paintShift;
  position[int(_paintPlaneState->CurrentDirection())] = float(_paintPlaneOffset) + 0.5f;
  return Hit{position, surface->normal};
}

std::optional<VoxelLevelBuilder::Hit> VoxelLevelBuilder::FindHit(Vector2 point,
                                                                 const WorldRaycaster& raycaster) const {
  // During a stroke the level is not asked, so blocks just painted do not catch the ray.
  if (_isPainting) return FindPaintPlane(point, raycaster);
  // A plane that does not show only catches what misses the level.
  const Engine::Ray ray = raycaster.GetRay(point);
  auto surface = _isGridShown ? raycaster.RaycastLevelOrVoid(ray) : raycaster.RaycastLevel(ray);
  if (!surface) surface = WorldRaycaster::RaycastPlane(ray, raycaster.voidPlane);
  return surface ? std::optional(Hit{surface->position, surface->normal}) : std::nullopt;
}

Vector3 VoxelLevelBuilder::CalculatePosition(const Hit& hit, bool into) const {
  // Steps off the face, so that rounding down gives a clear cell. For a top at height 1, going in
  // gives the cell at 0 and going out the one at 1. The step must stay below 0.5, or it would
  // leave the layer when it starts from a layer's middle.
  return hit.position + hit.normal * (into ? -wallOffset : wallOffset);
}

std::optional<Vector3> VoxelLevelBuilder::RaycastLevel(Vector2 point, const WorldRaycaster& raycaster) const {
  const auto hit = FindHit(point, raycaster);
  return hit ? std::optional(CalculatePosition(*hit, AimsInto())) : std::nullopt;
}

std::optional<Vector3> VoxelLevelBuilder::RaycastGrid(Vector2 point, const WorldRaycaster& raycaster) const {
  const auto hit = FindPaintPlane(point, raycaster);
  if (!hit) return std::nullopt;
  // The cell on the viewer's side of the plane.
  const bool isBefore = Vector3::Dot(raycaster.GetRay(point).direction, hit->normal) < 0;
  Vector3Int cell = CalculatePaintCell(CalculatePosition(*hit, !isBefore));
  // Seen from the side to which the normal points, the free cell is one layer further along it.
  // From the other side, it is the plane's own layer.
  if (isBefore) cell += _paintPlaneState->PlaneNormal();
  if (_primal.Get(cell) > 0) return std::nullopt;
  return Vector3(cell) + Vector3(0.5f, 0, 0.5f);
}

std::unique_ptr<ITranslationManipulator> VoxelLevelBuilder::CreateTranslationManipulator(
    const WorldRaycaster& raycaster, Instance& instance, std::vector<Engine::Ref<Instance>> otherInstances,
    bool modifyAll) {
  return std::make_unique<TranslationManipulator>(raycaster, instance, std::move(otherInstances), modifyAll);
}

// ---- Painting

void VoxelLevelBuilder::AddGrids(const MakeGrid& make) {
  using enum PlaneDirection;
  for (const PlaneDirection direction : {Right, Up, Forward})
    _grids[size_t(direction)] = &make(direction, Vector3());
  // All grids are later moved from this one offset, which is read before any of them has been
  // moved.
  _gridOffset = _grids[size_t(Up)]->GetTransform().LocalPosition();
}

void VoxelLevelBuilder::SetPaintModeActive(bool isActive) {
  // `FindHit` reads this, too. The renderers are switched here, while `RestPaintPlane` switches
  // their objects, so a grid shows only if both agree.
  _isGridShown = isActive;
  for (const auto& renderer : _grids)
    if (renderer) renderer->SetEnabled(isActive);
}

void VoxelLevelBuilder::StartPaintingWorld(Vector2 point, const WorldRaycaster& raycaster) {
  StartPainting(point, raycaster, AimsInto());
}
void VoxelLevelBuilder::StartPaintingObjects(Vector2 point, const WorldRaycaster& raycaster) {
  StartPainting(point, raycaster, true);
}

// A stroke stays on the layer on which it began, wherever the finger goes.
void VoxelLevelBuilder::StartPainting(Vector2 point, const WorldRaycaster& raycaster, bool into) {
  // Must be off during the search, or `FindHit` would use the plane of the last stroke instead of
  // the level.
  _isPainting = false;
  const Hit hit = FindHit(point, raycaster).value_or(Hit());
  _isPainting = true;
  const int axis = int(_paintPlaneState->CurrentDirection());
  const int offset = Engine::FloorToInt(CalculatePosition(hit, into)[axis]);
  // The layer may lie at most one below the resting plane: with a distance of 0, the lowest is -1.
  // The plane itself goes through the touched point, so that the stroke begins right under the
  // finger.
  SetPaintPlanePosition(std::max(offset, -_paintPlaneState->CurrentDistance() - 1), hit.position[axis]);
  // Set after the plane, since `SetPaintPlanePosition` clears it.
  _paintShift = hit.normal * (into ? -0.5f : 0.5f);
}

void VoxelLevelBuilder::StopPainting() {
  _isPainting = false;
  RestPaintPlane();
}

void VoxelLevelBuilder::RestPaintPlane() {
  // Only the grid of the current direction stays active. This also runs when the plane's settings
  // change, to bring the right one forward.
  for (const auto& renderer : _grids)
    if (renderer)
      renderer->Object().SetActive(renderer == _grids[size_t(_paintPlaneState->CurrentDirection())]);
  SetPaintPlanePosition(minOffset, -float(_paintPlaneState->CurrentDistance()));
}

void VoxelLevelBuilder::SetPaintPlanePosition(int offset, float gridDistance) {
  _paintPlaneOffset = offset;
  _touchedDistance = gridDistance;
  _paintShift = {};
  if (const auto& renderer = _grids[size_t(_paintPlaneState->CurrentDirection())])
    renderer->GetTransform().SetLocalPosition(_gridOffset +
                                              Vector3(_paintPlaneState->PlaneNormal()) * gridDistance);
}

Vector3Int VoxelLevelBuilder::CalculatePaintCell(Vector3 position) const {
  return Vector3Int::Floor(position);
}

LevelBuilderBase::CellPair VoxelLevelBuilder::GetRange(Vector3Int begin, Vector3Int end) const {
  const BoundsInt box = BoundsInt::CreateMinMax(begin, end);
  return {box.Min(), box.Max()};
}

Engine::Bounds VoxelLevelBuilder::GetFillBounds(Vector3Int begin, Vector3Int end) const {
  // The last cell belongs to the range, so its far side counts: cells 2 to 4 reach from 2 to 5.
  return Engine::Bounds::FromMinMax(Vector3(begin), Vector3(end) + Vector3::One);
}

int VoxelLevelBuilder::Replace(Vector2 point, const WorldRaycaster& raycaster) {
  const auto hit = FindHit(point, raycaster);
  if (!hit) return 0;
  const Vector3Int cell = CalculatePaintCell(CalculatePosition(*hit, true));
  // Type 0 is empty and would erase the group instead of replacing it. The cell has to be filled,
  // or the search for its group would run through empty space without end.
  if (_selectedPieceIndex == 0 || _primal.Get(cell) <= 0) return 0;
  return DoFill(_primal.GetConnectedGroup(cell));
}

}  // namespace Kelbo::VoxelLevelEditor
