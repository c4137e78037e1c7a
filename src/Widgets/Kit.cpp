/*
 * Assembles common screen parts from the engine's builders and the measures and colours of
 * `InterfaceTheme`. The larger parts use the smaller ones: `AddPage` puts a top bar over a growing
 * column, and `AddEmpty` ends with the button from `AddNextStep`. Layouts that depend on the
 * screen go through `OnShape`, which attaches a listener to the element and sorts the canvas size
 * with `ShapeOf`.
 */
#include "Widgets/Kit.h"

#include "Foundation/OpenPanels.h"

namespace Kelbo {
namespace {

using Engine::Align;
using Engine::Button;
using Engine::ButtonLook;
using Engine::Image;
using Engine::InterfaceTheme;
using Engine::RectTransform;
using Engine::Ui;

// Sits on the element to be arranged but measures the root of its canvas, so the element's own
// size plays no part. The element must already be on a canvas when this is added.
class ShapeListener final : public Engine::Component {
 public:
  std::function<void(ScreenShape)> place;

  void OnCreated() override {
    Engine::Canvas* canvas = RectTransform::Of(Object())->GetCanvas();
    if (!canvas) throw Engine::MissingObjectError("\"" + Object().name + "\" is on no canvas.");
    RectTransform& screen = *RectTransform::Of(canvas->Root().Object());
    const auto tell = [this, &screen] { place(Kit::ShapeOf(screen.Size())); };
    screen.onResized.Add(*this, tell);
    tell();
  }
};

}  // namespace

ScreenShape Kit::ShapeOf(const Engine::Vector2& size) {
  // A square is not upright. In canvas units, 390 by 844 is `Upright`, 844 by 390 `Sideways` and
  // 1280 by 720 `Window`.
  if (size.y > size.x) return ScreenShape::Upright;
  return size.y < 560 ? ScreenShape::Sideways : ScreenShape::Window;
}

void Kit::OnShape(const Ui& element, std::function<void(ScreenShape)> place) {
  // `OnCreated` calls `place` at once, so it is filled in during the set-up and not after it.
  element.Object().AddComponentWith<ShapeListener>([&](auto& made) { made.place = std::move(place); });
}

Ui Kit::AddPage(const Ui& screen, std::string title, Action onBack) {
  const Ui page = screen.AddColumn().Spacing(0).Background(InterfaceTheme::Get().background).Named("Page");
  AddTopBar(page, std::move(title), std::move(onBack));
  // Callers get the inner column, so what they add stands below the bar.
  return page.AddColumn().Padding(InterfaceTheme::Get().padding).Grow();
}

Ui Kit::AddTopBar(const Ui& column, std::string title, Action onBack) {
  const Ui bar = column.AddRow().Padding({8, 6}).Spacing(4).Named("Top bar");
  if (onBack) {
    // Escape does the same.
    bar.AddIconButton("back", onBack);
    // The action is moved only here, at its last use; moved earlier, it would leave one of the two
    // ways back empty.
    Cover::AddTo(column, std::move(onBack));
  } else {
    // Without the button the bar gets a fixed height, and the title a wider space on its left.
    bar.Padding({16, 6, 8, 6}).Height(56);
  }
  Engine::Label& label = bar.AddTitle(std::move(title));
  Engine::LabelStyle style = label.Style();
  style.maxLines = 1;
  label.SetStyle(style);
  // The title takes the spare width, which pushes buttons added later to the far end.
  Ui(label).Grow();
  return bar;
}

Button& Kit::AddNextStep(const Ui& parent, std::string_view icon, std::string text, Action onClick,
                         ButtonLook look) {
  Button& button = parent.AddButton(icon, std::move(text), std::move(onClick), look);
  const Ui face = Ui(button).Height(InterfaceTheme::Get().largeControlHeight).Padding({24, 0});
  face.Get<Image>().radius = InterfaceTheme::Get().surfaceRadius;
  face.Object().GetInChildren<Engine::Label>(true)->SetSize(18);
  return button;
}

Button& Kit::AddGlassButton(const Ui& parent, std::string_view icon, Action onClick) {
  Button& button = parent.AddIconButton(icon, std::move(onClick));
  // A radius of half the control height makes the ground round.
  Ui(button).Background(InterfaceTheme::Get().glass, InterfaceTheme::Get().controlHeight / 2);
  button.Object().GetInChildren<Engine::Icon>(true)->color = InterfaceTheme::Get().onGlass;
  return button;
}

Ui Kit::AddGlass(const Ui& parent) {
  const Ui row = parent.AddRow().Spacing(8).Padding({16, 8}).Background(InterfaceTheme::Get().glass, 22);
  row.Get<Image>().catchesPointers = false;
  return row.FitContents(true, true).Named("Glass");
}

Ui Kit::AddEmpty(const Ui& parent, std::string_view icon, std::string sentence, std::string buttonText,
                 Action onClick) {
  const Ui column = parent.AddColumn().Spacing(16).Padding(24).Named("Empty");
  column.Aligned(Align::Center, Align::Center).Get<Engine::LayoutElement>().flexible = {1, 1};
  // The children keep their own widths, so the circle is not drawn out across the column.
  column.Get<Engine::ColumnLayout>().stretches = false;
  const Ui circle = column.AddPanel("Picture").Background(InterfaceTheme::Get().paleAccent, 44).Size(88, 88);
  circle.Get<Image>().catchesPointers = false;
  Engine::Icon& picture = circle.AddIcon(icon);
  picture.size = 40;
  picture.color = InterfaceTheme::Get().accent;
  Ui(picture).Size(40, 40).At({0.5f, 0.5f});
  Engine::Label& text = column.AddText(std::move(sentence));
  text.SetAlign(Engine::TextAlign::Center);
  text.color = InterfaceTheme::Get().mutedText;
  // Without a text there is no button, and `onClick` is dropped.
  if (!buttonText.empty()) AddNextStep(column, "plus", std::move(buttonText), std::move(onClick));
  return column;
}

Ui Kit::AddPlaceholder(const Ui& parent, float height) {
  const Ui row =
      parent.AddPanel("Placeholder").Background(InterfaceTheme::Get().line, InterfaceTheme::Get().radius);
  row.Get<Image>().catchesPointers = false;
  // Follows `Background`, which sets the colour whose alpha is halved here.
  row.Get<Image>().color.a = 0.5f;
  return row.Height(height);
}

}  // namespace Kelbo
