#pragma once

#include <memory>
#include <string>

#include "Engine/Core/Event.h"
#include "Engine/Core/Ref.h"
#include "Engine/Interface/Pointer.h"
#include "Engine/Math/Curve.h"
#include "Engine/Math/Vector3.h"
#include "Engine/Physics/Contact.h"
#include "Foundation/Singleton.h"

namespace Engine {
class LineRenderer;
class SpriteRenderer;
}  // namespace Engine

// Small parts of things in the catch world.
namespace Kelbo {

class AIBlackboard;

// Runs routines that outlive whoever starts them.
class CoroutineInstance : public Singleton<CoroutineInstance> {
 protected:
  void Initialize() override {}
};

// Destroys its object when its time is over.
class Lifetime : public Engine::Component {
 public:
  float lifetime = 1;
  bool ticking = true;
  bool scaledTime = true;  // stands still with the game
  Engine::Event<> destroyEvent;

  void OnUpdate() override;
};

// Sets the speed of the state machine beside it, and starts it anywhere in its clip.
class AnimatorControl : public Engine::Component {
 public:
  float animationSpeed = 1;
  bool doUpdate = false;  // in every frame
  bool isPersistent = false;
  bool randomiseTime = true;
  float minStartTime = 0, maxStartTime = 1;

  void OnCreated() override;
  void OnUpdate() override;
};

// Keeps its turn about z, whatever its parent does.
class Billboard : public Engine::Component {
 public:
  float fixedZRot = 0;
  void OnLateUpdate() override;
};

// Lets what stands further down hide what stands behind it. For the part of a
// moving thing that shows; the thing itself stays in the plane.
class DepthByHeight : public Engine::Component {
 public:
  // For what never moves.
  static float At(float height) { return height * 0.01f; }
  void OnLateUpdate() override;

 private:
  float _height = 0;
};

// Lets the player be seen behind something tall. Beside its picture.
class ClearsPlayer : public Engine::Component {
 public:
  void OnStart() override;
  void OnUpdate() override;

 private:
  bool IsInTheWay() const;
  Engine::Ref<Engine::SpriteRenderer> _picture;
  std::shared_ptr<const AIBlackboard> _places;
};

// Lets the picture beside it flow sideways.
class HorzSpriteScroll : public Engine::Component {
 public:
  float speed = 0;
  void OnUpdate() override;

 private:
  float _currentScroll = 0;
};

// Draws a circle around something.
class CircleRenderer : public Engine::Component {
 public:
  Engine::Ref<Engine::LineRenderer> lineRenderer;
  Engine::Ref<Engine::SceneObject> target;
  Engine::Vector3 offset;
  int steps = 64;

  void SetRadius(float radius);
  void OnLateUpdate() override { Draw(); }

 private:
  void Draw() const;
  float _radius = 1;
};

// Hurts the player once, on being touched.
class CatchDamager : public Engine::Component, public Engine::ContactListener2D {
 public:
  float damage = 0;
  void OnContactEnter(const Engine::Contact2D& contact) override;
};

// Something in the world that can be tapped. Needs a collider, and `WorldPointers`
// in its scene. A finger that moves on wants to walk: the stick gets it.
class DiegeticButton : public Engine::Component, public Engine::PressHandler, public Engine::DragHandler {
 public:
  Engine::Event<> onClick, onDown;

  void OnPointerDown(const Engine::Pointer&) override;
  void OnPointerExit(const Engine::Pointer&) override;
  void OnPointerUp(const Engine::Pointer&) override;
  void OnDragBegin(const Engine::Pointer& pointer) override;

 private:
  bool _canClick = false;
  bool _isSteering = false;  // the finger, by now
};

// Lets touches through to the buttons in the world, where no screen is in the way.
class WorldPointers : public Engine::Component {
 public:
  void OnCreated() override;

 private:
  double _opensAt = 0;
};

// An icon that flies to where the thing that it stands for is counted.
class DynamicParticle : public Engine::Component {
 public:
  Engine::Ref<Engine::SpriteRenderer> sprite;
  Engine::Curve ease = Engine::Curve::EaseInOut(0, 0, 1, 1);
  Engine::Curve yOffsetEase;  // a bow on the way
  float yOffsetModifier = 0;
  float timeToTarget = 1;  // seconds
  float size = 1;

  void Init(const std::string& guid, const Engine::Vector3& startPos, const Engine::Vector3& target);
  void OnUpdate() override;

 private:
  double _initTime = 0;
  Engine::Vector3 _initialPosition, _target;
};

}  // namespace Kelbo
