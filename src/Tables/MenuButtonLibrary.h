#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Assets/Asset.h"

namespace Engine {
class Sprite;
}

namespace Kelbo {

// A button that a game can add to its menus. Rules hear of it as an event.
class MenuButtonData : public Engine::Asset {
 public:
  // Flags: the menus of a running game.
  enum Context { Pause = 1, GameEnd = 2 };
  static void Describe(Engine::Fields<MenuButtonData>& f);

  std::string title;
  std::string guid;
  std::string eventID;
  std::shared_ptr<Engine::Sprite> thumbnail;
  int contexts = Pause | GameEnd;
};

// All of them, for games to pick from.
class MenuButtonLibrary : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<MenuButtonLibrary>& f);

  std::vector<std::shared_ptr<MenuButtonData>> buttons;

  // Null, with an error in the log, for an unknown one.
  std::shared_ptr<MenuButtonData> GetButtonData(std::string_view guid) const;
};

}  // namespace Kelbo
