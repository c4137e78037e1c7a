#pragma once

#include <map>
#include <memory>

#include "Builders/Edifice/Wave.h"
#include "Builders/Voxel/VoxelGrids.h"
#include "Runtime/LevelBuilderBase.h"

namespace Engine {
class Material;
class Sprite;
}  // namespace Engine

namespace Kelbo {
class EdificeLevel;
namespace VoxelLevelEditor {
class VoxelColliderBuilder;
}
}  // namespace Kelbo

namespace Kelbo::EdificeLevelEditor {

// Grows a building around the blocks that a player sets. It grows anew, at once, with
// a block that changes; what comes out the same is not made again.
class EdificeLevelBuilder final : public LevelBuilderBase {
 public:
  EdificeLevelBuilder();
  ~EdificeLevelBuilder() override;

  // ---- Set by the scene
  std::shared_ptr<ModuleCollection> moduleCollection;
  int maxHeight = 8;  // blocks; the highest ones stay free
  // How far from a surface the cells before and behind it are looked for.
  float wallOffset = 0.05f;

  void OnCreated() override;

  void Initialize(World& world) override;
  void Rebuild() override;
  void Clear() override;
  // The ground with all that stands on it.
  BoundsInt Bounds() const override;
  const PieceSets& GetPieceSets() const override { return _pieceSets; }
  int GetCell(Vector3Int cell) const override;
  // There is nothing at the borders, nor can there be.
  bool SetCell(Vector3Int cell, int type) override;

  std::optional<Engine::Vector3> Raycast(Engine::Vector2 point,
                                         const WorldRaycaster& raycaster) const override;
  std::optional<Engine::Vector3> RaycastGrid(Engine::Vector2 point,
                                             const WorldRaycaster& raycaster) const override;
  std::optional<Engine::Vector3> RaycastLevel(Engine::Vector2 point,
                                              const WorldRaycaster& raycaster) const override;
  std::unique_ptr<ITranslationManipulator> CreateTranslationManipulator(
      const WorldRaycaster& raycaster, Instance& instance, std::vector<Engine::Ref<Instance>> otherInstances,
      bool modifyAll) override;
  bool CanFill() const override { return false; }
  bool KeepsStrokesLevel() const override { return true; }
  void SetPaintModeActive(bool) override {}

  // A picture of one block by itself. The builder shows nothing else afterwards.
  std::shared_ptr<Engine::Sprite> TakePhoto(int type);

  // What stands in the slots; null before the first rebuild.
  const LevelStructure* Structure() const { return _levelStructure.get(); }

 protected:
  Vector3Int CalculatePaintCell(Engine::Vector3 position) const override;
  void ShowChanges() override;

 private:
  // All that shows of one block, by the modules in its slots.
  using BlockKey = std::array<int16_t, slotsPerBlock * slotsPerBlock * slotsPerBlock>;
  struct BlockShape;
  struct ShownBlock {
    Engine::Ref<Engine::SceneObject> object;
    std::shared_ptr<const BlockShape> shape;
  };

  Vector3Int Size() const;  // in blocks
  bool IsWritable(Vector3Int cell) const;
  int GetBlock(Vector3Int cell) const;
  // In a wall or below tiles nobody would see a thing: it stands before the house.
  std::optional<Engine::Vector3> LeaveHouse(std::optional<Engine::Vector3> place, Engine::Vector2 point,
                                            const WorldRaycaster& raycaster) const;

  void Solve();
  void ApplyBorderConstraints();
  void ApplyVolumeConstraints();
  void ShowBlocks();
  BlockKey KeyOf(Vector3Int block) const;
  const std::shared_ptr<BlockShape>& ShapeOf(Vector3Int block);
  void ShowBlock(Vector3Int cell, ShownBlock& block) const;
  void BuildColliders();

  PieceSets _pieceSets;
  std::shared_ptr<EdificeLevel> _level;
  std::unique_ptr<LevelStructure> _levelStructure;
  std::unique_ptr<Wave> _wave;
  bool _hasGrown = false;    // in this frame, for a block that changed
  bool _isOutdated = false;  // more blocks changed since

  std::shared_ptr<Engine::Material> _material;
  std::map<BlockKey, std::shared_ptr<BlockShape>> _shapes;
  std::unordered_map<Vector3Int, ShownBlock> _blocks;
  Engine::Ref<Engine::SceneObject> _root;
  Engine::Ref<VoxelLevelEditor::VoxelColliderBuilder> _colliderBuilder;
};

}  // namespace Kelbo::EdificeLevelEditor
