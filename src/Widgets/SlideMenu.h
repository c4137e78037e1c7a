#pragma once

#include <functional>
#include <string>
#include <vector>

#include "Engine/Assets/Asset.h"
#include "Engine/Core/Event.h"
#include "Engine/Core/Routine.h"
#include "Engine/Math/Color.h"
#include "Engine/Math/Curve.h"
#include "Engine/Math/Vector2.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class Button;
class Image;
class Label;
class RectTransform;
class ScrollView;
class Template;
class Ui;
}  // namespace Engine

namespace Kelbo {

class SlideMenuElement;
class TextScrollTabBar;

// Slides up from below with tabs over a list, and goes again with a choice.
class SlideMenu final : public Engine::Component {
 public:
  struct SlideMenuElementData {
    static void Describe(Engine::Fields<SlideMenuElementData>& f);
    Engine::Color iconBackgroundColor;
    std::string title, description;
    std::string iconText;
    int index = 0;  // the caller's own
    int categoryIndex = 0;
  };
  struct TabData {
    std::string label;
    std::vector<SlideMenuElementData> elements;
  };
  struct CategorizedData {
    std::string commonLabel;  // of the first tab, which has them all
    std::vector<std::string> categoryLabels;
    std::vector<SlideMenuElementData> elements;
  };

  Engine::Ref<Engine::ScrollView> scrollRect;
  std::shared_ptr<Engine::Template> elementTemplate;
  Engine::Ref<Engine::RectTransform> rootObject;  // active while the menu is open
  Engine::Ref<Engine::RectTransform> selfRectTransform;
  Engine::Ref<TextScrollTabBar> tabBar;
  Engine::Curve showCurve = Engine::Curve({{0, 0, 2, 2}, {1, 1, 0, 0}});
  Engine::Curve hideCurve = Engine::Curve({{0, 0, 0, 0}, {1, 1, 2, 2}});
  float animTime = 0.2f;

  // For one opening: closing drops all listeners.
  Engine::Event<const SlideMenuElementData&> onElementClickedEvent;

  // A closed menu over the whole screen.
  static SlideMenu& AddTo(const Engine::Ui& screen);

  void ShowMenu(std::vector<TabData> tabs);
  // One tab for each category that occurs; category 0 has none of its own.
  void ShowMenu(const CategorizedData& data);
  void OnTabSelected(int index);
  void OnElementClicked(const SlideMenuElementData& data);
  void Hide();
  bool IsShown() const { return _menuShown; }

  void OnCreated() override;
  void OnEnabled() override;

 private:
  void Show();
  void FitScreen();
  void OnMenuHidden();
  SlideMenuElement& CreateElement(const SlideMenuElementData& data);
  void ClearElements();
  Engine::Vector2 HidePosition() const;

  std::vector<TabData> _tabData;
  Engine::Routine _movement;
  bool _menuShown = false;
};

// One row of it.
class SlideMenuElement final : public Engine::Component {
 public:
  Engine::Ref<Engine::Image> iconBackground;
  Engine::Ref<Engine::Label> iconText, titleText, descriptionText;
  Engine::Ref<Engine::Button> button;

  void SetData(const SlideMenu::SlideMenuElementData& data);
  void SetAction(std::function<void()> action);
};

// Entries of such a menu, as a designer lists them.
class TextActionsSO final : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<TextActionsSO>& f);
  std::vector<SlideMenu::SlideMenuElementData> textActions;
};

}  // namespace Kelbo
