#pragma once

#include <memory>
#include <string_view>

#include "Engine/Core/Ref.h"
#include "Engine/Scene/Component.h"
#include "Storage/KitData.h"

namespace Engine {
class RawImage;
class Sprite;
class SpriteRenderer;
class Texture;
struct Color;
struct Rect;
}  // namespace Engine

namespace Kelbo {

class ISpriteData;

// Shows one picture of a sheet at a time, or an animation.
class SpritePlayer : public Engine::Component {
 public:
  float speed = 1;
  // Shown while there is nothing else; may be absent.
  std::shared_ptr<const ISpriteData> internalData;

  // Shows the first picture, still.
  void SetData(std::shared_ptr<const ISpriteData> data);
  void SetStaticFrame(int sheetFrame);
  // False, and no change, for one that plays already or that cannot be played. One
  // that has ended starts again.
  bool TryPlayAnim(std::string_view guid);
  // From 0 to 1; 0 while nothing plays. Only what plays can jump.
  float GetAnimTime() const;
  void SetAnimTime(float normalizedTime);

  virtual void SetTint(const Engine::Color& tint) = 0;
  // Pictures with a higher one cover the others.
  virtual void SetSortingOrder(int order) = 0;

  void OnCreated() override;
  void OnUpdate() override;

 protected:
  virtual void SetTexture(std::shared_ptr<Engine::Texture> sheet) = 0;
  virtual void SetFrame(const Engine::Rect& texCoords) = 0;

 private:
  void ShowFrame(int sheetFrame);
  void ShowCurrentFrame();

  std::shared_ptr<const ISpriteData> _data;
  // A copy, as its painter may change it.
  SpriteAnimData _currentAnim;
  bool _isAnimating = false;
  int _currentFrameIndex = 0;  // of the animation's pictures
  float _currentFrameTime = 0;
};

// In the world: one unit high.
class SpritePlayer3D final : public SpritePlayer {
 public:
  Engine::Ref<Engine::SpriteRenderer> renderer;

  void SetTint(const Engine::Color& tint) override;
  void SetSortingOrder(int order) override;

 protected:
  void SetTexture(std::shared_ptr<Engine::Texture> sheet) override;
  void SetFrame(const Engine::Rect& texCoords) override;
};

// On the screen.
class SpritePlayerUI final : public SpritePlayer {
 public:
  Engine::Ref<Engine::RawImage> image;

  void SetTint(const Engine::Color& tint) override;
  void SetSortingOrder(int) override {}

 protected:
  void SetTexture(std::shared_ptr<Engine::Texture> sheet) override;
  void SetFrame(const Engine::Rect& texCoords) override;
};

}  // namespace Kelbo
