#pragma once

#include <functional>

#include "Engine/Core/Ref.h"
#include "Engine/Core/Routine.h"
#include "Engine/Math/Curve.h"
#include "Engine/Math/Vector2.h"

namespace Engine {
class OpacityGroup;
class RectTransform;
class SceneObject;
}  // namespace Engine

namespace Kelbo {

namespace MoveCoroutine {
// Moves an interface element along an eased way, in real time. It ends exactly at
// `endPos`, wherever the curve ends.
Engine::Routine Start(Engine::Ref<Engine::RectTransform> transform, Engine::Vector2 startPos,
                      Engine::Vector2 endPos, float time, Engine::Curve curve,
                      std::function<void()> callback = nullptr);
}  // namespace MoveCoroutine

namespace CanvasGroupUtils {
// Off: invisible, and touches go through.
void SetInteractable(Engine::OpacityGroup& canvasGroup, bool isInteractable);
}  // namespace CanvasGroupUtils

namespace Utils {
// Lays out an element and all that it lies in, at once.
void RebuildLayoutUpwards(Engine::SceneObject* element);
}  // namespace Utils

namespace PlatformUtils {
// Pixels that the on-screen keyboard covers; 0 without one.
int GetKeyboardHeight();
}  // namespace PlatformUtils

}  // namespace Kelbo
