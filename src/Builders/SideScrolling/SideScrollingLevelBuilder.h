#pragma once

#include "Builders/FlatLevelBuilder.h"
#include "Builders/SideScrolling/GridAdapter.h"
#include "Builders/Voxel/LevelView.h"

namespace Kelbo {
class SideScrollingLevel;
}
namespace Kelbo::VoxelLevelEditor {
class PieceSetCollection;
class VoxelColliderBuilder;
}  // namespace Kelbo::VoxelLevelEditor

namespace Kelbo::SideScrollingLevelEditor {

// Shows levels of tiles in the upright plane, one block thick. Cell (x, y) has its
// lower middle at the point (x, y, 0).
class SideScrollingLevelBuilder final : public FlatLevelBuilder {
 public:
  SideScrollingLevelBuilder();

  // ---- Set by the scene
  // By tile type.
  std::shared_ptr<VoxelLevelEditor::PieceSetCollection> pieceSetCollection;

  void OnCreated() override;

  void Initialize(World& world) override;
  void Rebuild() override;
  void Clear() override;
  BoundsInt Bounds() const override;
  Vector2Int CalculateCell(Engine::Vector3 position) const override;

  // Where something may stand that is dropped here: on top of a tile that is in the
  // way. Nothing if there is another one on it.
  std::optional<Engine::Vector3> TryPlace(Engine::Vector3 position) const;
  std::optional<Engine::Vector3> Raycast(Engine::Vector2 point,
                                         const WorldRaycaster& raycaster) const override;
  std::optional<Engine::Vector3> RaycastGrid(Engine::Vector2 point,
                                             const WorldRaycaster& raycaster) const override;
  std::optional<Engine::Vector3> RaycastLevel(Engine::Vector2 point,
                                              const WorldRaycaster& raycaster) const override;
  std::unique_ptr<ITranslationManipulator> CreateTranslationManipulator(
      const WorldRaycaster& raycaster, Instance& instance, std::vector<Engine::Ref<Instance>> otherInstances,
      bool modifyAll) override;

 protected:
  void ShowChanges() override;
  void OnTileChanged(Vector2Int cell) override;
  Engine::Bounds GetFillBounds(Vector3Int begin, Vector3Int end) const override;

 private:
  std::shared_ptr<SideScrollingLevel> _level;  // keeps the grid
  GridAdapter _gridAdapter;
  VoxelLevelEditor::LevelView _view;
  Engine::Ref<VoxelLevelEditor::VoxelColliderBuilder> _colliderBuilder;
  VoxelLevelEditor::ChunkIds _chunksToRebuild;
};

}  // namespace Kelbo::SideScrollingLevelEditor
