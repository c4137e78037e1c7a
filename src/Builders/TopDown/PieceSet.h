#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Foundation/CellUtils.h"
#include "Runtime/LevelBuilderBase.h"
#include "Tables/Theme.h"

namespace Engine {
class Material;
class Mesh;
class Sprite;
}  // namespace Engine

namespace Kelbo {
class TileGrid;
}

namespace Kelbo::TopDownLevelEditor {

struct MeshPair {
  std::shared_ptr<Engine::Mesh> mesh, collisionMesh;
};

// One of several looks of a piece. Without a mesh nothing is there at all.
struct PieceVariant : MeshPair {
  float probability = 0;
};

// What lies between the middles of four cells, the first of which is its origin.
class Piece {
 public:
  // Each is as likely as the others.
  static Piece Create(const std::vector<MeshPair>& meshPairs);

  // For a number from 0 to 1. An empty one if there are too few.
  const PieceVariant& GetRandomVariant(float random) const;

  std::vector<PieceVariant> variants;
};

// How the tiles of one type look and sound.
class PieceSet : public Engine::Asset, public IPieceSet {
 public:
  // By which of the four cells are the set's own, a bit for each: sixteen, of which
  // the first one is never shown.
  std::vector<Piece> pieces;
  // One for each sub-mesh of the pieces.
  std::vector<std::shared_ptr<Engine::Material>> materials;
  std::shared_ptr<Engine::AudioClip> audioClip;

  const std::string& Guid() const override { return _none; }
  const std::string& Author() const override { return _none; }
  std::shared_ptr<Engine::AudioClip> AudioClip() const override { return audioClip; }
  bool IsCustom() const override { return false; }
  ThumbnailData Icon() const override;
  std::string Title() const override { return name; }

 private:
  const std::string _none;
  mutable std::shared_ptr<Engine::Sprite> _photo;
};

// What a rectangle of a level looks like and what others touch there.
struct LevelMeshes {
  std::shared_ptr<Engine::Mesh> mesh, collisionMesh;
  std::vector<std::shared_ptr<Engine::Material>> materials;  // of the sub-meshes
};

class PieceSetCollection : public Engine::Asset {
 public:
  // By cell type. The first one shows where nothing is, next to tiles.
  std::vector<std::shared_ptr<PieceSet>> pieceSets;

  // Which variant a dual cell gets, from 0 to 1; always the same one.
  static float CalculateRandom(Vector2Int position, int pieceSetIndex);
  // Of the dual cells within the bounds. Types without a set stay empty.
  LevelMeshes Build(const TileGrid& tiles, const RectInt& bounds) const;
};

class Theme final : public Kelbo::Theme {
 public:
  std::shared_ptr<PieceSetCollection> pieceSetCollection;
};

}  // namespace Kelbo::TopDownLevelEditor
