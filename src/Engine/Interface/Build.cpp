/*
 * Builds interface elements out of scene objects and components, styled from the shared
 * `InterfaceTheme`. A `Ui` is a light handle with a pointer to one object, so its methods are
 * const although they change that object, and most return a handle for chaining. Adding methods
 * create a child, put components on it and return the child's handle or the component that the
 * caller will want to set. Containers, texts and controls all rest on the place and size methods
 * at the end. Order matters in a chain: `Padding`, `Spacing` and `Aligned` need a layout group
 * that is already there, and later calls override what earlier ones set.
 */
#include "Engine/Interface/Build.h"

#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Interface/Mask.h"
#include "Engine/Interface/PressEffect.h"
#include "Engine/Scene/Scene.h"

namespace Engine {
namespace {

const InterfaceTheme& Look() { return InterfaceTheme::Get(); }

Label& AddLabelTo(const Ui& element, std::string text, float size, const Color& color) {
  Label& label = element.Object().AddComponent<Label>();
  label.color = color;
  label.SetSize(size);
  label.SetText(std::move(text));
  return label;
}

// Buttons and the like: one line, in the middle.
Label& AddCaption(const Ui& control, std::string text, const Color& color) {
  Label& label = control.AddText(std::move(text));
  // Changes a copy of the style and puts it back, so that what `AddText` set, such as the size, is
  // kept.
  LabelStyle style = label.Style();
  style.maxLines = 1;
  style.align = TextAlign::Center;
  label.SetStyle(style);
  label.color = color;
  return label;
}

// Of words that can be tapped. On dark surfaces the accent alone is hard to read.
Color QuietTone() {
  const Color& ground = Look().surface;
  // 1.5 is half of what three full channels add up to. A surface of 0.2, 0.2, 0.3 sums to 0.7 and
  // counts as dark, so the tone moves halfway towards `onAccent`.
  const bool isDark = ground.r + ground.g + ground.b < 1.5f;
  return isDark ? Color::Lerp(Look().accent, Look().onAccent, 0.5f) : Color(Look().accent);
}

// What stands on a button.
Color ToneOn(ButtonLook look, const Color& quiet) {
  // A quiet button has no ground of its own, so the caller chooses: `AddButton` passes
  // `QuietTone`, `AddIconButton` the plain text colour. A normal one stands on the surface colour,
  // the others on a strong colour that needs `onAccent`.
  if (look == ButtonLook::Quiet) return quiet;
  return look == ButtonLook::Normal ? Look().text : Look().onAccent;
}

}  // namespace

Ui::Ui(SceneObject& object) : _object(&object) {}

// The common end of both `Screen` methods, which differ only in whether the object is created in
// the scene or under a parent.
Ui Ui::MakeScreen(SceneObject& root, int order) {
  root.AddComponent<RectTransform>();
  root.AddComponentWith<Canvas>([&](Canvas& canvas) { canvas.sortingOrder = order; });
  return Ui(root);
}

Ui Ui::Screen(Scene& scene, std::string name, int order) {
  return MakeScreen(scene.Create(std::move(name)), order);
}

Ui Ui::Screen(SceneObject& parent, std::string name, int order) {
  return MakeScreen(parent.AddChild(std::move(name)), order);
}

// --- Containers

Ui Ui::Add(std::string name) const {
  Ui child(_object->AddChild(std::move(name)));
  child.Element();
  return child;
}

Ui Ui::AddPanel(std::string name) const {
  Ui panel = Add(std::move(name));
  // In a layout group the group gives the place; elsewhere the panel stretches over its parent. It
  // is the parent that is asked, not the new panel.
  if (!_object->GetComponent<LayoutGroup>()) panel.Element().Fill();
  return panel;
}

Ui Ui::AddRow() const {
  Ui row = AddPanel("Row");
  // Must come before `Spacing`, which requires a layout group. The same holds for the column and
  // the grid.
  row.Get<RowLayout>();
  return row.Spacing(Look().spacing);
}

Ui Ui::AddColumn() const {
  Ui column = AddPanel("Column");
  column.Get<ColumnLayout>();
  return column.Spacing(Look().spacing);
}

Ui Ui::AddGrid(const Vector2& cellSize, int columns) const {
  Ui grid = AddPanel("Grid");
  GridLayout& layout = grid.Get<GridLayout>();
  layout.cellSize = cellSize;
  layout.columns = columns;
  return grid.Spacing(Look().spacing);
}

Ui Ui::AddCard() const {
  Ui card =
      AddColumn().Padding(Look().padding).Background(Look().surface, Look().surfaceRadius).Named("Card");
  return card.Floating(6);
}

// Makes a masked view with a longer strip of content inside, and returns the content rather than
// the view, so that what the caller adds is scrolled. `GetScrollView` leads from there back to the
// view.
Ui Ui::AddScroll(bool vertical) const {
  Ui view = AddPanel("Scroll view").Background(Color::Clear);
  view.Get<Mask>();
  LayoutElement& size = view.Get<LayoutElement>();
  // Along the scrolling axis the view wishes for no length and takes a share of the room that is
  // left, instead of growing with its contents. A vertical one keeps at least 60, so it does not
  // vanish in a tight column.
  if (vertical) {
    size.min = {0, 60};
    size.preferred.y = 0;
    size.flexible = {1, 1};
  } else {
    size.min.x = size.preferred.x = 0;
    size.flexible.x = 1;
  }

  Ui content = view.Add("Content");
  RectTransform& rect = content.Element();
  // Pinned to the top edge at full width, or to the left edge at full height. With the pivot on
  // that same edge, the content grows downwards or to the right as things are added.
  rect.SetAnchors({0, vertical ? 1.0f : 0.0f}, {vertical ? 1.0f : 0.0f, 1});
  rect.SetPivot(vertical ? Vector2(0.5f, 1) : Vector2(0, 0.5f));
  // Between stretched anchors a zero delta means exactly as wide, or as high, as the view.
  rect.SetSizeDelta({});
  rect.SetAnchoredPosition({});
  if (vertical)
    content.Get<ColumnLayout>();
  else
    content.Get<RowLayout>();
  // Fitted only along the scrolling axis; across it the anchors decide.
  content.Spacing(Look().spacing).FitContents(!vertical, vertical);

  ScrollView& scroll = view.Get<ScrollView>();
  scroll.content = &rect;
  scroll.vertical = vertical;
  scroll.horizontal = !vertical;
  if (!vertical) return content;
  Ui bar = view.Add("Bar").Background(Color(Look().mutedText).WithAlpha(0.35f), 2);
  // Else the bar would take touches meant for what lies beneath it.
  bar.Get<Image>().catchesPointers = false;
  RectTransform& place = bar.Element();
  // Along the right edge: 4 wide, 1 away from the edge, and 4 shorter than the view, which leaves
  // 2 free at each end.
  place.SetAnchors({1, 0}, {1, 1});
  place.SetPivot({1, 0.5f});
  place.SetSizeDelta({4, -4});
  place.SetAnchoredPosition({-1, 0});
  scroll.verticalBar = &place;
  return content;
}

Ui Ui::AddScrollColumn() const { return AddScroll(true); }
Ui Ui::AddScrollRow() const { return AddScroll(false); }

// Meant for any element inside a scroll view, not only its content; throws if no parent has one.
ScrollView& Ui::GetScrollView() const {
  if (auto* view = _object->GetInParents<ScrollView>()) return *view;
  throw MissingObjectError("\"" + _object->name + "\" is in no scroll view.");
}

Ui Ui::AddDialog(float width) const {
  // `Fill` takes the shade out of any layout group, so it covers the parent even if that is a row
  // or column.
  Ui shade = Add("Dialog").Fill().Background(Look().shade);
  Ui card = shade.AddCard();
  // Undoes the stretching that `AddCard` got from the plain shade and replaces its shadow of
  // height 6. `Middle` gets no height, so it sets only the width. The card is returned, so
  // contents land on it and not on the shade.
  return card.Floating(24).Middle(width, 0).FitContents();
}

Ui Ui::AddSpace() const {
  Ui space = Add("Space");
  // Wishes for nothing itself, so that it only takes up room that is left over.
  space.Get<LayoutElement>().preferred = {0, 0};
  return space.Grow();
}

void Ui::AddLine() const { Add("Line").Background(Look().line).Height(1); }

// --- Texts and pictures

Label& Ui::AddText(std::string text) const {
  return AddLabelTo(AddPanel("Text"), std::move(text), Look().bodyText, Look().text);
}

Label& Ui::AddSmallText(std::string text) const {
  return AddLabelTo(AddPanel("Small text"), std::move(text), Look().smallText, Look().mutedText);
}

Label& Ui::AddTitle(std::string text) const {
  Label& label = AddLabelTo(AddPanel("Title"), std::move(text), Look().titleText, Look().text);
  label.SetBold(true);
  return label;
}

Label& Ui::AddHeading(std::string text) const {
  Label& label = AddLabelTo(AddPanel("Heading"), std::move(text), Look().headingText, Look().text);
  label.SetBold(true);
  return label;
}

RichLabel& Ui::AddRichText(std::string text) const {
  RichLabel& label = AddPanel("Text").Get<RichLabel>();
  label.color = Look().text;
  label.SetSize(Look().bodyText);
  label.SetText(std::move(text));
  return label;
}

Image& Ui::AddImage(std::shared_ptr<Sprite> sprite, const Vector2& size) const {
  Image& image = Add("Image").Size(size.x, size.y).Get<Image>();
  image.sprite = std::move(sprite);
  image.keepsAspect = true;
  return image;
}

// The size is set twice: on the element for its place, and on the icon for the drawing. A caller
// can change the second alone, as `AddCheckbox` does.
Icon& Ui::AddIcon(std::string_view name) const {
  Ui element = Add("Icon").Size(Look().iconSize, Look().iconSize);
  Icon& icon = element.Get<Icon>();
  icon.Show(name);
  icon.size = Look().iconSize;
  icon.color = Look().text;
  return icon;
}

// Returns the fill and not the bar, so that the caller can change `fillAmount` later. The fill
// spans the whole bar, and the amount decides how much of it shows: 0.25 is a quarter.
Image& Ui::AddProgress(float amount) const {
  Ui bar = Add("Progress").Height(10).Background(Look().line, 5);
  Image& fill = bar.AddPanel("Fill").Background(Look().accent, 5).Get<Image>();
  fill.kind = ImageKind::Filled;
  fill.fillAmount = amount;
  return fill;
}

// --- Controls

// Of this size in the middle of a plain parent; in a group it wishes for it.
Ui Ui::Middle(float width, float height) const {
  RectTransform& rect = Element();
  rect.SetAnchors({0.5f, 0.5f});
  rect.SetAnchoredPosition({});
  // Zero leaves that direction as it is, which `AddDialog` makes use of.
  if (width > 0) Width(width);
  if (height > 0) Height(height);
  return *this;
}

// The common base of buttons, switches, checkboxes and tabs: a clear, rounded ground with its
// contents in a row, fitted around them. Callers colour the ground or lay looks over it.
Ui Ui::AddControl(std::string name, float height) const {
  Ui control = Add(std::move(name)).Background(Color::Clear, Look().radius);
  control.Get<RowLayout>();
  return control.Spacing(Look().spacing / 1.5f).Height(height).FitContents(true, true);
}

// Gives the button without its contents; the callers add icon and caption in a matching tone.
Ui Ui::AddFace(ButtonLook look, Action onClick) const {
  Ui face = AddControl("Button", Look().controlHeight).Aligned(Align::Center);
  face.Get<PressEffect>();
  Button& button = face.Get<Button>();
  if (onClick) button.onClick.Add(std::move(onClick));
  // Leaves before the shadow is added, so a quiet button keeps the clear ground of `AddControl`
  // and has no lip.
  if (look == ButtonLook::Quiet) return face;
  Image& back = face.Get<Image>();
  Shadow& lip = face.Get<Shadow>();
  // Straight down, so that it shows as an edge below the button.
  lip.offset = {0, -Look().lip};
  if (look == ButtonLook::Normal) {
    back.color = Look().surface;
    back.borderColor = lip.color = Look().line;
    back.borderWidth = Look().lineWidth;
    return face;
  }
  // Whatever is neither danger nor play gets the accent.
  back.color = look == ButtonLook::Danger ? Look().danger
               : look == ButtonLook::Play ? Look().play
                                          : Look().accent;
  // A quarter of the way to black: a channel of 0.8 becomes 0.6.
  lip.color = Color::Lerp(back.color, Color::Black, 0.25f);
  return face;
}

Button& Ui::AddButton(std::string text, Action onClick, ButtonLook look) const {
  return AddButton("", std::move(text), std::move(onClick), look);
}

Button& Ui::AddButton(std::string_view icon, std::string text, Action onClick, ButtonLook look) const {
  const Ui face = AddFace(look, std::move(onClick)).Padding({Look().padding, 0});
  const Color tone = ToneOn(look, QuietTone());
  if (!icon.empty()) face.AddIcon(icon).color = tone;
  AddCaption(face, std::move(text), tone).SetBold(true);
  return face.Get<Button>();
}

Button& Ui::AddIconButton(std::string_view icon, Action onClick, ButtonLook look) const {
  // As wide as it is high, whatever the size of the icon.
  const Ui face = AddFace(look, std::move(onClick)).Size(Look().controlHeight, Look().controlHeight);
  face.AddIcon(icon).color = ToneOn(look, Look().text);
  return face.Get<Button>();
}

Ui Ui::AddRowButton(Action onClick) const {
  Ui control = AddControl("Row button", Look().controlHeight).Padding({Look().spacing, 0});
  // The button is put on even without an action, so that the row can be pressed and the caller can
  // add one later.
  if (onClick)
    control.Get<Button>().onClick.Add(std::move(onClick));
  else
    control.Get<Button>();
  return control;
}

// Something behind the contents of a control.
Ui Ui::AddLook(const Color& color, float radius, const Color& border) const {
  // `Fill` makes a layout group ignore it, so it takes no place in the control's row. Add it
  // before the contents that it should lie behind.
  Ui look = Add("Look").Fill().Background(color, radius);
  Image& image = look.Get<Image>();
  // Presses must reach the control itself.
  image.catchesPointers = false;
  image.borderColor = border;
  // A clear border has alpha 0 and so gets no width either.
  image.borderWidth = border.a > 0 ? Look().lineWidth : 0;
  return look;
}

// The words beside a switch may need several lines; the switch itself never gives way.
static void AddWords(const Ui& control, std::string text, const Ui& shown) {
  LayoutElement &element = control.Get<LayoutElement>(), &fixed = shown.Get<LayoutElement>();
  // The fixed height becomes the least height, and -1 withdraws the wish, so the control can grow
  // with wrapped words. A height of 44 turns into a minimum of 44 with no preference.
  element.min.y = std::exchange(element.preferred.y, -1.0f);
  // With its minimum at its preferred size, the switch or box is not squeezed when long words need
  // room.
  fixed.min = fixed.preferred;
  if (!text.empty()) Ui(control.AddText(std::move(text))).Get<LayoutElement>().flexible.x = 1;
}

Toggle& Ui::AddSwitch(std::string text, bool on, std::function<void(bool)> onChanged) const {
  Ui control = AddControl("Switch", Look().controlHeight);
  Ui track = control.Add("Track").Size(48, 28);
  AddWords(control, std::move(text), track);
  // The track was added before the words and has to move behind them, to the right. A checkbox
  // leaves its box in front.
  track.Object().SetSiblingIndex(1);
  Toggle& toggle = control.Get<Toggle>();
  // Draws one whole state, track and knob. A side of 0 puts the knob at the left end, 1 at the
  // right. At 22 in a track 28 high it has 3 free above and below, and the offset of 3 leaves the
  // same at the end.
  auto addLook = [&](const Color& color, float side) {
    Ui look = track.AddLook(color, 14, Color::Clear);
    look.Add("Knob")
        .Background(Look().surface, 11)
        .Size(22, 22)
        .At({side, 0.5f}, {side > 0 ? -3.0f : 3.0f, 0});
    return look;
  };
  toggle.offLook = &addLook(Color::Lerp(Look().line, Look().mutedText, 0.35f), 0).Object();
  toggle.onLook = &addLook(Look().accent, 1).Object();
  // Only now are both looks there for `ShowValue` to choose from. The listener is added last, so
  // it does not hear of the starting value.
  toggle.SetOnSilently(on);
  toggle.ShowValue();
  if (onChanged) toggle.onChanged.Add(std::move(onChanged));
  return toggle;
}

Toggle& Ui::AddCheckbox(std::string text, bool on, std::function<void(bool)> onChanged) const {
  Ui control = AddControl("Checkbox", Look().controlHeight);
  Ui box = control.Add("Box").Size(24, 24);
  // Comes after the box, so the words stand to its right.
  AddWords(control, std::move(text), box);
  Toggle& toggle = control.Get<Toggle>();
  toggle.offLook = &box.AddLook(Look().surface, 7, Look().mutedText).Object();
  Ui checked = box.AddLook(Look().accent, 7, Color::Clear);
  Icon& check = checked.AddIcon("check");
  check.color = Look().onAccent;
  check.size = 18;
  // The check mark is a child of this look, so both appear and vanish together.
  toggle.onLook = &checked.Object();
  toggle.SetOnSilently(on);
  toggle.ShowValue();
  if (onChanged) toggle.onChanged.Add(std::move(onChanged));
  return toggle;
}

Toggle& Ui::AddTab(std::string text, ToggleGroup* group, std::function<void(bool)> onChanged) const {
  Ui control = AddControl("Tab", Look().controlHeight).Padding({12, 0}).Aligned(Align::Center);
  Toggle& toggle = control.Get<Toggle>();
  // Half the height, for fully round ends.
  const float radius = Look().controlHeight / 2;
  // Both looks come before the caption, so that they lie behind it.
  toggle.offLook = &control.AddLook(Look().surface, radius, Look().line).Object();
  const Ui chosen = control.AddLook(Look().paleAccent, radius, Look().accent);
  // Replaces the theme's line width that `AddLook` has set, to make the chosen tab stand out.
  chosen.Get<Image>().borderWidth = 2.5f;
  toggle.onLook = &chosen.Object();
  AddCaption(control, std::move(text), Look().text).SetBold(true);
  toggle.SetGroup(group);
  // Takes no starting value, unlike the switch; this shows what the toggle holds once it is in its
  // group.
  toggle.ShowValue();
  if (onChanged) toggle.onChanged.Add(std::move(onChanged));
  return toggle;
}

Slider& Ui::AddSlider(float min, float max, float value, std::function<void(float)> onChanged) const {
  Ui control = Add("Slider").Background(Color::Clear).Middle(200, Look().controlHeight);
  // In a group it is as wide as there is room.
  control.Get<LayoutElement>().flexible.x = 1;
  // 12 is half the knob, so at either end of the track the knob still lies within the control.
  Ui track = control.Add("Track").Fill({12, 0});
  Ui line = track.Add("Line").Fill().Background(Look().line, 3);
  RectTransform& bar = line.Element();
  // Replaces the stretched height by a strip 6 high in the middle; the width still follows the
  // track.
  bar.SetAnchors({0, 0.5f}, {1, 0.5f});
  bar.SetSizeDelta({0, 6});
  Ui fill = line.AddPanel("Fill").Background(Look().accent, 3);
  Ui knob = track.Add("Knob").Background(Look().surface, 12);
  knob.Element().SetSize({24, 24});
  knob.Get<Image>().borderWidth = 2.5f;
  knob.Get<Image>().borderColor = Look().accent;

  Slider& slider = control.Get<Slider>();
  slider.fill = &fill.Element();
  slider.handle = &knob.Element();
  // The range comes before the value that belongs in it, and the listener after both, so that
  // building the slider does not call it.
  slider.SetRange(min, max);
  slider.SetValueSilently(value);
  slider.ShowValue();
  if (onChanged) slider.onChanged.Add(std::move(onChanged));
  return slider;
}

// The outlined box shared by text fields and dropdowns. It wishes for a width of 240, but in a
// group also takes a share of the room left over.
Ui Ui::AddFrame(std::string name) const {
  Ui frame = Add(std::move(name)).Background(Look().field, Look().radius).Middle(240, Look().controlHeight);
  frame.Get<LayoutElement>().flexible.x = 1;
  frame.Get<Image>().borderWidth = Look().lineWidth;
  frame.Get<Image>().borderColor = Look().line;
  return frame;
}

// Stacks, from back to front, the frame, the border for the focus, and a masked window with the
// hint and the typed text. The height given here overrides the one from `AddFrame`.
TextField& Ui::AddField(std::string placeholder, float height, bool isMultiline) const {
  Ui frame = AddFrame("Input").Height(height);
  TextField& field = frame.Get<TextField>();
  field.isMultiline = isMultiline;
  field.focusLook = &frame.AddLook(Color::Clear, Look().radius, Look().accent).Object();
  // A single line is centred and needs little room above and below; several lines start at the top
  // and get the full spacing there.
  Ui window = frame.AddPanel("Window").Fill({Look().spacing, isMultiline ? Look().spacing : 2});
  window.Get<Mask>();

  // Used for hint and text alike, so that typed words appear exactly where the hint stood. It
  // replaces the whole style of each label, which is why the size is set here again.
  LabelStyle style;
  style.size = Look().bodyText;
  style.wraps = isMultiline;
  style.verticalAlign = isMultiline ? VerticalAlign::Top : VerticalAlign::Middle;
  Label& hint = window.AddText(std::move(placeholder));
  hint.SetStyle(style);
  hint.color = Look().mutedText;
  // The window has no layout group, so this panel fills it just as the hint does, one over the
  // other. Caret and label share one object and thus one rectangle.
  Ui text = window.AddPanel("Text");
  TextCaret& caret = text.Get<TextCaret>();
  caret.field = &field;
  caret.color = Look().accent;
  caret.selectionColor = Color(Look().accent).WithAlpha(0.25f);
  Label& label = AddLabelTo(text, "", Look().bodyText, Look().text);
  label.SetStyle(style);
  field.placeholder = &hint.Object();
  field.label = &label;
  // Comes after the field knows its label, hint and number of lines. `AddPassword` calls it again
  // to replace the kind.
  field.SetContent(TextContent::Standard);
  return field;
}

TextField& Ui::AddInput(std::string placeholder, std::function<void(const std::string&)> onChanged) const {
  TextField& field = AddField(std::move(placeholder), Look().controlHeight, false);
  if (onChanged) field.onChanged.Add(std::move(onChanged));
  return field;
}

TextField& Ui::AddPassword(std::string placeholder) const {
  TextField& field = AddInput(std::move(placeholder));
  field.SetContent(TextContent::Password);
  return field;
}

TextField& Ui::AddTextArea(std::string placeholder, float height) const {
  return AddField(std::move(placeholder), height, true);
}

Dropdown& Ui::AddDropdown(std::vector<std::string> options, int index,
                          std::function<void(int)> onChanged) const {
  Ui frame = AddFrame("Dropdown");
  frame.Get<RowLayout>();
  frame.Padding({Look().spacing, 0}).Spacing(Look().spacing);
  Label& label = frame.AddText("");
  // Takes the free width and so pushes the arrow to the right end.
  Ui(label).Grow();
  frame.AddIcon("down").color = Look().mutedText;
  Dropdown& dropdown = frame.Get<Dropdown>();
  // Set before the options and the index, so the label is there when these arrive.
  dropdown.label = &label;
  dropdown.SetOptions(std::move(options));
  dropdown.SetIndexSilently(index);
  if (onChanged) dropdown.onChanged.Add(std::move(onChanged));
  return dropdown;
}

Joystick& Ui::AddJoystick(float diameter) const {
  Ui control = Add("Joystick")
                   .Background(Color(Look().text).WithAlpha(0.12f), diameter / 2)
                   .Middle(diameter, diameter);
  Ui handle = control.Add("Handle").Background(Color(Look().accent).WithAlpha(0.85f), diameter / 2);
  // A diameter of 200 gives a handle of 84.
  handle.Element().SetSize(Vector2::One * (diameter * 0.42f));
  Joystick& joystick = control.Get<Joystick>();
  joystick.handle = &handle.Element();
  return joystick;
}

// --- Place and size

Ui Ui::Width(float width) const {
  // Sets both the wish that a layout group reads and the rectangle itself, so it works in a group
  // and in a plain parent. `Height` does the same.
  Get<LayoutElement>().preferred.x = width;
  Element().SetWidth(width);
  InterfaceSystem::MarkLayoutAround(*_object);
  return *this;
}

Ui Ui::Height(float height) const {
  Get<LayoutElement>().preferred.y = height;
  Element().SetHeight(height);
  InterfaceSystem::MarkLayoutAround(*_object);
  return *this;
}

Ui Ui::Grow(float share) const {
  // Serves as an index below: false is 0, the x axis, and true is 1, the y axis. Without a parent
  // it is x.
  bool isInColumn = _object->Parent() && _object->Parent()->GetComponent<ColumnLayout>();
  LayoutElement& element = Get<LayoutElement>();
  element.flexible[isInColumn] = share;
  // So that equal shares give equal sizes.
  if (element.preferred[isInColumn] < 0) element.preferred[isInColumn] = 0;
  InterfaceSystem::MarkLayoutAround(*_object);
  return *this;
}

Ui Ui::Fill(const Margins& margins) const {
  if (_object->Parent() && _object->Parent()->GetComponent<LayoutGroup>())
    Get<LayoutElement>().SetIgnored(true);
  // A fitter would pull the stretched rectangle back to the size of its contents. Call
  // `FitContents` after this if it should fit all the same.
  if (auto* fitter = _object->GetComponent<SizeFitter>()) fitter->horizontal = fitter->vertical = false;
  Element().Fill(margins.left, margins.bottom, margins.right, margins.top);
  return *this;
}

Ui Ui::At(const Vector2& corner, const Vector2& offset) const {
  if (_object->Parent() && _object->Parent()->GetComponent<LayoutGroup>())
    Get<LayoutElement>().SetIgnored(true);
  // Read before the anchors move, because they take part in the size; it is restored once they are
  // set.
  Vector2 size = Element().Size();
  Element().SetAnchors(corner);
  // The same point on parent and element: corner {1, 0.5} with offset {-3, 0} puts the right edge
  // 3 inside the parent's.
  Element().SetPivot(corner);
  Element().SetSize(size);
  Element().SetAnchoredPosition(offset);
  return *this;
}

Ui Ui::Padding(const Margins& padding) const {
  LayoutGroup& group = _object->Require<LayoutGroup>();
  group.padding = padding;
  group.MarkChanged();
  return *this;
}

Ui Ui::Spacing(float spacing) const {
  // Rows and columns have one gap, a grid one for each axis; both get the same number here.
  if (auto* stack = _object->GetComponent<StackLayout>()) stack->spacing = spacing;
  if (auto* grid = _object->GetComponent<GridLayout>()) grid->spacing = {spacing, spacing};
  _object->Require<LayoutGroup>().MarkChanged();
  return *this;
}

Ui Ui::Aligned(Align along, Align across) const {
  if (auto* stack = _object->GetComponent<StackLayout>()) {
    stack->align = along;
    stack->crossAlign = across;
  }
  // A grid has no second alignment, so `across` does nothing there.
  if (auto* grid = _object->GetComponent<GridLayout>()) grid->align = along;
  _object->Require<LayoutGroup>().MarkChanged();
  return *this;
}

Ui Ui::FitContents(bool horizontal, bool vertical) const {
  SizeFitter& fitter = Get<SizeFitter>();
  // Both directions are set on each call, so a second call replaces the first rather than adding
  // to it.
  fitter.horizontal = horizontal;
  fitter.vertical = vertical;
  InterfaceSystem::MarkLayout(*_object);
  return *this;
}

Ui Ui::Background(const Color& color, float radius) const {
  Image& image = Get<Image>();
  image.color = color;
  image.radius = radius;
  return *this;
}

Ui Ui::Floating(float height) const {
  Shadow& shadow = Get<Shadow>();
  shadow.color = Look().shadow;
  // The higher it floats, the further down and softer the shadow: 6 gives an offset of -2 and a
  // softness of 9, 24 gives -8 and 36.
  shadow.offset = {0, -height / 3};
  shadow.softness = height * 1.5f;
  return *this;
}

Ui Ui::Named(std::string name) const {
  _object->name = std::move(name);
  return *this;
}

Ui Ui::Hidden(bool hidden) const {
  _object->SetActive(!hidden);
  return *this;
}

}  // namespace Engine
