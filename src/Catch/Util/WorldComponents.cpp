#include "Catch/Util/WorldComponents.h"

#include "Catch/Characters/CatchCollections.h"
#include "Catch/Core/AIBlackboard.h"
#include "Catch/Core/IPlayer.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Util/TimeUtility.h"
#include "Engine/Animation/StateMachine.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Interface/Joystick.h"
#include "Engine/Physics2D/Collider2D.h"
#include "Engine/Physics2D/PhysicsWorld2D.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Rendering/LineRenderer.h"
#include "Engine/Rendering/SpriteRenderer.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/SceneObject.h"
#include "Foundation/Collections.h"

namespace Kelbo {

using Engine::Vector3;

static const Engine::Clock& Clock() { return Engine::App::Current().clock; }

void Lifetime::OnUpdate() {
  if (!ticking) return;
  lifetime -= scaledTime ? Clock().DeltaTime() : Clock().UnscaledDeltaTime();
  if (lifetime > 0) return;
  Object().Destroy();
  destroyEvent();
}

void AnimatorControl::OnCreated() {
  auto& animator = Object().Require<Engine::StateMachine>();
  animator.speed = animationSpeed;
  animator.keepsStateWhenDisabled = isPersistent;
  if (randomiseTime && animator.Controller())
    animator.Restart(Engine::App::Current().random.Range(minStartTime, maxStartTime));
}

void AnimatorControl::OnUpdate() {
  if (doUpdate) Object().Require<Engine::StateMachine>().speed = animationSpeed;
}

void Billboard::OnLateUpdate() {
  const Vector3 turn = GetTransform().Euler();
  GetTransform().SetEuler({turn.x, turn.y, fixedZRot});
}

void DepthByHeight::OnLateUpdate() {
  const float height = GetTransform().Position().y;
  if (std::exchange(_height, height) == height) return;
  const Vector3 place = GetTransform().LocalPosition();
  GetTransform().SetLocalPosition({place.x, place.y, At(height)});
}

void ClearsPlayer::OnStart() {
  _picture = &Object().Require<Engine::SpriteRenderer>();
  _places = StateOf<AIBlackboard>();
}

// The corners of a picture are empty. A small one hides the player's face, too.
bool ClearsPlayer::IsInTheWay() const {
  constexpr float breast = 0.6f, share = 0.85f, face = 0.6f;
  const Vector3& player = _places->playerPosition;
  if (!_picture->sprite || GetTransform().Position().z >= DepthByHeight::At(player.y)) return false;
  const Engine::Bounds shown = _picture->WorldBounds();
  return std::abs(player.x - shown.center.x) < std::max(shown.extents.x * share, face) &&
         std::abs(player.y + breast - shown.center.y) < std::max(shown.extents.y * share, face);
}

void ClearsPlayer::OnUpdate() {
  constexpr float faded = 0.4f, pace = 3;
  float& alpha = _picture->color.a;
  const float wanted = IsInTheWay() ? faded : 1;
  if (alpha != wanted) alpha = Engine::MoveTowards(alpha, wanted, Clock().UnscaledDeltaTime() * pace);
}

void HorzSpriteScroll::OnUpdate() {
  _currentScroll += speed * Clock().DeltaTime();
  Object().Require<Engine::SpriteRenderer>().OwnMaterial().textureOffset = {_currentScroll, 0};
}

void CircleRenderer::SetRadius(float radius) {
  _radius = radius;
  Draw();
}

// The first and the last point are the same.
void CircleRenderer::Draw() const {
  const Vector3 middle = offset + target->transform.Position();
  auto& points = lineRenderer->points;
  points.resize(size_t(std::max(steps, 2)));
  for (size_t i = 0; i < points.size(); ++i) {
    const float angle = float(i) / float(points.size() - 1) * 2 * Engine::Pi;
    points[i] = middle + Vector3(std::cos(angle), std::sin(angle), 0) * _radius;
  }
}

void CatchDamager::OnContactEnter(const Engine::Contact2D& contact) {
  auto* player = contact.other.Object().GetComponent<IPlayer>();
  if (!player || IsDying()) return;
  player->ApplyDamage(damage);
  Object().Destroy();
}

static std::vector<DiegeticButton*> FindButtons(const Engine::Vector2& point) {
  std::vector<DiegeticButton*> found;
  const Engine::Camera* camera = Engine::Camera::Main();
  auto* physics = Engine::App::Current().FindSystem<Engine::PhysicsWorld2D>();
  if (!camera || !physics) return found;
  for (Engine::Collider2D* collider : physics->OverlapCircle(camera->ScreenToWorld(Vector3(point)).XY(), 0))
    if (auto* button = collider->Object().GetInParents<DiegeticButton>()) found.push_back(button);
  return found;
}

void DiegeticButton::OnPointerDown(const Engine::Pointer&) {
  _canClick = true;
  _isSteering = false;
  onDown();
}
// The stick that has come to the finger hides it from here on, and the world moves on below both.
void DiegeticButton::OnPointerExit(const Engine::Pointer&) {
  if (!_isSteering) _canClick = false;
}
void DiegeticButton::OnPointerUp(const Engine::Pointer& pointer) {
  if (std::exchange(_canClick, false) && (!_isSteering || Contains(FindButtons(pointer.position), this)))
    onClick();
}
void DiegeticButton::OnDragBegin(const Engine::Pointer& pointer) {
  auto* stick = Engine::App::Current().scenes.FindFirst<Engine::Joystick>();
  _isSteering = stick != nullptr;
  if (stick) stick->OnPointerDown(pointer);
}

void WorldPointers::OnCreated() {
  // A second tap on a button that closed its screen is not meant for what lies behind.
  constexpr double pause = 0.35;
  const auto& clock = Engine::App::Current().clock;
  CatchFSM::onChangeState().Add(*this,
                                [this, &clock](CatchState) { _opensAt = clock.UnscaledTime() + pause; });
  const auto find = [this, &clock](const Engine::Vector2& point) -> Engine::SceneObject* {
    if (clock.UnscaledTime() < _opensAt) return nullptr;
    const auto buttons = FindButtons(point);
    return buttons.empty() ? nullptr : &buttons[0]->Object();
  };
  Engine::InterfaceSystem::Get().pointers.AddHitTester(*this, find);
}

void DynamicParticle::Init(const std::string& guid, const Vector3& startPos, const Vector3& target) {
  _initialPosition = startPos;
  _target = target;
  _initTime = TimeUtility::GetTime();
  sprite->sprite = CatchCollections::GetSprite(guid);
  if (sprite->sprite) GetTransform().SetLocalScale(Vector3::One * (size / sprite->sprite->Size().x));
  GetTransform().SetPosition(startPos);
}

void DynamicParticle::OnUpdate() {
  const float time = float(TimeUtility::GetTime() - _initTime);
  if (time > timeToTarget) Object().Destroy();
  const float share = time / timeToTarget;
  const Vector3 bow{0, yOffsetEase.Evaluate(share) * yOffsetModifier, 0};
  GetTransform().SetPosition(_initialPosition + (_target - _initialPosition) * ease.Evaluate(share) + bow);
}

}  // namespace Kelbo
