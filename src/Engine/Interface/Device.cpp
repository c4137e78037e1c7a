/*
 * Reads the screen's size from the render world, takes the device as held sideways when the screen
 * is wider than high and nothing else was set, and copies text within the app or through SDL.
 */
#include "Engine/Interface/Device.h"

#include <SDL.h>

#include "Engine/Rendering/RenderWorld.h"
#include "Engine/Text/Utf.h"

namespace Engine {

Vector2 ScreenInfo::Size() const {
  const Vector2Int& size = RenderWorld::Get().screenSize;
  return {float(size.x), float(size.y)};
}

DeviceOrientation ScreenInfo::HeldAs() const {
  const Vector2 size = Size();
  return heldAs.value_or(size.x > size.y ? DeviceOrientation::LandscapeLeft : DeviceOrientation::Portrait);
}

std::string Clipboard::Get() const {
  if (!_usesSystem) return _text;
  // SDL hands over a copy that has to be freed.
  char* shared = SDL_GetClipboardText();
  std::string text = shared ? ToValidUtf8(shared) : "";
  SDL_free(shared);
  return text;
}

void Clipboard::Set(const std::string& text) {
  _text = text;
  if (_usesSystem) SDL_SetClipboardText(text.c_str());
}

}  // namespace Engine
