#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Core/Class.h"
#include "Engine/Core/Errors.h"
#include "Engine/Math/Vector2Int.h"
#include "Engine/Math/Vector3.h"
#include "Engine/Math/Vector3Int.h"
#include "Foundation/RuntimeBase.h"
#include "Storage/LevelData.h"

namespace Engine {
class SceneObject;
}

namespace Kelbo {

class Entity;
class LevelBase;
class LevelBuilderBase;
class MaterialData;
class RuntimeLibrary;
class VoxelGrid;

using LevelFactory = std::shared_ptr<LevelBase> (*)();

// What is said of a kind of level beside its classes.
struct LevelTraits {
  bool isUpright = false;     // one looks at it from the side
  bool hasWalls = false;      // "Walls around" puts some around its edge
  bool hasOwnBlocks = false;  // built of the game's list of blocks, to which painted ones come
};

// A kind of level. Whoever treats one kind otherwise than others asks here, or its level and its
// builder. `DeclareLevelType` makes one.
class LevelType final : public RuntimeBase {
 public:
  static void Describe(Engine::Fields<LevelType>& f);

  std::string displayName;
  LevelTraits traits;
  LevelDocumentConverter documentConverter = nullptr;
  LevelFactory factory = nullptr;
  // Gives the object what shows and edits such levels.
  LevelBuilderBase& (*addBuilder)(Engine::SceneObject& object) = nullptr;
};

// All kinds, in the order in which they were declared.
class LevelTypeCollection final : public Engine::Asset, public ILevelDocumentConverterProvider {
 public:
  using StartsEmpty = void;  // it looks up what others declare

  // Null for an unknown kind, as is the converter.
  std::shared_ptr<LevelType> GetLevelType(std::string_view guid) const;
  LevelDocumentConverter GetConverter(std::string_view typeGuid) const override;
};

// Where somebody can stand in a level, and what may hide him from a camera that looks down.
struct LevelGround {
  std::vector<Engine::Vector3Int> cells;  // the free ones above the ground
  float size = 1;                         // of a cell
  Engine::Vector3 middle;                 // of the first cell's floor
  const VoxelGrid* walls = nullptr;
};

// The terrain of a world: cells and settings. A restored level stays the same
// object, so that its world and its builder see the change.
class LevelBase : public RuntimeBase {
 public:
  std::shared_ptr<LevelType> type;

  // Sets up a new world entity with the level's settings.
  void InjectDataInto(Entity& worldEntity) const;
  virtual std::unique_ptr<LevelData> Serialize() const = 0;
  // Takes all but the GUID. A record of another kind throws CastError.
  virtual void RestoreFromCache(const LevelData& data, RuntimeLibrary& library) = 0;
  virtual LevelGround FindGround() const = 0;

 protected:
  // GUID and kind.
  void SerializeInto(LevelData& data) const;
  template <class Data>
  static const Data& RecordOf(const LevelData& data) {
    if (const auto* record = dynamic_cast<const Data*>(&data)) return *record;
    throw Engine::CastError("Level " + data.guid + " is no " + Engine::Class::Of<Data>().Name() + ".");
  }
};

struct HorizonSettings {
  std::shared_ptr<MaterialData> horizon;  // null: none
  float height = 0;
  // Of a material that does not exist here: it is stored again unless another one
  // takes the place of the default.
  std::string unknownGuid;
  std::shared_ptr<MaterialData> standIn;

  void ReadFrom(const HorizonData& data, RuntimeLibrary& library);
  void WriteTo(HorizonData& data) const;
  // Without a GUID, the default one.
  static std::shared_ptr<MaterialData> GetHorizon(std::string_view guid, RuntimeLibrary& library);
};

// What several kinds have: `dynamic_cast<ILevelWithWalls*>(level)`.
struct ILevelWithSeed {
  virtual ~ILevelWithSeed() = default;
  int seed = 0;
};
struct ILevelWithWalls {
  virtual ~ILevelWithWalls() = default;
  bool wallsEnabled = false;
};
struct ILevelWithTheme {
  virtual ~ILevelWithTheme() = default;
  std::string theme;  // its identifier
};
struct ILevelWithHorizon {
  virtual ~ILevelWithHorizon() = default;
  HorizonSettings horizon;
};
class IConvertableToVoxelLevel {
 public:
  virtual ~IConvertableToVoxelLevel() = default;
  virtual void WriteTo(VoxelLevelData& data) const = 0;
  // What the conversion adds to the positions of instances.
  Engine::Vector3 VoxelInstanceOffset() const { return {0.5f, 0, 0.5f}; }
};

namespace VoxelConversionStatics {
inline constexpr std::string_view VoxelLevelTypeGuid = "0f2d98b1-95ea-48a5-9436-f6a43107d793";
// The material that stands for no horizon.
inline constexpr std::string_view NoHorizonGuid = "ec8fb16f-2fb0-498a-8ee0-2807f4de3609";
// What the level is without its cells.
void Start(VoxelLevelData& data, const LevelBase& level);
}  // namespace VoxelConversionStatics

}  // namespace Kelbo
