#pragma once

#include <array>
#include <unordered_set>

#include "Builders/Voxel/BlockPalette.h"
#include "Builders/Voxel/LevelView.h"
#include "Builders/Voxel/VoxelGrids.h"
#include "Engine/Math/Ray.h"
#include "Runtime/LevelBuilderBase.h"

namespace Engine {
class BoxCollider;
class MeshRenderer;
}  // namespace Engine

namespace Kelbo {
class PaintPlaneState;
class VoxelLevel;
}  // namespace Kelbo

namespace Kelbo::VoxelLevelEditor {

class VoxelColliderBuilder;

// Shows levels of blocks. What is written is shown, and can be touched, from the
// end of the frame on.
class VoxelLevelBuilder final : public LevelBuilderBase {
 public:
  VoxelLevelBuilder();
  ~VoxelLevelBuilder() override;

  // ---- Set by the scene
  int maxWallHeight = 12;  // cells; nobody shall jump over it from a hedge
  // The layer on which painting starts while nothing is touched.
  int minOffset = -1;
  // How far from a surface the cells before and behind it are looked for.
  float wallOffset = 0.05f;
  void OnCreated() override;

  void Initialize(World& world) override;
  void Rebuild() override;
  void Clear() override;
  BoundsInt Bounds() const override;
  const PieceSets& GetPieceSets() const override { return _pieceSets; }
  int GetCell(Vector3Int cell) const override { return _primal.Get(cell); }
  bool SetCell(Vector3Int cell, int type) override;
  void UpdateCustomPieceSets() override;

  std::optional<Engine::Vector3> Raycast(Engine::Vector2 point,
                                         const WorldRaycaster& raycaster) const override;
  std::optional<Engine::Vector3> RaycastGrid(Engine::Vector2 point,
                                             const WorldRaycaster& raycaster) const override;
  std::optional<Engine::Vector3> RaycastLevel(Engine::Vector2 point,
                                              const WorldRaycaster& raycaster) const override;
  std::unique_ptr<ITranslationManipulator> CreateTranslationManipulator(
      const WorldRaycaster& raycaster, Instance& instance, std::vector<Engine::Ref<Instance>> otherInstances,
      bool modifyAll) override;

  void AddGrids(const MakeGrid& make) override;
  bool CanReplace() const override { return true; }
  void SetPaintModeActive(bool isActive) override;
  void StartPaintingWorld(Engine::Vector2 point, const WorldRaycaster& raycaster) override;
  void StartPaintingObjects(Engine::Vector2 point, const WorldRaycaster& raycaster) override;
  void StopPainting() override;
  int Replace(Engine::Vector2 point, const WorldRaycaster& raycaster) override;

 protected:
  Vector3Int CalculatePaintCell(Engine::Vector3 position) const override;
  CellPair GetRange(Vector3Int begin, Vector3Int end) const override;
  Engine::Bounds GetFillBounds(Vector3Int begin, Vector3Int end) const override;
  void ShowChanges() override;

 private:
  struct Hit {
    Engine::Vector3 position, normal;
  };

  void UpdatePalette();

  void RebuildWalls(Engine::Vector2Int column);
  void RebuildWall(Engine::Vector2Int column);

  // Of the level, or of the painted layer during a stroke.
  std::optional<Hit> FindHit(Engine::Vector2 point, const WorldRaycaster& raycaster) const;
  std::optional<Hit> FindPaintPlane(Engine::Vector2 point, const WorldRaycaster& raycaster) const;
  bool AimsInto() const { return _selectedPieceIndex == 0 || _forceRaycastInto; }
  Engine::Vector3 CalculatePosition(const Hit& hit, bool into) const;
  void StartPainting(Engine::Vector2 point, const WorldRaycaster& raycaster, bool into);
  void RestPaintPlane();
  void SetPaintPlanePosition(int offset, float gridDistance);

  BlockPalette _blockPalette;
  PieceSets _pieceSets;
  std::shared_ptr<VoxelLevel> _level;
  VoxelEditorGrid _primal;

  LevelView _view;
  Engine::Ref<VoxelColliderBuilder> _colliderBuilder;
  Engine::Ref<Engine::SceneObject> _wallsRoot;
  std::unordered_map<Engine::Vector2Int, Engine::Ref<Engine::BoxCollider>> _walls;

  ChunkIds _chunksToRebuild;
  std::unordered_set<Engine::Vector2Int> _wallsToRebuild;

  std::shared_ptr<PaintPlaneState> _paintPlaneState;
  int _paintPlaneOffset = 0;  // the painted layer, along the plane's normal
  // Where the finger is followed: at the surface that it touched, since the middle of the
  // layer lies elsewhere for whoever looks from the side.
  float _touchedDistance = 0;
  Engine::Vector3 _paintShift;                              // from a touched side into its row of cells
  std::array<Engine::Ref<Engine::MeshRenderer>, 3> _grids;  // by plane direction; editors only
  Engine::Vector3 _gridOffset;
  bool _isGridShown = false;
};

}  // namespace Kelbo::VoxelLevelEditor
