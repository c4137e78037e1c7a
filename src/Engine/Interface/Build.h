#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Interface/Button.h"
#include "Engine/Interface/Canvas.h"
#include "Engine/Interface/Dropdown.h"
#include "Engine/Interface/Icon.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/InterfaceTheme.h"
#include "Engine/Interface/Joystick.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/OpacityGroup.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Interface/ScrollView.h"
#include "Engine/Interface/Slider.h"
#include "Engine/Interface/TextField.h"
#include "Engine/Interface/Toggle.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {

class Scene;

// Primary is the next step: one of a kind on each screen. Play starts a game.
enum class ButtonLook : uint8_t { Normal, Primary, Quiet, Danger, Play };

// An element that is being built, in the theme's look. What is added to a row,
// column or grid is laid out there; in a plain element, panels fill it and
// controls stand in its middle.
//
//   Ui page = Ui::Screen(scene, "Welcome").AddColumn().Padding(24);
//   page.AddHeading("Hello");
//   TextField& name = page.AddInput("Your name");
//   page.AddButton("Start", [&] { Start(name.Text()); }, ButtonLook::Primary);
//   Ui(name).Width(240);
class Ui {
 public:
  explicit Ui(SceneObject& object);
  explicit Ui(const Component& component) : Ui(component.Object()) {}
  // A new overlay canvas with the theme's scaling. Higher orders stand in front.
  static Ui Screen(Scene& scene, std::string name, int order = 0);
  static Ui Screen(SceneObject& parent, std::string name, int order = 0);

  SceneObject& Object() const { return *_object; }
  RectTransform& Element() const { return RectTransform::GetOrAdd(*_object); }
  operator SceneObject&() const { return *_object; }
  template <class T>
  T& Get() const {
    return _object->GetOrAdd<T>();
  }

  // Containers. Each of them can have a background.
  Ui AddPanel(std::string name = "Panel") const;
  Ui AddRow() const;
  Ui AddColumn() const;
  // 0 columns: as many cells as fit.
  Ui AddGrid(const Vector2& cellSize, int columns = 0) const;
  // A column on a raised, rounded surface.
  Ui AddCard() const;
  // These are what scrolls; `GetScrollView` gives the view around it.
  Ui AddScrollColumn() const;
  Ui AddScrollRow() const;
  ScrollView& GetScrollView() const;
  // Shades all that lies behind and blocks it; gives the card in the middle, whose
  // parent is the whole dialog.
  Ui AddDialog(float width = 340) const;
  // Takes what room is left over.
  Ui AddSpace() const;
  void AddLine() const;

  Label& AddText(std::string text) const;
  Label& AddSmallText(std::string text) const;
  Label& AddTitle(std::string text) const;
  Label& AddHeading(std::string text) const;
  RichLabel& AddRichText(std::string text) const;
  Image& AddImage(std::shared_ptr<Sprite> sprite, const Vector2& size) const;
  Icon& AddIcon(std::string_view name) const;
  // Its fill amount is the progress.
  Image& AddProgress(float amount = 0) const;

  // A handler lives as long as its control. For one that belongs to something
  // else, add it to the control's event with its owner.
  using Action = std::function<void()>;
  Button& AddButton(std::string text, Action onClick = {}, ButtonLook look = ButtonLook::Normal) const;
  // The same with a picture before the word.
  Button& AddButton(std::string_view icon, std::string text, Action onClick,
                    ButtonLook look = ButtonLook::Normal) const;
  Button& AddIconButton(std::string_view icon, Action onClick = {},
                        ButtonLook look = ButtonLook::Quiet) const;
  // Fills itself: a row that can be tapped.
  Ui AddRowButton(Action onClick = {}) const;
  Toggle& AddSwitch(std::string text, bool on = false, std::function<void(bool)> onChanged = {}) const;
  Toggle& AddCheckbox(std::string text, bool on = false, std::function<void(bool)> onChanged = {}) const;
  // A button that stays down; in a group one of several.
  Toggle& AddTab(std::string text, ToggleGroup* group, std::function<void(bool)> onChanged = {}) const;
  Slider& AddSlider(float min, float max, float value, std::function<void(float)> onChanged = {}) const;
  TextField& AddInput(std::string placeholder, std::function<void(const std::string&)> onChanged = {}) const;
  TextField& AddPassword(std::string placeholder) const;
  TextField& AddTextArea(std::string placeholder, float height = 120) const;
  Dropdown& AddDropdown(std::vector<std::string> options, int index = -1,
                        std::function<void(int)> onChanged = {}) const;
  Joystick& AddJoystick(float diameter = 140) const;

  // In a group: sizes to wish for. Elsewhere: the sizes themselves.
  Ui Width(float width) const;
  Ui Height(float height) const;
  Ui Size(float width, float height) const { return Width(width).Height(height); }
  // Takes a share of what is left over along the row or column, and nothing else.
  Ui Grow(float share = 1) const;
  // Leaves the group's layout, or was never in one.
  Ui Fill(const Margins& margins = {}) const;
  // That point of the element lies on the same point of its parent, but for an
  // offset: {0, 1} is the top left corner.
  Ui At(const Vector2& corner, const Vector2& offset = {}) const;

  // Of rows, columns and grids.
  Ui Padding(const Margins& padding) const;
  Ui Spacing(float spacing) const;
  Ui Aligned(Align along, Align across = Align::Center) const;
  // As large as its contents, upwards or both ways.
  Ui FitContents(bool horizontal = false, bool vertical = true) const;

  Ui Background(const Color& color, float radius = 0) const;
  // A soft shadow, as if the element were so high above what lies behind.
  Ui Floating(float height = 12) const;
  Ui Named(std::string name) const;
  Ui Hidden(bool hidden = true) const;

 private:
  static Ui MakeScreen(SceneObject& root, int order);
  Ui Add(std::string name) const;
  // A row of a control's height, with something that catches touches.
  Ui AddControl(std::string name, float height) const;
  Ui AddFrame(std::string name) const;
  // A button without contents.
  Ui AddFace(ButtonLook look, Action onClick) const;
  Ui AddLook(const Color& color, float radius, const Color& border) const;
  TextField& AddField(std::string placeholder, float height, bool isMultiline) const;
  Ui AddScroll(bool vertical) const;
  Ui Middle(float width, float height) const;

  SceneObject* _object;
};

}  // namespace Engine
