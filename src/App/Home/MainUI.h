#pragma once

#include <memory>
#include <vector>

#include "Engine/Math/Color.h"
#include "Engine/Scene/Component.h"
#include "Foundation/StatefulObject.h"

namespace Engine {
class Graphic;
}

// The pages of the home screens, and what remembers which one showed last.
namespace Kelbo {

class CurrentUser;
class MainUIPanelData;
class ObjectID;
class SimpleToggleStrip;
class ToggleStrip;
class UiAnimation;

class MainUIPage final : public Engine::Component {
 public:
  std::shared_ptr<ObjectID> id;
  Engine::Ref<UiAnimation> animation;  // optional

  void Show();
  // With an animation, the page is there until that ends.
  void Hide();
  void SetVisibility(bool visible);
  void SetVisibilityImmediate(bool visible);
};

// Tints what belongs to the tab bar: each page has a colour.
class MainTabBarColorControl final : public Engine::Component {
 public:
  std::vector<Engine::Color> colors;
  std::vector<Engine::Ref<Engine::Graphic>> graphics;

  void SetColorIndex(int index);
};

// The main pages and their tab bar.
class MainUI final : public Engine::Component {
 public:
  std::shared_ptr<ObjectID> pageId;  // its key in the memory
  std::vector<Engine::Ref<MainUIPage>> pages;
  Engine::Ref<SimpleToggleStrip> navigation;
  Engine::Ref<MainTabBarColorControl> colorControl;
  int startIndex = 0;

  void ShowPage(int index);
  // The page that showed last, once it is known who plays.
  void OnStart() override;

 private:
  Engine::Task<> ShowRemembered();

  SharedState<CurrentUser> _currentUser;
  SharedState<MainUIPanelData> _data;
};

// Pages within a page.
class MainUIPanel final : public Engine::Component {
 public:
  std::vector<Engine::Ref<MainUIPage>> pages;
  Engine::Ref<ToggleStrip> navigation;    // optional
  Engine::Ref<MainUIPage> panelPage;      // its id is the key in the memory
  std::shared_ptr<MainUIPanelData> data;  // optional
  int startIndex = 0;

  void ShowPage(int index) { ShowPage(index, false); }
  void ShowPageImmediate(int index) { ShowPage(index, true); }
  void ShowPage(int index, bool immediate);
  void ShowPage(const std::shared_ptr<ObjectID>& id);

  void OnStart() override;
};

}  // namespace Kelbo
