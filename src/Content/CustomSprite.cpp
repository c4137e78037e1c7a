#include "Content/CustomSprite.h"

#include <algorithm>

#include "Engine/Core/Errors.h"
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

std::shared_ptr<CustomSprite> CustomSpriteLibrary::GetCustomSprite(std::string_view guid) const {
  const auto* found = _customSprites.Find(guid);
  return found ? *found : nullptr;
}

void CustomSpriteLibrary::LoadLocalSprites(std::span<const CustomSpriteData> sprites,
                                           std::span<const std::shared_ptr<Engine::Texture>> textures) {
  _customSprites.Clear();
  for (const CustomSpriteData& sprite : sprites) {
    const auto sheet = std::ranges::find_if(
        textures, [&](const auto& texture) { return texture && texture->name == sprite.guid; });
    AddLocalSprite(sprite, sheet == textures.end() ? nullptr : *sheet);
  }
}

void CustomSpriteLibrary::AddLocalSprite(const CustomSpriteData& sprite,
                                         std::shared_ptr<Engine::Texture> texture) {
  // Painted pixels stay sharp.
  if (texture) texture->filter = Engine::TextureFilter::Point;
  if (!_customSprites.Insert(sprite.guid, std::make_shared<CustomSprite>(sprite, std::move(texture))))
    throw Engine::ArgumentError("The game has the sprite already: " + sprite.guid);
}

}  // namespace Kelbo
