#pragma once

#include "Runtime/LevelBuilderBase.h"

namespace Engine {
class Sprite;
}

namespace Kelbo::EdificeLevelEditor {

// A kind of block out of which buildings grow.
class PieceSet : public Engine::Asset, public IPieceSet {
 public:
  std::shared_ptr<Engine::AudioClip> audioClip;
  int type = 0;          // its place among the kinds; 0 is the empty one
  int volumeId = 0;      // the module in the middle of such a block
  bool isSolid = false;  // there is no room in it

  const std::string& Guid() const override { return _none; }
  const std::string& Author() const override { return _none; }
  std::shared_ptr<Engine::AudioClip> AudioClip() const override { return audioClip; }
  bool IsCustom() const override { return false; }
  ThumbnailData Icon() const override;
  std::string Title() const override { return name; }

 private:
  std::string _none;
  mutable std::shared_ptr<Engine::Sprite> _photo;
};

}  // namespace Kelbo::EdificeLevelEditor
