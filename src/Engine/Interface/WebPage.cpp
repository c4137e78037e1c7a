/*
 * Checks the start of an address, logs it and passes it to the system's browser through SDL.
 */
#include "Engine/Interface/WebPage.h"

#include <SDL.h>

#include "Engine/Core/Log.h"

namespace Engine {

void OpenWebPage(const std::string& address) {
  const bool isWeb = address.starts_with("https://") || address.starts_with("http://");
  if (!isWeb) return Log::Warning("'" + address + "' is no page of the web.");
  Log::Info("Opening " + address);
  if (!SDL_WasInit(SDL_INIT_VIDEO)) return;
  if (SDL_OpenURL(address.c_str()) != 0) Log::Error(std::string("No browser opened: ") + SDL_GetError());
}

}  // namespace Engine
