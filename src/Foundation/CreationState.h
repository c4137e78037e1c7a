#pragma once

#include <memory>
#include <string>

#include "Foundation/StatefulObject.h"

// What the creator screens work on.
namespace Kelbo {

class CustomBlock;
class CustomSprite;

class CurrentCustomBlock : public StatefulObject {
 public:
  std::shared_ptr<CustomBlock> blockData;
  std::string currentBlockGuid;
  bool shouldCloneCurrentBlock = false;

  void SetCurrentBlockGuid(std::string guid, bool clone) {
    currentBlockGuid = std::move(guid);
    shouldCloneCurrentBlock = clone;
  }
  void Clear() {
    blockData = nullptr;
    SetCurrentBlockGuid("", false);
  }
};

class CurrentCustomSprite : public StatefulObject {
 public:
  std::shared_ptr<CustomSprite> spriteData;
  std::string currentSpriteGuid;

  void Clear() {
    spriteData = nullptr;
    currentSpriteGuid.clear();
  }
};

// The model that the workshop opens.
class WorkshopContext : public StatefulObject {
 public:
  std::string guid;
  bool hasComeFromEditor = false;
};

}  // namespace Kelbo
