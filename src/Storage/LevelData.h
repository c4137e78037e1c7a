#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "Storage/VersionedData.h"

namespace Kelbo {

struct HorizonData : VersionedData {
  static void Describe(Engine::Fields<HorizonData>& f);
  std::string guid;  // of the horizon's material
  float height = 0;
};

// One entry for each cell that holds something; type 0 is empty.
struct VoxelData {
  static void Describe(Engine::Fields<VoxelData>& f);
  Vector3IntData position;
  int type = 0;
  // All of one that cannot be read; it is stored again as it was.
  std::shared_ptr<const Engine::Value> unread;
};
struct VoxelGridData : VersionedData {
  static void Describe(Engine::Fields<VoxelGridData>& f);
  std::vector<VoxelData> voxels;
};
struct TileData {
  static void Describe(Engine::Fields<TileData>& f);
  Vector2IntData position;
  int type = 0;
  std::shared_ptr<const Engine::Value> unread;
};
struct TileGridData : VersionedData {
  static void Describe(Engine::Fields<TileGridData>& f);
  std::vector<TileData> tiles;
};

// A bad cell does not take its level along.
template <class Cell>
struct CellCodec {
  static Engine::Value Write(const Cell& cell) { return cell.unread ? *cell.unread : Engine::ToValue(cell); }
  static void Read(Cell& cell, const Engine::Value& stored, const Engine::FieldContext& context);
};

}  // namespace Kelbo

template <>
struct Engine::FieldCodec<Kelbo::VoxelData> : Kelbo::CellCodec<Kelbo::VoxelData> {};
template <>
struct Engine::FieldCodec<Kelbo::TileData> : Kelbo::CellCodec<Kelbo::TileData> {};

namespace Kelbo {

// A world's terrain. The shape of the document depends on its kind, `typeGuid`.
struct LevelData : VersionedData {
  static void Describe(Engine::Fields<LevelData>& f);
  virtual ~LevelData() = default;
  // All fields of the record's own class.
  virtual Engine::Value ToDocument() const = 0;
  // What it mostly consists of.
  using Cells = std::variant<std::vector<VoxelData>*, std::vector<TileData>*>;
  virtual Cells GetCells() = 0;

  std::string guid;
  std::string typeGuid;
};

struct VoxelLevelData : LevelData {
  static void Describe(Engine::Fields<VoxelLevelData>& f);
  Engine::Value ToDocument() const override { return Engine::ToValue(*this); }
  Cells GetCells() override { return &voxels.voxels; }
  bool wallsEnabled = false;
  HorizonData horizon;
  VoxelGridData voxels;
};

struct EdificeLevelData : LevelData {
  static void Describe(Engine::Fields<EdificeLevelData>& f);
  Engine::Value ToDocument() const override { return Engine::ToValue(*this); }
  Cells GetCells() override { return &blocks.voxels; }
  int seed = 0;
  bool wallsEnabled = false;
  Vector2IntData size;
  HorizonData horizon;
  VoxelGridData blocks;
};

struct TopDownLevelData : LevelData {
  static void Describe(Engine::Fields<TopDownLevelData>& f);
  Engine::Value ToDocument() const override { return Engine::ToValue(*this); }
  Cells GetCells() override { return &tiles.tiles; }
  bool wallsEnabled = false;
  std::string theme;
  HorizonData horizon;
  TileGridData tiles;
};

struct SideScrollingLevelData : LevelData {
  static void Describe(Engine::Fields<SideScrollingLevelData>& f);
  Engine::Value ToDocument() const override { return Engine::ToValue(*this); }
  Cells GetCells() override { return &tiles.tiles; }
  TileGridData tiles;
};

// Makes the record of one kind of level out of a document: `ConvertLevel<VoxelLevelData>`.
using LevelDocumentConverter = std::unique_ptr<LevelData> (*)(const Engine::Value& document);
template <class T>
std::unique_ptr<LevelData> ConvertLevel(const Engine::Value& document) {
  auto level = std::make_unique<T>();
  Engine::FromValue(*level, document);
  return level;
}

// Knows the kinds of levels.
class ILevelDocumentConverterProvider {
 public:
  virtual ~ILevelDocumentConverterProvider() = default;
  // Null for an unknown kind.
  virtual LevelDocumentConverter GetConverter(std::string_view typeGuid) const = 0;
};

// Null for a document of no or an unknown kind and, with a line in the log, for a malformed one.
std::unique_ptr<LevelData> ConvertLevel(const Engine::Value& document,
                                        const ILevelDocumentConverterProvider& provider);

}  // namespace Kelbo
