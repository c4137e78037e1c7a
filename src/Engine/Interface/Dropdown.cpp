/*
 * Shows the chosen text in a label and, on a tap, builds a list of rows on a canvas of its own.
 * Open makes the list from scratch and Close destroys it, so nothing of it is kept between two
 * openings. A tapped row closes the list and then goes through Set, which keeps the index valid,
 * refreshes the label and tells the listeners.
 */
#include "Engine/Interface/Dropdown.h"

#include <algorithm>

#include "Engine/Interface/Build.h"
#include "Engine/Interface/InterfaceSystem.h"

namespace Engine {
namespace {

constexpr int ListOrder = 1000;
constexpr int MostRows = 6;

}  // namespace

void Dropdown::SetOptions(std::vector<std::string> options) {
  // The rows of an open list carry indices into the old texts.
  Close();
  _options = std::move(options);
  if (_index >= int(_options.size())) _index = -1;
  ShowValue();
}

void Dropdown::Set(int index, bool loud) {
  // With 3 options 7 becomes 2 and -5 becomes -1; without options only -1 is left.
  index = Clamp(index, -1, int(_options.size()) - 1);
  if (index == _index) return;
  _index = index;
  ShowValue();
  if (loud) onChanged(_index);
}

void Dropdown::ShowValue() {
  if (label) label->SetText(_index < 0 ? emptyText : _options[size_t(_index)]);
}

void Dropdown::OnPointerClick(const Pointer&) {
  if (IsInteractable()) Open();
}

void Dropdown::Close() {
  if (_list) _list->Destroy();
  _list = nullptr;
}

void Dropdown::OnDisabled() {
  // The list hangs below the canvas, not below this object, so it has to be removed by hand.
  Close();
  Control::OnDisabled();
}

// The list lies below the control, or above it where there is more room.
void Dropdown::Open() {
  RectTransform* own = RectTransform::Of(Object());
  Canvas* canvas = own->GetCanvas();
  if (IsOpen() || _options.empty() || !canvas) return;
  const InterfaceTheme& theme = InterfaceTheme::Get();

  Ui screen = Ui(canvas->Root()).AddPanel("Options").Fill();
  _list = &screen.Object();
  screen.Object().AddComponentWith<Canvas>([](Canvas& list) {
    list.ownOrder = true;
    list.sortingOrder = ListOrder;
  });
  screen.Background(Color::Clear);
  // The clear panel fills the canvas, so a tap beside the list lands here.
  screen.Get<Button>().onClick.Add(*this, [this] { Close(); });

  const Transform& space = screen.Object().transform;
  auto corners = own->WorldCorners();
  Vector2 low = space.InverseTransformPoint(corners[0]).XY(),
          high = space.InverseTransformPoint(corners[2]).XY();
  Rect area = screen.Element().GetRect();
  float rows = float(std::min(int(_options.size()), MostRows));
  float height = rows * theme.controlHeight + theme.spacing;
  float below = low.y - area.y, above = area.Max().y - high.y;
  bool opensUp = below < height && above > below;
  // A list that needs 200, with 120 below and 150 above, opens upwards and is cut to 142: 4 units
  // stay free towards the control and 4 at the screen's edge.
  height = std::min(height, std::max(below, above) - 8);

  Ui card = screen.AddPanel("List").Background(theme.surface, theme.radius);
  RectTransform& rect = card.Element();
  rect.SetAnchors({0, 0});
  rect.SetPivot({0, opensUp ? 0.0f : 1.0f});
  rect.SetSize({high.x - low.x, height});
  // The anchor is the lower left corner of the area, so the position counts from there.
  rect.SetAnchoredPosition(Vector2(low.x, opensUp ? high.y + 4 : low.y - 4) - area.Min());
  card.Get<Image>().borderWidth = theme.lineWidth;
  card.Get<Image>().borderColor = theme.line;
  card.Get<Shadow>().color = Color(theme.shade).WithAlpha(0.12f);

  Ui options = card.AddScrollColumn().Spacing(0).Padding(theme.spacing / 2);
  for (int i = 0; i < int(_options.size()); ++i) {
    Ui row = options.AddRowButton([this, i] {
      Close();
      SetIndex(i);
    });
    row.AddText(_options[size_t(i)]);
    if (i == _index) row.Background(theme.paleAccent, theme.radius / 2);
  }
  // The rows need their places before ScrollTo can find the chosen one.
  InterfaceSystem::RebuildLayout(card);
  if (_index >= 0)
    options.GetScrollView().ScrollTo(*RectTransform::Of(*options.Object().Children()[size_t(_index)]));
}

}  // namespace Engine
