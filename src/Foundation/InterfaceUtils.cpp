#include "Foundation/InterfaceUtils.h"

#include "Engine/Core/App.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Interface/OpacityGroup.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Scene/SceneObject.h"

namespace Kelbo {

Engine::Routine MoveCoroutine::Start(Engine::Ref<Engine::RectTransform> transform, Engine::Vector2 startPos,
                                     Engine::Vector2 endPos, float time, Engine::Curve curve,
                                     std::function<void()> callback) {
  co_await Engine::Wait::Frame();
  float progress = 0;
  do {
    progress += time > 0 ? Engine::App::Current().clock.UnscaledDeltaTime() / time : 1;
    transform->SetAnchoredPosition(Engine::Vector2::Lerp(startPos, endPos, curve.Evaluate(progress)));
    co_await Engine::Wait::Frame();
  } while (progress < 1);
  transform->SetAnchoredPosition(endPos);
  if (callback) callback();
}

void CanvasGroupUtils::SetInteractable(Engine::OpacityGroup& canvasGroup, bool isInteractable) {
  canvasGroup.SetInteractable(isInteractable);
  canvasGroup.catchesPointers = isInteractable;
  canvasGroup.alpha = isInteractable ? 1 : 0;
}

void Utils::RebuildLayoutUpwards(Engine::SceneObject* element) {
  for (; element && Engine::RectTransform::Of(*element); element = element->Parent())
    Engine::InterfaceSystem::RebuildLayout(*element);
}

int PlatformUtils::GetKeyboardHeight() {
  return Engine::RoundToInt(Engine::InterfaceSystem::Get().screen.keyboardHeight);
}

}  // namespace Kelbo
