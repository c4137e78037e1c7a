/*
 * Turns the cells of a grid into meshes, by chunk and then by type. `Build` gathers the filled
 * cells of each chunk, puts them into one reused `Chunk`, and sorts the dual cells that they
 * touch. For each of these `AddPieces` reads the eight corner types and picks a piece for every
 * type among them, and a `TypeMesher` adds its faces, shaded by the opaque corners around. Faces
 * that continue an equal one lengthen it instead of adding vertices, which works only because dual
 * cells come in sorted order.
 */
#include "Builders/Voxel/LevelMesher.h"

#include <algorithm>
#include <bit>
#include <unordered_map>
#include <utility>

#include "Builders/Voxel/BlockPattern.h"
#include "Builders/Voxel/GridUtils.h"
#include "Builders/Voxel/PieceSet.h"
#include "Builders/Voxel/Pieces.h"
#include "Engine/Rendering/Mesh.h"
#include "Foundation/Squirrel3.h"

namespace Kelbo::VoxelLevelEditor {

using Engine::Vector2;
using Engine::Vector3;
using Engine::Vector3Int;

namespace {

// Soft differences over many cells. They are linear within a chunk, so that faces
// of any length fit together.
float BrightnessAt(Vector3 position) {
  // The shift leaves 24 bits, which a float holds exactly, so the result runs from 0 to just below
  // 1.
  const auto at = [](int x, int z) { return float(Squirrel3::ComputeHash(x, z, 1) >> 40) / float(1 << 24); };
  // Dual cells start half a cell after their number. With that half taken off, whole numbers fall
  // on the borders of chunks: position -0.5 gives 0 and 15.5 gives 1.
  const float x = (position.x - float(FirstChunk.x) - 0.5f) / float(ChunkSize.x),
              z = (position.z - float(FirstChunk.z) - 0.5f) / float(ChunkSize.z);
  const int column = Engine::FloorToInt(x), row = Engine::FloorToInt(z);
  // Neighbouring chunks share the values at their common corners, so no seam shows between them.
  return std::lerp(std::lerp(at(column, row), at(column + 1, row), x - float(column)),
                   std::lerp(at(column, row + 1), at(column + 1, row + 1), x - float(column)),
                   z - float(row));
}

// Shadows are a little blue.
Engine::Color32 ColorOf(float shade, Vector3 position) {
  // Stays below 255, so the bytes cannot overflow. At shade 1 red keeps 38 percent of it and blue
  // 54.
  const float light = 225 + 30 * BrightnessAt(position);
  return {uint8_t(light * (1 - 0.62f * shade)), uint8_t(light * (1 - 0.58f * shade)),
          uint8_t(light * (1 - 0.46f * shade)), 255};
}

}  // namespace

// Collects the faces of one type. Equal ones in a row become one.
class LevelMesher::TypeMesher {
 public:
  // Keeps a reference, so the set must outlive the mesher.
  TypeMesher(int cellType, const PieceSet& set) : type(cellType), _set(set) {}

  const int type;
  const std::shared_ptr<Engine::Mesh> mesh = std::make_shared<Engine::Mesh>();

  // `opaque` has a bit for each of the eight cells that takes light from others.
  void Add(const Engine::Mesh& piece, Vector3Int cell, int opaque) {
    if (mesh->subMeshes.size() < piece.subMeshes.size()) mesh->subMeshes.resize(piece.subMeshes.size());
    for (size_t part = 0; part < piece.subMeshes.size(); ++part) {
      const auto& quads = piece.subMeshes[part].indices;
      for (size_t first = 0; first + 4 <= quads.size(); first += 4)
        AddFace(piece, &quads[first], cell, opaque, mesh->subMeshes[part].indices);
    }
  }

 private:
  using Shades = std::array<float, 4>;
  // The quad is known by its address in the piece's indices. Two places are thus equal only for
  // the same face of the same piece, which must not move while rows are open.
  struct Place {
    const uint32_t* quad;
    Vector3Int cell;
    bool operator==(const Place&) const = default;
    struct Hash {
      size_t operator()(const Place& place) const {
        return std::hash<Vector3Int>()(place.cell) ^ std::hash<const void*>()(place.quad);
      }
    };
  };
  // `start` is the first of the face's four vertices, which lie together in the mesh.
  struct Row {
    uint32_t start;
    Shades shades;
  };

  void AddFace(const Engine::Mesh& piece, const uint32_t* quad, Vector3Int cell, int opaque,
               std::vector<uint32_t>& triangles) {
    const auto& shading = piece.texCoords[ShadingChannel];
    Shades shades;
    for (size_t i = 0; i < 4; ++i) {
      // x holds a mask of the cells that can darken this corner, and the shade is the share of
      // them that is opaque: one of four gives 0.25. The mask needs at least one bit, as their
      // number divides.
      const unsigned before = unsigned(shading[quad[i]].x);
      shades[i] = float(std::popcount(before & unsigned(opaque))) / float(std::popcount(before));
    }

    // The first corner's y tells the axis of the face. Rows run along z for axis 0 and along x for
    // the others.
    const int axis = int(shading[quad[0]].y), right = axis == 0 ? 2 : 0;
    Vector3Int next = cell;
    (right == 0 ? next.x : next.z) += 1;
    const bool isRow = _set.hasPattern && CanGoOn(piece, quad, right, shades);
    // Extracting lets the key move on to the next cell. It also drops a row whose shades differ,
    // and the face then starts a new one below.
    if (isRow)
      if (auto row = _rows.extract({quad, cell}); row && row.mapped().shades == shades) {
        Prolong(row.mapped(), piece, quad, right);
        row.key().cell = next;
        _rows.insert(std::move(row));
        return;
      }

    const uint32_t start = uint32_t(mesh->positions.size());
    if (isRow) _rows.insert({{quad, next}, {start, shades}});
    const Vector3 offset = Vector3(cell) + Vector3::One / 2;
    // Moves the pattern on by one step for each cell along the row, just as `Prolong` does, so
    // long and single faces match. Across the row only odd and even cells differ; the lowest bit
    // is right for negative cells too, as -3 gives 1.
    const Vector2 texturePlace = _set.hasPattern
                                     ? Vector2::Scale(PatternStep, {float(right == 0 ? cell.x : cell.z),
                                                                    float((axis == 1 ? cell.z : cell.y) & 1)})
                                     : Vector2();
    for (size_t i = 0; i < 4; ++i) {
      mesh->positions.push_back(offset + piece.positions[quad[i]]);
      mesh->normals.push_back(piece.normals[quad[i]]);
      mesh->colors.push_back(ColorOf(shades[i], mesh->positions.back()));
      mesh->texCoords[0].push_back(piece.texCoords[0][quad[i]] + texturePlace);
    }
    // Cut along the greater difference, so that shades look alike on all sides.
    const bool isTurned = std::abs(shades[1] - shades[3]) > std::abs(shades[0] - shades[2]);
    // Turned, the corners are 1, 2, 3 and 1, 3, 0, so the cut runs from 1 to 3 instead of from 0
    // to 2.
    for (uint32_t corner : {0, 1, 2, 0, 2, 3}) triangles.push_back(start + (corner + isTurned) % 4);
  }

  // It reaches from end to end, and looks the same at both.
  static bool CanGoOn(const Engine::Mesh& piece, const uint32_t* quad, int right, const Shades& shades) {
    const auto width = [&](int a, int b) {
      return std::abs(piece.positions[quad[a]][right] - piece.positions[quad[b]][right]);
    };
    // Either pair of opposite edges may lie along the row, depending on the corner at which the
    // quad begins. Equal shades at both ends matter because a longer face would stretch any
    // difference between them.
    if (width(0, 1) > 0.99f && width(2, 3) > 0.99f) return shades[0] == shades[1] && shades[2] == shades[3];
    return width(1, 2) > 0.99f && width(3, 0) > 0.99f && shades[1] == shades[2] && shades[3] == shades[0];
  }

  void Prolong(const Row& row, const Engine::Mesh& piece, const uint32_t* quad, int right) {
    for (uint32_t i = 0; i < 4; ++i) {
      // Corners at the near end stay; only those at the far end move on by a cell.
      if (piece.positions[quad[i]][right] < 0.5f) continue;
      Vector3& position = mesh->positions[row.start + i];
      position[right] += 1;
      mesh->texCoords[0][row.start + i].x += PatternStep.x;
      // Brightness depends on the position, so the moved corner needs a new colour.
      mesh->colors[row.start + i] = ColorOf(row.shades[i], position);
    }
  }

  const PieceSet& _set;
  std::unordered_map<Place, Row, Place::Hash> _rows;  // by where they would go on
};

// The types of all cells that its dual cells touch. One serves for chunk after chunk, and each
// takes only as long as it has cells: scattered blocks lie in thousands of them.
struct LevelMesher::Chunk {
  // One more than the dual cells on each axis, since the last of them also touch the cell after
  // them: 17 by 33 by 17.
  static constexpr Vector3Int Size = ChunkSize + Vector3Int::One;

  Vector3Int start;
  std::vector<Vector3Int> duals;  // that touch a filled cell

  // Takes places from zero up to and including `ChunkSize`, so each has at least one dual cell in
  // the chunk. `Clear` relies on that to find every type again.
  void Put(Vector3Int place, int type) {
    _types[IndexOf(place)] = type;
    for (const Vector3Int& offset : GridUtils::dualOffsets) {
      const Vector3Int dual = place - offset;
      // The range comes first, as the index is only valid within it. Dual cells outside belong to
      // other chunks, and the flag keeps each from being listed twice.
      if (!Vector3IntUtils::IsInRange(ChunkSize, dual) || _isListed[IndexOf(dual)]) continue;
      _isListed[IndexOf(dual)] = true;
      duals.push_back(dual);
    }
  }
  int At(Vector3Int place) const { return _types[IndexOf(place)]; }
  void Clear() {
    for (const Vector3Int& dual : std::exchange(duals, {})) {
      _isListed[IndexOf(dual)] = false;
      for (const Vector3Int& offset : GridUtils::dualOffsets) _types[IndexOf(dual + offset)] = 0;
    }
  }

 private:
  static size_t IndexOf(Vector3Int place) { return size_t(place.x + Size.x * (place.y + Size.y * place.z)); }

  std::vector<int> _types = std::vector<int>(size_t(Size.x * Size.y * Size.z));
  std::vector<bool> _isListed = std::vector<bool>(_types.size());
};

// The flags are read once, here. The palette is kept by reference, so it must outlive the mesher
// and keep its sets in place.
LevelMesher::LevelMesher(const Palette& palette) : _palette(palette) {
  for (const auto& set : palette) {
    _isOpaque.push_back(set->IsOpaque());
    _isPlain.push_back(set->IsPlain());
  }
}

// A cell on a border belongs to several chunks: at x = -1 its dual cells are -2 and -1, in chunks
// -1 and 0. The set drops repeated ones.
ChunkIds ChunksAround(Vector3Int cell) {
  ChunkIds chunks;
  for (const Vector3Int& offset : GridUtils::dualOffsets) chunks.insert(ChunkOf(cell - offset));
  return chunks;
}

Engine::OrderedMap<Vector3Int, LevelMesher::TypeMeshes> LevelMesher::Build(const IGrid3& grid,
                                                                           const ChunkIds* wanted) const {
  Engine::OrderedMap<Vector3Int, std::vector<Vector3Int>> cells;  // by chunk
  if (AreFew(wanted)) {
    // The range includes its end, which brings in the cells just after the last dual cells.
    for (const Vector3Int& id : *wanted)
      for (const Vector3Int& cell : Vector3IntUtils::Range(StartOf(id), StartOf(id) + ChunkSize))
        if (grid.Get(cell) != 0) cells[id].push_back(cell);
  } else {
    // The same cells found from the other side: each is given to every chunk with a dual cell that
    // touches it, from one chunk up to eight.
    for (const Vector3Int& cell : grid.GetCells())
      for (const Vector3Int& id : Vector3IntUtils::Range(ChunkOf(cell - Vector3Int::One), ChunkOf(cell)))
        if (!wanted || wanted->contains(id)) cells[id].push_back(cell);
  }

  Engine::OrderedMap<Vector3Int, TypeMeshes> meshes;
  Chunk chunk;
  for (const auto& [id, held] : cells) {
    chunk.Clear();
    chunk.start = StartOf(id);
    for (const Vector3Int& cell : held) {
      const int type = grid.Get(cell);
      // Unknown types are left out here, so that later steps can use a type as an index without a
      // check.
      if (type > 0 && type < int(_palette.size())) chunk.Put(cell - chunk.start, type);
    }
    // Faces join those before them in their row.
    std::ranges::sort(chunk.duals);
    if (TypeMeshes built = BuildChunk(chunk); !built.IsEmpty()) meshes.Insert(id, std::move(built));
  }
  return meshes;
}

LevelMesher::TypeMeshes LevelMesher::BuildChunk(const Chunk& chunk) const {
  // A type gets its mesh only once one of its pieces turns up.
  std::vector<TypeMesher> targets;
  for (const Vector3Int& place : chunk.duals) {
    Corners types;
    for (size_t i = 0; i < types.size(); ++i) types[i] = chunk.At(place + GridUtils::dualOffsets[i]);
    AddPieces(chunk.start + place, types, targets);
  }
  TypeMeshes meshes;
  for (const TypeMesher& target : targets) {
    if (target.mesh->positions.empty()) continue;
    target.mesh->Apply();
    meshes.Insert(target.type, target.mesh);
  }
  return meshes;
}

void LevelMesher::AddPieces(Vector3Int cell, const Corners& types, std::vector<TypeMesher>& targets) const {
  uint8_t opaque = 0, plain = 0;
  for (size_t i = 0; i < types.size(); ++i) {
    opaque |= _isOpaque[size_t(types[i])] << i;
    plain |= _isPlain[size_t(types[i])] << i;
  }
  // Eight plain cells lie within the joined surface, so there is no face to make.
  if (plain == 255) return;

  for (size_t i = 0; i < types.size(); ++i) {
    const int type = types[i];
    // Handles each type once, at the first corner that holds it.
    if (type == 0 || std::find(types.begin(), types.begin() + i, type) != types.begin() + i) continue;
    const PieceSet& set = *_palette[size_t(type)];
    if (!set.pieces) continue;
    const uint8_t own = GridUtils::CalculateDual(types, type);
    // A plain type passes all plain corners as the whole shape and its own as its part. With grass
    // at corner 0 and soil at corner 1 the parts are 1 and 2, and the whole is 3 for both. Other
    // types know only themselves.
    const Engine::Mesh* piece = set.pieces->Find(own, _isPlain[size_t(type)] ? plain : own);
    if (!piece) continue;

    const auto target = std::ranges::find(targets, type, &TypeMesher::type);
    (target == targets.end() ? targets.emplace_back(type, set) : *target).Add(*piece, cell, opaque);
  }
}

}  // namespace Kelbo::VoxelLevelEditor
