/*
 * Builds the meshes for a rectangle of a level from the pieces of its tile types. Each dual cell
 * gets a code for each type, the code picks a piece, and a hash of the place picks its variant. A
 * set's icon comes from the same path, as a photo of a single tile.
 */
#include "Builders/TopDown/PieceSet.h"

#include <cmath>

#include "Builders/Meshing/MeshCombiner.h"
#include "Builders/Photo.h"
#include "Builders/TopDown/TileGrids.h"
#include "Engine/Rendering/Material.h"
#include "Engine/Rendering/Sprite.h"
#include "Foundation/Squirrel3.h"

namespace Kelbo::TopDownLevelEditor {

Piece Piece::Create(const std::vector<MeshPair>& meshPairs) {
  Piece piece;
  for (const MeshPair& pair : meshPairs) piece.variants.push_back({pair, 1 / float(meshPairs.size())});
  return piece;
}

const PieceVariant& Piece::GetRandomVariant(float random) const {
  static const PieceVariant none;
  // Takes off one probability after the other until nothing is left. With four variants of 0.25,
  // 0.6 goes to 0.35, 0.1 and -0.15, which is the third.
  for (const PieceVariant& variant : variants)
    if ((random -= variant.probability) <= 0) return variant;
  return none;
}

ThumbnailData PieceSet::Icon() const {
  // The photo is taken once and kept, even if pieces or materials change later.
  if (!icon && !_photo && !pieces.empty()) {
    // Of one tile by itself.
    PieceSetCollection collection;
    // The tile has type 1, so the set must be at index 1. The one at 0 has no pieces and adds
    // nothing around it.
    collection.pieceSets = {std::make_shared<PieceSet>(), std::make_shared<PieceSet>()};
    collection.pieceSets[1]->pieces = pieces;
    collection.pieceSets[1]->materials = materials;
    TileGrid tile;
    tile.Set({0, 0}, 1);
    const LevelMeshes shown = collection.Build(tile, {{-1, -1}, {2, 2}});
    _photo = TakePhoto({shown.mesh}, shown.materials);
  }
  return ThumbnailData(icon ? icon : _photo);
}

float PieceSetCollection::CalculateRandom(Vector2Int position, int pieceSetIndex) {
  return float(std::ldexp(double(Squirrel3::ComputeHash(position.x, position.y, pieceSetIndex, 0)), -64));
}

LevelMeshes PieceSetCollection::Build(const TileGrid& tiles, const RectInt& bounds) const {
  Meshing::MeshCombiner meshes;
  Meshing::CollisionMeshCombiner collisionMeshes;
  // All cells are read once for all sets.
  const Vector2Int min = bounds.Min(), size = bounds.Max() - min;
  ArrayGrid cells;
  // One more cell each way, since the last dual cells also read their next neighbours: 2 by 2 dual
  // cells need 3 by 3 cells.
  cells.Initialize(size + Vector2Int::One);
  for (const Vector2Int& cell : Vector2IntUtils::Range(cells.Size())) cells.Set(cell, tiles.Get(min + cell));
  const auto held = cells.GetTypes();
  for (int type : held) {
    if (type < 0 || size_t(type) >= pieceSets.size() || !pieceSets[size_t(type)]) continue;
    const PieceSet& set = *pieceSets[size_t(type)];
    if (set.pieces.empty()) continue;
    for (int y = 0; y < size.y; ++y)
      for (int x = 0; x < size.x; ++x) {
        const int code = GridUtils::CalculateDual(cells, {x, y}, type);
        // A dual cell where three types meet gets a piece from each of them, and together these
        // fill it.
        if (code == 0) continue;
        const Vector2Int dual = min + Vector2Int(x, y);
        // The code goes up to 15, so a set that has pieces needs all sixteen.
        const PieceVariant& variant = set.pieces[size_t(code)].GetRandomVariant(CalculateRandom(dual, type));
        if (!variant.mesh) continue;
        const auto place = Engine::Matrix4::TRS(Engine::Vector3(CombineY(dual, 0)), {}, Engine::Vector3::One);
        meshes.Add(*variant.mesh, place, set.materials);
        if (variant.collisionMesh) collisionMeshes.Add(*variant.collisionMesh, place);
      }
  }
  LevelMeshes built{std::make_shared<Engine::Mesh>(), std::make_shared<Engine::Mesh>(), {}};
  built.materials = meshes.Combine(*built.mesh, true);
  collisionMeshes.Combine(*built.collisionMesh, true);
  return built;
}

}  // namespace Kelbo::TopDownLevelEditor
