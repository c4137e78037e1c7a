#include "Content/CustomSprite.h"

#include <algorithm>
#include <bit>

#include "Engine/Core/Errors.h"
#include "Engine/Core/Guid.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Rendering/Texture.h"

namespace Kelbo {
namespace {

template <class Test>
const SpriteAnimData* First(const std::vector<SpriteAnimData>& anims, Test test) {
  const auto found = std::ranges::find_if(anims, test);
  return found == anims.end() ? nullptr : &*found;
}

}  // namespace

int ISpriteData::FramesPerAxis() const {
  int64_t side = 1;
  while (side * side < TotalFrames()) side *= 2;
  return int(side);
}
const SpriteAnimData* ISpriteData::GetSpriteAnim(std::string_view guid) const {
  return First(Anims(), [&](const SpriteAnimData& anim) { return anim.guid == guid; });
}
const SpriteAnimData* ISpriteData::GetSpriteAnimByName(std::string_view name) const {
  return First(Anims(), [&](const SpriteAnimData& anim) { return anim.name == name; });
}

// ---- Painting

static std::shared_ptr<Engine::Texture> MakeSheet(int size) {
  auto sheet = std::make_shared<Engine::Texture>(size, size, Engine::Color32{0, 0, 0, 0});
  sheet->filter = Engine::TextureFilter::Point;
  return sheet;
}

std::shared_ptr<CustomSprite> CustomSprite::Create(int frameSize) {
  CustomSpriteData document;
  document.guid = Engine::NewGuid();
  document.frameCount = 1;
  return std::make_shared<CustomSprite>(std::move(document), MakeSheet(frameSize));
}

ThumbnailData CustomSprite::Icon() const {
  if (!Engine::Shown(spriteSheet)) return {};
  const float size = float(FrameSize());
  return ThumbnailData(std::make_shared<Engine::Sprite>(spriteSheet, Engine::Rect(0, 0, size, size)));
}

void CustomSprite::SetMetadata(std::string title, std::string category) {
  data.title = std::move(title);
  data.category = std::move(category);
}

void CustomSprite::RepairSheet(int frameSize) {
  // A damaged document may say anything; no sheet holds more than this.
  data.frameCount = std::clamp(data.frameCount, 1, 1024);
  const int side = FramesPerAxis();
  const bool isSound = Engine::Shown(spriteSheet) && spriteSheet->Width() == spriteSheet->Height() &&
                       std::has_single_bit(unsigned(spriteSheet->Width())) && spriteSheet->Width() >= side;
  if (!isSound) spriteSheet = MakeSheet(std::min(frameSize * side, Engine::Texture::MaxSize));
}

int CustomSprite::FrameSize() const { return spriteSheet->Width() / FramesPerAxis(); }

Engine::Vector2Int CustomSprite::PlaceOf(int frame) const {
  const int side = FramesPerAxis(), size = FrameSize();
  return {frame % side * size, frame / side * size};
}

std::shared_ptr<Engine::Texture> CustomSprite::GetFrame(int index) const {
  const int size = FrameSize();
  const Engine::Vector2Int place = PlaceOf(index);
  auto frame =
      std::make_shared<Engine::Texture>(size, size, spriteSheet->GetPixels(place.x, place.y, size, size));
  frame->filter = Engine::TextureFilter::Point;
  return frame;
}

void CustomSprite::SetFrame(int index, const Engine::Texture& frame) {
  const int size = FrameSize();
  const Engine::Vector2Int place = PlaceOf(index);
  spriteSheet->SetPixels(place.x, place.y, size, size, frame.Pixels());
  spriteSheet->Apply();
}

void CustomSprite::AddFrame() {
  const int side = FramesPerAxis();
  if (data.frameCount < side * side) {
    ++data.frameCount;
    return;
  }
  std::vector<std::shared_ptr<Engine::Texture>> frames;
  for (int i = 0; i < data.frameCount; ++i) frames.push_back(GetFrame(i));
  const int size = spriteSheet->Width() * 2;
  spriteSheet->Resize(size, size);
  ++data.frameCount;
  for (size_t i = 0; i < frames.size(); ++i) SetFrame(int(i), *frames[i]);
}

void CustomSprite::ResizeFrames(int frameSize) {
  const int from = spriteSheet->Width(), to = frameSize * FramesPerAxis();
  const auto pixels = spriteSheet->GetPixels(0, 0, from, from);
  std::vector<Engine::Color32> resized;
  resized.reserve(size_t(to) * size_t(to));
  for (int y = 0; y < to; ++y)
    for (int x = 0; x < to; ++x)
      resized.push_back(
          pixels[size_t(y * int64_t(from) / to) * size_t(from) + size_t(x * int64_t(from) / to)]);
  spriteSheet->Resize(to, to);
  spriteSheet->SetPixels(resized);
  spriteSheet->Apply();
}

SpriteAnimData& CustomSprite::AddAnim() {
  SpriteAnimData& anim = data.anims.emplace_back();
  anim.guid = Engine::NewGuid();
  return anim;
}

void CustomSprite::RemoveAnim(std::string_view guid) {
  std::erase_if(data.anims, [&](const SpriteAnimData& anim) { return anim.guid == guid; });
}

std::shared_ptr<CustomSprite> CustomSprite::Copy() const {
  std::shared_ptr<Engine::Texture> sheet;
  if (Engine::Shown(spriteSheet)) {
    const int width = spriteSheet->Width(), height = spriteSheet->Height();
    sheet = std::make_shared<Engine::Texture>(width, height, spriteSheet->GetPixels(0, 0, width, height));
    sheet->filter = Engine::TextureFilter::Point;
  }
  return std::make_shared<CustomSprite>(data, std::move(sheet));
}

std::shared_ptr<CustomSprite> CustomSprite::Clone() const {
  auto clone = Copy();
  clone->data.guid = Engine::NewGuid();
  clone->data.author.clear();
  for (SpriteAnimData& anim : clone->data.anims) anim.guid = Engine::NewGuid();
  return clone;
}

// ---- The library

std::shared_ptr<CustomSprite> CustomSpriteLibrary::GetCustomSprite(std::string_view guid) const {
  const auto* found = _customSprites.Find(guid);
  return found ? *found : nullptr;
}

Engine::Task<> CustomSpriteLibrary::LoadSprites(std::vector<CustomSpriteData> sprites) {
  std::vector<Engine::Task<>> sheets;
  for (CustomSpriteData& document : sprites) {
    _customSprites.Insert(document.guid, std::make_shared<CustomSprite>(document, nullptr));
    sheets.push_back(ProcessSpriteTexture(std::move(document)));
  }
  return Engine::WhenAll(sheets);
}

Engine::Task<> CustomSpriteLibrary::ProcessSpriteTexture(CustomSpriteData document) {
  const Engine::Task<TexturePointer> download = _textureDownloads.Get(document.guid, document.paintedAt);
  const TexturePointer sheet = co_await download;
  const auto known = GetCustomSprite(document.guid);
  // A guest's paintings are his account's once he has signed in.
  const bool isSame = known && known->spriteSheet == sheet && known->data.author == document.author;
  if (!sheet || isSame) co_return;
  _customSprites.Set(document.guid, std::make_shared<CustomSprite>(document, sheet));
  if (known && known->spriteSheet) onPaintedAnew(document.guid);
}

void CustomSpriteLibrary::LoadLocalSprites(std::span<const CustomSpriteData> sprites,
                                           std::span<const TexturePointer> textures) {
  _customSprites.Clear();
  for (const CustomSpriteData& sprite : sprites) {
    const auto sheet = std::ranges::find_if(
        textures, [&](const auto& texture) { return texture && texture->name == sprite.guid; });
    AddLocalSprite(sprite, sheet == textures.end() ? nullptr : *sheet);
  }
}

void CustomSpriteLibrary::AddLocalSprite(const CustomSpriteData& sprite, TexturePointer texture) {
  if (GetCustomSprite(sprite.guid))
    throw Engine::ArgumentError("The game has the sprite already: " + sprite.guid);
  AddOrUpdateLocalSprite(sprite, std::move(texture));
}

void CustomSpriteLibrary::AddOrUpdateLocalSprite(const CustomSpriteData& sprite, TexturePointer texture) {
  // Painted pixels stay sharp.
  if (texture) texture->filter = Engine::TextureFilter::Point;
  _textureDownloads.Put(sprite.guid, sprite.paintedAt, texture);
  _customSprites.Set(sprite.guid, std::make_shared<CustomSprite>(sprite, std::move(texture)));
}

}  // namespace Kelbo
