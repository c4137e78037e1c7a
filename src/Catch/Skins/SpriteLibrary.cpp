/*
 * Sets the renderer's sprite by picture number in each late update; without a library it stays
 * unchanged.
 */
#include "Catch/Skins/SpriteLibrary.h"

#include "Engine/Rendering/SpriteRenderer.h"
#include "Engine/Scene/SceneObject.h"
#include "Foundation/Collections.h"

namespace Kelbo {

void SpriteResolver::OnLateUpdate() {
  if (library) Object().Require<Engine::SpriteRenderer>().sprite = GetClamped(library->sprites, picture);
}

}  // namespace Kelbo
