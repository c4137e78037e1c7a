/*
 * Declares a freely scrolling bar and a version of it with titles. ScrollTabBar handles the
 * selected index and the limits and calls two empty hooks on a loud selection; TextScrollTabBar
 * overrides them to raise events and recolour its tabs. Moving the content to a tab needs a
 * finished layout, since positions and limits come from it.
 */
#pragma once

#include "Engine/Core/Event.h"
#include "Engine/Math/Color.h"
#include "Widgets/SelectableBar.h"

namespace Engine {
class Label;
class Template;
class Ui;
}  // namespace Engine

namespace Kelbo {

// Scrolls freely and selects what is tapped.
class ScrollTabBar : public SelectableBar {
 public:
  // Shown while not everything fits.
  Engine::Ref<Engine::SceneObject> scrollIndicator;

  // Null while the list is empty.
  SelectableBarElement* SelectedElement() const { return At(_selectedElementIndex); }
  // The index is clamped, and an empty list is left as it is. Without forceSelect, a tab already
  // selected raises no events again.
  void SelectElementAt(int index, bool fireEvents, bool moveContentToElement, bool forceSelect);
  // The content's x is largest at its start, hence the right limit.
  void MoveContentToStart() { SetContentX(_rightMovementLimit); }
  void MoveContentToEnd() { SetContentX(_leftMovementLimit); }

  virtual void FireOnElementSelected(int) {}
  virtual void FireOnElementDeselected(int) {}

 protected:
  void PlaceAnchors(Engine::RectTransform& element) const override;
  void UpdateMovementLimits() override;
  void OnElementClicked(int index) override;
  void Settle(float seconds) override;
  // Wakes OnLateUpdate, which pulls the content back if it now lies outside the new limits.
  void OnViewportResized() override { _editRequired = true; }

 private:
  void Choose(int index, bool isLoud);
};

class ScrollTabBarTextElement final : public SelectableBarElement {
 public:
  Engine::Ref<Engine::Label> elementText;
  Engine::Ref<Engine::SceneObject> selectionLine;
  Engine::Vector2 elementScale{1, 1}, elementSizeOffset;
  Engine::Color selectedColor, deselectedColor;

  const std::string& Title() const;
  void SetTitle(const std::string& title);

  void OnSelected() override { Show(selectedColor, true); }
  void OnDeselected() override { Show(deselectedColor, false); }
  // Runs once per tab, at its first layout, so that it starts out with the unselected look.
  void OnInitializeElement() override { OnDeselected(); }
  // Never narrower than it was.
  Engine::Vector2 PreferredSize() const override;
  Engine::Vector2 PreferredScale() const override { return elementScale; }

 private:
  void Show(const Engine::Color& color, bool hasLine);
};

class TextScrollTabBar final : public ScrollTabBar {
 public:
  std::shared_ptr<Engine::Template> element;
  // The tab and its title.
  Engine::Event<int, const std::string&> onElementSelectedEvent, onElementDeselectedEvent;

  // A row of tabs in the common look.
  static TextScrollTabBar& AddTo(const Engine::Ui& parent);

  // With events, the first tab is selected.
  void Populate(const std::vector<std::string>& titles, bool fireEvents);
  ScrollTabBarTextElement& CreateScrollElement(const std::string& title);
  // Hides the base's version, which isn't virtual: through a ScrollTabBar the plain element comes
  // back.
  ScrollTabBarTextElement* SelectedElement() const { return TextAt(SelectedIndex()); }

  void FireOnElementSelected(int index) override;
  void FireOnElementDeselected(int index) override;

 private:
  ScrollTabBarTextElement* TextAt(int index) const;
};

}  // namespace Kelbo
