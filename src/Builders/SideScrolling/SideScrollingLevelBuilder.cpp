#include "Builders/SideScrolling/SideScrollingLevelBuilder.h"

#include <algorithm>
#include <utility>

#include "Builders/SideScrolling/SideScrollingLevel.h"
#include "Builders/SideScrolling/VerticalTranslationManipulator.h"
#include "Builders/Voxel/DefaultPieceSets.h"
#include "Builders/Voxel/GridUtils.h"
#include "Builders/Voxel/LevelShares.h"
#include "Builders/Voxel/VoxelColliderBuilder.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Navigation/NavigationSource.h"
#include "Engine/Physics/Collider.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Scene/SceneObject.h"
#include "Runtime/LayerData.h"
#include "Runtime/World.h"
#include "Runtime/WorldRaycaster.h"

namespace Kelbo::SideScrollingLevelEditor {

using Engine::Vector2;
using Engine::Vector3;

namespace {

// Tiles are too thin for someone who keeps away from their edges, as those do who look
// for a way. So for them the ground is wider.
class WideGround final : public Engine::Component, public Engine::NavigationSource {
 public:
  static constexpr int reach = 2;  // to the front and to the back

  void AddTriangles(Engine::TriangleList& triangles) const override {
    for (const auto* box : Object().GetComponents<Engine::BoxCollider>()) {
      const size_t first = triangles.vertices.size();
      box->AddTriangles(triangles);
      for (size_t i = first; i < triangles.vertices.size(); ++i) triangles.vertices[i].z *= 2 * reach;
    }
  }
};

}  // namespace

SideScrollingLevelBuilder::SideScrollingLevelBuilder() {
  Engine::AssetStore& assets = Engine::App::Current().assets;
  levelType = assets.Get<LevelType>("SideScrolling");
  pieceSetCollection = assets.Get<VoxelLevelEditor::PieceSetCollection>();
}

void SideScrollingLevelBuilder::OnCreated() {
  Engine::SceneObject& tiles = Object().AddChild("Tiles");
  tiles.SetLayer(LayerData::Terrain);
  // Blocks begin at a corner of their cell.
  tiles.transform.SetLocalPosition({-0.5f, 0, -0.5f});
  _view.root = &tiles;
  tiles.AddComponent<WideGround>();
  _colliderBuilder = &tiles.AddComponent<VoxelLevelEditor::VoxelColliderBuilder>();
}

// ---- The level

void SideScrollingLevelBuilder::Initialize(World& world) {
  auto level = std::dynamic_pointer_cast<SideScrollingLevel>(world.Level());
  if (!level) throw Engine::CastError("The level of " + world.Guid() + " has no upright tiles.");
  Clear();
  _level = std::move(level);
  _gridAdapter.grid = &_level->tiles;
  const auto& sets = pieceSetCollection->pieceSets;
  Bind(_level->tiles, sets);
  std::vector<bool> solidity;
  for (const auto& set : sets) solidity.push_back(set->isSolid);
  _colliderBuilder->SetSolidityData(std::move(solidity));
}

void SideScrollingLevelBuilder::Clear() {
  _view.Clear();
  _colliderBuilder->Clear();
  _chunksToRebuild.clear();
}

void SideScrollingLevelBuilder::Rebuild() {
  Clear();
  _chunksToRebuild = LevelShares::ChunksToBuild(_gridAdapter, _isCutShort);
  if (_chunksToRebuild.empty()) return NotifyRebuild();
  ShowChanges();
}

void SideScrollingLevelBuilder::ShowChanges() {
  if (_chunksToRebuild.empty()) return;
  // Forgotten first: what fails once would fail in every frame.
  auto chunks = std::exchange(_chunksToRebuild, {});
  _chunksToRebuild = LevelShares::Postpone(_gridAdapter, chunks);
  _colliderBuilder->Rebuild(_gridAdapter, &chunks);
  _view.Rebuild(pieceSetCollection->pieceSets, _gridAdapter, &chunks);
  _isComing = !_chunksToRebuild.empty();
  NotifyRebuild();
}

// The cells at the edge begin half a unit before their middle.
BoundsInt SideScrollingLevelBuilder::Bounds() const {
  BoundsInt bounds = VoxelLevelEditor::GridUtils::GetBoundary(_gridAdapter);
  if (bounds.size == Vector3Int()) return bounds;
  constexpr Vector3Int half{1, 0, 0};
  return {bounds.position - half - Vector3Int(0, 0, WideGround::reach),
          bounds.size + half + Vector3Int(0, 0, 2 * WideGround::reach - 1)};
}

Vector2Int SideScrollingLevelBuilder::CalculateCell(Vector3 position) const {
  return {Engine::FloorToInt(position.x + 0.5f), Engine::FloorToInt(position.y)};
}

void SideScrollingLevelBuilder::OnTileChanged(Vector2Int cell) {
  _chunksToRebuild.merge(VoxelLevelEditor::ChunksAround({cell.x, cell.y, 0}));
}

// ---- Where a touch means

std::optional<Vector3> SideScrollingLevelBuilder::TryPlace(Vector3 position) const {
  const Vector2Int cell = CalculateCell(position);
  if (_tiles->Get(cell) <= 0) return position;
  if (_tiles->Get(cell + Vector2Int(0, 1)) > 0) return std::nullopt;
  return Vector3(position.x, float(cell.y + 1), 0);
}

std::optional<Vector3> SideScrollingLevelBuilder::Raycast(Vector2 point,
                                                          const WorldRaycaster& raycaster) const {
  const auto hit = RaycastLevel(point, raycaster);
  return hit ? TryPlace(*hit) : std::nullopt;
}

std::optional<Vector3> SideScrollingLevelBuilder::RaycastGrid(Vector2 point,
                                                              const WorldRaycaster& raycaster) const {
  const auto hit = RaycastLevel(point, raycaster);
  if (!hit) return std::nullopt;
  const Vector2Int cell = CalculateCell(*hit);
  return TryPlace({float(cell.x), float(cell.y), 0});
}

std::optional<Vector3> SideScrollingLevelBuilder::RaycastLevel(Vector2 point,
                                                               const WorldRaycaster& raycaster) const {
  const auto surface = raycaster.RaycastPlane(point, Engine::Plane(Vector3::Back, Vector3()));
  return surface ? std::optional(surface->position) : std::nullopt;
}

std::unique_ptr<ITranslationManipulator> SideScrollingLevelBuilder::CreateTranslationManipulator(
    const WorldRaycaster& raycaster, Instance& instance, std::vector<Engine::Ref<Instance>> otherInstances,
    bool modifyAll) {
  return std::make_unique<VerticalTranslationManipulator>(*this, raycaster, instance,
                                                          std::move(otherInstances), modifyAll);
}

// ---- Painting

Engine::Bounds SideScrollingLevelBuilder::GetFillBounds(Vector3Int begin, Vector3Int end) const {
  return Engine::Bounds::FromMinMax(Vector3(begin) - Vector3(0.5f, 0, 0), Vector3(end) + Vector3(0.5f, 1, 0));
}

}  // namespace Kelbo::SideScrollingLevelEditor
