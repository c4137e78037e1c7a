#pragma once

#include <string>
#include <vector>

#include "Engine/Scene/Component.h"

// They fill a carousel with words and log what is chosen, for trying one out.
namespace Kelbo {

class TextScrollSnap;
class TextScrollTabBar;

class TestScrollSnap final : public Engine::Component {
 public:
  Engine::Ref<TextScrollSnap> scrollSnap;
  std::vector<std::string> items;
  bool populatesOnStart = true;

  void Populate();
  void AppendItem();
  void OnStart() override;
};

class TestScrollTabBar final : public Engine::Component {
 public:
  Engine::Ref<TextScrollTabBar> tabBar;
  std::vector<std::string> items;

  void OnStart() override;
};

}  // namespace Kelbo
