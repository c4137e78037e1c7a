#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "Engine/Core/OrderedMap.h"
#include "Foundation/IDataProvider.h"
#include "Foundation/StatefulObject.h"
#include "Storage/KitData.h"

namespace Kelbo {

// Pictures of equal size on one square sheet, row after row from the bottom left,
// and the orders in which they are shown.
class ISpriteData {
 public:
  virtual ~ISpriteData() = default;
  // Null until it has come.
  virtual std::shared_ptr<Engine::Texture> SpriteSheet() const = 0;
  virtual int TotalFrames() const = 0;
  virtual const std::vector<SpriteAnimData>& Anims() const = 0;

  // The smallest power of two that gives all pictures room.
  int FramesPerAxis() const;
  // Null for an unknown one; the first of several.
  const SpriteAnimData* GetSpriteAnim(std::string_view guid) const;
  const SpriteAnimData* GetSpriteAnimByName(std::string_view name) const;
};

// One that a player painted.
class CustomSprite : public ISpriteData, public IDataProvider {
 public:
  CustomSprite(CustomSpriteData document, std::shared_ptr<Engine::Texture> sheet)
      : data(std::move(document)), spriteSheet(std::move(sheet)) {}

  CustomSpriteData data;
  std::shared_ptr<Engine::Texture> spriteSheet;

  std::shared_ptr<Engine::Texture> SpriteSheet() const override { return spriteSheet; }
  int TotalFrames() const override { return data.frameCount; }
  const std::vector<SpriteAnimData>& Anims() const override { return data.anims; }
  ThumbnailData Icon() const override { return ThumbnailData(spriteSheet, ThumbnailType::Sprite); }
  std::string Title() const override { return data.title; }
};

// The players' sprites that the current game can use.
class CustomSpriteLibrary : public StatefulObject {
 public:
  const Engine::OrderedMap<std::string, std::shared_ptr<CustomSprite>>& CustomSprites() const {
    return _customSprites;
  }
  // Null for an unknown one.
  std::shared_ptr<CustomSprite> GetCustomSprite(std::string_view guid) const;

  // Replaces all sprites. A texture's name is its sprite's GUID.
  void LoadLocalSprites(std::span<const CustomSpriteData> sprites,
                        std::span<const std::shared_ptr<Engine::Texture>> textures);
  // Throws an ArgumentError if there is one with this GUID.
  void AddLocalSprite(const CustomSpriteData& sprite, std::shared_ptr<Engine::Texture> texture);

 private:
  Engine::OrderedMap<std::string, std::shared_ptr<CustomSprite>> _customSprites;
};

}  // namespace Kelbo
