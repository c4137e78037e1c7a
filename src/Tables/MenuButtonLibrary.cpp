/*
 * Describes the menu buttons and their library, and finds a button by GUID with a search in list
 * order; the first match wins.
 */
#include "Tables/MenuButtonLibrary.h"

#include "Engine/Core/Fields.h"
#include "Engine/Core/Log.h"
#include "Engine/Rendering/Sprite.h"

namespace Kelbo {

// contexts is a plain int of Context flags: the default 3 is Pause (1) plus GameEnd (2).
void MenuButtonData::Describe(Engine::Fields<MenuButtonData>& f) {
  f.Field("title", &MenuButtonData::title)
      .Field("guid", &MenuButtonData::guid)
      .Field("eventID", &MenuButtonData::eventID)
      .Field("thumbnail", &MenuButtonData::thumbnail)
      .Field("contexts", &MenuButtonData::contexts);
}

void MenuButtonLibrary::Describe(Engine::Fields<MenuButtonLibrary>& f) {
  f.Field("buttons", &MenuButtonLibrary::buttons);
}

std::shared_ptr<MenuButtonData> MenuButtonLibrary::GetButtonData(std::string_view guid) const {
  for (const auto& button : buttons)
    if (button->guid == guid) return button;
  // Only a miss gets here, and the null that follows is for the caller to handle.
  Engine::Log::Error("Missing button in MenuButtonLibrary, guid: " + std::string(guid));
  return nullptr;
}

}  // namespace Kelbo
