#include "Editor/EditorKeys.h"
#include "EditorUI/Creators/CreatorScreen.h"
#include "EditorUI/Creators/GridPainter.h"
#include "Engine/Rendering/QuadBatch.h"
#include "Engine/Rendering/Texture.h"
#include "Widgets/ColorInput.h"
#include "Widgets/Kit.h"
#include "Widgets/StripItems.h"
#include "Widgets/ToggleStrip.h"

// What surrounds the painter on its page, and where it stands in each shape of screen.
namespace Kelbo {
namespace {

using Engine::Color;
using Engine::Rect;
using Engine::Toggle;
using Engine::Ui;

constexpr float Gap = 8, Edge = 16, Control = 44;
// Five colours beside each other; the other options need as much.
constexpr float LeastOptions = 5 * Control + 4 * Gap;

// Thin lines between the pixels.
class GridLines final : public Engine::Graphic {
 public:
  Engine::Ref<GridPainter> painter;

  void Draw(Engine::QuadBatch& batch, const Rect& rect, const Engine::QuadColors& colors) override {
    const int count = painter->Size();
    const float step = rect.width / float(count);
    for (int i = 1; i < count; ++i) {
      const float at = float(i) * step - 0.5f;
      batch.AddRect({rect.x + at, rect.y, 1, rect.height}, colors);
      batch.AddRect({rect.x, rect.y + at, rect.width, 1}, colors);
    }
  }
};

// Shows through where nothing is painted.
std::shared_ptr<Engine::Texture> MakeChecks() {
  const Engine::Color32 light{255, 255, 255, 255}, dark{236, 236, 244, 255};
  auto checks =
      std::make_shared<Engine::Texture>(2, 2, std::vector<Engine::Color32>{light, dark, dark, light});
  checks->filter = Engine::TextureFilter::Point;
  checks->wrap = Engine::TextureWrap::Repeat;
  return checks;
}

Ui AddCanvas(const Ui& page) {
  const Ui canvas = page.AddPanel("Canvas");
  auto& ground = canvas.Get<Engine::RawImage>();
  ground.texture = MakeChecks();
  ground.texCoords = {0, 0, 8, 8};
  canvas.AddPanel("Pixels").Get<Engine::RawImage>().catchesPointers = false;
  canvas.AddPanel("Lines").Get<GridLines>().color = {0.2f, 0.2f, 0.35f, 0.13f};
  return canvas;
}

Toggle& AddTool(const Ui& tools, std::string_view icon, Engine::ToggleGroup* group,
                std::function<void(bool)> onChanged) {
  Toggle& tool = tools.AddTab("", group, std::move(onChanged));
  Ui(tool).Padding(0).Spacing(0).Named(std::string(icon)).AddIcon(icon);
  return tool;
}

// Filled in before the painter starts.
void AddTools(const Ui& tools, GridPainter& painter) {
  auto& group = tools.Get<Engine::ToggleGroup>();
  const auto add = [&](std::string_view icon, PaintMode mode) {
    painter.paintTools[mode] = &AddTool(tools, icon, &group, [&painter, mode](bool isOn) {
      if (isOn) painter.SelectMode(mode);
    });
  };
  add("edit", PaintMode::Free);
  add("stop", PaintMode::Rect);
  add("fill", PaintMode::Fill);
  add("picker", PaintMode::Pick);
  painter.paintTools[PaintMode::Free]->SetOnSilently(true);
  painter.eraseToggle =
      &AddTool(tools, "eraser", nullptr, [&painter](bool isOn) { painter.EraseToggle(isOn); });
  painter.undoButton = &tools.AddIconButton("undo", [&painter] { painter.Undo(); });
  painter.redoButton = &tools.AddIconButton("redo", [&painter] { painter.Redo(); });
}

void AddChanges(const Ui& panel, GridPainter& painter, const std::function<void(bool)>& onResize) {
  const Ui turns = panel.AddRow().Spacing(Gap);
  const auto add = [](const Ui& row, std::string_view icon, const char* text, Ui::Action action) {
    Engine::Button& button = row.AddButton(icon, text, std::move(action));
    // No narrower than its word.
    Ui(button).Padding({4, 0}).Get<Engine::LayoutElement>().flexible.x = 1;
    return &button;
  };
  add(turns, "rotate", "Turn", [&painter] { painter.RotateTexture(); });
  add(turns, "mirror", "Mirror", [&painter] { painter.FlipTextureHorizontal(); });
  add(turns, "flip", "Flip", [&painter] { painter.FlipTextureVertical(); });
  if (!onResize) return;
  const Ui sizes = panel.AddRow().Spacing(Gap);
  painter.sizeUpButton = add(sizes, "grid", "Finer", [onResize] { onResize(true); });
  painter.sizeDownButton = add(sizes, "block", "Coarser", [onResize] { onResize(false); });
}

// One of three panels at a time: the palette, a colour of one's own, changes of the
// whole picture.
void AddOptions(const Ui& options, GridPainter& painter, const std::function<void(bool)>& onResize) {
  const Ui tabs = options.AddRow().Spacing(Gap);
  auto& group = tabs.Get<Engine::ToggleGroup>();
  const Ui panels = options.AddPanel("Panels").Grow();
  const auto add = [&](const char* title, Ui::Action onShown = {}) {
    const bool isFirst = panels.Object().Children().empty();
    const Ui column = panels.AddScrollColumn().Spacing(Gap);
    const Engine::Ref<Engine::SceneObject> panel = &column.GetScrollView().Object();
    panel->SetActive(isFirst);
    Toggle& tab = tabs.AddTab(title, &group, [panel, onShown](bool isOn) {
      if (isOn && onShown) onShown();
      panel->SetActive(isOn);
    });
    Ui(tab).Padding({4, 0}).Grow();
    tab.SetOnSilently(isFirst);
    return column;
  };
  const Ui palette = add("Colours").AddGrid({Control, Control}).Spacing(Gap).Aligned(Engine::Align::Center);
  painter.colorStrip = &ToggleStrip::In(palette, StripItems::Swatch({.isReselectable = true}));
  // It starts with the colour in use.
  const Ui mix = add("Mix", [&painter] { painter.colorInput->customColor = painter.SelectedColor(); });
  painter.colorInput = &ColorInput::AddTo(mix);
  AddChanges(add("Change"), painter, onResize);
}

void Place(const Ui& part, const Rect& area) {
  Engine::RectTransform& element = part.Element();
  element.SetAnchors({0, 1});
  element.SetPivot({0, 1});
  element.SetSizeDelta({area.width, area.height});
  element.SetAnchoredPosition({area.x, -area.y});
}

// Everything below each other, or the tools at the left and the rest at the right.
struct Parts {
  Ui canvas, tools, head, options;

  void Place(const Engine::Vector2& room, float headHeight, float highestHead, bool isUpright) const {
    auto& grid = tools.Get<Engine::GridLayout>();
    grid.columns = isUpright ? 7 : 2;
    grid.MarkChanged();
    if (isUpright) {
      const float width = room.x - 2 * Edge;
      // The colours keep two rows, however low the screen is.
      const float side = std::min(width, room.y - headHeight - 2 * Control - 110 - 5 * Gap);
      constexpr float toolsWidth = 7 * Control + 6 * Gap;
      const float canvasTop = Gap / 2 + headHeight + Gap, toolsTop = canvasTop + side + Gap;
      const float optionsTop = toolsTop + Control + Gap;
      Kelbo::Place(head, {Edge, Gap / 2, width, headHeight});
      Kelbo::Place(canvas, {(room.x - side) / 2, canvasTop, side, side});
      Kelbo::Place(tools, {(room.x - toolsWidth) / 2, toolsTop, toolsWidth, Control});
      Kelbo::Place(options, {Edge, optionsTop, width, room.y - optionsTop - Gap});
      return;
    }
    const float height = room.y - Edge - Gap / 2, left = Edge + 2 * Control + 2 * Gap + Gap;
    const float side = std::min(height, room.x - left - 2 * Edge - LeastOptions);
    Kelbo::Place(tools, {Edge, Gap / 2, 2 * Control + Gap, height});
    Kelbo::Place(canvas, {left, Gap / 2, side, side});
    const float x = left + side + Edge, width = std::min(room.x - x - Edge, 480.0f);
    // It may hold a square picture beside some words.
    headHeight = Engine::Clamp(width - 110, headHeight, highestHead);
    Kelbo::Place(head, {x, Gap / 2, width, headHeight});
    Kelbo::Place(options, {x, headHeight + 1.5f * Gap, width, height - headHeight - Gap});
  }
};

}  // namespace

PainterPage AddPainter(const Ui& page, PainterOptions options) {
  const Parts parts{AddCanvas(page), page.AddGrid({Control, Control}, 7).Spacing(Gap).Named("Tools"),
                    page.AddPanel("Head"), page.AddColumn().Spacing(Gap).Named("Options")};
  // It starts once it has all its parts.
  GridPainter* made = nullptr;
  parts.canvas.Object().AddComponentWith<GridPainter>([&](GridPainter& painter) {
    made = &painter;
    painter.gridSize = options.gridSize;
    painter.defaultColor = options.defaultColor;
    painter.previewImage = parts.canvas.Object().Children()[0]->GetComponent<Engine::RawImage>();
    parts.canvas.Object().GetInChildren<GridLines>(true)->painter = &painter;
    AddTools(parts.tools, painter);
    AddOptions(parts.options, painter, options.onResize);
  });
  page.Get<EditorKeys>().onUndo.Add([made] { made->Undo(); });
  const Engine::Ref<Engine::RectTransform> room = &page.Element();
  const auto place = [parts, room, low = options.headHeight, high = options.windowHeadHeight] {
    const Engine::Vector2 size = room->Size();
    const ScreenShape shape = Kit::ShapeOf(size);
    if (size.x > 0 && size.y > 0)
      parts.Place(size, low, shape == ScreenShape::Window ? high : low, shape == ScreenShape::Upright);
  };
  room->onResized.Add(*room, place);
  return {made, parts.head};
}

}  // namespace Kelbo
