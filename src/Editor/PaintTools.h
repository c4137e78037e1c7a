#pragma once

#include "Engine/Scene/Component.h"

namespace Engine {
class Ui;
}

namespace Kelbo {

class PaintModeController;

// Buttons for painting, in the top left corner of a page below its first row: on and
// off, how it paints, and where the plane lies.
namespace PaintTools {
void AddTo(const Engine::Ui& page, PaintModeController& paint);
}

}  // namespace Kelbo
