#pragma once

#include "Builders/SideScrolling/GridAdapter.h"
#include "Builders/Voxel/LevelView.h"
#include "Runtime/LevelBuilderBase.h"

namespace Kelbo {
class SideScrollingLevel;
}
namespace Kelbo::VoxelLevelEditor {
class PieceSetCollection;
class VoxelColliderBuilder;
}  // namespace Kelbo::VoxelLevelEditor

namespace Kelbo::SideScrollingLevelEditor {

// Shows levels of tiles in the upright plane, one block thick. Cell (x, y) has its
// lower middle at the point (x, y, 0); where cells have three axes it is (x, y, 0).
// What is written is shown, and can be touched, from the end of the frame on.
class SideScrollingLevelBuilder final : public LevelBuilderBase {
 public:
  SideScrollingLevelBuilder();

  // ---- Set by the scene
  Engine::Ref<Engine::MeshRenderer> gridRenderer;  // editors only
  // By tile type.
  std::shared_ptr<VoxelLevelEditor::PieceSetCollection> pieceSetCollection;

  void OnCreated() override;
  void OnLateUpdate() override;

  void Initialize(World& world) override;
  void Rebuild() override;
  void Clear() override;
  BoundsInt Bounds() const override;
  const PieceSets& GetPieceSets() const override { return _pieceSets; }
  int GetPiece(Engine::Vector3 position) const override;
  int SetPiece(Engine::Vector3 position, int pieceIndex) override;
  // Returns the type from before.
  int SetTile(Vector2Int cell, int type);
  static Vector2Int CalculateCell(Engine::Vector3 position);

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
  void SetPaintModeActive(bool isActive) override;

 protected:
  Vector3Int CalculatePaintCell(Engine::Vector3 position) const override;
  CellPair GetRange(Vector3Int begin, Vector3Int end) const override;
  Engine::Bounds GetFillBounds(Vector3Int begin, Vector3Int end) const override;
  int DoFill(const std::vector<Vector3Int>& cells) override;

 private:
  std::shared_ptr<SideScrollingLevel> _level;  // keeps the grid
  GridAdapter _gridAdapter;
  PieceSets _pieceSets;
  VoxelLevelEditor::LevelView _view;
  Engine::Ref<VoxelLevelEditor::VoxelColliderBuilder> _colliderBuilder;
  VoxelLevelEditor::ChunkIds _chunksToRebuild;
};

}  // namespace Kelbo::SideScrollingLevelEditor
