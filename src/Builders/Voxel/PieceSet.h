#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Builders/Photo.h"
#include "Engine/Assets/Asset.h"
#include "Runtime/LevelBuilderBase.h"

namespace Engine {
class Material;
class Sprite;
}  // namespace Engine

namespace Kelbo::VoxelLevelEditor {

class Pieces;

// How the blocks of one type look, sound and collide.
class PieceSet : public Engine::Asset, public IPieceSet {
 public:
  std::shared_ptr<const Pieces> pieces;  // none: it does not show
  std::vector<std::shared_ptr<Engine::Material>> materials;
  std::shared_ptr<Engine::AudioClip> audioClip;
  bool isSolid = true;
  bool isDefault = false;
  bool isCustom = false;
  std::string guid;
  std::string author;
  // Its texture is made from a `BlockPattern`, which runs on from cell to cell.
  bool hasPattern = false;
  // One sees what lies behind it, the sides of its neighbours, too.
  bool hasHoles = false;

  bool IsOpaque() const;
  // Others can stand beside it without a gap.
  bool IsPlain() const;

  const std::string& Guid() const override { return guid; }
  const std::string& Author() const override { return author; }
  std::shared_ptr<Engine::AudioClip> AudioClip() const override { return audioClip; }
  bool IsCustom() const override { return isCustom; }
  ThumbnailData Icon() const override;
  // Of one block by itself.
  std::shared_ptr<Engine::Sprite> TakePhoto(const PhotoOptions& options = {}) const;
  std::string Title() const override { return name; }

 private:
  mutable std::shared_ptr<Engine::Sprite> _photo;
};

// Whether one can stand on blocks of the type, which is a place in the list.
bool IsLand(int type, const std::vector<std::shared_ptr<PieceSet>>& sets);

}  // namespace Kelbo::VoxelLevelEditor
