#include "Content/Cutout.h"

#include "Engine/Rendering/Camera.h"
#include "Engine/Rendering/SpriteRenderer.h"
#include "Engine/Scene/SceneObject.h"

namespace Kelbo {

void Cutout::OnLateUpdate() {
  const auto* camera = Engine::Camera::Main();
  if (!camera) return;
  const Engine::Transform& eye = camera->GetTransform();
  picture->GetTransform().SetRotation(eye.Rotation());
  // Who walks towards the eye, or away, looks as before.
  constexpr float clearly = 0.2f;
  const float way = Engine::Vector3::Dot(GetTransform().Forward(), eye.Right());
  if (!walks)
    picture->flipX = false;
  else if (std::abs(way) > clearly)
    picture->flipX = way < 0;
  // The right arm is on the far side of who looks to the left.
  constexpr float front = 0.1f, arm = 0.3f;
  side->transform.SetRotation(eye.Rotation() * Engine::Quaternion::Euler(0, picture->flipX ? -90 : 90, 0));
  side->transform.SetPosition(GetTransform().Position() -
                              eye.Forward() * (picture->flipX ? front + 2 * arm : front));
}

}  // namespace Kelbo
