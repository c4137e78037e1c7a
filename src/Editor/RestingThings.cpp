#include "Editor/RestingThings.h"

#include "Engine/Animation/ClipPlayer.h"
#include "Engine/Core/App.h"
#include "Engine/Input/Input.h"
#include "Engine/Rendering/ParticleSystem.h"
#include "Engine/Scene/SceneObject.h"
#include "Runtime/Stage.h"

namespace Kelbo {

bool RestingThings::IsTouched() {
  const Engine::Input& input = Engine::App::Current().System<Engine::Input>();
  const bool hasMoved = std::exchange(_pointer, input.PointerPosition()) != input.PointerPosition();
  return hasMoved || !input.Fingers().empty() || !input.Typed().empty() ||
         input.Wheel() != Engine::Vector2::Zero;
}

void RestingThings::OnUpdate() {
  constexpr double pause = 1;
  const double now = Engine::App::Current().clock.UnscaledTime();
  if (IsTouched() || _lastTouch == 0) _lastTouch = now;
  if (now - _lastTouch < patience) {
    if (std::exchange(_isResting, false)) Release();
    return;
  }
  // Some looks come later than their things.
  if (std::exchange(_isResting, true) && now < _nextLook) return;
  _nextLook = now + pause;
  Hold();
}

void RestingThings::Hold() {
  for (auto* player : stage->instanceRoot->AllInChildren<Engine::ClipPlayer>(true)) {
    if (!player->IsEnabled()) continue;
    player->SetEnabled(false);
    _held.emplace_back(player);
  }
  for (auto* sparks : stage->instanceRoot->AllInChildren<Engine::ParticleSystem>(true))
    if (const float speed = std::exchange(sparks->speed, 0)) _hanging.emplace_back(sparks, speed);
}

void RestingThings::Release() {
  for (const auto& player : std::exchange(_held, {}))
    if (player) player->SetEnabled(true);
  for (const auto& [sparks, speed] : std::exchange(_hanging, {}))
    if (sparks) sparks->speed = speed;
}

}  // namespace Kelbo
