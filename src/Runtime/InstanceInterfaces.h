#pragma once

#include <memory>
#include <string>

#include "Engine/Core/Task.h"
#include "Engine/Math/Vector2.h"
#include "Engine/Math/Vector3.h"
#include "Storage/ParameterEnums.h"

namespace Engine {
class Collider;
class SceneObject;
class Transform;
}  // namespace Engine

// What the play loop and the stage ask behaviours for, whatever kind they are:
// `instance.GetProperty<IHealth>()`.
namespace Kelbo {

class CustomSprite;
class PropertyState;
class SpritePlayer;

class IHealth {
 public:
  virtual ~IHealth() = default;
  virtual float Health() const = 0;
  virtual float MaxHealth() const = 0;
};

class IGameTimer {
 public:
  virtual ~IGameTimer() = default;
  virtual float Interval() const = 0;
  virtual bool IsCountDownTimer() const = 0;
};

// What steers characters; at most 1 long.
class IJoystick {
 public:
  virtual ~IJoystick() = default;
  virtual Engine::Vector2 Value() const = 0;     // as players feel it
  virtual Engine::Vector2 RawValue() const = 0;  // as far as it is pushed
};

// Several sticks as one.
struct CombinedJoystick {
  Engine::Vector2 value, rawValue;
  bool hasValue = false;  // a stick took part

  void Clear() { *this = {}; }
  void CombineJoystick(const IJoystick* joystick) {
    if (!joystick) return;
    hasValue = true;
    value = Engine::Vector2::ClampLength(value + joystick->Value(), 1);
    rawValue = Engine::Vector2::ClampLength(rawValue + joystick->RawValue(), 1);
  }
};

// A bubble with a text, made from the template "Dialogue".
class IDialogue {
 public:
  virtual ~IDialogue() = default;
  // Goes away by itself.
  virtual void FlashDialogue(const std::string& text, float seconds) = 0;
};

// A kind that shows a picture which players painted.
class ISpriteProperty {
 public:
  virtual ~ISpriteProperty() = default;
  // Its GUID; empty for none.
  virtual std::string GetSpriteValue(const PropertyState& state) const = 0;
};

class ISpriteInstanceProperty {
 public:
  virtual ~ISpriteInstanceProperty() = default;
  // Null where nothing shows.
  virtual std::shared_ptr<const CustomSprite> SpriteData() const = 0;
  virtual SpritePlayer* Player() const = 0;
};

// A look whose collider players choose.
class IBoundsProvider {
 public:
  virtual ~IBoundsProvider() = default;
  virtual DynamicBounds BoundsType() const = 0;
  virtual Engine::Vector3 BoundsSize() const = 0;
  // Null before the skin is there.
  virtual const Engine::Transform* SkinTransform() const = 0;
};

// A run starts when these have loaded.
class IPropertyRequiresReload {
 public:
  virtual ~IPropertyRequiresReload() = default;
  // Of the last load; empty before the first.
  virtual Engine::Task<> ReloadTask() const = 0;
};

// Whoever destroys a collider of an instance does it here, so that no contact is
// told any more.
class IColliderProvider {
 public:
  virtual ~IColliderProvider() = default;
  virtual void DestroyCollider(Engine::SceneObject& object) = 0;
  virtual void DestroyCollider(Engine::Collider* collider) = 0;
  // What it touched, until the next contact.
  virtual void Forget() = 0;
};

}  // namespace Kelbo
