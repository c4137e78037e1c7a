#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "Content/CustomTextures.h"
#include "Engine/Core/Event.h"
#include "Engine/Core/OrderedMap.h"
#include "Engine/Math/Vector2Int.h"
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

// One that comes with the app.
class SerializedSpriteData : public Engine::Asset, public ISpriteData {
 public:
  std::shared_ptr<Engine::Texture> spriteSheet;
  int totalFrames = 1;
  std::vector<SpriteAnimData> anims;

  std::shared_ptr<Engine::Texture> SpriteSheet() const override { return spriteSheet; }
  int TotalFrames() const override { return totalFrames; }
  const std::vector<SpriteAnimData>& Anims() const override { return anims; }
};

// One that a player painted. The sheet holds its pictures; there are no other copies.
class CustomSprite : public ISpriteData, public IDataProvider {
 public:
  CustomSprite(CustomSpriteData document, std::shared_ptr<Engine::Texture> sheet)
      : data(std::move(document)), spriteSheet(std::move(sheet)) {}
  // A new one with a single clear picture.
  static std::shared_ptr<CustomSprite> Create(int frameSize);

  CustomSpriteData data;
  std::shared_ptr<Engine::Texture> spriteSheet;

  std::shared_ptr<Engine::Texture> SpriteSheet() const override { return spriteSheet; }
  int TotalFrames() const override { return data.frameCount; }
  const std::vector<SpriteAnimData>& Anims() const override { return data.anims; }
  // Its first picture.
  ThumbnailData Icon() const override;
  std::string Title() const override { return data.title; }

  void SetMetadata(std::string title, std::string category);

  // ---- Painting. A sheet that never came, or that its document does not fit, has to
  // be repaired first.
  void RepairSheet(int frameSize);
  int FrameSize() const;  // pixels along each edge
  std::shared_ptr<Engine::Texture> GetFrame(int index) const;
  // Of the same size.
  void SetFrame(int index, const Engine::Texture& frame);
  // Behind the others. All keep their pixels; the sheet grows where it is full.
  void AddFrame();
  // Twice or half as many pixels in the same pictures.
  void ResizeFrames(int frameSize);

  SpriteAnimData& AddAnim();
  // By its GUID.
  void RemoveAnim(std::string_view guid);

  // Shares nothing with this one. `Clone` has a new GUID for itself and its
  // animations, and no author.
  std::shared_ptr<CustomSprite> Copy() const;
  std::shared_ptr<CustomSprite> Clone() const;

 private:
  Engine::Vector2Int PlaceOf(int frame) const;
};

// The players' sprites that there are to use. Those of earlier games stay. One that is painted anew is
// another object, so that whoever shows it goes on with what he has until he looks for it again.
class CustomSpriteLibrary : public StatefulObject {
 public:
  using TexturePointer = std::shared_ptr<Engine::Texture>;

  // A known one has come with other pictures; its GUID.
  Engine::Event<const std::string&> onPaintedAnew;

  const Engine::OrderedMap<std::string, std::shared_ptr<CustomSprite>>& CustomSprites() const {
    return _customSprites;
  }
  // Null for an unknown one.
  std::shared_ptr<CustomSprite> GetCustomSprite(std::string_view guid) const;

  // They are here at once; the task ends when their sheets have come, also for known ones that were
  // painted anew.
  Engine::Task<> LoadSprites(std::vector<CustomSpriteData> sprites);
  // Replaces all sprites. A texture's name is its sprite's GUID.
  void LoadLocalSprites(std::span<const CustomSpriteData> sprites, std::span<const TexturePointer> textures);
  // Throws an ArgumentError if there is one with this GUID.
  void AddLocalSprite(const CustomSpriteData& sprite, TexturePointer texture);
  // After it was painted here.
  void AddOrUpdateLocalSprite(const CustomSpriteData& sprite, TexturePointer texture);

 private:
  Engine::Task<> ProcessSpriteTexture(CustomSpriteData document);

  Engine::OrderedMap<std::string, std::shared_ptr<CustomSprite>> _customSprites;
  CustomTextureDownloads _textureDownloads{CustomTextureType::Sprite};
};

}  // namespace Kelbo
