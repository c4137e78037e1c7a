/*
 * Limits a label's width by its canvas, and its lines through its style.
 */
#include "Widgets/FitText.h"

#include <cmath>

#include "Engine/Interface/Build.h"

namespace Kelbo {

void FitText(Engine::Label& text, float margin) {
  Engine::Canvas* canvas = Engine::RectTransform::Of(text.Object())->GetCanvas();
  if (!canvas) return;
  const float room = Engine::Ui(canvas->Root()).Element().Width() - 2 * margin;
  // With 328 units of room, a text of 210.3 gets 211, one of 500 gets 328.
  Engine::Ui(text).Width(std::min(std::ceil(text.PreferredWidth()), std::max(room, 0.0f)));
}

void SetLines(Engine::Label& label, int lines) {
  Engine::LabelStyle style = label.Style();
  style.maxLines = lines;
  label.SetStyle(style);
}

}  // namespace Kelbo
