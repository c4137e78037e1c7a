#pragma once

#include <unordered_map>
#include <unordered_set>

#include "Builders/TopDown/PieceSet.h"
#include "Engine/Math/Ray.h"
#include "Runtime/LevelBuilderBase.h"

namespace Engine {
class BoxCollider;
class MeshCollider;
class MeshRenderer;
}  // namespace Engine

namespace Kelbo {
class TopDownLevel;
}

namespace Kelbo::TopDownLevelEditor {

// Shows levels of tiles on the ground. Cell (x, y) lies around the point (x, 0, y);
// where cells have three axes it is (x, y, 0). What is written is shown, and can be
// touched, from the end of the frame on.
class TopDownLevelBuilder final : public LevelBuilderBase {
 public:
  TopDownLevelBuilder();

  // ---- Set by the scene
  Engine::Ref<Engine::MeshRenderer> gridRenderer;  // editors only
  float wallHeight = 6;
  // How far behind a surface the cell that was touched is looked for.
  float raycastOffset = 0.05f;
  // From where what is placed on the grid falls down to its cell.
  int raycastHeight = 10;
  float paintPreviewHeight = 1;
  std::vector<std::shared_ptr<Theme>> themes;
  // Of levels whose own theme is unknown.
  std::shared_ptr<Theme> defaultTheme;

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
  int SetPiece(Vector2Int cell, int pieceIndex);
  static Vector2Int CalculateCell(Engine::Vector3 position);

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
  // A square of the level: what is out of sight is not drawn, and an edit touches
  // only what is near.
  struct Chunk {
    Engine::Ref<Engine::MeshRenderer> renderer;
    Engine::Ref<Engine::MeshCollider> collider;
  };
  using Cells = std::unordered_set<Vector2Int>;

  void RebuildChunk(Vector2Int id);
  void RebuildWall(Vector2Int cell);
  bool HasTile(Vector2Int cell) const;

  std::shared_ptr<TopDownLevel> _level;
  std::shared_ptr<Theme> _theme;
  PieceSets _pieceSets;
  std::unordered_map<Vector2Int, Chunk> _chunks;
  Engine::Ref<Engine::SceneObject> _wallsRoot;
  std::unordered_map<Vector2Int, Engine::Ref<Engine::BoxCollider>> _walls;
  Cells _changedCells;  // since the last frame
};

}  // namespace Kelbo::TopDownLevelEditor
