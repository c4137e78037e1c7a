#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Engine/Assets/Asset.h"
#include "Runtime/LevelBuilderBase.h"

namespace Engine {
class Material;
class Mesh;
class Sprite;
}  // namespace Engine

namespace Kelbo::VoxelLevelEditor {

struct PieceVariant {
  std::shared_ptr<Engine::Mesh> mesh;
  float probability = 1;
};

struct Piece {
  std::vector<PieceVariant> variants;

  // Each with the same probability.
  static Piece Create(const std::vector<std::shared_ptr<Engine::Mesh>>& meshes);
  // Null if there is none for this number.
  const Engine::Mesh* GetRandomMesh(float random) const;
};

// How the blocks of one type look, sound and collide.
class PieceSet : public Engine::Asset, public IPieceSet {
 public:
  std::vector<Piece> pieces;  // by the code of a dual cell
  // Material n belongs to sub-mesh n of every piece.
  std::vector<std::shared_ptr<Engine::Material>> materials;
  std::shared_ptr<Engine::Sprite> icon;  // none: a photo, taken when first asked for
  std::shared_ptr<Engine::AudioClip> audioClip;
  bool isSolid = true;
  bool isDefault = false;
  bool isCustom = false;
  std::string guid;
  std::string author;
  // One can look past its edges at what is beside it.
  bool isRound = false;
  // Its texture is made from a `BlockPattern`, which runs on from cell to cell.
  bool hasPattern = false;

  bool IsOpaque() const;

  const std::string& Guid() const override { return guid; }
  const std::string& Author() const override { return author; }
  std::shared_ptr<Engine::AudioClip> AudioClip() const override { return audioClip; }
  bool IsCustom() const override { return isCustom; }
  ThumbnailData Icon() const override;
  std::string Title() const override { return name; }

 private:
  std::shared_ptr<Engine::Sprite> TakePhoto() const;
  mutable std::shared_ptr<Engine::Sprite> _photo;
};

}  // namespace Kelbo::VoxelLevelEditor
