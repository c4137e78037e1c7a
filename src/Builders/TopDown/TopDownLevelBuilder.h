#pragma once

#include <unordered_map>
#include <unordered_set>

#include "Builders/FlatLevelBuilder.h"
#include "Builders/TopDown/PieceSet.h"
#include "Engine/Math/Ray.h"

namespace Engine {
class BoxCollider;
class MeshCollider;
class MeshRenderer;
}  // namespace Engine

namespace Kelbo {
class TopDownLevel;
}

namespace Kelbo::TopDownLevelEditor {

// Shows levels of tiles on the ground. Cell (x, y) lies around the point (x, 0, y).
class TopDownLevelBuilder final : public FlatLevelBuilder {
 public:
  TopDownLevelBuilder();

  // ---- Set by the scene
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

  void Initialize(World& world) override;
  void Rebuild() override;
  void Clear() override;
  BoundsInt Bounds() const override;
  Vector2Int CalculateCell(Engine::Vector3 position) const override;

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
  void OnTileChanged(Vector2Int cell) override { _changedCells.insert(cell); }
  Engine::Bounds GetFillBounds(Vector3Int begin, Vector3Int end) const override;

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
  std::unordered_map<Vector2Int, Chunk> _chunks;
  Engine::Ref<Engine::SceneObject> _wallsRoot;
  std::unordered_map<Vector2Int, Engine::Ref<Engine::BoxCollider>> _walls;
  Cells _changedCells;  // since the last frame
};

}  // namespace Kelbo::TopDownLevelEditor
