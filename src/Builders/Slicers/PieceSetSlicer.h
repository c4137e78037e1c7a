#pragma once

#include "Builders/TopDown/PieceSet.h"
#include "Builders/TopDown/TileGrids.h"
#include "Builders/Voxel/DefaultPieceSets.h"
#include "Builders/Voxel/VoxelGrids.h"
#include "Engine/Scene/Template.h"

// What the tools that cut models into pieces are told: one family for blocks, one for
// tiles on the ground.
namespace Kelbo::Slicers {

template <class Grid>
class PieceSetTemplate : public Engine::Asset {
 public:
  Grid primalGrid;  // type 1 where the model has something
};

template <class Grid>
class PieceSetSlicer : public Engine::Asset {
 public:
  std::shared_ptr<Engine::Template> inputModel;
  std::shared_ptr<PieceSetTemplate<Grid>> pieceSetTemplate;
  // Of the set that comes out.
  std::shared_ptr<Engine::Sprite> icon;
  std::shared_ptr<Engine::AudioClip> sound;
  std::string outputDataPath;
};

}  // namespace Kelbo::Slicers

namespace Kelbo::VoxelLevelEditor::Slicer {

using PieceSetTemplate = Slicers::PieceSetTemplate<ArrayGrid>;

class PieceSetSlicer final : public Slicers::PieceSetSlicer<ArrayGrid> {
 public:
  static constexpr const char* defaultOutputPath = "Assets/Data/Level/Voxel/Generated";
  static constexpr Vector3Int defaultDistanceScale{3, 4, 3};
  PieceSetSlicer() { outputDataPath = defaultOutputPath; }

  bool isSolid = false;
  bool isDefault = false;
  std::string guid;
  Vector3Int distanceScale = defaultDistanceScale;  // how much an axis counts
};

class SlicerCollection final : public Engine::Asset {
 public:
  std::vector<std::shared_ptr<PieceSetSlicer>> slicers;
  std::shared_ptr<PieceSetSlicer> customSlicer;
  std::shared_ptr<PieceSet> emptyPieceSet;
  std::shared_ptr<PieceSetCollection> output;
};

}  // namespace Kelbo::VoxelLevelEditor::Slicer

namespace Kelbo::TopDownLevelEditor::Slicer {

using PieceSetTemplate = Slicers::PieceSetTemplate<ArrayGrid>;

class PieceSetSlicer final : public Slicers::PieceSetSlicer<ArrayGrid> {
 public:
  static constexpr const char* defaultOutputPath = "Assets/Data/Level/TopDown/Generated";
  PieceSetSlicer() { outputDataPath = defaultOutputPath; }
};

class SlicerCollection final : public Engine::Asset {
 public:
  std::vector<std::shared_ptr<PieceSetSlicer>> slicers;
  std::shared_ptr<PieceSetCollection> output;
};

}  // namespace Kelbo::TopDownLevelEditor::Slicer
