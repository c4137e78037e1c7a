#include "Builders/Voxel/LevelMesher.h"

#include <algorithm>
#include <bit>

#include "Builders/Voxel/GridUtils.h"
#include "Builders/Voxel/PieceMaker.h"
#include "Engine/Rendering/Mesh.h"
#include "Foundation/Squirrel3.h"

namespace Kelbo::VoxelLevelEditor {

using Engine::Vector2;
using Engine::Vector3;
using Engine::Vector3Int;

namespace {

// In dual cells. Most levels lie between the lowest and the highest of one chunk.
constexpr Vector3Int ChunkSize{16, 32, 16}, FirstChunk{0, -8, 0};

int FloorDivide(int a, int b) { return a >= 0 ? a / b : -((b - 1 - a) / b); }

Vector3Int ChunkOf(Vector3Int dual) {
  const Vector3Int place = dual - FirstChunk;
  return {FloorDivide(place.x, ChunkSize.x), FloorDivide(place.y, ChunkSize.y),
          FloorDivide(place.z, ChunkSize.z)};
}

// From 0 to 1, and much alike in cells that are near each other.
float BrightnessAt(Vector3Int cell) {
  const auto noise = [](int x, int y, int z, int seed) {
    return float(Squirrel3::ComputeHash(x, y, z, seed) >> 40) / float(1 << 24);
  };
  return (noise(cell.x, cell.y, cell.z, 1) + noise(cell.x >> 2, cell.y >> 2, cell.z >> 2, 2)) / 2;
}

// Shadows are a little blue.
Engine::Color32 ColorOf(float shade, float brightness) {
  const float light = 235 + 20 * brightness;
  return {uint8_t(light * (1 - 0.62f * shade)), uint8_t(light * (1 - 0.58f * shade)),
          uint8_t(light * (1 - 0.46f * shade)), 255};
}

// `covered` has a bit for each of the eight cells that hides what is behind it.
void AddQuad(const Engine::Mesh& piece, const uint32_t* corners, Vector3Int cell, int covered,
             float textureStep, Engine::Mesh& mesh, std::vector<uint32_t>& triangles) {
  const auto& shading = piece.texCoords[ShadingChannel];
  float shades[4];
  for (int i = 0; i < 4; ++i) {
    const unsigned before = unsigned(shading[corners[i]].x);
    shades[i] = float(std::popcount(before & unsigned(covered))) / float(std::popcount(before));
  }
  if (std::ranges::count(shades, 1.0f) == 4) return;           // something stands right before it
  if (cell.y < -1 && piece.normals[corners[0]].y < 0) return;  // nobody sees the ground from below

  const uint32_t start = uint32_t(mesh.positions.size());
  const Vector3 offset = Vector3(cell) + Vector3::One / 2;
  const int axis = int(shading[corners[0]].y);
  const Vector2 texturePlace(float((axis == 0 ? cell.z : cell.x) & 1),
                             float((axis == 1 ? cell.z : cell.y) & 1));
  for (int i = 0; i < 4; ++i) {
    const uint32_t corner = corners[i];
    mesh.positions.push_back(offset + piece.positions[corner]);
    mesh.normals.push_back(piece.normals[corner]);
    mesh.colors.push_back(ColorOf(shades[i], BrightnessAt(Vector3Int::Floor(mesh.positions.back()))));
    mesh.texCoords[0].push_back(piece.texCoords[0][corner] + texturePlace * textureStep);
  }
  // Cut along the greater difference, so that shades look alike on all sides.
  const bool isTurned = std::abs(shades[1] - shades[3]) > std::abs(shades[0] - shades[2]);
  for (uint32_t corner : {0, 1, 2, 0, 2, 3}) triangles.push_back(start + (corner + isTurned) % 4);
}

}  // namespace

// The types of all cells that its dual cells touch.
struct LevelMesher::Chunk {
  static constexpr Vector3Int Size = ChunkSize + Vector3Int::One;

  Vector3Int start;
  std::vector<int> types = std::vector<int>(size_t(Size.x * Size.y * Size.z));

  int& At(Vector3Int place) { return types[size_t(place.x + Size.x * (place.y + Size.y * place.z))]; }
  int At(Vector3Int place) const { return const_cast<Chunk*>(this)->At(place); }
};

struct LevelMesher::Target {
  int type;
  std::shared_ptr<Engine::Mesh> mesh;
};

LevelMesher::LevelMesher(const Palette& palette) : _palette(palette) {
  for (const auto& set : palette) _hides.push_back(set->HidesWhatIsBehind());
}

LevelMesher::ChunkIds LevelMesher::ChunksAround(Vector3Int cell) {
  ChunkIds chunks;
  for (const Vector3Int& offset : GridUtils::dualOffsets) chunks.insert(ChunkOf(cell - offset));
  return chunks;
}

Engine::OrderedMap<Vector3Int, LevelMesher::TypeMeshes> LevelMesher::Build(const IGrid3& grid,
                                                                           const ChunkIds* wanted) const {
  Engine::OrderedMap<Vector3Int, Chunk> chunks;
  for (const Vector3Int& cell : grid.GetCells()) {
    const Vector3Int first = ChunkOf(cell - Vector3Int::One), last = ChunkOf(cell);
    for (const Vector3Int& id : Vector3IntUtils::Range(first, last)) {
      if (wanted && !wanted->contains(id)) continue;
      Chunk& chunk = chunks[id];
      chunk.start = {id.x * ChunkSize.x + FirstChunk.x, id.y * ChunkSize.y + FirstChunk.y,
                     id.z * ChunkSize.z + FirstChunk.z};
      const int type = grid.Get(cell);
      if (type > 0 && type < int(_palette.size())) chunk.At(cell - chunk.start) = type;
    }
  }
  Engine::OrderedMap<Vector3Int, TypeMeshes> meshes;
  for (const auto& [id, chunk] : chunks)
    if (TypeMeshes built = BuildChunk(chunk); !built.IsEmpty()) meshes.Insert(id, std::move(built));
  return meshes;
}

LevelMesher::TypeMeshes LevelMesher::BuildChunk(const Chunk& chunk) const {
  std::vector<Target> targets;
  for (const Vector3Int& place : Vector3IntUtils::Range(ChunkSize)) {
    Corners types;
    int any = 0;
    for (size_t i = 0; i < types.size(); ++i) any |= types[i] = chunk.At(place + GridUtils::dualOffsets[i]);
    if (any) AddPieces(chunk.start + place, types, targets);
  }
  TypeMeshes meshes;
  for (const Target& target : targets) {
    if (target.mesh->positions.empty()) continue;
    target.mesh->Apply();
    meshes.Insert(target.type, target.mesh);
  }
  return meshes;
}

void LevelMesher::AddPieces(Vector3Int cell, const Corners& types, std::vector<Target>& targets) const {
  int covered = 0;
  for (size_t i = 0; i < types.size(); ++i) covered |= _hides[size_t(types[i])] << i;
  if (covered == 255) return;

  for (size_t i = 0; i < types.size(); ++i) {
    const int type = types[i];
    if (type == 0 || std::find(types.begin(), types.begin() + i, type) != types.begin() + i) continue;
    const PieceSet& set = *_palette[size_t(type)];
    if (set.pieces.empty()) continue;
    const Engine::Mesh* piece = set.pieces[GridUtils::CalculateDual(types, type)].GetRandomMesh(0);
    if (!piece) continue;

    auto target = std::ranges::find(targets, type, &Target::type);
    if (target == targets.end()) {
      target = targets.insert(target, {type, std::make_shared<Engine::Mesh>()});
      target->mesh->subMeshes.resize(set.materials.size());
    }
    for (size_t part = 0; part < piece->subMeshes.size(); ++part) {
      const auto& quads = piece->subMeshes[part].indices;
      for (size_t first = 0; first + 4 <= quads.size(); first += 4)
        AddQuad(*piece, &quads[first], cell, covered, set.textureStep, *target->mesh,
                target->mesh->subMeshes.at(part).indices);
    }
  }
}

}  // namespace Kelbo::VoxelLevelEditor
