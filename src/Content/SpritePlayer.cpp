/*
 * Plays animations cut from one sheet of pictures, or holds one picture still. SetData picks the
 * sheet, TryPlayAnim copies an animation and shows its first picture, and OnUpdate moves on
 * through its list as time passes. Whatever is shown goes through ShowFrame, which turns a
 * picture's number into a square of the sheet and hands it to SetFrame of the world or screen
 * player. The world player builds a new sprite for each sheet, so SetTexture has to come before
 * SetFrame.
 */
#include "Content/SpritePlayer.h"

#include "Content/CustomSprite.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Image.h"
#include "Engine/Rendering/SpriteRenderer.h"

namespace Kelbo {

void SpritePlayer::OnCreated() {
  if (!_data) SetData(nullptr);
}

void SpritePlayer::SetData(std::shared_ptr<const ISpriteData> data) {
  _data = data ? std::move(data) : internalData;
  _currentFrameIndex = 0;
  _currentFrameTime = 0;
  if (_data) SetTexture(_data->SpriteSheet());
  SetStaticFrame(0);
}

void SpritePlayer::SetStaticFrame(int sheetFrame) {
  _isAnimating = false;
  ShowFrame(sheetFrame);
}

void SpritePlayer::ShowFrame(int sheetFrame) {
  if (!_data) return;
  const int side = _data->FramesPerAxis();
  // With 4 pictures per axis, number 6 is in column 6 % 4 = 2 and row 6 / 4 = 1, so its square
  // starts at 0.5, 0.25 and has sides of 0.25.
  const float size = 1 / float(side);
  SetFrame({float(sheetFrame % side) * size, float(sheetFrame / side) * size, size, size});
}
void SpritePlayer::ShowCurrentFrame() { ShowFrame(_currentAnim.frames[size_t(_currentFrameIndex)]); }

bool SpritePlayer::TryPlayAnim(std::string_view guid) {
  const SpriteAnimData* anim = _data ? _data->GetSpriteAnim(guid) : nullptr;
  if (!anim || anim->frames.empty() || (_isAnimating && anim->guid == _currentAnim.guid)) return false;
  _currentAnim = *anim;
  _currentFrameIndex = 0;
  _currentFrameTime = 0;
  _isAnimating = true;
  ShowCurrentFrame();
  return true;
}

void SpritePlayer::OnUpdate() {
  if (!_isAnimating) return;
  _currentFrameTime += Engine::App::Current().clock.DeltaTime() * speed;
  // With an fps of 0 the right side is infinite, so the first picture simply stays.
  if (!(_currentFrameTime > 1 / float(_currentAnim.fps))) return;
  if (_currentFrameIndex + 1 == int(_currentAnim.frames.size())) {
    if (!_currentAnim.shouldLoop) {
      _isAnimating = false;
      return;
    }
    // The increment below turns this into 0, the first picture.
    _currentFrameIndex = -1;
  }
  ++_currentFrameIndex;
  _currentFrameTime = 0;
  ShowCurrentFrame();
}

float SpritePlayer::GetAnimTime() const {
  if (!_isAnimating) return 0;
  return (float(_currentFrameIndex) + _currentFrameTime * float(_currentAnim.fps)) /
         float(_currentAnim.frames.size());
}

void SpritePlayer::SetAnimTime(float normalizedTime) {
  if (!_isAnimating) return;
  const int count = int(_currentAnim.frames.size());
  // 0.625 of 4 pictures is place 2.5: picture 2, half over. At 1 the place is 4, which the minimum
  // brings back to the last picture, 3.
  const float place = Engine::Clamp01(normalizedTime) * float(count);
  _currentFrameIndex = std::min(int(place), count - 1);
  // One without a speed stands still.
  const float fps = float(_currentAnim.fps);
  _currentFrameTime = fps > 0 ? (place - std::floor(place)) / fps : 0;
  ShowCurrentFrame();
}

// ---- In the world

void SpritePlayer3D::SetTexture(std::shared_ptr<Engine::Texture> sheet) {
  renderer->sprite = nullptr;
  if (!sheet) return;
  renderer->sprite = std::make_shared<Engine::Sprite>(std::move(sheet));
  // It stands on the ground.
  renderer->sprite->pivot = {0.5f, 0};
}
void SpritePlayer3D::SetFrame(const Engine::Rect& texCoords) {
  if (!renderer->sprite) return;
  Engine::Sprite& sprite = *renderer->sprite;
  const float width = float(sprite.texture->Width()), height = float(sprite.texture->Height());
  sprite.rect = {texCoords.x * width, texCoords.y * height, texCoords.width * width,
                 texCoords.height * height};
  // A picture 64 pixels high gets 64 pixels per unit, hence its height of one unit.
  sprite.pixelsPerUnit = sprite.rect.height;
}
void SpritePlayer3D::SetTint(const Engine::Color& tint) { renderer->color = tint; }
void SpritePlayer3D::SetSortingOrder(int order) { renderer->sortingOrder = order; }

// ---- On the screen

void SpritePlayerUI::SetTexture(std::shared_ptr<Engine::Texture> sheet) { image->texture = std::move(sheet); }
void SpritePlayerUI::SetFrame(const Engine::Rect& texCoords) { image->texCoords = texCoords; }
void SpritePlayerUI::SetTint(const Engine::Color& tint) { image->color = tint; }

}  // namespace Kelbo
