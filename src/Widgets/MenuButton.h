#pragma once

#include <memory>
#include <string>

#include "Engine/Core/Event.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class Image;
class Label;
class Toggle;
}  // namespace Engine

namespace Kelbo {

class MenuButtonData;

// A button that a game has added to its menus.
class MenuButton final : public Engine::Component {
 public:
  Engine::Ref<Engine::Label> label;
  Engine::Ref<Engine::Image> icon;
  // The event that rules hear of.
  Engine::Event<const std::string&> onClicked;

  void Initialize(std::shared_ptr<const MenuButtonData> data);
  void Click();
  // Shows it in the menus that it is made for: flags of `MenuButtonData::Context`.
  void ApplyContext(int context);

 private:
  std::shared_ptr<const MenuButtonData> _data;
};

// The switch that adds it to a game, or takes it away.
class MenuButtonOption final : public Engine::Component {
 public:
  Engine::Ref<Engine::Toggle> toggle;
  Engine::Ref<Engine::Label> label;
  // The button's GUID, and whether it is chosen.
  Engine::Event<const std::string&, bool> onToggled;

  void Initialize(std::shared_ptr<const MenuButtonData> data, bool isSelected);
  void Toggle(bool isOn);

 private:
  std::shared_ptr<const MenuButtonData> _data;
};

}  // namespace Kelbo
